using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>The current fight; null outside fights, like what is read from it.</summary>
    public static FightSession? Fight
    {
        get;
        set
        {
            field = value;
            CardFight = value;
        }
    }

    public static FightInfo? FightInfo => Fight?.Info;
    public static BoardSynchronizedState? BoardSynchronizedState => Fight?.Board;
    public static MatchSummary? MatchSummary => Fight?.Summary;
    public static History? FightHistory => Fight?.History;
    public static IFightHud? FightHud => Fight?.FrontGameUI;

    /// <summary>Finds the card of a number; set when all cards are loaded.</summary>
    public static Func<TradingCardId, TradingCardAsset?> FindTradingCard { get; set; } = _ => null;

    /// <summary>There from the first quick chat on.</summary>
    public static FastChat? FastChat { get; set; }

    public static CardTargetValidator CardTargetValidator { get; } = new();

    public static CardTargetAffectedSelector CardTargetAffectedSelector { get; } = new();

    public static CardData? FindCardData(uint tradingCard)
    {
        var card = FindTradingCard(tradingCard);
        return card == null ? null : card.CardData;
    }

    /// <summary>Ends the fight: nothing of it is left for the next one.</summary>
    public static void ClearFightInfo()
    {
        Fight = null;
        s_boardInputDisableBy.Clear();
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.ResetBlur();
    }
}
