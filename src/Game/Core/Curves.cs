namespace Corvane.ZEP.Core;

/// <summary>Curves for the parts of a turn, which can be led from one turn to another.</summary>
public sealed class QuaternionCurve(Curve x, Curve y, Curve z, Curve w)
{
    private readonly Curve[] m_parts = [x, y, z, w];

    public Curve X => m_parts[0];
    public Curve Y => m_parts[1];
    public Curve Z => m_parts[2];
    public Curve W => m_parts[3];

    /// <summary>All keys are turned by the start, the last one by the end.</summary>
    public void Transform(Quaternion start, Quaternion end) => CurveParts.Change(m_parts, (key, isLast) =>
    {
        var turned = new Quaternion(key[0], key[1], key[2], key[3]) * (isLast ? end : start);
        (key[0], key[1], key[2], key[3]) = (turned.X, turned.Y, turned.Z, turned.W);
    });
}

/// <summary>Curves for the parts of a place or size, which can be led from one to another.</summary>
public sealed class Vector3Curve(Curve x, Curve y, Curve z)
{
    private readonly Curve[] m_parts = [x, y, z];

    public Curve X => m_parts[0];
    public Curve Y => m_parts[1];
    public Curve Z => m_parts[2];

    /// <summary>Joins all keys with the start, and the last one with the end.</summary>
    public void Transform(Vector3 start, Vector3 end, Func<Vector3, Vector3, Vector3> operation) => CurveParts.Change(m_parts, (key, isLast) =>
    {
        var joined = operation(new(key[0], key[1], key[2]), isLast ? end : start);
        (key[0], key[1], key[2]) = (joined.X, joined.Y, joined.Z);
    });
}

internal static class CurveParts
{
    /// <summary>Changes the values of all curves key by key; times and tangents stay.</summary>
    public static void Change(Curve[] parts, Action<float[], bool> change)
    {
        int count = parts[0].Count;
        if (parts.Any(p => p.Count < count))
            throw new ArgumentException("The curves need the same number of keys.", nameof(parts));
        var keys = Array.ConvertAll(parts, p => Enumerable.Range(0, count).Select(i => p[i]).ToArray());
        float[] values = new float[parts.Length];
        for (int i = 0; i < count; i++)
        {
            for (int part = 0; part < parts.Length; part++)
                values[part] = keys[part][i].Value;
            change(values, i == count - 1);
            for (int part = 0; part < parts.Length; part++)
                keys[part][i] = keys[part][i] with { Value = values[part] };
        }
        for (int part = 0; part < parts.Length; part++)
            parts[part] = new(keys[part]);
    }
}
