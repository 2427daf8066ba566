namespace com.corvane.zep.data;

// Numbers of a kind of their own, so that a card is never looked up by the number of a quest. 0 stands for none.

/// <summary>An A/B test.</summary>
public readonly partial record struct ABTestId(uint Value);

/// <summary>A variant of an A/B test.</summary>
public readonly partial record struct ABTestVariantId(uint Value);

/// <summary>A target-selection rule of the computer player.</summary>
public readonly partial record struct AICastTargetSelectorId(uint Value);

/// <summary>A booster kind.</summary>
public readonly partial record struct BoosterId(uint Value);

/// <summary>A card back.</summary>
public readonly partial record struct CardBackId(uint Value);

/// <summary>The rules of a card.</summary>
public readonly partial record struct CardDataId(uint Value);

/// <summary>A group of card variants.</summary>
public readonly partial record struct CardVariantId(uint Value);

/// <summary>A customisation.</summary>
public readonly partial record struct CustomisationId(uint Value);

/// <summary>A preset deck.</summary>
public readonly partial record struct DeckPresetId(Guid Value);

/// <summary>A dungeon.</summary>
public readonly partial record struct DungeonId(uint Value);

/// <summary>A room of a dungeon.</summary>
public readonly partial record struct DungeonRoomId(uint Value);

/// <summary>An evolutive card.</summary>
public readonly partial record struct EvolutiveCardId(uint Value);

/// <summary>An expansion.</summary>
public readonly partial record struct ExtensionId(uint Value);

/// <summary>An offering.</summary>
public readonly partial record struct OfferingId(uint Value);

/// <summary>A sheet of offerings.</summary>
public readonly partial record struct OfferingSheetId(uint Value);

/// <summary>A quest.</summary>
public readonly partial record struct QuestId(uint Value);

/// <summary>A ranked season.</summary>
public readonly partial record struct SeasonId(uint Value);

/// <summary>A shop category.</summary>
public readonly partial record struct ShopCategoryId(uint Value);

/// <summary>An entry of the shop (ShopEntry, BackofficeShopEntry).</summary>
public readonly partial record struct ShopEntryId(uint Value);

/// <summary>A collectible card.</summary>
public readonly partial record struct TradingCardId(uint Value);

/// <summary>A game version.</summary>
public readonly partial record struct VersionId(uint Value);
