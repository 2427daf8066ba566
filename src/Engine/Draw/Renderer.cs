using System.Numerics;

namespace Engine;

/// <summary>Draws its object in the scene's own space. Where it stands in the order follows from its sorting layer, order and depth.</summary>
public abstract partial class Renderer : Component, IDrawable
{
    private static readonly int s_clip = Shader.Id("_ClipRect"), s_colour = Shader.Id("_Color"), s_tint = Shader.Id("_Tint"), s_texture = Shader.Id("_MainTex");

    private readonly Params m_all = new();
    private Params? m_others;
    private Material? m_shared, m_own;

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
    protected Params? Values => m_others;

    public void Read(Params p) => m_all.CopyTo(p);

    public void Write(Params p)
    {
        p.CopyTo(m_all);
        Clip = p.Has(s_clip) ? Finite(p.Get(s_clip)) : Vertex.NoClip;
        ColourParameter = p.Has(s_colour) ? Colour.From(p.Get(s_colour)) : Colour.White;
        TintParameter = p.Has(s_tint) ? Colour.From(p.Get(s_tint)) : Colour.NoTint;
        TextureParameter = p.GetTexture(s_texture);
        var others = m_others ?? new Params();
        p.CopyTo(others);
        foreach (int carried in (ReadOnlySpan<int>)[s_clip, s_colour, s_tint, s_texture])
            others.Remove(carried);
        m_others = others.Count > 0 ? others : null;
    }

    int IDrawable.DrawingLayer => Owner!.Layer;

    DrawKey IDrawable.Key => new(Layers.SortingPlace(SortingLayer), Order, Owner!.Transform.LocalToWorld.M43, true, Owner.Transform.Number);

    bool IDrawable.SeenBy(Camera camera) => true;

    void IDrawable.Draw(Painter painter) => Draw(painter.Shapes);

    private protected abstract void Draw(DrawList into);

    protected internal override void WhenEnabled() => Drawing.Enter(this);

    protected internal override void WhenDisabled() => Drawing.Leave(this);

    private static Vector4 Finite(Vector4 clip) => Vector4.Clamp(clip, new(-1e30f), new(1e30f));
}
