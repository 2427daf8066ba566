using System.Globalization;

namespace Engine;

/// <summary>How a stretch of a text looks: the text's style with what tags and missing characters changed.</summary>
internal readonly record struct Look(Font Font, float Size, Colour32? Colour, bool Thickened, bool Slanted);

/// <summary>Reads the tags of a text. What is no complete, known tag is shown as it stands.</summary>
internal ref struct RichText(ReadOnlySpan<char> text, Font font, float fontSize)
{
    private const int DEEPEST = 16;

    private readonly ReadOnlySpan<char> m_text = text;
    private readonly Font m_font = font;
    private readonly float m_fontSize = fontSize;
    private Tags m_open;
    private int m_depth;

    /// <summary>The look from here on.</summary>
    public Look Look { get; private set; } = new(font, 1, null, false, false);

    /// <summary>The length of the tag that starts at a place, 0 for none; its effect is then in <see cref="Look"/>.</summary>
    public int Read(int at)
    {
        var rest = m_text[at..];
        int end = rest.IndexOf('>');
        if (end < 2)
            return 0;
        var inner = rest[1..end];
        bool known = inner[0] == '/' ? Close(inner[1..]) : Open(inner);
        return known ? end + 1 : 0;
    }

    private bool Open(ReadOnlySpan<char> tag)
    {
        int equals = tag.IndexOf('=');
        var name = equals < 0 ? tag : tag[..equals];
        var value = equals < 0 ? default : tag[(equals + 1)..].Trim('"');
        var next = Look;
        char kind;
        if (name is "b" && equals < 0)
        {
            kind = 'b';
            next = m_font.Bold.Is(out Font? bold) ? next with { Font = bold } : next with { Thickened = true };
        }
        else if (name is "i" && equals < 0)
        {
            kind = 'i';
            next = next with { Slanted = true };
        }
        else if (name is "size" && float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out float size)
            && size is > 0 and < 10000)
        {
            kind = 's';
            next = next with { Size = size / m_fontSize };
        }
        else if (name is "color" && Colour.TryParse(value, out var colour))
        {
            kind = 'c';
            next = next with { Colour = colour };
        }
        else
        {
            return false;
        }
        if (m_depth == DEEPEST)
            return false;
        m_open[m_depth++] = new(kind, Look);
        Look = next;
        return true;
    }

    // Only what was opened last can be closed, so a stray end tag shows itself.
    private bool Close(ReadOnlySpan<char> name)
    {
        if (m_depth == 0 || name is not ("b" or "i" or "size" or "color") || m_open[m_depth - 1].Kind != name[0])
            return false;
        Look = m_open[--m_depth].Before;
        return true;
    }

    private readonly record struct Opened(char Kind, Look Before);

    [System.Runtime.CompilerServices.InlineArray(DEEPEST)]
    private struct Tags
    {
        private Opened m_first;
    }
}
