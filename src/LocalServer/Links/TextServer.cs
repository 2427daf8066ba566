using System.Collections.Concurrent;
using System.Net.Sockets;
using System.Text;
using Corvane.ZEP.LocalServer.WebApi;

namespace Corvane.ZEP.LocalServer.Links;

/// <summary>Gives out texts over HTTP.</summary>
public sealed class TextServer : IDisposable
{
    private const int MOST_ASKED = 100;

    private readonly TimeProvider m_clock;
    private readonly ServerPort m_port;

    internal TextServer(int port, TimeProvider clock)
    {
        m_clock = clock;
        m_port = new(port, socket => _ = Serve(socket));
    }

    /// <summary>What each path answers; other paths are not found.</summary>
    public ConcurrentDictionary<string, (int Status, string Text)> Texts { get; } = new();

    /// <summary>Time that passes before each answer.</summary>
    public TimeSpan Delay { get; set; }

    /// <summary>The paths and queries that were asked for lately.</summary>
    public ConcurrentQueue<string> Asked { get; } = new();

    public string Address => $"http://127.0.0.1:{m_port.Number}";

    public void Close() => m_port.Close();

    public void Reopen() => m_port.Open();

    public void Dispose() => m_port.Dispose();

    private async Task Serve(Socket socket)
    {
        using var stream = new NetworkStream(socket, ownsSocket: true);
        try
        {
            if (await new WebCallReader(stream).Read(default) is not { } call)
                return;
            Asked.Enqueue(call.Target);
            if (Asked.Count > MOST_ASKED)
                Asked.TryDequeue(out _);
            await Task.Delay(Delay, m_clock);
            var (status, text) = Texts.GetValueOrDefault(call.Path, (404, ""));
            byte[] body = Encoding.UTF8.GetBytes(text);
            string head = $"HTTP/1.1 {status} -\r\nContent-Type: text/plain; charset=utf-8\r\nContent-Length: {body.Length}\r\n"
                + "Connection: close\r\n\r\n";
            await stream.WriteAsync((byte[])[.. Encoding.Latin1.GetBytes(head), .. body]);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or FormatException)
        {
            // The client went away, or sent what can't be read.
        }
    }
}
