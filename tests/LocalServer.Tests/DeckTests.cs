/*
 * Acts as a client that saves, loads, removes and plays decks on a server with a tiny card set,
 * and checks what is accepted, what is stored and what a failed write leaves behind. The
 * constructor builds the cards, one preset deck and tight limits. After signing in, a test sends
 * its commands through Save or directly, and reads the stored result back through Decks, which
 * loads the account anew.
 */
using System.Reflection;
using com.corvane.zep.data;
using Corvane.Strell;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Values;
using Microsoft.Data.Sqlite;
using static Corvane.ZEP.Games.GamesCreationPublicProtocol.GameCreationStatusEvent.Types;

namespace LocalServer.Tests;

/// <summary>The decks that players make, and the cards that they make them of.</summary>
public sealed class DeckTests : IDisposable
{
    private const string PLAYERS = "zep-players";
    /// <summary>
    /// UNOWNED is in the card set but not in the preset deck, whereas the 99 used below is in
    /// neither. Both have to be refused.
    /// </summary>
    private const uint COMMON = 1, ELLUNDIC = 2, OTHER_GODS = 3, UNOWNED = 4;

    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    public DeckTests()
    {
        var box = new CardBox();
        box.AddSummon(COMMON, cost: 1, attack: 1, life: 2, movement: 4);
        box.AddSummon(ELLUNDIC, cost: 1, attack: 1, life: 2, movement: 4).Rarity = CardRarity.Ellundic;
        box.AddSummon(OTHER_GODS, cost: 1, attack: 1, life: 2, movement: 4).GodType = God.Grask;
        box.AddSummon(UNOWNED, cost: 1, attack: 1, life: 2, movement: 4);
        var preset = Guid.NewGuid();
        // The preset decides what a new guest owns: its six copies of COMMON are the six that the
        // collection test finds.
        box.Records.DeckPresets.Add(preset, new DeckPresetData(preset, "First", God.Skarn, true, true)
        {
            TradingCardIds = [.. Enumerable.Repeat((TradingCardId)COMMON, 6), ELLUNDIC, ELLUNDIC, OTHER_GODS],
        });
        // The limits are low enough to be reached with a handful of cards. A pair of ELLUNDIC fits
        // the five Ellundic cards allowed and the two copies in the preset, so it is the limit on
        // copies of one card that refuses it.
        box.Records.DeckConfiguration = new() { MaxDeck = 2, MaxCardPerDeck = 5, MaxCardOccurences = new(5, 5, 5, 1, 1), MaxEllundicCards = 5 };
        m_server = new(new() { Cards = box.Cards, Seed = 1 });
    }

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    /// <summary>
    /// isKept tells whether the save succeeds, isPlayed whether a game can start with the deck.
    /// They differ for the unfinished deck alone: one card of five may be stored, but not played.
    /// </summary>
    [Theory]
    [InlineData(God.Skarn, new[] { COMMON, COMMON, COMMON, COMMON, ELLUNDIC }, true, true)]
    [InlineData(God.Skarn, new[] { COMMON, COMMON, COMMON, COMMON, COMMON }, true, true)]
    [InlineData(God.Skarn, new[] { COMMON }, true, false)] // unfinished
    [InlineData(God.Skarn, new[] { COMMON, COMMON, COMMON, COMMON, COMMON, ELLUNDIC }, false, false)]
    [InlineData(God.Skarn, new[] { ELLUNDIC, ELLUNDIC }, false, false)]
    [InlineData(God.Skarn, new[] { OTHER_GODS }, false, false)]
    [InlineData(God.Skarn, new[] { UNOWNED }, false, false)]
    [InlineData(God.Skarn, new[] { 99u }, false, false)]
    [InlineData(God.None, new[] { COMMON }, false, false)]
    [InlineData((God)99, new[] { COMMON }, false, false)]
    public async Task Only_what_the_rules_allow_is_kept_and_played(God god, uint[] cards, bool isKept, bool isPlayed)
    {
        await m_client.SignIn(m_server);
        var id = Guid.NewGuid().ToUuid();
        var saved = Save(id, god, cards);
        Assert.Equal(isKept, saved.Success);
        // The answer alone would not show that a refused deck was stored all the same, so the
        // account is read as well.
        Assert.Equal(isKept ? [saved.Deck] : [], Decks());
        m_client.Send(new CreateGameCmd { Type = GameType.VersusIa, DeckId = id }, "zep-games");
        Assert.Equal(isPlayed ? CreationStatus.Created : CreationStatus.Error, m_client.Await<GameCreationStatusEvent>().Status);
    }

