using Corvane.Connection;
using Corvane.Connection.Layers;
using Corvane.Logging;
using Corvane.ZEP.Network;
using Corvane.ZEP.Protocol;
using Google.Protobuf;
using Transport;
using static Transport.Frame.Types;
using Answer = Transport.Frame.Types.Response.Types.Status;

namespace Corvane.ZEP.Chats;

/// <summary>A command with the number that its answer will bear. Numbers are never used twice in a run.</summary>
public sealed class ChatRequest(IMessage message)
{
    private static int s_idGenerator;

    public int Id { get; } = ++s_idGenerator;

    public IMessage Message { get; } = message;
}

/// <param name="RequestId">The number of the answered request.</param>
/// <param name="Status">Whether the server did what it was asked for.</param>
/// <param name="Data">Null for a failure, and for an answer that needs no words.</param>
public sealed record ChatResponse(int RequestId, Answer Status, IMessage? Data)
{
    public override string ToString() => $"ChatResponse ({RequestId}): {Status} {Data}";
}

/// <summary>The second connection: to the chat server, which answers each command by its number and also speaks by itself.</summary>
public sealed partial class ChatServerConnection : StrellConnection<ChatRequest, object>
{
    /// <summary>In bytes.</summary>
    public const int LARGEST_MESSAGE = 65536;

    private static readonly ConnectionSettings s_settings = new() { Label = "chat", MaximumMessageSize = LARGEST_MESSAGE, HeartbeatDelay = 2 };

    private readonly Dictionary<int, (ChatRequest Request, Action<ChatResponse>? OnComplete)> m_pendingRequests = [];

    public ChatServerConnection(IStrellCredentialsProvider credentials)
        : base(new TcpConnectionLayer(s_settings.Label), ChatCodec.Instance, credentials, s_settings)
    {
    }

    /// <param name="message">The command.</param>
    /// <param name="onComplete">Told the answer. Without a link there is none.</param>
    public void Request(IMessage message, Action<ChatResponse>? onComplete)
    {
        var request = new ChatRequest(message);
        m_pendingRequests[request.Id] = (request, onComplete);
        Write(request);
    }

    /// <summary>For good.</summary>
    public void Close() => WhenDestroyed();

    /// <summary>Who asked hears the answer first.</summary>
    protected override bool ApplicationMessageReceived(object message)
    {
        if (message is ChatResponse response)
        {
            if (m_pendingRequests.Remove(response.RequestId, out var pending))
            {
                if (pending.Request.Message is FriendInvite.CreateFriendInviteCmd && response.Status == Answer.BadRequest)
                    Log.Warning("chat", "Nobody has the name of who was invited.");
                else if (response.Status != Answer.Success)
                    Log.Error("chat", $"Response for request[{pending.Request.Message}] id={response.RequestId} status={response.Status}");
                Core.Errors.Catch($"The answer to {pending.Request.Message}", () => pending.OnComplete?.Invoke(response));
            }
            else
            {
                Log.Error("chat", $"Response received for an unknown request id={response.RequestId}");
            }
        }
        return base.ApplicationMessageReceived(message);
    }
}

/// <summary>Puts commands into frames, and takes answers and events out of them.</summary>
public sealed class ChatCodec : IApplicationCodec<ChatRequest, object>
{
    public static readonly ChatCodec Instance = new();

    public bool TrySerialize(ChatRequest request, out byte[] bytes)
    {
        bytes = [];
        if (!ProtocolMap.identifiers.TryGetValue(request.Message.GetType(), out int id))
        {
            Log.Error($"Unable to serialize message {request.Message.GetType().Name}: no known id for it");
            return false;
        }
        bytes = new Frame
        {
            Request = new() { CorrelationId = request.Id, Payload = new() { Id = id, Data = request.Message.ToByteString() } },
        }.ToByteArray();
        return true;
    }

    /// <summary>What can't be read is dropped, and the next frame is read as usual.</summary>
    public bool TryDeserialize(byte[] bytes, out object? message)
    {
        message = null;
        try
        {
            var frame = Frame.Parser.ParseFrom(bytes);
            switch (frame.ContentCase)
            {
                case Frame.ContentOneofCase.Response:
                    message = Read(frame.Response);
                    return true;
                case Frame.ContentOneofCase.Event:
                    return TryDeserializePayload(frame.Event, out message);
                case Frame.ContentOneofCase.Request:
                    Log.Error("Unable to deserialize Requests: these messages should only be received");
                    return false;
                default:
                    return false;
            }
        }
        catch (InvalidProtocolBufferException e)
        {
            Log.Error($"A frame of the chat server can't be read: {e.Message}");
            return false;
        }
    }

    private static ChatResponse Read(Response response)
    {
        if (response.Status != Answer.Success)
            Log.Warning($"Reponse error {response.Status} for request {response.CorrelationId}");
        object? data = null;
        if (response is { Status: Answer.Success, Payload: not null })
            TryDeserializePayload(response.Payload, out data);
        return new(response.CorrelationId, response.Status, (IMessage?)data);
    }

    private static bool TryDeserializePayload(Payload payload, out object? message)
    {
        message = null;
        if (!ProtocolMap.parsers.TryGetValue(payload.Id, out var parser))
        {
            Log.Error($"Unable to find deserializer: Unknown Id {payload.Id}");
            return false;
        }
        try
        {
            message = parser.ParseFrom(payload.Data);
            return true;
        }
        catch (InvalidProtocolBufferException e)
        {
            Log.Error($"A message of the chat server can't be read: {e.Message}");
            return false;
        }
    }
}
