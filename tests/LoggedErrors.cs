using Corvane.Logging;

namespace SharedTests;

/// <summary>What the tested program logs as an error fails the test in which that happens, unless the test says that it is meant.</summary>
internal static class LoggedErrors
{
    // Of many the first ones tell the cause.
    private const int TOLD = 10;

    private static readonly Lock s_lock = new();
    private static readonly List<string> s_errors = [], s_meant = [];

    /// <summary>The running test brings errors about that have one of these words in them.</summary>
    public static void Expect(params IEnumerable<string> words)
    {
        lock (s_lock)
            s_meant.AddRange(words);
    }

    public static void Take(LogLevel level, string line)
    {
        if (level > LogLevel.Error)
            return;
        lock (s_lock)
            s_errors.Add(line);
    }

    public static void Forget()
    {
        lock (s_lock)
        {
            s_errors.Clear();
            s_meant.Clear();
        }
    }

    /// <summary>Those that aren't meant, or nothing.</summary>
    public static string Tell()
    {
        lock (s_lock)
            return string.Concat(s_errors.Where(static error => !s_meant.Exists(error.Contains)).Take(TOLD).Select(static error => $"{error}\n"));
    }
}
