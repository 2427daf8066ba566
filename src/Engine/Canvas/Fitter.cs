namespace Engine;

/// <summary>What a fitter makes of a side.</summary>
public enum Fit
{
    None,
    Min,
    Preferred,
}

/// <summary>Gives its own object the size that its text or its group asks for.</summary>
[NeedsRect]
public sealed partial class Fitter : Component
{
    private Fit m_width, m_height;

    [Authored]
    public Fit Width
    {
        get => m_width;
        set => Set(ref m_width, value);
    }

    [Authored]
    public Fit Height
    {
        get => m_height;
        set => Set(ref m_height, value);
    }

    internal void Apply(int axis)
    {
        var how = axis == 0 ? m_width : m_height;
        var rect = (RectTransform)Transform;
        if (how == Fit.None || !LayoutSizes.Of(rect, axis, out var sizes))
            return;
        rect.SetSize(axis, how == Fit.Min ? sizes.Min : sizes.Preferred);
    }

    protected internal override void WhenEnabled() => Layout.Mark(this);

    private void Set(ref Fit field, Fit value)
    {
        if (field == value)
            return;
        field = value;
        Layout.Mark(this);
    }
}

/// <summary>Which side an <see cref="AspectFitter"/> follows.</summary>
public enum Aspect
{
    None,
    HeightByWidth,
    WidthByHeight,

    /// <summary>The largest size inside the parent.</summary>
    InParent,

    /// <summary>The smallest size that covers the parent.</summary>
    AroundParent,
}

/// <summary>Keeps the shape of its object.</summary>
[NeedsRect]
public sealed partial class AspectFitter : Component
{
    private Aspect m_mode;
    private float m_ratio = 1;

    [Authored]
    public Aspect Mode
    {
        get => m_mode;
        set
        {
            m_mode = value;
            Apply();
        }
    }

    /// <summary>Width over height.</summary>
    [Authored]
    public float Ratio
    {
        get => m_ratio;
        set
        {
            m_ratio = Math.Clamp(value, 0.001f, 1000);
            Apply();
        }
    }

    protected internal override void WhenEnabled() => Apply();

    protected internal override void WhenResized() => Apply();

    protected internal override void WhenParentChanged() => Apply();

    private void Apply()
    {
        if (!Working || Transform is not RectTransform rect)
            return;
        switch (m_mode)
        {
            case Aspect.HeightByWidth:
                rect.SetSize(1, rect.Rect.Width / m_ratio);
                break;
            case Aspect.WidthByHeight:
                rect.SetSize(0, rect.Rect.Height * m_ratio);
                break;
            case Aspect.InParent or Aspect.AroundParent when rect.Parent is RectTransform parent:
                // Tied to all edges, it hears of each new size of its parent.
                rect.AnchorMin = Vector2.Zero;
                rect.AnchorMax = Vector2.One;
                rect.AnchoredPosition = Vector2.Zero;
                var room = parent.Rect.Size;
                bool wide = room.X > room.Y * m_ratio;
                var size = wide == (m_mode == Aspect.InParent) ? new Vector2(room.Y * m_ratio, room.Y) : new Vector2(room.X, room.X / m_ratio);
                rect.SizeDelta = size - room;
                break;
        }
    }
}

internal static class RectSizes
{
    /// <summary>Sets the real width or height, whatever the anchors add.</summary>
    public static void SetSize(this RectTransform rect, int axis, float size)
    {
        var delta = rect.SizeDelta;
        if (axis == 0)
            delta.X += size - rect.Rect.Width;
        else
            delta.Y += size - rect.Rect.Height;
        rect.SizeDelta = delta;
    }
}
