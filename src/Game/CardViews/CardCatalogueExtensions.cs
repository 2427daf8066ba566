using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.CardViews;

public static class CardCatalogueExtensions
{
    /// <summary>Gathers what the rules of decks and collections need, once all dictionaries are filled, and lets the configuration use it.</summary>
    public static CardCatalogue MakeCatalogue(
        this DeckConfiguration configuration, TradingCardDictionary cards, EvolutiveCardDictionary evolutive, IEnumerable<OfferingAsset> offerings, IEnumerable<OfferingsSheetAsset> sheets)
    {
        var records = new GameRecords { DeckConfiguration = configuration.Data! };
        Gather(cards.GetCardDatas(), c => c.Id, records.Cards);
        Gather(cards, c => c.Id, records.TradingCards);
        Gather(evolutive.GetEvolutiveCards(), c => c.Id, records.EvolutiveCards);
        Gather(evolutive.GetCardVariants(), v => v.Id, records.CardVariants);
        Gather(offerings, o => o.Id, records.Offerings);
        Gather(sheets, s => s.Id, records.OfferingSheets);
        Gather(configuration.Presets(), p => p.Data!.Id, records.DeckPresets);
        return configuration.Cards = new(records);
    }

    /// <summary>
    /// The card whose picture stands for a deck: the last of its rarest, without those that grow, which lie in nearly every deck. For an empty
    /// deck it is the first card of its god that the player owns.
    /// </summary>
    public static TradingCardAsset? Illustration(this Deck deck, TradingCardDictionary cards, IEnumerable<TradingCardAsset> owned)
        => deck.CardGuids.Count > 0 ? cards.Get(deck.CardGuids.Reverse().MaxBy(id => deck.Cards.GetCardData(id)!.Rarity is not CardRarity.Infinite and var rarity ? (int)rarity : -1))
            : owned.FirstOrDefault(c => c.CardData?.GodType == deck.God);

    private static void Gather<TAsset, TId, TRecord>(IEnumerable<TAsset> assets, Func<TAsset, TId> id, Dictionary<TId, TRecord> records)
        where TAsset : SerializableData<TRecord>
        where TId : struct
        where TRecord : class
    {
        foreach (var asset in assets)
        {
            asset.LoadData();
            if (!asset.Data.Gone())
                records[id(asset)] = asset.Data;
        }
    }
}
