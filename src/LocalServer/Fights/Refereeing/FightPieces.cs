using System.Diagnostics.CodeAnalysis;
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

internal readonly record struct Cell(int X, int Y)
{
    public int DistanceTo(Cell other) => Math.Abs(X - other.X) + Math.Abs(Y - other.Y);
}

/// <summary>What belongs to one fight only. When somebody imagines how the fight may go on, it gets a twin there.</summary>
internal abstract class FightPart
{
    private Fight? m_imagined;
    private FightPart? m_twin;

    public FightPart TwinIn(Fight imagined)
    {
        if (m_imagined == imagined)
            return m_twin!;
        var twin = (FightPart)MemberwiseClone();
        (m_imagined, m_twin) = (imagined, twin);
        // It would remember the twin before it, and that one the one before.
        (twin.m_imagined, twin.m_twin) = (null, null);
        twin.Settle(imagined);
        return twin;
    }

    /// <summary>Takes twins in place of all that it still shares with the original.</summary>
    protected abstract void Settle(Fight imagined);
}

internal static class Twins
{
    [return: NotNullIfNotNull(nameof(part))]
    public static T? In<T>(this T? part, Fight imagined) where T : FightPart => (T?)part?.TwinIn(imagined);

    public static List<T> In<T>(this List<T> parts, Fight imagined) where T : FightPart
    {
        var twins = new List<T>(parts.Count + 1);
        foreach (var part in parts)
            twins.Add((T)part.TwinIn(imagined));
        return twins;
    }
}

/// <summary>One card of a fight.</summary>
internal sealed class FightCard(int number, TradingCardId printing, CardData data, FightPlayer owner, IReadOnlyList<CardRule> rules) : FightPart
{
    // A bit for each moment at which it does something: it is asked a million times while the computer thinks.
    private readonly int m_moments = rules.Aggregate(0, static (all, r) => all | (1 << (int)r.When));

    public int Number { get; } = number;
    public TradingCardId Printing { get; } = printing;
    public CardData Data { get; } = data;
    public FightPlayer Owner { get; private set; } = owner;
    public IReadOnlyList<CardRule> Rules { get; } = rules;

    /// <summary>What the fight made of the card's own values; null while they hold.</summary>
    public CardCharac? Values { get; set; }

    public CardCounter? Counter { get; set; }

    /// <summary>Whether the opponent saw which card it is when it last came to the hand.</summary>
    public bool IsShown { get; set; }

    public int Cost => Values?.CostAP ?? Data.CostAP;

    /// <summary>Also when it has been on the board for a while.</summary>
    public bool ActsLater => (m_moments & ~(1 << (int)RuleMoment.Played | 1 << (int)RuleMoment.Arrives)) != 0;

    public bool ActsAt(RuleMoment moment) => (m_moments & (1 << (int)moment)) != 0;

    protected override void Settle(Fight imagined) => Owner = Owner.In(imagined);
}

/// <summary>What can carry properties: a player or an object on the board. Both are named by the same kind of number.</summary>
internal abstract class Piece(int number) : FightPart
{
    private ulong m_properties;
    private List<SummonProperty> m_sources = [];

    public int Number { get; } = number;

    public abstract FightPlayer Side { get; }

    public bool Has(SummonProperty property) => (m_properties & (1UL << (int)property)) != 0;

    public IEnumerable<SummonProperty> Properties => m_sources.Distinct();

    /// <summary>True for the first source: several count once.</summary>
    public bool AddProperty(SummonProperty property)
    {
        bool first = !Has(property);
        m_sources.Add(property);
        m_properties |= 1UL << (int)property;
        return first;
    }

    /// <summary>True for the last source.</summary>
    public bool RemoveProperty(SummonProperty property)
    {
        if (!m_sources.Remove(property) || m_sources.Contains(property))
            return false;
        m_properties &= ~(1UL << (int)property);
        return true;
    }

    public void DropProperty(SummonProperty property)
    {
        m_sources.RemoveAll(p => p == property);
        m_properties &= ~(1UL << (int)property);
    }

    protected override void Settle(Fight imagined) => m_sources = [.. m_sources];
}

internal sealed class FightPlayer(int index) : Piece(index)
{
    public override FightPlayer Side => this;
    public FightPlayer Opponent { get; set; } = null!;

    /// <summary>A card that lies nowhere and does what it says all the same.</summary>
    public FightCard? HouseRule { get; set; }

