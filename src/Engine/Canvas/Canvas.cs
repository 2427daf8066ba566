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
[NeedsRect]
public sealed partial class Canvas : Component, IDrawable, IPlane
{
    /// <summary>Half the height that cameras see at rest, for which letters in the world are drawn.</summary>
    private const float USUAL_VIEW = 7.68f;
    private const int ROUNDS = 4;

    private static readonly List<Canvas> s_working = [], s_overlays = [];

    private static bool s_updating;

    private CanvasKind m_kind = CanvasKind.Screen;
    private Camera? m_camera;
    private Vector2 m_reference = new(2732, 1536);
    private float m_planeDistance = 100, m_pixelsPerUnit = 100;
    private bool m_ownSorting, m_pixelPerfect, m_takesPointer = true;
    private int m_sortingLayer, m_order;
    private Canvas? m_above;
    private int m_aboveOf;
    private (uint, float, Vector2, Vector2, float) m_fitted;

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

    /// <summary>The one above all others here; its kind and its camera count for those below.</summary>
    public Canvas Root => Above is { } above ? above.Root : this;

    /// <summary>The one whose layer and order it has: itself, or the nearest above that sorts itself.</summary>
    public Canvas Sorting => SortsItself ? this : Above!.Sorting;

    /// <summary>Sorts by its own layer and order: no canvas above, or one that it doesn't follow.</summary>
    internal bool SortsItself => m_ownSorting || Above is not { };

    internal CanvasSheet Sheet { get; }

    /// <summary>Another number when any canvas comes, goes or moves, so that graphics look for theirs anew.</summary>
    internal static int Tree
    {
        get => Drawing.Planes;
        private set => Drawing.Planes = value;
    }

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

    /// <summary>Sorts parts of the interface by what lies above what: the front one first, and last what is on no canvas.</summary>
    public static IComparer<Component?> FrontFirst { get; } = Comparer<Component?>.Create(static (a, b) => PlaceOf(b).CompareTo(PlaceOf(a)));

    /// <summary>Below a component, something came, went or changed places.</summary>
    internal static void MarkOrder(Component component)
    {
        for (var at = component.Owner?.Transform; at is { }; at = at.Parent)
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
        s_overlays.Clear();
        s_updating = false;
        Layout.Reset();
        GlyphAtlas.Reset();
        Transform.ChildrenChanged = static parent => MarkOrder(parent);
        Drawing.Overlay = DrawOverlays;
        Drawing.FindPlane = Over;
    }

    /// <summary>The frame's step: canvases fit their cameras, the layout comes to rest, and what changed is built again.</summary>
    internal static void Update()
    {
        // Effects and layouts may have a picture drawn, which needs all this too.
        if (s_updating)
            return;
        s_updating = true;
        try
        {
            for (int i = 0; i < s_working.Count; i++)
                s_working[i].FitView();
            Layout.Run();
            int letters;
            int rounds = 0;
            do
            {
                // New letters may push out those of canvases that are done already.
                letters = GlyphAtlas.Generation;
                for (int i = 0; i < s_working.Count; i++)
                    s_working[i].Rebuild();
            }
            while (letters != GlyphAtlas.Generation && ++rounds < ROUNDS);
            FindOverlays();
        }
        finally
        {
            s_updating = false;
        }
    }

    protected internal override void WhenEnabled()
    {
        s_working.Add(this);
        Drawing.Enter(this);
        Changed();
    }

    protected internal override void WhenDisabled()
    {
        s_working.Remove(this);
        Drawing.Leave(this);
        Changed();
    }

    protected internal override void WhenParentChanged()
    {
        Tree++;
        Sheet.OrderDirty = true;
    }

    int IDrawable.DrawingLayer => Owner!.Layer;

    DrawKey IDrawable.Key => Key;

    bool IDrawable.SeenBy(Camera camera) => IsSeenBy(camera) && Sheet.List.VertexCount > 0;

    bool IPlane.IsIn(Camera camera)
    {
        var root = Root;
        return root.m_kind != CanvasKind.Screen || ReferenceEquals(root.ViewCamera, camera);
    }

    internal bool IsSeenBy(Camera camera)
    {
        if (!SortsItself)
            return false;
        var root = Root;
        return root.m_kind == CanvasKind.World || root.m_kind == CanvasKind.Screen && ReferenceEquals(root.ViewCamera, camera);
    }

    void IDrawable.Draw(Painter painter) => painter.Draw(Sheet.List, Matrix4x4.Identity);

