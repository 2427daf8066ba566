using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Sounds;
using MessageType = Corvane.ZEP.ZepPublicProtocol.ServiceMessage.Types.MessageType;

namespace Corvane.ZEP.Chats;

/// <summary>The stack of notes beside the menu, the newest last. It lives for the whole run.</summary>
public sealed partial class NotificationUI : ScreenBase
{
    private const float PATIENCE = 8;
    private const int MOST_INVITATIONS = 2;

    /// <summary>What was bought in the web shop; its number is the order's.</summary>
    private const string ORDER = "ORDER";

    /// <summary>Beside the played cards, above the board, and left of the opening hand's title.</summary>
    private static readonly Vector2 s_placeInFights = new(190, -20);

    [Authored] private SceneObject m_view;
    [Authored] private NoteUI m_template;
    [Authored] private RectTransform m_content;
    [Authored] private ChatPainter m_painter;
    [Authored] private float m_fadingDuration = 0.2f, m_fadingScrollDuration = 0.1f;
    [Authored] private AudioEventSimple m_messageSound;
    [Authored] private AudioEventSimple m_alertSound;
    [Authored] private AudioEventSimple m_friendSound;

    private readonly Dictionary<string, NoteUI> m_openedNotificationByType = [];
    private Vector2 m_usualPlace;
    private bool m_canBeChallenged = true, m_isFightShown, m_hasNews, m_hasRoom;
    private long? m_reader;
    private float m_calm = ChatConversationWindow.CALM_SECONDS;

    private static bool HasNews => ChatConversationWindow.HasNews || ChatConversationWindow.IsVersusShown;

    /// <summary>Only the main menu and the choice of a fight have nothing to press where the notes lie, unless a guest's form lies above them.</summary>
    private static bool HasRoom => (IsSeen(UIMenu.MainMenuUI) || IsSeen(UIMenu.MatchmakingUI)) && !IsSeen(UIMenu.WaitOpponentVersusUI) && !IsSeen(UIMenu.ValidateGuestUI);

    private IEnumerable<NoteUI> Notes
    {
        get
        {
            var notes = new List<NoteUI>();
            m_content.SceneObject.AllBelow(notes, inactive: true);
            return notes.Where(static n => !n.IsClosing);
        }
    }

    /// <summary>A later message of the same type takes the place of the open one.</summary>
    public void AddServerMessage(string text, MessageType type, string? typeToReplace)
    {
        var kind = type == MessageType.Alert ? NoteKind.Alert : NoteKind.Info;
        NoteUI? note = null;
        if (typeToReplace != null && m_openedNotificationByType.TryGetValue(typeToReplace, out var open) && open != null && !open.IsClosing)
        {
            if (open.Kind == kind)
                note = open;
            else
                open.SceneObject.Destroy();
        }
        // Whoever only informs has been read soon.
        if (note == null)
        {
            // Nor may they cover the board: the oldest of three goes.
            if (kind == NoteKind.Alert && Notes.Where(static n => n.Kind == NoteKind.Alert).ToList() is [var oldest, _, ..])
                oldest.Close();
            note = Add(kind, null, null, null, kind == NoteKind.Info ? PATIENCE : 0);
        }
        note.SetText(string.Join('\n', text.ReplaceLineEndings("\n").Split('\n').Select(ChatPainter.Literal)));
        if (typeToReplace != null)
            m_openedNotificationByType[typeToReplace] = note;
    }

    /// <summary>Something has reached the account. A press on the note is enough to see it off.</summary>
    public void AddGameAction(long externalId, string externalType)
    {
        var note = Add(NoteKind.Gift, null, null, null, PATIENCE);
        bool isOrder = externalType.Equals(ORDER, StringComparison.OrdinalIgnoreCase);
        note.SetText(isOrder ? GameSingleton.GetText("UI_CHAT_PENDING_ORDER_DELIVERED", externalId)
            : GameSingleton.GetText("UI_CHAT_GAME_ACTION_CONSUMED", externalId, ChatPainter.Literal(externalType)));
        note.Panel.Click += note.Close;
    }

    public void AddInvitation(ChatUser from, Action onAccept, Action onReject)
    {
        RemoveInvitation(from.NameUID);
        // More would cover the menu. All stand in the list of friends.
        if (Notes.Count(static n => n.Kind == NoteKind.Invitation) < MOST_INVITATIONS)
            AddAbout(NoteKind.Invitation, from, "UI_CHAT_INVITED_BY_SOMEONE", onAccept, onReject);
    }

    public void AddReceiveDefy(INamedUser from, Action onAccept, Action onReject)
        => AddAbout(NoteKind.ReceivedDefy, from, "UI_CHAT_DEFI_BY_SOMEONE", onAccept, onReject).EnableAccept(m_canBeChallenged);

    public void AddSendDefy(INamedUser to, Action onCancel) => AddAbout(NoteKind.SentDefy, to, "UI_CHAT_DEFI_SOMEONE", null, onCancel);

    public void AddReDefyProposal(INamedUser from, Action onAccept, Action onReject)
        => AddAbout(NoteKind.ReDefyProposal, from, "UI_CHAT_REMATCH_PROPOSAL", onAccept, onReject, PATIENCE);

    public void AddInvitationToWatch(INamedUser from, Action onAccept)
    {
        // The last one may still be waiting for room.
        RemoveInvitationToWatch(from.NameUID);
        AddAbout(NoteKind.InvitationToWatch, from, "UI_CHAT_WATCH_PROPOSAL", onAccept, null, PATIENCE);
    }

