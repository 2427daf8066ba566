namespace com.corvane.zep.data;

/// <summary>Narrows the cells or objects that an effect reaches.</summary>
public abstract partial class TargetFilterData;

/// <summary>Keeps the objects whose characteristic lies between the two bounds, both included.</summary>
public abstract partial class BoundNumericValueFilterData : TargetFilterData
{
    public DynamicValue MinInclusive { get; set; } = new ConstIntegerValue(1);
    public DynamicValue MaxInclusive { get; set; } = new ConstIntegerValue(1);
}

/// <summary>Bounds on the action-point cost.</summary>
public partial class ActionPointsCostFilterData : BoundNumericValueFilterData;

/// <summary>Bounds on the armour.</summary>
public partial class ArmorFilterData : BoundNumericValueFilterData;

/// <summary>Bounds on armour and life.</summary>
public partial class ArmorLifeFilterData : BoundNumericValueFilterData;

/// <summary>Bounds on the attack.</summary>
public partial class AttackFilterData : BoundNumericValueFilterData;

/// <summary>Bounds on the life.</summary>
public partial class HealthFilterData : BoundNumericValueFilterData;

/// <summary>Selects all the cells of one side of the board.</summary>
public partial class BoardSideFilterData : TargetFilterData
{
    public SideFilterEnum Value { get; set; }
}

/// <summary>Selects cells around the reference object (itself, in front, behind, beside).</summary>
public partial class CellsAroundFilterData : TargetFilterData
{
    public bool Center { get; set; }
    public bool Front { get; set; } = true;
    public bool Behind { get; set; } = true;
    public bool Sides { get; set; } = true;
}

/// <summary>Selects cells around the object that triggered the effect.</summary>
public partial class CellsAroundTriggererFilterData : TargetFilterData
{
    public bool Center { get; set; }
    public bool Front { get; set; } = true;
    public bool Behind { get; set; } = true;
    public bool Sides { get; set; } = true;
}

/// <summary>Selects the cells of a cross or square around the reference.</summary>
public partial class CellsInShapeFilterData : TargetFilterData
{
    public CellsShapeFilterEnum Shape { get; set; }
    public int Size { get; set; } = 1;
}

/// <summary>Selects the cells of the row in front of the reference, CellsOnEachSide wide on each side.</summary>
public partial class CellsOnRowInFrontData : TargetFilterData
{
    /// <summary>Cells kept on each side; the selection is this number times 2 plus 1 cells wide.</summary>
    public int CellsOnEachSide { get; set; } = 1;
}

/// <summary>Keeps cells by whether they hold an object (and an area).</summary>
public partial class EmptynessFilterData : TargetFilterData
{
    public EmptynessFilterEnum Value { get; set; }
}

/// <summary>Selects all the cells of a row, relics included.</summary>
public partial class RelativeRowFilterData : TargetFilterData
{
    public RelativeRowFilterEnum Row { get; set; }
}

/// <summary>Selects all the cells of rows, relics included.</summary>
public partial class RowFilterData : TargetFilterData
{
    public List<RowFilterEnum> Values { get; set; } = [];
}

/// <summary>Keeps or removes the spawn cells.</summary>
public partial class SpawnCellFilterData : TargetFilterData
{
    /// <summary>Spawn cells are kept (true) or removed (false).</summary>
    public bool Include { get; set; } = true;

    public bool IncludeExpansion { get; set; }
}

/// <summary>Keeps objects by distance in cells (sum of the row and column differences).</summary>
public partial class ManhattanDistanceFilterData : TargetFilterData
{
    /// <summary>Smallest distance in cells (sum of row and column differences).</summary>
    public int Min { get; set; }

    public int Max { get; set; } = 1;
}

/// <summary>Keeps what stands in front of the target.</summary>
public partial class InFrontOfTargetFilterData : TargetFilterData
{
    public bool IncludingTargetColumn { get; set; }
}

/// <summary>Keeps objects on the rows next to the reference's row.</summary>
public partial class OnAdjacentRowsFilterData : TargetFilterData;

