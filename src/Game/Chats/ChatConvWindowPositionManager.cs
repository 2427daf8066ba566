namespace Corvane.ZEP.Chats;

/// <summary>The bar by which the conversation is dragged. It stays on the screen, and where it was left also in the next run.</summary>
[Last]
public sealed partial class ChatConvWindowPositionManager : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    private const string CHAT_CONV_POS_X = "CHAT_CONV_POS_X", CHAT_CONV_POS_Y = "CHAT_CONV_POS_Y";

    /// <summary>
    /// In a fight it ends before the rival's reserve, which is this part of the board's width to the right of its middle, and so far below the upper edge.
    /// The board is as wide as the screen, but no wider than that shape.
    /// </summary>
    private const float RIGHT_IN_FIGHTS = 0.12f, WIDEST_BOARD = 16 / 9f, TOP_IN_FIGHTS = 4;

    /// <summary>Folded up it ends above the board's first row. Who writes may see more of what was said.</summary>
    private const float FOLDED_HEIGHT = 300, HEIGHT_IN_FIGHTS = 470;

    /// <summary>Of the lines from the lower left and the upper right corner, when the window is folded up: they stand beside the button that closes it.</summary>
    private static readonly Vector2 s_foldedMin = new(34, 146), s_foldedMax = new(-126, -26);

    [Authored] private RectTransform m_window;
    [Authored] private RectTransform m_lines;
    [Authored] private SceneObject m_grip;

    private Vector3 m_dragOffset;

    // From its corner of the screen, which may change its size meanwhile: where it is outside of fights, and where it was put last, even if that doesn't fit now.
    private Vector2 m_usualPlace;
    private Vector2? m_place;

    private Vector2 m_linesMin, m_linesMax;
    private float m_usualHeight;
    private bool m_isFight, m_isUnfolded, m_isMoved;
    private Vector2 m_room;

    /// <summary>How far it reaches down from the upper edge of a fight's screen; 0 when it is elsewhere.</summary>
    internal float Depth => m_isFight && !m_isMoved ? TOP_IN_FIGHTS + m_window.SizeDelta.Y : 0;

    /// <summary>In a fight, while the player doesn't write.</summary>
    private bool IsFolded => m_isFight && !m_isUnfolded;

    public void PotentialDrag(PointerEvent e)
    {
    }

    public void BeginDrag(PointerEvent e) => m_dragOffset = m_window.LocalPosition - PlaceOf(e.PressPosition);

    public void Drag(PointerEvent e)
    {
        var place = PlaceOf(e.Position) + m_dragOffset;
        m_window.LocalPosition = new(place.X, place.Y, 0);
    }

    public void EndDrag(PointerEvent e)
    {
        KeepInside();
        (m_isMoved, m_place) = (true, m_window.AnchoredPosition);
        Prefs.Set(CHAT_CONV_POS_X, m_window.LocalPosition.X);
        Prefs.Set(CHAT_CONV_POS_Y, m_window.LocalPosition.Y);
        Prefs.Save();
    }

    /// <summary>A place that was chosen in the menus isn't meant to cover the board.</summary>
    internal void MakeRoom(bool isFight)
    {
        m_isFight = isFight;
        if (isFight)
            (m_usualPlace, m_usualHeight, m_linesMin, m_linesMax, m_isMoved) = (m_place ?? m_window.AnchoredPosition, m_window.SizeDelta.Y, m_lines.OffsetMin, m_lines.OffsetMax, false);
        Fold();
        if (isFight)
            StandAboveBoard();
        else if (!m_isMoved)
            m_window.AnchoredPosition = m_usualPlace;
        if (isFight || !m_isMoved)
            m_place = m_window.AnchoredPosition;
    }

    /// <summary>The player writes, or has done so. False when that changes nothing here.</summary>
    internal bool Unfold(bool isUnfolded)
    {
        m_isUnfolded = isUnfolded;
        if (m_isFight)
            Fold();
        return m_isFight;
    }

    protected override void WhenStarted()
    {
        if (Prefs.Has(CHAT_CONV_POS_X))
        {
            var place = new Vector3(Prefs.Float(CHAT_CONV_POS_X), Prefs.Float(CHAT_CONV_POS_Y), 0);
            if (m_isFight)
                m_usualPlace = m_window.AnchoredPosition + new Vector2(place.X - m_window.LocalPosition.X, place.Y - m_window.LocalPosition.Y);
            else
                m_window.LocalPosition = place;
        }
        m_place = m_window.AnchoredPosition;
    }

    protected override void LateFrame()
    {
        var room = ((RectTransform)m_window.Parent!).Rect.Size;
        if (room != m_room)
        {
            m_room = room;
            if (m_isFight && !m_isMoved)
                StandAboveBoard();
            else
                m_window.AnchoredPosition = m_place ?? m_window.AnchoredPosition;
        }
        KeepInside();
    }

    private void StandAboveBoard()
    {
        var (room, own) = (((RectTransform)m_window.Parent!).Rect, m_window.Rect);
        float board = Math.Min(room.Width, room.Height * WIDEST_BOARD);
        m_window.LocalPosition = new(room.Centre.X + RIGHT_IN_FIGHTS * board - own.Max.X, room.Max.Y - TOP_IN_FIGHTS - own.Max.Y, 0);
    }

    private Vector3 PlaceOf(Vector2 screen) => m_window.Parent!.ToLocal(GameSingleton.Instance.CameraUI!.ScreenToWorld(new(screen, 0)));

    /// <summary>The upper edge stays where it is.</summary>
    private void Fold()
    {
        float top = m_window.Rect.Max.Y;
        m_window.SizeDelta = m_window.SizeDelta with { Y = IsFolded ? FOLDED_HEIGHT : m_isFight ? HEIGHT_IN_FIGHTS : m_usualHeight };
        var shift = new Vector2(0, top - m_window.Rect.Max.Y);
        m_window.LocalPosition += new Vector3(shift, 0);
        m_place += shift;
        (m_lines.OffsetMin, m_lines.OffsetMax) = IsFolded ? (s_foldedMin, s_foldedMax) : (m_linesMin, m_linesMax);
        m_grip.Active = !IsFolded;
    }

    /// <summary>The right and the upper edge count more, should it be too large.</summary>
    private void KeepInside()
    {
        var room = ((RectTransform)m_window.Parent!).Rect;
        var own = m_window.Rect;
        var at = m_window.LocalPosition;
        float left = at.X + own.Min.X - room.Min.X, right = room.Max.X - (at.X + own.Max.X);
        float bottom = at.Y + own.Min.Y - room.Min.Y, top = room.Max.Y - (at.Y + own.Max.Y);
        float x = right < 0 ? right : left < 0 ? -left : 0, y = top < 0 ? top : bottom < 0 ? -bottom : 0;
        if (x != 0 || y != 0)
            m_window.LocalPosition = new(at.X + x, at.Y + y, 0);
    }
}
