/*
 * Feeds touches, clicks and keys into a bench and reads what the input code makes of them. Time
 * passes only through Frames, so each test sets the pauses between its events by counting frames.
 * Ear listens from inside the frame loop, for a signal that a check after the frames could miss.
 */
using Corvane.ZEP.Consoles;
using Corvane.ZEP.Core;

namespace Game.Tests.Startup;

public sealed class InputTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void The_finger_that_presses_longest_leads()
    {
        var inputs = InputsManager.Instance;
        m_bench.Frames();
        m_bench.Touch(0, 100, 100);
        m_bench.Frames(5);
        m_bench.Touch(1, 300, 100);
        m_bench.Frames(5);
        Assert.Equal((100, 300, 2), (inputs.InputScreen0.Position.X, inputs.InputScreen1.Position.X, InputsManager.GetRealTouchCount()));
        // With the older finger gone, the remaining one moves from the second place to the first
        // and still counts as down.
        m_bench.Lift(0);
        m_bench.Frames(2);
        Assert.Equal((300, true), (inputs.InputScreen0.Position.X, inputs.InputScreen0.IsDown));
    }

    [Theory]
    [InlineData(0.1f, true)]
    [InlineData(0.25f, false)]
    public void Two_quick_clicks_are_a_double_click(float pause, bool isDouble)
    {
        var inputs = InputsManager.Instance;
        m_bench.Frames();
        m_bench.Press(50, 50);
        m_bench.Release();
        // At 60 frames a second, 0.1 gives 6 frames between the clicks and 0.25 gives 15.
        m_bench.Frames((int)(pause * 60));
        bool heard = false;
        // The flag is looked at in each late frame and kept by the "or", so it counts even if it
        // is gone again when Frames returns.
        new SceneObject("Ear").Add<Ear>().Heard = () => heard |= inputs.InputScreen0.OnDoubleClick;
        m_bench.Press(50, 50);
        m_bench.Frames();
        Assert.Equal(isDouble, heard);
    }

    [Fact]
    public void A_sequence_of_keys_must_be_quick()
    {
        int done = 0;
        new SceneObject("Keys").Add<KeySequence>().OnComboDone += () => done++;
        Key[] keys = [Key.UpArrow, Key.UpArrow, Key.DownArrow, Key.DownArrow, Key.LeftArrow, Key.RightArrow, Key.LeftArrow, Key.RightArrow, Key.B, Key.A];
        // The same ten keys are pressed twice, 5 frames apart and then 30 apart. Only the first
        // round may complete the sequence, hence a count of 1.
        foreach (int frames in new[] { 5, 30 })
        {
            foreach (var key in keys)
            {
                m_bench.Key(key);
                m_bench.Frames(frames);
            }
        }
        Assert.Equal(1, done);
    }
}

internal sealed partial class Ear : Component
{
    public Action? Heard { get; set; }

    protected override void LateFrame() => Heard?.Invoke();
}
