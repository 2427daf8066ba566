/*
 * Runs the chat client against a test server whose outgoing messages are changed on their way. A
 * test hands SayOtherwise a function that gets a message and returns what goes out in its place,
 * so an empty list holds the message back. The peers then join through the bench, become friends
 * with Befriend where the test needs it, and act. As client and server move on in frames, results
 * are awaited with Until, or some frames are run before an assertion.
 */
using Channel;
using Corvane.ZEP.Chats;
using Corvane.ZEP.LocalServer;
using FriendInvite;
using Google.Protobuf;
using User;

namespace Game.Tests.Chats;

/// <summary>Chat servers whose habits the protocol leaves open.</summary>
public sealed class OtherServerTests : IDisposable
{
    private readonly ChatBench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    /// <summary>
    /// The last function given replaces the one before, so a test may start with an honest server
    /// and change its habits midway.
    /// </summary>
    private void SayOtherwise(Func<IMessage, IEnumerable<Said>> stranger) => m_bench.Server.Misbehaviour.Stranger = stranger;

    /// <summary>
    /// Needs a guest with no open invitation, as it waits for a count of exactly one and accepts
    /// that. It returns once both sides list each other, so either may speak at once.
    /// </summary>
    private void Befriend(ChatPeer from, ChatPeer to)
    {
        from.Chat.SendInviteTo(to.Name.Serialize(), null);
        m_bench.Until(() => to.Invitations.Count == 1);
        to.Chat.AcceptInvitation(to.Invitations[0]);
        m_bench.Until(() => from.Friends.ContainsKey(to.Name) && to.Friends.ContainsKey(from.Name));
    }

    [Fact]
    public void Messages_may_be_numbered_within_each_conversation()
    {
        // Counted by channel, so the ids of one conversation turn up again in the other.
        var numbers = new Dictionary<string, int>();
        SayOtherwise(m =>
        {
            // It goes out to both.
            if (m is ChannelMessageCreatedEvt { Message: var said })
                said.MessageId = $"{(numbers[said.ChannelId] = numbers.GetValueOrDefault(said.ChannelId) + 1) / 2}";
            return [new(m)];
        });
        var (odo, tamsin, quill) = (m_bench.Join("Odo"), m_bench.Join("Tamsin"), m_bench.Join("Quill"));
        foreach (var friend in new[] { tamsin, quill })
        {
            Befriend(odo, friend);
            Assert.True(friend.Say(odo, "Hello"));
        }
        // A client that knew messages by their id alone would take the second friend's line for a
        // repeat and stay at one.
        m_bench.Until(() => odo.Messages.Count == 2);
    }

    /// <summary>It counts time in another unit, too.</summary>
    [Theory]
    [InlineData(0.001, true)]
    [InlineData(1000, true)]
    [InlineData(1, false)]
    public void What_was_missed_is_seen_where_a_server_always_tells_all(double unit, bool hasTalked)
    {
        int asked = 0;
        var all = new List<ChannelMessage>();
        // Any list the client asks for is swapped for all messages seen so far. The scaled ones
        // are copies, so the stored times keep the server's unit and are not multiplied again at
        // the next request: with 0.001, 5000 becomes 5 each time.
        SayOtherwise(m =>
        {
            if (m is ChannelMessageList list)
            {
                asked++;
                all.AddRange(list.Values.Where(v => !all.Exists(a => a.MessageId == v.MessageId)));
                list.Values.Clear();
                list.Values.Add(all.Select(a => new ChannelMessage(a) { CreatedTimestamp = (long)(a.CreatedTimestamp * unit) }));
            }
            return [new(m)];
        });
        var (odo, tamsin) = (m_bench.Join("Odo"), m_bench.Join("Tamsin"));
        Befriend(odo, tamsin);
        if (hasTalked)
        {
            Assert.True(tamsin.Say(odo, "Yesterday"));
            m_bench.Until(() => odo.Messages.Count == 1);
            // Odo comes back as a new peer, so a line he has already read lies in the history and
            // must not be shown as missed.
            odo.Chat.SceneObject.Destroy();
            m_bench.Frames(200);
            odo = m_bench.Join("Odo");
        }
        odo.Chat.Disconnect();
        m_bench.Frames(200);
        Assert.True(tamsin.Say(odo, "Today"));
        m_bench.Until(() => tamsin.Said.Length == (hasTalked ? 2 : 1));
        odo.Chat.Connect();
        m_bench.Until(() => odo.Messages.Count > 0);
        // Gives a wrongly repeated line time to arrive before the single message is checked.
        m_bench.Frames(100);
        Assert.Equal("Today", Assert.Single(odo.Messages).Text);
        // At least one request proves that the altered list was used; the upper bound catches a
        // client that asks on and on because the answer is always full.
        Assert.InRange(asked, 1, 5);
    }

