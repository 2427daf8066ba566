namespace Engine;

/// <summary>Words on a canvas.</summary>
public partial class Text : Graphic, ILayoutSized
{
    private readonly TextLayout m_layout = new();
    private string m_value = "";
    private Font? m_font;
    private int m_fontSize = 36, m_minSize = 10, m_maxSize = 40;
    private bool m_bestFit, m_wrap = true, m_rich = true, m_pixelPerfect;
    private Align m_align;
    private float m_lineSpacing = 1, m_measuredWidth = float.NaN, m_density = 1;

    [Authored]
    public string Value
    {
        get => m_value;
        set => Set(ref m_value, value ?? "");
    }

    [Authored]
    public Font? Font
    {
        get => m_font;
        set => Set(ref m_font, value);
    }

    [Authored]
    public int FontSize
    {
        get => m_fontSize;
        set => Set(ref m_fontSize, Math.Max(1, value));
    }

    /// <summary>The smallest and largest size that best fit may take.</summary>
    [Authored]
    public int MinSize
    {
        get => m_minSize;
        set => Set(ref m_minSize, value);
    }

    [Authored]
    public int MaxSize
    {
        get => m_maxSize;
        set => Set(ref m_maxSize, value);
    }

    /// <summary>Takes the largest size with which the text fits its rectangle.</summary>
    [Authored]
    public bool BestFit
    {
        get => m_bestFit;
        set => Set(ref m_bestFit, value);
    }

    [Authored]
    public bool Wrap
    {
        get => m_wrap;
        set => Set(ref m_wrap, value);
    }

    /// <summary>Obeys tags; off for what other players wrote.</summary>
    [Authored]
    public bool Rich
    {
        get => m_rich;
        set => Set(ref m_rich, value);
    }

    /// <summary>Stands on whole pixels of the screen also while it moves; any text does when it rests.</summary>
    [Authored]
    public bool PixelPerfect
    {
        get => m_pixelPerfect;
        set => Set(ref m_pixelPerfect, value);
    }

    [Authored]
    public Align Align
    {
        get => m_align;
        set => Set(ref m_align, value);
    }

    /// <summary>A factor of the font's own line height.</summary>
    [Authored]
    public float LineSpacing
    {
        get => m_lineSpacing;
        set => Set(ref m_lineSpacing, value);
    }

    public float PreferredWidth => m_font == null ? 0 : m_layout.Preferred(m_value, Style, 0).X;

    /// <summary>The height that the text takes in the rectangle's width.</summary>
    public float PreferredHeight => m_font == null ? 0 : m_layout.Preferred(m_value, Style, Rectangle.Rect.Width).Y;

    /// <summary>Lines and characters as they are now, in the rectangle's space; quads as they were last drawn.</summary>
    public TextLayout Layout
    {
        get
        {
            if (m_font != null)
                m_layout.Set(m_value, Style, Rectangle.Rect);
            return m_layout;
        }
    }

    /// <summary>How it is laid out; there must be a font.</summary>
    public TextStyle Style => new(m_font!, m_fontSize)
    {
        BestFit = m_bestFit,
        MinSize = m_minSize,
        MaxSize = m_maxSize,
        Wrap = m_wrap,
        Rich = m_rich,
        Align = m_align,
        LineSpacing = m_lineSpacing,
        LetterSpacing = Spacing,
    };

    /// <summary>Room after each character, as a share of its size.</summary>
    protected virtual float Spacing => 0;

    int ILayoutSized.LayoutPriority => 0;

    protected internal override Texture DrawnTexture => GlyphAtlas.Texture;

    protected internal override Material UsualMaterial => Material.Letters;

    public LayoutSizes Sizes(int axis)
    {
        if (axis == 0)
            return new(0, PreferredWidth, Fills: true);
        m_measuredWidth = Rectangle.Rect.Width;
        return new(0, PreferredHeight, Fills: true);
    }

    protected override void Build(MeshBuilder into)
    {
        if (m_font == null)
            return;
        var layout = Layout;
        layout.MakeQuads(m_density, Get<Outline>() is { Working: true } outline ? outline.Distance : 0);
        Colour32 colour = Colour;
        foreach (ref readonly var quad in layout.Quads)
        {
            // A tag's colour stands instead of the text's, but fades with it.
            Colour32 own = quad.Colour is { } tag ? ((Colour)tag).WithAlpha(tag.A / 255f * Colour.A) : colour;
            AddQuad(into, quad, own);
        }
    }

    /// <summary>
    /// Letters are drawn for the size that they have on the screen. Halves and doubles are enough: a moving or breathing text then
    /// keeps its letters.
    /// </summary>
    internal override void SeeFrom(Canvas canvas, float density)
    {
        const float larger = 1.15f; // so much stretching isn't seen
        float zoom = Height(Rectangle) / Height(canvas.Transform);
        if (zoom > 0 && float.IsFinite(zoom))
            density *= MathF.Pow(2, MathF.Ceiling(MathF.Log2(zoom / larger)));
        if (density != m_density)
        {
            m_density = density;
            Dirty(Dirt.Vertices);
        }
        bool always = m_pixelPerfect || canvas.PixelPerfect;
        Nudge = always ? canvas.ToWholePixel(Rectangle.Position) : default;
        Settling = !always;

        static float Height(Transform t) => t.VectorToWorld(Vector3.UnitY).Length();
    }

    internal override void Settle(Canvas canvas)
    {
        Settling = false;
        Nudge = canvas.ToWholePixel(Rectangle.Position);
    }

    protected internal override void WhenResized()
    {
        // Another width than the layout reckoned with may need another height.
        if (m_wrap && Rectangle.Rect.Width != m_measuredWidth)
            Engine.Layout.Mark(this);
    }

    /// <summary>Top left, top right, bottom right, bottom left: effects tell a letter's top and bottom by it.</summary>
    private static void AddQuad(MeshBuilder into, in TextQuad quad, Colour32 colour)
    {
        int first = into.Add(new(quad.Min.X, quad.Max.Y, 0), quad.UvMin, colour);
        into.Add(new(quad.Max, 0), new(quad.UvMax.X, quad.UvMin.Y), colour);
        into.Add(new(quad.Max.X, quad.Min.Y, 0), quad.UvMax, colour);
        into.Add(new(quad.Min, 0), new(quad.UvMin.X, quad.UvMax.Y), colour);
        if (quad.Max == quad.Min)
            return; // a space: there to be counted, not to be drawn
        into.AddTriangle(first, first + 1, first + 2);
        into.AddTriangle(first, first + 2, first + 3);
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Dirty(Dirt.Vertices | Dirt.Layout);
    }
}
