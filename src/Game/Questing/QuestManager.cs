using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Questing;

/// <summary>The player's quests as the server tells of them, joined to what they ask for. The client never moves one by itself.</summary>
public sealed class QuestManager : PlayerData
{
    private static readonly HashSet<GameType> s_pvpFriendExcluded = [GameType.RandomRanked, GameType.RandomUnranked, GameType.Draft];

    private readonly OrderedDictionary<QuestId, PlayerQuest> m_playerQuests = [];

    // Quests that this version of the game doesn't know yet.
    private readonly Dictionary<QuestId, QuestInfo> m_questInfoWithNoData = [];

    private QuestDictionnary m_questDictionnary = new();
    private bool m_dailyResetAvailable;

    /// <summary>Told whether a daily quest may still be replaced, and when the next ones come.</summary>
    public event Action<bool, DateTime>? OnUpdateQuests;

    /// <summary>The next midnight, UTC, as of the last news.</summary>
    public DateTime NextDailyDateTime { get; private set; }

    /// <summary>How much a quest asks for.</summary>
    public static int GetMax(Quest quest)
    {
        var trigger = quest.Data!.Trigger;
        return trigger.Conditions.Exists(c => c is UsingEachGodCondition) ? Enum.GetValues<God>().Count(ValidGod) : trigger.Count;
    }

    /// <summary>Everybody may play the god.</summary>
    public static bool ValidGod(God god)
    {
        if (god == God.None)
            return false;
        var asset = GameSingleton.Instance.GetGodData(god);
        if (asset == null)
        {
            EngineLog.Error($"god asset data not found for: {god}");
            return false;
        }
        asset.LoadData();
        return asset.Data?.Availability == GodAvailability.AllUsers;
    }

    /// <summary>Where a quest is played, from what it asks for.</summary>
    public static Quest.GameMode GetGameMode(Quest quest, Func<QuestId, Quest?> lookup)
    {
        try
        {
            return GetGameMode(quest, lookup, []);
        }
        catch (Exception e)
        {
            EngineLog.Error($"The game mode of quest {quest.Id} can't be told.", e);
            return Quest.GameMode.Default;
        }
    }

    public void Initialize(QuestDictionnary quests)
    {
        m_questDictionnary = quests;
        foreach (var quest in quests)
            TakeWaiting(quest);
    }

