namespace Corvane.ZEP.Screens;

/// <summary>The screens of the game, from the first one on, are the states of this machine.</summary>
public sealed partial class MainStateMachine : StateMachine<MainStateBehaviour>
{
    /// <summary>
    /// From the end of a session to the next one. Who has signed out may still press what fades away, or the bar: there is no page for him.
    /// </summary>
    private bool m_isSignedOut;

    /// <summary>Called when a switch is asked for, before the new state is entered.</summary>
    public event Action<MainStateBehaviour>? OnStateChanged;

    /// <summary>A page could not be made, and the player goes on without it.</summary>
    public event Action? OnPageMissing;

    public static MainStateMachine? Instance { get; private set; }

    /// <summary>The player has still to sign in, or has to again.</summary>
    public static bool IsBeforeGame => Instance != null && Instance.CurrentState is var state && state != null && state.IsBeforeGame;

    public override S Goto<S>()
    {
        if (m_isSignedOut)
        {
            var next = CreateState<S>();
            next.Skip();
            if (!next.IsBeforeGame)
                return next;
        }
        var state = base.Goto<S>();
        OnStateChanged?.Invoke(state);
        return state;
    }

    public void MissPage() => OnPageMissing?.Invoke();

    /// <summary>The player has signed in, and the pages are his again.</summary>
    internal void LetIn() => m_isSignedOut = false;

    /// <summary>
    /// Somebody calls the player away from where he is: another page, a friend, the end of the program. Who has something to lose there is
    /// asked first. Only what waits for nobody, like a fight that begins or a lost session, goes on without it.
    /// </summary>
    /// <param name="go">Called at once, or when the player has answered; never if he stays.</param>
    /// <param name="stay">Called if he stays.</param>
    public void CallAway(Action go, Action? stay = null)
    {
        if (!AskToLeave(go, stay))
            go();
    }

    /// <summary>The same for who has a question of his own: false when there is nothing to lose, and neither is called.</summary>
    public bool AskToLeave(Action go, Action? stay = null)
        => CurrentState != null && CurrentState.AskToLeave(go, stay ?? (static () => { }));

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

    /// <summary>Asks about what would be lost, and how to keep it or call it off. Then one of the two is called, once.</summary>
    /// <returns>False when there is nothing to ask.</returns>
    public virtual bool AskToLeave(Action go, Action stay) => false;
}

/// <summary>The player is asked who he is: as a state of the game, or within one.</summary>
public interface ISignIn : IComponent;
