/*
 * Tests the framing of a byte stream and the link messages on top of it. A Recorder takes the
 * place of the socket: what the FrameDelimiter writes is collected in Written, and calling the
 * recorder's OnData plays the part of arriving bytes. Received payloads end in a list, or as
 * messages once a StrellTransportLayer is put on top. Lengths are big-endian, take 4 bytes and
 * include themselves.
 */
using System.Buffers.Binary;
using Corvane.Connection;
using Corvane.Connection.Layers;
using static Corvane.Connection.StrellProtocol;

namespace Connection.Tests;

public class FramingTests
{
    private const int LARGEST = 65536;

    private readonly Recorder m_socket = new();
    private readonly FrameDelimiter m_frames;
    private readonly List<byte[]> m_received = [];

    /// <summary>
    /// Runs anew for every test case, as xUnit creates an object for each, so no bytes carry over
    /// between cases.
    /// </summary>
    public FramingTests()
    {
        m_frames = new(m_socket, LARGEST, 4, true, 8092, true);
        m_frames.OnData = m_received.Add;
    }

    [Fact]
    public void A_frame_begins_with_its_whole_length()
    {
        m_frames.Write([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
        // Ten bytes and the header of 4 make 14, or 0E. Single also demands that header and
        // payload leave in one write.
        Assert.Equal("0000000E0102030405060708090A", Convert.ToHexString(m_socket.Written.Single()));
    }

    [Fact]
    public void Nothing_is_no_frame()
    {
        using var log = new LogLines();
        Assert.False(m_frames.Write([]));
        Assert.Empty(m_socket.Written);
        Assert.True(log.Has("FrameDelimiter: unable to write an empty byte array"));
    }

    /// <summary>
    /// In the third case the first chunk holds a frame of 7 bytes and 3 bytes of the next header;
    /// the second chunk completes the length 5 and brings its payload 09.
    /// </summary>
    [Theory]
    [InlineData("0000000701 0203|0000000504", "010203|04")] // two in one chunk, and the chunk's end is a frame's
    [InlineData("0000|000701|0203", "010203")]
    [InlineData("00000007010203000000|0509", "010203|09")]
    [InlineData("00000004", "")] // an empty payload
    public void Frames_come_whole_and_in_order_however_they_are_cut(string chunks, string frames)
    {
        foreach (string chunk in chunks.Replace(" ", "").Split('|'))
            m_socket.OnData!(Convert.FromHexString(chunk));
        Assert.Equal(frames, string.Join('|', m_received.Select(Convert.ToHexString)));
    }

    /// <summary>
    /// The length is judged once the header is there, before any payload arrives. A negative one is
    /// refused with the message for too large ones, and 3 is less than the header alone.
    /// </summary>
    [Theory]
    [InlineData(LARGEST, null)]
    [InlineData(LARGEST + 1, "Frame too large received: frame size is 65537 but maximumMessageSize is 65536")]
    [InlineData(int.MinValue + 5, "Frame too large received: frame size is -2147483643 but maximumMessageSize is 65536")]
    [InlineData(3, "A frame of 3 bytes can't hold its header of 4.")]
    public void Impossible_lengths_are_refused(int length, string? refusal)
    {
        byte[] header = new byte[4];
        BinaryPrimitives.WriteInt32BigEndian(header, length);
        if (refusal != null)
        {
            Assert.Equal(refusal, Assert.Throws<ArgumentException>(() => m_socket.OnData!(header)).Message);
            return;
        }
        m_socket.OnData!(header);
        // The largest frame allowed, with 65532 bytes of payload that arrive apart from their
        // header.
        m_socket.OnData!(new byte[length - 4]);
        Assert.Equal(length - 4, m_received.Single().Length);
    }

    [Fact]
    public async Task A_new_connection_begins_with_an_empty_buffer()
    {
        // Leaves a frame of 9 with 4 bytes missing. Had these bytes stayed after connecting, the
        // next header would be taken for the rest of the payload.
        m_socket.OnData!([0, 0, 0, 9, 1]);
        await m_frames.ConnectAsync("", 0, false);
        m_socket.OnData!([0, 0, 0, 5, 7]);
        Assert.Equal([7], m_received.Single());
    }

    /// <summary>
    /// Two bytes can express lengths up to 65535, so a maximum of 65536 is just too much.
    /// </summary>
    [Theory]
    [InlineData(5, 10, "HeaderSize should be between 1 and 4. Found 5")]
    [InlineData(2, 65536, "cannot encode maximumMessageSize with a headerSize of 2. maximumMessageSize should be < 65536")]
    public void Senseless_settings_are_refused(int headerSize, int maximum, string message)
        => Assert.StartsWith(message, Assert.Throws<ArgumentOutOfRangeException>(()
            => new FrameDelimiter(new Recorder(), maximum, headerSize, true, 100, true)).Message);

    [Fact]
    public void Frames_carry_link_messages()
    {
        var link = new StrellTransportLayer(m_frames);
        var received = new List<Message>();
        link.OnData = received.Add;
        Message[] messages =
            [new PingMessage(new byte[56]), HeartbeatMessage.instance, new RawApplicationMessage([5]), new PongMessage([])];
        foreach (var message in messages)
            link.Write(message);

        // The heartbeat has no payload: the length 5 covers the header and the one byte of its
        // kind, 3.
        Assert.Equal("0000000503", Convert.ToHexString(m_socket.Written[1]));
        using var log = new LogLines();
        // An unknown kind comes first to show that it is logged and dropped, while the frames
        // after it still arrive.
        m_socket.OnData!([0, 0, 0, 5, 7]);
        foreach (byte[] frame in m_socket.Written)
            m_socket.OnData!(frame);

        Assert.True(log.Has("Unknown strell message type: 7"));
        Assert.Equal(messages.Select(m => (m.GetType(), Convert.ToHexString(m.payload))),
            received.Select(m => (m.GetType(), Convert.ToHexString(m.payload))));
        // A frame without payload lacks even the byte for the kind and is refused.
        Assert.Throws<ArgumentException>(() => m_socket.OnData!([0, 0, 0, 4]));
    }

    /// <summary>Whatever comes is a message, an unknown kind or the end of the connection; memory stays where it was.</summary>
    [Fact]
    public void Rubbish_does_no_harm()
    {
        // The fixed seed repeats the same sequence in every run, so a failure can be reproduced.
        var chance = new Random(4);
        var link = new StrellTransportLayer(m_frames);
        long messages = 0, closures = 0, before = GC.GetTotalMemory(true);
        link.OnData = _ => messages++;
        for (int i = 0; i < 1_000_000; i++)
        {
            byte[] frame = new byte[4 + chance.Next(40)];
            chance.NextBytes(frame.AsSpan(4));
            // About one length in a hundred is random, and one in fifty of the others is off by -5
            // to 299; the rest are true. A length that is too large makes the frames after it
            // count as payload.
            int length = chance.Next(100) == 0 ? chance.Next() : frame.Length + (chance.Next(50) == 0 ? chance.Next(-5, 300) : 0);
            BinaryPrimitives.WriteInt32BigEndian(frame, length);
            // Unknown kinds are rare, since each is logged.
            if (frame.Length > 4 && chance.Next(10_000) > 0)
                frame[4] %= 4;
            // The cut may fall anywhere, also inside the header or at either end, where one of the
            // chunks is empty.
            int cut = chance.Next(frame.Length + 1);
            try
            {
                m_socket.OnData!(frame[..cut]);
                m_socket.OnData!(frame[cut..]);
            }
            catch (ArgumentException)
            {
                closures++;
                // After a refusal the place in the stream is lost; connecting again empties the
                // buffer, so the next frame starts cleanly.
                Assert.True(m_frames.ConnectAsync("", 0, false).IsCompletedSuccessfully);
            }
        }
        // Both ranges are wide; they make sure that messages and refusals really occurred in
        // number.
        Assert.InRange(messages, 300_000, 1_000_000);
        Assert.InRange(closures, 10_000, 500_000);
        // Only growth counts, as memory may shrink freely. The frames add up to some 23 MB, so
        // keeping them would exceed the limit of 5 MB.
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 5_000_000);
    }
}
