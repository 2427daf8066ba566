using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Engine;

/// <summary>
/// The one window with its drawing context. Offscreen there is a context without a window, which stays open for the next run,
/// since opening it is the slowest part of a test.
/// </summary>
internal static unsafe class Window
{
    /// <summary>Width over height. In a narrower window, things would cover each other.</summary>
    private const float NARROWEST = 5f / 4;
    private const string NO_DRAWING = "This machine has no OpenGL 3.1, which a newer driver of its graphics card may bring";

    /// <summary>Has Linux draw without the graphics card.</summary>
    private const string SOFTWARE = "LIBGL_ALWAYS_SOFTWARE";

    private static readonly ClickEchoes s_echoes = new();
    private static SDL_Window* s_window;
    private static SDL_GLContextState* s_context;
    private static GraphicsMode s_opened;
    private static int s_free; // pixels above the picture

    internal static GraphicsMode Mode { get; set; }

    /// <summary>There is a context to draw with.</summary>
    internal static bool IsOpen => s_window != null && Mode != GraphicsMode.None;

    internal static bool IsVisible => IsOpen && Mode == GraphicsMode.Window;

    /// <summary>In pixels.</summary>
    internal static int Width { get; private set; } = 1366;
    internal static int Height { get; private set; } = 768;

    /// <summary>How much larger than usual the system shows things.</summary>
    internal static float Scale => IsVisible && SDL_GetWindowDisplayScale(s_window) is > 0 and var scale ? scale : 1;

    internal static SDL_Window* Handle => s_window;

    /// <summary>Another number for each context that was made.</summary>
    internal static int Context { get; private set; }

    /// <summary>Opens what the mode needs; answers why it can't.</summary>
    /// <param name="icon">A file with the window's picture.</param>
    internal static string? Open(GraphicsMode mode, string title, int width, int height, string? icon = null)
    {
        Mode = mode;
        (Width, Height) = (width, height);
        if (mode == GraphicsMode.None)
            return null;
        if (s_window != null && s_opened == mode && mode == GraphicsMode.Offscreen)
        {
            SDL_GL_MakeCurrent(s_window, s_context);
            return null;
        }
        Destroy();
        s_opened = mode;

        // The drivers read hints only, not this process's environment.
        if (mode == GraphicsMode.Offscreen)
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen");
        else
            SDL_ResetHint(SDL_HINT_VIDEO_DRIVER);
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
        SDL_SetHint(SDL_HINT_APP_NAME, title);
        // Else some desktops show all windows without their effects while the game is open.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        BearXErrors();
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            return Fail("There is no display to open a window on");
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 0);
        float scale = mode == GraphicsMode.Window ? FirstScale(width, height) : 1;
        s_window = SDL_CreateWindow(title, (int)MathF.Round(width * scale), (int)MathF.Round(height * scale),
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        s_context = s_window == null ? null : MakeContext();
        if (s_context == null && OperatingSystem.IsLinux() && SDL_getenv_unsafe(SOFTWARE) == null)
        {
            SDL_setenv_unsafe(SOFTWARE, "1", 1);
            Destroy();
            return Open(mode, title, width, height, icon);
        }
        if (s_context == null)
            return Fail(NO_DRAWING);
        Context++;
        if (mode == GraphicsMode.Window)
        {
            SDL_SetWindowMinimumSize(s_window, (int)(960 * Math.Max(1, scale)), (int)(540 * Math.Max(1, scale)));
            SDL_SetWindowAspectRatio(s_window, NARROWEST, 10);
            if (icon != null)
                SetIcon(icon);
            SDL_GL_SetSwapInterval(Displays.VSync);
            ReadSize();
        }
        return null;
    }

    /// <summary>Gives the context up, so that the next run may take it on another thread.</summary>
    internal static void Close()
    {
        if (s_window == null)
            return;
        if (s_opened == GraphicsMode.Window)
            Destroy();
        else
            SDL_GL_MakeCurrent(s_window, null);
    }

