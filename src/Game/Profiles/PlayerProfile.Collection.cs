using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Profiles;

/// <summary>The cards that the player owns.</summary>
public sealed partial class PlayerProfile : ICardCollection
{
    private const float ERROR_TIME = 1;

    private readonly Dictionary<EvolutiveCardId, EvolutiveCard> m_evolutiveCards = [];
    private Dictionary<TradingCardId, int> m_cards = [];
    private HashSet<TradingCardId> m_newCards = [];

    public event Action? OnCardCollectionUpdate;
    public event Action<IReadOnlyList<TradingCardAsset>>? OnBoosterOpened;
    public event Action<EvolutiveCardsModifications>? OnEvolutiveCardCollectionUpdate;

    /// <summary>How many copies of each printing there are; a card that is gone may stay with 0.</summary>
    public IReadOnlyDictionary<TradingCardId, int> Cards => m_cards;

    /// <summary>Owned cards that the player has not looked at yet.</summary>
    public IReadOnlySet<TradingCardId> NewCards => m_newCards;

    /// <summary>The owned cards that the collection shows.</summary>
    public List<TradingCardAsset> OwnedTradingCards
        => [.. m_cards.Keys.Select(GameSingleton.Instance.GetTradingCard).OfType<TradingCardAsset>().Where(c => c.IsVisibleInCollection)];

    /// <summary>The whole collection.</summary>
    public void SetCards(Dictionary<TradingCardId, int> cards, HashSet<TradingCardId> newCards)
    {
        m_cards = cards;
        m_newCards = newCards;
        CollectionChanged();
    }

    /// <summary>Only what has changed.</summary>
    public void UpdateCards(IReadOnlyDictionary<TradingCardId, int> cards, IEnumerable<TradingCardId> newCards)
    {
        foreach (var (card, count) in cards)
            m_cards[card] = count;
        m_newCards.UnionWith(newCards);
        CollectionChanged();
    }

    /// <summary>The player has looked at them. Nobody is told: the server is, by who calls this.</summary>
    public void RemoveNewCards(IEnumerable<TradingCardId> seen) => m_newCards.ExceptWith(seen);

    public int GetCardCount(TradingCardId id) => m_cards.GetValueOrDefault(id);

    /// <summary>Copies of a card in all its printings.</summary>
    public int GetCardCount(CardDataId id) => GameSingleton.Instance.GetTradingCards(id)?.Sum(c => GetCardCount(c.Id)) ?? 0;

    /// <summary>The cards of an opened booster. The server tells later which of them are new.</summary>
    /// <param name="message">What was inside.</param>
    /// <param name="before">What the player had when he asked for it. The server may have added the cards already.</param>
    public void OnBoosterContentEvent(BoosterContentEvent message, Belongings before)
    {
        foreach (var (id, copies) in message.TradingCards.CountBy(static c => (TradingCardId)c))
            m_cards[id] = Math.Max(GetCardCount(id), before.CountOf(id) + copies);
        var opened = new List<TradingCardAsset>();
        foreach (uint id in message.TradingCards)
        {
            var card = GameSingleton.Instance.GetTradingCard(id);
            if (card != null)
            {
                opened.Add(card);
                continue;
            }
            EngineLog.Error($"card not found {id}");
            PopupInfoUI.DisplayError($"Booster content:  card not found {id}", ERROR_TIME);
        }
        OnBoosterOpened?.Invoke(opened);
        OnCardCollectionUpdate?.Invoke();
    }

    /// <summary>Null for a card that the player never levelled.</summary>
    public EvolutiveCard? GetEvolutiveCard(EvolutiveCardId id) => m_evolutiveCards.GetValueOrDefault(id);

    public void SetEvolutiveCards(EvolutiveCardsXpEvent message) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        var catalogue = ZepMain.DeckConfiguration!.Cards!;
        var changes = new List<EvolutiveCardModification>();
        foreach (var card in EvolutiveCard.From(catalogue, message))
        {
            changes.Add(new(card, GetEvolutiveCard(card.Id)?.Xp ?? 0));
            m_evolutiveCards[card.Id] = card;
        }
        var used = message.TradingCardsUsed.Select(c => (TradingCardId)c);
        OnEvolutiveCardCollectionUpdate?.Invoke(new(catalogue, message.Initial, changes, used));
    });

    int ICardCollection.CountOf(TradingCardId card) => GetCardCount(card);

    bool ICardCollection.IsRecyclable(CardDataId card) => VersionManager.IsRecyclable(card);

    private void CollectionChanged()
    {
        // What nobody can look at would stay new for ever.
        m_newCards.RemoveWhere(c => GetCardCount(c) == 0 || GameSingleton.Instance.GetTradingCard(c) == null);
        OnCardCollectionUpdate?.Invoke();
    }
}
