/*
 * Runs the chat over sockets, with a ServerLink for each client. Work on the links is posted to
 * the realm's loop, so the state here needs no locks. The first payload of a link is JSON with a
 * token, and after a successful SignIn the payloads are protobuf frames that Respond hands to the
 * handler registered for their type. A handler returns the status and data of the answer and puts
 * what others must hear into m_events, which Receive runs after the answer. Tell then sends such
 * events to all links of an account.
 */
using System.Net.Sockets;
using System.Text.Json;
using Channel;
using Corvane.Logging;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Links;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Protocol;
using FriendInvite;
using Google.Protobuf;
using Transport;
using User;
using static FriendInvite.DeleteFriendInviteCmd.Types;
using static Transport.Frame.Types;
using static Transport.Frame.Types.Response.Types;

namespace Corvane.ZEP.LocalServer.Chatting;

/// <summary>Friends, invitations, presence and messages of all accounts. Clients sign in with a token of the web API.</summary>
public sealed class ChatServer : IDisposable
{
    /// <summary>
    /// Counts UTF-16 units, not bytes: a text of 4000 passes, one of 4001 is refused.
    /// </summary>
    private const int LONGEST_TEXT = 4000;

    // After a lost link a client asks once for each of a hundred friends.
    private const int RATE = 50;

    private readonly Realm m_realm;
    private readonly Misbehaviour m_faults;
    private readonly ServerPort m_port;
    private readonly Friendships m_friendships;
    private readonly Conversations m_conversations;
    /// <summary>
    /// Null when no computer players take part, so calls to it are conditional and Invite refuses
    /// their accounts.
    /// </summary>
    private readonly Neighbours? m_neighbours;

    // Only touched on the server's thread. Who has not signed in yet has no account.
    private readonly Dictionary<ServerLink, Account?> m_links = [];
    /// <summary>
    /// By account, so that all links of a player share one pace. An entry stays when the links end,
    /// so signing in again goes on with the old pace.
    /// </summary>
    private readonly Dictionary<long, MessagePace> m_paces = [];

    // What players say they are doing; who isn't here isn't in it.
    private readonly Dictionary<long, EndpointProperties> m_activities = [];

    /// <summary>
    /// By the type of the command, filled in the constructor. Each entry first compares the account
    /// that the command names with the one signed in and answers Forbidden if they differ; null and
    /// 0 count as not named.
    /// </summary>
    private readonly Dictionary<Type, Func<long, IMessage, (Status, IMessage?)>> m_answers = [];

    // What follows an answer, and must not come before it.
    private readonly List<Action> m_events = [];

    /// <param name="realm">The server around it.</param>
    /// <param name="faults">How its links misbehave.</param>
    /// <param name="port">0 for any.</param>
    /// <param name="hasNeighbours">Whether computer players take part.</param>
    internal ChatServer(Realm realm, Misbehaviour faults, int port, bool hasNeighbours)
    {
        m_realm = realm;
        m_faults = faults;
        m_friendships = new(realm);
        m_conversations = new(realm);
        m_neighbours = hasNeighbours ? new(realm, this) : null;
        Answer<ListUserFriendsCmd>(static c => c.UserId, ListFriends);
        Answer<ListUserFriendInvitesCmd>(static c => c.UserId, (id, _) => (Status.Success, ListInvites(id)));
        // Groups and blocked users aren't kept here. The empty lists give the client a payload,
        // where a command without a handler would get a bare success.
        Answer<ListUserFriendGroupsCmd>(static c => c.UserId, static (_, _) => (Status.Success, new FriendGroupList()));
        Answer<ListUserBlockedUsersCmd>(static c => c.UserId, static (_, _) => (Status.Success, new UserList()));
        Answer<UpdateUserStatusCmd>(static c => c.UserId, ChangeStatus);
        Answer<UpdateUserEndpointPropertiesCmd>(static c => c.UserId, ChangeActivity);
        Answer<CreateFriendInviteCmd>(static c => c.InviterUserId, Invite);
        // Who may end an invitation depends on the reason. When 5 has invited 9, only 5 can cancel
        // it, and only 9 can give any other reason; 5 sending Accepted would speak for 9 and get
        // Forbidden.
        Answer<DeleteFriendInviteCmd>(static c => c.Reason == Reason.Canceled ? c.InviterUserId : c.RecipientUserId, (_, c) => EndInvite(c));
        Answer<DeleteUserFriendCmd>(static c => c.UserId, (id, c) => (Part(id, c.FriendUserId) ? Status.Success : Status.BadRequest, null));
        Answer<CreateChannelMessageCmd>(static c => c.AuthorUserId, Post);
        // This command names no account, so ListMessages itself checks that the client belongs to
        // the channel.
        Answer<ListChannelMessagesCmd>(static _ => null, ListMessages);
        // Comes last, since clients may connect as soon as the port is open and then need the
        // handlers and fields above.
        m_port = new(port, socket => realm.Loop.Post(() => Accept(socket)));
    }

