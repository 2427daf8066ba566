/*
 * Describes what a player can own or see of cards as authored assets: printings, the variants of
 * evolutive cards, and card backs. Each asset carries its number, which also names its JSON file,
 * and paths to pictures that are loaded only on request. A printing takes its type, rules and
 * model from the CardDataAsset it points to.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>A card that can be owned: a printing of a card's rules, with its picture.</summary>
public partial class TradingCardAsset : SerializableData<TradingCard>
{
    [Authored] private uint m_uuid;
    [Authored] private MaterialPath m_infiniteMaterial = new();
    [Authored] private MaterialPath m_foilMaterial = new();
    [Authored] private SpritePath m_illustration = new();
    [Authored] private CardDataAsset m_cardDataAsset;

    public TradingCardId Id => m_uuid;
    public CardDataAsset CardDataAsset => m_cardDataAsset;
    public CardType CardType => m_cardDataAsset.Type;
    public CardData? CardData => m_cardDataAsset.Data;
    /// <summary>
    /// Counts as false while the rules have no data.
    /// </summary>
    public bool IsDebugCard => CardData?.IsDebugCard == true;
    public CardModelDefinition? ModelDefinition => m_cardDataAsset.ModelDefinition;
    public SpritePath IllustrationPath => m_illustration;
    public MaterialPath FoilMaterialPath => m_foilMaterial;
    public MaterialPath InfiniteMaterialPath => m_infiniteMaterial;
    /// <summary>
    /// Compared with the present time at each call, so the answer may change during a run; false
    /// without data.
    /// </summary>
    public bool IsVisibleInCollection => CardData?.IsVisibleInCollection(Clock.UtcNow) == true;

    /// <summary>
    /// Derived from the asset's name, not its number: renaming the asset changes the archive in
    /// which its illustration and materials are looked for.
    /// </summary>
    private string PictureArchive => AssetBundleUtility.GetTradingCardAssetsBundleName(Name);

    /// <summary>
    /// Number 1024, for example, gives tradingCards/1024.json.
    /// </summary>
    public override string GetFileName() => $"tradingCards/{m_uuid}.json";

    /// <summary>
    /// Loads the rules along with the printing, and before it, since CardData reads them from the
    /// other asset.
    /// </summary>
    public override void LoadData()
    {
        m_cardDataAsset.LoadData();
        base.LoadData();
    }

    /// <summary>The same while the frames go on; null when there is nothing to load.</summary>
    public AssetBundleLoadAssetOperation? LoadIllustration() => m_illustration.Load(PictureArchive);

    public Sprite? LoadIllustrationImmediate() => m_illustration.LoadImmediate(PictureArchive);
    public Material? LoadFoilMaterialImmediate() => m_foilMaterial.LoadImmediate(PictureArchive);
    public Material? LoadInfiniteMaterialImmediate() => m_infiniteMaterial.LoadImmediate(PictureArchive);
}

/// <summary>The cards of the levels of one evolutive card.</summary>
public partial class CardVariantAsset : SerializableData<CardVariantData>
{
    [Authored] private uint m_uuid;

    public CardVariantId Id => m_uuid;

    public override string GetFileName() => $"cardVariants/{m_uuid}.json";
}

public partial class CardBackAsset : SerializableData<CardBackData>
{
    [Authored] private uint m_uuid;
    [Authored] private SpritePath m_backSprite = new();
    [Authored] private TexturePath m_deckTexture = new();

    public CardBackId Id => m_uuid;
    public SpritePath BackSpritePath => m_backSprite;
    public TexturePath DeckTexturePath => m_deckTexture;
    /// <summary>
    /// Goes through LoadImmediate at each read, so a caller that needs the sprite often should keep
    /// it. Unlike the pictures of cards, it comes from the shared PrefabFactories archive.
    /// </summary>
    public Sprite? BackSprite => m_backSprite.LoadImmediate(AssetBundleUtility.PrefabFactories);
    public Texture? DeckTexture => m_deckTexture.LoadImmediate(AssetBundleUtility.PrefabFactories);

    public override string GetFileName() => $"cardBacks/{m_uuid}.json";
}
