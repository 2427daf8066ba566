namespace Engine.Tests;

public sealed class PixelMemoryTests
{
    /// <summary>As when the collector finds a picture that is just being freed. A second free of the same piece ends the process.</summary>
    [Fact]
    public void Memory_that_two_give_back_at_once_is_freed_once()
    {
        for (int i = 0; i < 1000; i++)
        {
            var memory = new PixelMemory(1 << 20);
            using var start = new Barrier(2);
            Parallel.Invoke(Free, Free);
            Assert.True(memory.GetSpan().IsEmpty);

            void Free()
            {
                start.SignalAndWait();
                memory.Free();
            }
        }
    }
}
