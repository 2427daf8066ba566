/*
 * Polls the keys each frame and glides its object between authored viewpoints. MoveTo only records
 * where a move starts and ends; EachFrame then advances the timer and blends position and rotation
 * along the curve. A key pressed during a move is dropped, not queued.
 */
namespace Corvane.ZEP.Fights.Hud;

/// <summary>For makers: moves its object between viewpoints by the arrow keys, or at once towards one by the numbers of the keypad.</summary>
public sealed partial class CamMenuMovement : Component
{
    private static readonly Key[] s_numbers = [Key.Keypad0, Key.Keypad1, Key.Keypad2, Key.Keypad3];

    [Authored] private List<Transform> m_points = [];

    /// <summary>Progress in a second.</summary>
    [Authored] private float m_speed = 1;
    [Authored] private Curve m_animationCurve = new(new(0, 0, 0, 0), new(1, 1, 0, 0));

    private int m_currentPoint, m_lastPoint;
    private float m_timer;

    public bool IsMoving { get; private set; }

    /// <summary>
    /// Needs at least one viewpoint: the first is read here, and EachFrame divides by their count
    /// when an arrow is pressed.
    /// </summary>
    protected override void WhenStarted() => (Transform.Position, Transform.Rotation) = (m_points[0].Position, m_points[0].Rotation);

    protected override void EachFrame()
    {
        if (Keys.Down(Key.RightArrow))
            MoveTo((m_currentPoint + 1) % m_points.Count);
        // Adding the count before taking one away keeps the remainder from going negative: with 4
        // points, going left from 0 gives (0 + 4 - 1) % 4 = 3.
        if (Keys.Down(Key.LeftArrow))
            MoveTo((m_currentPoint + m_points.Count - 1) % m_points.Count);
        if (IsMoving)
        {
            m_timer += Clock.Delta * m_speed;
            float way = Math.Clamp(m_animationCurve.At(m_timer), 0, 1);
            var (from, to) = (m_points[m_lastPoint], m_points[m_currentPoint]);
            (Transform.Position, Transform.Rotation) = (Vector3.Lerp(from.Position, to.Position, way), Quaternion.Slerp(from.Rotation, to.Rotation, way));
        }
        for (int i = 0; i < s_numbers.Length; i++)
        {
            if (Keys.Down(s_numbers[i]) && i < m_points.Count)
                MoveTo(i);
        }
        if (m_timer > 1)
            (IsMoving, m_timer) = (false, 0);
    }

    private void MoveTo(int point)
    {
        if (!IsMoving)
            (IsMoving, m_lastPoint, m_currentPoint) = (true, m_currentPoint, point);
    }
}
