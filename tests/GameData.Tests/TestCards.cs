using com.corvane.zep.data;
using Corvane.ZEP.Cards;

namespace GameData.Tests;

/// <summary>A small card set that a test fills as it needs. A card and its main printing have the same number, its foil is 100 higher.</summary>
internal sealed class TestCards : ICardCollection
{
    public const uint FOIL = 100;

    private CardCatalogue? m_catalogue;

    public GameRecords Records { get; } = new()
    {
        DeckConfiguration = new()
        {
            MaxDeck = 1, MaxCardPerDeck = 6,
            MaxCardOccurences = new(common: 3, silver: 3, gold: 2, ellundic: 2, infinite: 2),
            MaxEllundicCards = 2,
            MaxInfiniteCards = 3,
            MaxInfiniteCardVersions = 1,
            CardPrices =
            [
                new(CardRarity.Common, normalSellingPrice: 10, normalBuyingPrice: 40, foilSellingPrice: 40, foilBuyingPrice: 160),
                new(CardRarity.Infinite, normalSellingPrice: 400, normalBuyingPrice: 1600, foilSellingPrice: 1600, foilBuyingPrice: 6400),
            ],
        },
    };

    /// <summary>Made at the first use; cards that are added later are not in it.</summary>
    public CardCatalogue Catalogue => m_catalogue ??= new(Records);

    public Dictionary<TradingCardId, int> Owned { get; } = [];
    public HashSet<CardDataId> Recyclable { get; } = [];
    public uint Fragments { get; set; } = 40;

    public T Add<T>(uint id, CardRarity rarity = CardRarity.Common, God god = God.None, int cost = 1) where T : CardData, new()
    {
        var card = new T { Id = id, Rarity = rarity, GodType = god, CostAP = cost, ExtensionId = 1 };
        Records.Cards.Add(id, card);
        Records.TradingCards.Add(id, new(id, id, isMain: true, isFoil: false));
        Records.TradingCards.Add(id + FOIL, new(id + FOIL, id, isMain: false, isFoil: true));
        return card;
    }

    /// <summary>An evolutive card whose levels are these cards, each level with its offerings.</summary>
    public void AddEvolutive(uint id, params (uint Card, OfferingId[] Offerings)[] levels)
    {
        Records.EvolutiveCards.Add(id, new(id) { Levels = [.. levels.Select((l, i) => new EvolutiveCardLevelData(i + 1, l.Card) { Offerings = [.. l.Offerings] })] });
        Records.CardVariants.Add(id, new(id) { CardIds = [.. levels.Select(l => (CardDataId)l.Card).Distinct()] });
    }

    public void AddOffering(uint id, OfferingDetailsData details) => Records.Offerings.Add(id, new(id, details));

    int ICardCollection.CountOf(TradingCardId card) => Owned.GetValueOrDefault(card);

    bool ICardCollection.IsRecyclable(CardDataId card) => Recyclable.Contains(card);
}
