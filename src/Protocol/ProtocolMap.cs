using System.Collections.Frozen;
using System.IO.Hashing;
using System.Text;
using Google.Protobuf;

namespace Corvane.ZEP.Protocol;

/// <summary>Ties each message type to the number that stands for it in the envelopes of both server connections.</summary>
public static partial class ProtocolMap
{
    /// <summary>The parser of each number.</summary>
    public static readonly FrozenDictionary<int, MessageParser> parsers;

    /// <summary>The number of each message type; only the exact type counts.</summary>
    public static readonly FrozenDictionary<Type, int> identifiers;

    static ProtocolMap()
    {
        var byId = new Dictionary<int, MessageParser>();
        var byType = new Dictionary<Type, int>();
        foreach (var parser in AllParsers())
        {
            var descriptor = parser.ParseFrom(ByteString.Empty).Descriptor;
            int id = IdOf(descriptor.FullName);
            // A number that two messages share is a defect of the schemas; Add refuses it.
            byId.Add(id, parser);
            byType.Add(descriptor.ClrType, id);
        }
        parsers = byId.ToFrozenDictionary();
        identifiers = byType.ToFrozenDictionary();
    }

    /// <summary>The number that peers compute from a message's full name.</summary>
    public static int IdOf(string fullName) => (int)Crc32.HashToUInt32(Encoding.UTF8.GetBytes(fullName));
}
