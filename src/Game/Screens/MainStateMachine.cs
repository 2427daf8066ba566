namespace Corvane.ZEP.Screens;

/// <summary>The screens of the game, from the first one on, are the states of this machine.</summary>
public sealed partial class MainStateMachine : StateMachine<MainStateBehaviour>
{
    /// <summary>Called when a switch is asked for, before the new state is entered.</summary>
    public event Action<MainStateBehaviour>? OnStateChanged;

    public static MainStateMachine? Instance { get; private set; }

    /// <summary>The player has still to sign in, or has to again.</summary>
    public static bool IsBeforeGame => Instance != null && Instance.CurrentState is var state && state != null && state.IsBeforeGame;

    public override S Goto<S>()
    {
        var state = base.Goto<S>();
        OnStateChanged?.Invoke(state);
        return state;
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        if (ReferenceEquals(Instance, this))
            Instance = null;
    }
}

/// <summary>A state of the game.</summary>
public abstract partial class MainStateBehaviour : StateBehaviour<MainStateBehaviour>
{
    /// <summary>The player isn't in the game yet.</summary>
    public virtual bool IsBeforeGame => false;
}

/// <summary>The player is asked who he is: as a state of the game, or within one.</summary>
public interface ISignIn : IComponent;
