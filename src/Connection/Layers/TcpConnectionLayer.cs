using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using Corvane.Logging;

namespace Corvane.Connection.Layers;

/// <summary>
/// One TCP connection after the other, with or without TLS, and the thread that reads it. After <see cref="Dispose"/> nothing of the
/// old connection is heard of any more, so that the next one can begin at once.
/// </summary>
public sealed class TcpConnectionLayer : INetworkLayer<byte[]>
{
    private const string NAME = nameof(TcpConnectionLayer);
    private const int READ_SIZE = 8192, LARGEST_BACKLOG = 1 << 20;

    private static long s_lastRun;

    private readonly string m_logTag;

    // Held while the layers above handle a chunk, and taken by Dispose to wait for them.
    private readonly Lock m_delivering = new();
    private volatile Run? m_run;

    public TcpConnectionLayer(string? connectionLabel)
        => m_logTag = string.IsNullOrEmpty(connectionLabel) ? NAME : $"{connectionLabel}:{NAME}";

    public Action<byte[]>? OnData { private get; set; }

    public Action? OnConnectionClosed { private get; set; }

    /// <summary>Includes the look-up of the name and the handshake.</summary>
    internal TimeSpan ConnectTimeout { get; set; } = TimeSpan.FromSeconds(10);

    public Task ConnectAsync(string host, int port, bool useSsl)
    {
        var done = new TaskCompletionSource();
        Traffic.Add(1);
        _ = Tell();
        return done.Task;

        async Task Tell()
        {
            var connecting = Connect(host, port, useSsl);
            await connecting.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            done.SetFromTask(connecting); // whoever waits goes on here
            Traffic.Add(-1);
        }
    }

    /// <summary>Takes over a connection that a listener accepted.</summary>
    public void Accept(Socket socket)
    {
        var run = new Run(socket) { IsServer = true, Stream = new NetworkStream(socket, ownsSocket: true), Traffic = Traffic.Follow(socket, isServer: true) };
        m_run = run;
        Start(run);
    }

    public bool Write(byte[] input)
    {
        var run = m_run;
        if (run?.Stream is not { CanWrite: true } stream)
        {
            Log.Warning(m_logTag, "Unable to write to NetworkStream: stream can't be written.");
            return false;
        }
        try
        {
            run.Traffic?.Sends(input.Length);
            if (run.IsServer)
                return Queue(run, input);
            stream.Write(input);
            stream.Flush();
            return true;
        }
        catch (Exception e) when (e is IOException or SocketException or InvalidOperationException)
        {
            // The last one comes when another thread is just closing it.
            if (run == m_run)
                Log.Warning(m_logTag, $"SocketException while writing to NetworkStream {e.Message}");
            // A part of the frame may be on its way; what follows could not be read any more.
            run.Close();
            return false;
        }
    }

    /// <summary>A server has others to serve, so what a client doesn't take yet waits for it. Who reads nothing at all is cut off.</summary>
    private bool Queue(Run run, byte[] input)
    {
        if (Interlocked.Add(ref run.Waiting, input.Length) > LARGEST_BACKLOG)
            throw new IOException("The other side doesn't read.");
        run.LastWrite = WriteBehind(run.LastWrite);
        return true;

        async Task WriteBehind(Task last)
        {
            await last.ConfigureAwait(false);
            try
            {
                await run.Stream!.WriteAsync(input).ConfigureAwait(false);
                Interlocked.Add(ref run.Waiting, -input.Length);
            }
            catch (Exception e) when (e is IOException or SocketException or InvalidOperationException)
            {
                run.Close();
            }
        }
    }

    public void CloseAbruptly() => m_run?.Close();

    public void Dispose()
    {
        var run = Interlocked.Exchange(ref m_run, null);
        // Closed first: the receive thread may be stuck in a read, or in the write of an answer.
        run?.Close();
        lock (m_delivering)
        {
        }
    }

    /// <summary>A line for the error, and one for each that caused it.</summary>
    internal static void LogExceptionsStack(string message, Exception error)
    {
        Log.Error($"{message}. {error.Message}");
        int indent = 2;
        for (var inner = error.InnerException; inner != null; inner = inner.InnerException, indent += 2)
            Log.Error($"{new string(' ', indent)} caused by: {inner.Message}");
    }

