using System.Collections.Concurrent;
using System.Text;
using System.Text.Json;
using Corvane.Connection;
using Corvane.Connection.Layers;
using Corvane.Logging;
using static Corvane.Connection.StrellProtocol;

namespace Corvane.ZEP.Network;

/// <summary>
/// A connection to a server. As a component it lives by itself; made with <c>new</c>, its owner calls <see cref="Update"/> each frame.
/// Messages are decoded on the receive thread; everything else happens on the main thread.
/// </summary>
public partial class StrellConnection<TWritten, TReceived> : Component, IConnection<TWritten, TReceived> where TReceived : class
{
    private const int HEADER_SIZE = 4, RECEIVE_BUFFER_SIZE = 8092;

    /// <summary>Seconds that a server may take for its verdict on a login.</summary>
    private const double VERDICT_PATIENCE = 10;

    // What waits for the game is bounded; a message costs more than its bytes.
    private const long LARGEST_BACKLOG = 8_000_000;
    private const int COST_OF_A_MESSAGE = 200;

    // What came before a closure is handed out faster: nobody can answer it any more.
    private const int MESSAGES_PER_FRAME_WHEN_CLOSED = 20;
    private const int MAXIMUM_REFUSED = 1000;

    private readonly StrellTransportLayer m_strellTransportLayer;
    private readonly IApplicationCodec<TWritten, TReceived> m_codec;
    private readonly IStrellCredentialsProvider? m_credentialsProvider;
    private readonly ConnectionSettings m_settings;
    private readonly PingStatistics? m_pings;
    private readonly string m_logTag;

    private readonly ConcurrentQueue<(TReceived Message, int Cost)> m_messagesFifo = [];

    // Guards the backlog and wakes the receive thread, which waits while it is too large.
    private readonly object m_room = new();
    private long m_backlog;
    private bool m_isReceiving;

    // Taken by nobody yet, in their order; those from the index on are to be offered again.
    private readonly List<TReceived> m_refusedMessages = [];
    private int m_nextToOfferAgain;

    // Replaced at each change, so that a dispatch goes through the list as it was at its start.
    private MessageProcessor<TReceived>[] m_messageProcessors = [];

    // Counts openings and closings: a step of an opening that was given up finds another number, and touches nothing.
    private int m_attempt;

    private volatile Status m_status;
    private volatile bool m_socketClosed;
    private bool m_stashMessages;

    /// <summary>Waits for the server's verdict on the link-level login.</summary>
    private TaskCompletionSource<IConnectionError?>? m_authentication;

    private IConnectionError? m_connectionOpeningErrorToDispatch;
    private IDisconnectionInfo? m_disconnectionInfoToDispatch;
    private float m_timeElapsedWithoutWriting, m_timeElapsedSinceLastPing;
    private volatile int m_pingsWithoutLife;
    private (string Host, int Port) m_server;
    private double m_verdictDue = double.PositiveInfinity;

    public StrellConnection(INetworkLayer<byte[]> underlyingTransportLayer, IApplicationCodec<TWritten, TReceived> codec,
        IStrellCredentialsProvider? credentialsProvider, ConnectionSettings settings)
    {
        m_strellTransportLayer = new(new FrameDelimiter(underlyingTransportLayer, settings.MaximumMessageSize, HEADER_SIZE,
            includeHeaderSize: true, RECEIVE_BUFFER_SIZE, bigIndian: true));
        m_codec = codec;
        m_credentialsProvider = credentialsProvider;
        m_settings = settings;
        m_pings = settings.GatherPingStatistics ? new() : null;
        m_stashMessages = settings.StashMessagesOnStart;
        m_logTag = settings.Label.Length > 0 ? $"{settings.Label}:{GetType().Name}" : GetType().Name;
    }

    public event Action<IConnectionError>? OnOpenConnectionFailed;

    public event Action? OnConnectionOpened;

    public event Action<IDisconnectionInfo>? OnConnectionClosed;

    /// <summary>Milliseconds of a ping; raised on the receive thread.</summary>
    public event Action<int>? OnPingStatisticsReceived;

    public Status Status => m_status;

    public virtual void Connect(string host, int port, bool useSsl)
    {
        if (m_status != Status.Disconnected)
            throw new InvalidOperationException($"Unable to connect {m_logTag}: current status is {m_status}.");
        m_status = Status.Connecting;
        if (m_pings != null && m_server != (host, port))
            m_pings.IsAnswered = false;
        m_server = (host, port);
        m_socketClosed = false;
        ForgetMessages();
        // The last connection's end is of no interest to who begins the next one.
        m_connectionOpeningErrorToDispatch = null;
        m_disconnectionInfoToDispatch = null;
        m_timeElapsedWithoutWriting = m_timeElapsedSinceLastPing = 0;
        m_pingsWithoutLife = 0;
        lock (m_room)
            m_isReceiving = true;
        _ = Open(++m_attempt, host, port, useSsl);
    }

