using com.corvane.zep.data;

namespace Corvane.ZEP.Rules;

/// <summary>What sets a line of a card's rules off.</summary>
public enum RuleMoment
{
    /// <summary>Also where nothing is said.</summary>
    Played,
    Arrives, Dies, Kills,
    /// <summary>Struck by a summon.</summary>
    Hit,
    /// <summary>Lost life.</summary>
    Wounded,
    TurnStarts, TurnEnds,
    /// <summary>An area, by a summon.</summary>
    Entered,
    AllyArrives, EnemyDies, CardPlayed, Overdrawn, Thrown, CounterFull,
    /// <summary>Worked out again after every change.</summary>
    Always,
}

public enum RuleEffect
{
    Damage, Heal, Attack, Armor, Movement, Resist, Vulnerable, HitLimit, Boost, Range, Property, Family, Silence, Guard, Poison, Kill, Recall, Banish,
    Push, Pull, Teleport, Charge, Summon, Area, Resurrect, Transform, Merge, ChangeSide, Draw, Discard, Give, Return, Fuse, Points, Reserve, Seeds,
    Cost, CardDamage, CardValues, Coin, Die, Reveal, Hide, BlockRow, UnblockRow, Shoot, Mark,
}

/// <summary>How long an effect lasts; for good where nothing is said.</summary>
public enum RuleEnd { Never, TurnEnd, NextTurn, Source }

/// <summary>Asks for the result of the last coin.</summary>
public enum CoinResult { Any, Success, Failure }

/// <summary>The value of the n-th effect of the card's record, so that rule and text agree. The first effect is 1.</summary>
public sealed record EffectReference(int N);

/// <summary>One line of what a card does beyond its record; only the server reads these.</summary>
public sealed class CardRule
{
    public RuleMoment When { get; init; }

    /// <summary>Filters that must leave something.</summary>
    public IReadOnlyList<object> If { get; init; } = [];

    public CoinResult Coin { get; init; }

    /// <summary>Target or card filters, applied in this order; none for the card's target, or for the summon itself.</summary>
    public IReadOnlyList<object> On { get; init; } = [];

    public RuleEffect Do { get; init; }

    /// <summary>
    /// An <see cref="EffectReference"/>, a <see cref="DynamicValue"/>, or the record that says which card or which change; null for
    /// effects that need none.
    /// </summary>
    public object? Value { get; init; }

    public RuleEnd Until { get; init; }
}
