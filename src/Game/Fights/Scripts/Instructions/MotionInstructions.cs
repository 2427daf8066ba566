/*
 * Runs the script steps that see off, walk, lunge or teleport a thing on the board. Each step
 * takes its figure from a context of the running sequence, and warns and ends at once when there
 * is none. The walk and the teleport share one order: unmark the old cell, set LocalIsoPosition,
 * call UpdateContainerCell, then mark the new cell. For a summon that mark concerns the column in
 * front of the Ovrin. The walk and the death effect can hold the script over several frames, while
 * lunge and teleport return Nothing.
 */
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using com.corvane.zep.data;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>The effect of something that is about to leave. It only shows that; whoever runs the script takes the thing off the board.</summary>
public sealed partial class InstructionRemoveFightObject : BaseInstruction
{
    [Authored] public Vector3 DefaultDeathParticleOffset { get; set; }
    [Authored] public PrefabName? DefaultDeathParticlePrefab { get; set; }
    [Authored] public DynamicFloat DefaultWaitDelay { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (run.GetFirstContext<IScriptContextWithIsoObject>() is not { } context)
        {
            Warn(run, "Could not find a ScriptContextIsoObject context");
            return Nothing;
        }
        // A summon without its own particle falls back to the default prefab; an area does so only
        // if its definition sets UseDefaultParticle. Any other thing ends here without effect or
        // delay.
        return context.IsoObject.Is(out SummonController? summon) ? Show(run, summon, summon.Definition.DeathParticle, orDefault: true, summon.Definition.DeathDelay)
            : context.IsoObject.Is(out AoeController? area) ? Show(run, area, area.Definition.DeathParticle, area.Definition.UseDefaultParticle, area.Definition.DeathDelay)
            : Nothing;
    }

    /// <summary>
    /// Without an effect the step ends before the delay is read, so a definition with only a
    /// DeathDelay doesn't hold the script.
    /// </summary>
    private IEnumerator Show(ScriptSequenceInstance run, IsoObject on, SceneObject? own, bool orDefault, float delay)
    {
        var effect = own != null || !orDefault ? own : run.Data.GetPrefab(DefaultDeathParticlePrefab);
        if (effect == null)
            yield break;
        // The default offset is added to a definition's own particle as well, not only to the
        // default one.
        InstructionPrefabInBoard.Instantiate(effect, on.Coords, DefaultDeathParticleOffset);
        // A negative delay hands over to DefaultWaitDelay, whereas 0 counts as a value of its own:
        // -1 with a default of 0.5 waits half a second, 0 doesn't wait.
        float seconds = delay >= 0 ? delay : DefaultWaitDelay.GetValue(run.Data);
        if (seconds > 0)
            yield return Waitable.Seconds(seconds);
    }
}

/// <summary>Walks a creature to where its context says, and plays steps in each new column.</summary>
public sealed partial class InstructionMove : BaseInstruction
{
    [Authored] public DynamicFloat SpeedModifier { get; set; } = 1;
    [Authored] public DynamicFloat AnimationSpeedModifier { get; set; } = 1;
    [Authored] public List<BaseInstruction> OnCellChanged { get; set; } = [];

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (run.GetFirstContext<ScriptContextIsoObjectMovement>() is not { } context)
        {
            Warn(run, "Could not find a ScriptContextIsoObjectMovement");
            return Nothing;
        }
        if (context.IsoObject.Is(out SummonController? summon))
            return Walk(run, summon, context.TargetedCell);
        // What isn't a summon jumps to the target, and OnCellChanged isn't played for it.
        if (context.IsoObject != null)
            context.IsoObject.LocalIsoPosition = context.TargetedCell;
        return Nothing;
    }

    private IEnumerator Walk(ScriptSequenceInstance run, SummonController summon, Vector3 to)
    {
        var board = ZepMain.Playground!.Board;
        float speed = SpeedModifier.GetValue(run.Data) * ZepMain.MatchPrefabsFactory!.SummonSpeed * summon.Definition.Speed;
        // The direction follows X only, and is 0 when the summon stays in its column;
        // OnCellChanged then doesn't play.
        int last = BoardHelper.GetInFrontOfOvrinColumn(summon.IsMine), direction = Math.Sign(to.X - summon.LocalIsoPosition.X);
        // The next column to reach: from 2 to 4 it is first 3, then 4. The frame rate is kept here
        // before it is scaled, so that Arrive can put it back.
        float next = summon.LocalIsoPosition.X + direction, rate = summon.MovieClip.FrameRate;
        // Must come before the first step, while Parent and Coords still tell the cell that is
        // being left.
        if (summon.Parent != null && summon.Coords.x == last)
            board.HideOvrinAttacker(summon.Parent);
        // Holds for the whole way, until Arrive sets it back to 0.
        summon.ForcedZOffset = -IsoWorld.GetCellZOffset;
        summon.MovieClip.FrameRate = (int)(AnimationSpeedModifier.GetValue(run.Data) * rate);
        try
        {
            // Who has no speed is there at once.
            while (summon != null && speed > 0)
            {
                summon.LocalIsoPosition = Towards(summon.LocalIsoPosition, to, Clock.Delta * speed);
                if (direction != 0 && (summon.LocalIsoPosition.X >= next ? 1 : -1) == direction)
                {
                    next += direction;
                    // Before the steps below, so that they run with the summon's cell already
                    // brought up to date.
                    board.UpdateContainerCell(summon);
                    yield return Play(OnCellChanged, run);
                }
                // X alone decides the end; Arrive then sets the exact target, Y included.
                if (MathF.Abs(summon.LocalIsoPosition.X - to.X) < 1e-4f)
                    break;
                yield return null;
            }
        }
        finally
        {
            // Also when the way is cut short.
            if (summon != null && board != null)
                Arrive(board, summon, to, rate, last);
        }
    }

    /// <summary>
    /// Undoes what Walk changed for the way. The position has to be set before the cell is updated,
    /// and the cell that comes back, if any, is the one that gets the attacker mark.
    /// </summary>
    private static void Arrive(Board board, SummonController summon, Vector3 to, float rate, int last)
    {
        summon.MovieClip.FrameRate = rate;
        summon.LocalIsoPosition = to;
        var cell = board.UpdateContainerCell(summon);
        summon.ForcedZOffset = 0;
        if (cell != null && (int)to.X == last)
            board.ShowOvrinAttacker(cell);
        summon.StartIdle();
    }

    /// <summary>
    /// Never goes past the target: with 4 cells left and a distance of 1 it adds a quarter of the
    /// way, with 0.5 left it returns the target itself. A way of length 0 also returns there,
    /// before the division.
    /// </summary>
    private static Vector3 Towards(Vector3 from, Vector3 to, float distance)
    {
        var way = to - from;
        float length = way.Length();
        return length <= distance ? to : from + way * (distance / length);
    }
}

