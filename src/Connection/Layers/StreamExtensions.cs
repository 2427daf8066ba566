/*
 * Writes and reads integers byte by byte at the stream's current position, which moves on by the
 * count; ByteBuffer sets that position first.
 */
namespace Corvane.Connection.Layers;

/// <summary>Integers of one to four bytes on a stream.</summary>
public static class StreamExtensions
{
    public static void WriteInt(this Stream stream, int data, int bytesCount, bool bigIndian)
    {
        CheckCount(bytesCount);
        if (data > 1L << (8 * bytesCount - 1))
            throw new ArgumentOutOfRangeException(nameof(data), $"can't be encoded with {bytesCount} Bytes");
        for (int i = 0; i < bytesCount; i++)
            stream.WriteByte((byte)(data >> (8 * (bigIndian ? bytesCount - 1 - i : i))));
    }

    /// <summary>
    /// Bytes 01 02 give 258 with bigIndian and 513 without. Four bytes can give a negative number,
    /// which FrameDelimiter refuses. The bytes must be there already, as PeekInt makes sure.
    /// </summary>
    public static int ReadInt(this Stream stream, int bytesCount, bool bigIndian)
    {
        CheckCount(bytesCount);
        int value = 0;
        for (int i = 0; i < bytesCount; i++)
            value |= stream.ReadByte() << (8 * (bigIndian ? bytesCount - 1 - i : i));
        return value;
    }

    private static void CheckCount(int bytesCount)
    {
        if (bytesCount is < 1 or > 4)
            throw new ArgumentOutOfRangeException(nameof(bytesCount), "should be in [1, 4]");
    }
}
