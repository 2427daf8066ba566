/*
 * Drives sign-ins over TestPeer links against a ServerHost and checks the replies, the accounts
 * behind them and whether the link is ended. xUnit makes a new instance for each test case, so
 * m_server and m_client are fresh every time and Dispose ends them. A test usually prepares
 * m_server.Accounts or m_server.Misbehaviour first, then connects a peer, and last reads the
 * answers in the order in which the server must send them. Tests that need a second link make
 * their own peer and dispose of it themselves.
 */
using Corvane.Connection.Layers;
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.LocalServer;

namespace LocalServer.Tests;

public sealed class SignInTests : IDisposable
{
    private readonly ServerHost m_server = new();
    private readonly TestPeer m_client = new();

    [Fact]
    public async Task A_guest_gets_in_with_either_scheme()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", null);
        Assert.Contains("[GUEST]", guest.Login);
        await m_client.SignIn(m_server, guest.Login, password);

        Assert.Equal(guest.Nickname, m_client.Receive<AuthSuccess>().NickName.Nickname);
        var result = m_client.Receive<SessionCreationResult>();
        Assert.True(result.Success);
        Assert.Null(result.Reconnection);

        // From here on Credentials without a login are enough, so the guest has to be found by his
        // password. Without this switch the same message is refused, as
        // A_password_alone_is_no_login shows.
        m_server.Misbehaviour.TakesPasswordAlone = true;
        using var other = new TestPeer();
        await other.Greet(m_server);
        other.Send(new Corvane.Strell.Auth.Credentials { Password = password });
        other.Receive<AuthSuccess>();
        Assert.True(other.Receive<SessionCreationResult>().Success);

