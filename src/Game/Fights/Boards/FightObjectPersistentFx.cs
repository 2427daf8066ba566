using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>Lasting effects of cards on single things of the board. That one ends is the same number with the highest bit set.</summary>
public enum FightObjectPersistentFxEffect
{
    SkellishAdded = 0,
    GorvalithAdded = 1,
    TempivoreAdded = 2,
    VitalbackAdded = 3,
    EnfouissementAdded = 4,
    SkellishRemoved = int.MinValue,
    GorvalithRemoved = int.MinValue + 1,
    TempivoreRemoved = int.MinValue + 2,
    VitalbackRemoved = int.MinValue + 3,
    EnfouissementRemoved = int.MinValue + 4,
}

/// <summary>A lasting effect and the card that causes it, which tooltips show.</summary>
public sealed class FightObjectPersistentFx(FightObjectPersistentFxEffect effect, CardInstanceId card, TradingCardId tradingCard) : WithCardInstance
{
    public FightObjectPersistentFxEffect Effect { get; } = effect;

    public CardInstance CardInstance { get; } = new(card, ZepMain.FindTradingCard(tradingCard)!);
}