/// <summary>Keeps objects on the reference's column (left to right).</summary>
public partial class OnSameColumnFilterData : TargetFilterData
{
    /// <summary>Keep only the first one on the column.</summary>
    public bool FirstOnly { get; set; }
}

/// <summary>Keeps objects on the reference's row (front to back).</summary>
public partial class OnSameRowFilterData : TargetFilterData
{
    /// <summary>Keep only the first one on the row.</summary>
    public bool FirstOnly { get; set; }
}

/// <summary>Keeps the first object of the row.</summary>
public partial class FirstInRowFilterData : TargetFilterData;

/// <summary>Keeps areas by kind and sub-kind.</summary>
public partial class AoeFilterData : TargetFilterData
{
    /// <summary>Kind of area kept; null keeps all.</summary>
    public AoeType? AoeType { get; set; }

    /// <summary>Sub-kind kept; null keeps all.</summary>
    public AoeSubType? AoeSubType { get; set; }
}

/// <summary>Keeps relics by revealed state.</summary>
public partial class OvrinRevelationFilterData : TargetFilterData
{
    public OvrinRevelationFilterEnum Value { get; set; }
}

/// <summary>Keeps objects of the kinds set.</summary>
public partial class IsOneOfFilterData : TargetFilterData
{
    public bool Summoning { get; set; }
    public bool Ovrin { get; set; }
    public bool Aoe { get; set; }

    /// <summary>Keep the players (gods).</summary>
    public bool Fighter { get; set; }
}

/// <summary>Keeps the object that made the kill.</summary>
public partial class KillerFilterData : TargetFilterData;

/// <summary>Removes the caster.</summary>
public partial class NotCasterFilterData : TargetFilterData;

/// <summary>Removes the object that triggered the effect.</summary>
public partial class NotTriggererFilterData : TargetFilterData;

/// <summary>Keeps the objects of one player.</summary>
public partial class PlayerFilterData : TargetFilterData
{
    public PlayerFilterEnum Value { get; set; }
}

/// <summary>Keeps objects by their properties.</summary>
public partial class PropertyFilterData : TargetFilterData
{
    public PropertyFilterTypeEnum FilterType { get; set; }
    public List<SummonProperty> Properties { get; set; } = [];
}

/// <summary>Keeps objects whose card's rarity compares as asked.</summary>
public partial class RarityFilterData : TargetFilterData
{
    public Comparator Comparator { get; set; }
    public CardRarity Rarity { get; set; }
}

/// <summary>Keeps the objects of one side.</summary>
public partial class SideFilterData : TargetFilterData
{
    public SideFilterEnum Value { get; set; }
}

/// <summary>Keeps (or removes) the summons of one family.</summary>
public partial class SpecificSummonFamilyFilterData : TargetFilterData
{
    public SummonFamily Family { get; set; }

    /// <summary>Remove that family instead of keeping it.</summary>
    public bool Exclude { get; set; }
}

/// <summary>Keeps the summons of one card.</summary>
public partial class SpecificSummonFilterData : TargetFilterData
{
    public CardDataId SummonCardId { get; set; }
}

/// <summary>Keeps the summons of the same (or another) family as the reference.</summary>
public partial class SummonFamilyFilterData : TargetFilterData
{
    public SummonFamilyFilterEnum Value { get; set; }
}

/// <summary>Keeps summons whose side counts at least Min allied summons of a family.</summary>
public partial class WithMinimumAlliedSummonsFilterData : TargetFilterData
{
    public SummonFamily Family { get; set; }
    public int Min { get; set; } = 1;
}

/// <summary>Keeps wounded or intact objects.</summary>
public partial class WoundsFilterData : TargetFilterData
{
    public WoundsFilterEnum Value { get; set; }
}

/// <summary>Keeps the first (or last) N targets.</summary>
public partial class CountSelectionFilterData : TargetFilterData
{
    public int TargetsCount { get; set; } = 1;

    /// <summary>Keep the last ones instead of the first.</summary>
    public bool ReverseOrder { get; set; }
}

/// <summary>Keeps N targets drawn at random.</summary>
public partial class RandomSelectionFilterData : TargetFilterData
{
    public int TargetsCount { get; set; } = 1;
}
