namespace Engine;

/// <summary>What of a graphic is to be made again.</summary>
[Flags]
public enum Dirt
{
    Vertices = 1,
    Material = 2,
    Layout = 4,
    All = 7,
}

/// <summary>A step that rewrites a graphic's vertices each time they are built; it stands beside the graphic.</summary>
public interface IMeshEffect : IComponent
{
    void Change(MeshBuilder mesh);
}

/// <summary>Something flat to see on a canvas. Its vertices are kept until it is dirty.</summary>
[NeedsRect]
public abstract partial class Graphic : Component
{
    private readonly MeshBuilder m_mesh = new();
    private Colour m_colour = Colour.White;
    private Material? m_material;
    private bool m_maskable = true, m_takesPointer = true;
    private Canvas? m_canvas;
    private int m_canvasOf, m_fade;
    private Rect m_builtRect;

    [Authored]
    public Colour Colour
    {
        get => m_colour;
        set
        {
            if (m_colour.ToVector() == value.ToVector())
                return;
            m_colour = value;
            Dirty(Dirt.Vertices);
        }
    }

    /// <summary>The shared material; null is that of all interfaces. Who changes it copies it first.</summary>
    [Authored]
    public Material? Material
    {
        get => m_material;
        set
        {
            if (ReferenceEquals(m_material, value))
                return;
            m_material = value;
            Dirty(Dirt.Material);
        }
    }

    /// <summary>Whether masks above cut it.</summary>
    [Authored]
    public bool Maskable
    {
        get => m_maskable;
        set
        {
            if (m_maskable == value)
                return;
            m_maskable = value;
            Engine.Canvas.MarkOrder(this);
        }
    }

    [Authored]
    public bool TakesPointer
    {
        get => m_takesPointer;
        set => m_takesPointer = value;
    }

    /// <summary>The nearest canvas above.</summary>
    public Canvas? Canvas
    {
        get
        {
            if (m_canvasOf != Engine.Canvas.Tree)
            {
                m_canvas = Engine.Canvas.Over(SceneObject);
                m_canvasOf = Engine.Canvas.Tree;
            }
            return m_canvas;
        }
    }

    public RectTransform Rectangle => (RectTransform)Transform;

    /// <summary>What it is drawn with besides its material.</summary>
    protected internal virtual Texture DrawnTexture => Texture.White;

    internal MeshBuilder Mesh => m_mesh;

    /// <summary>Round all its vertices, in the object's own space.</summary>
    internal Box MeshBox { get; private set; } = Box.Empty;

    internal Dirt Dirt { get; private set; } = Dirt.All;

    internal Material DrawnMaterial => m_material == null ? UsualMaterial : m_material;

    /// <summary>What it is drawn with when it was given no material.</summary>
    protected internal virtual Material UsualMaterial => Material.Ui;

    /// <summary>A small way in the world that puts it on whole pixels.</summary>
    internal Vector3 Nudge { get; private protected set; }

    /// <summary>Nothing of it would be seen.</summary>
    internal bool Invisible => m_colour.A <= 0 && m_material is null;

    internal bool NeedsBuild => (Dirt & Dirt.Vertices) != 0 || Rectangle.Rect != m_builtRect;

    /// <summary>Has the graphic made again before it is drawn.</summary>
    public void Dirty(Dirt what)
    {
        if ((what & Dirt.Layout) != 0)
            Layout.Mark(this);
        Dirt |= what;
    }

    /// <summary>Fades to another colour, with its alpha or without; a later fade takes over.</summary>
    public void FadeTo(Colour c, float seconds, bool unscaled, bool alpha)
    {
        Tween.Cancel(m_fade);
        if (!alpha)
            c = c.WithAlpha(Colour.A);
        if (seconds <= 0)
            Colour = c;
        else
            m_fade = Tween.Colour(this, c, seconds, new TweenOptions { Unscaled = unscaled });
    }

    /// <summary>Whether a point of the object's own space counts as a hit; the whole rectangle does.</summary>
    public virtual bool Hits(Vector2 point) => Rectangle.Rect.Contains(point);

    /// <summary>Writes the vertices in the object's own space; a plain rectangle unless overridden.</summary>
    protected virtual void Build(MeshBuilder into)
    {
        var rect = Rectangle.Rect;
        into.AddQuad(rect.Min, rect.Max, Vector2.Zero, Vector2.One, m_colour);
    }

    /// <summary>Told when the graphic moved or the screen's density, in pixels a canvas unit, changed.</summary>
    internal virtual void SeeFrom(Canvas canvas, float density)
    {
    }

    /// <summary>Set while it moves and wants to be told when it rests.</summary>
    internal bool Settling { get; private protected set; }

    internal virtual void Settle(Canvas canvas)
    {
    }

    internal void Clean() => Dirt = 0;

    /// <summary>Builds the vertices and lets the effects beside it rewrite them.</summary>
    internal void Rebuild()
    {
        m_mesh.Clear();
        m_builtRect = Rectangle.Rect;
        try
        {
            Build(m_mesh);
            foreach (var component in SceneObject.Components)
            {
                if (component is IMeshEffect effect && component.Working)
                    effect.Change(m_mesh);
            }
        }
        catch (Exception e)
        {
            EngineLog.Error($"{GetType().Name} on '{Name}' can't be drawn", e);
            m_mesh.Clear();
        }
        var box = Box.Empty;
        foreach (ref readonly var vertex in m_mesh.Vertices)
            box = box.With(new Vector2(vertex.Place.X, vertex.Place.Y));
        MeshBox = box;
    }

    protected internal override void WhenCreated()
    {
        if (Transform is not RectTransform)
            throw new InvalidOperationException($"'{Name}' can't show a {GetType().Name}: it was made without a rectangle.");
    }

    protected internal override void WhenParentChanged() => m_canvasOf = 0;

    protected internal override void WhenEnabled()
    {
        Dirt = Dirt.All;
        Layout.Mark(this);
        Engine.Canvas.MarkOrder(this);
    }
}
