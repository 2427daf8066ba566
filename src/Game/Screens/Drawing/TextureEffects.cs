namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Gives materials a second place in the picture: the first, zoomed about a centre.</summary>
public sealed partial class ScaleUV1 : GraphicEffect
{
    [Authored] private Vector2 m_center;
    [Authored] private Vector2 m_scale = Vector2.One;

    public override void ModifyMesh(MeshBuilder mesh)
    {
        foreach (ref var vertex in mesh.Vertices)
            vertex.Uv1 = new((new Vector2(vertex.Uv0.X, vertex.Uv0.Y) - m_center) / m_scale + m_center, 0, 0);
    }
}

/// <summary>Prepares an image for materials that keep its ratio themselves.</summary>
public sealed partial class uvRatioImage : GraphicEffect
{
    private Image? m_image;

    /// <summary>Width over height.</summary>
    public float Ratio { get; private set; } = 1;

    public override void ModifyMesh(MeshBuilder mesh)
    {
    }

    protected override void WhenCreated()
    {
        m_image = Get<Image>();
        if (m_image == null)
            return;
        m_image.Kind = ImageKind.Simple;
        m_image.KeepAspect = false;
        if (m_image.Sprite == null)
            return;
        Ratio = m_image.Sprite.Rect.Width / m_image.Sprite.Rect.Height;
        if (m_image.Sprite.Packing != Packing.None)
            EngineLog.Warning("Packed sprite are not handled");
    }
}

/// <summary>Moves a renderer's picture; one that repeats goes on for ever.</summary>
public sealed partial class ScrollingUVs : Component
{
    [Authored] public Vector2 UvAnimationRate { get; set; } = new(1, 0);
    [Authored] public string TextureName { get; set; } = "_MainTex";
    [Authored] public Vector2 UvOffset { get; set; }

    protected override void LateFrame()
    {
        UvOffset += UvAnimationRate * Clock.Delta;
        if (Get<Renderer>().Is(out Renderer? renderer) && renderer.Enabled)
            renderer.Own.Set(Shader.OffsetId(TextureName), new Vector4(UvOffset, 0, 0));
    }
}
