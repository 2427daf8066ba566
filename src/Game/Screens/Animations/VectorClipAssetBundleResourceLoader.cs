using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Screens.Animations;

/// <summary>Loads the animation of the clip beside it from an archive, which it holds as long as it lives.</summary>
public sealed partial class VectorClipAssetBundleResourceLoader : Component
{
    [Authored]
    public string AssetBundleName { get; set; } = "";

    [Authored]
    public string AssetName { get; set; } = "";

    /// <summary>The symbol that the clip begins with.</summary>
    [Authored]
    public string DefaultTimelineName { get; set; } = "";

    /// <summary>Frames a second; 0 is the animation's own rate.</summary>
    [Authored]
    public int TargetFrameRate { get; set; }

    private string? m_heldBundle;
    private bool m_started;

    /// <summary>Another animation takes the place of the one that is there.</summary>
    public void LoadAnew()
    {
        Get<VectorClip>()!.Clear();
        Run(Load());
    }

    // Who makes the object says what to load right after it.
    protected override void WhenStarted()
    {
        m_started = true;
        Run(Load());
    }

    protected override void WhenEnabled()
    {
        if (m_started)
            Run(Load());
    }

    protected override void WhenDestroyed()
    {
        if (m_heldBundle != null)
            AssetBundleManager.UnloadAssetBundle(m_heldBundle, unloadAllLoadedObjects: true);
    }

    private IEnumerator Load()
    {
        var clip = Get<VectorClip>();
        if (clip == null || clip.Initialised || clip.Placeholder || AssetName.Length == 0)
            yield break;
        if (m_heldBundle == null && AssetBundleManager.LoadAssetBundle(AssetBundleName) is { } opening)
        {
            m_heldBundle = AssetBundleName;
            yield return opening;
            if (opening.Error != null)
                m_heldBundle = null; // a failure has given it back
        }
        VectorClipAsset? asset = null;
        if (m_heldBundle != null)
        {
            var loading = AssetBundleManager.LoadAsset<VectorClipAsset>(m_heldBundle, AssetName);
            yield return loading;
            asset = loading.GetAsset<VectorClipAsset>();
        }
        if (asset == null)
        {
            EngineLog.Error($"The animation '{AssetName}' of '{Name}' can't be loaded from '{AssetBundleName}'.");
            clip.ShowPlaceholder();
            yield break;
        }
        int timeline = asset.Find(DefaultTimelineName);
        if (timeline < 0)
            EngineLog.Warning($"The animation '{AssetName}' has no timeline '{DefaultTimelineName}'.");
        clip.FrameRate = TargetFrameRate;
        clip.Initialise(asset, Math.Max(timeline, 0));
    }
}
