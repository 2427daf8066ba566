using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Shops;

/// <summary>The templates of packets. The archive of the boosters must be open.</summary>
public sealed partial class BoostersFactory : DataAsset
{
    /// <summary>With a * for the number of the booster.</summary>
    [Authored] private string m_shopBoosterPath = "";

    [Authored] private PrefabPath m_boosterPilePath = new();

    /// <summary>Null while the archive is closed.</summary>
    public static BoostersFactory? Current => AssetBundleManager.LoadAssetImmediate<BoostersFactory>(AssetBundleUtility.BoostersBundleName, nameof(BoostersFactory));

    /// <summary>How the shop shows a booster; null for one that it doesn't know.</summary>
    public SceneObject? GetShopArticle(BoosterId booster)
        => Copy(AssetBundleManager.LoadAssetImmediate<SceneObject>(AssetBundleUtility.BoostersBundleName,
            m_shopBoosterPath.Replace("*", booster.Value.ToString(CultureInfo.InvariantCulture), StringComparison.Ordinal)));

    public SceneObject? GetBoosterPile() => Copy(m_boosterPilePath.LoadImmediate(AssetBundleUtility.BoostersBundleName));

    private static SceneObject? Copy(SceneObject? template) => template == null ? null : template.Copy();
}
