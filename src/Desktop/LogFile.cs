using System.Globalization;
using Corvane.Logging;

namespace Corvane.ZEP.Desktop;

/// <summary>Keeps the log of this run in a file.</summary>
internal sealed class LogFile : IDisposable
{
    private readonly StreamWriter m_file;

    private LogFile(string folder)
    {
        Directory.CreateDirectory(folder);
        m_file = File.CreateText(Path.Combine(folder, string.Create(CultureInfo.InvariantCulture, $"zep-{DateTime.Now:yyyyMMdd-HHmmss}.log")));
        m_file.AutoFlush = true;
        LogOutput.OnLine += Write;
    }

    /// <summary>Null, with a warning, when the folder takes no file: the game can be played without.</summary>
    internal static LogFile? Begin(string folder)
    {
        try
        {
            return new(folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException)
        {
            Log.Warning(nameof(LogFile), $"The log can't be kept in {folder}: {e.Message}");
            return null;
        }
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Write;
        try
        {
            m_file.Dispose();
        }
        catch (IOException)
        {
            // What the disk has no room for is lost.
        }
    }

    private void Write(LogLevel level, string line)
    {
        lock (m_file)
            m_file.WriteLine(line);
    }
}
