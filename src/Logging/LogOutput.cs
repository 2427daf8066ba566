namespace Corvane.Logging;

/// <summary>Where rendered lines go: the standard error stream and whoever listens (log viewer, tests, log file).</summary>
public static class LogOutput
{
    private static readonly Lock s_lock = new();

    /// <summary>Raised with each whole line, on the thread that wrote it, one line at a time.</summary>
    public static event Action<LogLevel, string>? OnLine;

    /// <summary>The stream that gets every line; a test may put its own here.</summary>
    public static TextWriter Writer { get; set; } = Console.Error;

    public static void Write(LogLevel level, string line)
    {
        lock (s_lock)
        {
            try
            {
                Writer.WriteLine(line);
            }
            catch (IOException)
            {
                // A closed or full log stream must not bring down who logs.
            }
            string? failure = null;
            foreach (var listener in OnLine?.GetInvocationList() ?? [])
                failure = Tell((Action<LogLevel, string>)listener, level, line) ?? failure;
            if (failure != null)
                Write(LogLevel.Warning, $"WARNING A listener of the log hears no more: {failure}");
        }
    }

    /// <summary>A listener that fails is not asked again; whoever logs has nothing to do with it. Answers what was wrong.</summary>
    private static string? Tell(Action<LogLevel, string> listener, LogLevel level, string line)
    {
        try
        {
            listener(level, line);
            return null;
        }
        catch (Exception e)
        {
            OnLine -= listener;
            return e.Message;
        }
    }
}
