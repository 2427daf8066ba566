using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Decks;

/// <summary>Beside the collection's cards stands the deck that is built from them. Cards go there and back by a click or a drag.</summary>
public sealed partial class DeckEditor : Component
{
    private const int LEFT_BUTTON = -1, RIGHT_BUTTON = -2;
    private const float REFUSAL_SECONDS = 2;

    /// <summary>Of missing cards, which fit into a message.</summary>
    private const int MOST_NAMES = 10;

    // Who holds a row longer wants to look at it.
    private const float LONGEST_CLICK = 0.5f;

    private static readonly Vector3 s_rowScale = new(0.01f);

    [Authored] private DeckWindow m_deckWindow;
    [Authored] private CardDragAndDrop m_cardDragAndDrop;

    /// <summary>Where a card is dropped to join the deck, and to leave it.</summary>
    [Authored] private RectTransform m_carDroppableZone, m_carDeckDroppableZone;

    private CardCollectionWindowUI m_cards = null!; // on the same object

    public event Action<TradingCardAsset>? OnCardAddedToDeck;
    public event Action<TradingCardAsset>? OnCardRemovedFromDeck;

    public DeckWindow DeckWindow => m_deckWindow;

    public CardDragAndDrop CardDragAndDrop => m_cardDragAndDrop;

    private CardList List => m_cards.CardList;

    /// <summary>Once, after the page of cards was told of the same deck.</summary>
    public void Edit(Deck deck)
    {
        m_deckWindow.SceneObject.Active = true;
        m_deckWindow.SetDeck(deck);
        GameSingleton.FollowLanguage(this, () => m_deckWindow.SetDeck(deck));
    }

    /// <summary>Says why, if not. A full deck takes more: its size is judged when it is saved.</summary>
    public bool CanAddCardToDeck(TradingCardAsset card)
    {
        if (!List.HasCard(card.Id))
            return Refuse(i18nTextKey.DECK_ERROR_NOT_ENOUGH_CARD_COPY);
        var rules = ZepMain.DeckConfiguration!;
        var rarity = card.CardData!.Rarity;
        return DeckValidator.CanAddCard(card.Id, m_deckWindow.Deck) switch
        {
            CardValidity.Valid or CardValidity.DeckFull => true,
            CardValidity.MaxTradingCardCountReached => Refuse(rarity switch
            {
                CardRarity.Common => i18nTextKey.DECK_ERROR_MAX_CARDS_COMMON_REACHED,
                CardRarity.Silver => i18nTextKey.DECK_ERROR_MAX_CARDS_SILVER_REACHED,
                CardRarity.Gold => i18nTextKey.DECK_ERROR_MAX_CARDS_GOLD_REACHED,
                CardRarity.Ellundic => i18nTextKey.DECK_ERROR_MAX_CARDS_ELLUNDIC_REACHED,
                CardRarity.Infinite => i18nTextKey.DECK_ERROR_MAX_CARDS_INFINITE_REACHED,
                _ => null,
            }, rules.GetMaxPerDeck(rarity)),
            CardValidity.MaxEllundicCardCountReached => Refuse(i18nTextKey.DECK_ERROR_MAX_ELLUNDIC_CARDS_REACHED, rules.MaxEllundicCardPerDeck),
            CardValidity.MaxEvolutiveCardCountReached => Refuse(i18nTextKey.DECK_ERROR_MAX_EVOLUTIVE_CARDS_REACHED, rules.MaxEvolutiveCardsPerDeck),
            CardValidity.MaxSpecificEvolutiveCardCountReached
                => Refuse(i18nTextKey.DECK_ERROR_MAX_SPECIFIC_EVOLUTIVE_CARDS_REACHED, rules.MaxEvolutiveCardVersionsPerDeck),
            CardValidity.CardUnknown => Refuse(i18nTextKey.DECK_ERROR_UNKNOWNED_CARD),
            CardValidity.InvalidGod => Refuse(i18nTextKey.DECK_ERROR_INVALID_GOD),
            _ => false,
        };
    }

    /// <summary>Whether the deck has changed.</summary>
    public bool AddCardToDeck(TradingCardAsset card)
    {
        if (!CanAddCardToDeck(card))
            return false;
        m_deckWindow.AddCard(card.Id);
        List.RemoveCard(card.Id);
        OnCardAddedToDeck?.Invoke(card);
        return true;
    }

