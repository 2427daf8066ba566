/*
 * Checks how a player pays for a dungeon room, fights there, opens its chests and buys its cards,
 * and what is refused when the order is wrong. Buy, BuyCards, Ask and Fight each send one command
 * and wait for its answer. End skips the fight: it pays for the room and hands a made-up result to
 * the dungeon service. OnServer runs such code on the server's loop and needs exactly one client
 * online.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.GamesDungeonPublicProtocol;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Corvane.ZEP.ZepPublicProtocol;
using LocalServer.Tests.Fights;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using CardsError = Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonRoomCardsBuyEvent.Types.BuyError;
using EntryError = Corvane.ZEP.Games.GamesDungeonPublicProtocol.DungeonRoomEntryBuyEvent.Types.BuyError;

namespace LocalServer.Tests;

/// <summary>Entries, fights, chests and cards of the dungeon's rooms, as a client may ask for them in any order.</summary>
public sealed class DungeonTests : IDisposable
{
    private const string PLAYERS = "zep-players", GAMES = "zep-games";

    private readonly ServerHost m_server = new(new() { Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1 });

    public void Dispose() => m_server.Dispose();

    [Fact]
    public async Task An_entry_is_paid_once_and_holds_for_one_fight()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        int zubels = client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels;
        Assert.Equal(EntryError.RoomUnknown, Buy(client, 99));
        // Room 2 stays blocked until room 1 is won, as the chest test shows, whereas room 4 is
        // open from the start.
        Assert.Equal(EntryError.RoomBlocked, Buy(client, 2));
        Assert.Equal(CreationStatus.Error, Fight(client, 1));
        // The default error means that there was none.
        Assert.Equal(default, Buy(client, 1));
        Assert.Equal(EntryError.RoomAlreadyBought, Buy(client, 1));
        // One entry at a time: while room 1 is paid for, no other room can be bought either.
        Assert.Equal(EntryError.RoomAlreadyBought, Buy(client, 4));
        Assert.Equal(1u, Ask(client).BoughtRoomId);
        // Of all the attempts above only one was charged, at 20 coins.
        Assert.Equal(zubels - 20, client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Zubels);

        // An entry to room 1 opens no other room, and the refusal doesn't use it up.
        Assert.Equal(CreationStatus.Error, Fight(client, 2));
        Assert.Equal(CreationStatus.Created, Fight(client, 1));
        var start = client.Await<GameStartedEvent>();
        Assert.Equal(("Cellar", "Gorrim"), (start.BackgroundName, start.Players.Single(p => p.GodId == (int)God.Gorrim).Profile.NickName.Nickname));
        client.Send(new ResignCmd(), GAMES);
        // Who runs away at once gets no consolation.
        Assert.DoesNotContain(ResultHandlerType.DungeonChests, client.Await<GameFinishedEvent>().ResultHandlers);
        // The entry is gone once the fight has ended, so the next one has to be paid for again.
        Assert.Null(Ask(client).BoughtRoomId);
        Assert.Equal(CreationStatus.Error, Fight(client, 1));
    }

    /// <summary>
    /// The entry is given up when a fight ends and not when it starts. A server that stops in
    /// mid-fight thus leaves it to the player, who can fight without paying twice.
    /// </summary>
    [Fact]
    public async Task A_fight_that_ends_with_the_program_leaves_the_room_open()
    {
        string folder = Directory.CreateTempSubdirectory("rooms-").FullName;
        var options = new ServerOptions { Cards = m_server.Realm.Cards, DataFolder = folder, Seed = 1 };
        string login = "", password = "";
        // Both passes share one data folder. At the end of each, the client and then the server
        // are disposed while the fight is still on; the second pass signs in to the same account
        // with the login and password kept outside the loop.
        foreach (bool isFirst in new[] { true, false })
        {
            using var server = new ServerHost(options);
            if (isFirst)
            {
                (var guest, password) = server.Accounts.CreateGuest("en", "Ann");
                login = guest.Login;
            }
            using var client = new TestPeer();
            await client.SignIn(server, login, password);
            client.LoadAccount();
            // The first pass buys the entry, the second finds it still there.
            Assert.Equal(isFirst ? default : EntryError.RoomAlreadyBought, Buy(client, 4));
            Assert.Equal(4u, Ask(client).BoughtRoomId);
            Assert.Equal(CreationStatus.Created, Fight(client, 4));
            client.Await<GameStartedEvent>();
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task Chests_hold_what_is_promised_and_the_next_room_opens()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        // Even a lost fight brings one chest, with 10 coins, if it was fought to its end.
        var rewards = await End(client, 1, hasWon: false, lost: 5);
        Assert.Equal((false, 5, 10), (rewards.Victory, rewards.OwnOvrinDestroyed, Assert.Single(rewards.Chests).Reward.Zubels));

        // A card of the room, one gain for each of two silver chests, and the packet of the first win.
        rewards = await End(client, 1, hasWon: true, lost: 1);
        Assert.Equal(4, rewards.Chests.Count);
        Assert.Contains((TradingCardId)Assert.Single(rewards.Chests[0].Reward.TradingCardIds), m_server.Realm.Records.Dungeons[1].Rooms[0].TradingCards);
        Assert.Equal(1u, Assert.Single(rewards.Chests[3].Reward.BoosterUUID));
        Assert.Equal([1u], Ask(client).RoomsDone);
        // Two chests fewer than before: the packet comes with the first win only, and the second
        // lost relic costs another one.
        Assert.Equal(2, (await End(client, 1, hasWon: true, lost: 2)).Chests.Count);
        // The win has unblocked room 2. That it can be bought also shows that no entry to room 1
        // is left over.
        Assert.Equal(default, Buy(client, 2));
    }

    [Fact]
    public async Task Cards_of_a_room_are_sold_until_there_are_enough()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        Assert.Equal(CardsError.RoomUnknown, BuyCards(client, 99).Error);
        Assert.Equal(CardsError.RoomBlocked, BuyCards(client, 2).Error);
        // One coin less than the price of 300.
        await OnServer(c => m_server.Realm.Purse.Set(c, Money.Zubels, 299));
        Assert.Equal(CardsError.NotEnoughCurrency, BuyCards(client, 1).Error);
        await OnServer(c => m_server.Realm.Purse.Set(c, Money.Zubels, 5000));
        for (int i = 0; i < 3; i++)
        {
            var answer = BuyCards(client, 1);
            // Buying a room's cards doesn't count as winning it, so RoomIsDone stays false.
            Assert.Equal((true, false), (answer.Success, answer.RoomIsDone));
        }
        Assert.Equal(CardsError.CardsAlreadyBought, BuyCards(client, 1).Error);
        await OnServer(c =>
        {
            // Three purchases were charged and the refused fourth was not: 5000 - 900 = 4100.
            Assert.Equal(5000 - 3 * 300, m_server.Realm.Purse.Count(c, Money.Zubels));
            // The fourth card of the room ends at one copy and the others at three, so the
            // purchases don't simply add one of each.
            Assert.Equal([3, 3, 3, 1], m_server.Realm.Records.Dungeons[1].Rooms[0].TradingCards.Select(t => m_server.Realm.Collections.Count(c.Account)[t.Value]));
        });
    }

    [Fact]
    public async Task Who_enters_a_room_on_a_full_disk_is_told_so()
    {
        LoggedErrors.Expect("disk is full");
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        m_server.Accounts.FillUp();
        // Sent by hand because Buy would wait for a purchase answer, and here a fatal error comes
        // in its place.
        client.Send(new BuyDungeonRoomEntryCmd { RoomId = 1 }, PLAYERS);
        Assert.Equal("SERVER_NO_ROOM", client.Await<FatalError>().Id);
    }

    private static EntryError Buy(TestPeer client, uint room)
    {
        client.Send(new BuyDungeonRoomEntryCmd { RoomId = room }, PLAYERS);
        var answer = client.Await<DungeonRoomEntryBuyEvent>();
        // Success and Error must agree in every answer, whichever test asks.
        Assert.Equal(answer.Error == default, answer.Success);
        return answer.Error;
    }

    private static DungeonRoomCardsBuyEvent BuyCards(TestPeer client, uint room)
    {
        client.Send(new BuyDungeonRoomCardsCmd { RoomId = room }, PLAYERS);
        return client.Await<DungeonRoomCardsBuyEvent>();
    }

    private static DungeonStatesEvent Ask(TestPeer client)
    {
        client.Send(new GetDungeonStatesCmd(), PLAYERS);
        return client.Await<DungeonStatesEvent>();
    }

    private CreationStatus Fight(TestPeer client, int room)
    {
        var deck = m_server.Realm.Cards.PresetDecks.First(d => d.God == God.Grask);
        // SubType carries the number of the room. The deck is a preset one, so no test has to
        // build its own.
        client.Send(new CreateGameCmd { Type = GameType.DungeonRoom, SubType = room, DeckId = deck.Id.Value.ToUuid() }, GAMES);
        return client.Await<GameCreationStatusEvent>().Status;
    }

    /// <summary>Pays for a room, and lets a fight end there.</summary>
    private async Task<DungeonRewardsEvent> End(TestPeer client, uint room, bool hasWon, int lost)
    {
        Assert.Equal(default, Buy(client, room));
        DungeonRewardsEvent? rewards = null;
        // Finish must yield exactly one message, the rewards. It also gives up the entry, which is
        // why End can be called for the same room again and again.
        await OnServer(c => rewards = (DungeonRewardsEvent)Assert.Single(m_server.Realm.Services.OfType<DungeonService>().Single().Finish(c,
            new(GameType.DungeonRoom, Result.WinLose, hasWon, Reason.OvrinDestroyed, 9, true, new(God.Grask, []) { OwnTrueRelicsLost = lost }) { Room = room })).Message);
        return rewards!;
    }

    private async Task OnServer(Action<Corvane.ZEP.LocalServer.GameServices.Client> action)
    {
        // Without this option the rest of the test could go on inside SetResult, on the server's
        // loop, and block that loop as soon as it waits for an answer.
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            try
            {
                action(m_server.Realm.Online.Single());
                done.SetResult();
            }
            catch (Exception e)
            {
                done.SetException(e);
            }
        });
        await done.Task.WaitAsync(TimeSpan.FromMinutes(1));
    }
}
