namespace Engine;

/// <summary>Arranges the children of its object, and asks for the room that they need.</summary>
[NeedsRect]
public abstract partial class LayoutGroup : Component, ILayoutSized
{
    private readonly LayoutSizes[] m_sizes = [LayoutSizes.None, LayoutSizes.None];
    private Vector4 m_padding;
    private Align m_childAlign = Align.Middle;
    private Vector2 m_placedSize = new(float.NaN);

    /// <summary>Room inside the edges: left, bottom, right, top.</summary>
    [Authored]
    public Vector4 Padding
    {
        get => m_padding;
        set => Set(ref m_padding, value);
    }

    /// <summary>Where children stand in room that they don't fill.</summary>
    [Authored]
    public Align ChildAlign
    {
        get => m_childAlign;
        set => Set(ref m_childAlign, value);
    }

    public virtual int LayoutPriority => 0;

    /// <summary>The active children in their order, without those that are to be ignored.</summary>
    protected IReadOnlyList<RectTransform> Children => ChildList;

    internal List<RectTransform> ChildList { get; } = [];

    protected RectTransform Rectangle => (RectTransform)Transform;

    public LayoutSizes Sizes(int axis) => m_sizes[axis];

    /// <summary>Answers with <see cref="Ask"/> how much room the children need along an axis.</summary>
    protected abstract void Measure(int axis);

    /// <summary>Places the children along an axis; those of the width come first.</summary>
    protected abstract void Place(int axis);

    protected void Ask(int axis, float min, float preferred, float flexible) => m_sizes[axis] = new(min, preferred, flexible, Fills: true);

    /// <summary>What a child asks for; without a wish, the size that it has.</summary>
    protected static LayoutSizes SizesOf(RectTransform child, int axis, out bool sized)
    {
        sized = LayoutSizes.Of(child, axis, out var sizes);
        if (sized)
            return sizes;
        float now = axis == 0 ? child.Rect.Width : child.Rect.Height;
        return new(now, now, 0);
    }

    /// <summary>Puts a child at a distance from the left or upper edge, with a size of its own or a new one.</summary>
    protected static void PlaceChild(RectTransform child, int axis, float from, float? size = null)
    {
        var corner = new Vector2(0, 1);
        if (child.AnchorMin != corner || child.AnchorMax != corner)
        {
            var now = child.Rect.Size;
            child.AnchorMin = child.AnchorMax = corner;
            child.SizeDelta = now;
        }
        var place = child.AnchoredPosition;
        var extent = child.SizeDelta;
        if (axis == 0)
        {
            extent.X = size ?? extent.X;
            place.X = from + extent.X * child.Pivot.X;
        }
        else
        {
            extent.Y = size ?? extent.Y;
            place.Y = -from - extent.Y * (1 - child.Pivot.Y);
        }
        child.SizeDelta = extent;
        child.AnchoredPosition = place;
    }

    /// <summary>Where children begin that leave some room, from the left or upper edge.</summary>
    protected float Start(int axis, float room) => axis == 0
        ? m_padding.X + room * ((int)m_childAlign % 3 * 0.5f)
        : m_padding.W + room * ((int)m_childAlign / 3 * 0.5f);

    /// <summary>The room inside the padding.</summary>
    protected float Inside(int axis) => axis == 0
        ? Rectangle.Rect.Width - m_padding.X - m_padding.Z
        : Rectangle.Rect.Height - m_padding.Y - m_padding.W;

    protected float PaddingOf(int axis) => axis == 0 ? m_padding.X + m_padding.Z : m_padding.Y + m_padding.W;

    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Layout.Mark(this);
    }

    internal void CollectChildren()
    {
        ChildList.Clear();
        for (int i = 0; i < Transform.Count; i++)
        {
            if (Transform[i] is RectTransform { Owner.ActiveInScene: true } child && !(child.Get<LayoutSize>() is { Ignore: true, Working: true }))
                ChildList.Add(child);
        }
    }

    internal void MeasureNow(int axis) => Measure(axis);

    internal void PlaceNow(int axis)
    {
        Place(axis);
        m_placedSize = Rectangle.Rect.Size;
    }

    protected internal override void WhenEnabled() => Layout.Mark(this);

    protected internal override void WhenDisabled() => Layout.Mark(this);

    protected internal override void WhenChildrenChanged() => Layout.Mark(this);

    protected internal override void WhenResized()
    {
        // Sizes that came from the layout itself are no news.
        if (Rectangle.Rect.Size != m_placedSize)
            Layout.Mark(this);
    }
}
