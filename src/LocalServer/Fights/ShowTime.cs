using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>How long players look at what has happened, before they can go on.</summary>
internal static class ShowTime
{
    /// <summary>In seconds, about as the programs of the players show it. All else takes no time worth mentioning.</summary>
    private static double SecondsFor(EventType type) => type switch
    {
        EventType.DiceThrow or EventType.CardToBePlayed or EventType.OvrinRevealed => 1,
        EventType.FightAttack or EventType.NewSummon or EventType.FightObjectTransformed => 0.5,
        EventType.FightObjectMoved or EventType.FightObjectRemoved => 0.3,
        _ => 0,
    };

    public static TimeSpan Of(IEnumerable<GameEventData> events) => TimeSpan.FromSeconds(events.Sum(static e => SecondsFor(e.EventType)));
}
