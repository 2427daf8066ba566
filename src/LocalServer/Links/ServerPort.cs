using System.Net;
using System.Net.Sockets;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>A port of the loopback address. It may be closed for a while, as if nobody were there, and opened again.</summary>
internal sealed class ServerPort : IDisposable
{
    private readonly Action<Socket> m_accepted;
    private TcpListener? m_listener;

    /// <summary>Port 0 takes any that is free, and keeps it.</summary>
    public ServerPort(int port, Action<Socket> accepted)
    {
        m_accepted = accepted;
        Number = port;
        Open();
    }

    public int Number { get; private set; }

    public void Open()
    {
        if (m_listener != null)
            return;
        m_listener = new(IPAddress.Loopback, Number);
        m_listener.Start();
        Number = ((IPEndPoint)m_listener.LocalEndpoint).Port;
        _ = Accept(m_listener);
    }

    /// <summary>Links that are open stay so.</summary>
    public void Close()
    {
        m_listener?.Dispose();
        m_listener = null;
    }

    public void Dispose() => Close();

    private async Task Accept(TcpListener listener)
    {
        try
        {
            while (true)
                m_accepted(await listener.AcceptSocketAsync().ConfigureAwait(false));
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidOperationException)
        {
            // Closed.
        }
    }
}
