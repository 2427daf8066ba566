/*
 * Turns the events of one chat connection into a status and decides which failures are worth
 * another try. Connect replaces an open link and moves to Connecting; the connection's own events
 * then lead to Connected or back to Disconnected. Only failures put down to the network, or not
 * recognised, raise OnNetworkLost, which Chat answers with TryReconnect. A refusal by the server
 * is just logged, so no retry starts from here.
 */
using Corvane.Connection;
using Corvane.Logging;
using Corvane.ZEP.Network;
using static Corvane.Connection.StrellProtocol;

namespace Corvane.ZEP.Chats;

/// <summary>Opens the chat's link and says what becomes of it. Whatever happens here, the game goes on.</summary>
public sealed class ChatConnectionHandler
{
    public enum Status
    {
        /// <summary>
        /// Zero, so a new handler counts as disconnected before anything has happened.
        /// </summary>
        Disconnected = 0,
        Connecting = 1,
        Connected = 2,
    }

    // What a refusal would mean on the game's connection; here it only explains the log.
    private enum DisconnectionStrategy
    {
        ReturnToLogin,
        ReturnToLoginAndChangeAccount,
        QuitApplication,
    }

    private readonly ChatServerConnection m_connection;

    public ChatConnectionHandler(ChatServerConnection connection)
    {
        m_connection = connection;
        connection.OnConnectionOpened += () => UpdateStatus(Status.Connected);
        connection.OnConnectionClosed += OnConnectionClosed;
        connection.OnOpenConnectionFailed += OnOpenConnectionFailed;
    }

    /// <summary>From what to what; raised before the new one can be read.</summary>
    public event Action<Status, Status>? OnConnectionStatusChanged;

    /// <summary>The network has failed, so that trying again makes sense.</summary>
    public event Action? OnNetworkLost;

    public Status CurrentStatus { get; private set; }

    /// <summary>Whatever link there was ends.</summary>
    public void Connect(UrlsConf.ServerData server)
    {
        if (m_connection.Status != Network.Status.Disconnected)
        {
            m_connection.Disconnect();
            UpdateStatus(Status.Disconnected); // the link doesn't tell it any more when the next one begins
        }
        Log.Info("chat", $"Connecting chat to {server.Host}:{server.Port} (ssl: {server.UseSSL})");
        UpdateStatus(Status.Connecting);
        m_connection.Connect(server.Host!, server.Port, server.UseSSL);
    }

    /// <summary>
    /// Sets no status itself; that follows when the connection reports its closing.
    /// </summary>
    public void Disconnect() => m_connection.Disconnect();

    private void UpdateStatus(Status status)
    {
        // Listeners run while CurrentStatus still holds the old value: on Connecting to Connected,
        // Chat.IsConnected is still false inside the handler. Equal values are passed on too.
        OnConnectionStatusChanged?.Invoke(CurrentStatus, status);
        CurrentStatus = status;
    }

    private void OnConnectionClosed(IDisconnectionInfo info)
    {
        // Must come before OnNetworkLost, because TryReconnect gives up while IsConnected is still
        // true.
        UpdateStatus(Status.Disconnected);
        if (info is ServerDisconnectionInfo)
            Disconnected(info, DisconnectionStrategy.ReturnToLogin);
        else if (info is NetworkDisconnectionInfo)
            OnNetworkLost?.Invoke();
    }

    private void OnOpenConnectionFailed(IConnectionError error)
    {
        UpdateStatus(Status.Disconnected);
        switch (error)
        {
            case StrellConnectionError refusal:
                Disconnected(refusal.error, Judge(refusal.error));
                break;
            case ConnectionInterruptedError { disconnectionInfo: ServerDisconnectionInfo info }:
                Log.Info("chat", $"Disconnection occured during authentication {info.reason}");
                Disconnected(info, DisconnectionStrategy.QuitApplication);
                break;
            // Reached by interruptions that neither the server nor the network caused; they end
            // quietly, without a retry. One by the network falls through to default.
            case ConnectionInterruptedError { disconnectionInfo: not NetworkDisconnectionInfo }:
                break;
            default:
                // The message is empty unless the error is a NetworkConnectionError; the retry
                // follows either way.
                Log.Info("chat", $"Error occured during authentication {(error as NetworkConnectionError)?.exception.Message}");
                OnNetworkLost?.Invoke();
                break;
        }
    }

    private static DisconnectionStrategy Judge(ConnectionErrors error)
    {
        switch (error)
        {
            case ConnectionErrors.IpAddressRefused or ConnectionErrors.NickNameRequired:
                return DisconnectionStrategy.QuitApplication;
            case ConnectionErrors.ServerTimeout or ConnectionErrors.ServerError or ConnectionErrors.AccountsBackendError:
                return DisconnectionStrategy.ReturnToLogin;
            // Compares numeric values, so reordering ConnectionErrors changes what falls in here.
            // Codes named in the cases above are taken first, even if they lie within the range.
            case >= ConnectionErrors.BadCredentials and <= ConnectionErrors.BetaAccessRequired:
                return DisconnectionStrategy.ReturnToLoginAndChangeAccount;
            default:
                Log.Info("chat", $"Unexpected error code {error}");
                return DisconnectionStrategy.QuitApplication;
        }
    }

    /// <summary>
    /// The strategy is only written to the log; no caller acts on it.
    /// </summary>
    private static void Disconnected(object error, DisconnectionStrategy strategy) => Log.Info("chat", $"Error while connecting: {error} {strategy}");
}
