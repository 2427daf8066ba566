using Corvane.Strell;
using Corvane.Strell.Auth;

namespace Corvane.ZEP.Network;

/// <summary>
/// Decides what follows when the link is lost or the server sends the player away: another link, the login screens, or the end.
/// docs/session.md shows the ways.
/// </summary>
public sealed class DisconnectionHandler(IStrell1LikeConnection connection)
{
    private const float RECONNECTION_RETRY_TIME = 3;

    /// <summary>What the button of the pop-up does.</summary>
    private enum ErrorStrategy
    {
        ReturnToLogin,
        ReturnToLoginAndChangeAccount,
        QuitApplication,
    }

    private static readonly Dictionary<DisconnectionReason, (string Text, ErrorStrategy Strategy)> s_reasons = new()
    {
        [DisconnectionReason.Inactivity] = ("INACTIVITY_DISCONNECTION", ErrorStrategy.ReturnToLogin),
        [DisconnectionReason.ClosedByServer] = ("SERVER_DISCONNECT", ErrorStrategy.ReturnToLogin),
        [DisconnectionReason.ReconnectionWithSameUser] = ("SAME_USER_RECONNECTED_DISCONNECTION", ErrorStrategy.QuitApplication),
        [DisconnectionReason.NoVersion] = ("SERVER_DISCONNECT", ErrorStrategy.QuitApplication),
        [DisconnectionReason.UnsupportedStrellVersion] = ("UNSUPPORTED_STRELL_VERSION_DISCONNECTION", ErrorStrategy.QuitApplication),
        [DisconnectionReason.UnsupportedAppVersion] = ("UNSUPPORTED_APP_VERSION_DISCONNECTION", ErrorStrategy.QuitApplication),
    };

    private static readonly Dictionary<AuthenticationError, (string Text, ErrorStrategy Strategy)> s_refusals = new()
    {
        [AuthenticationError.NonAuthMessage] = ("CREDENTIALS_MISMATCH", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.CredentialsMismatch] = ("CREDENTIALS_MISMATCH", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.DuplicateUser] = ("DOUBLE_CONNECTION_MESSAGE", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.NoValidSubscription] = ("ACCOUNT_NOT_SUBSCRIBED", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.NoAdminRights] = ("ACCOUNT_NOT_ADMIN", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.AccountBlocked] = ("ACCOUNT_LOCKED", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.AccountBanned] = ("ACCOUNT_BANNED", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.IpAddrRefused] = ("ACCOUNT_BLACKLISTED", ErrorStrategy.QuitApplication),
        [AuthenticationError.OtpRequired] = ("ACCOUNT_OPT_REQUIRED", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.ClosedBetaAccessRequired] = ("ACCOUNT_NOT_BETATESTER", ErrorStrategy.ReturnToLoginAndChangeAccount),
        [AuthenticationError.AccountRefusedForOtherReason] = ("ACCOUNT_REFUSED", ErrorStrategy.ReturnToLoginAndChangeAccount),
    };

    /// <summary>What a server may say of itself, by the keys of the texts.</summary>
    private static readonly HashSet<string> s_failures = ["SERVER_NO_ROOM", "SERVER_FAILED"];

    private LoginFrame? m_loginFrame;
    private IAlert? m_popupReconnecting;
    private Routine m_currentRetryRoutine;

    /// <summary>Why this link's session was refused.</summary>
    private AuthenticationError? m_lastAuthenticationError;

    // The server had another session of this player, and was asked again at once.
    private bool m_hasAskedAgain;
    private int m_count;

    /// <summary>From the loss of a link until there is a session again, the account included.</summary>
    public bool IsReconnecting { get; private set; }

    public void OnConnectionOpened()
    {
        m_lastAuthenticationError = null;
        if (IsReconnecting)
            EngineLog.Info($"[DisconnectionHandler] Reconnected after {m_count} tries.");
    }

