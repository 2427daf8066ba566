// Stand-ins for the archive manager and asset paths, so that the card assets build and are tested. Delete when Core/Archives has them.
using System.Collections;
using Engine;

namespace Corvane.ZEP.Core.Archives;

public abstract partial class AssetPath : IAssetName
{
    /// <summary>
    /// Names the asset inside its archive. While it is empty, the loading methods of the derived
    /// paths look nothing up.
    /// </summary>
    [Authored] public string Asset { get; set; } = "";
    public abstract Type Kind { get; }
}

public abstract partial class AssetPath<T> : AssetPath where T : EngineObject
{
    public override Type Kind => typeof(T);
    public T? LoadImmediate(string bundle) => Asset.Length == 0 ? null : AssetBundleManager.LoadAssetImmediate<T>(bundle, Asset);
}

public abstract partial class CachedAssetPath<T> : AssetPath where T : Asset
{
    private T? m_cached;
    public override Type Kind => typeof(T);
    /// <summary>
    /// Looks the asset up until one is found, then returns that one whatever bundle is passed. A
    /// failed lookup leaves null behind, so the next call tries again, for instance once the
    /// archive is open.
    /// </summary>
    public T? LoadImmediate(string bundle) => m_cached == null && Asset.Length > 0 ? m_cached = AssetBundleManager.LoadAssetImmediate<T>(bundle, Asset) : m_cached;
}

public partial class PrefabPath : AssetPath<SceneObject>
{
    /// <summary>
    /// Loads the whole prefab first and takes the component from it; null if the prefab isn't
    /// found.
    /// </summary>
    public C? LoadImmediate<C>(string bundle) where C : Component => LoadImmediate(bundle) is var o && o != null ? o.Get<C>() : null;
}
public partial class SpritePath : AssetPath<Sprite>;
public partial class MaterialPath : AssetPath<Material>;
public partial class TexturePath : AssetPath<Texture>;

public class AssetBundleOperation : Waitable
{
    public bool isDone { get; set; }
    public string? error { get; set; }
    /// <summary>
    /// A coroutine that yields the operation goes on once isDone is true. The callbacks below set
    /// it last, so result and error are in place by then.
    /// </summary>
    public override bool KeepWaiting => !isDone;
}

public class AssetBundleLoadAssetOperation<T> : AssetBundleOperation where T : EngineObject
{
    internal T[] all = [];
    public IReadOnlyList<T> allAssets => all;
    public T? asset => all.FirstOrDefault();
}

public static class AssetBundleManager
{
    /// <summary>
    /// Open archives by bundle name. The methods that load assets look only here and open nothing
    /// themselves, so LoadAssetBundle must have finished first.
    /// </summary>
    public static Dictionary<string, Archive> Open = [];
    public static AssetBundleOperation? LoadAssetBundle(string name, bool deps)
    {
        var o = Archive.Open(name);
        var op = new AssetBundleOperation();
        // Only an archive that did open is entered; a failure shows in error alone.
        GameObjectRun(o, () => { if (o.Result != null) Open[name] = o.Result; op.error = o.Error; op.isDone = true; });
        return op;
    }
    /// <summary>
    /// The entry goes before the archive is closed, so later loads no longer find it. A name that
    /// isn't open is passed over.
    /// </summary>
    public static void UnloadAssetBundle(string name, bool all, bool deps) { if (Open.Remove(name, out var a)) a.Close(all); }
    public static T? LoadAssetImmediate<T>(string bundle, string asset) where T : EngineObject => Open.TryGetValue(bundle, out var a) ? a.Load<T>(asset) : null;
    public static T[]? LoadAllAssetsImmediate<T>(string bundle) where T : EngineObject => Open.TryGetValue(bundle, out var a) ? a.LoadAll<T>() : null;
    public static AssetBundleLoadAssetOperation<T> LoadAllAssets<T>(string bundle) where T : EngineObject
    {
        var op = new AssetBundleLoadAssetOperation<T>();
        // Done before it is returned, so that yielding it doesn't wait for an archive that isn't
        // there; the caller has to read error.
        if (!Open.TryGetValue(bundle, out var a)) { op.error = "unloaded"; op.isDone = true; return op; }
        var o = a.LoadAllAsync<T>();
        GameObjectRun(o, () => { op.all = o.Result ?? []; op.error = o.Error; op.isDone = true; });
        return op;
    }
    public static AssetBundleLoadAssetOperation<T> LoadAsset<T>(string bundle, string asset) where T : EngineObject
    {
        var op = new AssetBundleLoadAssetOperation<T>();
        if (!Open.TryGetValue(bundle, out var a)) { op.error = "unloaded"; op.isDone = true; return op; }
        var o = a.LoadAsync<T>(asset);
        // One asset is kept as an array of one and a missing one as an empty array, so that asset
        // gives it or null.
        GameObjectRun(o, () => { op.all = o.Result == null ? [] : [o.Result]; op.error = o.Error; op.isDone = true; });
        return op;
    }
    /// <summary>
    /// The game singleton carries the coroutine, so it must exist by now. The callback runs after
    /// the wait, when Result and Error can be read.
    /// </summary>
    private static void GameObjectRun(Operation o, Action then)
    {
        Startup.GameSingleton.Instance.Run(Wait());
        IEnumerator Wait() { yield return o; then(); }
    }
}

public static class AssetBundleUtility
{
    public static string BinBundleName => "data/bin";
    public static string PrefabFactories => "factories/prefab_factories";
    public static string BoostersBundleName => "boosters";
    /// <summary>
    /// The code of the first character modulo 10 picks the archive, as % binds before +: "12.png"
    /// begins with '1', code 49, and gives "cards/9". An empty name has no first character and
    /// throws.
    /// </summary>
    public static string GetTradingCardAssetsBundleName(string name) => "cards/" + Path.GetFileNameWithoutExtension(name)[0] % 10;
    /// <summary>
    /// Modulo 20 here, and case matters: 'A' is 65 and gives "summons/5", 'a' is 97 and gives
    /// "summons/17".
    /// </summary>
    public static string GetSummonBundleName(string name) => "summons/" + Path.GetFileNameWithoutExtension(name)[0] % 20;
    public static string GetAoeBundleName(com.corvane.zep.data.AoeType t) => "aoes/" + t.ToString().ToLowerInvariant();
    public static string GetSpellBundleName(com.corvane.zep.data.God t) => "spells/" + t.ToString().ToLowerInvariant();
    public static string GetDungeonBundleName(string t) => "dungeons/" + t.ToLowerInvariant();
}
