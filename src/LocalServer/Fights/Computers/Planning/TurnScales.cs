using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Judging;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Planning;

/// <summary>Puts the plays of a turn together, and tells what they are worth.</summary>
internal sealed class TurnScales(Fight fight, FightPlayer player, Judge judge)
{
    // For each point by which the guards of the last true relic are stronger than the rivals who come for it.
    private const double LEAD = 4;

    // For each point of strength that the guards still need, as long as those are on their way.
    private const double SOON = 1.5;

    // For a last true relic that would fall at once but for a single guard, or but for a trap: a card that nobody knows may help the rival
    // past either.
    private const double ONE_GUARD = 6, NO_GUARD = 12;

    // For each true relic that is left open to a rival. Everybody sees it.
    private const double OPEN = 10;

    // The same where he arrives one walk later.
    private const double SOUGHT = 5;

    // Attack and life that the last true relic needs at least to guard it, even if all rivals fall on their way: others will follow.
    private const int LEAST = 4;

    // For strength for all together with a creature that stands in the way of those who would use it.
    private const double SHUT_IN = 10;

    // For a spell that fells two. Everybody would play it.
    private const double TWO = 5;

    // What each point of this turn counts that is spent on a creature, or on several blows that fell one, and doesn't lapse.
    private const double SPENT = 1.5;

    private readonly Foresight m_foresight = judge.Foresight;
    private readonly Sight m_sight = judge.Sight;
    private readonly Outlook m_idle = judge.Idle;

    public PlannedTurn Begin(Judged play)
        => Weigh([play], play.Outlook, LeftAfter(play, player.ActionPoints + (play.Idea.NeedsReserve ? player.Reserve : 0)));

    public PlannedTurn Continue(PlannedTurn turn, Judged next) => Weigh([.. turn.Plays, next], LeftAfter(next, turn.Left));

    /// <param name="plays">In their order.</param>
    /// <param name="left">The points that they leave.</param>
    public PlannedTurn Weigh(List<Judged> plays, int left)
        => Weigh(plays, m_foresight.Of(plays[0].Idea, [.. plays.Skip(1).Select(static p => p.Idea)]), left);

    /// <summary>Whether it can still be played then, and makes sense beside the others.</summary>
    public bool Fits(PlannedTurn turn, Judged next)
    {
        return fight.Costs.Of(next.Card) <= turn.Left && !turn.Plays.Exists(p => TakesSamePlace(p) || IsWastedBlow(p))
            && turn.Plays.Count(p => p.Card.Data.Id == next.Card.Data.Id) < player.Hand.Count(c => c.Data.Id == next.Card.Data.Id);

        bool TakesSamePlace(Judged play) => play.IsCreature && next.IsCreature && play.Cell == next.Cell;

        // Nobody strikes whom he sends home or takes over.
        bool IsWastedBlow(Judged play) => play.Idea.Aim == next.Idea.Aim
            && ((TakesAway(play) && next.Card.IsBlow) || (TakesAway(next) && play.Card.IsBlow));
    }

    public static bool TakesAllPoints(Judged play) => play.Card.Data.SecondaryCosts.Exists(static c => c is AllAPConsumption);

    /// <summary>Rivals who strike, and would live otherwise.</summary>
    public List<Summon> FindFelled(Outlook outlook)
        => m_sight.Rivals.FindAll(s => s.Strikes && judge.FallsBy(outlook, s));

    private static bool TakesAway(Judged play) => play.Card.Does(RuleEffect.Recall) || play.Card.Does(RuleEffect.ChangeSide);

    private int LeftAfter(Judged play, int points) => TakesAllPoints(play) ? 0 : points - fight.Costs.Of(play.Card);

    // Taken relics come before all worth, so only those count that have been seen. One that merely must be true would hide a
    // turn that breaks several.
    private PlannedTurn Weigh(List<Judged> plays, Outlook outlook, int left)
    {
        int taken = judge.FindTaken(outlook).Count(m_sight.IsKnownGoal);
        return new(plays, judge.CountSaved(outlook), taken, outlook, RateWorth(plays, outlook), left);
    }

