/*
 * Plays fights through the game server: finding an opponent, coming back after a lost link, clocks
 * that run out, customisations, and what a player is told when a fight could not end or be kept.
 * Most tests act as clients through TestPeer and wait for events in the order the server sends
 * them. Where no command reaches, they post work to the server's loop and use MatchService or the
 * realm there. Tests about restarts open two or three servers in turn on one data folder, and each
 * must be closed before the next opens.
 */
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Corvane.ZEP.ZepPublicProtocol;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace LocalServer.Tests;

/// <summary>Fights by way of the game server.</summary>
public sealed class MatchTests : IDisposable
{
    private const string GAMES = "zep-games";
    private static readonly Guid s_deck = Guid.NewGuid();

    private readonly ServerHost m_server;

    /// <summary>
    /// The box is filled before the server is built on it. Trophy 1 belongs to everyone, while
    /// trophy 2 has no unlock rule, so a player has it only if it was saved for him. Mulligans last
    /// just 50 milliseconds, so that a test can wait for their end.
    /// </summary>
    public MatchTests()
    {
        var box = new CardBox();
        box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        box.Records.DeckPresets.Add(s_deck, new DeckPresetData(s_deck, "First", God.Skarn, true, true)
        {
            TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)],
        });
        AddTrophy(1, new UnlockedByDefault());
        AddTrophy(2, null);
        m_server = new(new() { Cards = box.Cards, Seed = 1, Fights = new() { MulliganTime = TimeSpan.FromMilliseconds(50) } });

        void AddTrophy(uint id, AbstractUnlockData? unlock) => box.Records.Customisations.Add(id, new() { Id = id, Type = CustomisationType.Trophy, Unlock = unlock });
    }

    [Fact]
    public async Task Whoever_fights_says_how_he_has_fared()
    {
        using var player = new TestPeer();
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        // Saved before the player signs in. The two gods add up to 60 fights and 40 victories,
        // which leaves the 20 defeats expected below.
        m_server.Accounts.Save(guest, new PlayerGodStatisticsLoadedEvent
        {
            AllGodStats = { new PlayerGodStatistics { God = 1, GamesCount = 40, Victories = 30 }, new PlayerGodStatistics { God = 2, GamesCount = 20, Victories = 10 } },
        });
        await player.SignIn(m_server, guest.Login, password);
        player.Await<SessionCreationResult>();
        // Carries the two entrants from the server's loop to the waiting test.
        var found = new TaskCompletionSource<(FightEntrant One, FightEntrant Other)>();
        m_server.Loop.Post(() =>
        {
            // Those who fight seldom stand lowest.
            var state = m_server.Realm.Accounts.Find(guest);
            // At the last rank the opponent found has fights behind him, which the check for more
            // than 0 victories needs.
            state.SeasonRank.Level = RankService.LAST_RANK;
            m_server.Realm.Accounts.Save(guest, state);
            var request = new CreateGameCmd { Type = GameType.RandomRanked, DeckId = s_deck.ToUuid() };
            IFightHost host = m_server.Realm.Services.OfType<MatchService>().Single();
            // The entrant is looked up by his account's number written as text, and the opponent
            // is then chosen to suit him.
            var one = host.FindEntrant($"{guest.Id}", request)!;
            found.SetResult((one, host.FindOpponent(one, request)!));
        });
        var (own, rival) = await found.Task;
        Assert.Equal((40, 20), (own.Profile.VictoryCount, own.Profile.DefeatCount));
        // The rival's nickname leads back to the resident behind it. His profile must tell the
        // same figures as the season standings, not numbers made up for this fight.
        var all = m_server.Realm.Seasons.Remember(Residents.Find(rival.Profile.NickName.Nickname, "")!.Value);
        Assert.Equal((all.Victory, all.Defeats), (rival.Profile.VictoryCount, rival.Profile.DefeatCount));
        Assert.True(all.Victory > 0);
    }

    [Fact]
    public async Task A_player_comes_back_to_his_fight()
    {
        using var first = new TestPeer();
        using var second = new TestPeer();
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        await first.SignIn(m_server, guest.Login, password);
        first.Await<SessionCreationResult>();
        await second.SignIn(m_server);

        // The first player must be known to be searching before the second asks, so that the two
        // are matched with each other.
        Ask(first, GameType.RandomRanked);
        Assert.Equal(CreationStatus.SearchingOpponent, first.Await<GameCreationStatusEvent>().Status);
        Ask(second, GameType.RandomRanked);
        Assert.Contains("Ann", second.Await<GameStartedEvent>().Players.Select(p => p.Profile.NickName.Nickname));
        first.Await<GameStartedEvent>();
        // Cuts the link in the middle of the fight. The using declaration disposes the same peer
        // again at the end, so TestPeer has to bear a second call.
        first.Dispose();

        using var later = new TestPeer();
        await later.SignIn(m_server, guest.Login, password);
        // The tag tells the client that a fight is waiting. It then has to ask for the fight
        // itself, and only after that does his resignation reach the opponent.
        Assert.Equal(["Match"], later.Await<SessionCreationResult>().ReconnectionTags);
        later.Send(new RecoInMatchCmd(), GAMES);
        later.Await<ReconnectionGlobalInfoEvent>();
        later.Send(new ResignCmd(), GAMES);
        Assert.Equal(Reason.PlayerResign, second.Await<GameFinishedEvent>().Reason);
    }

    [Fact]
    public async Task Time_goes_on_without_commands()
    {
        using var peer = new TestPeer();
        await peer.SignIn(m_server);
        Ask(peer, GameType.VersusIa);
        peer.Await<GameStartedEvent>();
        peer.Send(new PlayerReadyCmd { Phase = PhaseDone.Loading }, GAMES);
        peer.Await<MulliganStartEvent>();
        // No choice of cards is sent after this. MulliganDoneEvent can come only because the
        // server ends the phase by its own clock.
        peer.Send(new PlayerReadyCmd { Phase = PhaseDone.Playground }, GAMES);
        peer.Await<MulliganDoneEvent>();
    }

    [Theory]
    [InlineData(CustomisationSlotType.Trophy, 2, true, 2)]
    [InlineData(CustomisationSlotType.Trophy, 2, false, 1)] // not his
    [InlineData(CustomisationSlotType.Trophy, 99, true, 1)] // nobody's
    [InlineData(CustomisationSlotType.Pedestal, 2, true, 0)] // not the place for it
    public async Task Players_show_what_they_have(CustomisationSlotType slot, uint chosen, bool isOwned, uint shown)
    {
        // A choice that isn't his, or doesn't exist, falls back to trophy 1, which everyone has. A
        // trophy in the place of a pedestal shows nothing, as the box holds no pedestal; 0 stands
        // for that empty list, and the default trophy isn't added for a slot nobody asked about.
        using var peer = new TestPeer();
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        if (isOwned)
            m_server.Accounts.Save(guest, new CustomisationCollectionEvent { New = { 2 } });
        await peer.SignIn(m_server, guest.Login, password);
        peer.Send(new CreateGameCmd { Type = GameType.VersusIa, DeckId = s_deck.ToUuid(), Custom = { new SelectedCustomisationSlot { Slot = (int)slot, CustomId = chosen } } }, GAMES);
        var own = peer.Await<GameStartedEvent>().Players.Single(static p => p.Profile.NickName.Nickname == "Ann").Profile;
        Assert.Equal(shown == 0 ? [] : [shown], own.Custom.Select(static c => c.CustomId));
    }

    [Fact]
    public async Task Who_lost_his_fight_with_the_program_hears_of_it()
    {
        string folder = Directory.CreateTempSubdirectory("matches-").FullName;
        // Both servers get the same options, and so the same folder: the second knows only what
        // the first has written there.
        var options = new ServerOptions { Cards = m_server.Realm.Cards, DataFolder = folder, Seed = 1 };
        string login, password;
        // At the end of this block the peer is disposed before the server, and the fight is still
        // running when both go.
        using (var server = new ServerHost(options))
        {
            (var guest, password) = server.Accounts.CreateGuest("en", "Ann");
            login = guest.Login;
            using var peer = new TestPeer();
            await peer.SignIn(server, login, password);
            peer.Await<SessionCreationResult>();
            Ask(peer, GameType.VersusIa);
            peer.Await<GameStartedEvent>();
        }
        using (var server = new ServerHost(options))
        {
            using var peer = new TestPeer();
            await peer.SignIn(server, login, password);
            // The fight itself doesn't survive the restart, so there is nothing to return to. The
            // player gets a message once his account is loaded.
            Assert.Empty(peer.Await<SessionCreationResult>().ReconnectionTags);
            peer.LoadAccount();
            Assert.Equal("FIGHT_BROKEN_OFF", peer.Await<ServiceMessage>().TranslationKey);
        }
        // Only now are both servers closed and done with the folder.
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Whoever quits gives his fight up, and the program ends before he could see what came of it.</summary>
    [Fact]
    public async Task Who_quits_in_a_fight_that_counts_hears_of_his_defeat()
    {
        // Three servers follow each other on this folder. The first sees a ranked fight given up,
        // the second reports it and sees one against the program given up, and the third must find
        // nothing left to report.
        string folder = Directory.CreateTempSubdirectory("matches-").FullName;
        var options = new ServerOptions { Cards = m_server.Realm.Cards, DataFolder = folder, Seed = 1 };
        string password;
        using (var server = new ServerHost(options))
        {
            (_, password) = server.Accounts.CreateGuest("en", "Ann");
            using var peer = await Enter(server);
            Quit(peer, GameType.RandomRanked);
        }
        using (var server = new ServerHost(options))
        {
            using var peer = await Enter(server);
            // The message comes on the next visit, because a ranked defeat was left open when the
            // first server closed.
            Assert.Equal("FIGHT_LEFT", peer.Await<ServiceMessage>().TranslationKey);
            Quit(peer, GameType.VersusIa);
        }
        // Neither again, nor for a fight that costs nothing.
        using (var server = new ServerHost(options))
            Assert.Equal(new OpenFight(), server.Accounts.Recall<OpenFight>(server.Accounts.Find(1)!));
        Directory.Delete(folder, recursive: true);

        // Account 1 is the only guest made in this folder, so later servers find him by that
        // number. The password is kept from the first run.
        async Task<TestPeer> Enter(ServerHost server)
        {
            var peer = new TestPeer();
            await peer.SignIn(server, server.Accounts.Find(1)!.Login, password);
            peer.Await<SessionCreationResult>();
            peer.LoadAccount();
            return peer;
        }

        // Waiting for the end makes sure that the resignation has been dealt with before the
        // server closes.
        static void Quit(TestPeer peer, GameType type)
        {
            Ask(peer, type);
            peer.Await<GameStartedEvent>();
            peer.Send(new ResignCmd(), GAMES);
            peer.Await<GameFinishedEvent>();
        }
    }

    /// <summary>It ends all the same.</summary>
    [Fact]
    public async Task Who_fights_until_the_disk_is_full_hears_that_it_was_for_nothing()
    {
        // Announces the error this test provokes, which the server will log.
        LoggedErrors.Expect("disk is full");
        using var peer = new TestPeer();
        await peer.SignIn(m_server);
        Ask(peer, GameType.VersusIa);
        peer.Await<GameStartedEvent>();
        // The disk fills up only after the fight has begun, so it is the outcome that can't be
        // kept. The resignation is then given to the room directly, on the loop, under the
        // account's number as text.
        m_server.Accounts.FillUp();
        // Nobody waits for a player whose time is up.
        m_server.Loop.Post(() => m_server.Realm.Services.OfType<MatchService>().Single().FindRoom(m_server.Accounts.Find(1)!)!.Receive("1", new ResignCmd()));
        Assert.Equal("FIGHT_NOT_KEPT", peer.Await<ServiceMessage>().TranslationKey);
        peer.Await<GameFinishedEvent>();
    }

    public void Dispose() => m_server.Dispose();

    /// <summary>
    /// Whoever asks plays the same Skarn deck, so the type of fight is all that differs.
    /// </summary>
    private static void Ask(TestPeer peer, GameType type)
        => peer.Send(new CreateGameCmd { Type = type, DeckId = s_deck.ToUuid() }, GAMES);
}
