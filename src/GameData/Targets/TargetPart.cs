using com.corvane.zep.data;

namespace Corvane.ZEP.Targets;

/// <summary>Whose objects, or whose half of the board, as the player sees it who aims.</summary>
public enum TargetSide { Any, Allied, Opponent }

public enum TargetCells
{
    /// <summary>Between the relics.</summary>
    All,
    /// <summary>Empty ones; the first target's cell counts as empty.</summary>
    Empty,
    EmptyAlliedHalf, EmptyOpponentHalf, EmptyAlliedHalfWithoutArea,
    /// <summary>The columns for placing, and bushes beyond them.</summary>
    AlliedSpawn, OpponentSpawn,
    /// <summary>The column before the relics alone.</summary>
    FirstAlliedSpawn, FirstAlliedSpawnWithoutArea,
    /// <summary>Up to three cells before the first target.</summary>
    InFront,
    /// <summary>Above and below the first target.</summary>
    Adjacent,
}

public enum SummonTest
{
    None, Wounded, HasRange, HasRangeAbove1, HasArmor, NotStatue, CanCharge, NotRooted, Infinite, OfFamily, SharesFamily,
    NeitherGuardNorGuarded,
    AttackAtMost, NotStatueWithAttackAtMost, AttackAtLeast, AttackIs,
}

public enum RelicTest { None, Wounded, Equipped, NotEquipped, NotInvulnerable, NotGuarded, Destroyed }

/// <summary>One kind of place that a card may be aimed at. Client and server each look for it on their own board.</summary>
public abstract record TargetPart;

public sealed record CellTargets(TargetCells Cells) : TargetPart;

/// <summary>The own areas of that kind beyond the columns for placing, with no summon on them.</summary>
public sealed record SpawnAreaTargets(AoeType Type) : TargetPart;

public sealed record GodTargets(TargetSide Side) : TargetPart;

public sealed record SummonTargets(TargetSide Side = TargetSide.Any, SummonTest Test = SummonTest.None, int Value = 0) : TargetPart
{
    public SummonFamily Family { get; init; }

    /// <summary>The half of the board on which the summon stands.</summary>
    public TargetSide Half { get; init; }
}

public sealed record RelicTargets(TargetSide Side = TargetSide.Any, RelicTest Test = RelicTest.None) : TargetPart;

/// <summary>Without a kind, all but those excluded.</summary>
public sealed record AreaTargets(TargetSide Side = TargetSide.Any, AoeType? Type = null, bool ButPrisms = false) : TargetPart;
