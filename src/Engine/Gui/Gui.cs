namespace Engine;

/// <summary>
/// Plain windows for makers, told anew in each <see cref="Component.DrawGui"/>: what is named is drawn and answers in the same call. All
/// lies above the game, in canvas units from the upper left corner with y downwards. What a window takes of mouse and keys, the game
/// doesn't get.
/// </summary>
public static partial class Gui
{
    /// <summary>The screen for which windows are drawn; others are zoomed.</summary>
    private const float WIDTH = 2732, HEIGHT = 1536;

    private const int FINGER = 100;

    private static readonly List<Rect> s_windows = [], s_next = [];
    private static readonly List<KeyEvent> s_keys = [];
    private static readonly HashSet<long> s_taken = [];
    private static Vector2 s_mouse, s_scroll;
    private static ButtonState s_button;
    private static Rect s_pressed;
    private static Rect? s_view;
    private static bool s_focusSeen;

    /// <summary>The font of all windows; without one there are no letters.</summary>
    public static Font? Font { get; set; }

    /// <summary>How large the screen is.</summary>
    public static Vector2 Size => new Vector2(Window.Width, Window.Height) / Scale;

    /// <summary>The control that has the keyboard; null when none has.</summary>
    public static string? Focused { get; private set; }

    /// <summary>Whether a press began beside all windows in this frame.</summary>
    public static bool PressedBeside => Mouse.Button(0) == ButtonState.WentDown;

    /// <summary>What was pressed and typed for these windows in this frame.</summary>
    public static IReadOnlyList<KeyEvent> KeyEvents => [.. s_keys];

    private static float Scale => Math.Max(0.01f, Math.Min(Window.Width / WIDTH, Window.Height / HEIGHT));

    /// <summary>Hands the keyboard to a control, or back to the game.</summary>
    public static void Focus(string? control)
    {
        if (Focused == control)
            return;
        bool had = Focused != null;
        Focused = control;
        s_focusSeen = true;
        s_field.Forget();
        if (control != null && !had)
        {
            Engine.Focus.Selected = null; // a field of the game would go on editing
            Engine.Focus.Editing = true;
            Window.EditText(true);
        }
        else if (control == null)
        {
            s_keys.Clear();
            // A press beside the window may have begun to edit a field of the game.
            Engine.Focus.Editing = Engine.TextField.Current != null;
            Window.EditText(Engine.Focus.Editing);
        }
    }

    /// <summary>A box that keeps the mouse from what lies below it.</summary>
    public static void Panel(Rect r)
    {
        s_next.Add(r);
        Box(r, Skin.Back, Skin.Corner, Skin.Edge);
    }

    /// <summary>True when it was clicked.</summary>
    public static bool Button(Rect r, string text)
    {
        Box(r, IsOver(r) ? Skin.Lit : Skin.Edge, Skin.Corner);
        Label(r, text, Colour.White, Align.Middle);
        return Clicks(r);
    }

    /// <summary>A line of a list; it lights up under the mouse. True when it was clicked.</summary>
    public static bool Row(Rect r, string text, string hint = "")
    {
        bool isOver = IsOver(r);
        if (isOver)
        {
            Box(r, Skin.Edge, Skin.Corner / 2);
            Label(Inset(r, Skin.Space), hint, Skin.Accent, Align.MiddleRight);
        }
        Label(Inset(r, Skin.Space), text, Skin.Text, Align.MiddleLeft);
        return Clicks(r);
    }

    internal static void Reset()
    {
        s_windows.Clear();
        s_next.Clear();
        s_keys.Clear();
        s_taken.Clear();
        s_field.Forget();
        s_layouts.Clear();
        s_button = ButtonState.Up;
        s_mouse = new(-1);
        Focused = null;
        Font = null;
        Inputs.Taken = Take;
        Drawing.Top = Draw;
    }

    /// <summary>The frame's calls come between these two.</summary>
    internal static void Begin()
    {
        s_next.Clear();
        s_shapes.Clear();
        s_used = 0;
        EndScroll(); // a window may have failed within
        s_focusSeen = false;
    }

    internal static void End()
    {
        s_windows.Clear();
        s_windows.AddRange(s_next);
        // A window that is gone gives the keyboard back.
        if (!s_focusSeen)
            Focus(null);
        s_keys.Clear();
        s_scroll = default;
        s_button = s_button is ButtonState.WentDown or ButtonState.Held ? ButtonState.Held : ButtonState.Up;
    }

