using com.corvane.zep.data;

namespace Corvane.ZEP.Decks;

/// <summary>The limits of decks and the prices of cards.</summary>
public static class DeckConfigExtensions
{
    /// <summary>Copies of a card that are of use to a player; 0 for a rarity that doesn't exist.</summary>
    public static int MaxCardOccurence(this DeckConfigData configuration, CardRarity rarity)
        => Enum.IsDefined(rarity) ? configuration.GetMaxPerDeck(rarity) : 0;

    /// <summary>Copies of a card allowed in a deck.</summary>
    public static int GetMaxPerDeck(this DeckConfigData configuration, CardRarity rarity)
    {
        var most = configuration.MaxCardOccurences;
        return most == null ? 0 : rarity switch
        {
            CardRarity.Silver => most.Silver,
            CardRarity.Gold => most.Gold,
            CardRarity.Ellundic => most.Ellundic,
            CardRarity.Infinite => most.Infinite,
            _ => most.Common,
        };
    }

    /// <summary>Fragments for recycling a copy; 0 without a price.</summary>
    public static int GetSellingPrice(this DeckConfigData configuration, CardRarity rarity, bool foil)
        => configuration.PriceOf(rarity) is { } price ? foil ? price.FoilSellingPrice : price.NormalSellingPrice : 0;

    /// <summary>Fragments for crafting a copy; 0 without a price.</summary>
    public static int GetBuyingPrice(this DeckConfigData configuration, CardRarity rarity, bool foil)
        => configuration.PriceOf(rarity) is { } price ? foil ? price.FoilBuyingPrice : price.NormalBuyingPrice : 0;

    private static CardPriceData? PriceOf(this DeckConfigData configuration, CardRarity rarity) => configuration.CardPrices.Find(p => p.Rarity == rarity);
}
