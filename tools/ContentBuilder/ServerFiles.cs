using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>Lays out the records and rules for the local server, which reads them as their authors wrote them.</summary>
internal static class ServerFiles
{
    public static void Copy(string content, string to)
    {
        // Small enough to begin anew, so that nothing old stays.
        if (Directory.Exists(to))
            Directory.Delete(to, recursive: true);
        foreach (var (folder, files) in CardSet.Folders.Select(static f => (f, "*.json")).Append(("lessons", "*.txt")).Select(f => (Path.Combine(content, f.Item1), f.Item2)))
        {
            foreach (string file in Directory.Exists(folder) ? Directory.EnumerateFiles(folder, files, SearchOption.AllDirectories) : [])
            {
                string path = Path.Combine(to, Path.GetRelativePath(content, file));
                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                File.Copy(file, path);
            }
        }
    }
}
