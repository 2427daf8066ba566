using System.Numerics;

namespace Engine;

/// <summary>Where a canvas lies.</summary>
public enum CanvasKind
{
    /// <summary>Fills the view of its camera.</summary>
    Screen,

    /// <summary>Stands in the world like anything else.</summary>
    World,

    /// <summary>In pixels of the window, above all cameras.</summary>
    Overlay,
}

/// <summary>
/// Draws the graphics below it, in the order of the tree. A canvas below another one sorts with it unless it has a sorting of its own.
/// </summary>
public sealed partial class Canvas : Component
{
    private static readonly List<Canvas> s_working = [];

    private CanvasKind m_kind = CanvasKind.World;
    private Camera? m_camera;
    private Vector2 m_reference = new(2732, 1536);
    private float m_planeDistance = 100, m_pixelsPerUnit = 100;
    private bool m_ownSorting, m_pixelPerfect, m_takesPointer = true;
    private int m_sortingLayer, m_order;

    public Canvas() => Sheet = new(this);

    [Authored]
    public CanvasKind Kind
    {
        get => m_kind;
        set => Set(ref m_kind, value);
    }

    /// <summary>The camera whose view a screen canvas fills; without one, the main camera's.</summary>
    [Authored]
    public Camera? Camera
    {
        get => m_camera;
        set => Set(ref m_camera, value);
    }

    /// <summary>The size of a screen canvas in its own units: the height always holds, the width follows the window.</summary>
    [Authored]
    public Vector2 Reference
    {
        get => m_reference;
        set => m_reference = value;
    }

    /// <summary>How far a screen canvas lies from its camera.</summary>
    [Authored]
    public float PlaneDistance
    {
        get => m_planeDistance;
        set => m_planeDistance = value;
    }

    /// <summary>How many pixels of a sprite are one unit of the world.</summary>
    [Authored]
    public float PixelsPerUnit
    {
        get => m_pixelsPerUnit;
        set => m_pixelsPerUnit = value;
    }

    /// <summary>Lets a canvas below another one sort by its own layer and order.</summary>
    [Authored]
    public bool OwnSorting
    {
        get => m_ownSorting;
        set => Set(ref m_ownSorting, value);
    }

    [Authored]
    public int SortingLayer
    {
        get => m_sortingLayer;
        set => Set(ref m_sortingLayer, value);
    }

    [Authored]
    public int Order
    {
        get => m_order;
        set => Set(ref m_order, value);
    }

    [Authored]
    public bool PixelPerfect
    {
        get => m_pixelPerfect;
        set => Set(ref m_pixelPerfect, value);
    }

    /// <summary>Whether anything on it can be hit.</summary>
    [Authored]
    public bool TakesPointer
    {
        get => m_takesPointer;
        set => m_takesPointer = value;
    }

    /// <summary>Sorts by its own layer and order: no canvas above, or one that it doesn't follow.</summary>
    internal bool SortsItself => m_ownSorting || Transform.Parent is not { } parent || Over(parent.Owner!) == null;

    internal CanvasSheet Sheet { get; }

    /// <summary>Another number when any canvas comes, goes or moves, so that graphics look for theirs anew.</summary>
    internal static int Tree { get; private set; } = 1;

    /// <summary>The nearest working canvas here or above.</summary>
    public static Canvas? Over(SceneObject o)
    {
        for (var at = o.Transform; at is { }; at = at.Parent)
        {
            foreach (var component in at.Owner!.Components)
            {
                if (component is Canvas { Working: true } canvas)
                    return canvas;
            }
        }
        return null;
    }

    /// <summary>Below a component, something came, went or changed places.</summary>
    internal static void MarkOrder(Component component)
    {
        for (var at = component.Owner!.Transform; at is { }; at = at.Parent)
        {
            foreach (var other in at.Owner!.Components)
            {
                if (other is not Canvas canvas)
                    continue;
                canvas.Sheet.OrderDirty = true;
                if (canvas.m_ownSorting)
                    return;
            }
        }
    }

    internal static void Reset()
    {
        s_working.Clear();
        Layout.Reset();
        RectTransform.ChildrenChanged = static rect => MarkOrder(rect);
    }

    /// <summary>The frame's step: canvases fit their cameras, the layout comes to rest, and what changed is built again.</summary>
    internal static void Update()
    {
        foreach (var canvas in s_working)
            canvas.FitView();
        Layout.Run();
        foreach (var canvas in s_working)
        {
            if (canvas.Working && canvas.SortsItself)
                canvas.Sheet.Update(canvas.Density);
        }
    }

    protected internal override void WhenEnabled()
    {
        s_working.Add(this);
        Changed();
    }

    protected internal override void WhenDisabled()
    {
        s_working.Remove(this);
        Changed();
    }

    protected internal override void WhenParentChanged()
    {
        Tree++;
        Sheet.OrderDirty = true;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        if (Created)
            Changed();
    }

    /// <summary>Whoever sorts with this canvas, above or below, is told.</summary>
    private void Changed()
    {
        Tree++;
        Sheet.OrderDirty = true;
        if (Transform.Parent is { } parent)
            MarkOrder(parent);
        Lifecycle.TellBelow(SceneObject, static c => c.WhenCanvasChanged());
    }
}
