using Corvane.ZEP.Fights.Scripts.Targets;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>
/// A step of a script. One that lacks what it needs says so in a line of the log and ends without effect; the script goes on.
/// </summary>
[Authored]
public abstract partial class BaseInstruction
{
    /// <summary>For steps that are over at once.</summary>
    public static IEnumerator Nothing { get; } = Array.Empty<object>().GetEnumerator();

    public abstract IEnumerator Execute(ScriptSequenceInstance run);

    /// <summary>Leaves what would be there after the step, without showing how it came.</summary>
    public virtual IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Nothing;

    /// <summary>The context that a target reads: one that it finds itself, or the nearest of a kind.</summary>
    protected static IScriptContext? GetContext<T>(ScriptSequenceInstance run, BaseTarget? target) where T : class, IScriptContext
    {
        if (target is not IBaseTargetWithContext own)
            return run.GetFirstContext<T>();
        var found = own.GetContext(run);
        if (found == null)
            EngineLog.Warning($"Could not find target context in sequence named '{run.Data.Name}'.");
        return found;
    }

    protected void Warn(ScriptSequenceInstance run, string problem) => Warn(GetType().Name, run, problem);

    protected static void Warn(string who, ScriptSequenceInstance run, string problem)
        => EngineLog.Warning($"{who}: {problem} in sequence named '{run.Data.Name}'.");

    /// <summary>Plays steps one after the other.</summary>
    protected static IEnumerator Play(List<BaseInstruction> steps, ScriptSequenceInstance run)
    {
        int count = steps.Count;
        for (int i = 0; i < count; i++)
            yield return steps[i].Execute(run);
    }
}
