using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights;

public class ComputerPlayerTests
{
    private const int FIGHTS = 40;

    [Fact]
    public void Computer_beats_who_plays_at_random()
    {
        var cards = MakePlainCards();
        int won = 0;
        for (ulong seed = 0; seed < FIGHTS; seed++)
            won += PlayOut(seed, cards, thinker: (int)(seed % 2)) ? 1 : 0;
        // It should be 38; chance decides the rest.
        Assert.InRange(won, 35, FIGHTS);
    }

    /// <summary>True when the computer wins.</summary>
    private static bool PlayOut(ulong seed, CardBox box, int thinker)
    {
        var throws = new FightThrows(seed);
        var cards = box.Cards;
        var fight = new Fight(new(), cards, throws, new(0), new(1));
        var deck = box.Records.TradingCards.Keys.Where(c => c.Value is >= 100 and < 200).ToList();
        int number = 0;
        foreach (var player in fight.Players)
        {
            for (int i = 0; i < 45; i++)
                player.Pile.Add(fight.MakeCard(throws.OneOf(deck), player, ++number));
            player.Hand.AddRange(fight.Turns.Deal(player, 5 + player.Number));
        }
        for (var player = fight.Players[0]; fight.End == null; player = player.Opponent)
        {
            fight.Turns.Start(player, 0);
            while (fight.End == null
                && (player.Number == thinker ? new ComputerPlayer(fight, player, throws).Choose()
                    : ThrowPlay(fight, player, throws)) is { } idea)
            {
                if (idea.NeedsReserve)
                    fight.Plays.UseReserve(player);
                Assert.Null(fight.Plays.Play(player, idea.Card.Number, Aiming.LocationOf(idea.Aim, idea.Card.Data.CastTarget), null));
            }
            if (fight.End == null)
                fight.Turns.Finish(player);
        }
        return fight.End.Winner?.Number == thinker;
    }

    private static Idea? ThrowPlay(Fight fight, FightPlayer player, FightThrows throws)
    {
        var plays = player.Hand.Where(c => fight.Costs.FindObstacle(player, c) == null)
            .SelectMany(c => fight.Aiming.SpotsFor(c, player, c.Data.CastTarget).Select(s => new Idea(c, s, null, 1, false))).ToList();
        return plays.Count > 0 ? throws.OneOf(plays) : null;
    }

    /// <summary>Attack and life of a summon are twice its cost and one more, a spell deals one more than it costs.</summary>
    private static CardBox MakePlainCards()
    {
        var box = new CardBox();
        uint id = 100;
        for (int cost = 1; cost <= 7; cost++)
        {
            for (int attack = Math.Max(1, cost - 1); attack <= cost + 1; attack++)
                box.AddSummon(id++, cost, attack, 2 * cost + 1 - attack, movement: 4);
            box.AddDamageSpell(id++, cost, cost + 1);
        }
        return box;
    }
}
