/*
 * Keeps the contacts in groups and shows them as one flat list of lines through reused rows.
 * Methods that change contacts, filters or search text only set m_isStale; EachFrame then rebuilds
 * m_lines from the groups, sets the row count and refills the rows. Fill turns a line number into
 * a title or a contact, so m_lines and the row count have to change together. RemoveAllContacts
 * creates the fixed groups and must run before anything is added, which WhenCreated sees to.
 */
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Chats;

/// <summary>Recent rivals, invitations and friends in groups; only the rows that are seen exist.</summary>
public sealed partial class ContactListWindow : Component
{
    [Authored] private ScrollView m_scrollRect;
    [Authored] private RowList m_rows;
    [Authored] private TextField m_searchInput;
    [Authored] private Button m_clearSearchButton;
    [Authored] private ChatPainter m_painter;

    private readonly List<ContactGroup> m_groups = [];
    /// <summary>
    /// The same objects as in the friends' groups, found by name. Both must be changed together,
    /// because RemoveFriend relies on finding a group for each entry.
    /// </summary>
    private readonly Dictionary<NicknameWithTag, Contact> m_friends = [];
    /// <summary>
    /// Indexed by line number; a null contact marks the title of the group.
    /// </summary>
    private readonly List<(ContactGroup Group, Contact? Contact)> m_lines = [];

    // Rows are used again and again, and listened to once.
    private readonly HashSet<ContactItemUI> m_known = [];

    private ContactGroup m_opponents = null!, m_invitations = null!;
    /// <summary>
    /// A name and not a contact, so the selection outlasts Translate, which makes new contacts.
    /// Once the friend is removed, Selected gives null.
    /// </summary>
    private NicknameWithTag? m_selected;
    private bool m_isStale, m_goesToTop;

    public event Action<Contact>? OnContactClick;
    public event Action<Contact>? OnContactRightClick;

    /// <summary>
    /// Setting it rebuilds the list and scrolls to the top, even if the value is the same.
    /// </summary>
    public bool HideDisconnected
    {
        get;
        set => (field, m_isStale, m_goesToTop) = (value, true, true);
    }

    public bool ShowOnlySpectator
    {
        get;
        set => (field, m_isStale, m_goesToTop) = (value, true, true);
    }

    /// <summary>Whom the keys have come to.</summary>
    public Contact? Selected => m_selected == null ? null : m_friends.GetValueOrDefault(m_selected);

    public Contact? GetContact(NicknameWithTag name) => m_friends.GetValueOrDefault(name);

    public IEnumerable<Contact> Friends => m_friends.Values;

    public void AddFriend(ChatUser user)
    {
        // Whoever becomes a friend is no longer listed as an opponent, even if he was a friend
        // already.
        m_opponents.Remove(user.NameUID);
        if (m_friends.ContainsKey(user.NameUID))
            return;
        // Opponents and invitations are ruled out by reference, so that no friend can land there
        // whatever their keys are. A group not met before is added at the end, so such groups
        // appear in the order in which they were first needed.
        var group = m_groups.Find(g => g != m_opponents && g != m_invitations && g.Key == user.Group);
        if (group == null)
            m_groups.Add(group = new(ChatPainter.Literal(user.Group), user.Group, hidesWhenEmpty: false));
        var contact = new Contact(user, ContactKind.Friend) { Status = user.ChatStatus, Occupation = user.ChatOccupation };
        group.Add(contact);
        m_friends.Add(user.NameUID, contact);
        m_isStale = true;
    }

    public void RemoveFriend(NicknameWithTag name)
    {
        // Compares the contact itself, since another group may hold somebody of the same name. An
        // emptied friends' group stays in the list.
        if (m_friends.Remove(name, out var contact))
            m_groups.Find(g => g.Get(name) == contact)!.Remove(name);
        m_isStale = true;
    }

    public void AddInvitation(Contact contact)
    {
        m_opponents.Remove(contact.Name);
        m_invitations.Add(contact);
        m_isStale = true;
    }

    public void RemoveInvitation(NicknameWithTag name)
    {
        m_invitations.Remove(name);
        m_isStale = true;
    }

