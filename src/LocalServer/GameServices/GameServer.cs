using System.Security.Cryptography;
using Corvane.Strell;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>Signs players in and hands their messages to the services. What others may call, they may call from any thread.</summary>
public sealed class GameServer : IDisposable
{
    private readonly ServerPort m_port;

    // Only touched on the server's thread.
    private readonly HashSet<GameLink> m_links = [];

    internal GameServer(Realm realm, Misbehaviour faults, int port)
    {
        Realm = realm;
        Faults = faults;
        Handlers.On<GetPlayerInitialDataCmd>((client, _) => Load(client));
        foreach (var service in Realm.Services)
            service.Register(Handlers);
        m_port = new(port, socket => Loop.Post(() =>
        {
            var link = new GameLink(this);
            m_links.Add(link);
            link.Start(socket);
        }));
    }

    public int Port => m_port.Number;

    internal Realm Realm { get; }

    internal ServerLoop Loop => Realm.Loop;

    internal AccountStore Accounts => Realm.Store;

    internal Misbehaviour Faults { get; }

    internal GameHandlers Handlers { get; } = new();

    /// <summary>What clients encrypt their passwords with.</summary>
    internal RSA Key { get; } = ServerKey.Copy();

    /// <inheritdoc cref="ServerHost.HomeKey"/>
    internal string HomeKey { get; } = RandomNumberGenerator.GetHexString(64);

    /// <summary>Nobody gets in any more; who is in stays.</summary>
    public void Close() => m_port.Close();

    public void Reopen() => m_port.Open();

    /// <summary>Sends to all who are signed in.</summary>
    public void Broadcast(IMessage message) => ForEach(link => link.Send(message), onlyClients: true);

    public void DisconnectAll(DisconnectionReason reason) => ForEach(link => link.Disconnect(reason));

    /// <summary>Ends all links without a word, as a failing network does.</summary>
    public void DropAll() => ForEach(static link => link.Drop());

    /// <summary>The same for one player alone.</summary>
    public void Drop(string nickname) => ForEach(link =>
    {
        if (Realm.Accounts.Find(link.Client!.Account).NickName?.Nickname == nickname)
            link.Drop();
    }, onlyClients: true);

    public void Dispose()
    {
        m_port.Dispose();
        Loop.Post(() =>
        {
            foreach (var link in m_links.ToList())
            {
                link.IsLeaving = true; // what still waits for its turn would find neither key nor services
                link.Drop();
            }
            Key.Dispose();
            foreach (var service in Realm.Services.OfType<IDisposable>())
                service.Dispose();
        });
    }

    internal void Enter(GameLink link, Account account)
    {
        foreach (var other in m_links.Where(l => l != link && l.Client?.Account.Id == account.Id).ToList())
        {
            other.Disconnect(DisconnectionReason.ReconnectionWithSameUser);
            Leave(other);
        }
        link.Client = new(account, link);
        Realm.Clients.Add(link.Client);
        string[] running = [.. Realm.Services.SelectMany(s => s.FindRunning(link.Client))];
        link.Send(new SessionCreationResult
        {
            Success = true,
            Session = new() { HighBits = (ulong)account.Id, LowBits = BitConverter.ToUInt64(RandomNumberGenerator.GetBytes(8)) },
            Reconnection = running.Length > 0 ? true : null,
            ReconnectionTags = { running },
        });
    }

    private void Load(Client client)
    {
        if (Faults.AccountError is { } error)
        {
            client.Send(new PlayerAccountLoadingErrorEvent { Error = error });
            return;
        }
        foreach (var service in Realm.Services)
            service.Load(client);
    }

    internal void Remove(GameLink link)
    {
        link.IsLeaving = true; // something may still wait for its turn
        if (m_links.Remove(link))
            Leave(link);
    }

    private void Leave(GameLink link)
    {
        if (link.Client is not { } client)
            return;
        link.Client = null;
        Realm.Clients.Remove(client);
        foreach (var service in Realm.Services)
            service.Leave(client);
    }

    private void ForEach(Action<GameLink> action, bool onlyClients = false) => Loop.Post(() =>
    {
        foreach (var link in m_links.Where(l => !onlyClients || l.Client != null).ToList())
            action(link);
    });
}
