using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using static Corvane.ZEP.LocalServer.Fights.Computers.Seeing.Counts;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Weighing;

/// <summary>What the relics of a side are worth, and those who guard them.</summary>
internal sealed class RelicScales(Fight fight, FightPlayer player)
{
    // By what they are and for each point of life. With only one true one left its side is worse off, also by each point that it has lost.
    private const double TRUE = 10, TRUE_LIFE = 2, FALSE = 1.5, FALSE_LIFE = 0.3, LAST = 10, LAST_WOUND = 2;

    // An own false relic is worth so many times as much as long as nobody else knows that it is one.
    private const double HIDDEN = 3;

    // What is left of a relic's worth when a rival has come before it: nobody can arrive between them any more.
    private const double BESIEGED = 0.6;

    // Who breaks a relic goes back to the hand. That is no loss, though he stands before it no longer.
    private const double BREAKER = 3;

    // A true relic to which nobody comes, or with guards who are so many times as strong as the rivals there. With weaker ones it is less.
    private const double GUARDED = 9, ENOUGH = 0.67;

    // Attack and life of whoever will come for a relic that a single blow may break.
    private const int EXPECTED = 8;

    // The last one wants so many points of attack and life more there than the other side has. Each that is missing counts, for the
    // rival's less.
    private const int LAST_GUARD = 8;
    private const double LAST_UNGUARDED = 1.2, RIVALS_UNGUARDED = 0.5;

    // For what keeps off blows that nobody strikes yet.
    private const double SHIELD = 2, LIMITED = 1.5, WARDED = 1, INVULNERABLE = 2, IMMORTAL = 6;

    /// <param name="side">Whose relics.</param>
    /// <param name="truth">How likely a hidden one is a true one.</param>
    public double Of(Fight imagined, FightPlayer side, double truth)
    {
        bool isOwn = side.Number == player.Number;
        double sum = 0, hidden = isOwn && HasSecret(imagined, side) ? HIDDEN : 1;
        int left = 0, wounds = 0;
        foreach (var relic in imagined.RelicsOf(side))
        {
            if (relic.IsGone)
                continue;
            bool isKnown = isOwn || fight.RelicsOf(player.Opponent)[relic.Cell.Y].IsRevealed;
            double isTrue = !relic.IsTrue ? 0 : isKnown ? 1 : truth;
            if (relic.IsTrue)
            {
                left++;
                wounds += isKnown ? relic.FullLife - relic.Life : 0;
            }
            double ifTrue = TRUE + TRUE_LIFE * relic.Life, ifFalse = FALSE + FALSE_LIFE * relic.Life;
            double reach = IsBesieged(imagined, relic) ? BESIEGED : 1, secrecy = relic.IsRevealed ? 1 : hidden;
            // Nobody hurries to break one that is known to be false.
            double toBreak = !isOwn && isTrue > 0 ? BREAKER : 0;
            sum += isTrue * reach * ifTrue + (1 - isTrue) * secrecy * ifFalse + toBreak + OfShields(relic);
        }
        return left == 1 ? sum - LAST - LAST_WOUND * wounds : sum;
    }

    /// <summary>
    /// Of the opponent's guards only those of the last relic count, since which of several are true isn't known. Own guards tell the
    /// opponent more than one likes, but who gives up a true relic without need looks silly.
    /// </summary>
    public double OfGuards(Fight imagined, FightPlayer side)
    {
        bool isOwn = side.Number == player.Number;
        var truths = FindTruths(imagined, side);
        if (truths is [var last])
        {
            int missing = LAST_GUARD + ThreatIn(imagined, side.Opponent, last.Cell.Y) - GuardIn(imagined, side, last.Cell.Y);
            return -(isOwn ? LAST_UNGUARDED : RIVALS_UNGUARDED) * Math.Max(0, missing);
        }
        double guarded = 0;
        if (isOwn)
        {
            foreach (var relic in truths)
                guarded += RateGuards(relic, imagined);
        }
        return GUARDED * guarded;
    }

    /// <summary>From 0 to 1, which is as good as any guard need be.</summary>
    private static double RateGuards(Relic relic, Fight imagined)
    {
        int threat = ThreatIn(imagined, relic.Owner.Opponent, relic.Cell.Y);
        if (relic.IsWorn)
            threat = Math.Max(threat, EXPECTED);
        return threat == 0 ? 1 : Math.Min(1, GuardIn(imagined, relic.Owner, relic.Cell.Y) / (ENOUGH * threat));
    }

    /// <summary>What will keep blows off that nobody strikes yet, from a relic or a creature.</summary>
    public static double OfShields(Mortal m)
        => SHIELD * (m.Resistance - m.Vulnerability + (m.HitLimit is { } most && m.Life > most ? LIMITED : 0)
            + (m.Has(SummonProperty.Aegrin) ? WARDED : 0) + (m.Has(SummonProperty.Invulnerable) ? INVULNERABLE : 0)
            + (m.Has(SummonProperty.CantDie) ? IMMORTAL : 0));
}
