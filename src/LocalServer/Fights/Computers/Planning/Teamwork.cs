using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Planning;

/// <summary>Plays that are strong only together, so that hardly anybody would find them one by one.</summary>
internal sealed class Teamwork(Fight fight, FightPlayer player, Judge judge, TurnScales scales)
{
    // So many blows are thrown at one.
    private const int MOST_BLOWS = 3;

    // So many cards are thought of for one row that needs guards, and so many places of each.
    private const int GUARDS = 5, CELLS = 3;

    // So many plays are thought of that become possible by another.
    private const int TRIED = 20;

    private readonly Foresight m_foresight = judge.Foresight;

    public List<PlannedTurn> FindAll(List<Judged> plays)
        => [.. FindBlows(plays), .. FindGuards(plays), .. FindCheers(plays), .. FindRushes(plays)];

    /// <summary>
    /// Two or three blows that only together strike somebody down, perhaps before he takes another along. Some are only for the
    /// wounded, so that they aren't among the plays yet, and some hit everybody.
    /// </summary>
    public IEnumerable<PlannedTurn> FindBlows(List<Judged> plays)
    {
        var blows = player.Hand.Where(c => (c.IsBlow || HitsAll(c)) && !judge.Overlooks(c)).OrderBy(HitsAll).ToList();
        return plays.Where(j => blows.Contains(j.Card) && MayComeFirst(j)).SelectMany(j => Add(scales.Begin(j)));

        // Some do harm when they are hurt, nobody knows to whom. They aren't struck in the hope of the next blow.
        static bool MayComeFirst(Judged j) => !j.Idea.NeedsReserve && !j.Outlook.FellsAim && j.Gain > -Measures.ASIDE
            && (HitsAll(j.Card) || j.Idea.Rival != null);

        IEnumerable<PlannedTurn> Add(PlannedTurn turn)
            => blows.Where(c => !turn.Uses(c) && fight.Costs.Of(c) <= turn.Left && !m_foresight.IsTired).DistinctBy(static c => c.Data.Id)
                .SelectMany(c => AddBlow(turn, c));

        IEnumerable<PlannedTurn> AddBlow(PlannedTurn turn, FightCard blow)
        {
            if (AimLike(turn.First, blow, plays) is not { } next)
                return [];
            var known = plays.Find(j => j.Idea == next);
            // The same blows in another order do the same.
            if (known != null && blows.IndexOf(blow) < blows.IndexOf(turn.Last.Card))
                return [];
            var all = scales.Continue(turn, known ?? Later(next));
            if (Fells(all))
                return [all];
            return all.Plays.Count < MOST_BLOWS ? Add(all) : [];
        }
    }

    /// <summary>
    /// What only becomes possible by the last play of a turn: with a card that it brings back, for a creature that it brings,
    /// or where it makes room.
    /// </summary>
    public IEnumerable<Judged> FindLater(PlannedTurn turn, List<Judged> good)
    {
        var last = turn.Last;
        var room = RoomMadeBy(last);
        bool mayBring = last.IsCreature ? player.Hand.Exists(IsHelp) : room != null || last.Card.Returns;
        if (!mayBring)
            return [];
        return m_foresight.FindLater(turn.First.Idea, turn.Next)
            .Where(i => !i.NeedsReserve && MayFollow(i.Card) && IsBroughtByLast(i)).Take(TRIED).Select(Later);

        bool MayFollow(FightCard card) => fight.Costs.Of(card) <= turn.Left && !judge.Overlooks(card);

        bool IsBroughtByLast(Idea i)
        {
            if (last.IsCreature)
                return i.Aim.Piece is Summon s && s.Card!.Number == last.Card.Number;
            return !player.Hand.Exists(c => c.Number == i.Card.Number)
                || (room != null && i.Card.IsCreature && i.Aim.Cell == room && !turn.Uses(i.Card));
        }

        // A spell for own creatures, or for nobody who is there yet.
        bool IsHelp(FightCard card) => card.IsSpell && MayFollow(card) && !turn.Uses(card)
            && good.TrueForAll(j => j.Card.Data.Id != card.Data.Id || j.Idea.Own != null);
    }

    /// <summary>Two plays that only together stop somebody who is about to strike a true relic.</summary>
    private IEnumerable<PlannedTurn> FindGuards(List<Judged> plays)
    {
        return plays.Where(j => !j.Idea.NeedsReserve && j.Idea.Aim.Cell is { } cell && judge.Idle.Reached.Contains(cell.Y) && MayStop(j))
            .GroupBy(static j => j.Cell.Y).SelectMany(row => Pair(FindBest(row)));

        bool MayStop(Judged j) => j.IsCreature ? judge.IsGuard(j.Idea) : j.Idea.Aim.Piece?.Side != player;

        // Of a creature the places that are nearest to the relic, of a spell the best target.
        IEnumerable<Judged> FindPlaces(IGrouping<FightCard, Judged> ofCard)
            => ofCard.Key.IsCreature ? ofCard.OrderBy(j => player.StepsTo(j.Cell.X)).Take(CELLS)
                : [ofCard.MaxBy(static j => j.Score)!];

        List<Judged> FindBest(IEnumerable<Judged> row)
            => [.. row.GroupBy(static j => j.Card).OrderByDescending(static g => g.Max(static j => j.Score))
                .Take(GUARDS).SelectMany(FindPlaces)];
    }

