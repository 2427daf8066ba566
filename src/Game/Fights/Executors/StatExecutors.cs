/*
 * Keeps the synchronized state of summons and relics in step with the events, apart from the views
 * that show it. ExecuteImmediate handles the start of an effect and StopImmediate its end, and for
 * numbers both write ValueAfter, so no earlier value has to be remembered or restored.
 * Summons.Find looks up the state, and if it is missing the write is skipped. Life and damage also
 * concern relics, so those executors choose by the kind of state they find.
 */
using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Executors;

// The numbers and marks of what stands on the board. The server sends the value that holds now, also when an effect has ended.

public sealed partial class AttackGainedExecutor
{
    /// <summary>
    /// Given words for the error, Find reports a summon that isn't known.
    /// </summary>
    protected override void ExecuteImmediate(AttackGainedEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject, "AttackGainedExecutor: could not find SummonSynchronizedState #") is { } summon)
            summon.Attack = evt.Value.ValueAfter;
    }

    /// <summary>
    /// If attack rose from 3 to 5, the end brings 3 and that is written; nothing is subtracted.
    /// Without words for the error, a missing summon is passed over in silence.
    /// </summary>
    protected override void StopImmediate(AttackGainedEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject) is { } summon)
            summon.Attack = evt.Value.ValueAfter;
    }
}

public sealed partial class ArmorGainedExecutor
{
    protected override void ExecuteImmediate(ArmorGainedEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject, "ArmorGainedExecutor: could not find SummonSynchronizedState #") is { } summon)
            summon.Armor = evt.Value.ValueAfter;
    }

    /// <summary>
    /// Silent like the end of an attack change, while a missing summon at the start is reported.
    /// </summary>
    protected override void StopImmediate(ArmorGainedEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject) is { } summon)
            summon.Armor = evt.Value.ValueAfter;
    }
}

public sealed partial class LifeHealedExecutor
{
    protected override void ExecuteImmediate(LifeHealedEvent evt, GameEvent? parent)
    {
        // Summons and relics share one range of numbers and both have life, so the kind of state
        // found decides where it goes.
        switch (ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject))
        {
            case SummonSynchronizedState summon:
                summon.Life = evt.Value.ValueAfter;
                break;
            case OvrinSynchronizedState ovrin:
                ovrin.Life = evt.Value.ValueAfter;
                break;
            // Reached when nothing is known under the number, and also for a state of another
            // kind.
            default:
                GameEventLogicExecutor.Miss($"LifeHealedExecutor: could not find SummonSynchronizedState #{evt.ConcernedFightObject}", evt.ConcernedFightObject);
                break;
        }
    }
}

public sealed partial class MovementPointBoostExecutor
{
    /// <summary>
    /// A missing summon is only noted as information here, not reported as a miss. At the end of
    /// the boost it isn't noted at all.
    /// </summary>
    protected override void ExecuteImmediate(MovementPointBoostEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject) is { } summon)
            summon.Movement = evt.Value.ValueAfter;
        else
            Log.Info($"MovementPointBoostExecutor: could not find SummonSynchronizedState #{evt.ConcernedFightObject}");
    }

    protected override void StopImmediate(MovementPointBoostEvent evt, GameEvent? parent)
    {
        if (Summons.Find(evt.ConcernedFightObject) is { } summon)
            summon.Movement = evt.Value.ValueAfter;
    }
}

public sealed partial class ShooterRangeExecutor
{
    protected override void ExecuteImmediate(ShooterRangeEvent evt, GameEvent? parent) => RunImmediate(evt);

    protected override void StopImmediate(ShooterRangeEvent evt, GameEvent? parent) => RunImmediate(evt);

    /// <summary>
    /// Start and end do the same. Without a range the state gets null and the limits in the event
    /// are ignored, so readers of Range must expect null.
    /// </summary>
    private static void RunImmediate(ShooterRangeEvent evt)
    {
        if (Summons.Find(evt.ConcernedFightObject, "ShooterRangeExecutor: Could not find SummonSynchronizedState #", ".") is { } summon)
            summon.Range = evt.HasRange ? new RangeValue(evt.RangeMin.ValueAfter, evt.RangeMax.ValueAfter) : null;
    }
}

public sealed partial class ResistanceExecutor
{
    protected override void ExecuteImmediate(ResistanceEvent evt, GameEvent? parent) => SetResistance(evt);

    protected override void StopImmediate(ResistanceEvent evt, GameEvent? parent) => SetResistance(evt);

    /// <summary>
    /// Used for start and end: if two effects give 3 and one ends, the event brings what is left,
    /// say 1, and that is stored.
    /// </summary>
    private static void SetResistance(ResistanceEvent evt)
    {
        if (Summons.Find(evt.ConcernedFightObject, "ResistanceExecutor: Could not find SummonSynchronizedState #", ".") is { } summon)
            summon.Resistance = evt.Modif.ValueAfter;
    }
}

