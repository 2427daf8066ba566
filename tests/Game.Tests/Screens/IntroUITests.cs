using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Screens;

public sealed class IntroUITests : IDisposable
{
    private ScreenBench? m_screens;

    public void Dispose() => m_screens?.Dispose();

    private IntroUI Open(UIMenu menu, int width = 1366, int height = 768)
    {
        m_screens = new(width: width, height: height);
        var canvas = new SceneObject("CanvasUI", rect: true).Add<Canvas>();
        return ResourcesLoader.LoadUIMenu(UICreator.GetPrefabName(menu), duplicated: false)!.Copy(canvas.Transform).Get<IntroUI>()!;
    }

    [Fact]
    public void Shots()
    {
        foreach (string size in Environment.GetEnvironmentVariable("SIZES")!.Split(' '))
        foreach (string name in Environment.GetEnvironmentVariable("SCREENS")!.Split(' '))
        {
            var s = size.Split('x').Select(int.Parse).ToArray();
            var intro = Open(Enum.Parse<UIMenu>(name), s[0], s[1]);
            m_screens!.Bench.Frames();
            intro.Open();
            var w = System.Diagnostics.Stopwatch.StartNew(); long g = GC.GetAllocatedBytesForCurrentThread();
            m_screens!.Bench.Until(() => intro.IsIdle);
            Console.WriteLine($"open {w.ElapsedMilliseconds}"); w.Restart(); m_screens.Bench.Frames(60); Console.WriteLine($"60 frames {w.ElapsedMilliseconds} {GC.GetAllocatedBytesForCurrentThread() - g}");
            Bench.Screenshot($"/tmp/{name}-{size}-a.png");
            var r = intro.Run(intro.ShowProgressBarCoroutine());
            m_screens.Bench.Until(() => !r.Running);
            intro.UpdateProgressBar(0.658f, "Waking the lanterns");
            m_screens.Bench.Frames(2);
            Bench.Screenshot($"/tmp/{name}-{size}-b.png");
            intro.UpdateProgressBar(1, "Every lantern is awake");
            intro.ShowStartButton();
            m_screens.Bench.Frames(60);
            Bench.Screenshot($"/tmp/{name}-{size}-c.png");
            m_screens.Dispose();
        }
    }
}
