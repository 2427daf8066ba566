/*
 * Describes the places a card can point at as small values that are compared by content, so that a
 * freshly built place equals one from a list of valid targets. Code that receives a place tells
 * its kind by the flags or by its type. Cells, rows, columns and gods can also be turned into the
 * Location message through ToProto, while a pile has no such form. Gods are held by side as the
 * local player sees it and turned into first or second player only for the message.
 */
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>The piles beside the board.</summary>
public enum PileType { Deck, Graveyard }

/// <summary>A place that a card can be aimed at.</summary>
public interface CardTargetLocation : IEquatable<CardTargetLocation>
{
    bool IsCell { get; }

    /// <summary>True for a cell too: it stands for its row and its column.</summary>
    bool IsRow { get; }
    bool IsColumn { get; }
    bool IsGod { get; }
    bool IsDeck { get; }
    /// <summary>
    /// True just for the types that also implement CardTargetLocationPlayable; keep the two in step
    /// when adding a kind of place.
    /// </summary>
    bool IsPlayable { get; }
}

/// <summary>A place where a card can be played.</summary>
public interface CardTargetLocationPlayable : CardTargetLocation
{
    Location ToProto();
}

public sealed class CardTargetCell(Coords coords) : CardTargetLocationPlayable
{
    public Coords Coords { get; } = coords;

    public bool IsCell => true;
    public bool IsRow => true;
    public bool IsColumn => true;
    public bool IsGod => false;
    public bool IsDeck => false;
    public bool IsPlayable => true;

    /// <summary>
    /// X is the column and Y the row, as TranslateCardTargetForCard also takes them.
    /// </summary>
    public Location ToProto() => new() { LocType = Location.Types.LocationType.Cell, Cell = new() { X = Coords.x, Y = Coords.y } };

    public bool Equals(CardTargetLocation? other) => other is CardTargetCell cell && cell.Coords == Coords;
    public override bool Equals(object? obj) => Equals(obj as CardTargetLocation);
    public override int GetHashCode() => Coords.GetHashCode();
    public override string ToString() => $"cell: {Coords}";
}

public sealed class CardTargetRow(int rowIndex) : CardTargetLocationPlayable
{
    public int RowIndex { get; } = rowIndex;

    public bool IsCell => false;
    public bool IsRow => true;
    public bool IsColumn => false;
    public bool IsGod => false;
    public bool IsDeck => false;
    public bool IsPlayable => true;

    public Location ToProto() => new() { LocType = Location.Types.LocationType.Row, RowIndex = RowIndex };

    public bool Equals(CardTargetLocation? other) => other is CardTargetRow row && row.RowIndex == RowIndex;
    public override bool Equals(object? obj) => Equals(obj as CardTargetLocation);
    /// <summary>
    /// A row and a column with the same index share a hash; the type test in Equals keeps them
    /// apart.
    /// </summary>
    public override int GetHashCode() => RowIndex;
    public override string ToString() => $"row: {RowIndex}";
}

public sealed class CardTargetColumn(int columnIndex) : CardTargetLocationPlayable
{
    /// <summary>The column; others know it by this name.</summary>
    public int RowIndex { get; } = columnIndex;

    public bool IsCell => false;
    public bool IsRow => false;
    public bool IsColumn => true;
    public bool IsGod => false;
    public bool IsDeck => false;
    public bool IsPlayable => true;

    /// <summary>
    /// RowIndex holds the column's number here, so it goes into ColumnIndex of the message.
    /// </summary>
    public Location ToProto() => new() { LocType = Location.Types.LocationType.Column, ColumnIndex = RowIndex };

    public bool Equals(CardTargetLocation? other) => other is CardTargetColumn column && column.RowIndex == RowIndex;
    public override bool Equals(object? obj) => Equals(obj as CardTargetLocation);
    public override int GetHashCode() => RowIndex;
    public override string ToString() => $"column: {RowIndex}";
}

/// <summary>
/// One player's god, known by side and not by coordinates.
/// </summary>
public sealed class CardTargetGod(FightSide fightSide) : CardTargetLocationPlayable
{
    private readonly FightSide m_fightSide = fightSide;

    public bool IsMyAvatar => m_fightSide.IsMine();

    public bool IsCell => false;
    public bool IsRow => false;
    public bool IsColumn => false;
    public bool IsGod => true;
    public bool IsDeck => false;
    public bool IsPlayable => true;

    public Location ToProto() => new()
    {
        LocType = IsMyAvatar == ZepMain.FightInfo!.PlayerIsFirst ? Location.Types.LocationType.FirstPlayerGod
            : Location.Types.LocationType.SecondPlayerGod,
    };

    public bool Equals(CardTargetLocation? other) => other is CardTargetGod god && god.m_fightSide == m_fightSide;
    public override bool Equals(object? obj) => Equals(obj as CardTargetLocation);
    /// <summary>
    /// Derived from the side alone, so gods that are equal by side get the same hash.
    /// </summary>
    public override int GetHashCode() => IsMyAvatar.GetHashCode();
    public override string ToString() => $"god: isMine: {IsMyAvatar}";
}

/// <summary>A pile can be pointed at, but no card is played there.</summary>
public sealed class CardTargetDeck(FightSide fightSide, PileType type) : CardTargetLocation
{
    public FightSide FightSide { get; } = fightSide;
    public PileType Type { get; } = type;

    public bool IsCell => false;
    public bool IsRow => false;
    public bool IsColumn => false;
    public bool IsGod => false;
    public bool IsDeck => true;
    public bool IsPlayable => false;

    public bool Equals(CardTargetLocation? other) => other is CardTargetDeck deck && deck.FightSide == FightSide && deck.Type == Type;
    public override bool Equals(object? obj) => Equals(obj as CardTargetLocation);
    /// <summary>
    /// The pile type is 0 or 1 and fits into the two low bits that the shift frees, so the deck and
    /// the graveyard of one side differ in hash.
    /// </summary>
    public override int GetHashCode() => (FightSide.GetHashCode() << 2) | Type.GetHashCode();
    public override string ToString() => $"deck: type: {Type}, side: {FightSide}";
}

public static class CardTargetLocationHelper
{
    /// <summary>The gods of one side or of both.</summary>
    public static IEnumerable<CardTargetGod> ToLocation(this FightSide side)
    {
        // The side is read as a set of bits: a value with both gives the allied god first and then
        // the opponent's, a value with neither gives nothing.
        if ((side & FightSide.Allied) != 0)
            yield return new(FightSide.Allied);
        if ((side & FightSide.Opponent) != 0)
            yield return new(FightSide.Opponent);
    }
}
