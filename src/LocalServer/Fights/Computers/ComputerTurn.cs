using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>Thinks a whole turn through: which plays together bring most.</summary>
internal sealed class ComputerTurn(Fight fight, FightPlayer player, ComputerJudge judge)
{
    // Of each card a few places in the best rows, or targets.
    private const int ROWS = 3, CELLS = 2;

    // So many plays a turn may begin with, so many of the turns are thought on, with so many further plays each, and up to so many plays in all.
    private const int BEGINNINGS = 8, KEPT = 4, TRIED = 16, MOST = 4;

    // So much more another turn has to bring than the best one with the play that he has chosen.
    private const double MORE = 1;

    // The same for another order of the same plays.
    private const double ORDER = 0.5;

    private sealed record Turn(List<Judged> Plays, int Safety, int Saved, double Worth, int Left);

    /// <summary>So many points the best turn leaves for which nothing good is known.</summary>
    public int Spare { get; private set; }

    /// <summary>What he plays first of the turn that brings most. It is the chosen play, unless others together are better without it.</summary>
    public Judged FindBetter(Judged chosen, List<Judged> plays)
    {
        var good = FindGood(plays);
        if (!good.Contains(chosen))
            good.Add(chosen);
        var best = FindBest(good.ConvertAll(Begin), good)!;
        Spare = best.Left;
        if (best.Plays.Contains(chosen))
            return FirstOf(best) ?? chosen;
        var other = FindBest([Begin(chosen)], good)!;
        return best.Safety >= other.Safety && best.Worth > other.Worth + MORE ? FirstOf(best) ?? chosen : chosen;
    }

    /// <summary>The first of several plays that only together save more than so much, as <see cref="ComputerJudge.CountSaved"/> tells it.</summary>
    public Judged? FindRescue(List<Judged> plays, int saved)
    {
        var good = FindGood(plays);
        return FindBest(good.ConvertAll(Begin), good) is { } best && best.Saved > saved ? FirstOf(best) : null;
    }

    private static List<Judged> FindGood(List<Judged> plays)
        => [.. plays.Where(static j => !j.Idea.NeedsReserve).GroupBy(static j => j.Card)
            .SelectMany(static g => g.OrderByDescending(static j => j.Score).GroupBy(static j => (j.Idea.Aim.Cell?.Y, j.IsCreature ? null : j.Idea.Aim.Cell, j.Idea.SecondAim))
                .Take(ROWS).SelectMany(static s => s.Take(CELLS)))
            .OrderByDescending(static j => j.Score)];

    /// <summary>In the order that makes most of all. Spells that do nothing beside the others are left out.</summary>
    private Judged? FirstOf(Turn turn)
    {
        var best = turn;
        if (turn.Plays is [var only] && !judge.IsTimely(only))
            return null;
        foreach (var first in turn.Plays.Skip(1))
        {
            var other = Weigh([first, .. turn.Plays.Where(p => p != first)], turn.Left);
            if (other.Safety >= best.Safety && other.Worth > best.Worth + ORDER)
                best = other;
        }
        return best.Plays.Where((j, i) => j.IsCreature || judge.Foresight.EffectOf(j.Idea, [.. best.Plays.Skip(i + 1).Select(static p => p.Idea)]) > ComputerJudge.EFFECT).FirstOrDefault();
    }

    private Turn? FindBest(List<Turn> turns, List<Judged> good)
    {
        var best = Order(turns).FirstOrDefault();
        for (int count = 1; count < MOST; count++)
        {
            turns = [.. Order(turns).Take(count == 1 ? BEGINNINGS : KEPT).SelectMany(t => good.Where(j => Fits(t, j)).Take(TRIED).Select(j => Continue(t, j)))];
            if (turns.Count == 0)
                break;
            best = Order([best!, .. turns]).First();
        }
        return best;

        static IEnumerable<Turn> Order(IEnumerable<Turn> some) => some.OrderByDescending(static t => t.Safety).ThenByDescending(static t => t.Worth);
    }

    private bool Fits(Turn turn, Judged next)
        => fight.Costs.Of(next.Card) <= turn.Left && !turn.Plays.Exists(p => p.IsCreature && next.IsCreature && p.Cell == next.Cell)
            && turn.Plays.Count(p => p.Card.Data.Id == next.Card.Data.Id) < player.Hand.Count(c => c.Data.Id == next.Card.Data.Id);

    private Turn Begin(Judged play) => new([play], play.Safety, judge.CountSaved(play.Outlook), judge.GainOf(play.Outlook) - DrawbackOf(play), player.ActionPoints - fight.Costs.Of(play.Card));

    private Turn Continue(Turn turn, Judged next) => Weigh([.. turn.Plays, next], turn.Left - fight.Costs.Of(next.Card));

    private Turn Weigh(List<Judged> plays, int left)
    {
        var outlook = judge.Foresight.Of(plays[0].Idea, [.. plays.Skip(1).Select(static p => p.Idea)]);
        return new(plays, judge.RateSafety(outlook), judge.CountSaved(outlook), judge.GainOf(outlook) - plays.Sum(DrawbackOf), left);
    }

    /// <summary>What is wrong with a play, whatever it brings. All points of the turn are for its plays, so that none costs too much.</summary>
    private double DrawbackOf(Judged play) => judge.GainOf(play.Outlook) - play.Score - ComputerJudge.PRICE * fight.Costs.Of(play.Card);
}
