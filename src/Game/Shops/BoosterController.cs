using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;
using com.corvane.zep.data;

namespace Corvane.ZEP.Shops;

/// <summary>The cards of an opened packet: they lie face down, are turned one by one, and burn when the player has seen them all.</summary>
public sealed partial class BoosterController : Component, IDrag
{
    private const float FADE = 0.2f, BURNING = 1.1f, NEXT_CARD = 0.2f, NEXT_BURN = 0.1f, LAST_LOOK = 0.5f;

    // So long the last card lies open before a press sends all away, since the press may have been meant for something before. A rare one is looked at longer.
    private const float LOOK = 1.2f, RARE = 0.6f;

    // In pixels; no card is seen narrower.
    private const float SWEEP_STEP = 30;

    [Authored] private Image m_background;
    [Authored] private Button m_backgroundButton;

    /// <summary>Holds a place for each card.</summary>
    [Authored] private SceneObject m_booster;

    /// <summary>Laid over a card that the player had none of.</summary>
    [Authored] private SceneObject? m_newMark;

    /// <summary>Says how many are still to be turned.</summary>
    [Authored] private Text m_hint;
    [Authored] private SceneObject m_hintPanel;

    /// <summary>Comes down for a rare card.</summary>
    [Authored] private SceneObject m_ribbon;
    [Authored] private Text m_ribbonText;

    [Authored] private Vector3 m_offset;

    private CardViewPool? m_pool;
    private CardCapacitiesTooltipUI? m_notes;
    private BoosterCard? m_explained;
    private SceneObject? m_boosterObject;
    private List<BoosterCard> m_boosterCards = [];
    private List<TradingCardAsset> m_cards = [];
    private readonly HashSet<TradingCardId> m_marked = [];
    private readonly List<SceneObject> m_marks = [];
    private CanvasGroup m_canvasGroup = null!;
    private Routine m_preparing;
    private int m_turnedCards, m_destroyedCards;

    /// <summary>When something last happened that the player looks at.</summary>
    private double m_lastStep;

    /// <summary>When the player can have noticed the last card.</summary>
    private double m_seenAt;
    private bool m_lockDestruction, m_isBurning, m_isHurried, m_saysGoOn;
    private Stage m_stage;

    /// <summary>The least that the ribbon comes down for: it stays with the rarest card.</summary>
    private CardRarity m_celebrated;

    /// <summary>How far the key has come. The pointer may turn cards at each of them.</summary>
    private enum Stage { AWAY, DEALT, TURNING }

    [Authored] public event Action? CardOverSound;
    [Authored] public event Action? CardOverRareSound;
    [Authored] public event Action? CardReturnSound;
    [Authored] public event Action? CardReturnRareSound;
    [Authored] public event Action? CardAppearanceSound;

    /// <summary>A card of this rarity lies open.</summary>
    [Authored] public event Action? SilverSound;
    [Authored] public event Action? GoldSound;
    [Authored] public event Action? EllundicSound;
    [Authored] public event Action? InfiniteSound;

    public event Action? OnOpenFinished;
    public event Action<CardView>? OnCardRevealed;

    /// <summary>The cards may not go yet.</summary>
    public bool LockDestruction
    {
        get => m_lockDestruction;
        set
        {
            m_lockDestruction = value;
            CheckDestruction();
        }
    }

    /// <summary>The cards of the opening that goes on; null for none.</summary>
    public SceneObject? GetBoosterObj => m_boosterObject;

    private bool AreAllTurned => m_turnedCards > 0 && m_turnedCards >= m_boosterCards.Count;

    private bool AreSeen => AreAllTurned && Clock.Now >= m_seenAt;

    private static bool IsLast => ZepMain.PlayerProfile is { TotalBoosters: 0 };

    /// <summary>With the last cards the whole page goes, and there is no looking back.</summary>
    private static float Look => IsLast ? 2 * LOOK : LOOK;

    /// <summary>A sweep may begin anywhere beside the cards. It turns all that it meets, also those that a quick hand leaps over between two frames.</summary>
    public void Drag(PointerEvent e)
    {
        int steps = 1 + (int)(e.Delta.Length() / SWEEP_STEP);
        foreach (var card in m_boosterCards)
        {
            var place = (RectTransform)card.Transform;
            for (int i = 0; i < steps && !card.IsRevealed; i++)
            {
                if (place.Rect.Contains(place.FromScreen(e.Position - e.Delta * (i / (float)steps))))
                    CardReveal(card);
            }
        }
    }

    public void InitBooster(IReadOnlyList<TradingCardAsset> cards)
    {
        if (m_boosterObject != null)
            Clear();
        m_preparing.Stop(); // the same may be told twice
        m_preparing = Run(Prepare(cards));
    }

    public void DisplayBooster()
    {
        m_stage = Stage.DEALT;
        if (m_boosterObject != null && m_boosterCards.Count > 0)
            DoDisplay();
    }

