/*
 * Checks when the static Traffic counts as none while two TcpConnectionLayers talk over the
 * loopback address. The constructor announces the listener's port to it, and the server's handler
 * blocks on m_mayGoOn, so a test decides when received data has been handled. Traffic is shared by
 * the whole process, so Dispose takes the port back.
 */
using System.Net;
using System.Net.Sockets;
using Corvane.Connection.Layers;

namespace Connection.Tests;

public sealed class TrafficTests : IDisposable
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(30);

    private readonly TcpListener m_listener = new(IPAddress.Loopback, 0);
    private readonly TcpConnectionLayer m_client = new("client"), m_server = new("server");
    private readonly ManualResetEventSlim m_mayGoOn = new();

    public TrafficTests()
    {
        m_listener.Start();
        Traffic.Serve(Port);
        m_server.OnData = _ => m_mayGoOn.Wait(s_patience);
    }

    private int Port => ((IPEndPoint)m_listener.LocalEndpoint).Port;

    public void Dispose()
    {
        // Set before the layers are disposed, so that a handler that still waits can return.
        m_mayGoOn.Set();
        m_client.Dispose();
        m_server.Dispose();
        m_listener.Dispose();
        Traffic.Close(Port);
    }

    [Fact]
    public async Task It_is_over_when_the_other_end_has_handled_it()
    {
        await m_client.ConnectAsync("127.0.0.1", Port, false);
        // A connection that nobody has accepted yet counts as traffic already.
        Assert.False(Traffic.IsNone);
        m_server.Accept(await m_listener.AcceptSocketAsync());
        AssertNone();
        m_client.Write(new byte[100_000]);
        Assert.False(Traffic.IsNone);
        m_mayGoOn.Set();
        AssertNone();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task What_is_lost_with_its_connection_is_over_too(bool isLetIn)
    {
        await m_client.ConnectAsync("127.0.0.1", Port, false);
        if (isLetIn)
            m_server.Accept(await m_listener.AcceptSocketAsync());
        m_client.Write(new byte[100_000]);
        m_client.CloseAbruptly();
        m_mayGoOn.Set();
        // Without an accepted socket no layer at the server's end can settle what the client sent,
        // so closing the port has to.
        if (!isLetIn)
            Traffic.Close(Port);
        AssertNone();
    }

    /// <summary>It has given up while it connected.</summary>
    [Fact]
    public async Task Nobody_waits_for_a_client_that_never_comes_to_read()
    {
        using var gone = new TcpClient("127.0.0.1", Port);
        m_server.Accept(await m_listener.AcceptSocketAsync());
        m_server.Write(new byte[100]);
        gone.Close();
        m_server.CloseAbruptly();
        AssertNone();
    }

    private static void AssertNone() => Assert.True(SpinWait.SpinUntil(static () => Traffic.IsNone, s_patience));
}
