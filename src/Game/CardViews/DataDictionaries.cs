using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>Assets of one kind under their identifiers, filled once at the start.</summary>
public abstract class DataDictionary<TId, TAsset> : IEnumerable<TAsset>
    where TId : struct
    where TAsset : DataAsset
{
    private readonly Dictionary<TId, TAsset> m_assets = [];

    /// <summary>From an open archive; false when it isn't open or lacks what it must have.</summary>
    public bool Initialize(string archive)
    {
        var assets = AssetBundleManager.LoadAllAssetsImmediate<TAsset>(archive);
        if (assets != null && (assets.Length > 0 || MayBeEmpty))
            return Initialize(assets);
        if (!MayBeEmpty)
            EngineLog.Error($"[{GetType().Name}] Could not find any {typeof(TAsset).Name} in bundle named '{archive}'.");
        return false;
    }

    public bool Initialize(IEnumerable<TAsset>? assets) => assets != null && assets.All(TryAdd);

    public IEnumerator<TAsset> GetEnumerator() => m_assets.Values.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private protected virtual bool MayBeEmpty => false;

    private protected abstract bool TryAdd(TAsset asset);

    /// <summary>False, with a line in the log, when another asset has the identifier; that one stays.</summary>
    private protected bool Add(TId id, TAsset asset)
    {
        if (m_assets.TryAdd(id, asset))
            return true;
        EngineLog.Error($"[{GetType().Name}] Two assets have the identifier {id}: '{m_assets[id].Name}' and '{asset.Name}'.");
        return false;
    }

    private protected TAsset? Find(TId id) => m_assets.GetValueOrDefault(id);

    /// <summary>False, with a line in the log, when the record can't be read.</summary>
    private protected bool TryLoad<TRecord>(SerializableData<TRecord> asset, string kind) where TRecord : class
    {
        asset.LoadData();
        if (!asset.Data.Gone())
            return true;
        EngineLog.Error($"[Initialization] Failed to load {kind} data for {kind} named '{asset.Name}'.");
        return false;
    }
}