    /// <summary>What has come and wasn't handed out yet is for nobody any more.</summary>
    public virtual void Disconnect()
    {
        End(new ClientDisconnectionInfo());
        m_messagesFifo.Clear();
    }

    /// <summary>For a server that announced the end, with its reason.</summary>
    public virtual void DisconnectByServer(int? reason) => End(new ServerDisconnectionInfo(reason));

    public virtual void Write(TWritten message)
    {
        if (m_status != Status.Connected || m_socketClosed)
            return;
        if (!m_codec.TrySerialize(message, out byte[] bytes))
            Log.Error(m_logTag, $"Unable to serialize application message {message}");
        else if (m_strellTransportLayer.Write(new RawApplicationMessage(bytes)))
            m_timeElapsedWithoutWriting = 0;
    }

    public virtual void Register(MessageProcessor<TReceived> processor)
    {
        m_messageProcessors = [.. m_messageProcessors, processor];
        OfferAgain();
    }

    public virtual void Unregister(MessageProcessor<TReceived> processor)
    {
        int index = Array.IndexOf(m_messageProcessors, processor);
        if (index >= 0)
            m_messageProcessors = [.. m_messageProcessors[..index], .. m_messageProcessors[(index + 1)..]];
    }

    public void OfferAgain() => m_nextToOfferAgain = 0;

    /// <summary>Drops what nobody had taken before the message came that is handled now.</summary>
    public void ForgetOlder()
    {
        m_refusedMessages.RemoveRange(0, m_nextToOfferAgain);
        m_nextToOfferAgain = 0;
    }

    /// <summary>Messages that were held back since the start are handed out from the next frame on.</summary>
    public void UnstashMessages() => m_stashMessages = false;

    /// <summary>The mean of the newest pings in milliseconds; none without any.</summary>
    public virtual int? GetAveragePing(int samplesCount) => m_pings?.Average(samplesCount);

    public virtual int? GetLastPingDuration() => m_pings?.Average(1);

    public virtual int? GetMaxPingDuration() => m_pings?.Maximum;

    /// <summary>Closes the socket as if the network had failed.</summary>
    public void CloseAbruptly() => m_strellTransportLayer.CloseAbruptly();

    /// <summary>The frame's work: what happened to the connection, signs of life, then messages.</summary>
    public void Update()
    {
        RaiseEvents();
        if (m_status == Status.Connecting && Clock.Real > m_verdictDue)
            End(new NetworkDisconnectionInfo());
        if (m_status == Status.Connected && !m_socketClosed)
            KeepLinkAlive();
        // A message can be faster than the news that the connection is open.
        if (m_status == Status.Connecting || m_stashMessages)
            return;
        Dispatch();
        // The server's last words may explain why it has closed.
        if (m_socketClosed && m_status == Status.Connected && m_messagesFifo.IsEmpty && m_nextToOfferAgain >= m_refusedMessages.Count)
        {
            End(new NetworkDisconnectionInfo());
            RaiseEvents();
        }
    }

    /// <summary>Offers a message to all processors, the newest first; true when any accepted it.</summary>
    protected virtual bool ApplicationMessageReceived(TReceived message)
    {
        bool accepted = false;
        var processors = m_messageProcessors;
        for (int i = processors.Length - 1; i >= 0; i--)
        {
            // One that a newer one has just removed must not be called any more.
            if (processors != m_messageProcessors && Array.IndexOf(m_messageProcessors, processors[i]) < 0)
                continue;
            try
            {
                accepted |= processors[i](message);
            }
            catch (Exception e)
            {
                accepted = true;
                EngineLog.Error($"{processors[i].Target} failed at {message}", e);
            }
        }
        return accepted;
    }

    /// <summary>Whether a message that nobody takes waits for somebody who will.</summary>
    protected virtual bool Keeps(TReceived message) => true;

    protected override void EachFrame() => Update();

    protected override void WhenDestroyed() => Destroy();

    private void Destroy()
    {
        m_attempt++;
        m_status = Status.Destroyed;
        StopReceiving();
        m_strellTransportLayer.Dispose();
        Interlocked.Exchange(ref m_authentication, null)?.SetResult(null);
    }

