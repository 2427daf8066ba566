/*
 * Guards the two tables of ProtocolMap: parsers by number and identifiers by type. The embedded
 * messages.txt, with a full name and a number in each line, must match them in both directions, so
 * a new message needs a new line there.
 */
using System.Globalization;
using Channel;
using Corvane.ZEP.Protocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Google.Protobuf;

namespace Protocol.Tests;

public class ProtocolMapTests
{
    [Fact]
    public void Holds_exactly_the_messages_that_servers_know()
    {
        using var list = new StreamReader(typeof(ProtocolMapTests).Assembly.GetManifestResourceStream("messages.txt")!);
        string[] known = list.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        // The name comes from the descriptor of an empty message. The culture is fixed because
        // numbers can be negative and the minus sign depends on it.
        string[] held = [.. ProtocolMap.parsers.Select(static p => string.Create(CultureInfo.InvariantCulture, $"{p.Value.ParseFrom([]).Descriptor.FullName} {p.Key}"))];
        Check("lacks these lines, if the messages are new", held.Except(known));
        Check("has these lines without a message; other people's servers may still use it", known.Except(held));

        static void Check(string what, IEnumerable<string> lines)
            => Assert.True(!lines.Any(), $"tests/Protocol.Tests/messages.txt {what}:\n{string.Join('\n', lines.Order(StringComparer.Ordinal))}");
    }

    [Fact]
    public void Both_tables_agree()
    {
        // Equal counts matter: the check below starts from identifiers and would miss a parser
        // that no type leads to.
        Assert.Equal(ProtocolMap.parsers.Count, ProtocolMap.identifiers.Count);
        Assert.All(ProtocolMap.identifiers, t => Assert.IsType(t.Key, ProtocolMap.parsers[t.Value].ParseFrom([])));
    }

    [Theory]
    [InlineData(typeof(ChannelMessage), -1069660172)]
    [InlineData(typeof(Transport.Frame.Types.Payload), -2064054137)]
    public void Numbers_are_those_of_the_names(Type message, int id) => Assert.Equal(id, ProtocolMap.identifiers[message]);

    [Fact]
    public void Unknown_numbers_and_types_are_missing()
    {
        Assert.False(ProtocolMap.parsers.ContainsKey(0));
        Assert.False(ProtocolMap.identifiers.ContainsKey(typeof(IMessage)));
        // A nested message has a number of its own, apart from the one around it.
        Assert.NotEqual(ProtocolMap.identifiers[typeof(BalanceEvent)], ProtocolMap.identifiers[typeof(BalanceEvent.Types.Booster)]);
    }
}
