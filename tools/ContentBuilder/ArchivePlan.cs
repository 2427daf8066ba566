using System.Security.Cryptography;

namespace Engine.ContentBuilder;

/// <summary>An archive that is to be built.</summary>
internal sealed class ArchivePlan(string name)
{
    public string Name { get; } = name;
    public List<SourceFile> Files { get; } = [];
    public List<AssetPlan> Assets { get; } = [];
    public List<PicturePlan> Pictures { get; } = [];
    public AssetIndex<AssetPlan> Index { get; } = new();

    /// <summary>Archives whose assets are named here, in the order in which they were found.</summary>
    public List<string> Dependencies { get; } = [];

    /// <summary>Open for the whole run, so nobody depends on it.</summary>
    public bool IsAlwaysOpen => Name is "looks" or "builtin";

    public void Add(AssetPlan asset)
    {
        Assets.Add(asset);
        Index.Add(asset.Entry, asset);
    }
}

/// <summary>An asset of an archive, with what was found out about it.</summary>
internal sealed class AssetPlan(ArchivePlan archive, AssetEntry entry, SourceFile? source)
{
    public ArchivePlan Archive { get; } = archive;
    public AssetEntry Entry { get; set; } = entry;

    /// <summary>Null for what the build itself makes.</summary>
    public SourceFile? Source { get; } = source;

    /// <summary>What the archive holds for it; its source unless something was made of that.</summary>
    public byte[]? Made { get; init; }
    public MarkupFile? Markup { get; init; }

    /// <summary>In place of <see cref="Made"/>, one of the <see cref="KeptFiles"/>. Its name stands for all that is in it, so only who writes the archive reads it.</summary>
    public string? Kept { get; init; }

    /// <summary>Of what the check reads, banks of sounds among it; empty for all else.</summary>
    public string MarkupHash => Markup == null && Entry.Kind != "Shader" ? (Source?.Extension == ".xml" ? Source.Hash : "") : Made != null ? Convert.ToHexString(SHA256.HashData(Made)) : Source!.Hash;

    /// <summary>The picture behind a sprite or texture.</summary>
    public PicturePlan? Picture { get; init; }

    /// <summary>The assets that it names, in order.</summary>
    public List<AssetPlan> Uses { get; } = [];

    public string Id(ArchivePlan from) => $"{(Archive == from ? "" : Archive.Name)}:{Entry.Kind}:{Entry.Path}";
}

/// <summary>A picture and how it becomes a sprite.</summary>
/// <param name="Path">In the archive, without extension.</param>
/// <param name="Shown">The path that messages show.</param>
/// <param name="File">SVG text or an encoded picture.</param>
internal sealed record PicturePlan(string Path, string Shown, byte[] File, bool IsSvg, SpriteSettings Settings)
{
    public string Folder => System.IO.Path.GetDirectoryName(Path)!.Replace('\\', '/');

    /// <summary>Cut out of a puppet, whose whole picture has been looked at.</summary>
    public bool IsPart { get; init; }

    /// <summary>The file as its author has drawn it, by which mistakes are told; the build may have cut it to a frame.</summary>
    public byte[]? Drawn { get; init; }

    /// <summary>An asset names its texture, not only its sprite.</summary>
    public bool IsTexture { get; set; }

    /// <summary>A texture of its own instead of a place on a page.</summary>
    public bool IsAlone => Settings.Alone || IsTexture;
}
