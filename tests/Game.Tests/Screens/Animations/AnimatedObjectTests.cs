/*
 * Checks how waits for animations end, first with a puppet whose progress the test sets by hand,
 * then with a real Animator. AnimatedObjectUtility starts an animation on the puppet and stores
 * the running wait in its CurrentAnimatedObjectState. The test then sets Label or Complete and
 * runs frames so that the wait can notice. Calls records starts, stops and callbacks in order, and
 * the tests compare that text.
 */
using Corvane.ZEP.Screens.Animations;

namespace Game.Tests.Screens.Animations;

/// <summary>Something that is animated by hand.</summary>
public partial class Puppet : Component, AnimatedObject
{
    public string Playing = "", Label = "", Calls = "";
    public bool Complete;

    public AnimatedObjectState? CurrentAnimatedObjectState { get; set; }

    public SceneObject GameObject => SceneObject;

    /// <summary>
    /// Looks at the last animation that was started; StopAnim leaves the name alone.
    /// </summary>
    public bool IsCurrentAnimationNamed(string name) => Playing == name;

    public bool CurrentAnimationReachedLabel(string name, string label) => Label == label;

    public bool CurrentAnimationIsComplete(string name) => Complete;

    public bool StartIdle() => StartAnim("idle", loop: true);

    public bool StartAnim(string animationName, bool loop)
    {
        // Refused before anything is changed, so the earlier animation and the log stay as they
        // were.
        if (animationName == "unknown")
            return false;
        (Playing, Label, Complete) = (animationName, "", false);
        // A looping start is marked with a star: "idle" with loop gives "idle* ".
        Calls += $"{animationName}{(loop ? "*" : "")} ";
        return true;
    }

    public bool StopAnim()
    {
        Calls += "stop ";
        return true;
    }
}

public sealed class AnimatedObjectTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly Puppet m_puppet;

    public AnimatedObjectTests()
    {
        new SceneObject("Game").Add<GameSingleton>();
        m_puppet = new SceneObject("puppet").Add<Puppet>();
    }

    public void Dispose() => m_bench.Dispose();

    private bool Said()
    {
        m_puppet.Calls += "said ";
        return true;
    }

    [Fact]
    public void A_wait_ends_at_the_label_and_the_callback_comes_at_the_end()
    {
        var atLabel = AnimatedObjectUtility.PlayAnimAndWaitForLabel(m_puppet, "attack", "hit", Said);
        m_puppet.SceneObject.Active = false; // the wait isn't the puppet's own
        m_bench.Frames(3);
        Assert.True(atLabel.KeepWaiting);
        m_puppet.Label = "hit";
        m_bench.Frames();
        Assert.False(atLabel.KeepWaiting);
        var atEnd = m_puppet.CurrentAnimatedObjectState!;
        // Reaching the label ends only the first wait. A second one has taken its place on the
        // puppet and runs to the end of the animation, where Said is called.
        Assert.NotSame(atLabel, atEnd);
        Assert.True(atEnd.KeepWaiting);
        m_puppet.Complete = true;
        m_bench.Frames(2);
        Assert.Equal((false, "attack said "), (atEnd.KeepWaiting, m_puppet.Calls));
    }

    [Fact]
    public void A_new_animation_ends_the_last_wait_without_its_callback()
    {
        var first = AnimatedObjectUtility.PlayAnimAndWaitForCompletion(m_puppet, "hit", Said);
        var second = AnimatedObjectUtility.PlayAnimAndGotoIdle(m_puppet, "jump");
        // The first wait ends inside the second call, before any frame, and the log below has no
        // "said" for it.
        Assert.Equal((false, true), (first.KeepWaiting, second.KeepWaiting));
        m_puppet.Complete = true;
        m_bench.Frames(2);
        Assert.Equal("hit jump idle* ", m_puppet.Calls);
        // Without a callback the end of the animation leads to StopAnim, hence "die stop "; with
        // Said, as in the first test, no stop is logged.
        var third = AnimatedObjectUtility.PlayAnimAndWaitForCompletion(m_puppet, "die", null);
        m_puppet.Complete = true;
        m_bench.Frames(2);
        Assert.Equal((false, "hit jump idle* die stop "), (third.KeepWaiting, m_puppet.Calls));
    }

    [Fact]
    public void What_cant_be_played_or_is_destroyed_isnt_waited_for()
    {
        var running = AnimatedObjectUtility.PlayAnimAndWaitForCompletion(m_puppet, "hit", Said);
        var never = AnimatedObjectUtility.PlayAnimAndWaitForLabel(m_puppet, "unknown", "", Said);
        // Even a failed start ends the wait that was running, though that wait stays stored as the
        // current one. Neither calls Said.
        Assert.Equal((false, false), (running.KeepWaiting, never.KeepWaiting));
        Assert.Same(running, m_puppet.CurrentAnimatedObjectState);
        var last = AnimatedObjectUtility.PlayAnimAndWaitForCompletion(m_puppet, "die", Said);
        m_puppet.Complete = true;
        // Destroyed in the same moment as it completes: the wait ends, but "said" must be missing
        // from the log.
        m_puppet.SceneObject.DestroyNow();
        m_bench.Frames();
        Assert.Equal((false, "hit die "), (last.KeepWaiting, m_puppet.Calls));
    }

    [Fact]
    public void An_animator_is_started_by_triggers_and_done_when_its_state_is()
    {
        var animator = new SceneObject("relic").Add<Animator>();
        ((List<Clip>)animator.Clips).AddRange([new Clip("idle", 1, [], loops: true), new Clip("dead", 0.1f, [])]);
        // Only the "dead" trigger has a way out of "idle"; "other" is a known trigger that leads
        // nowhere.
        animator.Controller = new Controller("Relic", [new("dead", ParameterKind.Trigger), new("other", ParameterKind.Trigger)],
        [
            new("idle", "idle") { Ways = [new("dead", Condition.Parse("dead"))] },
            new("dead", "dead"),
        ]);
        Assert.False(AnimatorAnimatedObject.StopAnim(animator)); // it loops
        // The controller has no parameter named "fly", so there is nothing to trigger.
        Assert.False(AnimatorAnimatedObject.StartAnim(animator, "fly", loop: false));
        animator.Trigger("other");
        Assert.True(AnimatorAnimatedObject.StartAnim(animator, "dead", loop: false));
        // The trigger is set but the state is still "idle", and an animation that isn't the
        // current one counts as complete.
        Assert.True(AnimatorAnimatedObject.AnimationIsComplete(animator, "dead")); // another state
        // Long enough to enter "dead" but not to finish its clip of 0.1 seconds; the next two
        // frames add 0.12 seconds and carry it past the end.
        m_bench.Frames(3, 0.04);
        Assert.Equal((true, false), (AnimatorAnimatedObject.IsAnimationNamed(animator, "dead"), AnimatorAnimatedObject.AnimationIsComplete(animator, "dead")));
        m_bench.Frames(2, 0.06);
        Assert.Equal((true, true), (AnimatorAnimatedObject.StopAnim(animator), AnimatorAnimatedObject.AnimationIsComplete(animator, "dead")));
    }
}
