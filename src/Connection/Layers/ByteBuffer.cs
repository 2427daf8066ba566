/*
 * Queues bytes in one MemoryStream: writes append at its end, and a separate read position marks
 * the first unread byte. Peeks check that enough is there and leave that position alone, while
 * reads and Skip move it on. Read bytes keep their room until Clear or CompactIfNeeded, so a
 * long-lived buffer has to call one of them between reads. FrameDelimiter gathers incoming chunks
 * in one such buffer and builds outgoing frames in another.
 */
namespace Corvane.Connection.Layers;

/// <summary>Bytes that are written at the end and read from the start. For one thread at a time.</summary>
public sealed class ByteBuffer(int capacity, bool bigIndian)
{
    private readonly MemoryStream m_stream = new(capacity);
    private readonly bool m_bigIndian = bigIndian;
    /// <summary>
    /// Kept apart from the stream's own Position, which writes and PeekInt move about.
    /// </summary>
    private int m_readPosition;

    /// <summary>The number of bytes that are not read yet.</summary>
    public int remaining => (int)m_stream.Length - m_readPosition;

    internal int Capacity => m_stream.Capacity;

    public void Write(byte[] buffer) => Write(buffer, 0, buffer.Length);

    public void Write(byte[] buffer, int offset, int dataLength)
    {
        // PeekInt leaves the position among the unread bytes; without this step the write would
        // overwrite them.
        m_stream.Position = m_stream.Length;
        m_stream.Write(buffer, offset, dataLength);
    }

    public void WriteInt(int data, int bytesCount)
    {
        m_stream.Position = m_stream.Length;
        m_stream.WriteInt(data, bytesCount, m_bigIndian);
    }

    public int PeekInt(int bytesCount)
    {
        CheckReadable(bytesCount);
        m_stream.Position = m_readPosition;
        return m_stream.ReadInt(bytesCount, m_bigIndian);
    }

    public byte[] PeekBytes(int length)
    {
        CheckReadable(length);
        // A copy, so the result stays valid after Clear or a compaction.
        return m_stream.GetBuffer().AsSpan(m_readPosition, length).ToArray();
    }

    public byte[] ReadBytes(int length)
    {
        byte[] bytes = PeekBytes(length);
        m_readPosition += length;
        return bytes;
    }

    public byte[] ReadAll() => ReadBytes(remaining);

    public void Skip(int bytesCount)
    {
        if (bytesCount > remaining)
        {
            throw new IndexOutOfRangeException(
                $"Can't skip {bytesCount} bytes: readPosition is {m_readPosition} and length is {m_stream.Length}");
        }
        m_readPosition += bytesCount;
    }

    public void Clear()
    {
        m_readPosition = 0;
        m_stream.SetLength(0);
    }

    /// <summary>Gives the room of read bytes back once it is worth the moving.</summary>
    public void CompactIfNeeded()
    {
        int left = remaining;
        // With a capacity of 8192, unread bytes move to the front only once more than 2048 have
        // been read.
        if (left == 0)
            Clear();
        else if (m_readPosition > m_stream.Capacity / 4)
        {
            byte[] bytes = m_stream.GetBuffer();
            // BlockCopy copes with overlapping ranges.
            Buffer.BlockCopy(bytes, m_readPosition, bytes, 0, left);
            m_stream.SetLength(left);
            m_readPosition = 0;
        }
    }

    private void CheckReadable(int count)
    {
        if (count > remaining)
            throw new IndexOutOfRangeException($"Trying to read too many Bytes. end({m_readPosition}+{count}) > Length({m_stream.Length})");
    }
}
