namespace Corvane.ZEP.Screens;

/// <summary>A machine that works off its own queue of states, independently of the application's.</summary>
public abstract class SubStateMachine<T> : Component where T : SubStateBehaviour<T>
{
    private readonly Queue<T> m_queue = [];
    private bool m_destroyed, m_switching;
    private T? m_currentState;

    // Waits until the current one has been left.
    private T? m_nextState;
    private Routine m_switchCoroutine;

    /// <summary>The state being entered, current or being exited.</summary>
    public T? CurrentState => m_currentState;

    /// <summary>Queues a state; if the next pending one is of the same type, that one is answered.</summary>
    public virtual S Goto<S>() where S : T, new()
    {
        if (m_queue.TryPeek(out var head) && head.GetType() == typeof(S))
            return (S)head;
        var next = CreateState<S>();
        m_queue.Enqueue(next);
        if (!m_switching)
        {
            m_switching = true;
            m_switchCoroutine = Run(SwitchSubState());
        }
        return next;
    }

    /// <summary>Drops what is pending, waits for a running switch, and ends the current state.</summary>
    public IEnumerator Terminate()
    {
        if (m_destroyed)
            yield break;
        SkipQueue();
        if (m_switching)
            yield return m_switchCoroutine;
        if (m_currentState == null)
            yield break;
        yield return Routine.Safe(m_currentState.Exit());
        m_currentState.SceneObject.Destroy();
        m_currentState = null;
    }

    /// <summary>A state is being entered or left.</summary>
    protected bool IsSwitching => m_switching;

    /// <summary>Gives up a way into a state or out of it that doesn't end, and all that waits behind it.</summary>
    protected void Break()
    {
        SkipQueue();
        m_switchCoroutine.Stop();
        if (m_nextState != null)
            m_nextState.Skip();
        m_nextState = null;
        States.End(m_currentState);
        m_currentState = null;
    }

    protected IEnumerator SwitchSubState()
    {
        try
        {
            do
            {
                m_queue.TryDequeue(out var next);
                m_nextState = next;
                if (m_currentState != null)
                {
                    yield return Routine.Safe(m_currentState.Exit(next));
                    m_currentState.SceneObject.Destroy();
                }
                (m_currentState, m_nextState) = (next, null);
                if (next != null)
                {
                    yield return Routine.Safe(next.Enter());
                    States.NotifyEntered(this, next);
                }
            }
            while (m_queue.Count > 0 && !m_destroyed);
        }
        finally
        {
            m_switching = false;
            m_switchCoroutine = default;
        }
    }

    protected S CreateState<S>() where S : T, new() => States.Create<S>(this);

    protected override void WhenDestroyed()
    {
        Break();
        m_destroyed = true;
    }

    private void SkipQueue()
    {
        while (m_queue.TryDequeue(out var state))
            state.Skip();
    }
}

/// <summary>A state of a <see cref="SubStateMachine{T}"/>; T is the family's common base.</summary>
public abstract class SubStateBehaviour<T> : Component where T : SubStateBehaviour<T>
{
    private bool m_terminated;

    public SubStateMachine<T>? SubStateMachine { get; private set; }

    public abstract IEnumerator Enter();

    public IEnumerator Exit() => Exit(null);

    public IEnumerator Exit(T? nextState)
    {
        yield return Routine.Safe(Terminate(true, nextState));
        m_terminated = true;
        yield return States.RunEndings(this);
    }

    /// <summary>
    /// What is to be done before the endings run. Without a transition the state is being destroyed: it runs at once, and its waits take
    /// no effect.
    /// </summary>
    protected virtual IEnumerator Terminate(bool transition, T? nextState)
    {
        yield break;
    }

    /// <summary>It is never entered, so there is nothing to tear down.</summary>
    internal void Skip()
    {
        m_terminated = true;
        SceneObject.Destroy();
    }

    protected void Goto<S>() where S : T, new() => SubStateMachine!.Goto<S>();

    /// <summary>Closes a screen and unloads it; without a transition at once.</summary>
    protected static IEnumerator CloseUI(AnimatedMenu? ui, bool transition) => States.CloseUI(ui, transition);

    /// <summary>Disposes of what the variable holds and empties it.</summary>
    protected static void Dispose<D>(ref D? what) where D : class, IDisposable => States.Dispose(ref what);

    protected override void WhenCreated() => SubStateMachine = SceneObject.Above<SubStateMachine<T>>(inactive: true);

    protected override void WhenQuitting() => m_terminated = true;

    protected override void WhenDestroyed()
    {
        if (!m_terminated)
            States.TearDown(this, Terminate(false, null));
        m_terminated = true;
    }
}
