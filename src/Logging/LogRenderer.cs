using System.Globalization;

namespace Corvane.Logging;

/// <summary>Turns one logging call into a format and its arguments.</summary>
public interface ILogRenderer
{
    (string Format, object?[] Arguments) Render(string? tag, string message, string file, int line, LogLevel logLevel);
}

/// <summary>Renders "time LEVEL [tag] (File:line) - message".</summary>
public sealed class DefaultLogRenderer : ILogRenderer
{
    private static readonly DateTimeFormatInfo s_dateTimeFormatInfo = CultureInfo.InvariantCulture.DateTimeFormat;

    public (string Format, object?[] Arguments) Render(string? tag, string message, string file, int line, LogLevel logLevel)
    {
        object?[] arguments =
        [
            DateTime.Now.ToString("HH:mm:ss.fff", s_dateTimeFormatInfo),
            LogRendererUtility.GetLogLevelString(logLevel),
            tag,
            LogRendererUtility.GetCallerFileName(file),
            line,
            message,
        ];
        return (tag != null ? "{0} {1} [{2}] ({3}:{4}) - {5}" : "{0} {1} ({3}:{4}) - {5}", arguments);
    }
}

/// <summary>The level words and the file-name cutter.</summary>
public static class LogRendererUtility
{
    public static string GetLogLevelString(LogLevel level) => level switch
    {
        LogLevel.None => "",
        LogLevel.Exception => "EXCEPTION",
        LogLevel.Assert => "ASSERT",
        LogLevel.Error => "ERROR",
        LogLevel.Warning => "WARNING",
        LogLevel.Info => "INFO",
        LogLevel.Debug => "DEBUG",
        _ => throw new ArgumentOutOfRangeException(nameof(level), level, null),
    };

    /// <summary>The bare file name; a path without a dot, or without a separator before it, is shown whole.</summary>
    public static string GetCallerFileName(string callerFilePath)
    {
        int dot = callerFilePath.LastIndexOf('.');
        if (dot < 0)
            return callerFilePath;
        int separator = callerFilePath.AsSpan(0, dot).LastIndexOfAny('/', '\\', ':');
        return separator < 0 ? callerFilePath : callerFilePath[(separator + 1)..dot];
    }
}
