using Corvane.Core;

namespace Corvane.ZEP.Screens;

/// <summary>
/// One state at a time, each a component on an object of its own below the machine. Every switch is one routine of the
/// application's queue, so switches and sequenced server messages never overlap.
/// </summary>
public abstract class StateMachine<T> : Component where T : StateBehaviour<T>
{
    // Their turn hasn't come yet.
    private readonly List<T> m_comingStates = [];
    private bool m_destroyed;
    private T? m_currentState, m_enteredState;

    /// <summary>The target of the latest <see cref="Goto{S}"/>, which may not have been entered yet.</summary>
    public T? CurrentState => m_currentState;

    public virtual S Goto<S>() where S : T, new()
    {
        var next = CreateState<S>();
        if (m_currentState != null && m_currentState.Name == next.Name)
            EngineLog.Warning($"Goto same state: {next.Name}");
        m_currentState = next;
        m_comingStates.Add(next);
        GameSingleton.Instance.Sequencer.Add(ChangeState(next), immediate: false);
        return next;
    }

    /// <summary>Ends the current state and leaves the machine without one; with a transition, in an orderly way.</summary>
    public IEnumerator Terminate(bool transition)
    {
        if (m_destroyed)
        {
            EngineLog.Warning($"{Name} already destroyed");
            yield break;
        }
        SkipComingStates();
        if (transition && m_enteredState != null)
            yield return Routine.Safe(m_enteredState.Exit());
        SkipComingStates(); // a page can be clicked while it goes
        States.End(m_enteredState);
        m_currentState = m_enteredState = null;
    }

    protected S CreateState<S>() where S : T, new() => States.Create<S>(this);

    protected override void WhenDestroyed()
    {
        SkipComingStates();
        States.End(m_enteredState);
        m_currentState = m_enteredState = null;
        m_destroyed = true;
    }

    /// <summary>The old state is gone before the new one enters; neither a failure of one nor an endless wait costs the other its turn.</summary>
    private IEnumerator ChangeState(T next)
    {
        if (!m_comingStates.Contains(next))
            yield break;
        var old = m_enteredState;
        var sequencer = GameSingleton.Instance.Sequencer;
        if (old != null)
            yield return sequencer.Part(old.Exit(next), $"The end of {old.Name}", isAwaited: true);
        if (old != null)
            old.SceneObject.Destroy();
        m_enteredState = next;
        m_comingStates.Remove(next);
        yield return sequencer.Part(next.Enter(), $"The entry of {next.Name}", isAwaited: false);
        States.NotifyEntered(this, next);
    }

    /// <summary>Whoever waits behind the state that ends would find nothing of what he needs.</summary>
    private void SkipComingStates()
    {
        foreach (var state in m_comingStates)
            state.Skip();
        m_comingStates.Clear();
        m_currentState = m_enteredState;
    }
}

/// <summary>A state of a <see cref="StateMachine{T}"/>; T is the family's common base.</summary>
public abstract class StateBehaviour<T> : Component where T : StateBehaviour<T>
{
    // Set when the teardown has run, or never shall.
    private bool m_terminated;

    public StateMachine<T>? StateMachine { get; private set; }

    /// <summary>The entry, run when the last state is gone. Nothing else of the application's queue runs meanwhile.</summary>
    public abstract IEnumerator Enter();

    public IEnumerator Exit() => Exit(Option<T>.None);

    public IEnumerator Exit(Option<T> nextState)
    {
        yield return Routine.Safe(Terminate(true, nextState));
        m_terminated = true;
        yield return States.RunEndings(this);
    }

    /// <summary>
    /// What is to be done before the endings run. Without a transition the state is being destroyed: it runs at once, and its waits take
    /// no effect.
    /// </summary>
    protected virtual IEnumerator Terminate(bool transition, Option<T> nextState)
    {
        yield break;
    }

    /// <summary>It is never entered, so there is nothing to tear down.</summary>
    internal void Skip()
    {
        m_terminated = true;
        SceneObject.Destroy();
    }

    protected S Goto<S>() where S : T, new() => StateMachine!.Goto<S>();

    /// <summary>Closes a screen and unloads it; without a transition at once.</summary>
    protected static IEnumerator CloseUI(AnimatedMenu? ui, bool transition) => States.CloseUI(ui, transition);

    /// <summary>Disposes of what the variable holds and empties it.</summary>
    protected static void Dispose<D>(ref D? what) where D : class, IDisposable => States.Dispose(ref what);

    protected override void WhenCreated() => StateMachine = SceneObject.Above<StateMachine<T>>(inactive: true);

    protected override void WhenQuitting() => m_terminated = true;

    protected override void WhenDestroyed()
    {
        if (!m_terminated)
            States.TearDown(this, Terminate(false, Option<T>.None));
        m_terminated = true;
    }
}
