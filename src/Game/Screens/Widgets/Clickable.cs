namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Tells of long presses on a control, and of clicks with the right mouse button.</summary>
public sealed partial class Clickable : Component, IPointerClick, IPointerDown, IPointerUp, IPointerExit
{
    private const int RIGHT_BUTTON = -2;

    [Authored]
    private float m_longClickDuration = 1;

    private bool m_isDown, m_longPress;
    private double m_timePressedStarted;

    public event Action? OnLongPress;
    public event Action? OnRightClick;

    public void PointerDown(PointerEvent e)
    {
        m_timePressedStarted = Clock.Now;
        m_isDown = true;
        m_longPress = false;
    }

    public void PointerUp(PointerEvent e) => m_isDown = false;

    public void PointerExit(PointerEvent e) => m_isDown = false;

    public void PointerClick(PointerEvent e)
    {
        // The end of a long press is no click.
        if (!m_longPress && e.Id == RIGHT_BUTTON)
            OnRightClick?.Invoke();
    }

    protected override void EachFrame()
    {
        if (!m_isDown || m_longPress || Clock.Now - m_timePressedStarted <= m_longClickDuration)
            return;
        m_longPress = true;
        OnLongPress?.Invoke();
        EngineLog.Info("Clickable lonnnnnng");
    }

    protected override void WhenDisabled() => m_isDown = false;
}

/// <summary>Tells when its object has been held for a while; once a press, and not when it is dragged.</summary>
public sealed partial class HoldDownPointerHandler : Component, IPointerDown, IPointerUp, IPointerCancel, IBeginDrag
{
    [Authored]
    private float m_holdTime = 2;

    private bool m_isHolding;
    private float m_startTimer;

    public event Action? OnPointerHoldDown;

    public void PointerDown(PointerEvent e)
    {
        m_isHolding = true;
        m_startTimer = 0;
    }

    public void PointerUp(PointerEvent e) => m_isHolding = false;

    public void PointerCancel(PointerEvent e) => m_isHolding = false;

    public void BeginDrag(PointerEvent e) => m_isHolding = false;

    protected override void EachFrame()
    {
        if (!m_isHolding)
            return;
        m_startTimer += Clock.Delta;
        if (m_startTimer < m_holdTime)
            return;
        m_isHolding = false;
        OnPointerHoldDown?.Invoke();
    }

    protected override void WhenDisabled() => m_isHolding = false;
}

/// <summary>Acts on the last of several quick clicks.</summary>
public sealed class ButtonMultiClickHelper(int countToActivate, float durationBetweenClic)
{
    private int m_count;
    private double m_startTime = double.NegativeInfinity;

    /// <summary>Counts a click; all must fall into the time that the first one begins.</summary>
    public void Click(Action action)
    {
        m_count++;
        if (Clock.Real - m_startTime > durationBetweenClic)
        {
            m_startTime = Clock.Real;
            m_count = 1;
        }
        else if (m_count >= countToActivate)
        {
            m_count = 0;
            action();
        }
    }
}
