/*
 * Puts several chat players and one server into a single process, without the rest of the game.
 * ChatBench owns the server and the frame loop, and Join makes a ChatPeer, which attaches itself
 * to its own Chat as the user interface and records what it is told. Nothing moves unless frames
 * are run, so a test acts on a peer, calls Until or Frames, and then compares the recorded lists.
 */
using Corvane.Connection;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Profiles;
using static Corvane.ZEP.Chats.ChatMessage;

namespace Game.Tests.Chats;

/// <summary>Several players on one chat server, without a game around them.</summary>
internal sealed class ChatBench : IDisposable
{
    private const double PATIENCE = 300;

    private readonly Bench m_bench = new();

    public ChatBench(bool neighbours = false, string? folder = null)
    {
        // Clock and m_bench have initializers, which run before this body, so both exist already.
        // The server needs the clock and the clock the server, hence the second step below.
        Server = new(new() { HasNeighbours = neighbours, Seed = 1, DataFolder = folder, Clock = Clock });
        Clock.Server = Server;
        m_bench.Elsewhere = Clock.Advance;
        // This is shared by the whole process, so two benches at once would overwrite each other's
        // address; Dispose sets it back to null.
        GameSingleton.CurrentServerInfo = new("chat", Server.Address)
        {
            Urls = new() { Chat = new() { Host = "127.0.0.1", Port = Server.Chat.Port, UseNicknameWithTag = true } },
        };
    }

    public ServerHost Server { get; }

    public FrameClock Clock { get; } = new();

    /// <summary>
    /// A known nickname gets its old account, so joining again, even on a new bench with the same
    /// data folder, can give the same id and tag. Returns only when the chat is ready.
    /// </summary>
    public ChatPeer Join(string name)
    {
        var account = Server.Accounts.FindByNickname(name) ?? Server.Accounts.CreateGuest("en", name).Account;
        var peer = new ChatPeer(Server, account.Id, new() { Nickname = name, Tag = account.Tag });
        m_bench.Frames();
        peer.Chat.Connect();
        Until(() => peer.Chat.IsReady);
        return peer;
    }

    public void Frames(int count = 1) => m_bench.Frames(count);

    /// <summary>
    /// Looks before it runs a frame, so a condition already true costs none. The description is
    /// built only on a timeout and so shows the state at that moment.
    /// </summary>
    public void Until(Func<bool> condition, Func<string>? describe = null)
    {
        double end = Engine.Clock.Real + PATIENCE;
        while (!condition())
        {
            if (Engine.Clock.Real > end)
                throw new TimeoutException(describe?.Invoke());
            m_bench.Frames();
        }
    }

    /// <summary>
    /// The players' side goes first, while their server is still there.
    /// </summary>
    public void Dispose()
    {
        m_bench.Dispose();
        GameSingleton.CurrentServerInfo = null;
        Server.Dispose();
    }
}

/// <summary>A player and what he sees of the chat.</summary>
internal sealed class ChatPeer : IChatUI
{
    public ChatPeer(ServerHost server, long id, NicknameWithTag name)
    {
        (Id, Name) = (id, name);
        Chat = new SceneObject(name.Nickname).Add<Chat>();
        Chat.Player = () => (id, name);
        // Issues a token at each request, so a chat that connects again doesn't depend on the one
        // from its first connection.
        Chat.Credentials = new Token(() => server.Accounts.IssueToken(id));
        // Read at each call, so a test can change Occupation later.
        Chat.FindOccupation = () => Occupation;
        Chat.AddUI(this);
    }

    public long Id { get; }
    public NicknameWithTag Name { get; }
    public Chat Chat { get; }
    public ChatOccupation Occupation { get; set; } = ChatOccupation.Idle;

    public Dictionary<NicknameWithTag, string> Friends { get; } = [];
    public List<ChatUser> Invitations { get; } = [];
    public List<ChatUser> Sent { get; } = [];
    public List<ChatMessage> Messages { get; } = [];
    public ChatStatus Status { get; private set; }
    public int Watching { get; private set; }

