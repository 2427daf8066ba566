/*
 * Cuts renderers in the world to a rectangle of the interface by handing their shader a clip
 * rectangle. A RendererMaskable climbs its parents for the nearest active Renderer2DMaskRect and
 * registers with it through AddClippable. The mask measures its rectangle late in the frame and
 * passes it on through SetClipRect when it has moved, and the maskable writes it into its
 * renderers' parameters. When masks are switched on or off, or objects change parent or canvas,
 * the search runs again. An infinite rectangle stands for no cutting.
 */
namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Something of the world that rectangles of the interface cut.</summary>
public interface IRendererClippable : IComponent
{
    /// <summary>Looks for the mask that now counts.</summary>
    void RecalculateClipping();

    /// <param name="clipRect">What stays to be seen, in the world: x min, y min, x max, y max.</param>
    void SetClipRect(Vector4 clipRect);
}

/// <summary>Cuts the maskable renderers below it to its own rectangle.</summary>
[Last] // after all that moves it
[NeedsRect]
public sealed partial class Renderer2DMaskRect : Component
{
    public static readonly Vector4 INFINITE_CLIP_RECT
        = new(float.NegativeInfinity, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity);

    private const float SAME = 1e-10f;

    /// <summary>
    /// Filled by the maskables themselves through AddClippable, not by the mask's own search.
    /// </summary>
    private readonly List<IRendererClippable> m_clipTargets = [];
    private bool m_shouldRecalculateClipRects;
    private Vector4 m_clipWoldCorner;

    public bool IsActive() => Working;

    public void AddClippable(IRendererClippable? clippable)
    {
        if (clippable.Gone())
            return;
        // A maskable that searches again and finds the same mask comes here repeatedly; it is
        // listed once, but is still sent the current rectangle.
        if (!m_clipTargets.Contains(clippable))
            m_clipTargets.Add(clippable);
        clippable.SetClipRect(m_clipWoldCorner);
    }

    public void RemoveClippable(IRendererClippable? clippable)
    {
        if (clippable.Gone())
            return;
        m_clipTargets.Remove(clippable);
        clippable.SetClipRect(INFINITE_CLIP_RECT);
    }

    /// <summary>Tells the renderers where the rectangle is, if it has moved.</summary>
    public void PerformClipping()
    {
        if (m_shouldRecalculateClipRects)
        {
            m_shouldRecalculateClipRects = false;
            // No finite rectangle is near this one, so the comparison below fails and the targets
            // are told even if nothing moved.
            m_clipWoldCorner = INFINITE_CLIP_RECT;
        }
        Span<Vector3> corners = stackalloc Vector3[4];
        ((RectTransform)Transform).WorldCorners(corners);
        // Opposite corners, lower left and upper right, give x min, y min, x max, y max.
        var rect = new Vector4(corners[0].X, corners[0].Y, corners[2].X, corners[2].Y);
        if (Vector4.DistanceSquared(rect, m_clipWoldCorner) < SAME)
            return;
        foreach (var target in m_clipTargets)
            target.SetClipRect(rect);
        // Kept for the next comparison, and for maskables that join before the rectangle moves
        // again.
        m_clipWoldCorner = rect;
    }

    /// <summary>Has every renderer look for the mask that now counts.</summary>
    public void UpdateTargetsClipping()
    {
        foreach (var target in m_clipTargets.ToArray()) // they leave the list meanwhile
            target.RecalculateClipping();
    }

    protected override void WhenEnabled()
    {
        var below = new List<IRendererClippable>();
        SceneObject.AllBelow(below);
        // Those below may have been registered with a mask higher up; searching again lets them
        // switch to this one if it is now their nearest.
        foreach (var clippable in below)
            clippable.RecalculateClipping();
        m_shouldRecalculateClipRects = true;
    }

    protected override void WhenDisabled()
    {
        // Has to run before the list is cleared, since it walks the list to tell the maskables to
        // look elsewhere.
        UpdateTargetsClipping();
        m_clipTargets.Clear();
    }

    protected override void LateFrame() => PerformClipping();

    protected override void WhenParentChanged() => m_shouldRecalculateClipRects = true;

    protected override void WhenCanvasChanged() => m_shouldRecalculateClipRects = true;
}

