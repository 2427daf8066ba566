namespace Corvane.ZEP.Core.Archives;

/// <summary>
/// The name of an asset that is loaded when it is needed; empty for none. Each class has its own authored name, since only classes
/// with authored members can stand in content.
/// </summary>
public abstract class AssetPath : IAssetName
{
    public abstract string Asset { get; set; }

    public abstract Type Kind { get; }
}

public abstract class AssetPath<T> : AssetPath where T : EngineObject
{
    public override Type Kind => typeof(T);

    /// <summary>Null when there is nothing to load.</summary>
    public AssetBundleLoadAssetOperation? Load(string bundle) => Asset.Length == 0 ? null : AssetBundleManager.LoadAsset<T>(bundle, Asset);

    public T? LoadImmediate(string bundle) => Asset.Length == 0 ? null : AssetBundleManager.LoadAssetImmediate<T>(bundle, Asset);
}

/// <summary>Remembers the asset once it was loaded.</summary>
public abstract class CachedAssetPath<T> : AssetPath where T : EngineObject
{
    private T? m_cached;

    public override Type Kind => typeof(T);

    public T? LoadImmediate(string bundle)
    {
        if (m_cached == null && Asset.Length > 0)
            m_cached = AssetBundleManager.LoadAssetImmediate<T>(bundle, Asset);
        return m_cached;
    }

    /// <summary>Forgets the asset; the archive stays as it is.</summary>
    public void Unload() => m_cached = null;
}

public sealed partial class PrefabPath : AssetPath<SceneObject>
{
    [Authored] public override string Asset { get; set; } = "";

    public C? LoadImmediate<C>(string bundle) where C : Component
    {
        var template = LoadImmediate(bundle);
        return template == null ? null : template.Get<C>();
    }
}

public sealed partial class CachedPrefabPath : CachedAssetPath<SceneObject>
{
    [Authored] public override string Asset { get; set; } = "";

    public C? LoadImmediate<C>(string bundle) where C : Component
    {
        var template = LoadImmediate(bundle);
        return template == null ? null : template.Get<C>();
    }
}

public sealed partial class SpritePath : AssetPath<Sprite>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class CachedSpritePath : CachedAssetPath<Sprite>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class TexturePath : AssetPath<Texture>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class CachedTexturePath : CachedAssetPath<Texture>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class MaterialPath : AssetPath<Material>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class CachedMaterialPath : CachedAssetPath<Material>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class DataAssetPath : AssetPath<DataAsset>
{
    [Authored] public override string Asset { get; set; } = "";
}

public sealed partial class CachedDataAssetPath : CachedAssetPath<DataAsset>
{
    [Authored] public override string Asset { get; set; } = "";
}
