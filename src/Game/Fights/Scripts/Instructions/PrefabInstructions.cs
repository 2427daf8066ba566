using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts.Targets;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>
/// Puts a copy of one of the script's templates into the fight. Nobody finds it again: it ends by itself, or with what it was put under.
/// </summary>
[Authored]
public abstract partial class PlacePrefab : BaseInstruction
{
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();

    /// <summary>What the script calls the template.</summary>
    [Authored] public PrefabName? Prefab { get; set; }
    [Authored] public Vector3 Offset { get; set; }
    [Authored] public Vector3 Scale { get; set; } = Vector3.One;
    [Authored] public bool OverrideOpponentScale { get; set; }
    [Authored] public Vector3 OverriddenOpponentScale { get; set; } = Vector3.One;

    /// <summary>Seconds that the script waits afterwards.</summary>
    [Authored] public DynamicFloat Wait { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (Place(run) && Wait.GetValue(run) is > 0 and var seconds)
            yield return Waitable.Seconds(seconds);
    }

    /// <summary>Whether a thing belongs to the opponent; for all else it goes by whose turn it is.</summary>
    protected static bool IsOpponent(BaseTarget target, IScriptContext? context)
        => target is IBaseTargetWithTarget one && one.GetTarget(context).Is(out TeamMembership? member) && member.FightSide == FightSide.Opponent
            || !ZepMain.FightInfo!.IsMyTurn;

    /// <summary>False when the script has nothing to wait for.</summary>
    protected abstract bool Place(ScriptSequenceInstance run);

    /// <summary>What is done with the copy before its first frame; null when there is nothing to show.</summary>
    protected virtual Action<SceneObject>? Prepare(ScriptSequenceInstance run) => static _ => { };

    protected SceneObject? FindPrefab(ScriptSequenceInstance run)
    {
        if (string.IsNullOrEmpty(Prefab))
        {
            Warn(run, "No prefab set");
            return null;
        }
        var template = run.Data.GetPrefab(Prefab);
        if (template == null)
            EngineLog.Warning($"{GetType().Name}: Prefab set in sequence named '{run.Data.Name}' is null.");
        return template;
    }

    protected Vector3 ScaleFor(IScriptContext? context) => OverrideOpponentScale && IsOpponent(Target, context) ? OverriddenOpponentScale : Scale;
}

/// <summary>At a place of the scene.</summary>
[Authored]
public abstract partial class PlacePrefabInWorld : PlacePrefab
{
    protected override bool Place(ScriptSequenceInstance run)
    {
        if (Target is not IBaseTargetWithWorldPosition placed)
        {
            Warn(run, "Target doesn't handle world positions");
            return false;
        }
        var template = FindPrefab(run);
        if (template == null)
            return false;
        var context = FindContext(run);
        if (placed.GetWorldPosition(context) is not { } position)
        {
            Warn(run, "Context doesn't have a position");
            return false;
        }
        if (Prepare(run) is not { } prepare)
            return false;
        InstructionPrefab.Instantiate(Target, Offset, ScaleFor(context), context, template, position, prepare);
        return true;
    }

    protected virtual IScriptContext? FindContext(ScriptSequenceInstance run) => GetContext<IScriptContextWithTargetCell>(run, Target);
}

/// <summary>In a cell of the board, with which it rises and sinks.</summary>
[Authored]
public abstract partial class PlacePrefabInBoard : PlacePrefab
{
    protected override bool Place(ScriptSequenceInstance run)
    {
        if (Target is not IBaseTargetWithLocation placed)
        {
            Warn(run, "Target doesn't handle cell positions");
            return false;
        }
        var template = FindPrefab(run);
        if (template == null)
            return false;
        var context = FindContext(run);
        if (placed.GetLocation(context) is not { } location)
        {
            Warn(run, "Context doesn't have a cell position");
            return false;
        }
        if (Prepare(run) is not { } prepare)
            return false;
        InstructionPrefabInBoard.Instantiate(template, location.ToCoords(), Offset, ScaleFor(context), prepare, LayerFor(context));
        return true;
    }

    protected virtual IScriptContext? FindContext(ScriptSequenceInstance run) => GetContext<IScriptContextWithTargetCell>(run, Target);

    /// <summary>0 leaves it to the cell.</summary>
    protected virtual int LayerFor(IScriptContext? context) => 0;
}

public sealed partial class InstructionPrefab : PlacePrefabInWorld
{
    /// <summary>Copies a template to a place of the scene; its own place is added.</summary>
    /// <param name="sortingLayer">0 leaves the template's.</param>
    public static SceneObject Instantiate(SceneObject template, Vector3 position, Vector3 scale, int sortingLayer, Action<SceneObject>? prepare)
    {
        var made = template.Copy();
        made.Transform.LocalPosition += position;
        made.Transform.LocalScale *= scale;
        made.Transform.SetParent(ZepMain.Playground!.InstantiationTransform, keepWorld: true);
        SetSortingLayer(made, sortingLayer);
        prepare?.Invoke(made);
        return made;
    }

    /// <summary>The same on the layer of a target that has one.</summary>
    public static SceneObject Instantiate(BaseTarget target, Vector3 offset, Vector3 scale, IScriptContext? context, SceneObject template, Vector3 position,
        Action<SceneObject>? prepare)
        => Instantiate(template, position + offset * scale, scale, target is IBaseTargetWithSortingLayerId layer ? layer.GetSortingLayerId(context) : 0, prepare);

