namespace Corvane.ZEP.Core.Archives;

/// <summary>An archive that is open or being opened.</summary>
public sealed class AssetBundleInfo
{
    internal AssetBundleInfo(string name)
    {
        this.Name = name;
        Opening = Archive.Open(name);
    }

    public string Name { get; }
    public int ReferenceCount { get; internal set; }
    public Archive? AssetBundle => Opening.Result;

    /// <summary>The archives that it needs are held for it.</summary>
    public bool LoadedDependencies { get; internal set; }

    internal Operation<Archive> Opening { get; }

    /// <summary>Running, or null.</summary>
    internal AssetBundleLoadOperation? LoadOperation { get; set; }
}

/// <summary>
/// Opens and closes archives for everybody. References are counted: the last one given back closes an archive. Names of language
/// archives lead to the current language's.
/// </summary>
public static class AssetBundleManager
{
    private static readonly Dictionary<string, AssetBundleInfo> s_loadedBundles = [];
    private static readonly Dictionary<string, AssetBundleLoadAssetOperation> s_assetOperations = [];
    private static readonly List<AssetBundleOperation> s_running = [];

    // Given up while they were being opened, which can't be stopped.
    private static readonly List<AssetBundleInfo> s_abandoned = [];

    private static AssetBundleClock? s_clock;
    private static AssetBundleManagerInitOperation? s_initOperation;
    private static ArchiveManifest? s_manifest;
    private static string? s_languageVariant;

    // With the program's end all archives are closed; what ends after them still gives its own back.
    private static bool s_hasEnded;

    public static bool Initialized => s_manifest != null;

    /// <summary>Something is being opened or read.</summary>
    public static bool IsLoading => s_running.Count > 0;

    /// <summary>The archives that somebody holds.</summary>
    internal static IEnumerable<string> Held => s_loadedBundles.Keys;

    /// <summary>Reads the list of archives; null when that is done.</summary>
    public static AssetBundleManagerInitOperation? Initialize()
    {
        if (Initialized)
            return null;
        s_hasEnded = false;
        if (s_initOperation == null)
        {
            if (s_clock == null)
                s_clock = new SceneObject(nameof(AssetBundleManager)).Add<AssetBundleClock>();
            s_initOperation = Start(new AssetBundleManagerInitOperation());
        }
        return s_initOperation;
    }

    /// <summary>Chooses the language whose archives stand for those of all languages; null for none.</summary>
    public static void SetLanguageVariant(string? variant) => s_languageVariant = variant == null ? null : "." + variant.ToLowerInvariant();

    /// <summary>Only names of language archives have a dot; the current language takes the place of what follows it.</summary>
    public static string ParseBundleName(string bundleName)
    {
        int dot = bundleName.LastIndexOf('.');
        return dot < 0 || s_languageVariant == null ? bundleName : bundleName[..dot] + s_languageVariant;
    }

    /// <summary>
    /// Takes a reference, to be given back with <see cref="UnloadAssetBundle"/> unless the operation fails. Null before the list of
    /// archives is known.
    /// </summary>
    public static AssetBundleLoadOperation? LoadAssetBundle(string assetBundleName, bool loadDependencies = true)
        => IsInitialized(nameof(LoadAssetBundle)) ? Load(ParseBundleName(assetBundleName), loadDependencies) : null;

    /// <param name="assetBundleName">The archive to give a reference back on.</param>
    /// <param name="unloadAllLoadedObjects">Also destroys what was taken from an archive that is closed.</param>
    /// <param name="unloadDependencies">Gives back those that were taken for it, too.</param>
    public static void UnloadAssetBundle(string assetBundleName, bool unloadAllLoadedObjects = false, bool unloadDependencies = true)
    {
        if (!s_hasEnded && IsInitialized(nameof(UnloadAssetBundle)))
            Unload(ParseBundleName(assetBundleName), unloadAllLoadedObjects, unloadDependencies);
    }

    /// <summary>Ends all loading and closes everything, before the program ends.</summary>
    public static void UnloadAllAssetBundles()
    {
        if (!IsInitialized(nameof(UnloadAllAssetBundles)))
            return;
        foreach (var operation in s_running.ToArray())
            operation.Cancel();
        s_running.Clear();
        s_assetOperations.Clear();
        foreach (var bundle in s_loadedBundles.Values.ToArray())
            Close(bundle, destroyTaken: true);
    }

    /// <summary>The archive must be held, but may still be opening. Equal requests share an operation.</summary>
    public static AssetBundleLoadAssetOperation LoadAsset<T>(string assetBundleName, string assetName) where T : EngineObject
        => Request<T>(ParseBundleName(assetBundleName), assetName);

