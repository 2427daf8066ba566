namespace Engine;

/// <summary>Where the program keeps what belongs to its user.</summary>
public static class UserFolder
{
    private const string HELD = "running";

    // What the system says of a file that another process has locked: on Windows, on Linux, on macOS.
    private static readonly int[] s_taken = [unchecked((int)0x80070020), 11, 35];

    private static readonly string s_usual = System.IO.Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        AppDomain.CurrentDomain.FriendlyName);

    private static string s_path = s_usual;
    private static FileStream? s_hold;

    /// <summary>Named after the program; created when something is first kept there. A test sets its own.</summary>
    public static string Path
    {
        get => s_path;
        set => s_path = value;
    }

    /// <summary>How long a file may be held by another program, as by one that looks for viruses. The game stands still meanwhile.</summary>
    internal static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(2);

    /// <summary>Tells this folder from others of the same user; empty for the usual one.</summary>
    internal static string Part => s_path == s_usual ? "" : System.IO.Path.GetRelativePath(s_usual, s_path);

    /// <summary>
    /// False when another process has taken the folder, which nobody else may do before that one has ended. The system itself gives the
    /// folder free then, also after a crash.
    /// </summary>
    public static bool Take()
    {
        try
        {
            Directory.CreateDirectory(Path);
            s_hold?.Dispose();
            s_hold = new(System.IO.Path.Combine(Path, HELD), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            return true;
        }
        catch (IOException e) when (s_taken.Contains(e.HResult))
        {
            return false;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // A folder that takes no file is told of by who needs one.
            return true;
        }
    }

    /// <summary>Writes a whole new file and swaps it in, so that a crash or a full disk leaves the old one; only the user may read it.</summary>
    internal static void Replace(string name, ReadOnlySpan<byte> content)
    {
        Directory.CreateDirectory(Path);
        string path = System.IO.Path.Combine(Path, name), fresh = path + ".new";
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(fresh, options))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(fresh, path, overwrite: true);
    }

    internal static bool Has(string name) => System.IO.Path.Exists(System.IO.Path.Combine(Path, name));

    /// <summary>
    /// Reads a file of JSON. A damaged one is set aside beside it, and counts as missing. One that can't be read stays, which <see cref="Has"/>
    /// tells, and must not be replaced.
    /// </summary>
    internal static T? Read<T>(string name, Func<Stream, T?> read) where T : class
    {
        string path = System.IO.Path.Combine(Path, name);
        try
        {
            using var file = OpenWhenFree(path);
            if (read(file) is { } content)
                return content;
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
        {
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"{name} can't be read", e);
            return null;
        }
        catch (Exception e) when (e is System.Text.Json.JsonException or FormatException or InvalidOperationException)
        {
            EngineLog.Warning($"{name} is damaged: {e.Message}");
        }
        try
        {
            File.Move(path, path + ".damaged", overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"{name} can't be set aside", e);
        }
        return null;
    }

    internal static FileStream OpenWhenFree(string path)
    {
        const int PAUSE = 50;
        for (var left = Patience; ; left -= TimeSpan.FromMilliseconds(PAUSE))
        {
            try
            {
                return new(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
            }
            catch (IOException e) when (left > TimeSpan.Zero && s_taken.Contains(e.HResult))
            {
                Thread.Sleep(PAUSE);
            }
        }
    }
}
