/*
 * Draws a text offscreen and compares the pixels of the whole screen. The two values have the same
 * length and the same letters and differ only in where the blank stands, so a change noticed by
 * counting alone would leave the old picture. Show sets the value, lets two frames pass and reads
 * the screen.
 */
namespace Engine.Tests;

public sealed class TextChangeTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 600, 200);

    public void Dispose() => m_bench.Dispose();

    [Fact]
    public void Blanks_may_move_within_a_text_of_the_same_length()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Screen;
        canvas.Reference = new(600, 200);
        var o = new SceneObject("text", rect: true);
        o.Transform.SetParent(canvas.Transform, keepWorld: false);
        ((RectTransform)o.Transform).SizeDelta = new(500, 100);
        var text = o.Add<Text>();
        (text.Font, text.FontSize, text.Align) = (TestFonts.Make(), 52, Align.MiddleLeft);
        byte[] first = Show("WWWW WW");
        Assert.NotEqual(first, Show("WW WWWW"));
        Assert.Equal(first, Show("WWWW WW"));

        // What is drawn doesn't depend on what stood there before.
        text.Value = "";
        m_bench.Frames();
        Assert.Equal(first, Show("WWWW WW"));

        byte[] Show(string value)
        {
            text.Value = value;
            m_bench.Frames(2);
            return Drawing.ReadScreen();
        }
    }
}
