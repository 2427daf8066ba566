namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Asks for the room of its largest child, and leaves the children where they are.</summary>
public sealed partial class StaticLayoutGroup : LayoutGroup
{
    protected override void Measure(int axis)
    {
        float min = 0, preferred = 0, flexible = 0;
        foreach (var child in Children)
        {
            var sizes = SizesOf(child, axis, out _);
            min = Math.Max(min, sizes.Min);
            preferred = Math.Max(preferred, sizes.Preferred);
            flexible = Math.Max(flexible, sizes.Flexible);
        }
        Ask(axis, min, preferred, flexible);
    }

    protected override void Place(int axis)
    {
    }
}

/// <summary>Shows as many separators as are wanted; the others are copies of the first.</summary>
public partial class SeparatorLayout : Component
{
    [Authored]
    private List<SceneObject> m_elements = [];

    public void SetNbElement(int count)
    {
        while (m_elements.Count < count)
            m_elements.Add(m_elements[0].Copy(Transform));
        for (int i = 0; i < m_elements.Count; i++)
            m_elements[i].Active = i < count;
    }
}

public sealed partial class GridSeparatorLayout : SeparatorLayout
{
    [Authored]
    private Grid m_layout;

    /// <summary>The number of columns or rows, as the grid is limited by.</summary>
    public void SetsetConstraint(int count) => m_layout.Count = count;

    public void SetSpace(Vector2 spacing) => m_layout.Spacing = spacing;
}

public sealed partial class HorizontalOrVerticalSeparatorLayout : SeparatorLayout
{
    [Authored]
    private LineGroup m_layout;

    public void SetSpace(float spacing) => m_layout.Spacing = spacing;
}

/// <summary>Children on a circle, counter-clockwise from the right.</summary>
public sealed partial class CircularLayout : Component
{
    [Authored]
    private float m_radius = 200;

    // In radians.
    [Authored]
    private float m_startRotationOffset, m_rotationOffset;

    [Authored]
    public float Rotation
    {
        get => m_rotationOffset;
        set
        {
            m_rotationOffset = value;
            Layout();
        }
    }

    protected override void WhenEnabled() => Layout();

    protected override void WhenChildrenChanged() => Layout();

    private void Layout()
    {
        for (int i = 0; i < Transform.Count; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.Tau / Transform.Count * i + m_startRotationOffset + m_rotationOffset);
            Transform[i].LocalPosition = new(cos * m_radius, sin * m_radius, 0);
        }
    }
}

/// <summary>Shows a sprite with its pivot at the rectangle's place.</summary>
public sealed partial class ImageOffsetByPivot : Component
{
    [Authored]
    private Image m_image;

    public void SetSprite(Sprite sprite)
    {
        m_image.Sprite = sprite;
        OffsetByPivot();
    }

    public void OffsetByPivot()
    {
        m_image.SetNativeSize();
        if (m_image.Sprite.Is(out Sprite? sprite))
            m_image.Rectangle.Pivot = sprite.Pivot / sprite.Rect.Size;
    }
}

/// <summary>Scales a sliced image by its shorter side, so that its corners keep their shape.</summary>
public sealed partial class SlicedImageScaler : Component
{
    [Authored]
    private Vector2 m_originalTextureSize;

    protected override void WhenResized()
    {
        var size = ((RectTransform)Transform).Rect.Size;
        Transform.LocalScale = size.X > size.Y ? new(size.Y / m_originalTextureSize.Y, 1, 1) : new(1, size.X / m_originalTextureSize.X, 1);
    }
}

/// <summary>A place, a turn and a size.</summary>
public readonly record struct PosRotScale(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    public static PosRotScale Identity { get; } = new(Vector3.Zero, Quaternion.Identity, Vector3.One);

    /// <summary>Each part inverted by itself.</summary>
    public PosRotScale Inverse() => new(-Position, Quaternion.Inverse(Rotation), Inverse(Scale));

    public static Vector3 Inverse(Vector3 v) => v.LengthSquared() < float.Epsilon ? new(float.PositiveInfinity) : Vector3.One / v;
}
