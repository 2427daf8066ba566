using Corvane.Connection;

namespace Corvane.ZEP.Network;

/// <summary>Whether the client signs in without asking.</summary>
public enum AutoConnectLevel
{
    NO_AUTO_CONNECT = 0,
    IF_AVAILABLE = 1,

    /// <summary>There is no other way in.</summary>
    MANDATORY = 2,
}

/// <summary>Which of the login screens the player used last.</summary>
public enum LoginUIState
{
    GUEST = 0,
    LOGIN_PASSWORD = 1,
}

/// <summary>Where the login screens and the sign-in get their credentials.</summary>
public interface ICredentialProvider
{
    void RequestCredentials(Action<ICredentials> onCredentials);

    AutoConnectLevel AutoConnectLevel();

    bool CanDisconnect();

    bool CanDisplayDisconnectButton();

    bool HasGuestMode();

    LoginUIState LoginUIState();

    bool HasGuestAccount();

    /// <summary>Forgets what would sign in by itself.</summary>
    void CleanCredentials();

    /// <summary>Forgets a password that a server has refused. That of a guest, who has no other way back, stays.</summary>
    /// <param name="isUnknown">The server doesn't know the account.</param>
    void ForgetRefused(bool isUnknown);
}

/// <summary>The providers of both connections. They read what this machine remembers anew each time.</summary>
public static class CredentialProvider
{
    private const int CHAT_APP_ID = 99;

    private static readonly LoginPasswordCredentialProvider s_game = new(GameSingleton.APP_ID), s_chat = new(CHAT_APP_ID);

    /// <summary>The player has become another, or has another account.</summary>
    public static event Action? OnProviderReset;

    public static ICredentialProvider GameCredentialProvider => s_game;

    public static IStrellCredentialsProvider ChatCredentialProvider => s_chat;

    public static void ResetGameCredentialProvider() => OnProviderReset?.Invoke();
}

/// <summary>Credentials from what this machine remembers; for other services, a token of the web API.</summary>
/// <param name="serviceId">The service's number at the web API.</param>
public sealed class LoginPasswordCredentialProvider(int serviceId) : ICredentialProvider, IStrellCredentialsProvider
{
    private static ISignInSettings Settings => ClientStage.Current.Settings;

    public void RequestCredentials(Action<ICredentials> onCredentials) => onCredentials(new UserPasswordCredentials(Settings));

    public async Task<IStrellCredentials> GetCredentials()
    {
        try
        {
            return new CorvaneTokenCredentials(await ClientStage.Current.CreateToken(serviceId), Platform.DeviceId, "");
        }
        catch (Exception e)
        {
            throw new InvalidOperationException("Unable to retrieve token.", e);
        }
    }

    public AutoConnectLevel AutoConnectLevel()
    {
        bool guest = HasGuestAccount() && HasGuestMode() && Settings.UseGuest;
        bool player = Settings is { UseGuest: false, RememberPassword: true, LastLogin.Length: > 0, LastPassword.Length: > 0 };
        return Settings.AutoLogin && (guest || player) ? Network.AutoConnectLevel.IF_AVAILABLE : Network.AutoConnectLevel.NO_AUTO_CONNECT;
    }

    public bool CanDisconnect() => true;

    public bool CanDisplayDisconnectButton() => true;

    public bool HasGuestMode() => true;

    public LoginUIState LoginUIState() => Settings.UseGuest ? Network.LoginUIState.GUEST : Network.LoginUIState.LOGIN_PASSWORD;

    public bool HasGuestAccount() => Settings.IsGuest;

    public void ForgetRefused(bool isUnknown)
    {
        if (!Settings.UseGuest)
        {
            CleanCredentials();
            return;
        }
        Settings.AutoLogin = false;
        Settings.IsGuestRefused = isUnknown;
    }

    public void CleanCredentials()
    {
        Settings.AutoLogin = false;
        Settings.LastPassword = "";
        Settings.Save();
    }
}
