/*
 * Checks the triangles that an Image makes for each ImageKind, and what a Shadow adds to them. The
 * constructor puts one image of 100 by 60 in the middle of a canvas, so the vertex list of the
 * canvas holds nothing but this image. A test changes the image and then calls Vertices or Area,
 * which first run a frame, because the list is brought up to date there. Places are measured from
 * the middle of the canvas with y upwards, while v in the texture grows downwards.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class CanvasImageTests : IDisposable
{
    /// <summary>
    /// Field initialisers run from top to bottom, so the bench is there before the first scene
    /// object is made.
    /// </summary>
    private readonly Bench m_bench = new();
    private readonly Canvas m_canvas = CanvasLayoutTests.Make("canvas", null).SceneObject.Add<Canvas>();
    private readonly Image m_image;

    public CanvasImageTests()
    {
        m_image = CanvasLayoutTests.Make("image", m_canvas.Transform, 100, 60).SceneObject.Add<Image>();
        m_image.Sprite = MakeSprite();
    }

    public void Dispose() => m_bench.Dispose();

    /// <summary>40 by 20 pixels with borders of 10, 5, 10 and 5, in the middle of a texture of 80 by 40.</summary>
    private static Sprite MakeSprite(bool border = true)
        => new(new Texture(80, 40), new Rect(20, 10, 40, 20), new(0.5f), border: border ? new(10, 5, 10, 5) : default);

    private (Vector2 Place, Vector2 Uv)[] Vertices()
    {
        m_bench.Frames();
        return [.. m_canvas.Sheet.List.Vertices.ToArray().Select(v => (new Vector2(v.Place.X, v.Place.Y), new Vector2(v.Uv0.X, v.Uv0.Y)))];
    }

    /// <summary>The area of all triangles, which must all turn the same way.</summary>
    private float Area()
    {
        m_bench.Frames();
        float area = 0;
        var indices = m_canvas.Sheet.List.Triangles;
        var vertices = m_canvas.Sheet.List.Vertices;
        for (int i = 0; i < indices.Length; i += 3)
        {
            var (a, b, c) = (vertices[indices[i]].Place, vertices[indices[i + 1]].Place, vertices[indices[i + 2]].Place);
            // Half the cross product, which is positive for clockwise triangles: (-50,-30),
            // (-50,30), (50,30) gives 100 * 60 / 2 = 3000. A triangle turned the other way fails
            // at once instead of cancelling out another's area.
            float part = ((c.X - a.X) * (b.Y - a.Y) - (b.X - a.X) * (c.Y - a.Y)) / 2;
            Assert.True(part >= 0);
            area += part;
        }
        return area;
    }

    [Fact]
    public void A_quad_runs_from_the_lower_left_round()
    {
        // The sprite covers 20 to 60 of 80 pixels across and 10 to 30 of 40 down, so u and v both
        // run from 0.25 to 0.75, and the lower edge has the larger v.
        Assert.Equal([(new(-50, -30), new(0.25f, 0.75f)), (new(-50, 30), new(0.25f, 0.25f)), (new(50, 30), new(0.75f, 0.25f)), (new(50, -30), new(0.75f, 0.75f))], Vertices());
        m_image.KeepAspect = true;
        // The sprite is twice as wide as high, so of 100 by 60 it takes 100 by 50.
        Assert.Equal([new(-50, -25), new(-50, 25), new(50, 25), new(50, -25)], Vertices().Select(v => v.Place));
        m_image.SetNativeSize();
        Assert.Equal(new Vector2(40, 20), m_image.Rectangle.Rect.Size);
    }

    /// <summary>
    /// Two borders of 10 need 20 units, so at a width of 10 each shrinks to 5. Likewise two of 5
    /// shrink to 2.5 at a height of 5. The other direction keeps its full borders.
    /// </summary>
    [Theory]
    [InlineData(100, 60, 10, 5)]
    [InlineData(10, 60, 5, 5)] // borders that don't fit shrink
    [InlineData(100, 5, 10, 2.5f)]
    public void Nine_slices_keep_their_borders(float width, float height, float left, float bottom)
    {
        m_image.Kind = ImageKind.Sliced;
        m_image.Rectangle.SizeDelta = new(width, height);
        var vertices = Vertices();
        // Nine pieces of four corners each, column by column from the left and upwards within a
        // column. Each begins at its lower left corner and goes round clockwise, so vertex 2 is
        // the inner corner of the first piece.
        Assert.Equal(36, vertices.Length);
        Assert.Equal(new Vector2(left - width / 2, bottom - height / 2), vertices[2].Place); // the lower left piece
        // Shrunken borders still show the whole border of the sprite: (20 + 10) / 80 = 0.375 and
        // (30 - 5) / 40 = 0.625.
        Assert.Equal(new Vector2(0.375f, 0.625f), vertices[2].Uv);
        Assert.Equal(new Vector2(-width / 2, height / 2), vertices[9].Place); // the upper left one is the third
        Assert.Equal(new Vector2(width / 2 - left, -height / 2), vertices[24].Place); // the lower right one the seventh
        // Together with the check in Area, this would show pieces that overlap or leave a gap.
        Assert.Equal(width * height, Area(), 0.1f);
    }

    [Fact]
    public void Tiles_are_repeated_and_cut_at_the_edge()
    {
        m_image.Kind = ImageKind.Tiled;
        var vertices = Vertices();
        // The whole sprite is repeated, borders included: 100 / 40 makes two and a half columns
        // and 60 / 20 three rows, so three by three pieces.
        Assert.Equal(9 * 4, vertices.Length);
        // The last piece is cut to half its width, so its u ends at 0.5 instead of 0.75.
        Assert.Equal((new Vector2(50, 30), new Vector2(0.5f, 0.25f)), vertices[^2]);
        Assert.Equal(6000, Area(), 0.1f);
    }

    [Theory]
    [InlineData(FillFrom.Left, -25, 0)]
    [InlineData(FillFrom.Right, 25, 0)]
    [InlineData(FillFrom.Bottom, 0, -15)]
    [InlineData(FillFrom.Top, 0, 15)]
    [InlineData(FillFrom.Clockwise, 25, 0)]
    [InlineData(FillFrom.CounterClockwise, -25, 0)]
    public void A_filled_image_shows_a_part(FillFrom from, float x, float y)
    {
        m_image.Sprite = MakeSprite(border: false);
        m_image.Kind = ImageKind.Filled;
        m_image.FillFrom = from;
        m_image.FillAmount = 0.5f;
        Assert.Equal(3000, Area(), 0.1f);
        var corners = Vertices();
        // The middle of the box around what is visible tells which half is left.
        var centre = (corners.Aggregate(new Vector2(float.MaxValue), (m, v) => Vector2.Min(m, v.Place)) + corners.Aggregate(new Vector2(float.MinValue), (m, v) => Vector2.Max(m, v.Place))) / 2;
        Assert.True(Vector2.Distance(new(x, y), centre) < 0.001f);
        // Each corner must have the texture place that it has in the full image, where 100 by 60
        // units show half the texture each way. An image that was squeezed instead of cut would
        // fail here.
        foreach (var (place, uv) in corners)
            Assert.True(Vector2.Distance(new Vector2(place.X + 50, 30 - place.Y) / new Vector2(200, 120) + new Vector2(0.25f), uv) < 0.001f);
        m_image.FillAmount = 0;
        Assert.Equal(0, Area());
        m_image.FillAmount = 0.3f;
        m_image.Rectangle.SizeDelta = new(100, 100);
        // Clockwise and CounterClockwise are left out, since their cut needn't cover an area in
        // proportion to the amount: at a half it does by symmetry, at 0.3 of a square it doesn't.
        if (from < FillFrom.Clockwise)
            Assert.Equal(3000, Area(), 0.1f);
    }

    /// <summary>
    /// Here the sprite has borders, so the bar is laid out in slices before it is cut. At 0.05 the
    /// cut is 5 units in, half of the 10 wide border, so u is 0.25 + 0.125 / 2 = 0.3125. An image
    /// stretched as a whole would have 0.275 there.
    /// </summary>
    [Theory]
    [InlineData(FillFrom.Left, 0.05f, -45, 0.3125f)] // in the middle of the left border
    [InlineData(FillFrom.Left, 0.5f, 0, 0.5f)]
    [InlineData(FillFrom.Right, 0.05f, 45, 0.6875f)]
    public void A_bar_that_fills_keeps_its_ends(FillFrom from, float amount, float edge, float uv)
    {
        m_image.Kind = ImageKind.Filled;
        m_image.FillFrom = from;
        m_image.FillAmount = amount;
        Assert.Equal(6000 * amount, Area(), 0.1f);
        // The cut is at the end away from where the filling starts.
        var cut = from == FillFrom.Left ? Vertices().MaxBy(v => v.Place.X) : Vertices().MinBy(v => v.Place.X);
        Assert.Equal((edge, uv), (cut.Place.X, cut.Uv.X));
        m_image.FillAmount = 0;
        Assert.Equal(0, Area());
    }

    [Fact]
    public void Effects_rewrite_what_was_built()
    {
        var shadow = m_image.SceneObject.Add<Shadow>();
        (shadow.Distance, shadow.Colour) = (new(5, -6), new(0, 0, 0, 0.5f));
        m_image.Colour = new(1, 1, 1, 0.5f);
        m_bench.Frames();
        var sheet = m_canvas.Sheet.List;
        Assert.Equal(8, sheet.Vertices.Length);
        // The shadow is drawn first, but the image's own vertices stay in front of the list, where other effects look for them.
        Assert.Equal(new Vector3(-45, -36, 0), sheet.Vertices[sheet.Triangles[0]].Place);
        // The image's alpha counts for the shadow as well: 0.5 * 0.5 * 255 is about 64.
        Assert.Equal(new Colour32(0, 0, 0, 64), sheet.Vertices[sheet.Triangles[0]].Colour);
        Assert.Equal(new Vector3(-50, -30, 0), sheet.Vertices[0].Place);
        shadow.Enabled = false;
        m_bench.Frames();
        Assert.Equal(4, sheet.Vertices.Length);
    }
}
