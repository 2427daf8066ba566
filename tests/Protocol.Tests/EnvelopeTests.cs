/*
 * Checks Envelope, which wraps a message with its number from ProtocolMap and reads it back,
 * against the generated ClientToProxy and ProxyToClient types. Both must give the same bytes for
 * s_messages. Further tests cover unknown and cut input, allocation, speed and a million damaged
 * envelopes. Allocated and PerSecond repeat the work and keep the best round, so one disturbed
 * round fails nothing.
 */
using Corvane.Strell;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Protocol;
using Google.Protobuf;

namespace Protocol.Tests;

public class EnvelopeTests
{
    private static readonly ServiceId s_service = new() { Id = "zep-games" };

    private static readonly PlayCardCmd s_small = PlayCardCmd.Parser.ParseFrom([0x08, 0x05]);

    /// <summary>
    /// The sizes are chosen for the length prefix, which holds seven bits a byte: an empty body, a
    /// tiny one with one byte of length, one above 127 with two, and one above 16,383 with three.
    /// </summary>
    private static readonly IMessage[] s_messages =
    [
        new GetPlayerInitialDataCmd(),
        s_small,
        new PlayerAccountLoadedEvent { NickName = new NicknameWithTag { Nickname = new('n', 200) }, AccountId = 5 },
        new ServiceId { Id = new('s', 20_000) },
    ];

    public static TheoryData<IMessage> Messages => [.. s_messages];

    [Theory]
    [MemberData(nameof(Messages))]
    public void Envelopes_are_those_of_the_schema(IMessage message)
    {
        int id = ProtocolMap.identifiers[message.GetType()];
        var up = new ClientToProxy { MessageUuid = id, Data = message.ToByteString(), ServiceId = s_service };
        var down = new ProxyToClient { MessageUuid = id, Data = message.ToByteString() };

        Assert.Equal(up.ToByteArray(), Envelope.Write(message, s_service));
        Assert.Equal(down.ToByteArray(), Envelope.Write(message));
        Assert.Equal(message, Envelope.Read(down.ToByteArray(), out int read));
        Assert.Equal(id, read);
        Assert.Equal(message, Envelope.Read(up.ToByteArray(), out _)); // with a field that the other direction lacks
    }

    [Fact]
    public void Unknown_messages_are_missing_and_broken_ones_throw()
    {
        Assert.Null(Envelope.Write(new Google.Protobuf.WellKnownTypes.StringValue()));
        // No bytes at all are a valid protobuf message with default values, so this is number 0
        // without a message and not an error.
        Assert.Null(Envelope.Read([], out int id));
        Assert.Equal(0, id);
        Assert.Null(Envelope.Read(new ProxyToClient { MessageUuid = 77 }.ToByteArray(), out id));
        Assert.Equal(77, id);
        byte[] whole = Envelope.Write(new ServiceId { Id = "abc" })!;
        // With the last byte gone, the stated length reaches beyond the end.
        Assert.Throws<InvalidProtocolBufferException>(() => Envelope.Read(whole.AsSpan(0, whole.Length - 1), out _));
    }

    [Fact]
    public void Wrapping_allocates_nothing_beyond_the_message_and_is_fast()
    {
        byte[] body = s_small.ToByteArray(), bytes = Envelope.Write(s_small)!;
        int length = Write().Length;

        // Write may allocate the array it returns and nothing else; Read below may allocate what
        // the bare parser does.
        Assert.Equal(Allocated(() => new byte[length]), Allocated(Write));
        Assert.Equal(Allocated(() => PlayCardCmd.Parser.ParseFrom(body.AsSpan())), Allocated(Read));
        // At 300,000 a second, a round of 10,000 calls takes a thirtieth of a second.
        Assert.InRange(PerSecond(Write), 300_000, double.MaxValue);
        Assert.InRange(PerSecond(Read), 300_000, double.MaxValue);

        static byte[] Write() => Envelope.Write(s_small, s_service)!;
        object Read() => Envelope.Read(bytes, out _)!;
    }

    /// <summary>Random and damaged envelopes are refused in an orderly way or read as something.</summary>
    [Fact]
    public void Rubbish_does_no_harm()
    {
        // The fixed seed gives the same damage in every run, so a failure can be repeated.
        var chance = new Random(20);
        // One empty message for each known number, so every parser is reached, and the larger ones
        // besides.
        byte[][] whole = [.. ProtocolMap.parsers.Values.Select(p => p.ParseFrom([])).Concat(s_messages).Select(m => Envelope.Write(m)!)];
        long refused = 0, before = GC.GetTotalMemory(true);
        for (int i = 0; i < 1_000_000; i++)
        {
            byte[] bytes = Damage(whole[chance.Next(whole.Length)], chance);
            try
            {
                Envelope.Read(bytes, out _);
            }
            catch (InvalidProtocolBufferException)
            {
                refused++;
            }
        }
        // Both outcomes must be frequent; if nearly all were refused or nearly all read, the
        // damage would test little.
        Assert.InRange(refused, 10_000, 990_000);
        // Only growth counts: after a full collection at most 10 MB may remain.
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 10_000_000);
    }

    private static byte[] Damage(byte[] bytes, Random chance)
    {
        // Keeps a random beginning of at most 300 bytes and adds up to 19 zeros, so the message of
        // 20,000 signs is always cut short. Then one to eight bytes are overwritten, unless five
        // or fewer are left.
        byte[] damaged = [.. bytes.AsSpan(0, chance.Next(Math.Min(bytes.Length, 300) + 1)), .. new byte[chance.Next(20)]];
        // The number mostly stays, or nothing would ever get to a parser.
        for (int i = chance.Next(8); i >= 0 && damaged.Length > 5; i--)
            damaged[chance.Next(chance.Next(10) == 0 ? 0 : 5, damaged.Length)] = (byte)chance.Next(256);
        return damaged;
    }

    /// <summary>The least of several rounds: the runtime itself allocates while it warms up.</summary>
    private static long Allocated(Func<object> work) => Enumerable.Range(0, 20).Min(_ =>
    {
        long before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    });

    /// <summary>The best of several rounds, since others may be at work on the machine.</summary>
    private static double PerSecond(Func<object> work) => Enumerable.Range(0, 30).Max(_ =>
    {
        const int TIMES = 10_000;
        var effort = new Effort();
        for (int i = 0; i < TIMES; i++)
            work();
        return TIMES / effort.Elapsed.TotalSeconds;
    });
}
