/*
 * Animates the gods' figures for a script: a named animation, the casting of a spell, or the
 * reaction to a fallen relic. Each Execute first asks for the mobile UI and ends there if it is
 * on, before looking for contexts, so no warnings arise either. The first and the last step only
 * fill in hooks of their animation base classes: which figure, which animation, and what follows
 * it. The spell step runs its own routine and lets the god choose the animation's name.
 */
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Scripts.Targets;
using Corvane.ZEP.Screens.Animations;

namespace Corvane.ZEP.Fights.Scripts.Instructions;

// These move the gods' figures beside the board. Portraits react by themselves, so nothing happens where gods are those.

public sealed partial class InstructionPlayGodAnimation : InstructionPlayAnimation
{
    /// <summary>Goes on after the animation.</summary>
    [Authored] public string? LoopAnimation { get; set; }

    /// <summary>
    /// Without the mobile UI the base class does the work and calls back into the two overrides
    /// below.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run) => PlayerPreferences.UseMobileUI ? Nothing : base.Execute(run);

    /// <summary>For who has no script. With a looping one the animation itself goes round.</summary>
    public static void PlayAnimation(GodView god, string animation, string? loopAnimation)
    {
        if (loopAnimation == null)
            AnimatedObjectUtility.PlayAnimAndGotoIdle(god, animation);
        else
            AnimatedObjectUtility.StartAnimAndLoop(god, animation);
    }

    /// <summary>
    /// Null means there is no figure to animate. A target that cannot be resolved and one that is
    /// no GodView get different warnings, which tells a wrongly authored step from a wrong context.
    /// </summary>
    protected override AnimatedObject? GetAnimatedObject(ScriptSequenceInstance run)
    {
        if (GetContext<IScriptContextWithGodView>(run, Target) is not { } context)
            return null;
        if (Target is not IBaseTargetWithTarget target)
            Warn(run, "Target doesn't handle targets");
        else if (target.GetTarget(context).Is(out GodView? god))
            return god;
        else
            Warn(run, "Context's target is not a GodView");
        return null;
    }

    /// <summary>
    /// Null when no loop is authored. Otherwise the follow-up starts LoopAnimation on the same
    /// figure and passes on whether StartAnim succeeded.
    /// </summary>
    protected override Func<bool>? GetEndAction(AnimatedObject on) => LoopAnimation == null ? null : () => on.StartAnim(LoopAnimation, loop: true);
}

/// <summary>The god casts the spell that is being played.</summary>
public sealed partial class InstructionPlayGodAnimationSpell : BaseInstruction
{
    /// <summary>
    /// WaitEnd and WaitLabel wait on the animation itself, in Play; WaitTime waits in Execute,
    /// after the god's routine.
    /// </summary>
    public enum WaitMode { DontWait, WaitEnd, WaitLabel, WaitTime }

    /// <summary>
    /// The label in the animation at which WaitLabel lets the script go on.
    /// </summary>
    private const string LAUNCHED = "fx";

    [Authored] public WaitMode Wait { get; set; } = WaitMode.WaitLabel;
    [Authored] public DynamicFloat WaitTime { get; set; } = 0;

    /// <summary>
    /// Needs three things in turn: the context of the card being played, its god and its card view.
    /// The first one missing is reported and nothing plays.
    /// </summary>
    public override IEnumerator Execute(ScriptSequenceInstance run)
    {
        if (PlayerPreferences.UseMobileUI)
            yield break;
        if (run.GetFirstContext<ScriptContextCardToBePlayed>() is not { } context)
            Warn(run, "Could not find any ScriptContextCardToBePlayed context");
        else if (!context.GodView.Is(out GodView? god))
            Warn(run, "could not find a target GodView");
        else if (context.CardView == null)
            Warn(run, "could not find a target CardView");
        else
        {
            // The god picks the animation for this card and calls back with its name; Play starts
            // it and returns the state to wait on, or null.
            yield return god.PlaySpellAnimation(context.CardView, name => Play(god, name));
            // The time is read only after the god's routine has ended and comes on top of it. With
            // 1.5 the script waits 1.5 seconds more; zero or less adds no wait.
            if (Wait == WaitMode.WaitTime && WaitTime.GetValue(run.Data) is > 0 and var seconds)
                yield return Waitable.Seconds(seconds);
        }
    }

