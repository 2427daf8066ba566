/*
 * Maps a relic's type to the assets that draw it. Get serves the standing looks, while the three
 * effect getters share Load, which picks between a real and a fake prefab path. Everything is
 * authored data, so nothing here changes during a fight.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>How a relic of one kind looks.</summary>
public sealed partial class OvrinDefinition : DataAsset
{
    /// <summary>For windows.</summary>
    [Authored] public Sprite? SpriteUI { get; private set; }
    [Authored] public SceneObject? AuraPrefab { get; private set; }
    [Authored] public SceneObject? TargetHighlightPrefab { get; private set; }
}

/// <summary>How relics look, and what is seen when one is revealed or falls.</summary>
public sealed partial class OvrinDictionary : DataAsset
{
    [Authored] private CachedPrefabPath m_revealFx = new();
    [Authored] private CachedPrefabPath m_revealFakeFx = new();
    [Authored] private CachedPrefabPath m_destroyFx = new();
    [Authored] private CachedPrefabPath m_destroyFakeFx = new();
    [Authored] private CachedPrefabPath m_destroyedFx = new();
    [Authored] private CachedPrefabPath m_destroyedFakeFx = new();
    [Authored] private OvrinDefinition? m_hidden;
    [Authored] private Dictionary<OvrinType, OvrinDefinition> m_definitions = [];

    /// <summary>
    /// An unrevealed relic gets the one hidden look whatever its type, so the look can't give the
    /// type away. The result is null for a revealed type without an entry.
    /// </summary>
    public OvrinDefinition? Get(OvrinType type, bool revealed) => revealed ? m_definitions.GetValueOrDefault(type) : m_hidden;

    public SceneObject? GetRevealFx(OvrinType type) => Load(type, m_revealFx, m_revealFakeFx);
    public SceneObject? GetDestroyFx(OvrinType type) => Load(type, m_destroyFx, m_destroyFakeFx);

    /// <summary>What is left of it.</summary>
    public SceneObject? GetDestroyedFx(OvrinType type) => Load(type, m_destroyedFx, m_destroyedFakeFx);

    /// <summary>
    /// Only OvrinType.Fake takes the second path; the other types share the first. The prefab is
    /// loaded within the call.
    /// </summary>
    private static SceneObject? Load(OvrinType type, CachedPrefabPath real, CachedPrefabPath fake)
        => (type == OvrinType.Fake ? fake : real).LoadImmediate(AssetBundleUtility.MatchPrefabFactories);
}
