/*
 * Checks the text layout without a scene: where lines break, how large a text is, which quads its
 * characters get, and how glyphs share one atlas texture. Set lays a text out in a block and gives
 * lines, characters and the size chosen; MakeQuads must follow before Quads can be read. Measure
 * is static and needs neither. The atlas is shared by all layouts, so filling it by one makes the
 * quads of another out of date.
 */
namespace Engine.Tests;

public sealed class TextLayoutTests
{
    private static readonly Font s_font = TestFonts.Make();
    private static readonly TextStyle s_style = new(s_font, 20);

    private readonly TextLayout m_layout = new();

    /// <summary>
    /// Cuts the source text at the index where each next line begins, so blanks, line breaks and
    /// tags show up in the line to which they belong.
    /// </summary>
    private string[] Lines(string text, TextStyle style, float width)
    {
        m_layout.Set(text, style, new Rect(0, 0, width, 100));
        var lines = new List<string>();
        for (int i = 0; i < m_layout.Lines.Length; i++)
        {
            int end = i + 1 < m_layout.Lines.Length ? m_layout.Lines[i + 1].First : text.Length;
            lines.Add(text[m_layout.Lines[i].First..end]);
        }
        return [.. lines];
    }

    /// <summary>
    /// A hyphen allows a break between letters but not within "5-5" or before the 5 of "-5", and a
    /// no-break space allows none. A final line break opens an empty line.
    /// </summary>
    [Theory]
    [InlineData("", 100, new[] { "" })]
    [InlineData("one two three", 1000, new[] { "one two three" })]
    [InlineData("one two three", 80, new[] { "one two ", "three" })]
    [InlineData("one\ntwo\n", 1000, new[] { "one\n", "two\n", "" })]
    [InlineData("one two   three", 80, new[] { "one two   ", "three" })] // spaces hang over the edge
    [InlineData("WWWWWW", 62, new[] { "WWW", "WWW" })] // a word that is too long is torn
    [InlineData("mm-mm 5-5 -5", 45, new[] { "mm-", "mm ", "5-5 ", "-5" })]
    [InlineData("a\u00A0b c\u00A0d", 30, new[] { "a\u00A0b ", "c\u00A0d" })]
    [InlineData("<b>bold</b> tags", 1000, new[] { "<b>bold</b> tags" })]
    public void Lines_end_where_they_may(string text, float width, string[] expected)
        => Assert.Equal(expected, Lines(text, s_style with { Wrap = true, Rich = true }, width));

    [Fact]
    public void Each_character_has_a_quad_of_its_own()
    {
        const string text = "fi -> <color=#FF000080>é</color>e\u0301\n\ud83d\ude00x</b>";
        m_layout.Set(text, s_style with { Rich = true }, new Rect(0, 0, 400, 100));
        m_layout.MakeQuads(1, 0);
        var quads = m_layout.Quads;
        Assert.Equal(text.Length, quads.Length);
        Assert.Equal(text.Length + 1, m_layout.Characters.Length);
        string shown = "";
        // Writes a dot for a quad without width: blanks, tags, the line break, the accent drawn
        // with its "e" and the second half of the face. The "</b>" closes nothing and is shown as
        // it is.
        for (int i = 0; i < quads.Length; i++)
            shown += quads[i].Max.X > quads[i].Min.X ? text[i] : '.';
        Assert.Equal("fi.->." + new string('.', 17) + "é........e..\ud83d.x</b>", shown);
        Assert.Equal(new Colour32(255, 0, 0, 128), quads[text.IndexOf('é')].Colour);
        // The "x", fifth from the end, lies outside the tag. Null means that no tag gives it a
        // colour.
        Assert.Null(quads[^5].Colour);
        Assert.True(quads[1].Min.X > quads[0].Min.X);
    }

    [Theory]
    [InlineData(Align.UpperLeft, 10, 220)]
    [InlineData(Align.Middle, 60, 170)]
    [InlineData(Align.LowerRight, 110, 120)]
    public void Text_stands_in_its_block(Align align, float centre, float top)
    {
        var size = TextLayout.Measure("Aha", s_style, default);
        // The block is 100 wider and 100 higher than the text, and its top lies at 220. Thus the
        // middle moves the text by 50 each way, and the lower right by 100.
        m_layout.Set("Aha", s_style with { Align = align }, new Rect(10, 120 - size.Y, 100 + size.X, 100 + size.Y));
        var first = m_layout.Characters[0].Place;
        Assert.Equal(centre, first.X, 0.01f);
        Assert.Equal(top, first.Y, 0.01f);
        var end = m_layout.Characters[3].Place;
        Assert.Equal(first.X + size.X, end.X, 0.01f);
    }

    [Fact]
    public void Measures_in_a_block()
    {
        const string text = "one two three";
        var style = s_style with { Wrap = true, LineSpacing = 1.5f };
        // The default size sets no bounds, so the text stays on one line even though the style
        // wraps.
        var free = TextLayout.Measure(text, style, default);
        var narrow = TextLayout.Measure(text, style, new(80, 0));
        Assert.Equal(free.Y * 2, narrow.Y, 0.01f);
        Assert.Equal((s_font.Ascent + s_font.Descent) * 20 * 1.5f, free.Y, 0.01f);
        Assert.InRange(narrow.X, 60, 80);
        Assert.Equal(free * 2, TextLayout.Measure(text, style with { FontSize = 40 }, default));
        Assert.Equal(free * 2, TextLayout.Measure($"<size=40>{text}</size>", style with { Rich = true }, default));
        // A block as wide as the text holds it.
        Assert.Equal(free, TextLayout.Measure(text, style, free));
    }

