namespace Corvane.ZEP.Screens.Drawing;

/// <summary>On which side of its object a text lies.</summary>
public enum SpriteTextAlignment
{
    Left = 0,
    Center = 1,
    Right = 2,
}

/// <summary>A glyph of a sprite font.</summary>
public sealed partial class SpriteFontCharacter
{
    [Authored] private char m_char;
    [Authored] private Sprite? m_sprite;

    /// <summary>Room beside the picture, in its pixels.</summary>
    [Authored] private float m_leftShift, m_rightShift;

    public char Character => m_char;

    /// <summary>Where it begins and ends, in units from the sprite's pivot, which it always includes.</summary>
    public float Left { get; private set; }
    public float Right { get; private set; }
    public float Width => Right - Left;

    /// <summary>In pixels.</summary>
    public float Height => m_sprite == null ? 0 : m_sprite.Rect.Height;

    public float PixelsPerUnit => m_sprite == null ? 100 : m_sprite.PixelsPerUnit;

    public Texture? Texture => m_sprite == null ? null : m_sprite.Texture;

    public Texture? AssociatedAlphaSplitTexture => m_sprite == null ? null : m_sprite.AlphaTexture;

    /// <summary>Measures the glyph; false without a picture.</summary>
    public bool Load()
    {
        if (m_sprite == null)
            return false;
        float min = 0, max = 0;
        foreach (var vertex in m_sprite.Vertices)
            (min, max) = (Math.Min(min, vertex.X), Math.Max(max, vertex.X));
        Left = min + m_leftShift / PixelsPerUnit;
        Right = max + m_rightShift / PixelsPerUnit;
        return true;
    }

    /// <summary>Appends the glyph with its left edge at a place, and answers where the next begins; the scale is that of a unit.</summary>
    internal float Fill(MeshBuilder into, float advance, float scale, Colour32 colour)
    {
        int first = into.VertexCount;
        for (int i = 0; i < m_sprite!.Vertices.Count; i++)
        {
            var at = m_sprite.Vertices[i] * scale;
            into.Add(new(advance - Left * scale + at.X, at.Y, 0), m_sprite.Uvs[i], colour);
        }
        for (int i = 0; i < m_sprite.Triangles.Count; i += 3)
            into.AddTriangle(first + m_sprite.Triangles[i], first + m_sprite.Triangles[i + 1], first + m_sprite.Triangles[i + 2]);
        return advance + Width * scale;
    }
}

/// <summary>Letters that are pictures, all cut from one texture. Who shows it loads it, and unloads it when done.</summary>
public sealed partial class SpriteFont : DataAsset
{
    private const float USUAL_PIXELS = 100;

    private static readonly MeshBuilder s_shape = new();

    private readonly List<SpriteFontCharacter> m_text = [];

    [Authored] private List<SpriteFontCharacter> m_characters = [];

    private int m_referenceCount;

    /// <summary>Loaded, and every glyph has its picture.</summary>
    public bool IsValid => m_referenceCount > 0;

    public Texture? Texture { get; private set; }

    public Texture? AssociatedAlphaSplitTexture { get; private set; }

    /// <summary>The first glyph's, in pixels.</summary>
    public float Height { get; private set; }

    public float PixelsPerUnit { get; private set; } = USUAL_PIXELS;

    /// <summary>Counts a user; false, and not counted, when a glyph lacks its picture or there is none.</summary>
    public bool Load()
    {
        if (m_referenceCount == 0)
        {
            if (m_characters.Count == 0 || !m_characters.TrueForAll(static c => c.Load()))
                return false;
            var first = m_characters[0];
            (Texture, AssociatedAlphaSplitTexture, Height, PixelsPerUnit) = (first.Texture, first.AssociatedAlphaSplitTexture, first.Height, first.PixelsPerUnit);
        }
        m_referenceCount++;
        return true;
    }

    public void Unload()
    {
        if (m_referenceCount == 0 || --m_referenceCount > 0)
            return;
        (Texture, AssociatedAlphaSplitTexture, Height, PixelsPerUnit) = (null, null, 0, USUAL_PIXELS);
    }

    /// <summary>How much room a line takes, in units of the world.</summary>
    public float WidthOf(string text)
    {
        Select(text);
        float width = 0;
        foreach (var glyph in m_text)
            width += glyph.Width;
        return width;
    }

    /// <summary>A line for the world; none when the font has no letter of it.</summary>
    public Mesh? BuildMesh(string text, Colour32 color, Colour32 tint, SpriteTextAlignment alignment)
    {
        s_shape.Clear();
        Build(s_shape, text, color, alignment, isUI: false);
        if (s_shape.VertexCount == 0)
            return null;
        var mesh = new Mesh { Name = text };
        mesh.Set(s_shape);
        mesh.Paint(color, tint);
        return mesh;
    }

    /// <summary>A line for interfaces, in pixels of the pictures.</summary>
    public void BuildUIMesh(MeshBuilder into, string text, Colour32 color, SpriteTextAlignment alignment)
        => Build(into, text, color, alignment, isUI: true);

    private void Build(MeshBuilder into, string text, Colour32 color, SpriteTextAlignment alignment, bool isUI)
    {
        float width = WidthOf(text);
        if (m_text.Count == 0)
            return;
        float start = alignment switch
        {
            SpriteTextAlignment.Left => 0,
            SpriteTextAlignment.Right => -width,
            _ => -(width - m_text[0].Left - m_text[^1].Right) / 2,
        };
        float pen = start * (isUI ? PixelsPerUnit : 1);
        foreach (var glyph in m_text)
            pen = glyph.Fill(into, pen, isUI ? glyph.PixelsPerUnit : 1, color);
    }

    /// <summary>Finds the glyphs of a text; letters that the font lacks take no room.</summary>
    private void Select(string text)
    {
        m_text.Clear();
        foreach (char letter in text)
        {
            if (m_characters.Find(c => c.Character == letter) is { } glyph)
                m_text.Add(glyph);
        }
    }
}
