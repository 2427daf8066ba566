using Corvane.Logging;
using Corvane.ZEP.Protocol;
using Google.Protobuf;

namespace Corvane.ZEP.Network;

/// <summary>Puts messages into the proxy's envelopes and takes them out again.</summary>
public sealed class ZepServerCodec : IApplicationCodec<MessageAndServiceId, IMessage>
{
    public static readonly ZepServerCodec Instance = new();

    public bool TrySerialize(MessageAndServiceId message, out byte[] bytes)
    {
        if (Envelope.Write(message.Message, message.ServiceId) is { } written)
        {
            bytes = written;
            return true;
        }
        Log.Error($"Unable to serialize message {message.Message.GetType().Name}: no known id for it");
        bytes = [];
        return false;
    }

    /// <summary>Bytes that are no envelope or no message throw.</summary>
    public bool TryDeserialize(byte[] bytes, out IMessage? message)
    {
        message = Envelope.Read(bytes, out int id);
        if (message == null)
            Log.Error($"Unable to deserialize message with ID {id}: no known parser for it");
        return message != null;
    }
}
