namespace Engine;

/// <summary>
/// As long as it works, all that lies behind order 0 and hardly moves is kept as one picture where the processor draws. That is painted anew
/// when somebody could see a difference: at once, or with the third frame when something moves slowly.
/// </summary>
public sealed partial class Backdrop : Component
{
    private const int SLOW_FRAMES = 3;

    // In pixels, and in steps of a colour's 255.
    private const float SEEN = 0.1f, FAST = 1.5f;
    private const int SEEN_COLOUR = 1, FAST_COLOUR = 12;

    private Painter m_now = new(), m_shown = new();
    private RenderTexture? m_picture;
    private Matrix4x4 m_view, m_shownView;
    private int m_age, m_valueChanges;
    private bool m_isWhole, m_isSoft;

    internal static Backdrop? Current { get; private set; }

    internal static void Reset() => Current = null;

    /// <summary>Takes what there is to see now.</summary>
    internal Painter Begin(in Matrix4x4 view)
    {
        m_view = view;
        m_now.Begin(view);
        return m_now;
    }

    /// <param name="camera">Who looks.</param>
    /// <param name="isWhole">All pixels are wanted, not just one of them.</param>
    /// <param name="isOld">It has to be painted before it is shown.</param>
    internal RenderTexture PictureFor(Camera camera, bool isWhole, out bool isOld)
    {
        var (width, height) = ((int)camera.PixelSize.X, (int)camera.PixelSize.Y);
        isOld = m_picture is not { Created: true } || m_picture.Width != width || m_picture.Height != height || (isWhole && !m_isWhole) || (m_isSoft && !Texture.AreSomeSoft) || HasChanged(height / (2 * camera.Size));
        if (m_picture == null || m_picture.Width != width || m_picture.Height != height)
            m_picture = new(width, height) { Smooth = false };
        if (isOld)
            m_isWhole = isWhole;
        return m_picture;
    }

    internal void Paint(in Matrix4x4 view)
    {
        m_now.Shapes.Draw(view);
        m_picture!.IsOpaque = true;
        m_isSoft = Texture.AreSomeSoft;
        (m_now, m_shown) = (m_shown, m_now);
        (m_age, m_shownView, m_valueChanges) = (0, m_view, m_shown.Shapes.ValueChanges);
    }

    protected internal override void WhenEnabled() => Current = this;

    protected internal override void WhenDisabled()
    {
        if (ReferenceEquals(Current, this))
            Current = null;
        m_picture = null;
    }

    private bool HasChanged(float pixelsAUnit)
    {
        m_age++;
        if (m_view != m_shownView || m_now.Shapes.ValueChanges != m_valueChanges)
            return true;
        bool isLate = m_age >= SLOW_FRAMES;
        return m_now.Shapes.Since(m_shown.Shapes) is not var (way, colour) ? isLate
            : way * pixelsAUnit > FAST || colour > FAST_COLOUR || (isLate && (way * pixelsAUnit > SEEN || colour > SEEN_COLOUR));
    }
}
