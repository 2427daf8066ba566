using System.Diagnostics;
using Engine;

namespace Benchmarks;

/// <summary>Something whose cost in a frame has a goal.</summary>
internal interface IFigure
{
    string Name { get; }

    /// <summary>In milliseconds.</summary>
    double Goal { get; }

    /// <summary>
    /// A software driver does the card's work, such as moving vertices, on our core. Where that would hide our own share, nothing is
    /// handed to it.
    /// </summary>
    GraphicsMode Mode => GraphicsMode.Offscreen;

    /// <summary>Builds the scene.</summary>
    void Begin();

    /// <summary>What is measured, once a frame.</summary>
    void Frame();
}

internal readonly record struct Result(double Milliseconds, long Bytes, int Calls);

internal static class Measure
{
    /// <summary>Only to see that every figure can still be taken; no goals.</summary>
    internal static bool Once { get; } = Environment.GetCommandLineArgs().Contains("--once");

    private static readonly int s_warmUp = Once ? 1 : 60, s_frames = Once ? 1 : 300;

    /// <summary>The runtime compiles what is called often a second and third time, a moment after it was last busy.</summary>
    private static readonly int s_rounds = Once ? 1 : 4;
    private const int PAUSE = 150;

    /// <summary>The middle one of many frames: the machine does other things too.</summary>
    internal static Result Median(IFigure figure)
    {
        // Eight pixels: what is measured is the work before the card's.
        using var bench = new Bench(figure.Mode, 8, 8);
        figure.Begin();
        var times = new double[s_frames];
        for (int round = 0; round < s_rounds; round++)
        {
            for (int i = 0; i < s_warmUp; i++)
                figure.Frame();
            Thread.Sleep(PAUSE);
        }
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < s_frames; i++)
        {
            long start = Stopwatch.GetTimestamp();
            figure.Frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        long bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / s_frames;
        Array.Sort(times);
        return new(times[s_frames / 2], bytes, Gpu.IsOpen ? Gpu.Calls : 0);
    }
}
