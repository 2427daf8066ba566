using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// Keeps card views for their next use. A reused one comes back as it was left: inactive and under the pool; who takes it gives it a
/// parent and a card, and activates it.
/// </summary>
public sealed class CardViewPool
{
    private readonly Dictionary<CardType, List<CardView>> m_pool = [], m_busy = [];
    private SceneObject? m_poolGameObject;

    public CardViewPool(string name)
    {
        m_poolGameObject = new(name);
        foreach (var type in Enum.GetValues<CardType>())
        {
            m_pool.Add(type, []);
            m_busy.Add(type, []);
        }
    }

    public IReadOnlyDictionary<CardType, List<CardView>> BusyPool => m_busy;

    public List<CardView> BusyPoolToList => [.. m_busy.Values.SelectMany(static v => v)];

    /// <param name="cardType">Each kind of card has a template of its own.</param>
    /// <param name="reused">False for a new view, to which handlers are attached once.</param>
    public CardView GetFreeItem(CardType cardType, out bool reused)
    {
        var free = m_pool[cardType];
        free.RemoveAll(static v => v == null);
        reused = free.Count > 0;
        var view = reused ? free[0] : ZepMain.PrefabFactory!.GetCardPrefab(cardType).Copy();
        if (reused)
            free.RemoveAt(0);
        m_busy[cardType].Add(view);
        return view;
    }

    public void ReleaseItem(CardView releasedItem)
    {
        var type = m_busy.FirstOrDefault(b => b.Value.Contains(releasedItem));
        if (type.Value == null)
            EngineLog.Error($"[CardViewPool] cannot release {(releasedItem == null ? "a destroyed card" : releasedItem.Name)} because it is not in busy list");
        else
            Release(type.Key, releasedItem);
    }

    public void ReleaseAllItem()
    {
        foreach (var (type, views) in m_busy)
        {
            foreach (var view in views.ToArray())
                Release(type, view);
        }
    }

    /// <summary>Destroys what is free; what is taken stays with its taker.</summary>
    public void Destroy()
    {
        m_poolGameObject.Destroy();
        m_poolGameObject = null;
    }

    public void LogPool() => EngineLog.Info(string.Join('\n', m_pool.Select(static p => $"{p.Key} : {p.Value.Count}")));

    private void Release(CardType type, CardView view)
    {
        m_busy[type].Remove(view);
        if (view == null)
            return; // destroyed by its taker
        m_pool[type].Add(view);
        view.SceneObject.Active = false;
        if (m_poolGameObject != null)
            view.Transform.SetParent(m_poolGameObject.Transform, keepWorld: false);
    }
}