        // One link for each player: the older one is told so.
        Assert.Equal(DisconnectionReason.ReconnectionWithSameUser, m_client.Receive<Disconnection>().Reason);
        // Being told is not enough: the older link must also end, or two links would act for one
        // guest.
        Assert.True(m_client.IsHungUp());
    }

    /// <summary>Who started the server reads all of it anyway; nobody else on this machine does.</summary>
    [Fact]
    public async Task Only_the_key_of_this_run_opens_a_guest_without_his_password()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Mirabel");
        m_server.Accounts.Create("somebody", "secret", nickname: "Ann");
        // A second host runs beside the first and supplies a key that is real but belongs to
        // another run.
        using var before = new ServerHost();
        string key = m_server.HomeKey;
        foreach (bool alone in new[] { false, true })
        {
            m_server.Misbehaviour.TakesPasswordAlone = alone;
            // Near misses of the key: nothing, a blank, another host's key, one sign too few, one
            // too many, and lower case, which is wrong only because the key has capitals in it.
            // The second argument of Assert.False names the guilty value when the test fails.
            foreach (string wrong in new[] { "", " ", before.HomeKey, key[..^1], key + "0", key.ToLowerInvariant(), guest.Login })
                Assert.False(await Enters(guest.Login, wrong), wrong);
            // Here the key is right and the login is not the guest's own: another account by login
            // and by nickname, the guest by nickname only, no login, the bare prefix, and a login
            // that nobody has.
            foreach (string other in new[] { "somebody", "Ann", "Mirabel", "", "[GUEST]", "nobody@example.org" })
                Assert.False(await Enters(other, key), other);
            using var peer = new TestPeer();
            await peer.Greet(m_server);
            // The key without a login is refused in both rounds, even while a password alone would
            // be taken.
            peer.Send(new Corvane.Strell.Auth.Credentials { Password = key });
            Assert.False(peer.Await<SessionCreationResult>().Success);
        }
        m_server.Misbehaviour.TakesPasswordAlone = false;
        // Neither the key nor the guest's login or password may pass as a token.
        foreach (string token in new[] { key, guest.Login, password })
            Assert.Null(m_server.Accounts.CheckToken(token));
        // An unknown login with an ordinary password starts a new account. With the key it was
        // tried twice above and must have left none behind.
        Assert.Null(m_server.Accounts.FindByLogin("nobody@example.org"));

        // The counterpart to the refusals: the same helper gets in with the right pair, so it was
        // the values that failed above and not the way of signing in.
        Assert.True(await Enters(guest.Login, key));
        Assert.True(await Enters(guest.Login, password));
        // After the upgrade the account has a login and a password of its own, and the key must
        // stop opening it.
        m_server.Accounts.Upgrade(guest, "mira@lantern.example", "secret", "Mirabel", "en");
        Assert.False(await Enters("mira@lantern.example", key));

        // Each attempt gets its own link, because the server hangs up after one refusal. Await is
        // used since a successful sign-in brings AuthSuccess before the SessionCreationResult that
        // is wanted here.
        async Task<bool> Enters(string login, string secret)
        {
            using var peer = new TestPeer();
            await peer.SignIn(m_server, login, secret);
            return peer.Await<SessionCreationResult>().Success;
        }
    }

    [Fact]
    public async Task The_server_remembers_which_guest_is_at_home()
    {
        var accounts = m_server.Accounts;
        var (first, second) = (accounts.CreateGuest("en", "Mirabel").Account, accounts.CreateGuest("en", "Corvin").Account);
        Assert.Equal(second.Id, accounts.FindGuest("")!.Id); // the newest, as long as nobody has come
        // The first guest comes, then the second, then the first again, so "who came last" can't
        // be mistaken for "who is newest". In the first round the answer must already change from
        // second to first.
        foreach (var guest in new[] { first, second, first })
        {
            using var peer = new TestPeer();
            await peer.SignIn(m_server, guest.Login, m_server.HomeKey);
            Assert.True(peer.Await<SessionCreationResult>().Success);
            // A guest login that no longer exists leads to the guest who came last, while one that
            // exists leads to its own account, whoever is at home.
            Assert.Equal((guest.Id, second.Id), (accounts.FindGuest("[GUEST]gone")!.Id, accounts.FindGuest(second.Login)!.Id));
        }
        // An upgraded player is no guest any more, and the other guest must not be handed out in
        // his place.
        accounts.Upgrade(first, "mira@lantern.example", "secret", "Mirabel", "en");
        Assert.Null(accounts.FindGuest(first.Login));
        accounts.Welcome(second);
        // Once home is left, an empty login finds nobody, although second was welcomed just
        // before. The fallback to the newest guest from the start of this test must not return.
        accounts.LeaveHome();
        Assert.Null(accounts.FindGuest(""));
    }

    /// <summary>
    /// A question that finds nobody settles that no guest is at home. Without it the last line
    /// would get the newest guest, as the test above shows; after it, a guest made later must not
    /// be taken for one.
    /// </summary>
    [Theory]
    [InlineData("ann@lantern.example")]
    [InlineData("")]
    public void A_guest_from_elsewhere_is_never_taken_for_the_one_at_home(string login)
    {
        var accounts = m_server.Accounts;
        // With a login there is a guest who could wrongly be offered for it; with the empty one
        // there must be no guest yet, or he would be found.
        if (login.Length > 0)
            accounts.CreateGuest("en", "Corvin"); // before anybody has asked
        Assert.Null(accounts.FindGuest(login));
        accounts.CreateGuest("en", "Mirabel");
        Assert.Null(accounts.FindGuest(""));
    }

    [Fact]
    public async Task Whoever_comes_second_is_a_visitor()
    {
        // Both peers live outside the loop, so the first is still linked when the second comes.
        // HasVisitors must be false after the first round and true after the second.
        using var second = new TestPeer();
        foreach (var (peer, name) in new[] { (m_client, "Mirabel"), (second, "Odo") })
        {
            var (guest, password) = m_server.Accounts.CreateGuest("en", name);
            await peer.SignIn(m_server, guest.Login, password);
            Assert.True(peer.Await<SessionCreationResult>().Success);
            Assert.Equal(peer == second, m_server.HasVisitors);
        }
    }

    [Fact]
    public async Task A_password_alone_is_no_login()
    {
        m_server.Accounts.Create("somebody", "secret", nickname: "Ann");
        // Greet stops before any credentials are sent, which lets the test send a message without
        // a login. The password itself is right, so only the missing login can be the cause of the
        // refusal.
        await m_client.Greet(m_server);
        m_client.Send(new Corvane.Strell.Auth.Credentials { Password = "secret" });
        Assert.Equal(AuthenticationError.CredentialsMismatch, m_client.Receive<SessionCreationResult>().Error);
        Assert.True(m_client.IsHungUp());
    }

    [Theory]
    [InlineData("a b")]
    [InlineData("Emberpocket-Bot")] // the computer's
    public async Task A_new_player_chooses_a_nickname_and_keeps_it(string unfit)
    {
        // Nobody has created this account. An unknown login with a password starts a new one, and
        // the server asks for a nickname before it sends AuthSuccess.
        await m_client.SignIn(m_server, "somebody", "secret");
        m_client.Receive<NicknameRequest>();
        m_client.Send(new NicknameResponse { Nickname = unfit, Lang = "fr" });
        var refusal = m_client.Receive<NicknameResult>();
        Assert.False(refusal.Success);
        Assert.Equal(3, refusal.Suggests.Count);
        // The refusal leaves the link open for another answer, and a name that the server suggests
        // must itself be accepted.
        m_client.Send(new NicknameResponse { Nickname = refusal.Suggests[0], Lang = "fr" });
        Assert.True(m_client.Receive<NicknameResult>().Success);
        Assert.Equal("fr", m_client.Receive<AuthSuccess>().Lang);
        Assert.True(m_client.Receive<SessionCreationResult>().Success);

        using var again = new TestPeer();
        await again.SignIn(m_server, "somebody", "secret");
        // The second sign-in goes straight to AuthSuccess, with the chosen name and without
        // another NicknameRequest.
        Assert.Equal(refusal.Suggests[0], again.Receive<AuthSuccess>().NickName.Nickname);
    }

    [Fact]
    public async Task An_upgraded_guest_comes_back_by_his_name()
    {
        var guest = m_server.Accounts.CreateGuest("en", null).Account;
        m_server.Accounts.Upgrade(guest, "mira@lantern.example", "secret", "Mirabel", "en");
        // The nickname serves as login in place of the address, and its case doesn't matter.
        await m_client.SignIn(m_server, "mirabel", "secret");
        Assert.Equal("Mirabel", m_client.Receive<AuthSuccess>().NickName.Nickname);

        using var other = new TestPeer();
        // A nickname that is taken must not start a new account when the password is wrong.
        await other.SignIn(m_server, "Mirabel", "wrong");
        Assert.Equal(AuthenticationError.CredentialsMismatch, other.Receive<SessionCreationResult>().Error);
    }

    /// <summary>Pasting and completion bring blanks along, and keyboards write a letter as one sign or as two.</summary>
    [Theory]
    [InlineData("andré@lantern.example", "andré@lantern.example ")]
    [InlineData("andré@lantern.example", "\tAndre\u0301@lantern.example")]
    [InlineData("andré@lantern.example ", "andré@lantern.example")]
    public async Task A_login_is_the_same_with_blanks_around_it(string made, string typed)
    {
        long id = m_server.Accounts.Create(made, "secret", nickname: "André")!.Id;
        await m_client.SignIn(m_server, typed, "secret");
        // The tag is the account's id with at least four digits, so 7 gives "0007". Equal tags
        // prove that the typed login found the account made above; a login taken as unknown would
        // bring a NicknameRequest instead.
        Assert.Equal($"{id:D4}", m_client.Receive<AuthSuccess>().NickName.Tag);
    }

    [Fact]
    public async Task A_wrong_password_is_refused()
    {
        m_server.Accounts.Create("somebody", "secret", nickname: "Ann");
        await m_client.SignIn(m_server, "somebody", "wrong");
        Assert.Equal(AuthenticationError.CredentialsMismatch, m_client.Receive<SessionCreationResult>().Error);
        Assert.Equal(DisconnectionReason.AuthenticationError, m_client.Receive<Disconnection>().Reason);
        m_client.SendCredentials("somebody", "secret"); // a guess a link, not hundreds
        // Even the right password gets no answer on this link any more, so waiting for one has to
        // time out.
        Assert.Throws<TimeoutException>(() => m_client.Await<AuthSuccess>());
        Assert.True(m_client.IsHungUp());
    }

    [Fact]
    public async Task Who_sends_passwords_without_end_holds_nobody_up()
    {
        const int SENT = 400;
        using var player = new TestPeer();
        // This player is signed in before the flood begins and must still be served while it goes
        // on.
        await player.SignIn(m_server);
        m_server.Accounts.Create("somebody", "secret"); // has no name yet, so each of these is answered
        await m_client.SignIn(m_server, "somebody", "secret");
        for (int i = 0; i < SENT; i++)
            m_client.SendCredentials("somebody", "secret");
        player.LoadAccount();
        int answered = 0;
        // Poll gives null when no more answers come. At least one is expected, but at most 200 for
        // the 400 sent: the server has to stop answering long before the end.
        while (m_client.Poll() != null)
            answered++;
        Assert.InRange(answered, 1, SENT / 2);
    }

    [Fact]
    public async Task Who_does_not_name_his_version_is_sent_away()
    {
        // Connect only opens the link. The request for encryption then comes without the
        // VersionsUsed that has to precede it.
        await m_client.Connect(m_server.Game.Port);
        m_client.Send(new EncryptionDetailsRequest());
        Assert.Equal(DisconnectionReason.NoVersion, m_client.Receive<Disconnection>().Reason);
    }

    [Theory]
    [InlineData(SignInStep.Accepted)]
    [InlineData(SignInStep.VersionsReceived)]
    [InlineData(SignInStep.SchemesOffered)]
    [InlineData(SignInStep.KeySent)]
    public async Task Hangs_up_where_it_is_asked_to(SignInStep step)
    {
        m_server.Misbehaviour.HangsUpAt = step;
        // A server that hangs up on accepting may do so while Connect is still at work, and that
        // counts as passed. At the other steps the filter lets the exception through and the test
        // fails.
        try
        {
            await m_client.Connect(m_server.Game.Port);
        }
        catch (UnableToConnectException) when (step == SignInStep.Accepted)
        {
            // It was faster than the client.
            return;
        }
        // Both messages go out without waiting for answers, which is enough to bring the server to
        // the last of the steps. For the earlier ones they go to a link that may already be gone,
        // and sending must bear that.
        m_client.Send(new VersionsUsed(), "strell:proxy");
        m_client.Send(new EncryptionDetailsRequest());
        Assert.True(m_client.IsHungUp());
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(30, 0)]
    [InlineData(5, 7)]
    public async Task Delayed_and_cut_frames_arrive_whole(int delay, int piece)
    {
        // Set before the sign-in, so that the handshake is delayed and cut as well. The cases are
        // pieces of 1 without delay, a delay without cutting, and both together.
        m_server.Misbehaviour.Delay = TimeSpan.FromMilliseconds(delay);
        m_server.Misbehaviour.PieceSize = piece;
        await m_client.SignIn(m_server);
        // Each message carries its place from 0 to 19, so a lost, doubled or swapped frame shows
        // up as a wrong number.
        for (uint i = 0; i < 20; i++)
            m_server.Game.Broadcast(new Uuid { HighBits = i });
        for (uint i = 0; i < 20; i++)
            Assert.Equal(i, m_client.Receive<Uuid>().HighBits);
    }

    [Fact]
    public async Task A_closed_port_opens_again()
    {
        m_server.Game.Close();
        // Which exception comes is left open; only that no link is made counts.
        await Assert.ThrowsAnyAsync<Exception>(() => m_client.Connect(m_server.Game.Port));
        m_server.Game.Reopen();
        using var later = new TestPeer();
        await later.SignIn(m_server);
        m_server.Game.DropAll();
        Assert.True(later.IsHungUp());
    }

    [Fact]
    public async Task Rubbish_ends_the_link_and_nothing_else()
    {
        await m_client.Connect(m_server.Game.Port);
        m_client.SendBytes([1, 2, 3]);
        Assert.True(m_client.IsHungUp());
        using var other = new TestPeer();
        // The server must still take a whole sign-in after it has dropped the first link.
        await other.SignIn(m_server);
    }

    /// <summary>
    /// xUnit calls this after each test case, also after one that failed.
    /// </summary>
    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    /// <summary>What is said late comes behind the rest, and the accounts that are kept stay as they are.</summary>
    [Fact]
    public async Task A_stranger_says_things_otherwise()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", null);
        var said = new List<string>();
        // The function gets each message the server is about to send and returns what goes out in
        // its place: here AuthSuccess late, the result twice and the rest unchanged.
        m_server.Misbehaviour.Stranger = message =>
        {
            said.Add(message.Descriptor.Name);
            // The message is changed in place. The check of guest.Nickname below makes sure that
            // this doesn't reach the account.
            if (message is AuthSuccess success)
                success.NickName.Nickname = "Somebody";
            return message switch
            {
                AuthSuccess => [new(message, 0)],
                SessionCreationResult => [new(message), new(message)],
                _ => [new(message)],
            };
        };
        await m_client.SignIn(m_server, guest.Login, password);
        // AuthSuccess is normally first; held back, it must arrive behind both copies of the
        // result.
        m_client.Receive<SessionCreationResult>();
        m_client.Receive<SessionCreationResult>();
        Assert.Equal("Somebody", m_client.Receive<AuthSuccess>().NickName.Nickname);
        Assert.NotEqual("Somebody", guest.Nickname);
        // One call for each of the two messages: the copy that the function adds must not be
        // passed to it again.
        Assert.Equal(2, said.Count(static s => s is nameof(AuthSuccess) or nameof(SessionCreationResult)));
    }
}
