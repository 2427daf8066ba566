namespace Engine;

/// <summary>Cuts everything below that is maskable to its own upright rectangle.</summary>
[NeedsRect]
public sealed partial class RectMask : Component
{
    private static int s_tree = 1;

    private RectMask? m_outer;
    private (int, int) m_outerOf;
    private uint m_version;
    private Rect m_rect;
    private Vector4 m_own;

    /// <summary>What is left to see, in the world: x min, y min, x max, y max; with the masks above.</summary>
    public Vector4 Clip
    {
        get
        {
            Settle();
            if (Outer is not { } outer)
                return m_own;
            var other = outer.Clip;
            return new(Math.Max(m_own.X, other.X), Math.Max(m_own.Y, other.Y), Math.Min(m_own.Z, other.Z), Math.Min(m_own.W, other.W));
        }
    }

    private RectMask? Outer
    {
        get
        {
            if (m_outerOf != (s_tree, Canvas.Tree))
            {
                m_outer = !EndsAt(Owner!) && Transform.Parent is { } parent ? Over(parent.Owner!) : null;
                m_outerOf = (s_tree, Canvas.Tree);
            }
            return m_outer;
        }
    }

    /// <summary>
    /// The nearest working mask here or above. What sorts itself, such as the open list of a drop-down, reaches beyond the views
    /// around it.
    /// </summary>
    public static RectMask? Over(SceneObject o)
    {
        for (var at = o.Transform; at is { }; at = at.Parent)
        {
            foreach (var component in at.Owner!.Components)
            {
                if (component is RectMask { Working: true } mask)
                    return mask;
            }
            if (EndsAt(at.Owner!))
                return null;
        }
        return null;
    }

    protected internal override void WhenEnabled() => Changed();

    protected internal override void WhenDisabled() => Changed();

    protected internal override void WhenParentChanged() => s_tree++;

    private static bool EndsAt(SceneObject o)
    {
        foreach (var component in o.Components)
        {
            if (component is Canvas { Working: true, OwnSorting: true })
                return true;
        }
        return false;
    }

    private void Settle()
    {
        var rect = (RectTransform)Transform;
        if (rect.Version == m_version && rect.Rect == m_rect)
            return;
        (m_version, m_rect) = (rect.Version, rect.Rect);
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.WorldCorners(corners);
        var (a, b) = (corners[0], corners[2]);
        m_own = new(Math.Min(a.X, b.X), Math.Min(a.Y, b.Y), Math.Max(a.X, b.X), Math.Max(a.Y, b.Y));
    }

    private void Changed()
    {
        s_tree++;
        Canvas.MarkOrder(this);
    }
}
