/*
 * Describes boosters and finds them by id. A BoosterAsset holds only paths to its sprite and
 * prefabs, and its Get methods load them from the boosters bundle when asked. BoostersDictionary
 * files each asset under its Id.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.CardViews;

/// <summary>
/// Values follow the order, from BRONZE = 0, so a member put in between shifts those after it.
/// </summary>
public enum BoosterType { BRONZE, SILVER, GOLD, MORBANE_VALCREST, ULMETH }

public partial class BoosterAsset : SerializableData<BoosterData>
{
    [Authored] private uint m_uuid;
    [Authored] private BoosterType m_type;
    [Authored] private SpritePath m_questRewardSprite = new();
    [Authored] private PrefabPath m_openBoosterPrefab = new();
    [Authored] private PrefabPath m_boosterRewardFXPrefab = new();

    public BoosterId Id => m_uuid;
    public BoosterType Type => m_type;
    public SpritePath QuestSpritePath => m_questRewardSprite;
    public PrefabPath OpenBoosterPrefabPath => m_openBoosterPrefab;
    public PrefabPath BoosterRewardFXPrefabPath => m_boosterRewardFXPrefab;

    /// <summary>
    /// The uuid alone makes the name: 7 gives boosters/7.json.
    /// </summary>
    public override string GetFileName() => $"boosters/{m_uuid}.json";

    public Sprite? GetQuestRewardSprite() => m_questRewardSprite.LoadImmediate(AssetBundleUtility.BoostersBundleName);
    public SceneObject? GetOpenBoosterPrefab() => m_openBoosterPrefab.LoadImmediate(AssetBundleUtility.BoostersBundleName);
    public SceneObject? GetBoosterRewardFXPrefab() => m_boosterRewardFXPrefab.LoadImmediate(AssetBundleUtility.BoostersBundleName);
}

public sealed class BoostersDictionary : DataDictionary<BoosterId, BoosterAsset>
{
    private protected override bool MayBeEmpty => true;

    public BoosterAsset? GetBooster(BoosterId id) => Find(id);

    private protected override bool TryAdd(BoosterAsset asset) => Add(asset.Id, asset);
}