    /// <summary>One press of the key: turns all cards, and the next one lets them go. Who holds it wants no more than to be quick.</summary>
    public void ForceAllCardDisplay(bool isHeld)
    {
        if (AreAllTurned && !m_lockDestruction && !m_isBurning)
            LetGo(isHeld);
        if (AreAllTurned || m_stage != Stage.DEALT)
            return;
        m_stage = Stage.TURNING;
        var hidden = m_boosterCards.FindAll(static c => !c.IsRevealed);
        for (int i = 0; i < hidden.Count; i++)
        {
            var card = hidden[i];
            Tween.Call(SceneObject, i * NEXT_CARD, () => CardReveal(card));
        }
    }

    public void BurnAllCards()
    {
        m_hintPanel.Active = false;
        (m_isBurning, m_lastStep) = (true, Clock.Now);
        for (int i = 0; i < m_boosterCards.Count; i++)
            m_boosterCards[i].BurnCard(i * NEXT_BURN);
    }

    protected override void WhenCreated()
    {
        m_canvasGroup = SceneObject.GetOrAdd<CanvasGroup>();
        m_canvasGroup.Alpha = 0;
        m_pool = new(nameof(BoosterController));
    }

    protected override void WhenStarted()
    {
        m_background.SceneObject.Active = m_stage != Stage.AWAY;
        m_backgroundButton.Click += Hurry;
    }

    protected override void EachFrame()
    {
        var read = m_isBurning || m_lockDestruction ? null : m_boosterCards.Find(static c => c.IsRead);
        if (read != m_explained)
            Explain(read);
        if (AreSeen != m_saysGoOn)
            ShowHint();
    }

    protected override void WhenDestroyed()
    {
        m_pool?.ReleaseAllItem();
        m_pool?.Destroy();
    }

    /// <summary>Shows what a card's words mean, below it; null takes that away.</summary>
    private void Explain(BoosterCard? card)
    {
        m_explained = card;
        if (m_notes != null)
            m_notes.SceneObject.DestroyNow();
        m_notes = null;
        m_hintPanel.Active = !m_isBurning;
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        if (card == null || template == null)
            return;
        m_notes = template.Copy(Transform);
        m_notes.AttachToCard(card.CardView!, HorizontalAlignement.AUTOMATIC, VerticalAlignement.MIDDLE_CLIPPED);
        m_notes.HangBelowCard();
        m_hintPanel.Active = !m_notes.ReachesDownTo((RectTransform)m_hintPanel.Transform);
        m_notes.Open(FADE, FADE, 0);
    }

    /// <summary>Whether the player has no more copies of a card than this packet brings.</summary>
    private bool IsNew(TradingCardAsset card) => ZepMain.PlayerProfile!.GetCardCount(card.Id) <= m_cards.Count(c => c.Id == card.Id);

    private IEnumerator Prepare(IReadOnlyList<TradingCardAsset> cards)
    {
        m_cards = [.. cards.Shuffle(Chance.Between)];
        m_boosterObject = m_booster.Copy(Transform);
        m_boosterObject.Transform.LocalPosition += m_offset;
        m_boosterObject.Transform.LocalScale = Vector3.One;
        m_boosterObject.Active = false;
        m_turnedCards = m_destroyedCards = 0;
        m_isBurning = m_isHurried = false;
        m_celebrated = CardRarity.Gold;
        m_marked.Clear();
        m_boosterCards = [];
        yield return null;

        var slots = new List<BoosterCard>();
        m_boosterObject.AllBelow(slots, inactive: true);
        for (int i = 0; i < slots.Count; i++)
        {
            // A card that isn't known leaves its place empty, and nobody waits for it.
            if (i >= m_cards.Count)
            {
                slots[i].SceneObject.Active = false;
                continue;
            }
            slots[i].Init(Take(m_cards[i]));
            slots[i].OnTurneCardFinished += IncrementTurnedAndCheck;
            slots[i].OnBurnCardFinished += _ => IncrementDestroyedAndCheck();
            slots[i].OnOverCard += OnCardOver;
            slots[i].OnClickCard += OnCardClick;
            slots[i].OnDragCard += (e, _) => Drag(e);
            m_boosterCards.Add(slots[i]);
        }
        if (m_boosterCards.Count == 0)
            Run(End());
        else if (m_stage != Stage.AWAY)
            DoDisplay();
    }

    /// <summary>What an earlier reveal has left on the view goes first.</summary>
    private CardView Take(TradingCardAsset card)
    {
        var view = m_pool!.GetFreeItem(card.CardType, out bool isReused);
        if (isReused)
        {
            var effects = new List<Particles>();
            view.SceneObject.AllBelow(effects, inactive: true);
            var glows = new List<CardsEffectsMouseOver>();
            view.SceneObject.AllBelow(glows, inactive: true);
            foreach (var left in effects.Select(e => e.SceneObject).Concat(glows.Select(g => g.SceneObject)))
                left.DestroyNow();
        }
        view.EnableCollider(false);
        view.SetCardInstance(new CardInstance(0, card));
        return view;
    }

