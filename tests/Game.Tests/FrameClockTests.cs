/*
 * Shows that the server loop's time moves with the bench's frames and not with the wall clock.
 */
namespace Game.Tests;

public sealed class FrameClockTests
{
    [Fact]
    public void The_servers_time_passes_with_the_frames_and_no_frame_is_ahead_of_their_work()
    {
        using var game = new GameBench(GraphicsMode.None);
        var loop = game.Server.Loop;
        var done = new List<double>();
        var start = loop.Now;
        loop.Post(() => loop.After(TimeSpan.FromSeconds(1), () =>
        {
            done.Add((loop.Now - start).TotalSeconds);
            Thread.Sleep(100);
            loop.After(TimeSpan.FromMilliseconds(1), () => done.Add((loop.Now - start).TotalSeconds));
        }));
        // After 59 frames the second isn't over, and 1.1 real seconds don't end it. Two frames
        // more run both timers.
        game.Bench.Frames(59);
        Thread.Sleep(1100);
        Assert.Empty(done);
        game.Bench.Frames(2);
        Assert.Equal([1, 1.001], done);
    }
}