    [Fact]
    public async Task Decks_are_few_and_their_names_short()
    {
        await m_client.SignIn(m_server);
        var first = Guid.NewGuid().ToUuid();
        // An overlong name doesn't fail the save, it is cut to 100 characters.
        Assert.Equal(100, Save(first, God.Skarn, [COMMON], new string('x', 50_000)).Deck.Name.Length);
        Assert.True(Save(Guid.NewGuid().ToUuid(), God.Skarn, []).Success);
        // MaxDeck is 2, so a third id is refused, while saving the first id again replaces a deck
        // and still works at the limit.
        Assert.False(Save(Guid.NewGuid().ToUuid(), God.Skarn, []).Success);
        Assert.True(Save(first, God.Skarn, []).Success);
        m_client.Send(new RemoveDeckCmd { Uuid = first }, PLAYERS);
        Assert.True(m_client.Receive<RemoveDeckEvent>().Success);
        // Removing the same deck again fails, and the second deck has to survive both attempts.
        m_client.Send(new RemoveDeckCmd { Uuid = first }, PLAYERS);
        Assert.False(m_client.Receive<RemoveDeckEvent>().Success);
        Assert.Single(Decks());
    }

    [Fact]
    public async Task Who_has_no_cards_left_gets_no_second_collection()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        await m_client.SignIn(m_server, guest.Login, password);
        m_client.Await<SessionCreationResult>();
        // Card and quantity stand in turn in this list, so it reads as six copies of COMMON.
        Assert.Equal([COMMON, 6], m_client.LoadAccount().OfType<ListCollectionCardsEvent>().Single().CardsWithQtyAfter);
        // An empty collection is stored over the first one. Loading must return it as it is and
        // not take it for an account that has yet to get its cards.
        m_server.Accounts.Save(guest, new ListCollectionCardsEvent());
        Assert.Equal(new ListCollectionCardsEvent(), m_client.LoadAccount().OfType<ListCollectionCardsEvent>().Single());
    }

    [Fact]
    public async Task What_cannot_be_written_is_refused_and_the_player_stays()
    {
        LoggedErrors.Expect("readonly database");
        await m_client.SignIn(m_server);
        var id = Guid.NewGuid().ToUuid();
        Assert.True(Save(id, God.Skarn, [COMMON]).Success);
        Execute("PRAGMA query_only = ON"); // as on a full disk
        Assert.False(Save(id, God.Skarn, [COMMON, COMMON]).Success);
        m_client.Send(new RemoveDeckCmd { Uuid = id }, PLAYERS);
        Assert.False(m_client.Receive<RemoveDeckEvent>().Success);
        m_client.Send(new UpdateClientPrefsCmd { PrefChanges = new() { LastSelectedDeckId = id } }, PLAYERS);
        Assert.False(m_client.Receive<UpdateClientPrefsEvent>().Success);
        Execute("PRAGMA query_only = OFF");
        // Had one of the refused writes got through, the deck would hold two cards or be gone.
        Assert.Equal([COMMON], Assert.Single(Decks()).CardsWithQty1);
        Assert.True(Save(id, God.Skarn, [COMMON, COMMON]).Success);

        void Execute(string sql)
        {
            var database = (SqliteConnection)typeof(AccountStore).GetField("m_database", BindingFlags.NonPublic | BindingFlags.Instance)!.GetValue(m_server.Accounts)!;
            using var command = database.CreateCommand();
            command.CommandText = sql;
            command.ExecuteNonQuery();
        }
    }

    private SaveDeckEvent Save(Corvane.ZEP.Games.CommonMessages.Uuid id, God god, uint[] cards, string name = "Mine")
    {
        m_client.Send(new SaveDeckCmd { DeckId = id, GodId = (int)god, Name = name, Cards = { cards } }, PLAYERS);
        return m_client.Await<SaveDeckEvent>();
    }

    private IEnumerable<DeckInfo> Decks() => m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().Decks;
}
