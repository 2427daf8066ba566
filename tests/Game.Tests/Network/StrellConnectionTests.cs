/*
 * Drives StrellConnection over a fake transport, so that each test decides when the link opens,
 * speaks, refuses or closes. The connection is a plain object here: it hands on events and
 * messages only when Frames calls its Update. Events and accepted messages go into m_heard as
 * words, and what the connection sends is read from the transport's Written. Covered are the order
 * and holding back of messages, the ways an opening can end, the link-level login, heartbeats and
 * pings.
 */
using Corvane.Connection;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

public sealed class StrellConnectionTests : IDisposable
{
    /// <summary>
    /// One message per frame lets a test count frames to know how far the connection has read.
    /// Messages that no processor accepts are kept for a later one.
    /// </summary>
    private static readonly ConnectionSettings s_game = new()
    {
        Label = "game",
        GatherPingStatistics = true,
        MaxMessagePerFrame = 1,
        StashUnprocessedMessages = true,
    };

    /// <summary>
    /// With 60 frames a second, the delay of 2 passes after 120 frames.
    /// </summary>
    private static readonly ConnectionSettings s_chat = new() { Label = "chat", HeartbeatDelay = 2 };

    private readonly Bench m_bench = new();
    private readonly FakeTransport m_transport = new();
    private readonly List<string> m_heard = [];

    public void Dispose() => m_bench.Dispose();

    /// <summary>As a plain object, whose owner calls it each frame.</summary>
    private StrellConnection<string, string> Make(ConnectionSettings settings, IStrellCredentialsProvider? credentials = null)
    {
        var connection = new StrellConnection<string, string>(m_transport, new WordCodec(), credentials, settings);
        // All events share one list with the messages, so a test can compare their order among
        // each other.
        connection.OnConnectionOpened += () => m_heard.Add("open");
        connection.OnConnectionClosed += info => m_heard.Add(info.GetType().Name);
        connection.OnOpenConnectionFailed += error => m_heard.Add(error switch
        {
            ConnectionInterruptedError interrupted => $"interrupted {interrupted.disconnectionInfo.GetType().Name}",
            StrellConnectionError refused => refused.error.ToString(),
            NetworkConnectionError network => network.exception.Message,
            _ => "?",
        });
        return connection;
    }

    /// <summary>
    /// Returns after one frame, with "open" already in m_heard; tests that compare only messages
    /// clear the list first.
    /// </summary>
    private StrellConnection<string, string> Open(ConnectionSettings settings)
    {
        var connection = Make(settings);
        connection.Connect("host", 1, false);
        m_transport.Open();
        Frames(connection);
        return connection;
    }

    private void Frames(StrellConnection<string, string> connection, int count = 1)
    {
        for (int i = 0; i < count; i++)
        {
            // The bench moves the clock before the connection looks at it, so each Update sees the
            // time of its own frame.
            m_bench.Frames();
            connection.Update();
        }
    }

    /// <summary>
    /// Makes a processor that takes a message if it occurs in the accepted text: "ab" takes "a" and
    /// "b". Returning false leaves the message to others. Each call makes a new delegate, so a test
    /// that wants to unregister one has to keep it.
    /// </summary>
    private MessageProcessor<string> Hear(string name, string accepted) => message =>
    {
        bool accepts = accepted.Contains(message, StringComparison.Ordinal);
        if (accepts)
            m_heard.Add(name + message);
        return accepts;
    };

    [Fact]
    public void A_message_that_is_faster_than_the_news_of_the_opening_is_kept()
    {
        var connection = Make(s_game);
        connection.Register(Hear("", "a"));
        connection.Connect("host", 1, false);
        // A second Connect is refused while the first is still under way.
        Assert.Throws<InvalidOperationException>(() => connection.Connect("host", 1, false));
        // The message arrives before the transport reports its opening. It must stay unread for
        // three frames and then follow "open" within a single frame.
        m_transport.Say("a");
        Frames(connection, 3);
        Assert.Empty(m_heard);
        m_transport.Open();
        Frames(connection);
        Assert.Equal(["open", "a"], m_heard);
    }

