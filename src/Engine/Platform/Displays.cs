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
        WINDOW_WIDTH = "DisplayWindowWidth", WINDOW_HEIGHT = "DisplayWindowHeight", LEFT = "DisplayLeft", TOP = "DisplayTop",
        MAXIMIZED = "DisplayMaximized", DENSITY = "DisplayDensity";

    // What FULL_SCREEN can be: a window, a size that was chosen for the whole screen, or whatever size the monitor has.
    private const int WINDOWED = 0, SIZED = 1, FILLING = 2;

    private const float USUAL_RATE = 60;

    private static int s_vSync = 1, s_quality;
    private static bool s_fullScreen, s_isRestored;
    private static long s_lastFrame;

    // Where the window is while it neither is maximised nor fills the screen, and where it was last seen, since when. In the system's units.
    private static SDL_Rect s_place, s_seen;
    private static long s_seenSince;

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
        int choice = !full ? WINDOWED : Monitors.ElementAtOrDefault(Monitor) is var own && (own.Width, own.Height) == (width, height) ? FILLING : SIZED;
        Apply(width, height, choice);
        Prefs.Set(WIDTH, width);
        Prefs.Set(HEIGHT, height);
        Prefs.Set(FULL_SCREEN, choice);
        Prefs.Save();
    }

    /// <summary>Takes up what was chosen in an earlier run, and the window as it was left.</summary>
    public static void Restore()
    {
        s_quality = Prefs.Int(QUALITY);
        s_isRestored = true;
        int choice = Prefs.Int(FULL_SCREEN);
        var size = new DisplayMode(Prefs.Int(WIDTH), Prefs.Int(HEIGHT));
        if (!Window.IsVisible)
        {
            if (size is { Width: > 0, Height: > 0 })
                Apply(size.Width, size.Height, choice);
            return;
        }
        s_place = ReadPlace();
        if ((choice == WINDOWED ? size : LastWindow) is { Width: > 0, Height: > 0 } window)
            Place(Prefs.Int(LEFT, s_place.x), Prefs.Int(TOP, s_place.y), window, Prefs.Float(DENSITY, Density));
        if (choice != WINDOWED)
            Apply(size.Width, size.Height, choice);
        else if (Prefs.Int(MAXIMIZED) == 1)
            SDL_MaximizeWindow(Window.Handle);
    }

    /// <summary>Notes for the next run how the window is left.</summary>
    internal static void Remember()
    {
        // Who has only read why the game can't be played had no window of his own.
        if (!s_isRestored || !Window.IsVisible || Is(SDL_WindowFlags.SDL_WINDOW_MINIMIZED))
            return;
        bool full = FullScreen, isMaximized = Is(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED);
        SDL_Rect now = ReadPlace(), place = full || isMaximized ? s_place : now;
        if (SDL_GetDisplayForRect(&place) != SDL_GetDisplayForRect(&now))
            (place.x, place.y) = (now.x, now.y);
        Prefs.Set(LEFT, place.x);
        Prefs.Set(TOP, place.y);
        Prefs.Set(full ? WINDOW_WIDTH : WIDTH, (int)MathF.Round(place.w * Density));
        Prefs.Set(full ? WINDOW_HEIGHT : HEIGHT, (int)MathF.Round(place.h * Density));
        Prefs.Set(DENSITY, Density); // some systems don't know at the start on which of their monitors the window will be
        Prefs.Set(MAXIMIZED, isMaximized ? 1 : 0);
        if (full != (Prefs.Int(FULL_SCREEN) != WINDOWED))
            Prefs.Set(FULL_SCREEN, full ? FILLING : WINDOWED); // the window system has keys of its own for it
        Prefs.Save();
    }

    internal static void Reset() => s_fullScreen = s_isRestored = false;

    /// <summary>Moved and made smaller by as little as all of it needs to be in sight.</summary>
    internal static SDL_Rect Fit(SDL_Rect window, SDL_Rect free)
    {
        int w = Math.Min(window.w, free.w), h = Math.Min(window.h, free.h);
        return new() { x = Math.Clamp(window.x, free.x, free.x + free.w - w), y = Math.Clamp(window.y, free.y, free.y + free.h - h), w = w, h = h };
    }

    private static void Apply(int width, int height, int choice)
    {
        if (!Window.IsVisible)
        {
            s_fullScreen = choice != WINDOWED;
            Window.Resize(width, height);
            return;
        }
        var window = Window.Handle;
        if (choice != WINDOWED)
        {
            // Without a near mode, the monitor stays as it is. So it does in its own size, since who asks for a mode vanishes behind other windows.
            var display = SDL_GetDisplayForWindow(window);
            var usual = SDL_GetDesktopDisplayMode(display);
            SDL_DisplayMode mode;
            bool needsMode = choice == SIZED && (usual == null || PixelsOf(*usual) != (width, height)) && FindMode(display, width, height, &mode);
            SDL_SetWindowFullscreenMode(window, needsMode ? &mode : null);
            SDL_SetWindowFullscreen(window, true);
            Finish();
            return;
        }
        SDL_SetWindowFullscreen(window, false);
        SDL_SyncWindow(window); // full screen may have had other units
        Window.ReadSize();
        if ((Width, Height) != (width, height))
            SDL_RestoreWindow(window); // a maximised one keeps its size
        else if (Is(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED))
            return; // as it was before it filled the screen
        SDL_SyncWindow(window);
        var place = ReadPlace();
        Place(place.x, place.y, new(width, height), Density);
    }

    private static void Place(int x, int y, DisplayMode size, float density)
    {
        var window = Window.Handle;
        var place = new SDL_Rect { x = x, y = y, w = (int)MathF.Round(size.Width / density), h = (int)MathF.Round(size.Height / density) };
        SDL_Rect free;
        if (SDL_GetDisplayUsableBounds(SDL_GetDisplayForRect(&place), &free))
        {
            int top, left, bottom, right;
            if (SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right))
                free = new() { x = free.x + left, y = free.y + top, w = free.w - left - right, h = free.h - top - bottom };
            place = Fit(place, free);
            SDL_SetWindowPosition(window, place.x, place.y); // where the system places it, it still has to be no larger
        }
        s_place = place;
        SDL_SetWindowSize(window, place.w, place.h);
        SDL_SyncWindow(window);
        SDL_SetWindowSize(window, place.w, place.h); // after a full screen, some window managers take the title's height off it
        Finish();
    }

    private static void Finish()
    {
        if (!SDL_SyncWindow(Window.Handle))
            EngineLog.Warning("The window system did not change the window in time.");
        Window.ReadSize();
    }

    /// <summary>Keeps the window's own place, which its system no longer tells once it is maximised.</summary>
    private static void Watch()
    {
        const double SETTLED = 0.5; // seconds; it may be told of its new size before it hears why
        SDL_Rect now = ReadPlace(), seen = s_seen;
        if (Is(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN | SDL_WindowFlags.SDL_WINDOW_MINIMIZED) || !SDL_RectsEqual(&now, &seen))
            (s_seen, s_seenSince) = (now, s_lastFrame);
        else if (Stopwatch.GetElapsedTime(s_seenSince, s_lastFrame).TotalSeconds > SETTLED)
            s_place = now;
    }

    private static bool Is(SDL_WindowFlags any) => (SDL_GetWindowFlags(Window.Handle) & any) != 0;

    private static float Density => SDL_GetWindowPixelDensity(Window.Handle) is > 0 and var some ? some : 1;

    private static SDL_Rect ReadPlace()
    {
        SDL_Rect place;
        SDL_GetWindowPosition(Window.Handle, &place.x, &place.y);
        SDL_GetWindowSize(Window.Handle, &place.w, &place.h);
        return place;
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
        Watch();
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
