/*
 * Turns flags set by other code into a card's fades, tints, particle effects and hover glow.
 * Nothing happens until Init sets the target; from then on EachFrame compares Fade and Tint with
 * what was last acted on, then handles ResetNow, the one-shot triggers and the glow. Fade and tint
 * each run in one routine, which a newer one replaces. Tinting lends the graphics copied
 * materials, and RestoreMaterials puts the originals back and frees the copies. The glow is a
 * component of its own that fades and destroys itself once told that the pointer has left.
 */
using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>Lets a card appear, vanish, burn and reveal itself. Others set its flags; each is acted on in the next frame.</summary>
public sealed partial class CardsEffects : Component
{
    private const float EFFECT_FADE = 0.5f, EFFECT_DELAY = 0.5f, BURN_DELAY = 0.8f;

    // Effects of the world within a canvas.
    private const float EFFECT_SCALE = 100;

    private static readonly int s_color = Shader.Id("_Color"), s_desaturation = Shader.Id("_Desaturation");

    private readonly List<(Graphic Graphic, Material? Original)> m_tinted = [];

    [Authored] private Colour m_color = Colour.White;
    [Authored] private float m_fadeTime = 0.5f;
    [Authored] private int m_sortingOrder;
    [Authored] private Curve m_fadeCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));
    [Authored] private Curve m_tintCurve = new(new CurveKey(0, 0), new CurveKey(1, 1));
    [Authored] private SceneObject? m_disappearParticle;
    [Authored] private SceneObject? m_craftingParticle;
    [Authored] private SceneObject? m_recyclingParticle;
    [Authored] private SceneObject? m_burnEffect;

    /// <summary>By rarity, from common to infinite; none for a rarity without one.</summary>
    [Authored] private List<SceneObject> m_mouseOverEffects = [];

    /// <summary>Likewise, from silver on.</summary>
    [Authored] private List<SceneObject> m_revealRarityParticles = [];

    // Copied for each card that is tinted.
    [Authored] private Material? m_tintMaterial;
    [Authored] private Material? m_textTintMaterial;

    private IReadOnlyList<Graphic> m_graphicsToTint = [];
    private SceneObject? m_target;
    private CanvasGroup? m_targetCanvasGroup;
    private Material? m_newMaterial, m_newTextMaterial;
    private Routine m_fading, m_tinting;
    /// <summary>
    /// The value of Fade or Tint that would start a change, so at rest the opposite of the flag.
    /// Setting Fade to true makes the two equal; EachFrame then flips this to false and starts one
    /// fade-out.
    /// </summary>
    private bool m_animateFade = true, m_animateTint = true;
    private float m_fadeValue = 1, m_tintValue;
    private CardsEffectsMouseOver? m_cardsEffectsMouseOver;

    /// <summary>What is wanted from now on.</summary>
    [Authored] public bool Fade { get; set; }
    [Authored] public bool Tint { get; set; }
    [Authored] public bool CardMouseOver { get; set; }

    /// <summary>What is to happen once.</summary>
    [Authored] public bool ResetNow { get; set; }
    [Authored] public bool CardAppear { get; set; }
    [Authored] public bool CardDisappear { get; set; }
    [Authored] public bool CardCrafting { get; set; }
    [Authored] public bool CardRecycling { get; set; }
    [Authored] public bool CardReveal { get; set; }
    [Authored] public bool CardBurn { get; set; }

    /// <summary>False lets fades and tints jump to their ends.</summary>
    [Authored] public bool Animate { get; set; } = true;

    public CardRarity Rarity { get; set; }

    public void Init(CardView cardView)
    {
        var face = cardView.RttableDisplay;
        // Without a face only the card back can be tinted. Missing parts are filtered out below,
        // since the tint writes to each graphic in the list.
        Graphic?[] parts = face == null ? [cardView.CardBack]
            : [cardView.RttRenderImage, face.Illustration, face.Background, face.RarityGem, cardView.CardBack, face.ActionPoint, face.AttackPoint, face.HealthPoint, face.MovementPoint,
                face.Family, face.Description, face.NameText, face.PropertyIcon];
        var card = cardView.TradingCard;
        Init(cardView.SceneObject, [.. parts.Where(static p => p != null).Select(static p => p!)], card == null ? CardRarity.Common : card.CardData!.Rarity);
    }

    public void Init(SceneObject target, IReadOnlyList<Graphic> graphics, CardRarity rarity)
    {
        RestoreMaterials();
        m_target = target;
        m_targetCanvasGroup = target.GetOrAdd<CanvasGroup>();
        m_graphicsToTint = graphics;
        Rarity = rarity;
        Reset();
    }

    /// <summary>Back to a card that is shown as it is.</summary>
    public void Reset()
    {
        if (m_targetCanvasGroup == null)
            return;
        // Both routines stop first; one left running would write its alpha or tint over the values
        // set below.
        m_fading.Stop();
        m_tinting.Stop();
        (m_fadeValue, m_tintValue) = (1, 0);
        (Fade, Tint, CardMouseOver) = (false, false, false);
        // Matches the cleared flags, so the next frame starts neither a fade nor a tint.
        m_animateFade = m_animateTint = true;
        m_targetCanvasGroup.Alpha = 1;
        RestoreMaterials();
    }

    protected override void EachFrame()
    {
        if (m_targetCanvasGroup == null)
            return;
        if (Fade == m_animateFade)
        {
            m_animateFade = !m_animateFade;
            FadeTo(Fade ? 0 : 1, m_fadeTime, 0);
        }
        if (Tint == m_animateTint)
        {
            m_animateTint = !m_animateTint;
            m_tinting.Stop();
            m_tinting = Run(TintTo(Tint ? 1 : 0));
        }
        // Comes before the triggers, so a reset and a trigger set in the same frame give an effect
        // that starts from a fully shown card.
        if (ResetNow)
        {
            ResetNow = false;
            Reset();
        }
        ReadTriggers();
        ShowMouseOver();
    }

    protected override void WhenDestroyed() => RestoreMaterials();

    /// <summary>The flags are set so that no second fade begins; only after a reveal the next frame brings the card back.</summary>
    private void ReadTriggers()
    {
        // With several triggers in one frame each may place its particles, but the last in this
        // order decides the fade, as Begin replaces the running one.
        if (CardAppear)
        {
            CardAppear = false;
            Begin(isGone: false, EFFECT_DELAY, m_disappearParticle);
        }
        if (CardDisappear)
        {
            CardDisappear = false;
            Begin(isGone: true, EFFECT_DELAY, m_disappearParticle);
        }
        if (CardRecycling)
        {
            CardRecycling = false;
            Begin(isGone: true, EFFECT_DELAY, m_recyclingParticle);
        }
        if (CardReveal)
        {
            CardReveal = false;
            // Common, at 0, gives index -1, for which ElementAtOrDefault returns null: no
            // particles. Silver gives 0, the first entry.
            Begin(isGone: true, EFFECT_DELAY, m_revealRarityParticles.ElementAtOrDefault((int)Rarity - 1));
            // Begin has set m_animateFade to false, so this makes the two equal, and the next
            // frame replaces the waiting fade-out with a fade to 1 over m_fadeTime.
            Fade = false;
        }
        if (CardCrafting)
        {
            CardCrafting = false;
            Begin(isGone: false, EFFECT_DELAY, m_craftingParticle);
        }
        if (CardBurn)
        {
            CardBurn = false;
            Begin(isGone: true, BURN_DELAY, m_burnEffect);
        }
    }

    /// <summary>
    /// The particles show at once while the card waits: a burnt card stays for 0.8 s, then fades
    /// for 0.5 s. If the card is already fully shown, appearing only adds the particles.
    /// </summary>
    private void Begin(bool isGone, float delay, SceneObject? effect)
    {
        Fade = isGone;
        m_animateFade = !isGone;
        FadeTo(isGone ? 0 : 1, EFFECT_FADE, delay);
        if (effect == null)
            return;
        var made = Place(effect, EFFECT_SCALE);
        var renderers = new List<Renderer>();
        made.AllBelow(renderers);
        foreach (var renderer in renderers)
            renderer.Order += m_sortingOrder;
    }

    private SceneObject Place(SceneObject template, float scale)
    {
        var made = template.Copy(m_target!.Transform);
        made.Transform.Position = m_target.Transform.Position;
        made.Transform.Rotation = m_target.Transform.Rotation;
        made.Transform.LocalScale = new(scale);
        return made;
    }

    private void FadeTo(float value, float time, float delay)
    {
        m_fading.Stop();
        m_fading = Run(FadeSlowly(value, time, delay));
    }

    /// <summary>
    /// The delay is waited for even when Animate is false. m_fadeValue outlasts an interrupted
    /// fade, so a new one goes on from there: from 0.4 back to 1 in a 0.5 s fade takes 0.3 s.
    /// </summary>
    private IEnumerator FadeSlowly(float to, float time, float delay)
    {
        yield return Waitable.Seconds(delay);
        if (!Animate)
        {
            m_fadeValue = m_targetCanvasGroup!.Alpha = to;
            yield break;
        }
        while (m_fadeValue != to)
        {
            yield return Waitable.EndOfFrame;
            m_fadeValue = Step(m_fadeValue, to, time);
            m_targetCanvasGroup!.Alpha = m_fadeCurve.At(m_fadeValue);
        }
    }

    /// <summary>
    /// The loop needs a copied material, so without m_tintMaterial nothing is tinted. Animate is
    /// read at each step, and when it is false the tint reaches its end without a further wait.
    /// </summary>
    private IEnumerator TintTo(float to)
    {
        if (to > 0)
            TakeMaterials();
        while (m_newMaterial != null && m_tintValue != to)
        {
            if (Animate)
                yield return Waitable.EndOfFrame;
            m_tintValue = Animate ? Step(m_tintValue, to, m_fadeTime) : to;
            float amount = m_tintCurve.At(m_tintValue);
            foreach (var material in new[] { m_newMaterial, m_newTextMaterial })
            {
                if (material == null)
                    continue;
                material.Set(s_color, Colour.Lerp(Colour.White, m_color, amount));
                material.Set(s_desaturation, amount);
            }
        }
        if (to == 0)
            RestoreMaterials();
    }

    /// <summary>
    /// Stops exactly on the end value, which the loops rely on when they compare with it. At 0.1 s
    /// a frame and a time of 0.5 s each step is 0.2, so 0 to 1 takes about five frames. A time of
    /// zero jumps, which avoids dividing by it.
    /// </summary>
    private static float Step(float from, float to, float time)
        => time <= 0 ? to : from < to ? Math.Min(to, from + Clock.Delta / time) : Math.Max(to, from - Clock.Delta / time);

    private void TakeMaterials()
    {
        // Copies already in use stay when a tint turns back halfway. Taking materials again would
        // record the copies as the originals.
        if (m_newMaterial != null || m_tintMaterial == null)
            return;
        m_newMaterial = m_tintMaterial.Copy();
        m_newTextMaterial = m_textTintMaterial == null ? null : m_textTintMaterial.Copy();
        foreach (var graphic in m_graphicsToTint)
        {
            m_tinted.Add((graphic, graphic.Material));
            graphic.Material = graphic.Is(out Text? _) ? m_newTextMaterial : m_newMaterial;
        }
    }

    private void RestoreMaterials()
    {
        // Originals go back before the copies are freed, so that no graphic is left with a freed
        // material. A graphic destroyed meanwhile is skipped.
        foreach (var (graphic, original) in m_tinted)
        {
            if (graphic != null)
                graphic.Material = original;
        }
        m_tinted.Clear();
        m_newMaterial.Free();
        m_newTextMaterial.Free();
        m_newMaterial = m_newTextMaterial = null;
    }

    private void ShowMouseOver()
    {
        // A glow that has destroyed itself compares equal to null, so the next hover makes a new
        // one; while one is still fading, the pointer's return revives it.
        if (CardMouseOver && m_cardsEffectsMouseOver == null
            && (m_mouseOverEffects.ElementAtOrDefault((int)Rarity) is var template && template != null))
        {
            var glow = Place(template, 1);
            glow.Transform.Index = 0; // behind the card
            // The template must carry this component: the reference is what keeps the next frame
            // from making another glow.
            m_cardsEffectsMouseOver = glow.Get<CardsEffectsMouseOver>();
        }
        if (m_cardsEffectsMouseOver == null)
            return;
        m_cardsEffectsMouseOver.Rarity = Rarity;
        m_cardsEffectsMouseOver.CardMouseOver = CardMouseOver;
    }
}

