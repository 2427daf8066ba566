namespace com.corvane.zep.data;

/// <summary>A category of the shop in Zubels and its entries: a file in shopCategories/.</summary>
public partial class ShopCategory
{
    public ShopCategoryId Id { get; set; }
    public List<AbstractShopEntry> Entries { get; set; } = [];
}

/// <summary>An entry of a shop category; abstract.</summary>
public abstract partial class AbstractShopEntry
{
    public ShopEntryId Id { get; set; }
}

/// <summary>An entry sold in Zubels.</summary>
public partial class ShopEntry : AbstractShopEntry
{
    public int Quantity { get; set; } = 1;

    /// <summary>Price of one unit in Zubels; a purchase of n units costs n times the price.</summary>
    public int Price { get; set; }

    /// <summary>Greatest number of units a player may buy, counting earlier purchases; 0 means no limit.</summary>
    public int PurchaseLimit { get; set; }

    public List<ShopItem> Items { get; set; } = [];
}

/// <summary>An entry that shows an article of the web shop catalogue.</summary>
public partial class BackofficeShopEntry : AbstractShopEntry
{
    /// <summary>Key of the web catalogue article that the entry shows.</summary>
    public string? Key { get; set; }
}

/// <summary>A part of what a shop entry sells.</summary>
public abstract partial class ShopItem;

/// <summary>Boosters.</summary>
public partial class ShopBooster : ShopItem
{
    public int Quantity { get; set; }
    public BoosterId BoosterId { get; set; }
}

/// <summary>A customisation.</summary>
public partial class ShopCustomisation : ShopItem
{
    public CustomisationId CustomisationId { get; set; }
}

/// <summary>Unlocks a god.</summary>
public partial class ShopGod : ShopItem
{
    public God God { get; set; }
}

/// <summary>Tokens of the reward wheel.</summary>
public partial class ShopWheelToken : ShopItem
{
    public int Quantity { get; set; }
}

/// <summary>A booster kind: a file in boosters/ (the booster's contents are the server's).</summary>
public partial class BoosterData
{
    public BoosterId Id { get; set; }
}

/// <summary>An offering (an entry of the collectible album): a file in offerings/.</summary>
public partial class OfferingData
{
    public OfferingId Id { get; set; }
    public OfferingDetailsData Details { get; set; } = new BackgroundOfferingDetailsData();
}

/// <summary>The kind of an offering and what it gives.</summary>
public abstract partial class OfferingDetailsData;

/// <summary>A background.</summary>
public partial class BackgroundOfferingDetailsData : OfferingDetailsData;

/// <summary>A book.</summary>
public partial class BookOfferingDetailsData : OfferingDetailsData;

/// <summary>A card.</summary>
public partial class CardGainOfferingDetailsData : OfferingDetailsData
{
    public CardDataId CardId { get; set; }
}

/// <summary>A Quennel.</summary>
public partial class QuennelOfferingDetailsData : OfferingDetailsData;

/// <summary>A piece of a puzzle.</summary>
public partial class PuzzlePieceOfferingDetailsData : OfferingDetailsData;

/// <summary>A video.</summary>
public partial class VideoOfferingDetailsData : OfferingDetailsData
{
    public string Url { get; set; } = "http://";
}

/// <summary>An offering that gives a reward; abstract.</summary>
public abstract partial class AbstractRewardOfferingDetailsData : OfferingDetailsData
{
    public AbstractRewardItemData Reward { get; set; } = new ZubelRewardItemData(10, 10);
}

/// <summary>A reward, obtained through a quest.</summary>
public partial class QuestOfferingDetailsData : AbstractRewardOfferingDetailsData;

/// <summary>A reward (a treasure).</summary>
public partial class TreasureOfferingDetailsData : AbstractRewardOfferingDetailsData;

/// <summary>A sheet (page) of offerings: a file in offeringSheets/.</summary>
public partial class OfferingSheetData
{
    /// <summary>Identifier of the sheet (an album page).</summary>
    public OfferingSheetId Id { get; set; }

    public AbstractRewardItemData CompletionReward { get; set; } = new ZubelRewardItemData(10, 10);
    public List<OfferingId> Offerings { get; set; } = [];
}

/// <summary>The rewards of ranked seasons: a file in seasons/.</summary>
public partial class SeasonConfigData
{
    public SeasonId Id { get; set; }
    public SeasonId MinSeason { get; set; }
    public SeasonId MaxSeason { get; set; }
    public List<SeasonRankReward> RankRewards { get; set; } = [];
    public List<SeasonRankingReward> RankingRewards { get; set; } = [];
    public List<AbstractRewardItemData> CommonRewards { get; set; } = [];
}

/// <summary>The items for reaching a level in a season.</summary>
public partial class SeasonRankReward
{
    public int Level { get; set; }
    public List<AbstractRewardItemData> Items { get; set; } = [];
}

/// <summary>The items for finishing a season within a range of ranks.</summary>
public partial class SeasonRankingReward
{
    public int MinRank { get; set; }
    public int MaxRank { get; set; }
    public List<AbstractRewardItemData> Items { get; set; } = [];
}
