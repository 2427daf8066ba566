using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Network;

/// <summary>Signs in on the game connection, and then loads the account.</summary>
public sealed class LoginFrame : MessageFrameWithAuthentication
{
    // A server that has just failed to load an account is not asked again at once.
    private const float WAIT_AFTER_ERROR = 2;

    private double m_told = double.NegativeInfinity;

    /// <param name="displayConnectionErrorPopup">True for the frame of the login screens.</param>
    public LoginFrame(IStrell1LikeConnection connection, bool displayConnectionErrorPopup)
        : base(connection, CredentialProvider.GameCredentialProvider)
    {
        ShowErrorPopup = displayConnectionErrorPopup;
        if (displayConnectionErrorPopup)
            connection.LoginFrame = this;
        ClientStage.Current.OnPlayerProfileLoaded += OnPlayerAccountLoadedEvent;
        WhenReceiveEnqueue<PlayerAccountLoadingErrorEvent>(OnPlayerAccountLoadingErrorEvent);
    }

    public event Action? AccountReady;

    public event Action? PlayerAccountLoadingError;

    /// <summary>Whether the player is told when a sign-in of this frame loses its link.</summary>
    public bool ShowErrorPopup { get; set; }

    public void PlayerInitialData() => Write(new GetPlayerInitialDataCmd(), ZepServerConnection.PLAYER_SERVICE_ID);

    public override void Dispose()
    {
        base.Dispose();
        AccountReady = null;
        PlayerAccountLoadingError = null;
        ClientStage.Current.OnPlayerProfileLoaded -= OnPlayerAccountLoadedEvent;
        if (Strell1LikeConnection.LoginFrame == this)
            Strell1LikeConnection.LoginFrame = null;
    }

    protected override void OnConnectionError()
    {
        if (IsSigningIn)
            TellFailure();
        base.OnConnectionError();
    }

    private void TellFailure()
    {
        m_told = Clock.Now;
        if (!ShowErrorPopup)
            return;
        var stage = ClientStage.Current;
        (string, Action) ok = (stage.GetBootText("OK"), ReopenLogin);
        stage.Alert(AlertKind.Message, stage.GetBootText("CONNECTION_ERROR"), stage.GetBootText(Failure), ok);
    }

    /// <summary>After a sign-in without asking there may be no screen to go on from.</summary>
    private static void ReopenLogin()
    {
        ClientStage.Current.Settings.AutoLogin = false;
        ClientStage.Current.ReturnToLogin();
    }

    private void OnPlayerAccountLoadedEvent()
    {
        IsSigningIn = false;
        EngineLog.Info($"OnPlayerAccountLoadedEvent ; has action={AccountReady != null}");
        AccountReady?.Invoke();
    }

    private IEnumerator OnPlayerAccountLoadingErrorEvent(PlayerAccountLoadingErrorEvent message)
    {
        EngineLog.Error($"PlayerAccountLoadingErrorEvent={ClientStage.Current.GetErrorMessage(message.Error)}");
        double begin = Clock.Now;
        yield return Waitable.Seconds(WAIT_AFTER_ERROR);
        if (m_told < begin) // else the server has hung up, and that was told
            TellFailure(); // also who was sent away meanwhile, and let in by another frame
        IsSigningIn = false;
        PlayerAccountLoadingError?.Invoke();
    }
}
