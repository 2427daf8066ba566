using System.Collections.Concurrent;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// How the assets of one kind are made. Modules register theirs. The slow half runs on worker threads, the other, which may
/// touch the graphics card and other assets, on the main thread.
/// </summary>
public abstract class AssetKind(string name, Type type)
{
    private static readonly ConcurrentDictionary<string, AssetKind> s_all = new(StringComparer.Ordinal);

    /// <summary>As it stands in manifests; for authored files the name of their root element.</summary>
    public string Name { get; } = name;
    public Type Type { get; } = type;

    public static void Register(AssetKind kind) => s_all[kind.Name] = kind;

    /// <summary>The kind of a manifest's name; a class of data assets is a kind of its own.</summary>
    public static AssetKind? Find(string name)
    {
        if (s_all.TryGetValue(name, out var kind))
            return kind;
        return TypeRecord.Find(name) is { } record && record.Type.IsAssignableTo(typeof(DataAsset))
            ? s_all.GetOrAdd(name, _ => new DataKind(record))
            : null;
    }

    /// <summary>What assets of a type are called in messages.</summary>
    internal static string Called(Type type) => type == typeof(SceneObject) ? "template" : type.Name;

    /// <summary>Whether the asset needs its file's bytes; a sprite only names the page that it lies on.</summary>
    internal virtual bool ReadsFile => true;

    /// <summary>Reads and decodes; called on any thread.</summary>
    internal virtual object Prepare(byte[] file, AssetEntry entry) => file;

    /// <summary>
    /// Does a part of what belongs on the main thread but takes too long for one frame; true when only the making is left. Who can't wait
    /// leaves it out.
    /// </summary>
    internal virtual bool Advance(object prepared, AssetEntry entry) => true;

    /// <summary>Whether templates may hold assets of this kind beside their object.</summary>
    internal virtual bool HasParts => false;

    /// <summary>Makes an asset that stands in a template and belongs to its root.</summary>
    internal virtual Asset? ReadPart(XElement e, SceneObject root, MarkupReader reader) => null;

    /// <summary>Makes the asset; what it refers to is found in the scope.</summary>
    internal abstract EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report);
}

/// <summary>An asset as a manifest lists it.</summary>
/// <param name="Path">Below the archive's folder, without extension unless the file is handed on as it is.</param>
/// <param name="Kind">The name of its <see cref="AssetKind"/>.</param>
/// <param name="File">The file that holds it; several sprites share one.</param>
/// <param name="Settings">What its kind must know besides: a sprite's place on its page.</param>
/// <param name="Uses">The assets it refers to, as "archive:kind:path".</param>
internal sealed record AssetEntry(string Path, string Kind, string File, string Settings, string[] Uses)
{
    /// <summary>Where a small file lies among others; null for one that is an entry of the archive.</summary>
    internal PackedFile? Pack { get; init; }

    private Lazy<object?>? m_ahead;

    /// <summary>Hands over what its kind makes of its file, before anybody has asked for the asset; false when somebody has done so already.</summary>
    internal bool GiveAhead(Lazy<object?> prepared) => Interlocked.CompareExchange(ref m_ahead, prepared, null) == null;

    /// <summary>Only one may finish it.</summary>
    internal Lazy<object?>? TakeAhead() => Interlocked.Exchange(ref m_ahead, null);

    /// <summary>What was made of it last, as long as anything refers to that.</summary>
    internal WeakReference<EngineObject>? Made { get; set; }

    /// <summary>Keeps it until unused assets are released.</summary>
    internal EngineObject? Held { get; set; }

    internal EngineObject? Living => Made is { } made && made.TryGetTarget(out var asset) && !asset.IsDead ? asset : null;

    /// <summary>What an asset is called: the last part of its path.</summary>
    internal string Name => Path[(Path.LastIndexOf('/') + 1)..];
}

/// <summary>A part of an entry that holds many files.</summary>
internal readonly record struct PackedFile(string Name, int Start, int Length);

/// <summary>Where the names in a file are looked up.</summary>
internal abstract class AssetScope
{
    /// <summary>The styles and values that the file may use.</summary>
    internal abstract Styles Styles { get; }

    /// <summary>
    /// The asset of a name; false with a reason when there is none. While content is checked, assets that can't be made then
    /// are found, but null.
    /// </summary>
    internal abstract bool TryFind(Type type, string name, out EngineObject? asset, out string? problem);

    /// <summary>What is wrong with the name of an asset that code will load; only the building of content can tell.</summary>
    internal virtual string? CheckName(Type type, string name) => null;

    /// <summary>The text of a template, for placing it in another; null when there is none.</summary>
    internal abstract MarkupFile? FindTemplate(string name);
}
