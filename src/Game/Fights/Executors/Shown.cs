using Corvane.Logging;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Values;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>What executors share to let events be seen.</summary>
internal static class Shown
{
    /// <summary>The scripts of all that happens on the board.</summary>
    public static FightObjectScriptDictionary Book => ZepMain.FightObjectScriptDictionary!;

    /// <summary>What was made for scripts when the event's turn came.</summary>
    public static C? ContextOf<C>(GameEvent evt) where C : ScriptContext => GameEventLogicExecutor.ContextStack.Get<C>(evt);

    /// <summary>What others do before or after an event. Without any it goes on in the same frame.</summary>
    public static IEnumerator Hook<E>(Func<E, IEnumerator?>? hook, E evt) where E : GameEvent
    {
        if (hook == null)
            return BaseInstruction.Nothing;
        // A lesson that fails doesn't keep the event from being seen.
        IEnumerator? routine = null;
        Errors.Catch($"What a lesson does about {evt.EventType}", () => routine = hook(evt));
        return routine == null ? BaseInstruction.Nothing : Routine.Safe(routine);
    }

    /// <summary>Plays a script to its end; without one, or without anything to show it on, goes on at once.</summary>
    public static IEnumerator Play(ScriptSequence? script, ScriptContext? context)
    {
        if (script != null && context != null)
            yield return ZepMain.ScriptManager!.ExecuteScript(script, context);
    }

    /// <summary>The own ones are known as soon as they change.</summary>
    public static IEnumerator ShowRivalsPoints(int player, ValueModif change)
    {
        if (ZepMain.FightInfo!.GetSide(player) is var side && !side.IsMine())
            ZepMain.FrontGameUI!.SetActionPoint(side, change.ValueAfter);
        return BaseInstruction.Nothing;
    }

    /// <summary>The player watches creatures or his relics, and what somebody has played doesn't hide them.</summary>
    public static void ClearBoard()
    {
        if (ZepMain.MatchTooltipFactory is var tooltips && tooltips != null)
            tooltips.ClearBoard();
    }

    /// <summary>A context for the thing on the board under a number; null, with a warning, when nothing is shown there.</summary>
    public static ScriptContextIsoObject? On<O>(GameEvent evt, int id) where O : class
    {
        if (ZepMain.GetFightObject<O>(id).Is(out Boards.IsoObject? found))
            return new(evt, found);
        Log.Warning($"{evt.EventType}: nothing on the board shows the {typeof(O).Name} #{id}.");
        return null;
    }

    /// <summary>A number changes: first the sign of better or worse, then it counts to its new value.</summary>
    /// <param name="evt">The event.</param>
    /// <param name="change">What it says. The end of an effect doesn't know what was shown last.</param>
    /// <param name="ended">An effect has ended.</param>
    /// <param name="shown">The number that the view shows.</param>
    /// <param name="animate">Lets it count.</param>
    /// <param name="better">The sign for more.</param>
    /// <param name="worse">The sign for less.</param>
    public static IEnumerator Count<V>(GameEvent evt, ValueModif change, bool ended, Func<V, int> shown, Func<V, int, IEnumerator?> animate,
        FightObjectEventEffect? better = null, FightObjectEventEffect? worse = null) where V : class
    {
        if (ContextOf<ScriptContextIsoObject>(evt) is not { } context || !context.IsoObject.Is(out V? view))
            yield break;
        int from = ended ? shown(view) : change.ValueBefore;
        if (from == change.ValueAfter)
            yield break;
        if ((change.ValueAfter > from ? better : worse) is { } sign)
            yield return Play(Book.Get(sign), context);
        if (context.IsoObject != null && animate(view, change.ValueAfter) is { } counting)
            yield return counting;
    }

    /// <summary>For numbers that don't count.</summary>
    public static IEnumerator? Set(Action set)
    {
        set();
        return null;
    }
}
