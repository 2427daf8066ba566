using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Fights.Model;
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

    private static bool HasState => ZepMain.Fight is { Phase: not FightPhase.Unknown };

    public override IEnumerator Enter()
    {
        m_frame = new(ZepMain.Connection!, message =>
        {
            bool isNew = false;
            // First the model, before any event that follows.
            if (!Errors.Catch(nameof(FightSession), () => isNew = ZepMain.Fight!.Receive(message)))
                FightState.Leave();
            else if (isNew)
                Machine.Opening.Enqueue(OrLeave(Rebuild(message, Clock.Real)));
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
        if (HasState || ZepMain.Playground == null)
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
        if (!HasState && !Machine.IsEnding)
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
            TellReady(PhaseDone.Loading, isOwn: false);
        if (ZepMain.Fight!.Phase == FightPhase.Beginning)
        {
            Machine.GotoPlayground();
            yield break;
        }
        yield return Machine.Settle();
        if (message.TimeLeft is { } timeLeft && message.TurnTime is { } turnTime)
            ZepMain.FrontGameUI!.ChangeTimer((float)(timeLeft - (Clock.Real - since)), turnTime);
        FightState.NoteShown();
    }
}