    [Fact]
    public void Messages_that_nobody_takes_wait_for_somebody_new_and_keep_their_order()
    {
        var connection = Open(s_game);
        m_heard.Clear();
        connection.Register(Hear("1", "ab"));
        // The five messages take five frames. The processor takes a and b, while x, y and x are
        // held in that order.
        m_transport.Say("x", "a", "y", "b", "x");
        Frames(connection, 10);
        Assert.Equal(["1a", "1b"], m_heard);

        m_transport.Say("a");
        // Held messages go to the newcomer before the fresh "a", one each frame, so four frames
        // give 2x, 2y, 2x and then a. Both processors accept a, and the one registered last hears
        // it first.
        connection.Register(Hear("2", "xya"));
        Frames(connection);
        Assert.Equal("2x", m_heard[^1]);
        Frames(connection, 3);
        Assert.Equal(["1a", "1b", "2x", "2y", "2x", "2a", "1a"], m_heard);
    }

    [Fact]
    public void Messages_that_nobody_ever_takes_do_not_pile_up()
    {
        LoggedErrors.Expect("nobody takes it");
        var connection = Open(s_game);
        // Of 1005 messages the first one still there is number 5, so the oldest five have gone and
        // 1000 are kept. The 1010 frames suffice to go through them at one a frame.
        for (int i = 0; i < 1005; i++)
            m_transport.Say($"{i}");
        Frames(connection, 1010);
        int first = -1;
        connection.Register(message =>
        {
            first = first < 0 ? int.Parse(message) : first;
            return true;
        });
        Frames(connection);
        Assert.Equal(5, first);
    }

    [Fact]
    public void Processors_come_and_go_during_a_message()
    {
        LoggedErrors.Expect("A handler fails");
        var connection = Open(s_chat);
        m_heard.Clear();
        var old = Hear("old ", "ab");
        connection.Register(old);
        connection.Register(message =>
        {
            // This processor runs first, as the last one registered. The old one it removes no
            // longer hears "a", and the new one it adds hears nothing before the next message.
            connection.Unregister(old);
            connection.Register(Hear("new ", "ab"));
            throw new InvalidOperationException("A handler fails.");
        });
        m_transport.Say("a");
        Frames(connection);
        Assert.Empty(m_heard);
        // The failing processor is still registered and adds another "new" one, but that one comes
        // too late for "b", so "new b" is heard once.
        m_transport.Say("b");
        Frames(connection);
        Assert.Equal(["new b"], m_heard);
    }

    [Fact]
    public void The_last_words_are_heard_before_the_closure()
    {
        var connection = Open(s_game);
        connection.Register(Hear("", "ab"));
        m_transport.Say("a", "b");
        // The closure arrives while both messages are still unread. At one message a frame they
        // need two frames, and the closure may be told only after them.
        m_transport.CloseAbruptly();
        // Written to a link that is already closed: it must neither throw nor reach the transport.
        connection.Write("lost");
        Frames(connection, 3);
        Assert.Equal(["open", "a", "b", nameof(NetworkDisconnectionInfo)], m_heard);
        Assert.Equal(["closed"], m_transport.Written);
    }

    [Fact]
    public void An_opening_that_was_given_up_does_not_touch_the_next()
    {
        var connection = Make(s_game);
        connection.Connect("host", 1, false);
        connection.Disconnect();
        // No frame passes between giving up and connecting again, so the interruption of the first
        // attempt is not reported, and m_heard ends with "open" alone.
        connection.Connect("host", 1, false);
        // The first opening succeeds late. Its link is closed and the second attempt goes on
        // connecting.
        m_transport.Open(0);
        Frames(connection, 3);
        Assert.Equal(Status.Connecting, connection.Status);
        m_transport.Open();
        Frames(connection, 3);
        Assert.Equal(["open"], m_heard);
        Assert.Equal(["closed"], m_transport.Written);
    }

