using com.corvane.zep.data;

namespace Corvane.ZEP.Rules;

// "./dev tables" prints these summaries for authors.

/// <summary>What sets a line of a card's rules off.</summary>
public enum RuleMoment
{
    /// <summary>The card is played; also where nothing is said.</summary>
    Played,
    /// <summary>It comes onto the board, however that happens.</summary>
    Arrives,
    /// <summary>It dies.</summary>
    Dies,
    /// <summary>It struck a creature down and lives.</summary>
    Kills,
    /// <summary>A creature struck it.</summary>
    Hit,
    /// <summary>It lost life.</summary>
    Wounded,
    /// <summary>Its owner's turn starts.</summary>
    TurnStarts,
    /// <summary>Its owner's turn ends, after creatures have walked.</summary>
    TurnEnds,
    /// <summary>A creature steps on the area.</summary>
    Entered,
    /// <summary>Another creature of its owner arrives.</summary>
    AllyArrives,
    /// <summary>A rival creature dies.</summary>
    EnemyDies,
    /// <summary>Any player has played a card.</summary>
    CardPlayed,
    /// <summary>Its owner draws a card for which the hand has no room.</summary>
    Overdrawn,
    /// <summary>Its owner throws a coin or a die.</summary>
    Thrown,
    /// <summary>A trap of its owner has gone off.</summary>
    TrapSprung,
    /// <summary>Its owner has turned his reserve into action points; LastAPUsedFromReserve tells how many.</summary>
    ReserveUsed,
    /// <summary>Another creature of its owner has lost life.</summary>
    AllyHurt,
    /// <summary>The card's counter has reached its end.</summary>
    CounterFull,
    /// <summary>As long as it stands: worked out again after every change.</summary>
    Always,
}

/// <summary>What a line does. Where a creature or relic is meant, "it" is what the line reaches.</summary>
public enum RuleEffect
{
    /// <summary>Hurts by the value.</summary>
    Damage,
    /// <summary>Gives life back, up to what it arrived with.</summary>
    Heal,
    /// <summary>Changes how hard it strikes.</summary>
    Attack,
    /// <summary>Changes its armour.</summary>
    Armor,
    /// <summary>Changes how many cells it walks.</summary>
    Movement,
    /// <summary>Takes that much less from every blow.</summary>
    Resist,
    /// <summary>Takes that much more from every blow.</summary>
    Vulnerable,
    /// <summary>Takes at most that much from a blow.</summary>
    HitLimit,
    /// <summary>What its own effects deal more.</summary>
    Boost,
    /// <summary>Shoots as far as the value says.</summary>
    Range,
    /// <summary>Gives a property, or takes some away.</summary>
    Property,
    /// <summary>Gives a family, or takes it away.</summary>
    Family,
    /// <summary>Ends its abilities and what lasts on it, for good; wounds stay, and so does what hangs on another object.</summary>
    Silence,
    /// <summary>Takes the damage that is meant for an own creature or relic.</summary>
    Guard,
    /// <summary>Loses that much life for every cell that it moves.</summary>
    Poison,
    /// <summary>Destroys it.</summary>
    Kill,
    /// <summary>Sends the card back to the hand, or into the pile.</summary>
    Recall,
    /// <summary>Takes it out of the fight.</summary>
    Banish,
    /// <summary>Slides it back until something is in the way.</summary>
    Push,
    /// <summary>Slides it ahead until something is in the way.</summary>
    Pull,
    /// <summary>Puts it on the cell of the second target, or on any free one.</summary>
    Teleport,
    /// <summary>Walks and strikes at once.</summary>
    Charge,
    /// <summary>Places a creature on a free cell.</summary>
    Summon,
    /// <summary>Lays an area on a cell.</summary>
    Area,
    /// <summary>Brings a creature back from the graveyard.</summary>
    Resurrect,
    /// <summary>Becomes another creature, on the same cell and with fresh values.</summary>
    Transform,
    /// <summary>Takes in the second target and becomes another creature.</summary>
    Merge,
    /// <summary>Serves the other player.</summary>
    ChangeSide,
    /// <summary>Draws cards.</summary>
    Draw,
    /// <summary>Throws cards of the hand away, by chance.</summary>
    Discard,
    /// <summary>Puts a new card into the hand.</summary>
    Give,
    /// <summary>Takes cards back from the graveyard.</summary>
    Return,
    /// <summary>Makes one new card of cards in the hand.</summary>
    Fuse,
    /// <summary>Gives or takes action points.</summary>
    Points,
    /// <summary>Fills or empties the reserve.</summary>
    Reserve,
    /// <summary>Gives or takes seeds.</summary>
    Seeds,
    /// <summary>Changes what cards cost.</summary>
    Cost,
    /// <summary>Changes what the damage of cards is.</summary>
    CardDamage,
    /// <summary>Gives cards other numbers for the rest of the fight.</summary>
    CardValues,
    /// <summary>Lets its own counter go on, as at the start of a turn.</summary>
    Count,
    /// <summary>Throws a coin; the lines after it may ask for Success or Failure.</summary>
    Coin,
    /// <summary>Throws a die; TriggeringDiceValue is what it shows.</summary>
    Die,
    /// <summary>The player's coins show heads.</summary>
    Luck,
    /// <summary>The player's last other spell happens once more, free, to the same target or, if that is gone, to another of its side.</summary>
    Again,
    /// <summary>Shows whether a relic is true.</summary>
    Reveal,
    /// <summary>Covers a relic again.</summary>
    Hide,
    /// <summary>Closes a row: creatures go back to the hand, relics are out of reach.</summary>
    BlockRow,
    /// <summary>Opens it again.</summary>
    UnblockRow,
    /// <summary>Strikes the target from where it stands.</summary>
    Shoot,
    /// <summary>Puts a lasting sign on it.</summary>
    Mark,
}

/// <summary>How long an effect lasts.</summary>
public enum RuleEnd
{
    /// <summary>For good; also where nothing is said.</summary>
    Never,
    /// <summary>Until the turn ends, after creatures have walked.</summary>
    TurnEnd,
    /// <summary>Until its owner's next turn starts.</summary>
    NextTurn,
    /// <summary>Until the one after that starts: a creature that is stopped on its way also misses its next walk.</summary>
    SecondTurn,
    /// <summary>As long as the object that does it stands and isn't silenced.</summary>
    Source,
}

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
