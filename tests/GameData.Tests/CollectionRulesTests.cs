/*
 * Checks whether a player may craft, recycle or roll back a card, and how the card is displayed.
 * The constructor builds a small catalogue in which each constant names a card with one special
 * origin, and gives CollectionRules both the catalogue and the player's holdings, which are the
 * same TestCards object. Each test then sets what the player owns and asks the rules, so the rules
 * have to look up holdings at the time of the call.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace GameData.Tests;

public class CollectionRulesTests
{
    private const uint COMMON = 1, EXCLUSIVE = 2, PRESET = 3, BASE = 4, LEVEL_UP = 5, GIFT = 6, SHEET = 7, GOLD = 8;
    /// <summary>
    /// Added to a card's number, this gives the number of its foil version.
    /// </summary>
    private const uint FOIL = TestCards.FOIL;

    private readonly TestCards m_cards = new();
    private readonly CollectionRules m_rules;

    public CollectionRulesTests()
    {
        foreach (uint id in new[] { COMMON, EXCLUSIVE, PRESET, GIFT, SHEET })
            m_cards.Add<SpellCardData>(id);
        m_cards.Add<SummonCardData>(BASE, CardRarity.Infinite);
        m_cards.Add<SummonCardData>(LEVEL_UP, CardRarity.Infinite);
        m_cards.Add<SpellCardData>(GOLD, CardRarity.Gold);
        m_cards.Records.Cards[EXCLUSIVE].Exclusivity = ExclusivityType.Draft;
        // BASE is in the preset deck as well, yet the rows below treat it as an infinite card and
        // never answer IsPresetCard for it.
        m_cards.Records.DeckPresets.Add(Guid.NewGuid(), new() { UnlockedDeck = true, TradingCardIds = [PRESET, BASE] });
        m_cards.AddOffering(1, new CardGainOfferingDetailsData(GIFT));
        m_cards.AddOffering(2, new CardGainOfferingDetailsData(COMMON));
        // The second level brings LEVEL_UP and both offerings, so GIFT and COMMON are each the
        // gift of a level. Only the first offering makes its card unavailable elsewhere.
        m_cards.AddEvolutive(1, (BASE, []), (LEVEL_UP, [1, 2]));
        m_cards.Records.OfferingSheets.Add(1, new(1, new CardListRewardItemData { TradingCardIds = [SHEET] }));
        m_rules = new(m_cards.Catalogue, m_cards);
    }

    private TradingCard Card(uint id) => m_cards.Records.TradingCards[id];

    /// <summary>
    /// A plain common card costs 40 fragments and its foil 160; the starting fragments cover the
    /// first but not the second. A refusal by origin is told before one for lack of fragments, as
    /// the foil of EXCLUSIVE shows.
    /// </summary>
    [Theory]
    [InlineData(COMMON, 0, CraftAvailability.Ok)]
    [InlineData(COMMON, 3, CraftAvailability.AlreadyMaxedOut)]
    [InlineData(COMMON + FOIL, 0, CraftAvailability.NotEnoughResources)]
    [InlineData(EXCLUSIVE, 1, CraftAvailability.CantCraftTournamentCards)]
    [InlineData(EXCLUSIVE + FOIL, 0, CraftAvailability.CantCraftTournamentCards)]
    [InlineData(PRESET, 0, CraftAvailability.IsPresetCard)]
    [InlineData(BASE, 0, CraftAvailability.NotEnoughResources)] // it was rolled back, and has its price
    [InlineData(LEVEL_UP, 0, CraftAvailability.OnlyAvailableThroughEvolutiveCards)]
    [InlineData(GIFT, 0, CraftAvailability.OnlyAvailableThroughEvolutiveCards)]
    [InlineData(SHEET, 0, CraftAvailability.OnlyAvailableThroughOfferingPageCompletion)]
    [InlineData(GOLD, 0, CraftAvailability.Ok)] // without a price
    public void Crafting(uint card, int owned, CraftAvailability expected)
    {
        m_cards.Owned[card] = owned;
        Assert.Equal(expected, m_rules.CanBeCrafted(Card(card)));
    }

    [Theory]
    [InlineData(EXCLUSIVE)]
    [InlineData(PRESET)]
    public void Who_owns_a_rare_card_may_craft_its_foil(uint card)
    {
        // This is exactly the price of a foil, so having just enough is enough.
        m_cards.Fragments = 160;
        // The copy owned is the plain one; it opens the way to the foil, which the Crafting rows
        // refuse to a player who owns none.
        m_cards.Owned[card] = 1;
        Assert.Equal(CraftAvailability.Ok, m_rules.CanBeCrafted(Card(card + FOIL)));
    }

    /// <summary>
    /// Of a preset or exclusive card three plain copies have to stay: with 3 the answer is a
    /// refusal, with 4 one may go. A foil of an exclusive card may go even when it is the only one.
    /// The bonus flag is added only when recycling is allowed.
    /// </summary>
    [Theory]
    [InlineData(COMMON, 1, false, RecycleAvailability.Ok)]
    [InlineData(COMMON, 1, true, RecycleAvailability.Ok | RecycleAvailability.RecycleBonus)]
    [InlineData(COMMON, 0, true, RecycleAvailability.NotEnoughCardsAvailable)]
    [InlineData(PRESET, 3, false, RecycleAvailability.IsPresetCard)]
    [InlineData(PRESET, 4, false, RecycleAvailability.Ok)]
    [InlineData(EXCLUSIVE, 3, false, RecycleAvailability.CantRecycleTournamentCards)]
    [InlineData(EXCLUSIVE, 4, false, RecycleAvailability.Ok)]
    [InlineData(EXCLUSIVE + FOIL, 1, false, RecycleAvailability.Ok)]
    public void Recycling(uint card, int owned, bool recyclable, RecycleAvailability expected)
    {
        Own(card, owned, recyclable);
        Assert.Equal(expected, m_rules.CanBeRecycled(Card(card)));
    }

    /// <summary>
    /// Unlike in recycling, the bonus flag is joined to the refusal when no copy is owned.
    /// Exclusivity is tested before rarity, so EXCLUSIVE is not told that only infinite cards
    /// qualify.
    /// </summary>
    [Theory]
    [InlineData(BASE, 1, false, RecycleAvailability.Ok)]
    [InlineData(BASE, 0, true, RecycleAvailability.NotEnoughCardsAvailable | RecycleAvailability.RecycleBonus)]
    [InlineData(COMMON, 1, true, RecycleAvailability.OnlyInfiniteCanBeRollbacked)]
    [InlineData(EXCLUSIVE, 1, false, RecycleAvailability.CantRecycleTournamentCards)]
    public void Rolling_back(uint card, int owned, bool recyclable, RecycleAvailability expected)
    {
        Own(card, owned, recyclable);
        Assert.Equal(expected, m_rules.CanBeRollbacked(Card(card)));
    }

    [Theory]
    [InlineData(BASE, CardDisplayType.InfiniteLvl1)]
    [InlineData(LEVEL_UP, CardDisplayType.InfiniteLvl23)]
    [InlineData(GIFT, CardDisplayType.OfferingReward)]
    [InlineData(SHEET, CardDisplayType.OfferingQuennelReward)]
    [InlineData(COMMON, CardDisplayType.Regular)] // a card that comes second with a level is had elsewhere too
    public void Display(uint card, CardDisplayType expected) => Assert.Equal(expected, m_rules.DisplayType(Card(card)));

    [Fact]
    public void Every_exclusive_kind_has_its_own_refusals()
    {
        // A new exclusive kind that is given no refusal, or shares one with another kind, makes
        // the distinct count fall short of the number of kinds.
        var kinds = Enum.GetValues<ExclusivityType>().Where(e => e != ExclusivityType.None).ToList();
        Assert.Equal(kinds.Count, kinds.Select(e => e.ToCraftAvailability()).Where(a => !a.Is(CraftAvailability.Ok)).Distinct().Count());
        Assert.Equal(kinds.Count, kinds.Select(e => e.ToRecycleAvailability()).Where(a => a != RecycleAvailability.None).Distinct().Count());
    }

    private void Own(uint card, int owned, bool recyclable)
    {
        m_cards.Owned[card] = owned;
        // The mark is kept by card and not by trading card, so a plain card and its foil share it.
        if (recyclable)
            m_cards.Recyclable.Add(Card(card).DataId);
    }
}
