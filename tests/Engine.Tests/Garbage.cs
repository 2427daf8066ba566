namespace Engine.Tests;

internal static class Garbage
{
    /// <summary>The bytes that the work leaves each time: the least of several rounds, since the runtime itself allocates while it warms up.</summary>
    public static long Of(Action work)
    {
        long least = long.MaxValue;
        for (int round = 0; round < 10 && least > 0; round++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            work();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}
