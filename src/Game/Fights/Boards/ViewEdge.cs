namespace Corvane.ZEP.Fights.Boards;

/// <summary>
/// The board fits into every window: where one is narrow, the camera steps back. What lies below this was placed for the usual window; it
/// stays as large on the screen, and as far from the edge or corner to which it belongs.
/// </summary>
public sealed partial class ViewEdge : Component
{
    // Half of what is seen of the scene in the usual window.
    private static readonly Vector2 s_usual = new(13.66f, 7.68f);

    // From the middle to beyond the relics, with room for what the screen shows beside them.
    private const float HALF_BOARD = 11.87f;

    // How far from the middle the pictures reach that cover the view; some of them sway. Wider windows stretch them.
    private const float HALF_COVER = 17.5f;

    /// <summary>-1, 0 or 1 from left to right, and from below to above. The middle is for what covers the whole view.</summary>
    [Authored] private Vector2 m_edge;

    private Vector2 m_view;

    /// <summary>Half the height that a camera sees when it shows the whole board.</summary>
    public static float SizeOf(Camera camera) => Math.Max(s_usual.Y, HALF_BOARD * camera.PixelSize.Y / camera.PixelSize.X);

    protected override void WhenCreated() => Place();

    protected override void EachFrame() => Place();

    private void Place()
    {
        var camera = GameSingleton.Instance.CameraBoard;
        if (camera == null)
            return;
        // The camera may be nearer now, which moves nothing.
        float size = SizeOf(camera);
        var view = new Vector2(size * camera.PixelSize.X / camera.PixelSize.Y, size);
        if (view == m_view)
            return;
        m_view = view;
        float scale = view.Y / s_usual.Y;
        Transform.LocalPosition = new(m_edge * (view - s_usual * scale), Transform.LocalPosition.Z);
        Transform.LocalScale = new(m_edge == default ? Math.Max(scale, view.X / HALF_COVER) : scale, scale, 1);
    }
}
