namespace com.corvane.zep.data;

/// <summary>Tells whether a card in a hand, a pile or a graveyard qualifies.</summary>
public abstract partial class CardsFilter;

/// <summary>Accepts one card instance of the fight.</summary>
public partial class CardInstanceFilter : CardsFilter
{
    public int InstanceId { get; set; }
}

/// <summary>Accepts the card instances listed.</summary>
public partial class MultipleCardInstanceFilter : CardsFilter
{
    public List<int> InstanceId { get; set; } = [];
}

/// <summary>Accepts what its inner filter refuses.</summary>
public partial class NegateCardsFilter : CardsFilter
{
    /// <summary>The filter inverted; accepts what it refuses.</summary>
    public CardsFilter? Filter { get; set; } = new SummonCardsFilter();
}

/// <summary>Looks at the definition of a card, not at its instance in the fight.</summary>
public abstract partial class TradingCardsFilter : CardsFilter;

/// <summary>Accepts every card.</summary>
public partial class AllCardsFilter : TradingCardsFilter;

/// <summary>Accepts area cards, of one kind when AoeType is set.</summary>
public partial class AoeCardsFilter : TradingCardsFilter
{
    /// <summary>Kind of area accepted; null accepts any area card.</summary>
    public AoeType? AoeType { get; set; }
}

/// <summary>Accepts the cards of the gods listed.</summary>
public partial class CardGodFilter : TradingCardsFilter
{
    public List<God> GodTypes { get; set; } = [];
}

/// <summary>Accepts the cards whose rarity is listed.</summary>
public partial class CardRarityFilter : TradingCardsFilter
{
    public List<CardRarity> Rarity { get; set; } = [];
}

/// <summary>Accepts the cards whose cost lies from MinCost to MaxCost.</summary>
public partial class CardsCostFilter : TradingCardsFilter
{
    public int MinCost { get; set; }
    public int MaxCost { get; set; } = 99;
}

/// <summary>Accepts the cards of one expansion.</summary>
public partial class ExtensionCardsFilter : TradingCardsFilter
{
    public ExtensionId Extension { get; set; }
}

/// <summary>Accepts foil or normal printings.</summary>
public partial class FoilCardFilter : TradingCardsFilter
{
    /// <summary>Accept foil (true) or normal (false) cards.</summary>
    public bool IsFoil { get; set; }
}

/// <summary>Accepts the cards whose card data is listed.</summary>
public partial class MultipleSpecificCardsFilter : TradingCardsFilter
{
    public List<CardDataId> CardDataId { get; set; } = [];
}

/// <summary>Accepts the cards of one card data.</summary>
public partial class SpecificCardsFilter : TradingCardsFilter
{
    public CardDataId CardDataId { get; set; }
}

/// <summary>Accepts spell cards, of one spell type when SpellType is set.</summary>
public partial class SpellCardsFilter : TradingCardsFilter
{
    /// <summary>Spell type accepted; null accepts any spell.</summary>
    public SpellType? SpellType { get; set; }

    /// <summary>Rarity criterion; null for none.</summary>
    public CardRarity? Rarity { get; set; }
}

/// <summary>Accepts summon cards, of one family when SummonFamily is set.</summary>
public partial class SummonCardsFilter : TradingCardsFilter
{
    /// <summary>Family required; null accepts any summon.</summary>
    public SummonFamily? SummonFamily { get; set; }
}

/// <summary>Chooses the card of a summon that an effect creates.</summary>
public abstract partial class SummonCardFilter;

/// <summary>A random summon card of a given cost.</summary>
public partial class RandomSummonCardFromCostFilter : SummonCardFilter
{
    public DynamicValue ApCost { get; set; } = new ConstIntegerValue(1);

    /// <summary>The caster's own card is excluded.</summary>
    public bool ExcludeCaster { get; set; } = true;
}

/// <summary>A random summon card of a given family.</summary>
public partial class RandomSummonCardFromFamilyFilter : SummonCardFilter
{
    public SummonFamily Family { get; set; }

    /// <summary>The caster's own card is excluded.</summary>
    public bool ExcludeCaster { get; set; } = true;
}

/// <summary>One given summon card.</summary>
public partial class SpecificSummonCardFilter : SummonCardFilter
{
    public CardDataId CardDataId { get; set; }
}

/// <summary>The card pools, root record of config/CardPoolConfiguration.json.</summary>
public partial class CardPoolConfigData
{
    public List<CardPool> CardPools { get; set; } = [];
}

/// <summary>A pool of cards from which cards are drawn.</summary>
public partial class CardPool
{
    public int Quantity { get; set; }
    public List<CardPoolCriteria> Criteria { get; set; } = [];
}

/// <summary>A criterion of membership of a pool; abstract.</summary>
public abstract partial class CardPoolCriteria;

/// <summary>Accepts cards with one of the tags.</summary>
public partial class CardTagCardPoolCriteria : CardPoolCriteria
{
    public List<CardTag> CardTags { get; set; } = [];
}

/// <summary>Accepts cards of one of the types.</summary>
public partial class CardTypeCardPoolCriteria : CardPoolCriteria
{
    public List<CardType> CardTypes { get; set; } = [];
}

/// <summary>Accepts cards of one of the rarities.</summary>
public partial class RarityCardPoolCriteria : CardPoolCriteria
{
    public List<CardRarity> Rarities { get; set; } = [];
}
