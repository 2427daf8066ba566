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

    private readonly TcpConnectionLayer m_socket = new("server");
    private readonly StrellTransportLayer m_stack;

    /// <param name="faults">How it misbehaves.</param>
    /// <param name="clock">Tells how late it is.</param>
    /// <param name="received">Gets each application message, on the link's own thread.</param>
    /// <param name="closed">Called when the client has gone.</param>
    public ServerLink(Misbehaviour faults, TimeProvider clock, Action<byte[]> received, Action closed)
    {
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

    public void Start(Socket socket) => m_socket.Accept(socket);

    public bool Write(byte[] payload) => m_stack.Write(new RawApplicationMessage(payload));

    public void Dispose() => m_stack.Dispose();
}
