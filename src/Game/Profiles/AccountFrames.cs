/*
 * Carries account messages from the server to the managers of the album and the quests, and sends
 * the player's commands to the player service. The constructors of OfferingsFrame and QuestFrame
 * register a handler for each message type; a handler does its work in one go and then ends. Album
 * changes pass through ActionsDelaying.WhenDataLoaded, while quests reach QuestManager directly.
 * Sending a command changes nothing here.
 */
using System.Collections;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Core;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Tournaments;
using Corvane.ZEP.Values;
using Google.Protobuf;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.Profiles;

/// <summary>Keeps the album in step with the server.</summary>
public sealed class OfferingsFrame : ZepMessageFrame
{
    public OfferingsFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WithGameData<OfferingsModificationEvent>(OnOfferingObtainedEvent);
        // Both arguments have the same type, so the compiler wouldn't notice a swap: revealed ids
        // come first, unrevealed ones second.
        WithGameData<OfferingsOwnedEvent>(static (album, m) => album.SetOfferingsOwned(Ids(m.Revealed), Ids(m.Unrevealed)));
        WithGameData<OfferingsSheetsEvent>(OnOfferingsSheetEvent);
    }

    /// <summary>The player has looked at a new offering.</summary>
    public void RevealOffering(OfferingId id) => Write(new RevealOfferingCmd { OfferingId = id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>Asks for the reward of a complete sheet.</summary>
    public void RewardOfferingsSheetCmd(OfferingSheetId id)
        => Write(new RewardOfferingsSheetCmd { SheetId = id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>
    /// Wraps a change to the album in a queue handler. The album is looked up inside the delayed
    /// action, so the change goes to the one in place when it runs. The handler doesn't wait for
    /// that action, so it can end before the change is made.
    /// </summary>
    private void WithGameData<T>(Action<OfferingsManager, T> apply) where T : IMessage
    {
        WhenReceiveEnqueue<T>(Handle);

        IEnumerator Handle(T message)
        {
            ActionsDelaying.WhenDataLoaded.Execute(() => apply(ZepMain.OfferingsManager, message));
            yield break;
        }
    }

    private static void OnOfferingObtainedEvent(OfferingsManager album, OfferingsModificationEvent message)
    {
        // Removals come second, so an id in both lists ends as Locked.
        foreach (var id in Ids(message.Added))
            album.SetState(id, OfferingStatus.NewlyOwned);
        foreach (var id in Ids(message.Removed))
            album.SetState(id, OfferingStatus.Locked);
    }

    private static void OnOfferingsSheetEvent(OfferingsManager album, OfferingsSheetsEvent message)
    {
        // Done is set before Rewarded, so for a sheet in both lists the reward is the later word.
        album.SetSheetState(OfferingSheetState.Done, message.DoneIds.Select(s => (OfferingSheetId)s));
        album.SetSheetState(OfferingSheetState.Rewarded, message.RewardedIds.Select(s => (OfferingSheetId)s));
    }

    /// <summary>
    /// Converts lazily: the ids are read from the message only when somebody walks through the
    /// result.
    /// </summary>
    private static IEnumerable<OfferingId> Ids(IEnumerable<uint> ids) => ids.Select(i => (OfferingId)i);
}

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
        // Rewarded quests come as bare ids. Each gets a QuestInfo with just its id and state, so
        // that one call takes both kinds: two infos and three rewarded ids make five entries, the
        // infos first.
        var rewarded = message.QuestRewarded.Select(q => new QuestInfo { QuestId = (uint)q, State = QuestState.Rewarded });
        ZepMain.QuestManager.Update([.. message.QuestInfos, .. rewarded], message.Reason == UpdateReason.Init, message.DailyResetAvailable);
        // Runs after Update, so the manager has taken in this message's quests before the import
        // starts.
        ExtraQuestFromServerImporter.ImportQuests(message.NewQuestIds.Select(q => (QuestId)(uint)q));
        yield break;
    }

    private static IEnumerator OnQuestRemovedEvent(RemoveQuestEvent message)
    {
        ZepMain.QuestManager.RemoveQuests(message.QuestUuid.Select(q => (QuestId)q));
        yield break;
    }
}

/// <summary>Asks about a tournament; the answer changes the profile.</summary>
public sealed class TournamentFrame(IStrell1LikeConnection connection) : ZepMessageFrame(connection)
{
    /// <summary>
    /// Returns nothing to wait for: the command is written, and this class registers no handler for
    /// a reply.
    /// </summary>
    public void RequestParticipantList(TournamentId id)
        => Write(new ParticipantListCmd { TournamentId = id.Value.ToUuid() }, ZepServerConnection.PLAYER_SERVICE_ID);
}
