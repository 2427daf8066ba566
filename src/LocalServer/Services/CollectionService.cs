using com.corvane.zep.data;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The cards of a player and the decks that he makes of them.</summary>
public sealed class CollectionService(AccountStore store, AccountService accounts, FightCards? cards) : IGameService
{
    // A deck is told as the cards that it holds once, twice and three times.
    private const int MAXIMUM_COPIES = 3;

    // The cards may still be read while the server starts.
    private readonly Lazy<ListCollectionCardsEvent> m_firstCards = new(() => GatherFirstCards(cards));

    public void Register(GameHandlers handlers)
    {
        handlers.On<ListCollectionCardsCmd>((client, _) => client.Send(FindCards(client.Account)));
        handlers.On<MarkCardsAsSeenCmd>(MarkAsSeen);
        handlers.On<SaveDeckCmd>(SaveDeck);
        handlers.On<RemoveDeckCmd>(RemoveDeck);
    }

    public void Load(Client client)
    {
        client.Send(FindCards(client.Account));
        client.Send(store.Load<CustomisationCollectionEvent>(client.Account));
        var evolutive = store.Load<EvolutiveCardsXpEvent>(client.Account);
        evolutive.Initial = true;
        client.Send(evolutive);
    }

    /// <summary>A deck that the player has made, for a fight; null when there is no such deck.</summary>
    public DeckPresetData? FindDeck(Account account, Guid id)
    {
        if (accounts.Find(account).Decks.FirstOrDefault(d => d.Uuid.ToGuid() == id) is not { } deck)
            return null;
        var all = deck.CardsWithQty1.Concat(Repeat(deck.CardsWithQty2, 2)).Concat(Repeat(deck.CardsWithQty3, 3));
        return new DeckPresetData(id, deck.Name, (God)deck.GodId, true, false) { TradingCardIds = [.. all.Select(c => (TradingCardId)c)] };

        static IEnumerable<uint> Repeat(IEnumerable<uint> cards, int copies) => cards.SelectMany(c => Enumerable.Repeat(c, copies));
    }

    /// <summary>A new player has the cards of the decks that come with the gods.</summary>
    private static ListCollectionCardsEvent GatherFirstCards(FightCards? cards)
    {
        var message = new ListCollectionCardsEvent();
        var counts = (cards?.PresetDecks ?? []).SelectMany(d => d.TradingCardIds.CountBy(c => c.Value)).GroupBy(c => c.Key, c => c.Value);
        foreach (var card in counts)
        {
            int count = card.Max();
            if (count <= MAXIMUM_COPIES)
                (count == 1 ? message.CardsWithQty1 : count == 2 ? message.CardsWithQty2 : message.CardsWithQty3).Add(card.Key);
            else
                message.CardsWithQtyAfter.Add([card.Key, (uint)count]);
        }
        return message;
    }

    private ListCollectionCardsEvent FindCards(Account account)
    {
        var kept = store.Load<ListCollectionCardsEvent>(account);
        return kept.CalculateSize() == 0 ? m_firstCards.Value : kept;
    }

    private void MarkAsSeen(Client client, MarkCardsAsSeenCmd command)
    {
        var kept = FindCards(client.Account).Clone();
        foreach (uint card in command.Cards)
            kept.NewCards.Remove(card);
        store.Save(client.Account, kept);
    }

    private void SaveDeck(Client client, SaveDeckCmd command)
    {
        var deck = new DeckInfo { Uuid = command.DeckId, GodId = command.GodId, Name = command.Name };
        var counts = command.Cards.CountBy(c => c).ToLookup(c => c.Value, c => c.Key);
        deck.CardsWithQty1.Add(counts[1]);
        deck.CardsWithQty2.Add(counts[2]);
        deck.CardsWithQty3.Add(counts[3]);
        bool isSound = command.DeckId != null && command.GodId != 0 && Enum.IsDefined((God)command.GodId)
            && counts.All(c => c.Key <= MAXIMUM_COPIES) && (cards == null || command.Cards.All(c => cards.DataOf((TradingCardId)c) != null));
        if (isSound)
            Change(client.Account, command.DeckId!, deck);
        client.Send(new SaveDeckEvent { Deck = deck, Success = isSound });
    }

    private void RemoveDeck(Client client, RemoveDeckCmd command)
        => client.Send(new RemoveDeckEvent { DeckId = command.Uuid, Success = Change(client.Account, command.Uuid, null) });

    /// <summary>Puts a deck where that of its number was, or takes that away; false when there was none.</summary>
    private bool Change(Account account, Uuid id, DeckInfo? deck)
    {
        var state = accounts.Find(account);
        var old = state.Decks.FirstOrDefault(d => d.Uuid.Equals(id));
        if (old == null && deck != null)
            state.Decks.Add(deck);
        else if (old != null && deck != null)
            state.Decks[state.Decks.IndexOf(old)] = deck;
        else if (old != null)
            state.Decks.Remove(old);
        accounts.Save(account, state);
        return old != null;
    }
}
