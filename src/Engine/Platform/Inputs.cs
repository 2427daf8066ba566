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
    private static readonly HashSet<(InputKind, long)> s_changed = [];

    /// <summary>The window has the keyboard.</summary>
    internal static bool Focused { get; private set; } = true;

    /// <summary>The focus was won or lost in this frame.</summary>
    internal static bool FocusChanged { get; private set; }

    /// <summary>Whether an event was for the makers' windows, and not for the game.</summary>
    internal static Func<InputEvent, bool>? Taken { get; set; }

    internal static void Add(InputEvent e)
    {
        lock (s_lock)
            s_waiting.Add(e);
    }

    internal static void Reset()
    {
        lock (s_lock)
            s_waiting.Clear();
        s_frame.Clear();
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
        s_changed.Clear();
        bool leadsOn = false;
        foreach (var e in s_frame)
        {
            // A release that came with its press, or a press with the release before it, waits for the next frame, and all that follows it
            // waits too. So does a move after either: a card is taken and dropped where the pointer was, however far it got before the
            // frame. And so does what follows a key that may end a line or lead to another: until then nobody knows for whom it is. Held
            // down it does so once; if each repetition took a frame, a slow computer would never catch up.
            if (leadsOn || s_held.Count > 0 || ChangesAgain(e))
                s_held.Add(e);
            else
                Take(e);
            leadsOn |= e is { Kind: InputKind.KeyDown, Repeats: false, Key: Key.Return or Key.KeypadEnter or Key.Tab or Key.Escape };
        }
        s_frame.Clear();
        s_frame.AddRange(s_held);
        s_held.Clear();
        Touches.FollowMouse();
        FocusChanged = focused != Focused;
    }

    /// <summary>What is pressed or released was so already in this frame.</summary>
    private static bool ChangesAgain(InputEvent e) => e.Kind switch
    {
        InputKind.MouseDown or InputKind.MouseUp => !s_changed.Add((InputKind.MouseDown, e.Id)),
        InputKind.TouchDown or InputKind.TouchUp or InputKind.TouchCancel => !s_changed.Add((InputKind.TouchDown, e.Id)),
        InputKind.MouseMove => s_changed.Contains((InputKind.MouseDown, 0)),
        InputKind.TouchMove => s_changed.Contains((InputKind.TouchDown, e.Id)),
        // A whole line may be typed within a slow frame.
        InputKind.KeyDown or InputKind.KeyUp when Focus.Editing && OnlyWrites(e.Key) => false,
        InputKind.KeyDown or InputKind.KeyUp => !e.Repeats && !s_changed.Add((InputKind.KeyDown, (long)e.Key)),
        _ => false,
    };

    /// <summary>While somebody writes, the key means nothing but its letter, or one letter less.</summary>
    private static bool OnlyWrites(Key k)
        => k is Key.Backspace or Key.Space or Key.Delete or (>= Key.LeftShift and <= Key.Alpha9) or (>= Key.Keypad0 and not Key.KeypadEnter);

    private static void Take(InputEvent e)
    {
        if (Taken?.Invoke(e) == true)
        {
            // The game's own things let go of the mouse while it is elsewhere.
            if (e.Kind <= InputKind.Wheel)
                Mouse.Take(new(InputKind.MouseLeave));
            return;
        }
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