    /// <summary>An open link is gone without the client's doing.</summary>
    public void OnConnectionLost()
    {
        if (m_lastAuthenticationError != null)
            // The server has refused the player and did not care to say goodbye.
            OnDisconnection(DisconnectionReason.AuthenticationError);
        else if (IsReconnecting)
            RetryLater();
        else if (connection.LoginFrame is not { IsSigningIn: true })
        {
            if (ClientStage.Current.CurrentState?.GetReconnectionStrategy() == DisconnectionStrategy.ReturnToLogin)
                ClientStage.Current.ReturnToLogin();
            else
                Reconnect();
        }
    }

    public void OnOpenConnectionFailed()
    {
        if (IsReconnecting)
            RetryLater();
    }

    /// <summary>The session of before goes on, and the fight in it.</summary>
    public static bool IsFightResumed(SessionCreationResult result)
        => result.Reconnection == true && result.ReconnectionTags.Any(static t => t is "Match" or "MatchSoft");

    public void OnSessionCreationResult(SessionCreationResult result)
    {
        if (!result.Success)
        {
            m_lastAuthenticationError = result.Error;
            // The goodbye says what follows. Not every server says it, and without a session the player can't stay.
            if (IsReconnecting)
                LimitWaiting(connection.Disconnect);
            return;
        }
        m_lastAuthenticationError = null;
        ClientStage.Current.CurrentState?.OnSessionSuccessfullyCreated(result);
        // The login screens load the account themselves, and who fights on needs no other. In the menus an answer may have gone with the link.
        if (m_loginFrame == null || IsFightResumed(result) || connection.LoginFrame != null)
        {
            Release();
            return;
        }
        m_loginFrame.AccountReady += Release;
        m_loginFrame.PlayerAccountLoadingError += connection.Disconnect;
        // Who has his session of before is known, also where the account isn't told again.
        LimitWaiting(result.Reconnection == true ? Release : connection.Disconnect);
        m_loginFrame.PlayerInitialData();
    }

    /// <summary>The server has sent the player away, or the client itself did for want of activity.</summary>
    public void OnDisconnection(DisconnectionReason reason)
    {
        if (reason == DisconnectionReason.ConnectionWithThisUserAlreadyExists)
        {
            // The old session may be ending in this moment; one that stays is asked about at the usual pace.
            if (m_hasAskedAgain)
                RetryLater();
            else
                Reconnect();
            m_hasAskedAgain = true;
            return;
        }
        if (reason == DisconnectionReason.AuthenticationError && IsUnknown && ClientStage.Current.Settings is { UseGuest: true } settings
            && settings.TakeUpgrade())
        {
            m_lastAuthenticationError = null;
            Reconnect();
            return;
        }
        Release();
        var (text, strategy) = reason == DisconnectionReason.AuthenticationError
            ? FindRefusal()
            : s_reasons.GetValueOrDefault(reason, ("SERVER_DISCONNECT", ErrorStrategy.QuitApplication));
        CreateDisconnectedPopup(text, strategy);
        m_lastAuthenticationError = null;
    }

    public void OnFatalError(string error)
    {
        Release();
        CreateDisconnectedPopup(s_failures.Contains(error) ? error : "SERVER_DISCONNECT", ErrorStrategy.ReturnToLogin);
    }

    /// <summary>Ends a reconnection, whatever came of it.</summary>
    public void Release()
    {
        m_currentRetryRoutine.Stop();
        IsReconnecting = m_hasAskedAgain = false;
        m_count = 0;
        m_popupReconnecting?.Close();
        m_popupReconnecting = null;
        m_loginFrame?.Dispose();
        m_loginFrame = null;
    }

    private bool IsUnknown => m_lastAuthenticationError == AuthenticationError.CredentialsMismatch;

    private (string Text, ErrorStrategy Strategy) FindRefusal() => m_lastAuthenticationError is { } error
        ? s_refusals.GetValueOrDefault(error, ("SERVER_DISCONNECT", ErrorStrategy.ReturnToLogin))
        : ("SERVER_DISCONNECT", ErrorStrategy.ReturnToLoginAndChangeAccount);

