using Corvane.ZEP.Games.CommonMessages;
using Google.Protobuf;

namespace Corvane.ZEP.Network;

/// <summary>Waits for one answer.</summary>
public interface IRequestor
{
    /// <summary>Runs until the answer is there, or for so many seconds with a link. Once it has ended or is stopped, nobody listens any more.</summary>
    IEnumerator Wait(float timeOut = Patience.ANSWER, Action? onTimeOut = null);
}

public static class IConnectionExtension
{
    /// <summary>
    /// Asks for a state or a screen, and hands it the answer, or null when none comes. Who is left or closed meanwhile, or stops the routine,
    /// isn't told of anything.
    /// </summary>
    public static Routine AskServer<T>(this Component who, IMessage question, ServiceId serviceId, Action<T?> then) where T : class, IMessage
    {
        return who.Run(AskAndWait());

        IEnumerator AskAndWait()
        {
            while (Patience.IsLinkLost)
                yield return null;
            T? answer = null;
            yield return ZepMain.Connection!.Ask<T>(question, serviceId, message => answer = message).Wait();
            if (!who.IsLeft())
                then(answer);
        }
    }

    /// <summary>Sends a message and calls back with the answer of this type that comes next.</summary>
    public static IRequestor Ask<T>(this IStrell1LikeConnection connection, IMessage message, ServiceId serviceId, Action<T>? onAnswer)
        where T : IMessage
    {
        // It listens before anything is sent, so that no answer can be too early.
        var requestor = connection.ExecuteWhenReceive(onAnswer);
        connection.Write(message, serviceId);
        return requestor;
    }

    /// <summary>Calls back with the next message of this type.</summary>
    public static IRequestor ExecuteWhenReceive<T>(this IStrell1LikeConnection connection, Action<T>? onAnswer) where T : IMessage
        => new Requestor<T>(connection, onAnswer);

    private sealed class Requestor<T> : ZepMessageFrame, IRequestor where T : IMessage
    {
        private bool m_wait = true;

        // At once, and not in the queue: whoever waits may stand there himself, and would wait for himself.
        public Requestor(IStrell1LikeConnection connection, Action<T>? onMessageReceived) : base(connection) => WhenReceive<T>(message =>
        {
            m_wait = false;
            Dispose();
            onMessageReceived?.Invoke(message);
        });

        public IEnumerator Wait(float timeOut, Action? onTimeOut)
        {
            using (this)
            {
                yield return Patience.Wait(() =>
                {
                    EngineLog.Error("request timeout");
                    onTimeOut?.Invoke();
                }, () => !m_wait, timeOut);
            }
        }
    }
}
