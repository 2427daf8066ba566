/*
 * Copies the start-of-turn event into an immutable value; ActionPoints comes from
 * RealActionPoints, the limit from MaxActionPointsForTurn.
 */
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;

namespace Corvane.ZEP.Fights.Model;

/// <summary>How a turn starts.</summary>
public readonly record struct StartOfTurnData(int Turn, int PlayerIndex, int ActionPoints, int MaxActionForTurnPoints)
{
    public static StartOfTurnData From(StartOfTurnEvent msg)
        => new(msg.Turn, msg.PlayerIndex, msg.RealActionPoints, msg.MaxActionPointsForTurn);
}
