/*
 * Shows cards as sorted, filtered pages and passes the player's wishes out as events instead of
 * changing profile or deck itself. Init comes first and picks between browsing and deck building;
 * SetCards then delivers cards, counts and new marks, and while that list is awaited filter
 * changes are ignored. Each later change runs the same way: the sorted list passes the filters'
 * predicates and goes to the card list, which calls back for a card's look and for page changes.
 * Two sets track new cards: one drives the marks on screen, the other collects ids for the owner
 * to report.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

public enum CollectionDisplayMode { COLLECTION, DECKBUILDING }

/// <summary>All cards with their filters: to look at, or to build a deck from. What happens to the deck is decided by who listens.</summary>
public abstract partial class CardCollectionWindowUI : AnimatedMenu
{
    private const int BIG_CARD_NB_LINES = 2, SMALL_CARD_NB_LINES = 3;
    private const float SHADE = 0.86f, SHADE_SECONDS = 0.2f;

    // The search reads all texts before anybody types, so many in a frame.
    private const int READ_AT_ONCE = 60;

    /// <summary>
    /// Grows in OnPageChanged as new cards come on a page, and shrinks only when the owner clears
    /// it; m_newCards, in contrast, loses a card once it was hovered or its page was left.
    /// </summary>
    private readonly HashSet<TradingCardId> m_toMarkAsSeen = [];

    [Authored] private DropDownGod m_godDropDown;
    [Authored] private CreatureFilter m_creatureFilter;
    [Authored] private SpellFilter m_spellFilter;
    [Authored] private FoilCardCollectionFilter m_foilCardFilter;
    [Authored] private FoilCardCollectionFilter m_nonFoilCardFilter;
    [Authored] private DropDownCardType m_cardTypeDropDown;
    [Authored] private DropDownExtension m_extensionDropDown;
    [Authored] private DropDownRarity m_rarityDropDown;

    /// <summary>A list or a group of radios.</summary>
    [Authored] private CardFiltrer m_costFilter;

    [Authored] private SearchField m_researchField;
    [Authored] private CardList m_cardList;
    [Authored] private Button m_switchCardListNbLinesButton;
    [Authored] private RectTransform m_cardWindow;
    [Authored] private Material m_craftableMaterial;
    [Authored] private Material m_craftableTextMaterial;
    [Authored] private Material m_uncraftableMaterial;
    [Authored] private Material m_uncraftableTextMaterial;
    [Authored] private CraftUI m_craftUI;
    [Authored] private Text m_pageText;

    /// <summary>Said when no card passes the filters.</summary>
    [Authored] private SceneObject m_nothingFound;

    [Authored] private CollectionCardZoomPopupUI m_cardZoomPopup;
    [Authored] private EvolutiveDetailsCardView m_evolutiveCardPopup;
    [Authored] private EvolutiveCardRollbackDetailsView m_evolutiveCardRollbackDetailsPopup;
    [Authored] private RecycleConfirmationUI m_recycleConfirmUI;
    [Authored] private Colour m_unselectableCardColor;
    [Authored] private SceneObject m_waitInfo;
    [Authored] private Image m_cardZoomBG;

    private List<TradingCardAsset> m_allCardsSorted = [], m_filteredCards = [];
    private IReadOnlyList<TradingCardAsset> m_cards = [];
    private object? m_language; // of the order
    private IReadOnlyDictionary<TradingCardId, int> m_cardsCount = new Dictionary<TradingCardId, int>();
    /// <summary>
    /// The window's own copy, because cards are taken out of it as they are seen.
    /// </summary>
    private HashSet<TradingCardId> m_newCards = [];
    private TextCardFilter? m_textFilter;
    /// <summary>
    /// Ids of the current page; they lose their new mark when another page or filter replaces them.
    /// </summary>
    private IReadOnlyList<TradingCardId> m_displayedCards = [];
    /// <summary>
    /// The first flag starts true, so UpdateFilters does nothing while Init sets the filters and no
    /// cards are there.
    /// </summary>
    private bool m_waitingForCardList = true, m_waitingForDeckSaved;

    /// <summary>A copy is wanted; so for the next: is given up, with the flag that the command has.</summary>
    public event Action<TradingCard>? OnCardBuy;

    public event Action<TradingCard, bool>? OnCardSell;
    public event Action<EvolutiveCardId>? OnEvolutiveCardBuyXp;
    public event Action? OnRecycleWindowOpen;
    public event Action? OnRecycleWindowClose;
    public event Action? OnAutoRecycle;

    /// <summary>A card was pressed while a deck is being built. Otherwise it is shown at full size.</summary>
    public event Action<CardListSlot, PointerEvent>? OnCardChosen;

    public CollectionDisplayMode DisplayMode { get; private set; }

    /// <summary>The deck that is being built; null while the player only looks.</summary>
    public Deck? EditedDeck { get; private set; }

    public CardList CardList => m_cardList;

    public RectTransform CardWindow => m_cardWindow;

    public CollectionCardZoomPopupUI CardZoomPopup => m_cardZoomPopup;

    public CraftUI CraftUI => m_craftUI;

    public Button RecycleButton => m_craftUI.RecycleButton;

    /// <summary>How many copies the player owns, in decks or not.</summary>
    public IReadOnlyDictionary<TradingCardId, int> CardsCount => m_cardsCount;

    /// <summary>New cards that the player has had before his eyes since somebody cleared this.</summary>
    public IReadOnlySet<TradingCardId> ToMarkAsSeen => m_toMarkAsSeen;

    /// <summary>What is shown now, in its order.</summary>
    public IReadOnlyList<TradingCardAsset> FilteredCards => m_filteredCards;

    public bool WaitForCardList
    {
        set
        {
            m_waitingForCardList = value;
            UpdateWaitInfo();
        }
    }

    /// <summary>Shown while a deck is being saved.</summary>
    public bool WaitForDeckSaved
    {
        get => m_waitingForDeckSaved;
        set
        {
            m_waitingForDeckSaved = value;
            UpdateWaitInfo();
        }
    }

    /// <summary>Also those that the player hasn't got.</summary>
    public void ShowAllCards() => m_cardTypeDropDown.SelectDefault();

    // For lessons.
    public void FilterDefaultGod() => m_godDropDown.SelectDefault();
    public void FilterGod(God god) => m_godDropDown.SelectGod(god);
    public void FilterCreature(bool shown) => m_creatureFilter.IsOn = shown;
    public void FilterSpell(bool shown) => m_spellFilter.IsOn = shown;
    public void FilterFoilCards(bool shown) => m_foilCardFilter.IsOn = shown;
    public void FilterNonFoilCards(bool shown) => m_nonFoilCardFilter.IsOn = shown;

    public void HighlightCard(TradingCardAsset card) => m_cardList.HighlightCard(card);
    public void UnhighlightCard(TradingCardAsset card) => m_cardList.UnhighlightCard(card);
    public void GotoCard(TradingCardAsset card) => m_cardList.GotoCard(card);
    public RectTransform? GetCardTransform(TradingCardAsset card) => m_cardList.GetCardTransform(card);

    /// <summary>Once, right after it is made.</summary>
    /// <param name="deck">The copy to edit; null to look at all cards.</param>
    public void Init(Deck? deck)
    {
        EditedDeck = deck;
        DisplayMode = deck == null ? CollectionDisplayMode.COLLECTION : CollectionDisplayMode.DECKBUILDING;
        m_godDropDown.SetGods(deck == null ? ZepMain.DeckConfiguration!.AvailableGods : [deck.God]);
        m_cardTypeDropDown.SceneObject.Active = deck == null;
        // A deck is made of what there is, and who looks wants to see his own cards first.
        m_cardTypeDropDown.SelectFilter(CardFilterType.MY_CARDS);
        if (deck != null)
            m_nothingFound.Get<TextTranslator>()!.Key = "DECK_NOTHING_FOUND";
        bool isFull = deck == null ? PlayerPreferences.CollectionCardListFullMode : PlayerPreferences.DeckBuildingCardListFullMode;
        m_cardList.InitNbLines(isFull ? SMALL_CARD_NB_LINES : BIG_CARD_NB_LINES);
        m_craftUI.SetDisplayMode(DisplayMode);
        SetLayoutMode(DisplayMode);
    }

    public void SetCards(IReadOnlyList<TradingCardAsset> cards, IReadOnlyDictionary<TradingCardId, int> cardsCount, IEnumerable<TradingCardId> newCards)
    {
        WaitForCardList = false;
        Sort(cards);
        (m_cardsCount, m_newCards) = (cardsCount, [.. newCards]);
        m_cardTypeDropDown.UpdateCounters(cardsCount, m_newCards);
        // Filters only after the counts are in place, since the text filter reads them through
        // m_cardsCount.
        m_filteredCards = GetFilteredCards(m_allCardsSorted);
        m_cardList.SetNewCards(m_newCards);
        CountLeft();
        // Keeps the page, so whoever crafts a card stays where he was; a changed filter resets the
        // page index instead.
        m_cardList.SetCards(m_filteredCards, resetPageIndex: false, withTransitions: false);
        m_craftUI.SetCards(cards, cardsCount);
        m_cardZoomPopup.UpdateCardCount(cardsCount);
    }

    /// <summary>Shows the copies that aren't in the deck that is built. What only the deck has is there, too, or nobody could take it out.</summary>
    public void CountLeft()
    {
        // Works on a copy, so the owned counts stay as they are. With 3 owned and 2 in the deck, 1
        // is left; a card with none owned and 1 in the deck gets -1, and thus still has an entry.
        var left = m_cardsCount.ToDictionary();
        foreach (var (card, count) in EditedDeck?.TradingCardCount ?? new Dictionary<TradingCardId, int>())
            left[card] = left.GetValueOrDefault(card) - count;
        m_cardList.SetCardCount(left);
    }

    public void ClearMarkAsSeen() => m_toMarkAsSeen.Clear();

    /// <summary>Other cards are made good now.</summary>
    public void UpdateVersions()
    {
        m_cardZoomPopup.UpdateVersions();
        m_cardTypeDropDown.UpdateCounters();
        if (m_cardTypeDropDown.FilterType == CardFilterType.MODIFIED_CARDS)
            UpdateFilters(withTransitions: false);
    }

    /// <summary>Another card can be made now, or can't any more.</summary>
    public void UpdateFragments()
    {
        m_cardZoomPopup.UpdateFragments();
        // Looks are renewed on the visible page only; other cards get theirs through
        // OnCardViewStateUpdate when the list asks.
        foreach (var slot in m_cardList.CurrentPage)
        {
            if (slot.CardView != null)
                UpdateCardLook(slot.CardView, slot.Count);
        }
    }

    /// <summary>All that was written in the language of before.</summary>
    public void OnLanguageChanged()
    {
        foreach (var list in new ICardDropDown[] { m_godDropDown, m_cardTypeDropDown, m_extensionDropDown, m_rarityDropDown })
            list.Refill();
        // The same cards go in again, but the language object differs from the one in m_language,
        // so Sort orders them by their new names, and the text search reads new texts too.
        SetCards(m_cards, m_cardsCount, m_newCards);
    }

    /// <summary>Shows a card at full size.</summary>
    public void OpenCardZoom(TradingCardAsset card, int count)
    {
        m_cardZoomPopup.SceneObject.Active = true;
        m_cardZoomPopup.SetInfo(card, count, DisplayMode == CollectionDisplayMode.COLLECTION, m_recycleConfirmUI);
        Run(OpenZoom());
    }

    /// <summary>What a card looks like with this many copies left; for who changes the count of a place by himself.</summary>
    public void UpdateCardLook(CardView view, int count)
    {
        var card = view.TradingCard!;
        // Only owned cards are judged by the deck. One that is in the deck but not owned has a
        // negative count here; it falls through to the second part, where a count other than 0
        // means no crafting look.
        bool isBuilding = EditedDeck != null && m_cardsCount.GetValueOrDefault(card.Id) > 0;
        if (isBuilding)
        {
            // CardValidity.DeckFull counts as allowed, so a full deck doesn't by itself grey out
            // the cards; a count of 0 or less does.
            bool canAdd = count > 0 && DeckValidator.CanAddCard(card.Id, EditedDeck!) is CardValidity.Valid or CardValidity.DeckFull;
            view.ApplyEffectMaterial(null);
            view.SetColor(canAdd ? Colour.White : m_unselectableCardColor);
            return;
        }
        view.SetColor(Colour.White);
        // AlreadyMaxedOut also serves as the answer for nothing to mark: with 2 copies left, or no
        // profile, the rules aren't asked and the view gets no effect material. Only a count of
        // exactly 0 can lead to the craftable or uncraftable look.
        var craft = count == 0 && ZepMain.PlayerProfile is { } player
            ? new CollectionRules(ZepMain.DeckConfiguration!.Cards!, player).CanBeCrafted(card.Data!) : CraftAvailability.AlreadyMaxedOut;
        if (craft == CraftAvailability.Ok)
            view.ApplyEffectMaterial(m_craftableMaterial, m_craftableTextMaterial);
        else
            view.ApplyEffectMaterial(craft == CraftAvailability.AlreadyMaxedOut ? null : m_uncraftableMaterial, m_uncraftableTextMaterial);
    }

    /// <summary>Divides the room between the cards and the deck.</summary>
    protected abstract void SetLayoutMode(CollectionDisplayMode mode);

    protected override void WhenStarted()
    {
        m_cardList.OnCardClick += OnCardClick;
        // Hovering takes the mark off on screen; for the report to the server the id was already
        // noted when the page came up.
        m_cardList.OnCardEnter += (slot, _) => MarkCardAsSeen(slot.CardView!.TradingCard!.Id);
        m_cardList.OnCardViewStateUpdate += UpdateCardLook;
        m_cardList.OnPageChanged += OnPageChanged;
        m_switchCardListNbLinesButton.Click += SwitchCardListNbLines;
        m_researchField.OnTyped += text => SetNameFilter(text, withTransitions: false);
        // SetNameFilter ignores a text that is already in force, so the end of typing filters
        // again only if the text differs from the last one applied.
        m_researchField.OnEndEdit += text => SetNameFilter(text, withTransitions: true);
        foreach (var filter in new[] { m_godDropDown, m_cardTypeDropDown, m_extensionDropDown, m_costFilter, m_creatureFilter, m_spellFilter, m_foilCardFilter, m_nonFoilCardFilter, m_rarityDropDown })
            filter.OnFilterChange += _ => UpdateFilters(withTransitions: true);

        m_cardZoomPopup.OnCraftClick += card => OnCardBuy?.Invoke(card);
        m_cardZoomPopup.OnRecycleClick += (card, doNotUseBonuses) => OnCardSell?.Invoke(card, doNotUseBonuses);
        m_cardZoomPopup.OnCardClick += OpenCardZoom;
        m_cardZoomPopup.OnEvolutiveCardClick += OpenLevels;
        m_cardZoomPopup.OnEvolutiveCardRollbackClick += OpenRollback;
        m_cardZoomPopup.OnEvolutiveCardBuyXpClick += id => OnEvolutiveCardBuyXp?.Invoke(id);
        m_cardZoomPopup.OnCloseUI += CloseShade;
        m_evolutiveCardPopup.OnCloseUI += CloseShade;
        m_evolutiveCardPopup.OnCardClick += OpenCardZoom;
        m_evolutiveCardRollbackDetailsPopup.OnRollback += card => OnCardSell?.Invoke(card, false);
        m_evolutiveCardRollbackDetailsPopup.OnCloseUI += () => CloseShade(andOpen: false);

        m_craftUI.OnAutoRecycle += () => OnAutoRecycle?.Invoke();
        m_craftUI.OnAutoRecycleOpen += () => OnRecycleWindowOpen?.Invoke();
        m_craftUI.OnAutoRecycleClose += () => OnRecycleWindowClose?.Invoke();
        Run(ReadTexts());
    }

    /// <summary>The order stays while only numbers change, as with every card that is made.</summary>
    private void Sort(IReadOnlyList<TradingCardAsset> cards)
    {
        var language = GameSingleton.Instance.Language;
        // Compares the lists element by element in the order given. After a craft both cards and
        // language are the same, so the costly ordering is skipped; the first non-empty list is
        // always sorted, since m_cards starts empty.
        if (!ReferenceEquals(language, m_language) || !cards.SequenceEqual(m_cards))
            m_allCardsSorted = CardCollectionFiltering.Ordering(cards);
        (m_cards, m_language) = (cards, language);
    }

    private List<TradingCardAsset> GetFilteredCards(List<TradingCardAsset> cards)
    {
        var filters = new List<CardFilterPredicate>
        {
            m_godDropDown.Predicate, m_extensionDropDown.Predicate, m_costFilter.Predicate, m_creatureFilter.Predicate, m_spellFilter.Predicate,
            m_foilCardFilter.Predicate, m_nonFoilCardFilter.Predicate, m_cardTypeDropDown.Predicate, m_rarityDropDown.Predicate,
        };
        if (m_textFilter is { IsEmpty: false })
            filters.Add(m_textFilter.Predicate);
        // Delegates compare by method and target, so this drops filters that hold the shared
        // Everything predicate. If none is left, TrueForAll on the empty list is true and each
        // card stays.
        filters.RemoveAll(static f => f == CardFiltrer.Everything);
        return cards.FindAll(card => filters.TrueForAll(f => f(card)));
    }

    private void UpdateFilters(bool withTransitions)
    {
        if (m_waitingForCardList)
            return;
        // Before the page is replaced, because its cards count as seen once the player moves on.
        MarkDisplayedCardsAsSeen();
        m_filteredCards = GetFilteredCards(m_allCardsSorted);
        m_cardList.SetCards(m_filteredCards, resetPageIndex: true, withTransitions);
    }

    private void SetNameFilter(string text, bool withTransitions)
    {
        if ((m_textFilter?.SearchText ?? "") == text)
            return;
        // The lambda looks up m_cardsCount at each call, so the filter keeps working with new
        // counts after SetCards replaces the dictionary.
        m_textFilter = new(text, id => m_cardsCount.GetValueOrDefault(id));
        UpdateFilters(withTransitions);
    }

    private void SwitchCardListNbLines()
    {
        // Toggles between the two: 2 lines make full true and lead to 3, and 3 lead back to 2. The
        // choice is kept for the mode in use, where Init finds it again.
        bool full = m_cardList.NbLines != SMALL_CARD_NB_LINES;
        m_cardList.SwitchNbLines(full ? SMALL_CARD_NB_LINES : BIG_CARD_NB_LINES);
        if (DisplayMode == CollectionDisplayMode.DECKBUILDING)
            PlayerPreferences.DeckBuildingCardListFullMode = full;
        else
            PlayerPreferences.CollectionCardListFullMode = full;
    }

    private void OnPageChanged(int page, int pages, IReadOnlyList<TradingCardId> cards)
    {
        // The page index counts from 0: page 0 of 5 reads 1/5. No pages means that no card passed
        // the filters.
        m_pageText.Value = pages == 0 ? "" : string.Create(CultureInfo.InvariantCulture, $"{page + 1}/{pages}");
        m_nothingFound.Active = pages == 0;
        m_toMarkAsSeen.UnionWith(cards.Where(m_newCards.Contains));
        // The same ids again, as after a change of counts, leave the marks alone. If a page with A
        // and B gives way to C and D, then A and B lose their marks now, while new ones among C
        // and D keep them until they are hovered or left.
        if (!cards.SequenceEqual(m_displayedCards))
            MarkDisplayedCardsAsSeen();
        // Set last, since MarkDisplayedCardsAsSeen needs the page of before and empties the field.
        m_displayedCards = cards;
    }

    private void MarkCardAsSeen(TradingCardId id)
    {
        // Remove tells whether the card was still new; without that check each hover would refresh
        // marks and counters.
        if (m_newCards.Remove(id))
            ShowNewCards();
    }

    private void MarkDisplayedCardsAsSeen()
    {
        int before = m_newCards.Count;
        m_newCards.ExceptWith(m_displayedCards);
        m_displayedCards = [];
        if (m_newCards.Count < before)
            ShowNewCards();
    }

    private void ShowNewCards()
    {
        m_cardList.SetNewCards(m_newCards);
        m_cardTypeDropDown.UpdateCounters(m_cardsCount, m_newCards);
    }

    private void OnCardClick(CardListSlot slot, PointerEvent e)
    {
        var card = slot.CardView!.TradingCard!;
        // When building, drags are passed on too, for the listener to tell apart by the event;
        // when browsing, a drag opens nothing.
        if (DisplayMode == CollectionDisplayMode.DECKBUILDING)
            OnCardChosen?.Invoke(slot, e);
        else if (!e.Dragging)
            OpenCardZoom(card, m_cardsCount.GetValueOrDefault(card.Id));
    }

    private void OpenCardZoom(TradingCardId id)
    {
        MarkCardAsSeen(id);
        if (GameSingleton.Instance.GetTradingCard(id).Is(out TradingCardAsset? card))
            OpenCardZoom(card, m_cardsCount.GetValueOrDefault(id));
    }

    private IEnumerator OpenZoom()
    {
        // The popup was activated and filled in the frame before; it opens one frame later,
        // together with the shade.
        yield return null;
        m_cardZoomPopup.Open();
        Shade(SHADE);
    }

    private void OpenLevels(EvolutiveCardId id)
    {
        m_evolutiveCardPopup.SetInfo(GameSingleton.Instance.GetEvolutiveCard(id)!);
        m_evolutiveCardPopup.Open();
    }

    private void OpenRollback(EvolutiveCardId id, bool isFoil)
    {
        m_evolutiveCardRollbackDetailsPopup.SetInfo(GameSingleton.Instance.GetEvolutiveCard(id)!, m_recycleConfirmUI, isFoil);
        m_evolutiveCardRollbackDetailsPopup.Open();
    }

    private void CloseShade(bool andOpen)
    {
        if (!andOpen)
            Shade(0);
    }

    private void Shade(float alpha)
    {
        var shade = m_cardZoomBG;
        // Stops the fade under way, so that two don't write the same colour. The new one starts
        // from the present alpha: opening while a fade-out is at 0.4 goes from 0.4 to 0.86.
        Tween.CancelAll(shade.SceneObject);
        shade.SceneObject.Active = true;
        Tween.Value(shade.SceneObject, shade.Colour.A, alpha, SHADE_SECONDS, a => shade.Colour = shade.Colour.WithAlpha(a),
            new() { Done = () => shade.SceneObject.Active = alpha > 0 });
    }

    /// <summary>A little in each frame.</summary>
    private IEnumerator ReadTexts()
    {
        // ToList fixes the chunks before the first pause, so a change of the dictionary in later
        // frames can't break the loop. 150 cards make chunks of 60, 60 and 30, read in three
        // frames; CardTexts keeps the results, which is why they are dropped here.
        foreach (var some in GameSingleton.Instance.TradingCardDictionary.GetCardDatas().Where(static c => c.IsSpellOrSummonOrAoe).Chunk(READ_AT_ONCE).ToList())
        {
            foreach (var card in some)
                CardTexts.Of(card);
            yield return null;
        }
    }

    private void UpdateWaitInfo() => m_waitInfo.Active = m_waitingForCardList || m_waitingForDeckSaved;
}

/// <summary>For fingers and mice alike: who holds a card looks at it, also while a click would move it into a deck.</summary>
public sealed partial class CardCollectionUI_Mobile : CardCollectionWindowUI
{
    /// <summary>The room that a deck takes beside the cards.</summary>
    [Authored] private float m_deckWidth;

    protected override void SetLayoutMode(CollectionDisplayMode mode)
    {
        // Subtracts from the present edge, so a second call would narrow the cards again; Init
        // calls it once.
        if (mode == CollectionDisplayMode.DECKBUILDING)
            CardWindow.OffsetMax -= new System.Numerics.Vector2(m_deckWidth, 0);
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        CardList.OnCardHoldDown += slot =>
        {
            var card = slot.CardView!.TradingCard!;
            // The press ends here: letting go is no click any more.
            Pointers.Disable();
            // Enabled again at once, so only the running press is cut off.
            Pointers.Enable();
            // Passes the owned count, not the slot's, which in deck building is less by the copies
            // in the deck.
            OpenCardZoom(card, CardsCount.GetValueOrDefault(card.Id));
        };
    }
}
