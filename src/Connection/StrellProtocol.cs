/*
 * Defines the messages of a connection and reads the answer to its login. Serialize puts the byte
 * of the message type before the payload, and a heartbeat is that byte alone. CheckAuthentication
 * stands apart from the message classes: it takes JSON bytes and yields success or a reason for
 * the refusal.
 */
using System.Text.Json;

namespace Corvane.Connection;

/// <summary>What travels in each frame: a byte for the kind, then a payload.</summary>
public static class StrellProtocol
{
    /// <summary>
    /// The numbers are what Serialize writes as the first byte, so changing one changes the
    /// protocol.
    /// </summary>
    public enum MessageType : byte
    {
        Application = 0,
        Ping = 1,
        Pong = 2,
        Heartbeat = 3,
    }

    /// <summary>Why a link-level login was refused.</summary>
    public enum ConnectionErrors
    {
        /// <summary>
        /// Also the result of a successful login, and of a refusal without a numeric errCode.
        /// </summary>
        NoneOrOtherOrUnknown = 0,
        BadCredentials = 1,
        InvalidAuthenticationInfo = 2,
        SubscriptionRequired = 3,
        AdminRightsRequired = 4,
        AccountKnownButBanned = 5,
        AccountKnownButBlocked = 6,
        IpAddressRefused = 7,
        BetaAccessRequired = 8,
        ServerTimeout = 9,
        ServerError = 10,
        AccountsBackendError = 11,
        NickNameRequired = 12,
        EmailNeedsValidation = 13,
        ReCaptchaInvalid = 14,
        BadClientVersion = 15,
    }

    public interface Message
    {
        MessageType messageType { get; }

        byte[] Serialize();

        byte[] payload { get; }
    }

    public abstract class MessageWithPayload(MessageType messageType, byte[] payload) : Message
    {
        public MessageType messageType { get; } = messageType;

        /// <summary>
        /// The caller's own array, not a copy: changing it later changes what Serialize returns.
        /// </summary>
        public byte[] payload { get; } = payload;

        public byte[] Serialize() => [(byte)messageType, .. payload];
    }

    public sealed class RawApplicationMessage(byte[] payload) : MessageWithPayload(MessageType.Application, payload);

    public sealed class PingMessage(byte[] payload) : MessageWithPayload(MessageType.Ping, payload);

    public sealed class PongMessage(byte[] payload) : MessageWithPayload(MessageType.Pong, payload);

    public sealed class HeartbeatMessage : Message
    {
        public static readonly HeartbeatMessage instance = new();

        /// <summary>
        /// Shared by all calls of Serialize, so callers must not change it. It is set after
        /// instance is created, so the constructor can't use it.
        /// </summary>
        private static readonly byte[] s_serialized = [(byte)MessageType.Heartbeat];

        private HeartbeatMessage()
        {
        }

        public MessageType messageType => MessageType.Heartbeat;

        public byte[] payload => [];

        public byte[] Serialize() => s_serialized;
    }

    /// <summary>Reads the answer to a link-level login. What is no JSON object throws.</summary>
    public static bool CheckAuthentication(byte[] jsonPayload, out ConnectionErrors optConnError)
    {
        using var json = JsonDocument.Parse(jsonPayload);
        var root = json.RootElement;
        if (root.ValueKind != JsonValueKind.Object)
            throw new JsonException("The answer to the login is no object.");
        // Only a JSON true counts; a missing property or the text "true" is a refusal.
        bool success = root.TryGetProperty("success", out var value) && value.ValueKind == JsonValueKind.True;
        // An errCode of 7 beside a false success gives IpAddressRefused. A number that doesn't fit
        // an int, such as 1.5, makes GetInt32 throw a FormatException.
        int code = !success && root.TryGetProperty("errCode", out value) && value.ValueKind == JsonValueKind.Number ? value.GetInt32() : 0;
        // The cast checks nothing: a code of 99 becomes a value without a name, so a switch over
        // it needs a default.
        optConnError = (ConnectionErrors)code;
        return success;
    }
}
