namespace Corvane.ZEP.Fights.Scripts;

/// <summary>Runs scripts; there as long as the board is.</summary>
public sealed partial class ScriptManager : Component
{
    /// <summary>A running fight is being rebuilt: everything is brought to its end at once.</summary>
    public static bool Reconnection { get; set; }

    /// <summary>Plays a script to its end; nothing without one.</summary>
    public IEnumerator ExecuteScript(ScriptSequence? script, ScriptContext context)
    {
        if (script == null)
            return BaseInstruction.Nothing;
        script.LoadData();
        var run = new ScriptSequenceInstance(script, context);
        return Reconnection ? run.ExecuteReconnection() : run.Execute();
    }

    /// <summary>The same beside whoever calls.</summary>
    public Routine StartScript(ScriptSequence? script, ScriptContext context)
    {
        if (script != null)
            return Run(ExecuteScript(script, context));
        EngineLog.Error("scriptSequence == null");
        return default;
    }

    protected override void WhenCreated() => ZepMain.ScriptManager = this;

    protected override void WhenStarted()
    {
        var scripts = ZepMain.FightObjectScriptDictionary;
        if (scripts != null)
            Run(Prepare(scripts));
    }

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.ScriptManager, this))
            ZepMain.ScriptManager = null;
    }

    // The board is still coming together meanwhile.
    private static IEnumerator Prepare(FightObjectScriptDictionary scripts)
    {
        foreach (var script in scripts.All)
        {
            script.Prepare();
            yield return null;
        }
    }
}
