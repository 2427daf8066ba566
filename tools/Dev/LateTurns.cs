using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.Dev;

/// <summary>How the turns after the eighth end: well used, or with points for which there was nothing left, or nothing done.</summary>
internal sealed class LateTurns
{
    private const int EARLY = 8, MANY_POINTS = 6;

    public int All { get; private set; }

    /// <summary>With many points and hardly a card.</summary>
    public int Starved { get; private set; }

    /// <summary>With many points and a card that could have been played.</summary>
    public int Idle { get; private set; }

    public int Wasted { get; private set; }

    /// <summary>To be called when a turn is over and its creatures have moved.</summary>
    public void Count(Fight fight, FightPlayer player)
    {
        if (player.Turn <= EARLY)
            return;
        All++;
        if (player.ActionPoints < MANY_POINTS)
            return;
        bool isStarved = player.Hand.Count <= 1, isIdle = player.Hand.Exists(c => fight.Costs.FindObstacle(player, c) == null && fight.Aiming.SpotsFor(c, player, c.Data.CastTarget).Any());
        Starved += isStarved ? 1 : 0;
        Idle += isIdle ? 1 : 0;
        Wasted += isStarved || isIdle ? 1 : 0;
    }
}
