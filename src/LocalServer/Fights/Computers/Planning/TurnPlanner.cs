using System.Runtime.CompilerServices;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Planning;

/// <summary>
/// Thinks a whole turn through: which plays together bring most. Of the many turns that there are it goes on only with the best,
/// play by play.
/// </summary>
internal sealed class TurnPlanner
{
    // Of each card a few places in the best rows, or targets.
    private const int ROWS = 5, CELLS = 3;

    // So many plays are tried as the first of a turn. Then so many turns are kept, and so many further plays tried in each.
    private const int BEGINNINGS = 10, KEPT = 4, TRIED = 20;

    // No turn has more plays.
    private const int MOST = 6;

    // So many more turns are kept that are about different dear plays.
    private const int VARIED = 3;

    private readonly Fight m_fight;
    private readonly FightPlayer m_player;
    private readonly Judge m_judge;
    private readonly TurnScales m_scales;
    private readonly TurnOrder m_order;
    private readonly Teamwork m_teamwork;

    /// <param name="player">Whose turn it is.</param>
    /// <param name="judge">What he thinks of each play.</param>
    public TurnPlanner(Fight fight, FightPlayer player, Judge judge)
    {
        (m_fight, m_player, m_judge) = (fight, player, judge);
        m_scales = new(fight, player, judge);
        m_order = new(player, judge, m_scales);
        m_teamwork = new(fight, player, judge, m_scales);
    }

    /// <summary>What he plays first of the turn that brings most; null when none brings anything.</summary>
    public Judged? FindPlan(List<Judged> plays)
    {
        var useful = plays.FindAll(IsUseful);
        var good = FindGood(useful);
        var reserved = useful.Where(j => j.Idea.NeedsReserve && m_judge.IsWorthy(j)).OrderByDescending(static j => j.Score).Take(CELLS);
        var beginnings = good.Concat(reserved).Select(m_scales.Begin).ToList();
        if (FindBest(beginnings, good, m_teamwork.FindAll(plays)) is not { } best || !IsBetterThanIdle(best))
            return null;
        best = LeaveOutUseless(best);
        var first = m_order.FirstOf(best);
        return first?.Card.HelpsAll == true ? FindWhoGains(best, plays) ?? first : first;
    }

    /// <summary>The first of several plays that only together save more than any single one.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="saved">What the best single one saves, as <see cref="Judge.CountSaved"/> tells it.</param>
    public Judged? FindRescue(List<Judged> plays, int saved)
    {
        var good = FindGood(plays, cells: FightOptions.COLUMNS / 2);
        var best = FindBest(good.ConvertAll(m_scales.Begin), good, [], isRescue: true);
        return best != null && best.Saved > saved ? m_order.FirstOf(best) : null;
    }

    /// <summary>The first of one or more blows that surely strike down this rival before he wins.</summary>
    /// <param name="rival">At whom they are aimed.</param>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="saved">What they have to save meanwhile, as <see cref="Judge.CountSaved"/> tells it.</param>
    public Judged? FindBlowsAt(Summon rival, List<Judged> plays, int saved)
    {
        var blows = plays.FindAll(j => j.Idea.Aim.Piece == rival && j.Card.IsBlow);
        var single = blows.Where(static j => j.Outlook.FellsAim && !j.Idea.NeedsReserve).Select(m_scales.Begin);
        var best = single.Concat(m_teamwork.FindBlows(blows)).Where(t => t.Outlook.Kept > 0 && t.Saved >= saved)
            .MaxBy(static t => t.Worth);
        return best == null ? null : m_order.FirstOf(best);
    }

    /// <summary>A creature may be of use only beside others. A spell has to be worth it alone.</summary>
    private bool IsUseful(Judged play)
        => (play.IsCreature || (play.Purpose != Purpose.None && m_judge.IsWorthy(play)))
            && !m_judge.TakesLastCards(play.Card) && m_judge.IsTimely(play);

    private bool IsBetterThanIdle(PlannedTurn turn)
    {
        int saved = m_judge.CountSaved(m_judge.Idle);
        return turn.Saved > saved || (turn.Saved == saved && turn.Worth > Measures.GAIN);
    }

    /// <summary>Without some plays the others may do as much.</summary>
    private PlannedTurn LeaveOutUseless(PlannedTurn turn)
    {
        for (int i = turn.Plays.Count - 1; i >= 0 && turn.Plays.Count > 1; i--)
        {
            var without = m_scales.Weigh([.. turn.Without(i)], turn.Left + m_fight.Costs.Of(turn.Plays[i].Card));
            if (!without.First.IsLater && without.Saved >= turn.Saved && without.Worth >= turn.Worth)
                turn = without;
        }
        return turn;
    }

