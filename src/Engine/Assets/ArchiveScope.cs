/*
 * Looks up the names in an archive's files by asking one open archive after another. Visible sets
 * the order for TryFind and FindTemplate, and the first archive that knows the name settles it.
 * Styles are merged on first use in an order of their own and then kept as long as the scope.
 */
namespace Engine;

/// <summary>What the files of an archive may name: its own assets, then the looks and built-in ones, then those of its dependencies.</summary>
internal sealed class ArchiveScope(Archive archive) : AssetScope
{
    private Styles? m_styles;

    internal override Styles Styles => m_styles ??= MergeStyles();

    internal override bool TryFind(Type type, string name, out EngineObject? asset, out string? problem)
    {
        asset = null;
        problem = null;
        foreach (var owner in Visible())
        {
            // Of several matches in one archive the one added first is taken, without a report.
            if (owner.Index.Find(type, name) is not [var (entry, _), ..])
                continue;
            asset = owner.Load(entry);
            if (asset == null)
                problem = $"The {AssetKind.Called(type)} '{name}' can't be loaded";
            // A failed load ends the search too; a namesake in a later archive is not tried.
            return asset != null;
        }
        problem = $"There is no {AssetKind.Called(type)} '{name}' in '{archive.Name}' and what it depends on";
        return false;
    }

    internal override MarkupFile? FindTemplate(string name)
    {
        foreach (var owner in Visible())
        {
            if (owner.FindTemplate(name) is { } file)
                return file;
        }
        return null;
    }

    /// <summary>The asset that a manifest calls "archive:kind:path"; null while its archive is closed.</summary>
    internal (Archive, AssetEntry)? Used(string id)
    {
        // At most three parts, so a path keeps its colons: ":Raw:a:b" is the path "a:b" in this
        // archive.
        string[] parts = id.Split(':', 3);
        if (parts.Length < 3)
            return null; // whoever names it is told when it is made
        var owner = parts[0].Length == 0 ? archive : Archive.Opened(parts[0]);
        return owner?.Index.Find(parts[1], parts[2]) is { } entry ? (owner, entry) : null;
    }

    private IEnumerable<Archive> Visible()
    {
        yield return archive;
        foreach (var always in Content.Always)
        {
            // The archive may itself be one of these and has had its turn.
            if (always != archive)
                yield return always;
        }
        foreach (string name in archive.Dependencies)
        {
            if (Archive.Opened(name) is { } open)
                yield return open;
        }
    }

    private Styles MergeStyles()
    {
        var merged = new Styles();
        // Its own styles are added last; dependencies give none.
        foreach (var owner in Content.Always.Where(a => a != archive).Append(archive))
        {
            foreach (var entry in owner.Assets.Where(e => e.Kind == "Styles"))
            {
                if (owner.Load(entry) is Styles styles)
                    merged.Add(styles);
            }
        }
        return merged;
    }
}