    [Fact]
    public void Every_end_is_told_once_with_its_reason()
    {
        var connection = Make(s_game);
        connection.Connect("host", 1, false);
        m_transport.Refuse();
        Frames(connection, 2);
        connection.Connect("host", 1, false);
        // Given up before it opened, so this counts as a failed opening and not as a closure.
        connection.Disconnect();
        Frames(connection, 2);
        connection.Connect("host", 1, false);
        m_transport.Open();
        Frames(connection);
        connection.DisconnectByServer(5);
        // The server's closure came first and keeps its reason; the second call adds no event.
        connection.Disconnect();
        Frames(connection, 2);
        Assert.Equal(["refused", "interrupted ClientDisconnectionInfo", "open", nameof(ServerDisconnectionInfo)], m_heard);
    }

    /// <summary>
    /// A success opens the link, and a readable refusal is reported by its error. A code that is no
    /// whole number, a text that is no JSON and a link that closes all end as a network
    /// interruption.
    /// </summary>
    [Theory]
    [InlineData("{\"success\":true}", "open")]
    [InlineData("{\"success\":false,\"errCode\":12}", "NickNameRequired")]
    [InlineData("{\"success\":false,\"errCode\":1.5}", "interrupted NetworkDisconnectionInfo")]
    [InlineData("nonsense", "interrupted NetworkDisconnectionInfo")]
    [InlineData(null, "interrupted NetworkDisconnectionInfo")]
    public void A_link_level_login_comes_first(string? verdict, string heard)
    {
        LoggedErrors.Expect("NickNameRequired", "The verdict on the login can't be read");
        var login = new Login();
        var connection = Make(s_chat, login);
        connection.Connect("host", 1, false);
        Frames(connection);
        // The transport is not touched until the credentials have arrived.
        Assert.Equal(0, m_transport.Openings);
        login.Source.SetResult(login);
        Frames(connection);
        m_transport.Open();
        Frames(connection);
        // The login message goes out as soon as the link is open, before "open" is told.
        Assert.Equal(["0who"], m_transport.Written);
        if (verdict == null)
            m_transport.CloseAbruptly();
        else
            m_transport.Say(verdict);
        // Ends with the first word heard and gives up after 100 tries, so a missing verdict fails
        // the assertion instead of hanging the test.
        for (int i = 0; i < 100 && m_heard.Count == 0; i++)
        {
            Thread.Sleep(1); // the verdict is handed over by another thread
            Frames(connection);
        }
        Assert.Equal([heard], m_heard);
    }

    [Fact]
    public void A_verdict_that_never_comes_ends_the_opening()
    {
        var login = new Login();
        login.Source.SetResult(login);
        var connection = Make(s_chat, login);
        connection.Connect("host", 1, false);
        Frames(connection);
        m_transport.Open();
        // Nine seconds of game time are still within the limit, eleven are beyond it.
        Frames(connection, 9 * 60);
        Assert.Equal(Status.Connecting, connection.Status);
        Frames(connection, 2 * 60);
        Assert.Equal((Status.Disconnected, "interrupted NetworkDisconnectionInfo"), (connection.Status, Assert.Single(m_heard)));
    }

    /// <summary>A server that sends faster than the game reads has to wait; nothing is lost.</summary>
    [Fact]
    public void What_waits_for_the_game_is_bounded()
    {
        const int COUNT = 100_000;
        var connection = Open(s_chat);
        int received = 0, sent = 0;
        var receiving = new Thread(() =>
        {
            // Only this thread changes sent. The volatile write and read let the test follow its
            // progress while Say is holding it back.
            for (; sent < COUNT; Volatile.Write(ref sent, sent + 1))
                m_transport.Say("a");
        });
        receiving.Start();
        Thread.Sleep(500);
        // No frame is pumped in this half second, so the sender must have come to a stop long
        // before the end.
        Assert.InRange(Volatile.Read(ref sent), 1, COUNT / 2);
        // Counts the message and accepts it, as the count is above zero after the increment.
        connection.Register(_ => ++received > 0);
        // At most 10,000 frames for 100,000 messages, so at least ten a frame must be read on
        // average. The pause gives the sender time to refill.
        for (int i = 0; i < 10_000 && received < COUNT; i++)
        {
            Frames(connection);
            Thread.Sleep(1);
        }
        Assert.Equal(COUNT, received);
        receiving.Join();
    }