    internal static void SetSortingLayer(SceneObject made, int layer)
    {
        if (layer == 0)
            return;
        var renderers = new List<Renderer>();
        made.AllBelow(renderers, inactive: true);
        foreach (var renderer in renderers)
            renderer.SortingLayer = layer;
    }

    protected override IScriptContext? FindContext(ScriptSequenceInstance run) => GetContext<IScriptContextWithTarget>(run, Target);
}

public sealed partial class InstructionPrefabInBoard : PlacePrefabInBoard
{
    [Authored] public bool OverrideLayerId { get; set; }
    [Authored] public MatchPrefabsFactory.Layer OverriddenLayerId { get; set; }
    [Authored] public bool OverrideOpponentLayerId { get; set; }
    [Authored] public MatchPrefabsFactory.Layer OverriddenOpponentLayerId { get; set; }

    /// <summary>Copies a template into a cell, in whose frame the offset counts; null, with a warning, off the board.</summary>
    /// <param name="sortingLayer">0 leaves it to the cell.</param>
    public static SceneObject? Instantiate(SceneObject template, Coords cell, Vector3 offset, Vector3 scale, Action<SceneObject>? prepare, int sortingLayer)
    {
        var found = ZepMain.Playground!.Board.GetBoardCell(cell);
        if (found == null)
        {
            EngineLog.Warning($"InstructionPrefabInBoard: Could not find board cell at coords {cell}.");
            return null;
        }
        var made = template.Copy(found.Transform);
        made.Transform.LocalPosition += offset * scale;
        made.Transform.LocalScale *= scale;
        InstructionPrefab.SetSortingLayer(made, sortingLayer != 0 ? sortingLayer : found.IsoObject.SortingLayerId);
        prepare?.Invoke(made);
        return made;
    }

    public static SceneObject? Instantiate(SceneObject template, Coords cell, Vector3 offset, Action<SceneObject>? prepare = null, int sortingLayer = 0)
        => Instantiate(template, cell, offset, Vector3.One, prepare, sortingLayer);

    protected override int LayerFor(IScriptContext? context)
    {
        if (!OverrideLayerId && !OverrideOpponentLayerId)
            return 0;
        var (isForced, layer) = IsOpponent(Target, context) ? (OverrideOpponentLayerId, OverriddenOpponentLayerId) : (OverrideLayerId, OverriddenLayerId);
        return isForced ? ZepMain.MatchPrefabsFactory!.GetSortingLayerId(layer) : 0;
    }
}

/// <summary>
/// Lets a copy of a template fly in an arc from one place to another; the script waits for it to arrive. Between neighbouring cells
/// nothing flies, so that blows from near and far share a script. A <see cref="Tie"/> is drawn between the two instead, however near.
/// </summary>
public sealed partial class InstructionPrefabBetween : PlacePrefabInWorld
{
    // Two cells that touch, also over a corner.
    private const float NEAR = 1.5f;

    // What the copy draws behind itself is still seen after it has arrived.
    private const float TRAIL = 0.25f;

    [Authored] public BaseTarget From { get; set; } = new TargetSourceIsoObject();

    /// <summary>In seconds.</summary>
    [Authored] public float Duration { get; set; } = 0.12f;

    /// <summary>How high it rises over the straight way.</summary>
    [Authored] public float Height { get; set; } = 1;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (FindStart(run) is not { } start || FindPrefab(run) is var template && template == null)
            yield break;
        var context = FindContext(run);
        var thread = template.Get<Tie>();
        if (Target is not IBaseTargetWithWorldPosition placed || placed.GetWorldPosition(context) is not { } end || (thread == null && IsNear(run, context)))
            yield break;
        (start, end) = (start + Offset, end + Offset);
        if (thread != null)
        {
            var drawn = InstructionPrefab.Instantiate(template, start, Scale, 0, null).Get<Tie>()!;
            Tween.Value(drawn.SceneObject, 0, 1, Duration, t => drawn.Span(start, end, t));
            yield return Waitable.Seconds(Duration);
            yield break;
        }
        var flying = InstructionPrefab.Instantiate(template, start, Scale, 0, null);
        Tween.Value(flying, 0, 1, Duration, t => flying.Transform.Position = Vector3.Lerp(start, end, t) + new Vector3(0, 4 * Height * t * (1 - t), 0),
            new() { Done = () => Tween.Call(flying, TRAIL, () => flying.Destroy()) });
        yield return Waitable.Seconds(Duration);
    }

    protected override IScriptContext? FindContext(ScriptSequenceInstance run)
        => Target is IBaseTargetWithContext ? GetContext<IScriptContextWithTarget>(run, Target) : Nearest(run);

    private Vector3? FindStart(ScriptSequenceInstance run)
        => From is IBaseTargetWithWorldPosition from ? from.GetWorldPosition(ContextOf(run)) : null;

    private IScriptContext? ContextOf(ScriptSequenceInstance run)
        => From is IBaseTargetWithContext own ? own.GetContext(run) : Nearest(run);

    /// <summary>A card is aimed at a cell, a blow at a thing.</summary>
    private static ScriptContext? Nearest(ScriptSequenceInstance run)
    {
        var context = run.Context;
        while (context is not (null or IScriptContextWithTargetCell or IScriptContextWithTarget))
            context = context.Parent;
        return context;
    }

    private bool IsNear(ScriptSequenceInstance run, IScriptContext? context)
        => From is IBaseTargetWithLocation from && Target is IBaseTargetWithLocation to && from.GetLocation(ContextOf(run)) is { } start
            && to.GetLocation(context) is { } end && Vector3.Distance(start, end) < NEAR;
}
