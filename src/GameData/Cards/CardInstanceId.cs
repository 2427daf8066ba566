using System.Globalization;

namespace Corvane.ZEP.Cards;

/// <summary>One card of a fight, as the server numbers it.</summary>
public readonly record struct CardInstanceId(int Value)
{
    public static implicit operator CardInstanceId(int value) => new(value);

    public static explicit operator int(CardInstanceId id) => id.Value;

    public override string ToString() => Value.ToString(CultureInfo.InvariantCulture);
}
