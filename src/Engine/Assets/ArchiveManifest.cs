using System.Text.Json;

namespace Engine;

/// <summary>All archives that ship with the program, and which others each one needs directly, in order of loading.</summary>
public sealed class ArchiveManifest : Asset
{
    internal const string ASSET = "AssetBundleManifest";

    private readonly Dictionary<string, string[]> m_dependencies = new(StringComparer.Ordinal);

    internal ArchiveManifest(string name, IEnumerable<(string Archive, string[] Dependencies)> archives)
    {
        Name = name;
        foreach (var (archive, dependencies) in archives)
            m_dependencies.Add(archive, dependencies);
    }

    public IReadOnlyCollection<string> Archives => m_dependencies.Keys;

    /// <summary>Empty also for an unknown archive.</summary>
    public IReadOnlyList<string> DependenciesOf(string archive) => m_dependencies.GetValueOrDefault(archive, []);
}

/// <summary>A JSON object of archive names, each with its list.</summary>
internal sealed class ArchiveManifestKind() : AssetKind("ArchiveManifest", typeof(ArchiveManifest))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        using var json = JsonDocument.Parse((byte[])prepared);
        return new ArchiveManifest(entry.Name, json.RootElement.EnumerateObject()
            .Select(a => (a.Name, a.Value.EnumerateArray().Select(d => d.GetString()!).ToArray())).ToList());
    }
}
