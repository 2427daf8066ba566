using System.Collections;

namespace Engine;

/// <summary>A handle on started steps; the default is none, which is never running.</summary>
public readonly struct Routine
{
    internal Routine(RoutineState state) => State = state;

    internal RoutineState? State { get; }

    public bool Running => State is { Over: false };

    /// <summary>Ends it now; a routine that stops itself ends when its step returns.</summary>
    public void Stop() => State?.Stop();

    /// <summary>Holds a failure inside: only these steps end, and who yielded them goes on.</summary>
    /// <param name="steps">The steps.</param>
    /// <param name="who">What the log calls them.</param>
    /// <param name="isStuck">Asked each time that they go on; if it is so, they are given up.</param>
    public static IEnumerator Safe(IEnumerator steps, object? who = null, Func<bool>? isStuck = null) => new SafeSteps(steps, who ?? "A safe routine", isStuck);

    /// <summary>Runs nested steps itself, so that whoever drives it never sees their failures.</summary>
    private sealed class SafeSteps(IEnumerator steps, object who, Func<bool>? isStuck) : IEnumerator, IDisposable
    {
        private readonly StepStack m_stack = new(steps);

        public object? Current { get; private set; }

        public bool MoveNext()
        {
            try
            {
                if (isStuck?.Invoke() == true)
                {
                    EngineLog.Error($"{who} doesn't end and was given up");
                    m_stack.Dispose();
                    return false;
                }
                bool more = m_stack.Step(out var yielded);
                Current = yielded;
                return more;
            }
            catch (Exception e)
            {
                EngineLog.Error($"{who} failed", e);
                m_stack.Dispose();
                return false;
            }
        }

        public void Reset() => throw new NotSupportedException();

        public void Dispose() => m_stack.Dispose();
    }
}

/// <summary>Steps with the nested ones that they yielded; nested steps run to their end first, without losing a frame.</summary>
internal sealed class StepStack(IEnumerator steps) : IDisposable
{
    private readonly Stack<IEnumerator> m_nested = new([steps]);

    /// <summary>Runs to the next value that is no nested step; false at the end.</summary>
    public bool Step(out object? yielded)
    {
        while (m_nested.TryPeek(out var top))
        {
            if (!top.MoveNext())
            {
                m_nested.Pop();
                (top as IDisposable)?.Dispose();
                continue;
            }
            if (top.Current is IEnumerator inner)
            {
                m_nested.Push(inner);
                continue;
            }
            yielded = top.Current;
            return true;
        }
        yielded = null;
        return false;
    }

    /// <summary>Inner steps first, so that their endings run before those around them.</summary>
    public void Dispose()
    {
        while (m_nested.TryPop(out var steps))
        {
            try
            {
                (steps as IDisposable)?.Dispose();
            }
            catch (Exception e)
            {
                EngineLog.Error("The ending of a routine failed", e);
            }
        }
    }
}

/// <summary>A started routine: its steps and what it waits for.</summary>
internal sealed class RoutineState(Component host, IEnumerator steps, int order)
{
    private readonly StepStack m_steps = new(steps);
    private object? m_waitsFor;
    private bool m_stepping, m_stopped;

    // Set where at least a frame must pass: the frame in which the wait began.
    private int m_notIn = -1;

    internal readonly Component Host = host;

    /// <summary>Routines resume in the order in which they were started.</summary>
    internal readonly int Order = order;

    /// <summary>The next routine of the same host.</summary>
    internal RoutineState? Next;

    internal bool Over { get; private set; }

    /// <summary>The game time before which it sleeps; endless for one that waits for the end of a frame.</summary>
    internal double WakeAt { get; private set; }

    /// <summary>Goes on if what it waits for is over.</summary>
    internal void Resume()
    {
        if (Over || m_stepping || m_notIn == Clock.Frame)
            return;
        m_stepping = true;
        try
        {
            bool more = true;
            while (more && !Waits())
            {
                more = m_steps.Step(out var yielded) && !m_stopped;
                if (more && MustPause(yielded))
                    break;
            }
            if (!more || m_stopped)
                End();
        }
        catch (Exception e)
        {
            EngineLog.Error($"A routine of {Host.GetType().Name} on '{Host.Name}' failed", e);
            End();
        }
        finally
        {
            m_stepping = false;
        }
    }

    /// <summary>Goes on at the end of a frame.</summary>
    internal void ResumeAtEnd()
    {
        WakeAt = 0;
        Resume();
    }

    internal void Stop()
    {
        m_stopped = true;
        if (!m_stepping)
            End();
    }

    private bool Waits() => m_waitsFor switch
    {
        RoutineState other => !other.Over,
        Task task => !task.IsCompleted,
        Waitable wait => wait.KeepWaiting,
        _ => false,
    };

    /// <summary>Notes what was yielded; true for waits that take a frame at least, whatever happens.</summary>
    private bool MustPause(object? yielded)
    {
        m_waitsFor = null;
        m_notIn = -1;
        WakeAt = 0;
        switch (yielded)
        {
            case Waitable.SecondsWait seconds:
                WakeAt = Clock.Now + seconds.Length;
                break;
            case Waitable.EndOfFrameWait:
                WakeAt = double.PositiveInfinity;
                Routines.WaitForEnd(this);
                return true;
            case Routine routine:
                m_waitsFor = routine.State;
                return false;
            case Task or Waitable:
                m_waitsFor = yielded;
                return false;
        }
        m_notIn = Clock.Frame;
        return true;
    }

    private void End()
    {
        if (Over)
            return;
        Over = true;
        m_waitsFor = null;
        m_steps.Dispose();
        Routines.Forget(this);
    }
}
