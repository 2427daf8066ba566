using com.corvane.zep.data;

namespace Corvane.ZEP.CardViews;

/// <summary>Who may play a card in a fight: what it costs him now, whether he can pay it, and what he adds to its damage.</summary>
public interface ICardPlayer
{
    int GetActionPointCostFor(ICardInstance card);
    bool HasAtLeastActionPoint(int value, ICardInstance? cardInstance);
    bool CanPaySecondaryCostfor(ICardInstance card);
    bool HasRestrictionsFor(ICardInstance card);
    int GetDamageBoostFor(ICardInstance card);
}

/// <summary>A summon on the board, whose card shows how it stands there.</summary>
public interface ISummonOnBoard : WithCardInstance
{
    int MovementPoints { get; }
    bool IsSilenced { get; }
    IReadOnlyList<SummonFamily> Families { get; }
    int Resistance { get; }

    /// <summary>Null for a summon that doesn't shoot.</summary>
    (int Min, int Max)? ShootingRange { get; }
}