    private double RateWorth(List<Judged> plays, Outlook outlook)
        => judge.GainOf(outlook)
            - plays.Sum(DrawbackOf)
            + RateLastGuards(outlook)
            + RateThinGuard(m_idle) - RateThinGuard(outlook)
            + RateOpenRelics(outlook)
            + SPENT * CountSpent(plays, outlook)
            + (plays.Exists(FellsTwo) ? TWO : 0)
            - (IsShutIn(plays) ? SHUT_IN : 0);

    /// <summary>What is wrong with a play, whatever it brings and costs: all points of the turn are for its plays.</summary>
    private double DrawbackOf(Judged play)
        => judge.GainOf(play.Outlook) - play.Score - Measures.PRICE * fight.Costs.Of(play.Card);

    /// <summary>
    /// The rivals who come for the last true relic may get help from a card that nobody knows, so its guards had better be some points
    /// stronger. In time they have to be as strong as all who are on their way, even if a blow could fell one of those: others will come.
    /// </summary>
    private double RateLastGuards(Outlook outlook)
    {
        if (!m_sight.HasOneLeft)
            return 0;
        return m_idle.Kept == 0 ? LEAD * Math.Clamp(outlook.Lead, 0, Measures.STRONG)
            : SOON * (CountGuards(outlook) - CountGuards(m_idle));
    }

    /// <summary>
    /// The strength of the guards, as far as it is needed. If somebody comes soon, one had better be left after his next walk.
    /// </summary>
    private int CountGuards(Outlook outlook)
    {
        int least = m_sight.IsLastSought || m_sight.ExpectsSudden ? LEAST : 0;
        int now = Math.Min(outlook.Guard, Math.Max(m_idle.Threat, least));
        return m_sight.IsLastSought ? now + Math.Min(outlook.GuardLeft, LEAST) : now;
    }

    private static double RateThinGuard(Outlook outlook) => outlook.Barriers switch
    {
        0 => NO_GUARD,
        1 => ONE_GUARD,
        _ => 0,
    };

    /// <summary>As long as there are several, each true relic that is no longer open.</summary>
    private double RateOpenRelics(Outlook outlook)
        => m_sight.HasOneLeft ? 0
            : OPEN * (m_idle.Open.Count - outlook.Open.Count) + SOUGHT * (m_idle.Sought.Sum(HasteFor) - outlook.Sought.Sum(HasteFor));

    /// <summary>A relic that falls to a single strike is worth more haste.</summary>
    private int HasteFor(int row)
    {
        int life = m_sight.OwnRelic(row).Life;
        return m_sight.Rivals
            .Exists(s => s is { Strikes: true, Walks: true } && s.Cell.Y == row && s.Attack >= life) ? 2 : 1;
    }

    /// <summary>The points of this turn that are well spent. The reserve doesn't lapse.</summary>
    private int CountSpent(List<Judged> plays, Outlook outlook)
        => Math.Min(player.ActionPoints, plays.Sum(j => j.IsCreature ? fight.Costs.Of(j.Card) : 0) + CountSpentOnBlows(plays, outlook));

    /// <summary>
    /// The points of several blows that fell a rival only together, up to what he would cost as he stands there. With one relic left,
    /// blows are rather saved for the next rival.
    /// </summary>
    private int CountSpentOnBlows(List<Judged> plays, Outlook outlook)
    {
        var blows = plays.FindAll(static j => j.Card.IsBlow);
        if (m_sight.HasOneLeft || blows.Count < 2 || blows.Exists(static j => j.Outlook.Fells))
            return 0;
        return Math.Min(blows.Sum(j => fight.Costs.Of(j.Card)), FindFelled(outlook).Sum(static s => s.Strength / 2 - 1));
    }

    private bool FellsTwo(Judged play)
        => !play.IsCreature && !TakesAway(play) && play.Outlook.Fells && FindFelled(play.Outlook).Count(static s => s.Walks) > 1;

    private static bool IsShutIn(List<Judged> plays)
        => plays.Exists(static j => j.Card.Cheers) && plays.Exists(static j => j.Outlook.HeldUp is { Strikes: true });
}
