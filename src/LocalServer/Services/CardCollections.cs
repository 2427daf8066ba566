using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What the decks of a player's gods held when he got their cards, by god and card.</summary>
public sealed record DeckGifts : IKept
{
    public static string Kind => "DeckGifts";

    public Dictionary<int, Dictionary<uint, int>> Given { get; init; } = [];
}

/// <summary>The cards that players own.</summary>
public sealed class CardCollections(Realm realm)
{
    private const int MOST_COPIES = 9999;

    /// <summary>The whole collection, as the client gets it.</summary>
    public ListCollectionCardsEvent Find(Account account)
    {
        if (realm.Store.Find<ListCollectionCardsEvent>(account) is { } kept)
            return kept;
        // Who recycles his last card has none; only a new player begins with those of his gods.
        var first = new ListCollectionCardsEvent();
        Write(first, realm.Accounts.Find(account).GodDecksUnlocked.SelectMany(g => CardsOf((God)g)).GroupBy(c => c.Key, c => c.Value)
            .Select(c => new KeyValuePair<uint, int>(c.Key, c.Max())));
        // Without records nobody knows them yet. Who has no god begins with none, or his first one would bring them twice.
        if (realm.Cards.PresetDecks.Count > 0)
            realm.Store.Save(account, first);
        return first;
    }

    public Dictionary<uint, int> Count(Account account) => Read(Find(account));

    /// <summary>The cards of the decks that come with a god.</summary>
    public Dictionary<uint, int> CardsOf(God god)
        => realm.Cards.PresetDecks.Where(d => d.God == god).SelectMany(d => d.TradingCardIds.CountBy(c => c.Value)).GroupBy(c => c.Key, c => c.Value)
            .ToDictionary(c => c.Key, c => c.Max());

    /// <summary>Gives a player what has come into the decks of his gods since he got them, and what he hasn't got already.</summary>
    public void GiveNewCards(Client client)
    {
        var wanted = TakeNewCards(client.Account);
        if (wanted.Count == 0)
            return;
        var owned = Count(client.Account);
        Change(client, wanted.Select(c => KeyValuePair.Create(c.Key, Math.Max(0, c.Value - owned.GetValueOrDefault(c.Key)))));
    }

    /// <summary>How many copies a player should have of the cards that are new in his gods' decks. It is told once: what he gives away later stays away.</summary>
    public Dictionary<uint, int> TakeNewCards(Account account)
    {
        var gifts = realm.Store.Recall<DeckGifts>(account);
        var wanted = new Dictionary<uint, int>();
        foreach (int god in realm.Accounts.Find(account).GodDecksUnlocked)
        {
            var deck = CardsOf((God)god);
            var given = gifts.Given.GetValueOrDefault(god) ?? [];
            var fresh = deck.Where(c => c.Value > given.GetValueOrDefault(c.Key)).ToList();
            foreach (var (card, count) in fresh)
                wanted[card] = Math.Max(count, wanted.GetValueOrDefault(card));
            if (fresh.Count > 0)
                gifts.Given[god] = deck;
        }
        if (wanted.Count > 0)
            realm.Store.Keep(account, gifts);
        return wanted;
    }

    /// <summary>Adds copies, or takes some away, and tells the player; false, and nothing changes, when he hasn't got so many.</summary>
    /// <param name="news">Which of them may be marked as new; null for all.</param>
    public bool Change(Client client, IEnumerable<KeyValuePair<uint, int>> changes, IReadOnlySet<uint>? news = null)
    {
        var kept = Find(client.Account);
        var counts = Read(kept);
        var changed = new Dictionary<uint, int>();
        foreach (var (card, change) in changes.Where(c => c.Value != 0))
        {
            int count = counts.GetValueOrDefault(card) + change;
            if (count < 0)
                return false;
            changed[card] = counts[card] = Math.Min(count, MOST_COPIES);
        }
        if (changed.Count == 0)
            return true;

        // Another copy of a card that the player has isn't news.
        var before = Read(kept);
        var fresh = changed.Where(c => c.Value > 0 && before.GetValueOrDefault(c.Key) == 0 && news?.Contains(c.Key) != false).Select(c => c.Key).ToList();
        var whole = new ListCollectionCardsEvent { NewCards = { kept.NewCards.Union(fresh).Where(c => counts.GetValueOrDefault(c) > 0) } };
        Write(whole, counts.Where(c => c.Value > 0));
        realm.Store.Save(client.Account, whole);
        var told = new ListCollectionCardsEvent { Incremental = true, NewCards = { fresh } };
        Write(told, changed);
        client.Send(told);
        return true;
    }

    /// <summary>How many copies of some cards the player has, also when that hasn't changed.</summary>
    public void Tell(Client client, IEnumerable<uint> cards)
    {
        var counts = Count(client.Account);
        var news = new ListCollectionCardsEvent { Incremental = true };
        Write(news, cards.Select(c => KeyValuePair.Create(c, counts.GetValueOrDefault(c))));
        client.Send(news);
    }

    private static Dictionary<uint, int> Read(ListCollectionCardsEvent message)
    {
        var counts = new Dictionary<uint, int>();
        foreach (uint card in message.CardsWithQty1)
            counts[card] = 1;
        foreach (uint card in message.CardsWithQty2)
            counts[card] = 2;
        foreach (uint card in message.CardsWithQty3)
            counts[card] = 3;
        for (int i = 0; i + 1 < message.CardsWithQtyAfter.Count; i += 2)
            counts[message.CardsWithQtyAfter[i]] = (int)message.CardsWithQtyAfter[i + 1];
        return counts;
    }

    private static void Write(ListCollectionCardsEvent message, IEnumerable<KeyValuePair<uint, int>> counts)
    {
        foreach (var (card, count) in counts)
        {
            if (count is >= 1 and <= 3)
                (count == 1 ? message.CardsWithQty1 : count == 2 ? message.CardsWithQty2 : message.CardsWithQty3).Add(card);
            else
                message.CardsWithQtyAfter.Add([card, (uint)count]);
        }
    }
}
