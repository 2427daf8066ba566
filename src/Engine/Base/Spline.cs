namespace Engine;

/// <summary>
/// A smooth line through points (uniform Catmull-Rom), walked at constant speed. The first and last point only give the line its
/// direction there: the line runs from the second to the last but one.
/// </summary>
public sealed class Spline
{
    private const int SAMPLES = 24;

    private readonly Vector3[] m_points;

    // The length of the line up to each sample.
    private readonly float[] m_lengths;

    public Spline(params ReadOnlySpan<Vector3> points)
    {
        if (points.Length < 4)
            throw new ArgumentException($"A spline needs four points, not {points.Length}.", nameof(points));
        m_points = points.ToArray();
        m_lengths = new float[Sections * SAMPLES + 1];
        var last = Place(0);
        for (int i = 1; i < m_lengths.Length; i++)
        {
            var next = Place((float)i / SAMPLES);
            m_lengths[i] = m_lengths[i - 1] + Vector3.Distance(last, next);
            last = next;
        }
    }

    public int Sections => m_points.Length - 3;

    public float Length => m_lengths[^1];

    /// <summary>The point after a share of the whole length, from 0 to 1.</summary>
    public Vector3 At(float ratio)
    {
        float length = Math.Clamp(ratio, 0, 1) * Length;
        int next = Array.BinarySearch(m_lengths, length);
        if (next < 0)
            next = ~next;
        if (next == 0)
            return Place(0);
        next = Math.Min(next, m_lengths.Length - 1);
        float from = m_lengths[next - 1], span = m_lengths[next] - from;
        return Place((next - 1 + (span > 0 ? (length - from) / span : 0)) / SAMPLES);
    }

    private Vector3 Place(float section)
    {
        int i = Math.Min((int)section, Sections - 1);
        float t = section - i, t2 = t * t, t3 = t2 * t;
        Vector3 a = m_points[i], b = m_points[i + 1], c = m_points[i + 2], d = m_points[i + 3];
        return 0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t2 + (3 * b - a - 3 * c + d) * t3);
    }
}
