/*
 * Carries the server's messages about cards, decks and customisations into the player's profile.
 * The private handlers are registered in the frame's constructor through WithGameData, so they run
 * with a player who is there and once the game data is loaded, and can read the customisation
 * dictionary without a null check. Card lists are gathered and checked in full before the profile
 * changes. Customisations are unlocked first, and then the stored selection of each god is
 * checked.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Profiles;

public sealed partial class PlayerProfileSynchronizationFrame
{
    /// <summary>What every player has.</summary>
    public static CustomisationStructure CreateCustomisationStructure()
    {
        // Each call builds a new structure, so what one profile adds to its own doesn't show up in
        // another's.
        var unlocked = new CustomisationStructure();
        foreach (var customisation in ZepMain.CustomisationDictionary!.DefaultCustomisations.DefaultUnlocked)
            unlocked.Add(customisation.God, customisation.Type, customisation.Id);
        return unlocked;
    }

    private static string DescribeCards(ListCollectionCardsEvent message)
    {
        int count = message.CardsWithQty1.Count + message.CardsWithQty2.Count + message.CardsWithQty3.Count + message.CardsWithQtyAfter.Count;
        return $"Receive player cards (incremental: {message.Incremental}): {count} distinct, {message.NewCards.Count} new";
    }

    private static void OnListCollectionCardsEvent(PlayerProfile player, ListCollectionCardsEvent message)
    {
        // The list holds id and count in turn: 7, 4, 9, 5 means four of card 7 and five of card 9.
        // With an odd length the last chunk below would have one element, and pair[1] would be out
        // of range.
        if (message.CardsWithQtyAfter.Count % 2 != 0)
            throw new FormatException("A card of the collection has no count.");
        // A card that is named twice is refused: nobody knows which count is right.
        var cards = new Dictionary<TradingCardId, int>();
        foreach (var (ids, count) in new[] { (message.CardsWithQty1, 1), (message.CardsWithQty2, 2), (message.CardsWithQty3, 3) })
        {
            foreach (uint id in ids)
                cards.Add(id, count);
        }
        foreach (uint[] pair in message.CardsWithQtyAfter.Chunk(2))
            cards.Add(pair[0], (int)pair[1]);

        var newCards = message.NewCards.Select(c => (TradingCardId)c).ToHashSet();
        if (message.Incremental)
            player.UpdateCards(cards, newCards);
        else
            player.SetCards(cards, newCards);
    }

    private static void OnSaveDeckEvent(PlayerProfile player, SaveDeckEvent message)
    {
        if (message.Success)
            player.AddCustomDeck(Convert(message.Deck));
        else
            player.ErrorOnSavingCustomDeck("cannot save deck");
    }

    private static void OnRemoveDeckEvent(PlayerProfile player, RemoveDeckEvent message)
    {
        if (message.Success)
            player.RemoveCustomDeck(message.DeckId.ToGuid());
        else
            player.ErrorOnRemovingCustomDeck($"cannot remove deck {message.DeckId.ToGuid()}");
    }

    private static void OnCustomisationCollectionEvent(PlayerProfile player, CustomisationCollectionEvent message)
    {
        // Starts over from the defaults, so what an earlier message unlocked doesn't stay unless
        // this one names it.
        player.UnlockedCustomisations = CreateCustomisationStructure();
        foreach (uint id in message.Seen.Concat(message.New))
            Unlock(player, id);
        foreach (var god in Enum.GetValues<God>().Where(g => g != God.None))
            MendSelection(god);
    }

    private static void Unlock(PlayerProfile player, uint id)
    {
        // An id that the dictionary doesn't know is logged and passed over, so the rest of a
        // collection is still unlocked.
        var customisation = ZepMain.CustomisationDictionary!.GetCustomisation(id);
        if (customisation != null)
            player.AddCustomisation(customisation);
        else
            Log.Error($"{TAG}Customisation {id} doesn't exist.");
    }

    /// <summary>A choice that can't be shown in a fight gives way to the usual one.</summary>
    private static void MendSelection(God god)
    {
        var dictionary = ZepMain.CustomisationDictionary!;
        var slots = PlayerPreferences.GetSelectedCustos(god);
        var validity = dictionary.CheckSlotsValidity(slots);
        // Here only the ids without a customisation become NO_CUSTO and the other slots keep
        // theirs; a failed check replaces all slots of the god.
        if (validity == SlotsValidity.Valid)
        {
            // An empty place, unlike none, is still a choice the next time.
            PlayerPreferences.SetSelectedCusto(god, slots.ToDictionary(static s => s.Key, s => dictionary.GetCustomisation(s.Value) != null ? s.Value : CustomisationSlots.NO_CUSTO));
            return;
        }
        Log.Warning($"{TAG}Slots are not valid, set all default values: {validity}");
        PlayerPreferences.SetSelectedCusto(god, dictionary.DefaultCustomisations.GetCustos(god));
    }
}
