/*
 * Turns clicks and typed names into calls on ZepMain.Challenge, and draws whatever that reports
 * back. Nothing is shown straight from a click: a request, answer or withdrawal goes to
 * ZepMain.Challenge, whose OnChanged brings the outcome to Show. Show redraws the waiting sign
 * from LastSent and replaces the popup of the challenger concerned. WhenCreated subscribes and
 * draws once; WhenDestroyed has to undo the subscription and remove the window and popups.
 */
using Corvane.ZEP.Games.Common;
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

    /// <summary>
    /// Open or already answered popups by challenger. An entry stays after the answer, until Forget
    /// takes it out.
    /// </summary>
    private readonly Dictionary<NicknameWithTag, PopupInfoUI> m_challengedPopups = [];

    protected override void WhenCreated()
    {
        m_challengeButton.Click += () =>
        {
            m_challengeWindow.Open();
            OfferFriends();
        };
        m_cancelButton.Click += () =>
        {
            // Read at the press, not when the sign appeared: by then there may be nothing left to
            // call off.
            if (ZepMain.Challenge.LastSent is { } sent)
                ZepMain.Challenge.CallOff(sent);
        };
        m_challengeWindow.Ask = Dare;
        // Above the figures of the menu, and the bar.
        m_challengeWindow.Transform.SetParent(GameSingleton.Instance.CanvasUITop!, keepWorld: false);
        ZepMain.Challenge.OnChanged += Show;
        // Null draws the present state without asking about any challenge.
        Show(null);
    }

    protected override void WhenDestroyed()
    {
        // The window was moved under the top canvas, so it doesn't go with this object, but may
        // have gone before it.
        if (m_challengeWindow != null)
            m_challengeWindow.SceneObject.Destroy();
        // A copy of the keys, because Forget removes entries during the loop.
        foreach (var name in m_challengedPopups.Keys.ToList())
            Forget(name);
        ZepMain.Challenge.OnChanged -= Show;
    }

    private static void Dare(string text, Action<InviteResult> answer)
    {
        var name = NicknameWithTagExtensions.Parse(text.Trim());
        // With tags in use, "Ann" has no separator and parses to null, and "#12" has an empty
        // nickname; both are answered Unknown, like the player's own name. "Ann#12" is sent, and
        // the window closes later, when Show finds it in LastSent.
        if (name == null || name.Nickname.Length == 0 || name.Equals(ZepMain.PlayerProfile!.NickNameWithTag))
            answer(InviteResult.Unknown);
        else
            ZepMain.Challenge.ChallengeRequested(name, null);
    }

    /// <summary>Nobody has to know the number of a friend who is there.</summary>
    private void OfferFriends()
    {
        // Child 0 stays. The loop ends only because DestroyNow lowers the count at once.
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

    private void Show(Challenge? changed)
    {
        var sent = ZepMain.Challenge.LastSent;
        m_waiting.Active = sent != null;
        // Never shown together with the waiting sign; both are hidden when challenges are inactive
        // and nothing is sent.
        m_challengeButton.SceneObject.Active = ZepMain.Challenge.Active && sent == null;
        if (sent != null)
        {
            m_nameText.Value = ChatPainter.Literal(sent.DisplayedName);
            m_photo.Sprite = m_painter.PhotoOf(sent.User);
            m_challengeWindow.Close();
        }
        if (changed == null)
            return;
        // Comes before the state is looked at, so that a challenge no longer open loses its popup
        // and a repeated one doesn't get two.
        Forget(changed.UserId);
        // Who doesn't want to be disturbed finds the note at the edge.
        if (changed.State == ChallengeState.Received && ZepMain.Challenge.Active && (ZepMain.Chat == null || ZepMain.Chat.MyUser?.ChatStatus != ChatStatus.Busy))
            Ask(changed);
    }

    private void Ask(Challenge challenge)
    {
        var (name, all) = (challenge.UserId, ZepMain.Challenge);
        var popup = PopupInfoUI.DisplayInvitation(GameSingleton.GetText("UI_CHAT_DEFI_BY_SOMEONE", ChatPainter.Literal(name.ToTyped())),
            GameSingleton.GetText("UI_CHAT_DEFI_ACCEPT"), GameSingleton.GetText("UI_CHAT_DEFI_DECLINE"), GameSingleton.GetText("UI_CHAT_DEFI"), m_painter.PhotoOf(challenge.User));
        m_challengedPopups[name] = popup;
        popup.SetOnYesAction(() => all.Accept(challenge)).SetOnNoAction(() => all.Decline(challenge));
    }

    private void Forget(NicknameWithTag name)
    {
        // Does nothing for a name without a popup, so callers needn't check.
        if (m_challengedPopups.Remove(name, out var popup) && popup != null && popup.IsOpen)
            popup.Close();
    }
}