    /// <param name="questInfosList">What the server says.</param>
    /// <param name="forceListReset">The list is complete: other quests are gone.</param>
    /// <param name="dailyResetAvailable">A daily quest may still be replaced today.</param>
    public void Update(IReadOnlyList<QuestInfo> questInfosList, bool forceListReset, bool dailyResetAvailable) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        if (forceListReset)
            Forget();
        foreach (var info in questInfosList)
        {
            if (GetQuestData(info.QuestId) is var quest && quest != null)
                m_playerQuests[info.QuestId] = new(info, quest);
            else
                m_questInfoWithNoData[info.QuestId] = info;
        }
        m_dailyResetAvailable = dailyResetAvailable;
        NextDailyDateTime = Clock.UtcNow.Date.AddDays(1);
        DispatchOnUpdateQuests();
    });

    public void RemoveQuests(IEnumerable<QuestId> quests) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        foreach (var quest in quests)
        {
            m_playerQuests.Remove(quest);
            m_questInfoWithNoData.Remove(quest);
        }
        DispatchOnUpdateQuests();
    });

    /// <summary>A quest that the game has only now heard of; the player may have it already.</summary>
    public void AddExtraQuest(Quest extraQuest, QuestClientInfoTexts clientInfoI18N) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        if (!m_questDictionnary.AddQuest(extraQuest))
            return;
        if (GameSingleton.HasInstance)
        {
            SetTexts();

            // Each language has a table of its own.
            GameSingleton.Instance.OnLanguageChanged += () =>
            {
                SetTexts();
                DispatchOnUpdateQuests();
            };
        }
        TakeWaiting(extraQuest);
        DispatchOnUpdateQuests();

        void SetTexts()
        {
            if (GameSingleton.Instance.Language is not { } language)
                return;
            language.SetEntryText($"{LanguageConstants.PREFIX_QUEST_NAME}{extraQuest.Id}", clientInfoI18N.GetNameText(language.Code));
            language.SetEntryText($"{LanguageConstants.PREFIX_QUEST_DESC}{extraQuest.Id}", clientInfoI18N.GetDescText(language.Code));
        }
    });

    public IEnumerable<Quest> GetQuests(Func<Quest, bool> predicate) => m_questDictionnary.Where(predicate);

    public Quest? GetQuestData(QuestId id) => m_questDictionnary.GetQuest(id);

    /// <summary>Those that the server spoke of last come last.</summary>
    public List<PlayerQuest> GetPlayerQuests(Func<PlayerQuest, bool> predicate) => [.. m_playerQuests.Values.Where(predicate).OrderBy(q => q.LastUpdate)];

    public List<PlayerQuest> GetPlayerQuests(QuestType type) => GetPlayerQuests(q => q.QuestType == type);

    /// <summary>Those whose reward can be claimed.</summary>
    public List<PlayerQuest> GetSucceedPlayerQuests() => GetPlayerQuests(q => q.QuestState == QuestStatus.Succeed && q.FirstReward() != null);

    public List<PlayerQuest> GetNewPlayerQuests() => GetPlayerQuests(q => q is { QuestState: QuestStatus.Started, Seen: false, IsHidden: false });

    public QuestProgression GetPlayerProgression(QuestId id)
    {
        var quest = GetQuestData(id);
        if (quest != null)
            return new(m_playerQuests.GetValueOrDefault(id)?.CurrentValue ?? 0, GetMax(quest));
        EngineLog.Error($"No quest id = {id}");
        return default;
    }

    public Quest.GameMode GetGameMode(Quest quest) => GetGameMode(quest, GetQuestData);

    public void DispatchOnUpdateQuests() => OnUpdateQuests?.Invoke(m_dailyResetAvailable, NextDailyDateTime);

    protected override void Forget()
    {
        m_playerQuests.Clear();
        m_questInfoWithNoData.Clear();
        m_dailyResetAvailable = false;
    }

    private void TakeWaiting(Quest quest)
    {
        if (m_questInfoWithNoData.Remove(quest.Id, out var info))
            m_playerQuests[quest.Id] = new(info, quest);
    }

    /// <param name="quest">The quest.</param>
    /// <param name="lookup">Finds the quests that it asks for.</param>
    /// <param name="above">Those that ask for this one, since quests that ask for each other would never end.</param>
    private static Quest.GameMode GetGameMode(Quest quest, Func<QuestId, Quest?> lookup, HashSet<QuestId> above)
    {
        quest.LoadData();
        var trigger = quest.Data!.Trigger;
        var types = trigger.Conditions.OfType<GameTypeCondition>().SelectMany(c => c.GameTypes).ToHashSet();
        if (trigger.Conditions.Exists(c => c is InDungeonRoomCondition) || types.Contains(GameType.DungeonRoom))
            return Quest.GameMode.Dungeon;
        if (types.SetEquals(s_pvpFriendExcluded) || trigger is ReachSpecificPlayerLevelTrigger)
            return Quest.GameMode.Pvp_FriendExcluded;
        if (trigger is not QuestCompleteQuestTrigger || !above.Add(quest.Id))
            return Quest.GameMode.Default;
        var modes = trigger.Conditions.OfType<QuestCompleteCondition>().Select(c => lookup(c.QuestId) is var needed && needed != null ? GetGameMode(needed, lookup, above) : Quest.GameMode.Default)
            .Distinct().ToList();
        above.Remove(quest.Id);
        return modes.Count == 1 ? modes[0] : Quest.GameMode.Default;
    }
}
