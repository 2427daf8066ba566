/*
 * Checks tweens, easing, the animator and splines by running frames of a known length and
 * comparing the values written. Lamp is the animated component: it holds the values and lists the
 * calls it gets. Animate puts a Lamp and an Animator on the test's object and hands over the clips
 * and the controller, whose states name the clips. Time moves only through Bench, so each expected
 * value can be worked out from the number and length of the frames.
 */
using System.Numerics;

namespace Engine.Tests;

/// <summary>Something to animate.</summary>
public partial class Lamp : Component
{
    public readonly List<string> Calls = [];

    [Authored]
    public float Light { get; set; }

    [Authored]
    public Colour Colour { get; set; }

    [Callable]
    public void Ring(int times) => Calls.Add($"ring{times}");

    protected internal override void WhenAnimated() => Calls.Add("animated");
}

/// <summary>Switches its object off when its state is entered, as closed screens do.</summary>
public partial class SwitchOff : AnimatorBehaviour
{
    public override void Enter(Animator a, StateInfo s) => a.SceneObject.Active = false;
}

public sealed class MotionTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly SceneObject m_object = new("o");

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void Tweens_write_from_the_next_step_on_and_end_on_their_target()
    {
        var written = new List<float>();
        int done = 0;
        // The first step writes the start, not the first advance: three frames of 0.04 give 10, 14
        // and 18. The fourth passes 0.1 and is held at 20, and the fifth writes nothing, hence
        // four values and one Done.
        Tween.Value(m_object, 10, 20, 0.1f, written.Add, new TweenOptions { Done = () => done++ });
        m_object.Active = false; // an inactive owner doesn't matter
        Assert.Empty(written);
        m_bench.Frames(3, 0.04);
        Assert.Equal([10, 14, 18], written.Select(v => MathF.Round(v, 3)));
        Assert.Equal(0, done);
        m_bench.Frames(2, 0.04);
        Assert.Equal(20, written[^1]);
        Assert.Equal((4, 1), (written.Count, done));

        // Even with no duration the move waits for the next step, so Done has not been called
        // again on the line below.
        int now = Tween.Move(m_object.Transform, new(1, 2, 3), 0, new TweenOptions { Done = () => done++ });
        Assert.Equal(1, done);
        m_bench.Frames();
        Assert.Equal(new Vector3(1, 2, 3), m_object.Transform.Position);
        Assert.False(Tween.Running(now));
    }

    [Fact]
    public void Cancelling_is_silent_finishing_is_not_and_the_dead_are_forgotten()
    {
        LoggedErrors.Expect("on purpose");
        string said = "";
        int cancelled = Tween.Call(m_object, 0.1f, () => said += "cancelled");
        // Finish calls the end although its 99 seconds are far from over.
        int finished = Tween.Call(m_object, 99, () => said += "finished ");
        // Its owner is destroyed below, so it must vanish without its Done, even while it still
        // waits for its delay.
        Tween.Value(m_object, 0, 1, 99, v => said += v, new TweenOptions { Delay = 99, Done = () => said += "dead" });
        var other = new SceneObject("other");
        // A tween whose callback throws is dropped with a logged error, which the final count of 0
        // depends on.
        Tween.Value(other, 0, 1, 0.1f, _ => throw new InvalidOperationException("on purpose"));
        // With Loops = 1 and BackAndForth there is a way back too, and Done is called once, after
        // it.
        Tween.Value(other, 0, 1, 0.05f, _ => { }, new TweenOptions { Loops = 1, BackAndForth = true, Done = () => said += "twice" });
        Tween.Cancel(cancelled);
        Tween.Finish(finished);
        m_object.Destroy();
        m_bench.Frames(8);
        Assert.Equal("finished twice", said);
        Assert.Equal(0, Tween.Count);
    }

    /// <summary>
    /// OutBack shoots past its target, so a value above 1 is right. InOutCubic gives 4 * 0.25³ =
    /// 0.0625 in its first half. A time of 2 is held at 1.
    /// </summary>
    [Theory]
    [InlineData(Ease.OutBack, 0.5f, 1.0877f)]
    [InlineData(Ease.InOutCubic, 0.25f, 0.0625f)]
    [InlineData(Ease.InQuad, 2f, 1f)]
    public void Eases_have_their_shape(Ease ease, float t, float value) => Assert.Equal(value, ease.At(t), 3);

    private Animator Animate(Controller controller, params Clip[] clips)
    {
        m_object.Add<Lamp>();
        var animator = m_object.Add<Animator>();
        ((List<Clip>)animator.Clips).AddRange(clips);
        animator.Controller = controller;
        return animator;
    }

    /// <summary>
    /// A straight line between two keys, so halfway in time is halfway in value. The name gives the
    /// component and then its member.
    /// </summary>
    private static NumberTrack Light(float from, float to, float seconds) => new(null, "Lamp.light", [new(0, new(from)), new(seconds, new(to))]);

    [Fact]
    public void A_screen_opens_and_closes_by_its_flag()
    {
        // The 0 makes Hidden stand still at the start of the Open clip, so Light stays at 1 while
        // the screen waits. Closing needs no condition: it goes on to Closed after one length of
        // its clip, and Closed switches the object off.
        var controller = new Controller("Menu", [new("IsOpen", ParameterKind.Flag)],
        [
            new("Hidden", "Open", 0) { Ways = [new("Opening", Condition.Parse("IsOpen"))] },
            new("Opening", "Open") { Ways = [new("Closing", Condition.Parse("!IsOpen"))] },
            new("Closing", "Close") { Ways = [new("Closed", [], After: 1)] },
            new("Closed") { Behaviours = [new SwitchOff()] },
        ]);
        var animator = Animate(controller, new Clip("Open", 0.1f, [Light(1, 2, 0.1f)]), new Clip("Close", 0.1f, [Light(2, 0, 0.1f)]));
        var lamp = m_object.Get<Lamp>()!;
        m_bench.Frames(3, 0.05);
        Assert.Equal(1, lamp.Light);
        animator.Set("IsOpen", true);
        // The first frame enters Opening at time 0 and the second advances 0.05 of 0.1 seconds, so
        // Light is halfway from 1 to 2.
        m_bench.Frames(2, 0.05);
        Assert.Equal(1.5f, lamp.Light, 3);
        m_bench.Frames(4, 0.05);
        // State.Time counts clip lengths and runs on past the end: 0.25 seconds of a 0.1 second
        // clip are 2.5. The clip doesn't loop, so Light stays at its last key.
        Assert.Equal((2, 2.5f), (lamp.Light, animator.State.Time));
        animator.Set("IsOpen", false);
        m_bench.Frames(2, 0.05);
        Assert.Equal(1, lamp.Light, 3);
        m_bench.Frames(2, 0.05);
        Assert.False(m_object.Active);
        // Switching on again starts from the first state, not from Closed, which would switch the
        // object off at once.
        m_object.Active = true;
        Assert.Equal(Animator.Hash("Hidden"), animator.State.Name);
    }

    [Fact]
    public void Calls_fire_once_in_order_and_touched_components_are_told_once()
    {
        // The calls are listed out of order on purpose of the check: the later one stands first.
        // Two tracks write to the same Lamp, which may still be told only once a frame.
        var clip = new Clip("Loop", 0.1f, [Light(0, 1, 0.1f), new NumberTrack("", "colour", [new(0, Vector4.One)])],
            [new(0.09f, "Ring", 2), new(0, "Ring", 1)], loops: true);
        var animator = Animate(new Controller("c", [], [new("Loop", "Loop")]), clip);
        var lamp = m_object.Get<Lamp>()!;
        // The frames fall on 0, 0.06, 0.12 and 0.18. The third passes 0.09 and then the loop's
        // end, so ring2 comes before the ring1 of the new round.
        m_bench.Frames(4, 0.06);
        Assert.Equal("ring1 animated animated ring2 ring1 animated animated", string.Join(" ", lamp.Calls));
        Assert.Equal(Colour.White, lamp.Colour);
        lamp.Calls.Clear();
        animator.Speed = 0;
        animator.Play("Loop", 0.95f);
        m_bench.Frames();
        Assert.Equal("animated", string.Join(" ", lamp.Calls)); // scrubbing writes and calls nothing
        Assert.Equal(0.95f, lamp.Light, 3);
    }

    [Fact]
    public void A_trigger_lasts_until_it_is_used_and_values_blend()
    {
        // Neither Go nor level is declared in the controller; both are used by name alone.
        var controller = new Controller("c", [],
            [new("A", "A") { Ways = [new("B", Condition.Parse("Go & level>=2"), Blend: 0.2f)] }, new("B", "B") { Ways = [new("A", Condition.Parse("Go"))] }]);
        var animator = Animate(controller, new Clip("A", 1, [Light(0, 0, 1)]), new Clip("B", 1, [Light(10, 10, 1)]));
        var lamp = m_object.Get<Lamp>()!;
        animator.Trigger("Go");
        // Go is set but level is not yet 2, so the way stays closed and the trigger must be kept.
        m_bench.Frames(3, 0.05);
        animator.Set("level", 2);
        // The first frame starts the blend and two more make 0.1 of its 0.2 seconds, so Light is
        // halfway between 0 and 10.
        m_bench.Frames(3, 0.05);
        Assert.Equal(5, lamp.Light, 3);
        Assert.True(animator.State.InTransition);
        // B leads back to A on Go. Staying in B shows that the first change used the trigger up.
        m_bench.Frames(10, 0.05);
        Assert.Equal((10, Animator.Hash("B")), (lamp.Light, animator.State.Name));
    }

    [Fact]
    public void A_spline_is_walked_at_constant_speed()
    {
        var path = new Spline(new(0, 0, 0), new(0, 0, 0), new(1, 0, 0), new(10, 0, 0), new(10, 0, 0));
        Assert.Equal(Vector3.Zero, path.At(0));
        Assert.Equal(10, path.At(1).X, 3);
        // The pieces are 1 and 9 long, so plain interpolation by piece would be slow at first and
        // fast later. Equal steps of the parameter must cover about equal distances.
        Assert.Equal(path.At(0.2f).X - path.At(0.1f).X, path.At(0.9f).X - path.At(0.8f).X, 1);
    }
}
