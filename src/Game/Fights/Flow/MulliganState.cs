using System.Collections;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The choice of the opening hand. There is no screen for it yet, so the hand stays as it was dealt.</summary>
public partial class MulliganState : FightStateBehaviour
{
    private MulliganFrame? m_frame;

    /// <summary>Both players have chosen, and it has been shown.</summary>
    public bool IsDone { get; private set; }

    public override IEnumerator Enter()
    {
        foreach (var card in Machine.OpeningHand ?? [])
            ZepMain.InstantiateCardInOwnHand(card, animate: true);
        m_frame = Machine.MulliganFrame;
        m_frame.OnPlayerMulliganDone += OnPlayerMulliganDone;
        m_frame.OnOpponentMulliganDone += OnOpponentMulliganDone;
        m_frame.OnMulliganDone += () => IsDone = true;
        m_frame.UnstashAll();
        TellReady(PhaseDone.Playground);
        if (Machine.OpeningHand != null)
            m_frame.MulliganChoiceCmd([]);
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        Dispose(ref m_frame);
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.Board.StartInputs();
        yield break;
    }

    private IEnumerator OnPlayerMulliganDone(IReadOnlyList<int> removed, IReadOnlyList<CardInfo> added, IReadOnlyList<CardInfo> bonus)
    {
        foreach (var card in added.Concat(bonus))
            ZepMain.InstantiateCardInOwnHand(FightSession.MakeCardInstance(card.CardInstanceId, card.TradingCardId), animate: true);
        yield break;
    }

    private IEnumerator OnOpponentMulliganDone(IReadOnlyList<int> cards, int changed)
    {
        foreach (int card in cards)
            ZepMain.InstantiateCardInOpponentHand(new UnknownCardInstance(card), animate: false);
        yield break;
    }
}
