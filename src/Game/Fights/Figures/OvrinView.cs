/*
 * Shows one relic on the board and keeps its picture, life and tint in step with what the viewer
 * may know. Initialize comes first, since it sets the side, type and life from which Reload builds
 * the look; later changes of Type or Revealed call Reload themselves. Life is shown twice, as a
 * number in m_lifeInfo and as squares in m_lifeView, and both change together, at once through
 * Life or step by step through AnimateLife. The animation triggers turn the relic over or leave
 * its ruin.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A relic. The rival's stands under its cloth until it is revealed.</summary>
public sealed partial class OvrinView : BoardObjectWithCapacityContainer, AnimatedObject, WithLife, WithDamageBoost, WithColorModifier, WithProtectable
{
    // Of its picture among what stands on the board, and how much more while it stands out.
    private const int ORDER = 10, RAISED = 3;

    [Authored] private Animator m_animator = null!;
    [Authored] private TintedSpriteRenderer m_spriteRenderer = null!;
    [Authored] private TintedSpriteRenderer m_shellRenderer = null!;
    [Authored] private TintedSpriteRenderer m_shadowRenderer = null!;

    /// <summary>Always in sight: which relic is the weakest decides many a fight.</summary>
    [Authored] private CaracValue m_lifeInfo = null!;

    /// <summary>How much of it is gone.</summary>
    [Authored] private OvrinLifeView m_lifeView = null!;

    /// <summary>Where both are on the far side: nearer to the edge, since creatures stand on the other side of the relic.</summary>
    [Authored] private Vector3 m_rivalLifePlace = new(0.1f, -0.14f, -0.2f);
    [Authored] private Vector3 m_rivalLifeSquaresPlace = new(0.15f, -0.56f, -0.2f);
    /// <summary>
    /// Seconds for each step of the squares. An unhurt relic of 5 that falls to 2 waits once while
    /// the squares appear and then three times, 0.4 seconds in all.
    /// </summary>
    [Authored] private float m_lifeAnimationDelay = 0.1f;

    [Authored] private SummonCapacitiesContainer m_capacityInfos = null!;

    private OvrinType m_type;
    private Colour m_colorModifier = Colour.White;
    /// <summary>
    /// Aura and highlight belong to the current look, so each Reload destroys them and makes those
    /// of the new one; the ruin is outside that and stays.
    /// </summary>
    private SceneObject? m_aura, m_targetHighlight, m_destroyedFx;
    private bool m_revealed;

    // Of the squares, beside the number.
    private Routine m_counting;

    public override SummonCapacitiesContainer Capacities => m_capacityInfos;
    public AnimatedObjectState? CurrentAnimatedObjectState { get; set; }
    public SceneObject GameObject => SceneObject;
    /// <summary>
    /// Neither Life nor AnimateLife touches this after Initialize, so whoever brings the relic to 0
    /// must set it too. While it is true the relic covers no point.
    /// </summary>
    public bool IsDead { get; set; }
    public int DamageBoost { get; set; }
    public int? FightObjectProtecting { get; set; }

    /// <summary>The most that a blow takes from it; 0 when there is no limit.</summary>
    public int HitLimit { get; set; }
    public float Height { get; private set; }
    public bool IsWounded => !m_lifeInfo.IsClean;

    public OvrinType Type
    {
        get => m_type;
        set
        {
            // Fake set again still reloads; any other type set again is ignored.
            if (m_type == value && value != OvrinType.Fake)
                return;
            m_type = value;
            Reload();
        }
    }

    /// <summary>Both players know which one it is.</summary>
    public bool Revealed
    {
        get => m_revealed;
        set
        {
            if (m_revealed == value)
                return;
            m_revealed = value;
            Reload();
        }
    }

    public int Life
    {
        get => m_lifeInfo.Value;
        set
        {
            // A count still under way would go on to its old target: with the squares on their way
            // to 2 and Life set to 4, the number would say 4 and the squares 2.
            m_counting.Stop();
            m_lifeInfo.Value = m_lifeView.Life = value;
        }
    }

    public Colour ColorModifier
    {
        get => m_colorModifier;
        set
        {
            if (m_colorModifier == value)
                return;
            m_colorModifier = value;
            m_spriteRenderer.ColorModifier = m_shellRenderer.ColorModifier = m_shadowRenderer.ColorModifier = value;
            m_lifeInfo.SetColorModifier(value);
            m_lifeView.ColorModifier = value;
            foreach (var effect in new[] { m_aura, m_destroyedFx })
            {
                if (effect != null)
                    Tint(effect, value);
            }
        }
    }

    // What the player may see: his own, what both know, and both sides for whoever watches both.
    private bool IsKnown => (IsMine && ZepMain.FightInfo?.IsAlliedHidden != true) || m_revealed || ZepMain.FightInfo?.IsDoubleSpectator == true;

    /// <summary>
    /// Writes the fields behind Type and Revealed directly, so that Reload runs once, after side,
    /// layer and life are in place, and not once for each property.
    /// </summary>
    public void Initialize(int id, OvrinType type, bool isMine, int life, int damageBoost)
    {
        (Id, m_type, IsMine, m_revealed, DamageBoost, IsDead) = (id, type, isMine, false, damageBoost, life == 0);
        var looks = ZepMain.MatchPrefabsFactory!;
        int layer = isMine ? looks.PlayerOvrinSortingLayerId : looks.OpponentOvrinSortingLayerId;
        // Needed before Reload, because the aura and highlight take their layer from the picture.
        m_spriteRenderer.SortingLayerID = m_shellRenderer.SortingLayerID = m_shadowRenderer.SortingLayerID = layer;
        m_lifeInfo.SetBaseValue(life);
        // Also before Reload, which fits the squares' background to this number: with five squares
        // and a base of 3, the room of two is taken off.
        m_lifeView.BaseLife = life;
        if (!isMine)
            (m_lifeInfo.Transform.LocalPosition, m_lifeView.Transform.LocalPosition) = (m_rivalLifePlace, m_rivalLifeSquaresPlace);
        m_lifeInfo.SetCartridgeColor(isMine ? looks.SummonCircleAllied : looks.SummonCircleOpponent);
        Reload();
        m_capacityInfos.SetSortingLayerId(layer);
        m_capacityInfos.SetSortingOrder(1);
    }

    /// <summary>
    /// Not an iterator itself: the squares begin to count as soon as this is called, in a routine
    /// of their own, while the number counts only as the caller runs what is returned.
    /// </summary>
    public IEnumerator AnimateLife(int value)
    {
        m_counting.Stop();
        m_counting = Run(m_lifeView.AnimateLife(value, m_lifeAnimationDelay));
        return m_lifeInfo.AnimateValue(value);
    }

    /// <summary>Somebody stands before it.</summary>
    public void Tremble()
    {
        // Only from idle, so that a reveal or a fall under way isn't cut short.
        if (IsCurrentAnimationNamed("idle"))
            StartAnim("tremble", loop: false);
    }

    public override void SetTargetHighlight(Colour color, bool target)
    {
        ColorModifier = color;
        if (m_targetHighlight != null)
            m_targetHighlight.Active = target;
    }

    /// <summary>Pointed at, it comes before all others.</summary>
    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        base.Highlight(value, parameters);
        // At rest shadow, picture and shell are at 9, 10 and 11; raised they are at 12, 13 and 14,
        // so even the shadow comes before a resting neighbour's shell.
        int order = ORDER + (value ? RAISED : 0);
        (m_shadowRenderer.SortingOrder, m_spriteRenderer.SortingOrder, m_shellRenderer.SortingOrder) = (order - 1, order, order + 1);
    }

    public override Vector3 GetTopBoundPos() => m_spriteRenderer.Bounds.Centre with { Y = m_spriteRenderer.Bounds.Max.Y };

    public override bool Covers(Vector3 point, bool wholly) => !IsDead && Covers(m_spriteRenderer.Bounds, point, wholly);

    public override bool HasNumberAt(Vector3 point) => !IsDead && m_lifeInfo.Covers(point);

    [Callable]
    public void AnimationTrigger_Reveal() => Turn(revealed: true);

    [Callable]
    public void AnimationTrigger_Hide() => Turn(revealed: false);

    [Callable]
    public void AnimationTrigger_Destroy() => InstantiateDestroyedFx();

    /// <summary>Leaves a ruin.</summary>
    public void InstantiateDestroyedFx()
    {
        // The ruin kept here marks that the relic has already fallen, so a second call adds no
        // other.
        if (m_destroyedFx != null)
            return;
        ClearFxHandler(); // its lock falls with it
        Show(ZepMain.OvrinDictionary!.GetDestroyFx(m_type));
        m_destroyedFx = Show(ZepMain.OvrinDictionary.GetDestroyedFx(m_type));
        StartAnim("dead", loop: true);
    }

    public bool IsCurrentAnimationNamed(string name) => AnimatorAnimatedObject.IsAnimationNamed(m_animator, name);
    /// <summary>
    /// The label isn't looked at: it counts as reached when the whole animation is complete, so
    /// whoever waits for one waits for the end.
    /// </summary>
    public bool CurrentAnimationReachedLabel(string name, string label) => CurrentAnimationIsComplete(name);
    public bool CurrentAnimationIsComplete(string name) => AnimatorAnimatedObject.AnimationIsComplete(m_animator, name);
    public bool StartIdle() => StartAnim("idle", loop: true);
    public bool StartAnim(string animationName, bool loop) => AnimatorAnimatedObject.StartAnim(m_animator, animationName, loop);
    public bool StopAnim() => AnimatorAnimatedObject.StopAnim(m_animator);

    private static void Tint(SceneObject effect, Colour colour)
    {
        var pictures = new List<TintedSpriteRenderer>();
        // Switched-off pictures are included, or they would show the old tint once they are
        // switched on.
        effect.AllBelow(pictures, inactive: true);
        pictures.ForEach(p => p.ColorModifier = colour);
    }

    private void Turn(bool revealed)
    {
        // Does nothing if the state is already so, but the effect below is shown either way.
        Revealed = revealed;
        Show(ZepMain.OvrinDictionary!.GetRevealFx(m_type));
    }

    private void Reload()
    {
        if (m_aura != null)
            m_aura.Destroy();
        if (m_targetHighlight != null)
            m_targetHighlight.Destroy();
        var board = ZepMain.Playground!.Board;
        var environment = IsMine ? board.GetAllyEnvironmentDefinition : board.GetOpponentEnvironmentDefinition;
        // The shell marks a relic that the viewer knows and the other side doesn't yet. His own
        // has it until it is revealed; a rival's unknown one has the hidden picture instead.
        m_shellRenderer.SceneObject.Active = IsKnown && !m_revealed;
        if (environment != null)
        {
            // One of a newer kind looks like any that isn't known yet.
            var picture = environment.GetOvrin(m_type, IsKnown);
            m_spriteRenderer.Sprite = picture == null ? environment.OvrinHidden : picture;
            m_shellRenderer.Sprite = environment.OvrinShellPlayer;
            m_shadowRenderer.Sprite = environment.OvrinShadow;
            m_lifeView.Reload(IsMine ? environment.OvrinLifeAllyBackground : environment.OvrinLifeOpponentBackground,
                IsMine ? environment.OvrinLifeAllySquare : environment.OvrinLifeOpponentSquare);
        }
        // Measured after the picture is chosen, since another sprite can have another height.
        Height = m_spriteRenderer.Bounds.Size.Y;
        var definition = ZepMain.OvrinDictionary!.Get(m_type, IsKnown);
        // Without a definition there is neither aura nor highlight, which is why their users check
        // for null.
        if (definition == null)
            return;
        m_aura = ShowBehind(definition.AuraPrefab);
        m_targetHighlight = ShowBehind(definition.TargetHighlightPrefab);
        // Stays off until SetTargetHighlight asks for it.
        if (m_targetHighlight != null)
            m_targetHighlight.Active = false;
    }

    /// <summary>Among what belongs to the picture, so that it moves and goes with it.</summary>
    private SceneObject? ShowBehind(SceneObject? template)
    {
        if (template == null)
            return null;
        var effect = template.Copy(m_spriteRenderer.Transform.Parent!);
        var pictures = new List<TintedSpriteRenderer>();
        effect.AllBelow(pictures, inactive: true);
        // The ColorModifier setter reaches only what exists when it is called, so a new effect
        // must take over the current tint here.
        foreach (var picture in pictures)
            (picture.SortingLayerID, picture.ColorModifier) = (m_spriteRenderer.SortingLayerID, m_colorModifier);
        return effect;
    }

    /// <summary>
    /// Hangs on the relic itself, not beside the picture as ShowBehind does.
    /// </summary>
    private SceneObject? Show(SceneObject? template) => template == null ? null : template.Copy(Transform);
}
