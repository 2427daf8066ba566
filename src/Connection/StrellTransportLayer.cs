/*
 * Sits between a layer of byte arrays and whoever listens for messages: outgoing messages are
 * serialized and handed down at once, incoming frames are told apart by their first byte.
 */
using Corvane.Connection.Layers;
using Corvane.Logging;
using static Corvane.Connection.StrellProtocol;

namespace Corvane.Connection;

/// <summary>Turns frames into link messages and back.</summary>
public sealed class StrellTransportLayer(INetworkLayer<byte[]> child) : TransformLayer<Message, byte[]>(child)
{
    public override bool Write(Message input) => child.Write(input.Serialize());

    /// <summary>An unknown kind is dropped; a frame without any throws, which ends the connection.</summary>
    protected override void OnDataReceived(byte[] input)
    {
        // Must come before the switch, which reads the first byte.
        if (input.Length == 0)
            throw new ArgumentException("A frame without a message type was received.");
        // The slice copies what follows the type byte, so a frame of one byte gives an empty
        // payload. Heartbeats share one object, and further bytes in them are ignored.
        Message? message = (MessageType)input[0] switch
        {
            MessageType.Application => new RawApplicationMessage(input[1..]),
            MessageType.Ping => new PingMessage(input[1..]),
            MessageType.Pong => new PongMessage(input[1..]),
            MessageType.Heartbeat => HeartbeatMessage.instance,
            _ => null,
        };
        if (message == null)
            Log.Warning($"Unknown strell message type: {input[0]}");
        else
            OnData?.Invoke(message);
    }
}
