/*
 * Shows on the board what status events have done to an object: silence, families, properties,
 * lasting effects and capacities. CreateScriptContext ties the event to the object's figure;
 * Execute, and Stop where there is one, then reads that context back with ContextOf, updates the
 * figure and plays the script that Book holds for the change. Families go another way: their
 * figure is looked up anew and no script is played. For silence, families and properties the model
 * is changed apart from this, in ExecuteImmediate and StopImmediate, so a missing figure costs the
 * picture but not the state.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.Common;
using static Corvane.ZEP.Fights.Executors.Shown;

namespace Corvane.ZEP.Fights.Executors;

// How it is seen that something is silenced, marked, or able to do something.

public sealed partial class FightObjectSilencedExecutor
{
    protected override ScriptContext? CreateScriptContext(FightObjectSilencedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(FightObjectSilencedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context)
            yield break;
        // The flag is set before the script is played, so the figure counts as silenced while the
        // script runs.
        if (context.IsoObject.Is(out FightObject? found))
            found.IsSilenced = true;
        yield return Play(Book.Get(FightObjectEventEffect.Silenced), context);
    }
}

public sealed partial class SummonFamiliesModifiedExecutor
{
    protected override ScriptContext? CreateScriptContext(SummonFamiliesModifiedEvent evt) => On<FightObject>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(SummonFamiliesModifiedEvent evt, GameEvent? parent) => Show(evt, evt.Added);
    protected override IEnumerator Stop(SummonFamiliesModifiedEvent evt, GameEvent? parent) => Show(evt, !evt.Added);

    /// <summary>
    /// Here adds is what is to be done, which differs from evt.Added when the effect ends: for an
    /// event with Added true, Execute passes true and the family is added, while Stop passes false
    /// and it is taken away again.
    /// </summary>
    private static IEnumerator Show(SummonFamiliesModifiedEvent evt, bool adds)
    {
        var summon = ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject);
        if (summon == null)
            yield break;
        if (adds)
            summon.AddFamily((SummonFamily)evt.FamilyId);
        else
            summon.RemoveFamily((SummonFamily)evt.FamilyId);
    }
}

public sealed partial class PropertyAppliedExecutor
{
    // A fighter can have it, too; then there is nothing to show on the board.
    protected override ScriptContext? CreateScriptContext(PropertyAppliedEvent evt) => Bearers.ContextFor(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(PropertyAppliedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out FightObject? found))
            yield break;
        var property = (SummonProperty)evt.Property;
        found.SetProperty(property);
        // This property also lifts the sickness that the figure shows by a flag of its own. Other
        // properties leave that flag alone, and so does RemoveProperty.
        if (property == SummonProperty.NoSummoningSickness && found.Is(out SummonController? summon))
            summon.HasSummoningSickness = false;
        yield return Play(Book.Get(property, added: true), context);
    }
}

public sealed partial class PropertyUnappliedExecutor
{
    protected override ScriptContext? CreateScriptContext(PropertyUnappliedEvent evt) => Bearers.ContextFor(evt, evt.ConcernedFightObject);

    /// <summary>
    /// Execute and Stop do the same here, unlike with families, where Stop reverses the change:
    /// either way the property is taken off and the script for its removal is played.
    /// </summary>
    protected override IEnumerator Execute(PropertyUnappliedEvent evt, GameEvent? parent) => RemoveProperty(evt);
    protected override IEnumerator Stop(PropertyUnappliedEvent evt, GameEvent? parent) => RemoveProperty(evt);

    private static IEnumerator RemoveProperty(PropertyUnappliedEvent evt)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out FightObject? found))
            yield break;
        found.UnsetProperty((SummonProperty)evt.Property);
        yield return Play(Book.Get((SummonProperty)evt.Property, added: false), context);
    }
}

public sealed partial class PersistentFxExecutor
{
    protected override ScriptContext? CreateScriptContext(PersistentFxEvent evt) => On<WithFxHandler>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(PersistentFxEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context)
            yield break;
        var effect = (FightObjectPersistentFxEffect)evt.Fx;
        // A card is attached to the figure if the event asks for a specific one and also names the
        // card instance it comes from. The effect's script below is played with or without it.
        if (evt.HasToDisplaySpecificCard && evt.RelatedCardInstance is { } card && context.IsoObject.Is(out FightObject? found))
            found.AttachPersistentFx(new(effect, card, (uint)evt.SpecificCardToDisplay));
        yield return Play(Book.Get(effect), context);
    }

    protected override IEnumerator Stop(PersistentFxEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context)
            yield break;
        var effect = (FightObjectPersistentFxEffect)evt.Fx;
        // Effects that came without a specific card attached nothing through Execute, hence the
        // test before detaching.
        if (context.IsoObject.Is(out FightObject? found) && found.AttachedPersistentFx != null)
            found.DetachPersistentFx(effect);
        // The script for the end of an effect is found under the effect's own value with
        // int.MinValue added as a bit. An effect with the value 3 is thus looked up as
        // -2147483645, and a new effect needs an entry under both values to be seen coming and
        // going.
        yield return Play(Book.Get(effect | (FightObjectPersistentFxEffect)int.MinValue), context);
    }
}

public sealed partial class NewTriggerableCapacityExecutor
{
    protected override ScriptContext? CreateScriptContext(NewTriggerableCapacityEvent evt)
        => ZepMain.GetFightObject<SummonController>(evt.ConcernedFightObject) is var summon && summon != null ? new ScriptContextIsoObject(evt, summon) : null;

    /// <summary>
    /// The script is null when the event names no trigger or when Triggers has no sign for it.
    /// </summary>
    protected override IEnumerator Execute(NewTriggerableCapacityEvent evt, GameEvent? parent)
        => Play(evt.TriggerId is { } trigger && Triggers.CapacityOf(trigger) is { } capacity ? Book.Get(capacity, added: true) : null,
            ContextOf<ScriptContextIsoObject>(evt));
}

public sealed partial class TriggerableCapacityEndedExecutor
{
    protected override ScriptContext? CreateScriptContext(TriggerableCapacityEndedEvent evt) => On<SummonController>(evt, evt.ConcernedFightObject);

    protected override IEnumerator Execute(TriggerableCapacityEndedEvent evt, GameEvent? parent)
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out SummonController? summon))
            yield break;
        // The end of a capacity is told by its unique number alone, so its type has to be read
        // from the summon's own list. A number that isn't there is logged and nothing is played; a
        // type without a sign passes silently.
        if (!summon.Capacities.TryGetCapacityType(evt.UniqueId, out var type))
            Log.Warning($"TriggerableCapacityEndedExecutor: could not find capacity #{evt.UniqueId} on summon named '{summon.Name}'.");
        else if (Triggers.CapacityOf(type) is { } capacity)
            yield return Play(Book.Get(capacity, added: false), context);
    }
}

/// <summary>
/// Both capacity executors ask here, so that a capacity ends with the same sign it began with. A
/// type that isn't listed gives null, and no script is then looked up in Book.
/// </summary>
internal static class Triggers
{
    /// <summary>The sign that tells what sets a creature's ability off.</summary>
    public static FightObjectCapacity? CapacityOf(TriggerableCapacityType type) => type switch
    {
        TriggerableCapacityType.OnSomething => FightObjectCapacity.Other,
        TriggerableCapacityType.OnDeath => FightObjectCapacity.Death,
        TriggerableCapacityType.OnDeathBlow => FightObjectCapacity.Finish,
        TriggerableCapacityType.OnHit => FightObjectCapacity.Counter,
        TriggerableCapacityType.WhenWounded => FightObjectCapacity.Wounded,
        _ => null,
    };
}
