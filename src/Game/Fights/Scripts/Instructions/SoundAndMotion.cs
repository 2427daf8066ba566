/*
 * Plays sounds, shakes the camera and runs animations as steps of a fight script. Execute hands
 * back an enumerator: the sound and the shake return Nothing, so the script goes on while they
 * last. For an animation, InstructionBaseAnimation.Execute asks the subclass first for the object,
 * then for the name and its two flags, and PlayAnimation turns these and Wait into a call of
 * AnimatedObjectUtility. The state that comes back is stepped through by Waiting.For, which is
 * what holds up the script. A missing asset, object or name is logged as a warning and the step
 * then counts as done.
 */
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Scripts.Targets;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

public sealed partial class InstructionPlaySound : BaseInstruction
{
    /// <summary>In the name of a sound: the god whom it is about.</summary>
    public const string GOD = "{god}";

    /// <summary>As "event:/fight/hit" or "event:/god/{god}/spell".</summary>
    [Authored] public string? AssetId { get; set; }

    /// <summary>Heard the same wherever it happens.</summary>
    [Authored] public bool RemoveSpatialization { get; set; }

    /// <summary>It follows what all sounds share, such as the number of fallen relics.</summary>
    [Authored] public bool RegisterParameters { get; set; }
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();

    /// <summary>
    /// Starts the sound and returns at once. "No asset set" is logged for a missing AssetId and
    /// also when FindAsset could not put a god into the name. Without an audio manager nothing is
    /// played or logged.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var audio = ZepMain.AudioManager;
        string? asset = FindAsset(run);
        if (string.IsNullOrEmpty(asset))
            Warn(run, "No asset set");
        else if (audio != null)
        {
            var instance = audio.PlayAsset(asset, RemoveSpatialization ? null : FindOrigin(run), oneShot: true);
            // Registered only after the instance has proved valid, as PlayAsset may hand back one
            // that is not.
            if (instance.Valid && RegisterParameters)
                audio.RegisterEventInstance(instance, useCallback: true);
        }
        return Nothing;
    }

    /// <summary>
    /// Fills in the god if the name asks for one. "event:/god/{god}/spell" with a god that prints
    /// as Abc becomes "event:/god/abc/spell", because the god's name is put in lower case before it
    /// is inserted.
    /// </summary>
    private string? FindAsset(ScriptSequenceInstance run)
    {
        // A null AssetId makes the left side null, which differs from true, so null and names
        // without the marker both come back unchanged.
        if (AssetId?.Contains(GOD, StringComparison.Ordinal) != true)
            return AssetId;
        // Just a TargetGodView can tell the god. With another kind of target, or when no god view
        // is found, the result is null and Execute logs the warning.
        var found = Target is TargetGodView whose ? whose.GetTarget(whose.GetContext(run)) : null;
        return found.Is(out GodViewBase? view) ? AssetId.Replace(GOD, $"{ZepMain.FightInfo!.GetFighter(view.FightSide).God}".ToLowerInvariant(), StringComparison.Ordinal) : null;
    }

    /// <summary>Without one it is heard all the same.</summary>
    private Transform? FindOrigin(ScriptSequenceInstance run)
    {
        // The first matching case wins, so a target that has several of these interfaces is
        // treated by the topmost. A case that finds no place breaks out to the warning at the end;
        // the sound is then played without an origin.
        switch (Target)
        {
            case IBaseTargetWithContext own:
                switch (own.GetContext(run))
                {
                    case null:
                        Warn(run, "Could not find target context");
                        return null;
                    case IScriptContextWithTarget c:
                        // An empty target is accepted here without a warning. A context with both
                        // a target and a cell is placed by its target, since that case comes
                        // first.
                        return c.Target == null ? null : c.Target.Transform;
                    case IScriptContextWithTargetCell c:
                        return CellAt(new(c.TargetedCell.X, c.TargetedCell.Y));
                }
                break;
            case IBaseTargetWithTarget one:
                if (run.GetFirstContext<IScriptContextWithTarget>() is not { } context)
                {
                    Warn(run, "Could not find a context with target");
                    return null;
                }
                var found = one.GetTarget(context);
                if (found != null)
                    return found.Transform;
                break;
            case IBaseTargetWithLocation placed:
                if (run.GetFirstContext<IScriptContextWithTargetCell>() is not { } targeted)
                {
                    Warn(run, "Could not find a context with target cell");
                    return null;
                }
                // GetCellLocation may give no place and CellAt may find no cell on the board;
                // either way origin is null and the warning below follows.
                var origin = placed.GetCellLocation(targeted) is { } place ? CellAt(place) : null;
                if (origin != null)
                    return origin;
                break;
        }
        Warn(run, "Unhandled target type");
        return null;

        // "is var" matches null as well, so the comparison after it is what keeps a missing cell
        // from being read.
        static Transform? CellAt(System.Numerics.Vector2 place) => Cells.CellAt(place) is var cell && cell != null ? cell.Transform : null;
    }
}

/// <summary>Shakes the picture. It goes on beside the script.</summary>
public sealed partial class InstructionShakeCamera : BaseInstruction
{
    [Authored] public float Duration { get; set; }

