using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Model;

/// <summary>Translates between the sides of a fight and the columns and rows of the board, which are the server's.</summary>
public static class BoardHelper
{
    public const int COLUMNS = 10;
    public const int MAX_ROWS = 5;

    /// <summary>The columns from the first up to the second, which isn't among them.</summary>
    public readonly record struct ColumnBounds(int From, int To);

    private static int Rows => ZepMain.FightInfo?.FightConfig.Rows ?? MAX_ROWS;

    /// <summary>Whether a side is that of the player who began: his relics stand in column 0, and he looks up the columns.</summary>
    public static bool IsFirst(bool isMine) => isMine == (ZepMain.FightInfo?.PlayerIsFirst ?? true);

    public static bool IsInBoard(Coords cell) => cell is { x: >= 0 and < COLUMNS, y: >= 0 and < MAX_ROWS };

    public static bool IsInSide(Coords cell, FightSide side) => IsInBoard(cell) && IsFirst(side.IsMine()) == cell.x < COLUMNS / 2;

    public static int GetColumn(FightSide side, int deltaFromOvrin) => GetColumn(side.IsMine(), deltaFromOvrin);
    public static int GetColumn(bool isMine, int deltaFromOvrin) => IsFirst(isMine) ? deltaFromOvrin : COLUMNS - 1 - deltaFromOvrin;

    /// <summary>Where the side's summons stand that strike the other's relics.</summary>
    public static int GetInFrontOfOvrinColumn(bool isMine) => IsFirst(isMine) ? COLUMNS - 2 : 1;

    public static ColumnBounds GetColumnBounds(FightSide side, int deltaFromOvrin, int count) => IsFirst(side.IsMine())
        ? new(deltaFromOvrin, deltaFromOvrin + count)
        : new(COLUMNS - deltaFromOvrin - count, COLUMNS - deltaFromOvrin);

    /// <summary>The first open row from the side's own edge; the row at the edge when all are blocked.</summary>
    public static int GetFirstRow(bool isMine, IReadOnlySet<int>? blockedRows)
    {
        bool isFirst = IsFirst(isMine);
        int edge = isFirst ? Rows - 1 : 0;
        for (int i = 0; i < Rows; i++)
        {
            int row = isFirst ? edge - i : i;
            if (IsOpen(row, blockedRows))
                return row;
        }
        return edge;
    }

    /// <summary>The middle row, or in its place the first open one.</summary>
    public static int GetCenterRow(IReadOnlySet<int>? blockedRows) => FindOpenRow(Rows / 2, blockedRows);

    /// <summary>A row beside the middle, as the side sees it. Beyond the edge it is the row at the edge, blocked or not.</summary>
    public static int GetCenterRow(FightSide side, int centerOffset, IReadOnlySet<int>? blockedRows)
    {
        int row = Rows / 2 + (IsFirst(side.IsMine()) ? centerOffset : -centerOffset);
        return row < 0 ? 0 : row >= Rows ? Rows - 1 : FindOpenRow(row, blockedRows);
    }

    /// <summary>The cells of some columns of a side, row by row, but for blocked rows.</summary>
    public static IEnumerable<CardTargetCell> GetCardTargets(IReadOnlySet<int>? blockedRows, int deltaFromOvrin, int count, FightSide side)
        => GetCardTargets(_ => true, blockedRows, deltaFromOvrin, count, side);

    public static IEnumerable<CardTargetCell> GetCardTargets(Func<Coords, bool> accepts, IReadOnlySet<int>? blockedRows,
        int deltaFromOvrin, int count, FightSide side)
    {
        var (from, to) = GetColumnBounds(side, deltaFromOvrin, count);
        for (int y = 0; y < Rows; y++)
        {
            for (int x = from; x < to && IsOpen(y, blockedRows); x++)
            {
                var cell = new Coords(x, y);
                if (accepts(cell))
                    yield return new(cell);
            }
        }
    }

    /// <summary>The side's half of the board, without its relics.</summary>
    public static IEnumerable<CardTargetCell> GetCardTargetsForSide(FightSide side, IReadOnlySet<int>? blockedRows)
        => GetCardTargetsForSide(_ => true, side, blockedRows);

    public static IEnumerable<CardTargetCell> GetCardTargetsForSide(Func<Coords, bool> accepts, FightSide side,
        IReadOnlySet<int>? blockedRows)
        => GetCardTargets(accepts, blockedRows, 1, COLUMNS / 2 - 1, side);

    public static IEnumerable<CardTargetCell> GetCardTargetsForRow(int rowIndex, IReadOnlySet<int>? blockedRows, int deltaFromOvrin)
        => GetCardTargetsForRow(_ => true, rowIndex, blockedRows, deltaFromOvrin);

    public static IEnumerable<CardTargetCell> GetCardTargetsForRow(Func<Coords, bool> accepts, int rowIndex,
        IReadOnlySet<int>? blockedRows, int deltaFromOvrin)
    {
        for (int x = deltaFromOvrin; x < COLUMNS - deltaFromOvrin && IsOpen(rowIndex, blockedRows); x++)
        {
            var cell = new Coords(x, rowIndex);
            if (accepts(cell))
                yield return new(cell);
        }
    }

    /// <summary>Five rows, however many the board has.</summary>
    public static IEnumerable<CardTargetCell> GetCardTargetsForColumn(int columnIndex, IReadOnlySet<int>? blockedRows)
    {
        for (int y = 0; y < MAX_ROWS; y++)
        {
            if (IsOpen(y, blockedRows))
                yield return new(new(columnIndex, y));
        }
    }

    private static bool IsOpen(int row, IReadOnlySet<int>? blockedRows) => blockedRows?.Contains(row) != true;

    private static int FindOpenRow(int wanted, IReadOnlySet<int>? blockedRows)
    {
        if (IsOpen(wanted, blockedRows))
            return wanted;
        for (int row = 0; row < Rows; row++)
        {
            if (IsOpen(row, blockedRows))
                return row;
        }
        return 0;
    }
}
