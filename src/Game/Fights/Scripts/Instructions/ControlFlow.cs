using Corvane.ZEP.Fights.Scripts.Targets;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

// What gives a script its structure. The steps inside play in the same run, so they know the same things.

/// <summary>A step that depends on conditions; without any it always plays.</summary>
[Authored]
public abstract partial class ConditionalInstruction : BaseInstruction
{
    [Authored] public List<BaseScriptCondition> Conditions { get; set; } = [];

    protected bool CheckConditions(ScriptSequenceInstance run) => Conditions.TrueForAll(c => c.IsValid(run));
}

/// <summary>Steps that play if all conditions hold.</summary>
public sealed partial class InstructionGroup : ConditionalInstruction
{
    [Authored] public List<BaseInstruction> Instructions { get; set; } = [];

    public override IEnumerator Execute(ScriptSequenceInstance run) => CheckConditions(run) ? Play(Instructions, run) : Nothing;

    // What the conditions asked for is long gone.
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run)
    {
        foreach (var step in Instructions.ToArray())
            yield return step.ExecuteReconnection(run);
    }
}

/// <summary>The one or the other.</summary>
public sealed partial class InstructionBranch : BaseInstruction
{
    [Authored] public List<BaseScriptCondition> Conditions { get; set; } = [];
    [Authored] public List<BaseInstruction> If { get; set; } = [];
    [Authored] public List<BaseInstruction> Else { get; set; } = [];

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (Conditions.Count > 0)
            return Play(Conditions.TrueForAll(c => c.IsValid(run)) ? If : Else, run);
        EngineLog.Warning($"InstructionBranching: no condition set in '{run.Data.Name}'.");
        return Nothing;
    }

    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run) => Execute(run);
}

/// <summary>Steps that begin together; it ends with the last.</summary>
public sealed partial class InstructionExecuteInParallel : BaseInstruction
{
    [Authored] public List<BaseInstruction> Instructions { get; set; } = [];

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var together = new Together();
        foreach (var step in Instructions)
            together.Start(() => step.Execute(run));
        do
            yield return null;
        while (together.Running);
    }
}

public sealed partial class InstructionWait : BaseInstruction
{
    /// <summary>In seconds.</summary>
    [Authored] public DynamicFloat Delay { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        yield return Waitable.Seconds(Delay.GetValue(run));
    }
}

/// <summary>Waits until all conditions hold.</summary>
public sealed partial class InstructionWaitConditions : ConditionalInstruction
{
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        while (!CheckConditions(run))
            yield return null;
    }
}

/// <summary>Plays another script, which the script calls by a name, about the same thing.</summary>
public sealed partial class InstructionExecuteScript : BaseInstruction
{
    [Authored] public ScriptName? Script { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (string.IsNullOrEmpty(Script))
        {
            EngineLog.Warning($"InstructionExecuteScript: No Script set in sequence named '{run.Data.Name}'.");
            return Nothing;
        }
        var script = run.Data.GetScriptSequence(Script);
        if (script != null)
            return ZepMain.ScriptManager!.ExecuteScript(script, run.Context);
        EngineLog.Warning($"InstructionExecuteScript: Script set in sequence named '{run.Data.Name}' is null.");
        return Nothing;
    }
}

/// <summary>Plays steps for each of several things, as if the script were about that one.</summary>
public sealed partial class InstructionMultipleTargets : BaseInstruction
{
    public enum ExecutionMode
    {
        /// <summary>Each at its own pace.</summary>
        Parallel,
        /// <summary>Nobody begins a step before all have ended the last.</summary>
        Sequential,
    }

    [Authored] public ExecutionMode Mode { get; set; }
    [Authored] public BaseMultipleTargets Targets { get; set; } = new TargetSpecificFightObjects();
    [Authored] public List<BaseInstruction> Instructions { get; set; } = [];

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var runs = Targets.GetContexts(run.Context).Select(c => new ScriptSequenceInstance(run.Data, c)).ToList();
        var together = new Together();
        if (Mode == ExecutionMode.Parallel)
        {
            foreach (var own in runs)
                together.Start(() => Play(Instructions, own));
            while (together.Running)
                yield return null;
        }
        else if (Mode == ExecutionMode.Sequential && runs.Count > 0)
        {
            foreach (var step in Instructions)
            {
                foreach (var own in runs)
                    together.Start(() => step.Execute(own));
                while (together.Running)
                    yield return null;
            }
        }
    }
}

/// <summary>Routines that run beside each other, and go on when whoever waits for them is stopped.</summary>
internal sealed class Together
{
    private int m_running;

    public bool Running => m_running > 0;

    /// <param name="steps">Asking for them may fail like the steps themselves.</param>
    public void Start(Func<IEnumerator> steps) => GameSingleton.Instance.Run(Count(steps));

    private IEnumerator Count(Func<IEnumerator> steps)
    {
        m_running++;
        try
        {
            yield return steps();
        }
        finally
        {
            m_running--;
        }
    }
}