    /// <summary>Whether an event was for these windows; a finger is a mouse for them.</summary>
    private static bool Take(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.KeyDown:
                if (Focused == null)
                    return false;
                s_keys.Add(new(e.Key, '\0', e.Modifiers, e.Repeats));
                // These open and close windows, also from within one.
                return e.Key is not (>= Key.F1 and <= Key.F12 or >= Key.LeftShift and <= Key.CapsLock);
            case InputKind.Text:
                if (Focused == null)
                    return false;
                foreach (char c in e.Text!)
                    s_keys.Add(new(Key.None, c, e.Modifiers));
                return true;
            case InputKind.Blur:
                s_taken.Clear();
                s_button = ButtonState.Up;
                return false;
            case InputKind.MouseMove or InputKind.TouchMove:
                s_mouse = ToUnits(e.At);
                return s_taken.Count > 0 || (e.Kind == InputKind.MouseMove && IsTaken(s_mouse) && Mouse.Button(0) == ButtonState.Up);
            case InputKind.MouseDown or InputKind.TouchDown:
                s_mouse = ToUnits(e.At);
                if (!IsTaken(s_mouse))
                    return false;
                s_taken.Add(IdOf(e));
                if (IdOf(e) is 0 or >= FINGER)
                    s_button = ButtonState.WentDown;
                return true;
            case InputKind.MouseUp or InputKind.TouchUp or InputKind.TouchCancel:
                if (!s_taken.Remove(IdOf(e)))
                    return false;
                s_button = s_button == ButtonState.Up ? ButtonState.Up : ButtonState.WentUp;
                return true;
            case InputKind.Wheel:
                if (!IsTaken(s_mouse))
                    return false;
                s_scroll += e.At;
                return true;
            default:
                return false;
        }
    }

    private static long IdOf(InputEvent e) => e.Kind is InputKind.MouseDown or InputKind.MouseUp ? e.Id : FINGER + e.Id;

    private static bool IsTaken(Vector2 at) => s_windows.Exists(w => w.Contains(at));

    private static Vector2 ToUnits(Vector2 pixels) => new Vector2(pixels.X, Window.Height - pixels.Y) / Scale;

    /// <summary>Under the mouse, or pressed.</summary>
    private static bool IsOver(Rect r) => Meets(r) && (s_button is ButtonState.Up or ButtonState.WentDown || s_pressed == r);

    /// <summary>
    /// What is drawn until <see cref="EndScroll"/> is seen only inside a rectangle, and moved by its caller by the answered distance. The bar
    /// beside it needs its right edge.
    /// </summary>
    /// <param name="height">Of all that it holds.</param>
    public static float BeginScroll(Rect r, float scroll, float height)
    {
        float most = Math.Max(0, height - r.Height), width = Skin.Space / 2;
        if (Meets(r))
            scroll -= s_scroll.Y * Skin.FontSize * 4;
        if (most > 0)
        {
            var rail = new Rect(r.Max.X - width, r.Y, width, r.Height);
            var grip = new Rect(rail.X - width, r.Y, 2 * width, r.Height); // wider than it looks
            float length = Math.Max(40, r.Height * r.Height / height);
            if (Presses(grip) || (s_button == ButtonState.Held && s_pressed == grip))
                scroll = (s_mouse.Y - r.Y - length / 2) / Math.Max(1, r.Height - length) * most;
            scroll = Math.Clamp(scroll, 0, most);
            Box(rail, Skin.Head, width / 2);
            Box(rail with { Y = r.Y + (r.Height - length) * scroll / most, Height = length }, Skin.Lit, width / 2);
        }
        Clip(r);
        s_view = r;
        return Math.Clamp(scroll, 0, most);
    }

    public static void EndScroll()
    {
        Clip(null);
        s_view = null;
    }

    /// <summary>The mouse is there, and no later window lies between.</summary>
    private static bool Meets(Rect r) => r.Contains(s_mouse) && s_view?.Contains(s_mouse) != false
        && s_windows.FindLastIndex(static w => w.Contains(s_mouse)) == s_next.Count - 1;

    private static bool Presses(Rect r)
    {
        if (s_button != ButtonState.WentDown || !Meets(r))
            return false;
        s_pressed = r;
        return true;
    }

    private static bool Clicks(Rect r)
    {
        Presses(r);
        if (s_button != ButtonState.WentUp || s_pressed != r || !Meets(r))
            return false;
        s_pressed = default;
        return true;
    }

    private static Rect Inset(Rect r, float x) => new(r.X + x, r.Y, r.Width - 2 * x, r.Height);
}
