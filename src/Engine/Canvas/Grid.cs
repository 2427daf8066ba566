/*
 * Lays children out in equal cells, whatever sizes they ask for themselves. The layout step
 * measures and places the width before the height, because the number of rows follows from the
 * width that the grid was given. Both passes take their columns from ColumnsFor, so the height
 * asked for fits the rows placed.
 */
namespace Engine;

/// <summary>What decides the number of a grid's columns.</summary>
public enum GridLimit
{
    /// <summary>As many as the width holds.</summary>
    Width,
    Columns,
    Rows,
}

/// <summary>Children in cells of one size, row by row from the upper left.</summary>
public sealed partial class Grid : LayoutGroup
{
    private Vector2 m_cellSize = new(100), m_spacing;
    private GridLimit m_limit;
    private int m_count = 2;

    [Authored]
    public Vector2 CellSize
    {
        get => m_cellSize;
        set => Set(ref m_cellSize, value);
    }

    [Authored]
    public Vector2 Spacing
    {
        get => m_spacing;
        set => Set(ref m_spacing, value);
    }

    [Authored]
    public GridLimit Limit
    {
        get => m_limit;
        set => Set(ref m_limit, value);
    }

    /// <summary>The number of columns or rows, as <see cref="Limit"/> says.</summary>
    [Authored]
    public int Count
    {
        get => m_count;
        // At least 1, since ColumnsFor divides by it.
        set => Set(ref m_count, Math.Max(1, value));
    }

    protected override void Measure(int axis)
    {
        int children = ChildList.Count;
        if (axis == 0)
        {
            // The final width isn't known yet, so a grid limited by width prefers a nearly square
            // block: 7 children ask for 3 columns, and for 1 at least.
            int most = m_limit == GridLimit.Width ? (int)MathF.Ceiling(MathF.Sqrt(children)) : ColumnsFor(0);
            int least = m_limit == GridLimit.Width ? Math.Min(1, children) : most;
            Ask(0, Length(0, least), Length(0, most), 0);
            return;
        }
        int columns = ColumnsFor(Inside(0));
        float height = Length(1, columns == 0 ? 0 : (children + columns - 1) / columns);
        Ask(1, height, height, 0);
    }

    protected override void Place(int axis)
    {
        int columns = ColumnsFor(Inside(0));
        // Only a childless grid with fixed columns or rows gets here; it would divide by zero
        // below.
        if (columns == 0)
            return;
        int lines = axis == 0 ? Math.Min(columns, ChildList.Count) : (ChildList.Count + columns - 1) / columns;
        // Length includes the padding and Inside doesn't, so it is taken off again.
        float start = Start(axis, Inside(axis) - (Length(axis, lines) - PaddingOf(axis)));
        float size = axis == 0 ? m_cellSize.X : m_cellSize.Y;
        float step = size + (axis == 0 ? m_spacing.X : m_spacing.Y);
        for (int i = 0; i < ChildList.Count; i++)
            PlaceChild(ChildList[i], axis, start + step * (axis == 0 ? i % columns : i / columns), size);
    }

    /// <summary>
    /// The width counts only for GridLimit.Width. As n cells have n - 1 gaps, one spacing is added
    /// first: 320 with cells of 100 and gaps of 10 gives 330 / 110 = 3. The 0.001 keeps rounding
    /// from losing a column that just fits.
    /// </summary>
    private int ColumnsFor(float width)
    {
        int children = ChildList.Count;
        return m_limit switch
        {
            GridLimit.Columns => Math.Min(m_count, children),
            GridLimit.Rows => (children + m_count - 1) / m_count,
            _ => Math.Max(1, (int)MathF.Floor((width + m_spacing.X + 0.001f) / Math.Max(0.001f, m_cellSize.X + m_spacing.X))),
        };
    }

    private float Length(int axis, int lines)
    {
        float cell = axis == 0 ? m_cellSize.X : m_cellSize.Y, spacing = axis == 0 ? m_spacing.X : m_spacing.Y;
        return PaddingOf(axis) + lines * cell + Math.Max(0, lines - 1) * spacing;
    }
}
