using com.corvane.zep.data;
using Corvane.ZEP.Cards;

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

/// <summary>What a fight means for cards.</summary>
public interface ICardFight
{
    /// <summary>What the fight has changed on them.</summary>
    DynamicCardValuesDictionary CardValues { get; }

    /// <summary>A lesson, in which cards are always explained.</summary>
    bool IsTutorial { get; }

    /// <summary>Null until the fight is loaded.</summary>
    IFightLooks? Looks { get; }
}

/// <summary>What cards share with the board.</summary>
public interface IFightLooks
{
    /// <summary>The colour of a number as it is printed, of a better one and of a worse one.</summary>
    Colour CleanCaracColor { get; }
    Colour CleanAndModifiedCaracColor { get; }
    Colour NotCleanCaracColor { get; }

    int DefaultSortingLayerId { get; }
}