    public God God { get; init; }
    public bool IsComputer { get; init; }

    /// <summary>The top card is the last.</summary>
    public List<FightCard> Pile { get; private set; } = [];
    public List<FightCard> Hand { get; private set; } = [];

    /// <summary>The oldest card is the first.</summary>
    public List<FightCard> Graveyard { get; private set; } = [];

    public List<CostChange> CostChanges { get; private set; } = [];
    public List<DamageChange> DamageChanges { get; private set; } = [];

    public int ActionPoints { get; set; }
    public int TurnPoints { get; set; }
    public int LostPoints { get; set; }
    public int Reserve { get; set; }
    public int Seeds { get; set; }
    public int SpawnColumns { get; set; } = 1;
    public int Turn { get; set; }

    /// <summary>The pile was empty when the turn started: without a victory in it, the player has lost.</summary>
    public bool PlaysLastTurn { get; set; }

    /// <summary>How many of his creatures his own side has killed.</summary>
    public int Mishaps { get; set; }

    /// <summary>The damage that they have done to his own side.</summary>
    public int Scratches { get; set; }

    /// <summary>How many cards have found his hand full.</summary>
    public int Overdrawn { get; set; }

    public int LastCost { get; set; }
    public int LastPayment { get; set; }
    public int LastReserveUse { get; set; }

    /// <summary>The spell that can happen again, what it was aimed at, and whose that was.</summary>
    public (FightCard Card, Spot Aim, FightPlayer? Side)? LastSpell { get; set; }

    /// <summary>How many effects make the player's coins show heads.</summary>
    public int Luck { get; set; }

    /// <summary>Towards the enemy's relics.</summary>
    public int Forward => Number == 0 ? 1 : -1;

    public int RelicColumn => Number == 0 ? 0 : FightOptions.COLUMNS - 1;

    /// <summary>Where summons stand that strike the enemy's relics.</summary>
    public int LastColumn => Number == 0 ? FightOptions.COLUMNS - 2 : 1;

    /// <summary>Columns from the own relics.</summary>
    public int StepsTo(int column) => Math.Abs(column - RelicColumn);

    /// <summary>The cell to which summons of this side walk from there.</summary>
    public Cell StepFrom(Cell cell) => cell with { X = cell.X + Forward };

    /// <summary>The cell before a relic of this side, where the enemy's summons strike it from.</summary>
    public Cell DoorIn(int row) => new(RelicColumn + Forward, row);

    public bool IsInHalf(Cell cell) => StepsTo(cell.X) < FightOptions.COLUMNS / 2;

    protected override void Settle(Fight imagined)
    {
        base.Settle(imagined);
        Opponent = Opponent.In(imagined);
        HouseRule = HouseRule.In(imagined);
        Pile = Pile.In(imagined);
        Hand = Hand.In(imagined);
        Graveyard = Graveyard.In(imagined);
        CostChanges = [.. CostChanges];
        DamageChanges = [.. DamageChanges];
        if (LastSpell is var (card, aim, side))
            LastSpell = (card.In(imagined), aim.In(imagined), side.In(imagined));
    }
}

/// <summary>Changes what cards cost that pass the filter.</summary>
internal sealed record CostChange(int Id, int Value, bool Sets, bool IsFinal, CardsFilter Filter);

internal sealed record DamageChange(int Id, int Value, CardsFilter Filter);

/// <summary>A value that several effects set or change, each on top of the earlier ones. When one of them ends, the others still hold.</summary>
internal sealed class Layers<T>
{
    private readonly List<Layer> m_layers;

    public Layers() => m_layers = [];

    public Layers(Layers<T> others) => m_layers = [.. others.m_layers];

    public T? Value => m_layers.Aggregate(default(T), static (value, layer) => layer.Change(value));

    public Layer Add(Func<T?, T?> change)
    {
        var layer = new Layer(change);
        m_layers.Add(layer);
        return layer;
    }

    public void Remove(Layer layer) => m_layers.Remove(layer);

    public sealed class Layer(Func<T?, T?> change)
    {
        public Func<T?, T?> Change { get; } = change;
    }
}

internal abstract class FightObject(int number, FightPlayer owner, Cell cell) : Piece(number)
{
    public FightPlayer Owner { get; set; } = owner;
    public override FightPlayer Side => Owner;
    public Cell Cell { get; set; } = cell;
    public FightCard? Card { get; set; }

