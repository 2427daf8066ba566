/*
 * Checks text drawn from a font of sprites, both as world meshes and on canvases. Write makes a
 * renderer that shares m_font, and the tests look at the mesh on the MeshRenderer beside it. The
 * shared font stays loaded as long as some active text uses it, so hiding, showing and changing
 * fonts all bear on its state. Canvas variants are checked through the size a layout row gives
 * them.
 */
using System.Numerics;
using Corvane.ZEP.Screens.Drawing;

namespace Game.Tests.Screens.Drawing;

public sealed class SpriteFontTests : IDisposable
{
    private readonly Bench m_bench = new();

    // Figures 0.3 and 0.4 wide, with their pivots in the middle; the second "1" never counts.
    private readonly SpriteFont m_font = Font(Glyph('1', Authored.Picture(30)), Glyph('2', Authored.Picture(30), 0, 10), Glyph('1', Authored.Picture(99)));

    public void Dispose() => m_bench.Dispose();

    private static SpriteFont Font(params SpriteFontCharacter[] glyphs) => new SpriteFont().With(("characters", glyphs.ToList()));

    private static SpriteFontCharacter Glyph(char letter, Sprite? sprite, float left = 0, float right = 0)
        => new SpriteFontCharacter().With(("char", letter), ("sprite", sprite), ("leftShift", left), ("rightShift", right));

    private SpriteTextRenderer Write(string text)
    {
        var renderer = new SceneObject("text").Add<SpriteTextRenderer>();
        renderer.Font = m_font;
        renderer.Text = text;
        return renderer;
    }

    private static Mesh? MeshOf(SpriteTextRenderer text) => text.Get<MeshRenderer>()!.Mesh;

    [Theory]
    [InlineData(SpriteTextAlignment.Left, 0)]
    [InlineData(SpriteTextAlignment.Right, -0.7f)]
    [InlineData(SpriteTextAlignment.Center, -0.3f)] // the last letter ends 0.25 right of its pivot, the first 0.15 left of its own
    public void A_line_begins_where_its_alignment_says(SpriteTextAlignment alignment, float start)
    {
        // The font lacks '?', so it is skipped: two quads, eight vertices. The pictures span 0.3 +
        // 0.3 = 0.6, while the line is 0.7 wide because "2" has a right shift of ten pixels. Right
        // alignment therefore starts at -0.7, and centring puts the two pivots at -0.15 and 0.15.
        var text = Write("1?2");
        text.Alignment = alignment;
        var box = MeshOf(text)!.Bounds;
        // The positions are compared with a tolerance for rounding, the vertex count exactly.
        Assert.Equal((start, start + 0.6f, 8), (box.Min.X, box.Max.X, MeshOf(text)!.VertexCount), (a, b)
            => Math.Abs(a.Item1 - b.Item1) < 1e-5f && Math.Abs(a.Item2 - b.Item2) < 1e-5f && a.Item3 == b.Item3);

        var screen = new MeshBuilder();
        m_font.BuildUIMesh(screen, "12", Colour.White, alignment);
        // Canvas meshes are measured in pixels, 100 to the world unit.
        Assert.Equal(start * 100, screen.Vertices[0].Place.X, 3);
    }

    [Fact]
    public void A_font_is_loaded_while_any_text_shows_it()
    {
        var texts = Enumerable.Range(0, 3).Select(_ => Write("12")).ToList();
        texts[0].SceneObject.Active = texts[1].SceneObject.Active = false;
        // If a hidden text gave the font back twice, it would be unloaded while the third text
        // still shows it.
        texts[0].Font = null; // what is hidden has given it back already
        texts[1].Font = Font();
        Assert.True(m_font.IsValid);
        Assert.NotNull(MeshOf(texts[2]));
        texts[2].SceneObject.Active = false;
        // Hiding the last user unloads the font; showing it again, below, must load it anew.
        Assert.Equal((false, 0, null), (m_font.IsValid, m_font.Height, m_font.Texture));
        texts[2].SceneObject.Active = true;
        Assert.Equal((true, 100), (m_font.IsValid, m_font.Height));

        var mesh = MeshOf(texts[2]);
        texts[2].Set("12", new(1, 0, 0));
        Assert.Same(mesh, MeshOf(texts[2])); // only painted
        // Other letters need other quads, so this time a new mesh is built.
        texts[2].Set("21", Colour.White);
        Assert.NotSame(mesh, MeshOf(texts[2]));
        texts[2].Text = "?";
        Assert.Null(MeshOf(texts[2]));
    }

    [Fact]
    public void A_font_that_lacks_a_picture_shows_nothing()
    {
        // One font has no characters, the other has one without a picture. The second is invalid
        // as a whole, so even "1", which has its picture, is not drawn.
        foreach (var font in new[] { Font(), Font(Glyph('1', Authored.Picture()), Glyph('2', null)) })
        {
            var text = Write("1");
            text.Font = font;
            text.Text = "11";
            Assert.Equal((false, null), (font.IsValid, MeshOf(text)));
        }
    }

    [Fact]
    public void On_screens_they_ask_for_their_room()
    {
        var row = Authored.Below<Row>(Authored.Below<Canvas>(null), 1000, 200);
        var text = Authored.Below<UISpriteTextRenderer>(row);
        (text.Font, text.Text) = (m_font, "12");
        var picture = Authored.Below<UISpriteRenderer>(row);
        picture.Sprite = Authored.Picture(60, 40);
        m_bench.Frames();
        Assert.Equal(new Vector2(60, 40), picture.Rectangle.Rect.Size);
        // The width is 30 + 30 + 10 pixels, the right shift included; the height is that of the
        // pictures.
        Assert.Equal((70, 100), (MathF.Round(text.Rectangle.Rect.Width, 3), text.Rectangle.Rect.Height));
        text.Text = "1";
        m_bench.Frames();
        Assert.Equal(30, text.Rectangle.Rect.Width, 3);
        picture.Sprite = Authored.Picture(50, 20, pivot: 0);
        picture.SetNativeSize();
        // The native size brings the sprite's pivot along, not only its width and height.
        Assert.Equal((new Vector2(50, 20), Vector2.Zero), (picture.Rectangle.SizeDelta, picture.Rectangle.Pivot));
    }
}
