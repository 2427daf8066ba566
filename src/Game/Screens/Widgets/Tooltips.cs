namespace Corvane.ZEP.Screens.Widgets;

/// <summary>A text that opens a while after it was asked for, so that it doesn't flash where the pointer only passes.</summary>
public partial class TooltipUI : AnimatedMenu
{
    [Authored]
    private Text m_text;

    /// <summary>In seconds of real time.</summary>
    [Authored]
    private float m_delay;

    [Authored]
    private SceneObject? m_goOn;

    [Authored]
    private RectTransform? m_arrow;

    private bool m_openRequest;
    private double m_openRequestTime;

    /// <summary>Shows that a click goes on.</summary>
    public bool WaitsForClick
    {
        set
        {
            if (m_goOn != null)
                m_goOn.Active = value;
        }
    }

    public void SetInfo(string text) => m_text.Value = text;

    /// <summary>Moves it to a place of the world, at its own depth.</summary>
    public void UpdatePosition(Vector3 position) => Transform.Position = position with { Z = Transform.Position.Z };

    /// <summary>Shows its arrow on the edge that faces a place of the world; none where no edge does.</summary>
    public void PointAt(Vector3 position)
    {
        // What the arrow leaves free at the corners.
        const float CORNER = 50;
        if (m_arrow == null)
            return;
        var box = ((RectTransform)Transform).Rect;
        var at = Transform.ToLocal(position);
        bool isAcross = at.X >= box.Min.X && at.X <= box.Max.X, isAlong = at.Y >= box.Min.Y && at.Y <= box.Max.Y;
        m_arrow.SceneObject.Active = isAcross != isAlong;
        var inset = isAcross ? new Vector2(CORNER, 0) : new(0, CORNER);
        m_arrow.LocalPosition = new(Vector2.Clamp(new(at.X, at.Y), box.Min + inset, box.Max - inset), 0);
        m_arrow.LocalEuler = new(0, 0, isAcross ? (at.Y < box.Min.Y ? 0 : 180) : (at.X < box.Min.X ? -90 : 90));
    }

    public override void Open()
    {
        m_openRequest = true;
        m_openRequestTime = Clock.Real;
        SceneObject.Active = true;
    }

    public override void Close()
    {
        base.Close();
        m_openRequest = false;
    }

    protected override void EachFrame()
    {
        if (!m_openRequest || Clock.Real - m_openRequestTime < m_delay)
            return;
        m_openRequest = false;
        base.Open();
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        m_openRequest = false;
    }
}

/// <summary>A tooltip with something to look at.</summary>
public sealed partial class IllustratedTooltip : TooltipUI
{
    [Authored]
    private SceneObject m_illustrationContainer;

    public void SetInfo(string text, SceneObject illustration)
    {
        SetInfo(text);
        illustration.Transform.SetParent(m_illustrationContainer.Transform, keepWorld: true);
        illustration.Transform.LocalPosition = Vector3.Zero;
    }
}

/// <summary>A larger text that opens at once.</summary>
public sealed partial class TooltipUIBigInfo : AnimatedMenu
{
    [Authored]
    private Text m_text;

    public void SetInfo(string label) => m_text.Value = label;
}

/// <summary>Shows something above a control while the pointer is over it.</summary>
public sealed partial class UITooltip : Component, IPointerEnter, IPointerExit
{
    [Authored]
    private SceneObject m_tooltip;

    [Authored]
    private Text? m_text;

    /// <summary>Without a text there is nothing to show.</summary>
    public string? Text
    {
        get => m_text == null ? null : m_text.Value;
        set
        {
            if (m_text != null)
                m_text.Value = value ?? "";
        }
    }

    [Callable]
    public void Display(bool display)
    {
        // A translated text is only there once it is shown.
        m_tooltip.Active = display;
        m_tooltip.Active = display && !string.IsNullOrEmpty(Text);
    }

    public void PointerEnter(PointerEvent e) => Display(true);

    public void PointerExit(PointerEvent e) => Display(false);

    protected override void WhenCreated() => Display(false);

    protected override void WhenEnabled() => UpdateSortingOrder();

    protected override void WhenDisabled() => Display(false);

    private void UpdateSortingOrder()
    {
        if (SceneObject.SortingCanvas().Is(out Canvas? above) && m_tooltip.Get<Canvas>().Is(out Canvas? own))
            own.Order = above.Order + 1;
    }
}

/// <summary>Marks the place of tooltips in a fight.</summary>
public sealed partial class ToolTipParent : Component
{
    [Authored]
    public Image? Background { get; private set; }
}
