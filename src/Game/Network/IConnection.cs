using Corvane.Connection;

namespace Corvane.ZEP.Network;

public enum Status
{
    Disconnected = 0,
    Connecting = 1,
    Connected = 2,

    /// <summary>The program is ending.</summary>
    Destroyed = 3,
}

/// <summary>Offered each received message; true when it accepted it.</summary>
public delegate bool MessageProcessor<in TReceived>(TReceived message);

/// <summary>A connection as message frames use it. All of it belongs to the main thread.</summary>
public interface IConnection<in TWritten, TReceived>
{
    void Connect(string host, int port, bool useSsl);

    void Disconnect();

    /// <summary>Dropped without a word while the connection is not open.</summary>
    void Write(TWritten message);

    /// <summary>Newer processors see each message before older ones.</summary>
    void Register(MessageProcessor<TReceived> processor);

    void Unregister(MessageProcessor<TReceived> processor);

    /// <summary>A processor accepts more than before, so that messages which nobody took are offered again.</summary>
    void OfferAgain();

    event Action<IConnectionError>? OnOpenConnectionFailed;

    event Action? OnConnectionOpened;

    event Action<IDisconnectionInfo>? OnConnectionClosed;

    Status Status { get; }
}

/// <summary>Turns messages into bytes and back. Called on the main thread and on the receive thread.</summary>
public interface IApplicationCodec<in TWritten, TReceived>
{
    bool TrySerialize(TWritten message, out byte[] bytes);

    bool TryDeserialize(byte[] bytes, out TReceived? message);
}

/// <summary>What makes one kind of connection differ from another.</summary>
public sealed record ConnectionSettings
{
    /// <summary>Names the connection in the log.</summary>
    public string Label { get; init; } = "";

    public int MaximumMessageSize { get; init; } = 131072;

    /// <summary>Whether pings are sent and their times recorded.</summary>
    public bool GatherPingStatistics { get; init; }

    /// <summary>Messages wait until <see cref="StrellConnection{TWritten, TReceived}.UnstashMessages"/>.</summary>
    public bool StashMessagesOnStart { get; init; }

    /// <summary>A sign of life after so many seconds without a message; none for no such signs.</summary>
    public float? HeartbeatDelay { get; init; }

    /// <summary>A burst is spread over the frames.</summary>
    public int MaxMessagePerFrame { get; init; } = int.MaxValue;

    /// <summary>Messages that nobody took are offered again once there is somebody new.</summary>
    public bool StashUnprocessedMessages { get; init; }
}
