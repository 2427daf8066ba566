/*
 * Checks that a delayed write counts as traffic from the moment its delay ends, even if no thread
 * has taken it up yet. HandClock ends the delay on demand, Busy keeps the write from going on
 * within that same call, and SlowLine holds the bytes back until the test has looked at Traffic.
 */
using Corvane.Connection.Layers;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Links;

namespace LocalServer.Tests;

public sealed class FaultyLayerTests
{
    /// <summary>Who drives the clock looks whether anything is under way before he lets it go on.</summary>
    [Fact]
    public void Bytes_are_under_way_as_soon_as_their_delay_ends()
    {
        using var clock = new HandClock();
        using var line = new SlowLine();
        using var layer = new FaultyLayer(line, new Misbehaviour { Delay = TimeSpan.FromSeconds(1) }, clock);
        var context = SynchronizationContext.Current;
        // Like the game's own thread, it lets others go on with what has waited for the clock.
        SynchronizationContext.SetSynchronizationContext(null);
        Assert.True(layer.Write([1]));
        // Under a context of its own type, .NET doesn't run the continuation of an await inside
        // the call that completes it. Ring therefore returns while the write is still waiting for
        // another thread.
        SynchronizationContext.SetSynchronizationContext(new Busy());
        clock.Ring();
        bool isNone = Traffic.IsNone;
        SynchronizationContext.SetSynchronizationContext(context);
        // The gate opens before anything is asserted, so that a failure leaves no thread stuck in
        // Write.
        line.Gate.Set();
        Assert.False(isNone);
        Assert.True(SpinWait.SpinUntil(static () => Traffic.IsNone, TimeSpan.FromSeconds(10)));
    }

    private sealed class Busy : SynchronizationContext;

    private sealed class HandClock : TimeProvider, ITimer
    {
        private Action? m_alarm;

        public void Ring() => m_alarm!();

        /// <summary>
        /// The due time is ignored and only the latest timer is kept. Ring needs one to have been
        /// created, or it throws.
        /// </summary>
        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            m_alarm = () => callback(state);
            return this;
        }

        public bool Change(TimeSpan dueTime, TimeSpan period) => true;

        /// <summary>
        /// The clock is its own timer, so whoever disposes the timer disposes the clock; it has
        /// nothing to release.
        /// </summary>
        public void Dispose()
        {
        }

        public ValueTask DisposeAsync() => default;
    }

    /// <summary>Nothing gets through before the gate opens.</summary>
    private sealed class SlowLine : INetworkLayer<byte[]>
    {
        public ManualResetEventSlim Gate { get; } = new();

        public Action<byte[]>? OnData { get; set; }

        public Action? OnConnectionClosed { get; set; }

        public Task ConnectAsync(string host, int port, bool useSsl) => Task.CompletedTask;

        public bool Write(byte[] input)
        {
            Gate.Wait();
            return true;
        }

        public void CloseAbruptly()
        {
        }

        public void Dispose() => Gate.Dispose();
    }
}
