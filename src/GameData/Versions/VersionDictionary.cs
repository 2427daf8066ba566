using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.Versions;

/// <summary>The cards that a version of the game changed.</summary>
/// <param name="ModifiedCards">Those that are shown as changed, god by god.</param>
/// <param name="RecyclableCards">Those whose owners may recycle them without a loss for a while.</param>
public sealed record VersionModifications(VersionId Id, IReadOnlyList<CardDataId> ModifiedCards, IReadOnlyList<CardDataId> RecyclableCards);

public sealed class VersionDictionary
{
    private readonly Dictionary<VersionId, VersionModifications> m_modifications = [];

    public void Init(CardCatalogue cards)
    {
        m_modifications.Clear();
        var changes = cards.Cards.SelectMany(card => card.VersionModifications.Select(change => (Card: card, Change: change)));
        foreach (var version in changes.GroupBy(c => c.Change.VersionId))
        {
            var modified = version.Where(c => c.Change.Visible).Select(c => c.Card).Distinct()
                .OrderBy(c => c.GodType).ThenBy(c => c.Rarity).ThenBy(c => c.CostAP).ThenBy(c => c.Id.Value).Select(c => c.Id);
            var recyclable = version.Where(c => c.Change.Recyclable && c.Card.Exclusivity == ExclusivityType.None).Select(c => OwnedCard(cards, c.Card.Id))
                .Where(c => !cards.PresetCards.Contains(c)).Distinct();
            m_modifications.Add(version.Key, new(version.Key, [.. modified], [.. recyclable]));
        }
    }

    /// <exception cref="KeyNotFoundException">No card names the version.</exception>
    public VersionModifications Get(VersionId version) => m_modifications[version];

    /// <summary>Null when no card names the version.</summary>
    public VersionModifications? Find(VersionId version) => m_modifications.GetValueOrDefault(version);

    // A card that only comes with a level is recycled as the card with which its levels begin.
    private static CardDataId OwnedCard(CardCatalogue cards, CardDataId card)
        => cards.LevelUpOnlyTradingCards.TryGetValue(card, out var evolutive) && cards.GetEvolutiveCard(evolutive) is { Levels: [var first, ..] } ? first.RelatedCardId : card;
}
