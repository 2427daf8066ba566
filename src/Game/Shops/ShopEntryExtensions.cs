/*
 * Turns the server's offers into the entries the shop works with, and answers questions about
 * them. ToShopEntry makes either a back office entry, which holds just a key, or an entry with its
 * own price, limit and typed things. The IsValid checks then look those things up in the game's
 * data and the player's profile, so these must be loaded first, and the answer can change once the
 * player gains a customisation.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.ShopPublicProtocol;
using SoldItem = com.corvane.zep.data.ShopItem;

namespace Corvane.ZEP.Shops;

public static class ShopEntryExtensions
{
    /// <summary>
    /// Needs an offer with a key or an item: SetShopItemList drops those with neither before it
    /// calls this, as the reads of item below would fail on null.
    /// </summary>
    public static AbstractShopEntry ToShopEntry(this ItemListEvent.Types.ShopItem sold)
    {
        // The key is asked for first, so an offer with both a key and an item becomes a back
        // office entry and its item is ignored.
        if (sold.BackOfficeItemKey != null)
            return new BackofficeShopEntry { Key = sold.BackOfficeItemKey };
        var item = sold.Item;
        return new ShopEntry
        {
            Id = item.Id,
            Quantity = (int)item.Quantity,
            Price = (int)item.Price,
            PurchaseLimit = (int)item.PurchaseLimit,
            Items =
            [
                .. item.Boosters.Select(b => new ShopBooster { Quantity = (int)b.BoosterCount, BoosterId = b.BoosterType }),
                .. item.GodIds.Select(g => new ShopGod { God = (God)g }),
                .. item.CustomisationIds.Select(c => new ShopCustomisation { CustomisationId = c }),
                .. item.WheelToken.Select(t => new ShopWheelToken { Quantity = (int)t }),
            ],
        };
    }

    /// <summary>False for what holds a customisation that the player has already, or something that is unknown here, or nothing.</summary>
    public static bool IsValid(this AbstractShopEntry entry) => entry is not ShopEntry { Items: var items } || (items.Count > 0 && items.TrueForAll(IsValid));

    /// <summary>
    /// One customisation that the player owns makes its whole entry invalid, through TrueForAll
    /// above. While there is no profile the comparison is null != true, which holds, so a known
    /// customisation passes. Wheel tokens need no data and pass by the last arm.
    /// </summary>
    public static bool IsValid(this SoldItem item) => item switch
    {
        ShopBooster { BoosterId: var id } => GameSingleton.Instance.GetBooster(id) != null,
        ShopGod { God: var god } => GameSingleton.Instance.GetGodData(god) != null,
        ShopCustomisation { CustomisationId: var id }
            => ZepMain.CustomisationDictionary!.All.Any(c => c.Id == id) && ZepMain.PlayerProfile?.HasCustomisation(id) != true,
        _ => true,
    };

    /// <summary>How many a player may buy; 0 for no limit.</summary>
    public static int PurchaseLimit(this AbstractShopEntry entry) => entry is ShopEntry own ? own.PurchaseLimit : 0;

    /// <summary>
    /// A missing entry and a back office entry both give 0, so 0 does not prove that an offer is
    /// free.
    /// </summary>
    public static int Price(this AbstractShopEntry? entry) => entry is ShopEntry own ? own.Price : 0;

    public static List<ShopBooster> BoostersList(this ShopEntry entry) => [.. entry.Items.OfType<ShopBooster>()];

    public static List<God> Gods(this ShopEntry entry) => [.. entry.Items.OfType<ShopGod>().Select(static g => g.God)];

    public static List<ShopWheelToken> WheelTokensList(this ShopEntry entry) => [.. entry.Items.OfType<ShopWheelToken>()];

    public static List<ShopCustomisation> CustomisationsList(this ShopEntry entry) => [.. entry.Items.OfType<ShopCustomisation>()];

    /// <summary>What so many of them cost; none can cost too much for a number.</summary>
    public static long Price(this ShopEntry entry, int quantity) => (long)entry.Price * quantity;
}
