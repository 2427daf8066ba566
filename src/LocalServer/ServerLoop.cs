using System.Collections.Concurrent;
using Corvane.Connection.Layers;
using Corvane.Logging;

namespace Corvane.ZEP.LocalServer;

/// <summary>The server's one thread: it runs what is posted, in order, and what has become due.</summary>
public sealed class ServerLoop : IDisposable
{
    private readonly BlockingCollection<Action> m_posted = [];
    private readonly PriorityQueue<Action, TimeSpan> m_later = new();
    private readonly TimeProvider m_clock;
    private readonly long m_start;
    private readonly ITimer m_alarm;
    private readonly Thread m_thread;

    public ServerLoop(TimeProvider clock)
    {
        m_clock = clock;
        m_start = clock.GetTimestamp();
        m_alarm = clock.CreateTimer(_ => Post(static () => { }), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        m_thread = new(Run) { IsBackground = true, Name = nameof(ServerLoop) };
        m_thread.Start();
    }

    /// <summary>The time since the server's start.</summary>
    public TimeSpan Now => m_clock.GetElapsedTime(m_start);

    /// <summary>From any thread. After the end nothing runs any more.</summary>
    public void Post(Action action)
    {
        Traffic.Add(1);
        try
        {
            m_posted.Add(action);
        }
        catch (InvalidOperationException)
        {
            Traffic.Add(-1); // The server has ended.
        }
    }

    /// <summary>Runs something on the server's thread after a while; only to be called there.</summary>
    public void After(TimeSpan time, Action action) => m_later.Enqueue(action, Now + time);

    /// <summary>What was posted before still runs.</summary>
    public void Dispose()
    {
        m_posted.CompleteAdding();
        m_alarm.Dispose();
        if (Thread.CurrentThread != m_thread)
            m_thread.Join();
    }

    private void Run()
    {
        foreach (var action in m_posted.GetConsumingEnumerable())
        {
            Try(action);
            RunDue();
            Traffic.Add(-1);
        }
    }

    private void RunDue()
    {
        while (m_later.TryPeek(out var action, out var due))
        {
            var wait = due - Now;
            if (wait > TimeSpan.Zero)
            {
                m_alarm.Change(Round(wait), Timeout.InfiniteTimeSpan);
                return;
            }
            m_later.Dequeue();
            Try(action);
        }
    }

    /// <summary>Timers count whole milliseconds; one that goes off too early would have to be set again.</summary>
    private static TimeSpan Round(TimeSpan wait) => TimeSpan.FromMilliseconds(Math.Min(Math.Ceiling(wait.TotalMilliseconds), int.MaxValue));

    private static void Try(Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            Log.Error(nameof(ServerLoop), $"The server's work failed: {e}");
        }
    }
}
