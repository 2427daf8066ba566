using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Seeing;

/// <summary>What anybody can count in a fight, be it imagined or real.</summary>
internal static class Counts
{
    /// <summary>Who walks so far in a turn flies: he has soon left, or has caught up with whoever is slower.</summary>
    public const int FLYING = 6;

    // A guard who can't die holds off anybody: he counts as if he had so much more life.
    private const int UNDYING = 20;

    /// <summary>The true relics of a side that still stand.</summary>
    public static List<Relic> FindTruths(Fight fight, FightPlayer side)
    {
        var truths = new List<Relic>();
        foreach (var relic in fight.RelicsOf(side))
        {
            if (relic.IsTruth)
                truths.Add(relic);
        }
        return truths;
    }

    /// <summary>Whether a hidden relic may still be a true one: once those are all known, the others are known to be false.</summary>
    public static bool HasSecret(Fight fight, FightPlayer side)
        => Array.Exists(fight.RelicsOf(side), static r => r.IsTruth && !r.IsRevealed);

    /// <summary>Whether the other side may take it for a true one.</summary>
    public static bool IsBelieved(Fight fight, Relic relic)
        => relic is { IsGone: false, IsRevealed: false } && HasSecret(fight, relic.Owner);

    /// <summary>The rows in which relics of a side have fallen.</summary>
    public static IEnumerable<int> FindFallen(Fight fight, FightPlayer side)
        => fight.RelicsOf(side).Where(static r => r.IsGone).Select(static r => r.Cell.Y);

    public static int CountDead(FightPlayer side) => side.Graveyard.Count(static c => c.IsCreature);

    /// <summary>Of all its creatures and relics.</summary>
    public static int LifeOf(Fight fight, FightPlayer side)
        => fight.SummonsOf(side).Sum(static s => s.Toughness) + fight.RelicsOf(side).Sum(static r => r.IsGone ? 0 : r.Life);

