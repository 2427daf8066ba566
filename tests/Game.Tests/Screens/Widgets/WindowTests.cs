/*
 * Checks that SwapWindowButton opens a copy of its window, closes it on the next swap and opens no
 * other while the old one fades. The evidence is the number of ClosableWindow components in the
 * scene.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class WindowTests : IDisposable
{
    private readonly WidgetBench m_widgets = new();

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void A_button_swaps_its_window_and_opens_no_second_while_one_fades()
    {
        var button = m_widgets.Make<SwapWindowButton>("""
            <Object size="400 400">
              <Image name="swap" is="Button SwapWindowButton" size="100 40" windowPrefab="@window"/>
              <Object name="window" is="ClosableWindow CanvasGroup" active="no" fadeDuration="0.5"> <Button name="closeButton" size="40 40"/> </Object>
            </Object>
            """);
        button.WindowPrefab.SceneObject.Active = true;
        // The template's own window is in the scene too, so later counts are measured against this
        // one.
        int models = Windows;

        button.Swap();
        // The second swap starts the fade, and the third falls into it and must do nothing.
        button.Swap();
        button.Swap();
        m_widgets.Bench.Frames(10);
        Assert.Equal(models + 1, Windows);
        m_widgets.Bench.Frames(60);
        Assert.Equal(models, Windows);

        button.Swap();
        m_widgets.Bench.Frames(2);
        // Closed by its own button, the window must not leave the swap button believing that it is
        // still open.
        Scene.All<ClosableWindow>().Last().CloseButton!.Press();
        m_widgets.Bench.Frames(60);
        Assert.Equal(models, Windows);
        button.Swap();
        Assert.Equal(models + 1, Windows);
    }

    private static int Windows => Scene.All<ClosableWindow>().Count();
}
