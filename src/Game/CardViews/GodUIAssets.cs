using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>A picture that each god has.</summary>
public enum GodCommonUIAssetType
{
    GodSelection = 0,
    GodSelectionBlurred = 1,
    DeckSelection = 2,
}

/// <summary>The pictures of all gods that many screens share; they lie in the gods' archive, which must be held while they are loaded.</summary>
public sealed partial class GodUICommonAssets : DataAsset
{
    [Authored] private Dictionary<God, SpritePath> m_godSelectionDictionnary = [];
    [Authored] private Dictionary<God, SpritePath> m_godSelectionBlurredDictionnary = [];
    [Authored] private Dictionary<God, SpritePath> m_deckSelectionDictionnary = [];

    /// <summary>Null for a god without such a picture.</summary>
    public SpritePath? GetPath(God god, GodCommonUIAssetType type) => (type switch
    {
        GodCommonUIAssetType.GodSelection => m_godSelectionDictionnary,
        GodCommonUIAssetType.GodSelectionBlurred => m_godSelectionBlurredDictionnary,
        GodCommonUIAssetType.DeckSelection => m_deckSelectionDictionnary,
        _ => throw new ArgumentOutOfRangeException(nameof(type), $"unknown GodCommonUIAssetType : {type}"),
    }).GetValueOrDefault(god);

    public AssetBundleLoadAssetOperation? Load(God god, GodCommonUIAssetType type) => GetPath(god, type)?.Load(AssetBundleUtility.GodsUiBundleName);

    public Sprite? Get(God god, GodCommonUIAssetType type) => GetPath(god, type)?.LoadImmediate(AssetBundleUtility.GodsUiBundleName);
}

/// <summary>How the screens show the gods; filled while the game data is loaded.</summary>
public sealed class GodUIAssetDictionnary
{
    private readonly Dictionary<God, GodDataUI> m_godDataUIs = [];
    private GodUICommonAssets? m_godUICommonAssets;

    /// <summary>One whom this version doesn't know looks like another.</summary>
    public GodDataUI this[God god] => m_godDataUIs.TryGetValue(god, out var found) ? found : m_godDataUIs.Values.First();

    /// <summary>Null for a god whom this version doesn't know.</summary>
    public GodDataUI? Find(God god) => m_godDataUIs.GetValueOrDefault(god);

    public void Add(God god, GodDataUI godDataUI) => m_godDataUIs.Add(god, godDataUI);

    public void AddGodAssets(GodDataUI godDataUI) => Add(godDataUI.God, godDataUI);

    public void SetCommonAssets(GodUICommonAssets godUICommonAssets) => m_godUICommonAssets = godUICommonAssets;

    /// <summary>Null when there is nothing to load.</summary>
    public AssetBundleLoadAssetOperation? LoadCommonAsset(God god, GodCommonUIAssetType type)
        => m_godUICommonAssets == null ? null : m_godUICommonAssets.Load(god, type);

    public Sprite? GetCommonAsset(God god, GodCommonUIAssetType type) => m_godUICommonAssets == null ? null : m_godUICommonAssets.Get(god, type);

    /// <summary>Hands over the picture once it is there, or null.</summary>
    public IEnumerator Load(God god, GodCommonUIAssetType type, Action<Sprite?> closure)
    {
        var operation = LoadCommonAsset(god, type);
        if (operation != null)
            yield return operation;
        closure(operation?.GetAsset<Sprite>());
    }
}
