using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A god as a figure beside the board. He casts the spells of his player: he warms up while one is carried, and calls it off with him.</summary>
public sealed partial class GodView : GodViewBase, AnimatedObject, WithColorModifier
{
    private const string IDLE = "idle", POP = "pop", PREFIX_SPELL = "spell", PREFIX_SPELL_LOOP = "loopspell";
    private const string SUFFIX_SPELL_WARMUP = "A", SUFFIX_SPELL_CANCEL = "B", SUFFIX_SPELL_LAUNCH = "C";
    private const float EMOTE_SCALE = 0.5f;

    [Authored] private God m_god;

    /// <summary>What he plays for the spells of other gods.</summary>
    [Authored] private int m_defaultSpellAnimationIndex = 1;

    /// <summary>Which of his spells, the first at 0, he keeps warm until it is cast.</summary>
    [Authored] private List<bool> m_spellAnimationLoops = [];

    /// <summary>Comes with him, that many seconds after he has begun to appear.</summary>
    [Authored] private SceneObject? m_spawnPrefab;
    [Authored] private float m_spawnDelay;
    [Authored] private GodTargetHighlightFX? m_targetHighlightPrefab;

    /// <summary>Its loader names the puppet without the side, of which there is one each.</summary>
    [Authored] private VectorClip? m_clip;
    [Authored] private BoxCollider m_collider;

    /// <summary>Where he has one he is a picture that never moves.</summary>
    [Authored] private SpriteRenderer? m_spriteRenderer;
    [Authored] private Vector3 m_emoteOffset = new(-0.5f, 2.8f, 0), m_emoteOffsetOpponent = new(0.8f, 2, 0);

    private bool m_isMine;
    private IReadOnlyList<Emote> m_emotes = [];
    private GodTargetHighlightFX? m_targetHighlight;
    private Routine m_spellAnimation;

    // The card whose spell he has begun.
    private CardView? m_spellAnimationTrigger;

    public override bool IsMine => m_isMine;
    public override FightSide FightSide => m_isMine ? FightSide.Allied : FightSide.Opponent;
    public AnimatedObjectState? CurrentAnimatedObjectState { get; set; }
    public SceneObject GameObject => SceneObject;

    /// <summary>He goes on after the last relic has fallen.</summary>
    [Authored] public bool VictoryAnimationLoops { get; private set; } = true;
    [Authored] public bool DefeatAnimationLoops { get; private set; } = true;

    public Colour ColorModifier
    {
        get => m_spriteRenderer != null ? m_spriteRenderer.Colour : m_clip == null ? Colour.White : m_clip.Multiplier;
        set
        {
            if (m_spriteRenderer == null && m_clip != null)
                m_clip.Multiplier = value;
        }
    }

    // The puppet is drawn from the front for one side and from behind for the other.
    private string Suffix => m_isMine ? "5" : "1";

    public void Initialize(Transform parent, IReadOnlyList<Emote> emotes, bool isMine)
    {
        m_isMine = isMine;
        if (m_spriteRenderer == null)
        {
            if (!Get<VectorClipAssetBundleResourceLoader>().Is(out VectorClipAssetBundleResourceLoader? loader))
            {
                EngineLog.Error($"The god '{Name}' has nothing that loads his puppet.");
                return;
            }
            loader.AssetName += isMine ? "Ally" : "Opponent";
        }
        Renderer? look = m_spriteRenderer != null ? m_spriteRenderer : m_clip;
        var layers = ZepMain.MatchPrefabsFactory;
        if (look != null && layers != null)
            look.SortingLayer = isMine ? layers.PlayerSortingLayerId : layers.OpponentSortingLayerId;
        Transform.SetParent(parent, keepWorld: false);
        if (!isMine)
            m_collider.Centre *= new Vector3(-1, 1, 1);
        else if (m_targetHighlightPrefab != null)
            m_targetHighlight = m_targetHighlightPrefab.Copy(parent);
        foreach (var emote in emotes)
        {
            emote.Transform.SetParent(Transform, keepWorld: false);
            emote.Transform.LocalPosition = isMine ? m_emoteOffset : m_emoteOffsetOpponent;
            emote.Transform.LocalScale = new(isMine ? EMOTE_SCALE : -EMOTE_SCALE, EMOTE_SCALE, EMOTE_SCALE);
            emote.SceneObject.Active = false;
        }
        m_emotes = emotes;
        StartIdle();
    }

    /// <summary>For one who is a still picture.</summary>
    public void SetSprite(Sprite? sprite)
    {
        if (m_spriteRenderer != null)
            m_spriteRenderer.Sprite = sprite;
    }

    /// <summary>He casts the spell of a card. Whoever asks says how its animation is played, and waits for that.</summary>
    public IEnumerator PlaySpellAnimation(CardView card, Func<string, AnimatedObjectState?> play)
    {
        try
        {
            if (card == m_spellAnimationTrigger)
            {
                while (m_spellAnimation.Running)
                    yield return null;
            }
            else
            {
                m_spellAnimation.Stop();
                yield return LoadSpell(card);
            }
            var state = SpellOf(card) is > 0 and var spell ? play(PREFIX_SPELL + spell + SUFFIX_SPELL_LAUNCH) : null;
            while (state?.KeepWaiting == true)
                yield return null;
        }
        finally
        {
            m_spellAnimationTrigger = null;
        }
    }

