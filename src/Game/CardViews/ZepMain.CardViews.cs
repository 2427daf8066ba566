using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>Set when the game data is loaded, like the next one.</summary>
    public static DeckConfiguration? DeckConfiguration { get; set; }

    public static CustomisationDictionary? CustomisationDictionary { get; set; }

    /// <summary>The templates of cards; there for the whole run, once the game data is loaded.</summary>
    public static PrefabFactory? PrefabFactory { get; set; }

    /// <summary>The templates of tooltips; likewise.</summary>
    public static TooltipFactory? TooltipFactory { get; set; }

    /// <summary>The templates and colours of the board; there during a fight.</summary>
    public static MatchPrefabsFactory? MatchPrefabsFactory { get; set; }

    /// <summary>What the current fight has changed on its cards; null outside fights.</summary>
    public static DynamicCardValuesDictionary? DynamicCardValuesDictionary { get; set; }

    /// <summary>The numbers of a card as the fight has changed them.</summary>
    public static CardCharac GetCardCharac(ICardInstance card)
        => DynamicCardValuesDictionary?.GetModification(card.Id) ?? (card.HasTradingCard ? CardCharac.From(card.TradingCard.CardData!) : new(0, 0, 0, 0));

    /// <summary>Null for a card without a counter.</summary>
    public static CardCounter? GetCounterValue(ICardInstance card) => DynamicCardValuesDictionary?.GetCounter(card.Id);
}
