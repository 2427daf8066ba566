namespace Engine;

/// <summary>Work that other threads hand to the main thread; it runs once a frame, in order.</summary>
public static class MainThread
{
    private static readonly Lock s_lock = new();
    private static List<Action> s_posted = [], s_running = [];
    private static readonly Context s_context = new();
    private static Thread? s_thread;

    public static bool IsCurrent => Thread.CurrentThread == s_thread;

    public static void Post(Action a)
    {
        lock (s_lock)
            s_posted.Add(a);
    }

    /// <summary>Makes the calling thread the main one: what it awaits goes on in its frames.</summary>
    internal static void Claim()
    {
        s_thread = Thread.CurrentThread;
        lock (s_lock)
            s_posted.Clear();
        SynchronizationContext.SetSynchronizationContext(s_context);
    }

    /// <summary>What a frame awaits goes on in frames, whoever runs them; gives back what was in force before.</summary>
    internal static SynchronizationContext? Enter()
    {
        var outside = SynchronizationContext.Current;
        if (outside != s_context)
            SynchronizationContext.SetSynchronizationContext(s_context);
        return outside;
    }

    internal static void Leave() => SynchronizationContext.SetSynchronizationContext(null);

    /// <summary>Runs what was posted before this moment; what that posts waits for the next frame.</summary>
    internal static void RunPosted()
    {
        lock (s_lock)
            (s_posted, s_running) = (s_running, s_posted);
        foreach (var action in s_running)
        {
            try
            {
                action();
            }
            catch (Exception e)
            {
                EngineLog.Error("Posted work failed", e);
            }
        }
        s_running.Clear();
    }

    private sealed class Context : SynchronizationContext
    {
        public override void Post(SendOrPostCallback d, object? state) => MainThread.Post(() => d(state));

        public override void Send(SendOrPostCallback d, object? state)
        {
            if (IsCurrent)
            {
                d(state);
                return;
            }
            using var done = new ManualResetEventSlim();
            MainThread.Post(() =>
            {
                try
                {
                    d(state);
                }
                finally
                {
                    done.Set();
                }
            });
            done.Wait();
        }

        public override SynchronizationContext CreateCopy() => this;
    }
}
