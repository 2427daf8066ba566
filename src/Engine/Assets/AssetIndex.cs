namespace Engine;

/// <summary>
/// Finds assets by kind and by full path or its last part, in any case. An extension is ignored unless the asset is a file that
/// is handed on as it is.
/// </summary>
internal sealed class AssetIndex<T> where T : class
{
    // By what all names of an asset have in common. Few assets share it, and those are looked through.
    private readonly Dictionary<string, Place> m_byStem = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, Place>.AlternateLookup<ReadOnlySpan<char>> m_stems;

    internal AssetIndex() => m_stems = m_byStem.GetAlternateLookup<ReadOnlySpan<char>>();

    internal void Add(AssetEntry entry, T owner)
    {
        var place = new Place(entry, owner);
        var stem = StemOf(entry.Path);
        if (m_stems.TryGetValue(stem, out var first))
            first.Latest = first.Latest.Next = place;
        else
            m_stems[stem] = place;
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

        List<(AssetEntry Entry, T Owner)> Matching(ReadOnlySpan<char> name)
        {
            var matching = new List<(AssetEntry, T)>();
            for (var at = m_stems.TryGetValue(StemOf(name), out var first) ? first : null; at != null; at = at.Next)
            {
                if (IsCalled(at.Entry.Path, name) && AssetKind.Find(at.Entry.Kind)?.Type.IsAssignableTo(type) == true)
                    matching.Add((at.Entry, at.Owner));
            }
            return matching;
        }
    }

    /// <summary>The asset of exactly this kind and path, or null.</summary>
    internal AssetEntry? Find(string kind, string path)
    {
        var at = m_stems.TryGetValue(StemOf(path), out var first) ? first : null;
        while (at != null && (at.Entry.Path != path || at.Entry.Kind != kind))
            at = at.Next;
        return at?.Entry;
    }

    internal IEnumerable<string> Names(Type type)
    {
        var names = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (var first in m_byStem.Values)
        {
            for (var at = first; at != null; at = at.Next)
            {
                if (AssetKind.Find(at.Entry.Kind)?.Type.IsAssignableTo(type) == true)
                    names.UnionWith([at.Entry.Path, at.Entry.Name, WithoutExtension(at.Entry.Path).ToString(), WithoutExtension(at.Entry.Name).ToString()]);
            }
        }
        return names;
    }

    /// <summary>Whether a name is a path or its last part, with or without its extension.</summary>
    private static bool IsCalled(ReadOnlySpan<char> path, ReadOnlySpan<char> name)
    {
        return Is(path, name) || Is(LastPart(path), name);

        static bool Is(ReadOnlySpan<char> own, ReadOnlySpan<char> name)
            => own.Equals(name, StringComparison.OrdinalIgnoreCase) || WithoutExtension(own).Equals(name, StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>The last part up to its first dot.</summary>
    private static ReadOnlySpan<char> StemOf(ReadOnlySpan<char> path)
    {
        var last = LastPart(path);
        int dot = last.Length > 1 ? last[1..].IndexOf('.') : -1;
        return dot < 0 ? last : last[..(dot + 1)];
    }

    private static ReadOnlySpan<char> LastPart(ReadOnlySpan<char> path) => path[(path.LastIndexOf('/') + 1)..];

    private static ReadOnlySpan<char> WithoutExtension(ReadOnlySpan<char> path)
    {
        int dot = path.LastIndexOf('.');
        return dot > path.LastIndexOf('/') + 1 ? path[..dot] : path;
    }

    /// <summary>An asset and those after it whose names begin alike.</summary>
    private sealed class Place
    {
        internal Place(AssetEntry entry, T owner)
        {
            (Entry, Owner) = (entry, owner);
            Latest = this;
        }

        internal AssetEntry Entry { get; }
        internal T Owner { get; }
        internal Place? Next { get; set; }

        /// <summary>The end of the row that begins here.</summary>
        internal Place Latest { get; set; }
    }
}
