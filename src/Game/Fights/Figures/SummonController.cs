/*
 * Draws one creature on the board: its animated clip, team-coloured circle, numbers and ability
 * signs. Initialize must come first, since it sets the side and definition from which clip names,
 * rotation and colours follow; FadeIn then makes the clip visible. Team, idling and highlight
 * together decide the clip's suffix and rotation, so changes to them go through UpdateRotation and
 * StartIdle. Tints meet in ApplyColor and drawing orders in ShowOrder. An attack's leap is a
 * routine that follows the frames of the playing clip.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A creature on the board, with its numbers.</summary>
public sealed partial class SummonController : BoardObjectWithCapacityContainer, AnimatedObject, ISummonOnBoard, WithLife, WithArmor, WithAttack,
    WithDamageBoost, WithColorModifier, WithProtectable, WithResistance
{
    private const string IDLE = "idle", ATTACK = "attack", HIT = "hit";
    private const int ORDER = 10;
    /// <summary>
    /// Alpha of the numbers and of their backgrounds while the creature isn't pointed at;
    /// highlighting raises both to 1.
    /// </summary>
    private const float TEXT_ALPHA = 0.8f, CARTRIDGE_ALPHA = 0.12f;

    // How much faster who is badly hurt breathes.
    private const float PANTING = 1.6f;

    // Seconds that a look round takes, or a sneeze.
    private const float STIRRING = 1.2f;

    // Frames that a leap takes, how far it draws back before, as a share of it, and the seconds in which a blow throws it home.
    private const float LEAP = 2, DRAW = 0.3f, THROWN = 0.08f;

    // No figure is higher.
    private const float REACH = 3;

    // In front of what lies in its cell.
    private const float CLIP_DEPTH = -0.02f, LINE_DEPTH = -0.001f;

    [Authored] private VectorClip m_movieClip = null!;
    [Authored] private VectorClipAssetBundleResourceLoader m_movieClipLoader = null!;
    [Authored] private VectorClipAudioTimelineController m_audioTimelineController = null!;
    [Authored] private TintedSpriteRenderer m_circle = null!;
    [Authored] private TintedSpriteRenderer m_circleHightLight = null!;
    [Authored] private CaracValue m_lifeInfo = null!;
    [Authored] private AttackCaracValue m_attackInfo = null!;
    [Authored] private CaracValue m_armorInfo = null!;
    [Authored] private CaracValue m_damageBoostInfo = null!;
    [Authored] private SummonCapacitiesContainer m_capacityInfos = null!;

    private readonly List<SummonFamily> m_families = [];
    private Colour m_colorModifier = Colour.White, m_highlightColor = Colour.White;
    /// <summary>
    /// Stays 0 until FadeIn, so ApplyColor keeps the clip transparent while numbers and signs are
    /// already tinted.
    /// </summary>
    private float m_movieClipAlpha;
    private int m_highlightTweenId;
    private bool m_highlighted, m_isIdle, m_hasRange, m_isInFront;
    private Routine m_lunge;
    private bool m_highlightEnabled = true;
    private SceneObject? m_summoningSicknessParticle, m_foilSummonParticle;

    public override SummonCapacitiesContainer Capacities => m_capacityInfos;
    public CardInstance CardInstance { get; private set; } = null!;
    public SummonDefinition Definition { get; private set; } = null!;
    public VectorClip MovieClip => m_movieClip;
    public CaracValue LifeInfo => m_lifeInfo;
    public AttackCaracValue AttackInfo => m_attackInfo;
    public CaracValue ArmorInfo => m_armorInfo;
    public CaracValue DamageBoostInfo => m_damageBoostInfo;

    /// <summary>The clip can be seen, or its place-holder.</summary>
    public bool IsInitialized => m_movieClip.Initialised && m_movieClip.Loaded;
    public bool InitializationHasFailed => m_movieClip.Placeholder;

    /// <summary>
    /// The number displays hold these values themselves; there is no second copy to keep in step.
    /// </summary>
    public int Life { get => m_lifeInfo.Value; set => m_lifeInfo.Value = value; }
    public int Attack { get => m_attackInfo.Value; set => m_attackInfo.Value = value; }
    public int Armor { get => m_armorInfo.Value; set => m_armorInfo.Value = value; }
    public int DamageBoost { get => m_damageBoostInfo.Value; set => m_damageBoostInfo.Value = value; }
    public int Resistance { get; set; }
    public int MovementPoints { get; set; }
    /// <summary>
    /// Looked up in the synchronised state at each call. Null if there is no state, no entry for
    /// this id or no range.
    /// </summary>
    public (int Min, int Max)? ShootingRange
        => ZepMain.BoardSynchronizedState?.Get<SummonSynchronizedState>(Id)?.Range is { } range ? (range.Min, range.Max) : null;

    /// <summary>The object that this one guards.</summary>
    public int? FightObjectProtected { get; set; }
    public int? FightObjectProtecting { get; set; }
    public IReadOnlyList<SummonFamily> Families => m_families;
    public AnimatedObjectState? CurrentAnimatedObjectState { get; set; }
    public SceneObject GameObject => SceneObject;

    public Colour ColorModifier
    {
        get => m_colorModifier;
        set
        {
            if (m_colorModifier == value)
                return;
            m_colorModifier = value;
            ApplyColor();
        }
    }

    public bool HasRange
    {
        get => m_hasRange;
        set => SetRange(value, animate: false);
    }

    /// <summary>It has just come and can't walk yet.</summary>
    public bool HasSummoningSickness
    {
        // The particle itself is the state. If its prefab is missing, setting true leaves this
        // false.
        get => m_summoningSicknessParticle != null;
        set => Mark(ref m_summoningSicknessParticle, value, f => f.SummoningSicknessPrefab);
    }

    /// <summary>
    /// Settle this before the creature gets a cell: the cell's FoilCounter changes only when Parent
    /// changes or the creature is destroyed, not here.
    /// </summary>
    public bool IsFoil
    {
        get => m_foilSummonParticle != null;
        set => Mark(ref m_foilSummonParticle, value, f => f.FoilSummonFXPrefab);
    }

    public override BoardCell? Parent
    {
        get => base.Parent;
        set
        {
            var old = base.Parent;
            if (old == value)
                return;
            base.Parent = value;
            // Read after the base has taken the new cell. A LocalIsoPosition.Y of 2 gives a depth
            // of 2 * -0.001 - 0.02 = -0.022.
            m_movieClip.Transform.LocalPosition = m_movieClip.Transform.LocalPosition with { Z = LocalIsoPosition.Y * LINE_DEPTH + CLIP_DEPTH };
            if (!IsFoil)
                return;
            // The new cell gains a foil creature and the old one loses it, so each counter matches
            // who stands there. Null on either side means coming to or leaving the board.
            if (value != null)
                value.FoilCounter++;
            if (old != null)
                old.FoilCounter--;
        }
    }

    // While it is pointed at, an idle own creature turns to the player.
    private bool ShowsRotated => m_highlighted && IsMine && m_isIdle;
    /// <summary>
    /// Own creatures borrow the rival's drawing while they are idle and pointed at. Clip names are
    /// built with this, so a change of side, highlight or idling needs a new StartAnim to be seen.
    /// </summary>
    private string Suffix => !IsMine || (m_highlighted && m_isIdle) ? Definition.SuffixOpponent : Definition.SuffixMine;

    public void Initialize(int id, bool mine, CardInstance card)
    {
        // Set before the other Initialize runs, because SetDefinition takes the first numbers and
        // families from the card.
        CardInstance = card;
        var model = card.TradingCard.CardDataAsset.ModelDefinition;
        if (!model.Is(out SummonDefinition? definition))
        {
            EngineLog.Error($"The creature {card.TradingCard.CardDataAsset.DisplayName} has no {nameof(SummonDefinition)}.");
            // A blank definition lets the rest of the setup run without null checks.
            definition = new();
        }
        Initialize(id, mine, definition, card.TradingCard.Data!.IsFoil);
    }

    /// <summary>
    /// Can be called without a card; then life, attack, armour and families are left alone and
    /// MovementPoints is 1.
    /// </summary>
    public void Initialize(int id, bool mine, SummonDefinition summonDefinition, bool isFoil)
    {
        (Id, IsMine, m_isIdle) = (id, mine, true);
        // Comes before UpdateRotation, which reads the suffix from Definition. Id and side are set
        // earlier still, as this step needs both.
        SetDefinition(summonDefinition);
        UpdateRotation();
        SetCartridgeColor();
        SetCartridgeAlpha(TEXT_ALPHA, CARTRIDGE_ALPHA);
        IsFoil = isFoil;
    }

    public void FadeIn()
    {
        // Without a duration the clip is shown at once, with no tween.
        if (Definition.SpawnFadeDuration <= 0)
            SetClipAlpha(1);
        else
            Tween.Value(SceneObject, 0, 1, Definition.SpawnFadeDuration, SetClipAlpha);
    }

    public void ChangeTeam(bool mine)
    {
        // First of all, because rotation, colour and suffix below depend on it.
        IsMine = mine;
        UpdateRotation();
        SetCartridgeColor();
        // Its way leads to the other side now.
        var tooltips = ZepMain.MatchTooltipFactory;
        if (m_highlighted && tooltips != null && tooltips.ShowSummonMovementTooltips)
            tooltips.DisplayMovementTooltip(MovementPoints, FightSide, Coords, untilOvrin: true);
        // Only idling is restarted, to load the clip of the new side; an attack under way isn't
        // cut short.
        if (m_isIdle)
            StartIdle();
    }

    /// <summary>
    /// None stands for no demand, so every creature meets it.
    /// </summary>
    public bool HasFamily(SummonFamily family) => family == SummonFamily.None || m_families.Contains(family);
    /// <summary>
    /// The list may hold a family twice, and RemoveFamily takes out one entry. A family added twice
    /// is still there after one removal.
    /// </summary>
    public void AddFamily(SummonFamily family) => m_families.Add(family);
    public void RemoveFamily(SummonFamily family) => m_families.Remove(family);

    public void AnimateRange(bool hasRange) => SetRange(hasRange, animate: true);

    public IEnumerator AnimateLife(int value) => m_lifeInfo.AnimateValue(value);
    public IEnumerator AnimateArmor(int value) => m_armorInfo.AnimateValue(value);
    public IEnumerator AnimateAttack(int value) => m_attackInfo.AnimateValue(value);

    // Beside whoever asks for it.
    public void StartAnimateLife(int value) => Run(AnimateLife(value));
    public void StartAnimateArmor(int value) => Run(AnimateArmor(value));

    public override void SetTargetHighlight(Colour color, bool target)
    {
        if (m_highlightColor == color)
            return;
        m_highlightColor = color;
        ApplyColor();
    }

    /// <summary>
    /// Brings the creature forward, makes its numbers opaque and fades in the circle's highlight.
    /// The clip itself changes only if this turns the creature to the player or back.
    /// </summary>
    public override void Highlight(bool value, FightObjectTooltipParameters parameters)
    {
        if (!m_highlightEnabled || value == m_highlighted)
            return;
        base.Highlight(value, parameters);
        // Taken before m_highlighted changes, to be compared with the state afterwards.
        bool wasRotated = ShowsRotated;
        m_highlighted = value;
        SetCartridgeAlpha(value ? 1 : TEXT_ALPHA, value ? 1 : CARTRIDGE_ALPHA);
        // A fade still running the other way would fight with the new one over the circle's alpha.
        Tween.Cancel(m_highlightTweenId);
        m_highlightTweenId = Fading.To(m_circleHightLight, value ? 1 : 0, parameters.ScaleDuration);
        int order = value ? 1 : 0;
        ShowOrder();
        m_lifeInfo.SetSortingOrder(order);
        m_attackInfo.SetSortingOrder(order);
        m_armorInfo.SetSortingOrder(order);
        m_damageBoostInfo.SetSortingOrder(order);
        m_capacityInfos.SetSortingOrder(order);
        // Rivals and creatures in the middle of another animation keep their clip, so it doesn't
        // start over.
        if (wasRotated == ShowsRotated)
            return;
        UpdateRotation();
        StartIdle();
    }

    /// <summary>
    /// The top centre of the drawn clip; until that is loaded there are no bounds to go by and the
    /// base answers.
    /// </summary>
    public override Vector3 GetTopBoundPos()
        => m_movieClip.Loaded ? m_movieClip.Bounds.Centre with { Y = m_movieClip.Bounds.Max.Y } : base.GetTopBoundPos();

    /// <summary>
    /// The distance test comes first and spares the look at the clip's bounds for far-off points.
    /// </summary>
    public override bool Covers(Vector3 point, bool wholly) => IsNear(point) && Covers(m_movieClip.Bounds, point, wholly);

    public override bool HasNumberAt(Vector3 point)
        => IsNear(point) && (m_lifeInfo.Covers(point) || m_attackInfo.Covers(point) || m_armorInfo.Covers(point) || m_damageBoostInfo.Covers(point));

    /// <summary>For good.</summary>
    public void DisableHighlight(FightObjectTooltipParameters parameters)
    {
        // Must come before the flag is cleared, since Highlight does nothing afterwards and the
        // creature would stay lit.
        Highlight(false, parameters);
        m_highlightEnabled = false;
    }

    /// <summary>
    /// Clip symbols are the name plus the suffix: "attack" with suffix "1" is "attack1".
    /// </summary>
    public bool IsCurrentAnimationNamed(string name) => m_movieClip.GetSymbolName() == name + Suffix;
    public bool CurrentAnimationReachedLabel(string name, string label) => MovieClipAnimatedObject.AnimationReachedLabel(m_movieClip, label);
    public bool CurrentAnimationIsComplete(string name) => MovieClipAnimatedObject.AnimationIsComplete(m_movieClip);
    public bool StopAnim() => MovieClipAnimatedObject.StopAnim(m_movieClip);

    public bool StartAnim(string animationName, bool loop)
    {
        bool isIdle = animationName == IDLE;
        // m_isIdle has to change before the clip's name is built below, because the suffix depends
        // on it. Idling affects the rotation only of an own, highlighted creature.
        if (isIdle != m_isIdle)
        {
            m_isIdle = isIdle;
            if (m_highlighted && IsMine)
                UpdateRotation();
        }
        // Set afresh from the definition each time, so the faster breathing doesn't add up. At 25
        // frames per second a creature low on life idles at 25 * 1.6 = 40.
        m_movieClip.FrameRate = Definition.TargetFps;
        if (isIdle && m_lifeInfo.IsLow)
            m_movieClip.FrameRate *= PANTING;
        return MovieClipAnimatedObject.StartAnim(m_movieClip, animationName + Suffix, loop);
    }

    /// <summary>It breathes; on slow machines it stands still.</summary>
    public bool StartIdle()
    {
        bool started = StartAnim(IDLE, loop: true);
        // Paused only once the clip has started, so that it stands in the idle pose.
        if (started && PlayerPreferences.IsQualityLow)
            m_movieClip.Pause();
        return started;
    }

    /// <summary>Its blow has begun and not landed yet.</summary>
    public bool IsStriking => IsCurrentAnimationNamed(ATTACK) && FindHit() is { } hit && m_movieClip.Frame < hit.From;

    /// <summary>Leaps from its cell and back as its attack is drawn, which begins in this frame. Whatever ends that throws it home.</summary>
    /// <param name="way">In the scene.</param>
    /// <param name="inFront">Before all other creatures.</param>
    public void Lunge(Vector3 way, bool inFront)
    {
        // Two leaps at once would both move the figure. The way's depth is dropped, so that only
        // the drawing order decides who is in front.
        m_lunge.Stop();
        m_lunge = Run(Leap(way with { Z = 0 }, inFront));
    }

    /// <summary>Looks round or sneezes, if it has nothing else to do.</summary>
    public void Stir()
    {
        // A highlighted or tinted creature is left alone, as is one that is in the middle of
        // another animation.
        if (!m_isIdle || m_highlighted || m_colorModifier != Colour.White)
            return;
        var figure = m_movieClip.Transform;
        var own = figure.LocalScale;
        Func<float, Vector3> pose = Chance.Between(0, 2) == 0 ? LookRound : Sneeze;
        // The scale from before is put back at the end, and also in any step where the creature is
        // no longer idle, so an attack isn't drawn squashed.
        Tween.Value(SceneObject, 0, 1, STIRRING, t => figure.LocalScale = m_isIdle && t < 1 ? own * pose(t) : own);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        // Reads the cell to take this creature off its foil count; no change of Parent would do it
        // any more.
        var cell = base.Parent;
        if (IsFoil && cell != null)
            cell.FoilCounter--;
    }

    /// <summary>
    /// Depth is set to 0 on both sides, so only the distance in the plane counts.
    /// </summary>
    private bool IsNear(Vector3 point) => Vector3.Distance(point with { Z = 0 }, Position with { Z = 0 }) < REACH;

    /// <summary>Cardboard turns about its middle, and is never so thin that it is gone.</summary>
    private static Vector3 LookRound(float t)
    {
        // The width is 1 until t = 0.05, falls through 0 at 0.1 to -1 at 0.15, which is the
        // mirrored figure, and returns between 0.85 and 0.95. Widths nearer to 0 than 0.15 are
        // held there, with their sign.
        float width = Math.Clamp(MathF.Abs(t - 0.5f) * 20 - 8, -1, 1);
        return new(MathF.CopySign(MathF.Max(MathF.Abs(width), 0.15f), width), 1, 1);
    }

    /// <summary>It draws breath for long.</summary>
    private static Vector3 Sneeze(float t)
    {
        // Height grows by up to 0.08 until t = 0.6, then drops at once to -0.2 and swings with a
        // shrinking reach until it is 0 at t = 1.
        float height = t < 0.6f ? 0.08f * t / 0.6f : -0.2f * MathF.Cos((t - 0.6f) * 8 * MathF.PI) * (1 - t) / 0.4f;
        // The width gives way by half as much: a height of -0.2 gives a scale of 1.1 by 0.8.
        return new(1 - height / 2, 1 + height, 1);
    }

    /// <summary>
    /// Moves the figure along the way by a share: 0 is home, 1 the full leap, and below 0 it draws
    /// back.
    /// </summary>
    private IEnumerator Leap(Vector3 way, bool inFront)
    {
        var figure = m_highlightTarget!.Transform;
        m_isInFront = inFront;
        ShowOrder();
        float share = 0;
        do
        {
            // Waits first, since the attack clip begins in the same frame as the leap and may not
            // be playing yet.
            yield return null;
            // While the attack plays, its frame gives the share. Otherwise the share shrinks to
            // exactly 0 from either side, a full leap within 0.08 seconds, so a broken-off attack
            // can't leave the figure away from its cell.
            share = IsCurrentAnimationNamed(ATTACK) && m_movieClip.Playing && FindHit() is { } hit ? ShareOfLeap(m_movieClip.Moment, hit, m_movieClip.FrameCount)
                : MathF.CopySign(MathF.Max(MathF.Abs(share) - Clock.Delta / THROWN, 0), share);
            figure.LocalPosition = way * share;
        }
        while (share != 0 || IsStriking);
        m_isInFront = false;
        // Back to the usual order only when the figure is home. The loop doesn't end on the share
        // of 0 in the attack's first frame, because IsStriking holds it.
        ShowOrder();
    }

    /// <summary>
    /// With a hit from frame 12 to 14 in a clip of 30, the share goes from 0 at frame 1 to -0.3 at
    /// 10, is 0.35 at 11 and 1 from 12 to 14, then 0.5 at 21 and 0 from 28 on.
    /// </summary>
    private static float ShareOfLeap(float frame, VectorSequence hit, float end)
    {
        float leap = hit.From - LEAP;
        return frame <= leap ? -DRAW * (frame - 1) / (leap - 1)
            : frame < hit.From ? (frame - leap) / LEAP * (1 + DRAW) - DRAW
            : frame <= hit.To ? 1 : Math.Clamp((end - LEAP - frame) / (end - LEAP - hit.To), 0, 1);
    }

    private VectorSequence? FindHit() => m_movieClip.Sequences.FirstOrDefault(static s => s.Name == HIT);

    /// <summary>
    /// Gives 10 at rest, 11 in front and 12 when pointed at, so the highlight wins over a leap.
    /// </summary>
    private void ShowOrder() => m_movieClip.Order = ORDER + (m_highlighted ? 2 : m_isInFront ? 1 : 0);

    private void SetDefinition(SummonDefinition definition)
    {
        // Set first, as Suffix reads it for the default timeline below.
        Definition = definition;
        if (definition.Name.Length == 0)
            m_movieClip.ShowPlaceholder(); // nothing would come
        else
            m_movieClipLoader.AssetBundleName = AssetBundleUtility.GetSummonBundleName(definition.Name);
        m_movieClipLoader.AssetName = definition.Name;
        m_movieClipLoader.DefaultTimelineName = IDLE + Suffix;
        m_movieClipLoader.TargetFrameRate = definition.TargetFps;
        m_audioTimelineController.Follow(m_movieClip, definition.AudioTimeline);
        m_damageBoostInfo.SetBaseValue(0);
        MovementPoints = 1;
        // The numbers below come from the card or its synchronised state, so without a card the
        // setup ends here.
        if (CardInstance == null)
            return;
        // The values from the synchronised state come first; the card's own serve only if there
        // are none for this id.
        var values = ZepMain.BoardSynchronizedState?.Get<SummonSynchronizedState>(Id)?.FirstValues ?? ZepMain.GetCardCharac(CardInstance);
        m_lifeInfo.SetBaseValue(values.Life);
        m_attackInfo.SetBaseValue(values.Attack);
        m_armorInfo.SetBaseValue(0);
        MovementPoints = values.MovementPoint;
        // Appends to the list, so a second run would enter the families twice.
        m_families.AddRange(((SummonCardData)CardInstance.TradingCard.CardData!).Families);
    }

    private void UpdateRotation()
    {
        // Clips of the rival's side are drawn from the other side and mirrored.
        bool isTurned = Suffix is "1" or "5";
        // The suffix has by now switched to the rival's. If that is "5", the clip would be turned
        // by half a circle; the flip brings it to 0. In an attack m_isIdle is false and nothing
        // flips.
        if (m_highlighted && IsMine)
            isTurned ^= m_isIdle;
        m_movieClip.Transform.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, isTurned ? MathF.PI : 0);
    }

    /// <summary>
    /// Needs MatchPrefabsFactory to be there already, as do the sickness and foil marks.
    /// </summary>
    private void SetCartridgeColor()
    {
        var looks = ZepMain.MatchPrefabsFactory!;
        var colour = IsMine ? looks.SummonCircleAllied : looks.SummonCircleOpponent;
        m_circle.Color = colour;
        m_armorInfo.SetCartridgeColor(colour);
        m_attackInfo.SetCartridgeColor(colour);
        m_lifeInfo.SetCartridgeColor(colour);
        m_damageBoostInfo.SetCartridgeColor(colour);
    }

    private void SetCartridgeAlpha(float textAlpha, float imgAlpha)
    {
        m_lifeInfo.SetAlpha(textAlpha, imgAlpha);
        m_attackInfo.SetAlpha(textAlpha, imgAlpha);
        m_armorInfo.SetAlpha(textAlpha, imgAlpha);
        m_damageBoostInfo.SetAlpha(textAlpha, imgAlpha);
        // The signs have no background, so they take only the alpha of the text.
        m_capacityInfos.SetAlpha(textAlpha);
    }

    private void SetClipAlpha(float alpha)
    {
        m_movieClipAlpha = alpha;
        ApplyColor();
    }

    private void ApplyColor()
    {
        // The two tints are multiplied, so neither setter wipes out the other's, and white leaves
        // the other as it is.
        var colour = m_colorModifier * m_highlightColor;
        m_lifeInfo.SetColorModifier(colour);
        m_attackInfo.SetColorModifier(colour);
        m_armorInfo.SetColorModifier(colour);
        m_damageBoostInfo.SetColorModifier(colour);
        m_capacityInfos.SetColorModifier(colour);
        // Only the clip takes part in the spawn fade: a tint alpha of 0.5 halfway through gives
        // 0.25.
        m_movieClip.Multiplier = colour.WithAlpha(colour.A * m_movieClipAlpha);
    }

    private void SetRange(bool hasRange, bool animate)
    {
        // Repeated calls stop here, so the attack display doesn't play its change again.
        if (hasRange == m_hasRange)
            return;
        m_hasRange = hasRange;
        if (hasRange)
            m_attackInfo.SetRangeCombat(animate);
        else
            m_attackInfo.SetCloseCombat(animate);
    }

    /// <summary>
    /// Takes the field by reference, because the copy in it serves as both the mark and the record
    /// that it is set.
    /// </summary>
    private void Mark(ref SceneObject? mark, bool isThere, Func<MatchPrefabsFactory, SceneObject?> template)
    {
        // Already as wished; going on would lay a second copy over the first.
        if (isThere == (mark != null))
            return;
        if (!isThere)
        {
            mark!.Destroy();
            mark = null;
        }
        else if (template(ZepMain.MatchPrefabsFactory!) is var sample && sample != null)
        {
            mark = sample.Copy(Transform);
        }
    }
}
