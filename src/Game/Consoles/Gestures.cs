namespace Corvane.ZEP.Consoles;

/// <summary>Three fingers rest on the screen for a while.</summary>
internal sealed class HeldFingers
{
    private const int FINGERS = 3;
    private const double SECONDS = 2;

    private double? m_since;

    /// <summary>Once a frame; true in the one in which they have lain long enough.</summary>
    public bool Follow()
    {
        if (InputsManager.GetRealTouchCount() != FINGERS)
        {
            m_since = null;
            return false;
        }
        m_since ??= Clock.Real;
        if (Clock.Real - m_since <= SECONDS)
            return false;
        m_since = double.PositiveInfinity; // only once, however long they stay
        return true;
    }
}

/// <summary>A finger, or the mouse with its button held, draws two circles.</summary>
internal sealed class DrawnCircles
{
    // By hand, the second circle seldom ends where it began.
    private const float CIRCLES = 1.9f;

    // A stroke, as a share of the window's height. Who goes to and fro turns sharper than that from one to the next.
    private const float STROKE = 0.02f, SHARPEST = MathF.PI / 2;

    private Vector2? m_at;
    private Vector2 m_stroke;
    private float m_turned;

    /// <summary>Once a frame; true in the one in which they are done.</summary>
    public bool Follow()
    {
        if (!InputUtility.IsPointerDown || InputsManager.GetRealTouchCount() > 1)
        {
            Forget();
            return false;
        }
        var pointer = InputUtility.PointerPosition;
        m_at ??= pointer;
        var stroke = pointer - m_at.Value;
        if (stroke.Length() < STROKE * Displays.Height)
            return false;
        float turn = MathF.Atan2(m_stroke.X * stroke.Y - m_stroke.Y * stroke.X, Vector2.Dot(m_stroke, stroke));
        m_turned = Math.Abs(turn) > SHARPEST ? 0 : m_turned + turn;
        (m_at, m_stroke) = (pointer, stroke);
        if (Math.Abs(m_turned) < CIRCLES * MathF.Tau)
            return false;
        Forget();
        return true;
    }

    private void Forget() => (m_at, m_stroke, m_turned) = (null, default, 0);
}
