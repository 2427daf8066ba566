using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>The current fight; null outside fights, like the rest here.</summary>
    public static FightInfo? FightInfo { get; set; }

    public static BoardSynchronizedState? BoardSynchronizedState { get; set; }

    public static DynamicCardValuesDictionary? DynamicCardValuesDictionary { get; set; }

    public static MatchSummary? MatchSummary { get; set; }

    /// <summary>What happened lately, for the player to read.</summary>
    public static History? FightHistory { get; set; }

    /// <summary>The screen around the board, as far as the fight's model touches it.</summary>
    public static IFightHud? FightHud { get; set; }

    /// <summary>Finds the card of a number; set when all cards are loaded.</summary>
    public static Func<TradingCardId, TradingCardAsset?> FindTradingCard { get; set; } = _ => null;

    public static CardTargetValidator CardTargetValidator { get; } = new();

    public static CardTargetAffectedSelector CardTargetAffectedSelector { get; } = new();

    public static CardData? FindCardData(uint tradingCard)
    {
        var card = FindTradingCard(tradingCard);
        return card == null ? null : card.CardData;
    }

    /// <summary>The numbers of a card as the fight has changed them.</summary>
    public static CardCharac GetCardCharac(ICardInstance card)
        => DynamicCardValuesDictionary?.GetModification(card.Id) ?? (card.HasTradingCard ? CardCharac.From(card.TradingCard.CardData!)
            : new(0, 0, 0, 0));
}