    public static AssetBundleLoadAssetOperation LoadAllAssets<T>(string assetBundleName) where T : EngineObject
        => Request<T>(ParseBundleName(assetBundleName), "");

    /// <summary>Null, with a line in the log, when the archive isn't open or has no such asset.</summary>
    public static T? LoadAssetImmediate<T>(string assetBundleName, string assetName) where T : EngineObject
        => OpenArchive(ParseBundleName(assetBundleName), assetName)?.Load<T>(assetName);

    public static T[]? LoadAllAssetsImmediate<T>(string assetBundleName) where T : EngineObject
        => OpenArchive(ParseBundleName(assetBundleName), "")?.LoadAll<T>();

    /// <summary>The archives that one needs directly, in order.</summary>
    public static IReadOnlyList<string>? GetDependencies(string parsedAssetBundleName)
        => IsInitialized(nameof(GetDependencies)) ? s_manifest!.DependenciesOf(parsedAssetBundleName) : null;

    public static IReadOnlyCollection<string>? GetBundleNames() => IsInitialized(nameof(GetBundleNames)) ? s_manifest!.Archives : null;

    /// <summary>Whether the archive's file is there.</summary>
    public static bool AssetBundleIsInCache(string assetBundleName) => Archive.Exists(ParseBundleName(assetBundleName));

    /// <summary>Null for an archive that nobody holds.</summary>
    public static AssetBundleInfo? GetAssetBundle(string assetBundleName) => s_loadedBundles.GetValueOrDefault(assetBundleName);

    /// <summary>The same for an exact name, whatever the current language is.</summary>
    internal static AssetBundleLoadOperation Load(string name, bool loadDependencies)
    {
        if (!s_loadedBundles.TryGetValue(name, out var bundle))
            s_loadedBundles[name] = bundle = new(name);
        bundle.ReferenceCount++;
        bool isNew = bundle.LoadOperation == null;
        var operation = bundle.LoadOperation ??= new AssetBundleLoadOperation(bundle);
        operation.References++;
        if (loadDependencies)
        {
            var needed = AllNeeded(name);
            if (!bundle.LoadedDependencies)
            {
                bundle.LoadedDependencies = true;
                foreach (string dependency in needed)
                    Load(dependency, loadDependencies: false);
            }
            operation.Need(needed.Select(GetAssetBundle).OfType<AssetBundleInfo>());
        }
        return isNew ? Start(operation) : operation;
    }

    internal static void Unload(string name, bool destroyTaken, bool unloadDependencies)
    {
        if (!s_loadedBundles.TryGetValue(name, out var bundle))
        {
            EngineLog.Warning($"[AssetBundleManager] Tried to unload an AssetBundle named '{name}' but it's not loaded.");
            return;
        }
        if (bundle.LoadOperation is { References: > 0 } running)
            running.References--;
        if (--bundle.ReferenceCount <= 0)
            Close(bundle, destroyTaken);
        // Archives that still need it hold all that it needs, too.
        if (unloadDependencies && bundle.LoadedDependencies && bundle.ReferenceCount <= CountWhoNeed(name))
            GiveBackDependencies(bundle, destroyTaken);
    }

    internal static AssetBundleLoadAssetOperation Request<T>(string bundleName, string assetName) where T : EngineObject
    {
        string key = $"{bundleName}/{assetName}<{typeof(T).Name}>";
        var bundle = s_loadedBundles.GetValueOrDefault(bundleName);
        // One from before the archive was closed and opened again brings nothing any more.
        if (s_assetOperations.TryGetValue(key, out var running) && !running.IsDone && running.Bundle == bundle)
            return running;
        var operation = new AssetBundleLoadAssetOperation<T>(assetName, bundle);
        if (bundle == null)
            operation.End(TellUnloaded(bundleName, assetName), AssetBundleLoadErrorCode.ERR_DEFINITION);
        else
            s_assetOperations[key] = Start(operation);
        return operation;
    }

    /// <summary>Moves on what runs; called once a frame.</summary>
    internal static void Update()
    {
        foreach (var operation in s_running.ToArray())
        {
            if (!operation.IsDone)
                operation.Update();
            if (operation.IsDone)
                Finish(operation);
        }
        for (int i = s_abandoned.Count - 1; i >= 0; i--)
        {
            var abandoned = s_abandoned[i];
            if (!abandoned.Opening.Done)
                continue;
            s_abandoned.RemoveAt(i);
            // Who asked for it again meanwhile has got the same file.
            if (!s_loadedBundles.ContainsKey(abandoned.Name))
                abandoned.AssetBundle?.Close(destroyTaken: false);
        }
    }

