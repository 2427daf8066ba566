namespace com.corvane.zep.data;

/// <summary>The deck rules and card prices: config/DeckConfiguration.json.</summary>
public partial class DeckConfigData
{
    public int MaxDeck { get; set; }
    public int MaxCardPerDeck { get; set; }

    /// <summary>Greatest number of copies of one card per deck, by rarity.</summary>
    public CardOccurencesData? MaxCardOccurences { get; set; }

    /// <summary>Greatest number of Ellundic cards per deck, all cards together.</summary>
    public int MaxEllundicCards { get; set; }

    public int MaxInfiniteCards { get; set; }

    /// <summary>Greatest number of cards per deck among the levels of one evolutive card, taken together.</summary>
    public int MaxInfiniteCardVersions { get; set; }

    public List<CardPriceData> CardPrices { get; set; } = [];
}

/// <summary>Craft and recycle prices of one rarity, in fragments.</summary>
public partial class CardPriceData
{
    public CardRarity Rarity { get; set; }

    /// <summary>Fragments received for recycling a normal copy.</summary>
    public int NormalSellingPrice { get; set; }

    /// <summary>Fragments paid for crafting a normal copy.</summary>
    public int NormalBuyingPrice { get; set; }

    /// <summary>Fragments received for recycling a foil copy.</summary>
    public int FoilSellingPrice { get; set; }

    /// <summary>Fragments paid for crafting a foil copy.</summary>
    public int FoilBuyingPrice { get; set; }
}

/// <summary>One number per card rarity.</summary>
public partial class CardOccurencesData
{
    public int Common { get; set; }
    public int Silver { get; set; }
    public int Gold { get; set; }
    public int Ellundic { get; set; }
    public int Infinite { get; set; }
}

/// <summary>A total with numbers per rarity; no client file holds it.</summary>
public partial class CardOccurencesWithCountData
{
    public int Count { get; set; }
    public CardOccurencesData Occurences { get; set; } = new();
}

/// <summary>A preset deck: a file in deckPresets/ named by its GUID.</summary>
public partial class DeckPresetData
{
    public DeckPresetId Id { get; set; }
    public string? Name { get; set; }
    public God God { get; set; }
    public bool Selectable { get; set; }
    public bool UnlockedDeck { get; set; }

    /// <summary>Collectible cards of the deck in order, one entry per copy.</summary>
    public List<TradingCardId> TradingCardIds { get; set; } = [];
}

/// <summary>The configuration of one god: a file in gods/ named by the God value's name.</summary>
public partial class GodConfigData
{
    public GodAvailability Availability { get; set; } = GodAvailability.AllUsers;

    /// <summary>Names of the environments listed as unpleasant for the god.</summary>
    public List<string> UnpleasantEnvironments { get; set; } = [];
}

/// <summary>A card back: a file in cardBacks/.</summary>
public partial class CardBackData
{
    public CardBackId Id { get; set; }

    /// <summary>Marks a default card back.</summary>
    public bool IsDefault { get; set; }

    /// <summary>God the back belongs to; the back of a god is the first whose ForGod is that god.</summary>
    public God ForGod { get; set; }
}

/// <summary>A dungeon: a file in dungeons/.</summary>
public partial class DungeonConfigData
{
    public DungeonId Id { get; set; }
    public List<DungeonRoomData> Rooms { get; set; } = [];
}

/// <summary>A room of a dungeon.</summary>
public partial class DungeonRoomData
{
    public DungeonRoomId RoomId { get; set; }

    /// <summary>Price in Zubels to enter the room.</summary>
    public int EntryZubelCost { get; set; }

    /// <summary>Price in Zubels to buy the room's cards.</summary>
    public int CardsZubelCost { get; set; }

    public List<TradingCardId> TradingCards { get; set; } = [];
}

/// <summary>A customisation (pedestal, trophy, quick-chat text or emote): a file in customisation/.</summary>
public partial class CustomisationData
{
    public CustomisationId Id { get; set; }
    public CustomisationType Type { get; set; }

    /// <summary>God it belongs to; None for all gods.</summary>
    public God God { get; set; }

    public AbstractUnlockData? Unlock { get; set; }
}

/// <summary>How a customisation is unlocked.</summary>
public abstract partial class AbstractUnlockData;

/// <summary>Unlocked by a quest.</summary>
public partial class UnlockWithQuestData : AbstractUnlockData;

/// <summary>Owned from the start.</summary>
public abstract partial class AbstractUnlockedByDefault : AbstractUnlockData;

/// <summary>Owned from the start, in the slot of its kind.</summary>
public partial class UnlockedByDefault : AbstractUnlockedByDefault;

/// <summary>A quick-chat customisation owned from the start, in a given quick-chat slot.</summary>
public partial class ChatUnlockedByDefault : AbstractUnlockedByDefault
{
    /// <summary>Quick-chat slot it takes by default.</summary>
    public FastChatEntry DefaultPosition { get; set; }
}

/// <summary>An evolutive card: one card data per level: a file in evolutiveCards/.</summary>
public partial class EvolutiveCardData
{
    public EvolutiveCardId Id { get; set; }
    public List<EvolutiveCardLevelData> Levels { get; set; } = [];
}

/// <summary>One level of an evolutive card.</summary>
public partial class EvolutiveCardLevelData
{
    public int Level { get; set; }
    public CardDataId RelatedCardId { get; set; }
    public List<OfferingId> Offerings { get; set; } = [];
}

/// <summary>The quick-chat configuration: config/FastChatConfiguration.json.</summary>
public partial class FastChatConfigData
{
    public QuantityPerDuration MessagesLimit { get; set; } = new();
}

/// <summary>A rate limit: at most Treshold events in DurationInSec seconds.</summary>
public partial class QuantityPerDuration
{
    public int Treshold { get; set; } = 1;
    public int DurationInSec { get; set; } = 1;
}
