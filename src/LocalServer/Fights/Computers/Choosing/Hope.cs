using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;
using static Corvane.ZEP.LocalServer.Fights.Computers.Judging.Measures;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Choosing;

/// <summary>What may still help where nothing surely does: chance, a card of the pile, or a little more time.</summary>
/// <param name="player">Who is about to lose something.</param>
/// <param name="judge">What he thinks of the plays.</param>
/// <param name="odd">Plays that look silly, unless they save a relic.</param>
internal sealed class Hope(Fight fight, FightPlayer player, Judge judge, Lazy<List<Judged>> odd)
{
    // What a play brings at least that may save a fight which is lost otherwise.
    private const double CHANCE = 100;

    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;
    private readonly Victory m_victory = new(fight, player, judge);

    /// <summary>What keeps a true relic that falls now if chance is kind. A draw that leaves that chance comes before it.</summary>
    public Judged? FindLuck(Candidates plays)
    {
        if (m_idle.Falling.Count == 0 || plays.Safe.Exists(j => j.Outlook.Kept > m_idle.Kept))
            return null;
        var anywhere = odd.Value.Where(static j => j is { IsCreature: true, Idea.SecondAim: null });
        var lucky = FindStrongest([.. plays.All.Concat(anywhere)
            .Where(j => j.Outlook.KeptAtBest > m_idle.KeptAtBest && judge.IsSane(j) && judge.Foresight.EffectOf(j.Idea) > EFFECT)]);
        if (lucky == null)
            return null;
        return FindDraws(plays.All, lucky)
            .FirstOrDefault(j => judge.IsSane(j) && judge.Foresight.Of(j.Idea, lucky.Idea).KeptAtBest > m_idle.KeptAtBest) ?? lucky;
    }

    /// <summary>For a fight that is lost otherwise, in one of the rival's next two walks.</summary>
    public Judged? Find(Candidates plays)
    {
        if (!m_idle.IsDefeated || plays.Safe.Exists(static j => !j.Outlook.IsDefeated))
            return null;
        if (!m_idle.MayWin && m_victory.Find(plays.Sane, mayFail: true) is { } victory)
            return victory;
        return m_idle.Kept == 0 ? FindNow(plays) : FindInTime(plays);
    }

    /// <summary>The last relic falls at his next walk.</summary>
    private Judged? FindNow(Candidates plays)
    {
        var lucky = FindStrongest(plays.Sane.FindAll(static j => j.Gain > CHANCE));
        return FindDraw(plays.All, lucky, plays.Sane) ?? lucky ?? FindSureBlow(plays.Sane) ?? FindGesture(plays.Sane);
    }

    /// <summary>
    /// It falls only at the second one. What surely holds that off can wait for the next turn. If nothing does, he draws, with points
    /// left for a guard.
    /// </summary>
    private Judged? FindInTime(Candidates plays)
    {
        if (plays.Sane.Exists(static j => j.Gain > CHANCE))
            return null;
        var guard = plays.Sane.FindAll(static j => j is { IsCreature: true, Gain: > EFFECT }).MaxBy(static j => j.Score);
        // Who holds that many cards, and a guard among them, has no need of others.
        if (judge.IsHandFull && guard != null)
            return FindDelay(plays);
        return FindDraw(plays.Sane.FindAll(j => !TakesPlaceOfGuard(j, guard, plays.Sane)), guard, plays.Sane) ?? FindDelay(plays);
    }

    /// <summary>The points would do for a second guard of the last relic, who is better than a card that nobody knows.</summary>
    private bool TakesPlaceOfGuard(Judged draw, Judged? first, List<Judged> sane)
    {
        return first != null && judge.IsGuard(first.Idea) && sane.Exists(IsSecond);

        bool IsSecond(Judged j) => judge.IsGuard(j.Idea) && j.Cell != first.Cell && IsAnother(j.Card) && judge.CanPayBoth(first, j)
            && fight.Costs.Of(first.Card) + fight.Costs.Of(j.Card) + fight.Costs.Of(draw.Card) > player.ActionPoints;

        // Of equal cards only one is among the plays.
        bool IsAnother(FightCard card) => card != first.Card || player.Hand.Count(c => c.Data.Id == card.Data.Id) > 1;
    }

    /// <summary>Of those that help about as much, the one that leaves the last relic the best guard. Costs don't matter any more.</summary>
    private static Judged? FindStrongest(List<Judged> lucky)
    {
        double most = lucky.Select(static j => j.Gain).DefaultIfEmpty().Max();
        return lucky.FindAll(j => j.Gain >= most - ASIDE).MaxBy(static j => (j.Outlook.KeptAtBest, j.Outlook.Guard, j.Gain));
    }

