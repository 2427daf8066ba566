/*
 * Offers two ways in and words them by whether this machine has a guest account. A press closes
 * the menu first, and the matching event follows from OnClose, so the next screen is asked for
 * only then. The texts are set at the start and again at each change of language.
 */
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Accounts;

/// <summary>The first choice on a machine: play as a guest, or with an account.</summary>
public sealed partial class SelectLoginUI : AnimatedMenu
{
    [Authored] private Button m_createGuestButton;
    [Authored] private Button m_regularAccountButton;
    [Authored] private Text m_titleText;
    [Authored] private Text m_createGuestButtonText;
    [Authored] private Text m_regularAccountButtonText;
    [Authored] private SceneObject m_newcomerTexts;
    [Authored] private SceneObject m_guestTexts;

    public event Action? OnCreateGuest;
    public event Action? OnConnectGuest;
    public event Action? OnRegularAccount;

    private static bool HasGuest => CredentialProvider.GameCredentialProvider.HasGuestAccount();

    public void SetTexts()
    {
        bool hasGuest = HasGuest;
        m_guestTexts.Active = hasGuest;
        m_newcomerTexts.Active = !hasGuest;
        string name = PlayerPreferences.GuestNickname;
        // Three cases: no guest account, a guest with a saved nickname who is greeted by it, and a
        // guest without one who gets the plain title.
        m_titleText.Value = !hasGuest ? GameSingleton.GetText(i18nBootKey.SELECT_LOGIN_TITLE)
            : name.Length > 0 ? GameSingleton.GetText(i18nBootKey.SELECT_LOGIN_WELCOME, name)
            : GameSingleton.GetText(i18nBootKey.LOGIN_TITLE);
        m_createGuestButtonText.Value = GameSingleton.GetText(hasGuest ? i18nBootKey.SELECT_LOGIN_PLAY : i18nBootKey.SELECT_LOGIN_YES_CREATE_GUEST);
        m_regularAccountButtonText.Value = GameSingleton.GetText(hasGuest
            ? i18nBootKey.SELECT_LOGIN_PLAY_WITH_ANOTHER_ACCOUNT
            : i18nBootKey.SELECT_LOGIN_REGULAR_ACCOUNT);
    }

    protected override void WhenStarted()
    {
        PlayerPreferences.UseGuest = true;
        PlayerPreferences.Save();
        // HasGuest is asked when the closing raises the event, not when the button is connected.
        m_createGuestButton.Click += () => CloseAnd(() => (HasGuest ? OnConnectGuest : OnCreateGuest)?.Invoke());
        m_regularAccountButton.Click += () => CloseAnd(() => OnRegularAccount?.Invoke());
        SetTexts();
        GameSingleton.Instance.OnLanguageChanged += SetTexts;
    }

    protected override void WhenDestroyed()
    {
        // The singleton outlives this menu, so the handler must go, unless the singleton went
        // first.
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnLanguageChanged -= SetTexts;
    }

    private void CloseAnd(Action then)
    {
        // A second press during the closing would otherwise add a second action to OnClose.
        if (!IsOpen)
            return;
        OnClose += then;
        Close();
    }
}