    /// <summary>How many times as large everything is at most.</summary>
    [Authored] public float ZoomAmplitude { get; set; } = 1;

    /// <summary>It calms down.</summary>
    [Authored] public bool Fade { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // GameSingleton runs the shake, not the script's own enumerator, so Duration does not
        // delay the next instruction.
        GameSingleton.Instance.Run(ShakeCamera.Shake(Camera.Main, Duration, ZoomAmplitude, Fade));
        return Nothing;
    }
}

/// <summary>Plays an animation by its name.</summary>
[Authored]
public abstract partial class InstructionBaseAnimation : BaseInstruction
{
    /// <summary>
    /// DontWait is the first value and so the default of Wait.
    /// </summary>
    public enum WaitMode { DontWait, WaitEnd, WaitLabel }

    [Authored] public WaitMode Wait { get; set; }

    /// <summary>Where the script goes on while the animation does, too.</summary>
    [Authored] public string? WaitLabel { get; set; }

    /// <summary>
    /// The object must be found before the name, because GetAnimation receives it and may choose by
    /// it.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var found = GetAnimatedObject(run);
        if (found.Gone())
        {
            Warn(nameof(InstructionBaseAnimation), run, "Could not find animated object");
            return Nothing;
        }
        string? name = GetAnimation(run, found, out bool loop, out bool returnToIdle);
        if (!string.IsNullOrEmpty(name))
            return PlayAnimation(found, name, loop, returnToIdle);
        Warn(nameof(InstructionBaseAnimation), run, "Coudl not find animation name");
        return Nothing;
    }

    /// <summary>Null, with a line in the log, when there is none.</summary>
    protected abstract AnimatedObject? GetAnimatedObject(ScriptSequenceInstance run);

    /// <summary>
    /// Both flags must be set even when null is returned. PlayAnimation looks at loop only if Wait
    /// is DontWait and returnToIdle is false.
    /// </summary>
    protected abstract string? GetAnimation(ScriptSequenceInstance run, AnimatedObject on, out bool loop, out bool returnToIdle);

    /// <summary>What comes after an animation that doesn't lead back to idling; null stops there.</summary>
    protected virtual Func<bool>? GetEndAction(AnimatedObject on) => null;

    /// <summary>
    /// Wait decides first, then returnToIdle, then loop: with DontWait and both flags true the
    /// object goes back to idling and does not loop. In the DontWait branches state stays null, so
    /// the returned enumerator ends at its first step.
    /// </summary>
    protected IEnumerator PlayAnimation(AnimatedObject on, string name, bool loop, bool returnToIdle)
    {
        // GetEndAction is asked only when the object is not to return to idling.
        var end = returnToIdle ? on.StartIdle : GetEndAction(on);
        AnimatedObjectState? state = null;
        if (Wait == WaitMode.WaitLabel)
            state = AnimatedObjectUtility.PlayAnimAndWaitForLabel(on, name, WaitLabel ?? "", end);
        else if (Wait == WaitMode.WaitEnd)
            state = AnimatedObjectUtility.PlayAnimAndWaitForCompletion(on, name, end);
        else if (returnToIdle)
            AnimatedObjectUtility.PlayAnimAndGotoIdle(on, name);
        else if (loop)
            AnimatedObjectUtility.StartAnimAndLoop(on, name);
        else
            AnimatedObjectUtility.PlayAnimAndWaitForCompletion(on, name, end);
        return Waiting.For(state);
    }
}

internal static class Waiting
{
    /// <summary>Frame by frame, so that the script can give up what never ends.</summary>
    public static IEnumerator For(Waitable? wait)
    {
        // A null wait compares as not true, so the loop is left without giving up a frame. The
        // same holds for a wait that is already over.
        while (wait?.KeepWaiting == true)
            yield return null;
    }
}

/// <summary>On whatever the target is.</summary>
public partial class InstructionPlayAnimation : InstructionBaseAnimation
{
    [Authored] public DynamicString Anim { get; set; } = new DynamicStringValue { Value = "" };
    [Authored] public bool Loop { get; set; }
    /// <summary>
    /// True unless authored otherwise, so a script that wants Loop must also set this to false.
    /// </summary>
    [Authored] public bool ReturnToIdle { get; set; } = true;
    [Authored] public BaseTarget Target { get; set; } = new TargetScriptContext();

    protected override AnimatedObject? GetAnimatedObject(ScriptSequenceInstance run)
    {
        var context = GetContext<IScriptContextWithTarget>(run, Target);
        // A target that is found but is no AnimatedObject gives null without a line here; the
        // caller, Execute, logs it.
        if (Target is IBaseTargetWithTarget target)
            return target.GetTarget(context).Is(out AnimatedObject? found) ? found : null;
        Warn(nameof(InstructionPlayAnimation), run, "Target doesn't handle targets");
        return null;
    }

    protected override string? GetAnimation(ScriptSequenceInstance run, AnimatedObject on, out bool loop, out bool returnToIdle)
    {
        (loop, returnToIdle) = (Loop, ReturnToIdle);
        return Anim.GetValue(run.Data);
    }
}
