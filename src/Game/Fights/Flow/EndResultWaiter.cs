using Corvane.ZEP.Rewarding;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>What a fight brings, how it ends, and which of the announced results are still to come. Servers tell some of them before the end.</summary>
public sealed class EndResultWaiter
{
    private readonly HashSet<ResultHandlerType> m_come = [];
    private IReadOnlyList<ResultHandlerType>? m_announced;
    private bool m_hasGivenUp;

    public bool HasEnded => m_announced != null;

    public EndFight EndFightResult { get; private set; }

    /// <summary>What the loser has lost by.</summary>
    public Reason Reason { get; private set; }

    public EndOfGameGains Gains { get; } = new();

    public IReadOnlyList<ResultHandlerType> LockedBarriers => [.. m_announced?.Where(t => !m_come.Contains(t)) ?? []];

    public bool Ready => m_hasGivenUp || LockedBarriers.Count == 0;

    /// <summary>Nothing more will come.</summary>
    public void StopWaiting() => m_hasGivenUp = true;

    /// <summary>The fight is over. Only a win counts for the day, and what a newer server announces will never be recognised.</summary>
    public void End(EndFight result, IEnumerable<ResultHandlerType> announced, Reason reason = default)
    {
        (EndFightResult, Reason) = (result, reason);
        m_announced = [.. announced.Where(t => t != default && Enum.IsDefined(t) && (t != ResultHandlerType.Winning || result == EndFight.Win))];
    }

    /// <summary>A result has come.</summary>
    public void Update(ResultHandlerType type) => m_come.Add(type);
}
