using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// What the cards of a god, or the neutral ones, have in common. Fronts are only loaded while cards show them: those of all gods would
/// fill the memory.
/// </summary>
public abstract partial class CardFronts : DataAsset
{
    [Authored] private Sprite? m_silverRarityGemSprite;
    [Authored] private Sprite? m_goldRarityGemSprite;
    [Authored] private Sprite? m_ellundicRarityGemSprite;
    [Authored] private SpritePath m_summonCardFrontSprite = new();
    [Authored] private SpritePath m_spellCardFrontSprite = new();
    [Authored] private SpritePath m_aoeCardFrontSprite = new();
    [Authored] private SpritePath m_ovrinCardFrontSprite = new();

    public SpritePath GetSpellFrontCardSprite() => m_spellCardFrontSprite;

    /// <summary>Areas and relics look like spells where they have no front of their own.</summary>
    public SpritePath GetAoeFrontCardSprite() => m_aoeCardFrontSprite.Asset.Length == 0 ? m_spellCardFrontSprite : m_aoeCardFrontSprite;

    /// <inheritdoc cref="GetAoeFrontCardSprite"/>
    public SpritePath GetOvrinFrontCardSprite() => m_ovrinCardFrontSprite.Asset.Length == 0 ? m_spellCardFrontSprite : m_ovrinCardFrontSprite;

    /// <summary>Common and evolutive cards have no gem.</summary>
    public Sprite? GetRarityGemSprite(CardRarity rarity) => rarity switch
    {
        CardRarity.Silver => m_silverRarityGemSprite,
        CardRarity.Gold => m_goldRarityGemSprite,
        CardRarity.Ellundic => m_ellundicRarityGemSprite,
        CardRarity.Common or CardRarity.Infinite => null,
        _ => throw new ArgumentOutOfRangeException(nameof(rarity), rarity, null),
    };

    /// <param name="variant">The cards of the evolutive card that the card belongs to; null for others.</param>
    public virtual SpritePath GetSummonFrontCardSprite(CardRarity rarity, CardDataId card, CardVariantData? variant) => m_summonCardFrontSprite;
}

public partial class GodCardAssetsDefinition : CardFronts;

public partial class NeutralCardAssetsDefinition : CardFronts
{
    [Authored] private SpritePath m_infinite1SummonCardFrontSprite = new();
    [Authored] private SpritePath m_infinite2SummonCardFrontSprite = new();
    [Authored] private SpritePath m_infinite3SummonCardFrontSprite = new();
    [Authored] private SpritePath m_activeTrapCardFrontSprite = new();

    public SpritePath GetActiveTrapFrontCardSprite() => m_activeTrapCardFrontSprite;

    /// <summary>Evolutive cards look richer with each card of their levels.</summary>
    public override SpritePath GetSummonFrontCardSprite(CardRarity rarity, CardDataId card, CardVariantData? variant)
    {
        if (!Enum.IsDefined(rarity))
            throw new ArgumentOutOfRangeException(nameof(rarity), rarity, null);
        if (rarity != CardRarity.Infinite)
            return base.GetSummonFrontCardSprite(rarity, card, variant);
        return variant?.CardIds.IndexOf(card) switch
        {
            1 => m_infinite2SummonCardFrontSprite,
            2 => m_infinite3SummonCardFrontSprite,
            _ => m_infinite1SummonCardFrontSprite,
        };
    }
}

public partial class RarityGemData : DataAsset
{
    [Authored] public Sprite? Sprite { get; private set; }
    [Authored] public Colour32 Color { get; private set; }
}

/// <summary>How the card of the action-point reserve looks at one of its levels.</summary>
public partial class CardBonusPaData : DataAsset
{
    /// <summary>On the front of the player's own card, on the back of the opponent's.</summary>
    [Authored] public Sprite? Star { get; private set; }

    /// <summary>The shape of the card's light and shadow.</summary>
    [Authored] public Sprite? Mask { get; private set; }

    [Authored] public Particles? FxSet { get; private set; }
    [Authored] public Particles? FxUse { get; private set; }
}

public partial class CachedCardFrontsPath : CachedAssetPath<CardFronts>
{
    [Authored] public override string Asset { get; set; } = "";
}

public partial class CachedRarityGemPath : CachedAssetPath<RarityGemData>
{
    [Authored] public override string Asset { get; set; } = "";
}

public partial class CachedBonusPaPath : CachedAssetPath<CardBonusPaData>
{
    [Authored] public override string Asset { get; set; } = "";
}
