/*
 * Finds the displayed texts of records and enum values by building a key and asking GameSingleton
 * for it. Such a key is a prefix from LanguageConstants followed by the record's number or the
 * enumerator's name, so the table of texts must hold a line under exactly that key. The public
 * methods pick the prefix and hand over to a Text overload, which differs by the kind of value and
 * by whether a count goes along. RemainingTime builds its key from a unit of time instead. No text
 * is kept here, so each call asks again.
 */
using com.corvane.zep.data;
using static Corvane.ZEP.Core.Texts.LanguageConstants;

namespace Corvane.ZEP.Core.Texts;

/// <summary>The texts of records and enumerators.</summary>
public static partial class i18n
{
    public static string DisplayedTitle(ShopCategoryId id) => Text(PREFIX_SHOP_CATEGORY_NAME, id.Value);
    public static string DisplayedTitle(ShopEntryId id) => Text(PREFIX_SHOP_ENTRY_NAME, id.Value);
    public static string DisplayedDescription(ShopEntryId id) => Text(PREFIX_SHOP_ENTRY_DESCRIPTION, id.Value);

    public static string DisplayedName(CardDataId id) => Text(PREFIX_CARD_NAME, id.Value);
    public static string DisplayedDescription(CardDataId id) => Text(PREFIX_CARD_DESC, id.Value);
    public static string DisplayedName(EvolutiveCardId id) => Text(PREFIX_EVOLUTIVECARD_NAME, id.Value);
    public static string DisplayedName(CardVariantId id) => Text(PREFIX_CARDVARIANT_NAME, id.Value);
    public static string DisplayedName(CardBackId id) => Text(PREFIX_CARDBACK_NAME, id.Value);
    public static string DisplayedDescription(CardBackId id) => Text(PREFIX_CARDBACK_DESC, id.Value);

    public static string DisplayedName(BoosterId id) => Text(PREFIX_BOOSTER_NAME, id.Value);
    public static string DisplayedExtentionDesc(BoosterId id) => Text(PREFIX_BOOSTER_EXTENSION_DESC, id.Value);
    /// <summary>
    /// The count isn't part of the key: it goes along as an argument for the one text of this
    /// booster.
    /// </summary>
    public static string DisplayedCardsRarityDesc(BoosterId id, int count) => Text(PREFIX_BOOSTER_CARDS_RARIRY_DESC, id.Value, count);

    public static string DisplayedText(God god) => Text(PREFIX_ENUM_GOD, god);
    public static string DisplayedFullNameText(God god) => Text(PREFIX_ENUM_GOD_FULLNAME, god);
    public static string DisplayedDungeonWinText(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_WIN, god);
    public static string DisplayedDungeonWinText2(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_WIN2, god);
    public static string DisplayedDungeonWinText3(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_WIN3, god);
    public static string DisplayedDungeonLoseText(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE, god);
    public static string DisplayedDungeonLoseText2(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE2, god);
    public static string DisplayedDungeonLoseText3(God god) => Text(PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE3, god);

    public static string DisplayedText(OvrinType type) => Text(PREFIX_ENUM_OVRIN, type);
    public static string DisplayedText(SummonFamily family) => Text(PREFIX_ENUM_FAMILY, family);
    public static string DisplayedText(CardRarity rarity) => Text(PREFIX_ENUM_RARITY, rarity);
    /// <summary>
    /// Has a prefix of its own, so a rarity needs one text without a number and another with it.
    /// </summary>
    public static string DisplayedText(CardRarity rarity, int count) => Text(PREFIX_ENUM_RARITY_NB, rarity, count);

    public static string DisplayedExtensionName(ExtensionId id) => Text(PREFIX_EXTENSION_NAME, id.Value);

    public static string DisplayedName(QuestId id) => Text(PREFIX_QUEST_NAME, id.Value);
    public static string DisplayedDescription(QuestId id) => Text(PREFIX_QUEST_DESC, id.Value);
    public static string DisplayedName(OfferingId id) => Text(PREFIX_OFFERING_NAME, id.Value);
    public static string DisplayedDescription(OfferingId id) => Text(PREFIX_OFFERING_DESC, id.Value);

    public static string DisplayedName(DungeonId id) => Text(PREFIX_DUNGEON_NAME, id.Value);
    public static string DisplayedTooltipCardBuy(DungeonId id) => Text(PREFIX_DUNGEON_TOOLTIP_CARD_BUY, id.Value);
    public static string DisplayedName(DungeonRoomId id) => Text(PREFIX_DUNGEON_ROOM_NAME, id.Value);
    public static string DisplayedRules(DungeonRoomId id) => Text(PREFIX_DUNGEON_ROOM_RULES_DESC, id.Value);

    /// <summary>The largest unit alone, rounded down: "2 days left".</summary>
    public static string RemainingTime(long seconds, bool shortText)
    {
        const int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
        // The first limit that fits wins, so the order must run from the largest down. 90000
        // seconds pass 86400 and give 1 day, dropping the hour left over; 7199 give 1 hour. A time
        // already past gives 0 seconds, not a negative number.
        var (unit, left) = seconds switch
        {
            >= DAY => ("DAYS", seconds / DAY),
            >= HOUR => ("HOURS", seconds / HOUR),
            >= MINUTE => ("MINUTES", seconds / MINUTE),
            _ => ("SECONDS", Math.Max(0, seconds)),
        };
        // Gives keys such as REMAINING_DAYS_LEFT and REMAINING_DAYS_LEFT_SHORT, so the four units
        // need eight texts in all. A renamed unit above needs its two keys renamed as well.
        return GameSingleton.GetText($"REMAINING_{unit}_LEFT{(shortText ? "_SHORT" : "")}", left);
    }

    private static string Text(string prefix, uint id) => GameSingleton.GetText($"{prefix}{id}");

    private static string Text(string prefix, uint id, int count) => GameSingleton.GetText($"{prefix}{id}", count);

    /// <summary>
    /// The enumerator's name goes into the key, so renaming an enumerator loses its text until the
    /// table follows. A value without a name puts its number there.
    /// </summary>
    private static string Text(string prefix, Enum value) => GameSingleton.GetText($"{prefix}{value}");

    private static string Text(string prefix, Enum value, int count) => GameSingleton.GetText($"{prefix}{value}", count);
}
