using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>A size that a monitor can show.</summary>
public readonly record struct DisplayMode(int Width, int Height);

/// <summary>One of the machine's monitors, with its native size.</summary>
public readonly record struct DisplayInfo(string Name, int Width, int Height);

/// <summary>The window on its monitor, and how well and how often it is drawn.</summary>
public static unsafe class Displays
{
    // Keys of the preferences.
    private const string WIDTH = "DisplayWidth", HEIGHT = "DisplayHeight", FULL_SCREEN = "DisplayFullScreen", QUALITY = "DisplayQuality",
        WINDOW_WIDTH = "DisplayWindowWidth", WINDOW_HEIGHT = "DisplayWindowHeight";

    private const float USUAL_RATE = 60;

    private static int s_vSync = 1, s_quality;
    private static bool s_fullScreen;
    private static long s_lastFrame;

    public static IReadOnlyList<DisplayInfo> Monitors
    {
        get
        {
            if (!Window.IsVisible)
                return [new("Display", 1920, 1080)];
            using var displays = SDL_GetDisplays();
            return displays == null ? [] : [.. Enumerable.Range(0, displays.Count).Select(i => Describe(displays[i]))];
        }
    }

    /// <summary>Which of the monitors the window is on.</summary>
    public static int Monitor
    {
        get
        {
            if (!Window.IsVisible)
                return 0;
            using var displays = SDL_GetDisplays();
            var own = SDL_GetDisplayForWindow(Window.Handle);
            return Math.Max(0, Enumerable.Range(0, displays?.Count ?? 0).ToList().FindIndex(i => displays![i] == own));
        }
    }

    /// <summary>How often the window's monitor shows a new picture, a second.</summary>
    public static float RefreshRate => Window.IsVisible ? Refresh() : USUAL_RATE;

    /// <summary>The sizes of the window's monitor, ascending, each once.</summary>
    public static IReadOnlyList<DisplayMode> Modes
    {
        get
        {
            if (!Window.IsVisible)
                return [new(1024, 768), new(1280, 720), new(1366, 768), new(1920, 1080)];
            using var modes = SDL_GetFullscreenDisplayModes(SDL_GetDisplayForWindow(Window.Handle));
            var sizes = new SortedSet<(int, int)>();
            for (int i = 0; i < (modes?.Count ?? 0); i++)
                sizes.Add(PixelsOf(modes![i]));
            return [.. sizes.Select(s => new DisplayMode(s.Item1, s.Item2))];
        }
    }

    public static int Width => Window.Width;
    public static int Height => Window.Height;

