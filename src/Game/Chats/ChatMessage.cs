namespace Corvane.ZEP.Chats;

/// <summary>A line of a conversation.</summary>
public class ChatMessage(ChatUser? sender, ChatUser? target, string text, ChatMessage.Direction type)
{
    public enum Direction
    {
        Send = 0,
        Receive = 1,
        ChallengeSent = 2,
        ChallengeReceived = 3,
        YourTurn = 4,
    }

    /// <summary>What has become of a message that the player has written.</summary>
    public enum Fate
    {
        Sent = 0,

        /// <summary>The server has yet to say that it has it.</summary>
        OnItsWay = 1,
        Refused = 2,
    }

    /// <summary>Null for what the player has written.</summary>
    public ChatUser? Sender { get; } = sender;

    /// <summary>Null for what he has received.</summary>
    public ChatUser? Target { get; } = target;

    public ChatUser? Friend => Sender ?? Target;

    public string Text { get; } = text;

    public DateTime Date { get; } = Clock.UtcNow.ToLocalTime();

    public Direction Type { get; } = type;

    public Colour Color { get; set; } = Colour.White;

    public Fate State { get; internal set; }

    /// <summary>The server's number for it; null while it isn't known.</summary>
    internal string? Id { get; set; }

    /// <summary>How often it was handed to the server.</summary>
    internal int Tries { get; set; }

    /// <summary>Of the last of these times.</summary>
    internal object? SentOver { get; set; }
}
