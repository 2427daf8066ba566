/*
 * Changes the one thing that a step's Target points at: hangs or removes an effect, destroys it,
 * switches it on or off, or tints it. Execute checks that Target can give a single thing and
 * passes it to Do, which calls Find with the kind of context it needs. When nothing suitable is
 * found, a warning is logged and the thing is left alone. Attach and detach work as a pair that is
 * joined only by the holder and the value of FxKey. A tint with a duration is the one change here
 * that keeps the script waiting over frames.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Scripts.Targets;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>A step that does something to one thing, at once.</summary>
[Authored]
public abstract partial class ObjectInstruction : BaseInstruction
{
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // Not every BaseTarget can give a single thing, so the kind is checked at run time, before
        // Do is called.
        if (Target is IBaseTargetWithTarget target)
            return Do(run, target);
        Warn(run, "Target doesn't handle targets");
        return Nothing;
    }

    protected abstract IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target);

    /// <summary>
    /// T chooses which kind of context is searched for, and so which thing is found. The result may
    /// be null, which callers have to handle.
    /// </summary>
    protected Component? Find<T>(ScriptSequenceInstance run, IBaseTargetWithTarget target) where T : class, IScriptContext
        => target.GetTarget(GetContext<T>(run, Target));
}

/// <summary>Hangs an effect on something, where it stays until it is taken off by the same key.</summary>
public sealed partial class InstructionPrefabAttach : ObjectInstruction
{
    [Authored] public PrefabName? Prefab { get; set; }
    [Authored] public DynamicFxKey FxKey { get; set; } = new FxKeySummonProperty();

    /// <summary>
    /// An attached effect outlasts its step, so a reconnection hangs it on again by the usual path.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);

    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
    {
        // Both lookups come first, so that the chain below can name the earliest cause: no name,
        // then no prefab for the name, then no FightObjectFx on it. In another order an unset name
        // would be reported as a null prefab.
        var template = string.IsNullOrEmpty(Prefab) ? null : run.Data.GetPrefab(Prefab);
        var effect = template == null ? null : template.Get<FightObjectFx>();
        if (string.IsNullOrEmpty(Prefab))
            Warn(run, "No prefab set");
        else if (template == null)
            EngineLog.Warning($"InstructionPrefabAttach: Prefab set in sequence named '{run.Data.Name}' is null.");
        else if (effect == null)
            EngineLog.Warning($"InstructionPrefabAttach: Prefab set in sequence named '{run.Data.Name}' does not hold a FightObjectFx component.");
        else if (Find<IScriptContextWithTarget>(run, target).Is(out WithFxHandler? holder))
            holder.AttachFx(FxKey.GetValue(run.Data), effect);
        else
            Warn(run, "Could not find a target or it doesn't implement WithFxHandler");
        return Nothing;
    }
}

public sealed partial class InstructionPrefabDetach : ObjectInstruction
{
    /// <summary>
    /// Has to give the same value as the key of the attaching step, or that effect stays. Both
    /// steps start out with FxKeySummonProperty.
    /// </summary>
    [Authored] public DynamicFxKey FxKey { get; set; } = new FxKeySummonProperty();

    /// <summary>
    /// Replayed like the attaching step; otherwise an effect hung on again during reconnection
    /// would stay.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);

    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
    {
        if (Find<IScriptContextWithTarget>(run, target).Is(out WithFxHandler? holder))
            holder.RemoveFx(FxKey.GetValue(run.Data));
        else
            Warn(run, "Could not find a target or it doesn't implement WithFxHandler");
        return Nothing;
    }
}

/// <summary>Takes something out of the scene. A relic leaves its ruin and only loses what hangs on it.</summary>
[Authored]
public sealed partial class InstructionDestroyObject : ObjectInstruction
{
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);

    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
    {
        var found = Find<IScriptContextWithTargetCell>(run, target);
        if (found == null)
            Warn(run, "Could not find a context with target");
        else if (found.Is(out OvrinView? relic))
            relic.ClearFxHandler();
        else
            found.SceneObject.Destroy();
        return Nothing;
    }
}

public sealed partial class InstructionSetObjectActive : ObjectInstruction
{
    [Authored] public bool Active { get; set; }

    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
    {
        var found = Find<IScriptContextWithTargetCell>(run, target);
        // Only a missing target is reported; whatever is found takes the value of Active, whether
        // or not it already had it.
        if (found == null)
            Warn(run, "Could not find a context with a target");
        else
            found.SceneObject.Active = Active;
        return Nothing;
    }
}

/// <summary>Tints something, at once or in some seconds.</summary>
[Authored]
public abstract partial class SetColorInstruction : ObjectInstruction
{
    [Authored] public Colour Color { get; set; }
    /// <summary>
    /// Zero or less sets the colour at once.
    /// </summary>
    [Authored] public float Duration { get; set; }

    /// <summary>
    /// Takes the usual path; Tint itself sees the reconnection and leaves out the tween.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);

    /// <summary>
    /// T is the kind of view that can take the colour, and the last parameter only names it in the
    /// log. A missing thing and a thing of the wrong kind are reported apart.
    /// </summary>
    protected IEnumerator Tint<T>(ScriptSequenceInstance run, Component? found, string called) where T : class, WithColorModifier
    {
        if (found == null)
        {
            Warn(run, "Could not find a context with a target");
            yield break;
        }
        if (!found.Is(out T? view))
        {
            EngineLog.Warning($"{GetType().Name}: Context in sequence named '{run.Data.Name}' doesn't target a {called}.");
            yield break;
        }
        // In a reconnection only the end counts, so a tint of 2 seconds also gets its final colour
        // at once.
        if (Duration <= 0 || ScriptManager.Reconnection)
        {
            view.ColorModifier = Color;
            yield break;
        }
        // The starting colour is kept before the tween writes to the view. Reading it anew in each
        // step would blend from a colour already changed; this way t = 0.25 is a quarter of the
        // way from the first colour.
        var (from, to) = (view.ColorModifier, Color);
        int tween = Tween.Value(found.SceneObject, 0, 1, Duration, t => view.ColorModifier = Colour.Lerp(from, to, t));
        // Asks once per frame, so the script goes on only when the tween no longer runs.
        while (Tween.Running(tween))
            yield return null;
    }
}

[Authored]
public sealed partial class InstructionSetSummonColor : SetColorInstruction
{
    /// <summary>
    /// The summon comes from a context with an iso object, while the Ovrin step below asks for one
    /// with a target cell.
    /// </summary>
    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
        => Tint<SummonController>(run, Find<IScriptContextWithIsoObject>(run, target), "Summon");
}

[Authored]
public sealed partial class InstructionSetOvrinColor : SetColorInstruction
{
    protected override IEnumerator Do(ScriptSequenceInstance run, IBaseTargetWithTarget target)
        => Tint<OvrinView>(run, Find<IScriptContextWithTargetCell>(run, target), "Ovrin");
}
