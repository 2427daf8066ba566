using System.Runtime.CompilerServices;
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
    private const int ROWS = 5, CELLS = 3;

    // So many cards are thought of for one row that needs guards.
    private const int GUARDS = 5;

    // So many plays a turn may begin with, so many of the turns are thought on, with so many further plays each, and up to so many plays in all.
    private const int BEGINNINGS = 10, KEPT = 4, TRIED = 20, MOST = 6;

    // So many turns are thought on that are about different dear plays.
    private const int VARIED = 3;

    // So many blows are thrown at one.
    private const int MOST_BLOWS = 3;

    // By so much two orders of the same plays may differ and still be as good.
    private const double ORDER = 2;

    // For each point by which the guards of the last true relic are stronger than who comes for it.
    private const double LEAD = 4;

    // The same as long as those are still on their way, and the guards are weaker.
    private const double SOON = 1.5;

    // For a single guard without whom the last true relic would fall at once.
    private const double ONE_GUARD = 6;

    // For each true relic that is left open to a rival. Everybody sees it.
    private const double OPEN = 10;

    // The same where he arrives one walk later.
    private const double SOUGHT = 5;

    // Attack and life of the least guard of the last true relic, even if who comes for it falls on his way: others will follow.
    private const int LEAST = 4;

    // For strength for all together with somebody who stops those who would use it.
    private const double SHUT_IN = 10;

    // For a spell that fells two. Everybody would play it.
    private const double TWO = 5;

    // What each point of this turn counts that is spent on a creature, or on several blows that fell one, and doesn't lapse.
    private const double SPENT = 1.5;

    /// <param name="Plays">In their order.</param>
    /// <param name="Saved">See <see cref="ComputerJudge.CountSaved"/>.</param>
    /// <param name="Taken">How many rival relics that are known to be true it breaks at once. They may be guarded tomorrow.</param>
    /// <param name="Guard">How much stronger the guards of the last true relic are than who comes for it.</param>
    /// <param name="Worth">What it brings, without what is wrong with its plays.</param>
    /// <param name="Left">The points that are left.</param>
    private sealed record Turn(List<Judged> Plays, int Saved, int Taken, int Guard, double Worth, int Left);

    // Plays that may only be possible after others.
    private readonly HashSet<Judged> m_later = new(ReferenceEqualityComparer.Instance);

    /// <summary>What he plays first of the turn that brings most; null when none brings anything.</summary>
    public Judged? FindPlan(List<Judged> plays)
    {
        var useful = plays.FindAll(j => !IsWorthless(j));
        var good = FindGood(useful);
        var beginnings = good.Concat(useful.Where(j => j.Idea.NeedsReserve && judge.IsWorthy(j)).OrderByDescending(static j => j.Score).Take(CELLS)).Select(Begin).ToList();
        if (FindBest(beginnings, good, [.. FindBlows(plays), .. FindGuards(plays), .. FindCheers(plays), .. FindRushes(plays)]) is not { } best || best.Saved < judge.CountSaved(judge.Idle) || (best.Saved == judge.CountSaved(judge.Idle) && best.Worth <= ComputerJudge.GAIN))
            return null;
        // Some plays are of no use beside the others.
        for (int i = best.Plays.Count - 1; i >= 0 && best.Plays.Count > 1; i--)
        {
            var without = Weigh([.. best.Plays.Where((_, at) => at != i)], best.Left + fight.Costs.Of(best.Plays[i].Card));
            if (!m_later.Contains(without.Plays[0]) && without.Saved >= best.Saved && without.Worth >= best.Worth)
                best = without;
        }
        var first = FirstOf(best);
        if (first == null || !first.Card.HelpsAll)
            return first;
        // What is for all waits for whoever can be paid for as well, even if he is of little use.
        return plays.Where(j => j.IsCreature && !HoldsUpBetter(j) && !best.Plays.Contains(j) && IsPaid(j) && judge.IsWorthy(j)).Select(j => Weigh([j, .. best.Plays], 0))
            .Where(t => t.Saved >= best.Saved).MaxBy(static t => t.Worth)?.Plays[0] ?? first;

        static bool HoldsUpBetter(Judged j) => j.Outlook.HeldUp is { } own && (j.Outlook.Stays || own.Attack + own.Life > j.Outlook.Strength);

        // From the reserve only if hardly any of it lapses.
        bool IsPaid(Judged j) => best.Left - fight.Costs.Of(j.Card) is var left && (left >= 0 || left + player.Reserve is >= 0 and < ComputerJudge.MANY);
    }

    private bool IsWorthless(Judged play) => (!play.IsCreature && (play.Purpose == Purpose.None || !judge.IsWorthy(play))) || judge.TakesLastCards(play.Card) || !judge.IsTimely(play);

    /// <summary>The first of several plays that only together save more than so much, as <see cref="ComputerJudge.CountSaved"/> tells it.</summary>
    public Judged? FindRescue(List<Judged> plays, int saved)
    {
        var good = FindGood(plays, cells: FightOptions.COLUMNS / 2);
        return FindBest(good.ConvertAll(Begin), good, [], isRescue: true) is { } best && best.Saved > saved ? FirstOf(best) : null;
    }

    /// <summary>The first of the blows, or the only one, that surely strike down this rival and save so much meanwhile, as <see cref="ComputerJudge.CountSaved"/> tells it.</summary>
    public Judged? FindBlowsAt(Summon rival, List<Judged> plays, int saved)
    {
        var blows = plays.FindAll(j => j.Idea.Aim.Piece == rival && j.Card.IsBlow);
        return blows.Where(static j => j.Outlook.FellsAim && !j.Idea.NeedsReserve).Select(Begin).Concat(FindBlows(blows)).Where(t => OutlookOf(t.Plays).Kept > 0 && t.Saved >= saved)
            .MaxBy(static t => t.Worth) is { } best ? FirstOf(best) : null;
    }

    private static List<Judged> FindGood(List<Judged> plays, int cells = CELLS)
        => [.. plays.Where(static j => !j.Idea.NeedsReserve).GroupBy(static j => j.Card)
            // What does the same at another target is no other play.
            .SelectMany(g => g.DistinctBy(static j => (j.Score, j.Idea.Aim.Piece == null ? j.Idea.Aim.Cell : null)).OrderByDescending(static j => j.Score)
                .GroupBy(static j => (j.Idea.Aim.Cell?.Y, j.IsCreature ? null : j.Idea.Aim.Cell, j.Idea.SecondAim)).Take(ROWS).SelectMany(s => s.Take(cells)))
            .OrderByDescending(static j => j.Score)];

    /// <summary>
    /// In the order that makes most of all, but whose coins always fall well comes before whatever throws some, and what takes all points comes last. Of two that do about the same,
    /// first comes what breaks a relic, then new cards, other spells and areas with whoever gains by them, other creatures, and what is for all who are there or who helps others as he
    /// comes; last what costs a card, and new ones for a hand that has plenty. What is for all comes that late even if it breaks a relic.
    /// Spells that do little beside the others are left out.
    /// </summary>
    private Judged? FirstOf(Turn turn)
    {
        var orders = turn.Plays.Select((j, i) => i == 0 ? turn : Weigh([j, .. turn.Plays.Where((_, at) => at != i)], turn.Left))
            .Where(t => t.Saved >= turn.Saved && !m_later.Contains(t.Plays[0]) && (t.Plays.Count == 1 || !TakesAllPoints(t.Plays[0]))).ToList();
        // Whose coins always fall well comes before whatever throws some.
        if (orders.Find(static t => TurnsCoins(t.Plays[0]) && t.Plays.Exists(static j => j.Card.Rules.Any(static r => r.Coin != CoinResult.Any))) is { } lucky)
            return lucky.Plays[0];
        double enough = orders.Select(static t => t.Worth).DefaultIfEmpty().Max() - ORDER;
        return orders.Where(t => t.Worth >= enough).OrderBy(t => RankOf(t.Plays[0])).ThenByDescending(static t => t.Worth).Select(static t => t.Plays)
            .FirstOrDefault(plays => judge.IsTimely(plays[0]) && (plays[0].IsCreature || judge.FindTaken(plays[0].Outlook).Any() || plays[0].Safety > judge.RateSafety(judge.Idle)
                || judge.Foresight.EffectOf(plays[0].Idea, [.. plays.Skip(1).Select(static p => p.Idea)]) > ComputerJudge.EFFECT))?[0];

        static bool TurnsCoins(Judged j) => j.Card.Rules.Any(static r => r.Do == RuleEffect.Luck);

        // Who could help somebody as he comes, or sends others off, waits for whoever else comes.
        static bool WaitsForOthers(Judged j) => j is { IsCreature: true, Idea.SecondAim: null } && (j.Card.Data.SecondaryTarget.Count > 0 || j.Card.Rallies);

        // Who gains by blows may come before them: then the worth decides.
        int RankOf(Judged j) => j.Card.HelpsAll || WaitsForOthers(j) ? 4 : j.Card.Does(RuleEffect.Discard) ? 5
            : judge.FindTaken(j.Outlook).Any() ? 0 : j.Card.Draws ? player.Hand.Count < ComputerJudge.PLENTY || judge.Idle.Falling.Count > 0 ? 1 : 5 : j.IsCreature && !j.Card.Feeds ? 3 : 2;
    }

    /// <param name="turns">Of one play each.</param>
    /// <param name="good">What may come next.</param>
    /// <param name="pairs">Turns of several plays that hardly anybody would find one by one.</param>
    /// <param name="isRescue">Guards of the last relic may hold out only together.</param>
    private Turn? FindBest(List<Turn> turns, List<Judged> good, List<Turn> pairs, bool isRescue = false)
    {
        var best = Order([.. turns, .. pairs]).FirstOrDefault();
        // One good card that may come to many places mustn't hide what had better come before it.
        List<Turn> first = [.. Sort(turns).Where(GoesOn)];
        List<Turn> kept = [.. first.Take(BEGINNINGS / 2).Union(first.DistinctBy(static t => t.Plays[0].Card)).Union(first).Take(BEGINNINGS), .. Sort(pairs).Where(GoesOn).Take(KEPT)];
        for (int count = 1; count < MOST && !judge.Foresight.IsTired; count++)
        {
            turns = [.. kept.SelectMany(t => FindNext(t).Select(j => Continue(t, j)))];
            if (turns.Count == 0)
                break;
            best = Order([best!, .. turns]).First();
            // The same plays in another order are no other turn. What saves one relic alone mustn't hide what saves two,
            // nor a dear play with several small ones a turn with another dear play.
            List<Turn> others = [.. Sort(turns).DistinctBy(static t => t.Plays.Aggregate(0, static (all, j) => unchecked(all + RuntimeHelpers.GetHashCode(j))))];
            kept = [.. isRescue && judge.Idle.Falling.Count > 1 ? others.Take(KEPT).Union(others.DistinctBy(static t => t.Plays[0]).Take(BEGINNINGS))
                : others.Where(GoesOn).Take(KEPT).Union(others.DistinctBy(DearestOf).Where(GoesOn).Take(VARIED))];
        }
        return best;

        IEnumerable<Judged> FindNext(Turn turn) => good.Where(j => Fits(turn, j)).Take(TRIED).Concat(FindLater(turn, good));

        // Dear plays that leave no points for others mustn't hide several cheap ones that are better together.
        bool GoesOn(Turn turn) => FindNext(turn).Any();

        // Wherever a creature comes in its row.
        static (FightCard, Spot) DearestOf(Turn turn)
        {
            var play = turn.Plays.MaxBy(static j => j.Card.Cost)!;
            return (play.Card, play.IsCreature ? new(new Cell(0, play.Cell.Y)) : play.Idea.Aim);
        }

        IEnumerable<Turn> Sort(List<Turn> some) => isRescue ? Order(some).OrderByDescending(static t => t.Guard) : Order(some);

        static IEnumerable<Turn> Order(IEnumerable<Turn> some) => some.OrderByDescending(static t => t.Saved).ThenByDescending(static t => t.Taken).ThenByDescending(static t => t.Worth);
    }

    /// <summary>
    /// Two or three blows that only together strike somebody down, perhaps before he takes another along. Some are only for the wounded, so that they aren't among the plays, and some
    /// hit everybody.
    /// </summary>
    private IEnumerable<Turn> FindBlows(List<Judged> plays)
    {
        var blows = player.Hand.Where(c => (c.IsBlow || HitsAll(c)) && !judge.Overlooks(c)).OrderBy(HitsAll).ToList();
        // One who does harm for it, nobody knows to whom, isn't struck in the hope of the next blow.
        return plays.Where(j => blows.Contains(j.Card) && !j.Idea.NeedsReserve && !j.Outlook.FellsAim && j.Gain > -ComputerJudge.ASIDE && (HitsAll(j.Card) || (j.Idea.Rival is { } s)))
            .SelectMany(j => Add(Begin(j)));

        IEnumerable<Turn> Add(Turn turn) => blows.Where(c => !turn.Plays.Exists(p => p.Card == c) && fight.Costs.Of(c) <= turn.Left && !judge.Foresight.IsTired).DistinctBy(static c => c.Data.Id).SelectMany(c =>
        {
            if (FindNext(turn.Plays[0], c) is not { } next)
                return [];
            var known = plays.Find(j => j.Idea == next);
            // The same blows in another order do the same.
            if (known != null && blows.IndexOf(c) < blows.IndexOf(turn.Plays[^1].Card))
                return [];
            var all = Continue(turn, known ?? Later(next));
            return Fells(all) ? [all] : all.Plays.Count < MOST_BLOWS ? Add(all) : [];
        });

        // What hits everybody has its own aim, and comes after the blows at one.
        Idea? FindNext(Judged first, FightCard card)
            => !HitsAll(card) ? HitsAll(first.Card) ? null : first.Idea with { Card = card } : plays.Find(j => j.Card.Data.Id == card.Data.Id) is { } all ? all.Idea with { Card = card } : null;

        bool Fells(Turn turn) => OutlookOf(turn.Plays) is var outlook && (turn.Plays[0].Idea.Aim.Piece is Summon { Card.Number: var number }
            ? outlook.Dying!.Contains(number) && (!judge.Idle.Dying!.Contains(number) || outlook.Losses < judge.Idle.Losses) : FindFelled(outlook).Count > 0);

        static bool HitsAll(FightCard card) => card.Data.CastTarget == CastTarget.AlliedGod && card.HurtsAll;
    }

    /// <summary>Two plays that only together stop somebody who is about to strike a true relic.</summary>
    private IEnumerable<Turn> FindGuards(List<Judged> plays)
        => plays.Where(j => !j.Idea.NeedsReserve && j.Idea.Aim.Cell is { } cell && judge.Idle.Reached.Contains(cell.Y)
                && (j.IsCreature ? judge.IsGuard(j.Idea) : j.Idea.Aim.Piece?.Side != player)).GroupBy(static j => j.Idea.Aim.Cell!.Value.Y).SelectMany(row =>
        {
            var guards = row.GroupBy(static j => j.Card).OrderByDescending(static g => g.Max(static j => j.Score)).Take(GUARDS)
                .SelectMany(g => g.First().IsCreature ? g.OrderBy(j => player.StepsTo(j.Cell.X)).Take(CELLS) : [g.MaxBy(static j => j.Score)!]).ToList();
            return Pair(guards, static (_, _) => true);
        });

    private IEnumerable<Turn> Pair(List<Judged> some, Func<Judged, Judged, bool> mayJoin)
        => some.SelectMany((j, i) => some.Skip(i + 1).Where(o => mayJoin(j, o)).Select(o => (First: Begin(j), Next: o))).Where(p => Fits(p.First, p.Next)).Select(p => Continue(p.First, p.Next));

    /// <summary>Strength from two cards that only together lets somebody strike down a rival or break a relic.</summary>
    private IEnumerable<Turn> FindCheers(List<Judged> plays)
    {
        var cheers = plays.Where(j => !j.Idea.NeedsReserve && j.Outlook.HeldUp == null && (j.Card.Strengthens || (j.Card.Does(RuleEffect.Attack) && TargetOf(j) is { Strikes: true, Walks: true, IsSick: false })))
            .GroupBy(j => (j.Card, TargetOf(j))).Select(static g => g.MaxBy(static j => j.Score)!).ToList();
        return Pair(cheers, (j, o) => !judge.Foresight.IsTired && o.Card != j.Card && (TargetOf(o) == TargetOf(j) || TargetOf(o) == null || TargetOf(j) == null))
            .Where(t => OutlookOf(t.Plays) is var all && t.Plays.TrueForAll(j => all.Dying!.Except(j.Outlook.Dying!).Any() || all.Taken!.Except(j.Outlook.Taken!).Any()));

        Summon? TargetOf(Judged j) => (j.Idea.SecondAim ?? j.Idea.Aim).Piece is Summon s && s.Owner == player ? s : null;
    }

    /// <summary>Two who strike as they come: the first gets rid of the guard, and the second breaks the relic.</summary>
    private IEnumerable<Turn> FindRushes(List<Judged> plays)
        => plays.Where(j => j.IsCreature && !j.Idea.NeedsReserve && j.Card.IsSudden && judge.Ideas.MayBeTrue(j.Cell.Y) && judge.Ideas.HasRivalIn(j.Cell.Y))
            .GroupBy(static j => j.Cell.Y).SelectMany(row =>
            {
                var places = row.GroupBy(static j => j.Cell).OrderByDescending(g => player.StepsTo(g.Key.X)).Take(2).ToList();
                return places.Count < 2 ? [] : places[0].Select(Begin).SelectMany(t => places[1].Where(j => !judge.Foresight.IsTired && Fits(t, j)).Select(j => Continue(t, j)))
                    .Where(t => OutlookOf(t.Plays).Taken!.Contains(row.Key) && t.Plays.TrueForAll(j => !j.Outlook.Taken!.Contains(row.Key)));
            });

    /// <summary>What only becomes possible by the last play: with a card that it brings back, for a creature that it brings, or where it makes room.</summary>
    private IEnumerable<Judged> FindLater(Turn turn, List<Judged> good)
    {
        var last = turn.Plays[^1];
        var room = RoomMadeBy(last);
        if (last.IsCreature ? !player.Hand.Exists(IsHelp) : room == null && !last.Card.Returns)
            return [];
        return judge.Foresight.FindLater(turn.Plays[0].Idea, [.. turn.Plays.Skip(1).Select(static p => p.Idea)])
            .Where(i => !i.NeedsReserve && fight.Costs.Of(i.Card) <= turn.Left && !judge.Overlooks(i.Card)
                && (last.IsCreature ? i.Aim.Piece is Summon s && s.Card!.Number == last.Card.Number
                    : !player.Hand.Exists(c => c.Number == i.Card.Number) || (room != null && i.Card.Data is SummonCardData && i.Aim.Cell == room && !turn.Plays.Exists(p => p.Card == i.Card))))
            .Take(TRIED).Select(Later);

        // For own creatures, or for nobody who is there yet.
        bool IsHelp(FightCard card) => card.Data is SpellCardData && fight.Costs.Of(card) <= turn.Left && !judge.Overlooks(card) && !turn.Plays.Exists(p => p.Card == card)
            && good.Where(j => j.Card.Data.Id == card.Data.Id).All(j => j.Idea.Own is { } s);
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
            && !turn.Plays.Exists(p => p.Idea.Aim == next.Idea.Aim && ((TakesAway(p) && next.Card.IsBlow) || (TakesAway(next) && p.Card.IsBlow)))
            && turn.Plays.Count(p => p.Card.Data.Id == next.Card.Data.Id) < player.Hand.Count(c => c.Data.Id == next.Card.Data.Id);

    private static bool SendsHome(Judged play) => play.Card.Does(RuleEffect.Recall);

    private static bool TakesAway(Judged play) => SendsHome(play) || play.Card.Does(RuleEffect.ChangeSide);

    private Turn Begin(Judged play) => Weigh([play], play.Outlook, LeftAfter(play, player.ActionPoints + (play.Idea.NeedsReserve ? player.Reserve : 0)));

    private Turn Continue(Turn turn, Judged next) => Weigh([.. turn.Plays, next], LeftAfter(next, turn.Left));

    private int LeftAfter(Judged play, int points) => TakesAllPoints(play) ? 0 : points - fight.Costs.Of(play.Card);

    private static bool TakesAllPoints(Judged play) => play.Card.Data.SecondaryCosts.Exists(static c => c is AllAPConsumption);

    private Turn Weigh(List<Judged> plays, int left) => Weigh(plays, OutlookOf(plays), left);

    private ComputerOutlook OutlookOf(List<Judged> plays) => judge.Foresight.Of(plays[0].Idea, [.. plays.Skip(1).Select(static p => p.Idea)]);

    // Only relics that have been seen count as taken here. That comes before all worth: one that merely must be true would hide a turn that breaks several.
    private Turn Weigh(List<Judged> plays, ComputerOutlook outlook, int left)
        => new(plays, judge.CountSaved(outlook), judge.FindTaken(outlook).Count(judge.Ideas.IsKnown), outlook.Lead, RateWorth(plays, outlook), left);

    private double RateWorth(List<Judged> plays, ComputerOutlook outlook)
        => judge.GainOf(outlook) - plays.Sum(DrawbackOf) + LeadOf(outlook) + (judge.Idle.HangsByOne ? ONE_GUARD : 0) - (outlook.HangsByOne ? ONE_GUARD : 0)
            + (judge.Foresight.HasOneLeft ? 0 : OPEN * (judge.Idle.Open.Count - outlook.Open.Count) + SOUGHT * (judge.Idle.Sought.Sum(HasteFor) - outlook.Sought.Sum(HasteFor)))
            + SPENT * Math.Min(player.ActionPoints, plays.Sum(j => j.IsCreature ? fight.Costs.Of(j.Card) : 0) + CountWellSpent(plays, outlook))
            + (plays.Exists(FellsTwo) ? TWO : 0)
            - (plays.Exists(static j => j.Card.Cheers) && plays.Exists(static j => j.Outlook.HeldUp is { Strikes: true }) ? SHUT_IN : 0);

    /// <summary>The points of several blows, up to what those whom they fell only together would cost as they stand there. Before the last relic they are for who comes next.</summary>
    private int CountWellSpent(List<Judged> plays, ComputerOutlook outlook)
    {
        var blows = plays.FindAll(static j => j.Card.IsBlow);
        return judge.Foresight.HasOneLeft || blows.Count < 2 || blows.Exists(static j => j.Outlook.Fells) ? 0 : Math.Min(blows.Sum(j => fight.Costs.Of(j.Card)),
            FindFelled(outlook).Sum(static s => (s.Attack + s.Life) / 2 - 1));
    }

    /// <summary>A relic that falls to a single strike is worth more haste.</summary>
    private int HasteFor(int row) => fight.SummonsOf(player.Opponent).Exists(s => s is { Strikes: true, Walks: true } && s.Cell.Y == row && s.Attack >= fight.RelicsOf(player)[row].Life) ? 2 : 1;

    private bool FellsTwo(Judged play) => !play.IsCreature && !TakesAway(play) && play.Outlook.Fells
        && FindFelled(play.Outlook).Count(static s => s.Walks) > 1;

    /// <summary>Rivals who strike, and would live otherwise.</summary>
    private List<Summon> FindFelled(ComputerOutlook outlook)
        => fight.SummonsOf(player.Opponent).FindAll(s => s.Strikes && outlook.Dying!.Contains(s.Card!.Number) && !judge.Idle.Dying!.Contains(s.Card.Number));

    /// <summary>
    /// Who would take the last true relic now may get help from a card that nobody knows. So its guards had better be some points stronger, and in time as strong as all
    /// who are on their way to it now, even if a blow could fell one of those: others will come.
    /// </summary>
    private double LeadOf(ComputerOutlook outlook)
        => !judge.Foresight.HasOneLeft ? 0
            : judge.Idle.Kept == 0 ? LEAD * Math.Clamp(outlook.Lead, 0, ComputerJudge.STRONG) : SOON * (RateGuards(outlook) - RateGuards(judge.Idle));

    /// <summary>No more than are needed. Where somebody comes soon, one had better be left after his next walk: a card that nobody knows may take another away.</summary>
    private int RateGuards(ComputerOutlook outlook) => Math.Min(outlook.Guard, Needed) + (judge.Ideas.IsLastSought ? Math.Min(outlook.GuardLeft, LEAST) : 0);

    private int Needed => Math.Max(judge.Idle.Threat, judge.Ideas.IsLastSought || judge.Ideas.ExpectsSudden ? LEAST : 0);

    /// <summary>What is wrong with a play, whatever it brings. All points of the turn are for its plays, so that none costs too much.</summary>
    private double DrawbackOf(Judged play) => judge.GainOf(play.Outlook) - play.Score - ComputerJudge.PRICE * fight.Costs.Of(play.Card);
}
