using System.Net;
using System.Net.Sockets;
using Corvane.Connection.Layers;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>A port of the loopback address. It may be closed for a while, as if nobody were there, and opened again; meanwhile it is given to nobody who asks for any.</summary>
internal sealed class ServerPort : IDisposable
{
    private readonly Action<Socket> m_accepted;
    private Socket m_socket;
    private bool m_isOpen;

    /// <summary>Port 0 takes any that is free, and keeps it.</summary>
    public ServerPort(int port, Action<Socket> accepted)
    {
        m_accepted = accepted;
        m_socket = Take(port);
        Number = ((IPEndPoint)m_socket.LocalEndPoint!).Port;
        Open();
    }

    public int Number { get; }

    public void Open()
    {
        if (m_isOpen)
            return;
        Traffic.Serve(Number);
        m_socket.Listen();
        m_isOpen = true;
        _ = Accept(m_socket);
    }

    /// <summary>Links that are open stay so.</summary>
    public void Close()
    {
        if (!m_isOpen)
            return;
        m_isOpen = false;
        m_socket.Dispose();
        Traffic.Close(Number);
        m_socket = Take(Number); // whoever calls is refused
    }

    public void Dispose()
    {
        m_isOpen = false;
        m_socket.Dispose();
        Traffic.Close(Number);
    }

    private static Socket Take(int port)
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            socket.Bind(new IPEndPoint(IPAddress.Loopback, port));
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    private async Task Accept(Socket listener)
    {
        while (m_isOpen && m_socket == listener)
        {
            try
            {
                m_accepted(await listener.AcceptAsync().ConfigureAwait(false));
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidOperationException)
            {
                await Task.Delay(100).ConfigureAwait(false); // closed, or more are open than the system allows
            }
        }
    }
}
