using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.Dev;

/// <summary>How the turns after the eighth end: well used, or with points for which there was nothing left, or nothing done.</summary>
internal sealed class LateTurns
{
    /// <summary>So many points left are a turn half used.</summary>
    public const int MANY_POINTS = 6;

    private const int EARLY = 8;

    private int m_points, m_cards;
    private List<CardDataId> m_playable = [];

    public int All { get; private set; }

    /// <summary>With many points and hardly a card.</summary>
    public int Starved { get; private set; }

    /// <summary>With many points and a card that could have been played.</summary>
    public int Idle { get; private set; }

    public int Wasted { get; private set; }

    /// <summary>Those of them that won the fight, for which nothing was needed.</summary>
    public int Won { get; private set; }

    /// <summary>The cards that could have been played.</summary>
    public List<CardDataId> Kept { get; } = [];

    /// <summary>Remembers how things stand, in case that the turn ends so.</summary>
    public void Look(Fight fight, FightPlayer player)
    {
        (m_points, m_cards) = (player.ActionPoints, player.Hand.Count);
        m_playable = [.. FindPlayable(fight, player).Select(static c => c.Data.Id).Distinct()];
    }

    public static IEnumerable<FightCard> FindPlayable(Fight fight, FightPlayer player)
        => player.Hand.Where(c => fight.Costs.FindObstacle(player, c) == null && fight.Aiming.SpotsFor(c, player, c.Data.CastTarget).Any());

    /// <summary>Judges a turn by the last look at it.</summary>
    public void End(FightPlayer player, bool hasWon)
    {
        if (player.Turn <= EARLY)
            return;
        All++;
        if (m_points < MANY_POINTS)
            return;
        bool isStarved = m_cards <= 1, isIdle = m_playable.Count > 0;
        Starved += isStarved ? 1 : 0;
        Idle += isIdle ? 1 : 0;
        Wasted += isStarved || isIdle ? 1 : 0;
        if (hasWon)
            Won += isStarved || isIdle ? 1 : 0;
        else
            Kept.AddRange(m_playable);
    }
}