/// <summary>Moves who strikes towards whom it strikes, as its attack is drawn and beside the script. Who strikes from afar stays.</summary>
public sealed partial class InstructionLunge : BaseInstruction
{
    /// <summary>In cells. Less than half of one, and neither hides the other.</summary>
    [Authored] public float Reach { get; set; }

    /// <summary>Before all other creatures.</summary>
    [Authored] public bool InFront { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var context = run.GetFirstContext<IScriptContextWithIsoObject>();
        if (context == null || !context.IsoObject.Is(out SummonController? striker))
        {
            Warn(run, "Could not find a summon that strikes");
            return Nothing;
        }
        // In a fight the striker may stand on either side of the event, so the other one is taken:
        // if Attacker is the striker, the target is Defender, and otherwise Attacker. Other
        // triggers give no target and no lunge.
        int? target = context.Trigger switch
        {
            FightStartedEvent fight => fight.Attacker == striker.Id ? fight.Defender : fight.Attacker,
            FightAttackEvent attack => attack.Defender,
            _ => null,
        };
        var struck = target is { } id ? ZepMain.GetFightObject<FightObject>(id) : null;
        // Only cells that share an edge count: (3,2) and (4,2) differ by 1, (3,2) and (4,3) by 2.
        // The vector between the two thus spans one cell, and Reach is the part of it that is
        // covered.
        if (struck != null && Math.Abs(struck.Coords.x - striker.Coords.x) + Math.Abs(struck.Coords.y - striker.Coords.y) == 1)
            striker.Lunge((struck.Position - striker.Position) * Reach, InFront);
        return Nothing;
    }
}

/// <summary>Puts something at once where its context says.</summary>
[Authored]
public sealed partial class InstructionTeleport : BaseInstruction
{
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (run.GetFirstContext<ScriptContextIsoObjectMovement>() is { } context)
            Move(context.IsoObject, context.TargetedCell);
        else
            Warn(run, "Could not find a ScriptContextIsoObjectMovement");
        return Nothing;
    }

    private static void Move(IsoObject? found, Vector3 to)
    {
        if (found == null)
            return;
        var board = ZepMain.Playground!.Board;
        // What marks its cell takes the mark along.
        var (hide, show) = found.Is(out AoeController? area) && area.Is(AoeType.Trap) ? (board.HideTrap, board.ShowTrap)
            : ((Action<BoardCell>?)null, (Action<BoardCell>?)null);
        if (found.Is(out SummonController? summon))
        {
            // Both choices are made before the move, since Coords is to be compared for the old
            // cell. A jump out of this column only hides the mark, a jump into it only shows it.
            int last = BoardHelper.GetInFrontOfOvrinColumn(summon.IsMine);
            hide = summon.Coords.x == last ? board.HideOvrinAttacker : null;
            show = (int)to.X == last ? board.ShowOvrinAttacker : null;
        }
        // What is no BoardObject has no cell to update, so only its position changes.
        if (!found.Is(out BoardObject? thing))
        {
            found.LocalIsoPosition = to;
            return;
        }
        // Parent is still the old cell here; after UpdateContainerCell the mark would be taken
        // from the wrong one.
        if (thing.Parent != null)
            hide?.Invoke(thing.Parent);
        thing.LocalIsoPosition = to;
        var cell = board.UpdateContainerCell(thing);
        if (cell != null)
            show?.Invoke(cell);
    }
}
