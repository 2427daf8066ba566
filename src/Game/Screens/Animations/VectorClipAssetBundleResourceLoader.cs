using System.Collections;
using Corvane.ZEP.Core.Archives;
using Engine;

namespace Corvane.ZEP.Screens.Animations;

/// <summary>Loads the animation of the clip beside it from an archive, which it holds as long as it lives.</summary>
public sealed partial class VectorClipAssetBundleResourceLoader : Component
{
    [Authored]
    public string assetBundleName { get; set; } = "";

    [Authored]
    public string assetName { get; set; } = "";

    /// <summary>The symbol that the clip begins with.</summary>
    [Authored]
    public string defaultTimelineName { get; set; } = "";

    /// <summary>Frames a second; 0 is the animation's own rate.</summary>
    [Authored]
    public int targetFrameRate { get; set; }

    private string? m_heldBundle;
    private bool m_started;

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
        if (clip == null || clip.Initialised || clip.Placeholder || assetName.Length == 0)
            yield break;
        if (m_heldBundle == null && AssetBundleManager.LoadAssetBundle(assetBundleName) is { } opening)
        {
            m_heldBundle = assetBundleName;
            yield return opening;
            if (opening.error != null)
                m_heldBundle = null; // a failure has given it back
        }
        VectorClipAsset? asset = null;
        if (m_heldBundle != null)
        {
            var loading = AssetBundleManager.LoadAsset<VectorClipAsset>(m_heldBundle, assetName);
            yield return loading;
            asset = loading.GetAsset<VectorClipAsset>();
        }
        if (asset == null)
        {
            EngineLog.Error($"The animation '{assetName}' of '{Name}' can't be loaded from '{assetBundleName}'.");
            clip.ShowPlaceholder();
            yield break;
        }
        int timeline = asset.Find(defaultTimelineName);
        if (timeline < 0)
            EngineLog.Warning($"The animation '{assetName}' has no timeline '{defaultTimelineName}'.");
        clip.FrameRate = targetFrameRate;
        clip.Initialise(asset, Math.Max(timeline, 0));
    }
}
