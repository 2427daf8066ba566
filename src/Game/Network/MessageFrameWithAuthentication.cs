using System.Net;
using Corvane.Connection;
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.Strell.Sessions;
using Corvane.ZEP.ZepPublicProtocol;
using NicknameRequestMessage = Corvane.Strell.Sessions.NicknameRequest;
using NicknameResultMessage = Corvane.Strell.Sessions.NicknameResult;

namespace Corvane.ZEP.Network;

/// <summary>
/// Opens the connection and answers the server's questions until there is a session. A frame that did not open the link only hears
/// what came of it.
/// </summary>
public abstract class MessageFrameWithAuthentication : ZepMessageFrame
{
    /// <summary>A player's view of a verdict on his nickname.</summary>
    public delegate void NicknameVerdict(bool success, IReadOnlyList<string> suggests, string? key, string? text);

    private readonly ICredentialProvider m_credentialProvider;
    private ICredentials? m_currentCredentials;
    private string? m_authScheme;
    private bool m_isPrivateLink;

    protected MessageFrameWithAuthentication(IStrell1LikeConnection connection, ICredentialProvider credentialProvider) : base(connection)
    {
        m_credentialProvider = credentialProvider;
        connection.OnConnectionClosed += OnConnectionClosed;
        connection.OnOpenConnectionFailed += OnOpenConnectionFailed;
        WhenReceive<NicknameRequestMessage>(OnNicknameRequest);
        WhenReceive<NicknameResultMessage>(OnNicknameResult);
        WhenReceive<Start>(OnAuthStart);
        WhenReceive<EncryptionDetails>(OnAuthEncryptionDetails);
        WhenReceive<Disconnection>(disconnection => OnSentAway($"{disconnection.Reason}"));
        WhenReceive<FatalError>(error => OnSentAway(error.Id));
        WhenReceive<SessionCreationResult>(OnSessionCreationResult);
    }

    public event Action<SessionCreationResult>? SessionSuccessfullyCreated;
    public event Action<SessionCreationResult>? SessionCreationError;

    /// <summary>The server has sent the player away, and says why.</summary>
    public event Action<string>? NetworkDisconnection;

    /// <summary>The link was lost, or could not be opened.</summary>
    public event Action? ConnectionError;

    /// <summary>The player has to choose a nickname.</summary>
    public event Action? NicknameRequest;
    public event NicknameVerdict? NicknameResult;

    /// <summary>This frame is signing the player in: what goes wrong is its to tell.</summary>
    public bool IsSigningIn { get; protected set; }

    /// <summary>The key of the text that tells a failure of this sign-in.</summary>
    protected string Failure { get; private set; } = "";

    public bool HasGuestMode => m_credentialProvider.HasGuestMode();

    public bool HasGuestAccount => m_credentialProvider.HasGuestAccount();

    public LoginUIState LoginUIState => m_credentialProvider.LoginUIState();

    public AutoConnectLevel AutoConnectLevel => m_credentialProvider.AutoConnectLevel();

    /// <summary>Opens a new link, in place of any other.</summary>
    public virtual void ConnectWithCredentials(UrlsConf.ServerData server) => m_credentialProvider.RequestCredentials(credentials =>
    {
        m_currentCredentials = credentials;
        m_isPrivateLink = server.UseSSL || server.Host == "localhost"
            || (IPAddress.TryParse(server.Host, out var address) && IPAddress.IsLoopback(address));
        IsSigningIn = true;
        Failure = "FAILED_TO_CONNECT";
        // An account that could not be loaded leaves its link open.
        Strell1LikeConnection.Disconnect();
        Strell1LikeConnection.Connect(server.Host!, server.Port, server.UseSSL);
    });

    /// <summary>The player has thought better of it: what becomes of the link is no failure.</summary>
    public void Abandon() => IsSigningIn = false;

    public void SetNickname(string nickname, string lang)
        => Write(new NicknameResponse { Nickname = nickname, Lang = lang }, ZepServerConnection.AUTH_SERVICE_ID);

    public override void Dispose()
    {
        base.Dispose();
        Strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        Strell1LikeConnection.OnOpenConnectionFailed -= OnOpenConnectionFailed;
        IsSigningIn = false;
    }

    protected virtual void OnConnectionError()
    {
        IsSigningIn = false;
        ConnectionError?.Invoke();
    }

    private void OnConnectionClosed(IDisconnectionInfo info) => OnConnectionError();

    private void OnOpenConnectionFailed(IConnectionError error) => OnConnectionError();

    private void OnAuthStart(Start start)
    {
        if (!IsSigningIn)
            return;
        EngineLog.Info($"Starting authentication. Schemes available : {string.Join(", ", start.Schemes)}");
        string scheme = ChooseScheme();
        if (!start.Schemes.Contains(scheme))
        {
            GiveUp($"Cannot authenticate. '{scheme}' scheme not available.");
            return;
        }
        m_authScheme = scheme;
        Write(new SelectScheme { Scheme = scheme }, ZepServerConnection.AUTH_SERVICE_ID);
        Write(new EncryptionDetailsRequest(), ZepServerConnection.AUTH_SERVICE_ID);
    }

    private string ChooseScheme()
    {
        // A bare password must not travel where others can read it.
        var valid = m_currentCredentials!.ValidSchemes().Where(s => m_isPrivateLink || s != UserPasswordCredentials.SIMPLE).ToList();
        string preferred = Strell1LikeConnection.Scheme;
        return valid.Count == 0 || valid.Contains(preferred) ? preferred : valid[0];
    }

    private void OnAuthEncryptionDetails(EncryptionDetails details)
    {
        if (!IsSigningIn)
            return;
        try
        {
            Write(m_currentCredentials!.CreateMessage(m_authScheme, details), ZepServerConnection.AUTH_SERVICE_ID);
        }
        catch (Exception e)
        {
            // Without credentials the server would wait for ever, and the player with it.
            if (e is ArgumentOutOfRangeException)
                Failure = "CREDENTIALS_TOO_LONG";
            GiveUp($"The credentials can't be sent: {e.Message}");
        }
    }

    /// <summary>Back to the login screens, which must not try the same again by themselves.</summary>
    private void GiveUp(string reason)
    {
        EngineLog.Error(reason);
        ClientStage.Current.Settings.AutoLogin = false;
        Strell1LikeConnection.ManualDisconnect();
    }

    private void OnSessionCreationResult(SessionCreationResult result)
    {
        EngineLog.Info($"Session created {result.Success} , reco:{result.Reconnection}");
        ClientStage.Current.Settings.AutoLogin = result.Success;
        if (result.Success)
            SessionSuccessfullyCreated?.Invoke(result);
        else
        {
            IsSigningIn = false;
            SessionCreationError?.Invoke(result);
        }
    }

    private void OnNicknameRequest(NicknameRequestMessage request)
    {
        EngineLog.Info("Nickname request from the server");
        NicknameRequest?.Invoke();
    }

    private void OnNicknameResult(NicknameResultMessage result)
    {
        EngineLog.Info($"Nickname result : {(result.Success ? "success" : $"failed {result.Text}")}");
        NicknameResult?.Invoke(result.Success, result.Suggests, result.Key, result.Text);
    }

    /// <summary>The link is closed, and the reason told, by who listens for the whole run.</summary>
    private void OnSentAway(string reason)
    {
        EngineLog.Info($"Disconnection notification received for reason {reason}");
        IsSigningIn = false;
        NetworkDisconnection?.Invoke(reason);
    }
}
