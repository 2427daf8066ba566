using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What anybody can count in a fight, be it imagined or real.</summary>
internal static class ComputerCounts
{
    // Whoever comes, he who can't die holds him off.
    private const int UNDYING = 20;

    public static List<Relic> FindTruths(Fight fight, FightPlayer side) => [.. fight.RelicsOf(side).Where(static r => r is { IsTrue: true, IsGone: false })];

    /// <summary>Whether a hidden relic may still be a true one: once those are all known, the others are known to be false.</summary>
    public static bool HasSecret(Fight fight, FightPlayer side) => Array.Exists(fight.RelicsOf(side), static r => r is { IsTrue: true, IsGone: false, IsRevealed: false });

    /// <summary>Whether the other side may take it for a true one.</summary>
    public static bool IsBelieved(Fight fight, Relic relic) => relic is { IsGone: false, IsRevealed: false } && HasSecret(fight, relic.Owner);

    public static IEnumerable<int> FindFallen(Fight imagined, FightPlayer side) => imagined.RelicsOf(side).Where(static r => r.IsGone).Select(static r => r.Cell.Y);

    public static int CountDead(FightPlayer side) => side.Graveyard.Count(static c => c.Data is SummonCardData);

    public static int LifeOf(Fight imagined, FightPlayer side)
        => imagined.SummonsOf(side).Sum(static s => s.Life + s.Armor) + imagined.RelicsOf(side).Sum(static r => r.IsGone ? 0 : r.Life);

