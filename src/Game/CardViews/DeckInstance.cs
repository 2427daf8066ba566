using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.CardViews;

/// <summary>The deck of a fighter during a fight.</summary>
public sealed class DeckInstance : IEnumerable<ICardInstance>
{
    private readonly List<ICardInstance> m_cards;

    private DeckInstance(IEnumerable<ICardInstance> cards)
    {
        m_cards = [.. cards];
    }

    public static DeckInstance Empty => new([]);

    public static DeckInstance Create(IEnumerable<ICardInstance> cards) => new(cards);

    /// <summary>Numbers the cards by their place. One that is unknown stays a hidden card.</summary>
    public static DeckInstance Create(TradingCardDictionary dictionary, IEnumerable<TradingCardId> cards) => new(cards.Select((id, place) =>
    {
        var card = dictionary.Get(id);
        if (card != null)
            return (ICardInstance)new CardInstance(place, card);
        EngineLog.Error($"carte inconnue {id}");
        return new UnknownCardInstance(place);
    }));

    public ICardInstance? GetCard(CardInstanceId id) => m_cards.Find(c => c.Id == id);

    /// <summary>Takes the place of a card of the same number, at the end.</summary>
    public void AddCard(ICardInstance card)
    {
        m_cards.RemoveAll(c => c.Id == card.Id);
        m_cards.Add(card);
    }

    public IEnumerator<ICardInstance> GetEnumerator() => m_cards.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
