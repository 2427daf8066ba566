/*
 * Shows a list of cards page by page in a grid, with slots and card views taken from pools.
 * SetCards, the arrows, GotoCard, SwitchNbLines and a change of size all lead to SetPages, which
 * divides the grid if needed, moves the old page to m_previousPage, fills m_currentPage and either
 * fades between the two or swaps them at once. EndTransition closes a fade and gives the old page
 * back to the pools. Counts and new marks are changed on the slots in place, without building the
 * page again. No card is shown until SetCards has been called and the grid has a size.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

/// <summary>Cards in pages, as many to a page as there is room for.</summary>
public sealed partial class CardList : Component
{
    private const int NONE = -1;

    // Fewer would be larger than anybody wants them.
    private const int LEAST_COLUMNS = 3;

    private const float HIGHLIGHT_SECONDS = 0.2f;

    /// <summary>
    /// One for each cell of the grid, in the order of the cards. Slots are hung into them, so two
    /// pages can share a cell while they fade.
    /// </summary>
    private readonly List<RectTransform> m_cardPlaces = [];

    [Authored] private Grid m_gridLayout;
    [Authored] private Vector2 m_cardSpacing;
    [Authored] private CardListCardSlot m_cardSlotTemplate;
    [Authored] private CardListEmptySlot m_emptySlotTemplate;
    [Authored] private Button m_arrowLeftButton;
    [Authored] private Button m_arrowRightButton;
    [Authored] private float m_cardTweenAlphaDuration = 0.2f;
    [Authored] private float m_cardTweenStepDelay = 0.02f;
    [Authored] private float m_pageSwitchDelay = 0.3f;

    private IReadOnlyList<TradingCardAsset> m_cards = [];
    private Dictionary<TradingCardId, int> m_cardCount = [];
    private IReadOnlySet<TradingCardId> m_newCards = new HashSet<TradingCardId>();
    private CardViewPool m_cardViewPool = null!; // made with the component, like the next two
    private ComponentPool<CardListCardSlot> m_cardSlotPool = null!;
    private ComponentPool<CardListEmptySlot> m_emptySlotPool = null!;
    /// <summary>
    /// The two lists change roles with each page. Between calls m_previousPage holds slots only
    /// while a fade runs.
    /// </summary>
    private List<CardListSlot> m_currentPage = [], m_previousPage = [];
    private bool m_isInPageTransition, m_needGridUpdate = true, m_hasCards;
    /// <summary>
    /// First card of the page from which SwitchNbLines set out; NONE once an arrow turns the page
    /// or new cards come.
    /// </summary>
    private int m_lastFirstCardIndexOnPageBeforeSwitch = NONE;

    /// <summary>The press on a card ends on it.</summary>
    public event Action<CardListSlot, PointerEvent>? OnCardClick;

    public event Action<CardListSlot, PointerEvent>? OnCardBeginDrag;
    public event Action<CardListSlot, PointerEvent>? OnCardDrag;
    public event Action<CardListSlot, PointerEvent>? OnCardEngDrag;
    public event Action<CardListSlot, PointerEvent>? OnCardEnter;
    public event Action<CardListSlot, PointerEvent>? OnCardExit;
    public event Action<CardListSlot>? OnCardHoldDown;

    /// <summary>A view shows a card, or another count.</summary>
    public event Action<CardView, int>? OnCardViewStateUpdate;

    /// <summary>The page, how many there are, and its cards.</summary>
    public event Action<int, int, IReadOnlyList<TradingCardId>>? OnPageChanged;

    [Authored]
    public event Action? PageSoundArrow;

    /// <summary>How many copies the list shows of each card.</summary>
    public IReadOnlyDictionary<TradingCardId, int> CardCount => m_cardCount;

    public int NbLines => m_gridLayout.Count;

    public int CardPerPage => m_cardPlaces.Count;

    public int CurrentPageIndex { get; private set; }

    /// <summary>The places of the page that is shown.</summary>
    public IReadOnlyList<CardListSlot> CurrentPage => m_currentPage;

    /// <summary>Of a card that is shown, to its template.</summary>
    public float CardScale => m_gridLayout.CellSize.Y / m_cardSlotTemplate.OriginalCardSize.Y;

    private IEnumerable<CardListCardSlot> CardSlots => m_currentPage.Concat(m_previousPage).OfType<CardListCardSlot>();

    /// <summary>
    /// Rounded up: 21 cards at 8 to a page give (21 + 7) / 8 = 3. No cards give 0 pages.
    /// </summary>
    private int PageCount => CardPerPage == 0 ? 0 : (m_cards.Count + CardPerPage - 1) / CardPerPage;

    /// <param name="cards">In their order; not copied.</param>
    /// <param name="resetPageIndex">Begins with the first page.</param>
    /// <param name="withTransitions">Cards fade in and out.</param>
    public void SetCards(IReadOnlyList<TradingCardAsset> cards, bool resetPageIndex, bool withTransitions)
    {
        m_cards = cards;
        m_hasCards = true;
        m_lastFirstCardIndexOnPageBeforeSwitch = NONE;
        SetPages(resetPageIndex ? 0 : CurrentPageIndex, cancelTransition: true, withTransitions);
    }

    public void SetCardCount(Dictionary<TradingCardId, int> count)
    {
        // Not copied: AddCard and RemoveCard write into the caller's dictionary.
        m_cardCount = count;
        foreach (var slot in CardSlots)
            ShowCount(slot);
    }

    public void SetNewCards(IReadOnlySet<TradingCardId> newCards)
    {
        m_newCards = newCards;
        foreach (var slot in CardSlots)
            slot.New = newCards.Contains(slot.CardView!.TradingCard!.Id);
    }

    public bool HasCard(TradingCardId id) => m_cardCount.GetValueOrDefault(id) > 0;

    /// <summary>One copy more, and less with the next.</summary>
    public void AddCard(TradingCardId id) => Change(id, 1);

    public void RemoveCard(TradingCardId id) => Change(id, -1);

    public void InitNbLines(int lines) => (m_gridLayout.Limit, m_gridLayout.Count) = (GridLimit.Rows, lines);

    /// <summary>Shows more or fewer lines, but still the same cards. Who goes back and forth comes back to the same page.</summary>
    public void SwitchNbLines(int lines)
    {
        InitNbLines(lines);
        // Must happen before UpdateGrid changes CardPerPage. From page 3 at 8 to a page, index 24
        // is kept; at 18 to a page it gives page 1, and back at 8 page 3 again, where 1 * 18 / 8
        // would give 2.
        if (m_lastFirstCardIndexOnPageBeforeSwitch == NONE)
            m_lastFirstCardIndexOnPageBeforeSwitch = CurrentPageIndex * CardPerPage;
        m_needGridUpdate = true;
        UpdateGrid();
        SetPages(CardPerPage == 0 ? 0 : m_lastFirstCardIndexOnPageBeforeSwitch / CardPerPage, cancelTransition: true, withTransitions: false);
    }

    /// <summary>Turns to the page of a card.</summary>
    public void GotoCard(TradingCardAsset card)
    {
        if (CardPerPage == 0)
            return;
        // A card that isn't in the list has index -1 and leads to the first page. Index 17 at 8 to
        // a page leads to page 2, counted from 0.
        CurrentPageIndex = Math.Max(0, m_cards.ToList().IndexOf(card)) / CardPerPage;
        SetPages(CurrentPageIndex, cancelTransition: true, withTransitions: true);
    }

    public void HighlightCard(TradingCardAsset card) => TweenHighlight(card, 1);

    public void UnhighlightCard(TradingCardAsset card) => TweenHighlight(card, 0);

    /// <summary>Where a card of this page lies; null for others.</summary>
    public RectTransform? GetCardTransform(TradingCardAsset card) => Find(card) is var slot && slot == null ? null : slot.CardDummy;

    protected override void WhenCreated()
    {
        m_cardViewPool = new("cardListPool_cardView");
        m_cardSlotPool = new("cardListPool_cardListSlot", m_cardSlotTemplate);
        m_emptySlotPool = new("cardListPool_emptyCardListSlot", m_emptySlotTemplate);
        m_cardSlotTemplate.SceneObject.Active = m_emptySlotTemplate.SceneObject.Active = false;
    }

    protected override void WhenStarted()
    {
        m_arrowLeftButton.Click += () => Turn(-1);
        m_arrowRightButton.Click += () => Turn(1);
        // Only sets the mark; EachFrame then divides once, however often the size changed in
        // between.
        if (m_gridLayout.Get<RectTransformChangeEvent>().Is(out RectTransformChangeEvent? size))
            size.OnRectChanged += () => m_needGridUpdate = true;
    }

    protected override void EachFrame()
    {
        // UpdateGrid leaves the mark set while the grid has no size, so this tries again every
        // frame until it has one.
        if (m_needGridUpdate && m_hasCards)
            SetPages(CurrentPageIndex, cancelTransition: true, withTransitions: false);
    }

    protected override void WhenDestroyed()
    {
        m_cardViewPool.Destroy();
        m_cardSlotPool.Destroy();
        m_emptySlotPool.Destroy();
    }

    private void Turn(int step)
    {
        int page = CurrentPageIndex + step;
        if (page < 0 || page >= PageCount)
            return;
        // The player has moved to another page, so there is none to come back to.
        m_lastFirstCardIndexOnPageBeforeSwitch = NONE;
        SetPages(page, cancelTransition: false, withTransitions: true);
    }

    /// <summary>Divides the room into places. Before it has a size there are none.</summary>
    private void UpdateGrid()
    {
        var room = ((RectTransform)m_gridLayout.Transform).Rect.Size;
        if (!m_needGridUpdate || room.X < 1 || room.Y < 1)
            return;
        m_needGridUpdate = false;
        // Slots are children of the places and would be destroyed with them, so both pages go back
        // to the pools first.
        EndTransition();
        Release(m_currentPage);
        foreach (var place in m_cardPlaces)
            place.SceneObject.DestroyNow();
        m_cardPlaces.Clear();

        int lines = Math.Max(1, m_gridLayout.Count);
        float ratio = m_cardSlotTemplate.OriginalCardRatio;
        var spacing = m_cardSpacing;
        // The lines set the height, and the ratio the width. Room of 1000 x 620, 2 lines, spacing
        // 20 and ratio 0.75 give height (620 - 20) / 2 = 300, width 225 and 4 columns.
        float height = Math.Max(1, (room.Y - spacing.Y * (lines - 1)) / lines), width = height * ratio;
        int columns = (int)(room.X / width);
        if (columns < LEAST_COLUMNS)
        {
            // Now the width rules. Room 500 wide with spacing 10 gives (500 - 20) / 3 = 160, and
            // the height follows from the ratio; the lines are spread over the height that is
            // there.
            columns = LEAST_COLUMNS;
            width = Math.Max(1, (room.X - spacing.X * (columns - 1)) / columns);
            height = width / ratio;
            spacing.Y = (room.Y - height * lines) / (lines + 1);
        }
        else
        {
            // What is left is shared out as if there were a gap at both edges too: (1000 - 4 *
            // 225) / 5 = 20.
            spacing.X = (room.X - width * columns) / (columns + 1);
        }
        (m_gridLayout.CellSize, m_gridLayout.Spacing) = (new(width, height), spacing);
        for (int i = 0; i < lines * columns; i++)
        {
            var place = (RectTransform)new SceneObject("CardDummy", rect: true) { Layer = SceneObject.Layer }.Transform;
            place.SetParent(m_gridLayout.Transform, keepWorld: false);
            m_cardPlaces.Add(place);
        }
    }

    /// <param name="pageIndex">The page; the last one if there are fewer.</param>
    /// <param name="cancelTransition">What still fades is brought to its end; else nothing happens until it has ended.</param>
    /// <param name="withTransitions">Cards fade in and out.</param>
    private void SetPages(int pageIndex, bool cancelTransition, bool withTransitions)
    {
        UpdateGrid();
        if (CardPerPage == 0 || (m_isInPageTransition && !cancelTransition))
            return;
        // Empties m_previousPage, so that the swap gives an empty list to fill; otherwise the new
        // slots would be added behind old ones.
        EndTransition();
        (m_currentPage, m_previousPage) = (m_previousPage, m_currentPage);
        // The list may have become shorter than the page asked for. With no cards at all, page 0
        // is shown with empty slots only.
        pageIndex = Math.Min(pageIndex, Math.Max(0, PageCount - 1));
        if (!withTransitions)
            Release(m_previousPage); // its views are used again at once
        for (int i = 0; i < CardPerPage; i++)
        {
            // Page 2 at 8 to a page begins with card 16; of 21 cards it shows 5, and then 3 empty
            // slots.
            int card = pageIndex * CardPerPage + i;
            m_currentPage.Add(card < m_cards.Count ? SetupCard(m_cards[card], m_cardPlaces[i]) : SetupEmpty(m_cardPlaces[i]));
        }
        bool forward = pageIndex >= CurrentPageIndex, isSeen = withTransitions && m_previousPage.Count + m_currentPage.Count > 0;
        if (withTransitions)
            Fade(forward);
        CurrentPageIndex = pageIndex;
        m_arrowLeftButton.Interactable = pageIndex > 0;
        m_arrowRightButton.Interactable = pageIndex < PageCount - 1;
        if (isSeen)
            PageSoundArrow?.Invoke();
        // Raised last, so that a handler finds the page, the index and the arrows already set.
        OnPageChanged?.Invoke(pageIndex, PageCount, [.. m_currentPage.OfType<CardListCardSlot>().Select(static s => s.CardView!.TradingCard!.Id)]);
    }

    private void Fade(bool forward)
    {
        m_isInPageTransition = true;
        // The new page waits for the old one to fade; after the grid was divided anew there is
        // none to wait for.
        float delay = m_previousPage.Count > 0 ? m_pageSwitchDelay : 0;
        Fade(m_previousPage, 0, 0, forward, null);
        // Put left them at 1, so they would show together with the old page during the delay.
        foreach (var slot in m_currentPage)
            slot.CanvasGroup.Alpha = 0;
        Fade(m_currentPage, 1, delay, forward, EndTransition);
    }

    private void Fade(List<CardListSlot> page, float alpha, float delay, bool forward, Action? done)
    {
        for (int i = 0; i < page.Count; i++)
        {
            // Backwards the wave runs from the last slot to the first. With the defaults and 8
            // slots after a delay of 0.3, the last to start begins at 0.3 + 7 * 0.02 = 0.44 and
            // ends at 0.64 seconds.
            var slot = page[forward ? i : page.Count - 1 - i];
            Tween.CancelAll(slot.SceneObject);
            Tween.Fade(slot.CanvasGroup, alpha, m_cardTweenAlphaDuration, new() { Delay = delay + m_cardTweenStepDelay * i, Done = i == page.Count - 1 ? done : null });
        }
    }

    private void EndTransition()
    {
        foreach (var slot in m_currentPage)
        {
            Tween.CancelAll(slot.SceneObject);
            slot.CanvasGroup.Alpha = 1;
        }
        Release(m_previousPage);
        m_isInPageTransition = false;
    }

    private void Release(List<CardListSlot> page)
    {
        foreach (var slot in page)
        {
            // A tween left running would go on changing a slot that may already show another card.
            Tween.CancelAll(slot.SceneObject);
            if (!slot.Is(out CardListCardSlot? card))
            {
                m_emptySlotPool.ReleaseItem((CardListEmptySlot)slot);
                continue;
            }
            var view = card.CardView!;
            card.DetachCardView();
            m_cardViewPool.ReleaseItem(view);
            m_cardSlotPool.ReleaseItem(card);
        }
        page.Clear();
    }

    private CardListCardSlot SetupCard(TradingCardAsset card, RectTransform place)
    {
        var slot = m_cardSlotPool.GetFreeItem(out bool reused);
        // Handlers stay on a slot while it is in the pool; listening again would raise the events
        // twice for one click.
        if (!reused)
            Listen(slot);
        Put(slot, place);
        var view = m_cardViewPool.GetFreeItem(card.CardType, out reused);
        if (!reused)
            view.EnableCollider(false); // the place takes the pointer
        view.Transform.SetParent(slot.CardDummy, keepWorld: false);
        view.Transform.Index = 0;
        ((RectTransform)view.Transform).AnchoredPosition = Vector2.Zero;
        view.SetCardInstance(new CardInstance(0, card));
        view.SceneObject.Active = true;
        // ShowCount below reads the card from the attached view, so the view gets its card and is
        // attached before.
        slot.AttachCardView(view);
        slot.New = m_newCards.Contains(card.Id);
        // The same test as for the modified cards in DropDownCardType: owned and recyclable, and
        // false without a profile.
        slot.Modified = m_cardCount.GetValueOrDefault(card.Id) > 0 && ZepMain.PlayerProfile?.VersionManager.IsRecyclable(card.CardDataAsset) == true;
        ShowCount(slot);
        return slot;
    }

    private CardListEmptySlot SetupEmpty(RectTransform place)
    {
        var slot = m_emptySlotPool.GetFreeItem(out _);
        Put(slot, place);
        return slot;
    }

    private void Put(CardListSlot slot, RectTransform place)
    {
        slot.Transform.SetParent(place, keepWorld: false);
        ((RectTransform)slot.Transform).AnchoredPosition = Vector2.Zero;
        // A slot from the pool may come from a grid with cells of another size, and may have been
        // faded to 0.
        slot.Transform.LocalScale = new(CardScale);
        slot.CanvasGroup.Alpha = 1;
        slot.SceneObject.Active = true;
    }

    private void Listen(CardListCardSlot slot)
    {
        slot.OnUp += e => OnCardClick?.Invoke(slot, e);
        slot.OnBeginDragging += e => OnCardBeginDrag?.Invoke(slot, e);
        slot.OnDragging += e => OnCardDrag?.Invoke(slot, e);
        slot.OnEndDragging += e => OnCardEngDrag?.Invoke(slot, e);
        slot.OnMouseEnter += e => OnCardEnter?.Invoke(slot, e);
        slot.OnMouseExit += e => OnCardExit?.Invoke(slot, e);
        slot.OnHoldDown += () => OnCardHoldDown?.Invoke(slot);
    }

    private void Change(TradingCardId id, int by)
    {
        m_cardCount[id] = m_cardCount.GetValueOrDefault(id) + by;
        SetCardCount(m_cardCount);
    }

    private void ShowCount(CardListCardSlot slot)
    {
        slot.Count = m_cardCount.GetValueOrDefault(slot.CardView!.TradingCard!.Id);
        OnCardViewStateUpdate?.Invoke(slot.CardView, slot.Count);
    }

    /// <summary>
    /// Searches the shown page and not the one fading out; a slot without a view is passed over.
    /// </summary>
    private CardListSlot? Find(TradingCardAsset card) => m_currentPage.Find(s => s.CardView != null && s.CardView.TradingCard == card);

    private void TweenHighlight(TradingCardAsset card, float alpha)
    {
        var slot = Find(card);
        if (slot != null)
            slot.CardView!.TweenHighlightAlpha(alpha, HIGHLIGHT_SECONDS, cancelation: true);
    }
}
