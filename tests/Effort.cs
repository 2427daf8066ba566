using System.Diagnostics;
using System.Runtime.InteropServices;

namespace SharedTests;

/// <summary>
/// What a test limits when it says that something must be quick: the processor time that the calling thread has spent since then.
/// Unlike time on the wall it hardly grows when the machine does other things too.
/// </summary>
internal readonly struct Effort
{
    private const int THREAD_PROCESSOR_TIME = 3;

    private readonly TimeSpan m_begun = Spent();

    public Effort()
    {
    }

    public TimeSpan Elapsed => Spent() - m_begun;

    private static TimeSpan Spent()
        => OperatingSystem.IsLinux() && clock_gettime(THREAD_PROCESSOR_TIME, out var time) == 0
            ? TimeSpan.FromSeconds(time.Seconds) + TimeSpan.FromMicroseconds(time.Nanoseconds / 1000.0) : Stopwatch.GetElapsedTime(0);

    [DllImport("libc", EntryPoint = "clock_gettime")]
    private static extern int clock_gettime(int clock, out Time time);

    private struct Time
    {
        public nint Seconds;
        public nint Nanoseconds;
    }
}