    public void RemoveInvitation(NicknameWithTag name) => Remove(name, NoteKind.Invitation);

    public void RemoveInvitationToWatch(NicknameWithTag name) => Remove(name, NoteKind.InvitationToWatch);

    /// <summary>With the link their answers would be lost.</summary>
    public void RemoveInvitations()
    {
        foreach (var note in Notes.Where(static n => n.Kind == NoteKind.Invitation))
            note.SceneObject.Destroy();
    }

    /// <summary>Whether the player does something in which he could accept a challenge.</summary>
    public void EnableChallenges(bool enable)
    {
        m_canBeChallenged = enable;
        foreach (var note in Notes.Where(static n => n.Kind == NoteKind.ReceivedDefy))
            note.EnableAccept(enable);
    }

    public void Clear()
    {
        foreach (var note in Notes)
            note.SceneObject.Destroy();
        m_openedNotificationByType.Clear();
    }

    public void ActivateView(bool active) => m_view.Active = active;

    /// <summary>Presses the newest note that is seen; false when that wouldn't do anything.</summary>
    public bool PressNewest()
    {
        var newest = Notes.LastOrDefault(static n => n.SceneObject.Active);
        if (newest == null || newest.Kind != NoteKind.Gift)
            return false;
        EventsUtils.SimulatePointerClickOn(newest.Panel);
        return true;
    }

    protected override void WhenCreated()
    {
        m_usualPlace = m_content.AnchoredPosition;
        m_reader = ZepMain.PlayerProfile?.AccountId;
        ZepMain.OnPlayerProfileLoaded += ClearForOther;
        ZepMain.Challenge.OnChanged += ShowChallenge;
    }

    protected override void WhenDestroyed()
    {
        ZepMain.OnPlayerProfileLoaded -= ClearForOther;
        ZepMain.Challenge.OnChanged -= ShowChallenge;
    }

    /// <summary>What was said to a player is still for him when he is back after a lost link.</summary>
    private void ClearForOther()
    {
        if (ZepMain.PlayerProfile!.AccountId == m_reader)
            return;
        m_reader = ZepMain.PlayerProfile.AccountId;
        Clear();
    }

    protected override void EachFrame()
    {
        m_calm = HasNews ? 0 : m_calm + Clock.Delta;
        bool hasNews = m_calm < ChatConversationWindow.CALM_SECONDS, hasRoom = HasRoom;
        if (MainStateBehaviour.IsFightShown != m_isFightShown)
        {
            m_isFightShown ^= true;
            m_content.AnchoredPosition = m_isFightShown ? s_placeInFights : m_usualPlace;
        }
        if ((hasNews, hasRoom) == (m_hasNews, m_hasRoom))
            return;
        (m_hasNews, m_hasRoom) = (hasNews, hasRoom);
        StepAside();
    }

    private static bool IsSeen(UIMenu menu) => UICreator.Instance.GetUI<AnimatedMenu>(menu) is var page && page != null && page.IsSeen;

    private NoteUI AddAbout(NoteKind kind, INamedUser user, string text, Action? onAccept, Action? onReject, float seconds = 0)
    {
        var note = Add(kind, user, onAccept, onReject, seconds);
        note.SetText(GameSingleton.GetText(text, $"<b>{ChatPainter.Literal(user.DisplayedName)}</b>"));
        return note;
    }

    private NoteUI Add(NoteKind kind, INamedUser? user, Action? onAccept, Action? onReject, float seconds = 0)
    {
        var note = m_template.Copy(under: m_content);
        (note.FadingDuration, note.FadingScrollDuration) = (m_fadingDuration, m_fadingScrollDuration);
        note.SceneObject.Active = true;
        note.Show(kind, user, user == null ? null : m_painter.PhotoOf(user as ChatUser ?? new(-1, user.NameUID)), onAccept, onReject, seconds);
        StepAside(note);
        (kind == NoteKind.Alert ? m_alertSound : user == null ? m_messageSound : m_friendSound).Play();
        return note;
    }

    private void StepAside()
    {
        foreach (var note in Notes)
            StepAside(note);
    }

    /// <summary>
    /// What has time isn't in the way of rewards, nor of both players before their fight. A friendship can wait until the player is where he has
    /// room for it; meanwhile it stands in the list of friends. So can a seat, as long as the friend's fight lasts: out of sight its seconds
    /// don't run. Who wants to fight doesn't wait for ever.
    /// </summary>
    private void StepAside(NoteUI note) => note.SceneObject.Active = note.Kind switch
    {
        NoteKind.Info or NoteKind.Gift => !m_hasNews,
        NoteKind.Invitation or NoteKind.InvitationToWatch => !m_hasNews && m_hasRoom,
        _ => true,
    };

    private void Remove(NicknameWithTag name, params NoteKind[] kinds)
    {
        foreach (var note in Notes.Where(n => kinds.Contains(n.Kind) && n.FromUser!.NameUID.Equals(name)))
            note.SceneObject.Destroy();
    }

    private void ShowChallenge(Challenge? challenge)
    {
        if (challenge == null)
            return;
        Remove(challenge.UserId, NoteKind.SentDefy, NoteKind.ReceivedDefy, NoteKind.ReDefyProposal);
        if (challenge.State == ChallengeState.Sent)
            AddSendDefy(challenge.User, () => ZepMain.Challenge.CallOff(challenge));
        else if (challenge.State == ChallengeState.Received)
            AddReceiveDefy(challenge.User, () => ZepMain.Challenge.Accept(challenge), () => ZepMain.Challenge.Decline(challenge));
    }
}
