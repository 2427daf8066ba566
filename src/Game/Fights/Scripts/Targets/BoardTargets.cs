using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Scripts.Targets;

// Places that are named in the script. "Player" and "Allied" mean whose turn it is here.

internal static class Acting
{
    public static bool IsMine => ZepMain.FightInfo!.IsMyTurn;

    public static FightSide Side => IsMine ? FightSide.Allied : FightSide.Opponent;
}

/// <summary>A cell that is named in the script.</summary>
[Authored]
public abstract partial class TargetCell : BaseTarget, IBaseTargetWithTarget, IBaseTargetWithLocation, IBaseTargetWithWorldPosition
{
    [Authored] public int X { get; set; }
    [Authored] public int Y { get; set; }

    /// <summary>The cell as the local player sees the board.</summary>
    protected abstract Coords Seen { get; }

    public Component? GetTarget(IScriptContext? context) => Cells.FightObjectAt(Cell());

    public Vector3? GetLocation(IScriptContext? context) => Cell() is var cell ? new Vector3(cell.x, cell.y, 0) : null;

    public Vector3? GetWorldPosition(IScriptContext? context) => IsoWorld.StaticIsoToWorld(new(Seen.x, Seen.y, 0));

    private Coords Cell() => IsoWorld.Reversed ? IsoWorld.GetReversedCoords(Seen) : Seen;
}

/// <summary>A cell as the local player sees the board.</summary>
[Authored]
public sealed partial class TargetSpecificCell : TargetCell
{
    protected override Coords Seen => new(X, Y);
}

/// <summary>A cell as a side sees the board.</summary>
public sealed partial class TargetSideCell : TargetCell
{
    public enum CellSide { Player, Opponent }

    [Authored] public CellSide Side { get; set; }

    protected override Coords Seen => Side == CellSide.Player == Acting.IsMine ? new(X, Y) : IsoWorld.GetReversedCoords(new(X, Y));
}

/// <summary>A place in the column or the line of the context's cell.</summary>
[Authored]
public abstract partial class TargetAlong : BaseTarget, IBaseTargetWithLocation, IBaseTargetWithWorldPosition
{
    public Vector3? GetLocation(IScriptContext? context) => context is IScriptContextWithTargetCell c ? Along(c.TargetedCell) : null;

    public Vector3? GetWorldPosition(IScriptContext? context) => GetLocation(context) is { } place ? IsoWorld.IsoToWorld(place) : null;

    protected abstract Vector3 Along(Vector3 cell);
}

/// <summary>The middle of the cell's column, or a line beside it.</summary>
public sealed partial class TargetBoardColumn : TargetAlong
{
    [Authored] public int CenterOffset { get; set; }

    protected override Vector3 Along(Vector3 cell)
    {
        var blocked = ZepMain.BoardSynchronizedState!.BlockedRows;
        return cell with { Y = CenterOffset != 0 ? BoardHelper.GetCenterRow(Acting.Side, CenterOffset, blocked) : BoardHelper.GetCenterRow(blocked) };
    }
}

/// <summary>A column of the cell's line, counted from the relic of whose turn it is.</summary>
public sealed partial class TargetBoardLine : TargetAlong
{
    [Authored] public int Column { get; set; } = 1;

    protected override Vector3 Along(Vector3 cell) => cell with { X = BoardHelper.GetColumn(Acting.Side, Column) };
}

/// <summary>Whatever an event did something to.</summary>
public sealed partial class TargetAffectedFightObjects : BaseMultipleTargets
{
    [Authored] public EventType EventType { get; set; }

    public override ScriptContext[] GetContexts(IScriptContext context)
    {
        var found = new List<ScriptContext>();
        if (context.Trigger == null)
            return [];
        foreach (var evt in GameEventLogicExecutor.Hierarchy.GetTriggeredEvents(context.Trigger, e => e.EventType == EventType))
        {
            if (evt is WithAttackerDefender fight)
            {
                Add(evt, fight.Attacker);
                Add(evt, fight.Defender);
            }
            else if (evt is WithConcernedFightObject one)
            {
                Add(evt, one.ConcernedFightObject);
            }
        }
        return [.. found];

        void Add(GameEvent evt, int id)
        {
            var thing = ZepMain.GetFightObject<FightObject>(id);
            if (thing != null)
                found.Add(new ScriptContextIsoObject(evt, thing));
        }
    }
}

/// <summary>The creatures of a family on a side.</summary>
public sealed partial class TargetSpecificFightObjects : BaseMultipleTargets
{
    [Authored] public FightSide Side { get; set; } = FightSide.Allied;
    [Authored] public SummonFamily Family { get; set; }

    public override ScriptContext[] GetContexts(IScriptContext context)
        => [.. ZepMain.Playground!.Board.GetFightObjects(Acting.IsMine ? Side : Side.Swap(), Family).Select(o => new ScriptContextIsoObject(context.Trigger, o))];
}
