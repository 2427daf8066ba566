namespace Corvane.ZEP.Screens.Drawing;

/// <summary>Dims the screen behind something that is to be seen.</summary>
public sealed partial class Mask : Component
{
    /// <summary>The colour of the hidden mask.</summary>
    public static readonly Colour FULL_ALPHA = Colour.Clear;

    [Authored] private Colour m_destColor = new(0, 0, 0, 0.5f);
    [Authored] private float m_duration = 0.2f;
    [Authored] private Image m_image;

    public void StartAnim(Transform parent)
    {
        Tween.CancelAll(m_image.SceneObject); // a running fade-out would take it away again
        Transform.SetParent(parent, keepWorld: true);
        var rect = (RectTransform)Transform;
        rect.OffsetMin = rect.OffsetMax = Vector2.Zero;
        Tween.Colour(m_image, m_destColor, m_duration);
    }

    /// <summary>Fades out, then waits under the parent.</summary>
    public void StopAnim(Transform parent)
    {
        Tween.CancelAll(m_image.SceneObject);
        Tween.Colour(m_image, FULL_ALPHA, m_duration, new TweenOptions { Done = () => Transform.SetParent(parent, keepWorld: true) });
    }

    public void SetColor(Colour color) => m_image.Colour = color;

    protected override void WhenStarted() => SetColor(FULL_ALPHA);
}
