/*
 * Checks the layout components: rows, columns, grids, fitters and groups of one's own. A test
 * builds a small tree with Make, lets the layout run, either in a bench frame or at once through
 * RebuildLayout, and compares rectangles as Place gives them. Make also serves the other canvas
 * tests.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed partial class CanvasLayoutTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// Makes an object with a RectTransform, at the root if the parent is null. The size is left at
    /// zero for rectangles whose group or fitter sets it.
    /// </summary>
    internal static RectTransform Make(string name, Transform? parent, float width = 0, float height = 0)
    {
        var rect = (RectTransform)new SceneObject(name, rect: true).Transform;
        if (parent != null)
            rect.SetParent(parent, false);
        // The anchors of a new rectangle lie together in one point, so SizeDelta is its full size.
        rect.SizeDelta = new(width, height);
        return rect;
    }

    /// <summary>The rectangle as seen from the parent's upper left corner, y downwards.</summary>
    private static Rect Place(RectTransform rect)
    {
        // Needs a parent that is a RectTransform too; a root can't be asked for its place.
        var parent = ((RectTransform)rect.Parent!).Rect;
        var own = rect.Rect;
        // LocalPosition leads from the parent's pivot to the child's, and each Rect is measured
        // from its own pivot, so both are needed to get from corner to corner. Rounding to two
        // places lets the tests compare exactly.
        return new(MathF.Round(rect.LocalPosition.X + own.X - parent.X, 2), MathF.Round(parent.Max.Y - rect.LocalPosition.Y - own.Max.Y, 2), MathF.Round(own.Width, 2), MathF.Round(own.Height, 2));
    }

    [Fact]
    public void A_row_shares_its_room()
    {
        // The padding is left, bottom, right, top. Across, the children start at 20, then 20 + 60
        // + 10 = 90, then 90 + 150 + 10 = 250. The flexible one gets what remains up to 480, which
        // is 230, and fills the height of 100 - 15 - 5 = 80.
        var row = Make("row", null, 500, 100);
        var group = row.SceneObject.Add<Row>();
        (group.Spacing, group.Padding, group.ChildAlign) = (10, new(20, 5, 20, 15), Align.UpperLeft);
        var plain = Make("plain", row, 60, 40);
        var wide = Make("wide", row).SceneObject.Add<LayoutSize>();
        (wide.MinWidth, wide.PreferredWidth, wide.PreferredHeight) = (50, 150, 30);
        var rest = Make("rest", row).SceneObject.Add<LayoutSize>();
        (rest.FlexibleWidth, rest.FlexibleHeight) = (1, 1);
        var ignored = Make("ignored", row, 7, 7).SceneObject.Add<LayoutSize>();
        ignored.Ignore = true;
        m_bench.Frames();
        Assert.Equal(new Rect(20, 15, 60, 40), Place(plain));
        Assert.Equal(new Rect(90, 15, 150, 30), Place((RectTransform)wide.Transform));
        Assert.Equal(new Rect(250, 15, 230, 80), Place((RectTransform)rest.Transform));
        // The ignored one takes no room and isn't moved: it stays in the middle, at (500 - 7) / 2.
        Assert.Equal(new Rect(246.5f, 46.5f, 7, 7), Place((RectTransform)ignored.Transform));

        // With too little room, who can gives way.
        row.SizeDelta = new(200, 100);
        m_bench.Frames();
        // Of 200, the padding takes 40, the gaps 20 and the plain child its 60. The 80 left are
        // between the minimum of 50 and the preferred 150, so the flexible child gets nothing.
        Assert.Equal(new Rect(90, 15, 80, 30), Place((RectTransform)wide.Transform));

        // Who is inactive or gone needs no room.
        plain.SceneObject.Active = false;
        m_bench.Frames();
        Assert.Equal(20, Place((RectTransform)wide.Transform).X);
        plain.SceneObject.Active = true;
        wide.SceneObject.Destroy();
        m_bench.Frames();
        Assert.Equal(new Rect(90, 15, 90, 80), Place((RectTransform)rest.Transform));
    }

    [Fact]
    public void A_nested_column_grows_with_its_content()
    {
        var root = Make("root", null, 400, 0);
        root.SceneObject.Add<Column>().Spacing = 10;
        root.SceneObject.Add<Fitter>().Height = Fit.Preferred;
        var head = Make("head", root, 100, 50);
        var row = Make("row", root);
        row.SceneObject.Add<Row>().Spacing = 20;
        var left = Make("left", row, 80, 30);
        var right = Make("right", row, 80, 60);
        // Lays out at once, without a frame.
        root.RebuildLayout();
        // The head of 50, the gap of 10 and the row, which is as high as its highest child, 60.
        // The height has to come up from the row before the column can be fitted.
        Assert.Equal(120, root.Rect.Height, 0.01f);
        Assert.Equal(new Rect(150, 0, 100, 50), Place(head));
        Assert.Equal(new Rect(0, 60, 400, 60), Place(row));
        // The row's content is 80 + 20 + 80 = 180 wide and centred in 400, which leaves 110 on
        // each side.
        Assert.Equal(new Rect(110, 15, 80, 30), Place(left));
        Assert.Equal(new Rect(210, 0, 80, 60), Place(right));

        right.SizeDelta = new(80, 100);
        // The preferred height goes before the rectangle's own 100, so the row becomes 90 high and
        // the root 50 + 10 + 90 = 150.
        right.SceneObject.Add<LayoutSize>().PreferredHeight = 90;
        root.RebuildLayout();
        Assert.Equal(150, root.Rect.Height, 0.01f);
        Assert.Equal(new Rect(210, 0, 80, 90), Place(right));
    }

    /// <summary>
    /// By width, three cells with two gaps need 320 of the 330, a fourth doesn't fit, and the count
    /// of 1 has no effect. With one row given, all five cells stand side by side, though they are
    /// wider than the grid.
    /// </summary>
    [Theory]
    [InlineData(GridLimit.Width, 1, 3, 2)]
    [InlineData(GridLimit.Columns, 2, 2, 3)]
    [InlineData(GridLimit.Rows, 1, 5, 1)]
    public void A_grid_fills_its_cells(GridLimit limit, int count, int columns, int rows)
    {
        var rect = Make("grid", null, 330, 0);
        var grid = rect.SceneObject.Add<Grid>();
        (grid.Limit, grid.Count, grid.ChildAlign) = (limit, count, Align.UpperLeft);
        (grid.CellSize, grid.Spacing) = (new(100, 50), new(10, 5));
        rect.SceneObject.Add<Fitter>().Height = Fit.Preferred;
        for (int i = 0; i < 5; i++)
            Make($"{i}", rect);
        m_bench.Frames();
        Assert.Equal(rows * 55 - 5, rect.Rect.Height, 0.01f);
        // The last of the five cells shows column and row at once: with three columns it is in
        // column 1 of row 1, at (110, 55).
        Assert.Equal(new Rect(4 % columns * 110, 4 / columns * 55, 100, 50), Place((RectTransform)rect[4]));
    }

    [Theory]
    [InlineData(Aspect.InParent, 200, 100)]
    [InlineData(Aspect.AroundParent, 400, 200)]
    [InlineData(Aspect.HeightByWidth, 50, 25)]
    [InlineData(Aspect.WidthByHeight, 80, 40)]
    public void A_shape_is_kept(Aspect mode, float width, float height)
    {
        var parent = Make("parent", null, 100, 200);
        var rect = Make("rect", parent, 50, 40);
        var fitter = rect.SceneObject.Add<AspectFitter>();
        (fitter.Mode, fitter.Ratio) = (mode, 2);
        // Resized only after the fitter was added, so the two modes that look at the parent must
        // use 200 by 200 and not the 100 by 200 from before.
        parent.SizeDelta = new(200, 200);
        m_bench.Frames();
        Assert.Equal(new Vector2(width, height), rect.Rect.Size);
    }

    /// <summary>A group that measures and leaves its children alone, as the game has one.</summary>
    private sealed partial class Measuring : LayoutGroup
    {
        public int Measured;

        /// <summary>
        /// Asks for the largest preferred size among the children, as they lie on top of each other
        /// instead of in a line.
        /// </summary>
        protected override void Measure(int axis)
        {
            Measured++;
            float size = 0;
            foreach (var child in Children)
                size = Math.Max(size, SizesOf(child, axis, out _).Preferred);
            Ask(axis, size, size, 0);
        }

        protected override void Place(int axis)
        {
        }
    }

    /// <summary>
    /// Moving the group must not measure it again, but a new child must.
    /// </summary>
    [Fact]
    public void Only_what_changed_is_laid_out()
    {
        var root = Make("root", null);
        var group = root.SceneObject.Add<Measuring>();
        (var fitter, _) = (root.SceneObject.Add<Fitter>(), Make("child", root, 70, 30));
        (fitter.Width, fitter.Height) = (Fit.Preferred, Fit.Preferred);
        m_bench.Frames();
        Assert.Equal(new Vector2(70, 30), root.Rect.Size);
        int before = group.Measured;
        m_bench.Frames(3);
        root.LocalPosition += Vector3.UnitX;
        m_bench.Frames(3);
        Assert.Equal(before, group.Measured);
        Make("other", root, 90, 30);
        m_bench.Frames();
        Assert.Equal(90, root.Rect.Width);
        // Once for each axis.
        Assert.Equal(before + 2, group.Measured);
    }
}
