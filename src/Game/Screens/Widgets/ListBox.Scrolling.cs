namespace Corvane.ZEP.Screens.Widgets;

public sealed partial class ListBox
{
    private const float HIGHEST_SPEED = 750, PULL = 50, AT_REST = 0.5f;

    // What a release must keep below to be a click: seconds and pixels.
    private const float CLICK_TIME = 0.5f, CLICK_MOVEMENT = 5;

    /// <summary>Units a second that a line of the wheel adds.</summary>
    [Authored]
    private float m_scrollWheelSpeed = 10;

    private int m_hoverIndex = -1;
    private float m_mouseScroll, m_yScrollSpeed;
    private double m_lastPointerEventTime;
    private bool m_isShowingScroll;

    public bool IsDragging { get; private set; }

    /// <summary>How far the rows are scrolled: 0 at the top, more further down.</summary>
    public float YScroll { get; private set; }

    /// <summary>Where the last option is at the bottom.</summary>
    private float Range => Math.Max(0, m_optionDistance * NrOfOptions - m_scrollableArea.Rect.Height);

    public void PointerDown(PointerEvent e) => m_lastPointerEventTime = Clock.Real;

    public void PointerUp(PointerEvent e)
    {
        if (e.Id is -1 or >= 0 && Clock.IsSoonAfter(e.PressTime, CLICK_TIME) && Vector2.Distance(e.Position, e.PressPosition) < CLICK_MOVEMENT)
            OnPointerClick(e);
    }

    public void BeginDrag(PointerEvent e) => IsDragging = true;

    public void Drag(PointerEvent e)
    {
        double now = Clock.Real;
        if (now > m_lastPointerEventTime)
        {
            float moved = m_scrollableArea.FromScreen(e.Position).Y - m_scrollableArea.FromScreen(e.Position - e.Delta).Y;
            m_yScrollSpeed = (m_yScrollSpeed + moved / (float)(now - m_lastPointerEventTime)) / 2;
        }
        m_lastPointerEventTime = now;
    }

    public void EndDrag(PointerEvent e) => IsDragging = false;

    /// <summary>Takes part in the selection, so that a press elsewhere closes the list.</summary>
    public void Select(PointerEvent e)
    {
    }

    /// <summary>Finds the option under a point of the screen.</summary>
    public void OnPointerMoved(Vector2 position) => m_hoverIndex = IsOpen ? OptionAt(position) : -1;

    /// <summary>Scrolls to a fraction of the whole way.</summary>
    public void OnScrollbarChanged(float value)
    {
        m_yScrollSpeed = 0;
        YScroll = Range * value;
    }

    protected override void EachFrame()
    {
        // The row that a drag began on may be gone by its end.
        IsDragging &= InputUtility.IsPointerDown || InputUtility.GetPointerDown;
        if (m_hoverIndex >= 0)
            m_mouseScroll -= Mouse.Scroll.Y * m_scrollWheelSpeed;
        Scroll(Clock.Delta);
        if (!IsOpen && m_alwaysOpen)
            OpenListBox();
        if (!IsOpen)
            return;
        ShowScroll();
        if (!m_alwaysOpen && !IsOwn(Focus.Selected))
        {
            CloseListBox();
            return;
        }

        // A finger that was lifted is over nothing.
        OnPointerMoved(Pointers.MouseInUse ? Mouse.Position : new(-1));
        ShowOptions();
    }

    protected override void WhenDisabled() => IsDragging = false;

    private void Scroll(float delta)
    {
        m_yScrollSpeed = Math.Clamp(m_yScrollSpeed, -HIGHEST_SPEED, HIGHEST_SPEED);
        YScroll += (m_mouseScroll + m_yScrollSpeed) * delta;
        float beyond = YScroll - Math.Clamp(YScroll, 0, Range);
        if (beyond != 0)
        {
            float distance = Math.Abs(beyond);
            YScroll -= Math.Sign(beyond) * Math.Min(distance, MathF.Sqrt(distance * PULL * delta));
            m_yScrollSpeed *= 1 - (beyond * m_yScrollSpeed > 0 && !IsDragging ? 4 : 1) * delta;
            if (beyond * m_mouseScroll > 0)
                m_mouseScroll = 0; // else a fast wheel leaves the list far behind
        }
        m_yScrollSpeed = Slowed(m_yScrollSpeed, 0.5f * delta);
        m_mouseScroll = Slowed(m_mouseScroll, 2 * delta);
    }

    private static float Slowed(float speed, float part) => Math.Abs(speed) < AT_REST ? 0 : speed * (1 - part);

    /// <summary>The bar follows the list, which is no wish of the player's. Its 1 is at the top.</summary>
    private void ShowScroll()
    {
        if (m_scrollbar == null)
            return;
        m_isShowingScroll = true;
        m_scrollbar.Value = Range > 0 ? 1 - YScroll / Range : 1;
        m_scrollbar.Size = m_scrollableArea.Rect.Height / (m_optionDistance * NrOfOptions);
        m_isShowingScroll = false;
    }

    private void FollowScrollbar(float value)
    {
        if (!m_isShowingScroll)
            OnScrollbarChanged(1 - value);
    }

    private bool IsOwn(SceneObject? selected)
        => selected != null && (selected.Transform.HasAncestor(Transform) || selected.Transform.HasAncestor(m_scrollableArea)
            || (m_scrollbar != null && selected == m_scrollbar.SceneObject));

    /// <summary>The gap below a row belongs to it.</summary>
    private int OptionAt(Vector2 position)
    {
        var area = m_scrollableArea.Rect;
        var at = m_scrollableArea.FromScreen(position);
        int index = (int)MathF.Floor((YScroll + area.Max.Y - at.Y) / m_optionDistance);
        return area.Contains(at) && index >= 0 && index < NrOfOptions ? index : -1;
    }
}
