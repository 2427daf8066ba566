using System.Runtime.CompilerServices;

namespace Corvane.Logging;

/// <summary>The logging facade of the whole program; safe to call from any thread.</summary>
public static class Log
{
    private static readonly LogLevel s_logFilter = LogLevel.Info;
    private static readonly ILogRenderer s_logRenderer = new DefaultLogRenderer();

    public static bool IsLogErrorAllowed => s_logFilter >= LogLevel.Error;
    public static bool IsLogWarningAllowed => s_logFilter >= LogLevel.Warning;
    public static bool IsLogInfoAllowed => s_logFilter >= LogLevel.Info;
    public static bool IsLogDebugAllowed => s_logFilter >= LogLevel.Debug;

    public static void Error(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(null, message, line, file, LogLevel.Error);

    public static void Error(string tag, string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(tag, message, line, file, LogLevel.Error);

    public static void Warning(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(null, message, line, file, LogLevel.Warning);

    public static void Warning(string tag, string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(tag, message, line, file, LogLevel.Warning);

    public static void Info(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(null, message, line, file, LogLevel.Info);

    public static void Info(string tag, string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(tag, message, line, file, LogLevel.Info);

    public static void Debug(string message, [CallerLineNumber] int line = 0, [CallerFilePath] string file = "")
        => Write(null, message, line, file, LogLevel.Debug);

    private static void Write(string? tag, string message, int line, string file, LogLevel level)
    {
        if (s_logFilter < level)
            return;
        var (format, arguments) = s_logRenderer.Render(tag, message, file, line, level);
        LogOutput.Write(level, string.Format(System.Globalization.CultureInfo.InvariantCulture, format, arguments));
    }
}
