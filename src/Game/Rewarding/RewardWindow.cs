using Corvane.ZEP.Questing;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Rewarding;

/// <summary>
/// The reward window for whoever has something to hand over, once or several times in a row. There is one at a time: others wait for
/// their turn. Whoever made it disposes of it.
/// </summary>
public sealed class RewardWindow(CanvasLevel canvasLevel) : UICreator.IScreenBlocker, IDisposable
{
    private static (GameSingleton Game, RewardWindow Window)? s_turn;

    private RewardUI? m_screen;
    private IDisposable? m_shield;
    private bool m_isBlocking;

    private static bool IsFree => s_turn is not { } turn || turn.Game == null;

    /// <summary>Ends when the player has gone past the last page and the window has closed; at once when there is nothing to show.</summary>
    /// <param name="gains">What to show.</param>
    /// <param name="endFight">How the fight ended that brought it.</param>
    /// <param name="quest">The quest that did.</param>
    /// <param name="panels">How many a page has at most.</param>
    /// <param name="stays">The window stays open, as it is, until it shows something else or is disposed of. So nothing shines through between two pages.</param>
    public IEnumerator Show(EndOfGameGains gains, EndFight? endFight = null, PlayerQuest? quest = null, int panels = RewardUI.MAX_DISPLAYED_REWARDS, bool stays = false)
        => Show(screen => screen.SetInfo(gains, endFight, quest, panels), stays);

    /// <summary>The same for quests that share a page, each with its only gain; the coins of a win have no quest.</summary>
    public IEnumerator Show(IReadOnlyList<(PlayerQuest? Quest, EndOfGameGains Gains)> quests, bool stays = false)
        => quests is [var (quest, gains)] ? Show(gains, quest: quest, stays: stays) : Show(screen => screen.SetInfo(quests), stays);

    /// <summary>For one that has stayed open.</summary>
    public IEnumerator Close()
    {
        if (m_screen != null)
            yield return m_screen.CloseCoroutine();
    }

    private IEnumerator Show(Func<RewardUI, IEnumerator> fill, bool stays)
    {
        while (!IsFree && s_turn!.Value.Window != this)
            yield return null;
        if (MainStateMachine.IsBeforeGame)
            yield break;
        s_turn = (GameSingleton.Instance, this);
        m_shield ??= ShortcutManager.Shield(UICreator.CanvasAt(canvasLevel));
        Block(true);
        try
        {
            if (m_screen == null)
                yield return Make();
            // A reward that can't be shown costs its own panel, not the others.
            if (m_screen != null)
                yield return Routine.Safe(fill(m_screen));
        }
        finally
        {
            Block(false);
        }
        if (m_screen == null || m_screen.PageCount == 0)
            yield break;
        bool goesOn = false;
        m_screen.OnContinueClick += GoOn;
        m_screen.Open();
        // Who has to sign in anew has been paid, and can't be kept from that.
        while (m_screen != null && !goesOn && !MainStateMachine.IsBeforeGame)
            yield return null;
        if (m_screen == null)
            yield break;
        m_screen.OnContinueClick -= GoOn;
        if (!stays)
            yield return m_screen.CloseCoroutine();

        void GoOn() => goesOn = true;
    }

    /// <summary>Takes the window away at once.</summary>
    public void Dispose()
    {
        Block(false);
        m_shield?.Dispose();
        m_shield = null;
        if (m_screen != null)
            UICreator.Instance.Unload(UIMenu.RewardUI, m_screen);
        m_screen = null;
        if (s_turn?.Window == this)
            s_turn = null;
    }

    private IEnumerator Make()
    {
        yield return UICreator.Instance.CreateUIAsync<RewardUI>(UIMenu.RewardUI, canvasLevel, gameObjectActive: false);
        m_screen = UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI);
        if (m_screen != null && canvasLevel != CanvasLevel.Standard)
            m_screen.Transform.Index = 0; // messages lie above it
    }

    private void Block(bool value)
    {
        if (m_isBlocking != value && GameSingleton.HasInstance)
            UICreator.Instance.BlockScreen(value, this);
        m_isBlocking = value;
    }
}
