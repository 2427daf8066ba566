/*
 * Draws the console and ties its text field and log area to a Shell. Keys reach Obey through the
 * text field; Return or the button leads to ExecuteCommand, and the Shell's answers come back
 * through its events into Logs. Opening and closing go through Activated, which also switches the
 * pointers and raises OnOpen or OnClose.
 */
namespace Corvane.ZEP.Consoles;

/// <summary>The console's window: what was printed, and a line to type.</summary>
public sealed partial class GameConsoleUI : SuperUserWindow
{
    private const string INPUT_TEXT_FIELD = "inputCmd", LOGS_AREA = "logsArea";
    private const int LONGEST_LINE = 256;

    // Of the window's edge, its rows and what stands in them, in canvas units.
    private const float EDGE = 36, ROW = 72, GAP = 20, OK_WIDTH = 160;

    private static readonly Colour s_inputTextColor = Colour.White, s_logTextColor = new(0.2f, 0.8f, 0.2f), s_errorTextColor = new(0.9f, 0.2f, 0.2f);

    /// <summary>
    /// m_opened is the state for which pointers and events were last switched; m_justOpened asks
    /// the next drawing to focus the input field.
    /// </summary>
    private bool m_showConsole, m_opened, m_justOpened;

    /// <summary>The window's place, as shares of the screen from its upper left corner.</summary>
    [Authored] private Rect m_screenRect = new(0, 0, 1, 0.5f);

    public event Action? OnOpen;
    public event Action? OnClose;

    public Shell Shell { get; } = new('/');

    /// <summary>All that was printed, with the tags of its colours.</summary>
    public GuiLines Logs { get; } = new();

    public override bool Activated
    {
        get => m_showConsole;
        set
        {
            m_showConsole = value;
            SceneObject.Active = value;
            // Setting the same value again must not switch the pointers or raise an event a second
            // time.
            if (value == m_opened)
                return;
            m_opened = value;
            // The game's own screens stand still meanwhile.
            if (value)
            {
                Pointers.Disable();
                OnOpen?.Invoke();
            }
            else
            {
                Pointers.Enable();
                OnClose?.Invoke();
            }
            m_justOpened = value;
        }
    }

    public void Log(string text) => Log(text, s_logTextColor);

    public void LogError(string text) => Log(text, s_errorTextColor);

    public void Log(string text, Colour colour)
    {
        // The default log colour, 0.2, 0.8, 0.2, gives 51, 204, 51 and so starts the tag with
        // 33CC33; the alpha follows.
        string tag = $"<color=#{Hex(colour.R)}{Hex(colour.G)}{Hex(colour.B)}{Hex(colour.A)}>";
        // Each line gets its own pair of tags, as Logs holds them singly.
        foreach (string line in TextColumns.Align(text, Gui.WidthOf))
            Logs.Add($"{tag}{line}</color>");
        Logs.Scroll = float.MaxValue;

        // Clamping comes before the cast, so a part above 1 becomes FF and doesn't wrap round.
        static string Hex(float part) => ((byte)Math.Round(Math.Clamp((double)part, 0, 1) * 255)).ToString("X2", System.Globalization.CultureInfo.InvariantCulture);
    }

    public void ClearLogs() => Logs.Clear();

    public void ExecuteCommand()
    {
        // Printed before the run, because Execute empties Input.
        Log($">{Shell.Input}", s_inputTextColor);
        Shell.Execute();
    }

    protected override void WhenCreated()
    {
        Shell.Log += Log;
        Shell.LogError += LogError;
        Shell.RegisterGlobalCommand(new("clear", "Clear this console."), _ => ClearLogs());
        Shell.RegisterGlobalCommand(new("exit", "Close this console."), _ => Activated = false);
        // Sets the fields directly, so that the start raises no event and leaves the pointers
        // alone.
        SceneObject.Active = m_opened = m_showConsole;
    }

    protected override void WhenDestroyed()
    {
        // A console destroyed while open never passes through the setter, so the pointers are
        // given back here.
        if (m_opened)
            Pointers.Enable();
    }

    protected override void DrawGui()
    {
        var size = Gui.Size;
        var window = new Rect(m_screenRect.X * size.X, m_screenRect.Y * size.Y, m_screenRect.Width * size.X, m_screenRect.Height * size.Y);
        Gui.Panel(window);
        // Laid out from the bottom up: in a window 540 high at the top, the input row starts at
        // 540 - 20 - 72 = 448 and the log area reaches from 20 to 428.
        float rowTop = window.Max.Y - GAP - ROW;
        Gui.Lines(new(window.X + EDGE, window.Y + GAP, window.Width - EDGE - GAP, rowTop - GAP - window.Y - GAP), LOGS_AREA, Logs);
        Gui.Box(new(window.X + GAP, rowTop - GAP, window.Width - 2 * GAP, Gui.Skin.Line / 2), Gui.Skin.Edge);
        float left = window.X + EDGE;
        string path = Shell.Path;
        if (path.Length > 0)
        {
            float width = Gui.WidthOf(path);
            Gui.Label(new(left, rowTop, width, ROW), path, Gui.Skin.Text);
            left += width + GAP;
        }
        float ok = window.Max.X - GAP - OK_WIDTH;
        Shell.Input = Gui.TextField(new(left, rowTop, ok - GAP - left, ROW), INPUT_TEXT_FIELD, Shell.Input, LONGEST_LINE, Shell.FindRest, Obey);
        if (Gui.Button(new(ok, rowTop, OK_WIDTH, ROW), "ok"))
            ExecuteCommand();
        if (Gui.KeyEvents.Any(static e => e.Key == Key.Escape))
            Activated = false;
        // Escape, or the exit command run above, may have closed the window during this very
        // drawing.
        if (!m_opened)
            Gui.Focus(null);
        if (!m_justOpened)
            return;
        m_justOpened = false;
        Gui.Focus(INPUT_TEXT_FIELD);
    }

    /// <summary>What a key that is for the console itself makes of the line; null for one that is for the line.</summary>
    private string? Obey(KeyEvent e, string line)
    {
        // The field's text reaches Shell.Input only after TextField returns, but the calls below
        // already work on it.
        Shell.Input = line;
        switch (e.Key)
        {
            case Key.Tab:
                Shell.Autocomplete();
                break;
            case Key.Return or Key.KeypadEnter:
                // With Control, or while the key repeats, Return is swallowed without running the
                // line.
                if ((e.Modifiers & Modifiers.Control) == 0 && !e.Repeats)
                    ExecuteCommand();
                break;
            case Key.UpArrow or Key.DownArrow:
                Shell.UpdateInputFromHistory(e.Key == Key.UpArrow ? -1 : 1);
                break;
            default:
                return null;
        }
        // Hands back what the shell made of the line: completed, recalled or, after a run, empty.
        return Shell.Input;
    }
}