    /// <inheritdoc cref="AddCardToDeck"/>
    public bool RemoveCardFromDeck(TradingCardAsset card)
    {
        string? problem = !List.CardCount.ContainsKey(card.Id) ? "[CardList] cannot add card to cardList : card is not in list "
            : !m_deckWindow.Deck.TradingCardCount.TryGetValue(card.Id, out int count) ? "[Deck] cannot remove card from deck : card is not in list "
            : count <= 0 ? "[Deck] cannot remove card from deck : card count is zero " : null;
        if (problem != null)
        {
            EngineLog.Error($"{problem}{card.Id}");
            return false;
        }
        m_deckWindow.RemoveCard(card.Id);
        List.AddCard(card.Id);
        OnCardRemovedFromDeck?.Invoke(card);
        return true;
    }

    /// <summary>Rebuilds the deck from a text that another player has given; of the cards only those that the player has, and that may stand together.</summary>
    public void ReadDeckCode(string code)
    {
        Deck wanted;
        try
        {
            wanted = Deck.DecodeDeck(m_deckWindow.Deck.Cards, code.Trim());
        }
        catch (FormatException)
        {
            Tell(GameSingleton.GetText("DECK_CODE_UNREADABLE"));
            return;
        }
        if (wanted.God != m_deckWindow.Deck.God)
        {
            Tell(GameSingleton.GetText("DECK_CODE_OTHER_GOD", i18n.DisplayedText(wanted.God)));
            return;
        }
        if (m_deckWindow.Deck.CardGuids.Count == 0)
        {
            TakeOver(wanted);
            return;
        }
        var question = PopupInfoUI.DisplayWarning(GameSingleton.GetText("DECK_CODE_TITLE"), GameSingleton.GetText("DECK_CODE_REPLACE"), "",
            GameSingleton.GetText(i18nTextKey.UI_YES), GameSingleton.GetText(i18nTextKey.UI_NO));
        question.About(this).SetOnNoAction(question.Close).SetOnYesAction(() =>
        {
            question.Close();
            TakeOver(wanted);
        });
    }

    protected override void WhenStarted()
    {
        m_cards = Get<CardCollectionWindowUI>()!;
        m_cards.OnCardChosen += OnCardClick;
        List.OnCardBeginDrag += OnCardBeginDrag;
        List.OnCardDrag += (_, e) => m_cardDragAndDrop.CardDrag(e, cardViewVisible: true);
        List.OnCardEngDrag += OnCardEndDrag;
        m_deckWindow.OnCardClick += OnDeckCardClick;
        m_deckWindow.OnCardBeginDrag += OnDeckCardBeginDrag;
        m_deckWindow.OnCardDrag += (_, e, insideSelf) => m_cardDragAndDrop.CardDrag(e, cardViewVisible: !insideSelf);
        m_deckWindow.OnCardEndDrag += OnDeckCardEndDrag;
        m_deckWindow.OnCardHoldDown += row =>
        {
            if (!m_cardDragAndDrop.IsDragging)
                m_cards.OpenCardZoom(row.TradingCardAsset, m_cards.CardsCount.GetValueOrDefault(row.TradingCardAsset.Id));
        };
        m_deckWindow.OnPaste += ReadDeckCode;
        m_cardDragAndDrop.OnLost += () => m_deckWindow.AllowCardPreview = true;
    }

    private void OnCardClick(CardListSlot slot, PointerEvent e)
    {
        // A drag that was refused also ends here.
        if (m_cardDragAndDrop.IsDragging || e.Dragging || m_cards.WaitForDeckSaved)
            return;
        var card = slot.CardView!.TradingCard!;
        if (e.Id is LEFT_BUTTON or >= 0)
            AddCardToDeck(card);
        else if (e.Id == RIGHT_BUTTON)
            m_cards.OpenCardZoom(card, m_cards.CardsCount.GetValueOrDefault(card.Id));
    }

    private static bool Refuse(i18nTextKey? why, int? limit = null)
    {
        if (why is { } key)
            PopupInfoUI.DisplayInGameError(limit == null ? GameSingleton.GetText(key) : GameSingleton.GetText(key, limit), REFUSAL_SECONDS);
        return false;
    }

    private static void Tell(string message)
    {
        PopupInfoUI.Tell(GameSingleton.GetText("DECK_CODE_TITLE"), message);
    }

    private void OnCardBeginDrag(CardListSlot slot, PointerEvent e)
    {
        var card = slot.CardView!.TradingCard!;
        if (m_cards.DisplayMode != CollectionDisplayMode.DECKBUILDING || m_cardDragAndDrop.IsDragging || m_cards.WaitForDeckSaved || !CanAddCardToDeck(card))
            return;
        m_cardDragAndDrop.CardBeginDrag(e, card, slot.CardView.Transform.Position, slot.Transform.LocalScale, hideOverScrollRect: false)
            .SetDroppableZone(m_carDroppableZone);
        m_deckWindow.AllowCardPreview = false;
        ChangeCount(slot, card, -1);
    }

