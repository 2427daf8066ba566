using Corvane.Strell;
using Corvane.ZEP.LocalServer.Accounts;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>A signed-in player and the link to his program.</summary>
public sealed class Client
{
    private readonly GameLink m_link;

    internal Client(Account account, GameLink link)
    {
        Account = account;
        m_link = link;
    }

    public Account Account { get; internal set; }

    /// <summary>From any thread; dropped when the link is gone.</summary>
    public void Send(IMessage message) => m_link.Send(message);

    /// <summary>Tells the client why, then ends the link.</summary>
    public void Disconnect(DisconnectionReason reason) => m_link.Disconnect(reason);

    public override string ToString() => $"client of account {Account.Id}";
}
