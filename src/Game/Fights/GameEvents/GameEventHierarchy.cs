namespace Corvane.ZEP.Fights.GameEvents;

/// <summary>An event with the one that caused it.</summary>
public sealed class HierarchyItem(GameEvent gameEvt, HierarchyItem? parentItem)
{
    public readonly GameEvent GameEvent = gameEvt;
    public readonly HierarchyItem? Parent = parentItem;
}

/// <summary>What caused what, among all events since the last one was shown. Goes through them in the order in which they came.</summary>
public sealed class GameEventHierarchy
{
    private readonly Dictionary<GameEvent, HierarchyItem> m_items = [];
    private readonly List<HierarchyItem> m_order = [];

    // Events in the order in which they came, so that a search needn't go through all of them.
    private readonly Dictionary<HierarchyItem, List<GameEvent>> m_children = [];

    public int Count => m_items.Count;

    /// <exception cref="ArgumentException">The event is there already.</exception>
    public void Add(HierarchyItem item)
    {
        m_items.Add(item.GameEvent, item);
        m_order.Add(item);
        if (item.Parent == null)
            return;
        if (!m_children.TryGetValue(item.Parent, out var siblings))
            m_children.Add(item.Parent, siblings = []);
        siblings.Add(item.GameEvent);
    }

    public void Clear()
    {
        m_items.Clear();
        m_order.Clear();
        m_children.Clear();
    }

    /// <summary>All events of a kind, in their order.</summary>
    public IEnumerable<T> GetEvents<T>() where T : class => m_order.Select(static i => i.GameEvent).OfType<T>();

    /// <summary>The nearest of those that led to the event.</summary>
    public GameEvent? GetParentEvent(GameEvent evt, Func<GameEvent, bool> accepts)
    {
        for (var item = m_items.GetValueOrDefault(evt)?.Parent; item != null; item = item.Parent)
        {
            if (accepts(item.GameEvent))
                return item.GameEvent;
        }
        return null;
    }

    public T? GetParentEvent<T>(GameEvent evt) where T : class => GetParentEvent(evt, Is<T>) as T;

    /// <summary>The first event of a kind that nothing led to.</summary>
    public T? GetRootEvent<T>() where T : class => m_order.Find(i => i.Parent == null && Is<T>(i.GameEvent))?.GameEvent as T;

    /// <summary>What the event caused directly.</summary>
    public IEnumerable<GameEvent> GetTriggeredEvents(GameEvent evt, Func<GameEvent, bool> accepts) => ChildrenOf(evt).Where(accepts);

    public IEnumerable<T> GetTriggeredEvents<T>(GameEvent evt) where T : class => ChildrenOf(evt).OfType<T>();

    public IEnumerable<T> GetTriggeredEvents<T>(GameEvent evt, Func<T, bool> accepts) where T : class
        => ChildrenOf(evt).OfType<T>().Where(accepts);

    /// <summary>What came of the event, each followed by what came of it. What isn't accepted hides all that came of it.</summary>
    public IEnumerable<GameEvent> GetTriggeredEventsRecursive(GameEvent evt, Func<GameEvent, bool> accepts)
    {
        foreach (var child in GetTriggeredEvents(evt, accepts))
        {
            yield return child;
            foreach (var later in GetTriggeredEventsRecursive(child, accepts))
                yield return later;
        }
    }

    /// <inheritdoc cref="GetTriggeredEventsRecursive(GameEvent, Func{GameEvent, bool})"/>
    public IEnumerable<T> GetTriggeredEventsRecursive<T>(GameEvent evt) where T : class
        => GetTriggeredEventsRecursive(evt, Is<T>).Cast<T>();

    /// <inheritdoc cref="GetTriggeredEventsRecursive(GameEvent, Func{GameEvent, bool})"/>
    public IEnumerable<T> GetTriggeredEventsRecursive<T>(GameEvent evt, Func<T, bool> accepts) where T : class
        => GetTriggeredEventsRecursive(evt, e => Is<T>(e) && accepts((T)(object)e)).Cast<T>();

    // T may be an interface that only some events have.
    private static bool Is<T>(GameEvent evt) => typeof(T).IsInstanceOfType(evt);

    private IReadOnlyList<GameEvent> ChildrenOf(GameEvent evt)
        => m_items.TryGetValue(evt, out var item) && m_children.TryGetValue(item, out var children) ? children : [];
}
