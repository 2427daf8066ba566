namespace Corvane.ZEP.Network;

/// <summary>Listens to a connection for messages of some types, each by its exact type, until it is disposed of.</summary>
public class MessageFrame<TWritten, TReceived> : IDisposable where TReceived : class
{
    private readonly Dictionary<Type, List<Action<TReceived>>> m_handlersDict = [];
    private bool m_stashMessages;
    private List<TReceived>? m_stashedMessagesList;

    protected MessageFrame(IConnection<TWritten, TReceived> connection)
    {
        Connection = connection;
        connection.Register(ExecuteHandlers);
    }

    protected IConnection<TWritten, TReceived> Connection { get; }

    /// <summary>Several handlers of one type run in the order of their adding.</summary>
    public void WhenReceive<T>(Action<T> action) where T : TReceived
    {
        if (!m_handlersDict.TryGetValue(typeof(T), out var handlers))
            m_handlersDict.Add(typeof(T), handlers = []);
        handlers.Add(message => action((T)message));
        Connection.OfferAgain();
    }

    /// <summary>Holds back whatever comes, until its user is ready for it.</summary>
    public void Stash()
    {
        if (m_stashMessages)
            return;
        m_stashMessages = true;
        m_stashedMessagesList ??= [];
        Connection.Unregister(ExecuteHandlers);
        Connection.Register(StashNewMessage);
    }

    /// <summary>Handles what was held back, now and in its order.</summary>
    public void UnstashAll()
    {
        if (!m_stashMessages)
            return;
        m_stashMessages = false;
        Connection.Unregister(StashNewMessage);
        Connection.Register(ExecuteHandlers);
        var stashed = m_stashedMessagesList!;
        m_stashedMessagesList = null;
        foreach (var message in stashed)
        {
            if (!ExecuteHandlers(message))
                PassOn(message);
        }
    }

    /// <summary>Handles a message that somebody else has received, or holds it back like all others.</summary>
    public void Take(TReceived message)
    {
        if (m_stashMessages)
            StashNewMessage(message);
        else
            ExecuteHandlers(message);
    }

    public virtual void Dispose()
    {
        Connection.Unregister(m_stashMessages ? StashNewMessage : ExecuteHandlers);
        m_handlersDict.Clear();
        GC.SuppressFinalize(this);
    }

    /// <summary>Something was held back that has no handler here; it is dropped, unless another frame should have had it.</summary>
    protected virtual void PassOn(TReceived message)
    {
    }

    private bool StashNewMessage(TReceived message)
    {
        m_stashedMessagesList!.Add(message);
        return true;
    }

    private bool ExecuteHandlers(TReceived message)
    {
        if (!m_handlersDict.TryGetValue(message.GetType(), out var handlers))
            return false;
        // One that is added meanwhile waits for the next message.
        int count = handlers.Count;
        for (int i = 0; i < count; i++)
        {
            var handler = handlers[i];
            Errors.Catch($"{GetType().Name} at {message.GetType().Name}", () => handler(message));
        }
        return true;
    }
}

/// <summary>A frame whose handlers may also be routines; they run one after the other, each to its end.</summary>
public class SequencedMessageFrameWithRoutines<TWritten, TReceived> : MessageFrame<TWritten, TReceived> where TReceived : class
{
    private readonly Sequencer m_sequencer;

    protected SequencedMessageFrameWithRoutines(IConnection<TWritten, TReceived> connection, Sequencer sequencer) : base(connection)
        => m_sequencer = sequencer;

    public void WhenReceiveEnqueue<T>(Func<T, IEnumerator> routineFunc) where T : TReceived
        => WhenReceive<T>(message => { m_sequencer.Enqueue(routineFunc(message)); });
}
