/*
 * Puts signs of abilities on a figure's icon container and takes them off again. The shared Do
 * finds the context and its target, checks that the target can hold icons, and passes the
 * container with the triggering event to Change. The two subclasses choose the container's method
 * by the type of that event. Change answers false only for an event it has no case for, and Do
 * turns that into a warning. Everything happens at once, so the script never waits here.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts.Targets;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>A sign of what something can do comes or goes; the event tells which.</summary>
[Authored]
public abstract partial class CapacityInstruction : ObjectInstruction
{
    /// <summary>
    /// Icons are lasting state and not a passing effect, so a reconnecting player needs the same
    /// change made again.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);

    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
    {
        // The context serves twice: the target is resolved against it, and its trigger is what
        // Change looks at.
        var context = GetContext<IScriptContextWithTarget>(run, Target);
        if (context != null && target.GetTarget(context).Is(out BoardObjectWithCapacityContainer? holder))
        {
            // A holder without a container is passed over without a warning.
            var icons = holder.Capacities;
            if (icons != null && !Change(run, holder, icons, context.Trigger))
                Warn(run, $"Context trigger {context.Trigger} is not handled");
        }
        else if (context == null || IsTold)
        {
            // A missing context is reported in both subclasses, a target of another kind only
            // where IsTold is true.
            Warn(run, "Context target is not a SummonController");
        }
        return Nothing;
    }

    /// <summary>It is worth a line in the log that there is nothing to show it on.</summary>
    protected abstract bool IsTold { get; }

    /// <summary>False when the event is about something else.</summary>
    protected abstract bool Change(ScriptSequenceInstance run, BoardObjectWithCapacityContainer holder, SummonCapacitiesContainer icons, GameEvent? trigger);
}

public sealed partial class InstructionSummonCapacityAdd : CapacityInstruction
{
    /// <summary>
    /// For holders other than an OvrinView, which take the prefab below; there is no falling back
    /// from one to the other.
    /// </summary>
    [Authored] public PrefabName? Prefab { get; set; }
    [Authored] public PrefabName? PrefabForOvrin { get; set; }

    protected override bool IsTold => true;

    /// <summary>
    /// Missing prefabs also give true: they have had their own warning, and false would make Do
    /// blame the trigger as well.
    /// </summary>
    protected override bool Change(ScriptSequenceInstance run, BoardObjectWithCapacityContainer holder, SummonCapacitiesContainer icons, GameEvent? trigger)
    {
        var name = holder.Is(out OvrinView? _) ? PrefabForOvrin : Prefab;
        if (string.IsNullOrEmpty(name))
        {
            Warn(run, "No prefab set");
            return true;
        }
        // The name is looked up in the sequence's own data, so a name that is set can still lead
        // to nothing.
        var icon = run.Data.GetPrefab(name);
        if (icon == null)
        {
            EngineLog.Warning($"InstructionSummonCapacityAdd: Prefab set in sequence named '{run.Data.Name}' is null.");
            return true;
        }
        switch (trigger)
        {
            // Matches only with a TriggerId; without one the event falls to the default and counts
            // as not handled. The UniqueId is what the removing step later passes to take off this
            // very icon.
            case NewTriggerableCapacityEvent { TriggerId: { } kind } added:
                icons.Add(added.UniqueId, kind, icon);
                return true;
            case ResistanceEvent:
                icons.AddResistance(icon);
                return true;
            // One event type has two sides. With FightObjectProtecting 7, holder 7 gets the body
            // guard sign and holder 3 the protection sign. The case with the condition has to
            // stand first, as the one below takes the rest.
            case DamageReflectionRegistrationEvent guard when guard.FightObjectProtecting == holder.Id:
                icons.AddBodyGuard(icon);
                return true;
            case DamageReflectionRegistrationEvent:
                icons.AddProtection(icon);
                return true;
            case FightObjectSilencedEvent:
                icons.AddSilenced(icon);
                return true;
            case SetHitLimitEvent:
                icons.AddHitLimit(icon);
                return true;
            default:
                return false;
        }
    }
}

[Authored]
public sealed partial class InstructionSummonCapacityRemove : CapacityInstruction
{
    /// <summary>
    /// Where no icons can be, there are none to take off, so another kind of target is no news.
    /// </summary>
    protected override bool IsTold => false;

    /// <summary>
    /// Needs no prefab, so it goes straight to the event. Kinds without a UniqueId are removed by
    /// kind alone.
    /// </summary>
    protected override bool Change(ScriptSequenceInstance run, BoardObjectWithCapacityContainer holder, SummonCapacitiesContainer icons, GameEvent? trigger)
    {
        switch (trigger)
        {
            case TriggerableCapacityEndedEvent ended:
                icons.Remove(ended.UniqueId);
                return true;
            case ResistanceEvent:
                icons.RemoveResistance();
                return true;
            // The same test as when adding, so protector and protected each lose the sign they
            // were given.
            case DamageReflectionRegistrationEvent guard when guard.FightObjectProtecting == holder.Id:
                icons.RemoveBodyGuard();
                return true;
            case DamageReflectionRegistrationEvent:
                icons.RemoveProtection();
                return true;
            case SetHitLimitEvent:
                icons.RemoveHitLimit();
                return true;
            default:
                return false;
        }
    }
}
