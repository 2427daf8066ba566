/*
 * Checks the rules that are asked of cards outside a deck: which filters let them pass, their
 * properties and families, their numbers in a fight, when a collection shows them, and how a
 * version lists them. The last test covers game types and tutorial steps. The three static cards
 * serve several tests and must stay unchanged; tests that need other data build their own cards.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Versions;

namespace GameData.Tests;

public class CardTests
{
    /// <summary>
    /// Only the rat is given a rarity. The Gold row of CardRarityFilter therefore lets the rat
    /// alone pass.
    /// </summary>
    private static readonly SummonCardData s_rat = new() { Id = 1, Rarity = CardRarity.Gold, Families = [SummonFamily.Rat] };
    private static readonly SpellCardData s_dice = new() { Id = 2, SpellType = SpellType.Dice, GodType = God.Tumbrix };
    private static readonly AoeCardData s_glyph = new() { Id = 3, AoeType = AoeType.Glyph };

    /// <summary>
    /// A null filter accepts every card, which is why negating a null filter accepts none. The Gold
    /// given to SpellCardsFilter does not hold back the dice spell, although that card is not gold.
    /// </summary>
    public static TheoryData<CardsFilter?, string> Filters => new()
    {
        { null, "rat dice glyph" },
        { new AllCardsFilter(), "rat dice glyph" },
        { new SpellCardsFilter(null, CardRarity.Gold), "dice" },
        { new SpellCardsFilter(SpellType.Word, null), "" },
        { new SummonCardsFilter(SummonFamily.Rat), "rat" },
        { new SummonCardsFilter(SummonFamily.Boo), "" },
        { new AoeCardsFilter(AoeType.Glyph), "glyph" },
        { new SpecificCardsFilter(2), "dice" },
        { new MultipleSpecificCardsFilter { CardDataId = [1, 3] }, "rat glyph" },
        { new CardInstanceFilter(30), "glyph" },
        { new MultipleCardInstanceFilter { InstanceId = [10, 20] }, "rat dice" },
        { new CardRarityFilter { Rarity = [CardRarity.Gold] }, "rat" },
        { new NegateCardsFilter(), "dice glyph" },
        { new NegateCardsFilter { Filter = null }, "" },
        { new CardsCostFilter(), "" },
    };

    [Theory]
    [MemberData(nameof(Filters))]
    public void A_filter_lets_its_cards_pass(CardsFilter? filter, string expected)
    {
        LoggedErrors.Expect("the server's alone");
        // The instance numbers 10, 20 and 30 differ from the card numbers 1, 2 and 3, so a filter
        // that mixed up the two would fail its row.
        var cards = new (string Name, CardData Card, int Instance)[] { ("rat", s_rat, 10), ("dice", s_dice, 20), ("glyph", s_glyph, 30) };
        Assert.Equal(expected, string.Join(' ', cards.Where(c => filter.Accepts(c.Card, c.Instance)).Select(c => c.Name)));
    }

    [Fact]
    public void A_property_comes_with_the_card_or_by_its_effect()
    {
        // Aegrin stands in the card's own list and Statue comes only from an effect; HasProperty
        // has to look in both places.
        var card = new SummonCardData { Properties = [SummonProperty.Aegrin], Effects = [new SetPropertyData(SummonProperty.Statue)] };
        Assert.True(card.HasProperty(SummonProperty.Aegrin) && card.HasProperty(SummonProperty.Statue) && !card.HasProperty(SummonProperty.Rooted));
        Assert.False(card.HasMovement());
        Assert.Equal([SummonFamily.Tumbrix], s_dice.GetSummonFamilies());
        Assert.Equal([SummonFamily.Rat], s_rat.GetSummonFamilies());
        // A card without families answers with an empty collection, not with null.
        Assert.Empty(s_glyph.GetSummonFamilies());
    }

    [Fact]
    public void A_fight_changes_the_numbers_of_single_cards()
    {
        Assert.Equal(new CardCharac(3, 0, 0, 0), CardCharac.From(new SpellCardData { CostAP = 3 }));
        // Four different numbers show the order of the constructor: cost, life, attack, movement.
        // A spell has 0 for the last three.
        Assert.Equal(new CardCharac(1, 2, 3, 4), CardCharac.From(new SummonCardData { CostAP = 1, Life = 2, Attack = 3, MovementPoint = 4 }));

        var values = new DynamicCardValuesDictionary();
        values.AddModification(5, new(1, 1, 1, 1));
        // The second modification replaces the first: Life reads 2 afterwards, not the sum 3.
        values.AddModification(5, new(2, 2, 2, 2));
        values.SetCounter(5, new(1, 0, 3));
        Assert.Equal((2, 3), (values.GetModification(5)!.Life, values.GetCounter(5)!.MaxValue));
        Assert.Null(values.GetModification(6));
        values.Clear();
        Assert.True(values.GetModification(5) == null && values.GetCounter(5) == null);
    }

    [Fact]
    public void A_new_card_is_shown_five_minutes_after_its_release()
    {
        var release = new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc);
        var card = new SpellCardData { ExtensionId = 1, UniversalAvailableTime = new(2026, 5, 1, 12, 0, 0) };
        // The limit itself is still hidden: at exactly 300 seconds the card is not shown, at 301
        // it is. The release time is taken as UTC.
        Assert.False(card.IsVisibleInCollection(release.AddMinutes(5)));
        Assert.True(card.IsVisibleInCollection(release.AddSeconds(301)));
        // Without a release time there is nothing to wait for, and the card shows at once.
        Assert.True(new AoeCardData { ExtensionId = 1 }.IsVisibleInCollection(release));
        // Each card is hidden for a reason of its own: no extension, being a token, being an Ovrin
        // card.
        foreach (var hidden in new CardData[] { new SpellCardData(), new SpellCardData { ExtensionId = 1, IsToken = true }, new OvrinCardData { ExtensionId = 1 } })
            Assert.False(hidden.IsVisibleInCollection(release));
    }

    [Fact]
    public void A_version_lists_its_changed_and_its_recyclable_cards()
    {
        var cards = new TestCards();
        // Every card names version 9 twice, yet must appear only once in the version's list.
        foreach (var (id, god, rarity, cost) in new[] { (1u, God.Yarrin, 0, 1), (2u, God.Grask, 1, 1), (3u, God.Grask, 0, 5), (4u, God.Grask, 0, 2), (5u, God.Grask, 0, 2), (6u, God.None, 4, 1) })
            cards.Add<SpellCardData>(id, (CardRarity)rarity, god, cost).VersionModifications = [new() { VersionId = 9 }, new() { VersionId = 9 }];
        cards.Records.Cards[5].VersionModifications.Add(new() { VersionId = 8, Visible = false });
        cards.Records.Cards[4].Exclusivity = ExclusivityType.Treasure;
        cards.Records.DeckPresets.Add(Guid.Empty, new() { UnlockedDeck = true, TradingCardIds = [3] });
        cards.Add<SummonCardData>(7, CardRarity.Infinite);
        cards.AddEvolutive(1, (7, []), (6, []));

        var versions = new VersionDictionary();
        versions.Init(cards.Catalogue);

        // The order is by god, then rarity, then cost. Among the Grask cards, 4 and 5 (rarity 0,
        // cost 2) come before 3 (rarity 0, cost 5), and 2 comes last for its rarity 1 although it
        // costs only 1.
        Assert.Equal<CardDataId>([6, 4, 5, 3, 2, 1], versions.Get(9).ModifiedCards);
        // Card 3 is missing because it is in an unlocked preset deck, and 4 because it is
        // exclusive. Card 6 is only reached by level, so the first card of its evolutive card, 7,
        // stands in its place.
        Assert.Equal<CardDataId>([1, 2, 5, 7], versions.Get(9).RecyclableCards);
        // Card 5 names version 8 with Visible off, so the version exists with an empty list, while
        // version 7, which no card names, throws.
        Assert.Empty(versions.Get(8).ModifiedCards);
        Assert.Throws<KeyNotFoundException>(() => versions.Get(7));
    }

    [Fact]
    public void Game_types_tell_whom_one_plays()
    {
        // A god without an unlock game type of its own falls back to VersusIa.
        Assert.Equal((GameType.UnlockWardel, GameType.VersusIa), (God.Wardel.UnlockGameType(), God.Grask.UnlockGameType()));
        Assert.All(GameTypeExtensions.UnlockGodTypes, t => Assert.True(t.IsDeckUnlock() && t.UseIA()));
        Assert.True(GameType.DebugVsAi.UseIA());
        Assert.False(GameType.RandomRankedVsHiddenAi.UseIA());
        // UseIA has no answer for a game in which both sides are played by the machine, and throws
        // instead of guessing.
        Assert.Throws<ArgumentOutOfRangeException>("gameType", () => GameType.IaVsIa.UseIA());
        Assert.False(TutorialStep.Tuto3Complete.IsAfterMatchTutorial());
        Assert.True(TutorialStep.Tuto3CompleteReward.IsAfterMatchTutorial());
    }
}
