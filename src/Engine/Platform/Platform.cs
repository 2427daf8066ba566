using System.Globalization;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The machine: a desktop, without touch keyboard, push messages, store page or sign-in service.</summary>
public static partial class Platform
{
    private const string DEVICE = "device";

    public static string System => RuntimeInformation.OSDescription;

    /// <summary>The name that archives are made for.</summary>
    public static string Name => OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "OSX" : "Linux";

    /// <summary>The user's language as two lower-case letters.</summary>
    public static string Language => CultureInfo.CurrentUICulture.TwoLetterISOLanguageName;

    /// <summary>Never 0: 96 when unknown.</summary>
    public static float DotsPerInch => 96 * Window.Scale;

    /// <summary>The same in every run of this user, and nothing that tells who it is.</summary>
    public static string DeviceId
    {
        get
        {
            if (!Prefs.Has(DEVICE))
            {
                Prefs.Set(DEVICE, Guid.NewGuid().ToString("N"));
                Prefs.Save();
            }
            return Prefs.Text(DEVICE);
        }
    }

    /// <summary>Tells something in a window of its own and waits until it is closed; for who can't open the game's.</summary>
    public static void Alert(string title, string message)
    {
        if (OperatingSystem.IsWindows())
        {
            // Whoever starts the program out of an archive that isn't unpacked has none of its libraries.
            const uint ERROR = 0x10;
            ShowMessage(0, message, title, ERROR);
            return;
        }
        unsafe
        {
            SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, message, null);
        }
    }

    [LibraryImport("user32", EntryPoint = "MessageBoxW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int ShowMessage(nint owner, string text, string title, uint kind);

    /// <summary>
    /// Has large pieces of memory go back to the system when they are freed. Linux's own allocator keeps more of them the longer a program runs. Of
    /// small ones it keeps some, else those that a driver needs for each frame would go and come with it.
    /// </summary>
    internal static void ReturnLargeMemory()
    {
        const int MMAP_THRESHOLD = -3, TRIM_THRESHOLD = -1, LARGE = 1 << 18, KEPT = 1 << 23;
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetAllocator(MMAP_THRESHOLD, LARGE);
            _ = SetAllocator(TRIM_THRESHOLD, KEPT);
        }
        catch (Exception e) when (e is EntryPointNotFoundException or DllNotFoundException)
        {
            // Another allocator, which has its own ways.
        }
    }

    /// <summary>Has the gaps go back, too, that much loading leaves between what is in use. It takes some milliseconds; any thread may call it.</summary>
    public static void ReturnGaps()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = TrimAllocator(0);
        }
        catch (Exception e) when (e is EntryPointNotFoundException or DllNotFoundException)
        {
            // As above.
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetAllocator(int option, int value);

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int TrimAllocator(nint kept);

    /// <summary>Keeps the screen from going dark.</summary>
    public static bool KeepsAwake
    {
        set
        {
            if (!Window.IsOpen)
                return;
            if (value)
                SDL_DisableScreenSaver();
            else
                SDL_EnableScreenSaver();
        }
    }

    public static bool ShowsCursor
    {
        set
        {
            if (!Window.IsOpen)
                return;
            if (value)
                SDL_ShowCursor();
            else
                SDL_HideCursor();
        }
    }

    /// <summary>Opens a page of the web in the user's browser; other addresses than http and https are refused.</summary>
    public static bool OpenPage(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || (uri.Scheme != Uri.UriSchemeHttp && uri.Scheme != Uri.UriSchemeHttps))
        {
            EngineLog.Warning("A page was not opened: its address is neither http nor https.");
            return false;
        }
        OpenedPages.Add(uri.AbsoluteUri);
        return !Window.IsVisible || SDL_OpenURL(uri.AbsoluteUri);
    }

    /// <summary>What was opened in this run, for tests.</summary>
    internal static List<string> OpenedPages { get; } = [];
}

/// <summary>The system's clipboard; without a window, one of the program's own.</summary>
public static class Clipboard
{
    private static string s_own = "";

    public static string Text
    {
        get => Window.IsVisible ? SDL_GetClipboardText() ?? "" : s_own;
        set
        {
            s_own = value;
            if (Window.IsVisible)
                SDL_SetClipboardText(value);
        }
    }
}
