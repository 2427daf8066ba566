using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.Services;

namespace Corvane.ZEP.LocalServer;

/// <summary>Which gods and cards serve players, and how many cards of a kind a deck can hold.</summary>
internal sealed class CardUse(CardSet set)
{
    private readonly Dictionary<TradingCardId, int> m_first = set.Records.DeckPresets.Values.Where(static d => TutorialService.FirstGods.Contains(d.God)).GroupBy(static d => d.God)
        .SelectMany(g => FindFirst(set, g)?.TradingCardIds.CountBy(static c => c) ?? []).GroupBy(static c => c.Key, static c => c.Value).ToDictionary(static c => c.Key, static c => c.Max());

    private readonly HashSet<CardDataId> m_forms = [.. set.Records.EvolutiveCards.Values.SelectMany(static c => c.Levels.Select(static l => l.RelatedCardId).Where(l => l != c.Levels[0].RelatedCardId))];

    public CardCatalogue Catalogue { get; } = new(set.Records);

    private DeckConfigData Limits => set.Records.DeckConfiguration;

    /// <summary>Of the decks of a god the one with which his players begin; of two that would be it, the one that was there before.</summary>
    public static DeckPresetData? FindFirst(CardSet set, IEnumerable<DeckPresetData> decks)
    {
        var choice = decks.Where(static d => d.Selectable).ToList();
        // A copy may bear the god's name, too.
        var own = choice.FindAll(IsOwn);
        return (own.Count > 0 ? own : choice).Aggregate((DeckPresetData?)null, (one, two) => one == null || set.IsAtFault(SourceOf(one), SourceOf(two)) ? two : one);

        string SourceOf(DeckPresetData deck) => set.SourceOf($"deckPresets/{deck.Id}.json")!;
    }

    /// <summary>Whether a deck is called like its god.</summary>
    public static bool IsOwn(DeckPresetData deck) => deck.Name == $"DECK_NAME_{deck.God}".ToUpperInvariant();

    /// <summary>Whether players choose a god, or will once his file is mended.</summary>
    public bool IsPlayed(God god) => CardSetCheck.IsForPlayers(set.Records, god);

    /// <summary>Why no player can put a card into his deck; null when he can.</summary>
    public string? FindObstacle(CardData card)
        => card.IsToken || card.IsDebugCard ? $"no deck can hold it: it has \"{(card.IsToken ? nameof(card.IsToken) : nameof(card.IsDebugCard))}\": true"
            : card.GodType != God.None && !IsPlayed(card.GodType) ? $"it is one of {card.GodType}, whom nobody can play"
            : card.ExtensionId == 0 ? "it has no ExtensionId, so no collection shows it" : null;

    /// <summary>Why nobody needs to be given a card; null for a good gift. What isn't there at all has been told with all references.</summary>
    /// <param name="isSold">Then it is only offered to those who haven't got enough of them.</param>
    public string? FindFault(TradingCardId id, bool isSold)
    {
        if (set.Records.TradingCards.GetValueOrDefault(id) is not { } printed || Catalogue.GetCardData(printed.DataId) is not { } card)
            return null;
        return FindObstacle(card) ?? (m_forms.Contains(card.Id) ? "it comes by itself, with a level of its infinite card"
            : !isSold && m_first.GetValueOrDefault(id) >= Limits.GetMaxPerDeck(card.Rarity) ? $"everybody begins with as many as a deck can hold, by the decks of {string.Join(" and ", TutorialService.FirstGods)}" : null);
    }

    /// <summary>The fewest and the most cards of a kind in a whole deck of one of these gods.</summary>
    /// <param name="gods">Null for all.</param>
    public (int Least, int Most) CountInDeck(Func<CardData, bool> counts, IReadOnlySet<int>? gods)
    {
        var decks = set.Records.Gods.Keys.Where(g => IsPlayed(g) && gods?.Contains((int)g) != false).Select(god =>
        {
            var cards = set.Records.Cards.Values.Where(c => FindObstacle(c) == null && (c.GodType == god || c.GodType == God.None)).ToLookup(counts);
            return (Least: Limits.MaxCardPerDeck - Room(cards[false]), Most: Room(cards[true]));
        }).DefaultIfEmpty((Least: 0, Most: Limits.MaxCardPerDeck)).ToList();
        return (decks.Min(static d => d.Least), decks.Max(static d => d.Most));
    }

    private int Room(IEnumerable<CardData> cards)
    {
        var some = cards.ToLookup(static c => c.Rarity == CardRarity.Infinite);
        int infinite = some[true].GroupBy(c => Catalogue.GetCardVariant(c.Id)).Sum(g => Math.Min(Limits.MaxInfiniteCardVersions, g.Sum(c => Limits.GetMaxPerDeck(c.Rarity))));
        return Math.Min(Limits.MaxCardPerDeck, some[false].Sum(c => Limits.GetMaxPerDeck(c.Rarity)) + Math.Min(Limits.MaxInfiniteCards, infinite));
    }
}
