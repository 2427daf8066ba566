/*
 * Copies the shared toolkit page under a fresh canvas, runs 120 frames and compares the picture
 * with toolkit.png.
 */
namespace Game.Tests.Screens;

public sealed class ToolkitPageTests
{
    [Fact]
    public void Every_part_of_the_toolkit_looks_as_it_did()
    {
        using var screens = new ScreenBench();
        var canvas = new SceneObject("Canvas", rect: true).Add<Canvas>();
        Content.Shared<SceneObject>("ToolkitPage")!.Copy(canvas.Transform);
        screens.Bench.Frames(120);
        ScreenBench.SameAs("toolkit.png");
    }
}
