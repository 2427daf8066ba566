/*
 * Starts a real ServerHost on a temporary folder and speaks to it over its ports, mostly as a game
 * client through TestPeer, to see what it keeps, refuses and sends. The constructor makes a first
 * server; tests that need another clock or service, or want to see what was stored, dispose it and
 * put a new one on the same folder into m_server, so that Dispose ends the one that runs last. A
 * client signs in before it sends commands, and takes the answers off in the order in which they
 * come.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using Corvane.Connection;
using Corvane.Strell;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Protocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;
using FriendInvite;
using Google.Protobuf;
using Microsoft.Data.Sqlite;
using Transport;
using User;

namespace LocalServer.Tests;

public sealed class ServiceTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    private readonly string m_folder = Directory.CreateTempSubdirectory("server-").FullName;
    private readonly TestPeer m_client = new();
    /// <summary>
    /// Not readonly, because tests replace it. They dispose the old one first, since both would use
    /// the same accounts.db.
    /// </summary>
    private ServerHost m_server;

    /// <summary>
    /// xUnit makes a new object for each test, so each begins with an empty folder, and account 1
    /// is the first made in that test.
    /// </summary>
    public ServiceTests()
    {
        m_server = new(new() { DataFolder = m_folder });
    }

    [Fact]
    public async Task Accounts_and_preferences_outlive_the_server()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", null);
        await m_client.SignIn(m_server, guest.Login, password);
        // Two messages follow the sign-in. They are taken off here so that Change meets the answer
        // to its own command.
        m_client.ReceiveBytes();
        m_client.ReceiveBytes();
        Change(new() { LastSelectedDeckId = new Uuid { HighBits = 5 }, SelectedDecksByGod = { Deck(1, 10), Deck(2, 20) } });
        // Names god 2 alone and no last deck, to show that a change is merged into what is there:
        // 20 becomes 21, while the 10 for god 1 and the 5 above stay.
        Change(new() { SelectedDecksByGod = { Deck(2, 21) } });

        m_server.Dispose();
        m_server = new(new() { DataFolder = m_folder });
        using var later = new TestPeer();
        await later.SignIn(m_server, guest.Login, password);
        later.ReceiveBytes();
        later.ReceiveBytes();
        later.Send(new GetPlayerInitialDataCmd(), PLAYERS);
        var account = later.Receive<PlayerAccountLoadedEvent>();

        Assert.Equal((guest.Nickname, "GUEST", guest.Id), (account.NickName.Nickname, account.AccountType, account.AccountId));
        Assert.NotNull(account.SeasonRank);
        Assert.Equal(5u, account.ClientPrefs.LastSelectedDeckId.HighBits);
        Assert.Equal([Deck(1, 10), Deck(2, 21)], account.ClientPrefs.SelectedDecksByGod);

        static ClientPreferences.Types.SelectedDecksByGod Deck(int god, ulong deck)
            => new() { God = god, LastSelectedDeck = new() { HighBits = deck } };

        // Waits for the answer, so the change is done before the next one is sent or the server is
        // disposed.
        void Change(ClientPreferences changes)
        {
            m_client.Send(new UpdateClientPrefsCmd { PrefChanges = changes }, PLAYERS);
            Assert.True(m_client.Receive<UpdateClientPrefsEvent>().Success);
        }
    }

    /// <summary>Who played with others may start the game anew: they know no other ports than the old ones.</summary>
    [Fact]
    public void A_server_with_a_port_of_its_own_is_found_again()
    {
        // Below those that the system gives to whoever asks for any.
        var options = new ServerOptions { AddressPort = Random.Shared.Next(20000, 30000) };
        (int Game, int Chat, string Web) before;
        // Disposed at the end of the block, which frees the ports for the second server with the
        // same options.
        using (var server = new ServerHost(options))
            before = (server.Game.Port, server.Chat.Port, server.WebApi.Address);
        using (var server = new ServerHost(options))
            Assert.Equal(before, (server.Game.Port, server.Chat.Port, server.WebApi.Address));

        // One that is taken keeps nobody from playing.
        using var taken = new TcpListener(IPAddress.Loopback, before.Game);
        taken.Start();
        using var other = new ServerHost(options);
        Assert.NotEqual(before.Game, other.Game.Port);
    }

    [Fact]
    public void Only_their_owner_reads_the_accounts()
    {
        // Windows has no such file modes, and File.GetUnixFileMode throws there.
        if (OperatingSystem.IsWindows())
            return;
        m_server.Dispose();
        string folder = Path.Combine(m_folder, "open");
        Directory.CreateDirectory(folder);
        // Folder and file exist beforehand with the usual modes, so the server has to narrow what
        // it finds and not only what it creates.
        File.WriteAllText(Path.Combine(folder, "accounts.db"), "");
        using var server = new ServerHost(new() { DataFolder = folder });
        // Writing makes SQLite put its -wal and -shm files beside the database, and these must be
        // closed to others too.
        server.Accounts.Create("somebody", "secret");
        Assert.Equal(["accounts.db", "accounts.db-shm", "accounts.db-wal"], Directory.GetFiles(folder).Select(Path.GetFileName).Order());
        foreach (string file in Directory.GetFiles(folder))
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(folder));
    }

    [Fact]
    public async Task What_fails_changes_nothing_and_ends_the_link()
    {
        LoggedErrors.Expect("as wanted");
        m_server.Dispose();
        // Failing gets a function and not the server, which doesn't exist yet when Failing is
        // made; m_server is read when the command comes.
        m_server = new(new() { DataFolder = m_folder, MoreServices = [new Failing(() => m_server)] });
        await m_client.SignIn(m_server);
        m_client.Send(new CheatingDrawCardCmd(), "zep-games");
        Assert.Equal("SERVER_FAILED", m_client.Await<FatalError>().Id);
        // Failing has saved 7 by then, so 0 shows that the write was undone.
        Assert.Equal(0u, m_server.Accounts.Load<BalanceEvent>(m_server.Accounts.Find(1)!).Zubel);
        // What was undone mustn't take later writes with it: this account is made afterwards and
        // must still be there when a new server opens the folder.
        Assert.NotNull(m_server.Accounts.Create("somebody", "secret"));
        m_server.Dispose();
        m_server = new(new() { DataFolder = m_folder });
        Assert.NotNull(m_server.Accounts.FindByLogin("somebody"));
    }

    [Fact]
    public async Task A_record_that_cant_be_read_costs_only_itself()
    {
        LoggedErrors.Expect("PlayerAccountLoadedEvent of account 1 can't be read");
        LoggedErrors.Expect("The accounts were damaged"); // the record has no checksum
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        // The record is written past the server, which must have closed the database first.
        // Pooling=False lets go of the file as soon as the connection is disposed, before the next
        // server opens it.
        m_server.Dispose();
        using (var database = new SqliteConnection($"Data Source={Path.Combine(m_folder, "accounts.db")};Pooling=False"))
        {
            database.Open();
            using var command = database.CreateCommand();
            command.CommandText = "INSERT INTO records (account, kind, data) VALUES (1, 'com.corvane.zep.PlayerAccountLoadedEvent', x'FFFFFF')";
            command.ExecuteNonQuery();
        }
        m_server = new(new() { DataFolder = m_folder });
        await m_client.SignIn(m_server, guest.Login, password);
        m_client.Await<SessionCreationResult>();
        Assert.Equal(500, m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels);
    }

    [Fact]
    public async Task What_no_client_could_read_is_not_sent()
    {
        LoggedErrors.Expect("too much for one frame");
        await m_client.SignIn(m_server);
        var account = m_server.Accounts.Find(1)!;
        // Each uint.MaxValue takes at least 4 bytes on the wire, so 20,000 of them come to 80,000
        // or more, which one frame can't hold. The client gets a short error instead.
        m_server.Accounts.Save(account, new ListCollectionCardsEvent { NewCards = { Enumerable.Repeat(uint.MaxValue, 20_000) } });
        m_client.Send(new ListCollectionCardsCmd(), PLAYERS);
        Assert.Equal("SERVER_FAILED", m_client.Receive<FatalError>().Id);
    }

    [Fact]
    public async Task Whoever_is_online_at_midnight_gets_new_quests()
    {
        // 200 ms before midnight. Clock replaces only GetUtcNow, so a timer made from it still
        // runs in real time, and one set for midnight ends after about 200 ms.
        var clock = new Clock { Now = new(2026, 5, 1, 23, 59, 59, 800, TimeSpan.Zero) };
        m_server.Dispose();
        m_server = new(new() { DataFolder = m_folder, Clock = clock, Seed = 1 });
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
        // Now it is 00:00:00.800 of the next day. The clock doesn't run by itself, so without this
        // step the server would still find the old day.
        clock.Now = clock.Now.AddSeconds(1);
        var quests = m_client.Await<UpdatePlayerQuestEvent>();
        Assert.Equal((UpdatePlayerQuestEvent.Types.UpdateReason.Init, true), (quests.Reason, quests.DailyResetAvailable));
    }

    [Fact]
    public async Task Each_day_brings_quests_and_one_can_be_exchanged()
    {
        var clock = new Clock();
        m_server.Dispose();
        m_server = new(new() { DataFolder = m_folder, Clock = clock, Seed = 1 });
        await m_client.SignIn(m_server);
        var first = Load();
        var dailies = Dailies(first);
        Assert.Equal((3, true, false), (dailies.Count, first.DailyResetAvailable, first.QuestInfos.Any(q => q.Seen)));
        Assert.Contains(first.QuestInfos, q => q.QuestId == 10);

        m_client.Send(new MarkQuestAsSeenCmd { QuestsUuid = { dailies[0] } }, PLAYERS);
        Assert.Equal(dailies[0], Assert.Single(m_client.Receive<UpdatePlayerQuestEvent>().QuestInfos, q => q.Seen).QuestId);
        // Of three requests only the middle one is granted, and the refused ones bring no quest
        // event. So the next two answers belong to dailies[1]: first the new quest, then the
        // removal of the old one.
        m_client.Send(new ResetQuestCmd { QuestUuid = 10 }, PLAYERS); // only those of the day
        m_client.Send(new ResetQuestCmd { QuestUuid = dailies[1] }, PLAYERS);
        m_client.Send(new ResetQuestCmd { QuestUuid = dailies[2] }, PLAYERS); // only one a day
        var exchanged = m_client.Receive<UpdatePlayerQuestEvent>();
        Assert.Equal([dailies[1]], m_client.Receive<RemoveQuestEvent>().QuestUuid);
        Assert.DoesNotContain(Assert.Single(exchanged.QuestInfos).QuestId, dailies);

        dailies[1] = exchanged.QuestInfos[0].QuestId;
        var again = Load();
        Assert.Equal((false, true), (again.DailyResetAvailable, again.QuestInfos.Any(q => q.Seen)));
        Assert.Equal(dailies.Order(), Dailies(again));
        clock.Now = clock.Now.AddDays(1);
        Assert.True(Load().DailyResetAvailable);

        UpdatePlayerQuestEvent Load()
        {
            return m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().First();
        }

        // The quests of the day have ids up to 7 here, which leaves out 10, the one that can't be
        // exchanged.
        static List<uint> Dailies(UpdatePlayerQuestEvent quests) => [.. quests.QuestInfos.Select(q => q.QuestId).Where(q => q <= 7).Order()];
    }

    [Fact]
    public async Task What_is_sent_to_the_wrong_service_is_lost()
    {
        LoggedErrors.Expect("it belongs to");
        await m_client.SignIn(m_server);
        // A command for the players' service under the name of the games: it is logged and not
        // answered. The next one is, which shows that the link is still open.
        m_client.Send(new GetPlayerInitialDataCmd(), "zep-games");
        m_server.Misbehaviour.AccountError = new() { HighBits = 1 };
        m_client.Send(new GetPlayerInitialDataCmd(), PLAYERS);
        Assert.Equal(1u, m_client.Receive<PlayerAccountLoadingErrorEvent>().Error.HighBits);
    }

    [Fact]
    public async Task Pings_come_back()
    {
        await m_client.SignIn(m_server);
        m_client.Ping([1, 2, 3]);
        Assert.Equal([1, 2, 3], m_client.ReceiveBytes());
    }

    [Fact]
    public async Task The_chat_takes_a_token_and_knows_no_friends()
    {
        await m_client.SignIn(m_server);
        m_client.Send(new ShopApiKeyCmd { Lang = "en" }, PLAYERS);
        // The key that the signed-in game client gets is the token that the chat accepts; any
        // other text, as the stranger's, is turned down.
        string key = m_client.Receive<ShopApiKeyEvent>().Apikey;

        using var stranger = new TestPeer();
        await stranger.Connect(m_server.Chat.Port);
        stranger.SendBytes(Encoding.UTF8.GetBytes(new CorvaneTokenCredentials("wrong", "d", "").CreateMessage()));
        Assert.Equal("{\"success\":false,\"errCode\":1}", Encoding.UTF8.GetString(stranger.ReceiveBytes()));

        using var chat = new TestPeer();
        await chat.Connect(m_server.Chat.Port);
        chat.SendBytes(Encoding.UTF8.GetBytes(new CorvaneTokenCredentials(key, "d", "").CreateMessage()));
        Assert.Equal("{\"success\":true}", Encoding.UTF8.GetString(chat.ReceiveBytes()));
        Assert.IsType<FriendList>(Ask(new ListUserFriendsCmd()));
        m_server.Accounts.Keep(m_server.Accounts.Find(1)!, new Ties { InvitedBy = [.. Enumerable.Repeat(1L, 2000)] }); // too many for one frame
        Assert.Equal(100, Assert.IsType<FriendInviteList>(Ask(new ListUserFriendInvitesCmd())).Values.Count);
        Assert.Null(Ask(new UpdateUserStatusCmd()));
        Assert.Null(Ask(new UpdateUserStatusCmd { UserId = long.MaxValue }, Frame.Types.Response.Types.Status.Forbidden));
        Assert.Null(Ask(new DeleteFriendInviteCmd { RecipientUserId = 7, Reason = DeleteFriendInviteCmd.Types.Reason.Canceled })); // the other one was quicker

        // Returns the payload of the answer, or null when it has none. One CorrelationId will do
        // for all requests, since each waits for its answer before the next is sent.
        IMessage? Ask(IMessage request, Frame.Types.Response.Types.Status status = Frame.Types.Response.Types.Status.Success)
        {
            var payload = new Frame.Types.Payload { Id = ProtocolMap.identifiers[request.GetType()], Data = request.ToByteString() };
            chat.SendBytes(new Frame { Request = new() { CorrelationId = 7, Payload = payload } }.ToByteArray());
            Frame frame;
            do
                frame = Frame.Parser.ParseFrom(chat.ReceiveBytes());
            while (frame.Response == null); // events come in between
            var response = frame.Response;
            Assert.Equal((7, status), (response.CorrelationId, response.Status));
            return response.Payload == null ? null : ProtocolMap.parsers[response.Payload.Id].ParseFrom(response.Payload.Data);
        }
    }

    [Fact]
    public async Task The_address_provider_names_the_servers()
    {
        using var http = new HttpClient();
        // Both addresses must give the same game port, and a query after them changes nothing;
        // another path gets 404.
        foreach (string address in new[] { m_server.Address, m_server.Texts.Address })
        {
            using var urls = JsonDocument.Parse(await http.GetStringAsync($"{address}?t=5"));
            Assert.Equal(m_server.Game.Port, urls.RootElement.GetProperty("Server").GetProperty("Port").GetInt32());
        }
        Assert.Equal(404, (int)(await http.GetAsync(m_server.Address + "/more")).StatusCode);
    }

    /// <summary>
    /// The folder goes last: the server keeps accounts.db open until it is disposed, and Windows
    /// may refuse to delete an open file.
    /// </summary>
    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
        Directory.Delete(m_folder, recursive: true);
    }

    /// <summary>Writes something and then fails.</summary>
    private sealed class Failing(Func<ServerHost> server) : IGameService
    {
        /// <summary>
        /// Saves before it throws, so that there is a write to undo. The text is the one that
        /// LoggedErrors was told to expect.
        /// </summary>
        public void Register(GameHandlers handlers) => handlers.On<CheatingDrawCardCmd>((client, _) =>
        {
            server().Accounts.Save(client.Account, new BalanceEvent { Zubel = 7 });
            throw new InvalidOperationException("as wanted");
        });
    }

    private sealed class Clock : TimeProvider
    {
        /// <summary>
        /// Stands still until a test moves it, so a day ends only when the test says so.
        /// </summary>
        public DateTimeOffset Now { get; set; } = new(2026, 5, 1, 23, 0, 0, TimeSpan.Zero);

        public override DateTimeOffset GetUtcNow() => Now;
    }
}
