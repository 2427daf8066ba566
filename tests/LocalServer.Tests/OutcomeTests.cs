/*
 * Follows a finished fight into ranks, streaks, daily wins, evolutive cards and quests. Some tests
 * play a real fight between two clients, brought together by Meet; most build a FightOutcome with
 * Won and let Finish book it on the server's loop, which returns the messages of all services.
 * State is changed there too, in the action that runs just before the booking. The card box stays
 * open after the server is built: tests add or remove quests in it, and do so before signing in,
 * since quests are handed out when the account is loaded.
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
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace LocalServer.Tests;

/// <summary>What becomes of a fight that is over.</summary>
public sealed class OutcomeTests : IDisposable
{
    private const string GAMES = "zep-games", PLAYERS = "zep-players";
    /// <summary>
    /// Numbers of the cards in the box. LIGHT fills the preset deck, BIG_LIGHT is what it grows
    /// into, and SPELL is there for quests that count spells.
    /// </summary>
    private const uint LIGHT = 1, BIG_LIGHT = 2, SPELL = 3;

    private static readonly Guid s_deck = Guid.NewGuid();

    private readonly CardBox m_box = new();
    /// <summary>
    /// It is seven in the morning, and the time stands still unless a test moves it.
    /// </summary>
    private readonly TestClock m_clock = new() { Now = new(2026, 5, 1, 7, 0, 0, TimeSpan.Zero) };
    private readonly ServerHost m_server;
    private readonly TestPeer m_client = new();

    public OutcomeTests()
    {
        m_box.AddSummon(LIGHT, cost: 1, attack: 1, life: 2, movement: 4);
        m_box.AddSummon(BIG_LIGHT, cost: 1, attack: 1, life: 2, movement: 4);
        m_box.AddDamageSpell(SPELL, cost: 1, damage: 1);
        m_box.Records.DeckPresets.Add(s_deck, new DeckPresetData(s_deck, "First", God.Skarn, true, true)
        {
            TradingCardIds = [.. Enumerable.Repeat((TradingCardId)LIGHT, 45)],
        });
        // At its second level LIGHT becomes BIG_LIGHT and brings offering 7. A third level exists,
        // so that a great many points could carry the card past the second.
        m_box.Records.EvolutiveCards.Add(1, new()
        {
            Id = 1, Levels = [new() { RelatedCardId = LIGHT }, new() { RelatedCardId = BIG_LIGHT, Offerings = [7] }, new() { RelatedCardId = BIG_LIGHT }],
        });
        // Least and most are equal here and in the quests below, so that no reward depends on
        // chance.
        var tokens = new WheelTokenRewardItemData { MinQuantity = 3, MaxQuantity = 3 };
        m_box.Records.Offerings.Add(7, new() { Id = 7, Details = new TreasureOfferingDetailsData { Reward = tokens } });
        AddQuest(1, QuestType.Daily, new WinGameQuestTrigger(), new ZubelRewardItemData { MinQuantity = 30, MaxQuantity = 30 });
        AddQuest(2, QuestType.Daily, new PlaySpellQuestTrigger { Count = 3 }, new FragmentRewardItemData { MinQuantity = 5, MaxQuantity = 5 });
        // Four quests of this kind, of which three are listed at a time: 14 waits until one of the
        // others is claimed.
        for (uint once = 11; once <= 14; once++)
            AddQuest(once, QuestType.Once, new PlayGameQuestTrigger { Count = 2 }, new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 });
        // With so short an AbsenceTime, a player whose link is cut loses his fight almost at once.
        m_server = new(new() { Cards = m_box.Cards, Seed = 1, Clock = m_clock, Fights = new() { AbsenceTime = TimeSpan.FromMilliseconds(50) } });
    }

    public void Dispose()
    {
        m_client.Dispose();
        m_server.Dispose();
    }

    [Fact]
    public async Task Both_hear_of_the_end_in_the_right_order()
    {
        using var loser = new TestPeer();
        await Meet(loser);
        loser.Send(new ResignCmd(), GAMES);
        var told = m_client.ReceiveUntil<GameFinishedEvent>();
        // The balance comes just before the end of the fight: 500 to begin with and 15 for the
        // first win of the day.
        Assert.Equal(new PlayerZubelsEvent { Zubels = 515, FromReward = true }, told[^2]);
        ResultHandlerType[] expected =
        [
            ResultHandlerType.Rank, ResultHandlerType.WinningStreak, ResultHandlerType.GodStat, ResultHandlerType.Winning, ResultHandlerType.EvolutiveCards,
            ResultHandlerType.Quest,
        ];
        // The handlers are named in the order in which their messages follow. The calls below
        // receive them in just that order, so a change to one needs a change to the other.
        Assert.Equal(expected, ((GameFinishedEvent)told[^1]).ResultHandlers);
        Assert.Equal("1 0 to 2 30", m_client.Receive<PlayerSeasonalRankUpdateEvent>() is var rank
            ? $"{rank.PreviousRank.Level} {rank.PreviousRank.Xp} to {rank.NewRank.Level} {rank.NewRank.Xp}" : "");
        // Follows the rank, as WinningStreak is second among the handlers.
        Assert.Equal(1, m_client.Receive<WinningStreakUpdateEvent>().NewStreak);
        Assert.Equal(new PlayerGodStatistics { God = (int)God.Skarn, GamesCount = 1, Victories = 1 }, m_client.Receive<PlayerGodStatisticsUpdateEvent>().GodStat);
        // One of the three wins a day that are paid, worth the 15 already in the balance above.
        Assert.Equal(new WinningUpdateEvent { DailyWins = 1, MaxDailyWinsCount = 3, Zubels = 15 }, m_client.Receive<WinningUpdateEvent>());
        Assert.Empty(m_client.Receive<EvolutiveCardsXpEvent>().CardXp); // none was played
        Assert.Equal([(1u, QuestState.Done), (11, QuestState.Running), (12, QuestState.Running), (13, QuestState.Running)],
            m_client.Receive<UpdatePlayerQuestEvent>().QuestInfos.Select(q => (q.QuestId, q.State)));

        // Who runs away early has nothing of it.
        Assert.Equal([ResultHandlerType.Rank, ResultHandlerType.WinningStreak, ResultHandlerType.GodStat], loser.Await<GameFinishedEvent>().ResultHandlers);
        // A defeat at the very bottom leaves him at 0.
        Assert.Equal(0, loser.Await<PlayerSeasonalRankUpdateEvent>().NewRank.Xp);
    }

    [Fact]
    public async Task A_fight_counts_for_who_has_lost_his_link()
    {
        var (guest, password) = m_server.Accounts.CreateGuest("en", "Ann");
        // The block ends as soon as the fight has begun, and with it the link. The opponent then
        // wins by PlayerDisconnected once AbsenceTime has passed.
        using (var gone = new TestPeer())
            await Meet(gone, guest.Login, password);
        Assert.Equal(Reason.PlayerDisconnected, m_client.Await<GameFinishedEvent>().Reason);
        using var later = new TestPeer();
        await later.SignIn(m_server, guest.Login, password);
        // The fight is over by now, yet the tag is still sent, so that he can fetch the result he
        // missed.
        Assert.Equal(["Match"], later.Await<SessionCreationResult>().ReconnectionTags);
        later.Send(new RecoInMatchSoftCmd { LastEventRecieved = -1 }, GAMES);
        Assert.Equal([ResultHandlerType.Rank, ResultHandlerType.WinningStreak, ResultHandlerType.GodStat], later.Receive<GameFinishedEvent>().ResultHandlers);
        later.Receive<PlayerSeasonalRankUpdateEvent>();
        // The lost fight is in his statistics as well: one game and no victory.
        Assert.Equal(new PlayerGodStatistics { God = (int)God.Skarn, GamesCount = 1 }, Assert.Single(later.LoadAccount().OfType<PlayerGodStatisticsLoadedEvent>().Single().AllGodStats));
    }

    [Theory]
    // rank, points above its beginning, won, true, false and own relics: the next rank and its points
    [InlineData(1, 0, true, 0, 0, 0, "2 10")] // a first win is enough, with 10 for a new best rank
    [InlineData(1, 0, true, 2, 3, 0, "3 2")] // these 10 may bring the next one
    [InlineData(1, 19, true, 3, 2, 0, "3 19")] // two ranks at most for a newcomer
    [InlineData(4, 19, true, 2, 3, 0, "6 21")]
    [InlineData(5, 19, true, 5, 5, 0, "6 49")] // then one
    [InlineData(1, 0, false, 0, 1, 5, "1 7")]
    [InlineData(12, 3, false, 0, 0, 5, "12 0")] // no rank is lost
    [InlineData(12, 3, true, 2, 3, 2, "12 33")]
    [InlineData(22, 50, false, 0, 0, 2, "22 38")]
    [InlineData(30, 170, true, 2, 3, 0, "30 202")] // the last one has no end
    public async Task Ranks_follow_what_was_done(int rank, int points, bool won, int real, int fake, int lost, string expected)
    {
        // The rows can be checked against each other. The last one shows that a win with 2 true
        // and 3 false relics brings 32, from 170 to 202. From rank 1 at 0 the 10 for a new best
        // rank make it 42: two ranks of 20 and 2 over, hence "3 2". Where a limit on ranks holds,
        // the player stops at the last point of the rank allowed, as in "3 19" and "6 49".
        await SignIn();
        var told = await Finish(new(GameType.RandomRanked, Result.WinLose, won, Reason.OvrinDestroyed, 9, true,
            new(God.Skarn, []) { TrueRelicsDestroyed = real, FalseRelicsDestroyed = fake, OwnFalseRelicsLost = lost }), () =>
        {
            // The command sets the rank first, and the state is read only afterwards; a copy read
            // earlier would put the old rank back when saved. The points then go on top of the
            // rank's beginning.
            m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), [$"{rank}"]);
            var state = m_server.Realm.Accounts.Find(m_server.Realm.Online.Single().Account);
            state.SeasonRank.Xp += points;
            m_server.Realm.Accounts.Save(m_server.Realm.Online.Single().Account, state);
        });
        var news = told.OfType<PlayerSeasonalRankUpdateEvent>().Single();
        // Xp counts from the very first rank, so the floor is taken off to compare points within a
        // rank.
        Assert.Equal(expected, $"{news.NewRank.Level} {news.NewRank.Xp - news.NewRank.FloorXpForLevel}");
        // A new best rank is announced exactly when the level has risen. Those who stay where they
        // are, or lose, hear nothing of the kind.
        Assert.Equal(news.NewRank.Level > rank, news.NewBestRank);
    }

    /// <summary>Such an account would rise by a lost fight.</summary>
    [Fact]
    public async Task Who_played_when_the_first_ranks_were_wider_stands_where_he_stood()
    {
        await SignIn();
        var told = await Finish(new(GameType.RandomRanked, Result.WinLose, false, Reason.OvrinDestroyed, 9, true, new(God.Skarn, []) { OwnTrueRelicsLost = 5 }), () =>
        {
            var account = m_server.Realm.Online.Single().Account;
            var state = m_server.Realm.Accounts.Find(account);
            // These bounds are written by hand and belong to a wider scale. What has to survive is
            // the level and the distance from its floor, 550 - 510 = 40, not the sum of 550.
            state.SeasonRank = new() { Level = 12, BestLevel = 12, FloorXpForLevel = 510, CeilXPForLevel = 590, Xp = 550 };
            m_server.Realm.Accounts.Save(account, state);
        });
        var news = told.OfType<PlayerSeasonalRankUpdateEvent>().Single();
        // The previous rank is already told on the present scale, still level 12 with 40 points.
        // The defeat then takes 5 and leaves 35.
        Assert.Equal((12, 40, 12, 35), (news.PreviousRank.Level, news.PreviousRank.Xp - news.PreviousRank.FloorXpForLevel, news.NewRank.Level, news.NewRank.Xp - news.NewRank.FloorXpForLevel));
    }

    [Fact]
    public async Task Wins_in_a_row_and_the_first_of_a_day_bring_more()
    {
        await SignIn();
        var wins = new List<string>();
        for (int i = 0; i < 5; i++)
        {
            var told = await Finish(Won());
            wins.Add($"{told.OfType<WinningUpdateEvent>().Single().Zubels} {told.OfType<PlayerSeasonalRankUpdateEvent>().Single().Modifications.WinningStreak}");
        }
        // The first number is the pay for the win: 15, 15, then 30 for the third of the day. From
        // the fourth on there is none, and a null prints as nothing, which leaves the space in
        // front. The second number is the streak's bonus, 3 for every win in a row before this
        // one: 0, 3, 6, 9, 12.
        Assert.Equal(["15 0", "15 3", "30 6", " 9", " 12"], wins);
        // One defeat ends the streak.
        Assert.Equal(0, (await Finish(Won() with { HasWon = false })).OfType<WinningStreakUpdateEvent>().Single().NewStreak);
    }

    [Fact]
    public async Task Evolutive_cards_learn_and_their_levels_bring_gifts()
    {
        await SignIn();
        var outcome = Won(LIGHT) with { Type = GameType.VersusIa };
        // LIGHT was played twice and has destroyed something; SPELL was played too but isn't
        // evolutive, so a single card has learned.
        outcome = outcome with { Deeds = outcome.Deeds with { Played = [LIGHT, LIGHT, SPELL], Destroyers = [LIGHT] } };
        var first = (await Finish(outcome)).OfType<EvolutiveCardsXpEvent>().Single();
        Assert.Equal((80u, LIGHT), (first.CardXp.Single().Xp, first.TradingCardsUsed.Single()));
        // A hundred plays are worth more than one level needs. The points stop at 499, so the
        // third level isn't reached in the same fight.
        outcome = outcome with { Deeds = outcome.Deeds with { Played = [.. Enumerable.Repeat((TradingCardId)LIGHT, 100)] } };
        Assert.Equal(499u, (await Finish(outcome)).OfType<EvolutiveCardsXpEvent>().Single().CardXp.Single().Xp); // one level at a time
        var account = m_client.LoadAccount();
        Assert.Equal(4, account.OfType<PlayerAccountLoadedEvent>().Single().WheelTokens);
        // The second level has put BIG_LIGHT into the collection, and its offering waits to be
        // revealed.
        Assert.Contains(BIG_LIGHT, account.OfType<ListCollectionCardsEvent>().Last().CardsWithQty1);
        Assert.Equal([7u], account.OfType<OfferingsOwnedEvent>().Single().Unrevealed);

        // It is still in the god's own deck, but no longer the player's.
        var gone = await Finish(outcome, () =>
        {
            var client = m_server.Realm.Online.Single();
            // Takes away as many of every card as the player has. The counts are copied into a
            // list first, so that Change doesn't alter what is still being read.
            m_server.Realm.Collections.Change(client, [.. m_server.Realm.Collections.Count(client.Account).Select(static c => KeyValuePair.Create(c.Key, -c.Value))]);
        });
        Assert.Empty(gone.OfType<EvolutiveCardsXpEvent>().Single().CardXp);
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(RankService.ALL_MODES, true)]
    public async Task No_quest_leads_to_a_locked_door(int rank, bool isGiven)
    {
        // This number is lower than those of the other quests of its type, so it would come before
        // 14 if it were open to the player.
        const uint DRAFT = 5;
        AddQuest(DRAFT, QuestType.Once, new DraftMatchEndTrigger(), new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 });
        await SignIn();
        await Finish(Won());
        // Two fights finish the quests 11 to 13. The rank is set before the second, so that it
        // holds when claiming 11 makes room for another quest: the draft's at ALL_MODES, but not
        // at rank 1.
        await Finish(Won(), () => m_server.Game.Handlers.Commands["player/seasonRank"](m_server.Realm.Online.Single(), [$"{rank}"]));
        m_client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { 11 } }, PLAYERS);
        Assert.Equal(isGiven, m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Any(static q => q.QuestId == DRAFT));
    }

    [Fact]
    public async Task Quests_are_counted_and_paid()
    {
        await SignIn();
        // Both daily quests and three of the others; 14 is not listed yet.
        Assert.Equal([1, 2, 11, 12, 13], Quests(m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Single()));
        await Finish(Won(SPELL));
        // With the spell of the first fight this makes four, more than the three that quest 2 asks
        // for. Quests 11 to 13 have their second fight. Quest 1 was done by the first win and
        // isn't reported again.
        var told = (await Finish(Won(SPELL, SPELL, SPELL))).OfType<UpdatePlayerQuestEvent>().Single();
        Assert.All(told.QuestInfos, q => Assert.Equal(QuestState.Done, q.State));
        Assert.Equal([2, 11, 12, 13], Quests(told));

        m_client.LoadAccount();
        // 99 doesn't exist and is passed over without harm to the rest.
        m_client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { 1, 2, 11, 99 } }, PLAYERS);
        var paid = m_client.ReceiveUntil<UpdatePlayerQuestEvent>();
        var claimed = (UpdatePlayerQuestEvent)paid[^1];
        // Quest 11 is paid first with 1, then quest 1 with 30 Zubels and quest 2 with 5 fragments.
        Assert.Equal((UpdateReason.ClaimReward, "1 30 5"), (claimed.Reason, string.Join(" ", claimed.QuestInfos.Select(q => q.Reward.Zubels ?? q.Reward.Fragments))));
        // Two wins had brought the balance from 500 to 530. Quest 11 adds 1 and quest 1 adds 30;
        // fragments don't touch it.
        Assert.Equal([531, 561], paid.OfType<PlayerZubelsEvent>().Select(z => z.Zubels));
        // The next one had counted all along.
        var next = Assert.Single(m_client.Receive<UpdatePlayerQuestEvent>().QuestInfos);
        Assert.Equal((14u, QuestState.Done), (next.QuestId, next.State));
        m_client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { 1 } }, PLAYERS);
        Assert.Empty(m_client.Receive<UpdatePlayerQuestEvent>().QuestInfos); // not twice

        static IEnumerable<int> Quests(UpdatePlayerQuestEvent quests) => quests.QuestInfos.Select(q => (int)q.QuestId).Order();
    }

    [Fact]
    public async Task A_quest_may_ask_for_a_whole_run_of_the_draft_and_for_another_quest()
    {
        // RUN needs a win in the draft that is at least the second of the run, with one defeat at
        // most.
        const uint RUN = 5, AFTER = 6;
        var coin = new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 };
        AddQuest(RUN, QuestType.EveryDay, new WinGameQuestTrigger { Conditions = [new DraftCondition { MinVictories = 2, MaxDefeats = 1 }] }, coin);
        // Nine wins are out of reach here, so AFTER stays unfinished and its count can be read
        // after each fight.
        AddQuest(AFTER, QuestType.EveryDay, new WinGameQuestTrigger { Count = 9, Conditions = [new QuestCompleteCondition { QuestId = RUN }] }, coin);
        await SignIn();
        // Gives the player a draft that is ready to fight, without having him choose cards.
        m_server.Realm.Store.Keep(m_server.Realm.Online.Single().Account, new DraftRun { Step = DraftStep.ReadyToFight, God = God.Skarn });
        var states = new List<string>();
        for (int fight = 0; fight < 4; fight++)
        {
            // The second of the four fights is a ranked one and doesn't count for the draft.
            await Finish(Won() with { Type = fight == 1 ? GameType.RandomRanked : GameType.Draft });
            var quests = m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.ToDictionary(static q => q.QuestId, static q => q.Value);
            states.Add($"{quests[RUN]} {quests[AFTER]}");
        }
        // RUN is done by the third fight, which is the second win in the draft. That same fight
        // doesn't yet count for AFTER, since RUN wasn't complete before it; the fourth does.
        Assert.Equal(["0 0", "0 0", "1 0", "1 1"], states);
    }

    /// <summary>It is given in the morning, so that nobody has to come back for it.</summary>
    [Fact]
    public async Task A_quest_of_an_event_counts_in_its_own_hours()
    {
        const uint EVENT = 5;
        AddQuest(EVENT, QuestType.Event, new PlayGameQuestTrigger { Count = 9 }, new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 });
        // The hours are set after the quest was added, but before the player signs in at seven, an
        // hour before it starts.
        var quest = m_box.Records.Quests[EVENT];
        (quest.StartDate, quest.EndDate) = (new() { Year = 2026, Month = 5, Day = 1, Hour = 8 }, new() { Year = 2026, Month = 5, Day = 1, Hour = 18 });
        await SignIn();
        var counted = new List<bool>();
        foreach (int hour in new[] { 7, 8, 17, 18 })
        {
            // Half past each hour, so the fights fall clearly within or outside the hours from 8
            // to 18: 7:30 and 18:30 count for nothing, 8:30 and 17:30 do.
            m_clock.Now = new(2026, 5, 1, hour, 30, 0, TimeSpan.Zero);
            counted.Add((await Finish(Won())).OfType<UpdatePlayerQuestEvent>().Single().QuestInfos.Any(static q => q.QuestId == EVENT));
        }
        Assert.Equal([false, true, true, false], counted);
    }

    [Fact]
    public async Task A_quest_for_a_sleeping_god_goes_when_all_are_awake()
    {
        const uint SLEEPER = 5;
        var sleeping = new GameTypeCondition { GameTypes = [GameType.UnlockYarrin] };
        // Only a win in UnlockYarrin counts, so the quest makes sense only while Yarrin still
        // sleeps.
        AddQuest(SLEEPER, QuestType.Once, new WinGameQuestTrigger { Conditions = [sleeping] }, new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 });
        for (uint other = 11; other <= 14; other++)
            m_box.Records.Quests.Remove(other); // they would take its place
        await SignIn();
        // The account has all gods from the start, as the server was built without HasGodsToWin.
        // One has to be taken away before the quest can appear.
        Assert.True(await IsThere(static gods => gods.Remove((int)God.Yarrin)));
        Assert.False(await IsThere(static gods => gods.Add((int)God.Yarrin)));

        async Task<bool> IsThere(Action<ICollection<int>> change)
        {
            // The fight is lost on purpose and serves to change the gods on the server's loop.
            await Finish(Won() with { HasWon = false }, before: () =>
            {
                var account = m_server.Realm.Online.Single().Account;
                var state = m_server.Realm.Accounts.Find(account);
                change(state.GodDecksUnlocked);
                m_server.Realm.Accounts.Save(account, state);
            });
            // The list is looked at on the next day, when quests are given anew.
            m_clock.Now = m_clock.Now.AddDays(1);
            return m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Any(static q => q.QuestId == SLEEPER);
        }
    }

    /// <summary>Whether it stood in his list when he won, or waited behind others.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_quest_for_sleeping_gods_that_was_begun_is_done_when_the_last_ones_are_bought(bool isListed)
    {
        const uint SLEEPERS = 20;
        // With these gone the quest gets a place at once. If isListed is false the loop doesn't
        // run, and quest 20 waits behind the others.
        for (uint other = 11; isListed && other <= 14; other++)
            m_box.Records.Quests.Remove(other);
        var sleeping = new GameTypeCondition { GameTypes = [GameType.UnlockYarrin, GameType.UnlockSkarn] };
        AddQuest(SLEEPERS, QuestType.Once, new WinGameQuestTrigger { Count = 2, Conditions = [sleeping] }, new ZubelRewardItemData { MinQuantity = 1, MaxQuantity = 1 });
        await SignIn();
        // One god has to sleep, or the quest wouldn't be given.
        m_server.Loop.Post(() => Change(static gods => gods.Remove((int)God.Yarrin)));
        m_clock.Now = m_clock.Now.AddDays(1);
        Assert.Equal(isListed, m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Any(static q => q.QuestId == SLEEPERS));
        // This win counts for the quest, listed or not. The ranked one after it doesn't, but it is
        // the second fight for 11 to 13, which can then be claimed to make room. Where those were
        // removed, the claim changes nothing.
        await Finish(Won() with { Type = GameType.UnlockSkarn });
        await Finish(Won());
        m_client.Send(new ClaimRewardForQuestCmd { QuestsUuid = { 11, 12, 13 } }, PLAYERS);
        Assert.Equal((QuestState.Running, 1), Find());
        m_server.Loop.Post(() => Change(static gods => gods.Add((int)God.Yarrin)));
        m_clock.Now = m_clock.Now.AddDays(1);
        // With Yarrin awake no such fight is left to win, so the missing step is made good: from 1
        // of 2 to done.
        Assert.Equal((QuestState.Done, 2), Find());

        (QuestState, int) Find()
        {
            var found = m_client.LoadAccount().OfType<UpdatePlayerQuestEvent>().Last().QuestInfos.Single(static q => q.QuestId == SLEEPERS);
            return (found.State, found.Value);
        }

        void Change(Action<ICollection<int>> change)
        {
            // Read, changed and saved in one go, within the work posted to the loop.
            var account = m_server.Realm.Online.Single().Account;
            var state = m_server.Realm.Accounts.Find(account);
            change(state.GodDecksUnlocked);
            m_server.Realm.Accounts.Save(account, state);
        }
    }

    /// <summary>Others wait behind his first steps, and would be paid out of the blue.</summary>
    [Fact]
    public async Task A_newcomers_quests_of_the_day_count_once_he_has_seen_them()
    {
        await SignIn();
        m_client.Send(new MarkQuestAsSeenCmd { QuestsUuid = { 2 } }, PLAYERS);
        // The answer shows that the quest has been marked before the fight is booked.
        m_client.Await<UpdatePlayerQuestEvent>();
        var told = await Finish(Won(SPELL, SPELL, SPELL), before: () =>
        {
            var account = m_server.Realm.Online.Single().Account;
            var state = m_server.Realm.Accounts.Find(account);
            // Without this entry among his TutorialBlocks, daily quests count only if he has
            // marked them as seen.
            state.TutorialBlocks.Remove((int)TutorialBlock.DailyQuests);
            m_server.Realm.Accounts.Save(account, state);
        });
        // The win would have done quest 1 as well, but he hasn't seen that one. Quests 11 to 13
        // have only one of their two fights.
        Assert.Equal(2u, Assert.Single(told.OfType<UpdatePlayerQuestEvent>().Single().QuestInfos, static q => q.State == QuestState.Done).QuestId);
    }

    [Fact]
    public void Quests_ask_for_many_things()
    {
        // Asks the counting directly, with no client and no quest in the box.
        var counting = new QuestCounting(m_server.Realm);
        // Deck, cards played and deeds have different numbers, so that a mix-up would show. Two
        // LIGHT are in the deck but only one was played: UsingXCard finds 2, PlaySummoning counts
        // 1. Opposing relics add up to 2 + 1 = 3, while the player's own false ones are 6.
        var outcome = Won() with
        {
            Deeds = new(God.Skarn, [LIGHT, LIGHT, SPELL])
            {
                Played = [LIGHT, SPELL, SPELL], Kills = 4, RelicsRevealed = 3, TrueRelicsDestroyed = 2, FalseRelicsDestroyed = 1,
                OwnTrueRelicsLost = 5, OwnFalseRelicsLost = 6,
            },
            Room = 3,
        };
        (QuestTrigger Trigger, int Count)[] cases =
        [
            (new LooseGameQuestTrigger(), 0), (new KillSummoningQuestTrigger(), 4), (new RevealOvrinQuestTrigger(), 3), (new MatchVsFriendQuestTrigger(), 0),
            (new DestroyOvrinQuestTrigger { Opponent = true, Real = true, Fake = true }, 3), (new DestroyOvrinQuestTrigger { Owned = true, Fake = true }, 6),
            (new PlaySummoningQuestTrigger(), 1), (new PlaySummoningQuestTrigger { Family = SummonFamily.None + 1 }, 0),
            (new PlaySpecificCardQuestTrigger { CardId = [SPELL] }, 2),
            (With(new UsingGodOrGodCondition { God1 = God.Grask, God2 = God.Skarn }), 1), (With(new UsingGodCondition { God = God.Grask }), 0),
            (With(new GameTypeCondition { GameTypes = [GameType.VersusIa] }), 0), (With(new UsingXTurn { Min = 9 }), 1), (With(new UsingXTurn { Max = 8 }), 0),
            (With(new UsingXCard { Summon = true, Min = 2, Max = 2 }), 1), (With(new UsingPresetDeck { Used = true }), 0),
            (With(new UsingXTurn { Max = 8 }, new UsingXTurn()), 0),
            (With(new InDungeonRoomCondition { DungeonRoomIds = 3 }), 1), (With(new InDungeonRoomCondition { DungeonRoomIds = 2 }), 0),
        ];
        // Bounds include their own number: the fight has nine turns, so Min 9 holds and Max 8
        // doesn't. Where a trigger has several conditions, one that fails is enough for 0.
        Assert.All(cases, c => Assert.Equal(c.Count, counting.Count(c.Trigger, outcome)));
        // A friendly fight counts for this trigger, but not when it belongs to a cup.
        Assert.Equal([1, 0], new[] { false, true }.Select(cup => counting.Count(new MatchVsFriendQuestTrigger(), outcome with { Type = GameType.Friendly, IsOfCup = cup })));

        static WinGameQuestTrigger With(params AbstractCondition[] conditions) => new() { Conditions = [.. conditions] };
    }

    [Fact]
    public async Task Rivals_have_names_and_change()
    {
        await SignIn();
        var names = new HashSet<string>();
        for (int i = 0; i < 5; i++)
        {
            m_client.Send(new CreateGameCmd { Type = GameType.RandomRanked, DeckId = s_deck.ToUuid() }, GAMES);
            // The rival is known by his tag, four characters that begin with 1; Single would throw
            // if the player's own tag looked the same.
            var rival = m_client.Await<GameStartedEvent>().Players.Select(p => p.Profile).Single(p => p.NickName.Tag.StartsWith('1') && p.NickName.Tag.Length == 4);
            // A newcomer meets rivals from the lower ranks.
            Assert.InRange(rival.Level, 1, 6);
            names.Add(rival.NickName.Nickname);
            m_client.Send(new ResignCmd(), GAMES);
            // The fight has to be over before the next one is asked for.
            m_client.Await<GameFinishedEvent>();
        }
        // The set drops repeated names, so five of them mean that no rival came twice.
        Assert.Equal(5, names.Count);
    }

    /// <summary>
    /// A ranked fight won in nine turns with Skarn. The cards given are both the deck and what was
    /// played; tests that need them to differ change the result using "with".
    /// </summary>
    private static FightOutcome Won(params TradingCardId[] cards)
        => new(GameType.RandomRanked, Result.WinLose, true, Reason.OvrinDestroyed, 9, true, new(God.Skarn, cards) { Played = cards });

    private void AddQuest(uint id, QuestType type, QuestTrigger trigger, AbstractRewardItemData reward)
        => m_box.Records.Quests.Add(id, new() { Id = id, Type = type, Trigger = trigger, Rewards = [reward] });

    private async Task SignIn()
    {
        await m_client.SignIn(m_server);
        m_client.LoadAccount();
    }

    /// <summary>Has the server book a fight that nobody fought.</summary>
    private async Task<List<IMessage>> Finish(FightOutcome outcome, Action? before = null)
    {
        // Without this option the rest of the test could run on the server's loop, inside
        // SetResult, and then block the very loop whose answers it waits for.
        var told = new TaskCompletionSource<List<IMessage>>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_server.Loop.Post(() =>
        {
            // Runs in the same piece of work as the booking, so nothing else on the loop can come
            // between the two.
            before?.Invoke();
            // The list is complete before the result is set, so the services have finished their
            // work when the test goes on. The messages go to the test instead of over the client's
            // link.
            told.SetResult([.. m_server.Realm.Services.SelectMany(s => s.Finish(m_server.Realm.Online.Single(), outcome)).Select(r => r.Message)]);
        });
        // If no result comes, the test fails with a TimeoutException after ten seconds instead of
        // hanging.
        return await told.Task.WaitAsync(TimeSpan.FromSeconds(10));
    }

    /// <summary>Brings two players into a ranked fight.</summary>
    private async Task Meet(TestPeer other, string? login = null, string password = "")
    {
        await SignIn();
        // Without a login the other player is a stranger to the test. A test that needs him again
        // later makes the account itself and passes it in.
        if (login == null)
            await other.SignIn(m_server);
        else
        {
            await other.SignIn(m_server, login, password);
            other.Await<SessionCreationResult>();
        }
        other.LoadAccount();
        // Both ask for the same type of fight, and so meet each other.
        foreach (var peer in new[] { m_client, other })
            peer.Send(new CreateGameCmd { Type = GameType.RandomRanked, DeckId = s_deck.ToUuid() }, GAMES);
        // Both have to report that they have loaded before the mulligan begins. The wait at the
        // end makes sure that the fight is truly under way when a test goes on.
        foreach (var peer in new[] { m_client, other })
        {
            peer.Await<GameStartedEvent>();
            peer.Send(new PlayerReadyCmd { Phase = PhaseDone.Loading }, GAMES);
        }
        m_client.Await<MulliganStartEvent>();
    }
}