    public void AddOpponent(Contact contact)
    {
        // Friends and people with an invitation keep their place there and are not listed twice.
        if (m_friends.ContainsKey(contact.Name) || m_invitations.Get(contact.Name) != null)
            return;
        // Add puts a known opponent at the end again: A, B, C becomes B, C, A when A returns. The
        // first is therefore the oldest, and he goes when there are too many.
        m_opponents.Add(contact);
        if (m_opponents.Contacts.Count > Chat.MOST_OPPONENTS)
            m_opponents.Remove(m_opponents.Contacts[0].Name);
        m_isStale = true;
    }

    /// <summary>Changes a friend's row; nobody else's.</summary>
    public void Change(NicknameWithTag name, Action<Contact> change)
    {
        if (!m_friends.TryGetValue(name, out var contact))
            return;
        change(contact);
        m_isStale = true;
    }

    public void RemoveAllContacts()
    {
        // The groups are replaced, not emptied; Translate still reads the old ones' lists after
        // this call. The order in which they are added here is the order on the screen.
        m_friends.Clear();
        m_groups.Clear();
        m_groups.Add(m_opponents = new(GameSingleton.GetText("UI_CHAT_OPPONENTS"), "", hidesWhenEmpty: true));
        m_groups.Add(m_invitations = new(GameSingleton.GetText("UI_CHAT_INVITATIONS"), "", hidesWhenEmpty: true));
        m_groups.Add(new(GameSingleton.GetText("UI_CHAT_CONTACTS"), "", hidesWhenEmpty: false));
        m_isStale = true;
    }

    public void ClearSearch() => m_searchInput.Value = "";

    /// <summary>Goes to the next friend who is shown, or the one before.</summary>
    public void MoveSelection(int step)
    {
        // Taken from the lines, so friends who are folded away or filtered out are skipped.
        var shown = m_lines.Where(static l => l.Contact?.Kind == ContactKind.Friend).Select(static l => l.Contact!.Name).ToList();
        if (shown.Count == 0)
            return;
        int at = m_selected == null ? -1 : shown.IndexOf(m_selected);
        // With nobody selected, or the selected one not shown, a step forward starts at the first
        // and a step back at the last. Otherwise it stops at the ends: with 5 friends, one step on
        // from index 4 stays at 4.
        at = at < 0 ? (step > 0 ? 0 : shown.Count - 1) : Math.Clamp(at + step, 0, shown.Count - 1);
        m_selected = shown[at];
        int line = m_lines.FindIndex(l => l.Contact?.Name.Equals(m_selected) == true);
        if (!m_rows.Shown.ContainsKey(line) || line == 0 || line == m_lines.Count - 1)
            m_scrollRect.Vertical = 1 - (float)line / Math.Max(1, m_lines.Count - 1);
        // The lines are the same, so refilling is enough to move the highlight.
        FillShown();
    }

    public void Deselect()
    {
        m_selected = null;
        FillShown();
    }

    protected override void WhenCreated()
    {
        RemoveAllContacts();
        ZepMain.Challenge.OnChanged += ShowChallenge;
        m_rows.Fill = Fill;
        m_clearSearchButton.Click += ClearSearch;
        m_clearSearchButton.SceneObject.Active = false;
        m_searchInput.Changed += text =>
        {
            m_clearSearchButton.SceneObject.Active = text.Length > 0;
            m_isStale = m_goesToTop = true;
        };
        GameSingleton.Instance.OnLanguageChanged += Translate;
    }

    protected override void WhenDestroyed()
    {
        // Left subscribed, these two outside objects would go on calling a destroyed window.
        ZepMain.Challenge.OnChanged -= ShowChallenge;
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= Translate;
    }

    /// <summary>However much has changed, the rows are sorted once a frame; and never under a finger, which would press somebody else.</summary>
    protected override void EachFrame()
    {
        if (!m_isStale || InputUtility.GetPointerDown || InputUtility.IsPointerDown)
            return;
        m_isStale = false;
        m_lines.Clear();
        foreach (var group in m_groups.Where(static g => g.IsShown))
        {
            // The title stays even if the filters leave nobody below it, as IsShown counts the
            // unfiltered contacts.
            m_lines.Add((group, null));
            if (!group.IsFolded)
                m_lines.AddRange(Sort(group).Select(c => (group, (Contact?)c)));
        }
        m_rows.Count = m_lines.Count;
        FillShown();
        // Only after the new count is set, so that the position applies to the new list.
        if (m_goesToTop)
            m_scrollRect.Vertical = 1;
        m_goesToTop = false;
    }

