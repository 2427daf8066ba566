namespace Corvane.ZEP.Screens.Animations;

/// <summary>Lets a clip below a part of another clip stand in for that part: it takes its place, size and transparency.</summary>
public sealed partial class VectorClipSymbolLink : Component
{
    private VectorClip? m_clip;
    private VectorClipSymbol? m_link;

    public void Link()
    {
        SceneObject.Active = true;
        m_clip = Get<VectorClip>();
        m_link = Transform.Parent == null ? null : Transform.Parent.Get<VectorClipSymbol>();
        if (m_link == null)
            return;
        m_link.Visible = false;
        Transform.LocalPosition = Vector3.Zero;
        var scale = m_link.Transform.LocalScale;
        Transform.LocalScale = new(Inverse(scale.X), Inverse(scale.Y), Inverse(scale.Z));
    }

    /// <summary>Leaves the part, whose object is given up: the clip makes a new one when it needs it.</summary>
    public void Detach()
    {
        if (m_link != null)
            m_link.SceneObject.Name += "_deleted";
        m_link = null;
        Transform.SetParent(null, keepWorld: false);
        SceneObject.Active = false;
    }

    protected override void EachFrame()
    {
        if (m_link == null)
            Link();
        if (m_link != null && m_clip != null)
            m_clip.SetAlpha(m_link.Multiplier.A);
    }

    /// <summary>A part that is folded away for a moment must not break the place for good.</summary>
    private static float Inverse(float scale) => scale == 0 ? 1 : 1 / scale;
}