    /// <summary>Not on the board any more; a destroyed relic neither.</summary>
    public bool IsGone { get; set; }

    public bool IsSilenced { get; set; }

    /// <summary>Takes the damage meant for this object.</summary>
    public Summon? Guard { get; set; }

    protected override void Settle(Fight imagined)
    {
        base.Settle(imagined);
        Owner = Owner.In(imagined);
        Card = Card.In(imagined);
        Guard = Guard.In(imagined);
    }
}

/// <summary>What can lose life.</summary>
internal abstract class Mortal(int number, FightPlayer owner, Cell cell, int life) : FightObject(number, owner, cell)
{
    public int Life { get; set; } = life;
    public int FullLife { get; } = life;
    public int Armor { get; set; }
    public int Resistance { get; set; }
    public int Vulnerability { get; set; }
    public int? HitLimit { get; set; }
    public Layers<int?> HitLimits { get; private set; } = new();

    /// <summary>What its own effects deal more.</summary>
    public int Boost { get; set; }

    /// <summary>How clients were told of the effects that hang on it.</summary>
    public List<GameEventData> Marks { get; private set; } = [];

    public int LastDamage { get; set; }
    public int LastHeal { get; set; }

    protected override void Settle(Fight imagined)
    {
        base.Settle(imagined);
        HitLimits = new(HitLimits);
        Marks = [.. Marks];
    }
}

internal sealed class Summon(int number, FightPlayer owner, Cell cell, SummonCardData data, CardCharac values)
    : Mortal(number, owner, cell, values.Life)
{
    public SummonCardData Data { get; } = data;

    /// <summary>With what it arrived. Its card may have got others since then, which count when it is played again.</summary>
    public CardCharac FirstValues { get; } = values;

    /// <summary>All that was given and taken. Below 0 it counts as 0, but what is given next has to make up for it.</summary>
    public int AttackSum { get; set; } = values.Attack;
    public int MovementSum { get; set; } = values.MovementPoint;

    public int Attack => Math.Max(0, AttackSum);
    public int Movement => Math.Max(0, MovementSum);
    public List<SummonFamily> Families { get; private set; } = [.. data.Families];
    public int Poison { get; set; }

    /// <summary>Null for those that strike only their neighbour.</summary>
    public (int Min, int Max)? Range { get; set; }
    public Layers<(int Min, int Max)?> Ranges { get; private set; } = new();

    /// <summary>Has met what lay on a cell where it stood.</summary>
    public bool HasEntered { get; set; }

    /// <summary>Sits out the movement phase of its first turn.</summary>
    public bool IsSick { get; set; }

    public FightObject? Guarded { get; set; }

    /// <summary>What clients show of its abilities, until it is silenced. They are numbered from 1.</summary>
    public IReadOnlyList<TriggerableCapacityType> Signs { get; set; } = [];

    public bool IsFrozen => Has(SummonProperty.Statue) || Has(SummonProperty.Stunned);
    public bool CanStrike => !IsFrozen && !Has(SummonProperty.DontStrike);
    public bool Strikes => Attack > 0 && CanStrike;
    public bool Walks => !IsFrozen && !Has(SummonProperty.Rooted) && !Has(SummonProperty.NoMovementPoints);

    public bool Reaches(Cell other)
    {
        if (other.Y != Cell.Y)
            return false;
        int distance = Math.Abs(other.X - Cell.X);
        return distance == 1 || (Range is { } range && distance >= range.Min && distance <= range.Max);
    }

    protected override void Settle(Fight imagined)
    {
        base.Settle(imagined);
        Families = [.. Families];
        Ranges = new(Ranges);
        Guarded = Guarded.In(imagined);
    }
}

internal sealed class Relic(int number, FightPlayer owner, Cell cell, int life, OvrinType type) : Mortal(number, owner, cell, life)
{
    public OvrinType Type { get; set; } = type;
    public bool IsTrue => Type != OvrinType.Fake;

    /// <summary>A true one that still stands.</summary>
    public bool IsTruth => IsTrue && !IsGone;

    public bool IsRevealed { get; set; }
}

internal sealed class Area(int number, FightPlayer owner, Cell cell, AoeCardData data) : FightObject(number, owner, cell)
{
    public AoeCardData Data { get; } = data;

    /// <summary>How many seeds were planted here.</summary>
    public int Seeds { get; init; }

    /// <summary>Whoever comes back while it goes off doesn't set it off again.</summary>
    public bool IsGoingOff { get; set; }
}
