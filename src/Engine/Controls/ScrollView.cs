namespace Engine;

/// <summary>Shows a part of something larger, which is dragged, thrown or scrolled.</summary>
public partial class ScrollView : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IScroll, ILayoutSized
{
    /// <summary>What remains of a throw's speed after a second.</summary>
    private const float SLOWING = 0.05f;

    /// <summary>Seconds in which content that was pulled too far comes back.</summary>
    private const float RETURN = 0.12f;

    private Vector2 m_speed, m_grip, m_last;
    private bool m_dragged;
    private float m_contentHeight;

    [Authored]
    public event Action<Vector2>? Changed;

    [Authored]
    public RectTransform? Content { get; set; }

    /// <summary>What the content is seen through; this object unless another is named.</summary>
    [Authored]
    public RectTransform? Viewport { get; set; }

    [Authored]
    public bool Sideways { get; set; }

    [Authored]
    public bool Upright { get; set; } = true;

    /// <summary>Units for a line of the wheel.</summary>
    [Authored]
    public float WheelStep { get; set; } = 90;

    /// <summary>In a row or column it is as high as its content, but no higher than this; with 0 it says nothing.</summary>
    [Authored]
    public float MaxHeight { get; set; }

    [Authored]
    public Scrollbar? VerticalBar { get; set; }

    [Authored]
    public Scrollbar? HorizontalBar { get; set; }

    /// <summary>1 at the top, 0 at the bottom; a value that is no number is ignored.</summary>
    public float Vertical
    {
        get => Position.Y;
        set => Position = Position with { Y = value };
    }

    /// <summary>How much of the content lies below what is seen, in its view's units.</summary>
    public float Below => Math.Max(0, Offset.Y);

    /// <summary>0 at the left, 1 at the right.</summary>
    public float Horizontal
    {
        get => Position.X;
        set => Position = Position with { X = value };
    }

    public Vector2 Position
    {
        get
        {
            var (room, offset) = (Room, Offset);
            return new(room.X > 0 ? Math.Clamp(offset.X / room.X, 0, 1) : 0, room.Y > 0 ? Math.Clamp(offset.Y / room.Y, 0, 1) : 1);
        }
        set
        {
            if (float.IsNaN(value.X) || float.IsNaN(value.Y) || Content == null)
                return;
            m_speed = default;
            MoveBy(Room * Vector2.Clamp(value, Vector2.Zero, Vector2.One) - Offset);
        }
    }

    /// <summary>The part that is seen, in the viewport's own space.</summary>
    internal Rect Seen => View.Rect;

    /// <summary>Whether a pointer is where the content is seen.</summary>
    internal bool Sees(PointerEvent e) => View.Rect.Contains(Raycasts.OnPlane(View, e));

    /// <summary>Lets somebody else change the content; a drag or a throw goes on as if nothing had moved.</summary>
    internal void Rearrange(Action change)
    {
        var before = Offset;
        change();
        m_last += Offset - before;
    }

    private RectTransform View => Viewport != null ? Viewport : (RectTransform)Transform;

    /// <summary>How much longer the content is than what is seen.</summary>
    private Vector2 Room => Content == null ? default : Vector2.Max(Content.Rect.Size - View.Rect.Size, Vector2.Zero);

    /// <summary>How far the seen part lies from the content's lower left corner.</summary>
    private Vector2 Offset
    {
        get
        {
            if (Content == null)
                return default;
            var corner = Content.Rect.Min * Flat(Content.LocalScale) + Flat(Content.LocalPosition);
            var offset = View.Rect.Min - corner;

            // Shorter content stays at the upper left corner.
            var size = Content.Rect.Size - View.Rect.Size;
            return size.Y < 0 ? offset with { Y = offset.Y - size.Y } : offset;
        }
    }

    int ILayoutSized.LayoutPriority => 0;

    LayoutSizes ILayoutSized.Sizes(int axis) => axis == 1 && MaxHeight > 0 ? new(-1, Math.Min(m_contentHeight, MaxHeight)) : LayoutSizes.None;

