namespace Corvane.ZEP.Checks;

/// <summary>
/// Tells a pack's own content from what an older one has left: players unpack the new archive over the old folder, and files that were
/// renamed or deleted meanwhile stay there.
/// </summary>
public sealed class PackedFiles
{
    private const string LIST = "files.txt";

    private readonly string m_content;
    private readonly HashSet<string>? m_names;

    /// <param name="content">The folder "content". Where it has no list, as an author's, all that lies there belongs to it.</param>
    public PackedFiles(string content)
    {
        m_content = content;
        string list = Path.Combine(content, LIST);
        // What is unpacked over a file keeps that one's name where capitals make no difference.
        if (File.Exists(list))
            m_names = new(File.ReadLines(list), OperatingSystem.IsLinux() ? StringComparer.Ordinal : StringComparer.OrdinalIgnoreCase);
    }

    /// <summary>Lists what lies in the folder.</summary>
    public static void WriteList(string content)
        => File.WriteAllLines(Path.Combine(content, LIST), Directory.EnumerateFiles(content, "*", SearchOption.AllDirectories).Select(f => NameOf(f, content)).Order(StringComparer.Ordinal));

    public bool Has(string file) => m_names?.Contains(NameOf(file, m_content)) != false;

    private static string NameOf(string file, string content) => Path.GetRelativePath(content, file).Replace('\\', '/');
}
