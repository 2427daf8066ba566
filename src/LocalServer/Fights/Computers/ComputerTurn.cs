using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>
/// Thinks a whole turn through: which plays together bring most. Of the many turns that there are, it goes on only with the best, play by play.
/// </summary>
/// <param name="fight">The fight.</param>
/// <param name="player">Whose turn it is.</param>
/// <param name="judge">What he thinks of each play.</param>
internal sealed class ComputerTurn(Fight fight, FightPlayer player, ComputerJudge judge)
{
    // Of each card a few places in the best rows, or targets.
    private const int ROWS = 3, CELLS = 2;

    // So many cards are thought of for one row that needs guards.
    private const int GUARDS = 5;

    // So many plays a turn may begin with, so many of the turns are thought on, with so many further plays each, and up to so many plays in all.
    private const int BEGINNINGS = 5, KEPT = 3, TRIED = 12, MOST = 4;

    // So much more another turn has to bring than the best one with the play that he has chosen.
    private const double MORE = 1;

    // The same for another order of the same plays.
    private const double ORDER = 0.5;

    // For each point by which the guards of the last true relic are stronger than who comes for it.
    private const double LEAD = 4;

    /// <param name="Plays">In their order.</param>
    /// <param name="Safety">See <see cref="ComputerJudge.RateSafety"/>.</param>
    /// <param name="Saved">See <see cref="ComputerJudge.CountSaved"/>.</param>
    /// <param name="Guard">How much stronger the guards of the last true relic are than who comes for it.</param>
    /// <param name="Worth">What it brings, without what is wrong with its plays.</param>
    /// <param name="Left">The points that are left.</param>
    private sealed record Turn(List<Judged> Plays, int Safety, int Saved, int Guard, double Worth, int Left);

    // Plays that may only be possible after others.
    private readonly HashSet<Judged> m_later = new(ReferenceEqualityComparer.Instance);

    /// <summary>So many points the turn leaves for which nothing good is known.</summary>
    public int Spare { get; private set; }

    /// <summary>What he plays first of the turn that brings most. It is the chosen play, unless others together are better without it.</summary>
    public Judged FindBetter(Judged chosen, List<Judged> plays)
    {
        var good = FindGood(plays.FindAll(j => !IsUseless(j)));
        if (!good.Contains(chosen))
            good.Add(chosen);
        var best = FindBest(good.ConvertAll(Begin), good, [.. FindBlows(plays), .. FindGuards(plays)])!;
        var other = best.Plays.Contains(chosen) ? best : FindBest([Begin(chosen)], good, [])!;
        bool isBetter = best == other || (best.Safety >= other.Safety && best.Worth > other.Worth + MORE);
        Spare = (isBetter ? best : other).Left;
        return (isBetter ? FirstOf(best) : null) ?? chosen;
    }

    /// <summary>The first of several plays that only together save more than so much, as <see cref="ComputerJudge.CountSaved"/> tells it.</summary>
    public Judged? FindRescue(List<Judged> plays, int saved)
    {
        var good = FindGood(plays, cells: FightOptions.COLUMNS / 2);
        return FindBest(good.ConvertAll(Begin), good, [], isRescue: true) is { } best && best.Saved > saved ? FirstOf(best) : null;
    }

    private static List<Judged> FindGood(List<Judged> plays, int cells = CELLS)
        => [.. plays.Where(static j => !j.Idea.NeedsReserve).GroupBy(static j => j.Card)
            // What does the same at another target is no other play.
            .SelectMany(g => g.DistinctBy(static j => (j.Score, j.Idea.Aim.Piece == null ? j.Idea.Aim.Cell : null)).OrderByDescending(static j => j.Score)
                .GroupBy(static j => (j.Idea.Aim.Cell?.Y, j.IsCreature ? null : j.Idea.Aim.Cell, j.Idea.SecondAim)).Take(ROWS).SelectMany(s => s.Take(cells)))
            .OrderByDescending(static j => j.Score)];

    /// <summary>A spell at somebody who can do nothing there, or who isn't worth being silenced, sent home or struck for much, and whoever draws the last cards.</summary>
    private bool IsUseless(Judged play) => (play.Purpose == Purpose.None && !play.IsCreature) || judge.TakesLastCards(play.Card)
        || ((ComputerIdeas.Does(play.Card, RuleEffect.Silence) || SendsHome(play) || judge.IsDearBlow(play.Card)) && !judge.IsWorthy(play));