    public int Port => m_port.Number;

    /// <summary>Cuts all links, or those of one account.</summary>
    public void DropAll(long? account = null) => m_realm.Loop.Post(() =>
    {
        // The list is a copy because Forget removes from m_links. Without an account the links
        // that haven't signed in are cut too; with one they are spared, as they have no Id to
        // match.
        foreach (var link in m_links.Where(l => account == null || l.Value?.Id == account).Select(static l => l.Key).ToList())
        {
            link.Dispose();
            // The link's own end may post Forget once more. That does no harm, since the second
            // call finds nothing to remove.
            Forget(link);
        }
    });

    public void Dispose()
    {
        // The port closes first, so that no new clients come while the links are cut. The other
        // two steps are only posted, so the loop has to run on for them to happen.
        m_port.Dispose();
        DropAll();
        m_realm.Loop.Post(m_conversations.Save);
    }

    /// <summary>The accounts that are signed in.</summary>
    internal IEnumerable<long> Present => m_links.Values.OfType<Account>().Select(static a => a.Id).Distinct();

    internal bool IsHere(long id) => m_links.Values.Any(a => a?.Id == id);

    /// <summary>Null for who isn't here, or doesn't say.</summary>
    internal string? DoingOf(long id) => m_activities.GetValueOrDefault(id)?.Activities.FirstOrDefault();

    /// <summary>Sends to all links of an account; nobody else hears it.</summary>
    internal void Tell(long id, IMessage message) => m_faults.Say(message, m_realm.Loop, said =>
    {
        // The frame is built at the first link that matches and reused for the others; for an
        // account without links nothing is serialized. The links are looked up when m_faults calls
        // back, not when Tell is called.
        byte[]? frame = null;
        foreach (var (link, account) in m_links)
        {
            if (account?.Id == id)
                link.Write(frame ??= new Frame { Event = Wrap(said) }.ToByteArray());
        }
    });

    internal void Say(long from, long to, string text)
    {
        // The smaller number comes first, whoever speaks: from 9 to 5 and from 5 to 9 are both
        // DM_5_9. Conversations.Parse accepts no other order, and the smaller number is also the
        // keeper under which the message is stored.
        string channel = $"DM_{Math.Min(from, to)}_{Math.Max(from, to)}";
        var said = new ChannelMessageCreatedEvt { Message = m_conversations.Add(channel, Math.Min(from, to), m_friendships.Describe(from)!, text) };
        // The author hears it as well, because the answer to his command carries no message and
        // his other links need it too.
        Tell(from, said);
        Tell(to, said);
    }

    internal void Invite(long from, long to)
    {
        // Tells both at once, so a command handler must put this call into m_events to keep it
        // behind the answer.
        m_friendships.Invite(from, to);
        TellBoth(from, to, new FriendInviteCreatedEvt { Invite = Describe(from, to) });
    }

    internal void EndInvite(long from, long to, Reason reason)
    {
        // False means that there was nothing to end. Then nobody is told, so a repeated or late
        // command stays without effect.
        if (!m_friendships.EndInvite(from, to, reason == Reason.Accepted))
            return;
        TellBoth(from, to, new FriendInviteDeletedEvt { Invite = Describe(from, to), Reason = reason });
        if (reason != Reason.Accepted)
            return;
        // New friends have heard nothing of each other's presence yet, so each is told about the
        // other, after the invitation is gone.
        Introduce(from, to);
        Introduce(to, from);
    }

