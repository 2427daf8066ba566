/*
 * Numbers the signs for a creature that gains or loses a capacity or a property, so that one enum
 * value tells both what changed and which way. The gained value equals the source member's number;
 * the lost value is that number with the sign bit set by OR with int.MinValue. Either one can
 * therefore be computed from the source enum without a table, and & int.MaxValue gives the source
 * number back. The two enums draw on different source enums, so a bare number means nothing
 * without knowing which of them it belongs to.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Scripts;

// What comes to something on the board and goes again: the number of what it is, with the highest bit set when it goes.

/// <summary>The sign of what a creature can do.</summary>
public enum FightObjectCapacityEffect
{
    /// <summary>
    /// For a source number of 5 the added value is 5 and the removed one 5 | int.MinValue =
    /// -2147483643. The OR separates the pair even for 0, where a minus sign would not: 0 and
    /// -2147483648. This holds only while source numbers are not negative; a negative one has the
    /// bit set already, and both names would share one value.
    /// </summary>
    OtherAdded = FightObjectCapacity.Other, OtherRemoved = FightObjectCapacity.Other | int.MinValue,
    BodyGuardAdded = FightObjectCapacity.BodyGuard, BodyGuardRemoved = FightObjectCapacity.BodyGuard | int.MinValue,
    CounterAdded = FightObjectCapacity.Counter, CounterRemoved = FightObjectCapacity.Counter | int.MinValue,
    DeathAdded = FightObjectCapacity.Death, DeathRemoved = FightObjectCapacity.Death | int.MinValue,
    FinishAdded = FightObjectCapacity.Finish, FinishRemoved = FightObjectCapacity.Finish | int.MinValue,
    /// <summary>
    /// Neither value has room for an amount; SummonSynchronizedState keeps one under Resistance, as
    /// it does for Vulnerability and MovementPoison below.
    /// </summary>
    ResistanceAdded = FightObjectCapacity.Resistance, ResistanceRemoved = FightObjectCapacity.Resistance | int.MinValue,
    WoundedAdded = FightObjectCapacity.Wounded, WoundedRemoved = FightObjectCapacity.Wounded | int.MinValue,
    VulnerabilityAdded = FightObjectCapacity.Vulnerability, VulnerabilityRemoved = FightObjectCapacity.Vulnerability | int.MinValue,
    MovementPoisonAdded = FightObjectCapacity.MovementPoison, MovementPoisonRemoved = FightObjectCapacity.MovementPoison | int.MinValue,
}

/// <summary>A property of a creature. Those that only change rules show nothing.</summary>
public enum FightObjectPropertyEffect
{
    /// <summary>
    /// A property without a pair here still casts to this enum without an exception, but gives a
    /// value that has no name. When adding a pair, take both values from the same SummonProperty
    /// member, or the removal will point to another sign than the addition.
    /// </summary>
    UntargetableAdded = SummonProperty.Untargetable, UntargetableRemoved = SummonProperty.Untargetable | int.MinValue,
    MinusAdded = SummonProperty.Minus, MinusRemoved = SummonProperty.Minus | int.MinValue,
    FirstStrikeAdded = SummonProperty.FirstStrike, FirstStrikeRemoved = SummonProperty.FirstStrike | int.MinValue,
    AegrinAdded = SummonProperty.Aegrin, AegrinRemoved = SummonProperty.Aegrin | int.MinValue,
    NoMovementPointsAdded = SummonProperty.NoMovementPoints, NoMovementPointsRemoved = SummonProperty.NoMovementPoints | int.MinValue,
    CantDieAdded = SummonProperty.CantDie, CantDieRemoved = SummonProperty.CantDie | int.MinValue,
    DamagesInLineAdded = SummonProperty.DamagesInLine, DamagesInLineRemoved = SummonProperty.DamagesInLine | int.MinValue,
    MovementPointAegrinAdded = SummonProperty.MovementPointAegrin, MovementPointAegrinRemoved = SummonProperty.MovementPointAegrin | int.MinValue,
    PasserThroughWallsAdded = SummonProperty.PasserThroughWalls, PasserThroughWallsRemoved = SummonProperty.PasserThroughWalls | int.MinValue,
    DontStrikeAdded = SummonProperty.DontStrike, DontStrikeRemoved = SummonProperty.DontStrike | int.MinValue,
    SpellDamageInsensitivityAdded = SummonProperty.SpellDamageInsensitivity, SpellDamageInsensitivityRemoved = SummonProperty.SpellDamageInsensitivity | int.MinValue,
    AttackableByAlliedAdded = SummonProperty.AttackableByAllied, AttackableByAlliedRemoved = SummonProperty.AttackableByAllied | int.MinValue,
    ReturnToHandOnDeathAdded = SummonProperty.ReturnToHandOnDeath, ReturnToHandOnDeathRemoved = SummonProperty.ReturnToHandOnDeath | int.MinValue,
    HealingsDoDamageInsteadAdded = SummonProperty.HealingsDoDamageInstead, HealingsDoDamageInsteadRemoved = SummonProperty.HealingsDoDamageInstead | int.MinValue,
    /// <summary>
    /// With Stunned and Rooted, one of the three properties that make CanCharge false in
    /// FightObjectSynchronizedState. Losing this one does not mean that the creature can charge
    /// again, since either of the others may remain.
    /// </summary>
    StatueAdded = SummonProperty.Statue, StatueRemoved = SummonProperty.Statue | int.MinValue,
    StunnedAdded = SummonProperty.Stunned, StunnedRemoved = SummonProperty.Stunned | int.MinValue,
    ActAsSpawnPointAdded = SummonProperty.ActAsSpawnPoint, ActAsSpawnPointRemoved = SummonProperty.ActAsSpawnPoint | int.MinValue,
    CantCastSpellsAdded = SummonProperty.CantCastSpells, CantCastSpellsRemoved = SummonProperty.CantCastSpells | int.MinValue,
    PierceArmorAdded = SummonProperty.PierceArmor, PierceArmorRemoved = SummonProperty.PierceArmor | int.MinValue,
    EquipementAttachedAdded = SummonProperty.EquipementAttached, EquipementAttachedRemoved = SummonProperty.EquipementAttached | int.MinValue,
    DamagesInLineFriendlyFireAdded = SummonProperty.DamagesInLineFriendlyFire, DamagesInLineFriendlyFireRemoved = SummonProperty.DamagesInLineFriendlyFire | int.MinValue,
    DamagesInSquareIncludingOvrinsAdded = SummonProperty.DamagesInSquareIncludingOvrins, DamagesInSquareIncludingOvrinsRemoved = SummonProperty.DamagesInSquareIncludingOvrins | int.MinValue,
    DamagesInSquareFriendlyFireIncludingOvrinsAdded = SummonProperty.DamagesInSquareFriendlyFireIncludingOvrins, DamagesInSquareFriendlyFireIncludingOvrinsRemoved = SummonProperty.DamagesInSquareFriendlyFireIncludingOvrins | int.MinValue,
    AlwaysValidateTickordClockConditionsAdded = SummonProperty.AlwaysValidateTickordClockConditions, AlwaysValidateTickordClockConditionsRemoved = SummonProperty.AlwaysValidateTickordClockConditions | int.MinValue,
    DoublePrismBonusesAdded = SummonProperty.DoublePrismBonuses, DoublePrismBonusesRemoved = SummonProperty.DoublePrismBonuses | int.MinValue,
    DiscardFromGraveyardAsApCostAdded = SummonProperty.DiscardFromGraveyardAsApCost, DiscardFromGraveyardAsApCostRemoved = SummonProperty.DiscardFromGraveyardAsApCost | int.MinValue,
    RootedAdded = SummonProperty.Rooted, RootedRemoved = SummonProperty.Rooted | int.MinValue,
    InvulnerableAdded = SummonProperty.Invulnerable, InvulnerableRemoved = SummonProperty.Invulnerable | int.MinValue,
    RallyPointAdded = SummonProperty.RallyPoint, RallyPointRemoved = SummonProperty.RallyPoint | int.MinValue,
    NoSummoningSicknessAdded = SummonProperty.NoSummoningSickness, NoSummoningSicknessRemoved = SummonProperty.NoSummoningSickness | int.MinValue,
    /// <summary>
    /// Honor and Dishonor are two properties with a pair each, so losing one is a different value
    /// from gaining the other.
    /// </summary>
    HonorAdded = SummonProperty.Honor, HonorRemoved = SummonProperty.Honor | int.MinValue,
    DishonorAdded = SummonProperty.Dishonor, DishonorRemoved = SummonProperty.Dishonor | int.MinValue,
}
