using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Questing;

/// <summary>How far a player is.</summary>
public readonly record struct QuestProgression(int Current, int Max)
{
    public bool IsCompleted => Current == Max;
}

/// <summary>A quest of the player: what the server says of it, and what it asks for.</summary>
public sealed class PlayerQuest : IEquatable<PlayerQuest>
{
    // An end before that means that there is none.
    private const int FIRST_YEAR = 2017;

    private readonly Quest m_data;

    public PlayerQuest(QuestInfo questInfo, Quest data)
    {
        m_data = data;
        QuestState = questInfo.State.ToStatus();
        CurrentValue = questInfo.State == Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types.QuestState.Running ? questInfo.Value : QuestManager.GetMax(data);
        Seen = questInfo.Seen || QuestState == QuestStatus.Rewarded;
        LastUpdate = Clock.UtcNow.Ticks;
    }

    public QuestId Uuid => Record.Id;

    public QuestType QuestType => Record.Type;

    public int CurrentValue { get; }

    public QuestStatus QuestState { get; }

    /// <summary>The player has been shown it.</summary>
    public bool Seen { get; set; }

    /// <summary>When the server last spoke of it, in ticks.</summary>
    public long LastUpdate { get; }

    /// <summary>In the player's own time, like the start.</summary>
    public DateTime? EndDate => HasEnd ? ToLocalTime(Record.EndDate) : null;

    public DateTime? StartDate => HasEnd ? ToLocalTime(Record.StartDate) : null;

    public bool IsHidden => Record.Hidden;

    /// <summary>What the player has to do.</summary>
    public QuestTrigger Trigger => Record.Trigger;

    public string DisplayedName => i18n.DisplayedName(Uuid);

    public string DisplayedDescription => i18n.DisplayedDescription(Uuid);

    private QuestData Record => m_data.Data!;

    private bool HasEnd => !(Record.EndDate?.Year < FIRST_YEAR);

    public static bool operator ==(PlayerQuest? one, PlayerQuest? other) => one is null ? other is null : one.Equals(other);

    public static bool operator !=(PlayerQuest? one, PlayerQuest? other) => !(one == other);

    /// <summary>What the player gets; a step of the tutorial is no gain.</summary>
    public List<AbstractRewardItemData> AllRewards() => [.. Record.Rewards.Where(r => r is not TutorialStepRewardItemData)];

    public AbstractRewardItemData? FirstReward() => Record.Rewards.Find(r => r is not TutorialStepRewardItemData);

    /// <summary>The quest's picture, for which the quests' archive must be open; null for none.</summary>
    public Sprite? GetIllu() => m_data.Sprite.Asset.Length > 0 ? m_data.Sprite.LoadImmediate(AssetBundleUtility.QuestTextureBundleName) : m_data.RealSprite;

    public bool HasQuestTag(QuestTag tag) => Record.Tags.Contains(tag);

    public bool Equals(PlayerQuest? other) => other is not null && Uuid == other.Uuid;

    public override bool Equals(object? obj) => Equals(obj as PlayerQuest);

    public override int GetHashCode() => Uuid.GetHashCode();

    /// <summary>Records tell the moment in UTC, as the server counts. Null for one that is no date.</summary>
    private static DateTime? ToLocalTime(Date? date) => date is { Year: > 0, Month: > 0, Day: > 0 } && date.Exists() ? date.ToUtc().ToLocalTime() : null;
}

public static class QuestStatusExtension
{
    public static QuestStatus ToStatus(this QuestState state) => state switch
    {
        QuestState.Rewarded => QuestStatus.Rewarded,
        QuestState.Done => QuestStatus.Succeed,
        _ => QuestStatus.Started,
    };
}
