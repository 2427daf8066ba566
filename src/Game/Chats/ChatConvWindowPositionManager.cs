namespace Corvane.ZEP.Chats;

/// <summary>The bar by which the conversation is dragged. It stays on the screen, and where it was left also in the next run.</summary>
[Last]
public sealed partial class ChatConvWindowPositionManager : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag
{
    private const string CHAT_CONV_POS_X = "CHAT_CONV_POS_X", CHAT_CONV_POS_Y = "CHAT_CONV_POS_Y";

    /// <summary>From the left and the upper edge.</summary>
    private static readonly Vector2 s_placeInFights = new(900, 16);

    private const float HEIGHT_IN_FIGHTS = 470;

    [Authored] private RectTransform m_window;

    private Vector3 m_dragOffset, m_usualPlace;
    private float m_usualHeight;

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
        Prefs.Set(CHAT_CONV_POS_X, m_window.LocalPosition.X);
        Prefs.Set(CHAT_CONV_POS_Y, m_window.LocalPosition.Y);
        Prefs.Save();
    }

    internal void MakeRoom(bool isFight)
    {
        if (isFight)
            (m_usualPlace, m_usualHeight) = (m_window.LocalPosition, m_window.SizeDelta.Y);
        m_window.SizeDelta = m_window.SizeDelta with { Y = isFight ? HEIGHT_IN_FIGHTS : m_usualHeight };
        if (Prefs.Has(CHAT_CONV_POS_X))
            return;
        var (room, own) = (((RectTransform)m_window.Parent!).Rect, m_window.Rect);
        m_window.LocalPosition = isFight ? new(room.Min.X + s_placeInFights.X - own.Min.X, room.Max.Y - s_placeInFights.Y - own.Max.Y, 0) : m_usualPlace;
    }

    protected override void WhenStarted()
    {
        if (Prefs.Has(CHAT_CONV_POS_X))
            m_window.LocalPosition = new(Prefs.Float(CHAT_CONV_POS_X), Prefs.Float(CHAT_CONV_POS_Y), 0);
    }

    protected override void LateFrame() => KeepInside();

    private Vector3 PlaceOf(Vector2 screen) => m_window.Parent!.ToLocal(GameSingleton.Instance.CameraUI!.ScreenToWorld(new(screen, 0)));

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
