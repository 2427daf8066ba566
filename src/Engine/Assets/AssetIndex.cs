namespace Engine;

/// <summary>
/// Finds assets by kind and by full path or its last part, in any case. An extension is ignored unless the asset is a file that
/// is handed on as it is.
/// </summary>
internal sealed class AssetIndex<T> where T : class
{
    private readonly Dictionary<string, List<(AssetEntry Entry, T Owner)>> m_byName = new(StringComparer.OrdinalIgnoreCase);

    internal void Add(AssetEntry entry, T owner)
    {
        var names = new HashSet<string>(StringComparer.OrdinalIgnoreCase) { entry.Path, entry.Name, WithoutExtension(entry.Path), WithoutExtension(entry.Name) };
        foreach (string name in names)
        {
            if (!m_byName.TryGetValue(name, out var same))
                m_byName.Add(name, same = new(1));
            same.Add((entry, owner));
        }
    }

    /// <summary>The assets that a name may stand for: one, none, or several when it is not clear.</summary>
    internal List<(AssetEntry Entry, T Owner)> Find(Type type, string name)
    {
        var found = Matching(name);
        if (found.Count == 0)
            found = Matching(WithoutExtension(name));
        if (found.Count > 1)
        {
            // A full path, or the very file name, beats what only ends alike.
            var exact = found.FindAll(f => f.Entry.Path.Equals(name, StringComparison.OrdinalIgnoreCase));
            if (exact.Count == 0)
                exact = found.FindAll(f => f.Entry.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
            if (exact.Count > 0)
                return exact;
        }
        return found;

        List<(AssetEntry Entry, T Owner)> Matching(string name) => m_byName.TryGetValue(name, out var same)
            ? same.FindAll(s => AssetKind.Find(s.Entry.Kind)?.Type.IsAssignableTo(type) == true)
            : [];
    }

    internal IEnumerable<string> Names(Type type)
        => m_byName.Where(n => n.Value.Any(e => AssetKind.Find(e.Entry.Kind)?.Type.IsAssignableTo(type) == true)).Select(n => n.Key);

    private static string WithoutExtension(string path)
    {
        int dot = path.LastIndexOf('.');
        return dot > path.LastIndexOf('/') + 1 ? path[..dot] : path;
    }
}
