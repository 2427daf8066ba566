using System.Diagnostics;

namespace Engine;

/// <summary>The times of the current frame. Game time can be slowed and never jumps; real time does neither.</summary>
public static class Clock
{
    /// <summary>The longest step of game time, so that a long load doesn't eat what counts it.</summary>
    private const float LONGEST_STEP = 0.1f;

    private const int FRAMES_OF_A_HAND = 5;

    private static long s_last;
    private static double s_real;
    private static DateTime? s_utcAtStart;

    public static int Frame { get; private set; }

    /// <summary>Game time in seconds.</summary>
    public static double Now { get; private set; }

    /// <summary>Unscaled seconds since the start, read at this moment unless a test drives the clock.</summary>
    public static double Real => s_utcAtStart != null ? s_real : s_real + Stopwatch.GetElapsedTime(s_last).TotalSeconds;

    public static float Delta { get; private set; }

    public static float DeltaUnscaled { get; private set; }

    public static float Scale { get; set; } = 1;

    /// <summary>How many sixtieths of a second this frame's game time is; amounts "per frame" are multiplied by it.</summary>
    public static float Frames60 => Delta * 60;

    /// <summary>Whether a test moves the clock by hand.</summary>
    internal static bool IsDriven => s_utcAtStart != null;

    public static DateTime UtcNow => s_utcAtStart is { } start ? start.AddSeconds(s_real) : DateTime.UtcNow;

    public static DateTime LocalNow => UtcNow.ToLocalTime();

    /// <summary>Whether a hand was quick: no more time has passed since a press than is given, or than the few frames that a slow computer needs for it.</summary>
    public static bool IsSoonAfter(double press, float seconds) => Real - press <= Math.Max(seconds, FRAMES_OF_A_HAND * DeltaUnscaled);

    /// <summary>Begins again at frame 0. With a date, the clock is driven by hand: it moves by what <see cref="Advance"/> is given.</summary>
    internal static void Reset(DateTime? utc = null)
    {
        s_last = Stopwatch.GetTimestamp();
        s_real = 0;
        s_utcAtStart = utc;
        Frame = 0;
        Now = 0;
        Delta = DeltaUnscaled = 0;
        Scale = 1;
    }

    /// <summary>Begins the next frame, by the measured time or by the given seconds.</summary>
    internal static void Advance(double? seconds = null)
    {
        long stamp = Stopwatch.GetTimestamp();
        double step = seconds ?? Stopwatch.GetElapsedTime(s_last, stamp).TotalSeconds;
        s_last = stamp;
        s_real += step;
        Frame++;
        DeltaUnscaled = (float)step;
        Delta = Math.Min((float)step, LONGEST_STEP) * Scale;
        Now += Delta;
    }
}
