namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Ties a panel's left and right edges to the part of the screen that can be used: in a window, all of it.</summary>
public sealed partial class SetCanvasBounds : Component
{
    [Authored]
    private RectTransform m_panel;

    protected override void WhenStarted()
    {
        m_panel.AnchorMin = m_panel.AnchorMin with { X = 0 };
        m_panel.AnchorMax = m_panel.AnchorMax with { X = 1 };
    }
}

/// <summary>Moves between two places as its parent's shape changes from one to another.</summary>
public sealed partial class PositionFromScreenRatio : Component
{
    // Shapes are width over height.
    [Authored]
    private float m_firstRatio, m_secondRatio;

    [Authored]
    private Vector2 m_firstPosition, m_secondPosition;

    [Authored]
    private RectTransform? m_parent;

    protected override void EachFrame()
    {
        if (m_parent == null)
            return;
        var shape = m_parent.Rect.Size;
        float way = m_secondRatio - m_firstRatio;
        float part = way == 0 ? 0 : Math.Clamp((shape.X / shape.Y - m_firstRatio) / way, 0, 1);
        ((RectTransform)Transform).AnchoredPosition = Vector2.Lerp(m_firstPosition, m_secondPosition, part);
    }
}

/// <summary>Gives an object another size, and maybe place, where screens are laid out for fingers.</summary>
public sealed partial class MobileTransformModifier : Component
{
    [Authored]
    private bool m_changePosition;

    [Authored]
    private Vector3 m_newPosition;

    /// <summary>How it was before; null while it is so.</summary>
    private (Vector3 Size, Vector3 Position)? m_usual;

    [Authored]
    public Vector3 NewSize { get; set; } = Vector3.One;

    [Authored]
    public bool OnlyFor4_3 { get; set; }

    private Vector3 Position
    {
        get => Transform.Is(out RectTransform? rect) ? new(rect.AnchoredPosition, 0) : Transform.LocalPosition;
        set
        {
            if (Transform.Is(out RectTransform? rect))
                rect.AnchoredPosition = new(value.X, value.Y);
            else
                Transform.LocalPosition = value;
        }
    }

    protected override void WhenStarted() => Follow();

    protected override void EachFrame() => Follow();

    /// <summary>The player may give the window another shape at any time.</summary>
    private void Follow()
    {
        bool applies = PlayerPreferences.UseMobileUI && (!OnlyFor4_3 || PlayerPreferences.Is4_3);
        if (applies == (m_usual != null))
            return;
        var (size, position) = m_usual ?? (NewSize, m_newPosition);
        m_usual = applies ? (Transform.LocalScale, Position) : null;
        Transform.LocalScale = size;
        if (m_changePosition)
            Position = position;
    }
}

/// <summary>Switches its object on or off in one of the two kinds of layout.</summary>
public sealed partial class MobileGameObject : Component
{
    [Authored]
    private bool m_active;

    [Authored]
    private bool m_onMobile = true;

    protected override void WhenCreated()
    {
        if (m_onMobile == PlayerPreferences.UseMobileUI)
            SceneObject.Active = m_active;
    }
}

/// <summary>Scales its object by the screen's shape, also when the player gives the window another one.</summary>
public abstract partial class ScreenShapeScaler : Component
{
    private Vector3 m_scale;
    private float m_ratio;

    /// <summary>The factor for a screen of this width over height.</summary>
    protected abstract float FactorFor(float ratio);

    protected override void WhenCreated()
    {
        m_scale = Transform.LocalScale;
        Apply();
    }

    protected override void EachFrame() => Apply();

    private void Apply()
    {
        float ratio = (float)Displays.Width / Displays.Height;
        if (ratio == m_ratio)
            return;
        m_ratio = ratio;
        Transform.LocalScale = m_scale * FactorFor(ratio);
    }
}

/// <summary>Shrinks what keeps a narrower shape than the screen's.</summary>
public sealed partial class WideAspectRatioFitterHandler : ScreenShapeScaler
{
    protected override float FactorFor(float ratio) => Get<AspectFitter>().Is(out AspectFitter? fitter) ? Math.Min(1, fitter.Ratio / ratio) : 1;
}

/// <summary>Grows with the width of screens that are wider than 16 to 9.</summary>
public sealed partial class WideAspectRatioHandler : ScreenShapeScaler
{
    private const float USUAL = 16 / 9f;

    protected override float FactorFor(float ratio) => Math.Max(1, ratio / USUAL);
}

/// <summary>Shrinks with the width of screens that are narrower than 16 to 9.</summary>
public sealed partial class NarrowAspectRatioHandler : ScreenShapeScaler
{
    private const float USUAL = 16 / 9f;

    protected override float FactorFor(float ratio) => Math.Min(1, ratio / USUAL);
}

/// <summary>
/// Gives a page on screens that are narrower than 16 to 9 the width that it was drawn for, and makes it smaller instead. It still ends at
/// the edges of its parent.
/// </summary>
public sealed partial class NarrowPage : Component
{
    private const float USUAL = 16 / 9f;

    /// <summary>How far below the upper edge the page begins. What lies above isn't its own, and keeps its size.</summary>
    [Authored]
    private float m_top;

    private float m_ratio, m_height;

    protected override void WhenCreated() => Apply();

    protected override void EachFrame() => Apply();

    private void Apply()
    {
        float ratio = (float)Displays.Width / Displays.Height;
        var rect = (RectTransform)Transform;
        // A canvas of its own only gets its size after this was created.
        float height = ((RectTransform)rect.Parent!).Rect.Height;
        if (ratio == m_ratio && height == m_height)
            return;
        (m_ratio, m_height) = (ratio, height);
        float scale = Math.Min(1, ratio / USUAL), top = m_top * (1 - scale);
        rect.LocalScale = new(scale, scale, 1);
        // From the middle of the lower edge.
        rect.Pivot = new(0.5f, 0);
        rect.AnchorMin = new(0.5f - 0.5f / scale, 0);
        rect.AnchorMax = new(0.5f + 0.5f / scale, 0);
        rect.AnchoredPosition = Vector2.Zero;
        rect.SizeDelta = new(0, (height - top) / scale);
    }
}
