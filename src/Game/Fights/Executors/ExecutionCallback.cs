using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>Something to be shown before or after events of a kind that a certain event has caused.</summary>
public sealed class ExecutionCallback(ExecutionCallback.Mode mode, Func<GameEvent, IEnumerator?>? function)
{
    private int m_executionCount;

    public enum Mode
    {
        /// <summary>Each event has its own run.</summary>
        All,
        /// <summary>Events that are shown together share one run.</summary>
        Once,
        /// <summary>Each has its own, and all wait for the last.</summary>
        Synchronized,
    }

    public IEnumerator Execute(GameEvent evt)
    {
        if (function == null)
            yield break;
        if (mode == Mode.Once && m_executionCount > 0)
        {
            while (m_executionCount > 0)
                yield return Waitable.EndOfFrame;
            yield break;
        }
        m_executionCount++;
        try
        {
            if (function(evt) is { } routine)
                yield return Routine.Safe(routine);
        }
        finally
        {
            m_executionCount--;
        }
        while (mode == Mode.Synchronized && m_executionCount > 0)
            yield return Waitable.EndOfFrame;
    }
}