/// <summary>Lets the nearest mask above, within the same canvas, cut the renderers of an object.</summary>
public sealed partial class RendererMaskable : Component, IRendererClippable
{
    private static readonly int s_clipRect = Shader.Id("_ClipRect");

    private readonly List<Renderer> m_renderers = [];
    private readonly Params m_propertyBlock = new();

    [Authored] private bool m_includeChildren = true;
    [Authored] private bool m_maskable = true;

    private Renderer2DMaskRect? m_parentMask;
    /// <summary>
    /// The last rectangle received, kept so that renderers collected later can be given it.
    /// </summary>
    private Vector4 m_clipWoldCorner = Renderer2DMaskRect.INFINITE_CLIP_RECT;

    /// <summary>Cuts every renderer below the object too.</summary>
    public bool IncludeChildren
    {
        get => m_includeChildren;
        set
        {
            if (m_includeChildren == value)
                return;
            m_includeChildren = value;
            UpdateRendererList();
        }
    }

    public bool Maskable
    {
        get => m_maskable;
        set
        {
            if (m_maskable == value)
                return;
            m_maskable = value;
            UpdateMaskParent();
        }
    }

    public bool IsActive() => Working;

    public void RecalculateClipping() => UpdateMaskParent();

    public void SetClipRect(Vector4 clipRect)
    {
        m_clipWoldCorner = clipRect;
        Write(clipRect);
    }

    protected override void WhenEnabled() => UpdateMaskParent(); // it may have moved while it was inactive

    /// <summary>
    /// A rectangle that arrived before this found an empty list; UpdateRendererList now writes the
    /// kept one to the renderers it collects.
    /// </summary>
    protected override void WhenStarted() => UpdateRendererList();

    protected override void WhenParentChanged() => UpdateMaskParent();

    protected override void WhenCanvasChanged() => UpdateMaskParent();

    protected override void WhenChildrenChanged()
    {
        if (m_includeChildren)
            UpdateRendererList();
    }

    protected override void WhenDestroyed()
    {
        if (m_parentMask != null)
            m_parentMask.RemoveClippable(this);
    }

    private void UpdateMaskParent()
    {
        var mask = m_maskable && Working ? GetMaskInParent() : null;
        // Leaving the old mask comes before joining the new one: RemoveClippable sets the infinite
        // rectangle, which in the other order would wipe out the one just received.
        if (m_parentMask != null && mask != m_parentMask)
            m_parentMask.RemoveClippable(this);
        if (mask != null)
            mask.AddClippable(this);
        else
            Write(Renderer2DMaskRect.INFINITE_CLIP_RECT);
        m_parentMask = mask;
    }

    /// <summary>
    /// Starts at the parent, so a mask on the object itself doesn't count. The mask is tested
    /// before the canvas at each step, so one on the canvas's own object still cuts, while nothing
    /// above that canvas does. Inactive masks are passed over.
    /// </summary>
    private Renderer2DMaskRect? GetMaskInParent()
    {
        for (var at = Transform.Parent; at != null; at = at.Parent)
        {
            if (at.Get<Renderer2DMaskRect>().Is(out Renderer2DMaskRect? mask) && mask.IsActive())
                return mask;
            if (at.Get<Canvas>() != null)
                return null;
        }
        return null;
    }

    private void UpdateRendererList()
    {
        Write(Renderer2DMaskRect.INFINITE_CLIP_RECT); // for those that leave the list
        m_renderers.Clear();
        if (m_includeChildren)
            SceneObject.AllBelow(m_renderers, inactive: true);
        else if (Get<Renderer>().Is(out Renderer? own))
            m_renderers.Add(own);
        Write(m_clipWoldCorner);
    }

    private void Write(Vector4 clipRect)
    {
        foreach (var renderer in m_renderers)
        {
            // A renderer may have been destroyed since the list was collected.
            if (renderer == null)
                continue;
            // Read first, so that writing the block back keeps the renderer's other parameters;
            // the one block serves them all in turn.
            renderer.Read(m_propertyBlock);
            m_propertyBlock.Set(s_clipRect, clipRect);
            renderer.Write(m_propertyBlock);
        }
    }
}
