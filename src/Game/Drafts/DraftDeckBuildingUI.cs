/*
 * Lays out an offer of cards, lets the player pick a fixed number of them and hands the picks on
 * for his deck. Initialize comes first, since the deck shown needs the god; then each SetCards
 * lays out an offer and brings the deck up to date. Clicks go through Toggle into m_chosenCards,
 * from which Refresh derives the button, its text, the resting places and the mana curve preview.
 * Validate locks the places and raises the request with the picks, and the next SetCards unlocks
 * them. Hovering a card shows its notes over the deck.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>The player takes three cards of each offer into his deck.</summary>
public sealed partial class DraftDeckBuildingUI : AnimatedMenu
{
    private const string POOL = "DraftDeckBuildingPool_cardView";
    private const float EXPLAIN = 0.2f;

    /// <summary>Round the notes, in canvas units.</summary>
    private const float GAP = 16;

    /// <summary>Where the cards of the offer lie.</summary>
    [Authored] private List<DraftCardController> m_cardContainers;
    [Authored] private Button m_validationButton;
    [Authored] private Text m_validationButtonText;
    [Authored] private Text m_stepText;
    [Authored] private SceneObject m_waitServerBlocker;
    [Authored] private Button m_exitButton;
    [Authored] private DeckWindow m_deckWindow;
    [Authored] private Text m_deckName;

    /// <summary>In the order in which they were picked.</summary>
    private readonly List<DraftCardController> m_chosenCards = [];
    /// <summary>
    /// The places in use now, a leading part of m_cardContainers; each of them has a view with a
    /// card.
    /// </summary>
    private List<DraftCardController> m_offered = [];
    private CardViewPool? m_cardViewPool;
    private CardCapacitiesTooltipUI? m_cardCapacityTooltip;
    private God m_god;
    /// <summary>
    /// How many picks this offer needs before it can be validated.
    /// </summary>
    private int m_toChoose;

    [Authored] public event Action? CardMouseEnterSound;
    [Authored] public event Action? OnCardSelectedSound;
    [Authored] public event Action? OnInfiniteSound;

    /// <summary>With the picks, in their order.</summary>
    public event Action<IReadOnlyList<TradingCardId>>? OnAddCardsToDeckRequested;
    public event Action? OnExitRequested;

    public void Initialize(God god, IReadOnlyList<TradingCardId> allDeckCards)
    {
        m_god = god;
        m_validationButton.Interactable = m_waitServerBlocker.Active = false;
        ShowDeck(allDeckCards);
    }

    /// <param name="cardsToChooseFrom">What is offered now.</param>
    /// <param name="deckCards">What the player has taken so far.</param>
    public void SetCards(IReadOnlyList<TradingCardId> cardsToChooseFrom, IReadOnlyList<TradingCardId> deckCards)
    {
        EndExplaining();
        // The old offer and its picks are read before the views go back to the pool and the picks
        // are cleared, because the ids are found only through those views.
        var offered = m_offered.ConvertAll(static p => p.CardView!.TradingCard!.Id);
        var chosen = GetChosen();
        m_cardViewPool ??= new(POOL);
        m_cardViewPool.ReleaseAllItem();
        m_chosenCards.Clear();
        m_waitServerBlocker.Active = false;
        var cards = new List<TradingCardAsset>();
        // Cards beyond the number of places are dropped, and unknown ones are left out, so the
        // places are filled without gaps.
        foreach (var id in cardsToChooseFrom.Take(m_cardContainers.Count))
        {
            var card = GameSingleton.Instance.GetTradingCard(id);
            if (card != null)
                cards.Add(card);
            else
                Log.Error($"[DraftDeckBuildingUI] Could not find TradingCardAsset {id}.");
        }
        m_offered = m_cardContainers.GetRange(0, cards.Count);
        // An offer smaller than the usual number must be taken whole; otherwise the button could
        // never become usable.
        m_toChoose = Math.Min(DraftDeckBuildingState.CARD_TO_CHOOSE_COUNT, cards.Count);
        for (int i = 0; i < m_cardContainers.Count; i++)
        {
            m_cardContainers[i].SceneObject.Active = i < cards.Count;
            if (i >= cards.Count)
                continue;
            var view = m_cardViewPool.GetFreeItem(cards[i].CardType, out _);
            // Also takes away the old pick and lets the place be picked again; earlier picks are
            // put back further down.
            m_cardContainers[i].SetCard(view);
            view.SceneObject.SetLayerRecursively(SceneObject.Layer);
            view.SetCardInstance(new CardInstance(0, cards[i]));
            view.MakeInert();
        }
        // The same offer may be told again at any time, and in any order.
        bool isSame = offered.OrderBy(static c => c.Value).SequenceEqual(cards.Select(static c => c.Id).OrderBy(static c => c.Value));
        // Picks survive only if the offer holds the same cards, compared after sorting by id: A,
        // B, C and C, A, B are the same, A, B, D is not. Their order is kept, as it is the order
        // handed on.
        foreach (var id in isSame ? chosen : [])
        {
            // Skipping places already picked gives each copy its own: with A, A, B on offer and
            // both A picked, the second A finds the second place. A match exists because the picks
            // came from the same set of cards.
            var place = m_offered.Find(p => !p.Selected && p.CardView!.TradingCard!.Id == id)!;
            place.Selected = true;
            m_chosenCards.Add(place);
        }
        ShowDeck(deckCards);
        // Comes after ShowDeck, which may clear the preview that Refresh fills with the picks.
        Refresh();
        if (cards.Exists(c => c.CardData!.Rarity == CardRarity.Infinite))
            OnInfiniteSound?.Invoke();
    }

    public override void OnOpenAnimationComplete()
    {
        // Pairs with Close, which gives the key back only from IDLE. The state is read before the
        // base call, which may change it.
        if (CurrentState == State.OPENING)
            ShortcutManager.Register(Shortcut.Submit, Submit);
        base.OnOpenAnimationComplete();
    }

    public override void Close()
    {
        // Closed while it is still opening, the screen has not taken the key yet, so there is
        // nothing to give back.
        if (CurrentState == State.IDLE)
            ShortcutManager.Unregister(Shortcut.Submit, Submit);
        base.Close();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_exitButton.Click += () => OnExitRequested?.Invoke();
        m_validationButton.Click += Validate;
        foreach (var place in m_cardContainers)
        {
            place.OnClick += Toggle;
            place.OnEnter += Explain;
            place.OnExit += _ => EndExplaining();
        }
    }

    protected override void WhenDestroyed()
    {
        // The notes were hung below a card or the deck window, so they are destroyed by name here
        // and not left to their parent.
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.SceneObject.Destroy();
        m_cardViewPool?.Destroy();
    }

    private bool Submit(Shortcut shortcut)
    {
        m_validationButton.Press();
        return true;
    }

    /// <summary>What is new in the deck joins it card by card.</summary>
    private void ShowDeck(IReadOnlyList<TradingCardId> cards)
    {
        m_deckName.Value = i18n.DisplayedText(m_god);
        // With three cards a round, 6 cards in the deck give 6 / 3 + 1, the third round. Counted
        // before unknown cards are filtered out, so that these do not hold the round back.
        m_stepText.Value = GameSingleton.GetText("DRAFT_DECKBUILDING_ROUND", cards.Count / DraftDeckBuildingState.CARD_TO_CHOOSE_COUNT + 1,
            ZepMain.DeckConfiguration!.MaxCardPerDeck / DraftDeckBuildingState.CARD_TO_CHOOSE_COUNT);
        cards = [.. cards.Where(DraftState.IsKnown)];
        var shown = m_deckWindow.Deck?.CardGuids ?? [];
        // Cards can be added one by one only if the new list begins with those shown: A, B grows
        // to A, B, C by adding C. For A, C, B, or a shorter list, the deck is set anew as a whole.
        if (m_deckWindow.Deck == null || !cards.Take(shown.Count).SequenceEqual(shown))
        {
            m_deckWindow.SetDeck(Deck.Custom(ZepMain.DeckConfiguration.Cards!, m_god, i18n.DisplayedText(m_god), cards));
            return;
        }
        // The preview goes first, so that picks which now join the deck are not previewed as well.
        m_deckWindow.PreviewCardsInManaCurve([]);
        foreach (var card in cards.Skip(shown.Count).ToList())
            m_deckWindow.AddCard(card);
    }

    private void Toggle(DraftCardController place)
    {
        place.Selected = !place.Selected;
        if (place.Selected)
            m_chosenCards.Add(place);
        else
            m_chosenCards.Remove(place);
        OnCardSelectedSound?.Invoke();
        Refresh();
    }

    private List<TradingCardId> GetChosen() => [.. m_chosenCards.Select(c => c.CardView!.TradingCard!.Id)];

    /// <summary>As soon as enough cards are picked the others rest.</summary>
    private void Refresh()
    {
        // Does not fall below zero: at zero the places not picked rest and can't be clicked. With
        // 3 to choose and 2 picked it is 1, and after the third pick only putting one back is
        // possible.
        int missing = m_toChoose - m_chosenCards.Count;
        m_validationButtonText.Value = missing == 0 ? GameSingleton.GetText(i18nTextKey.DRAFT_DECKBUILDING_VALIDATE_CARDS)
            : GameSingleton.GetText(i18nTextKey.DRAFT_DECKBUILDING_CHOOSE_CARDS, missing);
        // An empty offer has nothing missing either, but must not be validated.
        m_validationButton.Interactable = missing == 0 && m_toChoose > 0;
        foreach (var place in m_offered)
            place.Interactable = missing > 0 || place.Selected;
        m_deckWindow.PreviewCardsInManaCurve(GetChosen());
    }

    private void Validate()
    {
        // Keeps the picks from changing or being sent twice while the request is under way.
        // SetCards makes the places usable again, even when the same offer comes back.
        m_validationButton.Interactable = false;
        foreach (var place in m_offered)
            place.Interactable = false;
        OnAddCardsToDeckRequested?.Invoke(GetChosen());
    }

    /// <summary>Says what the card's capacities mean, over the deck, since all cards beside it are there to be compared.</summary>
    private void Explain(DraftCardController place)
    {
        var view = place.CardView;
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        if (!place.Interactable || view == null || template == null)
            return;
        // One tooltip is made when first needed and serves all cards.
        if (m_cardCapacityTooltip == null)
            m_cardCapacityTooltip = template.Copy(view.Visual);
        var notes = (RectTransform)m_cardCapacityTooltip.Transform;
        // The last call may have left the notes below the deck, so they return to the card before
        // they are attached to it; only then can MoveOverDeck measure where they lie.
        notes.SetParent(view.Visual, keepWorld: false);
        notes.AnchoredPosition = default;
        m_cardCapacityTooltip.AttachToCard(view, HorizontalAlignement.RIGHT, VerticalAlignement.MIDDLE_CLIPPED);
        MoveOverDeck(notes);
        m_cardCapacityTooltip.Open(0, EXPLAIN, 0);
        CardMouseEnterSound?.Invoke();
    }

    /// <summary>Wholly into the screen, and off the button.</summary>
    private void MoveOverDeck(RectTransform notes)
    {
        var deck = (RectTransform)m_deckWindow.Transform;
        var rows = new List<CardCapacityUI>();
        var linked = new List<CardView>();
        notes.SceneObject.AllBelow(rows);
        notes.SceneObject.AllBelow(linked);
        // The rows and the linked cards are measured, not the notes' own rectangle, all in the
        // deck's coordinates so that they can be compared.
        Rect[] parts = [.. rows.Select(r => OnDeck(r.Transform)), .. linked.Select(c => OnDeck(c.Visual))];
        if (parts.Length == 0)
            return;
        float left = parts.Min(static p => p.Min.X), width = parts.Max(static p => p.Max.X) - left;
        float right = OnDeck(m_cardCapacityTooltip!.Canvas.Root.Transform).Max.X, bottom = OnDeck(m_validationButton.Transform).Max.Y;
        // Across: with the deck's left edge at 100, the screen's right at 500 and notes 300 wide,
        // they go to 116; with the right at 380 they go to 64, as the screen's edge wins. Upwards:
        // with the button's top at 40 and the lowest note at 30 they rise by 26; with it at 80
        // they stay.
        var way = new Vector3(Math.Min(deck.Rect.Min.X + GAP, right - GAP - width) - left, Math.Max(0, bottom + GAP - parts.Min(static p => p.Min.Y)), 0);
        // The difference of two converted points turns the way into world units without adding the
        // deck's own position.
        notes.Position += deck.ToWorld(way) - deck.ToWorld(default);
        notes.SetParent(deck, keepWorld: true); // the card grows under the pointer

        Rect OnDeck(Transform part)
        {
            var rect = ((RectTransform)part).Rect;
            // Goes through world space, since the parts hang below other parents than the deck.
            Vector3 a = deck.ToLocal(part.ToWorld(new(rect.Min, 0))), b = deck.ToLocal(part.ToWorld(new(rect.Max, 0)));
            return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
        }
    }

    private void EndExplaining()
    {
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.Close(0, EXPLAIN / 2);
    }
}
