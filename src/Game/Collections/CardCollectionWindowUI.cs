#pragma warning disable CS0067 // filled next
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Screens;
using Engine;

namespace Corvane.ZEP.Collections;

public enum CollectionDisplayMode { COLLECTION, DECKBUILDING }

/// <summary>
/// All cards with their filters: to look at, or to build a deck from. Building has a part of its own among the decks, which fills the
/// partial methods below.
/// </summary>
public abstract partial class CardCollectionWindowUI : AnimatedMenu
{
    [Authored] private CardList m_cardList;
    [Authored] private RectTransform m_cardWindow;
    [Authored] private Colour m_unselectableCardColor = new(0.47f, 0.44f, 0.6f, 1);
    [Authored] private SceneObject m_waitInfo;

    private IReadOnlyDictionary<TradingCardId, int> m_cardsCount = new Dictionary<TradingCardId, int>();

    /// <summary>A copy is made; so for the next: recycled, the flag as the command has it.</summary>
    public event Action<TradingCard>? OnCardBuy;

    public event Action<TradingCard, bool>? OnCardSell;

    public CollectionDisplayMode DisplayMode { get; private set; }

    /// <summary>The deck that is being built; null while the player only looks.</summary>
    public Deck? EditedDeck { get; private set; }

    public CardList CardList => m_cardList;

    public RectTransform CardWindow => m_cardWindow;

    /// <summary>How many copies the player owns, in decks or not.</summary>
    public IReadOnlyDictionary<TradingCardId, int> CardsCount => m_cardsCount;

    public bool WaitForCardList
    {
        set => m_waitInfo.Active = value;
    }

    /// <summary>Shown while a deck is being saved.</summary>
    public bool WaitForDeckSaved { get; set; }

    /// <summary>Once, right after it is made.</summary>
    /// <param name="deck">The copy to edit; null to look at all cards.</param>
    public void Init(Deck? deck)
    {
        EditedDeck = deck;
        DisplayMode = deck == null ? CollectionDisplayMode.COLLECTION : CollectionDisplayMode.DECKBUILDING;
        if (deck != null)
            ShowDeck(deck);
    }

    public void SetCards(IReadOnlyList<TradingCardAsset> cards, IReadOnlyDictionary<TradingCardId, int> cardsCount, IEnumerable<TradingCardId> newCards)
        => m_cardsCount = cardsCount;

    /// <summary>Shows a card at full size.</summary>
    public void OpenCardZoom(TradingCardAsset card, int count)
    {
    }

    /// <summary>What a card looks like with this many copies left; for who changes the count of a place by himself.</summary>
    public void UpdateCardLook(CardView view, int count)
    {
    }

    /// <summary>A deck is going to be edited: shows its window.</summary>
    partial void ShowDeck(Deck deck);

    /// <summary>Before the first frame, in both modes: listens to drags of the list and to the deck's window.</summary>
    partial void ListenToDeckEdits();

    /// <summary>While a deck is edited a click on a card of the list comes here. Otherwise it opens the card.</summary>
    partial void EditDeckByClick(CardListSlot slot, PointerEvent e);
}

/// <summary>The only layout that is used.</summary>
public sealed partial class CardCollectionUI_Mobile : CardCollectionWindowUI;
