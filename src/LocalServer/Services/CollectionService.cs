using com.corvane.zep.data;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The cards of a player and the decks that he makes of them.</summary>
public sealed class CollectionService(Realm realm) : IGameService
{
    // Of a deck's name: all decks go out in one message, which has a greatest size.
    private const int LONGEST_NAME = 100;

    private const int USUAL_DECKS = 30;

    public void Register(GameHandlers handlers)
    {
        handlers.On<ListCollectionCardsCmd>((client, _) => client.Send(realm.Collections.Find(client.Account)));
        handlers.On<MarkCardsAsSeenCmd>(MarkAsSeen);
        handlers.On<SaveDeckCmd>(SaveDeck);
        handlers.On<RemoveDeckCmd>(RemoveDeck);
        handlers.On<CheatingAddCardToCollectionCmd>((client, command) =>
        {
            if (realm.IsAdministrator(client.Account) && realm.Cards.DataOf((TradingCardId)command.TradingCardId) != null)
                realm.Purse.Give(client, new() { TradingCardIds = { command.TradingCardId } });
        });
    }

    public void Load(Client client)
    {
        client.Send(realm.Collections.Find(client.Account));
        client.Send(realm.Store.Load<CustomisationCollectionEvent>(client.Account));
    }

    /// <summary>A deck that the player has made and may fight with; null when there is no such deck.</summary>
    public DeckPresetData? FindDeck(Account account, Guid id)
    {
        if (realm.Accounts.Find(account).Decks.FirstOrDefault(d => d.Uuid.ToGuid() == id) is not { } info)
            return null;
        List<TradingCardId> cards = [.. Repeat(info.CardsWithQty1, 1), .. Repeat(info.CardsWithQty2, 2), .. Repeat(info.CardsWithQty3, 3)];
        // He may have recycled some since, or the rules may have changed.
        return Build(account, (God)info.GodId, cards) is { } deck && DeckValidator.IsDeckValid(deck) == DeckValidity.Valid
            ? new DeckPresetData(id, info.Name, deck.God, true, false) { TradingCardIds = cards }
            : null;

        static IEnumerable<TradingCardId> Repeat(IEnumerable<uint> cards, int copies) => cards.SelectMany(c => Enumerable.Repeat((TradingCardId)c, copies));
    }

    private void MarkAsSeen(Client client, MarkCardsAsSeenCmd command)
    {
        var kept = realm.Collections.Find(client.Account);
        foreach (uint card in command.Cards)
            kept.NewCards.Remove(card);
        realm.Store.Save(client.Account, kept);
    }

    /// <summary>Null when the rules forbid one of the cards. An unfinished deck is no fault.</summary>
    private Deck? Build(Account account, God god, IReadOnlyCollection<TradingCardId> cards)
    {
        var owned = realm.Collections.Count(account);
        if (god == God.None || !Enum.IsDefined(god) || cards.CountBy(c => c.Value).Any(c => c.Value > owned.GetValueOrDefault(c.Key)))
            return null;
        var deck = Deck.Custom(realm.Catalogue, god, "");
        foreach (var card in cards)
        {
            if (DeckValidator.CanAddCard(card, deck) != CardValidity.Valid)
                return null;
            deck.addCard(card);
        }
        return deck;
    }

    private void SaveDeck(Client client, SaveDeckCmd command)
    {
        var deck = new DeckInfo { Uuid = command.DeckId, GodId = command.GodId, Name = command.Name[..Math.Min(command.Name.Length, LONGEST_NAME)] };
        foreach (var (card, count) in command.Cards.CountBy(c => c))
        {
            // The lists tell of one, two and three copies; more are told in several of them.
            deck.CardsWithQty3.Add(Enumerable.Repeat(card, count / 3));
            if (count % 3 > 0)
                (count % 3 == 1 ? deck.CardsWithQty1 : deck.CardsWithQty2).Add(card);
        }
        // Nobody holds a tournament yet.
        int before = realm.Accounts.Find(client.Account).Decks.Count;
        bool isSound = command.DeckId != null && command.TournamentId == null
            && Build(client.Account, (God)command.GodId, [.. command.Cards.Select(c => (TradingCardId)c)]) != null
            && Change(client.Account, command.DeckId, deck);
        client.Send(new SaveDeckEvent { Deck = deck, Success = isSound });
        if (realm.Accounts.Find(client.Account).Decks.Count > before)
            realm.Quests.Advance<CreateDeckQuestTrigger>(client);
    }

    private void RemoveDeck(Client client, RemoveDeckCmd command)
        => client.Send(new RemoveDeckEvent { DeckId = command.Uuid, Success = command.Uuid != null && Change(client.Account, command.Uuid, null) });

    /// <summary>Puts a deck where that of its number was, or takes that away; false when there was none, or is no room for one.</summary>
    private bool Change(Account account, Uuid id, DeckInfo? deck)
    {
        var state = realm.Accounts.Find(account);
        int place = state.Decks.ToList().FindIndex(d => d.Uuid.Equals(id));
        int limit = realm.Records.DeckConfiguration.MaxDeck;
        if (place < 0 && (deck == null || state.Decks.Count >= (limit > 0 ? limit : USUAL_DECKS)))
            return false;
        if (deck == null)
            state.Decks.RemoveAt(place);
        else if (place < 0)
            state.Decks.Add(deck);
        else
            state.Decks[place] = deck;
        realm.Accounts.Save(account, state);
        return true;
    }
}
