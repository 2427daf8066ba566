using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.EvolutiveCards;

/// <summary>What a player gets and loses by rolling an evolutive card back.</summary>
/// <param name="InfiniteCardLoss">How many cards of its levels are lost.</param>
/// <param name="EllundicCardsLoss">The cards that offerings of its levels gave, lost too.</param>
public sealed record EvolutiveCardRollbackResult(
    int ZubelGain, int FragmentGain, int InfiniteCardLoss, List<CardDataId> EllundicCardsLoss, bool HasOfferings, List<string> OfferingDescriptions);

public static class EvolutiveCardHelper
{
    /// <summary>What the lessons for so much experience cost.</summary>
    public static int PriceOf(int xp) => Math.Min(xp, EvolutiveCardsHelper.XP_AT_MAX_LEVEL) / EvolutiveCardsHelper.XP_GAIN * EvolutiveCardsHelper.ZUBEL_COST;

    /// <param name="state">The player's card; null when it was never levelled.</param>
    /// <param name="describe">The text of a reward.</param>
    public static EvolutiveCardRollbackResult ComputeEvolutiveCardRollBack(
        CardCatalogue cards, ICardCollection player, EvolutiveCardId id, EvolutiveCard? state, bool foil, Func<AbstractRewardItemData, string> describe)
    {
        var data = cards.GetEvolutiveCard(id) ?? throw new ArgumentException($"The evolutive card {id} is unknown.");
        var card = cards.GetCardData(data.Levels[0].RelatedCardId) ?? throw new ArgumentException($"The evolutive card {id} has no base card.");
        bool refunded = player.IsRecyclable(card.Id);
        int fragments = refunded ? cards.Configuration.GetBuyingPrice(card.Rarity, foil) : cards.Configuration.GetSellingPrice(card.Rarity, foil);

        int level = state?.Level ?? 0;
        var offerings = data.GetUnlockedOfferingIds(level).ToList();
        var details = offerings.Select(o => cards.GetOffering(o)?.Details).ToList();
        return new(
            refunded ? PriceOf(state?.Xp ?? 0) : 0,
            fragments,
            data.Levels.Take(level + 1).Select(l => l.RelatedCardId).Distinct().Count(),
            [.. details.OfType<CardGainOfferingDetailsData>().Select(d => d.CardId)],
            offerings.Count > 0,
            [.. details.OfType<TreasureOfferingDetailsData>().Select(d => describe(d.Reward))]);
    }
}
