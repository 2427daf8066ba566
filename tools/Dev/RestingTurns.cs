using Corvane.ZEP.Games.Events;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Dev;

/// <summary>How often a player ends his turn though he could play on.</summary>
internal sealed class RestingTurns
{
    private readonly Fight m_fight;
    private readonly Func<FightPlayer, bool> m_isWatched;
    private int m_plays;
    private List<FightCard> m_playable = [];

    public RestingTurns(FightRoom room, FightEntrant watched)
    {
        m_fight = room.Fight;
        m_isWatched = p => room.Seats[p.Number].Entrant == watched;
        room.Happened += Watch;
    }

    public int All { get; private set; }

    /// <summary>Those that ended with a creature in his hand that he could have played.</summary>
    public int Rested { get; private set; }

    /// <summary>Those in which he has played nothing, though he had a card for it.</summary>
    public int Idle { get; private set; }

    private void Watch(IReadOnlyList<GameEventData> batch)
    {
        if (batch.Any(static e => e.EventType == EventType.MovementPhaseStarted))
        {
            if (m_isWatched(m_fight.Current) && m_fight.End == null)
            {
                All++;
                Rested += m_playable.Exists(static c => c.IsCreature) ? 1 : 0;
                Idle += m_playable.Count > 0 && m_plays == 0 ? 1 : 0;
            }
            m_plays = 0;
        }
        m_plays += batch.Count(static e => e.EventType == EventType.CardToBePlayed);
        m_playable = m_fight.Current is { } player ? [.. LateTurns.FindPlayable(m_fight, player)] : [];
    }
}
