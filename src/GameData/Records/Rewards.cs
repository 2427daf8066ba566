namespace com.corvane.zep.data;

/// <summary>One item of a reward.</summary>
public abstract partial class AbstractRewardItemData;

/// <summary>A reward of cards.</summary>
public abstract partial class AbstractCardRewardItemData : AbstractRewardItemData;

/// <summary>The listed collectible cards.</summary>
public partial class CardListRewardItemData : AbstractCardRewardItemData
{
    /// <summary>Collectible cards given, each once.</summary>
    public List<TradingCardId> TradingCardIds { get; set; } = [];
}

/// <summary>Cards drawn at random from a list.</summary>
public partial class CardsRandomInListRewardItemData : AbstractCardRewardItemData
{
    public int Quantity { get; set; } = 1;
    public List<TradingCardId> TradingCardIds { get; set; } = [];
}

/// <summary>Random cards of a rarity.</summary>
public partial class CardsRandomWithRarityRewardItemData : AbstractCardRewardItemData
{
    public CardRarity Rarity { get; set; }
    public bool IsFoil { get; set; }
    public int Quantity { get; set; } = 1;
}

/// <summary>Boosters.</summary>
public partial class BoosterRewardItemData : AbstractRewardItemData
{
    public BoosterId BoosterId { get; set; }
    public int Quantity { get; set; } = 1;
}

/// <summary>A card back.</summary>
public partial class CardBacksRewardItemData : AbstractRewardItemData
{
    public CardBackId BackUID { get; set; }
}

/// <summary>A customisation.</summary>
public partial class CustomisationRewardItemData : AbstractRewardItemData
{
    public CustomisationId Custom { get; set; }
}

/// <summary>A bonus to the experience of evolutive cards.</summary>
public partial class EvolutiveCardXpBonusRewardItemData : AbstractRewardItemData
{
    /// <summary>Percentage added to all experience gains of evolutive cards.</summary>
    public int OverallBonusPercent { get; set; }

    /// <summary>Experience added each time an evolutive card is played.</summary>
    public int CardPlayedFixedBonus { get; set; }

    public int OvrinDestroyedFixedBonus { get; set; }
}

/// <summary>Fragments (the crafting currency), an amount between the bounds.</summary>
public partial class FragmentRewardItemData : AbstractRewardItemData
{
    /// <summary>Smallest number of fragments.</summary>
    public int MinQuantity { get; set; } = 1;

    public int MaxQuantity { get; set; } = 1;
}

/// <summary>Unlocks a god.</summary>
public partial class GodUnlockedRewardItemData : AbstractRewardItemData
{
    public God God { get; set; }
}

/// <summary>Zubels, an amount between the bounds.</summary>
public partial class ZubelRewardItemData : AbstractRewardItemData
{
    public int MinQuantity { get; set; } = 1;
    public int MaxQuantity { get; set; } = 1;
}

/// <summary>Nothing.</summary>
public partial class NullRewardItemData : AbstractRewardItemData;

/// <summary>An offering.</summary>
public partial class OfferingRewardItemData : AbstractRewardItemData
{
    public OfferingId OfferingId { get; set; }
}

/// <summary>Items drawn at random from a list of reward items.</summary>
public partial class RandomRewardItemData : AbstractRewardItemData
{
    public int Quantity { get; set; } = 1;
    public List<AbstractRewardItemData> AvailableItems { get; set; } = [];
}

/// <summary>Replaces the player's current quests.</summary>
public partial class ReplaceCurrentQuestsRewardItemData : AbstractRewardItemData
{
    public List<QuestId> NewQuestIds { get; set; } = [];
}

/// <summary>Unlocks a feature of the tutorial progression.</summary>
public partial class TutorialBlockRewardItemData : AbstractRewardItemData
{
    public TutorialBlock Block { get; set; }
}

/// <summary>Moves the tutorial to a step.</summary>
public partial class TutorialStepRewardItemData : AbstractRewardItemData
{
    public TutorialStep Step { get; set; }
}

/// <summary>Tokens of the reward wheel, a number between the bounds.</summary>
public partial class WheelTokenRewardItemData : AbstractRewardItemData
{
    public int MinQuantity { get; set; } = 1;
    public int MaxQuantity { get; set; } = 1;
}