    /// <summary>In the order that makes most of all. Spells that do nothing beside the others are left out.</summary>
    private Judged? FirstOf(Turn turn)
    {
        var best = turn;
        for (int i = 1; i < turn.Plays.Count; i++)
        {
            if (m_later.Contains(turn.Plays[i]))
                continue;
            var other = Weigh([turn.Plays[i], .. turn.Plays.Where((_, at) => at != i)], turn.Left);
            if (other.Safety >= best.Safety && other.Worth > best.Worth + ORDER)
                best = other;
        }
        var next = best.Plays.Where((j, i) => judge.IsTimely(j) && (j.IsCreature || m_later.Contains(j)
            || judge.Foresight.EffectOf(j.Idea, [.. best.Plays.Skip(i + 1).Select(static p => p.Idea)]) > ComputerJudge.EFFECT)).FirstOrDefault();
        return next == null || m_later.Contains(next) ? null : next;
    }

    /// <param name="turns">Of one play each.</param>
    /// <param name="good">What may come next.</param>
    /// <param name="pairs">Turns of two plays that hardly anybody would find one by one.</param>
    /// <param name="isRescue">Guards of the last relic may hold out only together.</param>
    private Turn? FindBest(List<Turn> turns, List<Judged> good, List<Turn> pairs, bool isRescue = false)
    {
        var best = Order([.. turns, .. pairs]).FirstOrDefault();
        List<Turn> kept = [.. Sort(turns).Take(BEGINNINGS), .. Sort(pairs).Take(KEPT)];
        for (int count = 1; count < MOST && !judge.Foresight.IsTired; count++)
        {
            turns = [.. kept.SelectMany(t => good.Where(j => Fits(t, j)).Take(TRIED).Concat(FindLater(t, good)).Select(j => Continue(t, j)))];
            if (turns.Count == 0)
                break;
            best = Order([best!, .. turns]).First();
            kept = [.. Sort(turns).Take(KEPT)];
        }
        return best;

        IEnumerable<Turn> Sort(List<Turn> some) => isRescue ? Order(some).OrderByDescending(static t => t.Guard) : Order(some);

        static IEnumerable<Turn> Order(IEnumerable<Turn> some) => some.OrderByDescending(static t => t.Safety).ThenByDescending(static t => t.Worth);
    }

    /// <summary>Two blows that only together strike somebody down. Some are only for the wounded, so that they aren't among the plays.</summary>
    private IEnumerable<Turn> FindBlows(List<Judged> plays)
    {
        var blows = player.Hand.FindAll(c => ComputerJudge.IsBlow(c) && !judge.Overlooks(c));
        return plays.Where(j => blows.Contains(j.Card) && !j.Idea.NeedsReserve && !j.Outlook.FellsAim && j.Idea.Aim.Piece is Summon s && s.Owner != player)
            .SelectMany(j => blows.Where(c => c != j.Card && fight.Costs.Of(c) + fight.Costs.Of(j.Card) <= player.ActionPoints).DistinctBy(static c => c.Data.Id)
                .Select(c => Continue(Begin(j), Later(j.Idea with { Card = c }))));
    }

    /// <summary>Two plays that only together stop somebody who is about to strike a true relic.</summary>
    private IEnumerable<Turn> FindGuards(List<Judged> plays)
        => plays.Where(j => !j.Idea.NeedsReserve && j.Idea.Aim.Cell is { } cell && judge.Idle.Reached.Contains(cell.Y)
                && (j.IsCreature ? judge.IsGuard(j.Idea) : j.Idea.Aim.Piece?.Side != player)).GroupBy(static j => j.Idea.Aim.Cell!.Value.Y).SelectMany(row =>
        {
            var guards = row.GroupBy(static j => j.Card).OrderByDescending(static g => g.Max(static j => j.Score)).Take(GUARDS)
                .SelectMany(g => g.First().IsCreature ? g.OrderBy(j => player.StepsTo(j.Cell.X)).Take(CELLS) : [g.MaxBy(static j => j.Score)!]).ToList();
            return guards.SelectMany((j, i) => guards.Skip(i + 1).Select(o => (First: Begin(j), Next: o))).Where(p => Fits(p.First, p.Next)).Select(p => Continue(p.First, p.Next));
        });

