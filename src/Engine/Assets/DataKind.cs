using System.Xml.Linq;

namespace Engine;

/// <summary>Files whose root element is a class of data assets.</summary>
internal sealed class DataKind(TypeRecord record) : AssetKind(record.Name, record.Type)
{
    internal override object Prepare(byte[] file, AssetEntry entry) => DataReader.Begin(record, entry, MarkupFile.Parse(entry.File, file), null);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var reader = prepared as DataReader ?? DataReader.Begin(record, entry, (MarkupFile)prepared, scope);
        var asset = reader.End(scope, report);
        asset.AfterLoad();
        asset.WhenEnabled();
        return asset;
    }
}

/// <summary>
/// Reads a data asset in two halves: on any thread all that its file alone tells, and on the main thread what refers to styles and
/// other assets.
/// </summary>
internal sealed class DataReader : MarkupReader
{
    private readonly List<ContentProblem> m_problems;
    private readonly List<(Type Type, string Text, XObject At, Action<object?> Set)> m_references = [];
    private readonly DataAsset m_asset;

    private DataReader(DataAsset asset, AssetScope scope, List<ContentProblem> problems) : base(scope, problems.Add)
    {
        m_asset = asset;
        m_problems = problems;
    }

    /// <param name="scope">Null on any thread but the main one.</param>
    internal static DataReader Begin(TypeRecord record, AssetEntry entry, MarkupFile file, AssetScope? scope)
    {
        if (record.Create == null)
            throw new ContentException(ContentProblem.At(file.Root, $"{record.Name} is abstract"));
        var asset = (DataAsset)record.Create();
        asset.Name = entry.Name;
        var reader = new DataReader(asset, scope ?? NoScope.Instance, []);
        reader.ReadMembers(asset, record, file.Root);
        return reader;
    }

    internal DataAsset End(AssetScope scope, Action<ContentProblem> report)
    {
        Scope = scope;
        foreach (var (type, text, at, set) in m_references)
            Read(type, text, at, set);
        m_problems.ForEach(report);
        return m_asset;
    }

    internal override void Read(Type type, string text, XObject at, Action<object?> set)
    {
        if (Scope == NoScope.Instance && (text.StartsWith('$') || IsObject(type)))
            m_references.Add((type, text, at, set));
        else
            base.Read(type, text, at, set);
    }

    private sealed class NoScope : AssetScope
    {
        internal static readonly NoScope Instance = new();

        internal override Styles Styles => throw new NotSupportedException();

        internal override bool TryFind(Type type, string name, out EngineObject? asset, out string? problem) => throw new NotSupportedException();

        internal override MarkupFile? FindTemplate(string name) => throw new NotSupportedException();
    }
}

/// <summary>Files that are handed on as they are.</summary>
internal sealed class TextKind() : AssetKind("Raw", typeof(TextAsset))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report) => new TextAsset(entry.Name, (byte[])prepared);
}
