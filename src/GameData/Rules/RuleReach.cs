namespace Corvane.ZEP.Rules;

/// <summary>What an effect can act on.</summary>
public enum RuleReach { Summons, Mortals, Relics, Objects, Pieces, Players, Cells }

/// <summary>What an effect reads of its line, and what it can't do without.</summary>
[Flags]
public enum RuleNeeds
{
    None = 0,

    /// <summary>Reads the value, and takes 1 for none.</summary>
    Value = 1,

    /// <summary>Does nothing without a value.</summary>
    ValueGiven = 2 | Value,

    /// <summary>Lasts, and so has an end.</summary>
    End = 4,

    /// <summary>Reads no filters, since it reaches nobody.</summary>
    Nobody = 8,

    /// <summary>Brings a creature, for which its cell has to be free.</summary>
    FreeCell = 16,

    /// <summary>Happens between a creature and another one, or a relic.</summary>
    Another = 32,

    /// <summary>Only a creature can do it.</summary>
    Creature = 64 | Another,

    /// <summary>Adds the value to something, so that 0 does nothing.</summary>
    Change = 128 | Value,
}

public static class RuleEffectExtensions
{
    /// <summary>Whoever adds an effect says here what it reads; authors are told when a line says less, or more.</summary>
    public static RuleNeeds Needs(this RuleEffect effect) => effect switch
    {
        RuleEffect.Attack or RuleEffect.Armor or RuleEffect.Movement or RuleEffect.Resist or RuleEffect.Vulnerable or RuleEffect.Boost or RuleEffect.Range
            or RuleEffect.Poison or RuleEffect.Cost or RuleEffect.CardDamage => RuleNeeds.Change | RuleNeeds.End,
        RuleEffect.Points or RuleEffect.Reserve or RuleEffect.Seeds => RuleNeeds.Change,
        RuleEffect.Count => RuleNeeds.Change | RuleNeeds.Nobody,
        RuleEffect.HitLimit or RuleEffect.Mark => RuleNeeds.Value | RuleNeeds.End,
        RuleEffect.Property or RuleEffect.Family => RuleNeeds.ValueGiven | RuleNeeds.End,
        RuleEffect.ChangeSide or RuleEffect.Luck => RuleNeeds.End,
        RuleEffect.Summon => RuleNeeds.Value | RuleNeeds.FreeCell,
        RuleEffect.Resurrect => RuleNeeds.FreeCell,
        RuleEffect.Merge => RuleNeeds.Value | RuleNeeds.Creature,
        RuleEffect.Shoot => RuleNeeds.Creature,
        RuleEffect.Guard => RuleNeeds.Another,
        RuleEffect.Coin or RuleEffect.Die => RuleNeeds.Nobody,
        RuleEffect.Silence or RuleEffect.Kill or RuleEffect.Banish or RuleEffect.Teleport or RuleEffect.Charge or RuleEffect.Again or RuleEffect.Reveal
            or RuleEffect.Hide or RuleEffect.BlockRow or RuleEffect.UnblockRow => RuleNeeds.None,
        _ => RuleNeeds.Value,
    };

    public static RuleReach Reach(this RuleEffect effect) => effect switch
    {
        RuleEffect.Damage or RuleEffect.Heal or RuleEffect.Guard or RuleEffect.HitLimit or RuleEffect.Boost
            or RuleEffect.Mark or RuleEffect.Shoot => RuleReach.Mortals,
        RuleEffect.Kill or RuleEffect.Silence => RuleReach.Objects,
        RuleEffect.Property => RuleReach.Pieces,
        RuleEffect.Reveal or RuleEffect.Hide => RuleReach.Relics,
        RuleEffect.Summon or RuleEffect.Area or RuleEffect.Resurrect or RuleEffect.BlockRow or RuleEffect.UnblockRow => RuleReach.Cells,
        RuleEffect.Draw or RuleEffect.Discard or RuleEffect.Give or RuleEffect.Return or RuleEffect.Fuse or RuleEffect.Points
            or RuleEffect.Reserve or RuleEffect.Seeds or RuleEffect.Cost or RuleEffect.CardDamage or RuleEffect.CardValues
            or RuleEffect.Count or RuleEffect.Luck or RuleEffect.Again => RuleReach.Players,
        _ => RuleReach.Summons,
    };
}