    /// <summary>Each step resumes on the main thread, and only goes on if nobody has ended the attempt meanwhile.</summary>
    private async Task Open(int attempt, string host, int port, bool useSsl)
    {
        try
        {
            byte[]? login = null;
            if (m_credentialsProvider != null)
            {
                Log.Info(m_logTag, "Requesting credentials...");
                login = Encoding.UTF8.GetBytes((await m_credentialsProvider.GetCredentials()).CreateMessage());
                if (attempt != m_attempt)
                    return;
            }
            Log.Info(m_logTag, $"Connecting (using strellAuth credentials: {login != null})");
            // There before anything is sent, so that no answer can be too early.
            TaskCompletionSource<IConnectionError?>? verdict
                = login == null ? null : new(TaskCreationOptions.RunContinuationsAsynchronously);
            m_authentication = verdict;
            m_strellTransportLayer.OnData = Receive;
            m_strellTransportLayer.OnConnectionClosed = SocketClosed;
            await m_strellTransportLayer.ConnectAsync(host, port, useSsl);
            if (attempt != m_attempt)
                return;
            if (verdict != null)
            {
                m_strellTransportLayer.Write(new RawApplicationMessage(login!));
                m_verdictDue = Clock.Real + VERDICT_PATIENCE;
                var refusal = await verdict.Task;
                if (attempt != m_attempt)
                    return;
                m_verdictDue = double.PositiveInfinity;
                if (refusal != null)
                {
                    Fail(refusal);
                    return;
                }
            }
            m_status = Status.Connected;
            m_pings?.Restart();
            OnConnectionOpened?.Invoke();
        }
        catch (Exception e)
        {
            if (attempt != m_attempt)
                return;
            Log.Warning(m_logTag, $"Exception while connecting to Strell: {e.Message}");
            Fail(e as IConnectionError ?? new NetworkConnectionError(e));
        }
    }

    /// <summary>Ends an opening or an open connection; who asked for it hears of it in the next frame, like everybody.</summary>
    private void End(IDisconnectionInfo info)
    {
        if (m_status == Status.Connecting)
            Fail(new ConnectionInterruptedError(info));
        else if (m_status == Status.Connected)
        {
            CloseTransport();
            m_disconnectionInfoToDispatch = info;
        }
    }

    private void Fail(IConnectionError error)
    {
        CloseTransport();
        m_connectionOpeningErrorToDispatch = error;
    }

    private void CloseTransport()
    {
        m_attempt++;
        m_status = Status.Disconnected;
        m_verdictDue = double.PositiveInfinity;
        StopReceiving();
        m_strellTransportLayer.Dispose();
        Interlocked.Exchange(ref m_authentication, null)?.SetResult(null);
    }

    /// <summary>Lets the receive thread go, which the transport waits for when it closes.</summary>
    private void StopReceiving()
    {
        lock (m_room)
        {
            m_isReceiving = false;
            Monitor.PulseAll(m_room);
        }
    }

    private void RaiseEvents()
    {
        // Taken first: a listener may connect again, or fail.
        if (m_connectionOpeningErrorToDispatch is { } error)
        {
            m_connectionOpeningErrorToDispatch = null;
            OnOpenConnectionFailed?.Invoke(error);
        }
        if (m_disconnectionInfoToDispatch is { } info)
        {
            m_disconnectionInfoToDispatch = null;
            OnConnectionClosed?.Invoke(info);
        }
    }

    private void KeepLinkAlive()
    {
        m_timeElapsedWithoutWriting += Clock.DeltaUnscaled;
        if (m_timeElapsedWithoutWriting > m_settings.HeartbeatDelay)
        {
            m_strellTransportLayer.Write(HeartbeatMessage.instance);
            m_timeElapsedWithoutWriting = 0;
        }
        m_timeElapsedSinceLastPing += Clock.DeltaUnscaled;
        if (m_pings == null || m_timeElapsedSinceLastPing <= Patience.PINGS_DELAY)
            return;
        m_timeElapsedSinceLastPing = 0;
        // Who doesn't listen can't tell whether the other side is silent.
        if (IsBacklogFull())
            m_pingsWithoutLife = 0;
        if (m_pingsWithoutLife >= Patience.PINGS && m_pings.IsAnswered)
        {
            Log.Warning(m_logTag, $"No sign of life after {Patience.PINGS} pings: the link counts as lost.");
            m_strellTransportLayer.CloseAbruptly();
            return;
        }
        m_pingsWithoutLife++;
        m_strellTransportLayer.Write(new PingMessage(m_pings.MakePing()));
    }