    private void Reconnect()
    {
        m_currentRetryRoutine.Stop();
        IsReconnecting = true;
        m_count++;
        EngineLog.Info($"[DisconnectionHandler] Tring to reconnect. Retry {m_count}.");
        ShowReconnectionPopup();
        m_loginFrame?.Dispose();
        m_loginFrame = new(connection, displayConnectionErrorPopup: false);
        m_loginFrame.NicknameRequest += () =>
        {
            m_currentRetryRoutine.Stop(); // the player may take his time
            // The login screens ask him, below this.
            if (connection.LoginFrame != null)
                m_popupReconnecting?.Close();
        };
        LimitWaiting(connection.Disconnect);
        m_loginFrame.ConnectWithCredentials(ClientStage.Current.GameServer!);
    }

    private void RetryLater()
    {
        m_currentRetryRoutine.Stop();
        // What this try had still to say must not end the next one.
        m_loginFrame?.Dispose();
        m_loginFrame = null;
        m_currentRetryRoutine = GameSingleton.Instance.Run(ReconnectionRoutine());
    }

    /// <summary>A server that is silent is as good as away.</summary>
    private void LimitWaiting(Action giveUp)
    {
        m_currentRetryRoutine.Stop();
        m_currentRetryRoutine = GameSingleton.Instance.Run(GiveUpLater(giveUp));
    }

    private static IEnumerator GiveUpLater(Action giveUp)
    {
        yield return Waitable.Seconds(Patience.WAY_IN);
        giveUp();
    }

    private IEnumerator ReconnectionRoutine()
    {
        yield return Waitable.Seconds(RECONNECTION_RETRY_TIME);
        Reconnect();
    }

    /// <summary>One pop-up serves all tries.</summary>
    private void ShowReconnectionPopup()
    {
        var stage = ClientStage.Current;
        string message = $"{stage.GetBootText("RETRING_TO_CONNECT")} ({m_count})";
        if (m_popupReconnecting is { IsOpen: true })
            m_popupReconnecting.Description = message;
        else
        {
            (string, Action) button = IsConnectingMandatory
                ? (stage.GetBootText("GAME_QUIT"), ChangeAccountAndQuit)
                : (stage.GetBootText("GAME_DISCONNECT"), StopReconnection);
            m_popupReconnecting = stage.Alert(AlertKind.Waiting, stage.GetBootText("CONNECTION_ERROR"), message, button);
        }
    }

    /// <summary>The player has had enough.</summary>
    private void StopReconnection()
    {
        EngineLog.Info($"[DisconnectionHandler] Reconnection cancelled after {m_count} tries.");
        ClientStage.Current.Settings.AutoLogin = false;
        connection.ManualDisconnect();
    }

    private void CreateDisconnectedPopup(string text, ErrorStrategy strategy)
    {
        var stage = ClientStage.Current;
        (string, Action) quit = (stage.GetBootText("GAME_QUIT"), stage.QuitApplication);
        bool isUnknown = IsUnknown;
        (string, Action) forgetAndQuit = quit with { Item2 = () => ChangeAccount(isUnknown, stage.QuitApplication) };
        (string, Action)[] buttons = strategy switch
        {
            ErrorStrategy.QuitApplication => [quit],
            ErrorStrategy.ReturnToLoginAndChangeAccount when IsConnectingMandatory => [forgetAndQuit],
            // A wrong password would be refused at each later start. One that is right stays.
            ErrorStrategy.ReturnToLoginAndChangeAccount => [(stage.GetBootText("OK"), () => ChangeAccount(isUnknown, ReturnToLogin)), isUnknown ? forgetAndQuit : quit],
            _ => [(stage.GetBootText("OK"), ReturnToLogin), quit],
        };
        stage.Alert(AlertKind.End, stage.GetBootText("CONNECTION_ERROR"), stage.GetBootText(text), buttons);
    }

    private static bool IsConnectingMandatory => CredentialProvider.GameCredentialProvider.AutoConnectLevel() == AutoConnectLevel.MANDATORY;

    private static void ChangeAccountAndQuit()
    {
        CredentialProvider.GameCredentialProvider.CleanCredentials();
        ClientStage.Current.QuitApplication();
    }

    private static void ChangeAccount(bool isUnknown, Action then)
    {
        CredentialProvider.GameCredentialProvider.ForgetRefused(isUnknown);
        then();
    }

    private static void ReturnToLogin()
    {
        ClientStage.Current.Settings.AutoLogin = false;
        ClientStage.Current.ReturnToLogin();
    }
}
