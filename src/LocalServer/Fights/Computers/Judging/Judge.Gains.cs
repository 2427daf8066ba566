using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <remarks>What comes of a play, beside ending the turn at once: above all what becomes of the true relics.</remarks>
internal sealed partial class Judge
{
    // For a relic that may be true and falls in this turn, and for one that surely is: what stands open today may be guarded tomorrow.
    private const double AT_ONCE = 7, FOR_SURE = 30;

    // For a known true one that falls in the next turn.
    private const double SOON = 5;

    // For winning at once, as likely as that is.
    private const double LAST_ONE = 60;

    // For an own true relic that nobody reaches.
    private const double OUT_OF_REACH = 8;

    // For a last relic that isn't even struck, beside one that nobody reaches.
    private const int SPARED = 2;

    /// <summary>How much better it is than to end the turn at once, with what becomes of the true relics.</summary>
    public double GainOf(Outlook outlook)
    {
        double taken = RateTaken(idle, outlook) - RateTaken(outlook, idle);
        double reach = IsSlip ? 0 : OUT_OF_REACH * (RateReach(outlook) - RateReach(idle));
        int soon = outlook.SoonTaken.Count(row => !idle.SoonTaken.Contains(row) && !outlook.Taken.Contains(row) && sight.IsKnownGoal(row));
        return outlook.Worth - idle.Worth + taken + reach + SOON * soon;
    }

    /// <summary>Whether a relic that may be true breaks in this turn by the play.</summary>
    public bool BreaksRelic(Outlook outlook) => FindTaken(outlook).Any();

    /// <summary>The rows of those relics.</summary>
    public IEnumerable<int> FindTaken(Outlook outlook) => FindTaken(idle, outlook);

    /// <summary>The same for those that break in one case, but not in the other.</summary>
    private IEnumerable<int> FindTaken(Outlook without, Outlook with)
        => with.Taken.Where(row => !without.Taken.Contains(row) && sight.IsGoal(row));

    private double RateTaken(Outlook without, Outlook with)
    {
        var taken = FindTaken(without, with).ToList();
        return taken.Count == 0 ? 0 : taken.Sum(row => AT_ONCE + (sight.IsCertainGoal(row) ? FOR_SURE : 0)) + LAST_ONE * ChanceToWin(with);
    }

    /// <summary>How likely those that fall are all true ones which are left, as far as one can know.</summary>
    private double ChanceToWin(Outlook outlook)
    {
        var left = fight.RelicsOf(player.Opponent).Where(static r => !r.IsGone).ToList();
        var hidden = left.FindAll(static r => !r.IsRevealed);
        int truths = hidden.Count(static r => r.IsTrue);
        if (truths == 0 || left.Exists(r => r is { IsTrue: true, IsRevealed: true } && !outlook.Taken.Contains(r.Cell.Y)))
            return 0;
        int taken = hidden.Count(r => outlook.Taken.Contains(r.Cell.Y));
        double chance = 1;
        for (int i = 0; i < truths; i++)
            chance *= Math.Max(0, taken - i) / (double)(hidden.Count - i);
        return chance;
    }

    /// <summary>First the relics that are saved. But for a slip, then those that are out of reach.</summary>
    public int RateSafety(Outlook outlook)
        => fight.Options.Rows * fight.Options.Rows * CountSaved(outlook) + (IsSlip ? 0 : RateReach(outlook));

    /// <summary>Whether the own true relics are better off by it.</summary>
    public bool IsSafer(Judged play) => play.Safety > RateSafety(idle);

    /// <summary>
    /// Two for each own true relic that outlasts the rival's next walk, and one for a fight that his second one won't decide: until then
    /// there is another turn.
    /// </summary>
    public int CountSaved(Outlook outlook)
        => 2 * (sight.HasOneLeft ? Math.Min(outlook.Kept, 1) : outlook.Kept) + (!idle.IsDefeated || outlook.IsHeld ? 1 : 0);

    /// <summary>
    /// First the true relics that outlast the rival's known cards too, then those that nobody will break before long. The last one also
    /// counts if nobody reaches or strikes it.
    /// </summary>
    private int RateReach(Outlook outlook)
        => fight.Options.Rows * outlook.KeptAtWorst
            - (sight.HasOneLeft ? outlook.Reached : outlook.Pressed).Count
            + (outlook.IsSpared ? SPARED : 0);
}
