using System.Buffers.Binary;
using System.Security.Cryptography;
using Corvane.Files;

namespace Engine;

/// <summary>Where the program keeps what belongs to its user.</summary>
public static class UserFolder
{
    private const string HELD = "running", COPIES = "copies", DAMAGED = ".damaged";

    private const int MOST_DAMAGED = 9, SEAL = 33;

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
            string held = PathOf(HELD);
            PatientFile.Free(held);
            // Whoever merely looks at the file is gone in a moment.
            s_hold = PatientFile.Try(() => new FileStream(held, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None));
            return true;
        }
        catch (IOException e) when (PatientFile.IsHeld(e))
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
    /// <param name="patience">How long the game may stand still when another program looks at the new file.</param>
    internal static void Replace(string name, ReadOnlySpan<byte> content, TimeSpan? patience = null)
    {
        byte[] whole = [.. content, .. SealOf(content)];
        string path = PathOf(name), fresh = path + ".new";
        // One that was written before has been looked at by now.
        if (!IsEqual(fresh, whole))
            Write(fresh, whole, patience);
        PatientFile.Move(fresh, path, patience);
        TryRenew(CopyOf(name), whole, patience);
    }

    internal static bool Has(string name) => System.IO.Path.Exists(PathOf(name)) || File.Exists(CopyOf(name));

    /// <summary>Gives the folder back, which else happens when the process ends.</summary>
    internal static void Leave() => s_hold?.Dispose();

    /// <summary>
    /// Reads a file of JSON, or its copy when it is missing or damaged. A damaged one is set aside beside it. One that can't be read stays,
    /// which <see cref="Has"/> tells, and must not be replaced.
    /// </summary>
    internal static T? Read<T>(string name, Func<Stream, T?> read) where T : class
    {
        try
        {
            string path = PathOf(name), copy = CopyOf(name);
            var content = Parse(path, read, out byte[] bytes);
            if (content != null && IsRight(bytes))
            {
                TryRenew(copy, bytes);
                return content;
            }
            var good = Parse(copy, read, out bytes);
            // A wrong one is better than none.
            if (good == null || (content != null && !IsRight(bytes)))
                return content;
            if (content != null)
                SetAside(path);
            TryRenew(path, bytes);
            return good;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"{name} can't be read", e);
            return null;
        }
    }

    /// <summary>Deletes what was set aside of a file, which may hold what the player wants forgotten.</summary>
    internal static void ForgetDamaged(string name)
    {
        foreach (string path in new[] { PathOf(name), CopyOf(name) }.SelectMany(AsideOf))
            PatientFile.Delete(path);
    }

    private static string PathOf(string name) => System.IO.Path.Combine(Path, name);

    private static string CopyOf(string name) => System.IO.Path.Combine(Path, COPIES, name);

    private static string[] AsideOf(string path) => [path + DAMAGED, .. Enumerable.Range(2, MOST_DAMAGED - 1).Select(i => $"{path}{DAMAGED}{i}")];

    private static void Write(string path, ReadOnlySpan<byte> content, TimeSpan? patience)
    {
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        PatientFile.Free(path);
        using var file = PatientFile.Try(() => new FileStream(path, options), patience);
        file.Write(content);
        file.Flush(flushToDisk: true);
    }

    private static bool IsEqual(string path, ReadOnlySpan<byte> content) => File.Exists(path) && File.ReadAllBytes(path).AsSpan().SequenceEqual(content);

    /// <summary>
    /// Both files are equal, or only one is whole: what the player has deleted must not come back with an old copy. The other one is whole, so
    /// nothing is lost if this breaks off.
    /// </summary>
    private static void TryRenew(string path, ReadOnlySpan<byte> content, TimeSpan? patience = null)
    {
        try
        {
            if (!IsEqual(path, content))
                Write(path, content, patience);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"{path} can't be renewed: {e.Message}");
        }
    }

    /// <summary>Null for a file that is missing, or was damaged and is now set aside.</summary>
    private static T? Parse<T>(string path, Func<Stream, T?> read, out byte[] bytes) where T : class
    {
        bytes = [];
        try
        {
            using (var file = OpenWhenFree(path))
            {
                bytes = new byte[file.Length];
                file.ReadExactly(bytes);
            }
            if (read(new MemoryStream(bytes)) is { } content)
                return content;
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
        {
            return null;
        }
        catch (Exception e) when (e is System.Text.Json.JsonException or FormatException or InvalidOperationException)
        {
            EngineLog.Warning($"{path} is damaged: {e.Message}");
        }
        SetAside(path);
        return null;
    }

    private static void SetAside(string path)
    {
        EngineLog.Warning($"{path} is set aside, since it is damaged.");
        string[] names = AsideOf(path);
        PatientFile.Move(path, names.FirstOrDefault(static n => !File.Exists(n), names[^1]));
    }

    /// <summary>
    /// A checksum in blanks and tabs, which stands behind the text: most wrong bits leave it readable. Older versions of the game read over
    /// it, and write none.
    /// </summary>
    private static byte[] SealOf(ReadOnlySpan<byte> text)
    {
        int sum = BinaryPrimitives.ReadInt32BigEndian(SHA256.HashData(text));
        return [(byte)'\n', .. Enumerable.Range(0, SEAL - 1).Select(i => (byte)((sum >> i & 1) == 0 ? ' ' : '\t'))];
    }

    private static bool IsRight(ReadOnlySpan<byte> content)
    {
        int end = content.LastIndexOfAnyExcept(" \t"u8);
        return content.Length - end != SEAL || content[end..].SequenceEqual(SealOf(content[..end]));
    }

    internal static FileStream OpenWhenFree(string path)
        => PatientFile.Try(() => new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));
}
