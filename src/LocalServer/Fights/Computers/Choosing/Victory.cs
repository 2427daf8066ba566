using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>Looks for one play that wins in this turn, or for two that do together.</summary>
internal sealed class Victory(Fight fight, FightPlayer player, Judge judge)
{
    // So many plays are tried as the first of two, and so many areas of one card.
    private const int TRIED = 12, AREAS = 2;

    private readonly Foresight m_foresight = judge.Foresight;
    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;

    // Whether he holds a card that makes somebody strike at once.
    private readonly bool m_canCharge = player.Hand.Exists(static c => c.Mentions(RuleEffect.Charge));

    /// <summary>The play that wins, or the first of the two.</summary>
    /// <param name="plays">What is left to choose from.</param>
    /// <param name="mayFail">Chance or a trap may still prevent it.</param>
    public Judged? Find(List<Judged> plays, bool mayFail = false)
    {
        if (plays.Where(j => Wins(j.Outlook)).MaxBy(static j => j.Gain) is { } play)
            return play;
        if (!MayTwoWin(plays))
            return null;
        int pairs = Foresight.PAIRS;
        return FindFirsts(plays.Where(j => mayFail || MayHelp(j))).FirstOrDefault(first
            => m_foresight.FindLater(first.Idea).Where(IsQuick).TakeWhile(_ => pairs-- > 0).Any(next => WinsWith(first.Idea, next)));

        bool Wins(Outlook outlook) => mayFail ? outlook.MayWin : outlook.IsWon;

        bool WinsWith(Idea first, Idea next) => (mayFail || m_foresight.SeemToWin(first, next)) && Wins(m_foresight.Of(first, next));
    }

    /// <summary>A look at the board tells whether it is worth trying pairs at all.</summary>
    private bool MayTwoWin(List<Judged> plays)
    {
        if (plays.Exists(j => j.Outlook.ToWin < fight.Options.RelicLife) || AreAllNear())
            return true;
        return m_idle.ToWin <= fight.Options.RelicLife
            && (m_canCharge || player.Hand.Exists(static c => c.IsSudden) || plays.Exists(j => IsBeforeShooter(j.Idea)));
    }

    /// <summary>At each relic that may be true, and doesn't fall anyway, an own creature arrives in this turn if nobody stops it.</summary>
    private bool AreAllNear()
    {
        return Enumerable.Range(0, fight.Options.Rows).Where(row => m_sight.IsGoal(row) && !m_idle.Taken.Contains(row))
            .All(row => m_sight.Own.Exists(s => s.Cell.Y == row && IsNearRelic(s)));

        bool IsNearRelic(Summon s)
            => s is { Strikes: true, Walks: true, IsSick: false }
                && s.Cell.X * player.Forward + s.Movement >= player.LastColumn * player.Forward;
    }

    /// <summary>Does something about the last relics, or about who guards them.</summary>
    private bool MayHelp(Judged play)
    {
        return play.IsCreature || IsUsefulArea() || IsUsefulAim() || HurtsRival(play.Outlook);

        bool IsUsefulArea() => play.Card.Data is AoeCardData { AoeType: AoeType.Bush or AoeType.Glyph } && m_sight.IsGoal(play.Cell.Y);

        // A ward may have to come off before the blow that counts.
        bool IsUsefulAim() => play.Idea.Aim.Piece is Summon s && (m_sight.IsGoal(s.Cell.Y) || s.Has(SummonProperty.Aegrin));

        bool HurtsRival(Outlook outlook) => outlook.ToWin < m_idle.ToWin
            || outlook.Fells || outlook.Fallen > m_idle.Fallen || outlook.RivalLifeNow < m_idle.RivalLifeNow;
    }

    /// <summary>The few plays that are worth trying as the first of two, the most promising first.</summary>
    private IEnumerable<Judged> FindFirsts(IEnumerable<Judged> plays)
    {
        return plays.Where(j => IsQuick(j.Idea) || IsBeforeShooter(j.Idea) || (m_canCharge && m_sight.IsGoal(j.Cell.Y)))
            .OrderBy(static j => j.Outlook.ToWin).ThenByDescending(StepsAhead)
            .ThenBy(static j => j.Outlook.RivalLifeNow).ThenByDescending(static j => j.Score)
            .GroupBy(static j => j.Card).SelectMany(FindPlaces).Take(TRIED);

        // An area does most far ahead, where others arrive or pass. A creature that strikes at once gets furthest from there.
        int StepsAhead(Judged j) => j.Card.IsArea || j.Card.IsSudden ? player.StepsTo(j.Cell.X) : 0;
    }

    /// <summary>Of an area the best places and the last one. A creature does much the same wherever it comes in a row.</summary>
    private IEnumerable<Judged> FindPlaces(IGrouping<FightCard, Judged> plays)
    {
        return plays.Key.IsArea ? plays.Take(AREAS).Union([plays.Last()])
            : plays.DistinctBy(j => (AimOf(j), j.Idea.SecondAim)).Take(fight.Options.Rows);

        Spot AimOf(Judged j) => j.IsCreature && !IsBeforeShooter(j.Idea) ? new Spot(new Cell(0, j.Cell.Y)) : j.Idea.Aim;
    }

    /// <summary>Whatever may do something in this very turn.</summary>
    private static bool IsQuick(Idea idea)
        => !idea.Card.IsCreature || idea.Card.IsSudden || idea.SecondAim != null
            || idea.Card.Rules.Any(static r => r.When is RuleMoment.Always or RuleMoment.TurnEnds || r.Do == RuleEffect.Charge);

    /// <summary>
    /// A creature right before an own shooter keeps it where it is. It would have walked on, and so come too close to shoot.
    /// </summary>
    private bool IsBeforeShooter(Idea idea)
    {
        if (idea is not { Card.IsCreature: true, Aim.Cell: { } cell } || !m_sight.IsGoal(cell.Y))
            return false;
        var behind = fight.SummonAt(player.Opponent.StepFrom(cell));
        return behind is { Strikes: true, Walks: true, IsSick: false } && behind.Owner == player && behind.Card!.Shoots;
    }
}
