namespace com.corvane.zep.data;

public enum SummonProperty
{
    Untargetable = 0,
    Minus = 1,
    FirstStrike = 3,
    /// <summary>Carries a protective ward.</summary>
    Aegrin = 4,
    NoMovementPoints = 5,
    CantDie = 6,
    /// <summary>Damage also hits every enemy summon behind the target.</summary>
    DamagesInLine = 7,
    MovementPointAegrin = 8,
    PasserThroughWalls = 9,
    DontStrike = 10,
    SpellDamageInsensitivity = 11,
    AttackableByAllied = 12,
    ReturnToHandOnDeath = 13,
    HealingsDoDamageInstead = 14,
    /// <summary>Cannot move, attack or be moved; cannot be silenced.</summary>
    Statue = 17,
    /// <summary>Does not move, attack or strike back.</summary>
    Stunned = 18,
    /// <summary>Does nothing: from which areas allies may be summoned goes by their kind.</summary>
    ActAsSpawnPoint = 19,
    /// <summary>On a player: prevents casting spells.</summary>
    CantCastSpells = 20,
    PierceArmor = 21,
    EquipementAttached = 22,
    /// <summary>Damage also hits every summon behind the target, enemies and allies.</summary>
    DamagesInLineFriendlyFire = 24,
    /// <summary>Damage also hits every other enemy summon or relic on the 8 cells around the damager.</summary>
    DamagesInSquareIncludingOvrins = 25,
    /// <summary>Damage also hits every other summon or relic on the 8 cells around the damager, enemies and allies.</summary>
    DamagesInSquareFriendlyFireIncludingOvrins = 26,
    /// <summary>The holder (or its owner) always meets the clock conditions.</summary>
    AlwaysValidateTickordClockConditions = 27,
    /// <summary>The holder (or its owner) triggers prism bonuses twice.</summary>
    DoublePrismBonuses = 28,
    /// <summary>
    /// The player (or the owner of the holder) discards cards from the graveyard instead of paying action points.
    /// </summary>
    DiscardFromGraveyardAsApCost = 29,
    /// <summary>The holder (or its owner) triggers action-point prism bonuses twice.</summary>
    DoubleAPPrismBonuses = 31,
    CantResurrect = 32,
    /// <summary>Damage also hits the enemies on the 2 cells beside the target.</summary>
    DamagesOn3CellsSameColumn = 33,
    /// <summary>Damage also hits the summons on the 2 cells beside the target, enemies and allies.</summary>
    DamagesOn3CellsSameColumnFriendlyFire = 34,
    /// <summary>
    /// Prism effects are not triggered (on a summon: when it is the one activating; on a player: for every prism it activates).
    /// </summary>
    DontTriggerPrismsEffects = 35,
    Rooted = 36,
    Invulnerable = 37,
    /// <summary>
    /// A summon placed on a row next to an allied creature with this property advances to stand beside it, stopped by other
    /// creatures.
    /// </summary>
    RallyPoint = 38,
    NoSummoningSickness = 39,
    /// <summary>The Wolvek family gains resistance.</summary>
    FullMoon = 40,
    BanishOnDeath = 41,
    Honor = 42,
    Dishonor = 43,
}
