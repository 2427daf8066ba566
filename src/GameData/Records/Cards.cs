namespace com.corvane.zep.data;

/// <summary>A moment in UTC; all zeros means none.</summary>
public partial class Date
{
    public int Year { get; set; }
    public int Month { get; set; }
    public int Day { get; set; }
    public int Hour { get; set; }
    public int Minute { get; set; }
    public int Second { get; set; }
}

/// <summary>The rules of a card, a file in cards/. Its class says which type of card it is.</summary>
public abstract partial class CardData
{
    /// <summary>Told by the class: written with the record, ignored when it is read.</summary>
    public abstract CardType CardType { get; }

    public CardDataId Id { get; set; }

    /// <summary>0 for none; such a card is never shown in the collection.</summary>
    public ExtensionId ExtensionId { get; set; }

    /// <summary>How the card is got when not from boosters. Exclusive cards can't be crafted or recycled like others.</summary>
    public ExclusivityType Exclusivity { get; set; }

    public bool IsDebugCard { get; set; }

    /// <summary>Only made by other cards, so never shown in the collection.</summary>
    public bool IsToken { get; set; }

    /// <summary>The release. The collection shows the card 5 minutes later.</summary>
    public Date UniversalAvailableTime { get; set; } = new();

    /// <summary>Shown in the card's tooltip.</summary>
    public string? CreatorName { get; set; }

    /// <summary>The card can drop (be obtained by chance).</summary>
    public bool IsDropable { get; set; } = true;

    /// <summary>Decides how many copies a deck takes, and the prices.</summary>
    public CardRarity Rarity { get; set; }

    /// <summary>-1 for a token that stands for others: nobody knows.</summary>
    public int CostAP { get; set; }

    /// <summary>God whose decks may hold the card; None for neutral cards.</summary>
    public God GodType { get; set; }

    public CastTarget CastTarget { get; set; }

    /// <summary>The second target is optional.</summary>
    public bool CanCastWithNoSecondaryTarget { get; set; }

    public List<SecondaryCost> SecondaryCosts { get; set; } = [];

    /// <summary>For spells: what lights up while the card is dragged over a place. At most one.</summary>
    public List<CastTarget> TargetsToHighlightOnCast { get; set; } = [];

    /// <summary>What is chosen after the first target; none or one.</summary>
    public List<CastTarget> SecondaryTarget { get; set; } = [];

    public List<VersionModification> VersionModifications { get; set; } = [];
    public List<EffectData> Effects { get; set; } = [];
}

public partial class SummonCardData : CardData
{
    public override CardType CardType => CardType.Summon;

    public int Life { get; set; }
    public int Attack { get; set; }
    public int MovementPoint { get; set; }
    public List<SummonFamily> Families { get; set; } = [];
    public List<SummonProperty> Properties { get; set; } = [];
}

public partial class SpellCardData : CardData
{
    public override CardType CardType => CardType.Spell;

    public SpellType SpellType { get; set; }
}

/// <summary>An area-effect card placed on cells (trap, glyph, seed and others).</summary>
public partial class AoeCardData : CardData
{
    public override CardType CardType => CardType.Aoe;

    public AoeType AoeType { get; set; }

    /// <summary>Sub-kind; the three Prism_ values tell what a prism grants.</summary>
    public AoeSubType AoeSubType { get; set; }

    /// <summary>The area is destroyed once it has been triggered.</summary>
    public bool AutoRemoval { get; set; } = true;

    /// <summary>For a Trap area: the opponent sees a generic trap card in place of this one.</summary>
    public bool HiddenForOpponent { get; set; } = true;
}

/// <summary>The card of a relic object.</summary>
public partial class OvrinCardData : CardData
{
    public override CardType CardType => CardType.Ovrin;

    /// <summary>Which relic (the colours, or Fake).</summary>
    public OvrinType OvrinType { get; set; }
}

public partial class GameRulesCardData : CardData
{
    public override CardType CardType => CardType.GameRules;
}

public partial class EffectTemplateCardData : CardData
{
    public override CardType CardType => CardType.EffectTemplate;
}

/// <summary>A card that can be owned: a normal or foil printing of a card's rules, a file in tradingCards/.</summary>
public partial class TradingCard
{
    public TradingCardId Id { get; set; }
    public CardDataId DataId { get; set; }
    public bool IsMain { get; set; }
    public bool IsFoil { get; set; }
}

/// <summary>A group of card datas that count as variants of one card.</summary>
public partial class CardVariantData
{
    public CardVariantId Id { get; set; }
    public List<CardDataId> CardIds { get; set; } = [];
}

/// <summary>An expansion of the card set: a file in extension/.</summary>
public partial class Extension
{
    public ExtensionId Id { get; set; }

    /// <summary>Shop category whose entries the booster screen shows for this expansion.</summary>
    public ShopCategoryId ShopCategory { get; set; }

    /// <summary>Listed among the expansions of the collection, in Order.</summary>
    public bool VisibleInCollection { get; set; }

    /// <summary>Listed among the expansions of the booster shop, in Order.</summary>
    public bool VisibleInShop { get; set; }

    public int Order { get; set; }
}

/// <summary>A game version (balance update): a file in version/.</summary>
public partial class VersionData
{
    public VersionId Id { get; set; }

    /// <summary>Until then the cards that it changed are recycled at their full price; the client asks the server for it.</summary>
    public Date? RecyclingEndDate { get; set; }
}

/// <summary>How a version of the game changed a card.</summary>
public partial class VersionModification
{
    public VersionId VersionId { get; set; }
    public bool Cost { get; set; }
    public bool Life { get; set; }
    public bool Attack { get; set; }
    public bool Movement { get; set; }

    /// <summary>The text (effects) changed.</summary>
    public bool Description { get; set; }

    /// <summary>Owned copies may be recycled for compensation during the version's recycling period.</summary>
    public bool Recyclable { get; set; } = true;

    /// <summary>The card is listed among the version's changed cards.</summary>
    public bool Visible { get; set; } = true;
}

public partial class CardConfigData;
