using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Chats;

public enum NoteKind
{
    Info = 0,
    Alert = 1,
    Gift = 2,
    Invitation = 3,
    ReceivedDefy = 4,
    SentDefy = 5,
    ReDefyProposal = 6,
    InvitationToWatch = 7,
}

/// <summary>A sign on the round of its colour.</summary>
public sealed partial class NoteSign
{
    [Authored] public Sprite? Round { get; private set; }
    [Authored] public Sprite? Icon { get; private set; }

    /// <summary>What the button says that does it.</summary>
    [Authored] public string Accept { get; private set; } = "";
}

/// <summary>
/// A note in the stack: who, what, and what can be done about it. It goes with a fade, and those below move up; or it is swiped to the
/// left, which declines nothing.
/// </summary>
public sealed partial class NoteUI : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IPointerEnter, IPointerExit
{
    private const float DRAG_DISTANCE = 120, SLIDE_SECONDS = 0.2f;
    private const float LEAST = 160, AROUND_TEXT = 94, BUTTONS = 128, TIME_BAR = 22, BUTTONS_AT = 34, BUTTONS_OVER_TIME = 50;

    [Authored] private LayoutSize m_layout;
    [Authored] private CanvasGroup m_canvasGroup;
    [Authored] private RectTransform m_body;
    [Authored] private Button m_panel;
    [Authored] private Image m_photo;
    [Authored] private Image m_smallSign;
    [Authored] private Image m_smallIcon;
    [Authored] private Image m_sign;
    [Authored] private Image m_icon;
    [Authored] private Text m_text;
    [Authored] private Button m_buttonAccept;
    [Authored] private Text m_acceptText;
    [Authored] private Button m_buttonReject;
    [Authored] private Text m_rejectText;
    [Authored] private Button m_closeButton;
    [Authored] private SceneObject m_time;
    [Authored] private RectTransform m_timeLeft;
    [Authored] private Dictionary<NoteKind, NoteSign> m_signs = [];

    private float m_pressed, m_seconds, m_left;
    private bool m_isDragged, m_isClosing, m_isPointedAt;

    public NoteKind Kind { get; private set; }

    /// <summary>Null when the house speaks.</summary>
    public INamedUser? FromUser { get; private set; }

    public Button Panel => m_panel;

    /// <summary>There is nothing to decide, so nobody has to see how long it stays.</summary>
    private bool Informs => Kind is NoteKind.Info or NoteKind.Gift;

    /// <summary>No longer there for anybody who looks for a note.</summary>
    public bool IsClosing => m_isClosing;

    public float FadingDuration { get; set; } = 0.2f;

    public float FadingScrollDuration { get; set; } = 0.1f;

    /// <param name="kind">What it is about.</param>
    /// <param name="from">Who it is about.</param>
    /// <param name="photo">His picture.</param>
    /// <param name="accept">Null for a note that asks nothing.</param>
    /// <param name="reject">Also what the close button does.</param>
    /// <param name="seconds">After which it goes by itself; 0 for never.</param>
    public void Show(NoteKind kind, INamedUser? from, Sprite? photo, Action? accept, Action? reject, float seconds)
    {
        (Kind, FromUser, m_seconds, m_left) = (kind, from, seconds, seconds);
        var sign = m_signs[kind];
        m_photo.SceneObject.Active = photo != null;
        m_sign.SceneObject.Active = photo == null;
        if (photo != null)
            m_photo.Sprite = photo;
        (m_smallSign.Sprite, m_smallIcon.Sprite, m_sign.Sprite, m_icon.Sprite) = (sign.Round, sign.Icon, sign.Round, sign.Icon);
        m_buttonAccept.SceneObject.Active = accept != null;
        m_buttonReject.SceneObject.Active = reject != null || accept != null;
        if (accept != null)
            m_acceptText.Value = GameSingleton.GetText(sign.Accept);
        m_rejectText.Value = GameSingleton.GetText(accept == null ? "CANCEL" : "UI_CHAT_DEFI_DECLINE");
        m_buttonAccept.Click += () => CloseAnd(accept);
        m_buttonReject.Click += () => CloseAnd(reject);
        m_closeButton.Click += () => CloseAnd(reject);
        m_time.Active = seconds > 0 && !Informs;
    }

