using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Chats;

/// <summary>Dares somebody by name, says whom one waits for, and asks when somebody dares the player.</summary>
public sealed partial class DirectChallengeUI : Component
{
    [Authored] private Button m_challengeButton;
    [Authored] private ChatInvitationWindow m_challengeWindow;

    /// <summary>Friends who could fight now, each with a button like the first one.</summary>
    [Authored] private RectTransform m_friends;
    [Authored] private Button m_friendButton;
    [Authored] private SceneObject m_waiting;
    [Authored] private Image m_photo;
    [Authored] private Text m_nameText;
    [Authored] private Button m_cancelButton;
    [Authored] private ChatPainter m_painter;

    private const int MOST_FRIENDS = 3;

    private readonly Dictionary<NicknameWithTag, PopupInfoUI> m_challengedPopups = [];
    private bool m_active;
    private (NicknameWithTag Name, TournamentId? TournamentId)? m_sent;

    public void Allow(bool active)
    {
        m_active = active;
        Show();
    }

    public void ShowWaiting(NicknameWithTag name, TournamentId? tournamentId)
    {
        m_sent = (name, tournamentId);
        m_nameText.Value = ChatPainter.Literal(name.Nickname);
        m_photo.Sprite = PhotoOf(name);
        m_challengeWindow.Close();
        Show();
    }

    public void ChallengeReceived(NicknameWithTag name, Action accept, Action reject)
    {
        // Who doesn't want to be disturbed finds the note at the edge.
        if (!m_active || (ZepMain.Chat is var chat && chat != null && chat.MyUser?.ChatStatus == ChatStatus.Busy))
            return;
        Forget(name);
        var popup = PopupInfoUI.DisplayInvitation(GameSingleton.GetText("UI_CHAT_DEFI_BY_SOMEONE", ChatPainter.Literal(name.ToTyped())),
            GameSingleton.GetText("UI_CHAT_DEFI_ACCEPT"), GameSingleton.GetText("UI_CHAT_DEFI_DECLINE"), GameSingleton.GetText("UI_CHAT_DEFI"), PhotoOf(name));
        m_challengedPopups[name] = popup;
        popup.SetOnYesAction(() => Answer(accept)).SetOnNoAction(() => Answer(reject));
        // Another pop-up may take its place; the note still asks.
        popup.OnCloseComplete += () =>
        {
            if (m_challengedPopups.GetValueOrDefault(name) == popup)
                m_challengedPopups.Remove(name);
        };

        void Answer(Action what)
        {
            Forget(name);
            what();
        }
    }

    public void CancelChallengeWith(NicknameWithTag name)
    {
        Forget(name);
        if (m_sent?.Name.Equals(name) != true)
            return;
        m_sent = null;
        Show();
    }

    protected override void WhenCreated()
    {
        m_challengeButton.Click += () =>
        {
            m_challengeWindow.Open();
            OfferFriends();
        };
        m_cancelButton.Click += () =>
        {
            if (m_sent is var (name, tournament))
                ZepMain.Challenge.CancelChallengeRequested(name, tournament);
        };
        m_challengeWindow.Ask = Dare;
        // Above the figures of the menu, and the bar.
        m_challengeWindow.Transform.SetParent(GameSingleton.Instance.CanvasUITop!, keepWorld: false);
        ZepMain.Challenge.AddUI(this);
    }

    protected override void WhenDestroyed()
    {
        if (m_challengeWindow != null)
            m_challengeWindow.SceneObject.Destroy();
        foreach (var name in m_challengedPopups.Keys.ToList())
            Forget(name);
        ZepMain.Challenge.RemoveUI(this);
    }

    private Sprite PhotoOf(NicknameWithTag name)
        => m_painter.PhotoOf(ZepMain.Chat is var chat && chat != null ? chat.GetFriend(name) ?? new(-1, name) : new(-1, name));

    private static void Dare(string text, Action<InviteResult> answer)
    {
        var name = NicknameWithTagExtensions.Parse(text.Trim());
        if (name == null || name.Nickname.Length == 0 || name.Equals(ZepMain.PlayerProfile!.NickNameWithTag))
            answer(InviteResult.Unknown);
        else
            ZepMain.Challenge.ChallengeRequested(name, null);
    }

    /// <summary>Nobody has to know the number of a friend who is there.</summary>
    private void OfferFriends()
    {
        while (m_friends.Count > 1)
            m_friends[m_friends.Count - 1].SceneObject.DestroyNow();
        var chat = ZepMain.Chat;
        if (chat == null)
            return;
        var own = ZepMain.PlayerProfile!.NickNameWithTag;
        foreach (var friend in chat.Friends.Where(f => !f.NameUID.Equals(own) && chat.IsDefiable(f.NameUID)).Take(MOST_FRIENDS))
        {
            var button = m_friendButton.Copy(under: m_friends);
            button.SceneObject.Active = true;
            button.SceneObject.Below<Text>()!.Value = ChatPainter.Literal(friend.DisplayedName);
            button.Click += () => ZepMain.Challenge.ChallengeRequested(friend.NameUID, null);
        }
    }

    private void Show()
    {
        m_waiting.Active = m_sent != null;
        m_challengeButton.SceneObject.Active = m_active && m_sent == null;
    }

    private void Forget(NicknameWithTag name)
    {
        if (m_challengedPopups.Remove(name, out var popup) && popup != null && popup.IsOpen)
            popup.Close();
    }
}
