using Corvane.ZEP.Games.CommonMessages;
using Google.Protobuf;

namespace Corvane.ZEP.Network;

/// <summary>Waits for one answer.</summary>
public interface IRequestor
{
    /// <summary>Runs until the answer is there, or for so many seconds of real time.</summary>
    IEnumerator Wait(float timeOut, Action? onTimeOut = null);
}

public static class IConnectionExtension
{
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
        private readonly Action<T>? m_onMessageReceived;
        private bool m_wait = true;

        public Requestor(IStrell1LikeConnection connection, Action<T>? onMessageReceived) : base(connection)
        {
            m_onMessageReceived = onMessageReceived;
            WhenReceiveEnqueue<T>(OnMessageReceived);
        }

        public IEnumerator Wait(float timeOut, Action? onTimeOut)
        {
            double deadline = Clock.Real + timeOut;
            while (m_wait)
            {
                if (Clock.Real > deadline)
                {
                    EngineLog.Error("request timeout");
                    Dispose();
                    onTimeOut?.Invoke();
                    yield break;
                }
                yield return Waitable.EndOfFrame;
            }
        }

        private IEnumerator OnMessageReceived(T message)
        {
            // A second answer may have come before the first was handled; only one was asked for.
            if (!m_wait)
                yield break;
            m_wait = false;
            Dispose();
            m_onMessageReceived?.Invoke(message);
        }
    }
}
