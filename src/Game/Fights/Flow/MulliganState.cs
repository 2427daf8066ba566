using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The choice of the opening hand, and what came of it on both sides. Whoever comes back to it keeps his hand.</summary>
public partial class MulliganState : FightStateBehaviour
{
    private bool m_isOwnShown, m_isRivalsShown, m_isOver;

    /// <summary>The player chooses. Otherwise he keeps what he gets.</summary>
    protected virtual bool HasChoice => true;
    private MulliganUI? m_ui;

    public override IEnumerator Enter()
    {
        var hand = Machine.OpeningHand;
        if (hand != null && HasChoice)
        {
            yield return this.ShowPage<MulliganUI>(UIMenu.MulliganUI, ui =>
            {
                m_ui = ui;
                ui.SetInfo(hand);
                ui.OnReplace += Choose;
            });
        }
        if (m_ui != null)
            yield return m_ui.DrawCards(hand!);
        TellReady(PhaseDone.Playground);
        if (hand is { Count: 0 } || (hand != null && m_ui == null))
            Choose([]);
    }

    /// <summary>Shows the player's own result: the cards that went, those that came for them, and those on top.</summary>
    public IEnumerator ShowOwn(MulliganDoneEvent message)
    {
        var (gone, come) = (message.CardRemovedIds.ToList(), message.CardAdded.ToList());
        if (message.HasWholeHand())
        {
            var offered = ZepMain.Fight!.Offer?.Select(static c => c.Id.Value).ToList() ?? [];
            gone = [.. offered.Except(come.Select(static c => c.CardInstanceId))];
            come.RemoveAll(c => offered.Contains(c.CardInstanceId));
        }
        // More than went lie on top. Some servers name them twice.
        yield return OnPlayerMulliganDone(gone, [.. come.Take(gone.Count)], [.. come.Union(message.AdditionalCards).Except(come.Take(gone.Count))]);
        m_isOwnShown = true;
        EndIfChosen();
    }

    /// <summary>Shows the opponent's: his hand, and how many cards he changed.</summary>
    public IEnumerator ShowRivals(MulliganDoneByOpponentEvent message)
    {
        yield return OnOpponentMulliganDone(message.FinalCardsIds, message.CardsChangedCount);
        m_isRivalsShown = true;
        EndIfChosen();
    }

    /// <summary>Nobody chooses any more, whatever was told of it.</summary>
    public void End()
    {
        if (m_isOver)
            return;
        m_isOver = true;
        OnMulliganDone();
    }

    private void EndIfChosen()
    {
        if (m_isOwnShown && m_isRivalsShown)
            End();
        else if (m_isOwnShown)
            Tell(ui => ui.WaitForOpponent());
    }

    /// <summary>Gives cards back for others; none keeps the hand.</summary>
    private static void Choose(IReadOnlyList<CardInstanceId> cards)
        => ZepMain.Connection!.Write(new MulliganChoiceCmd { CardIds = { cards.Select(static c => c.Value) } }, ZepServerConnection.GAME_SERVICE_ID);

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        if (HasChoice)
            TutoHelper.UnlockTutoBlock(TutorialBlock.Mulligan);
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

    protected virtual void OnMulliganDone() => Tell(ui => ui.Close());

    protected virtual IEnumerator OnPlayerMulliganDone(IReadOnlyList<int> removed, IReadOnlyList<CardInfo> added, IReadOnlyList<CardInfo> bonus)
    {
        if (m_ui == null)
        {
            FightStateMachine.ShowHand(FightSide.Allied);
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
        FightStateMachine.ShowHand(FightSide.Opponent);
        if (m_ui != null)
            yield return m_ui.OpponentChangeCards(changed);
    }
}
