/*
 * Checks how experience raises an evolutive card, what a level brings, how changes from matches
 * are joined, and what rolling a card back returns and takes. All tests use evolutive card 7 from
 * the constructor. Changes builds a step from one amount of experience to another, and RollBack
 * undoes a state; both exist so that a test states only the numbers it is about.
 */
using com.corvane.zep.data;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace GameData.Tests;

public class EvolutiveCardTests
{
    private readonly TestCards m_cards = new();

    public EvolutiveCardTests()
    {
        foreach (uint id in new uint[] { 1, 2, 3, 9 })
            m_cards.Add<SummonCardData>(id, CardRarity.Infinite);
        m_cards.AddOffering(1, new BookOfferingDetailsData());
        m_cards.AddOffering(2, new TreasureOfferingDetailsData(new ZubelRewardItemData(50, 50)));
        m_cards.AddOffering(3, new CardGainOfferingDetailsData(9));
        // The nine entries are levels 0 to 8, each with its card and its offerings. Card 1 stays
        // for two levels, then 2 and 3 follow, and from level 4 on nothing new comes.
        m_cards.AddEvolutive(7, (1, []), (1, [1]), (2, [2]), (3, [3, 1]), (3, []), (3, []), (3, []), (3, []), (3, []));
    }

    /// <summary>
    /// A level begins at its exact threshold: 199 is still level 0 and 200 is level 1. Below zero
    /// counts as level 0, and from 5000 on the level stays 8.
    /// </summary>
    [Theory]
    [InlineData(-5, 0)]
    [InlineData(199, 0)]
    [InlineData(200, 1)]
    [InlineData(4999, 7)]
    [InlineData(5000, 8)]
    [InlineData(9000, 8)]
    public void Experience_makes_levels(int xp, int level)
    {
        Assert.Equal(level, EvolutiveCardsHelper.GetLevelAtXp(xp));
        // An amount of 30 is enough below the last level, and 29 never is.
        Assert.Equal(level < 8, EvolutiveCardsHelper.CanBuyXpGain(level, 30));
        Assert.False(EvolutiveCardsHelper.CanBuyXpGain(level, 29));
        Assert.Equal(EvolutiveCardsHelper.GetXpForLevel(level + 1), new EvolutiveCard(m_cards.Catalogue, 7, xp).GetXpForNextLevel());
    }

    [Fact]
    public void Only_the_level_reached_brings_something()
    {
        // This goes from level 1 to level 3 in one step, so level 2 is passed without being the
        // level reached.
        var changes = Changes(450, 950);

        Assert.Equal<OfferingId>([1], changes.UnlockedOfferings.Select(o => o.Data.Id));
        // Offering 3 gives a card, so it is listed here as card 9 and not among the offerings;
        // card 3 is the card of the level itself.
        Assert.Equal<TradingCardId>([9, 3], changes.UnlockedTradingCardIds.Select(o => o.Data));
        Assert.All(changes.UnlockedTradingCardIds, o => Assert.Equal(3, o.Level));
        Assert.True(changes.HasLevelUps);
        // This list, by contrast, has the offerings of all levels so far, and offering 1 appears
        // twice because two levels bring it.
        Assert.Equal<OfferingId>([1, 2, 3, 1], changes.GetUnlockedOfferingIds());
        Assert.False(Changes(200, 499).HasLevelUps);
    }

    [Fact]
    public void Two_matches_become_one_change_a_card()
    {
        var both = Changes(100, 300, initial: true, played: 1).Concat(Changes(300, 600, played: 2));

        var change = Assert.Single(both);
        // The joined change takes its starting point from the first match and its card from the
        // second.
        Assert.Equal((100, 600), (change.PreviousXp, change.Card.Xp));
        Assert.False(both.Initial);
        Assert.True(both.HasPlayedCard(1) && both.HasPlayedCard(2) && !both.HasPlayedCard(3));
        // Joining with nothing gives back the same object, not a copy.
        Assert.Same(both, both.Concat(null));
    }

    /// <summary>
    /// Zubels come back only for a recyclable card, and their number grows with experience.
    /// Fragments do not depend on experience here, but are 1600 for a recyclable card and 400
    /// otherwise.
    /// </summary>
    [Theory]
    [InlineData(2550, true, 750, 1600)]
    [InlineData(5400, true, 1500, 1600)]
    [InlineData(2550, false, 0, 400)]
    public void Rolling_back_returns_what_was_bought(int xp, bool recyclable, int zubels, int fragments)
    {
        var result = RollBack(new(m_cards.Catalogue, 7, xp), recyclable);

        // The infinite cards lost are 1, 2 and 3, one for each different card that the levels
        // brought.
        Assert.Equal((zubels, fragments, 3, true), (result.ZubelGain, result.FragmentGain, result.InfiniteCardLoss, result.HasOfferings));
        // Card 9 was the gift of offering 3, so it is taken back as well.
        Assert.Equal<CardDataId>([9], result.EllundicCardsLoss);
        Assert.Equal(["50 Zubels"], result.OfferingDescriptions);
    }

    [Fact]
    public void A_card_that_was_never_levelled_loses_itself_alone()
    {
        // No state means that the card never gained experience: only the base card goes, and even
        // a recyclable card returns no Zubels.
        var result = RollBack(null, recyclable: true);
        Assert.Equal((0, 1, false), (result.ZubelGain, result.InfiniteCardLoss, result.HasOfferings));
    }

    [Fact]
    public void States_come_from_the_server_all_or_none()
    {
        var message = new EvolutiveCardsXpEvent { CardXp = { new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 7, Xp = 600 } } };
        Assert.Equal(2, Assert.Single(EvolutiveCard.From(m_cards.Catalogue, message)).Level);
        message.CardXp.Add(new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 8 });
        // One unknown card spoils the whole message, even though the entry for card 7 is good.
        Assert.Throws<FormatException>(() => EvolutiveCard.From(m_cards.Catalogue, message));
    }

    [Fact]
    public void Levels_past_the_last_one_bring_nothing_more()
    {
        var card = m_cards.Records.EvolutiveCards[7];
        Assert.Equal(4, card.GetUnlockedOfferingIds(20).Count());
        Assert.Empty(card.GetUnlockedOfferingIds(-1));
        // The argument is the level before the step. From level 1 the next entry changes the card
        // to 2, from level 2 to 3; from 0 and 3 the card stays the same, and after 8 nothing
        // follows.
        Assert.Equal<CardDataId?>([null, 2, 3, null, null], new[] { 0, 1, 2, 3, 8 }.Select(card.GetUnlockedCardId));
    }

    private EvolutiveCardsModifications Changes(int before, int now, bool initial = false, uint played = 0)
        => new(m_cards.Catalogue, initial, [new(new(m_cards.Catalogue, 7, now), before)], [played]);

    private EvolutiveCardRollbackResult RollBack(EvolutiveCard? state, bool recyclable)
    {
        if (recyclable)
            m_cards.Recyclable.Add(1);
        // The last argument describes a reward, and its cast would throw for any reward other than
        // Zubels.
        return EvolutiveCardHelper.ComputeEvolutiveCardRollBack(m_cards.Catalogue, m_cards, 7, state, foil: false, r => $"{((ZubelRewardItemData)r).MinQuantity} Zubels");
    }
}
