namespace Corvane.ZEP.Core.Archives;

/// <summary>Loading that a routine can wait for. It always ends, and a failure always leaves an error.</summary>
public abstract class AssetBundleOperation : Waitable
{
    public bool IsDone { get; private set; }

    /// <summary>Null as long as nothing failed.</summary>
    public string? Error { get; private set; }

    public AssetBundleLoadErrorCode ErrorCode { get; private set; }

    public abstract float Progress { get; }

    public override bool KeepWaiting => !IsDone;

    public void Cancel() => End("Cancelled.", AssetBundleLoadErrorCode.ERR_CANCELLED);

    /// <summary>Looks whether it can end; called once a frame while it runs.</summary>
    internal abstract void Update();

    internal void End(string? reason = null, AssetBundleLoadErrorCode code = default)
    {
        if (IsDone)
            return;
        (Error, ErrorCode) = (reason, code);
        IsDone = true;
        WhenDone();
    }

    private protected virtual void WhenDone()
    {
    }
}

/// <summary>The reading of the list of all archives.</summary>
public sealed class AssetBundleManagerInitOperation : AssetBundleOperation
{
    private const string MANIFEST = "AssetBundleManifest";

    private readonly Operation<Archive> m_opening = Archive.Open(AssetBundleUtility.GetPlatformName());

    public ArchiveManifest? Manifest { get; private set; }

    public override float Progress => m_opening.Progress;

    internal override void Update()
    {
        if (!m_opening.Done)
            return;
        Manifest = m_opening.Result?.Load<ArchiveManifest>(MANIFEST);
        if (Manifest == null)
            End($"Failed to load AssetBundleManifest Bundle. {m_opening.Error}", AssetBundleLoadErrorCode.ERR_LOAD);
        else
            End();
    }
}

/// <summary>The opening of an archive, shared by all who ask while it runs.</summary>
public sealed class AssetBundleLoadOperation : AssetBundleOperation
{
    // The archive itself and, when asked for, all that it needs. They are opened side by side, since two may need one another.
    private readonly HashSet<AssetBundleInfo> m_needed;

    internal AssetBundleLoadOperation(AssetBundleInfo bundle)
    {
        Bundle = bundle;
        m_needed = [bundle];
    }

    public string Name => Bundle.Name;

    public Archive? AssetBundle => Error == null ? Bundle.AssetBundle : null;

    public override float Progress => m_needed.Average(static n => n.Opening.Progress);

    internal AssetBundleInfo Bundle { get; }

    /// <summary>How many references were taken with it; a failure gives them back.</summary>
    internal int References { get; set; }

    internal void Need(IEnumerable<AssetBundleInfo> bundles) => m_needed.UnionWith(bundles);

    internal override void Update()
    {
        foreach (var needed in m_needed)
        {
            if (needed.Opening.Error is { } reason)
            {
                End($"Failed to load AssetBundle with name '{needed.Name}'. {reason}", AssetBundleLoadErrorCode.ERR_LOAD);
                return;
            }
        }
        if (m_needed.All(static n => n.Opening.Done))
            End();
    }
}

/// <summary>The loading of one asset, or of all of a kind.</summary>
public abstract class AssetBundleLoadAssetOperation : AssetBundleOperation
{
    // Still running when the asset was asked for: what the asset needs may lie in the archives that it waits for.
    private readonly AssetBundleLoadOperation? m_loading;
    private Operation? m_request;

    private protected AssetBundleLoadAssetOperation(string name, AssetBundleInfo? bundle)
    {
        this.Name = name;
        Bundle = bundle;
        m_loading = bundle?.LoadOperation;
    }

    /// <summary>Empty when all assets of the kind are loaded.</summary>
    public string Name { get; }

    public override float Progress => IsDone ? 1 : m_request?.Progress ?? 0;

    internal AssetBundleInfo? Bundle { get; }

    /// <summary>Null after a failure, and when all assets were asked for.</summary>
    public abstract EngineObject? Asset { get; }

    public abstract IReadOnlyList<EngineObject> AllAssets { get; }

    public T? GetAsset<T>() where T : EngineObject => (T?)Asset;

    public T[] GetAllAssets<T>() where T : EngineObject => [.. AllAssets.Cast<T>()];

    internal override void Update()
    {
        if (m_request == null)
        {
            if (m_loading is { IsDone: false })
                return;
            if (m_loading is { Error: not null })
            {
                End(m_loading.Error, m_loading.ErrorCode);
                return;
            }
            MemoryManager.Pause();
            m_request = Begin(Bundle!.AssetBundle!);
        }
        // However long that takes: each failure ends the request, and a slow computer is no failure.
        if (m_request.Done)
            End(m_request.Error, m_request.Error == null ? default : AssetBundleLoadErrorCode.ERR_LOAD);
    }

    private protected abstract Operation Begin(Archive archive);

    private protected override void WhenDone()
    {
        if (m_request != null)
            MemoryManager.Resume();
    }
}

internal sealed class AssetBundleLoadAssetOperation<T>(string name, AssetBundleInfo? bundle) : AssetBundleLoadAssetOperation(name, bundle) where T : EngineObject
{
    private Operation<T>? m_one;
    private Operation<T[]>? m_all;

    public override EngineObject? Asset => Error == null ? m_one?.Result : null;

    public override IReadOnlyList<EngineObject> AllAssets
    {
        get
        {
            if (Error != null)
                return [];
            return Asset == null ? m_all?.Result ?? [] : [Asset];
        }
    }

    private protected override Operation Begin(Archive archive) => Name.Length == 0 ? m_all = archive.LoadAllAsync<T>() : m_one = archive.LoadAsync<T>(Name);
}
