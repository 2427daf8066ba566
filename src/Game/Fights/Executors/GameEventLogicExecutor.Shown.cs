using System.Collections;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Executors;

// What is seen of the events. The model is ahead of it.
public static partial class GameEventLogicExecutor
{
    /// <summary>Something is still being shown.</summary>
    public static bool IsExecuting { get; private set; }

    /// <summary>Shows a batch when all before it have been shown.</summary>
    public static IEnumerator Execute(IReadOnlyList<GameEvent> events)
    {
        ZepMain.Fight?.Cleanup();
        yield break;
    }

    /// <summary>Stops what is being shown, drops what waits, and ends when nothing runs any more.</summary>
    public static IEnumerator Cancel()
    {
        Invalidate();
        while (IsExecuting)
            yield return null;
    }

    /// <summary>The same without waiting.</summary>
    public static void Invalidate()
    {
    }
}