    /// <summary>Hands the window's events to the frame's input; false when the player closes the window.</summary>
    internal static bool Pump()
    {
        if (!IsVisible)
            return true;
        bool open = true;
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            if (e.Type is SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED)
                open = false;
            else if (e.Type is SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED)
                ReadSize();
            else if (e.Type is SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED && !e.adevice.recording)
                SoundSystem.Find(e.adevice.which);
            else if (e.Type is SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED && !e.adevice.recording)
                SoundSystem.Lose(e.adevice.which);
            else if (Translate(e) is { } input)
                Inputs.Add(input);
        }
        return open;
    }

    internal static void Present()
    {
        if (!IsVisible)
            return;
        SDL_GL_SwapWindow(s_window);
        Presented = true;
    }

    /// <summary>The frame was handed to the screen, after which its pixels can no longer be read.</summary>
    internal static bool Presented { get; set; }

    /// <summary>Characters and an input method's compositions only come while somebody edits; its window opens beside the area.</summary>
    internal static void EditText(bool editing, Vector2 at = default, Vector2 size = default)
    {
        if (!IsVisible)
            return;
        if (!editing)
        {
            SDL_StopTextInput(s_window);
            return;
        }
        float density = SDL_GetWindowPixelDensity(s_window);
        var area = new SDL_Rect
        {
            x = (int)(at.X / density),
            y = (int)((s_free + Height - at.Y - size.Y) / density),
            w = (int)(size.X / density),
            h = (int)(size.Y / density),
        };
        SDL_SetTextInputArea(s_window, &area, 0);
        if (!SDL_TextInputActive(s_window))
            SDL_StartTextInput(s_window);
    }

    /// <summary>Without a window, the size is what it is said to be.</summary>
    internal static void Resize(int width, int height) => (Width, Height) = (width, height);

    internal static void ReadSize()
    {
        int width, height;
        if (!SDL_GetWindowSizeInPixels(s_window, &width, &height) || width <= 0 || height <= 0)
            return;
        // Who puts windows beside each other doesn't always ask for their shape.
        (Width, Height) = (width, Math.Min(height, Math.Max(1, (int)(width / NARROWEST))));
        s_free = height - Height;
    }

    private static InputEvent? Translate(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION when e.motion.which != SDL_TOUCH_MOUSEID:
                return new(InputKind.MouseMove, Place(e.motion.x, e.motion.y));
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.which != SDL_TOUCH_MOUSEID:
                var kind = e.button.down ? InputKind.MouseDown : InputKind.MouseUp;
                int button = e.button.Button switch { SDLButton.SDL_BUTTON_LEFT => 0, SDLButton.SDL_BUTTON_RIGHT => 1, SDLButton.SDL_BUTTON_MIDDLE => 2, _ => 3 };
                if (SDL_GetCurrentVideoDriver() == "x11" && s_echoes.Has(button, e.button.down, e.button.timestamp))
                    return null;
                return new(kind, Place(e.button.x, e.button.y), button);
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                return new(InputKind.Wheel, new Vector2(e.wheel.x, e.wheel.y)); // turned as the user has told the system
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                return new(InputKind.MouseLeave);
            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                return Finger(InputKind.TouchDown, e.tfinger);
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                return Finger(InputKind.TouchMove, e.tfinger);
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                return Finger(InputKind.TouchUp, e.tfinger);
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                return Finger(InputKind.TouchCancel, e.tfinger);
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                return new(e.key.down ? InputKind.KeyDown : InputKind.KeyUp, Key: KeyCodes.Of(e.key.key), Modifiers: KeyCodes.Of(e.key.mod), Repeats: e.key.repeat);
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                return new(InputKind.Text, Text: Marshal.PtrToStringUTF8((nint)e.text.text));
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                return new(InputKind.Composition, Text: Marshal.PtrToStringUTF8((nint)e.edit.text), Caret: e.edit.start);
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                return new(InputKind.Focus);
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                return new(InputKind.Blur);
            default:
                return null;
        }
    }

    private static InputEvent Finger(InputKind kind, in SDL_TouchFingerEvent e)
        => new(kind, new Vector2(e.x * Width, (1 - e.y) * (s_free + Height)), (long)e.fingerID);

    /// <summary>The window counts in its own units from the top.</summary>
    private static Vector2 Place(float x, float y)
    {
        float density = SDL_GetWindowPixelDensity(s_window);
        return new(x * density, s_free + Height - y * density);
    }

    private static SDL_GLContextState* MakeContext()
    {
        var context = SDL_GL_CreateContext(s_window);
        if (context != null)
            return context;
        // An older one can do all that is needed, but has no profiles.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 1);
        return SDL_GL_CreateContext(s_window);
    }

    /// <summary>By how much a new window is larger than asked for: as the system enlarges all things, but no larger than its screen.</summary>
    private static float FirstScale(int width, int height)
    {
        const float TITLE = 40;
        var display = SDL_GetPrimaryDisplay();
        float scale = SDL_GetDisplayContentScale(display) is > 0 and var usual ? usual : 1;
        SDL_Rect all, free;
        if (!SDL_GetDisplayBounds(display, &all) || !SDL_GetDisplayUsableBounds(display, &free) || free.w <= 0 || free.h <= 0)
            return scale;
        // Where nothing of the screen is taken, nobody draws titles either.
        float title = free.h < all.h ? TITLE * scale : 0;
        return Math.Min(scale, Math.Min((float)free.w / width, (free.h - title) / height));
    }

    private static void SetIcon(string file)
    {
        using var picture = SKBitmap.Decode(file, new SKImageInfo(256, 256, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        if (picture == null)
            return;
        var surface = SDL_CreateSurfaceFrom(picture.Width, picture.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888, picture.GetPixels(), picture.RowBytes);
        SDL_SetWindowIcon(s_window, surface);
        SDL_DestroySurface(surface);
    }

    /// <summary>Its library ends the program at any error, as of a broken driver, before anybody could say what is wrong.</summary>
    private static void BearXErrors()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libX11.so.6", out nint library) && NativeLibrary.TryGetExport(library, "XSetErrorHandler", out nint set))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, nint, int>, nint>)set)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Ignore(nint display, nint error) => 0;

    private static string Fail(string what)
    {
        string reason = SDL_GetError() is { Length: > 0 } detail ? $"{what}.\n{detail}" : $"{what}.";
        Destroy();
        return reason;
    }

    private static void Destroy()
    {
        if (s_context != null)
            SDL_GL_DestroyContext(s_context);
        if (s_window != null)
            SDL_DestroyWindow(s_window);
        s_context = null;
        s_window = null;
        if (s_opened != GraphicsMode.None)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        s_opened = GraphicsMode.None;
    }
}
