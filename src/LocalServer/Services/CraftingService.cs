/*
 * Trades cards for fragments and back, one copy at a time or all surplus at once, and sets the
 * card back that a player shows. Making and recycling go through Try, which checks the card, runs
 * the change inside the store's Together and tells the unchanged count on a refusal. The rules see
 * the player through an Owner made for that one request. Whatever takes cards away must go through
 * TakeAway, so that the decks follow the collection.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>
/// Makes cards from fragments and fragments from cards, by the same rules as the client. Whoever may not do it is told how many copies
/// he has, by which the client knows that nothing has changed.
/// </summary>
public sealed class CraftingService(Realm realm, CollectionService collections, ExperienceService experience) : IGameService
{
    public void Register(GameHandlers handlers)
    {
        // The second function, here and for selling, answers just as Try does when it refuses.
        handlers.On<BuyCardCmd>((client, command) => Try(client, command.TradingCardId, Make), (client, command) => realm.Collections.Tell(client, [command.TradingCardId]));
        handlers.On<SellCardCmd>((client, command) => Try(client, command.TradingCardId, (c, card) => Recycle(c, card, command.DoNotUseBonuses)),
            (client, command) => realm.Collections.Tell(client, [command.TradingCardId]));
        handlers.On<AutoRecycleCmd>((client, _) => realm.Store.Together(() => RecycleSurplus(client)));
        handlers.On<SelectCardBackCmd>(SelectBack);
    }

    private DeckConfigData Prices => realm.Records.DeckConfiguration;

    private void Try(Client client, uint id, Func<Client, TradingCard, bool> change)
    {
        bool isDone = false;
        if (realm.Catalogue.GetTradingCard(id) is { } card && IsCollected(card))
            realm.Store.Together(() => isDone = change(client, card));
        // After a success Collections.Change has already sent the new counts.
        if (!isDone)
            realm.Collections.Tell(client, [id]);
    }

    /// <summary>
    /// A card without data gives null, which counts as no. The methods below lean on this check
    /// when they read card data without looking for null.
    /// </summary>
    private bool IsCollected(TradingCard card) => realm.Catalogue.GetCardData(card.DataId)?.IsVisibleInCollection(realm.Now) == true;

    /// <summary>
    /// Made anew for each request, because Owner counts the cards only once, when it is created.
    /// </summary>
    private CollectionRules RulesFor(Client client) => new(realm.Catalogue, new Owner(realm, client));

    private bool Make(Client client, TradingCard card)
    {
        var rarity = realm.Catalogue.GetCardData(card.DataId)!.Rarity;
        // Must come before the two changes below, which don't ask again whether the player may
        // have the card or can pay for it.
        if (RulesFor(client).CanBeCrafted(card) != CraftAvailability.Ok)
            return false;
        realm.Collections.Change(client, [new(card.Id.Value, 1)]);
        realm.Purse.Pay(client, Money.Fragments, Prices.GetBuyingPrice(rarity, card.IsFoil));
        realm.Quests.Advance<CreateCardQuestTrigger>(client);
        return true;
    }

    private bool Recycle(Client client, TradingCard card, bool doNotUseBonuses)
    {
        var data = realm.Catalogue.GetCardData(card.DataId)!;
        // Only a base card can be rolled back, and only if the player hasn't declined bonuses; any
        // other copy is judged as plain recycling.
        bool isRollback = !doNotUseBonuses && realm.Catalogue.BaseTradingCards.Contains(data.Id);
        var rules = RulesFor(client);
        var answer = isRollback ? rules.CanBeRollbacked(card) : rules.CanBeRecycled(card);
        if (!answer.Has(RecycleAvailability.Ok))
            return false;
        bool isMadeGood = answer.Has(RecycleAvailability.RecycleBonus) && !doNotUseBonuses;
        // Paid before Forget is called, while the player's experience with the card is still
        // untouched.
        if (isRollback && isMadeGood)
            Pay(client, experience.PriceOf(client.Account, data.Id), Money.Zubels);
        var lost = isRollback ? experience.Forget(client, data.Id) : [];
        // Set and not added: exactly one copy of the sold printing goes, even if Forget has named
        // it too.
        lost[card.Id.Value] = 1;
        TakeAway(client, lost);
        Pay(client, isMadeGood ? Prices.GetBuyingPrice(data.Rarity, card.IsFoil) : Prices.GetSellingPrice(data.Rarity, card.IsFoil));
        // Compensation.Covers, which the rules ask through Owner, reads this count and ends the
        // better price once it reaches the deck limit.
        if (isMadeGood)
            realm.Compensation.Count(client, data.Id);
        return true;
    }

    /// <summary>All copies that no deck can hold.</summary>
    private void RecycleSurplus(Client client)
    {
        var surplus = new Dictionary<uint, int>();
        long value = 0;
        foreach (var (id, count) in realm.Collections.Count(client.Account))
        {
            if (realm.Catalogue.GetTradingCard(id) is not { } card || !IsCollected(card))
                continue;
            var rarity = realm.Catalogue.GetCardData(card.DataId)!.Rarity;
            // Counted for each printing: 5 copies at a limit of 3 leave 2 surplus, which at a
            // price of 10 add 20 to the value.
            int more = count - Prices.GetMaxPerDeck(rarity);
            if (more <= 0)
                continue;
            surplus[id] = more;
            // Widened to long before multiplying, so that many copies can't overflow an int.
            value += (long)more * Prices.GetSellingPrice(rarity, card.IsFoil);
        }
        if (surplus.Count == 0)
            return;
        TakeAway(client, surplus);
        Pay(client, value);
    }

    private void TakeAway(Client client, Dictionary<uint, int> copies)
    {
        // Takes positive numbers and negates them here. The collection has to shrink first, since
        // TakeFromDecks compares each deck with what is owned by then.
        realm.Collections.Change(client, copies.Select(static c => KeyValuePair.Create(c.Key, -c.Value)));
        collections.TakeFromDecks(client, copies.Keys);
    }

    /// <summary>
    /// Adds to the player's balance; it doesn't charge him.
    /// </summary>
    private void Pay(Client client, long amount, Money money = Money.Fragments) => realm.Purse.Set(client, money, realm.Purse.Count(client, money) + amount);

    private void SelectBack(Client client, SelectCardBackCmd command)
    {
        var state = realm.Accounts.Find(client.Account);
        bool isNone = command.SelectedCardBack == 0;
        if (isNone || realm.Store.Recall<Keepsakes>(client.Account).CardBacks.Contains(command.SelectedCardBack))
        {
            // Zero asks for no card back and is kept as null.
            state.SelectedCardBack = isNone ? null : command.SelectedCardBack;
            realm.Accounts.Save(client.Account, state);
        }
        // Sent in either case; after a refusal it holds the earlier choice, as the state wasn't
        // touched.
        client.Send(new SelectCardBackEvent { SelectedCardBack = state.SelectedCardBack });
    }

    /// <summary>The player, as the rules ask about him.</summary>
    private sealed class Owner(Realm realm, Client client) : ICardCollection
    {
        /// <summary>
        /// A snapshot from the moment of creation, whereas Fragments asks the purse each time.
        /// </summary>
        private readonly Dictionary<uint, int> m_counts = realm.Collections.Count(client.Account);

        public uint Fragments => (uint)realm.Purse.Count(client, Money.Fragments);

        public int CountOf(TradingCardId card) => m_counts.GetValueOrDefault(card.Value);

        public bool IsRecyclable(CardDataId card) => realm.Compensation.Covers(client.Account, card);
    }
}
