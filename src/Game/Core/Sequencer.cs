namespace Corvane.ZEP.Core;

/// <summary>
/// Runs queued routines strictly one at a time, priority ones before the others. One that waits holds up all behind it; one that
/// fails is logged and the queue goes on.
/// </summary>
public partial class Sequencer : Component
{
    /// <summary>Seconds for which a frame counts at most: a slow one holds nobody up.</summary>
    private const float LONGEST_FRAME = 1;

    private readonly Queue<ActionCoroutine> m_priorityActions = [];
    private readonly Queue<ActionCoroutine> m_actions = [];
    private ActionCoroutine? m_currentAction;
    private Routine m_routine, m_part;
    private string m_partName = "";
    private bool m_isPartAwaited;
    private float m_waited;

    /// <summary>Nothing runs and nothing waits.</summary>
    public bool IsIdle => m_currentAction is not { Terminated: false } && !IsAwaited;

    /// <summary>Grows whenever a routine begins or ends: while something runs and this stands still, it may be stuck.</summary>
    public int Steps { get; private set; }

    /// <summary>Seconds that a routine may hold others up; then it is stopped, with an error in the log. 0 for no limit.</summary>
    public float Limit { get; set; }

    private bool IsAwaited => m_priorityActions.Count + m_actions.Count > 0;

    public ActionCoroutine Enqueue(IEnumerator routine) => Add(routine, immediate: false);

    /// <summary>A handler that queues the routine that the function builds from each value.</summary>
    public Action<T> Enqueue<T>(Func<T, IEnumerator> routine) => value => Enqueue(routine(value));

    public ActionCoroutine Add(IEnumerator routine, bool immediate)
    {
        var action = new ActionCoroutine(routine);
        (immediate ? m_priorityActions : m_actions).Enqueue(action);
        return action;
    }

    /// <summary>Stops what runs and drops what waits. Called by the routine that runs, it ends that one at its next step.</summary>
    public void Cut()
    {
        foreach (var action in m_priorityActions.Concat(m_actions))
            action.Drop();
        m_priorityActions.Clear();
        m_actions.Clear();
        m_currentAction?.Cancel(); // in its first step it isn't known as a routine yet
        m_routine.Stop();
    }

    /// <summary>Within the routine that runs: something with a limit of its own, after which the rest goes on.</summary>
    /// <param name="steps">What it does.</param>
    /// <param name="name">What the log calls it.</param>
    /// <param name="isAwaited">Somebody waits for its end, also while nothing stands in the queue.</param>
    public IEnumerator Part(IEnumerator steps, string name, bool isAwaited)
    {
        (m_partName, m_isPartAwaited, m_waited) = (name, isAwaited, 0);
        var part = m_part = Run(Routine.Safe(steps));
        try
        {
            yield return part;
        }
        finally
        {
            part.Stop();
            (m_isPartAwaited, m_waited) = (false, 0);
        }
    }

    /// <summary>Stops what runs; what waits has its turn.</summary>
    public void GiveUp() => (m_part.Running ? m_part : m_routine).Stop();

    protected override void EachFrame()
    {
        if (m_currentAction is not { Terminated: false } || !(IsAwaited || m_isPartAwaited) || Limit <= 0)
            m_waited = 0;
        else if ((m_waited += Math.Min(Clock.DeltaUnscaled, LONGEST_FRAME)) > Limit)
        {
            EngineLog.Error($"{(m_part.Running ? m_partName : m_currentAction)} holds others up for {Limit} s and was stopped");
            GiveUp();
            m_waited = 0;
        }
        // One that ended is cleared a frame later, and the next one starts on the frame after that.
        if (m_currentAction != null)
        {
            if (m_currentAction.Terminated)
            {
                m_currentAction = null;
                Steps++;
            }
            return;
        }
        if (!m_priorityActions.TryDequeue(out var next) && !m_actions.TryDequeue(out next))
            return;
        m_currentAction = next;
        Steps++;
        m_routine = Run(next.Execute());
        if (next.Terminated)
            m_currentAction = null;
    }

    /// <summary>One queued routine.</summary>
    public sealed class ActionCoroutine(IEnumerator action)
    {
        /// <summary>The routine has ended, failed or been cancelled.</summary>
        public bool Terminated { get; private set; }

        public bool Cancelled { get; private set; }

        /// <summary>Keeps its place in the queue, but does nothing any more.</summary>
        public void Cancel() => Cancelled = true;

        /// <summary>It never begins.</summary>
        internal void Drop() => Terminated = Cancelled = true;

        public IEnumerator Execute()
        {
            // A nested routine that fails must not leave the queue waiting for ever, so the failure is held inside.
            var steps = Routine.Safe(action);
            try
            {
                while (!Cancelled && steps.MoveNext())
                    yield return steps.Current;
            }
            finally
            {
                Terminated = true;
                (steps as IDisposable)?.Dispose();
            }
        }

        public override string ToString() => $"Action: {action}";
    }
}
