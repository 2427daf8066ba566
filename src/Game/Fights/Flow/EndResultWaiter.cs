using Corvane.Logging;
using Corvane.ZEP.Rewarding;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>How a fight ended, and which of the announced results are still to come.</summary>
public sealed class EndResultWaiter(EndFight result, IEnumerable<ResultHandlerType> announced)
{
    // Only a win counts for the day. What a newer server announces will never be recognised.
    private readonly List<ResultHandlerType> m_barriers
        = [.. announced.Where(t => t != default && Enum.IsDefined(t) && (t != ResultHandlerType.Winning || result == EndFight.Win))];
    private readonly HashSet<ResultHandlerType> m_come = [];
    private bool m_hasGivenUp;

    public EndFight EndFightResult => result;

    /// <summary>The loser had no card left to draw.</summary>
    public bool IsOutOfCards { get; init; }

    public EndOfGameGains Gains { get; } = new();

    public IReadOnlyList<ResultHandlerType> LockedBarriers => m_barriers;

    public bool Ready => m_barriers.Count == 0 || m_hasGivenUp;

    /// <summary>Nothing more will come.</summary>
    public void StopWaiting() => m_hasGivenUp = true;

    /// <summary>A result has come.</summary>
    public void Update(ResultHandlerType type)
    {
        if (m_barriers.Remove(type))
            m_come.Add(type);
        else if (m_come.Contains(type))
            Log.Warning($"all barriers already unlocked for {type}\n\nremaing barriers: {string.Join(',', m_barriers)}");
        else
            Log.Warning($"Unexpected result received {type}");
    }
}
