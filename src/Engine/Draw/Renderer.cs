namespace Engine;

/// <summary>Draws its object in the scene's own space. Where it stands in the order follows from its sorting layer, order and depth.</summary>
public abstract partial class Renderer : Component, IDrawable
{
    private static readonly int s_clip = Shader.Id("_ClipRect"), s_colour = Shader.Id("_Color"), s_tint = Shader.Id("_Tint"), s_texture = Shader.Id("_MainTex");

    private readonly Params m_all = new();
    private Params? m_others;
    private Material? m_shared, m_own;
    private IPlane? m_plane;
    private int m_planeOf;

    /// <summary>What all renderers that were given it draw with; null is the usual one.</summary>
    [Authored]
    public Material? Shared
    {
        get => m_shared;
        set
        {
            m_shared = value;
            m_own = null;
        }
    }

    /// <summary>This renderer's own material, copied on first use.</summary>
    public Material Own => m_own ??= (m_shared ?? Material.Ui).Copy();

    [Authored]
    public int SortingLayer { get; set; }

    [Authored]
    public int Order { get; set; }

    /// <summary>In the world.</summary>
    public abstract Bounds Bounds { get; }

    protected Material Used => m_own ?? m_shared ?? Material.Ui;

    /// <summary>Parameters that need no batch of their own, since vertices carry them.</summary>
    protected Vector4 Clip { get; private set; } = Vertex.NoClip;
    protected Colour ColourParameter { get; private set; } = Colour.White;
    protected Colour TintParameter { get; private set; } = Colour.NoTint;
    protected Texture? TextureParameter { get; private set; }

    /// <summary>The parameters that do.</summary>
    protected Params? Values => m_others is { Count: > 0 } ? m_others : null;

    public void Read(Params p) => m_all.CopyTo(p);

    public void Write(Params p)
    {
        p.CopyTo(m_all);
        Clip = p.Has(s_clip) ? Finite(p.Get(s_clip)) : Vertex.NoClip;
        ColourParameter = p.Has(s_colour) ? Colour.From(p.Get(s_colour)) : Colour.White;
        TintParameter = p.Has(s_tint) ? Colour.From(p.Get(s_tint)) : Colour.NoTint;
        TextureParameter = p.GetTexture(s_texture);
        if (p.Count == 0 && m_others == null)
            return;
        m_others ??= new();
        p.CopyTo(m_others);
        foreach (int carried in (ReadOnlySpan<int>)[s_clip, s_colour, s_tint, s_texture])
            m_others.Remove(carried);
    }

    int IDrawable.DrawingLayer => Owner!.Layer;

    DrawKey IDrawable.Key => new(Layers.SortingPlace(SortingLayer), Order, Owner!.Transform.LocalToWorld.M43, true, Owner.Transform.Number);

    bool IDrawable.SeenBy(Camera camera)
    {
        if (m_planeOf != Drawing.Planes)
        {
            m_plane = Drawing.FindPlane?.Invoke(Owner!);
            m_planeOf = Drawing.Planes;
        }
        return Drawing.IsIn(camera, m_plane);
    }

    void IDrawable.Draw(Painter painter) => Draw(painter.Shapes);

    private protected abstract void Draw(DrawList into);

    protected internal override void WhenEnabled() => Drawing.Enter(this);

    protected internal override void WhenDisabled() => Drawing.Leave(this);

    protected internal override void WhenParentChanged() => m_planeOf = 0;

    private static Vector4 Finite(Vector4 clip) => Vector4.Clamp(clip, new(-1e30f), new(1e30f));
}
