/*
 * Sends a typed gift code to the server and shows how it went. Validate turns away an empty code
 * and the one last known to be spent, then locks the button, shakes the chest and hands three
 * callbacks to VelorShopManager.RequestConsumeByCode. While the window lives, each callback ends
 * in Finish, which unlocks the button; if the window has gone by then, the answer becomes a
 * notification instead.
 */
using Corvane.ZEP.Chats;
using Corvane.ZEP.Screens;
using MessageType = Corvane.ZEP.ZepPublicProtocol.ServiceMessage.Types.MessageType;

namespace Corvane.ZEP.Shops;

/// <summary>Where the player types a gift code. What it holds comes by the server's usual news.</summary>
public sealed partial class ShopGiftCodeUI : AnimatedMenu
{
    private enum Validity
    {
        Valid = 0,
        Empty = 1,
        Used = 2,
    }

    [Authored] private TextField m_inputField;
    [Authored] private Button m_validateButton;
    [Authored] private Button m_backgroundButton;
    [Authored] private Button m_closeButton;

    /// <summary>Shakes while the code is on its way, and opens for a good one.</summary>
    [Authored] private Image m_chest;
    [Authored] private Sprite m_openChest;

    /// <summary>
    /// The last code that was accepted or refused as used, or null before that. Only one is
    /// remembered: after A and then B, A would be sent again.
    /// </summary>
    private string? m_lastCode;
    /// <summary>
    /// Handle of the running shake, kept so that Shake can cancel it.
    /// </summary>
    private int m_shake;

    public event Action<string>? OnValidateCode;

    public override void Open()
    {
        ShortcutManager.Register(Shortcut.Submit, Submit);
        base.Open();
    }

    public override void Close()
    {
        // Asked before base.Close, while IsOpen still tells whether there is a shortcut from Open
        // to take back.
        if (IsOpen)
            ShortcutManager.Unregister(Shortcut.Submit, Submit);
        base.Close();
    }

    protected override void WhenStarted()
    {
        m_validateButton.Click += Validate;
        m_backgroundButton.Click += Close;
        m_closeButton.Click += Close;
        m_inputField.Edit();
    }

    private static void Tell(i18nTextKey message)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(i18nTextKey.GIFT_CODE_ERROR_TITLE), GameSingleton.GetText(message));
    }

    /// <summary>Who has gone on may be in a fight, which a window would cover.</summary>
    private static void Note(i18nTextKey message)
    {
        if (UICreator.Instance.GetUI<NotificationUI>(UIMenu.NotificationUI).Is(out NotificationUI? notes))
            notes.AddServerMessage($"{GameSingleton.GetText(i18nTextKey.GIFT_CODE_TITLE)}\n{GameSingleton.GetText(message)}", MessageType.Info, null);
    }

    /// <summary>
    /// Empty is tested first. The comparison heeds case, so "abc" after "ABC" counts as a new code.
    /// </summary>
    private Validity CheckCodeValidity(string code) => code.Length == 0 ? Validity.Empty : code == m_lastCode ? Validity.Used : Validity.Valid;

    private bool Submit(Shortcut shortcut)
    {
        m_validateButton.Press();
        return true;
    }

    private void Validate()
    {
        // Trimmed first, so blanks alone count as empty and a pasted space does not make a used
        // code look new.
        string code = m_inputField.Value.Trim();
        switch (CheckCodeValidity(code))
        {
            case Validity.Empty:
                Tell(i18nTextKey.GIFT_CODE_ERROR_CODE_EMPTY);
                return;
            case Validity.Used:
                Tell(i18nTextKey.GIFT_CODE_ERROR_CODE_USED);
                return;
        }
        // Stays locked until Finish, so a second click cannot send the code again while the first
        // is on its way.
        m_validateButton.Interactable = false;
        m_inputField.Stop(); // the next key is for the answer
        Shake(true);
        OnValidateCode?.Invoke(code);
        VelorShopManager.RequestConsumeByCode(() =>
        {
            // The answer may come after the window was destroyed; its fields must not be touched
            // then.
            if (this == null)
            {
                Note(i18nTextKey.GIFT_CODE_SUCCESS_TEXT);
                return;
            }
            PopupInfoUI.TellSuccess(GameSingleton.GetText(i18nTextKey.GIFT_CODE_SUCCESS_TITLE), GameSingleton.GetText(i18nTextKey.GIFT_CODE_SUCCESS_TEXT));
            // Finish comes before the new sprite, so the chest stops shaking and stands straight
            // when it opens.
            Finish(code);
            m_inputField.Value = "";
            m_chest.Sprite = m_openChest;
        }, () => Refuse(i18nTextKey.GIFT_CODE_ERROR_CODE_USED, code), () => Refuse(i18nTextKey.SHOP_NO_RESPONSE, null), code); // without an answer it may still be good
    }

    /// <summary>
    /// usedCode is null when no answer came; the code is then not remembered and may be tried
    /// again.
    /// </summary>
    private void Refuse(i18nTextKey message, string? usedCode)
    {
        if (this == null)
        {
            Note(message);
            return;
        }
        Tell(message);
        Finish(usedCode);
    }

    private void Finish(string? usedCode)
    {
        m_lastCode = usedCode ?? m_lastCode;
        m_validateButton.Interactable = true;
        Shake(false);
    }

    private void Shake(bool shakes)
    {
        // Cancelling may leave the chest tilted, so the angle is reset too. Doing both before a
        // new start also keeps two shakes from running at once.
        Tween.Cancel(m_shake);
        m_chest.Transform.LocalEuler = default;
        if (shakes)
            m_shake = Tween.Value(m_chest.SceneObject, -3, 3, 0.08f, turn => m_chest.Transform.LocalEuler = new(0, 0, turn), new() { Loops = -1, BackAndForth = true });
    }
}
