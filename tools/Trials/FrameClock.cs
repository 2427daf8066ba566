using Corvane.Connection.Layers;
using Corvane.Http;
using Corvane.ZEP.LocalServer;

namespace Trials;

/// <summary>
/// The servers' clock where a test drives the game's: it moves with the frames, and each waits until all that was due has been done and
/// has arrived. So both sides have the same time, however busy the machine is.
/// </summary>
/// <param name="day">Tells the date in its place.</param>
public sealed class FrameClock(TimeProvider? day = null) : TimeProvider
{
    /// <summary>When the game's own clock begins, too.</summary>
    private static readonly DateTimeOffset s_beginning = new(2026, 1, 5, 12, 0, 0, TimeSpan.Zero);

    // Of real time: only what hangs takes so long.
    private static readonly TimeSpan s_patience = TimeSpan.FromMinutes(2);

    private readonly Lock m_lock = new();
    private readonly List<Alarm> m_alarms = [];
    private long m_now;

    /// <summary>Frames don't wait for the servers, which are kept from working, or are to be met at any moment of it.</summary>
    public bool RunsAhead { get; set; }

    /// <summary>The one whose answers are waited for.</summary>
    public ServerHost? Server { get; set; }

    public override TimeZoneInfo LocalTimeZone => TimeZoneInfo.Utc;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => Interlocked.Read(ref m_now);

    public override DateTimeOffset GetUtcNow() => day?.GetUtcNow() ?? s_beginning.AddTicks(GetTimestamp());

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var alarm = new Alarm(this, () => callback(state));
        alarm.Change(dueTime, period);
        return alarm;
    }

    /// <summary>Lets time pass. What is due in it happens at its moment.</summary>
    public void Advance(double seconds)
    {
        Settle();
        if (seconds > 0 && (RunsAhead || Http.IsCalling("")))
            Thread.Sleep(1); // somebody else answers, in real time
        long end = m_now + TimeSpan.FromSeconds(seconds).Ticks;
        while (TakeNext(end) is { } next)
        {
            next.Ring();
            Settle();
        }
        Interlocked.Exchange(ref m_now, end);
    }

    private void Settle()
    {
        if (!RunsAhead && !SpinWait.SpinUntil(() => !IsWebBusy() && Traffic.IsNone, s_patience))
            throw new TimeoutException("The servers' work doesn't end.");
    }

    /// <summary>It may be told to take its time.</summary>
    private bool IsWebBusy() => Server != null && ((Server.Texts.Delay == TimeSpan.Zero && Http.IsCalling(Server.Texts.Address))
        || (Server.WebApi.Delay == TimeSpan.Zero && Http.IsCalling(Server.WebApi.Address)));

    private Alarm? TakeNext(long end)
    {
        lock (m_lock)
        {
            var next = m_alarms.MinBy(static a => a.Due);
            if (next == null || next.Due > end)
                return null;
            Interlocked.Exchange(ref m_now, Math.Max(m_now, next.Due));
            next.GoOn();
            return next;
        }
    }

    private sealed class Alarm(FrameClock clock, Action ring) : ITimer
    {
        private TimeSpan m_period;

        public long Due { get; private set; }

        public void Ring() => ring();

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            lock (clock.m_lock)
            {
                clock.m_alarms.Remove(this);
                m_period = period;
                if (dueTime == Timeout.InfiniteTimeSpan)
                    return true;
                Due = clock.m_now + dueTime.Ticks;
                clock.m_alarms.Add(this);
                return true;
            }
        }

        /// <summary>It has gone off; sets it again if it is to.</summary>
        public void GoOn() => Change(m_period > TimeSpan.Zero ? m_period : Timeout.InfiniteTimeSpan, m_period);

        public void Dispose() => Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }
}