    /// <summary>
    /// The waiting variants take StartIdle along, so the figure still gets back to idle when the
    /// script has moved on. DontWait and WaitTime share the last way, which returns null because
    /// there is no state to wait on.
    /// </summary>
    private AnimatedObjectState? Play(GodView god, string name)
    {
        if (Wait == WaitMode.WaitEnd)
            return AnimatedObjectUtility.PlayAnimAndWaitForCompletion(god, name, god.StartIdle);
        if (Wait == WaitMode.WaitLabel)
            return AnimatedObjectUtility.PlayAnimAndWaitForLabel(god, name, LAUNCHED, god.StartIdle);
        AnimatedObjectUtility.PlayAnimAndGotoIdle(god, name);
        return null;
    }
}

/// <summary>A god sees a relic fall; the last one decides how he stands from then on.</summary>
public sealed partial class InstructionPlayGodAnimationOvrinDestroyed : InstructionBaseAnimation
{
    /// <summary>
    /// Written by GetAnimatedObject and read by GetAnimation, so the figure has to be asked for
    /// before the animation. It belongs to the instruction, not to the run.
    /// </summary>
    private bool m_isLastRelic;

    /// <summary>The one whose relic it was; else the other.</summary>
    [Authored] public bool AffectedGod { get; set; } = true;

    public override IEnumerator Execute(ScriptSequenceInstance run) => PlayerPreferences.UseMobileUI ? Nothing : base.Execute(run);

    /// <summary>
    /// Finds the removed relic first, as its owner decides which god is meant. The view must still
    /// be known to the game at this moment, or the step warns and gives null.
    /// </summary>
    protected override AnimatedObject? GetAnimatedObject(ScriptSequenceInstance run)
    {
        if (run.GetFirstContextWithEvent<FightObjectRemovedEvent>()?.Trigger is not FightObjectRemovedEvent removed)
        {
            Warn(run, "Could not find a context matching FightObjectRemovedEvent");
            return null;
        }
        if (!ZepMain.GetFightObject<OvrinView>(removed.ConcernedFightObject).Is(out OvrinView? relic))
        {
            Warn(run, "could not retrieve OvrinView");
            return null;
        }
        // Looks among the events that the removal caused; a LastOvrinDestroyedEvent there marks
        // the final relic.
        m_isLastRelic = GameEventLogicExecutor.Hierarchy.GetTriggeredEvents<LastOvrinDestroyedEvent>(removed).Any();
        // Comparing the two flags covers all four cases. My relic with AffectedGod gives my god,
        // my relic without it the other one; the opponent's relic without it gives mine again,
        // since false equals false.
        return ZepMain.Playground!.GetAvatar(isMine: AffectedGod == relic.IsMine);
    }

    /// <summary>
    /// Never loops by itself. After the last relic he does not return to idle either, so that he
    /// keeps the pose of defeat or victory.
    /// </summary>
    protected override string GetAnimation(ScriptSequenceInstance run, AnimatedObject on, out bool loop, out bool returnToIdle)
    {
        (loop, returnToIdle) = (false, !m_isLastRelic);
        return (AffectedGod, m_isLastRelic) switch
        {
            (true, false) => "ovrinLost",
            (false, false) => "ovrinBreak",
            (true, true) => "defeat",
            (false, true) => "victory",
        };
    }

    /// <summary>
    /// The god himself says whether his final animation has a loop to follow, with one flag for
    /// defeat and one for victory; without it there is no follow-up. The cast fails for a figure
    /// that is no GodView.
    /// </summary>
    protected override Func<bool>? GetEndAction(AnimatedObject on)
    {
        var god = (GodView)on;
        return (AffectedGod ? god.DefeatAnimationLoops : god.VictoryAnimationLoops) ? () => god.StartAnim(AffectedGod ? "defeatLoop" : "victoryLoop", loop: true) : null;
    }
}