    [Fact]
    public void Who_gives_up_while_the_credentials_are_fetched_opens_no_socket()
    {
        var login = new Login();
        var connection = Make(s_chat, login);
        connection.Connect("host", 1, false);
        connection.Disconnect();
        // The credentials arrive after Disconnect, and this late result must not start an opening.
        login.Source.SetResult(login);
        Frames(connection, 3);
        Assert.Equal(0, m_transport.Openings);
        Assert.Equal(["interrupted ClientDisconnectionInfo"], m_heard);
    }

    [Fact]
    public void An_idle_link_gives_signs_of_life()
    {
        var connection = Open(s_chat);
        // One frame short of the two seconds, so nothing is sent yet. The next 125 frames pass the
        // marks of two and four seconds.
        Frames(connection, 119);
        Assert.Empty(m_transport.Written);
        Frames(connection, 120 + 5);
        Assert.Equal(["3", "3"], m_transport.Written);
        for (int i = 0; i < 5; i++)
        {
            connection.Write("a");
            // Writing once a second never leaves the link idle for two, so no further "3" appears
            // between the messages.
            Frames(connection, 60);
        }
        Assert.Equal(["3", "3", "0a", "0a", "0a", "0a", "0a"], m_transport.Written);
    }

    [Fact]
    public void Pings_are_measured_and_answered()
    {
        var connection = Open(s_game);
        Assert.Null(connection.GetLastPingDuration());
        // A ping from the other side is answered at once, without a frame, and with the same
        // content.
        m_transport.Receive(1, "hello");
        Assert.Equal(["2hello"], m_transport.Written);
        // A ping is due about every three seconds, and 181 frames are just over that. Three pings
        // and the answer above make four entries.
        Frames(connection, 3 * 181);
        Assert.Equal(4, m_transport.Written.Count);
        // The first character is the kind of the message; the rest is sent back as the other side
        // would do it.
        foreach (string ping in m_transport.Written[1..])
            m_transport.Receive(2, ping[1..]);
        Assert.InRange(connection.GetLastPingDuration()!.Value, 0, 10_000);
        Assert.Equal(connection.GetAveragePing(1), connection.GetLastPingDuration());
        Assert.NotNull(connection.GetMaxPingDuration());
        Assert.Null(connection.GetAveragePing(0));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_who_has_answered_pings_is_missed_when_he_is_silent(bool answers)
    {
        var connection = Open(s_game);
        Frames(connection, 181);
        // Answers only the first ping. The five that follow stay unanswered in both cases, and the
        // link is closed only for a side that has answered before.
        if (answers)
            m_transport.Receive(2, m_transport.Written[^1][1..]);
        m_transport.OnConnectionClosed += () => m_heard.Add("silent");
        Frames(connection, 5 * 181);
        Assert.Equal(answers, m_heard.Contains("silent"));
    }

    [Fact]
    public void Held_back_messages_come_first()
    {
        LoggedErrors.Expect("Unable to deserialize");
        // Messages are held from the start, even though a processor is registered that would take
        // them.
        var connection = Open(s_game with { StashMessagesOnStart = true, MaxMessagePerFrame = 3 });
        connection.Register(Hear("", "abcde"));
        m_transport.Say("a", "b", "?", "c", "d");
        Frames(connection, 5);
        Assert.Equal(["open"], m_heard);
        connection.UnstashMessages();
        m_transport.Say("e");
        // The first frame brings a, b and c: the unreadable "?" is logged and skipped, and does
        // not use up one of the three places. The later "e" stays behind the held messages.
        Frames(connection);
        Assert.Equal(["open", "a", "b", "c"], m_heard);
        Frames(connection);
        Assert.Equal(["open", "a", "b", "c", "d", "e"], m_heard);
    }

    /// <summary>
    /// Provider and credentials in one object. The task stays open until the test completes Source,
    /// which lets it choose when, or whether, the credentials arrive.
    /// </summary>
    private sealed class Login : IStrellCredentialsProvider, IStrellCredentials
    {
        public TaskCompletionSource<IStrellCredentials> Source { get; } = new();

        public Task<IStrellCredentials> GetCredentials() => Source.Task;

        public string CreateMessage() => "who";
    }
}
