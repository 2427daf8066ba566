/*
 * Carries quest news from the server to the quest manager, and word of seen quests back to the
 * server. The constructor ties each message to its handler. The handlers pass their changes to
 * AccountLoading as actions instead of making them directly.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Questing;

/// <summary>Keeps the player's quests in step with the server.</summary>
public sealed class QuestFrame : ZepMessageFrame
{
    public QuestFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceiveEnqueue<UpdatePlayerQuestEvent>(OnUpdatePlayerQuestEvent);
        WhenReceiveEnqueue<RemoveQuestEvent>(OnQuestRemovedEvent);
    }

    /// <summary>The player has been shown these quests.</summary>
    public void MarkQuestAsSeenCmd(IEnumerable<QuestId> quests)
        => Write(new MarkQuestAsSeenCmd { QuestsUuid = { quests.Select(q => q.Value) } }, ZepServerConnection.PLAYER_SERVICE_ID);

    private static IEnumerator OnUpdatePlayerQuestEvent(UpdatePlayerQuestEvent message)
    {
        Log.Info($"{message.Reason} {message.QuestInfos.Count} playerQuests {message.QuestRewarded.Count} rewardedQuest");
        // These come as bare ids. The state alone is enough, since PlayerQuest takes a rewarded
        // quest as seen and at its maximum.
        var rewarded = message.QuestRewarded.Select(q => new QuestInfo { QuestId = (uint)q, State = QuestState.Rewarded });
        // Init makes the manager forget its quests before it takes these. The rewarded ones stand
        // last, so they win over an info with the same id.
        AccountLoading.ApplyAfterwards(() => ZepMain.QuestManager.Update([.. message.QuestInfos, .. rewarded], message.Reason == UpdateReason.Init, message.DailyResetAvailable));
        ExtraQuestFromServerImporter.ImportQuests([.. message.NewQuestIds.Select(q => (QuestId)(uint)q)]);
        yield break;
    }

    private static IEnumerator OnQuestRemovedEvent(RemoveQuestEvent message)
    {
        AccountLoading.ApplyAfterwards(() => ZepMain.QuestManager.RemoveQuests(message.QuestUuid.Select(q => (QuestId)q)));
        yield break;
    }
}
