/*
 * Gives out the board's templates on request, each found through an authored path, along with
 * shared colours and sorting layers. LoadFigures fetches the recurring templates over several
 * frames, and the properties then get them through the same path objects. Two Load helpers stand
 * behind this: the typed one throws when it finds nothing, while the plain one returns null, so
 * users of the effect templates have to test for it.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Figures;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The templates of the board, loaded when they are first needed, with the colours and sorting layers that its views share.</summary>
public sealed partial class MatchPrefabsFactory : DataAsset, IFightLooks
{
    /// <summary>
    /// LoadFigures and SummonPrefab use this same path object, so what it keeps from the first load
    /// serves the second.
    /// </summary>
    [Authored] private CachedPrefabPath m_summonPrefabPath = new();
    [Authored] private CachedPrefabPath m_aoeClipPrefabPath = new();
    [Authored] private CachedPrefabPath m_aoeAnimatorPrefabPath = new();
    [Authored] private CachedPrefabPath m_ovrinPrefabPath = new();
    /// <summary>
    /// A direct reference, unlike the paths around it: reading PlaygroundView asks no archive for
    /// anything, and gives null if none was authored.
    /// </summary>
    [Authored] private PlaygroundView? m_playgroundView;
    [Authored] private CachedPrefabPath m_secondaryTargetSelectorPath = new();
    [Authored] private CachedPrefabPath m_summoningSicknessPrefabPath = new();
    [Authored] private CachedPrefabPath m_foilCellFxPrefabPath = new();
    [Authored] private CachedPrefabPath m_foilSummonPrefabPath = new();
    [Authored] private CachedPrefabPath m_drevragerSecondaryTargetFxPrefabPath = new();
    [Authored] private int m_backgroundSortingLayerId;
    [Authored] private int m_opponentSortingLayerId;
    [Authored] private int m_opponentOvrinSortingLayerId;
    [Authored] private int m_defaultSortingLayerId;
    [Authored] private int m_playerOvrinSortingLayerId;
    [Authored] private int m_playerSortingLayerId;
    [Authored] private int m_uiSortingLayerId;

    /// <summary>
    /// These numbers are not the engine's layer ids. GetSortingLayerId translates them, so
    /// Opponent, which is 2 here, gives whatever id was authored in m_opponentSortingLayerId.
    /// </summary>
    public enum Layer
    {
        Background = 0,
        OpponentOvrin = 1,
        Opponent = 2,
        Default = 3,
        PlayerOvrin = 4,
        Player = 5,
        UI = 6,
    }

    public PlaygroundView? PlaygroundView => m_playgroundView;
    /// <summary>
    /// Throws if the template or its SummonController is missing, so callers need no null test.
    /// </summary>
    public SummonController SummonPrefab => Load<SummonController>(m_summonPrefabPath);
    public AoeClipController AoeClipPrefab => Load<AoeClipController>(m_aoeClipPrefabPath);
    public AoeAnimatorController AoeAnimatorPrefab => Load<AoeAnimatorController>(m_aoeAnimatorPrefabPath);
    public OvrinView OvrinPrefab => Load<OvrinView>(m_ovrinPrefabPath);
    /// <summary>
    /// May be null, since the plain Load does not throw.
    /// </summary>
    public SceneObject? SummoningSicknessPrefab => Load(m_summoningSicknessPrefabPath);
    public SceneObject? FoilCellFXPrefab => Load(m_foilCellFxPrefabPath);
    public SceneObject? FoilSummonFXPrefab => Load(m_foilSummonPrefabPath);

    /// <summary>The colours of what belongs to the player, and to his opponent.</summary>
    [Authored] public Colour SummonCircleAllied { get; private set; }
    [Authored] public Colour SummonCircleOpponent { get; private set; }

    [Authored] public float SummonSpeed { get; private set; } = 1;

    /// <summary>Of a number as it is printed, of a better one and of a worse one.</summary>
    [Authored] public Colour CleanCaracColor { get; private set; } = Colour.White;
    [Authored] public Colour CleanAndModifiedCaracColor { get; private set; } = new(0.74f, 0.84f, 0.04f);
    [Authored] public Colour NotCleanCaracColor { get; private set; } = new(1, 0.11f, 0.11f);

    /// <summary>What is shown in place of the opponent's hidden traps.</summary>
    [Authored] public uint OpponentTrapTradingCardId { get; private set; }

    public int BackgroundSortingLayerId => m_backgroundSortingLayerId;
    public int OpponentSortingLayerId => m_opponentSortingLayerId;
    public int OpponentOvrinSortingLayerId => m_opponentOvrinSortingLayerId;
    public int DefaultSortingLayerId => m_defaultSortingLayerId;
    public int PlayerOvrinSortingLayerId => m_playerOvrinSortingLayerId;
    public int PlayerSortingLayerId => m_playerSortingLayerId;
    public int UISortingLayerId => m_uiSortingLayerId;

    /// <summary>0 for what is no layer.</summary>
    public int GetSortingLayerId(Layer layer) => layer switch
    {
        Layer.Background => m_backgroundSortingLayerId,
        Layer.OpponentOvrin => m_opponentOvrinSortingLayerId,
        Layer.Opponent => m_opponentSortingLayerId,
        Layer.Default => m_defaultSortingLayerId,
        Layer.PlayerOvrin => m_playerOvrinSortingLayerId,
        Layer.Player => m_playerSortingLayerId,
        Layer.UI => m_uiSortingLayerId,
        _ => 0,
    };

    /// <summary>What fights show again and again is there before it begins, so that none of its frames has to wait.</summary>
    public IEnumerator LoadFigures()
    {
        // The templates load one after the other. A missing component goes unnoticed here, because
        // the plain Load is called; it comes to light as an exception when the typed property is
        // read.
        foreach (var path in new[]
        {
            m_summonPrefabPath, m_ovrinPrefabPath, m_aoeClipPrefabPath, m_aoeAnimatorPrefabPath, m_summoningSicknessPrefabPath,
            m_foilCellFxPrefabPath, m_foilSummonPrefabPath,
        })
        {
            // The waiting happens on this operation, spread over frames. Without it the immediate
            // load below would have to fetch the asset within a single frame.
            yield return AssetBundleManager.LoadAsset<SceneObject>(AssetBundleUtility.MatchPrefabFactories, path.Asset);
            Load(path); // what nobody holds is forgotten
        }
    }

    private static SceneObject? Load(CachedPrefabPath path) => path.LoadImmediate(AssetBundleUtility.MatchPrefabFactories);

    /// <summary>
    /// The var pattern matches null as well, so the comparison after it decides. The message names
    /// the component type and the asset, which tells which authored path to look at.
    /// </summary>
    private static T Load<T>(CachedPrefabPath path) where T : Component
        => path.LoadImmediate<T>(AssetBundleUtility.MatchPrefabFactories) is var template && template != null ? template
            : throw new InvalidOperationException($"[MatchPrefabsFactory] There is no {typeof(T).Name} named '{path.Asset}'.");
}
