using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Chats;

/// <summary>
/// The addressee stands in the input itself: "@name:", then the message. While the caret is in the name, friends are offered above it;
/// the best match lies lowest. Tab goes through those with whom the player has talked.
/// </summary>
public sealed partial class ChatUserSelector : Component
{
    private const string EMPTY = "@:";
    private const char START = '@', END = ':';
    private const float ROW = 96, MARGIN = 36;
    private const int MOST_ROWS = 4;

    [Authored] private CorvaneInputFieldExtended m_inputField;
    [Authored] private RectTransform m_scrollView;
    [Authored] private ScrollView m_scroll;
    [Authored] private RowList m_names;
    [Authored] private SceneObject m_errorContainer;
    [Authored] private Text m_errorText;
    [Authored] private Button m_openUserListButton;

    // The screen's own.
    [Authored] private ChatPainter? m_painter;

    private readonly List<(Key Key, char Character, Action Action)> m_keys = [];
    private readonly HashSet<UserNameUI> m_known = [];
    private List<ChatUser> m_matchingUsers = [];
    private int m_selectedIndex, m_oldCaretPosition;
    private bool m_wasEditing;

    /// <summary>The player wants to say this to that friend; true when it was said.</summary>
    public Func<ChatUser, string, bool>? OnSubmit { get; set; }

    /// <summary>The player wants to stop writing.</summary>
    public Action? OnCancel { get; set; }

    /// <summary>Who has spoken last and isn't the addressee yet: he becomes it as soon as the player isn't writing to somebody.</summary>
    public NicknameWithTag? Speaker { get; set; }

    public bool IsOpen => m_scrollView.SceneObject.Active;

    private static Chat? Chat => ZepMain.Chat;

    private static List<ChatUser> Partners => Chat == null ? [] : Chat.GetTalkingUser();

    private int NameEnd => Math.Max(m_inputField.Value.IndexOf(END), 1);

    /// <summary>Null for a name that is none, or nobody's.</summary>
    private ChatUser? Target
    {
        get
        {
            string text = m_inputField.Value;
            var name = text.Length > 1 ? NicknameWithTagExtensions.Parse(text[1..NameEnd]) : null;
            var friend = name == null || Chat == null ? null : Chat.GetFriend(name);
            return friend == null || Chat!.IsMe(friend.NameUID) ? null : friend;
        }
    }

    public NicknameWithTag? GetCurrentTargetName() => Target?.NameUID;

    /// <summary>The player goes on writing at the end.</summary>
    public void BeginEdit()
    {
        Focus.Selected = m_inputField.SceneObject;
        m_inputField.Edit();
        m_inputField.Caret = m_inputField.Value.Length;
        m_oldCaretPosition = m_inputField.Value == EMPTY ? 0 : m_inputField.Caret;
    }

    /// <summary>What was typed stays.</summary>
    public void ChangeTarget(NicknameWithTag name)
    {
        Speaker = null;
        string message = m_inputField.Value is { Length: > 1 } text ? text[(NameEnd + 1)..] : "";
        Address(name, message);
        BeginEdit();
        CloseChatUserSelector();
    }

    /// <summary>Somebody with whom the player has talked, when nobody is named.</summary>
    public void SelectTargetIfNeeded()
    {
        if (m_inputField.Value is EMPTY or "" && Partners is [var first, ..])
            Address(first.NameUID);
    }

    /// <summary>Takes the name that is selected; false while there is nothing to choose from.</summary>
    public bool ValidUserName()
    {
        if (!IsOpen)
            return false;
        if (m_selectedIndex >= 0 && m_selectedIndex < m_matchingUsers.Count)
            ChangeTarget(m_matchingUsers[m_selectedIndex].NameUID);
        else
            CloseChatUserSelector();
        return true;
    }

    public void CloseChatUserSelector()
    {
        if (!IsOpen)
            return;
        m_scrollView.SceneObject.Active = false;
        foreach (var (key, _, action) in m_keys)
            m_inputField.RemoveOverridenAction(action, key, false, false, false);
    }

    /// <summary>What can't be said stays where it was typed.</summary>
    public void SendTextMessage()
    {
        string text = m_inputField.Value;
        string message = text.Length > NameEnd ? text[(NameEnd + 1)..] : "";
        if (Target is { } friend && OnSubmit?.Invoke(friend, message) == true)
            Write(text[..(NameEnd + 1)]);
        BeginEdit();
    }

