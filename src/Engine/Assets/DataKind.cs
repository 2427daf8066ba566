namespace Engine;

/// <summary>Files whose root element is a class of data assets.</summary>
internal sealed class DataKind(TypeRecord record) : AssetKind(record.Name, record.Type)
{
    internal override object Prepare(byte[] file, AssetEntry entry) => MarkupFile.Parse(entry.File, file);

    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report)
    {
        var file = (MarkupFile)prepared;
        if (record.Create == null)
            throw new ContentException(ContentProblem.At(file.Root, $"{record.Name} is abstract"));
        var asset = (DataAsset)record.Create();
        asset.Name = entry.Name;
        new MarkupReader(scope, report).ReadMembers(asset, record, file.Root);
        asset.AfterLoad();
        asset.WhenEnabled();
        return asset;
    }
}

/// <summary>Files that are handed on as they are.</summary>
internal sealed class TextKind() : AssetKind("Raw", typeof(TextAsset))
{
    internal override EngineObject Make(object prepared, AssetEntry entry, AssetScope scope, Action<ContentProblem> report) => new TextAsset(entry.Name, (byte[])prepared);
}
