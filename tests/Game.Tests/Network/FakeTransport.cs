/*
 * Replaces the socket and the message format under a connection, so that a test decides what
 * happens on the wire and when. ConnectAsync hands out a pending task that Open or Refuse settles;
 * Receive and CloseAbruptly call the handlers that the connection has set, which must be there by
 * then. Written logs in order what goes out, and the closing.
 */
using System.Text;
using Corvane.Connection.Layers;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

/// <summary>A socket in a test's hands: each opening succeeds or fails when the test says so.</summary>
internal sealed class FakeTransport : INetworkLayer<byte[]>
{
    private readonly List<TaskCompletionSource> m_openings = [];

    public List<string> Written { get; } = [];

    public int Openings => m_openings.Count;

    public Action<byte[]>? OnData { get; set; }

    public Action? OnConnectionClosed { get; set; }

    public Task ConnectAsync(string host, int port, bool useSsl)
    {
        m_openings.Add(new());
        return m_openings[^1].Task;
    }

    /// <summary>
    /// A negative index means the latest opening. An opening can be settled once; a second time
    /// throws.
    /// </summary>
    public void Open(int opening = -1) => m_openings[opening < 0 ? m_openings.Count - 1 : opening].SetResult();

    public void Refuse() => m_openings[^1].SetException(new IOException("refused"));

    public bool Write(byte[] input)
    {
        // Without the length.
        Written.Add($"{input[4]}{Encoding.UTF8.GetString(input, 5, input.Length - 5)}");
        return true;
    }

    /// <summary>A whole frame comes in.</summary>
    public void Receive(byte kind, string text)
    {
        byte[] payload = Encoding.UTF8.GetBytes(text);
        // The length counts itself and the kind: "hi" of kind 0 becomes 0 0 0 7 0 h i. Its single
        // byte allows 250 bytes of text.
        OnData!([0, 0, 0, (byte)(payload.Length + 5), kind, .. payload]);
    }

    public void Say(params string[] messages)
    {
        foreach (string message in messages)
            Receive(0, message);
    }

    public void CloseAbruptly() => OnConnectionClosed!();

    public void Dispose() => Written.Add("closed");
}

/// <summary>Messages that are plain words; "?" can't be written or read.</summary>
internal sealed class WordCodec : IApplicationCodec<string, string>
{
    public bool TrySerialize(string message, out byte[] bytes)
    {
        bytes = Encoding.UTF8.GetBytes(message);
        return message != "?";
    }

    public bool TryDeserialize(byte[] bytes, out string? message)
    {
        message = Encoding.UTF8.GetString(bytes);
        return message != "?";
    }
}
