using com.corvane.zep.data;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Shops;

namespace Corvane.ZEP.Profiles;

public sealed partial class PlayerProfile
{
    public VelorShopManager VelorShopManager { get; } = new();

    /// <summary>What is sold, as the server tells of it.</summary>
    public void SetShopItemList(IEnumerable<ItemListEvent.Types.Category> categories)
    {
        ShopItems = categories.ToDictionary(c => (ShopCategoryId)c.Id,
            c => c.Items.Where(static i => i.Item != null || i.BackOfficeItemKey != null).Select(i => i.ToShopEntry()).ToList());
        VelorShopManager.UpdateBackofficeEntries(ShopItems.Values.SelectMany(e => e));
        OnShopItemsUpdate?.Invoke();
    }

    /// <summary>What of a category can be offered to the player now.</summary>
    public List<AbstractShopEntry> GetValidShopItemByCategory(ShopCategoryId category)
        => ShopItems.TryGetValue(category, out var entries) ? entries.FindAll(IsOffered) : [];

    /// <summary>Whether the player has some of the looks that a category sells.</summary>
    public bool HasAnyOf(ShopCategoryId category)
        => ShopItems.GetValueOrDefault(category)?.OfType<ShopEntry>().Any(e => e.CustomisationsList().Exists(c => HasCustomisation(c.CustomisationId))) == true;

    /// <summary>False for what the player has, or has bought as often as he may.</summary>
    public bool IsOffered(AbstractShopEntry entry) => entry.IsValid() && entry switch
    {
        ShopEntry => entry.PurchaseLimit() is var most && (most < 1 || GetPurchaseQuantity(entry.Id) < most),
        BackofficeShopEntry { Key: { } key } => VelorShopManager.BackofficeArticles.ContainsKey(key),
        _ => false,
    };
}