    /// <summary>Messages that nobody took are older than all others, so they come first when there is somebody new.</summary>
    private void Dispatch()
    {
        int left = m_socketClosed ? Math.Max(m_settings.MaxMessagePerFrame, MESSAGES_PER_FRAME_WHEN_CLOSED) : m_settings.MaxMessagePerFrame;
        while (left > 0 && m_nextToOfferAgain < m_refusedMessages.Count)
        {
            var message = m_refusedMessages[m_nextToOfferAgain++];
            if (!ApplicationMessageReceived(message))
                continue;
            left--;
            // Found anew: a handler may have begun the offers again, or another connection.
            int index = m_refusedMessages.FindIndex(m => ReferenceEquals(m, message));
            if (index >= 0)
                ForgetRefused(index);
        }
        for (; left > 0 && m_messagesFifo.TryDequeue(out var next); left--)
        {
            MakeRoom(next.Cost);
            if (ApplicationMessageReceived(next.Message) || !m_settings.StashUnprocessedMessages)
                continue;
            if (Keeps(next.Message))
                Refuse(next.Message);
            else
                Log.Info(m_logTag, $"Nobody takes {next.Message.GetType().Name}.");
        }
    }

    private void MakeRoom(int cost)
    {
        lock (m_room)
        {
            m_backlog -= cost;
            if (m_backlog < LARGEST_BACKLOG)
                Monitor.PulseAll(m_room);
        }
    }

    private bool IsBacklogFull()
    {
        lock (m_room)
            return m_backlog >= LARGEST_BACKLOG;
    }

    /// <summary>On the receive thread: nothing more is read until the game has caught up, so that the server has to wait too.</summary>
    private void Keep(TReceived message, int size)
    {
        int cost = size + COST_OF_A_MESSAGE;
        lock (m_room)
        {
            while (m_isReceiving && m_backlog >= LARGEST_BACKLOG)
                Monitor.Wait(m_room);
            m_backlog += cost;
        }
        m_messagesFifo.Enqueue((message, cost));
    }

    private void Refuse(TReceived message)
    {
        if (m_refusedMessages.Count == MAXIMUM_REFUSED)
        {
            Log.Error(m_logTag, $"{m_refusedMessages[0]} was dropped: nobody takes it, and {MAXIMUM_REFUSED} others.");
            ForgetRefused(0);
        }
        // Offers that were to begin again still do.
        if (m_nextToOfferAgain == m_refusedMessages.Count)
            m_nextToOfferAgain++;
        m_refusedMessages.Add(message);
    }

    private void ForgetRefused(int index)
    {
        m_refusedMessages.RemoveAt(index);
        if (m_nextToOfferAgain > index)
            m_nextToOfferAgain--;
    }

    private void ForgetMessages()
    {
        if (m_refusedMessages.Count > 0)
            Log.Warning(m_logTag, $"Nobody has taken {string.Join(", ", m_refusedMessages.Distinct().Take(10))}.");
        m_refusedMessages.Clear();
        m_nextToOfferAgain = 0;
        m_messagesFifo.Clear();
        lock (m_room)
            m_backlog = 0;
    }

    /// <summary>On the receive thread. What throws here ends the connection, with the reason in the log.</summary>
    private void Receive(Message message)
    {
        m_pingsWithoutLife = 0;
        switch (message.messageType)
        {
            case MessageType.Ping:
                m_strellTransportLayer.Write(new PongMessage(message.payload));
                break;
            case MessageType.Pong when m_pings?.Record(message.payload) is { } duration:
                OnPingStatisticsReceived?.Invoke(duration);
                break;
            case MessageType.Application when Interlocked.Exchange(ref m_authentication, null) is { } authentication:
                authentication.SetResult(Judge(message.payload));
                break;
            case MessageType.Application when m_codec.TryDeserialize(message.payload, out var received):
                Keep(received!, message.payload.Length);
                break;
            case MessageType.Application:
                Log.Error(m_logTag, "Unable to deserialize applicationMessage !!!");
                break;
        }
    }

    private IConnectionError? Judge(byte[] verdict)
    {
        try
        {
            if (CheckAuthentication(verdict, out var error))
            {
                Log.Info(m_logTag, "Connection to STRELL succeeded.");
                return null;
            }
            Log.Error(m_logTag, $"Connection to STRELL2 failed with error {error}");
            return new StrellConnectionError(error);
        }
        catch (Exception e) when (e is JsonException or FormatException)
        {
            Log.Error(m_logTag, $"The verdict on the login can't be read: {e.Message}");
            return new ConnectionInterruptedError(new NetworkDisconnectionInfo());
        }
    }

    /// <summary>On the receive thread.</summary>
    private void SocketClosed()
    {
        Log.Info(m_logTag, "Underlying tcp connection closed.");
        m_socketClosed = true;
        Interlocked.Exchange(ref m_authentication, null)?.SetResult(new ConnectionInterruptedError(new NetworkDisconnectionInfo()));
    }
}