    private bool Part(long one, long other)
    {
        if (!m_friendships.Part(one, other))
            return false;
        // The friendship ends at once, but the news waits until the client has its answer.
        m_events.Add(() => TellBoth(one, other, new UserFriendDeletedEvt { UserId = one, FriendUserId = other }));
        return true;
    }

    /// <summary>Tells a player how a friend of his is and what he does.</summary>
    private void Introduce(long friend, long to)
    {
        if (Neighbours.IsOne(friend))
        {
            // Presence of computer players isn't read from m_links. Without m_neighbours nothing
            // is told about them.
            m_neighbours?.Introduce(friend, to);
            return;
        }
        // Of a friend who is away only that is told. Of one who is here his status follows, and
        // his activity if he has sent one.
        bool isHere = IsHere(friend);
        Tell(to, new UserPresenceUpdatedEvt { UserId = friend, Presence = isHere ? UserPresence.Online : UserPresence.Offline });
        if (!isHere)
            return;
        Tell(to, new UserStatusUpdatedEvt { UserId = friend, Status = m_friendships.Of(friend).Status });
        if (m_activities.TryGetValue(friend, out var activity))
            Tell(to, new UserEndpointPropertiesUpdatedEvt { UserId = friend, Properties = { activity } });
    }

    private void TellFriends(long id, IMessage message)
    {
        foreach (long friend in m_friendships.Of(id).Friends)
            Tell(friend, message);
    }

    private void TellBoth(long one, long other, IMessage message)
    {
        Tell(one, message);
        Tell(other, message);
    }

    private FriendInvite.FriendInvite Describe(long from, long to) => new() { Inviter = m_friendships.Describe(from), Recipient = m_friendships.Describe(to) };

    private (Status, IMessage?) ListFriends(long id, ListUserFriendsCmd command)
    {
        // A friend whom Describe can't describe is left out, both of the list and of the
        // introductions after it.
        var friends = m_friendships.Of(id).Friends.Select(f => m_friendships.Describe(f)).OfType<User.User>().ToList();
        // The client has to know its friends before it hears how they are, so all this follows the
        // list.
        m_events.Add(() =>
        {
            Tell(id, new UserPresenceUpdatedEvt { UserId = id });
            Tell(id, new UserStatusUpdatedEvt { UserId = id, Status = m_friendships.Of(id).Status });
            foreach (var friend in friends)
                Introduce(friend.UserId, id);
            m_neighbours?.GoAbout(m_friendships);
        });
        return (Status.Success, new FriendList { Values = { friends.Select(static f => new Friend { User = f }) } });
    }

    private FriendInviteList ListInvites(long id)
    {
        var ties = m_friendships.Of(id);
        // More than some hundreds don't fit into a frame; the others come when these are answered.
        const int MOST = 100;
        // The limit holds for each direction: with 130 sent and 20 received the answer has 100 and
        // 20.
        return new() { Values = { ties.Invited.Take(MOST).Select(to => Describe(id, to)), ties.InvitedBy.Take(MOST).Select(from => Describe(from, id)) } };
    }

    private (Status, IMessage?) ChangeStatus(long id, UpdateUserStatusCmd command)
    {
        m_friendships.Change(id, t => t.Status = command.Status);
        var changed = new UserStatusUpdatedEvt { UserId = id, Status = command.Status };
        // Goes to the player's own links too, so that all his clients show the same status.
        m_events.Add(() => Tell(id, changed));
        m_events.Add(() => TellFriends(id, changed));
        return (Status.Success, null);
    }

    private (Status, IMessage?) ChangeActivity(long id, UpdateUserEndpointPropertiesCmd command)
    {
        // Replaces what was known instead of merging it. It must come before DoingOf, which reads
        // the new entry.
        m_activities[id] = command.Properties ?? new();
        // Any activity but "game", even none, counts as having left a match.
        if (DoingOf(id) != "game" && m_realm.Store.Find(id) is { } account)
            m_realm.Services.OfType<MatchService>().FirstOrDefault()?.NoteLeft(account);
        m_events.Add(() => TellFriends(id, new UserEndpointPropertiesUpdatedEvt { UserId = id, Properties = { m_activities[id] } }));
        return (Status.Success, null);
    }

