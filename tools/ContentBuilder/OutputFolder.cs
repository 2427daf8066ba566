using System.Collections.Concurrent;

namespace Engine.ContentBuilder;

/// <summary>A folder of plain files that a game may be reading just now: each of them is always there, and always whole.</summary>
internal sealed class OutputFolder(string folder)
{
    private readonly ConcurrentDictionary<string, bool> m_wanted = new(StringComparer.Ordinal);

    /// <param name="file">Its path within the folder.</param>
    /// <param name="content">What it shall hold. One that does so already isn't touched.</param>
    public void Put(string file, byte[] content)
    {
        string path = Path.Combine(folder, file);
        m_wanted[path] = true;
        if (File.Exists(path) && new FileInfo(path).Length == content.Length && content.AsSpan().SequenceEqual(File.ReadAllBytes(path)))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path + ".new", content);
        File.Move(path + ".new", path, overwrite: true);
    }

    /// <summary>Takes away what is no longer wanted.</summary>
    /// <param name="except">A folder below that others look after.</param>
    public void Tidy(string? except = null)
    {
        if (!Directory.Exists(folder))
            return;
        string? others = except == null ? null : Path.Combine(folder, except) + Path.DirectorySeparatorChar;
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).ToList())
        {
            if (!m_wanted.ContainsKey(file) && (others == null || !file.StartsWith(others, StringComparison.Ordinal)))
                File.Delete(file);
        }
    }
}
