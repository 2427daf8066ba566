using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;

namespace Corvane.ZEP.Fights.Executors;

// What is seen of the events. The model is ahead of it.
public static partial class GameEventLogicExecutor
{
    /// <summary>So many seconds of it are still seen by who gives up or leaves.</summary>
    public const float LONGEST_END = 2;

    private static readonly Queue<IReadOnlyList<GameEvent>> s_pending = [];

    /// <summary>The batch that is being shown.</summary>
    public static ExecutionTree Current { get; } = new();

    public static ScriptContextStack ContextStack => Current.ContextStack;

    /// <summary>Something is still being shown.</summary>
    public static bool IsExecuting
    {
        get => Board.IsInAction;
        private set => Board.IsInAction = value;
    }

    /// <summary>Wait for it, and all that has come so far has been seen.</summary>
    public static Waitable EndOfAll { get; } = new WaitWhile(static () => IsExecuting);

    /// <summary>More waits behind it.</summary>
    public static bool HasPendingEvents => s_pending.Count > 0;

    internal static int PendingBatches => s_pending.Count;

    /// <summary>Shows a batch; while another one is being shown, it waits for its turn and this ends at once.</summary>
    public static IEnumerator Execute(IReadOnlyList<GameEvent> events)
    {
        s_pending.Enqueue(events);
        if (IsExecuting)
            yield break;
        IsExecuting = true;
        var shown = events;
        try
        {
            while (s_pending.TryDequeue(out var batch))
            {
                shown = batch;
                yield return Routine.Safe(Show(batch));
                // Until what was destroyed at the end of it is gone.
                yield return null;
                yield return Routine.Safe(Mend(batch));
            }
        }
        finally
        {
            // A fight that is cut off leaves nothing to the next one.
            IsExecuting = false;
            s_pending.Clear();
            Tempo.Rest();
            // A batch that has come, but isn't to be shown before the next frame, still needs what it tells of.
            if (ReferenceEquals(shown, s_latest) || Current.IsCancelled)
                ZepMain.FightModel?.Cleanup();
        }
    }

    /// <summary>Compares the board with the model, as long as that is no further than what has been shown.</summary>
    private static IEnumerator Mend(IReadOnlyList<GameEvent> shown)
    {
        var steps = BoardMender.Mend();
        while (ReferenceEquals(shown, s_latest) && !Current.IsCancelled && steps.MoveNext())
            yield return steps.Current;
    }

    private static IEnumerator Show(IReadOnlyList<GameEvent> batch)
    {
        try
        {
            Current.Build(batch);
            yield return Current.Execute();
        }
        finally
        {
            ContextStack.Clear();
            Current.Clear();
        }
    }

    /// <summary>Drops what waits, and ends when what is being shown has been seen, or seems to take too long for who wants to go.</summary>
    public static IEnumerator Cancel()
    {
        Invalidate();
        for (double end = Clock.Now + LONGEST_END; IsExecuting && Clock.Now < end;)
            yield return null;
    }

    /// <summary>The same without waiting. What is dropped has changed the model already.</summary>
    public static void Invalidate()
    {
        s_pending.Clear();
        if (IsExecuting)
            Current.Cancel();
    }
}