    private (Status, IMessage?) Invite(long id, CreateFriendInviteCmd command)
    {
        // Refuses an unknown player, oneself, and computer players when none take part.
        if (m_friendships.Find(command) is not { } other || other == id || (m_neighbours == null && Neighbours.IsOne(other)))
            return (Status.BadRequest, null);
        var ties = m_friendships.Of(id);
        // If 5 has invited 9 and 9 now invites 5, no second invitation arises: the first is
        // accepted. Inviting a friend, or the same player twice, is a success that does nothing.
        if (ties.InvitedBy.Contains(other))
            m_events.Add(() => EndInvite(other, id, Reason.Accepted)); // both want it
        else if (!ties.Friends.Contains(other) && !ties.Invited.Contains(other))
        {
            m_events.Add(() => Invite(id, other));
            m_neighbours?.Consider(id, other);
        }
        return (Status.Success, null);
    }

    /// <summary>Also when the other one has ended it a moment before.</summary>
    private (Status, IMessage?) EndInvite(DeleteFriendInviteCmd command)
    {
        m_events.Add(() => EndInvite(command.InviterUserId, command.RecipientUserId, command.Reason));
        return (Status.Success, null);
    }

    private (Status, IMessage?) Post(long id, CreateChannelMessageCmd command)
    {
        // Parse gives null for anything but a conversation of two, and the sender must be one of
        // them.
        if (Conversations.Parse(command.ChannelId) is not { } two || (two.First != id && two.Second != id)
            || command.Content.Length is 0 or > LONGEST_TEXT)
            return (Status.BadRequest, null);
        long other = two.First == id ? two.Second : two.First;
        if (!m_friendships.Of(id).Friends.Contains(other))
            return (Status.Forbidden, null);
        m_events.Add(() => Say(id, other, command.Content));
        // Hear runs before Say has stored the player's text, which still waits in m_events. A
        // reply said directly from there would stand before the text it answers.
        if (Neighbours.IsOne(other))
            m_neighbours?.Hear(id, other, command.Content);
        return (Status.Success, null);
    }

    /// <summary>
    /// The smaller number is the keeper, as in Say. A channel that can't be parsed is Forbidden
    /// here, while Post calls it a BadRequest.
    /// </summary>
    private (Status, IMessage?) ListMessages(long id, ListChannelMessagesCmd command)
        => Conversations.Parse(command.ChannelId) is { } two && (two.First == id || two.Second == id)
            ? (Status.Success, m_conversations.List(command, two.First)) : (Status.Forbidden, null);

    /// <param name="whose">The account that a command speaks for, which must be the client's own if it is named.</param>
    /// <param name="answer">What is done and said.</param>
    private void Answer<T>(Func<T, long?> whose, Func<long, T, (Status, IMessage?)> answer) where T : IMessage
        => m_answers.Add(typeof(T), (id, request) => whose((T)request) is { } other and not 0 && other != id ? (Status.Forbidden, null) : answer(id, (T)request));

    private void Accept(Socket socket)
    {
        // The callbacks need the link that is only just being made, so the variable exists before
        // it. They find it set because the link starts last, after it has been entered in m_links.
        ServerLink link = null!;
        link = new(m_faults, m_realm.Clock, RATE, payload => link.Post(m_realm.Loop, () => Receive(link, payload)), () => m_realm.Loop.Post(() => Forget(link)));
        m_links.Add(link, null);
        link.Start(socket);
    }

    private void Receive(ServerLink link, byte[] payload)
    {
        if (!m_links.TryGetValue(link, out var account))
            return; // its last words
        // The list isn't emptied after its events have run, so without this they would run again
        // with the next payload.
        m_events.Clear();
        try
        {
            if (account == null)
                SignIn(link, payload);
            else
                Respond(link, account, payload);
        }
        catch (Exception e) when (e is InvalidProtocolBufferException or JsonException or InvalidDataException)
        {
            // Whoever sent it would wait for an answer in vain.
            Log.Warning(nameof(ChatServer), $"A link ends that sent what can't be read: {e.Message}");
            // Forget follows at once, so that friends learn of the end. The return skips whatever
            // events were waiting.
            link.Dispose();
            Forget(link);
            return;
        }
        // Runs over a copy, so that an event may change m_events without breaking the loop.
        foreach (var then in m_events.ToList())
            then();
    }

