using Corvane.Files;
using Corvane.Logging;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>Keeps the file of accounts from other users of the machine: people use their passwords elsewhere, too.</summary>
internal static class PrivateFiles
{
    private const UnixFileMode FILE = UnixFileMode.UserRead | UnixFileMode.UserWrite, FOLDER = FILE | UnixFileMode.UserExecute;

    // What the database puts beside its file. It gives them the rights of the file itself.
    private static readonly string[] s_parts = ["", "-wal", INDEX];

    /// <summary>Follows from the others.</summary>
    private const string INDEX = "-shm";

    /// <summary>Makes the folder and an empty file, or shuts those that are there. A copy from a disk that is only read may have to be opened for writing first.</summary>
    public static void Prepare(string file)
    {
        string folder = Path.GetDirectoryName(Path.GetFullPath(file))!;
        if (OperatingSystem.IsWindows())
        {
            // There, what is below a user's folder is his alone.
            Directory.CreateDirectory(folder);
            foreach (string part in s_parts.Select(p => file + p).Where(File.Exists))
                File.SetAttributes(part, FileAttributes.Normal);
            return;
        }
        Directory.CreateDirectory(folder, FOLDER);
        try
        {
            File.SetUnixFileMode(folder, FOLDER);
            foreach (string part in s_parts.Select(p => file + p).Where(File.Exists))
                File.SetUnixFileMode(part, FILE);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning(nameof(PrivateFiles), $"Others may be able to read {file}: {e.Message}");
        }
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = FileAccess.Write, Share = FileShare.ReadWrite, UnixCreateMode = FILE };
        new FileStream(file, options).Dispose();
    }

    /// <summary>Keeps what is there under another name, which replaces nothing; the file itself stays.</summary>
    /// <returns>Null when there is nothing.</returns>
    public static string? SetAside(string file)
    {
        const int MOST = 9;
        string[] parts = [.. s_parts.Where(p => p != INDEX && new FileInfo(file + p) is { Exists: true, Length: > 0 })];
        string[] names = [.. Enumerable.Range(1, MOST).Select(i => $"{file}.old{i}")];
        // So many are never needed: what could be read of each lives on.
        string name = names.FirstOrDefault(n => !s_parts.Any(p => File.Exists(n + p)), names[^1]);
        foreach (string part in parts)
            PatientFile.Copy(file + part, name + part);
        return parts.Length == 0 ? null : name;
    }

    /// <summary>All parts go: what is left of an old file would be added to the new one.</summary>
    public static void Delete(string file)
    {
        foreach (string part in s_parts.Where(p => File.Exists(file + p)))
            PatientFile.Delete(file + part);
    }

    /// <summary>For what is only in the way.</summary>
    public static void TryDelete(string file)
    {
        try
        {
            Delete(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning(nameof(PrivateFiles), $"{file} stays: {e.Message}");
        }
    }
}
