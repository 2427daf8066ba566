using HarfBuzzSharp;
using HbBuffer = HarfBuzzSharp.Buffer;

namespace Engine;

/// <summary>A character's glyph: how wide it is and where it hangs, in parts of the font size.</summary>
internal struct Shaped
{
    public ushort Glyph;

    /// <summary>Place in the text's list of looks.</summary>
    public ushort Look;

    public CharacterKind Kind;
    public float Advance, X, Y;
}

internal enum CharacterKind : byte
{
    /// <summary>Part of a tag, of a pair or of another character's glyph: shows nothing and takes no room.</summary>
    Nothing,
    Letter,
    Space,
    LineEnd,

    /// <summary>A letter after which a line may end, as after a hyphen or between ideographs.</summary>
    Joint,
}

/// <summary>Turns characters into glyphs with HarfBuzz, without ligatures: each character keeps a glyph of its own.</summary>
internal static class Shaper
{
    private static readonly HbBuffer s_buffer = new() { ClusterLevel = ClusterLevel.MonotoneCharacters };
    private static readonly Language s_language = new("en");

    private static readonly Feature[] s_features =
    [
        new(Tag.Parse("liga"), 0),
        new(Tag.Parse("clig"), 0),
        new(Tag.Parse("dlig"), 0),
        new(Tag.Parse("calt"), 0), // in many fonts it joins "->" to an arrow
    ];

    /// <summary>Shapes a stretch of one font. A character that needs several glyphs puts the further ones into the extras.</summary>
    public static void Shape(Font font, ReadOnlySpan<char> text, int from, int to, Span<Shaped> into, List<(int At, Shaped Glyph)> extras)
    {
        const float part = 1f / Font.EM;
        s_buffer.ClearContents();
        s_buffer.AddUtf16(text, from, to - from);
        s_buffer.Direction = Direction.LeftToRight;
        s_buffer.Language = s_language;
        s_buffer.GuessSegmentProperties();
        font.Shaping.Shape(s_buffer, s_features);
        var glyphs = s_buffer.GetGlyphInfoSpan();
        var places = s_buffer.GetGlyphPositionSpan();
        int last = -1;
        for (int i = 0; i < glyphs.Length; i++)
        {
            int at = (int)glyphs[i].Cluster;
            ref var shaped = ref into[at];
            var (x, y, advance) = (places[i].XOffset * part, places[i].YOffset * part, places[i].XAdvance * part);
            if (at == last)
            {
                var extra = shaped;
                extra.Glyph = (ushort)glyphs[i].Codepoint;
                extra.X = shaped.Advance + x;
                extra.Y = y;
                extras.Add((at, extra));
                shaped.Advance += advance;
                continue;
            }
            shaped.Glyph = (ushort)glyphs[i].Codepoint;
            shaped.X = x;
            shaped.Y = y;
            shaped.Advance = advance;
            last = at;
        }
    }
}
