/*
 * Checks the dungeon rooms with the shipped cards: how often players of two strengths win, how the
 * boss's skill falls with defeats, and what each house rule changes. The win rates come from
 * RoomTrial, which plays whole fights. The house rules are looked at through Begin, which builds a
 * room but never starts it and begins the turns on its Fight directly. All of them share one
 * lazily read set of cards.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.LocalServer.Services;

namespace LocalServer.Tests.Fights;

/// <summary>The rooms as they are shipped: their house rules hold, and they are as hard as they are meant to be.</summary>
public sealed class RoomTests
{
    /// <summary>
    /// Reading the cards takes place at the first use, and all cases then share the result.
    /// </summary>
    private static readonly Lazy<FightCards> s_cards = new(static () =>
    {
        var set = CardSet.Read(ShippedCardsTests.ContentFolder(), []);
        return new FightCards(set.Records, set.Rules);
    });

    /// <summary>`./dev rooms` counts more of them.</summary>
    [Theory]
    [InlineData(1, 73, 83)]
    [InlineData(2, 44, 63)]
    [InlineData(3, 39, 51)]
    [InlineData(4, 25, 40)]
    [InlineData(5, 30, 40)]
    [InlineData(6, 13, 22)]
    public void Players_win_about_as_often_as_meant(uint room, int beginner, int casual)
    {
        // With 40 fights one win is 2.5 percent, hence the wide tolerance. A beginner meant to win
        // 73 percent in the first room passes with 48 to 98, which is 20 to 39 wins.
        const int FIGHTS = 40, TOLERANCE = 25;
        foreach (var (slips, percent) in new[] { (RoomTrial.Players[0].Slips, beginner), (RoomTrial.Players[1].Slips, casual) })
            Assert.InRange(RoomTrial.Play(s_cards.Value, DungeonRoom.All[room], slips, FIGHTS).Wins * 100 / FIGHTS, percent - TOLERANCE, percent + TOLERANCE);
    }

    [Fact]
    public void Each_defeat_in_a_row_makes_the_boss_less_attentive()
    {
        // The index is the number of defeats in a row, from 0 to 5.
        var skills = Enumerable.Range(0, 6).Select(d => DungeonRoom.All[5].MakeBoss(s_cards.Value.Records, d)!.Skill!).ToList();
        // The boss starts with 20 slips and gains 20 with each defeat up to 100. Once that can't
        // rise any more, the fifth defeat makes him rest as well.
        Assert.Equal([20, 40, 60, 80, 100, 100], skills.Select(s => s.Slips));
        Assert.Equal([0, 0, 0, 0, 0, 20], skills.Select(s => s.Rests));
    }

    /// <summary>What is different from a fight without a house, after both have begun their second turn.</summary>
    [Fact]
    public void House_rules_do_what_they_promise()
    {
        // A Dust Bunny beside each of his relics, which never walks.
        var (guest, boss, fight) = Begin(1);
        Assert.Empty(fight.SummonsOf(guest));
        // Comparing the sorted rows with 0 to 4 demands exactly one in each row.
        Assert.Equal(Enumerable.Range(0, 5), fight.SummonsOf(boss).Where(s => s.Data.Id == 3041 && !s.Walks).Select(s => s.Cell.Y).Order());

        (guest, boss, _) = Begin(2);
        Assert.All([guest, boss], p => Assert.Contains(p.Hand, c => c.Data.Id == 3042));

        (guest, boss, _) = Begin(3);
        // Both have begun equally many turns, so the two cards fewer come from the house rule.
        Assert.Equal(guest.Pile.Count - 2, boss.Pile.Count);

        (guest, boss, fight) = Begin(4);
        // The creature is brought two columns in front of its owner's relics; Forward turns the
        // direction for the side that looks the other way.
        Assert.All([guest, boss], p => Assert.Equal(1, fight.Arrivals.Bring(fight.MakeCard((CardDataId)3010, p), p, new(p.RelicColumn + 2 * p.Forward, 2))!.Armor));

        (guest, boss, fight) = Begin(5);
        foreach (var player in new[] { guest, boss })
        {
            var summon = fight.Arrivals.Bring(fight.MakeCard((CardDataId)3010, player), player, new(player.RelicColumn + 2 * player.Forward, 2))!;
            int attack = summon.Attack;
            // The opponent's turn comes first to show that the point of attack is gained at the
            // start of the owner's turn and not at any other.
            fight.Turns.Start(player.Opponent, 0);
            Assert.Equal(attack, summon.Attack);
            fight.Turns.Start(player, 0);
            Assert.Equal(attack + 1, summon.Attack);
        }

        (guest, boss, _) = Begin(6);
        Assert.Equal((2, 3), (guest.ActionPoints, boss.ActionPoints));
    }

    private static (FightPlayer Guest, FightPlayer Boss, Fight Fight) Begin(uint id)
    {
        var room = DungeonRoom.All[id];
        var deck = s_cards.Value.PresetDecks[0];
        var player = new FightEntrant("guest", new(), deck.God, "", deck.TradingCardIds) { HouseRule = room.GuestRule };
        // The fixed order makes the guest Players[0] and the boss Players[1], on which the result
        // relies. The boss is made for a guest without defeats.
        var fight = new FightRoom(new() { PlayersInOrder = true }, GameType.DungeonRoom, s_cards.Value, new(1), [player, room.MakeBoss(s_cards.Value.Records, 0)!],
            static () => TimeSpan.Zero, static (_, _) => { }).Fight;
        // The turns go guest, boss, guest, boss, so both have begun their second. None is
        // finished, so nothing that belongs to the end of a turn has happened.
        for (int turn = 0; turn < 4; turn++)
            fight.Turns.Start(fight.Players[turn % 2], 0);
        return (fight.Players[0], fight.Players[1], fight);
    }
}
