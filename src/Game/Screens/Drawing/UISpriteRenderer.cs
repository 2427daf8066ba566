/*
 * Draws sprites and lines of a sprite font within a canvas. The base class picks texture, material
 * and scale from what its subclasses report of their picture; these also tell the layout their
 * sizes and fill the mesh in Build. Setters only store a value and mark with Dirty what has to be
 * made anew. The sprite is used as it is, whereas the text draws from a font that it holds loaded
 * while enabled.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Draws pictures that may have their alpha in a second one, as large as they are in their canvas.</summary>
public abstract partial class UISpriteGraphic : Graphic, ILayoutSized
{
    /// <summary>
    /// Used in PixelsPerUnit for a picture or a canvas that is missing, so the ratio is 1 when both
    /// are. A picture of 200 in a canvas of 100 gives 2.
    /// </summary>
    private const float USUAL_PIXELS = 100;

    protected abstract Texture? Main { get; }

    protected abstract Texture? Alpha { get; }

    /// <summary>Of the picture; none when there is nothing to show.</summary>
    protected abstract float? OwnPixelsPerUnit { get; }

    /// <summary>Of the picture for one of the canvas.</summary>
    public float PixelsPerUnit => (OwnPixelsPerUnit ?? USUAL_PIXELS) / (Canvas == null ? USUAL_PIXELS : Canvas.PixelsPerUnit);

    int ILayoutSized.LayoutPriority => 0;

    protected override Texture DrawnTexture => Main == null ? base.DrawnTexture : Main;

    /// <summary>
    /// A picture with its alpha in a second texture needs a material that reads that one as well.
    /// </summary>
    protected override Material UsualMaterial => Alpha == null ? base.UsualMaterial : SpritePictures.WithAlpha(Alpha);

    public abstract LayoutSizes Sizes(int axis);
}

/// <summary>A sprite in its own outline, stretched to the rectangle.</summary>
public sealed partial class UISpriteRenderer : UISpriteGraphic
{
    [Authored] private Sprite? m_sprite;

    public Sprite? Sprite
    {
        get => m_sprite;
        set
        {
            m_sprite = value;
            Dirty(Dirt.All);
        }
    }

    public bool HasBorder => m_sprite != null && m_sprite.Border != Vector4.Zero;

    protected override Texture? Main => m_sprite == null ? null : m_sprite.Texture;

    protected override Texture? Alpha => m_sprite == null ? null : m_sprite.AlphaTexture;

    protected override float? OwnPixelsPerUnit => m_sprite == null ? null : m_sprite.PixelsPerUnit;

    /// <summary>
    /// The sprite's pixels, scaled to the canvas: 200 by 100 pixels at a ratio of 2 make 100 by 50.
    /// </summary>
    private Vector2 NativeSize => m_sprite == null ? Vector2.Zero : m_sprite.Rect.Size / PixelsPerUnit;

    public void SetNativeSize()
    {
        if (m_sprite == null)
            return;
        // Brings the anchors together first, so that SizeDelta is the whole size and not a
        // difference from the span between them.
        Rectangle.AnchorMax = Rectangle.AnchorMin;
        Rectangle.SizeDelta = NativeSize;
        Rectangle.Pivot = m_sprite.Pivot / NativeSize;
        Dirty(Dirt.All);
    }

    public override LayoutSizes Sizes(int axis) => new(0, axis == 0 ? NativeSize.X : NativeSize.Y);

    protected override void Build(MeshBuilder into)
    {
        if (m_sprite == null)
        {
            // Without a sprite the shape is left to the base class, as DrawnTexture leaves it the
            // texture.
            base.Build(into);
            return;
        }
        // Turns the sprite's units into pixels and stretches each axis by itself. A sprite of 200
        // by 100 pixels, at 100 per unit, in a rectangle of 400 by 100 gets the scale (200, 100),
        // so a vertex at (1, 0.5) lands at (200, 50).
        var scale = Rectangle.Rect.Size / m_sprite.Rect.Size * m_sprite.PixelsPerUnit;
        for (int i = 0; i < m_sprite.Vertices.Count; i++)
            into.Add(new(m_sprite.Vertices[i] * scale, 0), m_sprite.Uvs[i], Colour);
        // The indices are taken over unchanged, so the sprite's vertices have to be the first ones
        // in the builder.
        for (int i = 0; i < m_sprite.Triangles.Count; i += 3)
            into.AddTriangle(m_sprite.Triangles[i], m_sprite.Triangles[i + 1], m_sprite.Triangles[i + 2]);
    }
}

/// <summary>A line of a sprite font in an interface.</summary>
public sealed partial class UISpriteTextRenderer : UISpriteGraphic
{
    [Authored] private string m_text = "";
    [Authored] private SpriteFont? m_font;
    [Authored] private SpriteTextAlignment m_alignment = SpriteTextAlignment.Center;

    // The font that this text has loaded, while it is enabled.
    private SpriteFont? m_loaded;

    public string Text
    {
        get => m_text;
        set
        {
            m_text = value ?? "";
            // The layout is marked too, because the width in Sizes depends on the text.
            Dirty(Dirt.Vertices | Dirt.Layout);
        }
    }

    public SpriteFont? Font
    {
        get => m_font;
        set
        {
            if (ReferenceEquals(m_font, value))
                return;
            m_font = value;
            if (Working)
                Load(value);
        }
    }

    public SpriteTextAlignment Alignment
    {
        get => m_alignment;
        set
        {
            m_alignment = value;
            // Sizes doesn't depend on the alignment, so the layout can stay.
            Dirty(Dirt.Vertices);
        }
    }

    protected override Texture? Main => m_loaded == null ? null : m_loaded.Texture;

    protected override Texture? Alpha => m_loaded == null ? null : m_loaded.AssociatedAlphaSplitTexture;

    protected override float? OwnPixelsPerUnit => m_loaded == null ? null : m_loaded.PixelsPerUnit;

    public override LayoutSizes Sizes(int axis) => m_loaded == null ? new(0, 0)
        : new(0, axis == 0 ? m_loaded.WidthOf(m_text) * m_loaded.PixelsPerUnit : m_loaded.Height / PixelsPerUnit);

    protected override void WhenEnabled()
    {
        // Comes before the base class, so that textures and sizes already answer from the font
        // when that takes over.
        Load(m_font);
        base.WhenEnabled();
    }

    protected override void WhenDisabled()
    {
        Load(null);
        base.WhenDisabled();
    }

    protected override void Build(MeshBuilder into)
    {
        if (m_loaded != null)
            m_loaded.BuildUIMesh(into, m_text, Colour, m_alignment);
    }

    private void Load(SpriteFont? font)
    {
        // Unloads the former font before the next is loaded, and keeps only one whose Load
        // succeeded. Otherwise m_loaded is null and Build adds no letters. Texture, sizes and
        // vertices all come from the font, hence Dirt.All.
        if (m_loaded != null)
            m_loaded.Unload();
        m_loaded = font != null && font.Load() ? font : null;
        Dirty(Dirt.All);
    }
}
