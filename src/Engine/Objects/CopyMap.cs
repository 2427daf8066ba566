using System.Runtime.CompilerServices;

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

    public Dictionary<TKey, T> Of<TKey, T>(Dictionary<TKey, T> map) where TKey : notnull => Each(map, static (item, m) => m.Of(item));

    public T[] Of<T>(T[] array)
    {
        if (array == null || array.Length == 0)
            return array!;
        var copy = new T[array.Length];
        for (int i = 0; i < copy.Length; i++)
            copy[i] = Of(array[i]);
        return copy;
    }

    /// <summary>Copies a list whose items are cloned or lists themselves.</summary>
    public List<T> Each<T>(List<T> list, Func<T, CopyMap, T> copied)
    {
        if (list == null)
            return null!;
        var copy = new List<T>(list.Count);
        foreach (var item in list)
            copy.Add(copied(item, this));
        return copy;
    }

    public T[] Each<T>(T[] array, Func<T, CopyMap, T> copied)
    {
        if (array == null || array.Length == 0)
            return array!;
        var copy = new T[array.Length];
        for (int i = 0; i < copy.Length; i++)
            copy[i] = copied(array[i], this);
        return copy;
    }

    public Dictionary<TKey, T> Each<TKey, T>(Dictionary<TKey, T> map, Func<T, CopyMap, T> copied) where TKey : notnull
    {
        if (map == null)
            return null!;
        var copy = new Dictionary<TKey, T>(map.Count, map.Comparer);
        foreach (var (key, item) in map)
            copy.Add(key, copied(item, this));
        return copy;
    }

    /// <summary>An authored record belongs to its owner, so a copy gets its own; what isn't one is shared.</summary>
    public T Clone<T>(T value)
    {
        if (value is null or EngineObject)
            return Of(value);
        var record = TypeRecord.Known(value.GetType());
        if (record?.Create == null)
            return value;
        object copy = value is ValueType ? RuntimeHelpers.GetObjectValue(value)! : record.Create();
        for (; record != null; record = record.Base)
            record.Copy?.Invoke(value, copy, this);
        return (T)copy;
    }
}
