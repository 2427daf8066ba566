using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What a draft offers: as many cards as a pick shows, of which three are taken, until the deck is full.</summary>
public sealed class DraftOffers(FightCards cards, CardCatalogue catalogue)
{
    public const int OFFERED = 8, TAKEN = 3;

    // How often in 100 a card of a rarity may lie in an offer of all rarities. The god's own best cards would be in every deck else.
    private static readonly int[] s_chances = [100, 70, 35, 12, 12];

    private List<CardData>? m_cards;

    private HashSet<(God, CardDataId)>? m_written;

    private List<CardData> Cards => m_cards ??= [.. cards.Records.Cards.Values.Where(IsOffered).OrderBy(c => c.Id.Value)];

    /// <summary>What the written decks of each god hold.</summary>
    private HashSet<(God, CardDataId)> Written => m_written ??= [.. cards.Records.DeckPresets.Values.Where(d => !DungeonRoom.IsBossDeck(d))
        .SelectMany(d => d.TradingCardIds.Select(c => (d.God, cards.DataOf(c)?.Id ?? default)))];

    private IReadOnlyList<CardPool> Pools => cards.Records.CardPoolConfiguration.CardPools;

    public int DeckSize => cards.Records.DeckConfiguration.MaxCardPerDeck;

    /// <summary>The next offer for a deck. It has fewer cards when the deck can't take more.</summary>
    public List<TradingCardId> Draw(God god, IReadOnlyList<TradingCardId> deck, Random chance)
    {
        var held = deck.CountBy(c => cards.DataOf(c)?.Id ?? default).ToDictionary();
        var pool = PoolOf(deck.Count);
        bool isByRarity = pool?.Criteria.Exists(c => c is RarityCardPoolCriteria) == true;
        var fitting = Cards.FindAll(c => (c.GodType == god || c.GodType == God.None) && RoomFor(c) > 0);
        var right = fitting.FindAll(c => pool == null || pool.Criteria.TrueForAll(r => Meets(c, r)));
        var up = Shuffle(right.FindAll(c => isByRarity || chance.Next(100) < s_chances[(int)c.Rarity]));
        var offer = new List<CardData>();
        // Half of it belongs to the god, as far as he has so many cards. A second copy comes only when there are no other kinds.
        Add(up.Where(c => c.GodType == god).Take(OFFERED / 2), 1);
        Add(up, 1);
        Add(Shuffle(right), 1);
        Add(Shuffle(right), 2);
        // There must be something to choose from: then what comes nearest to the pool.
        Add(Shuffle(fitting).OrderByDescending(c => c.Rarity), 1);
        return [.. Shuffle(offer).Select(c => cards.PrintingOf(c.Id))];

        void Add(IEnumerable<CardData> some, int copies)
            => offer.AddRange(some.Where(c => offer.Count(o => o == c) < Math.Min(copies, RoomFor(c))).ToList().Take(OFFERED - offer.Count));

        int RoomFor(CardData card) => cards.Records.DeckConfiguration.GetMaxPerDeck(card.Rarity) - held.GetValueOrDefault(card.Id);

        List<CardData> Shuffle(List<CardData> some) => [.. some.OrderBy(_ => chance.Next())];
    }

    /// <summary>A whole deck, as a computer player picks it.</summary>
    public List<TradingCardId> MakeDeck(God god, Random chance)
    {
        var deck = new List<TradingCardId>();
        while (deck.Count < DeckSize && Draw(god, deck, chance) is { Count: > 0 } offer)
            deck.AddRange(Pick(god, deck, offer));
        return deck;
    }

    /// <summary>
    /// First what a written deck of the god holds, with an eye on costs that the deck lacks. Who goes by rarity leaves out the plain cards on which
    /// some gods rest.
    /// </summary>
    public List<TradingCardId> Pick(God god, IReadOnlyList<TradingCardId> deck, IReadOnlyList<TradingCardId> offer)
    {
        var costs = deck.CountBy(CostOf).ToDictionary();
        return [.. offer.OrderByDescending(c => (Written.Contains((god, cards.DataOf(c)!.Id)) ? 1 : 0) - 0.25 * costs.GetValueOrDefault(CostOf(c)))
            .Take(Math.Min(TAKEN, DeckSize - deck.Count))];

        int CostOf(TradingCardId card) => cards.DataOf(card)!.CostAP;
    }

    /// <summary>The pool from which a deck of this size goes on; null behind the last one.</summary>
    private CardPool? PoolOf(int count) => Pools.FirstOrDefault(p => (count -= p.Quantity) < 0);

    private bool IsOffered(CardData card) => catalogue.IsDrawn(card) && cards.PrintingOf(card.Id).Value != 0;

    internal static bool Meets(CardData card, CardPoolCriteria criterion) => criterion switch
    {
        CardTypeCardPoolCriteria types => types.CardTypes.Contains(card.CardType),
        RarityCardPoolCriteria rarities => rarities.Rarities.Contains(card.Rarity),
        _ => true,
    };
}