    public IEnumerator PlaySpawnAnimation()
    {
        AnimatedObjectUtility.PlayAnimAndGotoIdle(this, POP);
        if (m_spawnPrefab == null)
            yield break;
        yield return Waitable.Seconds(m_spawnDelay);
        m_spawnPrefab.Copy(Transform.Parent);
    }

    /// <summary>Null when he hasn't that feeling.</summary>
    public IEnumerator? PlayEmote(int index) => m_emotes.FirstOrDefault(e => e.Slot == index) is var emote && emote != null ? emote.PlayEmoteAnimation() : null;

    public void SetTargetHighlight(Colour color, bool target)
    {
        ColorModifier = color;
        if (m_targetHighlight == null)
            return;
        if (target)
            m_targetHighlight.Activate();
        else
            m_targetHighlight.Deactivate();
    }

    /// <summary>Beside him, where the board isn't.</summary>
    public Vector3 GetTooltipPosition()
        => m_collider.Transform.ToWorld(m_collider.Centre + new Vector3(m_collider.Size.X / (m_isMine ? -2 : 2), 0, 0));

    public bool IsCurrentAnimationNamed(string name) => m_clip != null && m_clip.GetSymbolName() == name + Suffix;
    public bool CurrentAnimationReachedLabel(string name, string label) => m_clip == null || MovieClipAnimatedObject.AnimationReachedLabel(m_clip, label);
    public bool CurrentAnimationIsComplete(string name) => m_clip == null || MovieClipAnimatedObject.AnimationIsComplete(m_clip);
    public bool StopAnim() => m_clip != null && MovieClipAnimatedObject.StopAnim(m_clip);

    public bool StartAnim(string animationName, bool loop)
    {
        if (m_spriteRenderer != null)
            return false;
        if (m_clip != null)
            return MovieClipAnimatedObject.StartAnim(m_clip, animationName + Suffix, loop);
        EngineLog.Warning($"Tried to start animation '{animationName}' on GodView named '{Name}' but it's MovieClip is null.");
        return false;
    }

    /// <summary>He breathes; on slow machines he stands still.</summary>
    public bool StartIdle()
    {
        bool started = StartAnim(IDLE, loop: true);
        if (started && PlayerPreferences.IsQualityLow)
            m_clip!.Pause();
        return started;
    }

    /// <summary>The spell that he has begun isn't cast after all.</summary>
    public void OnCardCancelled(CardView card)
    {
        if (card != m_spellAnimationTrigger)
            return;
        m_spellAnimation.Stop();
        m_spellAnimation = Run(CoolDown(card));
    }

    protected override void WhenStarted()
    {
        if (!m_isMine)
            return;
        var game = GameSingleton.Instance;
        game.OnCardDragBegin += OnCardDragBegin;
        game.OnCardDragCancelled += OnCardCancelled;
        game.OnSecondaryTargetEnd += OnSecondaryTargetEnd;
    }

    protected override void WhenDestroyed()
    {
        if (!GameSingleton.HasInstance)
            return;
        var game = GameSingleton.Instance;
        game.OnCardDragBegin -= OnCardDragBegin;
        game.OnCardDragCancelled -= OnCardCancelled;
        game.OnSecondaryTargetEnd -= OnSecondaryTargetEnd;
    }

    private static IEnumerator LoadSpell(CardView card) => card.CardInstance!.TradingCard.CardDataAsset.LoadModelDefinition();

    private void OnCardDragBegin(CardView card)
    {
        if (m_spellAnimationTrigger != null || card.CardInstance!.TradingCard.CardType != CardType.Spell || card.Is(out CardView_BonusPa? _))
            return;
        m_spellAnimation.Stop();
        m_spellAnimationTrigger = card;
        m_spellAnimation = Run(WarmUp(card));
    }

    private void OnSecondaryTargetEnd(CardView card, CardTargetLocation? target, CardTargetLocation? second, CardPlayingState state)
    {
        if (!state.Played)
            OnCardCancelled(card);
    }

    private IEnumerator WarmUp(CardView card)
    {
        yield return LoadSpell(card);
        if (SpellOf(card) is not (> 0 and var spell))
            yield break;
        // What isn't kept warm stays at its last frame.
        bool loops = spell <= m_spellAnimationLoops.Count && m_spellAnimationLoops[spell - 1];
        AnimatedObjectUtility.PlayAnimAndWaitForCompletion(this, PREFIX_SPELL + spell + SUFFIX_SPELL_WARMUP,
            loops ? () => StartAnim(PREFIX_SPELL_LOOP + spell + SUFFIX_SPELL_WARMUP, loop: true) : null);
    }

    private IEnumerator CoolDown(CardView card)
    {
        yield return LoadSpell(card);
        if (SpellOf(card) is > 0 and var spell)
            AnimatedObjectUtility.PlayAnimAndGotoIdle(this, PREFIX_SPELL + spell + SUFFIX_SPELL_CANCEL);
        m_spellAnimationTrigger = null;
    }

    /// <summary>Which of his spells a card is, from 1; 0 for none.</summary>
    private int SpellOf(CardView card)
    {
        var asset = card.CardInstance!.TradingCard.CardDataAsset;
        if (!asset.ModelDefinition.Is(out SpellDefinition? spell))
            return 0;
        return asset.Data!.GodType == m_god ? spell.GodAnimationIndex : spell.OtherGodsPlayDefaultAnimation ? m_defaultSpellAnimationIndex : 0;
    }
}
