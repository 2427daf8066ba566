namespace Corvane.ZEP.Fights.Boards;

/// <summary>
/// Two fingers, or the mouse with the key that stands for the second one, bring the board nearer; one that stays looks around. Once all are
/// lifted, the camera glides back. The screen around the board always fills the camera's view, so it stays as it is.
/// </summary>
public sealed class CameraPlayground
{
    // Half the height of what is seen from nearest by, and units of it a second.
    private const float ZOOM_MIN = 5, ZOOM_SPEED_MIN = 2, ZOOM_SPEED_MAX = 20;

    // How far fingers spread before it counts, in units of the scene, and what a unit brings a second.
    private const float FINGERS_AT_REST = 0.025f, ZOOM_BY_FINGERS = 15;

    private const float MOVE_SPEED = 16;

    // How far it goes aside from nearest by.
    private const float FARTHEST = 2;

    private readonly Camera m_camera;
    private readonly Vector2 m_defaultDestination;
    private float? m_zoomDestination, m_fingersDistance;
    private Vector2 m_newDestination, m_lastCenter;
    private Vector2? m_lastInputPosition;

    public CameraPlayground(Camera camera)
    {
        m_camera = camera;
        m_defaultDestination = m_newDestination = Place;
        camera.Size = ZoomMax;
    }

    /// <summary>The player's fingers lead it.</summary>
    public bool IsHeld { get; private set; }

    private bool IsAtRest => !IsHeld && m_zoomDestination == null && Place == m_defaultDestination;

    /// <summary>The whole board, which depends on the window's shape.</summary>
    private float ZoomMax => ViewEdge.SizeOf(m_camera);

    private Vector2 Place
    {
        get => new(m_camera.Transform.Position.X, m_camera.Transform.Position.Y);
        set => m_camera.Transform.Position = new(value, m_camera.Transform.Position.Z);
    }

    /// <summary>Follows the fingers, once a frame.</summary>
    /// <param name="mayBegin">Whether fingers that come now may mean the camera.</param>
    public void ManualUpdate(bool mayBegin)
    {
        var (first, second) = (InputsManager.Instance.InputScreen0, InputsManager.Instance.InputScreen1);
        bool isPinched = first.IsDown && second.IsDown, hasBegun = isPinched && (first.OnDown || second.OnDown);
        if (!IsHeld)
        {
            // The window may have changed its shape. What shakes the picture comes later in the frame.
            if (IsAtRest)
                m_camera.Size = ZoomMax;
            if (!hasBegun || !mayBegin)
                return;
            IsHeld = true;
            CursorManager.Disable();
        }
        if (isPinched)
            Pinch(first.Position, second.Position, hasBegun);
        else if (first.IsDown)
            LookAround(first.Position);
        else
            Release();
    }

    /// <summary>Moves towards where the fingers lead it, once a frame.</summary>
    public void LateUpdate()
    {
        if (IsAtRest)
            return;
        float zoomMax = ZoomMax;
        if (m_zoomDestination is { } zoom)
        {
            float rest = zoom - m_camera.Size;
            float step = Math.Clamp(Math.Abs(rest) * 12, ZOOM_SPEED_MIN, ZOOM_SPEED_MAX) * (IsHeld ? 1 : 1.2f) * Clock.Delta;
            bool hasArrived = Math.Abs(rest) < step;
            m_camera.Size = hasArrived ? zoom : m_camera.Size + MathF.CopySign(step, rest);
            if (hasArrived)
                m_zoomDestination = null;
        }
        var way = m_newDestination - Place;
        if (way != default)
            Place += way * Math.Min(1, Math.Max(1, way.Length()) * Clock.Delta * MOVE_SPEED / way.Length());
        var limit = new Vector2(FARTHEST * Math.Clamp((zoomMax - m_camera.Size) / (zoomMax - ZOOM_MIN), 0, 1));
        Place = Vector2.Clamp(Place, m_defaultDestination - limit, m_defaultDestination + limit);
    }

    /// <summary>Leaves the camera as it was found; when the program ends, it has gone before.</summary>
    public void End()
    {
        if (m_camera == null)
            return;
        if (IsHeld)
            Release();
        m_camera.Size = ZoomMax;
        Place = m_defaultDestination;
    }

    private void Pinch(Vector2 first, Vector2 second, bool hasBegun)
    {
        float distance = Vector2.Distance(Find(first), Find(second));
        m_fingersDistance ??= distance;
        float spread = m_fingersDistance.Value - distance;
        if (distance > 0 && Math.Abs(spread) > FINGERS_AT_REST)
            m_zoomDestination = Math.Clamp(m_camera.Size + spread * ZOOM_BY_FINGERS * Clock.Delta, ZOOM_MIN, ZoomMax);
        if (hasBegun)
        {
            m_lastCenter = (first + second) / 2;
            m_newDestination = Find(m_lastCenter) / 2;
        }
        m_lastInputPosition = null;
    }

    private void LookAround(Vector2 finger)
    {
        m_lastInputPosition ??= finger;
        m_newDestination = Find(m_lastCenter + finger - m_lastInputPosition.Value) / 2;
    }

    private void Release()
    {
        IsHeld = false;
        CursorManager.Enable();
        m_fingersDistance = null;
        m_lastInputPosition = null;
        m_newDestination = m_defaultDestination;
        m_zoomDestination = ZoomMax;
    }

    /// <summary>What of the scene lies under a point of the window.</summary>
    private Vector2 Find(Vector2 at)
    {
        var found = m_camera.ScreenToWorld(new(at, 0));
        return new(found.X, found.Y);
    }
}
