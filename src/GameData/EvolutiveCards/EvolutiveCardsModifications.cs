/*
 * Pairs the present state of evolutive cards with their earlier experience and derives the rewards
 * of the levels gained. The constructor runs FindRewards once for each modification, which fills
 * the two reward lists. Concat builds a new instance from merged modifications, so rewards are
 * worked out again over the wider span instead of being joined.
 */
using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.EvolutiveCards;

public sealed record EvolutiveCardModification(EvolutiveCard Card, int PreviousXp)
{
    /// <summary>
    /// With 450 before and 950 now, the level went from 1 to 3.
    /// </summary>
    public int PreviousLevel => EvolutiveCardsHelper.GetLevelAtXp(PreviousXp);

    public bool IsNewLevel => Card.Level > PreviousLevel;
}

/// <summary>Something that a level of an evolutive card brought.</summary>
public sealed record EvolutiveCardReward<T>(EvolutiveCardData EvolutiveCard, int Level, T Data);

/// <summary>How the evolutive cards of a player changed in one or more matches, and what their new levels brought.</summary>
public sealed class EvolutiveCardsModifications : IReadOnlyCollection<EvolutiveCardModification>
{
    private readonly CardCatalogue m_cards;
    private readonly List<EvolutiveCardModification> m_modifications;
    private readonly HashSet<TradingCardId> m_playedTradingCards;

    public EvolutiveCardsModifications(CardCatalogue cards, bool initial, IEnumerable<EvolutiveCardModification> modifications, IEnumerable<TradingCardId> played)
    {
        m_cards = cards;
        Initial = initial;
        // Copied, so that a lazy sequence such as the one from Concat is evaluated once.
        m_modifications = [.. modifications];
        m_playedTradingCards = [.. played];
        foreach (var modification in m_modifications)
            FindRewards(modification);
    }

    /// <summary>Starting values after sign-in, which are no news.</summary>
    public bool Initial { get; }

    public List<EvolutiveCardReward<OfferingData>> UnlockedOfferings { get; } = [];
    public List<EvolutiveCardReward<TradingCardId>> UnlockedTradingCardIds { get; } = [];

    public int Count => m_modifications.Count;
    /// <summary>
    /// Goes by the rewards found: a new level that brought neither an offering nor a card leaves
    /// this false.
    /// </summary>
    public bool HasLevelUps => UnlockedOfferings.Count + UnlockedTradingCardIds.Count > 0;

    public bool HasPlayedCard(TradingCardId card) => m_playedTradingCards.Contains(card);

    /// <summary>
    /// Covers all levels reached so far, unlike UnlockedOfferings, which holds only what the
    /// changes brought.
    /// </summary>
    public IEnumerable<OfferingId> GetUnlockedOfferingIds() => m_modifications.SelectMany(m => m.Card.GetUnlockedOfferingIds());

    /// <summary>Both as one: each card from its least to its most experience.</summary>
    public EvolutiveCardsModifications Concat(EvolutiveCardsModifications? other)
    {
        if (other == null)
            return this;
        // A card that went from 100 to 300 and then from 300 to 600 becomes one change from 100 to
        // 600, level 0 to 2.
        var merged = m_modifications.Concat(other.m_modifications).GroupBy(m => m.Card.Id)
            .Select(g => new EvolutiveCardModification(new(m_cards, g.Key, g.Max(m => m.Card.Xp)), g.Min(m => m.PreviousXp)));
        return new(m_cards, initial: false, merged, m_playedTradingCards.Union(other.m_playedTradingCards));
    }

    public IEnumerator<EvolutiveCardModification> GetEnumerator() => m_modifications.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    // Only the level reached counts, not those passed on the way.
    private void FindRewards(EvolutiveCardModification modification)
    {
        int before = modification.PreviousLevel, now = modification.Card.Level;
        // No reward without a gain in level, for an unknown card, or for a level that its data
        // doesn't have.
        if (before >= now || modification.Card.Data is not { } data || now >= data.Levels.Count)
            return;
        // OfType drops offerings that the catalogue doesn't know.
        foreach (var offering in data.Levels[now].Offerings.Select(m_cards.GetOffering).OfType<OfferingData>())
        {
            // An offering that gives a card is listed as that card, not as an offering.
            if (offering.Details is CardGainOfferingDetailsData gain)
                Unlock(gain.CardId);
            else
                UnlockedOfferings.Add(new(data, now, offering));
        }
        // Levels can share a card, so it counts as unlocked only if it differs from the one at the
        // earlier level.
        if (data.Levels[before].RelatedCardId != data.Levels[now].RelatedCardId)
            Unlock(data.Levels[now].RelatedCardId);

        void Unlock(CardDataId card)
        {
            // A card without a main trading card is passed over.
            if (m_cards.GetMainTradingCard(card) is { } main)
                UnlockedTradingCardIds.Add(new(data, now, main.Id));
        }
    }
}
