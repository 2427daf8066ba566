using Corvane.Strell;
using Corvane.ZEP.LocalServer.Accounts;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>A signed-in player and the link to his program.</summary>
public sealed class Client
{
    private readonly GameLink m_link;
    private readonly Lock m_lock = new();
    private List<IMessage>? m_held;

    internal Client(Account account, GameLink link)
    {
        Account = account;
        m_link = link;
    }

    public Account Account { get; internal set; }

    /// <summary>When the player last did something that the server hears of.</summary>
    public DateTime LastWord { get; internal set; }

    /// <summary>From any thread; dropped when the link is gone.</summary>
    public void Send(IMessage message)
    {
        lock (m_lock)
        {
            if (m_held != null)
            {
                m_held.Add(message);
                return;
            }
        }
        m_link.Send(message);
    }

    /// <summary>What is sent meanwhile doesn't go out but is given back, for whoever sends it with something else.</summary>
    public IReadOnlyList<IMessage> Hold(Action action)
    {
        var held = new List<IMessage>();
        lock (m_lock)
            m_held = held;
        try
        {
            action();
        }
        finally
        {
            lock (m_lock)
                m_held = null;
        }
        return held;
    }

    /// <summary>Tells the client why, then ends the link.</summary>
    public void Disconnect(DisconnectionReason reason) => m_link.Disconnect(reason);

    public override string ToString() => $"client of account {Account.Id}";
}
