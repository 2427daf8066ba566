/*
 * Starts a ServerHost inside the test and checks which gods a player may take into a fight, and
 * how an account comes by them. The constructor puts one preset deck for Grask and one for Skarn
 * into the card box; a test then signs a TestPeer in, loads the account and sends commands under a
 * channel name. What a new account begins with depends on the server's options, so the tests
 * differ mainly in those. xUnit builds the class anew for every case, so box, decks and folder
 * aren't shared between cases.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace LocalServer.Tests;

/// <summary>Who may play which god.</summary>
public sealed class GodTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("gods-").FullName;
    private readonly CardBox m_box = new();
    private readonly Dictionary<God, Guid> m_decks = [];

    public GodTests()
    {
        // Both decks are 45 copies of this one summon, so only the god tells them apart.
        m_box.AddSummon(1, cost: 1, attack: 1, life: 2, movement: 4);
        foreach (var god in new[] { God.Grask, God.Skarn })
        {
            var deck = m_decks[god] = Guid.NewGuid();
            m_box.Records.DeckPresets.Add(deck, new DeckPresetData(deck, "First", god, true, true) { TradingCardIds = [.. Enumerable.Repeat((TradingCardId)1, 45)] });
        }
    }

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Theory]
    [InlineData(God.Grask, GameType.VersusIa, true)]
    [InlineData(God.Skarn, GameType.VersusIa, false)]
    [InlineData(God.Skarn, GameType.RandomRanked, false)]
    [InlineData(God.Skarn, GameType.UnlockSkarn, true)]
    [InlineData(God.Grask, GameType.UnlockSkarn, false)]
    public async Task A_new_player_fights_for_other_gods(God god, GameType type, bool isAllowed)
    {
        // HasGodsToWin leaves a newcomer with Grask and Wardel. Skarn is then refused in VersusIa
        // and in ranked fights but accepted in UnlockSkarn, while Grask is refused there although
        // he is unlocked.
        using var server = new ServerHost(new() { Cards = m_box.Cards, HasGodsToWin = true });
        using var client = new TestPeer();
        await client.SignIn(server);
        var account = client.LoadAccount();
        Assert.Equal([(int)God.Grask, (int)God.Wardel], account.OfType<PlayerAccountLoadedEvent>().Single().GodDecksUnlocked);
        Assert.Equal(2u, account.OfType<BalanceEvent>().Single().Booster.Single().Quantity);
        client.Send(new CreateGameCmd { Type = type, DeckId = m_decks[god].ToUuid() }, "zep-games");
        Assert.Equal(isAllowed, client.Await<GameCreationStatusEvent>().Status != CreationStatus.Error);
    }

    [Fact]
    public async Task The_first_god_brings_his_cards_once()
    {
        using var server = new ServerHost(new() { Cards = m_box.Cards, HasGodsToWin = true, HasLessons = true, FirstLesson = TutorialStep.Tuto1, Administrator = "Ann" });
        using var client = new TestPeer();
        // The guest bears the name given as Administrator, as the command below goes to the admin
        // channel.
        var (guest, password) = server.Accounts.CreateGuest("en", "Ann");
        await client.SignIn(server, guest.Login, password);
        Assert.Empty(client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().GodDecksUnlocked);
        client.Send(new AdminExecuteCmd { Input = "player/unlockGod Grask" }, "zep-admin");
        // Card 1, followed by its 45 copies: the whole preset deck of Grask.
        Assert.Equal([1u, 45u], client.Await<ListCollectionCardsEvent>().CardsWithQtyAfter);
    }

    [Fact]
    public async Task Older_accounts_keep_all_gods()
    {
        string login, password;
        // This block closes the first server before the second opens the same folder. The account
        // is made without HasGodsToWin, and must keep its gods when that option comes later.
        using (var server = new ServerHost(new() { Cards = m_box.Cards, DataFolder = m_folder }))
        {
            using var client = new TestPeer();
            (var guest, password) = server.Accounts.CreateGuest("en", "Ann");
            login = guest.Login;
            await SignIn(client, server);
        }
        using var later = new ServerHost(new() { Cards = m_box.Cards, DataFolder = m_folder, HasGodsToWin = true });
        using var again = new TestPeer();
        // One value of the enum is not among the gods an account holds, hence the 1 taken off.
        Assert.Equal(Enum.GetValues<God>().Length - 1, (await SignIn(again, later)).GodDecksUnlocked.Count);

        async Task<PlayerAccountLoadedEvent> SignIn(TestPeer peer, ServerHost server)
        {
            await peer.SignIn(server, login, password);
            peer.Await<Corvane.Strell.SessionCreationResult>();
            return peer.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single();
        }
    }
}
