using com.corvane.zep.data;

namespace Corvane.ZEP.Cards;

/// <summary>The numbers on a card, which a fight can change.</summary>
public sealed record CardCharac(int CostAP, int Life, int Attack, int MovementPoint)
{
    public CardCharac(SummonCardData summon) : this(summon.CostAP, summon.Life, summon.Attack, summon.MovementPoint)
    {
    }

    public static CardCharac From(CardData card) => card is SummonCardData summon ? new(summon) : new(card.CostAP, 0, 0, 0);
}
