/*
 * Checks the rules a Fighter keeps on the client: card costs, whether a card can be paid,
 * graveyard order and damage boosts, and also how the end of a fight and the opponent's name are
 * worked out. Each test gets a fresh FightBench and acts on the allied fighter, either directly or
 * through event records that the bench applies. Expected numbers build on the bench's cards, a
 * summon for 3 and a spell for 2.
 */
using System.Globalization;
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesPublicProtocol;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using Result = Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types.Result;
using ResultHandlerType = Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types.ResultHandlerType;

namespace Game.Tests.Fights;

public sealed class FighterTests : IDisposable
{
    private readonly FightBench m_fight = new();

    /// <summary>
    /// Read anew at each use from the static fight, so it follows the bench that was made last.
    /// </summary>
    private static Fighter Mine => FightBench.Info.Allied;

    public void Dispose() => m_fight.Dispose();

    // A change adds (+2), sets (=1) or sets for good (!6).
    [Theory]
    [InlineData("", 3)]
    [InlineData("+2 =1 +-4", 0)]
    [InlineData("+2 !6 =1", 6)]
    [InlineData("!-1 +5", -1)]
    [InlineData("=1 +2", 3)]
    public void Changes_of_a_cost_act_in_their_order(string changes, int cost)
    {
        // The first character is the kind and the rest the number, so "+-4" adds -4. For "+2 =1
        // +-4" the cost goes from 3 to 5, then 1, and stops at 0 instead of -3. A value set for
        // good is kept even below zero: "!-1 +5" stays -1.
        foreach (string change in changes.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Mine.AddCardCostModifier(1, int.Parse(change[1..], CultureInfo.InvariantCulture), new AllCardsFilter(), change[0] != '+', change[0] == '!');
        // Card 1 is a summon, so this change for spells must leave its cost alone, although it is
        // set for good.
        Mine.AddCardCostModifier(2, 100, new SpellCardsFilter(), true, true);
        Assert.Equal(cost, Mine.GetActionPointCostFor(m_fight.Card(5, 1)));
        // All the changes of the loop share number 1, so one removal takes them all away and the
        // cost is 3 again.
        Mine.RemoveCardCostModifier(1);
        Assert.Equal(3, Mine.GetActionPointCostFor(m_fight.Card(5, 1)));
    }

    [Fact]
    public void Cost_changes_come_with_a_filter_and_go_by_their_number()
    {
        LoggedErrors.Expect("no class FileInfo");
        Change(null, -1, """{"$type":"com.corvane.zep.data.SpellCardsFilter"}""");
        // The filter names a type that is no card filter. The change must be dropped with a logged
        // problem, so card 1 still costs 3 while the spell went from 2 to 1.
        Change(null, -1, """{"$type":"System.IO.FileInfo, System.IO"}""");
        Assert.Equal((1, 3), (Mine.GetActionPointCostFor(m_fight.Card(5, 2)), Mine.GetActionPointCostFor(m_fight.Card(6, 1))));
        Assert.Contains("Could not add cost modfier", Assert.Single(m_fight.Problems));
        // Below a stopped effect the value decides: with 2 the change stays and the spell still
        // costs 1, with 0 it is removed and the cost is 2 again.
        Change(m_fight.Event(EventType.EffectStopped), 2, "");
        Assert.Equal(1, Mine.GetActionPointCostFor(m_fight.Card(5, 2)));
        Change(m_fight.Event(EventType.EffectStopped), 0, "");
        Assert.Equal(2, Mine.GetActionPointCostFor(m_fight.Card(5, 2)));
        Change(null, -1, ""); // for all cards
        Assert.Equal((1, 2), (Mine.GetActionPointCostFor(m_fight.Card(5, 2)), Mine.GetActionPointCostFor(m_fight.Card(6, 1))));

        void Change(Corvane.ZEP.Games.Events.GameEventData? stop, int value, string filter)
        {
            // The 0 is the player's index and the 7 the number of the change, the same for each
            // call, by which it is found again.
            var e = m_fight.Event(EventType.PlayerCardCostModified, stop, 0, 7);
            (e.Sint1, e.Bool1, e.Bool2, e.String1) = (value, false, false, filter);
            // The stop event is the parent of the change and goes first in the same batch.
            m_fight.Apply(stop != null ? [stop, e] : [e]);
        }
    }

    [Fact]
    public void A_card_can_be_played_when_all_of_it_can_be_paid()
    {
        // Three things must be paid: 2 action points, one card from the own graveyard and 1 point
        // of the reserve.
        m_fight.Add(new SpellCardData
        {
            Id = 50, CostAP = 2, SecondaryCosts = [new CardCost(CardLocation.OwnGraveyard, CardLocation.Nowhere, 1), new ApReserveCost(1)],
        });
        var card = m_fight.Card(9, 50);
        Assert.False(Mine.IsCardPlayable(card, true));
        Mine.AddCardInstanceIdToHand(9);
        (Mine.ActionPoints, Mine.ActionPointReserve) = (2, 1);
        // Points and reserve suffice now, but the graveyard is still empty.
        Assert.False(Mine.IsCardPlayable(card, true));
        Mine.AddCardInstanceIdToGraveyard(1);
        Assert.True(Mine.IsCardPlayable(card, true));

        // Set twice and unset once below: the property is not counted, or the card would remain
        // unplayable at the end.
        Mine.SetProperty(SummonProperty.CantCastSpells);
        Mine.SetProperty(SummonProperty.CantCastSpells);
        Assert.False(Mine.IsCardPlayable(card, true));
        Mine.UnsetProperty(SummonProperty.CantCastSpells);
        Mine.SetProperty(SummonProperty.DiscardFromGraveyardAsApCost);
        Mine.AddCardInstanceIdToGraveyard(2);
        // With this property graveyard cards pay for action points. The card then needs 2 for its
        // cost and 1 for its secondary cost, so two cards are too few and the third makes it
        // playable even with 0 action points.
        Assert.False(Mine.IsCardPlayable(card, true));
        Mine.AddCardInstanceIdToGraveyard(3);
        Mine.ActionPoints = 0;
        Assert.True(Mine.IsCardPlayable(card, true) && Mine.IsCardPlayable(m_fight.Card(10, 0), true));
        // Playground cannot serve as payment even for 0 cards, while the location cast from 8 does
        // not block a cost of 100.
        Assert.True(!Fighter.CheckCardCostAvailability(CardLocation.Playground, 0)
            && Fighter.CheckCardCostAvailability((CardLocation)8, 100));
    }

    [Fact]
    public void Graveyard_keeps_its_order_when_cards_are_shown_late()
    {
        foreach (int id in new[] { 10, 11, 12 })
            Mine.AddCardInstanceIdToGraveyard(id);
        // The ids fix the order, and the result is the place among the cards shown so far: 12
        // comes after 10 at 1, then 11 slips in between, also at 1.
        Assert.Equal([0, 1, 1], new[] { 10, 12, 11 }.Select(id => Mine.AddCardToGraveyard(m_fight.Card(id, 1))));
        Assert.Equal([10, 11, 12], Mine.GraveyardCards.Select(c => c.Id.Value));
        // Removing an unknown card logs a problem and does not throw.
        Mine.RemoveCardFromGraveyard(99);
        Assert.Contains("Failed to find card 99", Assert.Single(m_fight.Problems));
    }

    [Fact]
    public void Boosts_with_one_number_replace_each_other()
    {
        Mine.AddDamageBoost(7, 2, null);
        // Replaces the 2 of the same number, so the spell gets 5 and not 7; the summon gets 1 more
        // from number 8, making 6.
        Mine.AddDamageBoost(7, 5, null);
        Mine.AddDamageBoost(8, 1, new SummonCardsFilter());
        Assert.Equal((5, 6), (Mine.GetDamageBoostFor(m_fight.Card(1, 2)), Mine.GetDamageBoostFor(m_fight.Card(2, 1))));
    }

    /// <summary>
    /// Seen by player 1: a win needs his own index as winner, and WinLose without a winner counts
    /// as lost. An unknown result gives null.
    /// </summary>
    [Theory]
    [InlineData(Result.WinLose, 1, EndFight.Win)]
    [InlineData(Result.WinLose, 0, EndFight.Lose)]
    [InlineData(Result.WinLose, null, EndFight.Lose)]
    [InlineData(Result.Draw, null, EndFight.Draw)]
    [InlineData(Result.Cancelled, null, EndFight.Cancelled)]
    [InlineData((Result)0, null, null)]
    public void End_is_seen_from_the_player(Result result, int? winner, EndFight? end)
        => Assert.Equal(end, new GameFinishedEvent { Result = result, WinnerPlayer = winner }.ToEndFight(1));

    [Fact]
    public void Only_results_that_can_come_are_waited_for()
    {
        var waiter = new EndResultWaiter();
        waiter.Update(ResultHandlerType.GodStat); // some come before the end
        // Only Rank remains locked: GodStat has already come, and the other three kinds are not
        // waited for.
        waiter.End(EndFight.Lose, [default, ResultHandlerType.Winning, ResultHandlerType.Rank, ResultHandlerType.GodStat, (ResultHandlerType)99]);
        Assert.Equal([ResultHandlerType.Rank], waiter.LockedBarriers);
        waiter.Update(ResultHandlerType.Rank);
        Assert.True(waiter.Ready);
    }

    // Without a language every text is the same.
    [Theory]
    [InlineData(GameType.UnlockTumbrix, "No language selected")]
    [InlineData(GameType.UnlockGrubble, "Player 0")]
    [InlineData(GameType.TutorialStep1, "No language selected")]
    [InlineData(GameType.DungeonRoom, "No language selected")]
    [InlineData(GameType.RandomRanked, "Player 0")]
    [InlineData(GameType.IaVsIa, "Player 0")]
    public void Opponent_is_called_by_his_name_or_by_a_text(GameType type, string name)
    {
        // Replaces the fight of m_fight in the static state. The player has index 1 here, so the
        // opponent is "Player 0".
        using var fight = new FightBench(myIndex: 1, type: type);
        Assert.Equal(name, ZepMain.FightInfo!.OpponentNickname);
        Assert.Equal(type != GameType.RandomRanked, ZepMain.FightInfo.OpponentIsIA);
    }
}