    private void DoDisplay()
    {
        m_boosterObject!.Active = true;
        Tween.Fade(m_canvasGroup, 1, FADE);
        m_background.SceneObject.Active = true;
        m_lastStep = Clock.Now; // whoever still tickles the packet sees its cards first
        CheckDestruction();
        m_ribbon.Active = false;
        m_hintPanel.Active = true;
        ShowHint();
        CardAppearanceSound?.Invoke();
    }

    private void OnCardOver(PointerEvent e, BoosterCard slot)
    {
        bool wasTurned = slot.IsRevealed;
        if (e.Dragging)
            CardReveal(slot);
        if (wasTurned)
            return;
        if (slot.Rarity == CardRarity.Common)
            CardOverSound?.Invoke();
        else
            CardOverRareSound?.Invoke();
    }

    private void OnCardClick(PointerEvent e, BoosterCard slot)
    {
        if (!slot.IsRevealed)
            CardReveal(slot);
        else if (e.Id is -1 or >= 0) // who tries another button wants to know more of the card, not to lose it
            Hurry();
    }

    /// <summary>A press anywhere goes on: it turns what still lies face down, then lets the cards go, then waits for no flame. The rest of a hasty press doesn't count.</summary>
    private void Hurry()
    {
        if (!m_backgroundButton.Interactable)
            return;
        if (AreAllTurned && !m_isBurning)
            LetGo(isHeld: false);
        else if (Clock.Now > m_lastStep + LAST_LOOK && !(m_isHurried = m_isBurning))
            ForceAllCardDisplay(isHeld: false);
    }

    /// <summary>After a press that comes too soon more of them may follow, but nobody is kept for long.</summary>
    private void LetGo(bool isHeld)
    {
        if (isHeld || AreSeen)
            BurnAllCards();
        else
            m_seenAt = Math.Max(m_seenAt, Math.Min(Clock.Now + Look, m_lastStep + 1.5f * Look));
    }

    private void CardReveal(BoosterCard slot)
    {
        if (slot == null || slot.IsRevealed)
            return;
        m_lastStep = Clock.Now;
        slot.RotateCard();
        if (slot.Rarity == CardRarity.Common)
            CardReturnSound?.Invoke();
        else
            CardReturnRareSound?.Invoke();
    }

    private void IncrementTurnedAndCheck(CardView view)
    {
        m_turnedCards++;
        m_lastStep = Clock.Now;
        var card = view.TradingCard!;
        m_seenAt = Math.Max(m_seenAt, Clock.Now + Look + (card.CardData!.Rarity >= CardRarity.Gold ? RARE : 0));
        if (IsNew(card) && m_marked.Add(card.Id))
            Mark(view);
        Celebrate(card.CardData!);
        ShowHint();
        OnCardRevealed?.Invoke(view);
        CheckDestruction();
    }

    /// <summary>On the view, with which it burns.</summary>
    private void Mark(CardView view)
    {
        if (m_newMark != null)
            m_marks.Add(m_newMark.Copy(view.Transform));
    }

    private void Celebrate(CardData card)
    {
        var rarity = card.Rarity;
        (rarity switch
        {
            CardRarity.Silver => SilverSound,
            CardRarity.Gold => GoldSound,
            CardRarity.Ellundic => EllundicSound,
            CardRarity.Infinite => InfiniteSound,
            _ => null,
        })?.Invoke();
        if (rarity < m_celebrated)
            return;
        m_celebrated = rarity;
        m_ribbonText.Value = GameSingleton.GetText($"UI_SHOP_RARE_{rarity}", i18n.DisplayedName(card.Id));
        m_ribbon.Active = false; // it comes down again
        m_ribbon.Active = true;
    }

    private void ShowHint()
    {
        m_saysGoOn = AreSeen;
        m_hint.Value = !m_saysGoOn ? GameSingleton.GetText("UI_SHOP_CARDS_LEFT", m_boosterCards.Count - m_turnedCards)
            : GameSingleton.GetText(IsLast ? "UI_SHOP_CARDS_LAST" : "UI_SHOP_CARDS_DONE");
    }

    private void CheckDestruction()
    {
        if (m_boosterObject != null)
            m_backgroundButton.Interactable = !m_lockDestruction;
    }

    private void IncrementDestroyedAndCheck()
    {
        if (++m_destroyedCards == m_boosterCards.Count)
            Run(FadeOut());
    }

    private IEnumerator FadeOut()
    {
        for (float burnt = 0; burnt < BURNING && !m_isHurried; burnt += Clock.Delta)
            yield return null;
        Tween.Fade(m_canvasGroup, 0, FADE);
        yield return Waitable.Seconds(FADE);
        yield return End();
    }

    private IEnumerator End()
    {
        m_background.SceneObject.Active = false;
        m_stage = Stage.AWAY;
        Clear();
        yield return null; // the objects are gone before the next packet is asked for
        OnOpenFinished?.Invoke();
    }

    private void Clear()
    {
        Explain(null);
        foreach (var mark in m_marks)
            mark.Destroy(); // the views are used again
        m_marks.Clear();
        m_pool!.ReleaseAllItem();
        m_boosterObject.Destroy();
        m_boosterObject = null;
        m_boosterCards = [];
    }
}
