/*
 * Tests the byte buffer's integer coding, its refusals and its reuse of space, by writing to a
 * buffer and reading the content back.
 */
using Corvane.Connection.Layers;

namespace Connection.Tests;

public class ByteBufferTests
{
    /// <summary>
    /// The count sets the width: 0x1234 in 3 bytes is padded to 001234. ReadAll still finds every
    /// byte, which shows that PeekInt consumes nothing.
    /// </summary>
    [Theory]
    [InlineData(1, 4, true, "00000001")]
    [InlineData(1, 4, false, "01000000")]
    [InlineData(0x1234, 3, true, "001234")]
    public void Integers_are_written_in_the_buffers_order_and_read_back(int value, int count, bool bigIndian, string bytes)
    {
        var buffer = new ByteBuffer(4, bigIndian);
        buffer.WriteInt(value, count);

        Assert.Equal(value, buffer.PeekInt(count));
        Assert.Equal(bytes, Convert.ToHexString(buffer.ReadAll()));
    }

    [Fact]
    public void Refuses_what_it_does_not_hold()
    {
        var buffer = new ByteBuffer(16, true);
        // Three bytes in a buffer of 16: the refusals below depend on the content, not on the
        // capacity.
        buffer.Write([1, 2, 3]);

        Assert.Equal("Trying to read too many Bytes. end(0+4) > Length(3)",
            Assert.Throws<IndexOutOfRangeException>(() => buffer.PeekInt(4)).Message);
        Assert.StartsWith("Can't skip 4 bytes", Assert.Throws<IndexOutOfRangeException>(() => buffer.Skip(4)).Message);
        Assert.Contains("[1, 4]", Assert.Throws<ArgumentOutOfRangeException>(() => buffer.WriteInt(1, 5)).Message);
        // The value must fit the width as well; 129 is already too large for one byte.
        Assert.Contains("with 1 Bytes", Assert.Throws<ArgumentOutOfRangeException>(() => buffer.WriteInt(129, 1)).Message);
    }

    /// <summary>
    /// Each round passes 11 bytes through, 11000 in all, yet the capacity must still be 64 at the
    /// end.
    /// </summary>
    [Fact]
    public void Read_bytes_make_room_for_new_ones()
    {
        var buffer = new ByteBuffer(64, true);
        for (int i = 0; i < 1000; i++)
        {
            buffer.Write([(byte)i, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
            Assert.Equal((byte)i, buffer.ReadBytes(10)[0]);
            buffer.Write([(byte)i]);
            // Called with one byte unread, which must survive the move.
            buffer.CompactIfNeeded();
            Assert.Equal([(byte)i], buffer.ReadAll());
        }
        Assert.Equal(64, buffer.Capacity);
    }
}
