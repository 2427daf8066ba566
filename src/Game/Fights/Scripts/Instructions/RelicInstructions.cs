/*
 * Shows what befalls a relic: its cloth is turned, its likeness is put on a trophy shelf, or its
 * fall is announced on the screen. Turning and trophy get the relic through FindRelic from the
 * script's context, whereas the announcement looks it up by the id in a FightObjectRemovedEvent.
 * On reconnection, turning and trophy go straight to the end state, without animation, effect or
 * wait. For a trophy the order matters: templates are checked first, then Prepare moves the shelf
 * on, and Put fills the slot last.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Animations;
using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

/// <summary>A step about the relic of its context.</summary>
[Authored]
public abstract partial class RelicInstruction : BaseInstruction
{
    /// <summary>
    /// A missing context and a context with another thing give different warnings but both null, so
    /// callers need only one test and don't warn again.
    /// </summary>
    protected OvrinView? FindRelic(ScriptSequenceInstance run, string noContext)
    {
        if (run.GetFirstContext<IScriptContextWithIsoObject>() is not { } context)
            Warn(run, noContext);
        else if (context.IsoObject.Is(out OvrinView? relic))
            return relic;
        else
            Warn(run, "Context target is not a Ovrin");
        return null;
    }
}

/// <summary>The cloth comes off or on. The animation itself changes the look when the time has come.</summary>
[Authored]
public abstract partial class TurnRelicInstruction(bool reveals, string animation) : RelicInstruction
{
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var relic = Find(run);
        // A relic already in the wanted state is left alone, so a repeated step doesn't play the
        // animation twice.
        if (relic == null || relic.Revealed == reveals)
            return Nothing;
        // Only hiding sets the flag here, before the animation starts; on a reveal this method
        // leaves it untouched.
        if (!reveals)
            relic.Revealed = false;
        return Waiting.For(AnimatedObjectUtility.PlayAnimAndGotoIdle(relic, animation));
    }

    /// <summary>
    /// No animation plays here to change the look, so the flag is set directly in both directions.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run)
    {
        var relic = Find(run);
        if (relic != null)
            relic.Revealed = reveals;
        return Nothing;
    }

    private OvrinView? Find(ScriptSequenceInstance run) => FindRelic(run, "Could not find any ScriptContextIsoObject");
}

[Authored]
public sealed partial class InstructionOvrinRevealed() : TurnRelicInstruction(reveals: true, "revealed");

[Authored]
public sealed partial class InstructionOvrinHidden() : TurnRelicInstruction(reveals: false, "hidden");

/// <summary>Who has brought a relic down gets its likeness on his shelf.</summary>
public sealed partial class InstructionOvrinTrophy : RelicInstruction
{
    [Authored] public Vector3 FxOffset { get; set; }
    [Authored] public PrefabName? FxPrefab { get; set; }
    [Authored] public DynamicFloat FxDelay { get; set; } = 0;

    /// <summary>With a picture on its root.</summary>
    [Authored] public PrefabName? TrophyPrefab { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // The trophy is looked up only once the effect is found, so a script that lacks both logs
        // just the first.
        var (effect, trophy) = (FindTemplate(run, FxPrefab, nameof(FxPrefab)), (SceneObject?)null);
        if (effect != null)
            trophy = FindTemplate(run, TrophyPrefab, nameof(TrophyPrefab));
        // Prepare stands last because it moves the shelf on: a missing template must end the step
        // before a slot is used up.
        if (trophy == null || Prepare(run) is not { } place)
            yield break;
        InstructionPrefab.Instantiate(effect!, place.Slot.Position + FxOffset, Vector3.One, place.Layer, null);
        // The effect is already showing while this waits, and the trophy appears after it. With a
        // delay of 0 or less both come together.
        if (FxDelay.GetValue(run.Data) is > 0 and var seconds)
            yield return Waitable.Seconds(seconds);
        Put(trophy, place);
    }

    /// <summary>
    /// Needs no effect template, so a missing one doesn't keep the trophy away. It still goes
    /// through Prepare, so each replayed trophy moves the shelf on as in the live fight.
    /// </summary>
    public override IEnumerator ExecuteReconnection(ScriptSequenceInstance run)
    {
        var trophy = FindTemplate(run, TrophyPrefab, nameof(TrophyPrefab));
        if (trophy != null && Prepare(run) is { } place)
            Put(trophy, place);
        return Nothing;
    }

    private static void Put(SceneObject trophy, Shelf place)
    {
        var made = trophy.Copy();
        var picture = made.Get<TintedSpriteRenderer>();
        // Replaces the template's own sprite, even by null when no environment was found. A copy
        // without this renderer on its root is put up as it is.
        if (picture != null)
            (picture.Sprite, picture.SortingLayerID) = (place.Picture, place.Layer);
        place.Slots.SetRepresentation(made);
    }

    /// <summary>
    /// The member is the name of the script's property and serves only the log, to tell which of
    /// the two templates is missing.
    /// </summary>
    private static SceneObject? FindTemplate(ScriptSequenceInstance run, string? name, string member)
    {
        var found = run.Data.GetPrefab(name);
        if (string.IsNullOrEmpty(name))
            EngineLog.Error($"InstructionOvrinTrophy: No {member} set in sequence named '{run.Data.Name}'.");
        else if (found == null)
            EngineLog.Error($"InstructionOvrinTrophy: {member} set in sequence named '{run.Data.Name}' is null.");
        return found;
    }

    /// <summary>Takes the next place of the shelf; null, with a line in the log, when there is none.</summary>
    private Shelf? Prepare(ScriptSequenceInstance run)
    {
        var relic = FindRelic(run, "Could not find a ScriptContextIsoObject context");
        if (relic == null)
            return null;
        var (board, looks) = (ZepMain.Playground!.Board, ZepMain.MatchPrefabsFactory!);
        // Shelf, environment and sorting layer are all those of the side that doesn't own the
        // relic: if mine falls, the likeness goes to OpponentTrophySlots on the opponent's layer.
        var slots = relic.IsMine ? board.OpponentTrophySlots : board.AllyTrophySlots;
        var environment = relic.IsMine ? board.GetOpponentEnvironmentDefinition : board.GetAllyEnvironmentDefinition;
        // Has to come before Current is read. Each call moves on, so Prepare may run only once per
        // trophy.
        slots.Next();
        var slot = slots.Current;
        return slot == null ? null : new(slots, slot, relic.IsMine ? looks.OpponentSortingLayerId : looks.PlayerSortingLayerId,
            environment == null ? null : environment.GetOvrin(relic.Type, visible: true));
    }

    /// <summary>
    /// Carries what Prepare chose over the wait to Put. Slot only places the effect; the trophy
    /// itself is handed to Slots.
    /// </summary>
    private sealed record Shelf(TrophySlots Slots, Transform Slot, int Layer, Sprite? Picture);
}

/// <summary>Tells large on the screen that a relic of the opponent has fallen.</summary>
public sealed partial class InstructionShowOvrinBreakFeedback : BaseInstruction
{
    /// <summary>
    /// WaitOpened holds the script while the menu is opening, WaitClosed until its state is NONE,
    /// and DontWait not at all.
    /// </summary>
    public enum WaitMode { DontWait, WaitOpened, WaitClosed }

    [Authored] public WaitMode Wait { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (run.GetFirstContextWithEvent<FightObjectRemovedEvent>()?.Trigger is not FightObjectRemovedEvent removed)
        {
            Warn(run, "Could not find a context matching FightObjectRemovedEvent");
            yield break;
        }
        // The event carries only an id, so this step has to run while the relic's view can still
        // be found.
        var relic = ZepMain.GetFightObject<OvrinView>(removed.ConcernedFightObject);
        if (relic == null)
        {
            Warn(run, "Could not retrieve OvrinView");
            yield break;
        }
        if (relic.IsMine)
            yield break;
        // Read before the menu loads, so that nothing after the wait needs the relic's view.
        var type = relic.Type;
        var menu = type == OvrinType.Fake ? UIMenu.FightFeedback_OvrinDestroyedFakeUI : UIMenu.FightFeedback_OvrinDestroyedUI;
        yield return UICreator.Instance.CreateUIAsync<AnimatedMenu>(menu, CanvasLevel.Standard);
        var screen = UICreator.Instance.GetUI<AnimatedMenu>(menu);
        if (screen == null)
            yield break;
        if (screen.Is(out OvrinDestroyUIMenu? real))
            real.SetSprite(type);
        // Both are hooked up before Open, so the menu closes and unloads by itself in each wait
        // mode, even when the script has long gone on.
        screen.OnOpenComplete += screen.Close;
        screen.OnCloseComplete += () => UICreator.Instance.UnloadUI(screen);
        screen.Open();
        // The null test ends the loop when the menu has been unloaded during the wait.
        while (screen != null && (Wait == WaitMode.WaitOpened ? screen.CurrentState == AnimatedMenu.State.OPENING
            : Wait == WaitMode.WaitClosed && screen.CurrentState != AnimatedMenu.State.NONE))
            yield return null;
    }
}