    /// <summary>The next run begins anew.</summary>
    internal static void Reset()
    {
        foreach (var operation in s_running)
            operation.Cancel();
        s_clock = null;
        s_loadedBundles.Clear();
        s_assetOperations.Clear();
        s_running.Clear();
        s_abandoned.Clear();
        s_initOperation = null;
        s_manifest = null;
        s_languageVariant = null;
        s_hasEnded = true;
    }

    /// <summary>What can end at once does so in the call.</summary>
    private static O Start<O>(O operation) where O : AssetBundleOperation
    {
        s_running.Add(operation);
        operation.Update();
        if (operation.IsDone)
            Finish(operation);
        return operation;
    }

    private static void Finish(AssetBundleOperation operation)
    {
        if (!s_running.Remove(operation))
            return;
        switch (operation)
        {
            case AssetBundleManagerInitOperation init:
                s_manifest = init.Manifest;
                s_initOperation = null;
                break;
            case AssetBundleLoadOperation load:
                load.Bundle.LoadOperation = null;
                if (load.Error != null && load.ErrorCode != AssetBundleLoadErrorCode.ERR_CANCELLED)
                    GiveUp(load);
                break;
            case AssetBundleLoadAssetOperation:
                foreach (var (key, _) in s_assetOperations.Where(a => a.Value == operation).ToArray())
                    s_assetOperations.Remove(key);
                break;
        }
        if (operation is AssetBundleManagerInitOperation { Error: { } reason })
            EngineLog.Error($"[AssetBundleManager] {reason}");
    }

    /// <summary>
    /// Takes back the references of a failed operation, so that the archive can be asked for again. Who holds it from before keeps it.
    /// </summary>
    private static void GiveUp(AssetBundleLoadOperation failed)
    {
        EngineLog.Error($"[AssetBundleManager] {failed.Error}");
        var bundle = failed.Bundle;
        if (s_loadedBundles.GetValueOrDefault(bundle.Name) != bundle)
            return;
        bundle.ReferenceCount -= failed.References;
        if (bundle.ReferenceCount <= 0)
            Close(bundle, destroyTaken: false);
        GiveBackDependencies(bundle, destroyTaken: false);
    }

    private static void GiveBackDependencies(AssetBundleInfo bundle, bool destroyTaken)
    {
        if (!bundle.LoadedDependencies)
            return;
        bundle.LoadedDependencies = false;
        foreach (string dependency in AllNeeded(bundle.Name))
        {
            // One that failed itself is gone already.
            if (s_loadedBundles.ContainsKey(dependency))
                Unload(dependency, destroyTaken, unloadDependencies: false);
        }
    }

    private static void Close(AssetBundleInfo bundle, bool destroyTaken)
    {
        s_loadedBundles.Remove(bundle.Name);
        bundle.LoadOperation?.Cancel();
        if (bundle.Opening.Done)
            bundle.AssetBundle?.Close(destroyTaken);
        else
            s_abandoned.Add(bundle);
    }

    /// <summary>How many archives hold one because they need it.</summary>
    private static int CountWhoNeed(string name) => s_loadedBundles.Values.Count(b => b.LoadedDependencies && AllNeeded(b.Name).Contains(name));

    /// <summary>
    /// All that an archive needs, directly or not, without itself. It holds them all, so that two which need one another still close.
    /// </summary>
    private static List<string> AllNeeded(string name)
    {
        var all = new List<string> { name };
        for (int i = 0; i < all.Count; i++)
            all.AddRange(s_manifest!.DependenciesOf(all[i]).Except(all));
        all.RemoveAt(0);
        return all;
    }

    private static Archive? OpenArchive(string bundleName, string assetName)
    {
        if (s_loadedBundles.GetValueOrDefault(bundleName)?.AssetBundle is { } archive)
            return archive;
        TellUnloaded(bundleName, assetName);
        return null;
    }

    private static string TellUnloaded(string bundleName, string assetName)
    {
        string what = assetName.Length == 0 ? "all assets" : $"asset named '{assetName}'";
        string problem = $"Tried to load {what} from an unloaded AssetBundle named '{bundleName}'.";
        EngineLog.Error($"[AssetBundleManager] {problem}");
        return problem;
    }

    private static bool IsInitialized(string caller)
    {
        if (!Initialized)
            EngineLog.Error($"[AssetBundleManager] {caller} called but AssetBundleManager is not initialized.");
        return Initialized;
    }
}

/// <summary>Gives the manager its frames.</summary>
[Last]
internal sealed partial class AssetBundleClock : Component
{
    protected override void LateFrame() => AssetBundleManager.Update();

    protected override void WhenDestroyed() => AssetBundleManager.Reset();
}