    [Theory]
    [InlineData("short", 400, 100, 60)] // as large as allowed
    [InlineData("a few words that share the block", 200, 80, 25)]
    [InlineData("Unbreakable", 100, 400, 16)] // sooner smaller than torn
    [InlineData("far too long for any size that is allowed", 30, 10, 12)]
    public void Best_fit_takes_the_largest_size_that_fits(string text, float width, float height, int expected)
    {
        var style = s_style with { BestFit = true, MinSize = 12, MaxSize = 60, Wrap = true };
        m_layout.Set(text, style, new Rect(0, 0, width, height));
        Assert.Equal(expected, m_layout.Size);
        // At either limit a size doesn't tell that the next would fail: 60 may be too small for
        // the block and 12 too large.
        if (expected is > 12 and < 60)
        {
            var larger = TextLayout.Measure(text, s_style with { FontSize = expected + 1, Wrap = true }, new(width, 0));
            // The next size must be too high when wrapped or too wide when not. The second is
            // needed for a single long word, which wrapping would tear and so keep within the
            // width.
            Assert.True(larger.Y > height || TextLayout.Measure(text, s_style with { FontSize = expected + 1 }, default).X > width);
        }
    }

    [Fact]
    public void Fallbacks_draw_what_a_font_lacks()
    {
        var empty = TestFonts.Empty();
        Assert.False(empty.Has('a'));
        empty.Fallbacks = [TestFonts.Make("Bold")];
        Assert.Equal(TextLayout.Measure("Ещё a", new(TestFonts.Make("Bold"), 20), default).X, TextLayout.Measure("Ещё a", new(empty, 20), default).X);
    }

    /// <summary>Players may write so in the chat.</summary>
    [Fact]
    public void A_text_that_never_fits_into_the_texture_is_not_shown()
    {
        // 446 different characters, which at size 256 don't fit into the atlas together. The text
        // gets no quads at all, and the next one must still be drawn.
        string letters = string.Concat(Enumerable.Range('!', 350).Concat(Enumerable.Range('Ѐ', 96)).Select(static c => (char)c));
        m_layout.Set(letters, s_style with { FontSize = 256 }, new Rect(0, 0, 1000, 100));
        m_layout.MakeQuads(1, 0);
        Assert.Equal(0, m_layout.Quads.Length);
        m_layout.Set("moth", s_style, new Rect(0, 0, 1000, 100));
        m_layout.MakeQuads(1, 0);
        Assert.Equal(4, m_layout.Quads.Length);
    }

    [Fact]
    public void A_full_texture_begins_anew_and_tells_it()
    {
        // Starts with an empty atlas, so that what other tests have put there doesn't decide when
        // it is full.
        GlyphAtlas.Reset();
        int rebuilt = 0;
        void Count() => rebuilt++;
        Font.Rebuilt += Count;
        var letters = string.Concat(Enumerable.Range('A', 26).Select(c => (char)c));
        var block = new Rect(0, 0, 1000, 100);
        m_layout.Set(letters, s_style, block);
        m_layout.MakeQuads(1, 0);
        // A copy, as the quads are made anew further down and compared with these.
        var before = m_layout.Quads.ToArray();
        var other = new TextLayout();
        // Each size needs 26 new glyphs, so the texture fills up until it begins anew. The bound
        // of 250 ends the loop if that doesn't happen.
        for (int size = 100; rebuilt == 0 && size < 250; size += 2)
        {
            other.Set(letters, s_style with { FontSize = size }, block);
            other.MakeQuads(1, 0);
        }
        // The event is static and would otherwise go on calling Count after this test.
        Font.Rebuilt -= Count;
        Assert.Equal(1, rebuilt);
        // The old quads point to places in the texture that now hold something else. Made again,
        // they stand where they did but have new texture coordinates.
        m_layout.MakeQuads(1, 0);
        Assert.Equal(before.Select(q => q.Min), m_layout.Quads.ToArray().Select(q => q.Min));
        Assert.NotEqual(before.Select(q => q.UvMin), m_layout.Quads.ToArray().Select(q => q.UvMin));
        Assert.All(other.Quads.ToArray(), q => Assert.True(q.UvMax.X > q.UvMin.X));
    }

    [Fact]
    public void A_steady_text_allocates_nothing()
    {
        string[] texts = ["Deal 3 damage to a summon.", "Deal 12 damage to all of them."];
        var style = s_style with { Wrap = true, Rich = true };
        Assert.Equal(0, Garbage.Of(() =>
        {
            for (int i = 0; i < 10; i++)
            {
                // Text and width change in every round, so the layout can't get by with keeping
                // its last result.
                m_layout.Set(texts[i % 2], style, new Rect(0, 0, 100 + i % 2, 100));
                m_layout.MakeQuads(1, 0);
            }
        }));
    }
}
