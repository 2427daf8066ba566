using Corvane.ZEP.Core;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;

namespace Game.Tests;

/// <summary>The game's services and a camera, for tests of screens from the built content.</summary>
public sealed class ScreenBench : IDisposable
{
    public ScreenBench(GraphicsMode mode = GraphicsMode.Offscreen, int width = 1366, int height = 768)
    {
        PlayerPreferences.DeleteAll();
        ClientStage.Current = new GameStage();
        Bench = new(mode, width, height);
        new SceneObject("Game").Add<GameSingleton>().SceneObject.Add<ShortcutManager>();
        var camera = new SceneObject("CameraUI").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        camera.ClearColour = new Colour32(0x1B, 0x1A, 0x33);
    }

    public Bench Bench { get; }

    /// <summary>A copy of a template, from an archive that is opened with what it needs.</summary>
    public T Make<T>(string archive, string template) where T : Component
        => Open(archive).Load<SceneObject>(template)!.Copy().Get<T>()!;

    /// <summary>Clicks the middle of something that can be seen.</summary>
    public void Click(Component what)
    {
        var at = Camera.Main!.WorldToScreen(what.Transform.ToWorld(new(((RectTransform)what.Transform).Rect.Centre, 0)));
        Bench.Press(at.X, at.Y);
        Bench.Release();
    }

    public static void SameAs(string picture) => Bench.SameAs(Path.Combine(Folder(), "Pictures", picture));

    public void Dispose() => Bench.Dispose();

    private Archive Open(string name)
    {
        var operation = Archive.Open(name);
        Bench.Until(() => operation.Done);
        Assert.Null(operation.Error);
        foreach (string needed in operation.Result!.Dependencies)
            Open(needed);
        return operation.Result;
    }

    private static string Folder([System.Runtime.CompilerServices.CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;
}
