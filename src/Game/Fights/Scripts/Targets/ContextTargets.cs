using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Scripts.Targets;

/// <summary>Places on the board, as the server counts and as they lie in the scene.</summary>
internal static class Cells
{
    public static Coords ToCoords(this Vector3 place) => new((int)place.X, (int)place.Y);

    public static Component? FightObjectAt(Coords cell) => ZepMain.Playground!.Board.GetFightObjectAt(cell).Value;

    /// <summary>The cell of the board at a place as the server counts; null off the board.</summary>
    public static BoardCell? CellAt(Vector2 place)
    {
        var board = ZepMain.Playground!.Board;
        return board.GetBoardCell(board.TranslateCellLocation(place));
    }

    /// <summary>As the server counts, in which only cells don't tell it themselves.</summary>
    public static Vector3? PlaceOf(Component? thing) => thing.Is(out StaticIsoObject? cell) ? new(BoardCellCollection.GetServerLocation(new(cell.LocalIsoPosition.X, cell.LocalIsoPosition.Y)), 0)
        : thing.Is(out IsoObject? found) ? found.LocalIsoPosition : null;
}

/// <summary>What the context is about: what stands in its cell, or its own target.</summary>
[Authored]
public sealed partial class TargetScriptContext : BaseTarget, IBaseTargetWithTarget, IBaseTargetWithLocation, IBaseTargetWithWorldPosition
{
    public Component? GetTarget(IScriptContext? context) => context switch
    {
        IScriptContextWithTargetCell c => Cells.FightObjectAt(c.TargetedCell.ToCoords()),
        IScriptContextWithTarget c => c.Target,
        _ => null,
    };

    public Vector3? GetLocation(IScriptContext? context) => context switch
    {
        IScriptContextWithTargetCell c => c.TargetedCell,
        IScriptContextWithIsoObject c => Cells.PlaceOf(c.IsoObject),
        _ => null,
    };

    public Vector3? GetWorldPosition(IScriptContext? context) => context switch
    {
        IScriptContextWithTargetCell c => IsoWorld.IsoToWorld(c.TargetedCell),
        // A portrait's own place is a corner of it.
        IScriptContextWithTarget c when c.Target.Is(out GodViewBase? god) => ZepMain.FrontGameUI!.GetGodPosition(god.FightSide) + god.OffsetFX,
        IScriptContextWithTarget c when c.Target is var target && target != null => target.Transform.Position,
        _ => null,
    };
}

/// <summary>The second thing that the context is about.</summary>
[Authored]
public sealed partial class TargetScriptContextSecondary : BaseTarget, IBaseTargetWithTarget, IBaseTargetWithLocation, IBaseTargetWithWorldPosition
{
    public Component? GetTarget(IScriptContext? context) => context switch
    {
        IScriptContextWithSecondaryTargetCell { SecondaryTargetedCell: { } cell } => Cells.FightObjectAt(cell.ToCoords()),
        IScriptContextWithSecondaryIsoObject and IScriptContextWithTarget c => c.Target,
        _ => null,
    };

    public Vector3? GetLocation(IScriptContext? context) => (context as IScriptContextWithSecondaryTargetCell)?.SecondaryTargetedCell;

    public Vector3? GetWorldPosition(IScriptContext? context)
    {
        if (context is IScriptContextWithSecondaryTargetCell { SecondaryTargetedCell: { } cell })
            return IsoWorld.IsoToWorld(cell);
        var target = GetTarget(context);
        return target == null ? null : target.Transform.Position;
    }
}

/// <summary>One of the objects that a context knows.</summary>
[Authored]
public abstract partial class TargetObject : BaseTarget, IBaseTargetWithContext, IBaseTargetWithTarget, IBaseTargetWithLocation, IBaseTargetWithWorldPosition
{
    public abstract IScriptContext? GetContext(ScriptSequenceInstance run);

    public abstract Component? GetTarget(IScriptContext? context);

    public virtual Vector3? GetLocation(IScriptContext? context) => Cells.PlaceOf(GetTarget(context));

    /// <summary>Where it stands now, not where its place in a cell would be.</summary>
    public virtual Vector3? GetWorldPosition(IScriptContext? context) => GetLocation(context) is { } place ? IsoWorld.IsoToWorld(place) : null;
}

[Authored]
public partial class TargetIsoObject : TargetObject
{
    public override IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithIsoObject>();

    public override Component? GetTarget(IScriptContext? context) => (context as IScriptContextWithTarget)?.Target;

    public override Vector3? GetWorldPosition(IScriptContext? context) => GetTarget(context).Is(out IsoObject? found) ? found.Position : null;
}

/// <summary>The cell that something is on its way to.</summary>
[Authored]
public sealed partial class TargetIsoObjectDestination : TargetIsoObject
{
    public override IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<ScriptContextIsoObjectMovement>();

    public override Vector3? GetLocation(IScriptContext? context) => (context as IScriptContextWithTargetCell)?.TargetedCell;
}

/// <summary>The other one of two.</summary>
[Authored]
public sealed partial class TargetSecondaryIsoObject : TargetObject
{
    public override IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithSecondaryIsoObject>();

    public override Component? GetTarget(IScriptContext? context) => (context as IScriptContextWithSecondaryIsoObject)?.SecondaryIsoObject;
}

/// <summary>Who did it.</summary>
[Authored]
public sealed partial class TargetSourceIsoObject : TargetObject
{
    public override IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithSourceIsoObject>();

    public override Component? GetTarget(IScriptContext? context) => (context as IScriptContextWithSourceIsoObject)?.SourceIsoObject;
}

/// <summary>What has just come onto the board in the context's cell, where something else may stand, too.</summary>
[Authored]
public sealed partial class TargetSpawned : TargetObject
{
    public override IScriptContext? GetContext(ScriptSequenceInstance run) => run.GetFirstContext<IScriptContextWithTargetCell>();

    public override Component? GetTarget(IScriptContext? context)
        => context?.Trigger is WithConcernedFightObject evt ? ZepMain.GetFightObject<FightObject>(evt.ConcernedFightObject) : null;

    /// <summary>The cell is known before anything stands there.</summary>
    public override Vector3? GetLocation(IScriptContext? context) => (context as IScriptContextWithTargetCell)?.TargetedCell;
}
