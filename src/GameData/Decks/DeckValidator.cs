/*
 * Checks decks against the limits in their catalogue's configuration, without changing them.
 * IsDeckValid compares only the number of cards, while CanAddCard tries one more copy against the
 * deck's current counts. Deck.addCard applies none of these limits itself, so DeckFiller asks
 * CanAddCard before it adds.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Decks;

public enum DeckValidity { Valid, NotEnoughcards, ToMuchCards }

public enum CardValidity
{
    Valid, MaxTradingCardCountReached, MaxEllundicCardCountReached, MaxEvolutiveCardCountReached, MaxSpecificEvolutiveCardCountReached,
    DeckFull, CardUnknown, InvalidGod,
}

public static class DeckValidator
{
    public static DeckValidity IsDeckValid(Deck deck) => deck.CardGuids.Count.CompareTo(deck.Cards.Configuration.MaxCardPerDeck) switch
    {
        < 0 => DeckValidity.NotEnoughcards,
        > 0 => DeckValidity.ToMuchCards,
        _ => DeckValidity.Valid,
    };

    /// <summary>Whether one more copy of a card may go in; the first rule against it is told.</summary>
    public static CardValidity CanAddCard(TradingCardId id, Deck deck)
    {
        var rules = deck.Cards.Configuration;
        var card = deck.Cards.GetCardData(id);
        if (card == null)
            return CardValidity.CardUnknown;
        // A card of God.None fits a deck of whichever god.
        if (card.GodType != God.None && card.GodType != deck.God)
            return CardValidity.InvalidGod;
        if (card.Rarity == CardRarity.Ellundic && deck.getEllundicCardsCount() >= rules.MaxEllundicCards)
            return CardValidity.MaxEllundicCardCountReached;
        if (deck.Cards.GetCardVariant(card.Id) is { } variant)
        {
            if (deck.GetCardVariantCount() >= rules.MaxInfiniteCards)
                return CardValidity.MaxEvolutiveCardCountReached;
            if (deck.GetCardVariantsCount(variant.Id) >= rules.MaxInfiniteCardVersions)
                return CardValidity.MaxSpecificEvolutiveCardCountReached;
        }
        // Copies are counted by card data, so with a limit of 2 a foil and a normal printing
        // already fill it.
        if (deck.GetCardOccurenceNumber(card.Id) >= rules.GetMaxPerDeck(card.Rarity))
            return CardValidity.MaxTradingCardCountReached;
        // Size is tested last, so a full deck still reports a more specific reason first.
        return deck.CardGuids.Count < rules.MaxCardPerDeck ? CardValidity.Valid : CardValidity.DeckFull;
    }
}
