/*
 * Runs the friends' panel and connects the chat with the contact list, the conversation window and
 * the notifications. WhenCreated wires the buttons and WhenStarted hands the panel to Chat, whose
 * news then comes in through the public methods. EachFrame compares what was last shown with the
 * present state and raises the events for whoever owns the opening button. IsOpen is the one way
 * to slide the panel, and changes to friends only mark the counts as stale until ShowCounts tells
 * them. StatusItem reports a chosen status, and its mark moves only when ShowStatus runs.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Corvane.ZEP.Chats;

/// <summary>The friends' panel, which slides in from the side, and the conversation. Both live for the whole run.</summary>
public sealed partial class ChatUI : ScreenBase, IChatUI
{
    private const float SLIDE_SECONDS = 0.1f, BEYOND_THE_EDGE = 60;

    [Authored] private ChatPainter m_painter;
    [Authored] private RectTransform m_contactRect;
    [Authored] private ContactListWindow m_contactsWindow;
    [Authored] private Image m_photo;
    [Authored] private Text m_nameText;
    [Authored] private Text m_statusText;
    [Authored] private Image m_statusIcon;
    [Authored] private Button m_statusButton;
    [Authored] private ContextMenuUI m_statusDropdown;
    [Authored] private Button m_filterButton;
    [Authored] private ContextMenuUI m_filterDropdown;
    [Authored] private Button m_hideDisconnectedButton;
    [Authored] private Text m_hideDisconnectedButtonText;
    [Authored] private Button m_showOnlySpectatorsButton;
    [Authored] private Text m_showOnlySpectatorsButtonText;
    [Authored] private Button m_addFriend;
    [Authored] private ChatInvitationWindow m_invitationWindow;
    [Authored] private ChatContactContextMenuUI m_contactContextMenu;
    [Authored] private ChatConversationWindow m_conversationWindow;

    /// <summary>
    /// Kept apart from the rows of the contact list, because Clear and ClearRoster throw those away
    /// and AddFriend must put the number back.
    /// </summary>
    private readonly Dictionary<NicknameWithTag, int> m_contactWithUnreadMessages = [];
    private readonly List<StatusItem> m_choices = [];
    private ChatStatus m_status;
    /// <summary>
    /// The counts start out stale, so the first ShowCounts reports even when no friend has come.
    /// </summary>
    private bool m_opened, m_available, m_areCountsStale = true, m_isFightShown;
    private MainStateBehaviour? m_place;
    /// <summary>
    /// What the listeners of OnAvailable were last told; OpenFrom reads it to catch up.
    /// </summary>
    private bool m_isButtonShown;
    /// <summary>
    /// Seconds since there was news on the screen. It starts at the limit, so the button needn't
    /// wait at the beginning.
    /// </summary>
    private float m_calm = ChatConversationWindow.CALM_SECONDS;
    /// <summary>
    /// The first counts the BeginEdit calls that are still open, the second names the running slide
    /// so that it can be cancelled.
    /// </summary>
    private int m_beginEdit, m_slide;
    private float m_shownX;

    /// <summary>How many friends are here, and how many have said something that the player has not seen.</summary>
    public event Action<int, int>? OnCountsChanged;

    /// <summary>There is something to open now, or nothing any more.</summary>
    public event Action<bool>? OnAvailable;

    /// <summary>A fight has begun to fill the screen, or has left it.</summary>
    public event Action<bool>? OnFightShown;

    /// <summary>Opens the panel: a press on it isn't one elsewhere.</summary>
    public RectTransform? Opener { get; set; }

    /// <summary>
    /// Asked for anew at each use, and null while there is no such screen, so callers test it
    /// first.
    /// </summary>
    private static NotificationUI? Notifications => UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI);

    public bool HasConversationOpen => m_conversationWindow.IsOpen;

    /// <summary>How far the conversation reaches down from the upper edge of a fight's screen.</summary>
    public float DepthInFight => m_conversationWindow.DepthInFight;

    public bool IsOpen
    {
        get => m_opened;
        private set
        {
            // An unchanged value must not reach Slide, which would register the keys a second
            // time.
            if (m_opened == value)
                return;
            m_opened = value;
            Slide(value);
        }
    }

    private static Chat Chat => ZepMain.Chat!;

    /// <summary>
    /// An open panel closes in any case, but a closed one opens only while the chat is available.
    /// </summary>
    public void SwitchOpen() => IsOpen = !m_opened && m_available;

    /// <summary>Who is having lessons has no chat yet.</summary>
    private static bool IsWanted => Chat.Exists && ZepMain.PlayerProfile is { TutoStep: > TutorialStep.Tuto3 } && MainStateMachine.Instance != null
        && MainStateMachine.Instance.CurrentState is var state && state != null && !state.IsBeforeGame && state.ShowsChat
        && state.ChatOccupation != ChatOccupation.InTutorial;

    /// <summary>
    /// Losing the chat closes both the panel and the conversation; gaining it opens neither.
    /// </summary>
    private void SetAvailable(bool available)
    {
        m_available = available;
        if (!m_available)
        {
            IsOpen = false;
            m_conversationWindow.OnClose();
        }
    }

    /// <summary>
    /// Going inactive keeps the unread numbers, and coming back drops them only when Chat holds no
    /// messages that they could belong to.
    /// </summary>
    public void ChatIsActive(bool isActive)
    {
        if (isActive)
        {
            m_conversationWindow.Initialize(Chat.Messages);
            if (Chat.Messages.Count == 0)
                m_contactWithUnreadMessages.Clear();
        }
        else
            ShowStatus(ChatStatus.Offline);
        RefreshCounts();
    }

    /// <summary>
    /// The list and the notification get the same two answers, so it doesn't matter where the
    /// player gives his.
    /// </summary>
    public void AddInvitation(ChatUser from)
    {
        void Accept() => Chat.AcceptInvitation(from);
        void Reject() => Chat.RejectInvitation(from);

        m_contactsWindow.AddInvitation(new(from, ContactKind.Invitation) { OnYes = Accept, OnNo = Reject });
        if (Notifications != null)
            Notifications.AddInvitation(from, Accept, Reject);
    }

    public void AddInvitationSent(ChatUser to) => m_contactsWindow.AddInvitation(new(to, ContactKind.InvitationSent)
    {
        OnNo = () =>
        {
            // The server knows nothing of one that was only pretended.
            if (to.AccountId < 0)
                RemoveInvitation(to.NameUID);
            else
                Chat.CancelInvitation(to);
        },
    });

    public void RemoveInvitation(NicknameWithTag name)
    {
        m_contactsWindow.RemoveInvitation(name);
        if (Notifications != null)
            Notifications.RemoveInvitation(name);
    }

    public void AddFriend(ChatUser user)
    {
        m_contactsWindow.AddFriend(user);
        // A link that comes back brings the friends anew, but not what was read.
        if (m_contactWithUnreadMessages.TryGetValue(user.NameUID, out int unread))
            m_contactsWindow.Change(user.NameUID, c => c.Unread = unread);
        RefreshCounts();
    }

    public void RemoveFriend(NicknameWithTag name)
    {
        m_contactsWindow.RemoveFriend(name);
        // Otherwise a friend who is removed and added again would come back with his old number.
        m_contactWithUnreadMessages.Remove(name);
        GiveSeatUp(name);
        RefreshCounts();
    }

    public void ChangeFriendStatus(NicknameWithTag name, ChatStatus status)
    {
        m_contactsWindow.Change(name, c => c.Status = status);
        if (status == ChatStatus.Offline)
        {
            m_conversationWindow.ReleaseColour(name);
            GiveSeatUp(name);
        }
        RefreshCounts();
    }

    /// <summary>Whoever doesn't want to be disturbed, or can't be now, finds a mark beside the friend.</summary>
    public void AddMessage(NicknameWithTag name, ChatMessage message)
    {
        // The player's own lines are shown even to a muted friend, while what a muted friend says
        // is dropped here.
        if (message.Type == Direction.Send || !Chat.IsMute(name))
            m_conversationWindow.AddMessage(message);
        if (Chat.IsMute(name))
            return;
        if (m_status != ChatStatus.Busy && m_available)
            m_conversationWindow.OnOpen();
        // Asked only after the window has got the message and had its chance to open. A message
        // that is seen at once, or the player's own, isn't counted.
        if (m_conversationWindow.IsLastSeen || message.Type == Direction.Send)
            return;
        // A friend without an entry counts as 0, so his first unread message gives 1 and his third
        // gives 3.
        int unread = m_contactWithUnreadMessages[name] = m_contactWithUnreadMessages.GetValueOrDefault(name) + 1;
        m_contactsWindow.Change(name, c => c.Unread = unread);
        RefreshCounts();
    }

    public void ChangeMessage(ChatMessage message) => m_conversationWindow.Refresh(message);

    public void SetUser(NicknameWithTag name, ChatStatus status)
    {
        m_nameText.Value = ChatPainter.Literal(name.ToTyped());
        if (ZepMain.PlayerProfile is { } player)
            m_photo.Sprite = m_painter.PhotoOf(player.LastGod);
        ShowStatus(status);
    }

    public void Clear()
    {
        // An EndEdit that never comes would hold the counts back for good. The unread numbers are
        // left alone, for AddFriend to restore.
        m_beginEdit = 0;
        m_conversationWindow.Clear();
        m_contactsWindow.RemoveAllContacts();
        if (Notifications != null)
            Notifications.RemoveInvitations();
        RefreshCounts();
    }

    public void ChangeFriendOccupation(NicknameWithTag name, ChatOccupation? occupation)
    {
        m_contactsWindow.Change(name, c => c.Occupation = occupation);
        // Null differs from InGame too, so a friend whose occupation is unknown also loses his
        // invitation to watch.
        if (occupation != ChatOccupation.InGame)
            GiveSeatUp(name);
    }

    public void SetMyOccupation(ChatOccupation occupation)
    {
        if (Notifications != null)
            Notifications.EnableChallenges(occupation.CanBeChallenged);
        // It would lie over the choice of a deck that it has led to.
        if (occupation == ChatOccupation.InMatchMaking)
            IsOpen = false;
    }

    /// <summary>
    /// Holds the counts back while many friends change at once. Calls may be nested: after two of
    /// these it takes two EndEdit before the counts are told.
    /// </summary>
    public void BeginEdit() => m_beginEdit++;

    public void EndEdit()
    {
        // Clear may have set this to 0 in between. At -1, the next BeginEdit would only reach 0
        // and hold nothing back.
        m_beginEdit = Math.Max(0, m_beginEdit - 1);
        RefreshCounts();
    }

    /// <summary>
    /// Unlike Clear, this leaves the conversation, the notifications and the editing depth as they
    /// are.
    /// </summary>
    public void ClearRoster() => m_contactsWindow.RemoveAllContacts();

    public void AddOpponent(NicknameWithTag name, bool alreadyFriend, Action addToFriends)
    {
        // An opponent is known by name only, hence the account -1. One who is a friend already
        // gets no second row.
        if (!alreadyFriend)
            m_contactsWindow.AddOpponent(new(new(-1, name), ContactKind.Opponent) { OnYes = addToFriends });
    }

    public void MarkFriendAsWatching(NicknameWithTag name, bool isWatching) => m_contactsWindow.Change(name, c => c.IsWatching = isWatching);

    public void AddInvitationToWatch(ChatUser from, Action onAccept)
    {
        // Without the notification screen, or while Chat can't watch, the invitation is dropped
        // and onAccept isn't kept.
        if (Notifications != null && Chat.CanWatch)
            Notifications.AddInvitationToWatch(from, onAccept);
    }

    /// <summary>The friend's fight is over, or nobody will say when it is.</summary>
    private static void GiveSeatUp(NicknameWithTag friend)
    {
        if (Notifications != null)
            Notifications.RemoveInvitationToWatch(friend);
    }

    protected override void WhenCreated()
    {
        m_addFriend.Click += m_invitationWindow.Open;
        m_statusButton.Click += m_statusDropdown.SwapOpen;
        m_filterButton.Click += m_filterDropdown.SwapOpen;
        m_hideDisconnectedButton.Click += () =>
        {
            m_contactsWindow.HideDisconnected ^= true;
            NameFilters();
        };
        m_showOnlySpectatorsButton.Click += () =>
        {
            m_contactsWindow.ShowOnlySpectator ^= true;
            NameFilters();
        };
        m_contactsWindow.OnContactClick += Talk;
        m_contactsWindow.OnContactRightClick += contact =>
        {
            if (contact.Kind == ContactKind.Friend)
                m_contactContextMenu.OpenFor(contact.User, Chat, Mouse.Position, m_contactRect);
        };
        m_contactContextMenu.OnSendClick += friend => m_conversationWindow.ChangeTargetUser(friend.NameUID, keepOpen: true);
        m_contactContextMenu.OnRemoveClick += AskRemoveFriend;
        m_contactContextMenu.OnWatchClick += () => IsOpen = false;
        m_conversationWindow.OnSeen += CleanUnreadMessage;
        // Inactive ones are included, as the menu may be closed now. ShowStatus walks this list,
        // so an item that is missed here would never be marked.
        m_statusDropdown.SceneObject.AllBelow(m_choices, inactive: true);
        foreach (var choice in m_choices)
            choice.OnChosen += static status => Chat.RequestChangeStatus(status);
        // Return is heard for the panel's whole life, since it also opens the closed panel; the
        // other keys are only heard while it is open.
        ShortcutManager.Register(Shortcut.Submit, Submit, screen: null);
        GameSingleton.Instance.OnLanguageChanged += NameFilters;
    }

    protected override void WhenStarted()
    {
        // Must be read before the first slide moves the panel, because every slide reckons from
        // this place.
        m_shownX = m_contactRect.AnchoredPosition.X;
        m_contactRect.SceneObject.Active = false;
        // Also paints the status, which is Offline until Chat says otherwise; so it has to come
        // before AddUI.
        NameFilters();
        if (ZepMain.Chat != null)
            Chat.AddUI(this);
        RefreshCounts();
    }

    protected override void EachFrame()
    {
        // Comes first, so counts that grow stale later in this frame are told in the next one.
        ShowCounts();
        if (IsWanted != m_available)
            SetAvailable(!m_available);
        // What a player has won isn't the moment for a button at its edge.
        m_calm = ChatConversationWindow.HasNews ? 0 : m_calm + Clock.Delta;
        // News sets m_calm to 0, which hides the button at once; it returns only after
        // CALM_SECONDS without any.
        bool isButtonShown = m_available && m_calm >= ChatConversationWindow.CALM_SECONDS;
        // With no listener the argument isn't evaluated and the field stays behind, so the change
        // is told in the first frame after somebody subscribes.
        if (isButtonShown != m_isButtonShown)
            OnAvailable?.Invoke(m_isButtonShown = isButtonShown);
        if (MainStateMachine.Instance is var machine && machine != null && machine.CurrentState != m_place)
        {
            m_place = machine.CurrentState;
            m_conversationWindow.LeaveBehind(m_place != null && m_place.HasRoomForNews);
        }
        if (MainStateBehaviour.IsFightShown != m_isFightShown)
        {
            // The field is turned before the calls below, so the change is told once and not in
            // every frame of the fight.
            m_isFightShown ^= true;
            m_conversationWindow.MakeRoom(m_isFightShown);
            OnFightShown?.Invoke(m_isFightShown);
        }
        // A press in the invitation window doesn't count as one elsewhere, however far from the
        // panel it lies.
        if (m_opened && !m_invitationWindow.SceneObject.Active && IsPressedElsewhere())
            IsOpen = false;
    }

    protected override void WhenDestroyed()
    {
        ShortcutManager.Unregister(Shortcut.Submit, Submit);
        // The keys are given back directly, because setting IsOpen would start a slide on an
        // object that is going away.
        if (m_opened)
            ListenToKeys(false);
        // At the end of the program the singleton may be gone before this panel is.
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= NameFilters;
        if (ZepMain.Chat != null)
            Chat.RemoveUI(this);
    }

    /// <summary>
    /// True only for a press outside this screen and outside Opener while no info pop-up is open.
    /// Without the test of Opener, a press on it would close the panel here and its click would
    /// open it again.
    /// </summary>
    private bool IsPressedElsewhere()
    {
        // All that belongs to the chat lies under this screen, and so do pop-ups that it opens.
        return EventsUtils.ClickAnyWhereExcept(Transform, onRelease: false) && (Opener == null || EventsUtils.ClickAnyWhereExcept(Opener, onRelease: false))
            && !(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI).Is(out PopupInfoUI? popup) && popup.IsOpen);
    }

    private void Slide(bool open)
    {
        // Two slides at once would both set X and pull the panel to and fro.
        Tween.Cancel(m_slide);
        ListenToKeys(open);
        m_contactsWindow.Deselect();
        m_contactRect.SceneObject.Active = true;
        // With a place of 0 and a width of 600, hidden is 0 + 600 + 60 = 660. Opening runs from
        // 660 to 0; closing begins where the panel is, so one that has only come to 300 goes from
        // there to 660.
        float hidden = m_shownX + m_contactRect.Rect.Width + BEYOND_THE_EDGE, from = open ? hidden : m_contactRect.AnchoredPosition.X;
        SetX(from);
        // Done looks at m_opened and not at open, so the latest wish decides whether the panel
        // stays active.
        m_slide = Tween.Value(m_contactRect.SceneObject, from, open ? m_shownX : hidden, SLIDE_SECONDS, SetX, new()
        {
            Ease = Ease.InOutSine, Done = () => m_contactRect.SceneObject.Active = m_opened,
        });

        void SetX(float x) => m_contactRect.AnchoredPosition = m_contactRect.AnchoredPosition with { X = x };
    }

    private void ListenToKeys(bool listen)
    {
        // One list serves both ways, so a key that is added here is also given back.
        foreach (var (shortcut, callback) in new (Shortcut, ShortcutManager.Callback)[] { (Shortcut.Cancel, Cancel), (Shortcut.Up, Move), (Shortcut.Down, Move) })
        {
            if (listen)
                ShortcutManager.Register(shortcut, callback, m_contactRect);
            else
                ShortcutManager.Unregister(shortcut, callback);
        }
    }

    private bool Cancel(Shortcut shortcut)
    {
        IsOpen = false;
        return true;
    }

    private bool Move(Shortcut shortcut)
    {
        // While the player writes, the arrows belong to the input, where they go through the
        // offered names.
        if (m_conversationWindow.IsFocus)
            return false;
        m_contactsWindow.MoveSelection(shortcut == Shortcut.Down ? 1 : -1);
        return true;
    }

    /// <summary>Return opens the panel when nobody else has a use for it, and then the conversation with whom the arrows have come to.</summary>
    private bool Submit(Shortcut shortcut)
    {
        // The order decides who gets the key: a notification first, then the closed panel, then
        // the selected contact, and last the conversation. So one Return opens the panel, an arrow
        // selects a friend, and the next Return talks to him.
        if (Notifications != null && Notifications.PressNewest())
            return true;
        if (!m_available || IsCovered())
            return false;
        if (!m_opened)
        {
            if (ShortcutManager.IsCovered)
                return false;
            IsOpen = true;
            return true;
        }
        if (m_contactsWindow.Selected is { } contact)
            Talk(contact);
        else if (m_conversationWindow.IsOpen)
            m_conversationWindow.Submit(shortcut);
        // An open panel uses the key up even when there was nobody to talk to.
        return true;
    }

    /// <summary>Something lies over the menus, and the chat's button can't be pressed either.</summary>
    private bool IsCovered()
    {
        // Without a button there is nothing to test, and the chat counts as free.
        if (Opener == null)
            return false;
        var hits = new List<Hit>();
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(Opener.ToWorld(new(Opener.Rect.Centre, 0)));
        Pointers.HitsAt(new(at.X, at.Y), hits);
        // Only the first hit is looked at: it must belong to the button or to this screen. No hit
        // at all counts as covered, since then the button can't be pressed either.
        return hits.Count == 0 || !(hits[0].Object.Transform.HasAncestor(Opener) || hits[0].Object.Transform.HasAncestor(Transform));
    }

    /// <summary>
    /// Passes over invitations and opponents, and a friend who is offline with nothing unread. One
    /// who left after two unread messages can still be opened.
    /// </summary>
    private void Talk(Contact contact)
    {
        // What he has said can be read also once he has gone.
        if (contact.Kind != ContactKind.Friend || (contact.Unread == 0 && Chat.GetUserStatus(contact.Name) == ChatStatus.Offline))
            return;
        m_conversationWindow.ChangeTargetUser(contact.Name, keepOpen: false);
        // The next Return answers whoever has spoken by then.
        m_contactsWindow.Deselect();
    }

    private void CleanUnreadMessage()
    {
        // Empties the numbers of all friends and not just of one, and the rows must follow or
        // AddFriend and the list would disagree.
        m_contactWithUnreadMessages.Clear();
        // Copied first, because Change may touch the list that is being walked through.
        foreach (var contact in m_contactsWindow.Friends.Where(static c => c.Unread > 0).ToList())
            m_contactsWindow.Change(contact.Name, static c => c.Unread = 0);
        RefreshCounts();
    }

    /// <summary>They are told again.</summary>
    public void RefreshCounts() => m_areCountsStale = true;

    /// <summary>Once a frame, however many have come.</summary>
    private void ShowCounts()
    {
        if (!m_areCountsStale || m_beginEdit > 0)
            return;
        // Lowered before the call, so a listener that asks for a refresh gets it in the next
        // frame.
        m_areCountsStale = false;
        // The second number counts friends and not messages: three unread from one and one from
        // another make 2. Away and Busy count as connected.
        OnCountsChanged?.Invoke(m_contactsWindow.Friends.Count(static c => c.Status != ChatStatus.Offline), m_contactsWindow.Friends.Count(static c => c.Unread > 0));
    }

    private void ShowStatus(ChatStatus status)
    {
        m_status = status;
        m_painter.ApplyStatus(status, null, m_statusText, m_statusIcon);
        foreach (var choice in m_choices)
            choice.ShowChosen(status);
        // Nobody can be invited or written to while the player is offline.
        ChatPainter.Enable(m_addFriend, status != ChatStatus.Offline);
        m_conversationWindow.Interactable = status != ChatStatus.Offline;
    }

    /// <summary>They say what the next press does.</summary>
    private void NameFilters()
    {
        // While the disconnected are hidden the button offers to show them, so the key is the
        // opposite of the state.
        m_hideDisconnectedButtonText.Value = GameSingleton.GetText(m_contactsWindow.HideDisconnected ? "UI_CHAT_SHOW_DISCONNECTED" : "UI_CHAT_HIDE_DISCONNECTED");
        m_showOnlySpectatorsButtonText.Value
            = GameSingleton.GetText(m_contactsWindow.ShowOnlySpectator ? "UI_CHAT_SHOW_NOT_ONLY_SPECTATORS" : "UI_CHAT_SHOW_ONLY_SPECTATORS");
        // The status is put in words too and must follow a change of language.
        ShowStatus(m_status);
    }

    private void AskRemoveFriend(ChatUser friend)
    {
        // The name stands between the two halves of the sentence as a text of its own. A
        // translation without the mark gives one part, and the line below the name stays empty.
        string[] parts = GameSingleton.Instance.Language!.GetText("UI_CHAT_REMOVE_ALERT", logIfEmpty: true).Split("{0}");
        var popup = PopupInfoUI.DisplayWarning("", parts[0].Trim(), ChatPainter.Literal(friend.DisplayedName),
            GameSingleton.GetText("UI_CHAT_REMOVE_ALERT_BUTTON"), GameSingleton.GetText("CANCEL"));
        if (m_place != null)
            popup.About(m_place); // it would lie over a fight
        popup.SetSubDescriptionText(parts.Length > 1 ? parts[1].Trim() : "");
        popup.SetOnYesAction(() =>
        {
            Chat.RemoveFriend(friend);
            popup.Close();
        });
        popup.SetOnNoAction(popup.Close);
    }
}

/// <summary>A status that the player can choose.</summary>
public sealed partial class StatusItem : Component
{
    [Authored] private ChatStatus m_status;
    [Authored] private Button m_button;
    [Authored] private Text m_text;
    [Authored] private Image m_icon;
    [Authored] private Image m_selectedBackground;

    // The screen's own.
    [Authored] private ChatPainter? m_painter;

    public event Action<ChatStatus>? OnChosen;

    /// <summary>Marks the one that the player has now.</summary>
    public void ShowChosen(ChatStatus chosen)
    {
        // Painted anew each time, because the dark colour given to the chosen item isn't taken
        // back here.
        m_painter!.ApplyStatus(m_status, null, m_text, m_icon);
        m_selectedBackground.SceneObject.Active = m_status == chosen;
        if (m_status == chosen)
            m_text.Colour = new Colour32(0x1A, 0x14, 0x30);
    }

    /// <summary>
    /// A click only reports the wish; the mark waits for ShowChosen.
    /// </summary>
    protected override void WhenCreated() => m_button.Click += () => OnChosen?.Invoke(m_status);
}
