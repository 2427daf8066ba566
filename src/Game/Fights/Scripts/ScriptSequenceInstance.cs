using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>One run of a script.</summary>
public sealed class ScriptSequenceInstance
{
    // When the whole group of events would be given up, the step is instead, so that what follows it still happens.
    private static readonly Func<bool> s_isStuck = () => GameEventLogicExecutor.IsExecuting && GameEventLogicExecutor.Current.IsAboutToTimeOut;

    public ScriptSequenceInstance(ScriptSequence data, ScriptContext context)
    {
        (Data, Context) = (data, context);
        context.Sequence = this;
    }

    public ScriptSequence Data { get; }
    public ScriptContext Context { get; set; }

    public static implicit operator ScriptSequence(ScriptSequenceInstance run) => run.Data;

    public IEnumerator Execute() => Run(isReconnection: false);
    public IEnumerator ExecuteReconnection() => Run(isReconnection: true);

    /// <summary>The nearest context of a kind, from the run's own upwards.</summary>
    public T? GetFirstContext<T>() where T : class, IScriptContext
    {
        for (var context = Context; context != null; context = context.Parent)
        {
            if (context is T found)
                return found;
        }
        return null;
    }

    /// <inheritdoc cref="GetFirstContext"/>
    public T? GetFirstContextWithType<T>() where T : class, IScriptContext => GetFirstContext<T>();

    /// <summary>The nearest context whose trigger is of a kind.</summary>
    public ScriptContext? GetFirstContextWithEvent<T>() where T : GameEvent
    {
        var context = Context;
        while (context != null && context.Trigger is not T)
            context = context.Parent;
        return context;
    }

    /// <summary>For the line in the log when a step fails.</summary>
    public override string ToString() => $"A step of the script '{Data.Name}'";

    private IEnumerator Run(bool isReconnection)
    {
        if (Data.Data?.Sequence is not { } steps)
            yield break;
        int count = steps.Count;
        for (int i = 0; i < count; i++)
        {
            yield return Routine.Safe(Step(steps[i], isReconnection), this, s_isStuck);
            GameEventLogicExecutor.Current.ResetExecutionTimeout();
        }
    }

    // Asking for the routine may fail as well as running it.
    private IEnumerator Step(BaseInstruction step, bool isReconnection)
    {
        yield return isReconnection ? step.ExecuteReconnection(this) : step.Execute(this);
    }
}
