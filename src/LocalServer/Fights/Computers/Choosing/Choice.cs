using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Planning;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>
/// In which order the computer looks for what it plays: a victory, then what keeps its true relics, then what may win with some luck,
/// then the turn that is worth most. Points that would be left are for single plays of any use.
/// </summary>
/// <param name="player">Who chooses.</param>
/// <param name="throws">For choices among equals.</param>
/// <param name="judge">What he thinks of the plays.</param>
/// <param name="odd">Plays that look silly, unless they win or save a relic.</param>
internal sealed class Choice(Fight fight, FightPlayer player, FightThrows throws, Judge judge, Lazy<List<Judged>> odd)
{
    private readonly Outlook m_idle = judge.Idle;
    private readonly Victory m_victory = new(fight, player, judge);
    private readonly Alternatives m_alternatives = new(fight, judge);
    private readonly Defence m_defence = new(fight, player, judge, odd);
    private readonly TurnPlanner m_planner = new(fight, player, judge);
    private readonly BestPlay m_best = new(fight, player, throws, judge);
    private readonly Spares m_spares = new(fight, player, judge, odd);

    /// <summary>Null when none of the plays is worth it.</summary>
    public Judged? Of(List<Judged> plays)
    {
        if (FindVictory(plays) is { } victory)
            return victory;
        var left = new Candidates(judge, m_alternatives.LeaveOutdone(plays));
        return m_defence.Find(left) ?? FindChance(left) ?? FindGood(left) ?? m_spares.Find(left);
    }

    /// <summary>Odd plays are worth a thought only when the end is near.</summary>
    private Judged? FindVictory(List<Judged> plays)
        => m_victory.Find(plays) ?? (m_idle.ToWin <= fight.Options.RelicLife ? m_victory.Find([.. plays, .. odd.Value]) : null);

    /// <summary>What wins at once, unless an unknown trap or a coin prevents it. Null if to end the turn may win as well.</summary>
    private Judged? FindChance(Candidates plays)
    {
        if (m_idle.MayWin)
            return null;
        return plays.Safe.FindAll(static j => j.Outlook.MayWin && j.Gain > Measures.GAIN && !j.Idea.NeedsReserve)
            .MaxBy(static j => j.Gain);
    }

    /// <summary>The first play of the best turn, or the best single one.</summary>
    private Judged? FindGood(Candidates plays)
    {
        var best = FindPlan(plays) ?? m_best.Find(plays);
        if (best == null)
            return null;
        // Rather than one that has nothing to do there, he plays a creature of use, even if another one has to wait for it.
        if (!plays.CanSave && best is { IsCreature: true, Purpose: Purpose.None } && m_spares.FindQueue(plays.All) is { } first)
            return first;
        return m_spares.FindBefore(best, plays.Safe) ?? best;
    }

    /// <summary>Who slips doesn't plan. If a play can save something, a turn may also begin with others that don't do so alone.</summary>
    private Judged? FindPlan(Candidates plays)
        => judge.IsSlip ? null : m_planner.FindPlan((plays.CanSave ? plays.Sane : plays.Safe).FindAll(j => !plays.IsOverlooked(j)));
}
