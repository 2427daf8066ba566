namespace Engine;

/// <summary>Whether something pressed is going down, held, going up or at rest in this frame.</summary>
public enum ButtonState
{
    Up,
    WentDown,
    Held,
    WentUp,
}

/// <summary>The mouse in this frame.</summary>
public static class Mouse
{
    private const int BUTTONS = 3;

    private static readonly ButtonState[] s_buttons = new ButtonState[BUTTONS];

    /// <summary>In pixels from the lower left corner.</summary>
    public static Vector2 Position { get; private set; }

    /// <summary>Lines that the wheel was turned, upwards and to the right.</summary>
    public static Vector2 Scroll { get; private set; }

    /// <summary>Over the window.</summary>
    public static bool Inside { get; private set; }

    /// <summary>It did something in this frame.</summary>
    internal static bool Used { get; private set; }

    /// <summary>Its presses end without a release.</summary>
    internal static bool Cancelled { get; private set; }

    /// <summary>0 left, 1 right, 2 middle.</summary>
    public static ButtonState Button(int n) => s_buttons[n];

    internal static void Reset()
    {
        Array.Clear(s_buttons);
        Position = Scroll = default;
        Inside = Used = Cancelled = false;
    }

    internal static void BeginFrame()
    {
        Scroll = default;
        Used = Cancelled = false;
        for (int i = 0; i < BUTTONS; i++)
            s_buttons[i] = s_buttons[i] is ButtonState.WentDown or ButtonState.Held ? ButtonState.Held : ButtonState.Up;
    }

    internal static void Take(InputEvent e)
    {
        Inside = e.Kind != InputKind.MouseLeave;
        if (!Inside)
            return;
        Used = true;
        if (e.Kind == InputKind.Wheel)
        {
            Scroll += e.At;
            return;
        }
        Position = e.At;
        if (e.Kind == InputKind.MouseMove || e.Id >= BUTTONS)
            return;
        if (e.Kind == InputKind.MouseDown)
            s_buttons[e.Id] = ButtonState.WentDown;
        else if (s_buttons[e.Id] != ButtonState.Up) // else its press was another window's, or was cancelled
            s_buttons[e.Id] = ButtonState.WentUp;
    }

    internal static void Cancel()
    {
        Cancelled = Array.Exists(s_buttons, static b => b != ButtonState.Up);
        Array.Clear(s_buttons);
    }
}