    [Fact]
    public void A_friend_may_be_introduced_before_the_friendship()
    {
        SayOtherwise(static m => m is FriendInviteDeletedEvt ? [new(m, 0)] : [new(m)]);
        var (odo, tamsin) = (m_bench.Join("Odo"), m_bench.Join("Tamsin"));
        Befriend(odo, tamsin);
        // Befriend waits for the names only, and no frame runs in between, so the statuses must
        // have come with them.
        Assert.Equal(("Available idle", "Available idle"), (odo.Friends[tamsin.Name], tamsin.Friends[odo.Name]));
    }

    /// <summary>The end of an old link may be noticed late.</summary>
    [Fact]
    public void Of_himself_the_player_knows_more_than_the_server()
    {
        // Status changes are withheld and each presence is turned into Offline, so nothing from
        // the server confirms the choice of Busy.
        SayOtherwise(static m => m switch
        {
            UserStatusUpdatedEvt => [],
            UserPresenceUpdatedEvt e => [new(new UserPresenceUpdatedEvt(e) { Presence = UserPresence.Offline })],
            _ => [new(m)],
        });
        var odo = m_bench.Join("Odo");
        odo.Chat.RequestChangeStatus(ChatStatus.Busy);
        m_bench.Frames(30);
        Assert.Equal((ChatStatus.Busy, false), (odo.Status, odo.Chat.WantsToBeAway));
    }

    /// <summary>What the server says to a new link is older, and of a change it may only tell friends.</summary>
    [Fact]
    public void A_status_that_was_chosen_without_a_link_stands()
    {
        var odo = m_bench.Join("Odo");
        odo.Chat.RequestChangeStatus(ChatStatus.Busy);
        m_bench.Frames(30);
        // Only the news of Away is withheld. The server has heard of Busy before, and that must
        // not win over the later choice.
        SayOtherwise(static m => m is UserStatusUpdatedEvt { Status: UserStatus.Away } ? [] : [new(m)]);
        odo.Chat.RequestChangeStatus(ChatStatus.Offline);
        m_bench.Frames(30);
        odo.Chat.RequestChangeStatus(ChatStatus.Away);
        m_bench.Until(() => odo.Chat.IsReady);
        m_bench.Frames(30);
        Assert.Equal(ChatStatus.Away, odo.Status);
    }

    /// <summary>The first link was refused, say.</summary>
    [Fact]
    public void Who_never_had_a_link_gets_one_by_choosing_a_status()
    {
        var account = m_bench.Server.Accounts.CreateGuest("en", "Odo").Account;
        // Built by hand and never told to connect, so the request for a status has to open the
        // link itself.
        var odo = new ChatPeer(m_bench.Server, account.Id, new() { Nickname = "Odo", Tag = account.Tag });
        m_bench.Frames();
        odo.Chat.RequestChangeStatus(ChatStatus.Busy);
        m_bench.Until(() => odo.Chat.IsReady && odo.Status == ChatStatus.Busy);
    }

    [Fact]
    public void Friends_that_are_not_told_at_once_are_asked_for_again()
    {
        int silences = 1;
        // The first list lowers the count to 0 and is dropped, the second lowers it to -1 and
        // passes. Other messages don't touch it, so -1 at the end means exactly two lists.
        SayOtherwise(m => m is FriendList && silences-- > 0 ? [] : [new(m)]);
        m_bench.Join("Odo");
        Assert.Equal(-1, silences);
    }
}