    protected override void WhenCreated()
    {
        m_scrollView.SceneObject.Active = false;
        m_errorContainer.Active = false;
        m_inputField.Value = EMPTY;
        m_inputField.Check = static (text, at, c) => IsWhole(text.Insert(at, c.ToString())) ? c : '\0';
        m_inputField.OnValidateText = IsWhole;
        m_inputField.OverrideAction(() => OnCancel?.Invoke(), Key.Escape, false, false, false);
        m_inputField.OverrideAction(() => CycleTargetInTalkingUsers(1), Key.Tab, false, false, false, '\t');
        m_inputField.OverrideAction(() => CycleTargetInTalkingUsers(-1), Key.Tab, false, false, true, '\t');
        m_inputField.AddReturnKeyListener(SendTextMessage);
        m_openUserListButton.Click += SwitchList;
        m_names.Fill = Fill;
        Action choose = () => ValidUserName();
        m_keys.AddRange([(Key.Return, '\n', choose), (Key.KeypadEnter, '\0', choose), (Key.UpArrow, '\0', () => IncSelection(-1)), (Key.DownArrow, '\0', () => IncSelection(1))]);
    }

    protected override void EachFrame()
    {
        PlaceButton();
        ShowError();
        // Whoever comes back to the line, as from a pop-up, goes on at its end: before the name nothing can be typed.
        if (m_inputField.Editing && !m_wasEditing && m_inputField.Caret == 0)
            m_inputField.Caret = m_inputField.Value.Length;
        m_wasEditing = m_inputField.Editing;
        if (Speaker != null && !m_inputField.Editing && !IsOpen && m_inputField.Value.Length <= NameEnd + 1)
        {
            Address(Speaker);
            Speaker = null;
        }
        // The window may have unfolded since.
        if (IsOpen)
            FitList();
        KeepApart();
        if (m_inputField.Editing && m_inputField.Caret != m_oldCaretPosition)
            FollowCaret();
        m_oldCaretPosition = m_inputField.Caret;
        if (IsOpen && EventsUtils.ClickAnyWhereExcept(m_scrollView, onRelease: false) && EventsUtils.ClickAnyWhereExcept(m_inputField.Transform, onRelease: false)
            && EventsUtils.ClickAnyWhereExcept(m_openUserListButton.Transform, onRelease: false))
            CloseChatUserSelector();
    }

    protected override void WhenDisabled() => CloseChatUserSelector();

    private static bool IsWhole(string text) => text.Length > 1 && text[0] == START && text.Contains(END);

    private void Address(NicknameWithTag name, string message = "") => Write($"{START}{name.ToTyped()}{END}{message}");

    /// <summary>Past all checks.</summary>
    private void Write(string text)
    {
        m_inputField.Value = text;
        m_inputField.Caret = text.Length;
        m_oldCaretPosition = text.Length;
    }

    /// <summary>A selection that begins in the name and ends in the message couldn't be replaced, so it only holds the message.</summary>
    private void KeepApart()
    {
        int start = NameEnd + 1, caret = m_inputField.Caret, anchor = m_inputField.Anchor;
        if (Math.Min(caret, anchor) >= start || Math.Max(caret, anchor) < start)
            return;
        m_inputField.Caret = Math.Max(caret, start);
        m_inputField.Anchor = Math.Max(anchor, start);
    }

    private void FollowCaret()
    {
        // First of all somebody must be named.
        if (m_inputField.Value == EMPTY)
            m_inputField.Caret = 1;
        int caret = m_inputField.Caret;
        if (caret == 0)
            return;
        if (caret > NameEnd)
            CloseChatUserSelector();
        else
            OpenList(m_inputField.Value[1..caret]);
    }

    private void SwitchList()
    {
        if (IsOpen)
            CloseChatUserSelector();
        else
        {
            BeginEdit();
            OpenList("");
        }
    }

    private void OpenList(string search)
    {
        if (!IsOpen)
        {
            m_scrollView.SceneObject.Active = true;
            foreach (var (key, character, action) in m_keys)
                m_inputField.OverrideAction(action, key, false, false, false, character);
        }
        m_matchingUsers = [.. (Chat == null ? [] : Chat.Friends).Skip(1).Where(static f => f.ChatStatus != ChatStatus.Offline)
            // Who is written just so comes before those who differ in capitals.
            .OrderBy(f => search.Length > 0 && f.NameUID.Serialize().Contains(search, StringComparison.Ordinal))
            .ThenBy(f => f.NameUID.Serialize().Contains(search, StringComparison.OrdinalIgnoreCase))
            .ThenBy(static f => f.NameUID.Serialize(), StringComparer.Ordinal)];
        m_selectedIndex = m_matchingUsers.Count - 1;
        FitList();
        m_names.Count = m_matchingUsers.Count;
        m_names.Refresh();
        m_scroll.Vertical = 0;
    }

