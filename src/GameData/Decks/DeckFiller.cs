using com.corvane.zep.data;

namespace Corvane.ZEP.Decks;

/// <summary>Brings a deck to its size with what a player has, so that its cards spread over the costs like those of another one.</summary>
public static class DeckFiller
{
    private const int DEAREST = 7;

    /// <param name="deck">What is in it stays as long as it isn't too much.</param>
    /// <param name="owned">The player's copies, with those that are in the deck.</param>
    /// <param name="model">Whose cards are taken first.</param>
    public static void Complete(Deck deck, IReadOnlyDictionary<TradingCardId, int> owned, Deck model)
    {
        int size = deck.Cards.Configuration.MaxCardPerDeck;
        while (deck.CardGuids.Count > size)
            deck.removeCard(deck.CardGuids.Reverse().MinBy(c => Lack(deck, model, c)));
        var known = owned.Keys.Where(c => deck.Cards.GetCardData(c) != null).OrderBy(static c => c.Value).ToList();
        while (deck.CardGuids.Count < size)
        {
            var free = known.Where(c => owned[c] > deck.GetTradingCardOccurenceNumber(c) && DeckValidator.CanAddCard(c, deck) == CardValidity.Valid).ToList();
            if (free.Count == 0)
                return;
            deck.addCard(free.MaxBy(c => (Lack(deck, model, c), IsMissed(deck, model, c), deck.Cards.GetCardData(c)!.Rarity)));
        }
    }

    /// <summary>How many more cards of its cost the model has.</summary>
    private static int Lack(Deck deck, Deck model, TradingCardId card)
    {
        int cost = CostOf(card);
        return model.CardGuids.Count(c => CostOf(c) == cost) - deck.CardGuids.Count(c => CostOf(c) == cost);

        int CostOf(TradingCardId id) => Math.Min(deck.Cards.GetCardData(id)!.CostAP, DEAREST);
    }

    private static bool IsMissed(Deck deck, Deck model, TradingCardId card)
    {
        var data = deck.Cards.GetCardData(card)!.Id;
        return model.GetCardOccurenceNumber(data) > deck.GetCardOccurenceNumber(data);
    }
}
