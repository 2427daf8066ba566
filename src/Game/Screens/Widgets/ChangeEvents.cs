namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Tells when its rectangle has another size.</summary>
public sealed partial class RectTransformChangeEvent : Component
{
    public event Action? OnRectChanged;

    protected override void WhenResized() => OnRectChanged?.Invoke();
}

/// <summary>Tells when its object gets, loses or rearranges children.</summary>
public sealed partial class ChildrenChangeEvent : Component
{
    public event Action? OnChildrenChanged;

    protected override void WhenChildrenChanged() => OnChildrenChanged?.Invoke();
}

/// <summary>Tells a material where on the screen its image is: red and green are fractions of the screen's width and height.</summary>
public sealed partial class UIScreenCoordinateToImageColor : Component
{
    [Authored]
    private Image m_image;

    private uint m_seenVersion;

    public void UpdateImageColor()
    {
        var camera = GameSingleton.HasInstance && GameSingleton.Instance.CameraUI.Is(out Camera? own) ? own : Camera.Main;
        if (camera == null)
            return;
        m_seenVersion = Transform.Version;
        var place = camera.WorldToViewport(Transform.Position);
        m_image.Colour = new(place.X, place.Y, 0.5f, m_image.Colour.A);
    }

    protected override void WhenEnabled() => UpdateImageColor();

    protected override void LateFrame()
    {
        if (Transform.Version != m_seenVersion)
            UpdateImageColor();
    }
}
