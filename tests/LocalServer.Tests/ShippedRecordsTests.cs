/*
 * Checks the local server's services against the card and record data that ships with the game, so
 * the expected ids and counts depend on that data. xUnit builds the class anew for each test, and
 * with it a host with a fixed seed and clock. The tests sign in a TestPeer and read the messages
 * of LoadAccount, or look into the realm directly. Work on a player's state is posted to the
 * server's loop and hands its result back through a task; AtRank does this for the tests of the
 * residents.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using LocalServer.Tests.Fights;

namespace LocalServer.Tests;

/// <summary>The services with the game's own records.</summary>
public sealed class ShippedRecordsTests : IDisposable
{
    // Late in a season: before, nobody has a high rank yet.
    private readonly ServerHost m_server = new(new()
    {
        Cards = FightCards.ReadBeside(ShippedCardsTests.ContentFolder()), Seed = 1, Clock = new TestClock { Now = new(2026, 12, 30, 12, 0, 0, TimeSpan.Zero) },
    });

    public void Dispose() => m_server.Dispose();

    [Fact]
    public async Task A_new_player_finds_quests_cards_and_a_shop()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        var account = client.LoadAccount();
        Assert.NotEmpty(account.OfType<ItemListEvent>().Single().Items);
        Assert.Contains(3004u, account.OfType<ListCollectionCardsEvent>().Single().CardsWithQty3);
        // Quests that the records mark as hidden are dropped before grouping, so the three per
        // type below are counted without them.
        var types = account.OfType<UpdatePlayerQuestEvent>().Single().QuestInfos.Where(q => !m_server.Realm.Records.Quests[q.QuestId].Hidden)
            .GroupBy(q => m_server.Realm.Records.Quests[q.QuestId].Type);
        Assert.All(types.Where(t => t.Key is QuestType.Daily or QuestType.Once), t => Assert.Equal(3, t.Count()));
        // The outer Single wants one group of this type, the inner one a single quest in it, which
        // is done by the first load with no fight played.
        Assert.Equal(UpdatePlayerQuestEvent.Types.QuestState.Done, types.Single(t => t.Key == QuestType.EveryDay).Single().State);
    }

    /// <summary>Also what somebody did before his quests on the album's page ran from the first day.</summary>
    [Fact]
    public async Task The_album_counts_all_that_a_player_has_done()
    {
        const uint RANK_6 = 27, RELICS = 28, RANK_10 = 32, WINS = 37;
        using var client = new TestPeer();
        await client.SignIn(m_server);
        client.LoadAccount();
        // Without this option the rest of the test could run inside SetResult, on the server's
        // loop, and block it while LoadAccount waits for that same loop.
        var told = new TaskCompletionSource<UpdatePlayerQuestEvent>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            var player = m_server.Realm.Online.Single();
            var commands = m_server.Game.Handlers.Commands;
            commands["quest/removeAll"](player, []);
            commands["player/seasonRank"](player, ["6"]);
            // Puts three earlier wins into the log while no quest is running. The fight below adds
            // one, which makes the 4 expected of quest 37; its 2 true and 1 false relics make the
            // 3 of quest 28.
            m_server.Accounts.Keep(player.Account, new QuestLog { Counts = { [WINS] = 3 } });
            var outcome = new FightOutcome(GameType.VersusIa, default, true, default, 9, true, new(God.Skarn, []) { TrueRelicsDestroyed = 2, FalseRelicsDestroyed = 1 });
            told.SetResult(m_server.Realm.Quests.Finish(player, outcome).Select(static r => r.Message).OfType<UpdatePlayerQuestEvent>().Single());
        });
        var atOnce = await told.Task.WaitAsync(TimeSpan.FromSeconds(30));
        var later = client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Single();
        // The update straight after the fight and the one of a fresh load must agree, so the
        // counts are both told and kept.
        foreach (var quests in new[] { atOnce, later })
        {
            Assert.Equal(["27 Done 1", "28 Running 3", "32 Running 0", "37 Running 4"], quests.QuestInfos.Where(static q => q.QuestId is RANK_6 or RELICS or RANK_10 or WINS)
                .OrderBy(static q => q.QuestId).Select(static q => $"{q.QuestId} {q.State} {q.Value}"));
        }
    }

    [Fact]
    public async Task Cards_that_somebody_has_learnt_with_are_his_and_not_new_to_him()
    {
        const uint RED_RAG = 3103;
        // A second host, because lessons are a setting of the host; it takes over the cards that
        // the first one has already read.
        using var server = new ServerHost(new() { Cards = m_server.Realm.Cards, HasGodsToWin = true, HasLessons = true, FirstLesson = TutorialStep.Tuto3Complete });
        using var client = new TestPeer();
        await client.SignIn(server);
        Assert.DoesNotContain(RED_RAG, client.LoadAccount().OfType<ListCollectionCardsEvent>().Single().CardsWithQty1);
        client.Send(new TutorialUpdateRequest { Step = (int)TutorialStep.Tuto3CompleteReward }, "zep-players");
        var cards = client.LoadAccount().OfType<ListCollectionCardsEvent>().Last();
        Assert.Contains(RED_RAG, cards.CardsWithQty1);
        // The reward of the lesson puts the card into the collection without marking it as new.
        Assert.Empty(cards.NewCards);
    }

    [Fact]
    public void Every_god_comes_with_a_deck_of_his_own()
    {
        var decks = m_server.Realm.Cards.PresetDecks;
        foreach (var deck in decks)
        {
            var cards = deck.TradingCardIds.ConvertAll(c => m_server.Realm.Cards.DataOf(c)!);
            Assert.InRange(cards.Count(c => c.GodType == deck.God), 18, 23);
            var large = cards.Where(static c => c is SummonCardData { CostAP: >= 5 }).ToList();
            Assert.InRange(large.Count, 3, 4);
            Assert.All(large, static c => Assert.True(c.Rarity <= CardRarity.Silver, $"{c.Id}"));
            // The overlap of two decks is the smaller of both counts, summed over the cards: three
            // copies here and two there count as 2. At most a third of the deck may be shared, so
            // 15 cards of 45.
            Assert.All(decks.Where(d => d != deck), d => Assert.InRange(d.TradingCardIds.CountBy(static c => c)
                .Sum(c => Math.Min(c.Value, deck.TradingCardIds.Count(o => o == c.Key))), 0, deck.TradingCardIds.Count / 3));
        }
    }

    /// <summary>
    /// Slips and rests must match the row exactly, and both fall to 0 as the rank rises. With
    /// isPlain true no card is above silver, with false at least one is, and with null the rarity
    /// is left unchecked.
    /// </summary>
    [Theory]
    [InlineData(1, true, 100, 20)]
    [InlineData(5, true, 100, 2)]
    [InlineData(9, true, 55, 2)]
    [InlineData(12, null, 0, 0)]
    [InlineData(25, false, 0, 0)]
    [InlineData(30, false, 0, 0)]
    public async Task Rivals_grow_with_the_rank(int rank, bool? isPlain, int slips, int rests)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        // A deck with as many better cards as one can have.
        List<TradingCardId> deck = [.. Enumerable.Repeat((TradingCardId)3013, 45)];
        foreach (var rival in await AtRank(rank, (residents, account) => Enumerable.Range(0, 50).Select(_ => residents.Find(account, GameType.RandomRanked, God.Grask, deck)!).ToList()))
        {
            var cards = rival.Deck.Select(c => m_server.Realm.Cards.DataOf(c)!).ToList();
            Assert.Equal((45, slips, rests, false), (cards.Count, rival.Skill!.Slips, rival.Skill.Rests, rival.Skill.IsModest));
            Assert.False(Scenery.AreAlike(God.Grask, rival.God)); // who plays him
            Assert.All(cards, c => Assert.True(c.GodType == God.None || c.GodType == rival.God));
            Assert.All(cards.CountBy(c => c.Id), c => Assert.InRange(c.Value, 1, 3));
            if (isPlain != null) // some gods' decks hold few rare cards
                Assert.Equal(isPlain, cards.TrueForAll(c => c.Rarity <= CardRarity.Silver));
            Assert.InRange(rival.Profile.Level, rank - 4, rank + 4);
        }
    }

    /// <summary>
    /// Each resident is asked three times, with 0, 2 and 45 better cards in the player's deck, so
    /// only that number differs between his answers. The first answer is his base: two better cards
    /// must add exactly two, while 45 add no more than the limit of the rank. Counts of 3, 5 and 9
    /// would pass at rank 25, with differences of 2 and 6.
    /// </summary>
    [Theory]
    [InlineData(25, 6, 6)]
    [InlineData(30, 8, 9)] // some gods have no more
    public async Task Rivals_of_high_ranks_have_as_many_better_cards_as_the_player(int rank, int least, int most)
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        var counts = await AtRank(rank, (residents, account) => Enumerable.Range(0, Residents.COUNT).Select(r => new[] { 0, 2, 45 }.Select(better =>
            residents.Find(account, r, [.. Enumerable.Repeat((TradingCardId)3013, better)])!.Deck.Count(c => BetterCards.IsBetter(m_server.Realm.Cards.DataOf(c)!))).ToArray()).ToList());
        Assert.All(counts, c =>
        {
            Assert.Equal(2, c[1] - c[0]);
            Assert.InRange(c[2] - c[0], least, most);
        });
    }

    [Fact]
    public async Task Residents_leave_the_bosses_their_decks()
    {
        using var client = new TestPeer();
        await client.SignIn(m_server);
        var rivals = await AtRank(25, static (residents, account) => Enumerable.Range(0, Residents.COUNT).Select(r => residents.Find(account, r, [], GameType.RandomRanked)!).ToList());
        // Joining the cards into one string lets Distinct compare decks by content, as lists would
        // compare by reference. Each god that occurs must have exactly three different decks among
        // the residents.
        var decks = rivals.GroupBy(r => r.God, r => string.Join(',', r.Deck));
        Assert.All(decks, d => Assert.Equal(3, d.Distinct().Count()));
    }

    /// <summary>What the residents answer to the only one who is signed in, once he has that rank.</summary>
    private Task<T> AtRank<T>(int rank, Func<Residents, Account, T> ask)
    {
        var answer = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            // Single throws unless exactly one player is online, so sign in one client before
            // calling this. The answer would then never be set, and the wait below ends with a
            // timeout.
            var player = m_server.Realm.Online.Single();
            // The rank is set in the same piece of work as the question, so the residents already
            // see it when they are asked.
            m_server.Game.Handlers.Commands["player/seasonRank"](player, [$"{rank}"]);
            answer.SetResult(ask(new(m_server.Realm), player.Account));
        });
        return answer.Task.WaitAsync(TimeSpan.FromSeconds(30));
    }
}
