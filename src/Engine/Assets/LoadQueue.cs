using System.Collections.Concurrent;
using System.Diagnostics;

namespace Engine;

/// <summary>
/// Loading beside the frames: the slow half on other threads, then steps on the main thread, as many a frame as fit into a small part
/// of it, at least one. Where the clock is driven by hand, each frame finishes what was begun before it, so that every run is alike.
/// </summary>
internal static class LoadQueue
{
    // What loading may take of a frame: where frames are long there are few of them, and it must come to its end all the same.
    private const double SHARE = 1 / 8.0, LEAST_MILLISECONDS = 2;

    private const int BATCH = 500;

    // In bytes. What is left of them is collected in a few milliseconds.
    private const long YOUNG = 4 << 20;

    private static readonly ConcurrentQueue<Func<bool>> s_steps = [];
    private static readonly ConcurrentDictionary<Task, bool> s_beside = [];
    private static long s_collected;

    // Under way, perhaps for several frames. It is taken out first: a queue that was peeked into keeps all that it ever held, with what was loaded.
    private static Func<bool>? s_step;

    /// <summary>So many milliseconds of steps a frame where the clock is driven by hand, with 0 a single step; null for all there are.</summary>
    internal static double? DrivenMilliseconds { get; set; }

    /// <summary>Runs something on another thread; it hands its steps to <see cref="Add"/>.</summary>
    internal static Task RunBeside(Action work)
    {
        Task task = null!;
        task = new(() =>
        {
            try
            {
                work();
            }
            catch (Exception e)
            {
                EngineLog.Error("Loading failed", e);
                throw;
            }
            finally
            {
                s_beside.TryRemove(task, out _); // before it is over: who has waited for it finds none left
            }
        });
        s_beside[task] = true;
        task.Start(TaskScheduler.Default);
        return task;
    }

    /// <summary>The same for an operation, which ends with an error when the work fails: nobody may wait for ever.</summary>
    internal static void RunBeside(Operation operation, Action work) => RunBeside(() =>
    {
        try
        {
            work();
        }
        catch (Exception e)
        {
            Add(() => operation.End(e.Message));
            throw;
        }
    });

    internal static void Add(Action step) => s_steps.Enqueue(() =>
    {
        step();
        return true;
    });

    /// <summary>Adds a row of steps as one; it answers true after its last. The operation ends with an error when one fails.</summary>
    internal static void AddRow(Operation operation, Func<bool> steps) => s_steps.Enqueue(() =>
    {
        try
        {
            return steps();
        }
        catch (Exception e)
        {
            operation.End(e.Message);
            throw;
        }
    });

    /// <summary>Does many alike things on several threads; for who runs beside.</summary>
    internal static void ForEach(int count, Action<int> work)
    {
        for (int from = 0; from < count; from += BATCH)
        {
            Parallel.For(from, Math.Min(from + BATCH, count), work);
            if (count > BATCH)
                CollectYoung();
        }
    }

    /// <summary>
    /// Collecting much that came to stay takes long, and frames wait for it. Who makes thousands of objects calls this now and then, so
    /// that they are collected a few at a time.
    /// </summary>
    internal static void CollectYoung()
    {
        long allocated = GC.GetTotalAllocatedBytes();
        if (allocated - Interlocked.Read(ref s_collected) < YOUNG)
            return;
        Interlocked.Exchange(ref s_collected, allocated);
        GC.Collect(0);
    }

    internal static void Step()
    {
        if (Clock.IsDriven && !s_beside.IsEmpty)
            WaitBeside();
        double limit = Clock.IsDriven ? DrivenMilliseconds ?? double.PositiveInfinity : Math.Max(LEAST_MILLISECONDS, Clock.DeltaUnscaled * 1000 * SHARE);
        long start = Stopwatch.GetTimestamp();
        while (s_step != null || s_steps.TryDequeue(out s_step))
        {
            bool over = true;
            try
            {
                over = s_step();
            }
            catch (Exception e)
            {
                EngineLog.Error("A step of loading failed", e);
            }
            if (over)
                s_step = null;
            if (Stopwatch.GetElapsedTime(start).TotalMilliseconds >= limit)
                return;
        }
    }

    internal static void Clear()
    {
        WaitBeside();
        s_steps.Clear();
        s_step = null;
    }

    private static void WaitBeside()
    {
        // A task that is waited for may run on this thread, whose effort somebody measures then.
        while (DrivenMilliseconds > 0 && !s_beside.IsEmpty)
            Thread.Sleep(1);
        try
        {
            Task.WaitAll([.. s_beside.Keys]);
        }
        catch (AggregateException)
        {
            // It was logged where it failed.
        }
    }
}
