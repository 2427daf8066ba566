namespace Engine.Tests;

public sealed class InputTests : IDisposable
{
    private readonly Bench m_bench = new();

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void APressAndItsReleaseTakeTwoFramesAndTypedTextDoesnt()
    {
        Inputs.Add(new(InputKind.KeyDown, Key: Key.A));
        Inputs.Add(new(InputKind.KeyUp, Key: Key.A));
        Inputs.Add(new(InputKind.Text, Text: "a"));
        Inputs.Add(new(InputKind.MouseDown, new(5, 5)));
        m_bench.Frames();
        Assert.Equal((true, true, false), (Keys.Down(Key.A), Keys.Held(Key.A), Keys.Up(Key.A)));
        Assert.Equal([new KeyEvent(Key.A, '\0', 0), new KeyEvent(Key.None, 'a', 0)], Keys.Events);
        Assert.Equal(ButtonState.Up, Mouse.Button(0)); // what follows a waiting release waits too
        m_bench.Frames();
        Assert.Equal((false, false, true), (Keys.Down(Key.A), Keys.Held(Key.A), Keys.Up(Key.A)));
        Assert.Equal((ButtonState.WentDown, TouchPhase.Began, 1), (Mouse.Button(0), Touches.At(0).Phase, Touches.Count));
        m_bench.Frames();
        Assert.Equal((ButtonState.Held, TouchPhase.Stationary), (Mouse.Button(0), Touches.At(0).Phase));
        m_bench.Release();
        Assert.Equal((ButtonState.WentUp, TouchPhase.Ended), (Mouse.Button(0), Touches.At(0).Phase));
        m_bench.Frames();
        Assert.Equal((ButtonState.Up, 0), (Mouse.Button(0), Touches.Count));
    }

    [Fact]
    public void ALostFocusLeavesNothingPressed()
    {
        m_bench.Touch(7, 1, 1);
        m_bench.Touch(9, 2, 2);
        m_bench.Lift(7);
        m_bench.Touch(8, 3, 3);
        Assert.Equal([1, 0], [Touches.At(0).Finger, Touches.At(1).Finger]); // numbers are used again
        m_bench.Press(10, 10);
        Inputs.Add(new(InputKind.KeyDown, Key: Key.LeftShift));
        m_bench.Focus(false);
        Assert.Equal((ButtonState.Up, false), (Mouse.Button(0), Keys.Held(Key.LeftShift)));
        Assert.All(Enumerable.Range(0, Touches.Count), i => Assert.Equal(TouchPhase.Cancelled, Touches.At(i).Phase));
        m_bench.Frames();
        Assert.Equal(0, Touches.Count);
        m_bench.Focus(true);
        m_bench.Release();
        Assert.Equal(0, Touches.Count);
    }
}
