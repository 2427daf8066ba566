using System.Globalization;
using System.Runtime.InteropServices;
using Corvane.Logging;
using Engine;

namespace Corvane.ZEP.Desktop;

/// <summary>Keeps the log of this run in a file.</summary>
internal sealed class LogFile : IDisposable
{
    /// <summary>What fails in every frame is logged in every frame.</summary>
    private const int KEPT = 10, MOST_LETTERS = 10_000_000;

    private readonly StreamWriter m_file;
    private long m_room = long.MaxValue;

    private LogFile(string? folder)
    {
        if (folder == null)
        {
            folder = UsualFolder;
            m_room = MOST_LETTERS;
            DeleteOld();
        }
        Directory.CreateDirectory(folder);
        m_file = File.CreateText(Path.Combine(folder, string.Create(CultureInfo.InvariantCulture, $"zep-{DateTime.Now:yyyyMMdd-HHmmss}.log")));
        m_file.AutoFlush = true;
        m_file.WriteLine($"{RuntimeInformation.OSDescription}, {RuntimeInformation.RuntimeIdentifier}");
        LogOutput.OnLine += Write;
        AppDomain.CurrentDomain.UnhandledException += WriteLast;
    }

    private static string UsualFolder => Path.Combine(UserFolder.Path, "logs");

    /// <summary>Null, with an error that the terminal shows, when the folder takes no file: the game can be played without.</summary>
    /// <param name="folder">Null for the usual one, in which only the latest logs stay.</param>
    internal static LogFile? Begin(string? folder)
    {
        try
        {
            return new(folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException)
        {
            Log.Error(nameof(LogFile), $"The log can't be kept in {folder ?? UsualFolder}: {e.Message}");
            return null;
        }
    }

    public void Dispose()
    {
        LogOutput.OnLine -= Write;
        AppDomain.CurrentDomain.UnhandledException -= WriteLast;
        try
        {
            m_file.Dispose();
        }
        catch (IOException)
        {
            // What the disk has no room for is lost.
        }
    }

    /// <summary>Makes room for a new one.</summary>
    private static void DeleteOld()
    {
        if (!Directory.Exists(UsualFolder))
            return;
        foreach (string old in Directory.GetFiles(UsualFolder, "zep-*.log").Order(StringComparer.Ordinal).SkipLast(KEPT - 1))
        {
            try
            {
                File.Delete(old);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Somebody reads it: it goes next time.
            }
        }
    }

    private void Write(LogLevel level, string line)
    {
        lock (m_file)
        {
            if (m_room <= 0)
                return;
            m_room -= line.Length;
            m_file.WriteLine(m_room > 0 ? line : "The log is full. Only an exception that ends the game still follows.");
        }
    }

    private void WriteLast(object sender, UnhandledExceptionEventArgs e)
    {
        lock (m_file)
        {
            m_file.WriteLine($"The game ends with an exception: {e.ExceptionObject}");
            m_room = 0;
        }
    }
}
