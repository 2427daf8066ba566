namespace Corvane.ZEP.Core;

/// <summary>
/// Runs queued routines strictly one at a time, priority ones before the others. One that waits holds up all behind it; one that
/// fails is logged and the queue goes on.
/// </summary>
public partial class Sequencer : Component
{
    private readonly Queue<ActionCoroutine> m_priorityActions = [];
    private readonly Queue<ActionCoroutine> m_actions = [];
    private ActionCoroutine? m_currentAction;

    public ActionCoroutine Enqueue(IEnumerator routine) => Add(routine, immediate: false);

    /// <summary>A handler that queues the routine that the function builds from each value.</summary>
    public Action<T> Enqueue<T>(Func<T, IEnumerator> routine) => value => Enqueue(routine(value));

    public ActionCoroutine Add(IEnumerator routine, bool immediate)
    {
        var action = new ActionCoroutine(routine);
        (immediate ? m_priorityActions : m_actions).Enqueue(action);
        return action;
    }

    protected override void EachFrame()
    {
        // One that ended is cleared a frame later, and the next one starts on the frame after that.
        if (m_currentAction != null)
        {
            if (m_currentAction.Terminated)
                m_currentAction = null;
            return;
        }
        if (!m_priorityActions.TryDequeue(out var next) && !m_actions.TryDequeue(out next))
            return;
        m_currentAction = next;
        Run(next.Execute());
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
