/*
 * Indexes shop categories by their authored number, which also names the JSON file; a category is
 * added only if TryLoad succeeds for it.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

public partial class ShopCategoryAsset : SerializableData<ShopCategory>
{
    [Authored] private uint m_uuid;

    public ShopCategoryId Id => m_uuid;

    public override string GetFileName() => $"shopCategories/{m_uuid}.json";
}

public sealed class ShopCategoriesDictionary : DataDictionary<ShopCategoryId, ShopCategoryAsset>
{
    private protected override bool TryAdd(ShopCategoryAsset asset) => TryLoad(asset, "shop category") && Add(asset.Id, asset);
}
