/*
 * Checks the draft's rules without starting a client: opening hours, the next opening, the ranks
 * of chests and cups, and the decks that come out of simulated drafts. Times are written as
 * "day/second", spans as two of them with a dash, and Parse, Wire and At turn these strings into
 * the types of the game and its protocol.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Games.GamesDraftPublicProtocol;
using Corvane.ZEP.LocalServer.Fights;

namespace Game.Tests.Drafts;

public sealed class DraftRulesTests
{
    // 0 is a Sunday.
    [Theory]
    [InlineData("1/32400-1/64800", "1/32399 no, 1/32400 yes, 1/64799 yes, 1/64800 no, 2/40000 no")]
    [InlineData("5/72000-1/21600", "5/71999 no, 5/72000 yes, 6/0 yes, 0/86399 yes, 1/21599 yes, 1/21600 no, 2/0 no, 4/80000 no")]
    [InlineData("1/0-5/0", "0/0 no, 1/0 yes, 2/0 yes, 4/86399 yes, 5/0 no, 6/0 no")]
    [InlineData("3/500-3/100", "3/50 no, 3/300 no, 3/600 no, 4/0 no")]
    [InlineData("0/0-6/86399", "0/0 yes, 3/5 yes, 6/86398 yes")]
    public void A_span_is_open_from_its_beginning_until_before_its_end(string span, string moments)
    {
        // A span may run over the end of the week: 5/72000-1/21600 goes from Friday 20:00 to
        // Monday 6:00, so 0/86399 lies inside. One that ends before it begins on the same day,
        // like 3/500-3/100, matches at none of the moments given.
        var time = Parse(span);
        foreach (string moment in moments.Split(", "))
        {
            var (day, second) = At(moment.Split(' ')[0]);
            Assert.True(time.Matches(day, second) == moment.EndsWith("yes", StringComparison.Ordinal), moment);
        }
    }

    /// <summary>
    /// Counts to the next beginning even while the span is open: one second after Monday's opening
    /// 7 * 86400 - 1 = 604799 seconds remain, and at the opening itself 0.
    /// </summary>
    [Theory]
    [InlineData("1/32400", 0)]
    [InlineData("1/32401", 7 * 86400 - 1)]
    [InlineData("1/32399", 1)]
    [InlineData("0/32400", 86400)]
    [InlineData("2/0", 6 * 86400 + 32400)]
    public void The_next_opening_is_a_week_away_at_most(string now, uint seconds)
    {
        var (day, second) = At(now);
        Assert.Equal(seconds, Parse("1/32400-1/64800").GetSecondsUntilNextOccurence(day, second));
    }

    [Fact]
    public void Without_new_hours_the_old_ones_hold()
    {
        var hours = new DraftHours();
        var monday = new DateTime(2026, 12, 21, 10, 0, 0, DateTimeKind.Utc);
        Assert.False(hours.Opened);
        hours.Compute([Wire("1/32400-1/64800")], monday);
        Assert.True(hours.Opened);
        // Tuesday at ten lies outside Monday's hours, yet the draft stays open: an empty list
        // leaves the earlier result as it is.
        hours.Compute([], monday.AddDays(1));
        Assert.True(hours.Opened);
        hours.Compute([Wire("2/32400-2/64800")], monday);
        Assert.False(hours.Opened);
    }

    /// <summary>
    /// The chest goes by fights and victories alone, the cup also by the all-in count: twelve wins
    /// in twelve fights give chest 4, but cup 5 with a count of two and 6 with three.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0, 0, 0)]
    [InlineData(2, 2, 0, 0, 1)]
    [InlineData(3, 1, 0, 1, 1)]
    [InlineData(5, 2, 0, 1, 1)]
    [InlineData(9, 7, 0, 3, 3)]
    [InlineData(12, 9, 0, 3, 3)]
    [InlineData(12, 10, 3, 4, 4)]
    [InlineData(12, 12, 2, 4, 5)]
    [InlineData(12, 12, 3, 4, 6)]
    public void Chests_and_cups_go_by_fights_and_victories(int fights, int victories, int allIn, int chest, int cup)
        => Assert.Equal((chest, cup), (DraftState.GetRewardPhase(fights, victories), DraftState.GetResultClass(fights, victories, allIn)));

    /// <summary>A small share of what "./dev drafts" plays.</summary>
    [Fact]
    public void Offers_make_decks_that_can_be_played()
    {
        var set = CardSet.Read(Path.Combine(Content.Folder, "server"), []);
        var cards = new FightCards(set.Records, set.Rules);
        var rules = set.Records.DeckConfiguration;
        // The place in the list is the seed, so each god gets a draft of its own.
        var drafts = DraftTrial.PlayableGods(cards).Select((god, seed) => DraftTrial.Play(cards, god, slips: 35, seed)).ToList();
        Assert.All(drafts, d =>
        {
            Assert.Equal((rules.MaxCardPerDeck, 8), (d.Deck.Count, d.FewestOffered));
            // Copies are counted by their card data, and the limit depends on the rarity.
            Assert.All(d.Deck.CountBy(c => cards.DataOf(c)!), c => Assert.InRange(c.Value, 1, Corvane.ZEP.Decks.DeckConfigExtensions.GetMaxPerDeck(rules, c.Key.Rarity)));
            Assert.All(d.Deck, c => Assert.True(cards.DataOf(c)!.GodType is God.None || cards.DataOf(c)!.GodType == d.God));
            Assert.InRange(d.Deck.Count(c => cards.DataOf(c) is SummonCardData), 30, 36);
        });
        // Only the average has to lie in this range; a single draft may fall outside.
        Assert.InRange(drafts.Average(d => d.Wins), 2.5, 6);
        // Gods rest on plain cards too, which nobody takes who looks for rare ones.
        var written = set.Records.DeckPresets.Values.SelectMany(d => d.TradingCardIds.Select(c => (d.God, cards.DataOf(c)))).ToHashSet();
        // The pairs hold the god too, so a card from another god's preset doesn't count.
        Assert.All(drafts, d => Assert.InRange(d.Deck.Count(c => written.Contains((d.God, cards.DataOf(c)))), 41, 45));
    }

    private static OpeningTimeSpan Parse(string span) => new(Wire(span));

    private static OpeningTime Wire(string span)
    {
        var ((from, begin), (to, end)) = (At(span.Split('-')[0]), At(span.Split('-')[1]));
        return new() { From = new() { WeekDay = (uint)from, UtcTimeInSec = begin }, To = new() { WeekDay = (uint)to, UtcTimeInSec = end } };
    }

    private static (DayOfWeek Day, uint Second) At(string moment) => ((DayOfWeek)int.Parse(moment.Split('/')[0]), uint.Parse(moment.Split('/')[1]));
}