    /// <summary>The note is as high as its text needs.</summary>
    public void SetText(string text)
    {
        m_text.Value = text;
        m_left = m_seconds;
        float height = TextUtils.GetPreferredSizeForText(m_text, new(m_text.Rectangle.Rect.Width, 2000)).Y;
        float below = (m_buttonReject.SceneObject.Active ? BUTTONS : 0) + (m_time.Active ? TIME_BAR : 0);
        m_layout.PreferredHeight = Math.Max(LEAST, height + AROUND_TEXT) + below;
        m_text.Rectangle.OffsetMin = m_text.Rectangle.OffsetMin with { Y = below + 20 };
        foreach (var button in new[] { m_buttonAccept, m_buttonReject })
        {
            var place = (RectTransform)button.Transform;
            place.AnchoredPosition = place.AnchoredPosition with { Y = m_time.Active ? BUTTONS_OVER_TIME : BUTTONS_AT };
        }
    }

    public void EnableAccept(bool enabled) => m_buttonAccept.Interactable = enabled;

    public void Close()
    {
        if (m_isClosing)
            return;
        m_isClosing = true;
        m_buttonAccept.Interactable = m_buttonReject.Interactable = false;
        Tween.Fade(m_canvasGroup, 0, FadingDuration, new()
        {
            Done = () => Tween.Value(SceneObject, m_layout.PreferredHeight, 0, FadingScrollDuration, h => m_layout.PreferredHeight = h, new() { Done = Vanish }),
        });
    }

    public void PointerEnter(PointerEvent e) => m_isPointedAt = m_closeButton.SceneObject.Active = true;

    public void PointerExit(PointerEvent e)
    {
        m_isPointedAt = m_closeButton.SceneObject.Active = false;
        LetGo();
    }

    public void PotentialDrag(PointerEvent e)
    {
    }

    public void BeginDrag(PointerEvent e) => (m_isDragged, m_pressed) = (true, e.Position.X);

    public void Drag(PointerEvent e)
    {
        float way = (e.Position.X - m_pressed) * UnitsPerPixel;
        if (!m_isDragged || way > 0 || m_isClosing)
            return;
        Place(way);
        m_canvasGroup.Alpha = way < -DRAG_DISTANCE ? 0.5f : 1;
    }

    public void EndDrag(PointerEvent e) => LetGo();

    protected override void WhenCreated() => m_closeButton.SceneObject.Active = false;

    protected override void EachFrame()
    {
        // Who points at a message is still reading it.
        if (m_seconds <= 0 || m_isClosing || (m_isPointedAt && Informs))
            return;
        m_left -= Clock.Delta;
        m_timeLeft.AnchorMax = new(Math.Clamp(m_left / m_seconds, 0, 1), 1);
        if (m_left <= 0)
            Close();
    }

    private float UnitsPerPixel => ((RectTransform)GameSingleton.Instance.CanvasUITop!).Rect.Height / Displays.Height;

    private void Vanish() => SceneObject.Destroy();

    private void CloseAnd(Action? then)
    {
        if (m_isClosing)
            return;
        Close();
        then?.Invoke();
    }

    private void LetGo()
    {
        if (!m_isDragged || m_isClosing)
            return;
        m_isDragged = false;
        float at = m_body.AnchoredPosition.X;
        bool isGone = at < -DRAG_DISTANCE;
        m_isClosing = isGone;
        Tween.Value(SceneObject, at, isGone ? -m_body.Rect.Width : 0, SLIDE_SECONDS, Place, isGone ? new() { Done = Vanish } : default);
    }

    private void Place(float x) => m_body.AnchoredPosition = m_body.AnchoredPosition with { X = x };
}