    private void SignIn(ServerLink link, byte[] payload)
    {
        var account = m_realm.Store.CheckToken(ReadToken(payload));
        // This answer is plain JSON, not a frame. After a failure the link stays open without an
        // account, so its next payload is read as another attempt.
        link.Write(account != null ? "{\"success\":true}"u8.ToArray() : "{\"success\":false,\"errCode\":1}"u8.ToArray());
        if (account == null)
            return;
        // Must be asked before the link gets its account, or it would always be true. Friends hear
        // of the first link of an account, not of further ones.
        bool wasHere = IsHere(account.Id);
        m_links[link] = account;
        if (!m_paces.TryAdd(account.Id, link.Pace))
            link.Pace = m_paces[account.Id];
        if (wasHere)
            return;
        TellFriends(account.Id, new UserPresenceUpdatedEvt { UserId = account.Id });
        TellFriends(account.Id, new UserStatusUpdatedEvt { UserId = account.Id, Status = m_friendships.Of(account.Id).Status });
    }

    private static string ReadToken(byte[] payload)
    {
        // What isn't JSON throws here, and so does JSON without a text as token, such as
        // {"token":5}. Receive ends the link for both, while a token that is merely unknown gets
        // an answer.
        using var json = JsonDocument.Parse(payload);
        return json.RootElement is { ValueKind: JsonValueKind.Object } form && form.TryGetProperty("token", out var token) && token.ValueKind == JsonValueKind.String
            ? token.GetString()! : throw new InvalidDataException("It holds no token.");
    }

    private void Forget(ServerLink link)
    {
        // The link is removed first, so IsHere sees just the others. Friends hear nothing if the
        // link was already forgotten, never signed in, or leaves another one of the account
        // behind.
        if (!m_links.Remove(link, out var account) || account == null || IsHere(account.Id))
            return;
        m_activities.Remove(account.Id);
        TellFriends(account.Id, new UserPresenceUpdatedEvt { UserId = account.Id, Presence = UserPresence.Offline });
    }

    private void Respond(ServerLink link, Account account, byte[] payload)
    {
        var request = Frame.Parser.ParseFrom(payload).Request;
        if (request?.Payload == null)
            throw new InvalidDataException("It holds no request.");
        // The client's number goes back with the answer, which lets it match the two.
        var response = new Response { CorrelationId = request.CorrelationId };
        (response.Status, var data) = Answer(account.Id, request.Payload);
        if (data != null)
            m_faults.Say(data, m_realm.Loop, Write);
        else
            Write(null);

        void Write(IMessage? said)
        {
            response.Payload = said == null ? null : Wrap(said);
            link.Write(new Frame { Response = response }.ToByteArray());
        }
    }

    /// <summary>A command that is known but means nothing here is a success too.</summary>
    private (Status, IMessage?) Answer(long account, Payload payload)
    {
        if (!ProtocolMap.parsers.TryGetValue(payload.Id, out var parser))
            return (Status.BadRequest, null);
        // Stands outside the try: data that can't be parsed ends the link in Receive, while a
        // handler that fails costs only a Failure.
        var message = parser.ParseFrom(payload.Data);
        if (!m_answers.TryGetValue(message.GetType(), out var answer))
            return (Status.Success, null);
        try
        {
            return answer(account, message);
        }
        catch (Exception e)
        {
            Log.Error(nameof(ChatServer), $"{message.GetType().Name} failed: {e}");
            // News that the failed handler had queued must not go out. What it had already changed
            // is not undone.
            m_events.Clear();
            return (Status.Failure, null);
        }
    }

    /// <summary>
    /// A message type needs its entry in ProtocolMap.identifiers before it can be sent.
    /// </summary>
    private static Payload Wrap(IMessage message)
        => new() { Id = ProtocolMap.identifiers[message.GetType()], Data = message.ToByteString() };
}
