using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

public partial class Quest : SerializableData<QuestData>
{
    [Authored] private uint m_uuid;
    [Authored] private SpritePath m_sprite = new();
    [Authored] private Sprite? m_realSprite;
    [Authored] private GameMode m_forceGameMode;

    private GameMode m_gameMode;

    /// <summary>Where a quest is played.</summary>
    public enum GameMode { Auto, Default, Dungeon, Pvp_FriendExcluded }

    public QuestId Id => m_uuid;
    public SpritePath Sprite => m_sprite;

    /// <summary>The icon of a quest that came from the server.</summary>
    public Sprite? RealSprite => m_realSprite;

    public static Quest CreateQuestFromQuestData(QuestData data, Sprite? picture) => new() { Data = data, m_uuid = data.Id.Value, m_realSprite = picture };

    public override string GetFileName() => $"quests/{m_uuid}.json";

    /// <summary>The mode that the content fixes, else what is worked out once.</summary>
    public GameMode GetGameMode(Func<Quest, GameMode> workOut)
    {
        if (m_forceGameMode != GameMode.Auto)
            return m_forceGameMode;
        if (m_gameMode == GameMode.Auto)
            m_gameMode = workOut(this);
        return m_gameMode;
    }
}

public sealed class QuestDictionnary : DataDictionary<QuestId, Quest>
{
    private protected override bool MayBeEmpty => true;

    public Quest? GetQuest(QuestId id) => Find(id);

    /// <summary>Also for quests that the server brings later. False, with a line in the log, when there is one of that number.</summary>
    public bool AddQuest(Quest quest) => Add(quest.Id, quest);

    /// <summary>The first quest that gives an offering; null when none does.</summary>
    public Quest? GetQuestDataForOffering(OfferingId offering)
        => this.FirstOrDefault(q => q.Data!.Rewards.OfType<OfferingRewardItemData>().Any(r => r.OfferingId == offering));

    private protected override bool TryAdd(Quest quest)
    {
        quest.LoadData();
        if (quest.Data == null)
        {
            EngineLog.Error($"[Initialization] Failed to load quest data for quest named '{quest.Name}'.");
            return false;
        }
        return quest.Data.Disabled || AddQuest(quest);
    }
}
