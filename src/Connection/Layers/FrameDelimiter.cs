/*
 * Puts a length header before each outgoing payload and cuts the incoming bytes back into
 * payloads. Write builds the frame in the send buffer and passes it to the child as one array.
 * OnDataReceived gathers chunks in the receive buffer, as a chunk may hold part of a frame or
 * several, and hands on each payload once it is complete. Both ends must agree on header size,
 * byte order and whether the length counts the header.
 */
using System.Globalization;
using Corvane.Logging;

namespace Corvane.Connection.Layers;

/// <summary>Cuts the stream of bytes into frames, each after its length. Any thread may write.</summary>
public sealed class FrameDelimiter : TransformLayer<byte[], byte[]>
{
    private readonly ByteBuffer m_receiveBuffer;
    private readonly ByteBuffer m_sendBuffer;
    private readonly int m_headerSize;
    private readonly int m_maximumMessageSize;
    private readonly bool m_includeHeaderSize;

    // Answers to pings are written by the receive thread, everything else by the main thread.
    private readonly Lock m_writing = new();

    public FrameDelimiter(INetworkLayer<byte[]> child, int maximumMessageSize, int headerSize, bool includeHeaderSize,
        int receiveBufferSize, bool bigIndian)
        : base(child)
    {
        if (headerSize is < 1 or > 4)
            throw new ArgumentOutOfRangeException(nameof(headerSize), $"HeaderSize should be between 1 and 4. Found {headerSize}");
        // Two bytes give a limit of 65536. Four are treated apart, because an int shifted by 32
        // isn't shifted at all.
        int limit = headerSize == 4 ? int.MaxValue : 1 << (8 * headerSize);
        if (maximumMessageSize >= limit)
        {
            const string NAME = nameof(maximumMessageSize);
            throw new ArgumentOutOfRangeException(NAME,
                $"cannot encode {NAME} with a headerSize of {headerSize}. {NAME} should be < {limit}");
        }
        m_receiveBuffer = new(receiveBufferSize, bigIndian);
        m_sendBuffer = new(1024, bigIndian);
        m_headerSize = headerSize;
        m_maximumMessageSize = maximumMessageSize;
        m_includeHeaderSize = includeHeaderSize;
    }

    /// <summary>What is left of an earlier connection is forgotten first.</summary>
    public override Task ConnectAsync(string host, int port, bool useSsl)
    {
        m_receiveBuffer.Clear();
        return base.ConnectAsync(host, port, useSsl);
    }

    public override bool Write(byte[] input)
    {
        if (input.Length == 0)
        {
            Log.Warning("FrameDelimiter: unable to write an empty byte array");
            return false;
        }
        // Covers the child's write too, so that frames of two threads can't share the send buffer
        // or mix on the way down.
        lock (m_writing)
        {
            m_sendBuffer.Clear();
            // A payload of 10 bytes with a header of 4 is announced as 14 if the header counts,
            // otherwise as 10.
            m_sendBuffer.WriteInt(input.Length + (m_includeHeaderSize ? m_headerSize : 0), m_headerSize);
            m_sendBuffer.Write(input);
            return child.Write(m_sendBuffer.ReadAll());
        }
    }

    /// <summary>A length that can't be right throws, which ends the connection: nothing behind it could be cut rightly.</summary>
    protected override void OnDataReceived(byte[] input)
    {
        m_receiveBuffer.Write(input);
        while (m_receiveBuffer.remaining >= m_headerSize)
        {
            // Only peeked: if the frame is incomplete, the header must still be there when the
            // next chunk comes.
            int value = m_receiveBuffer.PeekInt(m_headerSize);
            if (value < 0 || value > m_maximumMessageSize)
            {
                throw new ArgumentException(string.Create(CultureInfo.InvariantCulture,
                    $"Frame too large received: frame size is {value} but maximumMessageSize is {m_maximumMessageSize}"));
            }
            int size = m_includeHeaderSize ? value : value + m_headerSize;
            // Possible when the length includes the header, such as a value of 2 with a header of
            // 4.
            if (size < m_headerSize)
                throw new ArgumentException($"A frame of {size} bytes can't hold its header of {m_headerSize}.");
            if (m_receiveBuffer.remaining < size)
                return;
            m_receiveBuffer.Skip(m_headerSize);
            byte[] payload = m_receiveBuffer.ReadBytes(size - m_headerSize);
            // Done before the handler runs, so the buffer is already at the next frame even if the
            // handler throws. The payload is a copy and isn't affected.
            m_receiveBuffer.CompactIfNeeded();
            OnData?.Invoke(payload);
        }
    }
}
