using System.Globalization;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.Network;
using Google.Protobuf;

namespace Corvane.ZEP.Accounts;

/// <summary>Sends a guest's form, its secrets enciphered, and hears what the server makes of it.</summary>
public sealed class ValidateGuestFrame : ZepMessageFrame
{
    private const string LOGIN_EXISTS = "corvane_login_exist", FULL_ACCOUNT = "CORVANE";

    private readonly ValidateGuestUI m_ui;
    private readonly bool m_steam;
    private ValidateGuestInitEvent? m_details;
    private bool m_withParentalEmail;

    // Several screens may have such a form, and all hear the answer to one.
    private bool m_isSent;

    public ValidateGuestFrame(IStrell1LikeConnection connection, ValidateGuestUI ui, bool steam) : base(connection)
    {
        (m_ui, m_steam) = (ui, steam);
        WhenReceiveEnqueue<ValidateGuestInitEvent>(e =>
        {
            m_details = e;
            OnInitSuccess?.Invoke(e.BirthdayLimit);
        });
        WhenReceiveEnqueue<ValidateGuestInitErrorEvent>(_ => OnInitError?.Invoke());
        WhenReceiveEnqueue<NicknameResult>(OnNicknameResult);
    }

    public event Action? OnSuccess;
    public event Action? OnParentalPending;
    public event Action? OnInitError;

    /// <summary>With the date after which a birthday is a minor's.</summary>
    public event Action<string>? OnInitSuccess;

    /// <summary>The server has said how to encipher.</summary>
    public bool IsReady => m_details != null;

    public static string GetLanguage()
        => (GameSingleton.Instance.Language?.Code ?? GameSingleton.Instance.BootLanguage?.Code ?? PlayerPreferences.LastLangCode).ToLowerInvariant();

    public void SendInitMessage()
        => Write(new ValidateGuestInitCmd { Lang = GameSingleton.Instance.BootLanguage!.Culture.TwoLetterISOLanguageName }, ZepServerConnection.PLAYER_SERVICE_ID);

    public void SendValidateGuestCmd(DateOnly? birthday, string? parentalEmail)
    {
        m_withParentalEmail = parentalEmail != null;
        m_isSent = true;
        m_ui.SetInputInteractable(false);
        m_ui.SetButtonInteractable(false);
        Write(new ValidateGuestCmd
        {
            Email = m_ui.Email,
            Login = Encrypt(m_ui.Email),
            Nickname = m_ui.Nickname,
            Password = Encrypt(m_ui.Password),
            Lang = GetLanguage(),
            Encrypted = true,
            Steam = m_steam,
            BirthDate = birthday.GetValueOrDefault().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture),
            ParentalEmail = parentalEmail,
        }, ZepServerConnection.PLAYER_SERVICE_ID);
    }

    private ByteString Encrypt(string text) => CredentialsHelper.Encrypt(m_details!.Cert, m_details.Salt, text);

    private void OnNicknameResult(NicknameResult result)
    {
        if (!m_isSent)
            return;
        m_isSent = false;
        if (!result.Success)
        {
            m_ui.Text = result.Key == LOGIN_EXISTS ? result.Text ?? "" : NicknameUI.Explain(result.Suggests, result.Text);
            m_ui.SetInputInteractable(true);
            m_ui.SetButtonInteractable(true);
        }
        else if (m_withParentalEmail)
        {
            OnParentalPending?.Invoke();
            ZepMain.PlayerProfile?.SetParentalConfirmationStatusToPending();
        }
        else
        {
            OnSuccess?.Invoke();
            KeepAccount();
        }
    }

    /// <summary>The next sign-in uses the new account.</summary>
    private void KeepAccount()
    {
        PlayerPreferences.RememberPassword = true;
        PlayerPreferences.LastLogin = m_ui.Email;
        PlayerPreferences.LastPassword = m_ui.Password;
        PlayerPreferences.GuestLogin = PlayerPreferences.GuestPassword = "";
        PlayerPreferences.UseGuest = false;
        PlayerPreferences.Save();
        CredentialProvider.ResetGameCredentialProvider();
        if (ZepMain.PlayerProfile != null)
            ZepMain.PlayerProfile.AccountType = FULL_ACCOUNT;
    }
}
