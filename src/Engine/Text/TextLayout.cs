using System.Globalization;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A line: its first character, its height and the height of its upper edge and its baseline.</summary>
public readonly record struct TextLine(int First, float Height, float Top, float Baseline);

/// <summary>A character's upper left corner in its line, and how far it leads on.</summary>
public readonly record struct TextCharacter(Vector2 Place, float Width);

/// <summary>A character's picture: its rectangle, its part of <see cref="GlyphAtlas.Texture"/> from the upper left, and the colour that a tag gave it.</summary>
public readonly record struct TextQuad(Vector2 Min, Vector2 Max, Vector2 UvMin, Vector2 UvMax, Colour32? Colour);

/// <summary>
/// A text laid out in a block: lines, characters and quads. It does again only what a change asks for: another block breaks
/// lines anew, another text is shaped anew. One object serves a text for its whole life and then allocates nothing.
/// </summary>
public sealed class TextLayout
{
    /// <summary>Marks a character without a glyph of its own.</summary>
    private const ushort NO_GLYPH = ushort.MaxValue;
    private const float TAB = 1;

    // Widths are summed up in another order than they were measured.
    private const float TOLERANCE = 1e-3f;

    private static readonly TextLayout s_measuring = new();

    private readonly List<Look> m_looks = [];
    private readonly List<(int At, Shaped Glyph)> m_extras = [];
    private readonly List<TextLine> m_lines = [];
    private Shaped[] m_shapes = [];
    private TextCharacter[] m_characters = [];
    private TextQuad[] m_quads = [];
    private string m_text = "";
    private TextStyle m_style;
    private Rect m_block;
    private bool m_placed;
    private int m_quadCount;
    private float m_quadDensity, m_quadOutline;
    private int m_quadAtlas = -1;

    /// <summary>The font size in use, which best fit may have changed.</summary>
    public float Size { get; private set; }

    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(m_lines);

    /// <summary>One for each character of the text, tags and line feeds included, and one more for the end.</summary>
    public ReadOnlySpan<TextCharacter> Characters => m_characters.AsSpan(0, m_placed ? m_text.Length + 1 : 0);

    /// <summary>
    /// One for each character, if need be an empty one, so that effects can count; then the further glyphs of characters that need several.
    /// </summary>
    public ReadOnlySpan<TextQuad> Quads => m_quads.AsSpan(0, m_quadCount);

    /// <summary>The size that a text takes inside a block; a block without width or height doesn't limit it there.</summary>
    public static Vector2 Measure(string s, TextStyle how, Vector2 block)
    {
        s_measuring.Prepare(s, how);
        return s_measuring.Measure(s_measuring.ChooseSize(block), block.X);
    }

    /// <summary>Lays a text out; false when nothing is different from the last time.</summary>
    public bool Set(string text, in TextStyle style, Rect block)
    {
        bool same = Prepare(text, style);
        if (same && m_placed && block == m_block)
            return false;
        m_block = block;
        m_placed = true;
        m_quadAtlas = -1;
        Place(block);
        return true;
    }

    /// <summary>
    /// Makes the quads for a density in pixels a unit, with an outline of some units round the letters. Nothing happens when they stand already.
    /// </summary>
    public void MakeQuads(float density, float outline)
    {
        if (m_quadAtlas == GlyphAtlas.Generation && m_quadDensity == density && m_quadOutline == outline)
            return;
        // A full atlas begins anew in the middle of a text; then its first glyphs need another place.
        int tries = 6;
        do
            m_quadAtlas = GlyphAtlas.Generation;
        while (!TryMakeQuads(density, outline) && --tries > 0);
        if (tries == 0)
            (m_quadCount, m_quadAtlas) = (0, GlyphAtlas.Generation); // it never fits as a whole, and isn't shown
        m_quadDensity = density;
        m_quadOutline = outline;
    }

    /// <summary>The size without a limit to the width, and in a block of some width.</summary>
    internal Vector2 Preferred(string text, in TextStyle style, float width)
    {
        Prepare(text, style);
        return Measure(style.FontSize, width);
    }

    private bool Prepare(string text, in TextStyle style)
    {
        bool sameShapes = m_looks.Count > 0 && text == m_text && style.Font == m_style.Font && style.Rich == m_style.Rich
            && (!style.Rich || style.FontSize == m_style.FontSize);
        if (sameShapes && style == m_style)
            return true;
        m_text = text;
        m_style = style;
        m_placed = false;
        if (!sameShapes)
            Shape();
        return false;
    }

