using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>
/// Completes a sign-in with what was kept of the player's money, quests, album and purchases. A part of the game that changes one of
/// these keeps its message in the store.
/// </summary>
public sealed class StandingService(AccountStore store, AccountService accounts) : IGameService
{
    private const uint CURRENT_VERSION = 2;

    public void Register(GameHandlers handlers)
    {
        handlers.On<MarkVersionAsSeen>((client, _) => store.Save(client.Account, new VersionModificationEvent { LastSeenVersionId = CURRENT_VERSION }));
        handlers.Ignore<RevealOfferingCmd>();
    }

    public void Load(Client client)
    {
        var account = client.Account;
        var state = accounts.Find(account);
        var balance = store.Load<BalanceEvent>(account);
        (balance.Zubel, balance.Fragment, balance.WheelToken) = ((uint)state.Zubels, (uint)state.Fragments, (uint)state.WheelTokens);
        client.Send(balance);

        var quests = store.Load<UpdatePlayerQuestEvent>(account);
        quests.Reason = UpdateReason.Init;
        client.Send(quests);

        // The owned offerings begin the album anew, so its sheets come after them.
        client.Send(store.Load<OfferingsOwnedEvent>(account));
        client.Send(store.Load<OfferingsSheetsEvent>(account));

        // Nothing can be recycled without a loss here: that time is over, and a new player has nothing to be told of it.
        var version = store.Load<VersionModificationEvent>(account);
        (version.Incremental, version.CurrentVersionId, version.RemainingTime) = (false, CURRENT_VERSION, 0);
        version.LastSeenVersionId ??= CURRENT_VERSION;
        client.Send(version);

        client.Send(store.Load<ItemListEvent>(account));
        client.Send(store.Load<ListShopPurchasesEvent>(account));
        client.Send(new OptionEvent { AllowChallengeUI = true });
    }
}
