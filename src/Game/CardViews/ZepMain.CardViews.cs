using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>The templates of cards; there for the whole run, once the game data is loaded.</summary>
    public static PrefabFactory? PrefabFactory { get; set; }

    /// <summary>The templates of tooltips; likewise.</summary>
    public static TooltipFactory? TooltipFactory { get; set; }

    /// <summary>The current fight, as far as cards know it; null outside fights.</summary>
    public static ICardFight? CardFight { get; internal set; }

    public static DynamicCardValuesDictionary? DynamicCardValuesDictionary => CardFight?.CardValues;

    /// <summary>Finds the card of a number; set when all cards are loaded.</summary>
    public static Func<TradingCardId, TradingCardAsset?> FindTradingCard { get; set; } = _ => null;

    public static CardData? FindCardData(uint tradingCard)
    {
        var card = FindTradingCard(tradingCard);
        return card == null ? null : card.CardData;
    }

    /// <summary>The numbers of a card as the fight has changed them.</summary>
    public static CardCharac GetCardCharac(ICardInstance card)
        => DynamicCardValuesDictionary?.GetModification(card.Id) ?? (card.HasTradingCard ? CardCharac.From(card.TradingCard.CardData!) : new(0, 0, 0, 0));

    /// <summary>Null for a card without a counter.</summary>
    public static CardCounter? GetCounterValue(ICardInstance card) => DynamicCardValuesDictionary?.GetCounter(card.Id);

    /// <summary>Set when the game data is loaded, like the next one.</summary>
    public static DeckConfiguration? DeckConfiguration { get; set; }

    public static CustomisationDictionary? CustomisationDictionary { get; set; }
}
