using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The choice of the opening hand, and what came of it on both sides. Whoever comes back to it keeps his hand.</summary>
public partial class MulliganState : FightStateBehaviour
{
    private MulliganFrame? m_frame;

    /// <summary>The player chooses. Otherwise he keeps what he gets.</summary>
    protected virtual bool HasChoice => true;
    private MulliganUI? m_ui;

    /// <summary>Both players have chosen, and it has been shown.</summary>
    public bool IsDone { get; private set; }

    public override IEnumerator Enter()
    {
        var hand = Machine.OpeningHand;
        if (hand != null && HasChoice)
        {
            yield return this.ShowPage<MulliganUI>(UIMenu.MulliganUI, ui =>
            {
                m_ui = ui;
                ui.SetInfo(hand);
                ui.OnReplace += chosen => m_frame?.MulliganChoiceCmd(chosen);
            });
        }
        if (m_ui != null)
            yield return m_ui.DrawCards(hand!);
        m_frame = Machine.MulliganFrame;
        m_frame.OnPlayerMulliganDone += OnPlayerMulliganDone;
        m_frame.OnOpponentMulliganDone += OnOpponentMulliganDone;
        m_frame.OnEndWarning += milliseconds => Tell(ui => ui.StartTimeoutCountdown(milliseconds / 1000));
        m_frame.OnWaitForOpponent += () => Tell(ui => ui.WaitForOpponent());
        m_frame.OnMulliganDone += OnMulliganDone;
        m_frame.UnstashAll();
        TellReady(PhaseDone.Playground);
        if (hand is { Count: 0 } || (hand != null && m_ui == null))
            m_frame.MulliganChoiceCmd([]);
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        if (HasChoice)
            TutoHelper.UnlockTutoBlock(TutorialBlock.Mulligan);
        Dispose(ref m_frame);
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.StartInputs();
        yield break;
    }

    private static List<ICardInstance> Read(IEnumerable<CardInfo> cards)
        => [.. cards.Select(c => FightSession.MakeCardInstance(c.CardInstanceId, c.TradingCardId))];

    private void Tell(Action<MulliganUI> what)
    {
        if (m_ui != null)
            what(m_ui);
    }

    protected virtual void OnMulliganDone()
    {
        Tell(ui => ui.Close());
        IsDone = true;
    }

    protected virtual IEnumerator OnPlayerMulliganDone(IReadOnlyList<int> removed, IReadOnlyList<CardInfo> added, IReadOnlyList<CardInfo> bonus)
    {
        if (m_ui == null)
        {
            foreach (var card in Read(added.Concat(bonus)))
                ZepMain.InstantiateCardInOwnHand(card, animate: false);
            yield break;
        }
        m_ui.ClearCards();
        if (added.Count > 0)
            yield return m_ui.ReplaceCards(removed, Read(added));
        // Who gives up meanwhile has closed the page.
        if (m_ui != null && bonus.Count > 0)
            yield return m_ui.DrawBonusCards(Read(bonus));
        if (m_ui != null)
            m_ui.PushCardsToHand();
    }

    protected virtual IEnumerator OnOpponentMulliganDone(IReadOnlyList<int> cards, int changed)
    {
        foreach (int card in cards)
            ZepMain.InstantiateCardInOpponentHand(new UnknownCardInstance(card), animate: false);
        if (m_ui != null)
            yield return m_ui.OpponentChangeCards(changed);
    }
}
