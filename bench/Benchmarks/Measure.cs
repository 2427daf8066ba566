using System.Diagnostics;
using Engine;

namespace Benchmarks;

/// <summary>Something whose cost in a frame has a goal.</summary>
internal interface IFigure
{
    string Name { get; }

    /// <summary>In milliseconds.</summary>
    double Goal { get; }

    /// <summary>Builds the scene.</summary>
    void Begin();

    /// <summary>What is measured, once a frame.</summary>
    void Frame();
}

internal readonly record struct Result(double Milliseconds, long Bytes, int Calls);

internal static class Measure
{
    private const int WARM_UP = 120, FRAMES = 300;

    /// <summary>The middle one of many frames: the machine does other things too.</summary>
    internal static Result Median(IFigure figure)
    {
        // Eight pixels: what is measured is the work before the card's.
        using var bench = new Bench(GraphicsMode.Offscreen, 8, 8);
        figure.Begin();
        var times = new double[FRAMES];
        long before = 0;
        for (int i = -WARM_UP; i < FRAMES; i++)
        {
            if (i == 0)
                before = GC.GetAllocatedBytesForCurrentThread();
            long start = Stopwatch.GetTimestamp();
            figure.Frame();
            if (i >= 0)
                times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        long bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / FRAMES;
        Array.Sort(times);
        return new(times[FRAMES / 2], bytes, Gpu.Calls);
    }
}
