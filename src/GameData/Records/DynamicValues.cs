namespace com.corvane.zep.data;

/// <summary>A number that the server works out when an effect runs.</summary>
public abstract partial class DynamicValue;

/// <summary>A constant integer.</summary>
public partial class ConstIntegerValue : DynamicValue
{
    public int Value { get; set; }
}

/// <summary>A constant decimal number.</summary>
public partial class ConstFloatValue : DynamicValue
{
    public float Value { get; set; }
}

/// <summary>A random throw: DiceCount dice of Dice faces, plus FixedValue.</summary>
public partial class DiceValue : DynamicValue
{
    public int DiceCount { get; set; }
    public int Dice { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>Remaining life, armour not counted.</summary>
public partial class RemainingLife : DynamicValue
{
    /// <summary>Take the target's remaining life instead of the source's.</summary>
    public bool LifeOfTargetInsteadOfSource { get; set; }
}

/// <summary>Damage that depends on whether the object hit is the spell's primary target.</summary>
public partial class SanguelFoot : DynamicValue
{
    public int PrimaryDamage { get; set; }
    public int OtherDamage { get; set; }
}

/// <summary>Number of cards needed to fill a player's hand.</summary>
public partial class NumberOfCardsToFillHandValue : DynamicValue
{
    /// <summary>Count for the target's owner instead of the effect's owner.</summary>
    public bool RelativeToTargetInstedOfOwner { get; set; }

    /// <summary>Hand size to fill up to; null when not set.</summary>
    public int? MaxCardInHand { get; set; }
}

/// <summary>From the action points in a player's reserve.</summary>
public partial class NumberOfAPInReserveValue : DynamicValue
{
    public int FixedValue { get; set; }
    public int ValuePerAP { get; set; }
    public PlayerTarget TeamFilter { get; set; }
}

/// <summary>From a player's action points (remaining, used, maximum, lost or missing, by QuantityFilter).</summary>
public partial class NumberOfAPValue : DynamicValue
{
    public int FixedValue { get; set; }
    public PlayerTarget TeamFilter { get; set; }
    public NumberOfAPQuantity QuantityFilter { get; set; }
}

/// <summary>From the number of summons with armour.</summary>
public partial class NumberOfArmoredSummon : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of bone-heap areas.</summary>
public partial class NumberOfBoneHeapsValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerBoneHeap { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of bush areas.</summary>
public partial class NumberOfBushesValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerBush { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of cards in a place that pass a card filter.</summary>
public partial class NumberOfCardsValue : DynamicValue
{
    public int ValuePerCard { get; set; }
    public int FixedValue { get; set; }
    public CardLocation OriginFilter { get; set; } = CardLocation.OwnHand;
    public CardsFilter CardFilter { get; set; } = new AllCardsFilter();
}

/// <summary>
/// From the number of relics; a relic counts if at least one of the four state flags that are set matches it.
/// </summary>
public partial class NumberOfOvrin : DynamicValue
{
    public bool Unrevealed { get; set; }
    public bool Revealed { get; set; }
    public bool DestroyedReal { get; set; }
    public bool DestroyedFake { get; set; }
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerOvrin { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of glyph areas.</summary>
public partial class NumberOfGlyphsValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerGlyph { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of rows holding a glyph.</summary>
public partial class NumberOfLineWithGlyphValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerLine { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of loot areas.</summary>
public partial class NumberOfLootsValue : DynamicValue
{
    public int ValuePerLoot { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the seeds in a player's reserve.</summary>
public partial class NumberOfSeedsInReserveValue : DynamicValue
{
    public int FixedValue { get; set; }
    public int ValuePerSeed { get; set; }
    public PlayerTarget TeamFilter { get; set; }
}

/// <summary>From the number of seed areas.</summary>
public partial class NumberOfSeedsValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerSeed { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of relics that carry a protective ward.</summary>
public partial class NumberOfAegrinedOvrin : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerOvrin { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of summons that carry a protective ward.</summary>
public partial class NumberOfAegrinedSummon : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of summons in the target's row.</summary>
public partial class NumberOfSummonInTargetRowValue : DynamicValue
{
    public SummonFamily FamilyFilter { get; set; }
    public PlayerTarget TeamFilter { get; set; }
    public SideFilterEnum SideFilter { get; set; } = SideFilterEnum.Both;
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of summons.</summary>
public partial class NumberOfSummonValue : DynamicValue
{
    public SummonFamily FamilyFilter { get; set; }
    public PlayerTarget TeamFilter { get; set; }
    public SideFilterEnum SideFilter { get; set; } = SideFilterEnum.Both;
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
    public bool WoundedOnly { get; set; }
}

/// <summary>From the number of summons, dying ones included unless excluded.</summary>
public partial class NumberOfSummonWithDyingValue : DynamicValue
{
    public SummonFamily FamilyFilter { get; set; }
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
    public bool WoundedOnly { get; set; }
    public bool ExcludeDying { get; set; } = true;
}

/// <summary>From the number of summons with a range (shooters).</summary>
public partial class NumberOfSummonWithRange : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerSummon { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>From the number of trap areas.</summary>
public partial class NumberOfTrapsValue : DynamicValue
{
    public PlayerTarget TeamFilter { get; set; }
    public int ValuePerTrap { get; set; }
    public int FixedValue { get; set; }
}

/// <summary>An unbounded value.</summary>
public partial class InfinityValue : DynamicValue;

/// <summary>Current attack of the object that holds the effect.</summary>
public partial class EffectHolderCurrentAttack : DynamicValue;

/// <summary>Movement points of the object that holds the effect.</summary>
public partial class EffectHolderCurrentMovementPoints : DynamicValue;

/// <summary>Last damage points received by the object that holds the effect.</summary>
public partial class EffectHolderLastDamageReceived : DynamicValue;

/// <summary>Action-point cost of the last card played by this player.</summary>
public partial class LastAPCost : DynamicValue;

/// <summary>Last number of action points used by this player.</summary>
public partial class LastAPUsed : DynamicValue;

/// <summary>Last number of action points this player took from the reserve.</summary>
public partial class LastAPUsedFromReserve : DynamicValue;

/// <summary>Current armour of the primary target.</summary>
public partial class PrimaryTargetCurrentArmorValue : DynamicValue;

/// <summary>Current attack of the primary target.</summary>
public partial class PrimaryTargetCurrentAttackValue : DynamicValue;

/// <summary>Current action-point cost of the primary target.</summary>
public partial class PrimaryTargetCurrentCostValue : DynamicValue;

/// <summary>Current life of the primary target.</summary>
public partial class PrimaryTargetCurrentLifeValue : DynamicValue;

/// <summary>Current armour of the secondary target.</summary>
public partial class SecondaryTargetCurrentArmorValue : DynamicValue;

/// <summary>Current attack of the secondary target.</summary>
public partial class SecondaryTargetCurrentAttackValue : DynamicValue;

/// <summary>Current action-point cost of the secondary target.</summary>
public partial class SecondaryTargetCurrentCostValue : DynamicValue;

/// <summary>Current life of the secondary target.</summary>
public partial class SecondaryTargetCurrentLifeValue : DynamicValue;

/// <summary>Current armour of the target.</summary>
public partial class TargetCurrentArmorValue : DynamicValue;

/// <summary>Current attack of the target.</summary>
public partial class TargetCurrentAttackValue : DynamicValue;

/// <summary>Current action-point cost of the target.</summary>
public partial class TargetCurrentCostValue : DynamicValue;

/// <summary>Current life of the target.</summary>
public partial class TargetCurrentLifeValue : DynamicValue;

/// <summary>Last damage points received by the object that triggered the effect.</summary>
public partial class TriggererLastDamageReceived : DynamicValue;

/// <summary>Last heal points received by the object that triggered the effect.</summary>
public partial class TriggererLastHealReceived : DynamicValue;

/// <summary>Value of the die throw that triggered the effect.</summary>
public partial class TriggeringDiceValue : DynamicValue;

/// <summary>Number of cards drawn beyond the hand limit (overdrawn) in the triggering draw.</summary>
public partial class TriggeringOverdrawValue : DynamicValue;
