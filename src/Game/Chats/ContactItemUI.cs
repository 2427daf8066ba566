/*
 * Draws one line of the contact list, either as a group's title or as a contact. A row is used for
 * many lines in turn, so ShowGroup and Show each set what their kind of line displays, and Arrange
 * switches between the two halves. The buttons are wired once in WhenCreated, and their handlers
 * read m_contact at the moment of the click, so they act on whoever the row shows by then. Title
 * clicks, clicks and right clicks go out as events, while yes and no run the contact's own
 * actions.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Chats;

/// <summary>A row of the contact list: the title of a group, or somebody.</summary>
public sealed partial class ContactItemUI : Component
{
    private const float TITLE_HEIGHT = 72, HEIGHT = 104;

    [Authored] private Button m_titleButton;
    [Authored] private Image m_arrow;
    [Authored] private Text m_title;
    [Authored] private Text m_count;

    [Authored] private Button m_background;
    [Authored] private Image m_highlight;
    [Authored] private Image m_photo;
    [Authored] private Text m_name;
    [Authored] private SceneObject m_statusLine;
    [Authored] private Image m_statusIcon;
    [Authored] private Text m_status;
    [Authored] private Image m_messageUnread;
    [Authored] private Text m_unreadCount;
    [Authored] private Image m_watchingYouMarker;
    [Authored] private Image m_challengeSomeoneMark;
    [Authored] private Image m_challengeBySomeoneMark;
    [Authored] private Button m_moreButton;
    [Authored] private Button m_acceptButton;
    [Authored] private Button m_rejectButton;
    [Authored] private Button m_cancelButton;
    [Authored] private Button m_addToFriendButton;

    private Contact? m_contact;

    public event Action? OnTitleClick;
    public event Action<Contact>? OnClick;
    public event Action<Contact>? OnRightClick;

    internal void ShowGroup(ContactGroup group, string count)
    {
        // Without a contact, Raise and the answer buttons have nobody left from the row's last use
        // to act on.
        m_contact = null;
        Arrange(TITLE_HEIGHT, isTitle: true);
        m_title.Value = group.Title;
        m_count.Value = count;
        m_arrow.Transform.LocalEuler = new(0, 0, group.IsFolded ? 0 : -90);
    }

    internal void Show(Contact contact, ChatPainter painter, bool isSelected)
    {
        m_contact = contact;
        Arrange(HEIGHT, isTitle: false);
        // Only friends count as away; for the other kinds the status is not looked at.
        bool isFriend = contact.Kind == ContactKind.Friend, isAway = isFriend && contact.Status == ChatStatus.Offline;
        m_highlight.SceneObject.Active = isSelected;
        m_photo.Sprite = painter.PhotoOf(contact.User);
        m_photo.Colour = isAway ? new(1, 1, 1, 0.5f) : Colour.White;
        m_name.Value = ChatPainter.Literal(contact.User.DisplayedName);
        // This also decides where the name sits: its lower anchor is 0.45 above a status line and
        // 0 without one.
        m_statusLine.Active = contact.Kind is ContactKind.Friend or ContactKind.InvitationSent;
        m_statusIcon.SceneObject.Active = isFriend;
        if (isFriend)
            painter.ApplyStatus(contact.Status, contact.Occupation, m_status, m_statusIcon);
        else
            (m_status.Value, m_status.Colour) = (GameSingleton.GetText("UI_CHAT_INVITED_BY_YOU"), new Colour32(0xE0, 0xD9, 0xF7));
        // Must come after the status is written, since an offline friend's name borrows the colour
        // of the status text.
        m_name.Colour = isAway ? m_status.Colour : new Colour32(0xFF, 0xF3, 0xD6);
        ((RectTransform)m_name.Transform).AnchorMin = new(0, m_statusLine.Active ? 0.45f : 0);
        m_moreButton.SceneObject.Active = isFriend;
        m_acceptButton.SceneObject.Active = m_rejectButton.SceneObject.Active = contact.Kind == ContactKind.Invitation;
        m_cancelButton.SceneObject.Active = contact.Kind == ContactKind.InvitationSent;
        m_addToFriendButton.SceneObject.Active = contact.Kind == ContactKind.Opponent;
        ShowMarks(contact);
    }

    protected override void WhenCreated()
    {
        m_titleButton.Click += () => OnTitleClick?.Invoke();
        m_background.Click += () => Raise(OnClick);
        // Right click, long press and the "more" button all end in the same event.
        var clickable = m_background.SceneObject.GetOrAdd<Clickable>();
        clickable.OnRightClick += () => Raise(OnRightClick);
        clickable.OnLongPress += () => Raise(OnRightClick);
        m_moreButton.Click += () => Raise(OnRightClick);
        // Accept and add share OnYes, reject and cancel share OnNo; Show lets just the buttons
        // that fit the contact's kind appear.
        m_acceptButton.Click += () => Answer(m_contact?.OnYes);
        m_addToFriendButton.Click += () => Answer(m_contact?.OnYes);
        m_rejectButton.Click += () => Answer(m_contact?.OnNo);
        m_cancelButton.Click += () => Answer(m_contact?.OnNo);
    }

    /// <summary>Another button comes to lie there, which would take back what a double click has begun.</summary>
    private static void Answer(Action? answer)
    {
        answer?.Invoke();
        Pointers.SkipEcho();
    }

    /// <summary>
    /// Does nothing while the row is a title, because m_contact is null then.
    /// </summary>
    private void Raise(Action<Contact>? what)
    {
        if (m_contact != null)
            what?.Invoke(m_contact);
    }

    /// <summary>There is room for one; what waits for the player comes first.</summary>
    private void ShowMarks(Contact contact)
    {
        // Capped at two digits: 7 gives "7", 99 and 150 both give "99".
        m_unreadCount.Value = contact.Unread > 99 ? "99" : $"{contact.Unread}";
        // The order is challenge received, unread messages, challenge sent, watching. Somebody
        // with 3 unread messages whom the player has also challenged gets the unread mark. Has
        // passes over doubtful challenges.
        var shown = ZepMain.Challenge.Has(contact.Name, ChallengeState.Received) ? m_challengeBySomeoneMark : contact.Unread > 0 ? m_messageUnread
            : ZepMain.Challenge.Has(contact.Name, ChallengeState.Sent) ? m_challengeSomeoneMark : contact.IsWatching ? m_watchingYouMarker : null;
        // All four are set each time, so that no mark stays from the row's last contact; null
        // hides them all.
        foreach (var mark in new[] { m_challengeBySomeoneMark, m_messageUnread, m_challengeSomeoneMark, m_watchingYouMarker })
            mark.SceneObject.Active = mark == shown;
    }

    /// <summary>
    /// Changes the height alone; the width stays.
    /// </summary>
    private void Arrange(float height, bool isTitle)
    {
        var rect = (RectTransform)Transform;
        rect.SizeDelta = rect.SizeDelta with { Y = height };
        m_titleButton.SceneObject.Active = isTitle;
        m_background.SceneObject.Active = !isTitle;
    }
}
