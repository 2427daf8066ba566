namespace Corvane.ZEP.Options;

// Which sizes a monitor can show, and what shapes they have.
public sealed partial class OptionCategoryDisplay
{
    private const float MINIMUM_SUPPORTED_RATIO = 1.25f, MAXIMUM_SUPPORTED_RATIO = 7 / 3f, SUPPORTED_RATIO_THRESHOLD = 0.005f;

    /// <summary>In the order of the drop-down.</summary>
    public static readonly IReadOnlyList<string> SupportedRatioNames = ["21:9", "18:9", "16:9", "16:10", "4:3", "5:4", "5:3", "3:2", "7:5"];

    public static readonly IReadOnlyList<float> SupportedRatios = [7 / 3f, 2, 16 / 9f, 1.6f, 4 / 3f, 1.25f, 5 / 3f, 1.5f, 1.4f];

    /// <summary>Used when there is no monitor to ask.</summary>
    private static readonly DisplayInfo s_noDisplay = new("", 1024, 720);

    /// <summary>Which of the supported shapes a size has; -1 when it is too narrow or too wide.</summary>
    public static int GetRatioIndex(int width, int height)
    {
        float ratio = (float)width / height;
        return ratio - MINIMUM_SUPPORTED_RATIO < -SUPPORTED_RATIO_THRESHOLD || MAXIMUM_SUPPORTED_RATIO - ratio < -SUPPORTED_RATIO_THRESHOLD ? -1 : NearestRatio(ratio);
    }

    /// <summary>A monitor; the first one for an unknown index.</summary>
    public static DisplayInfo GetDisplay(int index)
    {
        var monitors = Displays.Monitors;
        return monitors.Count == 0 ? s_noDisplay : monitors[index >= 0 && index < monitors.Count ? index : 0];
    }

    /// <summary>The native size of a monitor.</summary>
    public static DisplayMode ExtractDisplayResolution(int index)
    {
        var display = GetDisplay(index);
        return new(display.Width, display.Height);
    }

    /// <summary>The size nearest to a wanted one that is on offer and fits the monitor; false, with the wanted one, when there is none.</summary>
    public static bool AdaptResolution(IReadOnlyList<DisplayMode> offered, DisplayMode native, DisplayMode wanted, out DisplayMode adapted, out int ratioIndex)
    {
        var fitting = offered.Where(m => m.Width <= native.Width && m.Height <= native.Height).Reverse().ToList();
        int ratio = RatioOf(wanted);
        if (ratio < 0 && fitting.Exists(static m => RatioOf(m) < 0))
        {
            adapted = fitting.Find(static m => RatioOf(m) < 0);
            ratioIndex = NearestRatio((float)wanted.Width / wanted.Height);
            return true;
        }
        if (ratio >= 0 && fitting.Contains(wanted))
        {
            (adapted, ratioIndex) = (wanted, ratio);
            return true;
        }
        foreach (int candidate in Enumerable.Range(0, SupportedRatios.Count).Prepend(ratio))
        {
            adapted = candidate < 0 ? default : fitting.Find(m => RatioOf(m) == candidate);
            if (adapted == default)
                continue;
            ratioIndex = candidate;
            return true;
        }
        (adapted, ratioIndex) = (wanted, ratio);
        return false;
    }

    /// <summary>What a window takes when the player leaves the full screen: the next smaller size, if possible of the same shape.</summary>
    internal static DisplayMode WindowFor(IReadOnlyList<DisplayMode> offered, DisplayMode native, DisplayMode screen)
    {
        int last = offered.ToList().LastIndexOf(screen);
        if (screen != native || last < 0)
            return screen;
        var smaller = offered.Take(last).Where(m => m != screen && m.Width <= screen.Width && m.Height <= screen.Height && RatioOf(m) >= 0).Reverse().ToList();
        return smaller.Find(m => RatioOf(m) == RatioOf(screen)) is { Width: > 0 } same ? same
            : smaller.Count > 0 ? smaller[0]
            : new(screen.Width * 3 / 4, screen.Height * 3 / 4); // a window as large as the screen can't be held
    }

    /// <summary>The nearest of the supported shapes.</summary>
    private static int ShapeOf(DisplayMode size) => NearestRatio((float)size.Width / size.Height);

    private static int RatioOf(DisplayMode size) => GetRatioIndex(size.Width, size.Height);

    private static int NearestRatio(float ratio)
    {
        int nearest = 0;
        for (int i = 1; i < SupportedRatios.Count; i++)
        {
            if (Math.Abs(ratio - SupportedRatios[i]) < Math.Abs(ratio - SupportedRatios[nearest]))
                nearest = i;
        }
        return nearest;
    }
}
