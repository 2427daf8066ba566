using System.Collections.Concurrent;
using System.Diagnostics;
using Corvane.Logging;

namespace Corvane.ZEP.LocalServer;

/// <summary>The server's one thread: it runs what is posted, in order, and what has become due.</summary>
public sealed class ServerLoop : IDisposable
{
    private readonly BlockingCollection<Action> m_posted = [];
    private readonly PriorityQueue<Action, TimeSpan> m_later = new();
    private readonly long m_start = Stopwatch.GetTimestamp();
    private readonly Thread m_thread;

    public ServerLoop()
    {
        m_thread = new(Run) { IsBackground = true, Name = nameof(ServerLoop) };
        m_thread.Start();
    }

    /// <summary>The time since the server's start.</summary>
    public TimeSpan Now => Stopwatch.GetElapsedTime(m_start);

    /// <summary>From any thread. After the end nothing runs any more.</summary>
    public void Post(Action action)
    {
        try
        {
            m_posted.Add(action);
        }
        catch (InvalidOperationException)
        {
            // The server has ended.
        }
    }

    /// <summary>Runs something on the server's thread after a while; only to be called there.</summary>
    public void After(TimeSpan time, Action action) => m_later.Enqueue(action, Now + time);

    /// <summary>What was posted before still runs.</summary>
    public void Dispose()
    {
        m_posted.CompleteAdding();
        if (Thread.CurrentThread != m_thread)
            m_thread.Join();
    }

    private void Run()
    {
        while (!m_posted.IsCompleted)
        {
            var wait = m_later.TryPeek(out _, out var due) ? due - Now : Timeout.InfiniteTimeSpan;
            if (m_later.Count > 0 && wait <= TimeSpan.Zero)
                Try(m_later.Dequeue());
            else if (m_posted.TryTake(out var action, Round(wait)))
                Try(action);
        }
    }

    /// <summary>Never a moment too early, which would only spin.</summary>
    private static int Round(TimeSpan wait) => (int)Math.Min(Math.Ceiling(wait.TotalMilliseconds), int.MaxValue);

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