    /// <summary>What only becomes possible by the last play: with a card that it brings back, for a creature that it brings, or where it makes room.</summary>
    private IEnumerable<Judged> FindLater(Turn turn, List<Judged> good)
    {
        var last = turn.Plays[^1];
        var room = RoomMadeBy(last);
        if (last.IsCreature ? !player.Hand.Exists(IsHelp) : room == null && !ComputerIdeas.Returns(last.Card))
            return [];
        return judge.Foresight.FindLater(turn.Plays[0].Idea, [.. turn.Plays.Skip(1).Select(static p => p.Idea)])
            .Where(i => !i.NeedsReserve && fight.Costs.Of(i.Card) <= turn.Left
                && (last.IsCreature ? i.Aim.Piece is Summon s && s.Card!.Number == last.Card.Number
                    : !player.Hand.Exists(c => c.Number == i.Card.Number) || (room != null && i.Card.Data is SummonCardData && i.Aim.Cell == room && !turn.Plays.Exists(p => p.Card == i.Card))))
            .Take(TRIED).Select(Later);

        // For own creatures, or for nobody who is there yet.
        bool IsHelp(FightCard card) => card.Data is SpellCardData && fight.Costs.Of(card) <= turn.Left && !judge.Overlooks(card) && !turn.Plays.Exists(p => p.Card == card)
            && good.Where(j => j.Card.Data.Id == card.Data.Id).All(j => j.Idea.Aim.Piece is Summon s && s.Owner == player);
    }

    /// <summary>The place of his own before a true relic out of which it throws a rival.</summary>
    private Cell? RoomMadeBy(Judged play)
        => judge.ThrowsOut(play) && play.Idea.Aim.Cell is { } cell && fight.RelicsOf(player)[cell.Y] is { IsTrue: true, IsGone: false } ? cell : null;

    private Judged Later(Idea idea)
    {
        var later = new Judged(idea, judge.Idle, Purpose.Plain, 0, -ComputerJudge.PRICE * fight.Costs.Of(idea.Card), 0);
        m_later.Add(later);
        return later;
    }

    private bool Fits(Turn turn, Judged next)
        => fight.Costs.Of(next.Card) <= turn.Left && !turn.Plays.Exists(p => p.IsCreature && next.IsCreature && p.Cell == next.Cell)
            // Nobody strikes whom he sends home or takes over.
            && !turn.Plays.Exists(p => p.Idea.Aim == next.Idea.Aim && ((TakesAway(p) && ComputerJudge.IsBlow(next.Card)) || (TakesAway(next) && ComputerJudge.IsBlow(p.Card))))
            && turn.Plays.Count(p => p.Card.Data.Id == next.Card.Data.Id) < player.Hand.Count(c => c.Data.Id == next.Card.Data.Id);

    private static bool SendsHome(Judged play) => ComputerIdeas.Does(play.Card, RuleEffect.Recall);

    private static bool TakesAway(Judged play) => SendsHome(play) || ComputerIdeas.Does(play.Card, RuleEffect.ChangeSide);

    private Turn Begin(Judged play) => Weigh([play], play.Outlook, player.ActionPoints + (play.Idea.NeedsReserve ? player.Reserve : 0) - fight.Costs.Of(play.Card));

    private Turn Continue(Turn turn, Judged next) => Weigh([.. turn.Plays, next], turn.Left - fight.Costs.Of(next.Card));

    private Turn Weigh(List<Judged> plays, int left) => Weigh(plays, judge.Foresight.Of(plays[0].Idea, [.. plays.Skip(1).Select(static p => p.Idea)]), left);

    private Turn Weigh(List<Judged> plays, ComputerOutlook outlook, int left)
        => new(plays, judge.RateSafety(outlook), judge.CountSaved(outlook), outlook.Guard - outlook.Threat, judge.GainOf(outlook) - plays.Sum(DrawbackOf) + LeadOf(outlook), left);

    /// <summary>Who would take the last true relic now may get help from a card that nobody knows. So its guards had better be some points stronger.</summary>
    private double LeadOf(ComputerOutlook outlook)
        => judge.Foresight.HasOneLeft && judge.Idle.Kept == 0 ? LEAD * Math.Clamp(outlook.Guard - outlook.Threat, 0, ComputerJudge.STRONG) : 0;

    /// <summary>What is wrong with a play, whatever it brings. All points of the turn are for its plays, so that none costs too much.</summary>
    private double DrawbackOf(Judged play) => judge.GainOf(play.Outlook) - play.Score - ComputerJudge.PRICE * fight.Costs.Of(play.Card);
}
