namespace Corvane.ZEP.Core;

/// <summary>
/// Keeps copies of a template for their next use: inactive and out of the way. Whoever takes one activates and places it.
/// </summary>
public abstract class ScenePool<T> where T : EngineObject
{
    private readonly List<T> m_freeList = [], m_busyList = [];
    private readonly T m_prefab;
    private SceneObject? m_poolGameObject;

    private protected ScenePool(string name, T prefabToInstanciate)
    {
        m_prefab = prefabToInstanciate;
        m_poolGameObject = new(name);
    }

    public IReadOnlyList<T> BusyList => m_busyList;

    public virtual T GetFreeItem(out bool reused)
    {
        m_freeList.RemoveAll(static i => i.Gone());
        reused = m_freeList.Count > 0;
        var item = reused ? m_freeList[0] : m_prefab.Copy();
        if (reused)
            m_freeList.RemoveAt(0);
        m_busyList.Add(item);
        return item;
    }

    public void ReleaseItem(T releasedItem)
    {
        if (!m_busyList.Remove(releasedItem))
        {
            EngineLog.Error($"[{Called}] cannot release {releasedItem.Name} because it is not in busy list");
            return;
        }
        if (releasedItem.Gone())
            return;
        m_freeList.Add(releasedItem);
        var o = ObjectOf(releasedItem);
        o.Active = false;
        if (m_poolGameObject != null)
            o.Transform.SetParent(m_poolGameObject.Transform, keepWorld: false);
    }

    public void ReleaseAllItem()
    {
        while (m_busyList.Count > 0)
            ReleaseItem(m_busyList[^1]);
    }

    /// <summary>Destroys what is free; what is taken stays with its taker.</summary>
    public void Destroy()
    {
        m_poolGameObject.Destroy();
        m_poolGameObject = null;
        m_freeList.Clear();
    }

    private protected abstract string Called { get; }

    private protected abstract SceneObject ObjectOf(T item);
}

/// <summary>Copies of a whole template.</summary>
public class GameObjectPool(string name, SceneObject prefabToInstanciate) : ScenePool<SceneObject>(name, prefabToInstanciate)
{
    private protected override string Called => "ObjectPool";

    private protected override SceneObject ObjectOf(SceneObject item) => item;
}

/// <summary>Copies of a template that are known by one of their components.</summary>
public class ComponentPool<T>(string name, T prefabToInstanciate) : ScenePool<T>(name, prefabToInstanciate) where T : Component
{
    private protected override string Called => "ComponentPool";

    private protected override SceneObject ObjectOf(T item) => item.SceneObject;
}
