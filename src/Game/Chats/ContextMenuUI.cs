using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Chats;

/// <summary>A small menu that closes when something is chosen, on Escape, and on a press anywhere else.</summary>
public partial class ContextMenuUI : Component
{
    /// <summary>A press on it isn't one elsewhere; null for a menu that opens at the pointer.</summary>
    [Authored] private RectTransform? m_opener;

    public bool IsOpen => SceneObject.Active;

    public void Open() => SceneObject.Active = true;

    /// <summary>Left of a list and as high as a point of the screen, turned so that it stays on it.</summary>
    public void OpenAt(Vector2 screen, RectTransform list)
    {
        Open();
        var rect = (RectTransform)Transform;
        rect.RebuildLayout();
        var room = ((RectTransform)rect.Parent!).Rect;
        var at = rect.Parent!.ToLocal(GameSingleton.Instance.CameraUI!.ScreenToWorld(new(screen, 0)));
        float edge = rect.Parent!.ToLocal(list.ToWorld(new(list.Rect.Min, 0))).X;
        float x = Math.Max(room.Min.X, edge - rect.Rect.Width), y = Math.Clamp(at.Y - rect.Rect.Height, room.Min.Y, room.Max.Y - rect.Rect.Height);
        rect.LocalPosition = new(x - rect.Rect.Min.X, y - rect.Rect.Min.Y, 0);
    }

    public void Close() => SceneObject.Active = false;

    public void SwapOpen() => SceneObject.Active = !IsOpen;

    /// <summary>Entries do what they are for, and then the menu closes.</summary>
    protected override void WhenStarted()
    {
        var buttons = new List<Button>();
        SceneObject.AllBelow(buttons, inactive: true);
        foreach (var button in buttons)
            button.Click += Close;
    }

    protected override void EachFrame()
    {
        if (EventsUtils.ClickAnyWhereExcept(Transform, onRelease: false) && (m_opener == null || EventsUtils.ClickAnyWhereExcept(m_opener, onRelease: false)))
            Close();
    }

    protected override void WhenEnabled() => ShortcutManager.Register(Shortcut.Cancel, Cancel);

    protected override void WhenDisabled() => ShortcutManager.Unregister(Shortcut.Cancel, Cancel);

    private bool Cancel(Shortcut shortcut)
    {
        Close();
        return true;
    }
}

/// <summary>What can be done with a friend.</summary>
public sealed partial class ChatContactContextMenuUI : ContextMenuUI
{
    [Authored] private Button m_sendButton;
    [Authored] private Button m_defyButton;
    [Authored] private Button m_watchButton;
    [Authored] private Button m_inviteToWatchButton;
    [Authored] private Button m_kickWatcherButton;
    [Authored] private Button m_removeButton;

    private ChatUser? m_friend;

    public event Action<ChatUser>? OnSendClick;
    public event Action<ChatUser>? OnRemoveClick;
    public event Action? OnWatchClick;

    public void OpenFor(ChatUser friend, Chat chat, Vector2 screen, RectTransform list)
    {
        m_friend = friend;
        var name = friend.NameUID;
        m_sendButton.SceneObject.Active = chat.GetUserStatus(name) != ChatStatus.Offline;
        m_defyButton.SceneObject.Active = chat.IsDefiable(name);
        // The fight would run on behind a reward.
        m_watchButton.SceneObject.Active = chat.CanWatch && chat.IsWatchable(name) && !ChatConversationWindow.HasNews;
        m_inviteToWatchButton.SceneObject.Active = chat.CanWatch && chat.IsInvitableToSpectate(name);
        m_kickWatcherButton.SceneObject.Active = chat.IsWatching(name);
        OpenAt(screen, list);
    }

    protected override void WhenCreated()
    {
        m_sendButton.Click += () => OnSendClick?.Invoke(m_friend!);
        m_removeButton.Click += () => OnRemoveClick?.Invoke(m_friend!);
        m_defyButton.Click += () => Ask(static (_, name) => ZepMain.Challenge.ChallengeRequested(name, null));
        m_watchButton.Click += () =>
        {
            OnWatchClick?.Invoke();
            Ask(static (chat, name) => chat.WatchRequested(name));
        };
        m_inviteToWatchButton.Click += () => Ask(static (chat, name) => chat.InviteToWatchRequest(name));
        m_kickWatcherButton.Click += () => Ask(static (chat, name) => chat.KickWatcherRequested(name));
    }

    private void Ask(Action<Chat, Games.Common.NicknameWithTag> what)
    {
        if (ZepMain.Chat is var chat && chat != null)
            what(chat, m_friend!.NameUID);
    }
}