    /// <summary>Strength from two cards that only together lets somebody strike down a rival or break a relic.</summary>
    private IEnumerable<PlannedTurn> FindCheers(List<Judged> plays)
    {
        var cheers = plays.Where(j => !j.Idea.NeedsReserve && j.Outlook.HeldUp == null && GivesStrength(j))
            .GroupBy(j => (j.Card, TargetOf(j))).Select(static g => g.MaxBy(static j => j.Score)!).ToList();
        return Pair(cheers, (one, other) => !m_foresight.IsTired && one.Card != other.Card && AreForSame(TargetOf(one), TargetOf(other)))
            .Where(DoesMore);

        static bool GivesStrength(Judged j)
            => j.Card.Strengthens || (j.Card.Does(RuleEffect.Attack) && TargetOf(j) is { Strikes: true, Walks: true, IsSick: false });

        // Null for all.
        static Summon? TargetOf(Judged j) => (j.Idea.SecondAim ?? j.Idea.Aim).Piece is Summon s && s.Owner == j.Card.Owner ? s : null;

        static bool AreForSame(Summon? one, Summon? other) => one == other || one == null || other == null;

        bool DoesMore(PlannedTurn turn)
        {
            var all = turn.Outlook;
            return turn.Plays.TrueForAll(j => !all.Dying.IsSubsetOf(j.Outlook.Dying) || !all.Taken.IsSubsetOf(j.Outlook.Taken));
        }
    }

    /// <summary>Two who strike as they come: the first gets rid of the guard, and the second breaks the relic.</summary>
    private IEnumerable<PlannedTurn> FindRushes(List<Judged> plays)
    {
        return plays.Where(static j => j.IsCreature && !j.Idea.NeedsReserve && j.Card.IsSudden).GroupBy(static j => j.Cell.Y)
            .Where(row => judge.Sight.IsGoal(row.Key) && judge.Sight.HasRivalIn(row.Key)).SelectMany(FindIn);

        // The first comes to the place that is farthest ahead, the second behind him.
        IEnumerable<PlannedTurn> FindIn(IGrouping<int, Judged> row)
        {
            var places = row.GroupBy(static j => j.Cell).OrderByDescending(g => player.StepsTo(g.Key.X)).Take(2).ToList();
            if (places.Count < 2)
                return [];
            return places[0].Select(scales.Begin)
                .SelectMany(t => places[1].Where(j => !m_foresight.IsTired && scales.Fits(t, j)).Select(j => scales.Continue(t, j)))
                .Where(t => Breaks(row.Key, t.Outlook) && t.Plays.TrueForAll(j => !Breaks(row.Key, j.Outlook)));
        }

        static bool Breaks(int row, Outlook outlook) => outlook.Taken.Contains(row);
    }

    /// <summary>Any two of them that may be played together.</summary>
    private IEnumerable<PlannedTurn> Pair(List<Judged> some, Func<Judged, Judged, bool>? mayJoin = null)
    {
        for (int i = 0; i < some.Count; i++)
        {
            for (int j = i + 1; j < some.Count; j++)
            {
                if (mayJoin?.Invoke(some[i], some[j]) != false && scales.Begin(some[i]) is var turn && scales.Fits(turn, some[j]))
                    yield return scales.Continue(turn, some[j]);
            }
        }
    }

    /// <summary>A blow without a target.</summary>
    private static bool HitsAll(FightCard card) => card.Data.CastTarget == CastTarget.AlliedGod && card.HurtsSeveral;

    /// <summary>Aims the next blow at the same rival as the first one. One that hits all has its own aim, and comes last.</summary>
    private static Idea? AimLike(Judged first, FightCard blow, List<Judged> plays)
    {
        if (HitsAll(blow))
            return plays.Find(j => j.Card.Data.Id == blow.Data.Id) is { } all ? all.Idea with { Card = blow } : null;
        return HitsAll(first.Card) ? null : first.Idea with { Card = blow };
    }

    /// <summary>Whether the blows strike down the rival at whom they are aimed, or anybody if they hit all.</summary>
    private bool Fells(PlannedTurn turn)
    {
        var outlook = turn.Outlook;
        if (turn.First.Idea.Aim.Piece is not Summon aimed)
            return scales.FindFelled(outlook).Count > 0;
        // One who would fall anyway has to fall before he takes another along.
        return outlook.Loses(aimed) && (!judge.Idle.Loses(aimed) || outlook.Losses < judge.Idle.Losses);
    }

    /// <summary>The place before an own true relic that a play frees of a rival.</summary>
    private Cell? RoomMadeBy(Judged play)
        => judge.ThrowsOut(play) && play.Idea.Aim.Cell is { } cell && judge.Sight.OwnRelic(cell.Y).IsTruth
            ? cell : null;

    /// <summary>Nobody can judge it alone, since it isn't possible yet.</summary>
    private Judged Later(Idea idea)
        => new(idea, judge.Idle, Purpose.Plain, 0, -Measures.PRICE * fight.Costs.Of(idea.Card), 0) { IsLater = true };
}
