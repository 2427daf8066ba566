namespace Corvane.Files;

/// <summary>
/// Another program, as one that looks for viruses, may have any file open for a moment, and mostly one that is new. Windows then neither
/// renames nor replaces nor deletes it, so that is tried again.
/// </summary>
public static class PatientFile
{
    private const int PAUSE = 20;

    // What the system says: in use, locked, denied on Windows; locked on Linux and on macOS.
    private static readonly int[] s_held = [unchecked((int)0x80070020), unchecked((int)0x80070021), unchecked((int)0x80070005), 11, 35];

    /// <summary>How long it is tried, unless somebody can't wait.</summary>
    public static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(2);

    /// <summary>Stands in for the other program, which is asked before a file is renamed, replaced or deleted.</summary>
    internal static Action<string>? Holder { get; set; }

    /// <summary>Replaces what is there.</summary>
    public static void Move(string from, string to, TimeSpan? patience = null) => Try(() =>
    {
        Holder?.Invoke(from);
        Holder?.Invoke(to);
        Free(to);
        File.Move(from, to, overwrite: true);
        return true;
    }, patience);

    /// <summary>Replaces what is there.</summary>
    public static void Copy(string from, string to) => Try(() =>
    {
        Holder?.Invoke(to);
        Free(to);
        File.Copy(from, to, overwrite: true);
        return true;
    });

    public static void Delete(string file) => Try(() =>
    {
        Holder?.Invoke(file);
        Free(file);
        File.Delete(file);
        return true;
    });

    /// <summary>For a database, which would only read a file that another program has open. Elsewhere than on Windows nobody is in its way.</summary>
    public static void AwaitWriting(string file)
    {
        if (!OperatingSystem.IsWindows() || !File.Exists(file))
            return;
        Free(file);
        Try(() => new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete)).Dispose();
    }

    /// <summary>Does it as soon as nobody holds the file.</summary>
    public static T Try<T>(Func<T> action, TimeSpan? patience = null)
    {
        long end = Environment.TickCount64 + (long)(patience ?? Patience).TotalMilliseconds;
        while (true)
        {
            try
            {
                return action();
            }
            catch (Exception e) when (IsHeld(e) && Environment.TickCount64 < end)
            {
                Thread.Sleep(PAUSE);
            }
        }
    }

    /// <summary>Whether it failed because another program has the file, or because nobody may do it: the system often says the same of both.</summary>
    public static bool IsHeld(Exception e) => e is IOException or UnauthorizedAccessException && s_held.Contains(e.HResult);

    /// <summary>Files that come from a disc may be marked as only to be read, and Windows lets nobody change or replace such ones.</summary>
    public static void Free(string file)
    {
        if (OperatingSystem.IsWindows() && new FileInfo(file) is { Exists: true, IsReadOnly: true } old)
            old.IsReadOnly = false;
    }
}