    /// <summary>As it is, which the player or the window system may have decided.</summary>
    public static bool FullScreen
        => Window.IsVisible ? (SDL_GetWindowFlags(Window.Handle) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0 : s_fullScreen;

    /// <summary>How large the window was before it filled the screen; 0 if it never did.</summary>
    public static DisplayMode LastWindow => new(Prefs.Int(WINDOW_WIDTH), Prefs.Int(WINDOW_HEIGHT));

    /// <summary>How many refreshes of the monitor a frame takes; 0 doesn't wait for it.</summary>
    public static int VSync
    {
        get => s_vSync;
        set
        {
            s_vSync = Math.Clamp(value, 0, 4);
            if (Window.IsVisible)
                SDL_GL_SetSwapInterval(s_vSync);
        }
    }

    /// <summary>The most frames a second; 0 or less is no limit of its own.</summary>
    public static int FrameRate { get; set; } = -1;

    /// <summary>0 is normal, 1 low; remembered for the next run.</summary>
    public static int Quality
    {
        get => s_quality;
        set
        {
            if (s_quality == value)
                return;
            s_quality = value;
            Prefs.Set(QUALITY, value);
            Prefs.Save();
        }
    }

    /// <summary>How often the sides of large pictures are halved.</summary>
    public static int TextureQuality { get; set; }

    /// <summary>Full screen takes the monitor's nearest mode, if it isn't in it anyway. The choice is remembered for the next run.</summary>
    public static void Set(int width, int height, bool full)
    {
        if (full && !FullScreen)
        {
            Prefs.Set(WINDOW_WIDTH, Width);
            Prefs.Set(WINDOW_HEIGHT, Height);
        }
        Apply(width, height, full);
        Prefs.Set(WIDTH, width);
        Prefs.Set(HEIGHT, height);
        Prefs.Set(FULL_SCREEN, full ? 1 : 0);
        Prefs.Save();
    }

    /// <summary>Takes up what was chosen in an earlier run.</summary>
    public static void Restore()
    {
        s_quality = Prefs.Int(QUALITY);
        if (Prefs.Int(WIDTH) > 0 && Prefs.Int(HEIGHT) > 0)
            Apply(Prefs.Int(WIDTH), Prefs.Int(HEIGHT), Prefs.Int(FULL_SCREEN) == 1);
    }

    internal static void Reset() => s_fullScreen = false;

    private static void Apply(int width, int height, bool full)
    {
        if (!Window.IsVisible)
        {
            s_fullScreen = full;
            Window.Resize(width, height);
            return;
        }
        var window = Window.Handle;
        if (full)
        {
            // Without a near mode, the monitor stays as it is. So it does in its own size, since who asks for a mode vanishes behind other windows.
            var display = SDL_GetDisplayForWindow(window);
            var usual = SDL_GetDesktopDisplayMode(display);
            SDL_DisplayMode mode;
            bool needsMode = (usual == null || PixelsOf(*usual) != (width, height)) && FindMode(display, width, height, &mode);
            SDL_SetWindowFullscreenMode(window, needsMode ? &mode : null);
            SDL_SetWindowFullscreen(window, true);
        }
        else
        {
            SDL_SetWindowFullscreen(window, false);
            SDL_SyncWindow(window); // full screen may have had other units
            Window.ReadSize();
            if ((Width, Height) != (width, height))
                SDL_RestoreWindow(window); // a maximised one keeps its size
            float density = SDL_GetWindowPixelDensity(window) is > 0 and var some ? some : 1;
            var (w, h) = ((int)MathF.Round(width / density), (int)MathF.Round(height / density));
            SDL_SetWindowSize(window, w, h);
            // A larger one would hang off its screen.
            var display = SDL_GetDisplayForWindow(window);
            int middle = (int)SDL_WINDOWPOS_CENTERED_DISPLAY(display);
            SDL_SetWindowPosition(window, middle, middle);
            SDL_SyncWindow(window);
            // It is centred without its frame, whose title has to stay in reach.
            int top, title;
            SDL_Rect free;
            if (SDL_GetWindowPosition(window, null, &top) && SDL_GetWindowBordersSize(window, &title, null, null, null)
                && SDL_GetDisplayUsableBounds(display, &free) && top < free.y + title)
                SDL_SetWindowPosition(window, middle, free.y + title);
            SDL_SetWindowSize(window, w, h); // after a full screen, some window managers take the title's height off it
        }
        if (!SDL_SyncWindow(window))
            EngineLog.Warning("The window system did not change the window in time.");
        Window.ReadSize();
    }

    /// <summary>Waits where the monitor doesn't, so that the program never draws more than can be seen.</summary>
    internal static void WaitForNextFrame()
    {
        if (!Window.IsVisible)
            return;
        const int UNSEEN = 10, BEHIND = 30;
        bool isUnseen = (SDL_GetWindowFlags(Window.Handle) & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0;
        float rate = isUnseen ? UNSEEN : FrameRate > 0 ? FrameRate : s_vSync > 0 ? Refresh() / s_vSync : 0;
        if (!Inputs.Focused && rate is <= 0 or > BEHIND)
            rate = BEHIND;
        if (rate > 0)
        {
            // A little early, so that the monitor's own pace decides where there is one.
            double rest = (FrameRate > 0 ? 1 : 0.95) / rate - Stopwatch.GetElapsedTime(s_lastFrame).TotalSeconds;
            if (rest > 0)
                SDL_DelayPrecise((ulong)(rest * 1e9));
        }
        s_lastFrame = Stopwatch.GetTimestamp();
    }

    private static DisplayInfo Describe(SDL_DisplayID display)
    {
        var mode = SDL_GetDesktopDisplayMode(display);
        var (width, height) = mode == null ? (0, 0) : PixelsOf(*mode);
        return new(SDL_GetDisplayName(display) ?? "Display", width, height);
    }

    private static bool FindMode(SDL_DisplayID display, int width, int height, SDL_DisplayMode* found)
    {
        using var modes = SDL_GetFullscreenDisplayModes(display);
        for (int i = 0; i < (modes?.Count ?? 0); i++)
        {
            var mode = modes![i];
            if (PixelsOf(mode) == (width, height))
                return SDL_GetClosestFullscreenDisplayMode(display, mode.w, mode.h, 0, mode.pixel_density > 1, found);
        }
        return SDL_GetClosestFullscreenDisplayMode(display, width, height, 0, true, found);
    }

    /// <summary>Some systems measure windows and monitors in units of several pixels.</summary>
    private static (int Width, int Height) PixelsOf(in SDL_DisplayMode mode)
    {
        float density = mode.pixel_density > 0 ? mode.pixel_density : 1;
        return ((int)MathF.Round(mode.w * density), (int)MathF.Round(mode.h * density));
    }

    private static float Refresh()
    {
        var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Window.Handle));
        return mode != null && mode->refresh_rate > 0 ? mode->refresh_rate : USUAL_RATE;
    }
}