    /// <summary>In a fight the window is low and stands at the screen's upper edge, above which nobody could read a name.</summary>
    private void FitList()
    {
        float room = ((RectTransform)m_scrollView.Parent!).Rect.Height - m_scrollView.AnchoredPosition.Y - MARGIN;
        float height = Math.Clamp(Math.Min(m_matchingUsers.Count, (int)(room / ROW)), 1, MOST_ROWS) * ROW + MARGIN;
        if (m_scrollView.SizeDelta.Y == height)
            return;
        m_scrollView.SizeDelta = m_scrollView.SizeDelta with { Y = height };
        ShowSelected();
    }

    private void ShowSelected() => m_scroll.Vertical = 1 - (float)m_selectedIndex / Math.Max(1, m_matchingUsers.Count - 1);

    private void IncSelection(int step)
    {
        int count = m_matchingUsers.Count;
        if (count == 0)
            return;
        m_selectedIndex = (m_selectedIndex + step + count) % count;
        ShowSelected();
        m_names.Refresh();
    }

    private void Fill(RectTransform row, int index)
    {
        var item = row.Get<UserNameUI>()!;
        var user = m_matchingUsers[index];
        item.Init(user, index == m_selectedIndex, m_painter!.PhotoOf(user));
        if (!m_known.Add(item))
            return;
        item.OnClick += chosen => ChangeTarget(chosen.NameUID);
        item.OnPointedAt += pointedAt =>
        {
            m_selectedIndex = m_matchingUsers.IndexOf(pointedAt);
            foreach (var (at, shown) in m_names.Shown)
                Fill(shown, at);
        };
    }

    private void CycleTargetInTalkingUsers(int step)
    {
        var partners = Partners;
        if (partners.Count == 0)
            return;
        int at = Target is { } now ? partners.IndexOf(now) : -1;
        at = at < 0 && step < 0 ? partners.Count - 1 : (at + step + partners.Count) % partners.Count;
        ChangeTarget(partners[at].NameUID);
    }

    /// <summary>It covers the name, up to the colon.</summary>
    private void PlaceButton()
    {
        var corner = m_inputField.GetBottomRightPositionFromCharaterIndex(NameEnd);
        var button = (RectTransform)m_openUserListButton.Transform;
        var field = ((RectTransform)button.Parent!).Rect;
        float right = button.Parent.ToLocal(m_inputField.Shown.Transform.ToWorld(new(corner, 0))).X;
        button.SizeDelta = button.SizeDelta with { X = Math.Clamp(right - field.Min.X, 0, field.Width) };
    }

    private void ShowError()
    {
        var target = Target;
        bool isShown = m_inputField.Editing && !IsOpen && target is not { ChatStatus: not ChatStatus.Offline };
        m_errorContainer.Active = isShown;
        if (isShown)
            m_errorText.Value = GameSingleton.GetText(target == null ? "UI_CHAT_CONTACT_ERROR_INVALIDE" : "UI_CHAT_CONTACT_ERROR_OFFLINE");
    }
}

/// <summary>A friend who is offered as addressee.</summary>
public sealed partial class UserNameUI : Component, IPointerEnter
{
    [Authored] private Button m_button;
    [Authored] private Image m_selectedBackground;
    [Authored] private Image m_photo;
    [Authored] private Text m_nameText;

    private ChatUser? m_user;

    public event Action<ChatUser>? OnClick;
    public event Action<ChatUser>? OnPointedAt;

    /// <summary>A list that opens or scrolls under a resting pointer keeps its selection.</summary>
    public void PointerEnter(PointerEvent e)
    {
        if (m_user != null && e.Delta != default)
            OnPointedAt?.Invoke(m_user);
    }

    public void Init(ChatUser user, bool selected, Sprite photo)
    {
        m_user = user;
        m_nameText.Value = user.NameUID.ToTyped();
        m_nameText.Colour = selected ? new Colour32(0x1A, 0x14, 0x30) : new Colour32(0xFF, 0xF3, 0xD6);
        m_selectedBackground.SceneObject.Active = selected;
        m_photo.Sprite = photo;
    }

    protected override void WhenCreated() => m_button.Click += () =>
    {
        if (m_user != null)
            OnClick?.Invoke(m_user);
    };
}
