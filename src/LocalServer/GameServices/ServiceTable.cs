/*
 * Answers by name which service a client's message belongs to. The lists are kept by service and
 * turned round once, when the class is first used, into a dictionary by message that Find reads.
 * Nothing changes them afterwards, so threads can share them without a lock.
 */
namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>Which service each message of the client is for. The proxy of a real server loses what is sent to another.</summary>
internal static class ServiceTable
{
    /// <summary>
    /// A new message goes into the list of its service, spelt exactly, as the lookup tells capitals
    /// from small letters. A name may stand only once in the whole table, not just once in a list.
    /// </summary>
    private static readonly Dictionary<string, string[]> s_messages = new()
    {
        ["zep-games"] =
        [
            "CancelGameCreationCmd", "CheatingDrawCardCmd", "CheatingPlayCardCmd", "CreateGameCmd", "EndOfTurnCmd", "FastChatCmd",
            "GetReconnectionStateInfoCmd", "KickAllWatcherCmd", "KickWatcherCmd", "MulliganChoiceCmd", "PlayCardCmd", "PlaySeedCmd",
            "PlayerReadyCmd", "RecoInMatchCmd", "RecoInMatchSoftCmd", "ResignCmd", "ShowAllToWatcherCmd", "StopWatchingCmd",
            "UseAPReserveCmd", "WatchGameAcceptRequestCmd", "WatchGameDeclineRequestCmd", "WatchGameRequestCmd",
        ],
        ["zep-players"] =
        [
            "AutoRecycleCmd", "BuyCardCmd", "BuyDungeonRoomCardsCmd", "BuyDungeonRoomEntryCmd", "BuyItemCmd",
            "CheatingAddCardToCollectionCmd", "ClaimRewardForQuestCmd", "ClaimRewardForSeasonCmd", "EvolutiveCardBuyXpCmd",
            "GetDraftRewardsCmd", "GetDraftStateCmd", "GetDungeonStatesCmd", "GetLeaderboardEntriesCmd", "GetPlayerInitialDataCmd",
            "GetRandomDraftGodCmd", "KpiConnectionEvent", "KpiEvent", "LeaderboardInfoCmd", "ListCollectionCardsCmd",
            "MarkCardsAsSeenCmd", "MarkDraftVideoSeenCmd", "MarkDungeonVideoAsSeenCmd", "MarkQuestAsSeenCmd", "MarkVersionAsSeen",
            "OpenBoosterCmd", "ParticipantListCmd", "PurchaseDraftEntranceCmd", "RemoveDeckCmd", "ResetQuestCmd", "ResignDraftCmd",
            "RevealOfferingCmd", "RewardOfferingsSheetCmd", "RunWheelCmd", "SaveDeckCmd", "SelectCardBackCmd", "SelectDraftCardsCmd",
            "SellCardCmd", "ShopApiKeyCmd", "TutorialBlockUnlockRequest", "TutorialUpdateRequest", "UpdateClientPrefsCmd",
            "ValidateDraftGodCmd", "ValidateGuestCmd", "ValidateGuestInitCmd",
        ],
        ["zep-friendly-games"] =
        [
            "CancelFriendlyGameCreationCmd", "CreateFriendlyGameCmd", "FriendlyAcceptRequestCmd", "FriendlyDeckUsedCmd",
            "FriendlyDeclineRequestCmd",
        ],
        ["zep-admin"] =
        [
            "AdminExecuteCmd", "ListAllCommandsCmd",
        ],
    };

    /// <summary>
    /// Static fields are filled from top to bottom, so this has to stay below s_messages.
    /// "PlayCardCmd" in the list of "zep-games" becomes the key "PlayCardCmd" with the value
    /// "zep-games". ToDictionary throws on a name that stands twice, and the class can't be used at
    /// all then.
    /// </summary>
    private static readonly Dictionary<string, string> s_services
        = s_messages.SelectMany(static s => s.Value.Select(m => (m, s.Key))).ToDictionary(static p => p.m, static p => p.Key);

    /// <summary>Null for a message that clients don't send.</summary>
    public static string? Find(string message) => s_services.GetValueOrDefault(message);
}
