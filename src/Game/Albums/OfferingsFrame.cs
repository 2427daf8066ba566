/*
 * Carries the album's messages between the server and OfferingsManager. The constructor registers
 * the incoming ones, and WithGameData puts each behind the same two waits before it reaches the
 * album. One message replaces all that is owned, the others change single offerings or sheets. The
 * public methods only send and leave the album as it is.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Google.Protobuf;

namespace Corvane.ZEP.Albums;

/// <summary>Keeps the album in step with the server.</summary>
public sealed class OfferingsFrame : ZepMessageFrame
{
    public OfferingsFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WithGameData<OfferingsModificationEvent>(OnOfferingObtainedEvent);
        WithGameData<OfferingsOwnedEvent>(static (album, m) => album.SetOfferingsOwned(Ids(m.Revealed), Ids(m.Unrevealed)));
        WithGameData<OfferingsSheetsEvent>(OnOfferingsSheetEvent);
    }

    /// <summary>The player has looked at a new offering.</summary>
    public void RevealOffering(OfferingId id) => Write(new RevealOfferingCmd { OfferingId = id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);

    /// <summary>Asks for the reward of a complete sheet.</summary>
    public void RewardOfferingsSheetCmd(OfferingSheetId id)
        => Write(new RewardOfferingsSheetCmd { SheetId = id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);

    private void WithGameData<T>(Action<OfferingsManager, T> apply) where T : IMessage
    {
        WhenReceiveEnqueue<T>(Handle);

        IEnumerator Handle(T message)
        {
            // The waits are nested, first the account, then the data. Applied before Initialize
            // has filled the album, a message would be lost: unknown ids are only logged there.
            AccountLoading.ApplyAfterwards(() => ActionsDelaying.WhenDataLoaded.Execute(() => apply(ZepMain.OfferingsManager, message)));
            yield break;
        }
    }

    private static void OnOfferingObtainedEvent(OfferingsManager album, OfferingsModificationEvent message)
    {
        foreach (var id in Ids(message.Added))
            album.SetState(id, OfferingStatus.NewlyOwned);
        // Runs after the additions, so an id in both lists ends up Locked.
        foreach (var id in Ids(message.Removed))
            album.SetState(id, OfferingStatus.Locked);
    }

    private static void OnOfferingsSheetEvent(OfferingsManager album, OfferingsSheetsEvent message)
    {
        album.SetSheetState(OfferingSheetState.Done, message.DoneIds.Select(s => (OfferingSheetId)s));
        // Comes second, so an id in both lists ends up Rewarded. Sheets in neither list keep their
        // state.
        album.SetSheetState(OfferingSheetState.Rewarded, message.RewardedIds.Select(s => (OfferingSheetId)s));
    }

    private static IEnumerable<OfferingId> Ids(IEnumerable<uint> ids) => ids.Select(i => (OfferingId)i);
}