    private async Task Connect(string host, int port, bool useSsl)
    {
        // Reaches both kinds of addresses where the system has both.
        var run = new Run(new Socket(SocketType.Stream, ProtocolType.Tcp));
        m_run = run;
        using var limit = new CancellationTokenSource(ConnectTimeout);
        try
        {
            await Reach(run, host, port, limit.Token).ConfigureAwait(false);
            if (useSsl)
                await Secure(run, host, port, limit.Token).ConfigureAwait(false);
        }
        catch
        {
            // Only its own: the next attempt may have begun.
            run.Close();
            Interlocked.CompareExchange(ref m_run, null, run);
            throw;
        }
        run.Traffic = Traffic.Follow(run.Socket, isServer: false);
        Start(run);
    }

    private async Task Reach(Run run, string host, int port, CancellationToken limit)
    {
        try
        {
            // IPv4 first: where IPv6 is set up but leads nowhere, its silence would take all the time there is.
            var addresses = await Dns.GetHostAddressesAsync(host, limit).WaitAsync(limit).ConfigureAwait(false);
            await run.Socket.ConnectAsync([.. addresses.OrderBy(static a => a.AddressFamily)], port, limit).ConfigureAwait(false);
            run.Stream = new NetworkStream(run.Socket, ownsSocket: true);
        }
        catch (OperationCanceledException) when (limit.IsCancellationRequested)
        {
            throw new TimeoutException(
                $"TcpConnection disposed: Unable to connect to {host}:{port} before timeout of {ConnectTimeout.TotalMilliseconds}ms");
        }
        catch (Exception e)
        {
            var status = e is OperationCanceledException ? TaskStatus.Canceled : TaskStatus.Faulted;
            throw new UnableToConnectException($"TcpConnection disposed: unable to connect. Task status: {status} {e.Message}", status, e);
        }
    }

    private static async Task Secure(Run run, string host, int port, CancellationToken limit)
    {
        // Trust is the system's own; nothing here can soften it.
        var secure = new SslStream(run.Stream!, leaveInnerStreamOpen: false);
        try
        {
            await secure.AuthenticateAsClientAsync(new SslClientAuthenticationOptions { TargetHost = host }, limit).ConfigureAwait(false);
            run.Stream = secure;
        }
        catch (Exception e)
        {
            LogExceptionsStack($"Error while authenticating as SSL client tp {host}:{port}.", e);
            await secure.DisposeAsync().ConfigureAwait(false);
            throw;
        }
    }

    private void Start(Run run)
    {
        run.Socket.NoDelay = true;
        // A peer that stops reading must not hold up the game's frames for ever.
        run.Socket.SendTimeout = 2000;
        new Thread(() => ThreadMain(run)) { IsBackground = true, Name = $"{m_logTag}-NetworkThread" }.Start();
    }

    private void ThreadMain(Run run)
    {
        Log.Info(m_logTag, $"Starting {NAME} receive thread (id {run.Id})");
        try
        {
            byte[] buffer = new byte[READ_SIZE];
            for (int read; run == m_run && (read = Read(run.Stream!, buffer)) > 0;)
                Deliver(run, buffer[..read]);
        }
        catch (Exception e) when (run == m_run)
        {
            if (e is IOException or ObjectDisposedException)
                Log.Info(m_logTag, $"IOException on socket: {e.Message}");
            else
                Log.Error(m_logTag, $"Unexpected Exception in {NAME}: {e}");
        }
        catch
        {
            // The connection was given up; its errors are of no interest.
        }
        run.Close();
        Log.Info(m_logTag, $"Exiting {NAME} receive thread (id {run.Id})");
        lock (m_delivering)
        {
            if (run == m_run)
                OnConnectionClosed?.Invoke();
        }
        run.Traffic?.IsOver();
    }

    private static int Read(Stream stream, byte[] buffer)
    {
        try
        {
            return stream.Read(buffer);
        }
        catch (InvalidOperationException e)
        {
            throw new IOException(e.Message, e); // another thread is just closing it
        }
    }

    private void Deliver(Run run, byte[] chunk)
    {
        lock (m_delivering)
        {
            if (run == m_run)
                OnData?.Invoke(chunk);
        }
        run.Traffic?.HasHandled(chunk.Length);
    }

    /// <summary>One connection.</summary>
    private sealed class Run(Socket socket)
    {
        public readonly long Id = Interlocked.Increment(ref s_lastRun);

        public Socket Socket { get; } = socket;

        public Stream? Stream { get; set; }

        public bool IsServer { get; init; }

        /// <summary>Bytes that are still to be written.</summary>
        public int Waiting;

        public Task LastWrite { get; set; } = Task.CompletedTask;

        public Traffic.End? Traffic { get; set; }

        public void Close()
        {
            Traffic?.Closes();
            try
            {
                Stream?.Dispose();
            }
            catch (IOException)
            {
                // The peer was faster.
            }
            Socket.Dispose();
        }
    }
}
