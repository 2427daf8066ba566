/*
 * Maps a number between two limits to a share from 0 to 1 and back. A press or drag turns the
 * pointer's place into Share, whose setter goes on to Value, where rounding, clamping, redrawing
 * and the Changed event happen. ShowValue writes the share into the anchors of Fill and Handle, so
 * both are placed relative to their parents.
 */
namespace Engine;

/// <summary>The way in which a slider or bar grows.</summary>
public enum SliderDirection
{
    Right,
    Left,
    Up,
    Down,
}

/// <summary>Chooses a number by dragging a handle.</summary>
public partial class Slider : Selectable, IPotentialDrag, IDrag
{
    private float m_value, m_min, m_max = 1;

    [Authored]
    public event Action<float>? Changed;

    /// <summary>Reaches from the start to the value.</summary>
    [Authored]
    public RectTransform? Fill { get; set; }

    /// <summary>Stands at the value.</summary>
    [Authored]
    public RectTransform? Handle { get; set; }

    [Authored]
    public SliderDirection Direction { get; set; }

    [Authored]
    public float Min
    {
        get => m_min;
        set
        {
            m_min = value;
            // Clamps the old value anew. ShowValue must follow even if the value stays, as its
            // share moves: 5 in 0 to 10 is 0.5, but with a Min of 4 it is 1/6.
            Value = m_value;
            ShowValue();
        }
    }

    [Authored]
    public float Max
    {
        get => m_max;
        set
        {
            m_max = value;
            Value = m_value;
            ShowValue();
        }
    }

    [Authored]
    public bool Whole { get; set; }

    [Authored]
    public float Value
    {
        get => m_value;
        set
        {
            // NaN would pass the clamp and differ from each stored value, itself included.
            if (float.IsNaN(value))
                return;
            // The limits may stand in reverse order, for which Math.Clamp alone would throw.
            value = Math.Clamp(Whole ? MathF.Round(value) : value, Math.Min(m_min, m_max), Math.Max(m_min, m_max));
            if (value == m_value)
                return;
            m_value = value;
            ShowValue();
            if (Created)
                Changed?.Invoke(value);
        }
    }

    /// <summary>From 0 at the least to 1 at the most.</summary>
    public float Share
    {
        get => m_max == m_min ? 0 : (m_value - m_min) / (m_max - m_min);
        set => Value = m_min + (m_max - m_min) * Math.Clamp(value, 0, 1);
    }

    public override void PointerDown(PointerEvent e)
    {
        base.PointerDown(e);
        Follow(e);
    }

    public void PotentialDrag(PointerEvent e)
    {
        // Takes the drag, so that a list around it doesn't.
    }

    public void Drag(PointerEvent e) => Follow(e);

    protected internal override void WhenEnabled()
    {
        base.WhenEnabled();
        ShowValue();
    }

    private void Follow(PointerEvent e)
    {
        if (e.Id is not (-1 or >= 0) || !IsInteractable)
            return;
        // The handle's parent is the track. With a track 200 wide whose Min.X is -100, a pointer
        // at 50 gives 0.75, or 0.25 when the direction is Left. The lower bound on the size avoids
        // dividing by zero.
        var area = (RectTransform)(Handle != null ? Handle.Parent! : Fill != null ? Fill.Parent! : Transform);
        var rect = area.Rect;
        var at = (Raycasts.OnPlane(area, e) - rect.Min) / Vector2.Max(rect.Size, new(0.001f));
        Share = Direction switch { SliderDirection.Right => at.X, SliderDirection.Left => 1 - at.X, SliderDirection.Up => at.Y, _ => 1 - at.Y };
    }

    private void ShowValue()
    {
        var (from, to) = (0f, Share);
        // Growing from the far end, a share of 0.3 spans 0.7 to 1, and the handle stands at 0.7.
        if (Direction is SliderDirection.Left or SliderDirection.Down)
            (from, to) = (1 - to, 1);
        bool upright = Direction is SliderDirection.Up or SliderDirection.Down;
        if (Fill != null)
            Span(Fill, upright, from, to);
        if (Handle != null)
        {
            float at = Direction is SliderDirection.Left or SliderDirection.Down ? from : to;
            Span(Handle, upright, at, at);
        }
    }

    /// <summary>
    /// Sets the anchors of one axis and keeps those of the other.
    /// </summary>
    internal static void Span(RectTransform rect, bool upright, float from, float to)
    {
        rect.AnchorMin = upright ? rect.AnchorMin with { Y = from } : rect.AnchorMin with { X = from };
        rect.AnchorMax = upright ? rect.AnchorMax with { Y = to } : rect.AnchorMax with { X = to };
    }
}
