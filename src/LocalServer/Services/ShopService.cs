/*
 * Sends the shop's catalogue and the player's purchases at sign-in, and handles buying for Zubels.
 * A purchase runs from Buy to TryBuy, which checks the entry, the limit and the purse in that
 * order, then records, saves and hands over. The catalogue and the purchase lookup both read the
 * realm's records, so an entry's id links what is shown, what is ordered and what was bought.
 * FindPurchases also counts things the player owns by other means.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Versions;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.Games.ShopPublicProtocol.BuyItemResultEvent.Types;
using static Corvane.ZEP.Games.ShopPublicProtocol.ItemListEvent.Types;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Sells what the shop's records offer for Zubels. What costs real money is never sold here.</summary>
public sealed partial class ShopService(Realm realm, WebApiService web) : IGameService
{
    // The client's own counter ends at 20.
    private const int MOST_AT_ONCE = 100;

    public void Register(GameHandlers handlers)
    {
        handlers.On<BuyItemCmd>(Buy);
        handlers.Command("shop/specialOffer", BeginOffer);
    }

    public void Load(Client client)
    {
        client.Send(DescribeAll());
        client.Send(FindPurchases(client.Account));
        TellOffer(client);
    }

    /// <summary>A god who has just been won leaves the shop at once.</summary>
    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        // The list is sent directly, so there is nothing to announce. The god has to be among the
        // account's unlocked decks by now, since FindPurchases looks there.
        if (outcome.HasWon && outcome.Type.IsDeckUnlock())
            client.Send(FindPurchases(client.Account));
        return [];
    }

    private ItemListEvent DescribeAll()
    {
        // Built anew on each call, so the offer added next can't pile up.
        var all = new ItemListEvent { Items = { realm.Records.ShopCategories.Values.OrderBy(c => c.Id.Value).Select(Describe) } };
        AddOffer(all);
        return all;
    }

    private static Category Describe(ShopCategory category)
        => new() { Id = category.Id.Value, Items = { category.Entries.Select(Describe) } };

    private static ItemListEvent.Types.ShopItem Describe(AbstractShopEntry entry)
    {
        // An entry of another kind goes out with its key alone, or an empty one if it has none.
        if (entry is not ShopEntry sold)
            return new() { BackOfficeItemKey = (entry as BackofficeShopEntry)?.Key ?? "" };
        var item = new Item
        {
            Id = sold.Id.Value, Currency = Currency.Zubel, Price = (uint)sold.Price, Quantity = (uint)sold.Quantity, PurchaseLimit = (uint)sold.PurchaseLimit,
        };
        item.Boosters.Add(sold.Items.OfType<ShopBooster>().Select(b => new BoosterItem { BoosterCount = (uint)b.Quantity, BoosterType = b.BoosterId.Value }));
        item.GodIds.Add(sold.Items.OfType<ShopGod>().Select(g => (uint)g.God));
        item.CustomisationIds.Add(sold.Items.OfType<ShopCustomisation>().Select(c => c.CustomisationId.Value));
        item.WheelToken.Add(sold.Items.OfType<ShopWheelToken>().Select(t => (uint)t.Quantity));
        return new() { Item = item };
    }

    /// <summary>
    /// Only these can be bought: other kinds of entry are filtered out, so TryBuy answers their ids
    /// with UnknownItem.
    /// </summary>
    private IEnumerable<ShopEntry> Entries => realm.Records.ShopCategories.Values.SelectMany(c => c.Entries).OfType<ShopEntry>();

    /// <summary>What the player has bought. A god that he won counts as bought, so that nobody pays for him again.</summary>
    private ListShopPurchasesEvent FindPurchases(Account account)
    {
        var purchases = realm.Store.Load<ListShopPurchasesEvent>(account);
        // Tops the count up to the limit: with a limit of 1 and nothing bought, an owned god adds
        // 1. Entries without a limit are left out, as they can't be used up. Nothing is saved
        // here; TryBuy saves the list with the next purchase.
        foreach (var entry in Entries.Where(e => e.PurchaseLimit > 0 && HasAlready(account, e) && CountOf(purchases, e) < e.PurchaseLimit))
            Add(purchases, entry, entry.PurchaseLimit - CountOf(purchases, entry));
        return purchases;
    }

    /// <summary>
    /// One owned god or customisation is enough to count the whole entry as bought, whatever else
    /// is in it.
    /// </summary>
    private bool HasAlready(Account account, ShopEntry entry)
        => entry.Items.Exists(i => i is ShopGod god && realm.Accounts.Find(account).GodDecksUnlocked.Contains((int)god.God))
            || entry.Items.Exists(i => i is ShopCustomisation custom && realm.Purse.Owns(account, custom.CustomisationId));

    private static int CountOf(ListShopPurchasesEvent purchases, ShopEntry entry)
        => purchases.Purchases.FirstOrDefault(p => p.ShopEntryId == entry.Id.Value)?.Quantity ?? 0;

    private static void Add(ListShopPurchasesEvent purchases, ShopEntry entry, int quantity)
    {
        var kept = purchases.Purchases.FirstOrDefault(p => p.ShopEntryId == entry.Id.Value);
        if (kept == null)
            purchases.Purchases.Add(kept = new() { ShopEntryId = entry.Id.Value });
        // Added as long, so that a sum beyond int stops at the largest int instead of turning
        // negative.
        kept.Quantity = (int)Math.Min((long)kept.Quantity + quantity, int.MaxValue);
    }

    private void Buy(Client client, BuyItemCmd command)
    {
        // The enum's default value stands for success, which is what TryBuy returns at its end.
        var error = TryBuy(client, command);
        client.Send(new BuyItemResultEvent { Success = error == default, Error = error });
    }

    private BuyError TryBuy(Client client, BuyItemCmd command)
    {
        if (Entries.FirstOrDefault(e => e.Id.Value == command.ItemId) is not { } entry)
            return BuyError.UnknownItem;
        var purchases = FindPurchases(client.Account);
        // With a limit of 3 and 1 bought, 2 are left; at 0 every quantity is refused. Entries
        // without a limit allow 100 for each command, however many were bought before.
        long left = entry.PurchaseLimit > 0 ? entry.PurchaseLimit - CountOf(purchases, entry) : MOST_AT_ONCE;
        // A negative number of things arrives as a huge one.
        if (command.Quantity < 1 || command.Quantity > left)
            return BuyError.PurchaseLimitReached;
        int quantity = (int)command.Quantity;
        // The last check, since it takes the money: a refusal after it would leave the player
        // without both. The price is widened to long before multiplying, so a large order can't
        // overflow int.
        if (!realm.Purse.Pay(client, Money.Zubels, (long)entry.Price * quantity))
            return BuyError.NotEnoughMoney;
        // Recorded and saved before the goods are given, so the limit already counts this purchase
        // by then.
        Add(purchases, entry, quantity);
        realm.Store.Save(client.Account, purchases);
        client.Send(purchases);
        realm.Purse.Give(client, Pack(entry, quantity));
        return default;
    }

    /// <summary>
    /// Gods and customisations are listed once whatever the quantity, while packets and tokens are
    /// multiplied by it.
    /// </summary>
    private static Reward Pack(ShopEntry entry, int quantity)
    {
        var reward = new Reward { GodUnlocked = { entry.Items.OfType<ShopGod>().Select(g => (int)g.God) } };
        reward.Customisations.Add(entry.Items.OfType<ShopCustomisation>().Select(c => c.CustomisationId.Value));
        // One id for each packet: an entry with 2 packets, bought 3 times, lists the same id 6
        // times.
        reward.BoosterUUID.Add(entry.Items.OfType<ShopBooster>().SelectMany(b => Enumerable.Repeat(b.BoosterId.Value, b.Quantity * quantity)));
        int tokens = entry.Items.OfType<ShopWheelToken>().Sum(t => t.Quantity) * quantity;
        // Without tokens the field stays unset.
        if (tokens > 0)
            reward.WheelTokens = tokens;
        return reward;
    }
}
