using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace LocalServer.Tests.Fights.Computers;

/// <summary>What the computer knows, what it overlooks when it slips, and how it does in whole fights.</summary>
public class ThinkingTests : ComputerBench
{
    private const int FIGHTS = 40;

    /// <summary>Whichever relic is true, whatever lies on top of the own pile, in the rival's hand and in his trap: a play is worth the same.</summary>
    [Fact]
    public void Computer_knows_no_more_than_a_player()
    {
        Bring(RUNNER, Me, 8, 0);
        Hold(LEADER);
        Rival.Hand.Add(Rival.Pile[0]);
        var trap = m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)MILD_TRAP, Rival), Rival, new(2, 1))!;
        var worths = new HashSet<double> { Think() };
        for (int row = 0; row < 3; row++)
        {
            foreach (var relic in m_fight.RelicsOf(Rival))
                relic.Type = relic.Cell.Y == row ? OvrinType.Ivory : OvrinType.Fake;
            worths.Add(Think());
        }
        Me.Pile[^1] = m_fight.MakeCard((CardDataId)GIANT, Me);
        worths.Add(Think());
        Rival.Hand[0] = m_fight.MakeCard((CardDataId)GIANT, Rival);
        worths.Add(Think());
        m_fight.Remove(trap);
        m_fight.Arrivals.Lay(m_fight.MakeCard((CardDataId)GRIM_TRAP, Rival), Rival, trap.Cell);
        worths.Add(Think());
        Assert.Single(worths);

        double Think() => new Foresight(m_fight, Me).Of(new(Me.Hand[0], new(new Cell(1, 1)), null, false)).Worth;
    }

    [Fact]
    public void Thinking_changes_nothing()
    {
        var (own, other) = (Bring(RUNNER, Me, 4, 1), Bring(RUNNER, Rival, 5, 1));
        Hold(LEADER);
        m_fight.Journal.TakeBatch();
        Assert.NotNull(new ComputerPlayer(m_fight, Me, new(1)).Choose());
        Assert.Empty(m_fight.Journal.TakeBatch());
        Assert.Equal((2, 2, 2, 2), (own.Attack, own.Life, other.Attack, other.Life));
        Assert.Equal((1, 30, 2), (Me.Hand.Count, Me.Pile.Count, m_fight.Objects.Count));
    }

    /// <summary>Whatever he plays in a turn is what he would have played at his best with that card alone.</summary>
    [Fact]
    public void Who_slips_seldom_overlooks_cards_but_no_places()
    {
        BareRelic(life: 5);
        Bring(WEAK, Rival, 7, 0);
        Hold(RUNNER, STURDY);
        var played = new HashSet<uint>();
        for (Me.Turn = 1; Me.Turn <= 20; Me.Turn++)
        {
            // Nobody lets a whole turn pass.
            var idea = Assert.Single(Enumerable.Range(0, 3).Select(seed => new ComputerPlayer(m_fight, Me, new((ulong)seed)).Choose(slips: 50)).Distinct())!.Value;
            Assert.Equal(new Cell(1, 0), idea.Aim.Cell);
            played.Add(idea.Card.Data.Id.Value);
        }
        Assert.Equal(2, played.Count);
    }

    /// <summary>Of a turn in which he has played nothing, or has more than one point left, nothing is overlooked for good.</summary>
    [Theory]
    [InlineData(2, 2, false)]
    [InlineData(10, 2, false)]
    [InlineData(10, 1, true)]
    public void Who_overlooks_a_card_rests_only_where_nobody_sees_it(int points, int left, bool rests)
    {
        Hold(RUNNER);
        (Me.TurnPoints, Me.ActionPoints) = (points, left);
        Assert.Equal(rests, Enumerable.Range(1, 20).Any(turn =>
        {
            Me.Turn = turn;
            return new ComputerPlayer(m_fight, Me, new(1)).Choose(slips: 50) == null;
        }));
    }

    [Fact]
    public void Nobody_overlooks_what_breaks_a_relic_at_once()
    {
        foreach (var relic in m_fight.RelicsOf(Rival))
            (relic.Type, relic.IsRevealed, relic.Life) = (OvrinType.Ivory, true, 3);
        Bring(RUNNER, Me, 8, 0);
        Hold(RAGE, STURDY, RUNNER);
        for (Me.Turn = 1; Me.Turn <= 20; Me.Turn++)
            Assert.Equal((uint)RAGE, new ComputerPlayer(m_fight, Me, new(1)).Choose(slips: 50)!.Value.Card.Data.Id.Value);
    }

    /// <summary>It has five points of life, so that nothing is lost yet.</summary>
    [Fact]
    public void Last_relic_is_defended_even_by_who_slips()
    {
        foreach (var relic in m_fight.RelicsOf(Me))
            (relic.Type, relic.IsRevealed) = (relic.Cell.Y == 1 ? OvrinType.Ivory : OvrinType.Fake, true);
        Bring(RUNNER, Rival, 5, 1);
        Hold(RUNNER);
        for (ulong seed = 1; seed <= 20; seed++)
            Assert.Equal(1, new ComputerPlayer(m_fight, Me, new(seed)).Choose(slips: 100)!.Value.Aim.Cell!.Value.Y);
    }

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
            .SelectMany(c => fight.Aiming.SpotsFor(c, player, c.Data.CastTarget).Select(s => new Idea(c, s, null, false))).ToList();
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

    /// <summary>At the start of his turn he may come down before any relic, or nowhere near one.</summary>
    [Fact]
    public void Nobody_counts_on_a_leap()
    {
        SetRelics("TTT", "hhh");
        SetLives(Me, 1, 1, 1);
        Bring(LEAPER, Rival, 8, 2);
        Assert.Empty(new Foresight(m_fight, Me).Of(null).Falling);
    }

    /// <summary>Many of his cards may stop who comes for the last relic. To think of all that they do together would take twice as long.</summary>
    [Fact]
    public void Nobody_thinks_for_ever()
    {
        SetRelics("Tff", "T-T");
        SetLives(Me, 2, 2, 3);
        (Me.Turn, Me.ActionPoints, Me.SpawnColumns) = (8, 7, 3);
        Bring(RUNNER, Me, 6, 1);
        Bring(ROOT, Rival, 5, 1).Life = 3;
        Bring(ARCHER, Rival, 8, 1);
        Bring(DOLL, Rival, 7, 0);
        Hold(HARE, BULL, RUNNER, BULL, LEAPER, GUST, THORNS, LEAPER);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Play();
        // Their memory is the same on every machine, their time isn't.
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / 1_000_000, 1, 50);
    }
}
