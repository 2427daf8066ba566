using Corvane.Connection;
using Corvane.Logging;
using Corvane.Strell;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;

namespace Corvane.ZEP.Network;

/// <summary>Listens for what may come at any moment, for as long as there is a connection object.</summary>
public sealed class GlobalFrame : ZepMessageFrame
{
    // So many losses within so many seconds make a link unstable.
    private const int LOSSES = 4;
    private const double LOSSES_WITHIN = 120;

    private readonly DisconnectionHandler m_disconnectionHandler;

    /// <summary>When an open link was lost, in real time; the oldest first.</summary>
    private readonly Queue<double> m_lastDisconnectionTimes = [];

    // False also while a link that the client itself gave up is still closing.
    private bool m_isConnected;

    public GlobalFrame(IStrell1LikeConnection connection) : base(connection)
    {
        m_disconnectionHandler = new(connection);
        WhenReceive<Disconnection>(OnDisconnection);
        WhenReceive<SessionCreationResult>(OnSessionCreationResult);
        WhenReceive<FatalError>(OnFatalError);
        WhenReceive<ServiceMessage>(OnServiceMessage);
        WhenReceive<ListAllCommandsEvent>(static commands => ClientStage.Current.SetAvailableCommands(commands.Groups));
        connection.OnConnectionOpened += OnConnectionOpened;
        connection.OnConnectionClosed += OnConnectionClosed;
        connection.OnOpenConnectionFailed += OnOpenConnectionFailed;
        connection.OnInactivity += DisconnectForInactivity;
    }

    public bool IsReconnecting => m_disconnectionHandler.IsReconnecting;

    /// <summary>The player wants to leave.</summary>
    public void ManualDisconnect()
    {
        m_disconnectionHandler.Release();
        Disconnect();
        ClientStage.Current.ReturnToLogin();
    }

    public bool CheckConnectionInstability()
    {
        while (m_lastDisconnectionTimes.TryPeek(out double oldest) && Clock.Real - oldest > LOSSES_WITHIN)
            m_lastDisconnectionTimes.Dequeue();
        return m_lastDisconnectionTimes.Count >= LOSSES;
    }

    public override void Dispose()
    {
        Strell1LikeConnection.OnConnectionOpened -= OnConnectionOpened;
        Strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        Strell1LikeConnection.OnOpenConnectionFailed -= OnOpenConnectionFailed;
        Strell1LikeConnection.OnInactivity -= DisconnectForInactivity;
        m_disconnectionHandler.Release();
        base.Dispose();
    }

    private void OnConnectionOpened()
    {
        Log.Info("[GlobalFrame] Connection opened.");
        m_isConnected = true;
        Write(BuildInfo.Versions, ZepServerConnection.PROXY_SERVICE_ID);
        m_disconnectionHandler.OnConnectionOpened();
    }

    private void OnOpenConnectionFailed(IConnectionError error)
    {
        Log.Info("[GlobalFrame] Open connection failed.");
        m_isConnected = false;
        m_disconnectionHandler.OnOpenConnectionFailed();
        ForceChatDisconnect();
    }

    private void OnConnectionClosed(IDisconnectionInfo info)
    {
        Log.Info("[GlobalFrame] Connection closed.");
        if (!m_isConnected)
            return;
        m_isConnected = false;
        m_lastDisconnectionTimes.Enqueue(Clock.Real);
        // Only what can still count is kept.
        if (m_lastDisconnectionTimes.Count > LOSSES)
            m_lastDisconnectionTimes.Dequeue();
        m_disconnectionHandler.OnConnectionLost();
        ForceChatDisconnect();
    }

    private void Disconnect()
    {
        m_isConnected = false;
        Strell1LikeConnection.Disconnect();
        ForceChatDisconnect();
    }

    private static void ForceChatDisconnect(bool forGood = false)
    {
        EngineLog.Info("Force chat disconnect");
        ClientStage.Current.DisconnectChat(forGood);
    }

    private void OnDisconnection(Disconnection disconnection)
    {
        EngineLog.Warning($"Disconnection for reason: {disconnection.Reason}");
        Disconnect();
        m_disconnectionHandler.OnDisconnection(disconnection.Reason);
    }

    private void DisconnectForInactivity()
    {
        OnDisconnection(new() { Reason = DisconnectionReason.Inactivity });
        ForceChatDisconnect(forGood: true);
    }

    private void OnSessionCreationResult(SessionCreationResult result)
    {
        // A fight that goes on keeps its frames. All others listen before the account is asked for.
        if (ClientStage.Current.CurrentState == null || result.Reconnection != true)
            ClientStage.Current.AttachFramesTo(Strell1LikeConnection);
        m_disconnectionHandler.OnSessionCreationResult(result);
    }

    private void OnFatalError(FatalError error)
    {
        EngineLog.Error($"The server reports a fatal error: {error.Id}");
        Disconnect();
        m_disconnectionHandler.OnFatalError(error.Id);
    }

    private static void OnServiceMessage(ServiceMessage message) => ClientStage.Current.WhenInGame(() =>
    {
        if (TextOf(message) is { Length: > 0 } text)
            ClientStage.Current.Notify(text, message.MessageType, message.TranslationKey is { Length: > 0 } key ? key : null);
    });

    /// <summary>The text of its key if the client knows it, or else the one in the player's language, or else the other.</summary>
    private static string? TextOf(ServiceMessage message)
    {
        var stage = ClientStage.Current;
        var (own, other) = stage.IsFrench ? (message.TextFr, message.TextEn) : (message.TextEn, message.TextFr);
        string? ready = string.IsNullOrEmpty(own) ? other ?? own : own;
        return message.TranslationKey is { Length: > 0 } key && (ready == null || stage.HasText(key)) ? stage.GetText(key, [.. message.TranslationArgs]) : ready;
    }
}