    private void Shape()
    {
        var text = m_text.AsSpan();
        if (m_shapes.Length < text.Length)
            m_shapes = new Shaped[Math.Max(16, (int)BitOperations.RoundUpToPowerOf2((uint)text.Length))];
        m_looks.Clear();
        m_extras.Clear();
        var tags = new RichText(text, m_style.Font, m_style.FontSize);
        var look = tags.Look;
        ushort lookIndex = IndexOf(look);
        int run = 0; // where the stretch began that is still to be shaped
        for (int i = 0; i < text.Length;)
        {
            char c = text[i];
            int length = m_style.Rich && c == '<' ? tags.Read(i) : 0;
            if (length > 0)
            {
                ShapeRun(run, i);
                m_shapes.AsSpan(i, length).Fill(new() { Glyph = NO_GLYPH, Look = lookIndex });
                run = i += length;
                look = tags.Look;
                lookIndex = IndexOf(look);
                continue;
            }
            if (c < ' ')
            {
                ShapeRun(run, i);
                m_shapes[i] = new()
                {
                    Glyph = NO_GLYPH,
                    Look = lookIndex,
                    Kind = c switch { '\n' => CharacterKind.LineEnd, '\t' => CharacterKind.Space, _ => CharacterKind.Nothing },
                    Advance = c == '\t' ? TAB : 0,
                };
                run = ++i;
                continue;
            }
            length = i + 1 < text.Length && char.IsSurrogatePair(c, text[i + 1]) ? 2 : 1;
            int character = length == 2 ? char.ConvertToUtf32(c, text[i + 1]) : c;
            // Marks stay with their letter, spaces with their neighbours; but a pictogram's is as wide as that.
            bool follows = i > run && ((c == ' ' && !IsPictogram(text[i - 1])) || char.GetUnicodeCategory(c) is UnicodeCategory.NonSpacingMark or UnicodeCategory.Format);
            var font = follows ? m_looks[lookIndex].Font : look.Font.For(character);
            if (!ReferenceEquals(font, m_looks[lookIndex].Font))
            {
                ShapeRun(run, i);
                run = i;
                lookIndex = IndexOf(look with { Font = font });
            }
            m_shapes[i] = new() { Glyph = NO_GLYPH, Look = lookIndex, Kind = LineBreaks.KindOf(text, i) };
            if (length == 2)
                m_shapes[i + 1] = new() { Glyph = NO_GLYPH, Look = lookIndex };
            i += length;
        }
        ShapeRun(run, text.Length);

        static bool IsPictogram(char end)
            => end == '\uFE0F' || char.GetUnicodeCategory(end) is UnicodeCategory.Surrogate or UnicodeCategory.OtherSymbol or UnicodeCategory.EnclosingMark;

        void ShapeRun(int from, int to)
        {
            if (from < to)
                Shaper.Shape(m_looks[m_shapes[from].Look].Font, m_text, from, to, m_shapes, m_extras);
        }
    }

    private ushort IndexOf(Look look)
    {
        int at = m_looks.IndexOf(look);
        if (at < 0)
        {
            at = m_looks.Count;
            m_looks.Add(look);
        }
        return (ushort)at;
    }

