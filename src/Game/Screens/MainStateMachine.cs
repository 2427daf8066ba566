using com.corvane.zep.data;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Startup;
using Engine;

namespace Corvane.ZEP.Screens;

/// <summary>The screens of the game, from the first one on, are the states of this machine.</summary>
public sealed partial class MainStateMachine : StateMachine<MainStateBehaviour>
{
    /// <summary>Called when a switch is asked for, before the new state is entered.</summary>
    public event Action<MainStateBehaviour>? OnStateChanged;

    public static MainStateMachine? Instance { get; private set; }

    public override S Goto<S>()
    {
        var state = base.Goto<S>();
        OnStateChanged?.Invoke(state);
        return state;
    }

    public void GotoInitState() => Goto<InitState>();

    /// <summary>Opens the login screens of the state that has them; any other state ends for it.</summary>
    public void ReturnToLogin()
    {
        if (CurrentState.Is(out LoginState? login))
            login.OpenUI();
        else if (CurrentState.Is(out IntroState? intro))
            intro.OpenLoginUI();
        else
            GotoInitState();
    }

    protected override void WhenStarted()
    {
        if (Instance != null)
        {
            EngineLog.Error("MainStateMachine already exists!!");
            Instance.Remove();
        }
        Instance = this;
        GotoInitState();
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        if (ReferenceEquals(Instance, this))
            Instance = null;
    }
}

/// <summary>A state of the game.</summary>
public abstract class MainStateBehaviour : StateBehaviour<MainStateBehaviour>
{
    /// <summary>What friends see the player doing meanwhile.</summary>
    public virtual ChatOccupation ChatOccupation
        => ZepMain.PlayerProfile?.TutoStep > TutorialStep.Tuto3 ? ChatOccupation.Idle : ChatOccupation.InTutorial;
}
