namespace Corvane.ZEP.Core;

/// <summary>Keeps plain objects for their next use.</summary>
public sealed class ObjectPool<T> where T : class
{
    private readonly List<T> m_freeList = [], m_busyList = [];

    /// <summary>Makes an item when none is free; it may give none.</summary>
    public Func<T?> CreateItem { get; set; } = static () => null;

    public IReadOnlyList<T> FreeList => m_freeList;
    public IReadOnlyList<T> BusyList => m_busyList;

    public T? GetFreeItem(out bool reused)
    {
        reused = m_freeList.Count > 0;
        var item = reused ? m_freeList[0] : CreateItem();
        if (reused)
            m_freeList.RemoveAt(0);
        if (!item.Gone())
            m_busyList.Add(item);
        return item;
    }

    public void ReleaseItem(T releasedItem)
    {
        if (m_busyList.Remove(releasedItem))
            m_freeList.Add(releasedItem);
    }

    public void ReleaseAllItem()
    {
        while (m_busyList.Count > 0)
            ReleaseItem(m_busyList[^1]);
    }

    /// <summary>Forgets all items.</summary>
    public void Clear()
    {
        m_freeList.Clear();
        m_busyList.Clear();
    }
}
