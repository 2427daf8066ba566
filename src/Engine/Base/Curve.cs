namespace Engine;

/// <summary>A point of a curve, with the slopes before and after it.</summary>
public readonly record struct CurveKey(float Time, float Value, float In, float Out)
{
    /// <summary>A key without slopes of its own; <see cref="Curve"/> gives it those of straight lines to its neighbours.</summary>
    public CurveKey(float time, float value) : this(time, value, float.NaN, float.NaN)
    {
    }
}

/// <summary>A value over time: cubic pieces between keys, constant outside them. Never changes once made.</summary>
public sealed class Curve
{
    private readonly CurveKey[] m_keys;

    public Curve(params ReadOnlySpan<CurveKey> keys)
    {
        m_keys = keys.ToArray();
        Array.Sort(m_keys, static (a, b) => a.Time.CompareTo(b.Time));
        for (int i = 0; i < m_keys.Length; i++)
        {
            var key = m_keys[i];
            if (float.IsNaN(key.In))
                key = key with { In = i > 0 ? Slope(i - 1) : 0 };
            if (float.IsNaN(key.Out))
                key = key with { Out = i + 1 < m_keys.Length ? Slope(i) : 0 };
            m_keys[i] = key;
        }
    }

    public int Count => m_keys.Length;

    public CurveKey this[int i] => m_keys[i];

    public float At(float t)
    {
        var keys = m_keys;
        if (keys.Length == 0)
            return 0;
        if (!(t > keys[0].Time))
            return keys[0].Value;
        int next = 1;
        while (next < keys.Length && keys[next].Time <= t)
            next++;
        if (next == keys.Length)
            return keys[^1].Value;
        ref readonly var a = ref keys[next - 1];
        ref readonly var b = ref keys[next];
        float span = b.Time - a.Time;
        if (float.IsInfinity(a.Out) || float.IsInfinity(b.In))
            return a.Value; // an endless slope is a step
        float s = (t - a.Time) / span, s2 = s * s, s3 = s2 * s;
        return (2 * s3 - 3 * s2 + 1) * a.Value + (s3 - 2 * s2 + s) * span * a.Out
            + (3 * s2 - 2 * s3) * b.Value + (s3 - s2) * span * b.In;
    }

    private float Slope(int i)
    {
        float span = m_keys[i + 1].Time - m_keys[i].Time;
        return span > 0 ? (m_keys[i + 1].Value - m_keys[i].Value) / span : float.PositiveInfinity;
    }
}
