/*
 * Starts height movements of board cells, singly, in named shapes or along a row, and can make the
 * script wait for them. Execute is shared: it calls the subclass's Start, which finds the cell and
 * the movement, sets them going on the board and returns the seconds they take, or null if there
 * is nothing to wait for. Places from targets and events are in the server's coordinates; CellAt
 * takes them as found, while board effects need TranslateCellLocation first. Failed lookups of
 * names, contexts and places are logged and end only this step.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts.Targets;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>Moves cells of the board. That goes on beside the script, which may wait for it.</summary>
[Authored]
public abstract partial class BoardCellInstruction : BaseInstruction
{
    public enum WaitMode { DontWait, WaitEnd, WaitTime }

    [Authored] public WaitMode Wait { get; set; }

    /// <summary>In seconds, for its own mode.</summary>
    [Authored] public DynamicFloat WaitTime { get; set; } = 0;

    /// <summary>What the log calls it.</summary>
    protected virtual string Prefix => GetType().Name;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // A null from Start ends the step at once, even in WaitTime mode, so a movement that
        // didn't begin never delays the script. With DontWait, neither branch below applies.
        if (Start(run) is not { } duration)
            yield break;
        if (Wait == WaitMode.WaitEnd)
            yield return Waitable.Seconds(duration);
        else if (Wait == WaitMode.WaitTime)
            yield return Waitable.Seconds(WaitTime.GetValue(run.Data));
    }

    /// <summary>How many seconds it takes; null when nothing moves.</summary>
    protected abstract float? Start(ScriptSequenceInstance run);

    /// <summary>
    /// The result is always null, so that Start can log and give up in one statement.
    /// </summary>
    protected float? Miss(ScriptSequenceInstance run, string problem)
    {
        Warn(Prefix, run, problem);
        return null;
    }

    /// <summary>The place of a target as the server counts.</summary>
    protected Vector2? FindPlace(ScriptSequenceInstance run, BaseTarget target)
    {
        if (target is not IBaseTargetWithLocation placed)
        {
            Miss(run, "Target doesn't handle cells");
            return null;
        }
        // A target that finds its own context is asked for it; any other gets the nearest context
        // with a target cell.
        var context = target is IBaseTargetWithContext own ? own.GetContext(run) : run.GetFirstContext<IScriptContextWithTargetCell>();
        // Logged only for a target with its own context. GetCellLocation is still tried with null,
        // and the second warning follows if that gives no place either.
        if (context == null && target is IBaseTargetWithContext)
            Miss(run, "Could not find target context");
        if (placed.GetCellLocation(context) is { } place)
            return place;
        Miss(run, "Context doesn't have a target cell");
        return null;
    }
}

/// <summary>Where a cell is to go.</summary>
public enum CellHeight
{
    /// <summary>As the step or the named movement says.</summary>
    Given,
    /// <summary>
    /// The given height is ignored and the cell goes to its own TargetHeight.
    /// </summary>
    CellTargetValue,
    CellBaseValue,
}

/// <summary>Raises or lowers one cell.</summary>
[Authored]
public abstract partial class CellHeightInstruction : BoardCellInstruction
{
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();
    [Authored] public CellHeight HeightMode { get; set; }

    /// <summary>
    /// Pairs the height with a type that tells AnimateHeight whether the number is a free one or
    /// the cell's own target or base height. The parameter given counts only for CellHeight.Given.
    /// A HeightMode outside the enum throws instead of being logged.
    /// </summary>
    protected (float Height, BoardCell.HeightAnimationType Type) HeightOf(BoardCell cell, float given) => HeightMode switch
    {
        CellHeight.Given => (given, BoardCell.HeightAnimationType.Default),
        CellHeight.CellTargetValue => (cell.TargetHeight, BoardCell.HeightAnimationType.ToTargetValue),
        CellHeight.CellBaseValue => (cell.BaseHeight, BoardCell.HeightAnimationType.ToBaseValue),
        _ => throw new ArgumentException($"{Prefix}: Invalid HeightValue: {HeightMode}", "m_heightMode"),
    };
}

public sealed partial class InstructionBoardCellAnimateHeight : CellHeightInstruction
{
    [Authored] public DynamicFloat Height { get; set; } = 0;
    [Authored] public DynamicFloat Duration { get; set; } = 0;
    [Authored] public DynamicFloat Delay { get; set; } = 0;
    [Authored] public bool UseCurve { get; set; } = true;
    [Authored] public Curve Curve { get; set; } = new(new(0, 0, 0, 0), new(1, 1, 0, 0));
    [Authored] public string? AudioAsset { get; set; }

    /// <summary>
    /// Differs from the class name, so search the log for this one.
    /// </summary>
    protected override string Prefix => "InstructionBoardCellChangeHeight";

    protected override float? Start(ScriptSequenceInstance run)
    {
        // FindPlace logs its own failures; a place without a cell ends the step silently.
        var cell = FindPlace(run, Target) is { } place ? Cells.CellAt(place) : null;
        if (cell == null)
            return null;
        var (height, type) = HeightOf(cell, Height.GetValue(run.Data));
        float duration = Duration.GetValue(run.Data), delay = Delay.GetValue(run.Data);
        // The wait covers the delay too: a Duration of 0.5 and a Delay of 0.2 give 0.7 seconds. If
        // AnimateHeight returns false, there is nothing to wait for.
        return cell.AnimateHeight(height, duration, delay, UseCurve ? Curve : null, AudioAsset, type) ? duration + delay : null;
    }
}

/// <summary>With a movement that the board knows by name.</summary>
public sealed partial class InstructionBoardCellHeightAnimation : CellHeightInstruction
{
    [Authored] public DynamicString AnimationName { get; set; } = new DynamicStringValue { Value = "" };

    protected override float? Start(ScriptSequenceInstance run)
    {
        string? name = AnimationName.GetValue(run.Data);
        if (string.IsNullOrEmpty(name))
            return Miss(run, "Animation Name is empty");
        // The entry brings height, duration, curve and sound; of the author's settings only
        // HeightMode can override its height.
        if (ZepMain.BoardCellEffectDictionary!.GetHeightAnimation(name) is not { } movement)
            return Miss(run, $"Could not find animation with name '{name}'");
        var cell = FindPlace(run, Target) is { } place ? Cells.CellAt(place) : null;
        if (cell == null)
            return null;
        var (height, type) = HeightOf(cell, movement.Height);
        return cell.AnimateHeight(height, movement.Duration, 0, movement.Curve, movement.AudioAsset, type) ? movement.Duration : null;
    }
}

/// <summary>Lifts a cell with what stands on it, before everything else, or puts it back.</summary>
public sealed partial class InstructionBoardCellHighlight : BoardCellInstruction
{
    /// <summary>
    /// Bits of HighlightDirection: 1 means up, 4 means without animation. So UpNoAnimation is 1 + 4
    /// = 5 and DownNoAnimation 2 + 4 = 6; 6 &amp; 1 is 0, which reads as down.
    /// </summary>
    private const int UP = 1, NO_ANIMATION = 4;

    public enum HighlightDirection { Up = 1, Down = 2, UpNoAnimation = 5, DownNoAnimation = 6 }

    [Authored] public BaseTarget Target { get; set; } = new TargetIsoObject();
    [Authored] public HighlightDirection Direction { get; set; } = HighlightDirection.Up;

    protected override float? Start(ScriptSequenceInstance run)
    {
        bool up = ((int)Direction & UP) != 0;
        string name = up ? "FX Up" : "FX Down";
        // Looked up even for the modes without animation, so a missing entry also keeps the
        // content from being highlighted or put back.
        if (ZepMain.BoardCellEffectDictionary!.GetHeightAnimation(name) is not { } movement)
            return Miss(run, $"Could not find animation with name '{name}'");
        var cell = FindPlace(run, Target) is { } place ? Cells.CellAt(place) : null;
        if (cell == null)
            return null;
        // Done before the next check, since the modes without animation still change the
        // highlight; their null only means that there is nothing to wait for.
        ZepMain.Playground!.Board.HighlightCellContent(cell, up);
        if (((int)Direction & NO_ANIMATION) != 0)
            return null;
        // Going down returns to the cell's TargetHeight and takes only duration, curve and sound
        // from "FX Down"; its Height is not used.
        var (height, type) = up ? (movement.Height, BoardCell.HeightAnimationType.Default) : (cell.TargetHeight, BoardCell.HeightAnimationType.ToTargetValue);
        return cell.AnimateHeight(height, movement.Duration, 0, movement.Curve, movement.AudioAsset, type) ? movement.Duration : null;
    }
}

/// <summary>Lets a shape of cells move that the board knows by name.</summary>
[Authored]
public abstract partial class NamedCellsInstruction : BoardCellInstruction
{
    [Authored] public DynamicString EffectName { get; set; } = new DynamicStringValue { Value = "" };

    /// <summary>
    /// The entry's IsBaseHeight must match what the caller asks for, because callers hand the
    /// result to different board methods, AddBaseHeightEffect or AddEffect. A mismatch is logged
    /// and gives null, like a missing entry.
    /// </summary>
    protected BoardCellEffectParameters? FindEffect(ScriptSequenceInstance run, BoardCellEffect.Type type, bool isBaseHeight)
    {
        string? name = EffectName.GetValue(run.Data);
        if (string.IsNullOrEmpty(name))
        {
            Miss(run, "Animation Name is empty");
            return null;
        }
        var found = ZepMain.BoardCellEffectDictionary!.GetEffectParameters(name, type);
        if (found == null)
        {
            Miss(run, $"Could not find effect with name '{name}'");
            return null;
        }
        if (found.IsBaseHeight == isBaseHeight)
            return found;
        EngineLog.Warning($"{Prefix}: effect '{name}' in sequence named '{run.Data.Name}' is {(isBaseHeight ? "not " : "")}a baseHeightEffect.");
        return null;
    }
}

public sealed partial class InstructionBoardCellEffect : NamedCellsInstruction
{
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();
    [Authored] public BoardCellEffect.Type EffectType { get; set; } = BoardCellEffect.Type.Circle;

    protected override float? Start(ScriptSequenceInstance run)
    {
        // The effect is looked up first, so when that fails no place is sought or logged.
        if (FindEffect(run, EffectType, isBaseHeight: false) is not { } effect || FindPlace(run, Target) is not { } place)
            return null;
        var board = ZepMain.Playground!.Board;
        board.AddEffect(EffectType, effect, board.TranslateCellLocation(place));
        return effect.Duration;
    }
}

/// <summary>Leaves a line higher or lower than it was.</summary>
public sealed partial class InstructionBoardCellBaseHeightEffect : NamedCellsInstruction
{
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();
    [Authored] public BoardCellEffect.Type EffectType { get; set; } = BoardCellEffect.Type.LineWaveBaseHeight;

    protected override float? Start(ScriptSequenceInstance run)
    {
        if (FindEffect(run, EffectType, isBaseHeight: true) is not { } effect || FindPlace(run, Target) is not { } place)
            return null;
        var board = ZepMain.Playground!.Board;
        board.AddBaseHeightEffect(EffectType, effect, board.TranslateCellLocation(place));
        return effect.Duration;
    }
}

/// <summary>The wave that closes or opens a row.</summary>
[Authored]
public abstract partial class BoardRowInstruction : NamedCellsInstruction
{
    /// <summary>
    /// Where the wave starts along the row: a Positive effect at 1, any other direction at 9.
    /// </summary>
    private const int FIRST = 1, LAST = 9;

    [Authored] public BoardCellEffect.Type EffectType { get; set; } = BoardCellEffect.Type.LineWaveBaseHeight;

    protected float? Start<T>(ScriptSequenceInstance run, Func<T, int> rowOf) where T : GameEvent
    {
        if (run.GetFirstContextWithEvent<T>()?.Trigger is not T evt)
            return Miss(run, $"Could not find a context matching a {typeof(T).Name}");
        if (FindEffect(run, EffectType, isBaseHeight: true) is not { } effect)
            return null;
        var board = ZepMain.Playground!.Board;
        // The wave runs the same way for both players; only its line lies elsewhere.
        float line = board.TranslateCellLocation(new(0, rowOf(evt))).Y;
        // For row 3 the line is the translated Y of (0, 3); the other coordinate is not translated
        // and depends only on the effect's Direction.
        board.AddBaseHeightEffect(EffectType, effect, new(effect.Direction == BoardCellEffectDirection.Positive ? FIRST : LAST, line));
        return effect.Duration;
    }
}

[Authored]
public sealed partial class InstructionBoardBlockRow : BoardRowInstruction
{
    protected override float? Start(ScriptSequenceInstance run) => Start<BlockedRowEvent>(run, e => e.Row);
}

[Authored]
public sealed partial class InstructionBoardUnblockRow : BoardRowInstruction
{
    protected override float? Start(ScriptSequenceInstance run) => Start<UnblockedRowEvent>(run, e => e.Row);
}