/// <summary>The glow of a rare card under the pointer. It ends itself when the pointer has gone.</summary>
public sealed partial class CardsEffectsMouseOver : Component
{
    private const float BEGINNING = 0.7f, HALO = 0.75f;

    [Authored] private float m_rarityFadeSpeed = 2;
    [Authored] private Image? m_rarityEffect;
    [Authored] private List<Particles> m_rarityParticle = [];
    [Authored] private Image? m_rarityShine;
    [Authored] private Image? m_rarityShineLine;
    [Authored] private Colour m_rarityColor = Colour.White;

    private float m_rarityFade = BEGINNING;
    /// <summary>
    /// Null before the first frame, so that frame counts as a change and a glow made under the
    /// pointer plays its sound.
    /// </summary>
    private bool? m_isGrowing;

    [Authored] public event Action? CardOverUncommonSound;
    [Authored] public event Action? CardOverRareSound;
    [Authored] public event Action? CardOverEllundicSound;
    [Authored] public event Action? CardOverInfiniteSound;

    public CardRarity Rarity { get; set; }
    public bool CardMouseOver { get; set; }

    protected override void WhenStarted() => Show(0);

    protected override void EachFrame()
    {
        if (m_isGrowing != CardMouseOver)
        {
            m_isGrowing = CardMouseOver;
            if (CardMouseOver)
                Sound();
        }
        // Grows twice as fast as it fades. At the default speed of 2 it goes from 0.7 to 1 in
        // 0.075 s and from 1 to 0 in 0.5 s. The clamp makes the comparison with 0 below exact.
        m_rarityFade = Math.Clamp(m_rarityFade + Clock.Delta * m_rarityFadeSpeed * (CardMouseOver ? 2 : -1), 0, 1);
        Show(m_rarityFade);
        if (m_rarityFade == 0)
            SceneObject.Destroy();
    }

    /// <summary>
    /// The events don't share the names of the rarities: silver raises CardOverUncommonSound and
    /// gold CardOverRareSound. Common is silent, as is an event without a handler.
    /// </summary>
    private void Sound() => (Rarity switch
    {
        CardRarity.Silver => CardOverUncommonSound,
        CardRarity.Gold => CardOverRareSound,
        CardRarity.Ellundic => CardOverEllundicSound,
        CardRarity.Infinite => CardOverInfiniteSound,
        _ => null,
    })?.Invoke();

    private void Show(float amount)
    {
        // Play and Stop are called only when the emission has to change, as this runs each frame.
        foreach (var particles in m_rarityParticle)
        {
            if (amount > 0 && !particles.Emitting)
                particles.Play();
            else if (amount == 0 && particles.Emitting)
                particles.Stop();
        }
        foreach (var shine in new[] { m_rarityShine, m_rarityShineLine })
        {
            if (shine != null)
                shine.Colour = m_rarityColor * amount;
        }
        if (m_rarityEffect != null)
            m_rarityEffect.Colour = m_rarityColor.WithAlpha(amount * HALO);
    }
}
