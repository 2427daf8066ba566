using System.Net.Sockets;
using Corvane.Connection;
using Corvane.Connection.Layers;
using static Corvane.Connection.StrellProtocol;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>The server's end of a client's connection. It answers pings by itself.</summary>
internal sealed class ServerLink : IDisposable
{
    /// <summary>What fits into a frame with what the link adds.</summary>
    public const int LARGEST_MESSAGE = LARGEST_FRAME - 64;

    private const int LARGEST_FRAME = 65536;

    // More messages than what has been read of a link can hold.
    private const int ENOUGH = 1 << 20;

    // As many may come at once.
    private static readonly TimeSpan s_advance = TimeSpan.FromSeconds(1);

    private readonly TcpConnectionLayer m_socket = new("server");
    private readonly StrellTransportLayer m_stack;
    private readonly TimeSpan m_pause;

    // As many of its messages may wait for the server's thread, which has others to serve; then the link's own one waits.
    private readonly SemaphoreSlim m_room = new(50);

    // What is handled later, in its order. Only touched on the server's thread.
    private readonly Queue<Action> m_late = [];

    /// <param name="faults">How it misbehaves.</param>
    /// <param name="clock">Tells how late it is.</param>
    /// <param name="rate">As many of its messages are handled in a second; who says more is heard later.</param>
    /// <param name="received">Gets each application message, on the link's own thread.</param>
    /// <param name="closed">Called when the client has gone.</param>
    public ServerLink(Misbehaviour faults, TimeProvider clock, int rate, Action<byte[]> received, Action closed)
    {
        m_pause = TimeSpan.FromSeconds(1.0 / rate);
        m_stack = new(new FrameDelimiter(new FaultyLayer(m_socket, faults, clock), LARGEST_FRAME, 4, true, 8092, true));
        m_stack.OnConnectionClosed = closed;
        m_stack.OnData = message =>
        {
            if (message is RawApplicationMessage)
                received(message.payload);
            else if (message is PingMessage)
                m_stack.Write(new PongMessage(message.payload));
        };
    }

    /// <summary>The same one for all links of a player, if he may have several.</summary>
    public MessagePace Pace { get; set; } = new();

    public void Start(Socket socket) => m_socket.Accept(socket);

    /// <summary>
    /// Handles a message on the server's thread, behind those before it. Whatever it is, neither that thread nor other players have to cope
    /// with more than a person sends.
    /// </summary>
    public void Post(ServerLoop loop, Action handle)
    {
        m_room.Wait();
        loop.Post(() =>
        {
            var due = Pace.Next = TimeSpan.FromTicks(Math.Max(Pace.Next.Ticks, (loop.Now - s_advance).Ticks)) + m_pause;
            m_late.Enqueue(handle);
            if (m_late.Count == 1 && due <= loop.Now)
                HandleNext();
            else
                loop.After(due - loop.Now, HandleNext);
        });

        void HandleNext()
        {
            m_room.Release();
            m_late.Dequeue()();
        }
    }

    public bool Write(byte[] payload) => m_stack.Write(new RawApplicationMessage(payload));

    public void Dispose()
    {
        m_room.Release(ENOUGH); // else the end would wait for a thread that waits for this one
        m_stack.Dispose();
    }
}

/// <summary>When a player's next message may be handled.</summary>
internal sealed class MessagePace
{
    public TimeSpan Next { get; set; } = TimeSpan.MinValue;
}
