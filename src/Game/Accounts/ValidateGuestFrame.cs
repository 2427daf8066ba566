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

    // As it was sent: the fields may be other ones when the answer comes.
    private string m_email = "", m_password = "";
    private Routine m_waiting;

    public ValidateGuestFrame(IStrell1LikeConnection connection, ValidateGuestUI ui, bool steam) : base(connection)
    {
        (m_ui, m_steam) = (ui, steam);
        WhenReceive<ValidateGuestInitEvent>(e =>
        {
            m_details = e;
            OnInitSuccess?.Invoke(e.BirthdayLimit);
        });
        WhenReceive<ValidateGuestInitErrorEvent>(_ =>
        {
            m_waiting.Stop();
            OnInitError?.Invoke();
        });
        WhenReceive<NicknameResult>(OnNicknameResult);
        connection.OnConnectionOpened += ForgetSent;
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
    {
        m_details = null;
        m_ui.SetInputInteractable(true);
        m_ui.SetButtonInteractable(false);
        m_waiting.Stop();
        m_waiting = GameSingleton.Instance.Run(Ask());

        IEnumerator Ask()
        {
            while (!IsReady)
            {
                Write(new ValidateGuestInitCmd { Lang = GameSingleton.Instance.BootLanguage!.Culture.TwoLetterISOLanguageName }, ZepServerConnection.PLAYER_SERVICE_ID);
                yield return Patience.Wait(null, () => IsReady);
            }
        }
    }

    public void SendValidateGuestCmd(DateOnly? birthday, string? parentalEmail)
    {
        if (Strell1LikeConnection.Status != Status.Connected)
        {
            m_ui.Text = GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT);
            return;
        }
        if (m_isSent)
        {
            // Nobody could tell which of two forms an answer is for. A new session shows what became of the first.
            Strell1LikeConnection.Disconnect();
            return;
        }
        ByteString login, password;
        try
        {
            (login, password) = (Encrypt(m_ui.Email), Encrypt(m_ui.Password));
        }
        catch (ArgumentOutOfRangeException)
        {
            m_ui.Text = GameSingleton.GetText(i18nBootKey.CREDENTIALS_TOO_LONG);
            return;
        }
        m_withParentalEmail = parentalEmail != null;
        m_isSent = true;
        (m_email, m_password) = (m_ui.Email, m_ui.Password);
        if (!m_withParentalEmail)
            PlayerPreferences.BeginUpgrade(m_email, m_password);
        m_waiting.Stop();
        m_waiting = GameSingleton.Instance.Run(GiveUpLater());
        m_ui.SetInputInteractable(false);
        m_ui.SetButtonInteractable(false);
        Write(new ValidateGuestCmd
        {
            Email = m_ui.Email,
            Login = login,
            Nickname = m_ui.Nickname.Normalize(),
            Password = password,
            Lang = GetLanguage(),
            Encrypted = true,
            Steam = m_steam,
            BirthDate = birthday.GetValueOrDefault().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture),
            ParentalEmail = parentalEmail,
        }, ZepServerConnection.PLAYER_SERVICE_ID);
    }

    public override void Dispose()
    {
        m_waiting.Stop();
        Strell1LikeConnection.OnConnectionOpened -= ForgetSent;
        base.Dispose();
    }

    /// <summary>What was sent on another link is never answered on this one. The account alone may be told anew on the same.</summary>
    private void ForgetSent() => m_isSent = false;

    /// <summary>The form may be sent again; a late answer still counts.</summary>
    private IEnumerator GiveUpLater()
    {
        yield return Waitable.Seconds(Patience.WAY_IN);
        m_ui.Text = GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT);
        m_ui.SetInputInteractable(true);
        m_ui.SetButtonInteractable(true);
    }

    private ByteString Encrypt(string text) => CredentialsHelper.Encrypt(m_details!.Cert, m_details.Salt, text);

    private void OnNicknameResult(NicknameResult result)
    {
        if (!m_isSent)
            return;
        m_isSent = false;
        m_waiting.Stop();
        if (!result.Success)
        {
            PlayerPreferences.EndUpgrade();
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
        PlayerPreferences.BecomeAccount(m_email, m_password);
        if (ZepMain.PlayerProfile != null)
            ZepMain.PlayerProfile.AccountType = FULL_ACCOUNT;
        CredentialProvider.ResetGameCredentialProvider(); // the menu looks then whether it still offers the form
    }
}