    private void OnCardEndDrag(CardListSlot slot, PointerEvent e)
    {
        var card = EndDrag();
        if (card == null)
            return;
        ChangeCount(slot, card, 1);
        if (m_cardDragAndDrop.IsDropped)
            AddCardToDeck(card);
    }

    /// <summary>The list may have been filled anew during the drag, so that another card is there.</summary>
    private void ChangeCount(CardListSlot slot, TradingCardAsset card, int by)
    {
        if (slot.CardView == null || slot.CardView.TradingCard != card)
            return;
        slot.Count += by;
        m_cards.UpdateCardLook(slot.CardView, slot.Count);
    }

    private void OnDeckCardClick(DeckCard row, PointerEvent e)
    {
        if (m_cardDragAndDrop.IsDragging || e.Dragging || m_cards.WaitForDeckSaved || !Clock.IsSoonAfter(e.PressTime, LONGEST_CLICK))
            return;
        if (e.Id is LEFT_BUTTON or >= 0)
            RemoveCardFromDeck(row.TradingCardAsset);
        else if (e.Id == RIGHT_BUTTON)
            m_cards.OpenCardZoom(row.TradingCardAsset, m_cards.CardsCount.GetValueOrDefault(row.TradingCardAsset.Id));
    }

    private void OnDeckCardBeginDrag(DeckCard row, PointerEvent e)
    {
        if (m_cardDragAndDrop.IsDragging || m_cards.WaitForDeckSaved)
            return;
        m_cardDragAndDrop.CardBeginDrag(e, row.TradingCardAsset, row.Transform.Position, s_rowScale, hideOverScrollRect: true)
            .SetDroppableZone(m_carDeckDroppableZone);
        m_deckWindow.AllowCardPreview = false;
        row.Count--;
    }

    private void OnDeckCardEndDrag(DeckCard row, PointerEvent e)
    {
        var card = EndDrag();
        if (card == null)
            return;
        row.Count = m_deckWindow.Deck.GetTradingCardOccurenceNumber(row.TradingCardAsset.Id);
        if (m_cardDragAndDrop.IsDropped)
            RemoveCardFromDeck(card);
    }

    /// <summary>The card that was dragged, if one was.</summary>
    private TradingCardAsset? EndDrag()
    {
        if (!m_cardDragAndDrop.IsDragging)
            return null;
        var card = m_cardDragAndDrop.CurrentCardView!.TradingCard;
        m_cardDragAndDrop.CardEndDrag();
        m_deckWindow.AllowCardPreview = true;
        return card;
    }

    private void TakeOver(Deck wanted)
    {
        var deck = m_deckWindow.Deck;
        foreach (var card in deck.CardGuids.ToList())
            deck.removeCard(card);
        var missing = new List<TradingCardId>();
        foreach (var card in wanted.CardGuids)
        {
            if (FindPrinting(card, deck) is { } own && DeckValidator.CanAddCard(own, deck) == CardValidity.Valid)
                deck.addCard(own);
            else
                missing.Add(card);
        }
        m_deckWindow.SetDeck(deck);
        m_cards.CountLeft();
        if (missing.Count == 0)
            return;
        var names = missing.Select(static c => GameSingleton.Instance.GetTradingCard(c)).Where(static c => c != null).Select(static c => i18n.DisplayedName(c!.CardData!.Id))
            .Distinct().ToList();
        string more = names.Count > MOST_NAMES ? $" + {names.Count - MOST_NAMES}" : "";
        Tell($"{GameSingleton.GetText("DECK_CODE_MISSING", missing.Count)}\n{string.Join(", ", names.Take(MOST_NAMES))}{more}");
    }

    /// <summary>A copy that is left of a card; if need be one that is printed otherwise.</summary>
    private TradingCardId? FindPrinting(TradingCardId wanted, Deck deck)
    {
        var card = GameSingleton.Instance.GetTradingCard(wanted);
        var printings = card == null ? null : GameSingleton.Instance.GetTradingCards(card.CardDataAsset.Id);
        foreach (var id in (printings ?? []).Select(static p => p.Id).Prepend(wanted))
        {
            if (m_cards.CardsCount.GetValueOrDefault(id) > deck.GetTradingCardOccurenceNumber(id))
                return id;
        }
        return null;
    }
}
