namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Has the renderers below a canvas lie where the canvas lies.</summary>
public sealed partial class RendererSortingOverrider : Component
{
    private readonly List<Renderer> m_renderers = [];

    [Authored] private bool m_collectRenderersOnAwake = true;
    [Authored] private bool m_withChildren = true;

    private Canvas? m_canvas;
    private int m_sortingOrder = -1, m_sortingLayer = -1;

    public void CollectRenderers()
    {
        m_canvas = Get<Canvas>();
        m_renderers.Clear();
        if (m_withChildren)
            SceneObject.AllBelow(m_renderers, inactive: true);
        else
            SceneObject.All(m_renderers);
        m_renderers.RemoveAll(static r => r.Get<RendererSortingOverriderExcluder>() != null);
        m_sortingOrder = m_sortingLayer = -1; // the new ones have their own yet
    }

    public void UpdateRendererSortingOrders()
    {
        if (m_canvas == null)
            return;
        var canvas = Sorting(m_canvas);
        if (canvas.Order == m_sortingOrder && canvas.SortingLayer == m_sortingLayer)
            return;
        (m_sortingOrder, m_sortingLayer) = (canvas.Order, canvas.SortingLayer);
        foreach (var renderer in m_renderers)
        {
            if (renderer != null)
                (renderer.SortingLayer, renderer.Order) = (m_sortingLayer, m_sortingOrder);
        }
    }

    protected override void WhenCreated()
    {
        if (m_collectRenderersOnAwake)
            CollectRenderers();
    }

    protected override void WhenParentChanged() => UpdateRendererSortingOrders();

    protected override void WhenCanvasChanged() => UpdateRendererSortingOrders();

    /// <summary>A canvas without a sorting of its own lies where the one above it does.</summary>
    private static Canvas Sorting(Canvas canvas)
    {
        while (!canvas.OwnSorting && canvas.Transform.Parent != null && Canvas.Over(canvas.Transform.Parent.SceneObject).Is(out Canvas? above))
            canvas = above;
        return canvas;
    }
}

/// <summary>Marks an object whose renderers keep their own sorting.</summary>
public sealed partial class RendererSortingOverriderExcluder : Component;

/// <summary>A sorting written down for whoever wants it.</summary>
public sealed partial class ApplySortingLayer : Component
{
    [Authored] public bool AppliesSortingLayer { get; set; }
    [Authored] public int SortingLayerID { get; set; }
    [Authored] public bool ApplySortingOrder { get; set; }
    [Authored] public int SortingOrder { get; set; }
}
