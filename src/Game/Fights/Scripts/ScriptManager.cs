using System.Collections;
using System.Numerics;
using com.corvane.zep.data;
using Engine;

namespace Corvane.ZEP.Fights.Scripts;

/// <summary>A written sequence of what is seen and heard.</summary>
public sealed partial class ScriptSequence : DataAsset;

/// <summary>What a script is about.</summary>
public abstract class ScriptContext;

/// <summary>A relic that is about to appear.</summary>
public sealed class ScriptContextOvrinSpawn(int id, OvrinType type, Vector3 position, bool isMine, int life, int damageBoost) : ScriptContext
{
    public int Id { get; } = id;
    public OvrinType Type { get; } = type;
    public Vector3 Position { get; } = position;
    public bool IsMine { get; } = isMine;
    public int Life { get; } = life;
    public int DamageBoost { get; } = damageBoost;
}

/// <summary>Runs scripts; there as long as the board is.</summary>
public sealed partial class ScriptManager : Component
{
    /// <summary>A running fight is being rebuilt: everything is brought to its end at once.</summary>
    public static bool Reconnection { get; set; }

    /// <summary>Plays a script to its end; nothing without one.</summary>
    public IEnumerator ExecuteScript(ScriptSequence? script, ScriptContext context)
    {
        yield break;
    }

    /// <summary>The same beside whoever calls.</summary>
    public Routine StartScript(ScriptSequence? script, ScriptContext context) => Run(ExecuteScript(script, context));

    protected override void WhenCreated() => ZepMain.ScriptManager = this;

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(ZepMain.ScriptManager, this))
            ZepMain.ScriptManager = null;
    }
}