public sealed partial class HitBoostedExecutor
{
    protected override void ExecuteImmediate(HitBoostedEvent evt, GameEvent? parent) => SetVulnerability(evt);

    protected override void StopImmediate(HitBoostedEvent evt, GameEvent? parent) => SetVulnerability(evt);

    /// <summary>
    /// Stores the value as it comes, also 0 when the boost ends.
    /// </summary>
    private static void SetVulnerability(HitBoostedEvent evt)
    {
        // It may be a relic, of which nothing is kept.
        if (Summons.Find(evt.ConcernedFightObject) is { } summon)
            summon.Vulnerability = evt.Value.ValueAfter;
    }
}

public sealed partial class MovementPoisonExecutor
{
    protected override void ExecuteImmediate(MovementPoisonEvent evt, GameEvent? parent) => SetPoison(evt);

    protected override void StopImmediate(MovementPoisonEvent evt, GameEvent? parent) => SetPoison(evt);

    /// <summary>
    /// Shared by start and end, so unlike with attack a missing summon is reported in both cases.
    /// </summary>
    private static void SetPoison(MovementPoisonEvent evt)
    {
        if (Summons.Find(evt.ConcernedFightObject, "MovementPoisonExecutor: Could not find SummonSynchronizedState #", ".") is { } summon)
            summon.MovementPoison = evt.Modif.ValueAfter;
    }
}

public sealed partial class DamageExecutor
{
    /// <summary>
    /// The loss values hold what is left after the hit. They are written over the old ones and not
    /// subtracted from them.
    /// </summary>
    protected override void ExecuteImmediate(DamageEvent evt, GameEvent? parent)
    {
        switch (ZepMain.BoardSynchronizedState!.Get(evt.ConcernedFightObject))
        {
            // A hit that leaves 0 armor and 4 life stores just these two. At 0 life the summon
            // stays in the state; nothing is removed here.
            case SummonSynchronizedState summon:
                (summon.Armor, summon.Life) = (evt.ArmorLoss.ValueAfter, evt.LifeLoss.ValueAfter);
                break;
            // Only life is taken over; the armor in the event is not used for a relic.
            case OvrinSynchronizedState ovrin:
                ovrin.Life = evt.LifeLoss.ValueAfter;
                break;
            default:
                GameEventLogicExecutor.Miss($"DamageExecutor: could not find a SummonSynchronizedState or OvrinSynchronizedState #{evt.ConcernedFightObject}", evt.ConcernedFightObject);
                break;
        }
    }
}

public sealed partial class DamageReflectionRegistrationExecutor
{
    protected override void ExecuteImmediate(DamageReflectionRegistrationEvent evt, GameEvent? parent)
        => Link(evt, evt.FightObjectProtected, evt.FightObjectProtecting);

    /// <summary>
    /// Undoes the link by writing null to both ends, which are still found by the numbers in the
    /// event.
    /// </summary>
    protected override void StopImmediate(DamageReflectionRegistrationEvent evt, GameEvent? parent) => Link(evt, null, null);

    /// <summary>
    /// Guard and guarded each hold the other's number, so both must be set and cleared together. A
    /// missing one is noted and doesn't stop the other from being written.
    /// </summary>
    private static void Link(DamageReflectionRegistrationEvent evt, int? guarded, int? guard)
    {
        if (Summons.Find(evt.FightObjectProtecting) is { } summon)
            summon.FightObjectProtected = guarded;
        else
            Log.Info($"DamageReflectionRegistrationExecutor: Could not find SummonSynchronizedState #{evt.FightObjectProtecting}");
        // The guarded one needn't be a summon; any state with WithProtectable will do. The test
        // also fails for null, so an unknown number ends in the note below.
        if (ZepMain.BoardSynchronizedState!.Get(evt.FightObjectProtected) is WithProtectable state)
            state.FightObjectProtecting = guard;
        else
            Log.Info($"DamageReflectionRegistrationExecutor: Could not find SummonSynchronizedState #{evt.FightObjectProtected}");
    }
}

internal static class Summons
{
    /// <summary>Null, with an error in the log if there are words for it, when the summon isn't known.</summary>
    public static SummonSynchronizedState? Find(int id, string? error = null, string end = "")
    {
        // Asks for a summon only. The message is put together from error, number and end: words
        // ending in "#", the number 17 and "." give "#17." at its close.
        var summon = ZepMain.BoardSynchronizedState!.Get<SummonSynchronizedState>(id);
        if (summon == null && error != null)
            GameEventLogicExecutor.Miss($"{error}{id}{end}", id);
        return summon;
    }
}
