using System.Globalization;
using Corvane.Logging;

namespace Corvane.ZEP.Desktop;

/// <summary>Keeps the log of this run in a file.</summary>
internal sealed class LogFile : IDisposable
{
    private readonly StreamWriter m_file;

    internal LogFile(string folder)
    {
        Directory.CreateDirectory(folder);
        m_file = File.CreateText(Path.Combine(folder, string.Create(CultureInfo.InvariantCulture, $"zep-{DateTime.Now:yyyyMMdd-HHmmss}.log")));
        m_file.AutoFlush = true;
        LogOutput.OnLine += Write;
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Write;
        m_file.Dispose();
    }

    private void Write(LogLevel level, string line)
    {
        lock (m_file)
            m_file.WriteLine(line);
    }
}
