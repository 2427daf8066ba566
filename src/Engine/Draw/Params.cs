using System.Numerics;

namespace Engine;

/// <summary>Shader parameters of one renderer, which leave its material alone. Renderers whose values are equal share a batch.</summary>
public sealed class Params
{
    private readonly List<(int Id, object Value)> m_values = [];

    public int Count => m_values.Count;

    public bool Has(int id) => m_values.Exists(v => v.Id == id);

    public void Set(int id, float value) => Put(id, new Vector4(value, 0, 0, 0));

    public void Set(int id, Vector4 value) => Put(id, value);

    public void Set(int id, Colour value) => Put(id, value.ToVector());

    public void Set(int id, Matrix4x4 value) => Put(id, value);

    public void Set(int id, Texture value) => Put(id, value);

    public Vector4 Get(int id) => m_values.Find(v => v.Id == id).Value is Vector4 v ? v : default;

    public Texture? GetTexture(int id) => m_values.Find(v => v.Id == id).Value as Texture;

    public void Remove(int id) => m_values.RemoveAll(v => v.Id == id);

    public void Clear() => m_values.Clear();

    public void CopyTo(Params other)
    {
        other.m_values.Clear();
        other.m_values.AddRange(m_values);
    }

    internal void Apply(ShaderProgram program)
    {
        foreach (var (id, value) in m_values)
            program.Set(id, value);
    }

    internal static bool Same(Params? a, Params? b)
    {
        if (ReferenceEquals(a, b))
            return true;
        int count = a?.Count ?? 0;
        if (count != (b?.Count ?? 0))
            return false;
        for (int i = 0; i < count; i++)
        {
            if (a!.m_values[i].Id != b!.m_values[i].Id || !a.m_values[i].Value.Equals(b.m_values[i].Value))
                return false;
        }
        return true;
    }

    private void Put(int id, object value)
    {
        int at = m_values.FindIndex(v => v.Id >= id);
        if (at >= 0 && m_values[at].Id == id)
            m_values[at] = (id, value);
        else
            m_values.Insert(at < 0 ? m_values.Count : at, (id, value)); // in one order, so that equal sets compare equal
    }
}
