using System.Buffers.Binary;
using Corvane.ZEP.Games.CommonMessages;

namespace Corvane.ZEP.Values;

/// <summary>The protocol carries a GUID as two numbers: the first and the last 16 digits of its text.</summary>
public static class GuidExtensions
{
    public static Uuid ToUuid(this Guid guid)
    {
        Span<byte> bytes = stackalloc byte[16];
        guid.TryWriteBytes(bytes, bigEndian: true, out _);
        return new() { HighBits = BinaryPrimitives.ReadUInt64BigEndian(bytes), LowBits = BinaryPrimitives.ReadUInt64BigEndian(bytes[8..]) };
    }

    public static Guid ToGuid(this Uuid? uuid)
    {
        if (uuid == null)
            return Guid.Empty;
        Span<byte> bytes = stackalloc byte[16];
        BinaryPrimitives.WriteUInt64BigEndian(bytes, uuid.HighBits);
        BinaryPrimitives.WriteUInt64BigEndian(bytes[8..], uuid.LowBits);
        return new(bytes, bigEndian: true);
    }
}
