using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Completes a sign-in with what was kept of the player's money and album. What else goes out with the account stands before it.</summary>
public sealed class StandingService(Realm realm) : IGameService
{
    public void Register(GameHandlers handlers)
    {
        handlers.On<MarkVersionAsSeen>((client, _) => realm.Compensation.MarkAsSeen(client.Account));
        handlers.On<RevealOfferingCmd>(Reveal);
        handlers.On<RewardOfferingsSheetCmd>(PaySheet);
    }

    public void Load(Client client)
    {
        var account = client.Account;
        client.Send(realm.Purse.FindBalance(account));

        // The owned offerings begin the album anew, so its sheets come after them.
        client.Send(realm.Store.Load<OfferingsOwnedEvent>(account));
        client.Send(realm.Store.Load<OfferingsSheetsEvent>(account));

        client.Send(realm.Compensation.Describe(account));

        // The client takes this for the end.
        client.Send(new OptionEvent { AllowChallengeUI = true });
    }

    private void Reveal(Client client, RevealOfferingCmd command)
    {
        var owned = realm.Store.Load<OfferingsOwnedEvent>(client.Account);
        if (!owned.Unrevealed.Remove(command.OfferingId))
            return;
        owned.Revealed.Add(command.OfferingId);
        realm.Store.Save(client.Account, owned);
    }

    /// <summary>A full page is paid once. Any other claim is answered with how things stand.</summary>
    private void PaySheet(Client client, RewardOfferingsSheetCmd command)
    {
        var sheets = realm.Store.Load<OfferingsSheetsEvent>(client.Account);
        if (sheets.DoneIds.Remove(command.SheetId))
        {
            sheets.RewardedIds.Add(command.SheetId);
            realm.Store.Save(client.Account, sheets);
            var reward = new Reward();
            if (realm.Records.OfferingSheets.GetValueOrDefault(command.SheetId)?.CompletionReward is { } content)
                Rewards.Add(reward, content, realm);
            realm.Purse.Give(client, reward);
        }
        client.Send(realm.Store.Load<OfferingsSheetsEvent>(client.Account));
    }
}
