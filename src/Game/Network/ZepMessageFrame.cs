using Corvane.ZEP.Games.CommonMessages;
using Google.Protobuf;

namespace Corvane.ZEP.Network;

/// <summary>A message and the service that it is for.</summary>
public readonly record struct MessageAndServiceId(IMessage Message, ServiceId ServiceId)
{
    public override string ToString() => Message.ToString()!;
}

/// <summary>The game connection as frames and the rest of the game see it.</summary>
public interface IStrell1LikeConnection : IConnection<MessageAndServiceId, IMessage>
{
    /// <summary>The player wants to leave: back to the login screens.</summary>
    void ManualDisconnect();

    /// <summary>Stops listening; the link stays as it is.</summary>
    void Close();

    /// <summary>The preferred way of signing in.</summary>
    string Scheme { get; }

    void Write(IMessage message, ServiceId serviceId);

    /// <summary>Milliseconds of the last ping; none without any.</summary>
    int? GetLastPingDuration();

    /// <summary>The player has done nothing for too long; raised each frame while that is so.</summary>
    event Action? OnInactivity;

    /// <summary>The frame of the login screens, while these are there.</summary>
    LoginFrame? LoginFrame { get; set; }
}

/// <summary>The base of every frame on the game connection.</summary>
public class ZepMessageFrame(IStrell1LikeConnection connection, Sequencer? sequencer = null)
    : SequencedMessageFrameWithRoutines<MessageAndServiceId, IMessage>(connection, sequencer.Gone() ? GameSingleton.Instance.Sequencer : sequencer)
{
    protected readonly IStrell1LikeConnection Strell1LikeConnection = connection;

    public void Write(IMessage message, ServiceId serviceId) => Strell1LikeConnection.Write(message, serviceId);

    /// <summary>Runs beside the queue of the sequenced handlers.</summary>
    protected static Routine StartRoutine(IEnumerator routine) => GameSingleton.Instance.Sequencer.Run(routine);

    protected static void StopRoutine(Routine routine) => routine.Stop();
}
