/*
 * Names the sides of a fight as the local player sees them, and leads from a side to its rival or
 * its fighter.
 */
using System.ComponentModel;

namespace Corvane.ZEP.Fights.Model;

/// <summary>The local player's side of a fight, the other, or both.</summary>
[Flags]
public enum FightSide { Allied = 1, Opponent = 2, AlliedOrOpponent = 3 }

public static class FightSideExtension
{
    /// <summary>
    /// AlliedOrOpponent comes back unchanged, as both sides swapped are still both.
    /// </summary>
    public static FightSide Swap(this FightSide side) => side switch
    {
        FightSide.Allied => FightSide.Opponent,
        FightSide.Opponent => FightSide.Allied,
        _ => side,
    };

    /// <summary>
    /// Takes a single side; AlliedOrOpponent throws.
    /// </summary>
    public static bool IsMine(this FightSide side) => side switch
    {
        FightSide.Allied => true,
        FightSide.Opponent => false,
        _ => throw new InvalidEnumArgumentException(nameof(side), (int)side, typeof(FightSide)),
    };

    /// <summary>
    /// Needs ZepMain.FightInfo to be set.
    /// </summary>
    public static Fighter GetFighter(this FightSide side) => side.IsMine() ? ZepMain.FightInfo!.Allied : ZepMain.FightInfo!.Opponent;
}