    /// <summary>The cheapest play that brings cards, or what had better come before it.</summary>
    private Judged? FindDraw(List<Judged> plays, Judged? needed, List<Judged> sane)
    {
        if (FindDraws(plays, needed).FirstOrDefault() is not { } draw)
            return null;
        // Rather than hope for a card everybody would strike down the rival who stands at the last relic, even if others come behind him.
        if (FindSureBlow(sane) is { } blow && !IsCheapHope(draw) && !judge.CanPayBoth(draw, blow, withReserve: true))
            return blow;
        return (draw.Outlook.Burnt > 0 ? FindRoomFor(draw, sane) : null) ?? draw;
    }

    /// <summary>What brings cards, the cheapest first. The needed card, or its like, can still be played afterwards.</summary>
    private IEnumerable<Judged> FindDraws(List<Judged> plays, Judged? needed)
    {
        return plays.Where(j => !j.Idea.NeedsReserve && judge.Brings(j) && (needed == null || LeavesChanceFor(needed, j)))
            .OrderBy(j => fight.Costs.Of(j.Card)).ThenByDescending(static j => j.Score);

        bool LeavesChanceFor(Judged other, Judged draw)
            => judge.CanPayBoth(draw, other) && !TakesPlaceOf(other, draw) && KeepsCardOf(other, draw);

        static bool TakesPlaceOf(Judged other, Judged draw)
            => draw.Card != other.Card && draw.IsCreature && other.IsCreature && draw.Cell == other.Cell;

        bool KeepsCardOf(Judged other, Judged draw)
            => !draw.Card.Does(RuleEffect.Discard) || player.Hand.Exists(c => c != other.Card && c.Data.Id == other.Card.Data.Id);
    }

    /// <summary>It costs little, and leaves points for the card that it brings.</summary>
    private bool IsCheapHope(Judged draw)
        => fight.Costs.Of(draw.Card) is var cost && cost < MANY && player.ActionPoints + player.Reserve - cost >= MANY;

    private Judged? FindSureBlow(List<Judged> sane) => sane.FindAll(j => judge.IsSure(j.Idea, j.Outlook)).MaxBy(static j => j.Score);

    /// <summary>Makes room in the hand: any other card that is of use, or leaves points for a new one.</summary>
    private Judged? FindRoomFor(Judged draw, List<Judged> sane)
    {
        return sane.FindAll(j => j.Card != draw.Card && judge.CanPayBoth(j, draw) && (j.Gain > GAIN || (j.Gain >= 0 && LeavesPoints(j))))
            .MaxBy(static j => j.Score);

        bool LeavesPoints(Judged j) => fight.Costs.Of(j.Card) + fight.Costs.Of(draw.Card) + MANY <= player.ActionPoints;
    }

    /// <summary>Stronger guards of the last relic, or weaker rivals, may save it together with the next turn.</summary>
    private Judged? FindDelay(Candidates plays)
    {
        if (!m_sight.HasOneLeft)
            return null;
        return plays.All.FindAll(j => !j.Idea.NeedsReserve && HelpsGuards(j.Outlook) && !plays.IsOverlooked(j) && IsInNobodysWay(j))
            .MaxBy(static j => j.Outlook.Lead + j.Score);

        bool HelpsGuards(Outlook outlook) => outlook.Kept >= m_idle.Kept && outlook.Lead > m_idle.Lead + HARDLY_STRONGER;

        // An own creature may have to wait behind a guard, unless it would have hurt somebody.
        bool IsInNobodysWay(Judged j) => (j.Outlook.HeldUp == null || (m_sight.IsWorthGuarding(j.Cell.Y) && m_sight.HasRivalAhead(j.Cell)))
            && judge.IsSane(j, mayHoldUp: j.Outlook.RivalLifeNow <= m_idle.RivalLifeNow);
    }

    /// <summary>The last relic is lost. He still hurts the rival who strikes it, so that everybody sees that he tried.</summary>
    private Judged? FindGesture(List<Judged> sane)
    {
        if (sane.Exists(static j => !j.IsCreature && j.Outlook.Fells))
            return null;
        return sane.FindAll(j => j is { Card.IsSpell: true, Idea.Rival: { } s } && m_idle.Falling.Contains(s.Cell.Y)
            && j.Outlook.Threat < m_idle.Threat).MaxBy(j => (-player.StepsTo(j.Cell.X), -j.Outlook.Threat));
    }
}
