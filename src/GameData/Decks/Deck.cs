using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.Decks;

/// <summary>Tells a player's own decks from the presets; both are named by a GUID.</summary>
public readonly record struct DeckIdentifier(DeckPresetId DeckId, bool IsCustom);

/// <summary>A deck outside fights: a god and cards in the order in which they were added, with counts that are kept in step.</summary>
public sealed class Deck
{
    private readonly CardCatalogue m_cards;
    private readonly DeckIdentifier m_identifier;
    private readonly List<TradingCardId> m_cardGuids = [];

    // An entry that was there once stays, at 0 in the end: the share code carries it.
    private readonly Dictionary<CardDataId, int> m_cardCount = [];
    private readonly Dictionary<TradingCardId, int> m_tradingCardCount = [];
    private readonly Dictionary<TradingCardId, int> m_ellundicCardCount = [];
    private readonly Dictionary<CardVariantId, int> m_cardVariantCount = [];

    /// <exception cref="ArgumentException">A card is unknown.</exception>
    public Deck(CardCatalogue cards, DeckIdentifier identifier, God god, string? name, IEnumerable<TradingCardId> cardIds)
    {
        m_cards = cards;
        m_identifier = identifier;
        God = god;
        Name = name;
        foreach (var card in cardIds)
            addCard(card);
    }

    public DeckPresetId Id => m_identifier.DeckId;
    public bool IsCustom => m_identifier.IsCustom;
    public God God { get; }
    public string? Name { get; set; }

    /// <summary>The cards that the deck is built from.</summary>
    public CardCatalogue Cards => m_cards;

    public IReadOnlyList<TradingCardId> CardGuids => m_cardGuids;
    public IReadOnlyDictionary<TradingCardId, int> TradingCardCount => m_tradingCardCount;

    /// <summary>A foil and a normal printing of a card count together.</summary>
    public IReadOnlyDictionary<CardDataId, int> CardCount => m_cardCount;

    public static Deck Preset(CardCatalogue cards, DeckPresetId id, God god, string? name, IEnumerable<TradingCardId> cardIds)
        => new(cards, new(id, IsCustom: false), god, name, cardIds);

    public static Deck Custom(CardCatalogue cards, DeckPresetId id, God god, string? name, IEnumerable<TradingCardId> cardIds)
        => new(cards, new(id, IsCustom: true), god, name, cardIds);

    public static Deck Custom(CardCatalogue cards, God god, string? name, IEnumerable<TradingCardId> cardIds) => Custom(cards, Guid.NewGuid(), god, name, cardIds);

    public static Deck Custom(CardCatalogue cards, God god, string? name) => Custom(cards, god, name, []);

    /// <summary>Whether a player would call two decks the same: god, name and the order of the cards.</summary>
    public static bool ContentEquals(Deck a, Deck b) => a.God == b.God && a.Name == b.Name && a.m_cardGuids.SequenceEqual(b.m_cardGuids);

    public bool HasSameCards(Deck other) => m_cardGuids.OrderBy(static c => c.Value).SequenceEqual(other.m_cardGuids.OrderBy(static c => c.Value));

    /// <summary>Reads a share code as a new deck of the player.</summary>
    /// <exception cref="FormatException">The text is no share code, or names a god or a card that doesn't exist.</exception>
    public static Deck DecodeDeck(CardCatalogue cards, string code)
    {
        var (god, ids) = ShareCode.Decode(code);
        foreach (var id in ids)
        {
            if (cards.GetCardData(id) == null)
                throw new FormatException($"The share code names the card {id}, which doesn't exist.");
        }
        return Custom(cards, god, "", ids);
    }

    public string EncodeDeck() => ShareCode.Encode(God, m_tradingCardCount);

    public Deck Copy() => new(m_cards, m_identifier, God, Name, m_cardGuids);

    public void addCard(TradingCardId card)
    {
        Count(card, 1);
        m_cardGuids.Add(card);
    }

    public void removeCard(TradingCardId card)
    {
        if (m_cardGuids.Remove(card))
            Count(card, -1);
    }

    public int GetTradingCardOccurenceNumber(TradingCardId card) => m_tradingCardCount.GetValueOrDefault(card);
    public int GetCardOccurenceNumber(CardDataId card) => m_cardCount.GetValueOrDefault(card);
    public IEnumerable<CardVariantId> GetCardVariants() => m_cardVariantCount.Keys;
    public int getEllundicCardsCount() => m_ellundicCardCount.Values.Sum();

    /// <summary>How many cards of the deck are levels of evolutive cards.</summary>
    public int GetCardVariantCount() => m_cardVariantCount.Values.Sum();

    public int GetCardVariantsCount(CardVariantId variant) => m_cardVariantCount.GetValueOrDefault(variant);

    public ManaCurve getManaCurve(IReadOnlyCollection<TradingCardId>? preview = null) => new(m_cards, m_cardGuids, preview ?? []);

    private void Count(TradingCardId card, int change)
    {
        var data = m_cards.GetCardData(card) ?? throw new ArgumentException($"The card {card} is unknown.");
        Change(m_tradingCardCount, card, change);
        Change(m_cardCount, data.Id, change);
        if (data.Rarity == CardRarity.Ellundic)
            Change(m_ellundicCardCount, card, change);
        if (m_cards.GetCardVariant(data.Id) is { } variant)
            Change(m_cardVariantCount, variant.Id, change);
    }

    private static void Change<T>(Dictionary<T, int> counts, T key, int change) where T : struct => counts[key] = Math.Max(0, counts.GetValueOrDefault(key) + change);
}