    public void PotentialDrag(PointerEvent e) => m_speed = default;

    public void BeginDrag(PointerEvent e)
    {
        m_dragged = true;
        m_grip = Raycasts.OnPlane(View, e);
        m_last = Offset;
    }

    public void Drag(PointerEvent e)
    {
        if (!m_dragged || Content == null)
            return;
        var now = Raycasts.OnPlane(View, e);
        var way = Allowed(m_grip - now);
        m_grip = now;

        // Beyond the ends it follows only half the way.
        var beyond = Offset - Vector2.Clamp(Offset, Vector2.Zero, Room);
        if (beyond.X * way.X > 0)
            way.X /= 2;
        if (beyond.Y * way.Y > 0)
            way.Y /= 2;
        MoveBy(way);
    }

    public void EndDrag(PointerEvent e) => m_dragged = false;

    public void Scroll(PointerEvent e)
    {
        m_speed = default;
        var way = Allowed(Upright ? e.Scroll : new(-e.Scroll.Y, 0)) * WheelStep;
        MoveBy(Vector2.Clamp(Offset + way, Vector2.Zero, Room) - Offset);
    }

    protected internal override void WhenEnabled()
    {
        if (VerticalBar != null)
            VerticalBar.Changed += SetVertical;
        if (HorizontalBar != null)
            HorizontalBar.Changed += SetHorizontal;
    }

    protected internal override void WhenDisabled()
    {
        m_dragged = false;
        m_speed = default;
        if (VerticalBar != null)
            VerticalBar.Changed -= SetVertical;
        if (HorizontalBar != null)
            HorizontalBar.Changed -= SetHorizontal;
    }

    protected internal override void LateFrame()
    {
        if (Content == null)
            return;
        if (MaxHeight > 0 && m_contentHeight != Content.Rect.Height)
        {
            m_contentHeight = Content.Rect.Height;
            Layout.Mark(this);
        }
        float delta = Math.Max(Clock.DeltaUnscaled, 0.001f);
        if (m_dragged)
        {
            m_speed = Vector2.Lerp(m_speed, (Offset - m_last) / delta, Math.Min(1, 10 * delta));
            m_last = Offset;
        }
        else
        {
            Glide(delta);
        }
        ShowBars();
    }

    private void Glide(float delta)
    {
        var beyond = Offset - Vector2.Clamp(Offset, Vector2.Zero, Room);
        if (beyond != default)
        {
            m_speed = default;
            MoveBy(beyond.Length() < 0.5f ? -beyond : -beyond * Math.Min(1, delta / RETURN));
            return;
        }
        if (m_speed.Length() < 5)
        {
            m_speed = default;
            return;
        }
        MoveBy(m_speed * delta);
        m_speed *= MathF.Pow(SLOWING, delta);
    }

    private void MoveBy(Vector2 way)
    {
        if (way == default || Content == null)
            return;
        Content.AnchoredPosition -= way;
        Changed?.Invoke(Position);
    }

    private void ShowBars()
    {
        Show(VerticalBar, View.Rect.Height, Content!.Rect.Height, Position.Y, SetVertical);
        Show(HorizontalBar, View.Rect.Width, Content.Rect.Width, Position.X, SetHorizontal);

        static void Show(Scrollbar? bar, float seen, float whole, float value, Action<float> listener)
        {
            if (bar == null)
                return;
            bar.SceneObject.Active = whole > seen + 0.5f;
            bar.Size = whole > 0 ? seen / whole : 1;
            bar.Changed -= listener; // the bar follows; it doesn't lead
            bar.Value = value;
            bar.Changed += listener;
        }
    }

    private void SetVertical(float value) => Vertical = value;

    private void SetHorizontal(float value) => Horizontal = value;

    private Vector2 Allowed(Vector2 way) => new(Sideways ? way.X : 0, Upright ? way.Y : 0);

    private static Vector2 Flat(Vector3 v) => new(v.X, v.Y);
}
