using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Planning;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>What keeps the own true relics where no single good play does, or at least shows that he tried.</summary>
/// <param name="player">Whose relics.</param>
/// <param name="judge">What he thinks of the plays.</param>
/// <param name="odd">Plays that look silly, unless they save a relic.</param>
internal sealed class Defence(Fight fight, FightPlayer player, Judge judge, Lazy<List<Judged>> odd)
{
    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;
    private readonly Rescue m_rescue = new(fight, player, judge);
    private readonly TurnPlanner m_planner = new(fight, player, judge);
    private readonly Hope m_hope = new(fight, player, judge, odd);

    /// <summary>Null when a single good play does as much, or nothing is in danger.</summary>
    public Judged? Find(Candidates plays)
        => FindBlowAtSniper(plays)
            ?? FindRescue(plays)
            ?? FindTurn(plays)
            ?? FindOdd(plays)
            ?? m_hope.FindLuck(plays)
            ?? (plays.CanSave ? null : m_hope.Find(plays) ?? FindLastGuard(plays.All) ?? FindLastStand(plays.Safe));

    /// <summary>Nobody can step in the way of a rival who shoots at the last relic over all heads.</summary>
    private Judged? FindBlowAtSniper(Candidates plays)
        => m_sight.FindSniper() is { } sniper ? m_planner.FindBlowsAt(sniper, plays.All, plays.Saved) : null;

    /// <summary>The first of two or three plays that together keep more than any single one.</summary>
    private Judged? FindRescue(Candidates plays)
    {
        // One play that only delays the end, or keeps one relic of two, mustn't hide two that keep more.
        int kept = m_idle.Falling.Count > 1 ? plays.Safe.Select(static j => j.Outlook.Kept).Append(m_idle.Kept).Max() : m_idle.Kept;
        bool isOneEnough = kept >= m_idle.Kept + m_idle.Falling.Count || plays.Safe.Exists(j => j.Outlook.Kept > kept);
        if (plays.CanSave && isOneEnough)
            return null;
        return m_rescue.Find(plays.All, kept, plays.Saved)
            ?? (m_idle.Kept == 0 ? m_rescue.Find([.. plays.All, .. odd.Value], kept, plays.Saved, mayTakeThree: true) : null);
    }

    /// <summary>A whole turn that saves more than any single play. What is near the relics in danger is tried first.</summary>
    private Judged? FindTurn(Candidates plays)
    {
        if (!m_rescue.IsNeeded)
            return null;
        var known = plays.All.FindAll(j => judge.MayBegin(j) && !plays.IsOverlooked(j));
        return m_planner.FindRescue(known.FindAll(j => m_rescue.MayHelp(j.Idea)), plays.Saved) ?? m_planner.FindRescue(known, plays.Saved);
    }

    /// <summary>A play that looks silly, but saves something.</summary>
    private Judged? FindOdd(Candidates plays)
        => plays.CanSave || (m_idle.Falling.Count == 0 && !m_idle.IsDefeated) ? null
            : odd.Value.FindAll(j => judge.CountSaved(j.Outlook) > judge.CountSaved(m_idle) && judge.IsSane(j)).MaxBy(static j => j.Score);

    /// <summary>The last relic is about to be lost. To leave it bare would look silly, even if a guard doesn't change much.</summary>
    private Judged? FindLastGuard(List<Judged> plays)
    {
        if (!m_idle.IsDefeated || m_idle.Guard > 0 || !m_sight.HasOneLeft)
            return null;
        return plays.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false, Outlook.Guard: > 0 }
            && DoesNoHarm(j.Outlook) && !HoldsUpStronger(j.Outlook)).MaxBy(static j => (j.Outlook.Guard, j.Score));

        bool DoesNoHarm(Outlook outlook) => outlook.Kept >= m_idle.Kept && outlook.Doomed <= m_idle.Doomed
            && judge.CountSaved(outlook) >= judge.CountSaved(m_idle) && (outlook.Pile > 0 || m_idle.Pile == 0);

        // An own creature that could do much against the rivals who come.
        bool HoldsUpStronger(Outlook outlook) => outlook.HeldUp is { } own && 3 * own.Strength >= m_idle.Threat;
    }

    /// <summary>No true relic is given up without a fight: somebody steps before it, even if he can't keep it.</summary>
    private Judged? FindLastStand(List<Judged> plays)
    {
        var guards = plays.FindAll(j => j is { IsCreature: true, Idea.NeedsReserve: false } && !judge.TakesLastCards(j.Card)
            && m_idle.Falling.Contains(j.Cell.Y) && !m_sight.HasRivalBehind(j.Cell));
        var first = guards.MaxBy(static j => j.Score);
        if (first == null || !m_sight.IsShielded(first.Cell.Y))
            return first;
        // Where somebody stands already, others follow him only if all of them together hold out.
        var all = new List<Judged> { first };
        foreach (var guard in guards.Where(j => j.Cell.Y == first.Cell.Y).OrderByDescending(static j => j.Score))
        {
            if (!all.Exists(j => j.Cell == guard.Cell || j.Card == guard.Card))
                all.Add(guard);
        }
        return judge.Foresight.Of(first.Idea, [.. all.Skip(1).Select(static j => j.Idea)]).Kept > m_idle.Kept ? first : null;
    }
}
