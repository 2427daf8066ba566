using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.EvolutiveCards;

/// <summary>How far a player has brought an evolutive card.</summary>
public sealed class EvolutiveCard
{
    public EvolutiveCard(CardCatalogue cards, EvolutiveCardId id, int xp)
    {
        Id = id;
        Xp = xp;
        Level = EvolutiveCardsHelper.GetLevelAtXp(xp);
        Data = cards.GetEvolutiveCard(id);
        if (Data == null)
            Log.Error($"no card with id={id}");
    }

    /// <summary>Null when the card is unknown.</summary>
    public EvolutiveCardData? Data { get; }

    public EvolutiveCardId Id { get; }
    public int Level { get; }
    public int Xp { get; }

    public bool IsMaxLevel => Level >= EvolutiveCardsHelper.MAX_LEVEL;

    /// <summary>The states that the server reports, all of them or none.</summary>
    /// <exception cref="FormatException">An entry lacks its card or its experience.</exception>
    public static List<EvolutiveCard> From(CardCatalogue cards, EvolutiveCardsXpEvent e) => [.. e.CardXp.Select(xp => From(cards, xp))];

    public static EvolutiveCard From(CardCatalogue cards, EvolutiveCardsXpEvent.Types.EvolutiveCardXp entry)
        => entry is { EvolutiveCardId: { } id, Xp: { } xp } ? new(cards, id, (int)Math.Min(xp, int.MaxValue)) : throw new FormatException("An evolutive card without its id or experience.");

    /// <summary>-1 at the last level.</summary>
    public int GetXpForNextLevel() => EvolutiveCardsHelper.GetXpForLevel(Level + 1);

    /// <summary>The offerings of all levels reached.</summary>
    public IEnumerable<OfferingId> GetUnlockedOfferingIds() => Data?.GetUnlockedOfferingIds(Level) ?? [];
}

public static class EvolutiveCardDataExtensions
{
    /// <summary>The offerings from the first level up to this one.</summary>
    public static IEnumerable<OfferingId> GetUnlockedOfferingIds(this EvolutiveCardData card, int level)
        => card.Levels.Take(level + 1).SelectMany(l => l.Offerings);

    /// <summary>The card that the next level brings; null when it brings none.</summary>
    public static CardDataId? GetUnlockedCardId(this EvolutiveCardData card, int level)
        => level >= 0 && level < card.Levels.Count - 1 && card.Levels[level + 1].RelatedCardId is var next && next != card.Levels[level].RelatedCardId ? next : null;
}
