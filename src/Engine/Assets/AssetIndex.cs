namespace Engine;

/// <summary>
/// Finds assets by kind and by full path or its last part, in any case. An extension is ignored unless the asset is a file that
/// is handed on as it is.
/// </summary>
internal sealed class AssetIndex<T> where T : class
{
    // A table of its own, so that thousands of assets need no object each. They are found by what all their names have in common;
    // the few that share it stand in a row.
    private readonly List<Place> m_places = [];
    private int[] m_rows = new int[16];

    internal void Add(AssetEntry entry, T owner)
    {
        int hash = HashOf(entry.Path);
        m_places.Add(new(entry, owner, hash, 0));
        if (m_places.Count <= m_rows.Length)
        {
            Link(m_places.Count - 1);
            return;
        }
        m_rows = new int[m_rows.Length * 2];
        for (int i = 0; i < m_places.Count; i++)
            Link(i);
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
            int hash = HashOf(name);
            for (int at = First(hash); at >= 0; at = m_places[at].Next)
            {
                var place = m_places[at];
                if (place.Hash == hash && IsCalled(place.Entry.Path, name) && AssetKind.Find(place.Entry.Kind)?.Type.IsAssignableTo(type) == true)
                    matching.Add((place.Entry, place.Owner));
            }
            matching.Reverse(); // the latest comes first in its row
            return matching;
        }
    }

    /// <summary>The asset of exactly this kind and path, or null.</summary>
    internal AssetEntry? Find(string kind, string path)
    {
        for (int at = First(HashOf(path)); at >= 0; at = m_places[at].Next)
        {
            if (m_places[at].Entry is var entry && entry.Path == path && entry.Kind == kind)
                return entry;
        }
        return null;
    }

    internal IEnumerable<string> Names(Type type)
    {
        var names = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (var entry in m_places.Select(p => p.Entry).Where(e => AssetKind.Find(e.Kind)?.Type.IsAssignableTo(type) == true))
            names.UnionWith([entry.Path, entry.Name, WithoutExtension(entry.Path).ToString(), WithoutExtension(entry.Name).ToString()]);
        return names;
    }

    private void Link(int at)
    {
        ref int row = ref m_rows[m_places[at].Hash & (m_rows.Length - 1)];
        m_places[at] = m_places[at] with { Next = row - 1 };
        row = at + 1;
    }

    private int First(int hash) => m_rows[hash & (m_rows.Length - 1)] - 1;

    /// <summary>Whether a name is a path or its last part, with or without its extension.</summary>
    private static bool IsCalled(ReadOnlySpan<char> path, ReadOnlySpan<char> name)
    {
        return Is(path, name) || Is(LastPart(path), name);

        static bool Is(ReadOnlySpan<char> own, ReadOnlySpan<char> name)
            => own.Equals(name, StringComparison.OrdinalIgnoreCase) || WithoutExtension(own).Equals(name, StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>Of the last part up to its first dot, which all names of an asset share.</summary>
    private static int HashOf(ReadOnlySpan<char> path)
    {
        var last = LastPart(path);
        int dot = last.Length > 1 ? last[1..].IndexOf('.') : -1;
        return string.GetHashCode(dot < 0 ? last : last[..(dot + 1)], StringComparison.OrdinalIgnoreCase);
    }

    private static ReadOnlySpan<char> LastPart(ReadOnlySpan<char> path) => path[(path.LastIndexOf('/') + 1)..];

    private static ReadOnlySpan<char> WithoutExtension(ReadOnlySpan<char> path)
    {
        int dot = path.LastIndexOf('.');
        return dot > path.LastIndexOf('/') + 1 ? path[..dot] : path;
    }

    /// <param name="Entry">The asset.</param>
    /// <param name="Owner">Who has it.</param>
    /// <param name="Hash">Of what its names share.</param>
    /// <param name="Next">The place after it in its row; -1 at the end.</param>
    private readonly record struct Place(AssetEntry Entry, T Owner, int Hash, int Next);
}
