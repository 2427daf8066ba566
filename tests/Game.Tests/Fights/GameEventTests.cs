/*
 * Checks how the flat GameEventData record, with its numbered slots, becomes a typed event through
 * ToGameEvent. The tests cover the match of each type with its class and executor, the meaning of
 * slots that are set or left out, and the message for a required slot that is missing.
 */
using System.ComponentModel;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Values;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

public class GameEventTests
{
    [Fact]
    public void Every_type_has_its_class_and_executor()
    {
        // Slots of every sort are filled, so no type fails for want of a value and the loop can
        // reuse one record.
        var record = new GameEventData
        {
            Int1 = 1, Int2 = 2, Int3 = 3, Int4 = 4, Int5 = 5, Sint1 = -1, Uint1 = 6, Bool1 = true, Bool2 = false, String1 = "",
            Location1 = new(), CellCoord1 = new(), CellCoord2 = new(),
            ValueModification1 = new(), ValueModification2 = new(),
        };
        foreach (var type in Enum.GetValues<EventType>())
        {
            record.EventType = type;
            var evt = record.ToGameEvent();
            // The names are the rule: a type Damage needs a DamageEvent and a DamageExecutor. A
            // new type without either fails here.
            Assert.Equal((type, $"{type}Event"), (evt.EventType, evt.GetType().Name));
            Assert.Equal($"{type}Executor", GameEventLogic.GetExecutor(evt)!.GetType().Name);
        }
        // The record is still full, so the exception can only come from the type's number.
        foreach (int type in new[] { 21, 35, 37, 40, 79, 86, -1 })
        {
            record.EventType = (EventType)type;
            Assert.Throws<InvalidEnumArgumentException>(record.ToGameEvent);
        }
    }

    [Fact]
    public void Slots_become_named_values()
    {
        var damage = (DamageEvent)new GameEventData
        {
            EventType = EventType.Damage, Id = 0, ParentId = 7, Triggerer = 9, Int1 = 4, Int2 = -1, Bool1 = false,
            ValueModification2 = new(),
            ValueModification1 = new() { ValueBefore = 5, Modification = 2, ValueAfter = 3 },
        }.ToGameEvent();

        // An Id of 0 is kept as a real number, while the card that was never set comes out as
        // null.
        Assert.Equal((0, 7, null, 9), (damage.EventUid, damage.ParentEventUid, damage.RelatedCardInstance, damage.Triggerer));
        // ValueModif takes before, after and change, in that order: 5, 3, 2.
        Assert.Equal((4, -1, false, new ValueModif(5, 3, 2)),
            (damage.ConcernedFightObject, damage.Damager, damage.Silent, damage.LifeLoss));
        var counter = (CardCounterChangedEvent)new GameEventData { EventType = EventType.CardCounterChanged, Int1 = 1, Int2 = 2,
            ValueModification1 = new() }.ToGameEvent();
        // Here no Id was set, and the event says so with -1, not with 0.
        Assert.Equal((1, 2, -1), (counter.Card, counter.ConcernedFightObject, counter.EventUid));
        var moved = (FightObjectMovedEvent)new GameEventData { EventType = EventType.FightObjectMoved, Int1 = 1,
            CellCoord1 = new() { X = 3 }, CellCoord2 = new() }.ToGameEvent();
        // Y was left out and reads as 0; the kind of movement was left out too and becomes Empty.
        Assert.Equal((new Coords(3, 0), MovementType.Empty), (moved.From, moved.MoveType));
    }

    /// <summary>
    /// Each record lacks the slot named beside it. Where more are missing, the first one asked for
    /// counts: Damage with only Int1 names "damager", and "silent" is reached only once the slots
    /// before it are filled.
    /// </summary>
    public static TheoryData<GameEventData, string> Incomplete => new()
    {
        { new() { EventType = EventType.TurnStarted, Int1 = 1, Int2 = 0 }, "turnDurationMs" },
        { new() { EventType = EventType.Damage, Int1 = 1 }, "damager" },
        { new() { EventType = EventType.Damage, Int1 = 1, Int2 = 1, ValueModification1 = new(), ValueModification2 = new() }, "silent" },
        { new() { EventType = EventType.CardMoved, Int1 = 1, Int2 = 1, Int4 = 1, Int5 = 1 }, "cardLocationFrom" },
        { new() { EventType = EventType.CardToBePlayed, Int1 = 1, Int2 = 1, Int3 = 1, Uint1 = 1 }, "location" },
        { new() { EventType = EventType.PlayerCardCostModified, Int1 = 1, Int2 = 1, Sint1 = 1, Bool1 = true, Bool2 = true }, "filter" },
    };

    /// <summary>
    /// The whole message is compared, so the exception must carry no parameter name, which .NET
    /// would add to the text.
    /// </summary>
    [Theory]
    [MemberData(nameof(Incomplete))]
    public void First_missing_slot_is_named(GameEventData record, string missing)
        => Assert.Equal($"{missing} should be set", Assert.Throws<ArgumentException>(record.ToGameEvent).Message);
}
