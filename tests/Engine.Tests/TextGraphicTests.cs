/*
 * Checks how a text component behaves on a canvas: the room it asks for, the vertices it puts into
 * the canvas's sheet, their colours, and the size in which its letters are rasterised. Add makes a
 * text with the shared font, by default straight below the canvas. Layout and drawing follow with
 * the next frames, so the tests run the bench before they look.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class TextGraphicTests : IDisposable
{
    private static readonly Font s_font = TestFonts.Make();

    private readonly Bench m_bench = new();
    private readonly Canvas m_canvas = CanvasLayoutTests.Make("canvas", null).SceneObject.Add<Canvas>();

    public TextGraphicTests() => m_canvas.Transform.LocalScale = new(0.01f);

    public void Dispose() => m_bench.Dispose();

    private Text Add(string value, Transform? parent = null, float width = 400, float height = 100)
    {
        var text = CanvasLayoutTests.Make("text", parent == null ? m_canvas.Transform : parent, width, height).SceneObject.Add<Text>();
        (text.Font, text.FontSize, text.Value) = (s_font, 40, value);
        return text;
    }

    [Fact]
    public void A_text_asks_for_its_room()
    {
        var column = CanvasLayoutTests.Make("column", m_canvas.Transform, 200, 0);
        column.SceneObject.Add<Column>();
        column.SceneObject.Add<Fitter>().Height = Fit.Preferred;
        var text = Add("one line", column);
        m_bench.Frames();
        float line = text.PreferredHeight;
        Assert.Equal(new Vector2(200, line), text.Rectangle.Rect.Size);
        text.Value = "more than one line of it";
        m_bench.Frames();
        // In a width of 200 the longer text wraps into three lines, and the column grows with it.
        // At 1000 it needs one line again.
        Assert.Equal(3 * line, column.Rect.Height, 0.01f);
        column.SizeDelta = new(1000, 0);
        m_bench.Frames();
        Assert.Equal(line, column.Rect.Height, 0.01f);
    }

    [Fact]
    public void A_quad_runs_from_the_top_left_round()
    {
        var text = Add("a b");
        m_bench.Frames();
        var places = m_canvas.Sheet.List.Vertices.ToArray().Select(v => v.Place).ToArray();
        Assert.Equal(12, places.Length); // the space has one too
        // The corners run top left, top right, bottom right, bottom left, with Y pointing up.
        Assert.True(places[0].X == places[3].X && places[1].X == places[2].X && places[0].X < places[1].X);
        Assert.True(places[0].Y == places[1].Y && places[2].Y == places[3].Y && places[0].Y > places[2].Y);

        // What code asks for right after a change is no older than the change.
        text.Value = "longer";
        // No frame has passed since the change. Six letters and the place behind the last make
        // seven.
        Assert.Equal(7, text.Layout.Characters.Length);
    }

    [Fact]
    public void A_tags_colour_fades_with_its_text()
    {
        var text = Add("a<color=#FF000080>b</color>");
        text.Colour = new(0, 0, 1, 0.5f);
        var outline = text.SceneObject.Add<Outline>();
        outline.Colour = new(0, 1, 0);
        m_bench.Frames();
        var vertices = m_canvas.Sheet.List.Vertices;
        Assert.Equal(new Colour32(0, 0, 255, 128), vertices[0].Colour);
        // The tag's colour replaces the text's, but their opacities multiply: 128 / 255 of 0.5
        // gives 64. Characters of tags have vertices too, so "b" at index 18 begins at vertex 72.
        Assert.Equal(new Colour32(255, 0, 0, 64), vertices[text.Value.IndexOf('b') * 4].Colour);
        Assert.Equal(new Colour32(0, 255, 0), vertices[0].Tint);
    }

    [Fact]
    public void Letters_are_drawn_in_the_size_of_the_screen()
    {
        var text = Add("W");
        m_bench.Frames();
        var normal = Pixels();
        text.Rectangle.LocalScale = new(1.1f, 1.1f, 1);
        m_bench.Frames();
        // A slight change of scale keeps the letter already rasterised and stretches it; only the
        // doubled scale brings a larger one, roughly twice as wide.
        Assert.Equal(normal, Pixels());
        text.Rectangle.LocalScale = new(2, 2, 1);
        m_bench.Frames();
        Assert.InRange(Pixels(), normal * 1.8f, normal * 2.1f);

        // The letter's width in the atlas in pixels, as the texture coordinates are fractions of
        // its width.
        float Pixels() => (text.Layout.Quads[0].UvMax.X - text.Layout.Quads[0].UvMin.X) * GlyphAtlas.Texture.Width;
    }
}
