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
        handlers.On<SaveDeckCmd>(SaveDeck, static (client, command) => client.Send(new SaveDeckEvent { Deck = Describe(command), Success = false }));
        handlers.On<RemoveDeckCmd>(RemoveDeck, static (client, command) => client.Send(new RemoveDeckEvent { DeckId = command.Uuid, Success = false }));
        handlers.On<CheatingAddCardToCollectionCmd>((client, command) =>
        {
            if (realm.IsAdministrator(client.Account) && realm.Cards.DataOf((TradingCardId)command.TradingCardId) != null)
                realm.Purse.Give(client, new() { TradingCardIds = { command.TradingCardId } });
        });
    }

    public void Load(Client client)
    {
        client.Send(realm.Collections.Find(client.Account));
        realm.Store.Together(() => realm.Collections.GiveNewCards(client));
        client.Send(realm.Store.Load<CustomisationCollectionEvent>(client.Account));
    }

    /// <summary>A deck that the player has made and may fight with; null when there is no such deck.</summary>
    public DeckPresetData? FindDeck(Account account, Guid id)
    {
        if (realm.Accounts.Find(account).Decks.FirstOrDefault(d => d.Uuid.ToGuid() == id) is not { } info)
            return null;
        List<TradingCardId> cards = [.. Repeat(info)];
        // He may have recycled some since, or the rules may have changed.
        return Build(account, (God)info.GodId, cards) is { } deck && DeckValidator.IsDeckValid(deck) == DeckValidity.Valid
            ? new DeckPresetData(id, info.Name, deck.God, true, false) { TradingCardIds = cards }
            : null;
    }

    /// <summary>Decks can't hold more copies than there are, and the player hears of those that lose some.</summary>
    public void TakeFromDecks(Client client, IReadOnlyCollection<uint> cards)
    {
        var owned = realm.Collections.Count(client.Account);
        var state = realm.Accounts.Find(client.Account);
        var changed = new List<DeckInfo>();
        foreach (var deck in state.Decks)
        {
            var counts = Repeat(deck).CountBy(static c => c.Value).ToDictionary();
            if (!cards.Any(c => counts.GetValueOrDefault(c) > owned.GetValueOrDefault(c)))
                continue;
            SetCards(deck, counts.Select(c => KeyValuePair.Create(c.Key, Math.Min(c.Value, owned.GetValueOrDefault(c.Key)))));
            changed.Add(deck);
        }
        if (changed.Count == 0)
            return;
        realm.Accounts.Save(client.Account, state);
        foreach (var deck in changed)
            client.Send(new SaveDeckEvent { Deck = deck, Success = true });
    }

    /// <summary>Each of its cards, as often as it is in the deck.</summary>
    internal static IEnumerable<TradingCardId> Repeat(DeckInfo deck)
        => new[] { deck.CardsWithQty1, deck.CardsWithQty2, deck.CardsWithQty3 }.SelectMany(static (cards, i) => cards.SelectMany(c => Enumerable.Repeat((TradingCardId)c, i + 1)));

    private static void SetCards(DeckInfo deck, IEnumerable<KeyValuePair<uint, int>> counts)
    {
        deck.CardsWithQty1.Clear();
        deck.CardsWithQty2.Clear();
        deck.CardsWithQty3.Clear();
        foreach (var (card, count) in counts)
        {
            // The lists tell of one, two and three copies; more are told in several of them.
            deck.CardsWithQty3.Add(Enumerable.Repeat(card, count / 3));
            if (count % 3 > 0)
                (count % 3 == 1 ? deck.CardsWithQty1 : deck.CardsWithQty2).Add(card);
        }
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

    private static DeckInfo Describe(SaveDeckCmd command)
    {
        var deck = new DeckInfo { Uuid = command.DeckId, GodId = command.GodId, Name = command.Name[..Math.Min(command.Name.Length, LONGEST_NAME)] };
        SetCards(deck, command.Cards.CountBy(static c => c));
        return deck;
    }

    private void SaveDeck(Client client, SaveDeckCmd command)
    {
        var deck = Describe(command);
        int before = realm.Accounts.Find(client.Account).Decks.Count;
        bool isSound = command.DeckId != null && realm.Cups.MayChange(client.Account, command.DeckId.ToGuid())
            && (command.TournamentId == null || realm.Cups.Takes(client.Account, command.TournamentId.ToGuid(), command.DeckId.ToGuid()))
            && Build(client.Account, (God)command.GodId, [.. command.Cards.Select(c => (TradingCardId)c)]) != null
            && Change(client.Account, command.DeckId, deck);
        if (isSound && command.TournamentId != null)
            realm.Cups.NoteDeck(client, command.DeckId!.ToGuid(), isThere: true);
        client.Send(new SaveDeckEvent { Deck = deck, Success = isSound });
        if (realm.Accounts.Find(client.Account).Decks.Count > before)
            realm.Quests.Advance<CreateDeckQuestTrigger>(client);
    }

    private void RemoveDeck(Client client, RemoveDeckCmd command)
    {
        bool isGone = command.Uuid != null && realm.Cups.MayChange(client.Account, command.Uuid.ToGuid()) && Change(client.Account, command.Uuid, null);
        if (isGone)
            realm.Cups.NoteDeck(client, command.Uuid!.ToGuid(), isThere: false);
        client.Send(new RemoveDeckEvent { DeckId = command.Uuid, Success = isGone });
    }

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
