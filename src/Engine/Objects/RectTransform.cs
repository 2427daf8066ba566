namespace Engine;

/// <summary>
/// The place of an interface object: a rectangle tied to its parent's by anchors. Anchors are fractions of the parent's
/// rectangle; the size delta is what the rectangle is larger than the distance of its anchors.
/// </summary>
public sealed partial class RectTransform : Transform
{
    private static readonly List<RectTransform> s_changed = [];

    private Vector2 m_anchorMin = new(0.5f), m_anchorMax = new(0.5f), m_pivot = new(0.5f), m_anchoredPosition, m_sizeDelta = new(100);
    private float m_depth;
    private Vector2 m_size, m_localPlace, m_toldSize;
    private bool m_rectMoved = true, m_listed;

    [Authored]
    public Vector2 AnchorMin
    {
        get => m_anchorMin;
        set => Set(ref m_anchorMin, value);
    }

    [Authored]
    public Vector2 AnchorMax
    {
        get => m_anchorMax;
        set => Set(ref m_anchorMax, value);
    }

    [Authored]
    public Vector2 Pivot
    {
        get => m_pivot;
        set => Set(ref m_pivot, value);
    }

    /// <summary>The pivot's place as seen from its point between the anchors.</summary>
    [Authored]
    public Vector2 AnchoredPosition
    {
        get => m_anchoredPosition;
        set => Set(ref m_anchoredPosition, value);
    }

    [Authored]
    public Vector2 SizeDelta
    {
        get => m_sizeDelta;
        set => Set(ref m_sizeDelta, value);
    }

    /// <summary>The lower left corner as seen from the lower left anchor.</summary>
    public Vector2 OffsetMin
    {
        get => m_anchoredPosition - m_sizeDelta * m_pivot;
        set
        {
            var moved = value - OffsetMin;
            m_sizeDelta -= moved;
            Set(ref m_anchoredPosition, m_anchoredPosition + moved * (Vector2.One - m_pivot), always: true);
        }
    }

    /// <summary>The upper right corner as seen from the upper right anchor.</summary>
    public Vector2 OffsetMax
    {
        get => m_anchoredPosition + m_sizeDelta * (Vector2.One - m_pivot);
        set
        {
            var moved = value - OffsetMax;
            m_sizeDelta += moved;
            Set(ref m_anchoredPosition, m_anchoredPosition + moved * m_pivot, always: true);
        }
    }

    /// <summary>The rectangle in the object's own space, whose origin is the pivot.</summary>
    public Rect Rect
    {
        get
        {
            SettleRect();
            var corner = -m_pivot * m_size;
            return new(corner.X, corner.Y, m_size.X, m_size.Y);
        }
    }

    public override Vector3 LocalPosition
    {
        get
        {
            SettleRect();
            return new(m_localPlace, m_depth);
        }
        set
        {
            SettleRect();
            m_depth = value.Z;
            Set(ref m_anchoredPosition, m_anchoredPosition + new Vector2(value.X, value.Y) - m_localPlace, always: true);
        }
    }

    /// <summary>Called when a rectangle joins or leaves the active ones: groups arrange only those.</summary>
    internal static Action<RectTransform>? Toggled { get; set; }

    /// <summary>Bottom left, top left, top right, bottom right.</summary>
    public void WorldCorners(Span<Vector3> c)
    {
        var r = Rect;
        c[0] = ToWorld(new(r.X, r.Y, 0));
        c[1] = ToWorld(new(r.X, r.Y + r.Height, 0));
        c[2] = ToWorld(new(r.X + r.Width, r.Y + r.Height, 0));
        c[3] = ToWorld(new(r.X + r.Width, r.Y, 0));
    }

    protected internal override void WhenEnabled() => Toggled?.Invoke(this);

    protected internal override void WhenDisabled() => Toggled?.Invoke(this);

    internal override void CopyPose(Transform from)
    {
        base.CopyPose(from);
        if (from is not RectTransform other)
            return;
        (m_anchorMin, m_anchorMax, m_pivot) = (other.m_anchorMin, other.m_anchorMax, other.m_pivot);
        (m_anchoredPosition, m_sizeDelta, m_depth) = (other.m_anchoredPosition, other.m_sizeDelta, other.m_depth);
    }

    internal override void ParentRectChanged() => MarkRect();

    /// <summary>
    /// Tells the components of every rectangle whose size has changed since they were last told. Who is told may change
    /// sizes again: those wait for the next call, and the answer is true.
    /// </summary>
    internal static bool TellResized()
    {
        int count = s_changed.Count;
        for (int i = 0; i < count; i++)
        {
            var rect = s_changed[i];
            rect.m_listed = false;
            if (rect.IsDead || !rect.Owner!.ActiveInScene)
                continue;
            rect.SettleRect();
            if (rect.m_toldSize == rect.m_size)
                continue;
            rect.m_toldSize = rect.m_size;
            Lifecycle.Tell(rect.Owner, static c => c.WhenResized());
        }
        s_changed.RemoveRange(0, count);
        return s_changed.Count > 0;
    }

    internal static void Reset() => s_changed.Clear();

    /// <summary>Sizes may have changed while the object was inactive.</summary>
    internal void List()
    {
        if (m_listed)
            return;
        m_listed = true;
        s_changed.Add(this);
    }

    private void Set(ref Vector2 field, Vector2 value, bool always = false)
    {
        CheckAlive();
        if (field == value && !always)
            return;
        field = value;
        MarkRect();
    }

    private void MarkRect()
    {
        if (Owner is { ActiveInScene: true })
            List();
        if (m_rectMoved)
            return;
        m_rectMoved = true;
        MarkMoved();
        TellRectChanged();
    }

    private void SettleRect()
    {
        if (!m_rectMoved)
            return;
        m_rectMoved = false;
        var parent = Above is RectTransform above ? above.Rect : default;
        m_size = parent.Size * (m_anchorMax - m_anchorMin) + m_sizeDelta;
        m_localPlace = parent.Min + parent.Size * (m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot) + m_anchoredPosition;
    }
}
