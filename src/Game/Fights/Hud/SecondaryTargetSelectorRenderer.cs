namespace Corvane.ZEP.Fights.Hud;

/// <summary>Draws an arrow from one place up to another. Its links run towards the target and grow on their way.</summary>
public sealed partial class SecondaryTargetSelectorRenderer : Component
{
    private const int PRECISION = 16;

    private readonly List<SpriteRenderer> m_pool = [];
    private readonly BezierCurve m_curve = new(PRECISION);

    [Authored] private SpriteRenderer m_halvoModel;
    [Authored] private SpriteRenderer m_arrowModel;

    /// <summary>From one link to the next, in units of the world; so for the others.</summary>
    [Authored] private float m_spacing = 0.6f;
    [Authored] private float m_speed = 1;

    /// <summary>So much is left for the head.</summary>
    [Authored] private float m_arrowLength = 0.5f;

    /// <summary>How far below both ends it runs, in units of the world.</summary>
    [Authored] private float m_dip = 0.5f;

    /// <summary>The size of a link at the start.</summary>
    [Authored] private float m_startScale = 0.6f;

    private SpriteRenderer? m_arrow;
    private Vector3 m_start, m_end;
    private float m_progress;

    public void Setup(Vector3 start, Vector3 end)
    {
        if (start == m_start && end == m_end)
            return;
        (m_start, m_end) = (start, end);
        // Along the near edge of the board first, and then straight up.
        float low = Math.Min(start.Y, end.Y) - m_dip;
        var second = Vector3.Lerp(start, end, 0.95f) with { Y = low };
        m_curve.Setup(start, end - Vector3.Normalize(end - second) * m_arrowLength, Vector3.Lerp(start, end, 0.45f) with { Y = low }, second);
    }

    protected override void WhenEnabled() => Show(true);

    protected override void WhenDisabled() => Show(false);

    protected override void EachFrame()
    {
        if (m_arrow == null)
            m_arrow = m_arrowModel.Copy(Transform);
        Place(m_arrow, 1);
        m_progress = (m_progress + Clock.Delta * m_speed) % m_spacing;
        int used = 0;
        for (float at = m_progress; at < m_curve.Length; at += m_spacing)
        {
            if (used == m_pool.Count)
                m_pool.Add(m_halvoModel.Copy(Transform));
            float t = m_curve.At(at);
            Place(m_pool[used], t);
            m_pool[used].Transform.LocalScale = new(float.Lerp(m_startScale, 1, t));
            m_pool[used++].SceneObject.Active = true;
        }
        for (; used < m_pool.Count; used++)
            m_pool[used].SceneObject.Active = false;
    }

    private void Show(bool shown)
    {
        if (m_arrow != null)
            m_arrow.Enabled = shown;
        foreach (var link in m_pool)
        {
            if (link != null)
                link.Enabled = shown;
        }
    }

    private void Place(SpriteRenderer part, float t)
    {
        var way = m_curve.GetTangent(t);
        part.Transform.Position = m_curve.GetPoint(t);
        part.Transform.Euler = new(0, 0, float.RadiansToDegrees(MathF.Atan2(way.Y, way.X)));
    }

    /// <summary>A curve that can be walked along at an even pace.</summary>
    public sealed class BezierCurve(int precision)
    {
        // The length of the curve up to each of its samples.
        private readonly float[] m_lengths = new float[precision + 1];

        private Vector3 m_origin, m_target, m_first, m_second;

        public float Length => m_lengths[^1];

        public void Setup(Vector3 origin, Vector3 target, Vector3 first, Vector3 second)
        {
            (m_origin, m_target, m_first, m_second) = (origin, target, first, second);
            var last = origin;
            for (int i = 1; i < m_lengths.Length; i++)
            {
                var point = GetPoint((float)i / precision);
                m_lengths[i] = m_lengths[i - 1] + Vector3.Distance(last, point);
                last = point;
            }
        }

        public Vector3 GetPoint(float t)
        {
            float u = 1 - t;
            return u * u * u * m_origin + 3 * u * u * t * m_first + 3 * u * t * t * m_second + t * t * t * m_target;
        }

        public Vector3 GetTangent(float t)
        {
            float u = 1 - t;
            return Vector3.Normalize(u * u * (m_first - m_origin) + 2 * u * t * (m_second - m_first) + t * t * (m_target - m_second));
        }

        /// <summary>The parameter of a point so far along the curve; 1 beyond its end.</summary>
        public float At(float length)
        {
            int after = Array.FindIndex(m_lengths, l => l > length);
            return after <= 0 ? 1 : (after - 1 + (length - m_lengths[after - 1]) / (m_lengths[after] - m_lengths[after - 1])) / precision;
        }
    }
}
