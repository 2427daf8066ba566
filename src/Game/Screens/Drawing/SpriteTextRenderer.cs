/*
 * Shows a line of text in the world as a mesh on a MeshRenderer of the same object. Enabling loads
 * the font and disabling unloads it; in between, m_loaded is what textures and letters are taken
 * from. Another text, font or alignment goes through Rebuild, which asks the font for a new mesh,
 * while another colour or tint only repaints the mesh that is there.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>A line of a sprite font in the world.</summary>
public sealed partial class SpriteTextRenderer : Component
{
    private readonly Params m_matPropBlock = new();

    [Authored] private MeshRenderer? m_meshRenderer;
    [Authored] private string m_text = "";
    [Authored] private SpriteFont? m_font;
    [Authored] private SpriteTextAlignment m_alignment = SpriteTextAlignment.Center;
    [Authored] private Colour m_color = Colour.White;
    [Authored] private Colour m_tint = Colour.NoTint;

    // The font that this text has loaded, while it is enabled.
    private SpriteFont? m_loaded;

    public string Text
    {
        get => m_text;
        set => Set(value, m_color);
    }

    public SpriteFont? Font
    {
        get => m_font;
        set
        {
            if (ReferenceEquals(m_font, value))
                return;
            m_font = value;
            // Otherwise only the field changes, and WhenEnabled loads the font from it.
            if (Working)
                Load(value);
        }
    }

    public SpriteTextAlignment Alignment
    {
        get => m_alignment;
        set
        {
            if (m_alignment == value)
                return;
            m_alignment = value;
            Rebuild();
        }
    }

    public Colour Color
    {
        get => m_color;
        set => Set(m_text, value);
    }

    /// <summary>What the letters are blended towards, by this colour's alpha.</summary>
    public Colour Tint
    {
        get => m_tint;
        set
        {
            if (m_tint == value)
                return;
            m_tint = value;
            ApplyColorAndTint();
        }
    }

    public int SortingLayerID
    {
        get => Renderer.SortingLayer;
        set => Renderer.SortingLayer = value;
    }

    public string SortingLayerName
    {
        get => Layers.SortingName(SortingLayerID);
        set => SortingLayerID = Layers.Sorting(value);
    }

    public int SortingOrder
    {
        get => Renderer.Order;
        set => Renderer.Order = value;
    }

    private MeshRenderer Renderer => m_meshRenderer == null ? m_meshRenderer = SceneObject.GetOrAdd<MeshRenderer>() : m_meshRenderer;

    /// <summary>Changes both at once; only another text is built anew.</summary>
    public void Set(string? text, Colour color)
    {
        text ??= "";
        bool isColoured = m_color != color, isWritten = m_text != text;
        (m_text, m_color) = (text, color);
        // Rebuild hands the stored colours to the new mesh, so painting is only needed when the
        // text stays. Both fields are written before this, as either way reads them.
        if (isWritten)
            Rebuild();
        else if (isColoured)
            ApplyColorAndTint();
    }

    protected override void WhenEnabled()
    {
        Load(m_font);
        Renderer.Enabled = true;
    }

    protected override void WhenDisabled()
    {
        Load(null);
        Renderer.Enabled = false;
    }

    /// <summary>
    /// Takes up colours only: a text or alignment changed in its field shows at the next Rebuild.
    /// </summary>
    protected override void WhenAnimated() => ApplyColorAndTint();

    private void Load(SpriteFont? font)
    {
        // Gives back the former font first, so that each successful Load is matched by one Unload.
        // If the new font is null or fails to load, m_loaded is null, and textures and mesh are
        // taken away too.
        if (m_loaded != null)
            m_loaded.Unload();
        m_loaded = font != null && font.Load() ? font : null;
        SpritePictures.Set(Renderer, m_matPropBlock, m_loaded == null ? null : m_loaded.Texture, m_loaded == null ? null : m_loaded.AssociatedAlphaSplitTexture);
        Rebuild();
    }

    private void Rebuild() => Renderer.Mesh = m_loaded == null ? null : m_loaded.BuildMesh(m_text, m_color, m_tint, m_alignment);

    private void ApplyColorAndTint()
    {
        // Without a mesh the colours just stay in their fields, and the next Rebuild passes them
        // on.
        if (Renderer.Mesh != null)
            Renderer.Mesh.Paint(m_color, m_tint);
    }
}
