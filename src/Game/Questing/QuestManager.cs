using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Engine;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Questing;

/// <summary>The quests of the player as the server tells of them. What they ask for and how they are shown is to follow.</summary>
public sealed class QuestManager
{
    private readonly Dictionary<QuestId, QuestInfo> m_playerQuests = [];

    /// <summary>Told whether a daily quest may still be replaced, and when the next ones come.</summary>
    public event Action<bool, DateTime>? OnUpdateQuests;

    public IReadOnlyDictionary<QuestId, QuestInfo> PlayerQuests => m_playerQuests;

    public bool DailyResetAvailable { get; private set; }

    /// <summary>The next midnight, UTC.</summary>
    public DateTime NextDailyDateTime { get; private set; }

    /// <summary>What there is to do, once the game data is loaded.</summary>
    public QuestDictionnary? Quests { get; private set; }

    public void Initialize(QuestDictionnary quests) => Quests = quests;

    /// <param name="reset">The list is complete: other quests are gone.</param>
    public void Update(IReadOnlyList<QuestInfo> quests, bool reset, bool dailyResetAvailable) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        if (reset)
            m_playerQuests.Clear();
        foreach (var quest in quests)
            m_playerQuests[quest.QuestId] = quest;
        DailyResetAvailable = dailyResetAvailable;
        NextDailyDateTime = Clock.UtcNow.Date.AddDays(1);
        DispatchOnUpdateQuests();
    });

    public void RemoveQuests(IEnumerable<QuestId> quests) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        foreach (var quest in quests)
            m_playerQuests.Remove(quest);
        DispatchOnUpdateQuests();
    });

    private void DispatchOnUpdateQuests() => OnUpdateQuests?.Invoke(DailyResetAvailable, NextDailyDateTime);
}
