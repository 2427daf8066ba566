namespace Engine;

/// <summary>Leads references that point into a copied tree to the copies; all others stay as they are.</summary>
public readonly struct CopyMap
{
    private readonly int m_pass;

    internal CopyMap(int pass) => m_pass = pass;

    public T Of<T>(T value)
    {
        if (value is EngineObject o)
            return o.CopyPass == m_pass && o.CopyOfPass is T copy ? copy : value;
        return value;
    }

    /// <summary>Lists belong to their owner, so a copy gets its own.</summary>
    public List<T> Of<T>(List<T> list)
    {
        if (list == null)
            return null!;
        var copy = new List<T>(list.Count);
        foreach (var item in list)
            copy.Add(Of(item));
        return copy;
    }

    public T[] Of<T>(T[] array)
    {
        if (array == null || array.Length == 0)
            return array!;
        var copy = new T[array.Length];
        for (int i = 0; i < copy.Length; i++)
            copy[i] = Of(array[i]);
        return copy;
    }
}
