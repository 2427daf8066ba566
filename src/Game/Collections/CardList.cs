#pragma warning disable CS0067 // filled next
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Engine;

namespace Corvane.ZEP.Collections;

/// <summary>Cards in pages.</summary>
public sealed partial class CardList : Component
{
    private Dictionary<TradingCardId, int> m_cardCount = [];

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

    /// <summary>How many copies the list shows of each card.</summary>
    public IReadOnlyDictionary<TradingCardId, int> CardCount => m_cardCount;

    public void SetCards(IReadOnlyList<TradingCardAsset> cards, bool resetPageIndex, bool withTransitions)
    {
    }

    public void SetCardCount(Dictionary<TradingCardId, int> count) => m_cardCount = count;

    public bool HasCard(TradingCardId id) => m_cardCount.GetValueOrDefault(id) > 0;

    /// <summary>One copy more, and less with the next.</summary>
    public void AddCard(TradingCardId id) => m_cardCount[id] = m_cardCount.GetValueOrDefault(id) + 1;

    public void RemoveCard(TradingCardId id) => m_cardCount[id] = m_cardCount.GetValueOrDefault(id) - 1;
}
