/*
 * Marks in FightInfo.TurnState which part of a turn is running, and holds what that part needs for
 * as long as it lasts. TurnPhaseState sets the phase on Enter and puts None back on Terminate. The
 * derived states add a message frame or a drag handler before they hand on to it, and whatever
 * their Enter takes, their Terminate must release.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Frames;
using static Corvane.ZEP.Fights.Model.FightInfo;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Everything stands; the first turn can begin.</summary>
public sealed partial class StartFightState : FightStateBehaviour
{
    /// <summary>
    /// FightFrame enters this state once the relics have been placed, if the board isn't open yet.
    /// </summary>
    public override IEnumerator Enter()
    {
        TellReady(PhaseDone.Mulligan);
        // All is loaded now.
        MemoryManager.Trigger();
        yield break;
    }
}

/// <summary>A part of a turn; the fight knows of it as long as it lasts.</summary>
public abstract class TurnPhaseState(FightTurnState phase) : FightStateBehaviour
{
    public override IEnumerator Enter()
    {
        ZepMain.FightInfo!.TurnState = phase;
        yield break;
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        // The fight may be gone by the time its last phase ends; there is nothing to reset then.
        if (ZepMain.FightInfo is { } info)
            info.TurnState = FightTurnState.None;
        yield break;
    }
}

/// <summary>The player plays cards.</summary>
public sealed partial class MyTurnFightState() : TurnPhaseState(FightTurnState.MyTurn)
{
    private MyTurnFrame? m_frame;

    public override IEnumerator Enter()
    {
        // This method is no iterator: the frame is made as soon as Enter is called, while
        // TurnState is set only when the returned routine takes its first step.
        m_frame = Machine.CreateMyTurnFrame();
        return base.Enter();
    }

    /// <summary>
    /// Does nothing before Enter and after Terminate, when there is no frame.
    /// </summary>
    public void Resume() => m_frame?.Resume();

    /// <summary>The turn is over, though that may not have been seen yet.</summary>
    public void End() => m_frame?.End();

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        Dispose(ref m_frame);
        return base.Terminate(transition, nextState);
    }
}

public sealed partial class OpponentTurnFightState() : TurnPhaseState(FightTurnState.OpponentTurn)
{
    private OpponentTurnFrame? m_frame;

    public override IEnumerator Enter()
    {
        m_frame = new(ZepMain.Connection!);
        return base.Enter();
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        Dispose(ref m_frame);
        return base.Terminate(transition, nextState);
    }
}

/// <summary>The creatures of whoever was on turn walk and strike.</summary>
public abstract class MovementPhaseState(FightTurnState phase) : TurnPhaseState(phase)
{
    public override IEnumerator Enter()
    {
        GameSingleton.Instance.OnCardDragError += OnCardDragError;
        return base.Enter();
    }

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        // Asked first, because the singleton can be gone by the time the state ends; then there is
        // no event left to detach from.
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnCardDragError -= OnCardDragError;
        return base.Terminate(transition, nextState);
    }

    private static void OnCardDragError(CardView card, bool isDragEnabled) => ZepMain.FrontGameUI!.Tell(GameSingleton.GetText("CARD_MUST_WAIT"));
}

public sealed partial class MyMovementPhaseState() : MovementPhaseState(FightTurnState.MyMovement);

public sealed partial class OpponentMovementPhaseState() : MovementPhaseState(FightTurnState.OpponentMovement);