    /// <summary>
    /// The turn begins with a spell that helps all who are there. Any creature that can be paid for as well comes before it,
    /// even one of little use.
    /// </summary>
    private Judged? FindWhoGains(PlannedTurn turn, List<Judged> plays)
    {
        return plays.Where(j => j.IsCreature && !turn.Plays.Contains(j) && !HoldsUpBetter(j.Outlook))
            .Where(j => IsPaid(j) && m_judge.IsWorthy(j))
            .Select(j => m_scales.Weigh([j, .. turn.Plays], 0)).Where(t => t.Saved >= turn.Saved).MaxBy(static t => t.Worth)?.First;

        static bool HoldsUpBetter(Outlook outlook)
            => outlook.HeldUp is { } own && (outlook.Stays || own.Strength > outlook.Strength);

        // From the reserve only if hardly any of it lapses.
        bool IsPaid(Judged j)
        {
            int left = turn.Left - m_fight.Costs.Of(j.Card);
            return left >= 0 || left + m_player.Reserve is >= 0 and < Measures.MANY;
        }
    }

    /// <summary>The plays that a turn may consist of, the best first. The reserve is only for the first one.</summary>
    private static List<Judged> FindGood(List<Judged> plays, int cells = CELLS)
    {
        return [.. plays.Where(static j => !j.Idea.NeedsReserve).GroupBy(static j => j.Card).SelectMany(FindPlaces)
            .OrderByDescending(static j => j.Score)];

        // What does the same at another target is no other play.
        IEnumerable<Judged> FindPlaces(IEnumerable<Judged> ofCard)
            => ofCard.DistinctBy(static j => (j.Score, j.Idea.Aim.Piece == null ? j.Idea.Aim.Cell : null))
                .OrderByDescending(static j => j.Score)
                .GroupBy(static j => (j.Idea.Aim.Cell?.Y, j.IsCreature ? null : j.Idea.Aim.Cell, j.Idea.SecondAim))
                .Take(ROWS).SelectMany(row => row.Take(cells));
    }

    /// <param name="turns">Of one play each.</param>
    /// <param name="good">What may come next.</param>
    /// <param name="teams">Turns of several plays that are strong only together.</param>
    /// <param name="isRescue">Guards of the last relic may hold out only together.</param>
    private PlannedTurn? FindBest(List<PlannedTurn> turns, List<Judged> good, List<PlannedTurn> teams, bool isRescue = false)
    {
        var best = Order([.. turns, .. teams]).FirstOrDefault();
        List<PlannedTurn> kept = [.. KeepBeginnings([.. Sort(turns).Where(GoesOn)]), .. Sort(teams).Where(GoesOn).Take(KEPT)];
        for (int count = 1; count < MOST && !m_judge.Foresight.IsTired; count++)
        {
            turns = [.. kept.SelectMany(t => FindNext(t).Select(j => m_scales.Continue(t, j)))];
            if (turns.Count == 0)
                break;
            best = Order([best!, .. turns]).First();
            // The same plays in another order are no other turn.
            List<PlannedTurn> others = [.. Sort(turns).DistinctBy(HashOf)];
            kept = [.. isRescue && m_judge.Idle.Falling.Count > 1 ? KeepForSeveral(others) : KeepVaried(others)];
        }
        return best;

        IEnumerable<PlannedTurn> Sort(List<PlannedTurn> some) => isRescue ? Order(some).OrderByDescending(static t => t.Outlook.Lead) : Order(some);

        IEnumerable<Judged> FindNext(PlannedTurn turn)
            => good.Where(j => m_scales.Fits(turn, j)).Take(TRIED).Concat(m_teamwork.FindLater(turn, good));

        // Dear plays that leave no points for others mustn't hide several cheap ones that are better together.
        bool GoesOn(PlannedTurn turn) => FindNext(turn).Any();

        // A dear play with several small ones mustn't hide a turn with another dear play.
        IEnumerable<PlannedTurn> KeepVaried(List<PlannedTurn> some)
            => some.Where(GoesOn).Take(KEPT).Union(some.DistinctBy(DearestOf).Where(GoesOn).Take(VARIED));
    }

    private static IEnumerable<PlannedTurn> Order(IEnumerable<PlannedTurn> some)
        => some.OrderByDescending(static t => t.Saved).ThenByDescending(static t => t.Taken).ThenByDescending(static t => t.Worth);

    /// <summary>One good card that may come to many places mustn't hide what had better come before it.</summary>
    private static IEnumerable<PlannedTurn> KeepBeginnings(List<PlannedTurn> some)
        => some.Take(BEGINNINGS / 2).Union(some.DistinctBy(static t => t.First.Card)).Union(some).Take(BEGINNINGS);

    /// <summary>What saves one relic alone mustn't hide what saves two.</summary>
    private static IEnumerable<PlannedTurn> KeepForSeveral(List<PlannedTurn> some)
        => some.Take(KEPT).Union(some.DistinctBy(static t => t.First).Take(BEGINNINGS));

    /// <summary>The same for the same plays in any order.</summary>
    private static int HashOf(PlannedTurn turn)
        => turn.Plays.Aggregate(0, static (all, j) => unchecked(all + RuntimeHelpers.GetHashCode(j)));

    /// <summary>The dearest card and its aim; of a creature only the row.</summary>
    private static (FightCard, Spot) DearestOf(PlannedTurn turn)
    {
        var play = turn.Plays.MaxBy(static j => j.Card.Cost)!;
        return (play.Card, play.IsCreature ? new(new Cell(0, play.Cell.Y)) : play.Idea.Aim);
    }
}
