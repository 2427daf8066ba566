namespace com.corvane.zep.data;

/// <summary>A cost paid besides the action points when a card is played.</summary>
public abstract partial class SecondaryCost;

/// <summary>Moving cards between places is part of the price.</summary>
public partial class CardCost : SecondaryCost
{
    public CardLocation From { get; set; }
    public CardLocation To { get; set; }

    /// <summary>
    /// Number of cards; the client lets the card be played only when the From place (a hand, pile or graveyard of either player)
    /// holds at least this many.
    /// </summary>
    public int Quantity { get; set; }
}

/// <summary>Action points taken from the player's reserve.</summary>
public partial class ApReserveCost : SecondaryCost
{
    /// <summary>Reserve points needed; the card cannot be played with fewer in reserve.</summary>
    public int Quantity { get; set; }
}

/// <summary>Consumes all remaining action points; needs at least one.</summary>
public partial class AllAPConsumption : SecondaryCost;

/// <summary>Consumes the whole action-point reserve; needs a non-empty reserve.</summary>
public partial class AllAPReserveConsumption : SecondaryCost;

/// <summary>Consumes the player's reserve of seeds.</summary>
public partial class SeedReserveConsumption : SecondaryCost;

/// <summary>How an effect changes the cost of the cards it applies to.</summary>
public abstract partial class CostModifier;

/// <summary>Leaves the cost unchanged.</summary>
public partial class NoCostModifier : CostModifier;

/// <summary>A cost change by a dynamic value.</summary>
public abstract partial class CostModifierWithValue : CostModifier
{
    public DynamicValue Value { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Adds Value to the cost.</summary>
public partial class AddCostModifier : CostModifierWithValue;

/// <summary>Forces the cost to Value.</summary>
public partial class SetCostModifier : CostModifierWithValue
{
    /// <summary>No later cost modification applies after this one.</summary>
    public bool FinalModification { get; set; }
}

/// <summary>How an effect changes the counter of a card.</summary>
public abstract partial class CardCounterModifier;

/// <summary>Adds to the counter.</summary>
public partial class AddCardCounterModifier : CardCounterModifier
{
    public DynamicValue Value { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Forces the counter to a value.</summary>
public partial class SetCardCounterModifier : CardCounterModifier
{
    public DynamicValue Value { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Puts the counter back to its initial value.</summary>
public partial class ResetCardCounterModifier : CardCounterModifier;

/// <summary>One effect of a card (an element of the Effects of CardData).</summary>
public abstract partial class EffectData;

/// <summary>An effect that lasts.</summary>
public abstract partial class EffectDataWithDuration : EffectData;

/// <summary>Gives the card a counter; accepted on a player.</summary>
public partial class CreateCardCounterData : EffectData
{
    public int InitialValue { get; set; }
    public int MaxValue { get; set; } = 1;
    public bool Repeatable { get; set; }
}

/// <summary>Deals damage; accepted on a summon or a relic.</summary>
public partial class DamageData : EffectData
{
    public DynamicValue Damage { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Gives the shooter (ranged attack) capacity; accepted on a summon.</summary>
public partial class ShooterRangeData : EffectData
{
    public DynamicValue RangeMin { get; set; } = new ConstIntegerValue(1);
    public DynamicValue RangeMax { get; set; } = new ConstIntegerValue(2);
}

/// <summary>Triggers a Skellish effect; accepted on a summon or a relic.</summary>
public partial class SkellishData : EffectData;

/// <summary>A lasting movement-poison boost; accepted on a summon.</summary>
public partial class BoostMovementPoisonData : EffectDataWithDuration
{
    public DynamicValue Value { get; set; } = new ConstIntegerValue(1);
}

/// <summary>A lasting resistance boost; accepted on a summon.</summary>
public partial class BoostResistanceData : EffectDataWithDuration
{
    public DynamicValue Boost { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Gives a property for a time; accepted on a summon or a relic.</summary>
public partial class SetPropertyData : EffectDataWithDuration
{
    public SummonProperty PropertyType { get; set; }
}
