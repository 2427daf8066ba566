using System.ComponentModel;
using Corvane.Logging;
using Corvane.ZEP.Games.Events;

namespace Corvane.ZEP.Fights.GameEvents;

/// <summary>Turns the server's records into events.</summary>
public static partial class GameEventFactory
{
    /// <exception cref="ArgumentException">A slot is missing that the type needs.</exception>
    /// <exception cref="InvalidEnumArgumentException">There is no such type.</exception>
    public static GameEvent ToGameEvent(this GameEventData proto) => FromProto(proto);

    /// <inheritdoc cref="ToGameEvent"/>
    public static GameEvent FromProto(GameEventData proto) => Make(proto) ?? throw new InvalidEnumArgumentException();

    /// <summary>Turns a whole batch into events. A bad record is told of and left out: the rest still holds.</summary>
    public static List<GameEvent> ToGameEvents(this IReadOnlyCollection<GameEventData> records)
    {
        var events = new List<GameEvent>(records.Count);
        foreach (var record in records)
        {
            try
            {
                events.Add(record.ToGameEvent());
            }
            catch (InvalidEnumArgumentException)
            {
                Log.Warning($"[GameEventFactory] The event #{record.Id} is of an unknown type: {(int)record.EventType}.");
            }
            catch (ArgumentException e)
            {
                Log.Error($"[GameEventFactory] The event #{record.Id} of type {(int)record.EventType} can't be read: {e.Message}");
            }
        }
        return events;
    }
}
