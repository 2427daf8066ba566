using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How many packets of each kind an account has opened since the last that held an ellundic card.</summary>
public sealed record PacketLuck : IKept
{
    public static string Kind => "PacketLuck";

    public Dictionary<uint, int> Without { get; init; } = [];

    /// <summary>Of all kinds together.</summary>
    public int Opened { get; set; }
}

/// <summary>Opens packets. What they hold goes by chances that docs/local-server.md publishes.</summary>
public sealed class PacketService(Realm realm) : IGameService
{
    private const double FOIL = 0.04;

    // Those that the lessons give, and one more. A newcomer can play what is in them at once.
    private const int FIRST_PACKETS = 3;

    // So many cards of a packet may be of gods whom the player hasn't got, and only one as long as most of them sleep.
    private const int OF_ANY_GOD = 2, MOST_GODS = 5;

    // In per cent: common, silver, golden, ellundic.
    private static readonly double[] s_low = [80, 16, 3.5, 0.5], s_middle = [72, 21, 6, 1];
    private static readonly double[] s_lowSilver = [0, 84, 13.5, 2.5], s_silver = [0, 80, 16, 4], s_gold = [0, 0, 85, 15], s_ellundic = [0, 0, 0, 100];

    // Once a player has all cards of a rarity, more of them shine.
    private static readonly double[] s_spareFoil = [0.25, 0.25, 0.5, 1];

    private static readonly Packet s_silverPacket = new([s_middle, s_middle, s_middle, s_silver, s_silver], 10);

    private static readonly Dictionary<uint, Packet> s_packets = new()
    {
        [PAPER] = new([s_low, s_low, s_low, s_low, s_lowSilver], 20),
        [SILVER] = s_silverPacket,
        [GOLDEN] = new([s_middle, s_middle, s_silver, s_silver, s_gold], 5),
        [4] = s_silverPacket with { Prefers = static c => c is not SummonCardData },
        [5] = s_silverPacket with { Prefers = static c => c is SummonCardData },
    };

    private List<Drop>? m_drops;

    /// <summary>All that packets can hold.</summary>
    private List<Drop> Drops => m_drops ??= [.. realm.Records.Cards.Values.Where(IsDropped).Select(Describe).OfType<Drop>()];

    public void Register(GameHandlers handlers) => handlers.On<OpenBoosterCmd>((client, command) =>
    {
        // Who asks for a packet that he hasn't got, has seen a wrong number.
        if (!realm.Purse.Open(client, command.BoosterType, () => Draw(client.Account, command.BoosterType)))
            client.Send(realm.Purse.FindBalance(client.Account));
    });

    /// <summary>The printings that a packet holds for this player.</summary>
    internal List<uint> Draw(Account account, uint booster)
    {
        var packet = s_packets.GetValueOrDefault(booster, s_silverPacket);
        var luck = realm.Store.Recall<PacketLuck>(account);
        int without = luck.Without.GetValueOrDefault(booster) + 1;
        var owned = realm.Collections.Count(account);
        var gods = realm.Accounts.Find(account).GodDecksUnlocked;
        bool isFirst = luck.Opened++ < FIRST_PACKETS;
        int ofOtherGods = 0, mostOfOthers = gods.Count < MOST_GODS ? 1 : OF_ANY_GOD;
        var drawn = new List<uint>();
        for (int i = 0; i < packet.Cards.Length; i++)
        {
            bool isLast = i == packet.Cards.Length - 1;
            int rarity = DrawRarity(isLast && without >= packet.Patience ? s_ellundic : packet.Cards[i]);
            if (rarity == s_ellundic.Length - 1)
                without = 0;
            // The first card may be of any kind.
            uint card = DrawCard(rarity, i == 0 ? null : packet.Prefers, ofOtherGods >= mostOfOthers ? IsPlayable : isFirst ? IsForNewcomers : null, owned, drawn);
            owned[card] = owned.GetValueOrDefault(card) + 1;
            drawn.Add(card);
            if (!IsPlayable(Drops.Find(d => d.Main == card || d.Foil == card)!))
                ofOtherGods++;
        }
        luck.Without[booster] = without;
        realm.Store.Keep(account, luck);
        return drawn;

        bool IsPlayable(Drop drop) => drop.Card.GodType == God.None || gods.Contains((int)drop.Card.GodType);

        // Of the rarer ones his gods have few: better one of another god than the same again.
        bool IsForNewcomers(Drop drop) => IsPlayable(drop) && (drop.Rarity == 0 || Count(drop, owned) == 0);
    }

