namespace Corvane.ZEP.Fights.Scripts.Targets;

// What an instruction can ask of a target. A target answers with nothing when what it stands for isn't there.

public interface IBaseTarget;

public interface IBaseTargetWithContext : IBaseTarget
{
    IScriptContext? GetContext(ScriptSequenceInstance run);
}

public interface IBaseTargetWithTarget : IBaseTarget
{
    Component? GetTarget(IScriptContext? context);
}

public interface IBaseTargetWithWorldPosition : IBaseTarget
{
    Vector3? GetWorldPosition(IScriptContext? context);
}

public interface IBaseTargetWithLocation : IBaseTarget
{
    /// <summary>Column, line and height, as the server counts.</summary>
    Vector3? GetLocation(IScriptContext? context);

    Vector2? GetCellLocation(IScriptContext? context) => GetLocation(context) is { } l ? new(l.X, l.Y) : null;
}

public interface IBaseTargetWithSortingLayerId : IBaseTarget
{
    /// <summary>0 for none.</summary>
    int GetSortingLayerId(IScriptContext? context);
}

/// <summary>
/// On what or where an instruction acts. It keeps only its settings and finds everything when it is asked, so the answer is that of
/// the moment.
/// </summary>
[Authored]
public abstract partial class BaseTarget : IBaseTarget
{
    private const string PREFIX = "Target";

    /// <summary>As "IsoObject", or with settings as "GodView(godTarget=ContextValue)".</summary>
    public static BaseTarget Parse(string text, IFormatProvider culture) => AuthoredText.Parse<BaseTarget>(PREFIX, text);
}

/// <summary>Several things, each with a context of its own.</summary>
[Authored]
public abstract partial class BaseMultipleTargets : IBaseTarget
{
    private const string PREFIX = "Target";

    public static BaseMultipleTargets Parse(string text, IFormatProvider culture) => AuthoredText.Parse<BaseMultipleTargets>(PREFIX, text);

    public abstract ScriptContext[] GetContexts(IScriptContext context);
}
