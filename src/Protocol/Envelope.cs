using System.Buffers.Binary;
using Corvane.Strell;
using Corvane.ZEP.Games.CommonMessages;
using Google.Protobuf;

namespace Corvane.ZEP.Protocol;

/// <summary>
/// The wrapping of every message on the game connection: its number, its bytes and, towards the server, the service that it is for.
/// Written and read by hand, since this is done for each message: only the message itself is allocated.
/// </summary>
public static class Envelope
{
    // A field's number and kind, as they stand on the wire.
    private const byte ID = 1 << 3 | 5, DATA = 2 << 3 | 2, SERVICE = 3 << 3 | 2;
    private const int ID_SIZE = 5;

    /// <summary>The envelope's bytes, or null for a message that has no number.</summary>
    public static byte[]? Write(IMessage message, ServiceId? service = null)
    {
        if (!ProtocolMap.identifiers.TryGetValue(message.GetType(), out int id))
            return null;
        int dataSize = message.CalculateSize(), serviceSize = service?.CalculateSize() ?? 0;
        byte[] bytes = new byte[ID_SIZE + (dataSize == 0 ? 0 : SizeOf(dataSize)) + (service == null ? 0 : SizeOf(serviceSize))];
        bytes[0] = ID;
        BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(1), id);
        int at = ID_SIZE;
        if (dataSize > 0)
            WriteField(bytes, ref at, DATA, message, dataSize);
        if (service != null)
            WriteField(bytes, ref at, SERVICE, service, serviceSize);
        return bytes;
    }

    /// <summary>The message, or null when its number is unknown. Bytes that are no envelope or no message throw.</summary>
    public static IMessage? Read(ReadOnlySpan<byte> bytes, out int id)
    {
        if (!TryRead(bytes, out id, out var data))
        {
            // Other fields, or another order: rare, and right as well.
            var envelope = ProxyToClient.Parser.ParseFrom(bytes);
            id = envelope.MessageUuid;
            data = envelope.Data.Span;
        }
        return ProtocolMap.parsers.TryGetValue(id, out var parser) ? parser.ParseFrom(data) : null;
    }

    private static bool TryRead(ReadOnlySpan<byte> bytes, out int id, out ReadOnlySpan<byte> data)
    {
        id = 0;
        data = default;
        if (bytes.Length < ID_SIZE || bytes[0] != ID)
            return false;
        id = BinaryPrimitives.ReadInt32LittleEndian(bytes[1..]);
        bytes = bytes[ID_SIZE..];
        if (bytes.IsEmpty)
            return true;
        if (bytes[0] != DATA)
            return false;
        int at = 1, size = 0;
        for (int shift = 0; at < bytes.Length && shift < 28; shift += 7)
        {
            byte next = bytes[at++];
            size |= (next & 0x7F) << shift;
            if (next < 0x80)
            {
                if (size != bytes.Length - at)
                    return false;
                data = bytes[at..];
                return true;
            }
        }
        return false;
    }

    private static int SizeOf(int dataSize) => 1 + CodedOutputStream.ComputeLengthSize(dataSize) + dataSize;

    private static void WriteField(byte[] bytes, ref int at, byte tag, IMessage message, int size)
    {
        bytes[at++] = tag;
        uint left = (uint)size;
        for (; left >= 0x80; left >>= 7)
            bytes[at++] = (byte)(left | 0x80);
        bytes[at++] = (byte)left;
        message.WriteTo(bytes.AsSpan(at, size));
        at += size;
    }
}
