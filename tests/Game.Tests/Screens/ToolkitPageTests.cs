using Engine;

namespace Game.Tests.Screens;

public sealed class ToolkitPageTests
{
    [Fact]
    public void EveryPartOfTheToolkitLooksAsItDid()
    {
        using var screens = new ScreenBench();
        var canvas = new SceneObject("Canvas", rect: true).Add<Canvas>();
        Content.Shared<SceneObject>("ToolkitPage")!.Copy(canvas.Transform);
        screens.Bench.Frames(120);
        ScreenBench.SameAs("toolkit.png");
    }
}
