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
        var known = list.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(l => l.Split(' '))
            .ToDictionary(l => int.Parse(l[1], CultureInfo.InvariantCulture), l => l[0]);

        var held = ProtocolMap.parsers.ToDictionary(p => p.Key, p => p.Value.ParseFrom([]).Descriptor.FullName);

        Assert.Equal(known.OrderBy(m => m.Key), held.OrderBy(m => m.Key));
    }

    [Fact]
    public void Both_tables_agree()
    {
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
        Assert.NotEqual(ProtocolMap.identifiers[typeof(BalanceEvent)], ProtocolMap.identifiers[typeof(BalanceEvent.Types.Booster)]);
    }
}
