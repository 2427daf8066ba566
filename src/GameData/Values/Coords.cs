/*
 * Holds an immutable board cell that compares by its two numbers, so separate instances for one
 * cell are equal and work as the same dictionary key.
 */
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Values;

/// <summary>A cell of the board: x is its column, y its row.</summary>
public sealed class Coords(int x, int y) : IEquatable<Coords>
{
    public int x { get; } = x;
    public int y { get; } = y;

    public static Coords From(CellCoord cell) => new(cell.X, cell.Y);

    public static Coords operator +(Coords a, Coords b) => new(a.x + b.x, a.y + b.y);
    public static Coords operator -(Coords a, Coords b) => new(a.x - b.x, a.y - b.y);
    /// <summary>
    /// "is null" doesn't call this operator again, as "a == null" would; two nulls are equal.
    /// </summary>
    public static bool operator ==(Coords? a, Coords? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(Coords? a, Coords? b) => !(a == b);

    public Coords Copy() => new(x, y);

    /// <summary>Whether the two cells share a side.</summary>
    public bool IsAdjacent(Coords other) => Math.Abs(x - other.x) + Math.Abs(y - other.y) == 1;

    public bool Equals(Coords? other) => other is not null && x == other.x && y == other.y;
    public override bool Equals(object? obj) => Equals(obj as Coords);
    /// <summary>
    /// Must use the same fields as Equals. Cell (1, 2) gives 397 ^ 2 = 399, and (2, 1) gives 795.
    /// </summary>
    public override int GetHashCode() => unchecked(x * 397) ^ y;
    public override string ToString() => FormattableString.Invariant($"x: {x}, y: {y}");
}
