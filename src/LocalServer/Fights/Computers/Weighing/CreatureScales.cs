using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Weighing;

/// <summary>What a creature is worth: by what it is, and by what there is to do where it stands.</summary>
internal sealed class CreatureScales(Fight fight, FightPlayer player)
{
    // For each point, for what it does beside striking, and for striking from afar.
    private const double ATTACK = 1, LIFE = 0.8, ABILITY = 1.2, RANGE = 1.5;

    // Hardly anybody has more life than that, so that more attack is of little use. The same for life and armour together.
    private const int MUCH_ATTACK = 8, MUCH_LIFE = 10;
    private const double SURPLUS = 0.3;

    // For each step towards a relic and point of attack, up to so many.
    private const double STEP = 0.125;
    private const int MOST_HASTE = 4;

    // On its way to the last true relic, or to one that everybody knows to be true, by as much as that has lost.
    private const double AIMED = 2, KNOWN = 1.15, WORN = 0.1;

    // Where there is nothing to take: behind another one, walking on, and where there is nothing to defend either.
    private const double SPARE = 0.4, PASSING = 0.7, IDLE = 0.25;

    // So many creatures of a row are of use; the next one waits for long, and those behind him twice as long.
    private const int USEFUL_IN_ROW = 2;
    private const double WAITING = 0.4;

    // The attack of one behind whom others wait for long, too.
    private const int WEAK = 1;

    // One who walks so many times as far as another soon stands behind him, and one who walks so many steps more if he is near him.
    private const int FAR_SLOWER = 3, SLOWER = 3;

    // Who walks and never strikes ends before the rival's relic and closes that row for good: this much, shared by the rows that are
    // left to win in.
    private const double PLUG = 14;

    /// <param name="s">The creature.</param>
    /// <param name="others">How many of its side in its row are counted already.</param>
    public double Of(Fight imagined, Summon s, int others)
    {
        bool isOwn = s.Owner.Number == player.Number, isBlocked = IsBlocked(imagined, s);
        double worth = OfStrength(s) * PatienceFor(others, isBlocked);
        if (isOwn && IsDoomed(imagined, s))
            return -worth;
        var goal = imagined.RelicsOf(s.Owner.Opponent)[s.Cell.Y];
        if (isOwn && IsPlug(s, goal))
            return worth - PLUG / FindTruths(imagined, goal.Owner).Count;
        // Who knows that a relic is false neither walks to it nor stands before it.
        if (!s.Walks || goal.IsGone || (isOwn && !goal.IsTrue))
            return worth * WorthOfPlace(imagined, s, goal, isOwn, others);
        double share = isBlocked ? 1 : WorthOfGoal(imagined, goal, isOwn);
        return share * worth + STEP * s.Owner.StepsTo(s.Cell.X) * Math.Min(s.Attack, MOST_HASTE);
    }

    private static double OfStrength(Summon s)
    {
        double attack = !s.Strikes ? 0 : ATTACK * UpTo(MUCH_ATTACK, s.Attack) + (s.Range != null ? RANGE : 0);
        double worth = LIFE * UpTo(MUCH_LIFE, s.Toughness) + attack + RelicScales.OfShields(s);
        return !s.IsSilenced && s.Card!.ActsLater ? worth + ABILITY : worth;
    }

    private static double UpTo(int much, int points) => Math.Min(points, much) + SURPLUS * Math.Max(0, points - much);

    /// <summary>What is left of its worth while others are in its way.</summary>
    private static double PatienceFor(int others, bool isBlocked)
        => others > USEFUL_IN_ROW ? WAITING / 2 : others == USEFUL_IN_ROW || isBlocked ? WAITING : 1;

    /// <summary>It will only stand in the way of others before a true relic, and nobody comes whom it could stop.</summary>
    private bool IsPlug(Summon s, Relic goal)
        => s is { Walks: true, CanStrike: false } && goal.IsTruth
            && !fight.SummonsOf(player.Opponent).Exists(o => o.Cell.Y == s.Cell.Y);

    private double WorthOfGoal(Fight imagined, Relic goal, bool isOwn)
    {
        if (goal.IsTrue && FindTruths(imagined, goal.Owner).Count == 1)
            return AIMED;
        return isOwn && fight.RelicsOf(player.Opponent)[goal.Cell.Y].IsRevealed ? KNOWN + WORN * (goal.FullLife - goal.Life) : 1;
    }

    private static double WorthOfPlace(Fight imagined, Summon s, Relic goal, bool isOwn, int others)
    {
        var home = imagined.RelicsOf(s.Owner)[s.Cell.Y];
        if (home.IsGone || (isOwn && !home.IsTrue && !IsBelieved(imagined, home)))
            return IDLE;
        if (others > 0)
            return SPARE;
        return s.Walks && (goal.IsGone || !home.IsTrue) ? PASSING : 1;
    }

    /// <summary>Whether somebody of its side holds it up for long.</summary>
    private static bool IsBlocked(Fight imagined, Summon s)
    {
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon o && o.Owner == s.Owner && o.Cell.Y == s.Cell.Y && HoldsUp(o, s))
                return true;
        }
        return false;
    }

    /// <summary>
    /// A far slower one does anywhere ahead. A weaker one, who will take long to fight his way, only abroad: at home he may be there to
    /// keep the others back.
    /// </summary>
    private static bool HoldsUp(Summon o, Summon s)
    {
        int steps = s.Owner.StepsTo(s.Cell.X), lead = s.Owner.StepsTo(o.Cell.X) - steps, faster = s.Movement - o.Movement;
        if (IsFarSlower(o, s) || (faster >= SLOWER && lead <= faster))
            return lead > 0;
        return o.Attack <= WEAK && o.Attack < s.Attack && steps + lead > Math.Max(steps, FightOptions.COLUMNS / 2 - 1);
    }

    private static bool IsFarSlower(Summon one, Summon other)
        => !other.IsSlow && (one.IsSlow || FAR_SLOWER * one.Movement <= other.Movement);
}
