using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.ReconnectionStateInfoEvent.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Shows a fight as it stands when the player comes back to it, and goes on from there.</summary>
public sealed partial class PrepareToLoadRunningGameFightState : FightStateBehaviour
{
    private const float PATIENCE = 1, READING_SECONDS = 5;

    // The server knows the fight or has forgotten it; only the players may take their time to choose their cards.
    private const float LONGEST_CHOICE = 300;

    private PrepareToLoadRunningGameFrame? m_frame;
    private bool m_hasState;

    public override IEnumerator Enter()
    {
        m_frame = new(ZepMain.Connection!, message =>
        {
            m_hasState = true;
            // First the model, before any event that follows.
            if (Errors.Catch(nameof(FightSession), () => ZepMain.Fight!.Receive(message)))
                Machine.Sequencer.Enqueue(OrLeave(Rebuild(message, Clock.Real)));
            else
                FightState.Leave();
        });
        bool watches = ZepMain.FightInfo!.IsSpectator;
        if (watches)
            Run(WaitForPlayers());
        Run(LeaveInTheEnd(watches ? LONGEST_CHOICE : Patience.WAY_IN));
        yield break;
    }

    /// <summary>While the players choose their cards there is only the board to be seen.</summary>
    private IEnumerator WaitForPlayers()
    {
        yield return Waitable.Seconds(PATIENCE);
        if (m_hasState || ZepMain.Playground == null)
            yield break;
        ZepMain.Playground.SkipIntroAnimation();
        var note = PopupInfoUI.DisplayInGameError(GameSingleton.GetText(i18nTextKey.SPECTATOR_NOT_READY_POPUP_CONTENT), READING_SECONDS);
        this.AtEnd(() =>
        {
            if (note != null && note.IsOpen)
                note.Close();
        });
    }

    /// <summary>Nobody looks at an empty board for ever.</summary>
    private IEnumerator LeaveInTheEnd(float patience)
    {
        yield return Waitable.Seconds(patience);
        if (!m_hasState && !Machine.IsEnding && ZepMain.Fight is { EndFight: null })
            FightState.Leave();
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        Dispose(ref m_frame);
        yield break;
    }

    /// <param name="message">The fight as it stood.</param>
    /// <param name="since">When that was.</param>
    private IEnumerator Rebuild(ReconnectionStateInfoEvent message, double since)
    {
        if (message.State == PhaseState.StartingState)
        {
            TellReady(PhaseDone.Loading, isOwn: false);
            Machine.GotoPlayground();
            yield break;
        }
        var fight = ZepMain.Fight!;
        var board = ZepMain.Playground!.Board;
        FillHands(fight, message);
        foreach (var fighter in new[] { fight.Info.Allied, fight.Info.Opponent })
        {
            var side = fight.Info.GetSide(fighter.Index);
            board.GetPile(side, PileType.Deck).Fill(fighter.DeckCardCount);
            board.GetPile(side, PileType.Graveyard).Fill(fighter.GraveyardCardCount);
            ZepMain.FrontGameUI!.SetAvailableActionPoint(side, message.ActionPoints.ElementAtOrDefault(fighter.Index)?.MaxAp ?? 0);
            fighter.UpdateActionPointsUI();
        }
        ZepMain.Playground!.SkipIntroAnimation();
        if (message.State == PhaseState.MulliganState)
        {
            if (!Machine.CurrentState.Is(out MulliganState? _))
                Machine.Goto<MulliganState>();
            yield break;
        }
        bool isMyTurn = message.PlayerTurnIndex == fight.Info.Allied.Index;
        ScriptManager.Reconnection = true;
        try
        {
            ZepMain.FrontGameUI!.SetTurnStart(isMyTurn ? FightSide.Allied : FightSide.Opponent);
            ZepMain.FrontGameUI!.SetPlayCardEnable(isMyTurn);
            // The hand was folded before its cards came.
            foreach (var card in ZepMain.FrontGameUI.PlayerHandView.Cards)
                ZepMain.FrontGameUI.RefreshUsability(FightSide.Allied, card);
            yield return PrepareOvrinState.SpawnRelics();
            foreach (var batch in fight.Standing)
                yield return GameEventLogicExecutor.Execute(batch);
        }
        finally
        {
            ScriptManager.Reconnection = false;
        }
        board.StartInputs();
        GoOn(message.State, isMyTurn);
        if (message.TimeLeft is { } timeLeft && message.TurnTime is { } turnTime)
            ZepMain.FrontGameUI!.ChangeTimer((float)(timeLeft - (Clock.Real - since)), turnTime);
        Machine.IsInAReadyState = true;
        FightState.NoteShown();
    }

    private static void FillHands(FightSession fight, ReconnectionStateInfoEvent message)
    {
        foreach (var card in message.OwnHand)
            ZepMain.InstantiateCardInOwnHand(fight.Info.Allied.GetCardFromDeck(card.Id)!, animate: false);
        foreach (int card in message.OpponentHand)
            ZepMain.InstantiateCardInOpponentHand(new UnknownCardInstance(card), animate: false);
    }

    private void GoOn(PhaseState phase, bool isMyTurn)
    {
        switch (phase)
        {
            case PhaseState.SummoningsMovementState when isMyTurn:
                Goto<MyMovementPhaseState>();
                TellReady(PhaseDone.SummoningsMovement);
                break;
            case PhaseState.SummoningsMovementState:
                Goto<OpponentMovementPhaseState>();
                TellReady(PhaseDone.SummoningsMovement);
                break;
            case PhaseState.PlayerTurnState when isMyTurn:
                Goto<MyTurnFightState>();
                break;
            case PhaseState.PlayerTurnState:
                Goto<OpponentTurnFightState>();
                break;
            case PhaseState.FightStartBarrier:
                // The next start of a turn leads on.
                TellReady(PhaseDone.Mulligan);
                break;
            default:
                throw new ArgumentOutOfRangeException(nameof(phase), phase, null);
        }
    }
}
