/*
 * Keeps a value and a size as shares of the track and lays the handle from value * (1 - size) over
 * a length of size. A press or drag is measured by At, turned into a Value by Drag, and then shown
 * and announced through Changed.
 */
namespace Engine;

/// <summary>Shows which stretch of something long is seen, and moves it.</summary>
public sealed partial class Scrollbar : Selectable, IPotentialDrag, IDrag
{
    private float m_value, m_size = 0.2f, m_grip;

    [Authored]
    public event Action<float>? Changed;

    [Authored]
    public RectTransform? Handle { get; set; }

    /// <summary>Up and down instead of sideways; then 1 is on top.</summary>
    [Authored]
    public bool Upright { get; set; } = true;

    /// <summary>From 0 to 1.</summary>
    [Authored]
    public float Value
    {
        get => m_value;
        set
        {
            // NaN becomes the old value, so it ends at the next check without an event.
            value = float.IsNaN(value) ? m_value : Math.Clamp(value, 0, 1);
            if (value == m_value)
                return;
            m_value = value;
            ShowValue();
            if (Created)
                Changed?.Invoke(value);
        }
    }

    /// <summary>The share of the whole that is seen.</summary>
    [Authored]
    public float Size
    {
        get => m_size;
        set
        {
            m_size = Math.Clamp(value, 0.05f, 1);
            ShowValue();
        }
    }

    public override void PointerDown(PointerEvent e)
    {
        base.PointerDown(e);
        // With value 0.5 and size 0.2 the handle covers 0.4 to 0.6. Pressed at 0.45 the grip is
        // 0.05, and dragging to 0.65 gives 0.6 / 0.8 = 0.75. A press beside the handle centres it
        // there, as far as the ends allow.
        float at = At(e), start = m_value * (1 - m_size);
        bool onHandle = at >= start && at <= start + m_size;
        m_grip = onHandle ? at - start : m_size / 2;
        if (!onHandle)
            Drag(e);
    }

    public void PotentialDrag(PointerEvent e)
    {
    }

    public void Drag(PointerEvent e)
    {
        // At size 1 there is no way to go, and the division would be by zero.
        if (IsInteractable && m_size < 1)
            Value = (At(e) - m_grip) / (1 - m_size);
    }

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        ShowValue();
    }

    private float At(PointerEvent e)
    {
        var area = (RectTransform)(Handle == null ? Transform : Handle.Parent!);
        // The lower bound keeps an area without extent from dividing by zero.
        var at = (Raycasts.OnPlane(area, e) - area.Rect.Min) / Vector2.Max(area.Rect.Size, new(0.001f));
        return Upright ? at.Y : at.X;
    }

    private void ShowValue()
    {
        float start = m_value * (1 - m_size);
        if (Handle != null)
            Slider.Span(Handle, Upright, start, start + m_size);
    }
}
