/*
 * Answers whether a player may craft, recycle or roll back a printing, and how a collection
 * presents it. CollectionRules joins the fixed facts of CardCatalogue with the counts and
 * fragments that ICardCollection reports, and keeps no results between calls. Each public method
 * first resolves the card's data and then runs its tests in order, so moving a test changes which
 * reason is given. Craft answers are single values, compared with Is; recycle answers are flags
 * that can be combined, tested with Has.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.Cards;

public enum CraftAvailability
{
    Ok, NotEnoughResources, AlreadyMaxedOut, OnlyAvailableThroughEvolutiveCards, OnlyAvailableThroughOfferingPageCompletion, IsPresetCard,
    CantCraftCommunityCards, CantCraftTournamentCards, CantCraftTreasureCards, CantCraftPromotionalCards, CantCraftDungeonCards,
}

[Flags]
public enum RecycleAvailability
{
    /// <summary>
    /// Powers of two, so that a verdict and the bonus fit into one value: Ok with RecycleBonus is 1
    /// + 2 = 3.
    /// </summary>
    None = 0, Ok = 1, RecycleBonus = 2, NotEnoughCardsAvailable = 4, OnlyInfiniteCanBeRollbacked = 8, IsPresetCard = 16,
    CantRecycleCommunityCards = 32, CantRecycleTournamentCards = 64, CantRecycleTreasureCards = 128, CantRecyclePromotionalCards = 256,
    CantRecycleDungeonCards = 512,
}

public enum CardDisplayType { Regular, InfiniteLvl1, InfiniteLvl23, OfferingReward, OfferingQuennelReward }

/// <summary>What the rules ask about a player.</summary>
public interface ICardCollection
{
    uint Fragments { get; }

    /// <summary>How many copies of a printing the player owns.</summary>
    int CountOf(TradingCardId card);

    /// <summary>Whether a change of the card is still made good when it is recycled.</summary>
    bool IsRecyclable(CardDataId card);
}

/// <summary>Whether a player may craft, recycle or roll back a card. The first rule that applies decides.</summary>
public sealed class CollectionRules(CardCatalogue cards, ICardCollection player)
{
    public CraftAvailability CanBeCrafted(TradingCard card)
    {
        var data = DataOf(card);
        if (player.CountOf(card.Id) >= cards.Configuration.MaxCardOccurence(data.Rarity))
            return CraftAvailability.AlreadyMaxedOut;
        // The foil of a card that is hard to get may be crafted by those who have the card itself.
        var main = cards.GetMainTradingCard(data.Id);
        // False only for a foil whose main printing exists and is owned. That lifts the
        // exclusivity and preset tests below, while the tests for levels, sheets and price still
        // apply.
        bool restricted = !card.IsFoil || main == null || player.CountOf(main.Id) == 0;
        if (restricted && data.Exclusivity != ExclusivityType.None)
            return data.Exclusivity.ToCraftAvailability();
        // Who has rolled a growing card back may have it again, though it once came with a deck.
        if (restricted && main != null && data.Rarity != CardRarity.Infinite && cards.PresetTradingCards.Contains(main.Id))
            return CraftAvailability.IsPresetCard;
        if (cards.LevelUpOnlyTradingCards.ContainsKey(data.Id))
            return CraftAvailability.OnlyAvailableThroughEvolutiveCards;
        if (ComesWithSheet(card))
            return CraftAvailability.OnlyAvailableThroughOfferingPageCompletion;
        // Having exactly the price is enough: 100 fragments buy a card that costs 100.
        return player.Fragments < cards.Configuration.GetBuyingPrice(data.Rarity, card.IsFoil) ? CraftAvailability.NotEnoughResources : CraftAvailability.Ok;
    }

    public RecycleAvailability CanBeRecycled(TradingCard card)
    {
        var data = DataOf(card);
        // Copies above the maximum may go even when the card came with a preset deck or is
        // exclusive.
        if (!HasTooMany(card, data) && cards.PresetTradingCards.Contains(card.Id))
            return RecycleAvailability.IsPresetCard;
        if (IsBound(card, data))
            return data.Exclusivity.ToRecycleAvailability();
        // The bonus belongs to the second branch, so a player without a copy gets
        // NotEnoughCardsAvailable alone.
        return player.CountOf(card.Id) < 1 ? RecycleAvailability.NotEnoughCardsAvailable : RecycleAvailability.Ok | Bonus(data);
    }

    public RecycleAvailability CanBeRollbacked(TradingCard card)
    {
        var data = DataOf(card);
        if (IsBound(card, data))
            return data.Exclusivity.ToRecycleAvailability();
        if (data.Rarity != CardRarity.Infinite)
            return RecycleAvailability.OnlyInfiniteCanBeRollbacked;
        // Here the brackets add the bonus to either verdict, so 4 + 2 = 6 is possible; test the
        // result with Has, not by equality.
        return (player.CountOf(card.Id) == 0 ? RecycleAvailability.NotEnoughCardsAvailable : RecycleAvailability.Ok) | Bonus(data);
    }

    public CardDisplayType DisplayType(TradingCard card)
    {
        var data = DataOf(card);
        // Asked first, because a card that an offering brings can be in both sets and then counts
        // as a base card.
        if (cards.BaseTradingCards.Contains(data.Id))
            return CardDisplayType.InfiniteLvl1;
        if (cards.LevelUpOnlyTradingCards.ContainsKey(data.Id))
            return data.Rarity == CardRarity.Infinite ? CardDisplayType.InfiniteLvl23 : CardDisplayType.OfferingReward;
        return ComesWithSheet(card) ? CardDisplayType.OfferingQuennelReward : CardDisplayType.Regular;
    }

    /// <summary>
    /// Unknown card data throws, so the four public methods need a card whose data is in the
    /// catalogue.
    /// </summary>
    private CardData DataOf(TradingCard card)
        => cards.GetCardData(card.DataId) ?? throw new ArgumentException($"The card data {card.DataId} of the trading card {card.Id} is unknown.");

    /// <summary>
    /// Strictly more than the maximum: with a maximum of 3, the fourth copy is the first surplus
    /// one. Crafting already stops at 3.
    /// </summary>
    private bool HasTooMany(TradingCard card, CardData data) => player.CountOf(card.Id) > cards.Configuration.MaxCardOccurence(data.Rarity);

    private bool IsBound(TradingCard card, CardData data) => !HasTooMany(card, data) && data.Exclusivity != ExclusivityType.None && !card.IsFoil;

    /// <summary>
    /// A sheet number of 0 counts as no sheet.
    /// </summary>
    private bool ComesWithSheet(TradingCard card) => cards.UnlockedCardsPerSheet.TryGetValue(card.Id, out var sheet) && sheet != 0;

    private RecycleAvailability Bonus(CardData data) => player.IsRecyclable(data.Id) ? RecycleAvailability.RecycleBonus : RecycleAvailability.None;
}

public static class AvailabilityExtensions
{
    public static bool Is(this CraftAvailability value, CraftAvailability other) => value == other;

    /// <summary>
    /// Demands all the given flags at once; asking for None is true of any value.
    /// </summary>
    public static bool Has(this RecycleAvailability value, RecycleAvailability flags) => (value & flags) == flags;

    public static CraftAvailability ToCraftAvailability(this ExclusivityType exclusivity) => exclusivity switch
    {
        ExclusivityType.Community => CraftAvailability.CantCraftCommunityCards,
        ExclusivityType.Promotional => CraftAvailability.CantCraftPromotionalCards,
        ExclusivityType.Draft => CraftAvailability.CantCraftTournamentCards,
        ExclusivityType.Dungeon => CraftAvailability.CantCraftDungeonCards,
        ExclusivityType.Treasure => CraftAvailability.CantCraftTreasureCards,
        _ => CraftAvailability.Ok,
    };

    public static RecycleAvailability ToRecycleAvailability(this ExclusivityType exclusivity) => exclusivity switch
    {
        ExclusivityType.Community => RecycleAvailability.CantRecycleCommunityCards,
        ExclusivityType.Promotional => RecycleAvailability.CantRecyclePromotionalCards,
        ExclusivityType.Draft => RecycleAvailability.CantRecycleTournamentCards,
        ExclusivityType.Dungeon => RecycleAvailability.CantRecycleDungeonCards,
        ExclusivityType.Treasure => RecycleAvailability.CantRecycleTreasureCards,
        _ => RecycleAvailability.None,
    };
}
