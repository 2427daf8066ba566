/*
 * Runs the intro screen and its variants on a small bench and waits frame by frame for their
 * coroutines. Make loads the prefab of a variant and copies it under a new canvas. The tests let
 * the copy open until it is idle before they ask for its progress bar or its start button, then
 * look in the scene for what has changed.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens;

public sealed class IntroUITests : IDisposable
{
    /// <summary>
    /// IsSeen compares with this height, so the two numbers must change together.
    /// </summary>
    private readonly ScreenBench m_screens = new(width: 683, height: 384);

    public void Dispose() => m_screens.Dispose();

    private IntroUI Make(UIMenu menu)
    {
        var canvas = new SceneObject("CanvasUI", rect: true).Add<Canvas>();
        return ResourcesLoader.LoadUIMenu(UICreator.GetPrefabName(menu), duplicated: false)!.Copy(canvas.Transform).Get<IntroUI>()!;
    }

    [Theory]
    [InlineData(UIMenu.IntroUI)]
    [InlineData(UIMenu.IntroUI_Standard)]
    [InlineData(UIMenu.IntroUI_Halloween)]
    [InlineData(UIMenu.IntroUI_Noel)]
    [InlineData(UIMenu.IntroUI_SaintValentin)]
    [InlineData(UIMenu.IntroUI_SaintPatrick)]
    [InlineData(UIMenu.IntroUI_Plimm)]
    public void It_opens_shows_the_progress_and_closes(UIMenu menu)
    {
        var intro = Make(menu);
        string heard = "";
        intro.AnimOpenSound += () => heard += "open ";
        var opening = intro.Run(intro.OpenCoroutine());
        m_screens.Bench.Until(() => !opening.Running);
        Assert.True(intro.IsIdle);
        // A single "open " also proves that the sound is asked for once.
        Assert.Equal("open ", heard);

        var bar = Scene.All<LoadingBar2>().Single();
        var showing = intro.Run(intro.ShowProgressBarCoroutine());
        Assert.False(IsSeen(bar));
        m_screens.Bench.Until(() => !showing.Running, seconds: 2);
        Assert.True(IsSeen(bar));
        Assert.Contains(Scene.All<Text>(), t => t.Value == "Lighting the lanterns");
        intro.UpdateProgressBar(0.658f, "Waking the lanterns");
        m_screens.Bench.Frames();
        Assert.Equal(0.658f, bar.Value);
        if (menu == UIMenu.IntroUI)
            ScreenBench.SameAs("intro.png");

        // Returns before the bar is gone, hence the wait until it has left the screen.
        intro.HideProgressBar();
        m_screens.Bench.Until(() => !IsSeen(bar));
        Assert.True(intro.IsIdle);
        var closing = intro.Run(intro.CloseCoroutine());
        m_screens.Bench.Until(() => !closing.Running && !intro.SceneObject.Active);
    }

    [Fact]
    public void The_start_button_counts_once()
    {
        var intro = Make(UIMenu.IntroUI);
        int starts = 0;
        intro.OnStart += () => starts++;
        intro.Open();
        m_screens.Bench.Until(() => intro.IsIdle);
        intro.ShowStartButton();
        m_screens.Bench.Frames(30);
        var button = Scene.All<Button>().Single();
        m_screens.Click(button);
        // The second click must find nothing to count, else starts would be 2.
        m_screens.Click(button);
        Assert.Equal(1, starts);
    }

    [Fact]
    public void A_screen_that_closes_is_not_waited_for()
    {
        var intro = Make(UIMenu.IntroUI);
        intro.Open();
        m_screens.Bench.Until(() => intro.IsIdle);
        // The camera runs the coroutine and outlives the intro, so it has to end because the
        // screen closes, not because its runner does.
        var waiting = Camera.Main!.Run(intro.ShowProgressBarCoroutine());
        intro.Close();
        m_screens.Bench.Frames(2);
        Assert.False(waiting.Running);
    }

    /// <summary>
    /// A hidden bar is still in the scene but stands beyond the edge, so its place tells and not
    /// its existence.
    /// </summary>
    private static bool IsSeen(LoadingBar2 bar) => Camera.Main!.WorldToScreen(bar.Transform.Position).Y < 384;
}
