/*
 * Takes a typed name, passes it to Ask and shows what became of it. Open registers the shortcuts
 * and Close unregisters them, so the two must stay paired; each returns at once when the window is
 * already in the wanted state. The button and the Submit shortcut both end in Invite, whose
 * callback leads either to SetValid, which closes after a delay, or to ShowError, which lets the
 * player try again.
 */
namespace Corvane.ZEP.Chats;

/// <summary>Asks for the name of somebody who is to be a friend, or a rival.</summary>
public sealed partial class ChatInvitationWindow : Component, IPointerClick
{
    private const float READING_SECONDS = 1.5f;

    [Authored] private TextField m_userNameInput;
    [Authored] private Button m_okButton;
    [Authored] private Button m_closeButton;
    [Authored] private Text m_message;
    [Authored] private Colour m_errorColour = Colour.White, m_validColour = Colour.White;

    /// <summary>
    /// Handle of the delayed closing. Close cancels it, or a window closed by hand and soon
    /// reopened would be shut by the old timer.
    /// </summary>
    private int m_closing;

    /// <summary>Counts the openings: an answer to an earlier one comes too late.</summary>
    private int m_opening;

    /// <summary>What is done with the name.</summary>
    public Action<string, Action<InviteResult>> Ask { get; set; } = static (name, answer) =>
    {
        if (ZepMain.Chat is var chat && chat != null)
            chat.SendInviteTo(name, answer);
    };

    public void Open()
    {
        if (SceneObject.Active)
            return;
        m_opening++;
        SceneObject.Active = true;
        m_userNameInput.Value = "";
        m_userNameInput.Interactable = true;
        m_message.Value = "";
        // Invite disables the first button and SetValid hides both, so each opening has to restore
        // them.
        m_okButton.SceneObject.Active = m_closeButton.SceneObject.Active = m_okButton.Interactable = true;
        ShortcutManager.Register(Shortcut.Cancel, Cancel);
        ShortcutManager.Register(Shortcut.Submit, Submit);
        Focus.Selected = m_userNameInput.SceneObject;
    }

    public void Close()
    {
        if (!SceneObject.Active)
            return;
        Tween.Cancel(m_closing);
        ShortcutManager.Unregister(Shortcut.Cancel, Cancel);
        ShortcutManager.Unregister(Shortcut.Submit, Submit);
        SceneObject.Active = false;
    }

    /// <summary>A click beside the window closes it.</summary>
    public void PointerClick(PointerEvent e)
    {
        if (e.Hit == SceneObject && !e.Dragging)
            Close();
    }

    protected override void WhenCreated()
    {
        // The line is being written in from the start, and would keep the first Escape for itself.
        m_userNameInput.Ended += _ =>
        {
            if (m_userNameInput.Cancelled)
                Close();
        };
        m_okButton.Click += Invite;
        m_closeButton.Click += Close;
    }

    protected override void WhenDestroyed() => Close();

    private void Invite()
    {
        // The shortcut gets here without the button, so its state is checked again: disabled while
        // an answer is pending, hidden once the invitation is sent.
        if (!m_okButton.IsInteractable || !m_okButton.SceneObject.Active)
            return;
        // Must precede Ask: if the answer came within that call, disabling afterwards would undo
        // what ShowError enables.
        m_okButton.Interactable = false;
        m_message.Value = "";
        int opening = m_opening;
        Ask(m_userNameInput.Value, result =>
        {
            // Asked in opening 1 and answered in opening 2, the numbers differ and the answer is
            // dropped.
            if (SceneObject == null || opening != m_opening || !SceneObject.Active)
                return;
            if (result == InviteResult.Sent)
                SetValid();
            else
                ShowError(result);
        });
    }

    private void ShowError(InviteResult result)
    {
        m_okButton.Interactable = true;
        m_message.Colour = m_errorColour;
        Focus.Selected = m_userNameInput.SceneObject;
        m_userNameInput.Edit(); // the key that sent the name has ended the typing
        string typed = m_userNameInput.Value;
        // Matters only for Unknown: a name without the separator gets the hint about the tag, a
        // blank one counts as not found.
        bool lacksTag = NicknameWithTagExtensions.UseNicknameWithTag && !string.IsNullOrWhiteSpace(typed) && !typed.Contains(NicknameWithTagExtensions.SEPARATOR);
        m_message.Value = GameSingleton.GetText(result != InviteResult.Unknown ? "UI_CHAT_NO_ANSWER" : lacksTag ? "UI_CHAT_INVITE_TAG_MISSING" : "UI_CHAT_INVITE_USER_NOT_FOUND");
    }

    private void SetValid()
    {
        m_okButton.SceneObject.Active = m_closeButton.SceneObject.Active = false;
        m_userNameInput.Interactable = false;
        m_message.Colour = m_validColour;
        m_message.Value = GameSingleton.GetText("UI_CHAT_INVITE_SENT");
        m_closing = Tween.Call(SceneObject, READING_SECONDS, Close);
    }

    private bool Submit(Shortcut shortcut)
    {
        Invite();
        return true;
    }

    private bool Cancel(Shortcut shortcut)
    {
        Close();
        return true;
    }
}
