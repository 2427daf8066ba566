/*
 * Keeps pairs of id and value sorted by id. Find gives a pair's place or where it would go, and
 * Put overwrites or inserts there, so that no id occurs twice and Same can compare two sets index
 * by index. Changes goes up when the content becomes different, not when an equal value is set
 * again. Apply has to follow the program's Use, which would put the values back.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Shader parameters of one renderer, which leave its material alone. Renderers whose values are equal share a batch.</summary>
public sealed class Params
{
    // In the order of their ids, so that equal sets compare equal.
    private readonly List<(int Id, ShaderValue Value)> m_values = [];

    public int Count => m_values.Count;

    /// <summary>Grows with each value that becomes another.</summary>
    internal int Changes { get; private set; }

    public bool Has(int id) => Find(id) >= 0;

    public void Set(int id, float value) => Put(id, new(value));

    public void Set(int id, Vector4 value) => Put(id, new(value));

    public void Set(int id, Colour value) => Put(id, new(value.ToVector()));

    public void Set(int id, Matrix4x4 value) => Put(id, new(value));

    public void Set(int id, Texture value) => Put(id, new(value));

    public Vector4 Get(int id) => Find(id) is >= 0 and var at ? m_values[at].Value.Vector : default;

    public Texture? GetTexture(int id) => Find(id) is >= 0 and var at ? m_values[at].Value.Texture : null;

    public void Remove(int id)
    {
        int at = Find(id);
        if (at < 0)
            return;
        m_values.RemoveAt(at);
        Changes++;
    }

    public void Clear()
    {
        if (Count > 0)
            Changes++;
        m_values.Clear();
    }

    public void CopyTo(Params other)
    {
        // Emptying the other's list would otherwise empty this one before it is read.
        if (ReferenceEquals(this, other))
            return;
        // Compared while the other still has its old values; an equal copy leaves its count of
        // changes alone.
        if (!Same(this, other))
            other.Changes++;
        other.m_values.Clear();
        other.m_values.AddRange(m_values);
    }

    internal void Apply(ShaderProgram program)
    {
        foreach (ref readonly var value in CollectionsMarshal.AsSpan(m_values))
            program.Set(value.Id, value.Value);
    }

    internal static bool Same(Params? a, Params? b)
    {
        if (ReferenceEquals(a, b))
            return true;
        // Null counts as an empty set. Past the next check a count above 0 means that neither is
        // null.
        int count = a?.Count ?? 0;
        if (count != (b?.Count ?? 0))
            return false;
        for (int i = 0; i < count; i++)
        {
            if (a!.m_values[i].Id != b!.m_values[i].Id || a.m_values[i].Value != b.m_values[i].Value)
                return false;
        }
        return true;
    }

    /// <summary>Where the parameter stands; below 0, the complement of where it would.</summary>
    private int Find(int id)
    {
        int at = 0;
        while (at < m_values.Count && m_values[at].Id < id)
            at++;
        // With ids 3 and 7, looking for 7 gives 1, while 5 gives ~1, which is -2, and ~(-2) is the
        // place 1 to insert at. Place 0 becomes -1, so a miss is below 0 even there.
        return at < m_values.Count && m_values[at].Id == id ? at : ~at;
    }

    private void Put(int id, in ShaderValue value)
    {
        int at = Find(id);
        if (at < 0 || m_values[at].Value != value)
            Changes++;
        if (at >= 0)
            m_values[at] = (id, value);
        else
            m_values.Insert(~at, (id, value));
    }
}
