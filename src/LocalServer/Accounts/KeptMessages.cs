using Channel;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Google.Protobuf.Reflection;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>
/// The messages that are kept for accounts, under their names in the schemas. Each tells the whole of one thing, so that it means the same to
/// every service. Others, such as a reward or a date, could be kept by two services, and the second would replace what the first has.
/// </summary>
internal static class KeptMessages
{
    public static readonly IReadOnlySet<MessageDescriptor> All = new HashSet<MessageDescriptor>
    {
        BalanceEvent.Descriptor,
        ChannelMessageList.Descriptor,
        CustomisationCollectionEvent.Descriptor,
        EvolutiveCardsXpEvent.Descriptor,
        ListCollectionCardsEvent.Descriptor,
        ListShopPurchasesEvent.Descriptor,
        OfferingsOwnedEvent.Descriptor,
        OfferingsSheetsEvent.Descriptor,
        PlayerAccountLoadedEvent.Descriptor,
        PlayerGodStatisticsLoadedEvent.Descriptor,
        UpdatePlayerQuestEvent.Descriptor,
        VersionModificationEvent.Descriptor,
    };
}
