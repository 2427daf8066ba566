using System.Net.Sockets;
using Corvane.Logging;
using Corvane.Strell;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.Protocol;
using Corvane.ZEP.ZepPublicProtocol;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>A client of the game server, signed in or not.</summary>
internal sealed class GameLink
{
    /// <summary>Time for a client to read why it is sent away, and to close by itself.</summary>
    private static readonly TimeSpan s_farewell = TimeSpan.FromSeconds(2);

    // The client itself needs a frame for each message that comes of it.
    private const int RATE = 20;

    // The client has a text for each.
    private const string NO_ROOM = "SERVER_NO_ROOM", FAILED = "SERVER_FAILED";

    private readonly GameServer m_server;
    private readonly ServerLink m_link;
    private readonly SignIn m_signIn;
    private readonly Lock m_lock = new();

    /// <summary>Answers to a message whose changes aren't kept yet.</summary>
    private List<byte[]>? m_held;

    public GameLink(GameServer server)
    {
        m_server = server;
        m_signIn = new(server, this);
        m_link = new(server.Faults, server.Realm.Clock, RATE, Receive, () => server.Loop.Post(() => server.Remove(this)));
    }

    /// <summary>Null until the sign-in is over.</summary>
    public Client? Client { get; set; }

    /// <summary>It has had its last word, and nobody listens to it any more.</summary>
    public bool IsLeaving { get; set; }

    public void Start(Socket socket)
    {
        m_link.Start(socket);
        m_signIn.Reach(SignInStep.Accepted);
    }

    /// <exception cref="ArgumentException">The client could not read the message, and would end the link by itself.</exception>
    public void Send(IMessage message) => m_server.Faults.Say(message, m_server.Loop, Write);

    private void Write(IMessage message)
    {
        byte[] bytes = Envelope.Write(message) ?? throw new ArgumentException($"{message.Descriptor.FullName} has no number.");
        if (bytes.Length > ServerLink.LARGEST_MESSAGE)
            throw new ArgumentException($"{message.Descriptor.FullName} has {bytes.Length} bytes, which is too much for one frame.");
        lock (m_lock)
        {
            if (m_held != null)
                m_held.Add(bytes);
            else
                m_link.Write(bytes);
        }
    }

    public void Disconnect(DisconnectionReason reason) => Farewell(new Disconnection { Reason = reason });

    private void Farewell(IMessage last)
    {
        IsLeaving = true;
        Send(last);
        m_server.Loop.Post(() => m_server.Loop.After(s_farewell, Drop));
    }

    /// <summary>Closes without a word.</summary>
    public void Drop()
    {
        Release(m_held ?? []);
        m_link.Dispose();
        m_server.Loop.Post(() => m_server.Remove(this));
    }

    /// <summary>On the link's thread; what throws here closes the link with its reason in the log.</summary>
    private void Receive(byte[] payload)
    {
        var message = Envelope.Read(payload, out int id);
        string service = ClientToProxy.Parser.ParseFrom(payload).ServiceId?.Id ?? "";
        m_link.Post(m_server.Loop, () =>
        {
            if (message == null)
                Log.Error(nameof(GameServer), $"A message with the unknown number {id} came.");
            else if (!IsLeaving)
                Handle(message, service);
        });
    }

    /// <summary>
    /// What a message changes is kept wholly or not at all, and the client hears of it when it is kept. Who would wait for an answer in
    /// vain is sent away instead.
    /// </summary>
    private void Handle(IMessage message, string service)
    {
        m_held = [];
        if (Client != null)
            Client.LastWord = m_server.Realm.Now;
        try
        {
            m_server.Realm.Store.Together(() => Answer(message, service));
            Release(m_held ?? []);
        }
        catch (Exception e)
        {
            Log.Error(nameof(GameServer), $"{message} failed: {e}");
            Release([]);
            if (Client != null && m_server.Handlers.FindRefusal(message.GetType()) is { } refuse)
                refuse(Client, message);
            else
                Farewell(new FatalError { Id = AccountStore.IsFull(e) ? NO_ROOM : FAILED });
        }
    }

    private void Release(List<byte[]> answers)
    {
        lock (m_lock)
        {
            m_held = null;
            foreach (byte[] bytes in answers)
                m_link.Write(bytes);
        }
    }

    private void Answer(IMessage message, string service)
    {
        if (Client == null)
        {
            m_signIn.Receive(message);
            return;
        }
        if (ServiceTable.Find(message.Descriptor.Name) is { } right && right != service)
            Log.Error(nameof(GameServer), $"{message} went to \"{service}\", which does not know it; it belongs to \"{right}\".");
        else if (m_server.Handlers.Find(message.GetType()) is { } handler)
            handler(Client, message);
        else
            Log.Warning(nameof(GameServer), $"Nobody answers {message} yet.");
    }
}
