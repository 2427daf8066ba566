/*
 * Checks how the quest manager joins two sources: the quests the game knows, kept in the
 * dictionary, and what the server says of the player's progress, given to Update. A test first
 * puts quests made by Make into the dictionary, then passes infos with the same ids and reads the
 * result from the manager. The other tests cover the time zones of events, the choice of a text by
 * language and the game mode worked out from a quest's conditions.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Questing;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Game.Tests.Questing;

public sealed class QuestManagerTests : IDisposable
{
    private readonly QuestManager m_quests = new();
    private readonly QuestDictionnary m_known = new();

    public QuestManagerTests()
    {
        ActionsDelaying.WhenDataLoaded.StopDelaying();
        m_quests.Initialize(m_known);
    }

    /// <summary>
    /// The switch is static, so it is put back for whichever test comes next.
    /// </summary>
    public void Dispose() => ActionsDelaying.WhenDataLoaded.Reset();

    /// <summary>
    /// Without a trigger the quest asks for five won games, and that 5 is the goal the tests
    /// compare progress with.
    /// </summary>
    private static Quest Make(uint id, QuestTrigger? trigger = null, params AbstractRewardItemData[] rewards)
        => Quest.CreateQuestFromQuestData(new() { Id = id, Trigger = trigger ?? new WinGameQuestTrigger { Count = 5 }, Rewards = [.. rewards] }, null);

    /// <summary>
    /// The server sends the value 2 in each row, but it counts only while the quest is Running;
    /// otherwise the goal of 5 is shown. A rewarded quest counts as seen although the server says
    /// it isn't, and an empty state reads as Started.
    /// </summary>
    [Theory]
    [InlineData(QuestState.Running, false, QuestStatus.Started, 2, false)]
    [InlineData(QuestState.Done, false, QuestStatus.Succeed, 5, false)]
    [InlineData(QuestState.Rewarded, false, QuestStatus.Rewarded, 5, true)]
    [InlineData(QuestState.UpdatePlayerQuestEventQuestStateEmpty, true, QuestStatus.Started, 5, true)]
    public void A_quest_is_what_the_server_says(QuestState state, bool isSeen, QuestStatus status, int value, bool seen)
    {
        m_known.AddQuest(Make(1));
        m_quests.Update([new() { QuestId = 1, State = state, Value = 2, Seen = isSeen }], forceListReset: true, dailyResetAvailable: false);
        var quest = m_quests.GetPlayerQuests(QuestType.Daily).Single();
        Assert.Equal((status, value, seen), (quest.QuestState, quest.CurrentValue, quest.Seen));
        Assert.Equal(new(value, 5), m_quests.GetPlayerProgression(1));
    }

    /// <summary>As the server counts, wherever the player lives.</summary>
    [Theory]
    [InlineData("America/Sao_Paulo")]
    [InlineData("Asia/Vladivostok")]
    public void An_event_ends_at_the_same_moment_everywhere(string zone)
    {
        var before = Environment.GetEnvironmentVariable("TZ");
        try
        {
            Environment.SetEnvironmentVariable("TZ", zone);
            // The runtime keeps the local time zone in a cache, so the new variable has no effect
            // until that is cleared.
            TimeZoneInfo.ClearCachedData();
            // Makes sure that the zone was taken over. On a machine that stayed at UTC the
            // comparisons below would hold without proving anything.
            Assert.NotEqual(TimeSpan.Zero, TimeZoneInfo.Local.BaseUtcOffset);
            var data = Make(1);
            (data.Data!.StartDate, data.Data.EndDate) = (new() { Year = 2026, Month = 3, Day = 5 }, new() { Year = 2026, Month = 3, Day = 6, Hour = 18, Minute = 30 });
            m_known.AddQuest(data);
            m_quests.Update([new() { QuestId = 1 }], forceListReset: true, dailyResetAvailable: false);
            var quest = m_quests.GetPlayerQuests(static _ => true).Single();
            // A date without a time means midnight in UTC, not midnight where the player lives.
            Assert.Equal(new DateTime(2026, 3, 5, 0, 0, 0, DateTimeKind.Utc), quest.StartDate!.Value.ToUniversalTime());
            Assert.Equal(new DateTime(2026, 3, 6, 18, 30, 0, DateTimeKind.Utc), quest.EndDate!.Value.ToUniversalTime());
        }
        finally
        {
            // Variable and cache belong to the whole process, so they are restored even when an
            // assertion fails.
            Environment.SetEnvironmentVariable("TZ", before);
            TimeZoneInfo.ClearCachedData();
        }
    }

    [Fact]
    public void A_quest_waits_until_the_game_knows_it()
    {
        m_known.AddQuest(Make(1, null, new TutorialStepRewardItemData()));
        m_known.AddQuest(Make(2, null, new TutorialStepRewardItemData(), new ZubelRewardItemData()));
        // The server reports all three as done, but quest 3 isn't in the dictionary yet.
        QuestInfo[] all = [.. new uint[] { 1, 2, 3 }.Select(id => new QuestInfo { QuestId = id, State = QuestState.Done })];
        m_quests.Update(all, forceListReset: true, dailyResetAvailable: false);
        Assert.Equal(2, m_quests.GetPlayerQuests(_ => true).Count);
        // Quest 1 is missing here because a tutorial step is all it gives; quest 2 has zubels
        // besides, so there is something to claim.
        Assert.Equal(2u, m_quests.GetSucceedPlayerQuests().Single().Uuid.Value);
        // Quest 3 shows up without another Update: the manager has kept what the server said of
        // it.
        m_quests.AddExtraQuest(Make(3), new());
        Assert.Equal([1u, 2u, 3u], m_quests.GetPlayerQuests(_ => true).Select(q => q.Uuid.Value));
        // The unknown id 7 is passed over. The empty update that follows doesn't force a reset, so
        // it removes nothing, and 3 - 1 = 2 quests are left.
        m_quests.RemoveQuests([1, 7]);
        m_quests.Update([], forceListReset: false, dailyResetAvailable: false);
        Assert.Equal(2, m_quests.GetPlayerQuests(_ => true).Count);
    }

    /// <summary>
    /// Without a text in the player's language the English one is taken, and of two English ones
    /// the later. With neither, the result is empty, not null.
    /// </summary>
    [Theory]
    [InlineData("FR", "fr en", "fr")]
    [InlineData("RU", "de en en", "en2")]
    [InlineData("RU", "de", "")]
    public void A_quest_from_afar_speaks_the_players_language(string language, string known, string expected)
    {
        var texts = new QuestClientInfoTexts { Name = [.. known.Split(' ').Select((l, i) => new QuestClientInfoText(l, l == "en" && i > 1 ? "en2" : l))] };
        Assert.Equal(expected, texts.GetNameText(language));
    }

    [Fact]
    public void A_quest_says_where_it_is_played()
    {
        m_known.AddQuest(Make(1, On(GameType.DungeonRoom, GameType.Draft)));
        m_known.AddQuest(Make(2, new WinGameQuestTrigger { Conditions = [new InDungeonRoomCondition()] }));
        m_known.AddQuest(Make(3, On(GameType.Draft, GameType.RandomRanked, GameType.RandomUnranked)));
        m_known.AddQuest(Make(4, On(GameType.Draft, GameType.RandomRanked)));
        m_known.AddQuest(Make(5, new ReachSpecificPlayerLevelTrigger()));
        m_known.AddQuest(Make(6, After(1, 2)));
        m_known.AddQuest(Make(7, After(1, 3)));
        // The quest waits for itself, so a search that simply followed the conditions would go
        // round forever.
        m_known.AddQuest(Make(8, After(8))); // never ends
        // Quest 3 names all three modes against strangers and quest 4 leaves one out, which makes
        // it Default. Quest 6 takes over Dungeon because 1 and 2 agree; quest 7 gets Default
        // because 1 and 3 don't.
        Assert.Equal("Dungeon Dungeon Pvp_FriendExcluded Default Pvp_FriendExcluded Dungeon Default Default",
            string.Join(' ', Enumerable.Range(1, 8).Select(id => m_quests.GetGameMode(m_quests.GetQuestData((uint)id)!))));

        static QuestTrigger On(params GameType[] types) => new WinGameQuestTrigger { Conditions = [new GameTypeCondition { GameTypes = [.. types] }] };

        static QuestTrigger After(params uint[] quests)
            => new QuestCompleteQuestTrigger { Conditions = [.. quests.Select(q => new QuestCompleteCondition { QuestId = q })] };
    }
}