    /// <summary>The lines as both sides should see them.</summary>
    public string[] Said => [.. Messages.Where(static m => m.State == Fate.Sent)
        .Select(m => $"{(m.Type == Direction.Send ? Name : m.Sender!.NameUID).Nickname}: {m.Text}").Order(StringComparer.Ordinal)];

    /// <summary>
    /// False when the other isn't a friend, and then nothing is sent; else whatever TellUser
    /// answers.
    /// </summary>
    public bool Say(ChatPeer to, string text)
        => Chat.GetFriend(to.Name) is { } friend && Chat.TellUser(new(null, friend, text, Direction.Send), friend);

    /// <summary>
    /// Replaces the lines with those the chat holds, so none appears twice after a new connection.
    /// Only going offline sets the status here; other values come through SetUser.
    /// </summary>
    public void ChatIsActive(bool isActive)
    {
        Messages.Clear();
        Messages.AddRange(Chat.Messages);
        if (!isActive)
            Status = ChatStatus.Offline;
    }

    public void AddInvitation(ChatUser from) => Invitations.Add(from);

    public void AddInvitationSent(ChatUser to) => Sent.Add(to);

    /// <summary>
    /// The call doesn't say who invited whom, so the name is taken out of both lists.
    /// </summary>
    public void RemoveInvitation(NicknameWithTag name)
    {
        Invitations.RemoveAll(u => u.NameUID.Equals(name));
        Sent.RemoveAll(u => u.NameUID.Equals(name));
    }

    /// <summary>
    /// Add throws on a name already there, so a friend announced twice without being removed fails
    /// the test. Without an occupation the text keeps its space, as in "Offline ".
    /// </summary>
    public void AddFriend(ChatUser user) => Friends.Add(user.NameUID, $"{user.ChatStatus} {user.ChatOccupation?.Occupation}");

    public void RemoveFriend(NicknameWithTag name) => Friends.Remove(name);

    /// <summary>
    /// The new status comes from the argument and the other half from the chat; a change of
    /// occupation does it the other way round.
    /// </summary>
    public void ChangeFriendStatus(NicknameWithTag name, ChatStatus status) => Friends[name] = $"{status} {Chat.GetUserOccupation(name)?.Occupation}";

    public void ChangeFriendOccupation(NicknameWithTag name, ChatOccupation? occupation) => Friends[name] = $"{Chat.GetUserStatus(name)} {occupation?.Occupation}";

    public void AddMessage(NicknameWithTag name, ChatMessage message) => Messages.Add(message);

    /// <summary>
    /// The list stays as it is, but a change to a message that was never added fails the test.
    /// </summary>
    public void ChangeMessage(ChatMessage message) => Assert.Contains(message, Messages);


    public void SetUser(NicknameWithTag name, ChatStatus status) => Status = status;

    public void Clear()
    {
        Friends.Clear();
        Invitations.Clear();
        Sent.Clear();
        Messages.Clear();
    }

    public void SetMyOccupation(ChatOccupation occupation)
    {
    }

    public void BeginEdit()
    {
    }

    public void EndEdit()
    {
    }

    /// <summary>
    /// Unlike Clear, this keeps the messages.
    /// </summary>
    public void ClearRoster()
    {
        Friends.Clear();
        Invitations.Clear();
        Sent.Clear();
    }

    public void AddOpponent(NicknameWithTag name, bool alreadyFriend, Action addToFriends)
    {
    }

    /// <summary>
    /// A balance, not a set of names: one friend who starts and stops brings it back to 0.
    /// </summary>
    public void MarkFriendAsWatching(NicknameWithTag name, bool isWatching) => Watching += isWatching ? 1 : -1;

    /// <summary>
    /// Kept as a line among the messages so that tests can find it; onAccept is not called.
    /// </summary>
    public void AddInvitationToWatch(ChatUser from, Action onAccept) => Messages.Add(new(from, null, "Come and watch", Direction.YourTurn));

    private sealed class Token(Func<string> issue) : IStrellCredentialsProvider
    {
        public Task<IStrellCredentials> GetCredentials() => Task.FromResult<IStrellCredentials>(new CorvaneTokenCredentials(issue(), "d", ""));
    }
}
