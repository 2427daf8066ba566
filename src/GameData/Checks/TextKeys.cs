/*
 * Builds the keys of texts from the ids of records and pairs each with the file of its record, so
 * that a missing text can be told where it belongs. The public Of goes through all records and
 * adds the gods from their own table; the private one knows the patterns for each kind of record.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Checks;

/// <summary>The texts that the screens ask for by the number or name of a record.</summary>
internal static class TextKeys
{
    /// <summary>
    /// Nothing is built before the result is enumerated, and a key may come more than once, as
    /// FAMILY_ keys do for cards of one family. The gods' file names are made here from their keys.
    /// </summary>
    public static IEnumerable<(string File, string Key)> Of(GameRecords records)
        => records.All().SelectMany(r => Of(r.Record).Select(key => (r.File, key)))
            .Concat(records.Gods.Keys.SelectMany(g => new[] { $"GOD_{g}", $"GOD_FULLNAME_{g}" }.Select(key => ($"gods/{g}.json", key))));

    /// <summary>
    /// The first match wins, so trophies and chat dialogs stand before other customisations.
    /// Families without a defined value are left out, and a kind that is not listed has no keys.
    /// </summary>
    private static IEnumerable<string> Of(object record) => record switch
    {
        SummonCardData c => [$"CARD_NAME_{c.Id}", $"CARD_DESC_{c.Id}", .. c.Families.Where(Enum.IsDefined).Select(f => $"FAMILY_{f}")],
        SpellCardData or AoeCardData or OvrinCardData => [$"CARD_NAME_{((CardData)record).Id}", $"CARD_DESC_{((CardData)record).Id}"],
        EvolutiveCardData c => [$"EVOLUTIVECARD_NAME_{c.Id}"],
        CardVariantData v => [$"CARDVARIANT_NAME_{v.Id}"],
        CardBackData b => [$"CARDBACK_NAME_{b.Id}", $"CARDBACK_DESC_{b.Id}"],
        BoosterData b => [$"BOOSTER_NAME_{b.Id}", $"BOOSTER_EXTENTION_DESC_{b.Id}", $"BOOSTER_CARDS_RARIRY_DESC_{b.Id}"],
        Extension e => [$"EXTENSION_NAME_{e.Id}"],
        QuestData q => [$"QUEST_NAME_{q.Id}", $"QUEST_DESC_{q.Id}"],
        OfferingData o => [$"OFFERING_NAME_{o.Id}", $"OFFERING_DESC_{o.Id}"],
        DungeonConfigData d =>
        [
            $"DUNGEON_NAME_{d.Id}", $"DUNGEON_TOOLTIP_CARD_BUY_{d.Id}",
            .. d.Rooms.SelectMany(r => new[] { $"DUNGEON_ROOM_NAME_{r.RoomId}", $"DUNGEON_ROOM_RULES_DESC_{r.RoomId}" }),
        ],
        ShopCategory c => [$"SHOP_CATEGORY_NAME_{c.Id}", .. c.Entries.SelectMany(e => new[] { $"SHOP_ENTRY_NAME_{e.Id}", $"SHOP_ENTRY_DESCRIPTION_{e.Id}" })],
        DeckPresetData { Name: { } name } when name.StartsWith("DECK_NAME_", StringComparison.Ordinal) => [name],
        CustomisationData { Type: CustomisationType.Trophy } c => [$"CUSTOMISATION_NAME_{c.Id}", $"CUSTOMISATION_TROPHY_DESC{c.Id}"],
        CustomisationData { Type: CustomisationType.ChatDialog } c => [$"FASTCHAT_ENTRY_{c.Id}"],
        CustomisationData c => [$"CUSTOMISATION_NAME_{c.Id}"],
        _ => [],
    };
}
