using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews.TalkingGods;

/// <summary>Moods that are shown over a god for a moment.</summary>
public enum OverlayAnim
{
    Awkward = 0,
    Taunt = 1,
    Angry = 2,
    Cry = 3,
}

/// <summary>Where gods talk.</summary>
public enum GodDialogType
{
    DEFAULT = 0,
    TUTORIAL = 1,
}

/// <summary>How a god looks while he talks. Any template may be missing.</summary>
public sealed partial class GodDialogAsset : DataAsset
{
    [Authored] private PrefabPath m_godSpritePrefab = new();
    [Authored] private PrefabPath m_awkwardOverlay = new();
    [Authored] private PrefabPath m_tauntOverlay = new();
    [Authored] private PrefabPath m_angryOverlay = new();
    [Authored] private PrefabPath m_cryOverlay = new();
    [Authored] private PrefabPath m_godDialogIllustration = new();
    [Authored] private PrefabPath m_godDialogContainer = new();

    [Authored] public God God { get; private set; }

    /// <summary>Takes the place of the usual states of his figure and his bubble.</summary>
    [Authored] public Controller? AnimationOverride { get; private set; }

    [Authored] public Colour TextColor { get; private set; }
    [Authored] public Colour OutlineColor { get; private set; }

    /// <summary>Of his name above the words.</summary>
    [Authored] public Colour NameColor { get; private set; }

    public IEnumerator LoadSpritePrefab(Action<SceneObject?>? onComplete) => Load(m_godSpritePrefab, onComplete);
    public IEnumerator LoadGodDialogIllustration(Action<SceneObject?>? onComplete) => Load(m_godDialogIllustration, onComplete);
    public IEnumerator LoadGodDialogContainer(Action<SceneObject?>? onComplete) => Load(m_godDialogContainer, onComplete);

    public IEnumerator LoadOverlay(OverlayAnim anim, Action<SceneObject?>? onComplete) => Load(anim switch
    {
        OverlayAnim.Awkward => m_awkwardOverlay,
        OverlayAnim.Taunt => m_tauntOverlay,
        OverlayAnim.Angry => m_angryOverlay,
        _ => m_cryOverlay,
    }, onComplete);

    internal static IEnumerator Load(PrefabPath path, Action<SceneObject?>? onComplete)
    {
        var operation = path.Load(AssetBundleUtility.GodsUiBundleName);
        if (operation != null)
            yield return operation;
        onComplete?.Invoke(operation?.GetAsset<SceneObject>());
    }
}

/// <summary>How a place for talking gods looks.</summary>
public sealed partial class GodDialogUIAsset : DataAsset
{
    [Authored] private PrefabPath m_background = new();

    [Authored] public GodDialogType GodDialogType { get; private set; }

    [Authored] public Controller? AnimatorOverride { get; private set; }

    public IEnumerator LoadBackground(Action<SceneObject?>? onComplete) => GodDialogAsset.Load(m_background, onComplete);
}

/// <summary>The looks of all gods who talk, and of the places where they do.</summary>
public sealed partial class GodDialogsDictionary : DataAsset
{
    [Authored] private Dictionary<GodDialogType, GodDialogUIAsset> m_godDialogUisDictionary = [];
    [Authored] private Dictionary<God, GodDialogAsset> m_godDictionary = [];

    public GodDialogAsset? GetAssets(God god) => m_godDictionary.GetValueOrDefault(god);

    public GodDialogUIAsset? GetAssets(GodDialogType type) => m_godDialogUisDictionary.GetValueOrDefault(type);
}