    internal DrawKey Key => new(Layers.SortingPlace(m_sortingLayer), m_order, Owner!.Transform.World.M43, false, Owner.Transform.Number);

    private Canvas? Above
    {
        get
        {
            if (m_aboveOf != Tree)
            {
                m_above = Transform.Parent is { } parent ? Over(parent.Owner!) : null;
                m_aboveOf = Tree;
            }
            return m_above;
        }
    }

    internal static List<Canvas> AllWorking => s_working;

    /// <summary>Those above all cameras, the front one last.</summary>
    internal static List<Canvas> Overlays => s_overlays;

    /// <summary>The camera whose picture it is in; null above all cameras.</summary>
    internal Camera? SeenThrough => Root.m_kind == CanvasKind.Overlay ? null : Root.ViewCamera;

    private Camera? ViewCamera => m_camera == null ? Engine.Camera.Main : m_camera;

    /// <summary>Pixels of the screen for a canvas unit.</summary>
    private float Density
    {
        get
        {
            var root = Root;
            return root.m_kind switch
            {
                CanvasKind.Overlay => 1,
                CanvasKind.Screen when root.ViewCamera is { } camera => camera.PixelSize.Y / root.m_reference.Y,
                _ => Window.Height / (2 * USUAL_VIEW) * Transform.VectorToWorld(Vector3.UnitY).Length(),
            };
        }
    }

    private static (int Camera, DrawKey Key, int Number) PlaceOf(Component? part)
    {
        if (part is not { } || Over(part.Owner!) is not { } canvas)
            return (int.MinValue, default, 0);
        Scene.Number();
        canvas = canvas.Sorting;
        return (canvas.SeenThrough is { } camera ? camera.Order : int.MaxValue, canvas.Key, part.Transform.Number);
    }

    private static void FindOverlays()
    {
        Scene.Number(); // what stands later in the tree lies above
        s_overlays.Clear();
        foreach (var canvas in s_working)
        {
            if (canvas.Working && canvas.SortsItself && canvas.Root.m_kind == CanvasKind.Overlay)
                s_overlays.Add(canvas);
        }
        s_overlays.Sort(static (a, b) => a.Key.CompareTo(b.Key));
    }

    private static void DrawOverlays(Painter painter)
    {
        foreach (var canvas in s_overlays)
            painter.Draw(canvas.Sheet.List, Matrix4x4.Identity);
    }

    /// <summary>The way to the nearest whole pixel, in the world; halves go to the even one.</summary>
    internal Vector3 ToWholePixel(Vector3 at)
    {
        var root = Root;
        var camera = root.m_kind == CanvasKind.Overlay ? null : root.ViewCamera;
        var seen = camera is { } ? camera.WorldToScreen(at) : at;
        var whole = new Vector3(MathF.Round(seen.X), MathF.Round(seen.Y), seen.Z);
        return camera is { } ? camera.ScreenToWorld(whole) - at : whole - at;
    }

    private void Rebuild()
    {
        if (Working && SortsItself)
            Sheet.Update(Density);
    }

    /// <summary>Has a screen canvas fill the view, whatever its camera does.</summary>
    private void FitView()
    {
        if (m_kind == CanvasKind.World || Above is { } || Transform is not RectTransform rect)
            return;
        var camera = m_kind == CanvasKind.Screen ? ViewCamera : null;
        if (m_kind == CanvasKind.Screen && camera is not { })
            return;
        var view = camera is { }
            ? (camera.Transform.Version, camera.Size, camera.PixelSize, m_reference, m_planeDistance)
            : (0, 0, new(Window.Width, Window.Height), m_reference, 0);
        if (view == m_fitted)
            return;
        m_fitted = view;
        rect.Pivot = new(0.5f);
        rect.AnchorMax = rect.AnchorMin;
        if (camera is not { })
        {
            rect.SizeDelta = view.Item3;
            rect.Position = new(view.Item3 / 2, 0);
            return;
        }
        float scale = 2 * camera.Size / m_reference.Y;
        rect.SizeDelta = new(m_reference.Y * camera.Aspect, m_reference.Y);
        rect.Rotation = camera.Transform.Rotation;
        rect.Position = camera.Transform.Position + camera.Transform.Forward * m_planeDistance;
        rect.LocalScale = Vector3.One;
        rect.LocalScale = new(scale / rect.WorldScale.Y);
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
        m_fitted = default;
        Sheet.OrderDirty = true;
        if (Transform.Parent is { } parent)
            MarkOrder(parent);
        Lifecycle.TellBelow(SceneObject, static c => c.WhenCanvasChanged());
    }
}
