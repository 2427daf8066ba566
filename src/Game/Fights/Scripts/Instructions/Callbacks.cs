/*
 * Ties a running script to things outside its own order of steps: events further down the tree,
 * lessons that listen for an event id, and cards in flight. The steps that register callbacks only
 * leave a closure with the event tree or the card controller and end without waiting for it. When
 * the callback comes, the stored steps play in a new run, made of the old run's data and a
 * context. The other steps hand back or start a routine at once. The two card steps reach their
 * controller through the helper at the bottom, which may give null, so both check it first.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.GameEvents;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

// Steps that play when something else happens.

/// <summary>Plays steps before or after each event of a type that the script's own event has caused.</summary>
public sealed partial class InstructionExecuteDeferredEvent : BaseInstruction
{
    /// <summary>
    /// Now is no moment to wait for, so Execute plays both lists on the spot; other values are
    /// matched against events below the trigger.
    /// </summary>
    [Authored] public EventType EventType { get; set; }

    /// <summary>How those of several events go together.</summary>
    [Authored] public ExecutionCallback.Mode CallbackMode { get; set; }
    /// <summary>
    /// Left empty, no callback is registered for this side; the same holds for the list after it.
    /// </summary>
    [Authored] public List<BaseInstruction> PreExecutionInstruction { get; set; } = [];
    [Authored] public List<BaseInstruction> PostExecutionInstructions { get; set; } = [];

    /// <summary>
    /// As an iterator it registers nothing until the run advances it, so this step has to come
    /// before the event it wants to catch. A context without a trigger has no place in the tree to
    /// hang a callback on, and then nothing is played.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (EventType == EventType.Now)
        {
            EngineLog.Warning("InstructionExecuteDeferredEvent: EventType is NOW which will execute instructions immediately, "
                + "consider not using this instruction if that is the intended behaviour.");
            // Both lists play in the present run, one after the other, as there is no event to put
            // between them.
            yield return Play(PreExecutionInstruction, run);
            yield return Play(PostExecutionInstructions, run);
        }
        else if (run.Context.Trigger is { } trigger)
        {
            // The closures below keep the whole run, but PlayLater takes only its data from it.
            var tree = GameEventLogicExecutor.Current;
            if (PreExecutionInstruction.Count > 0)
                tree.AddPreExecutionCallback(trigger, EventType, new(CallbackMode, evt => PlayLater(PreExecutionInstruction, run, evt)));
            if (PostExecutionInstructions.Count > 0)
                tree.AddPostExecutionCallback(trigger, EventType, new(CallbackMode, evt => PlayLater(PostExecutionInstructions, run, evt)));
        }
    }

    /// <summary>
    /// Gives the routine for one event that has come. The steps must be about that event and not
    /// about the script's own trigger, hence the new run with the context found for it. Without
    /// such a context it warns and gives null, so there is no routine to play.
    /// </summary>
    private IEnumerator? PlayLater(List<BaseInstruction> steps, ScriptSequenceInstance run, GameEvent evt)
    {
        if (GameEventLogicExecutor.ContextStack.Get<ScriptContext>(evt) is { } context)
            return Play(steps, new(run.Data, context));
        Warn(run, $"There is nothing that shows the {evt.EventType}");
        return null;
    }
}

/// <summary>Lets lessons do what they have prepared for this event.</summary>
public sealed partial class InstructionExternalScriptEvent : BaseInstruction
{
    public enum WaitMode { DontWait, WaitEnd, WaitTime }

    /// <summary>
    /// WaitEnd lasts as long as the listeners, WaitTime as long as the seconds below, whether or
    /// not the listeners have ended by then.
    /// </summary>
    [Authored] public WaitMode Wait { get; set; }
    [Authored] public DynamicFloat WaitTime { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // Searches the run's contexts by event type, so the event need not be the trigger of the
        // innermost one.
        if (run.GetFirstContextWithEvent<ExternalScriptEvent>()?.Trigger is not ExternalScriptEvent evt)
        {
            Warn(run, "Could not find a context matching a ExternalScriptEvent");
            yield break;
        }
        // A number outside the enum leaves here, before OnEvent, so no lesson hears of the event.
        if (Wait is not (WaitMode.DontWait or WaitMode.WaitEnd or WaitMode.WaitTime))
            yield break;
        var listeners = ExternalScriptManager.Instance.OnEvent(evt.EventId);
        if (Wait == WaitMode.WaitEnd)
        {
            // Yielded and not started separately, so the script goes on only when this routine has
            // ended.
            yield return listeners;
            yield break;
        }
        // Started as a routine of its own; for DontWait the step is then over, for WaitTime only
        // the clock is left.
        GameSingleton.Instance.Run(listeners);
        if (Wait == WaitMode.WaitTime)
            yield return Waitable.Seconds(WaitTime.GetValue(run.Data));
    }
}

/// <summary>Lets the context's card fly a way that the game knows, and waits for it.</summary>
public sealed partial class InstructionPlayCardMovement : BaseInstruction
{
    /// <summary>The occasion, which may have a way of its own.</summary>
    [Authored] public string? Suffix { get; set; }
    /// <summary>
    /// Start and End together name the way; Compute and the controller get them with the suffix.
    /// </summary>
    [Authored] public CardLocation Start { get; set; }
    [Authored] public CardLocation End { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        // A context may be of the right kind and still have no card view, so both are checked
        // before the way is built from it.
        if (run.GetFirstContext<IScriptContextWithCardView>() is not { } context || context.CardView == null)
        {
            Warn(run, "Could not find any ScriptContextCardView");
            return Nothing;
        }
        var controller = Flights.Controller;
        if (controller == null)
        {
            EngineLog.Error("Should exists a CardAnimationController");
            return Nothing;
        }
        // A missing suffix becomes an empty one. Compute has to come after the suffix is set and
        // before the controller gets the way.
        var way = new CardAnimationParameter(context.CardView, Start, End) { AnimSuffix = Suffix ?? "" };
        way.Compute();
        return controller.ExecuteMoveCard(way);
    }
}

/// <summary>Plays steps when the next card on a way comes to a part of it.</summary>
public sealed partial class InstructionCardMovementCallback : BaseInstruction
{
    /// <summary>
    /// From, To, StepIndex and Context are given both when the listener is added and when it is
    /// removed. Changing one in between would make the two calls disagree.
    /// </summary>
    [Authored] public CardLocation From { get; set; }
    [Authored] public CardLocation To { get; set; }
    [Authored] public int StepIndex { get; set; }

    /// <summary>The occasion.</summary>
    [Authored] public string Context { get; set; } = "";
    [Authored] public List<BaseInstruction> Instructions { get; set; } = [];

    /// <summary>
    /// Only registers and returns, so the script goes on at once; the steps play whenever a card
    /// gets there.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        var controller = Flights.Controller;
        if (controller == null)
            EngineLog.Warning("InstructionCardMovementCallback: Could not find the Card Animation Controller.");
        else
            controller.AddListener(From, To, StepIndex, _ => PlayOnce(controller, run), Context);
        return Nothing;
    }

    /// <summary>
    /// No iterator, so the listener is removed as soon as the controller calls this, not when the
    /// returned routine first advances. A second card that comes while the steps still play
    /// therefore does not start them again.
    /// </summary>
    private IEnumerator PlayOnce(CardAnimationController controller, ScriptSequenceInstance run)
    {
        controller.RemoveListener(From, To, StepIndex, null, Context);
        return Play(Instructions, new(run.Data, run.Context));
    }
}

file static class Flights
{
    /// <summary>
    /// Reads the screen once and checks that same value, so it gives null instead of failing while
    /// there is no fight screen.
    /// </summary>
    public static CardAnimationController? Controller => ZepMain.FrontGameUI is var screen && screen != null ? screen.CardAnimationController : null;
}
