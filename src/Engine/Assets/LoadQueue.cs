using System.Collections.Concurrent;
using System.Diagnostics;

namespace Engine;

/// <summary>The main thread's half of loading: as many steps a frame as fit into a short time, at least one.</summary>
internal static class LoadQueue
{
    private const double MILLISECONDS_A_FRAME = 2;

    private static readonly ConcurrentQueue<Action> s_steps = [];

    internal static void Add(Action step) => s_steps.Enqueue(step);

    internal static void Step()
    {
        long start = Stopwatch.GetTimestamp();
        while (s_steps.TryDequeue(out var step))
        {
            try
            {
                step();
            }
            catch (Exception e)
            {
                EngineLog.Error("A step of loading failed", e);
            }
            if (Stopwatch.GetElapsedTime(start).TotalMilliseconds >= MILLISECONDS_A_FRAME)
                return;
        }
    }

    internal static void Clear() => s_steps.Clear();
}
