/*
 * Checks how queued input turns into the state that a game reads in a frame. A test puts events
 * into Inputs, or lets Bench do it, runs frames, and then reads Keys, Mouse, Touches or Clock.
 * These are static, so each test gets a Bench of its own, which is disposed after it. The rule
 * behind several cases is that a press must be seen for one frame before its release, so events
 * can stay queued for later frames.
 */
namespace Engine.Tests;

public sealed class InputTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void A_press_and_its_release_take_two_frames()
    {
        Inputs.Add(new(InputKind.KeyDown, Key: Key.A));
        Inputs.Add(new(InputKind.Text, Text: "a"));
        Inputs.Add(new(InputKind.KeyUp, Key: Key.A));
        Inputs.Add(new(InputKind.MouseDown, new(5, 5)));
        m_bench.Frames();
        Assert.Equal((true, true, false), (Keys.Down(Key.A), Keys.Held(Key.A), Keys.Up(Key.A)));
        // The key and its character are two events: the first carries no character, the second no
        // key.
        Assert.Equal([new KeyEvent(Key.A, '\0', 0), new KeyEvent(Key.None, 'a', 0)], Keys.Events);
        Assert.Equal(ButtonState.Up, Mouse.Button(0)); // what follows a waiting release waits too
        // Now the key's release and the mouse press go through together, as neither has to wait
        // for the other.
        m_bench.Frames();
        Assert.Equal((false, false, true), (Keys.Down(Key.A), Keys.Held(Key.A), Keys.Up(Key.A)));
        Assert.Equal((ButtonState.WentDown, TouchPhase.Began, 1), (Mouse.Button(0), Touches.At(0).Phase, Touches.Count));
        m_bench.Frames();
        Assert.Equal((ButtonState.Held, TouchPhase.Stationary), (Mouse.Button(0), Touches.At(0).Phase));
        // No call of Frames follows, so Release runs the frame itself.
        m_bench.Release();
        Assert.Equal((ButtonState.WentUp, TouchPhase.Ended), (Mouse.Button(0), Touches.At(0).Phase));
        m_bench.Frames();
        Assert.Equal((ButtonState.Up, 0), (Mouse.Button(0), Touches.Count));
    }

    [Fact]
    public void A_lost_focus_leaves_nothing_pressed()
    {
        m_bench.Touch(7, 1, 1);
        m_bench.Touch(9, 2, 2);
        m_bench.Lift(7);
        m_bench.Touch(8, 3, 3);
        // Touch 7 had number 0 and touch 9 number 1. Lifting 7 frees the 0 for touch 8, which
        // still stands behind 9 in the list.
        Assert.Equal([1, 0], [Touches.At(0).Finger, Touches.At(1).Finger]); // numbers are used again
        m_bench.Press(10, 10);
        Inputs.Add(new(InputKind.KeyDown, Key: Key.LeftShift));
        // The button goes straight to Up, without a WentUp that could pass for a click. The
        // touches stay for one more frame as Cancelled, so that their users hear of it.
        m_bench.Focus(false);
        Assert.Equal((ButtonState.Up, false), (Mouse.Button(0), Keys.Held(Key.LeftShift)));
        Assert.All(Enumerable.Range(0, Touches.Count), i => Assert.Equal(TouchPhase.Cancelled, Touches.At(i).Phase));
        m_bench.Frames();
        Assert.Equal(0, Touches.Count);
        m_bench.Focus(true);
        // The lost focus has already ended the press, so this release must not bring a touch back.
        m_bench.Release();
        Assert.Equal(0, Touches.Count);
    }

    [Fact]
    public void A_double_click_that_arrives_at_once_is_two_clicks_and_leaves_no_touch()
    {
        for (int i = 0; i < 2; i++)
        {
            Inputs.Add(new(InputKind.MouseDown, new(5, 5)));
            Inputs.Add(new(InputKind.MouseUp, new(5, 5)));
        }
        // Four events need four frames. An ended touch still counts in its own frame and is gone
        // when the next press begins, so the count stays at 1 and doesn't reach 2.
        foreach (var (button, touches) in new[] { (ButtonState.WentDown, 1), (ButtonState.WentUp, 1), (ButtonState.WentDown, 1), (ButtonState.WentUp, 1), (ButtonState.Up, 0) })
        {
            m_bench.Frames();
            Assert.Equal((button, touches), (Mouse.Button(0), Touches.Count));
        }
    }

    /// <summary>However slow a frame is and however quick the hand.</summary>
    [Fact]
    public void A_press_and_a_release_happen_where_the_pointer_was()
    {
        Inputs.Add(new(InputKind.MouseDown, new(5, 5)));
        Inputs.Add(new(InputKind.MouseMove, new(90, 90)));
        Inputs.Add(new(InputKind.MouseUp, new(100, 100)));
        Inputs.Add(new(InputKind.MouseMove, new(300, 300)));
        // The press holds back the move to 90, so the first frame stays at 5. The second takes
        // that move and the release at 100, and the last move waits for the third.
        foreach (var (button, at) in new[] { (ButtonState.WentDown, 5), (ButtonState.WentUp, 100), (ButtonState.Up, 300) })
        {
            m_bench.Frames();
            Assert.Equal((button, new(at, at)), (Mouse.Button(0), Mouse.Position));
        }
    }

    /// <summary>On a slow computer many repetitions come within a frame.</summary>
    [Theory]
    [InlineData(Key.Tab)]
    [InlineData(Key.Return)]
    [InlineData(Key.Escape)]
    public void A_key_held_down_keeps_no_other_input_waiting(Key key)
    {
        m_bench.Hold(key);
        // If each repetition needed a frame of its own, the click behind them would come many
        // frames late.
        m_bench.Repeat(key, 10);
        m_bench.Press(5, 5);
        Assert.Equal(ButtonState.WentDown, Mouse.Button(0));
    }

    [Fact]
    public void A_release_without_its_press_is_none()
    {
        m_bench.Press(5, 5);
        m_bench.Focus(false);
        m_bench.Focus(true);
        m_bench.Release();
        Assert.Equal(ButtonState.Up, Mouse.Button(0));
    }

    /// <summary>A press and its release take two frames, however quick the hand is.</summary>
    [Theory]
    [InlineData(0.016, 30, true)]
    [InlineData(0.016, 32, false)]
    [InlineData(0.6, 4, true)]
    [InlineData(0.6, 6, false)]
    public void A_quick_hand_is_known_in_slow_frames_too(double frame, int frames, bool isQuick)
    {
        m_bench.Frames(1, frame);
        double press = Clock.Real;
        // At 0.016 seconds, 30 frames last 0.48 and 32 last 0.512, on either side of the half
        // second. At 0.6 seconds, 4 frames last 2.4 and still count as soon, so the time alone
        // doesn't decide.
        m_bench.Frames(frames, frame);
        Assert.Equal(isQuick, Clock.IsSoonAfter(press, 0.5f));
    }

    [Fact]
    public void A_click_that_is_told_twice_in_one_moment_is_one_click()
    {
        const ulong MS = 1_000_000;
        var echoes = new ClickEchoes();
        (int Button, bool Down, ulong Time, bool Told)[] reports =
        [
            (0, true, 100 * MS, false), (0, false, (100 * MS) + 70_000, false),
            (0, true, (100 * MS) + 340_000, true), (0, false, (100 * MS) + 360_000, true),
            (1, true, (100 * MS) + 400_000, false), (1, false, 101 * MS, false), // another button
            (0, true, 140 * MS, false), (0, false, 180 * MS, false), // a quick hand
        ];
        // The answers depend on earlier reports, so the order matters. The second press of button
        // 0 comes 0.34 milliseconds after the first and is an echo; the one at 140 is 40
        // milliseconds away and is real.
        Assert.All(reports, r => Assert.Equal(r.Told, echoes.Has(r.Button, r.Down, r.Time)));
    }
}
