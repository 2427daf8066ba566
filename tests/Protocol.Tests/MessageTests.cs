/*
 * Pins down how messages look as text and as bytes. ToString must give the bare type name, and
 * each message in Encodings must be written as exactly the hex beside it and be read back from it
 * by the parser that ProtocolMap has for its type.
 */
using Corvane.Strell;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.Protocol;
using Google.Protobuf;
using Transport;

namespace Protocol.Tests;

public class MessageTests
{
    [Fact]
    public void The_text_of_every_message_is_its_bare_name()
    {
        Assert.All(ProtocolMap.parsers.Values, parser =>
        {
            var message = parser.ParseFrom([]);
            Assert.Equal(message.Descriptor.Name, message.ToString());
        });
        // The messages above are empty and could hide nothing; this one has a password that must
        // not appear.
        Assert.Equal("ValidateGuestCmd", new ValidateGuestCmd { Password = ByteString.CopyFromUtf8("secret") }.ToString());
    }

    /// <summary>
    /// A field set to its default is still written, unlike one never set: Ping with Id 0 gives
    /// 1200, a bare Ping gives nothing. Salt takes eight bytes with the lowest first, so 1 is 01
    /// and seven zeros.
    /// </summary>
    public static TheoryData<IMessage, string> Encodings => new()
    {
        { new Ping { Id = 0 }, "1200" },
        { new Ping(), "" },
        { new HAProxyProtocolMessage { Success = true }, "0801" },
        { new EncryptionDetails { Salt = -1 }, "19FFFFFFFFFFFFFFFF" },
        { new ClientSpecs { DeviceId = "" }, "2200" },
        { new ValidateGuestInitCmd { Lang = "fr" }, "0A026672" },
        { new ValidateGuestInitEvent { Salt = 1 }, "190100000000000000" },
        { new ValidateGuestCmd { Steam = false }, "4A00" },
        { new ValidateGuestCmd { Steam = true }, "4A020801" },
        { new ValidateGuestCmd { BirthDate = "" }, "3A00" },
        {
            new Frame { Request = new() { CorrelationId = 7, Payload = new() { Id = 1, Data = ByteString.CopyFromUtf8("abc") } } },
            "0A0B0807120708011203616263"
        },
        { new VersionsUsed { Strell = new() { Major = 2, Minor = 0, Patch = 3 } }, "0A08080212001A020803" },
    };

    [Theory]
    [MemberData(nameof(Encodings))]
    public void Messages_go_out_as_servers_expect(IMessage message, string bytes)
    {
        Assert.Equal(bytes, Convert.ToHexString(message.ToByteArray()));
        Assert.Equal(message, ProtocolMap.parsers[ProtocolMap.identifiers[message.GetType()]].ParseFrom(Convert.FromHexString(bytes)));
    }

    [Fact]
    public void Unknown_enumeration_values_and_fields_survive()
    {
        // The first four bytes hold a response with status 9. The last three are a field numbered
        // 15, which must come out again unchanged.
        byte[] response = [0x12, 0x02, 0x10, 0x09, 0x7A, 0x01, 0x05];
        var frame = Frame.Parser.ParseFrom(response);

        Assert.Equal(9, (int)frame.Response.Status);
        Assert.Equal(response, frame.ToByteArray());
    }
}
