/*
 * Runs a TcpConnectionLayer against real sockets on the loopback address, where m_server plays the
 * other end. The constructor hooks both callbacks, which may come on other threads: OnData gathers
 * bytes in m_received, and OnConnectionClosed releases m_closed, so a test can wait for a close
 * and count further ones. A test that needs another handler or a shorter timeout sets it before it
 * connects. LogLines gathers what is logged meanwhile.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using Corvane.Connection.Layers;

namespace Connection.Tests;

public sealed class TcpConnectionLayerTests : IDisposable
{
    /// <summary>
    /// Bounds the waits for callbacks, so that a lost one fails the test and doesn't hang it.
    /// </summary>
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(10);

    private readonly TcpListener m_server = new(IPAddress.Loopback, 0);
    private readonly TcpConnectionLayer m_layer = new("test");
    private readonly MemoryStream m_received = new();
    /// <summary>
    /// Starts at zero and gains one with each close, so what is left after a wait shows closes that
    /// nobody expected.
    /// </summary>
    private readonly SemaphoreSlim m_closed = new(0);
    private readonly LogLines m_log = new();

    public TcpConnectionLayerTests()
    {
        m_server.Start();
        m_layer.OnData = chunk =>
        {
            // A failure here is thrown into the layer that called, not into the test; the test
            // then fails because bytes are missing.
            Assert.InRange(chunk.Length, 1, 8192);
            lock (m_received)
                m_received.Write(chunk);
        };
        m_layer.OnConnectionClosed = () => m_closed.Release();
    }

    /// <summary>
    /// The listener asks for port 0, which lets the system choose, so the number is known once it
    /// has started.
    /// </summary>
    private int Port => ((IPEndPoint)m_server.LocalEndpoint).Port;

    [Fact]
    public async Task Carries_bytes_both_ways_until_the_peer_closes()
    {
        await m_layer.ConnectAsync("localhost", Port, false);
        using var peer = await m_server.AcceptTcpClientAsync();
        // 20,000 bytes need at least three chunks of up to 8192, so the comparison below also
        // proves that they come in order.
        byte[] burst = new byte[20_000];
        new Random(1).NextBytes(burst);

        await peer.GetStream().WriteAsync(burst);
        Assert.True(m_layer.Write([1, 2, 3]));
        byte[] answer = new byte[3];
        await peer.GetStream().ReadExactlyAsync(answer);
        // The peer has read the answer before it closes. With unread bytes its close could reset
        // the connection and cost the layer the end of the burst.
        peer.Close();

        Assert.Equal([1, 2, 3], answer);
        Assert.True(await m_closed.WaitAsync(s_patience));
        Assert.Equal(burst, m_received.ToArray());
        Assert.False(m_layer.Write([1]));
        Assert.True(m_log.Has("[test:TcpConnectionLayer]"));
        Assert.True(m_log.Has("stream can't be written"));
    }

    [Fact]
    public async Task A_refused_port_fails_at_once()
    {
        m_server.Stop();
        // Taken, so that no other program gets it, but nobody listens.
        using var silent = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        silent.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        int port = ((IPEndPoint)silent.LocalEndPoint!).Port;
        var failure = await Assert.ThrowsAsync<UnableToConnectException>(() => m_layer.ConnectAsync("127.0.0.1", port, false));
        Assert.Equal(TaskStatus.Faulted, failure.taskStatus);
        Assert.IsType<SocketException>(failure.taskException);
    }

    [Fact]
    public async Task A_silent_handshake_ends_in_time()
    {
        LoggedErrors.Expect("Error while authenticating");
        // The system completes the TCP connection though nobody accepts it, so what hangs until
        // the 200 ms are over is the handshake.
        m_layer.ConnectTimeout = TimeSpan.FromMilliseconds(200);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => m_layer.ConnectAsync("localhost", Port, true));
        Assert.False(m_layer.Write([1]));
    }

    [Fact]
    public async Task A_disposed_connection_is_not_heard_of_again()
    {
        // Twenty rounds, since a chunk that races with Dispose shows up by chance. They use the
        // same layer, so Dispose has to leave it fit to connect again.
        for (int i = 0; i < 20; i++)
        {
            await m_layer.ConnectAsync("localhost", Port, false);
            using var peer = await m_server.AcceptTcpClientAsync();
            await peer.GetStream().WriteAsync(new byte[50_000]);
            m_layer.Dispose();
            long received = m_received.Length;
            await Task.Yield();
            Assert.Equal(received, m_received.Length);
        }
        await m_layer.ConnectAsync("localhost", Port, false);
        using (var last = await m_server.AcceptTcpClientAsync())
            Assert.True(m_layer.Write([1]));

        Assert.True(await m_closed.WaitAsync(s_patience));
        // The wait above took the one release of the last connection. Anything left would come
        // from the twenty that were disposed, which must not be reported as closed.
        Assert.Equal(0, m_closed.CurrentCount);
        Assert.False(m_log.Has("Unexpected Exception"));
    }

    [Fact]
    public async Task An_abrupt_close_is_a_network_failure()
    {
        await m_layer.ConnectAsync("localhost", Port, false);
        m_layer.CloseAbruptly();
        Assert.True(await m_closed.WaitAsync(s_patience));
    }

    [Fact]
    public async Task An_error_of_the_layers_above_closes_with_a_reason()
    {
        LoggedErrors.Expect("What is this?");
        m_layer.OnData = _ => throw new ArgumentException("What is this?");
        await m_layer.ConnectAsync("localhost", Port, false);
        using var peer = await m_server.AcceptTcpClientAsync();
        await peer.GetStream().WriteAsync(new byte[1]);

        Assert.True(await m_closed.WaitAsync(s_patience));
        Assert.True(m_log.Has("Unexpected Exception in TcpConnectionLayer: System.ArgumentException: What is this?"));
        // Reading 0 bytes is the end of the stream: after the error the layer has closed its
        // socket too.
        Assert.Equal(0, await peer.GetStream().ReadAsync(new byte[1]));
    }

    [Fact]
    public async Task A_peer_that_never_reads_does_not_hold_up_the_writer_for_ever()
    {
        await m_layer.ConnectAsync("localhost", Port, false);
        using var peer = await m_server.AcceptTcpClientAsync();
        bool written = true;
        // Up to 100 MB, far more than the sockets' buffers take, so a write has to give up at some
        // time; if none does, written is still true.
        for (int i = 0; i < 1000 && written; i++)
            written = m_layer.Write(new byte[100_000]);

        Assert.False(written);
        Assert.True(await m_closed.WaitAsync(s_patience));
    }

    [Fact]
    public async Task A_server_waits_for_nobody_who_reads_late_or_never()
    {
        using var peer = new TcpClient(AddressFamily.InterNetwork) { ReceiveBufferSize = 1 << 16 };
        await peer.ConnectAsync(IPAddress.Loopback, Port);
        var socket = await m_server.AcceptSocketAsync();
        // Both buffers are kept small, so that most of the 900,000 bytes can't hide in the sockets
        // while the peer isn't reading.
        socket.SendBufferSize = 1 << 16;
        m_layer.Accept(socket);
        byte[] words = new byte[900_000];
        new Random(1).NextBytes(words);
        var watch = Stopwatch.StartNew();
        // 18 writes, all before the peer reads a byte: the layer has to keep the data itself and
        // may not make the caller wait.
        Assert.All(words.Chunk(50_000), chunk => Assert.True(m_layer.Write(chunk)));
        byte[] heard = new byte[words.Length];
        await peer.GetStream().ReadExactlyAsync(heard);
        Assert.Equal(words, heard);

        while (m_layer.Write(new byte[50_000]))
        {
            // Until it is enough.
        }
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 1.5);
        Assert.True(await m_closed.WaitAsync(s_patience));
    }

    [Theory]
    [InlineData("localhost", true, "localhost", true)]
    [InlineData("localhost", false, "localhost", false)] // nobody vouches for it
    [InlineData("other.example", true, "localhost", false)] // it is another's
    public async Task Encryption_uses_the_systems_trust(string name, bool trusted, string host, bool accepted)
    {
        LoggedErrors.Expect("Error while authenticating");
        if (!OperatingSystem.IsLinux())
            return;
        using var certificate = TestTrust.Certificate(name, trusted);
        // Not awaited yet, since the handshake needs the server's side, which starts a few lines
        // below.
        var connecting = m_layer.ConnectAsync(host, Port, true);
        using var peer = await m_server.AcceptTcpClientAsync();
        using var secure = new SslStream(peer.GetStream());
        var serving = secure.AuthenticateAsServerAsync(certificate);

        if (!accepted)
        {
            await Assert.ThrowsAsync<System.Security.Authentication.AuthenticationException>(() => connecting);
            Assert.True(m_log.Has("Error while authenticating as SSL client tp localhost:"));
            Assert.False(m_layer.Write([1]));
            return;
        }
        await connecting;
        await serving;
        m_layer.Write([1, 2, 3]);
        await secure.ReadExactlyAsync(new byte[3]);
        await secure.WriteAsync(new byte[5]);
        SpinWait.SpinUntil(() => m_received.Length == 5, s_patience);
        Assert.Equal(5, m_received.Length);
        m_layer.Dispose();
        Assert.Equal(0, await secure.ReadAsync(new byte[1]));
    }

    public void Dispose()
    {
        // The layer goes first, so that no callback meets a semaphore or a stream that is disposed
        // already.
        m_layer.Dispose();
        m_server.Dispose();
        m_log.Dispose();
        m_closed.Dispose();
        m_received.Dispose();
    }
}