    private float ChooseSize(Vector2 block)
    {
        if (!m_style.BestFit)
            return m_style.FontSize;
        int low = Math.Max(1, m_style.MinSize), high = Math.Max(low, m_style.MaxSize);
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (Fits(middle, block))
                low = middle;
            else
                high = middle - 1;
        }
        return low;
    }

    private bool Fits(float size, Vector2 block)
    {
        float height = 0;
        float limit = WidthLimit(size, block.X);
        for (int at = 0; at <= m_text.Length;)
        {
            var line = NextLine(ref at, limit);
            height += LineHeight(line.Size * size);
            if (line.Torn || block.X > 0 && line.Width * size > block.X + TOLERANCE || block.Y > 0 && height > block.Y + TOLERANCE)
                return false;
        }
        return true;
    }

    private Vector2 Measure(float size, float width)
    {
        var all = Vector2.Zero;
        float limit = WidthLimit(size, width);
        for (int at = 0; at <= m_text.Length;)
        {
            var line = NextLine(ref at, limit);
            all = new(Math.Max(all.X, line.Width * size), all.Y + LineHeight(line.Size * size));
        }
        return all;
    }

    private float WidthLimit(float size, float width) => m_style.Wrap && width > 0 ? (width + TOLERANCE) / size : float.PositiveInfinity;

    private float AdvanceOf(in Shaped shaped) => shaped.Advance + (shaped.Advance > 0 ? m_style.LetterSpacing : 0);

    private float LineHeight(float size) => (m_style.Font.Ascent + m_style.Font.Descent) * size * m_style.LineSpacing;

    /// <summary>Measures the line that starts at a character and leads on to the next, past the text's length after the last.</summary>
    private LineSpan NextLine(ref int at, float limit)
    {
        int first = at;
        float width = 0, shown = 0; // with and without the spaces at the end
        float size = 0;
        int breakAt = -1;
        float breakWidth = 0, breakSize = 0;
        for (int i = first; i < m_text.Length; i++)
        {
            ref readonly var shaped = ref m_shapes[i];
            if (shaped.Kind == CharacterKind.Nothing)
                continue;
            float scale = m_looks[shaped.Look].Size;
            if (shaped.Kind == CharacterKind.LineEnd)
            {
                at = i + 1;
                return new(first, i + 1, shown, size > 0 ? size : scale, false);
            }
            float advance = AdvanceOf(shaped) * scale;
            if (shaped.Kind != CharacterKind.Space && width + advance > limit && shown > 0)
            {
                bool torn = breakAt < 0;
                at = torn ? i : breakAt;
                return torn ? new(first, i, shown, size, true) : new(first, breakAt, breakWidth, breakSize, false);
            }
            width += advance;
            size = Math.Max(size, scale);
            if (shaped.Kind != CharacterKind.Space)
                shown = width;
            if (shaped.Kind is CharacterKind.Space or CharacterKind.Joint)
                (breakAt, breakWidth, breakSize) = (i + 1, shown, size);
        }
        at = m_text.Length + 1;
        return new(first, m_text.Length, shown, size > 0 ? size : 1, false);
    }

    private void Place(Rect block)
    {
        if (m_characters.Length < m_text.Length + 1)
            m_characters = new TextCharacter[m_shapes.Length + 1];
        Size = ChooseSize(block.Size);
        float height = Measure(Size, block.Width).Y;
        float top = block.Y + block.Height - (block.Height - height) * ((int)m_style.Align / 3 * 0.5f);
        float side = (int)m_style.Align % 3 * 0.5f;
        float limit = WidthLimit(Size, block.Width);
        m_lines.Clear();
        for (int at = 0; at <= m_text.Length;)
        {
            var line = NextLine(ref at, limit);
            float lineHeight = LineHeight(line.Size * Size);
            float letters = (m_style.Font.Ascent + m_style.Font.Descent) * line.Size * Size;
            float baseline = top - (lineHeight - letters) / 2 - m_style.Font.Ascent * line.Size * Size;
            m_lines.Add(new(line.First, lineHeight, top, baseline));
            float x = block.X + (block.Width - line.Width * Size) * side;
            for (int i = line.First; i < line.End; i++)
            {
                ref readonly var shaped = ref m_shapes[i];
                float width = AdvanceOf(shaped) * m_looks[shaped.Look].Size * Size;
                m_characters[i] = new(new(x, top), width);
                x += width;
            }
            if (at > m_text.Length)
                m_characters[m_text.Length] = new(new(x, top), 0);
            top -= lineHeight;
        }
    }

    /// <summary>False when the atlas began anew meanwhile.</summary>
    private bool TryMakeQuads(float density, float outline)
    {
        m_quadCount = m_text.Length + m_extras.Count;
        if (m_quads.Length < m_quadCount)
            m_quads = new TextQuad[Math.Max(m_shapes.Length, m_quadCount)];
        Strike? strike = null;
        int strikeLook = -1, line = 0;
        for (int i = 0; i < m_quadCount; i++)
        {
            bool extra = i >= m_text.Length;
            int at = extra ? m_extras[i - m_text.Length].At : i;
            var shaped = extra ? m_extras[i - m_text.Length].Glyph : m_shapes[i];
            if (extra)
                line = 0;
            while (line + 1 < m_lines.Count && m_lines[line + 1].First <= at)
                line++;
            var look = m_looks[shaped.Look];
            float size = look.Size * Size;
            var pen = new Vector2(m_characters[at].Place.X + shaped.X * size, m_lines[line].Baseline + shaped.Y * size);
            if (shaped.Glyph == NO_GLYPH)
            {
                m_quads[i] = new(pen, pen, default, default, null);
                continue;
            }
            if (strike == null || strikeLook != shaped.Look)
            {
                strike = GlyphAtlas.StrikeOf(look, size * density, outline * density);
                strikeLook = shaped.Look;
            }
            // Letters stand on whole pixels, but for steps that are drawn for it; very large ones are drawn smaller.
            float grid = size * density > strike.Size + 1 ? strike.Size / size : density;
            int steps = (int)MathF.Floor(pen.X * grid * strike.Steps + 0.5f);
            int x = (int)MathF.Floor(steps / (float)strike.Steps);
            var glyph = strike.Find(shaped.Glyph, steps - x * strike.Steps);
            if (GlyphAtlas.Generation != m_quadAtlas)
                return false;
            var min = new Vector2(x + glyph.Left, MathF.Round(pen.Y * grid) + glyph.Bottom) / grid;
            m_quads[i] = new(min, min + new Vector2(glyph.Width, glyph.Height) / grid, glyph.UvMin, glyph.UvMax, look.Colour);
        }
        return true;
    }

    /// <summary>A line in parts of the font size; torn when it ends inside a word.</summary>
    private readonly record struct LineSpan(int First, int End, float Width, float Size, bool Torn);
}
