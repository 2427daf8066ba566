using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Model;

/// <summary>The opponent's traps are shown as one and the same card until they go off.</summary>
public static class DisplayedCards
{
    /// <summary>The card in place of a hidden trap; set with the fight's templates, 0 without.</summary>
    public static uint OpponentTrapTradingCardId { get; set; }

    public static uint GetTradingCardIdToDisplay(FightSide side, uint tradingCard)
        => side == FightSide.Opponent && OpponentTrapTradingCardId != 0
            && ZepMain.FindCardData(tradingCard) is AoeCardData { HiddenForOpponent: true, AoeType: AoeType.Trap }
            ? OpponentTrapTradingCardId : tradingCard;
}