    private bool IsDropped(CardData card)
        => realm.Catalogue.IsDrawn(card) && (card.GodType == God.None || realm.Records.Gods.GetValueOrDefault(card.GodType)?.Availability == GodAvailability.AllUsers);

    private Drop? Describe(CardData card)
    {
        if (realm.Catalogue.GetMainTradingCard(card.Id) is not { } main)
            return null;
        uint foil = realm.Records.TradingCards.Values.FirstOrDefault(t => t.DataId == card.Id && t.IsFoil)?.Id.Value ?? 0;
        return new(card, Math.Min((int)card.Rarity, s_ellundic.Length - 1), main.Id.Value, foil);
    }

    private int DrawRarity(double[] chances)
    {
        double at = realm.Chance.NextDouble() * chances.Sum();
        int rarity = 0;
        while (rarity < chances.Length - 1 && (at -= chances[rarity]) >= 0)
            rarity++;
        return rarity;
    }

    /// <summary>
    /// What the player has often enough only comes when nothing of its rarity is missing, and a second one only after the first of all.
    /// </summary>
    /// <param name="drawn">What the packet holds already. It doesn't come twice.</param>
    private uint DrawCard(int rarity, Func<CardData, bool>? preferred, Func<Drop, bool>? isWanted, Dictionary<uint, int> owned, List<uint> drawn)
    {
        var drops = Drops.FindAll(d => d.Rarity == rarity && !drawn.Contains(d.Main) && !drawn.Contains(d.Foil));
        // Before its day a card only comes where there is no other.
        if (drops.Exists(d => d.Card.IsVisibleInCollection(realm.Now)))
            drops.RemoveAll(d => !d.Card.IsVisibleInCollection(realm.Now));
        if (preferred != null && drops.Exists(d => preferred(d.Card)))
            drops.RemoveAll(d => !preferred(d.Card));
        if (drops.Count == 0)
            throw new InvalidOperationException($"There is no card of the rarity {rarity} to put into a packet.");
        var missing = drops.FindAll(d => Count(d, owned) < realm.Catalogue.Configuration.GetMaxPerDeck(d.Card.Rarity));
        if (isWanted != null && missing.Exists(d => isWanted(d)))
        {
            drops.RemoveAll(d => !isWanted(d));
            missing.RemoveAll(d => !isWanted(d));
        }
        var plain = drops.FindAll(d => d.Foil != 0 && !owned.ContainsKey(d.Foil));
        if (plain.Count > 0 && realm.Chance.NextDouble() < (missing.Count > 0 ? FOIL : s_spareFoil[rarity]))
            return Any(plain).Foil;
        if (missing.Count == 0)
            return Any(drops).Main;
        int fewest = missing.Min(d => Count(d, owned));
        return Any(missing.FindAll(d => Count(d, owned) == fewest)).Main;
    }

    private static int Count(Drop drop, Dictionary<uint, int> owned) => owned.GetValueOrDefault(drop.Main) + owned.GetValueOrDefault(drop.Foil);

    private T Any<T>(List<T> from) => from[realm.Chance.Next(from.Count)];

    /// <param name="Cards">The chances of each card.</param>
    /// <param name="Patience">An ellundic card comes with this packet at the latest.</param>
    private sealed record Packet(double[][] Cards, int Patience)
    {
        /// <summary>What all cards but the first are like.</summary>
        public Func<CardData, bool>? Prefers { get; init; }
    }

    /// <param name="Rarity">Infinite cards come as ellundic ones.</param>
    /// <param name="Main">The usual printing.</param>
    /// <param name="Foil">0 for a card that never shines.</param>
    private sealed record Drop(CardData Card, int Rarity, uint Main, uint Foil);
}
