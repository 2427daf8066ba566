using System.Numerics;

namespace Engine;

internal enum InputKind
{
    MouseMove,
    MouseDown,
    MouseUp,
    MouseLeave,
    Wheel,
    TouchDown,
    TouchMove,
    TouchUp,
    TouchCancel,
    KeyDown,
    KeyUp,
    Text,
    Composition,
    Focus,
    Blur,
}

/// <summary>Something that a person did, from the window or from a test. Places are pixels from the lower left corner.</summary>
/// <param name="Id">The mouse button (0 left, 1 right, 2 middle) or the system's number of a finger.</param>
internal readonly record struct InputEvent(
    InputKind Kind, Vector2 At = default, long Id = 0, Key Key = Key.None, Modifiers Modifiers = Modifiers.None, bool Repeats = false,
    string? Text = null, int Caret = 0);

/// <summary>Turns events into the frame's mouse, touches and keys. All input takes this way, so a test and a player are the same.</summary>
internal static class Inputs
{
    private static readonly Lock s_lock = new();
    private static readonly List<InputEvent> s_waiting = [], s_frame = [], s_held = [];
    private static readonly HashSet<(InputKind, long)> s_pressed = [];

    /// <summary>The window has the keyboard.</summary>
    internal static bool Focused { get; private set; } = true;

    /// <summary>The focus was won or lost in this frame.</summary>
    internal static bool FocusChanged { get; private set; }

    internal static void Add(InputEvent e)
    {
        lock (s_lock)
            s_waiting.Add(e);
    }

    internal static void Reset()
    {
        s_waiting.Clear();
        Focused = true;
        FocusChanged = false;
        Mouse.Reset();
        Touches.Reset();
        Keys.Reset();
    }

    internal static void BeginFrame()
    {
        lock (s_lock)
        {
            s_frame.AddRange(s_waiting);
            s_waiting.Clear();
        }
        Mouse.BeginFrame();
        Touches.BeginFrame();
        Keys.BeginFrame();
        bool focused = Focused;
        s_pressed.Clear();
        foreach (var e in s_frame)
        {
            // A release that came with its press waits for the next frame, and what follows it waits too; typed text doesn't.
            if (e.Kind != InputKind.Text && (s_held.Count > 0 || IsReleaseOfFrame(e)))
                s_held.Add(e);
            else
                Take(e);
        }
        s_frame.Clear();
        s_frame.AddRange(s_held);
        s_held.Clear();
        Touches.FollowMouse();
        FocusChanged = focused != Focused;
    }

    private static bool IsReleaseOfFrame(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.MouseDown or InputKind.TouchDown:
                s_pressed.Add((e.Kind, e.Id));
                return false;
            case InputKind.KeyDown:
                s_pressed.Add((e.Kind, (long)e.Key));
                return false;
            case InputKind.MouseUp:
                return s_pressed.Contains((InputKind.MouseDown, e.Id));
            case InputKind.TouchUp:
                return s_pressed.Contains((InputKind.TouchDown, e.Id));
            case InputKind.KeyUp:
                return s_pressed.Contains((InputKind.KeyDown, (long)e.Key));
            default:
                return false;
        }
    }

    private static void Take(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.MouseMove or InputKind.MouseDown or InputKind.MouseUp or InputKind.MouseLeave or InputKind.Wheel:
                Mouse.Take(e);
                break;
            case InputKind.TouchDown or InputKind.TouchMove or InputKind.TouchUp or InputKind.TouchCancel:
                Touches.Take(e);
                break;
            case InputKind.KeyDown or InputKind.KeyUp or InputKind.Text or InputKind.Composition:
                Keys.Take(e);
                break;
            case InputKind.Focus:
                Focused = true;
                break;
            case InputKind.Blur:
                // Releases will go to another window: nothing may stay pressed.
                Focused = false;
                Mouse.Cancel();
                Touches.Cancel();
                Keys.Cancel();
                break;
        }
    }
}