    /// <summary>
    /// How strong those are who stop rivals on their way to the relic of this side. Nobody turns back, so only who is nearer to it than
    /// any rival counts, and as long as there is none, whoever is still at home.
    /// </summary>
    public static int GuardIn(Fight fight, FightPlayer side, int row)
    {
        int nearest = FightOptions.COLUMNS;
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            if (fight.Objects[i] is Summon s && s.Owner != side && s.Cell.Y == row)
                nearest = Math.Min(nearest, side.StepsTo(s.Cell.X));
        }
        int within = nearest < FightOptions.COLUMNS ? nearest : FightOptions.COLUMNS / 2;
        bool isHeldForGood = fight.SummonsOf(side)
            .Exists(s => s.Cell.Y == row && s.Has(SummonProperty.CantDie) && side.StepsTo(s.Cell.X) < within);
        return StrengthIn(fight, side, row, within) + (isHeldForGood ? UNDYING : 0);
    }

    /// <summary>Attack, life and armour of the creatures of a side in a row.</summary>
    /// <param name="side">Whose creatures.</param>
    /// <param name="within">Only those that are fewer steps from home.</param>
    public static int StrengthIn(Fight fight, FightPlayer side, int row, int within = FightOptions.COLUMNS)
    {
        int sum = 0;
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            if (fight.Objects[i] is Summon s && s.Owner == side && s.Cell.Y == row && side.StepsTo(s.Cell.X) < within)
                sum += (s.Strikes ? s.Attack : 0) + s.Toughness;
        }
        return sum;
    }

    /// <summary>How strong those creatures of a side are that may come to the rival's relic in a row, or shoot at its guards.</summary>
    public static int ThreatIn(Fight fight, FightPlayer side, int row)
    {
        if (IsWalledOff(fight, side.Opponent, row))
            return 0;
        return fight.SummonsOf(side).Sum(s => s.Cell.Y == row && s.Strikes && (s.Range != null || !s.Sits) ? s.Attack + s.Toughness : 0);
    }

    /// <summary>A rival who has turned to stone keeps all others from the relic of this side, but for who shoots.</summary>
    public static bool IsWalledOff(Fight fight, FightPlayer side, int row)
        => FindFirstRival(fight, side, row) is { } first && first.Has(SummonProperty.Statue)
            && !fight.SummonsOf(side.Opponent).Exists(s => s.Cell.Y == row && (s.Range != null || s.Card!.Shoots));

    /// <summary>Who is nearest to the relic of this side in a row, whichever side he is on.</summary>
    /// <param name="side">Whose relic.</param>
    /// <param name="fastest">Own ones who walk further than that in a turn aren't counted: they are soon gone.</param>
    public static Summon? FindFirst(Fight fight, FightPlayer side, int row, int fastest = int.MaxValue)
    {
        Summon? first = null;
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            if (fight.Objects[i] is not Summon s || s.Cell.Y != row || (s.Owner == side && s.Movement > fastest))
                continue;
            if (first == null || side.StepsTo(s.Cell.X) < side.StepsTo(first.Cell.X))
                first = s;
        }
        return first;
    }

    /// <summary>The rival who is nearest to the relic of this side in a row. No own creature is slow enough to be counted.</summary>
    private static Summon? FindFirstRival(Fight fight, FightPlayer side, int row) => FindFirst(fight, side, row, fastest: -1);

    /// <summary>
    /// Whether nobody stops a rival who gets there at his next walk, and would break it in so many strikes. One who takes the blows for
    /// it stops him.
    /// </summary>
    public static bool IsOpen(Fight fight, Relic relic, int strikes)
        => IsOpenTo(FindFirst(fight, relic.Owner, relic.Cell.Y), relic, strikes, walks: 1);

    /// <summary>The same for who gets there one walk later. Guards who fly are gone by then.</summary>
    public static bool IsSought(Fight fight, Relic relic, int strikes)
        => IsOpenTo(FindFirst(fight, relic.Owner, relic.Cell.Y, FLYING - 1), relic, strikes, walks: 2);

    /// <summary>
    /// How many guards stand before the nearest rival, if he could break it at his next walk without them. Far too many if he couldn't.
    /// </summary>
    public static int CountBarriers(Fight fight, Relic relic)
    {
        var side = relic.Owner;
        var first = FindFirstRival(fight, side, relic.Cell.Y);
        return first != null && IsOpenTo(first, relic, strikes: 1, walks: 1)
            ? fight.SummonsOf(side).Count(s => s.Cell.IsBehind(first.Cell, side)) : int.MaxValue;
    }

    /// <param name="first">
    /// Who is nearest to the relic. Nobody gets past him, not even others of his side. If he is a guard, the relic is spared even when he
    /// falls to the blow.
    /// </param>
    /// <param name="strikes">In how many strikes he would break it.</param>
    /// <param name="walks">In how many walks he gets there.</param>
    private static bool IsOpenTo(Summon? first, Relic relic, int strikes, int walks)
    {
        if (relic.IsGone || relic.Guard != null || first is not { Strikes: true, Walks: true } || first.Owner == relic.Owner)
            return false;
        return relic.Owner.StepsTo(first.Cell.X) <= walks * first.Movement + 1 && relic.Life <= strikes * first.Attack;
    }

    /// <summary>Whether a rival stands before it and strikes.</summary>
    public static bool IsBesieged(Fight fight, Relic relic) => FindBesieger(fight, relic) != null;

    /// <summary>Whether he would break it before long.</summary>
    public static bool IsPressed(Fight fight, Relic relic) => FindBesieger(fight, relic) is { } s && s.BreaksSoon(relic);

    private static Summon? FindBesieger(Fight fight, Relic relic)
        => fight.SummonAt(relic.Owner.DoorIn(relic.Cell.Y)) is { Strikes: true } s && s.Owner != relic.Owner ? s : null;

    /// <summary>Whether a creature will die on thorns once its way is free: on those of its own side, or on any.</summary>
    public static bool IsDoomed(Fight fight, Summon s, bool onAny = false) => s.Walks && SumThorns(fight, s, onAny) >= s.Toughness;

    /// <summary>The damage of all thorns on its way, also of those that it won't reach soon.</summary>
    private static int SumThorns(Fight fight, Summon s, bool onAny)
    {
        int sum = 0;
        for (var cell = s.Owner.StepFrom(s.Cell); fight.IsOnBoard(cell); cell = s.Owner.StepFrom(cell))
        {
            if (fight.AreaAt(cell) is { Data.AoeType: AoeType.Glyph } glyph && (onAny || glyph.Owner == s.Owner))
                sum += DamageOf(glyph, fight, s);
        }
        return sum;
    }

    private static int DamageOf(Area glyph, Fight fight, Summon s)
    {
        var cause = new Cause(glyph.Owner) { Card = glyph.Card, Holder = glyph, Triggerer = s, Aim = new(s) };
        int sum = glyph.Data.Effects.OfType<DamageData>().Sum(d => fight.Values.Of(d, cause, new(s)));
        foreach (var rule in glyph.Card!.Rules)
        {
            // Some hurt only those of the other side.
            if (rule is { When: RuleMoment.Entered, Do: RuleEffect.Damage } && fight.Effects.TargetsOf(rule, cause).Exists(t => t.Piece == s))
                sum += fight.Values.Of(rule.Value, cause, new(s));
        }
        return sum;
    }
}
