/*
 * Keeps the beginnings of text keys in one place and finds groups of i18nTextKey enumerators by
 * them. A caller appends the rest to a constant and can pass the finished string to
 * GameSingleton.GetText, so a constant has to match the keys in the language's texts letter for
 * letter. The two public methods go the other way: they hand a beginning to KeysWith, which
 * compares it with the name of each enumerator. Nothing is stored between calls, so each one
 * searches the whole enumeration again and returns a new array.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Core.Texts;

/// <summary>What the keys of texts begin with that belong to a record or an enumerator; the number or name follows.</summary>
public static class LanguageConstants
{
    public const string PREFIX_CARDBACK_NAME = "CARDBACK_NAME_";
    public const string PREFIX_CARDBACK_DESC = "CARDBACK_DESC_";
    public const string PREFIX_CARD_NAME = "CARD_NAME_";
    public const string PREFIX_CARD_DESC = "CARD_DESC_";
    public const string PREFIX_CARDVARIANT_NAME = "CARDVARIANT_NAME_";
    public const string PREFIX_EVOLUTIVECARD_NAME = "EVOLUTIVECARD_NAME_";
    public const string PREFIX_OFFERING_NAME = "OFFERING_NAME_";
    public const string PREFIX_OFFERING_DESC = "OFFERING_DESC_";
    public const string PREFIX_ENUM_OFFERING_TYPE = "OFFERING_TYPE_";
    public const string PREFIX_ENUM_FAMILY = "FAMILY_";
    public const string PREFIX_ENUM_GOD = "GOD_";
    public const string PREFIX_ENUM_GOD_FULLNAME = "GOD_FULLNAME_";
    public const string PREFIX_ENUM_OVRIN = "OVRIN_";
    /// <summary>
    /// This is also the beginning of the RARITY_NB_ keys, so a search by it with StartsWith would
    /// find both groups. The same holds for GOD_ with GOD_FULLNAME_ and for BOOSTER_TYPE_ with
    /// BOOSTER_TYPE_NB_.
    /// </summary>
    public const string PREFIX_ENUM_RARITY = "RARITY_";
    public const string PREFIX_ENUM_RARITY_NB = "RARITY_NB_";
    public const string PREFIX_ENUM_CAPACITY_NAME = "CAPACITY_NAME_";
    public const string PREFIX_ENUM_CAPACITY_DESC = "CAPACITY_DESC_";
    public const string PREFIX_ENUM_CHAT_OCCUPATION = "CHAT_OCCUPATION_";
    public const string PREFIX_FASTCHAT_ENTRY = "FASTCHAT_ENTRY_";
    public const string PREFIX_ENUM_BOOSTER_TYPE = "BOOSTER_TYPE_";
    public const string PREFIX_ENUM_BOOSTER_TYPE_NB = "BOOSTER_TYPE_NB_";
    public const string PREFIX_ENUM_TOURNAMENT_STATE = "TOURNAMENT_STATE_";
    public const string PREFIX_QUEST_NAME = "QUEST_NAME_";
    public const string PREFIX_QUEST_DESC = "QUEST_DESC_";
    public const string PREFIX_EXTENSION_NAME = "EXTENSION_NAME_";
    public const string PREFIX_TIPS = "UI_TIPS_";
    /// <summary>
    /// Only the first half of what is searched for: GetBackgroundKeys adds the god's name in
    /// capitals and an underscore, so a god called Abc gets "UI_BG_ABC_". That last underscore
    /// keeps out the keys of a god called Abcd.
    /// </summary>
    public const string PREFIX_BG = "UI_BG_";
    public const string PREFIX_TUTO_DIALOG = "TUTO_DIALOG_";
    public const string PREFIX_SHOP_BUY_ERROR = "SHOP_ITEM_BUY_ERROR_";
    public const string PREFIX_PLAY_CARD_ERROR_SECONDARY_COST = "PLAY_CARD_ERROR_SECONDARY_COST_";
    public const string PREFIX_SHOP_CATEGORY_NAME = "SHOP_CATEGORY_NAME_";
    public const string PREFIX_SHOP_ENTRY_NAME = "SHOP_ENTRY_NAME_";
    public const string PREFIX_SHOP_ENTRY_DESCRIPTION = "SHOP_ENTRY_DESCRIPTION_";
    public const string PREFIX_BOOSTER_NAME = "BOOSTER_NAME_";
    public const string PREFIX_BOOSTER_EXTENSION_DESC = "BOOSTER_EXTENTION_DESC_";
    public const string PREFIX_BOOSTER_CARDS_RARIRY_DESC = "BOOSTER_CARDS_RARIRY_DESC_";
    public const string PREFIX_OFFERING_SHEET_NAME = "OFFERING_SHEET_NAME_";
    public const string PREFIX_CUSTOMISATION_NAME = "CUSTOMISATION_NAME_";
    public const string PREFIX_CUSTOMISATION_TROPHY_DESCRIPTION = "CUSTOMISATION_TROPHY_DESC";
    public const string PREFIX_DUNGEON_NAME = "DUNGEON_NAME_";
    public const string PREFIX_DUNGEON_DIAL_GORRIM = "DUNGEON_DESC_DIAL_GORRIM_";
    public const string PREFIX_DUNGEON_ROOM_NAME = "DUNGEON_ROOM_NAME_";
    public const string PREFIX_DUNGEON_ROOM_RULES_DESC = "DUNGEON_ROOM_RULES_DESC_";
    public const string PREFIX_DUNGEON_TOOLTIP_CARD_BUY = "DUNGEON_TOOLTIP_CARD_BUY_";
    /// <summary>
    /// The closing underscore keeps this group apart from the WIN2_ and WIN3_ groups, which would
    /// otherwise begin with it too.
    /// </summary>
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_WIN = "DUNGEON_TOOLTIP_MATCH_WIN_";
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE = "DUNGEON_TOOLTIP_MATCH_LOSE_";
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_WIN2 = "DUNGEON_TOOLTIP_MATCH_WIN2_";
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE2 = "DUNGEON_TOOLTIP_MATCH_LOSE2_";
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_WIN3 = "DUNGEON_TOOLTIP_MATCH_WIN3_";
    public const string PREFIX_DUNGEON_TOOLTIP_MATCH_LOSE3 = "DUNGEON_TOOLTIP_MATCH_LOSE3_";
    public const string PREFIX_GIFT_CODE_ERROR = "GIFT_CODE_ERROR_";

    /// <summary>The tips that are shown while an opponent is looked for.</summary>
    public static i18nTextKey[] GetTipsKeys() => KeysWith(PREFIX_TIPS);

    /// <summary>What a god's own player reads before a fight; empty for a god that has nothing to say.</summary>
    public static i18nTextKey[] GetBackgroundKeys(God god) => KeysWith($"{PREFIX_BG}{god.ToString().ToUpperInvariant()}_");

    /// <summary>
    /// Compares names by ordinal rules, so case counts and the player's culture has no say.
    /// Enum.GetValues sorts by the enumerators' values, so the keys come in that order and not by
    /// name. If no name begins with the prefix, the array is empty and not null, and whoever picks
    /// one from it must check its length first.
    /// </summary>
    private static i18nTextKey[] KeysWith(string prefix)
        => [.. Enum.GetValues<i18nTextKey>().Where(k => k.ToString().StartsWith(prefix, StringComparison.Ordinal))];
}
