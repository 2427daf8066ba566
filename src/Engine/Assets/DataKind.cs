namespace Engine;

/// <summary>Files whose root element is a class of data assets.</summary>
internal sealed class DataKind(TypeRecord record) : AssetKind(record.Name, record.Type)
{
    internal override object Prepare(byte[] file, AssetEntry entry) => (object?)PlainData.Read(record, file, entry.Name) ?? MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        if (prepared is PlainData plain)
        {
            if (plain.TryRefer(scope))
                return PutInUse(plain.Asset);
            prepared = MarkupFile.Parse(entry.File, plain.File); // read whole, it tells what is wrong
        }
        var file = (MarkupFile)prepared;
        if (record.Create == null)
            throw new ContentException(ContentProblem.At(file.Root, $"{record.Name} is abstract"));
        var asset = (DataAsset)record.Create();
        asset.Name = entry.Name;
        new MarkupReader(scope, report).ReadMembers(asset, record, file.Root);
        return PutInUse(asset);
    }

    private static DataAsset PutInUse(DataAsset asset)
    {
        asset.AfterLoad();
        asset.WhenEnabled();
        return asset;
    }
}

/// <summary>
/// A data asset whose built file has attributes only, as most of the thousands have. It is read on any thread and without a tree; only
/// what refers to other assets waits for the main thread.
/// </summary>
internal sealed class PlainData
{
    private readonly List<(Member Member, string Name)> m_references = [];

    private PlainData(DataAsset asset, byte[] file) => (Asset, File) = (asset, file);

    internal DataAsset Asset { get; }
    internal byte[] File { get; }

    /// <summary>Null when there is more in the file, or a mistake.</summary>
    internal static PlainData? Read(TypeRecord record, byte[] file, string name)
    {
        if (!PackedMarkup.Is(file) || record.Create == null)
            return null;
        var reader = new PackedMarkup.Reader(file);
        if (reader.Text() != record.Name)
            return null;
        var plain = new PlainData((DataAsset)record.Create(), file);
        plain.Asset.Name = name;
        int missing = CountRequired(record);
        for (int i = reader.Number(); i > 0; i--)
        {
            if (record.Member(reader.Text()) is not { } member || !plain.TrySet(member, reader.Text()))
                return null;
            if (member.Required)
                missing--;
        }
        return missing == 0 && reader.Number() == 0 ? plain : null;
    }

    /// <summary>False when an asset is missing.</summary>
    internal bool TryRefer(AssetScope scope)
    {
        foreach (var (member, name) in m_references)
        {
            if (!scope.TryFind(member.Type, name, out var asset, out _))
                return false;
            member.Write(Asset, asset);
        }
        return true;
    }

    private static int CountRequired(TypeRecord record)
    {
        int required = 0;
        for (var at = record; at != null; at = at.Base)
        {
            foreach (var member in at.Members)
                required += member.Required ? 1 : 0;
        }
        return required;
    }

    private bool TrySet(Member member, string text)
    {
        if (member.Type.IsAssignableTo(typeof(Asset)))
        {
            m_references.Add((member, text));
            return text != "none" && !text.StartsWith('$') && !text.StartsWith('@');
        }
        if (!MarkupReader.TryPlain(member, text, out object? value))
            return false;
        try
        {
            member.Write(Asset, value);
            return true;
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            return false;
        }
    }
}

/// <summary>Files that are handed on as they are.</summary>
internal sealed class TextKind() : AssetKind("Raw", typeof(TextAsset))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report) => new TextAsset(entry.Name, (byte[])prepared);
}
