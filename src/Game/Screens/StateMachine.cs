using Corvane.Core;

namespace Corvane.ZEP.Screens;

/// <summary>
/// One state at a time, each a component on an object of its own below the machine. Every switch is one routine of the
/// application's queue, so switches and sequenced server messages never overlap.
/// </summary>
public abstract class StateMachine<T> : Component where T : StateBehaviour<T>
{
    private bool m_destroyed;
    private T? m_currentState, m_oldState;

    /// <summary>The target of the latest <see cref="Goto{S}"/>, which may not have been entered yet.</summary>
    public T? CurrentState => m_currentState;

    public virtual S Goto<S>() where S : T, new()
    {
        m_oldState = m_currentState;
        var next = CreateState<S>();
        m_currentState = next;
        if (m_oldState != null && m_oldState.Name == next.Name)
            EngineLog.Warning($"Goto same state: {next.Name}");
        GameSingleton.Instance.Sequencer.Add(ChangeState(), immediate: false);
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
        if (transition && m_currentState != null)
            yield return Routine.Safe(m_currentState.Exit());
        States.End(m_currentState);
        m_currentState = null;
    }

    protected IEnumerator ChangeState() => ChangeState(m_oldState, m_currentState);

    /// <summary>The old state is gone before the new one enters; a failure of one doesn't cost the other its turn.</summary>
    protected IEnumerator ChangeState(T? oldState, T? newState)
    {
        if (oldState != null)
        {
            yield return Routine.Safe(oldState.Exit(newState!));
            m_oldState = null;
            oldState.SceneObject.Destroy();
        }
        if (newState == null)
            yield break;
        yield return Routine.Safe(newState.Enter());
        States.NotifyEntered(this, newState);
    }

    protected S CreateState<S>() where S : T, new() => States.Create<S>(this);

    protected override void WhenDestroyed()
    {
        States.End(m_oldState);
        States.End(m_currentState);
        m_oldState = m_currentState = null;
        m_destroyed = true;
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
