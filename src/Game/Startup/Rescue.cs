using Corvane.ZEP.Bars;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Startup;

/// <summary>
/// A net for what nobody has found yet: who wants to leave a page gets away, and there is always something to press. What it does is an error in
/// the log, so a test that needs it fails. No wait may count on it.
/// </summary>
public sealed partial class Rescue : Component
{
    /// <summary>Seconds after which a page that is left, or whatever else holds the player up, is given up.</summary>
    private const float LEAVING = 20;

    /// <summary>Seconds without anything to press. All that one may have to wait for has come by then, or has been given up.</summary>
    private const double PATIENCE = 45;

    /// <summary>Points of the screen, of which one is looked at in each frame.</summary>
    private const int COLUMNS = 19, ROWS = 11;

    private readonly List<Hit> m_hits = [];
    private double m_since;
    private int m_point, m_missed;

    /// <summary>Seconds for which nothing could be pressed: 0 until all of the screen was looked at in vain.</summary>
    public double Seconds => m_missed > COLUMNS * ROWS ? Clock.Real - m_since : 0;

    /// <summary>Something goes on that takes as long as it takes, or the player signs in.</summary>
    private static bool IsBusy => MainStateMachine.Instance == null || MainStateMachine.IsBeforeGame || Patience.IsLinkLost || ZepMain.PlayerProfile == null
        || VideoPlayer.IsRunning || AssetBundleManager.IsLoading;

    protected override void EachFrame()
    {
        bool isBusy = IsBusy;
        // Who is asked takes his time, and a page may wait for his answer.
        GameSingleton.Instance.Sequencer.Limit = isBusy || PopupInfoUI.IsWaited ? 0 : LEAVING;
        // A fight has its own ways on.
        if (isBusy || MainStateMachine.Instance!.CurrentState.Is(out FightState? _) || TakesPress())
        {
            (m_since, m_missed) = (Clock.Real, 0);
            return;
        }
        m_point = (m_point + 1) % (COLUMNS * ROWS);
        m_missed++;
        if (Seconds > PATIENCE)
            Free();
    }

    /// <summary>What is always there leads nowhere: the bar, the friends, notes.</summary>
    private static bool IsPartOfPage(Hit hit)
    {
        var screen = hit.Object.Above<ScreenBase>();
        return !screen.Is(out TopUI? _) && !screen.Is(out GameMenuUI? _) && !screen.Is(out CurrencyCountUI? _) && !screen.Is(out ChatUI? _)
            && !screen.Is(out NotificationUI? _);
    }

    private bool TakesPress()
    {
        m_hits.Clear();
        Pointers.HitsAt(new((m_point % COLUMNS + 0.5f) * Displays.Width / COLUMNS, (m_point / COLUMNS + 0.5f) * Displays.Height / ROWS), m_hits);
        int front = m_hits.FindIndex(IsPartOfPage);
        var taker = front < 0 ? null : Pointers.Taker(m_hits[front].Object, PointerKind.Click);
        return taker != null && !(taker.Get<Selectable>().Is(out Selectable? control) && !control.IsInteractable);
    }

    private void Free()
    {
        (m_since, m_missed) = (Clock.Real, 0);
        string page = MainStateMachine.Instance!.CurrentState is var state && state != null ? state.Name : "no state";
        string blockers = UICreator.Instance.Unblock();
        EngineLog.Error($"Nothing could be pressed for {PATIENCE} s in {page}{(blockers.Length > 0 ? $", which was blocked by {blockers}" : "")}");
        if (blockers.Length > 0)
            return;
        GameSingleton.Instance.Sequencer.GiveUp();
        MainStateMachine.Instance.Goto<InitializationState>();
    }
}
