using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>A size that a monitor can show.</summary>
public readonly record struct DisplayMode(int Width, int Height);

/// <summary>The window on its monitor, and how well and how often it is drawn.</summary>
public static unsafe class Displays
{
    private static int s_vSync = 1;
    private static long s_lastFrame;

    public static IReadOnlyList<string> Monitors
    {
        get
        {
            if (!Window.IsVisible)
                return ["Display"];
            using var displays = SDL_GetDisplays();
            return displays == null ? [] : [.. Enumerable.Range(0, displays.Count).Select(i => SDL_GetDisplayName(displays[i]) ?? "Display")];
        }
    }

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
                sizes.Add((modes![i].w, modes[i].h));
            return [.. sizes.Select(s => new DisplayMode(s.Item1, s.Item2))];
        }
    }

    public static int Width => Window.Width;
    public static int Height => Window.Height;
    public static bool FullScreen { get; private set; }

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

    /// <summary>0 is normal, 1 low.</summary>
    public static int Quality { get; set; }

    /// <summary>How often the sides of large pictures are halved.</summary>
    public static int TextureQuality { get; set; }

    /// <summary>Full screen takes the monitor's nearest mode.</summary>
    public static void Set(int width, int height, bool full)
    {
        FullScreen = full;
        if (!Window.IsVisible)
        {
            Window.Resize(width, height);
            return;
        }
        var window = Window.Handle;
        SDL_DisplayMode mode;
        if (full && SDL_GetClosestFullscreenDisplayMode(SDL_GetDisplayForWindow(window), width, height, 0, true, &mode))
            SDL_SetWindowFullscreenMode(window, &mode);
        SDL_SetWindowFullscreen(window, full);
        if (!full)
            SDL_SetWindowSize(window, width, height);
        if (!SDL_SyncWindow(window))
            EngineLog.Warning("The window system did not change the window in time.");
        Window.ReadSize();
    }

    /// <summary>Waits where the monitor doesn't, so that the program never draws more than can be seen.</summary>
    internal static void WaitForNextFrame()
    {
        if (!Window.IsVisible)
            return;
        float rate = FrameRate > 0 ? FrameRate : s_vSync > 0 ? Refresh() / s_vSync : 0;
        if (rate > 0)
        {
            // A little early, so that the monitor's own pace decides where there is one.
            double rest = (FrameRate > 0 ? 1 : 0.95) / rate - Stopwatch.GetElapsedTime(s_lastFrame).TotalSeconds;
            if (rest > 0)
                SDL_DelayPrecise((ulong)(rest * 1e9));
        }
        s_lastFrame = Stopwatch.GetTimestamp();
    }

    private static float Refresh()
    {
        var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Window.Handle));
        return mode != null && mode->refresh_rate > 0 ? mode->refresh_rate : 60;
    }
}
