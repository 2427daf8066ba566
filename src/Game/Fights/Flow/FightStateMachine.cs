using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>A phase of a fight.</summary>
public abstract class FightStateBehaviour : SubStateBehaviour<FightStateBehaviour>
{
    protected FightStateMachine Machine => (FightStateMachine)SubStateMachine!;

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        yield break;
    }

    /// <summary>Tells the server that this client has come so far.</summary>
    /// <param name="phase">How far.</param>
    /// <param name="isOwn">Whoever only watches is not waited for there.</param>
    internal static void TellReady(PhaseDone phase, bool isOwn = true)
    {
        if (!isOwn || ZepMain.FightInfo is { IsSpectator: false })
            ZepMain.Connection!.Write(new PlayerReadyCmd { Phase = phase }, ZepServerConnection.GAME_SERVICE_ID);
    }

    /// <summary>Runs steps that a fight can't be shown without. When they fail, the player is told and leaves, or he would look at a still
    /// picture for ever.</summary>
    protected IEnumerator OrLeave(IEnumerator steps)
    {
        bool isDone = false;
        yield return Routine.Safe(All(), this);
        if (!isDone && !Machine.IsEnding && ZepMain.Fight is { EndFight: null })
            FightState.Leave();

        IEnumerator All()
        {
            yield return steps;
            isDone = true;
        }
    }
}

/// <summary>Leads a fight from phase to phase, as the model says.</summary>
public partial class FightStateMachine : SubStateMachine<FightStateBehaviour>
{
    private readonly FightSession m_fight = ZepMain.Fight!;
    private Routine m_end;

    /// <summary>The end of the fight has been shown.</summary>
    public event Action? OnTerminated;

    public FightFrame? FightFrame { get; private set; }

    /// <summary>What opens the board: hands, relics, the state of a running fight. It goes ahead of all that happens there.</summary>
    public Sequencer Opening { get; private set; } = null!;

    /// <summary>What happens on the open board, one after the other. It is the fight's own queue: in the application's, changes of the main state
    /// would wait for it, and it for them.</summary>
    public Sequencer Sequencer { get; private set; } = null!;

    /// <summary>The board is open, so turns and events can be shown.</summary>
    public bool IsInAReadyState => m_fight.Phase >= FightPhase.Relics && Opening.IsIdle;

    /// <summary>The fight is being left, so nobody is waited for any more.</summary>
    public bool IsEnding { get; private set; }

    public void CreateFightFrame() => FightFrame = MakeFightFrame();

    protected virtual FightFrame MakeFightFrame() => new(ZepMain.Connection!, this);

    public virtual MyTurnFrame CreateMyTurnFrame() => new(ZepMain.Connection!);

    /// <summary>Goes to a phase, unless that is the current one.</summary>
    public S GotoOnce<S>() where S : FightStateBehaviour, new() => CurrentState.Is(out S? current) ? current : Goto<S>();

    // Lessons have phases of their own.
    public virtual void GotoPrepareFightState() => GotoOnce<PrepareFightState>();
    public virtual void GotoPlayground() => GotoOnce<PreparePlaygroundFightState>();
    public virtual void GotoEndOfFightState() => GotoOnce<EndFightState>();
    protected virtual void GotoMulliganState() => Goto<MulliganState>();

    /// <summary>What the player is shown to choose from; null when he keeps what he has.</summary>
    public IReadOnlyList<ICardInstance>? OpeningHand { get; private set; }

    public void GotoMulligan(IReadOnlyList<ICardInstance>? cards)
    {
        // A state may be entered within the call.
        OpeningHand = cards;
        GotoMulliganState();
    }

    public virtual void GotoNextTurn(int playerIndex)
    {
        if (!Enabled)
            return;
        FightState.NoteShown();
        if (IsMine(playerIndex))
            GotoOnce<MyTurnFightState>();
        else
            GotoOnce<OpponentTurnFightState>();
    }

    public void GotoNextMovement(int playerIndex)
    {
        if (!Enabled)
            return;
        if (IsMine(playerIndex))
            GotoOnce<MyMovementPhaseState>();
        else
            GotoOnce<OpponentMovementPhaseState>();
    }

    /// <summary>Ends the fight in an orderly way, wherever it is.</summary>
    public IEnumerator GotoEndAndTerminate()
    {
        IsEnding = true;
        m_end.Stop();
        Cut();
        yield return GotoEnd();
        DestroyFrame(); // what still comes is about a fight that is being put away
        yield return Terminate();
    }

    /// <summary>Shows how the fight has ended, beside all that is still shown.</summary>
    public void End(IEnumerator steps) => m_end = Run(steps);

    /// <summary>Called when the end of the fight has been shown.</summary>
    public void Stop()
    {
        GotoEndOfFightState();
        OnTerminated?.Invoke();
        DestroyFrame();
    }

    protected override void WhenCreated()
    {
        Opening = SceneObject.Add<Sequencer>();
        Sequencer = SceneObject.Add<Sequencer>();
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        DestroyFrame();
    }

    private static bool IsMine(int playerIndex) => ZepMain.FightInfo!.GetSide(playerIndex) == FightSide.Allied;

    private void DestroyFrame()
    {
        FightFrame?.Dispose();
        FightFrame = null;
    }
}