    private IEnumerable<Contact> Sort(ContactGroup group)
    {
        var shown = group.Contacts.Where(IsWanted);
        // Opponents are stored oldest first and shown newest first.
        if (group == m_opponents)
            return shown.Reverse();
        // False sorts before true, so offline friends come last; within both halves the lower-case
        // names decide.
        return shown.OrderBy(static c => c.Kind == ContactKind.Friend && c.Status == ChatStatus.Offline).ThenBy(static c => c.SortedName, StringComparer.Ordinal);
    }

    /// <summary>Whether he passes the filters. Accents and capitals don't matter.</summary>
    private bool IsWanted(Contact contact)
    {
        // These two filters concern friends alone; the search below applies to everybody. It
        // matches anywhere in the name, so "jose" finds "josé".
        if (contact.Kind == ContactKind.Friend && ((HideDisconnected && contact.Status == ChatStatus.Offline) || (ShowOnlySpectator && !contact.IsWatching)))
            return false;
        string text = m_searchInput.Value;
        return text.Length == 0
            || CultureInfo.InvariantCulture.CompareInfo.IndexOf(contact.SortedName, text, CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace) >= 0;
    }

    /// <summary>Each row stays where it is, so that what is being pressed stays, too.</summary>
    private void FillShown()
    {
        foreach (var (line, row) in m_rows.Shown)
        {
            // A row may still stand for a line that no longer exists, and Fill would fail on it.
            if (line < m_lines.Count)
                Fill(row, line);
        }
    }

    private void Fill(RectTransform row, int line)
    {
        var item = row.Get<ContactItemUI>()!;
        var (group, contact) = m_lines[line];
        if (contact != null)
            item.Show(contact, m_painter, contact.Name.Equals(m_selected));
        else
            item.ShowGroup(group, Count(group));
        // Without this check a row filled twice would have two listeners, and a click on its title
        // would fold and unfold the group at once.
        if (m_known.Add(item))
            Listen(item);
    }

    private void Listen(ContactItemUI item)
    {
        item.OnClick += contact => OnContactClick?.Invoke(contact);
        item.OnRightClick += contact => OnContactRightClick?.Invoke(contact);
        item.OnTitleClick += () =>
        {
            // Looked up at the click, because the row may have moved to another line since it was
            // first listened to.
            int line = m_rows.Shown.First(r => r.Value == item.Transform).Key;
            m_lines[line].Group.IsFolded ^= true;
            m_isStale = true;
        };
    }

    private string Count(ContactGroup group)
    {
        // Counts everybody, whatever the filters hide: 3 of 10 friends not offline gives "3 / 10".
        int all = group.Contacts.Count;
        return group == m_opponents || group == m_invitations ? $"{all}" : $"{group.Contacts.Count(static c => c.Status != ChatStatus.Offline)} / {all}";
    }

    /// <summary>
    /// The marks in the rows depend on challenges, so a change of any kind, null included, redraws
    /// the list.
    /// </summary>
    private void ShowChallenge(Challenge? changed) => m_isStale = true;

    private void Translate()
    {
        // A copy, because RemoveAllContacts clears m_friends. Titles are fixed when a group is
        // made, hence the new groups.
        var friends = m_friends.Values.ToList();
        var (rivals, invitations) = (m_opponents.Contacts, m_invitations.Contacts);
        RemoveAllContacts();
        foreach (var friend in friends)
        {
            AddFriend(friend.User);
            // AddFriend makes a new contact from the user, which would otherwise start with
            // nothing unread and not watching.
            Change(friend.Name, c => (c.Unread, c.IsWatching) = (friend.Unread, friend.IsWatching));
        }
        // These contacts are kept as they are and added in their old order, on which the
        // opponents' sorting depends.
        foreach (var invitation in invitations)
            m_invitations.Add(invitation);
        foreach (var rival in rivals)
            m_opponents.Add(rival);
    }
}
