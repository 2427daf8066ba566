/*
 * Shows an area in a board cell and lets it be tinted, highlighted and animated by name.
 * Initialize stores the identity and side and then calls the virtual SetDefinition, where the
 * subclass starts a coroutine that waits for its graphics; InitializationState tells when that has
 * ended, as Loaded or Failed. The base class keeps the tint and the team ring, while the
 * subclasses bring the graphics, one through a vector clip that shrinks under a creature, the
 * other through a copied template with an animator. Since a tint can be set before the graphics
 * are there, both coroutines apply it once more at their end.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>An area that lies in a cell: a trap, a bush, a prism.</summary>
public abstract partial class AoeController : BoardObject, AnimatedObject, WithCardInstance, WithColorModifier, WithDamageBoost
{
    /// <summary>
    /// The bare name, without a side. The vector clip appends Suffix itself, giving "idle5" for the
    /// player's own area and "idle1" for the opponent's; the animator takes the name as it is.
    /// </summary>
    protected const string IDLE = "idle";

    [Authored] private TintedSpriteRenderer? m_teamIndicator;
    [Authored] private TintedSpriteRenderer? m_teamIndicatorHighlight;

    private Colour m_colorModifier = Colour.White;
    /// <summary>
    /// Kept so that a new fade of the ring can cancel the one still running.
    /// </summary>
    private int m_highlightTweenId;
    private bool m_highlighted;

    public enum InitilizationState { None, Loading, Loaded, Failed }

    /// <summary>
    /// None until Initialize, which sets Loading; the subclass's coroutine then moves it to Loaded
    /// or Failed.
    /// </summary>
    public InitilizationState InitializationState { get; protected set; }
    /// <summary>
    /// Null until SetDefinition has run, so Type can't be read before Initialize.
    /// </summary>
    public AoeDefinition Definition { get; private set; } = null!;
    public CardInstance CardInstance { get; private set; } = null!;
    public AoeType Type => Definition.AoeType;
    public int DamageBoost { get; set; }
    public bool IsActivated { get; set; }
    public AnimatedObjectState? CurrentAnimatedObjectState { get; set; }
    public SceneObject GameObject => SceneObject;

    public Colour ColorModifier
    {
        get => m_colorModifier;
        set
        {
            // An unchanged colour isn't passed on. Code that has to apply the present tint to new
            // graphics must therefore call SetColorModifier itself.
            if (m_colorModifier == value)
                return;
            m_colorModifier = value;
            SetColorModifier(value);
        }
    }

    /// <summary>What the names of its animations end with, on either side.</summary>
    protected string Suffix => IsMine ? "5" : "1";

    /// <summary>
    /// Only this overload sets CardInstance. A card whose model is no area is logged and gets the
    /// plain definition, so that Definition is set in any case.
    /// </summary>
    public void Initialize(int id, bool mine, CardInstance card)
    {
        CardInstance = card;
        if (!card.TradingCard.CardDataAsset.ModelDefinition.Is(out AoeDefinition? definition))
        {
            EngineLog.Error($"The area {card.TradingCard.CardDataAsset.DisplayName} has no {nameof(AoeDefinition)}.");
            definition = AoeDefinition.Plain;
        }
        Initialize(id, mine, definition);
    }

    /// <summary>
    /// The side and the state have to be set before SetDefinition, which picks the ring's colour
    /// and the animation suffix by IsMine and starts the loading that will change the state.
    /// </summary>
    public void Initialize(int id, bool mine, AoeDefinition definition)
    {
        (Id, IsMine, InitializationState) = (id, mine, InitilizationState.Loading);
        SetDefinition(definition);
    }

    public bool Is(AoeType type) => Type == type;

    public override void SetTargetHighlight(Colour color, bool target) => ColorModifier = color;

    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        // A repeated call with the same value would otherwise start the fade again.
        if (value == m_highlighted)
            return;
        m_highlighted = value;
        base.Highlight(value, parameters);
        if (!Definition.HasTeamIndicator || m_teamIndicatorHighlight == null)
            return;
        // Two fades in opposite directions would work against each other on the same renderer.
        Tween.Cancel(m_highlightTweenId);
        m_highlightTweenId = Fading.To(m_teamIndicatorHighlight, value ? 1 : 0, parameters.ScaleDuration);
    }

    public bool StartIdle() => StartAnim(IDLE, loop: true);

    public abstract Vector3 GetTopBoundsPos();
    public abstract bool IsCurrentAnimationNamed(string name);
    public abstract bool CurrentAnimationReachedLabel(string name, string label);
    public abstract bool CurrentAnimationIsComplete(string name);
    public abstract bool StartAnim(string animationName, bool loop);
    public abstract bool StopAnim();

    /// <summary>
    /// Overrides call this first, so that Definition is in place before their loading begins.
    /// </summary>
    protected virtual void SetDefinition(AoeDefinition definition)
    {
        Definition = definition;
        if (m_teamIndicator == null)
            return;
        m_teamIndicator.SceneObject.Active = definition.HasTeamIndicator;
        if (m_teamIndicatorHighlight != null)
            m_teamIndicatorHighlight.SceneObject.Active = false;
        var looks = ZepMain.MatchPrefabsFactory!;
        m_teamIndicator.Color = IsMine ? looks.SummonCircleAllied : looks.SummonCircleOpponent;
    }

    protected abstract void SetColorModifier(Colour color);
}

/// <summary>An area that a vector clip draws.</summary>
public sealed partial class AoeClipController : AoeController
{
    // Under all figures and their rings; pointed at, before them.
    private const int ORDER = 6, RAISED = 7;

    // Under a creature it would be hidden, so it lies small between its numbers.
    private const int SMALL_ORDER = 18;
    private const float SMALL = 0.42f, SMALL_Y = -0.4f, SHRINKING_SECONDS = 0.25f;

    [Authored] private Transform m_place = null!;
    [Authored] private VectorClip m_movieClip = null!;
    [Authored] private VectorClipAssetBundleResourceLoader m_movieClipLoader = null!;
    [Authored] private VectorClipAudioTimelineController m_audioTimelineController = null!;

    // From 0 to 1.
    private float m_shrunk;

    /// <summary>It lies before the feet of a creature.</summary>
    public bool IsSmall => m_shrunk == 1;

    /// <summary>
    /// A trap never reaches the base method: its cell is moved, and its ring and the remembered
    /// highlight stay untouched.
    /// </summary>
    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        if (!Is(AoeType.Trap))
        {
            base.Highlight(value, parameters);
            // The sum belongs to the second branch alone: a full-sized area has order 6, or 13
            // when pointed at, while a small one keeps 18 either way.
            m_movieClip.Order = IsSmall ? SMALL_ORDER : ORDER + (value ? RAISED : 0);
            return;
        }
        // A trap lies in a sunk cell, which rises to show it.
        var cell = Parent;
        // Height 0 is the raised position; when the highlight ends the cell goes back to its own
        // target height.
        if (cell != null)
            cell.AnimateHeight(value ? 0 : cell.TargetHeight, parameters.ScaleDuration, 0, parameters.ScaleCurve, null, BoardCell.HeightAnimationType.MovementTooltip);
    }

    public override Vector3 GetTopBoundsPos() => GetTopBoundPos();
    public override bool IsCurrentAnimationNamed(string name) => m_movieClip.GetSymbolName() == name + Suffix;
    /// <summary>
    /// The name isn't looked at here or in the completion check: both answer for whatever the clip
    /// is playing now.
    /// </summary>
    public override bool CurrentAnimationReachedLabel(string name, string label) => MovieClipAnimatedObject.AnimationReachedLabel(m_movieClip, label);
    public override bool CurrentAnimationIsComplete(string name) => MovieClipAnimatedObject.AnimationIsComplete(m_movieClip);
    public override bool StartAnim(string animationName, bool loop) => MovieClipAnimatedObject.StartAnim(m_movieClip, animationName + Suffix, loop);
    public override bool StopAnim() => MovieClipAnimatedObject.StopAnim(m_movieClip);

    protected override void SetDefinition(AoeDefinition definition)
    {
        base.SetDefinition(definition);
        // Must be worked out before the loader's asset name is overwritten. It is true only for a
        // clip that already shows another asset, which then has to be replaced.
        bool isOther = m_movieClip.Initialised && m_movieClipLoader.AssetName != definition.PrefabName;
        m_movieClipLoader.AssetName = definition.PrefabName;
        m_movieClipLoader.AssetBundleName = AssetBundleUtility.GetAoeBundleName(definition.AoeType);
        m_movieClipLoader.DefaultTimelineName = IDLE + Suffix;
        m_audioTimelineController.Follow(m_movieClip, definition.AudioTimeline);
        if (isOther)
            m_movieClipLoader.LoadAnew();
        if (definition.PrefabName.Length == 0)
            m_movieClip.ShowPlaceholder(); // nothing would come
        Run(WaitForClip());
    }

    protected override void SetColorModifier(Colour color) => m_movieClip.Multiplier = color;

    protected override void EachFrame()
    {
        // Moves towards 1 while a creature stands here and back towards 0 afterwards. A frame of
        // 0.05 s changes it by 0.2, so the whole way takes about five such frames. The clamp makes
        // it end on exactly 1, which IsSmall compares with.
        float shrunk = Math.Clamp(m_shrunk + (IsStoodOn() ? 1 : -1) * Clock.Delta / SHRINKING_SECONDS, 0, 1);
        // At rest nothing is written, so the order that Highlight has chosen stays.
        if (shrunk == m_shrunk)
            return;
        m_shrunk = shrunk;
        // Halfway, at 0.5, the scale is 0.71 and the shift is -0.2.
        float size = float.Lerp(1, SMALL, shrunk);
        (m_place.LocalScale, m_place.LocalPosition) = (new(size, size, 1), new(0, SMALL_Y * shrunk, 0));
        m_movieClip.Order = IsSmall ? SMALL_ORDER : ORDER;
    }

    /// <summary>Prisms and loot are gone as soon as somebody steps on them, and so are traps, but for their owner's creatures.</summary>
    private bool IsStoodOn()
    {
        if (InitializationState != InitilizationState.Loaded || Type is AoeType.Prism or AoeType.Loot || ZepMain.Playground == null)
            return false;
        var summons = ZepMain.Playground.Board.Summons;
        for (int i = 0; i < summons.Count; i++)
        {
            // The first creature found in the cell decides. A trap shrinks only under a creature
            // of its own side.
            if (summons[i].Coords == Coords)
                return Type != AoeType.Trap || summons[i].IsMine == IsMine;
        }
        return false;
    }

    /// <summary>What comes is out of sight until those who wait for it have begun how it comes, which takes them a frame or two.</summary>
    private IEnumerator WaitForClip()
    {
        // A trap that shows what it is lies there already.
        if (!m_movieClip.Initialised)
            m_movieClip.Multiplier = Colour.Clear;
        // A placeholder ends the wait too, and counts as a failure below; without that check an
        // area whose clip never comes would wait forever.
        while (!m_movieClip.Initialised && !m_movieClip.Placeholder)
            yield return null;
        // Set before the two idle frames, so that whoever polls the state can start an animation
        // while the clip is still clear.
        InitializationState = m_movieClip.Placeholder ? InitilizationState.Failed : InitilizationState.Loaded;
        yield return null;
        yield return null;
        // Called directly, since the property would drop a value it already holds.
        SetColorModifier(ColorModifier);
    }
}

/// <summary>An area of its own template, moved by an animator.</summary>
public sealed partial class AoeAnimatorController : AoeController
{
    [Authored] private AnimatorAudioTimelineController m_audioTimelineController = null!;

    private readonly List<TintedSpriteRenderer> m_spriteRenderers = [];
    private readonly List<Particles> m_particleRenderers = [];
    /// <summary>
    /// Null while loading and after a failure; the animation methods have to cope with both.
    /// </summary>
    private Animator? m_animator;

    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        base.Highlight(value, parameters);
        foreach (var renderer in m_spriteRenderers)
            renderer.SortingOrder = value ? 1 : 0;
        foreach (var renderer in m_particleRenderers)
            renderer.Order = value ? 1 : 0;
    }

    /// <summary>
    /// The area's own height is added to the tops of the sprites, so there is a maximum even
    /// without sprites. At height 2 with tops of 2.5 and 3.1 the result is 3.1; with no sprites it
    /// is 2.
    /// </summary>
    public override Vector3 GetTopBoundsPos()
        => Transform.Position with { Y = m_spriteRenderers.Select(r => r.Bounds.Max.Y).Append(Transform.Position.Y).Max() };

    public override bool IsCurrentAnimationNamed(string name) => m_animator != null && AnimatorAnimatedObject.IsAnimationNamed(m_animator, name);
    /// <summary>
    /// Labels aren't looked up: one counts as reached when the whole animation is complete.
    /// </summary>
    public override bool CurrentAnimationReachedLabel(string name, string label) => CurrentAnimationIsComplete(name);
    /// <summary>
    /// Without an animator it counts as complete, so that nobody waits for an animation that can't
    /// run.
    /// </summary>
    public override bool CurrentAnimationIsComplete(string name) => m_animator == null || AnimatorAnimatedObject.AnimationIsComplete(m_animator, name);
    public override bool StopAnim() => m_animator != null && AnimatorAnimatedObject.StopAnim(m_animator);

    public override bool StartAnim(string animationName, bool loop)
    {
        if (m_animator != null)
            return AnimatorAnimatedObject.StartAnim(m_animator, animationName, loop);
        EngineLog.Warning($"Tried to start animation '{animationName}' on '{Name}', but its animator is missing.");
        return false;
    }

    protected override void SetDefinition(AoeDefinition definition)
    {
        base.SetDefinition(definition);
        Run(Load(definition));
    }

    protected override void SetColorModifier(Colour color) => m_spriteRenderers.ForEach(r => r.ColorModifier = color);

    private IEnumerator Load(AoeDefinition definition)
    {
        string archive = AssetBundleUtility.GetAoeBundleName(definition.AoeType);
        var opening = AssetBundleManager.LoadAssetBundle(archive);
        yield return opening;
        if (opening is { Error: null })
        {
            var loading = AssetBundleManager.LoadAsset<SceneObject>(archive, definition.PrefabName);
            yield return loading;
            var template = loading.GetAsset<SceneObject>();
            if (template != null)
                m_animator = template.Copy(Transform).Get<Animator>();
            // Done whenever the archive was opened without error, even if the template wasn't in
            // it, and only after the copy has been made.
            AssetBundleManager.UnloadAssetBundle(archive);
        }
        // One check covers an archive that didn't open, a missing template and a template without
        // an animator.
        if (m_animator == null)
        {
            InitializationState = InitilizationState.Failed;
            yield break;
        }
        m_audioTimelineController.Follow(m_animator, definition.AudioTimeline);
        // Inactive parts are collected too, so that they have the right tint and order if an
        // animation shows them later.
        m_animator.SceneObject.AllBelow(m_spriteRenderers, inactive: true);
        m_animator.SceneObject.AllBelow(m_particleRenderers, inactive: true);
        // A tint set during loading met an empty list, so it is applied now.
        SetColorModifier(ColorModifier);
        // Comes last, so that whoever sees Loaded finds the renderers collected and tinted.
        InitializationState = InitilizationState.Loaded;
    }
}