    /// <summary>Nobody turns back: who is nearer to the relic than any rival stops him, and who is still at home also one who may come.</summary>
    public static int GuardIn(int row, Fight imagined, FightPlayer side)
    {
        int nearest = FightOptions.COLUMNS;
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon s && s.Owner != side && s.Cell.Y == row)
                nearest = Math.Min(nearest, side.StepsTo(s.Cell.X));
        }
        int within = nearest < FightOptions.COLUMNS ? nearest : FightOptions.COLUMNS / 2;
        return StrengthIn(row, imagined, side, within)
            + (imagined.SummonsOf(side).Exists(s => s.Cell.Y == row && s.Has(SummonProperty.CantDie) && side.StepsTo(s.Cell.X) < within) ? UNDYING : 0);
    }

    /// <param name="row">The row.</param>
    /// <param name="imagined">The fight.</param>
    /// <param name="side">Whose creatures.</param>
    /// <param name="within">Only those that are fewer steps from home.</param>
    public static int StrengthIn(int row, Fight imagined, FightPlayer side, int within = FightOptions.COLUMNS)
    {
        int sum = 0;
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon s && s.Owner == side && s.Cell.Y == row && side.StepsTo(s.Cell.X) < within)
                sum += (s.Strikes ? s.Attack : 0) + s.Life + s.Armor;
        }
        return sum;
    }

    /// <summary>A rival who has turned to stone keeps all others from the relic of this side, but for who shoots.</summary>
    public static bool IsWalledOff(int row, Fight imagined, FightPlayer side)
        => FindFirst(imagined, side, row, fastest: -1) is { } first && first.Has(SummonProperty.Statue)
            && !imagined.SummonsOf(side.Opponent).Exists(s => s.Cell.Y == row && (s.Range != null || s.Card!.Shoots));

    /// <summary>How strong those are who may come to a relic of the other side, or shoot at its guards.</summary>
    public static int ThreatIn(int row, Fight imagined, FightPlayer side)
        => IsWalledOff(row, imagined, side.Opponent) ? 0 : imagined.SummonsOf(side).Sum(s => s.Cell.Y == row && s.Strikes && (s.Range != null || !s.Sits) ? s.Attack + s.Life + s.Armor : 0);

    /// <summary>Who is nearest to the relic of this side in a row, whichever side he is on.</summary>
    /// <param name="imagined">The fight.</param>
    /// <param name="side">Whose relic.</param>
    /// <param name="row">The row.</param>
    /// <param name="fastest">Own ones who walk further than that in a turn aren't counted: they are soon gone.</param>
    public static Summon? FindFirst(Fight imagined, FightPlayer side, int row, int fastest = int.MaxValue)
    {
        Summon? first = null;
        for (int i = 0; i < imagined.Objects.Count; i++)
        {
            if (imagined.Objects[i] is Summon s && s.Cell.Y == row && (s.Owner != side || s.Movement <= fastest) && (first == null || side.StepsTo(s.Cell.X) < side.StepsTo(first.Cell.X)))
                first = s;
        }
        return first;
    }

    /// <summary>Whether somebody of the other side gets there at his next walk, whom nobody stops, and would break it in so many strikes. Who shields it stops him.</summary>
    public static bool IsOpen(Fight imagined, Relic relic, int strikes) => IsOpen(relic, strikes, FindFirst(imagined, relic.Owner, relic.Cell.Y), walks: 1);

    /// <summary>The same for who gets there one walk later.</summary>
    public static bool IsSought(Fight imagined, Relic relic, int strikes) => IsOpen(relic, strikes, FindFirst(imagined, relic.Owner, relic.Cell.Y, ComputerIdeas.FLYING - 1), walks: 2);

    /// <summary>Whether it would fall to the next walk of the other side if one guard were gone: a card that nobody knows may take him away.</summary>
    public static bool HangsByOne(Fight imagined, Relic relic)
        => imagined.SummonsOf(relic.Owner.Opponent).Where(s => s.Cell.Y == relic.Cell.Y).MinBy(s => relic.Owner.StepsTo(s.Cell.X)) is { } first && IsOpen(relic, strikes: 1, first, walks: 1)
            && imagined.SummonsOf(relic.Owner).Count(s => s.Cell.Y == relic.Cell.Y && relic.Owner.StepsTo(s.Cell.X) < relic.Owner.StepsTo(first.Cell.X)) == 1;

    // Nobody gets past the first, not even those of his own side. One of this side counts as a guard, be he too weak to survive: the blow that fells him spares the relic.
    private static bool IsOpen(Relic relic, int strikes, Summon? first, int walks)
        => !relic.IsGone && relic.Guard == null && first is { Strikes: true, Walks: true } && first.Owner != relic.Owner
            && relic.Owner.StepsTo(first.Cell.X) <= walks * first.Movement + 1 && relic.Life <= strikes * first.Attack;

    /// <summary>Whether somebody of the other side stands before it and strikes.</summary>
    public static bool IsBesieged(Fight imagined, Relic relic) => FindBesieger(imagined, relic) != null;

    /// <summary>Whether who stands before it would break it in so many strikes.</summary>
    public static bool IsBesieged(Fight imagined, Relic relic, int strikes) => FindBesieger(imagined, relic) is { } s && relic.Life <= strikes * s.Attack;

    private static Summon? FindBesieger(Fight imagined, Relic relic)
        => imagined.SummonAt(relic.Cell with { X = relic.Cell.X + relic.Owner.Forward }) is { Strikes: true } s && s.Owner != relic.Owner ? s : null;

    /// <summary>Side by side, or one before the other.</summary>
    public static bool AreNeighbours(Cell one, Cell other) => Math.Abs(one.X - other.X) + Math.Abs(one.Y - other.Y) == 1;

    /// <summary>A line of an area that hurts whoever steps on it, or only those of the other side.</summary>
    public static bool HurtsEntrant(CardRule rule) => rule is { When: RuleMoment.Entered, Do: RuleEffect.Damage };

    /// <summary>Whether it will die on thorns once the way is free: on those of its own side, or on any.</summary>
    public static bool IsDoomed(Fight imagined, Summon s, bool onAny = false) => s.Walks && FindThorns(imagined, s, onAny) >= s.Life + s.Armor;

    /// <summary>The damage of the own thorns that lie in its way, or of any there, also of those that it won't reach so soon.</summary>
    private static int FindThorns(Fight imagined, Summon s, bool onAny)
    {
        int sum = 0;
        for (int x = s.Cell.X + s.Owner.Forward; imagined.IsOnBoard(new(x, s.Cell.Y)); x += s.Owner.Forward)
        {
            if (imagined.AreaAt(new(x, s.Cell.Y)) is not { Data.AoeType: AoeType.Glyph } a || !(onAny || a.Owner == s.Owner))
                continue;
            var cause = new Cause(a.Owner) { Card = a.Card, Holder = a, Triggerer = s, Aim = new(s) };
            sum += a.Data.Effects.OfType<DamageData>().Sum(d => imagined.Values.Of(d, cause, new(s)));
            // Some hurt only those of the other side.
            foreach (var rule in a.Card!.Rules)
            {
                if (HurtsEntrant(rule) && imagined.Effects.TargetsOf(rule, cause).Exists(t => t.Piece == s))
                    sum += imagined.Values.Of(rule.Value, cause, new(s));
            }
        }
        return sum;
    }
}
