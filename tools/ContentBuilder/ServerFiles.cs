using Corvane.ZEP.Checks;

namespace Engine.ContentBuilder;

/// <summary>Lays out the records and rules for the local server, which reads them as their authors wrote them.</summary>
internal static class ServerFiles
{
    public static void Copy(string content, string to)
    {
        var output = new OutputFolder(to);
        foreach (var (folder, files) in CardSet.Folders.Select(static f => (f, "*.json")).Append(("lessons", "*.txt")).Select(f => (Path.Combine(content, f.Item1), f.Item2)))
        {
            foreach (string file in Directory.Exists(folder) ? Directory.EnumerateFiles(folder, files, SearchOption.AllDirectories) : [])
                output.Put(Path.GetRelativePath(content, file), File.ReadAllBytes(file));
        }
        output.Tidy();
    }
}
