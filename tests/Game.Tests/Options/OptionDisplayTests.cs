/*
 * Checks how OptionCategoryDisplay sorts screen sizes into shapes and picks one for a monitor or a
 * window, and how the options screen looks when drawn. The size tests write their lists as text,
 * which Sizes turns into display modes.
 */
using Corvane.ZEP.Options;

namespace Game.Tests.Options;

/// <summary>
/// The expected shapes are indices, with -1 for none. 1366x768 is 1.779 to 1 and still counts as
/// index 2 beside the exact 1.778 of 1920x1080, so the match allows a little.
/// </summary>
public sealed class OptionDisplayTests
{
    [Theory]
    [InlineData(1280, 1024, 5)]
    [InlineData(1920, 1080, 2)]
    [InlineData(1366, 768, 2)]
    [InlineData(2400, 1080, 0)]
    [InlineData(2560, 1080, -1)]
    [InlineData(1024, 1280, -1)]
    public void Sizes_have_a_shape(int width, int height, int ratio) => Assert.Equal(ratio, OptionCategoryDisplay.GetRatioIndex(width, height));

    [Theory]
    [InlineData("1280x720 1600x900 1920x1080", "1920x1080", "1920x1080 2")]
    [InlineData("1280x720 1600x900 2560x1440", "1920x1080", "1600x900 2")]
    [InlineData("1920x1080 3840x1080 5120x1440", "5120x1440", "5120x1440 0")] // wider than any shape, so the nearest is named
    [InlineData("1024x768 1920x1080", "5120x1440", "1920x1080 2")]
    [InlineData("1920x1080", "1280x720", "none")]
    public void A_monitor_gets_the_nearest_size_that_it_can_show(string offered, string native, string expected)
    {
        bool found = OptionCategoryDisplay.AdaptResolution(Sizes(offered), Sizes(native)[0], Sizes(native)[0], out var size, out int ratio);
        Assert.Equal(expected, found ? $"{size.Width}x{size.Height} {ratio}" : "none");
    }

    /// <summary>
    /// The monitor is fixed at 1920x1080. A size that fills it gives way to a smaller one on offer;
    /// if there is none, three quarters are taken: 1920 * 0.75 = 1440 and 1080 * 0.75 = 810.
    /// </summary>
    [Theory]
    [InlineData("1280x720 1600x900 1920x1080", "1920x1080", "1600x900")]
    [InlineData("1024x768 1920x1080", "1920x1080", "1024x768")]
    [InlineData("1920x1080", "1920x1080", "1440x810")]
    [InlineData("1280x720 1920x1080", "1280x720", "1280x720")] // smaller than the monitor already
    public void A_window_is_smaller_than_the_monitor(string offered, string screen, string expected)
        => Assert.Equal(Sizes(expected)[0], OptionCategoryDisplay.WindowFor(Sizes(offered), new(1920, 1080), Sizes(screen)[0]));

    [Fact]
    public void It_looks_as_designed()
    {
        // Saved choices would change what the dropdowns show and so the picture.
        PlayerPreferences.DeleteAll();
        using var screens = new ScreenBench();
        var options = screens.Make<OptionUI>("ui/menus/optionui", "OptionUI");
        options.Open();
        screens.Bench.Until(() => options.HasFinishedOpening);
        screens.Click(Scene.All<DropDown>().Single(d => d.Name == "resolutionDropdown"));
        screens.Bench.Frames(30);
        ScreenBench.SameAs("options.png");
    }

    private static DisplayMode[] Sizes(string text)
        => [.. text.Split(' ').Select(static s => s.Split('x')).Select(static s => new DisplayMode(int.Parse(s[0]), int.Parse(s[1])))];
}
