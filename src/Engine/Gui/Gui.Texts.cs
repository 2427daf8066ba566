namespace Engine;

public static partial class Gui
{
    private const double BLINK = 0.6;

    private static readonly GuiField s_field = new();

    /// <summary>A line that can be edited; answers its text. A press hands it the keyboard, and what was typed goes to whoever has that.</summary>
    /// <param name="hint">What to show dimly behind a text.</param>
    /// <param name="command">For a key with another meaning, and the text when it was pressed, the text that is there then; else null.</param>
    public static string TextField(Rect r, string name, string value, int limit, Func<string, string>? hint = null, Func<KeyEvent, string, string?>? command = null)
    {
        if (Presses(r))
            Focus(name);
        bool isEdited = Focused == name;
        Box(r, Skin.Well, Skin.Corner, isEdited ? Skin.Accent : Skin.Edge);
        var room = Inset(r, Skin.Space);
        Clip(room);
        if (isEdited)
        {
            s_focusSeen = true;
            value = s_field.Edit(name, value, limit, command);
            EditAt(room, value, hint?.Invoke(value) ?? "");
        }
        else
        {
            Label(room, value, Colour.White);
        }
        Clip(null);
        return value;
    }

    /// <summary>A text of any length, of which only the seen lines cost anything. Its lines can be chosen with the mouse and copied.</summary>
    public static void Lines(Rect r, string name, GuiLines lines)
    {
        if (Font == null)
            return;
        var room = r with { Width = r.Width - Skin.Space };
        lines.Measure(room.Width, Skin.FontSize * 1.85f);
        lines.Scroll = BeginScroll(r, lines.Scroll, lines.Height);
        if (Presses(room))
        {
            Focus(name);
            lines.Mark(lines.At(s_mouse.Y - r.Y + lines.Scroll), begins: true);
        }
        else if (s_button == ButtonState.Held && s_pressed == room)
        {
            lines.Mark(lines.At(s_mouse.Y - r.Y + lines.Scroll), begins: false);
        }
        if (Focused == name)
        {
            s_focusSeen = true;
            foreach (var e in KeyEvents)
            {
                if (e.Key == Key.C && (e.Modifiers & (Modifiers.Control | Modifiers.Command)) != 0 && lines.Marked.Length > 0)
                    Clipboard.Text = lines.Marked;
            }
        }
        for (int i = lines.At(lines.Scroll); i < lines.Count; i++)
        {
            var place = new Rect(r.X, r.Y + lines.Top(i) - lines.Scroll, room.Width, lines.Top(i + 1) - lines.Top(i));
            if (place.Y >= r.Max.Y)
                break;
            if (Focused == name && lines.IsMarked(i))
                Box(place, Skin.Selection);
            Write(place, lines[i], Colour.White, Align.MiddleLeft, rich: true, wrap: true);
        }
        EndScroll();
    }

    /// <summary>Shows the edited text with caret and selection, moved so that the caret is seen.</summary>
    private static void EditAt(Rect room, string value, string hint)
    {
        if (Font == null)
            return;
        float caret = WidthBefore(value[..s_field.Caret]), anchor = WidthBefore(value[..s_field.Anchor]);
        float shift = Math.Min(0, room.Width - Skin.Line - caret);
        float tall = Skin.FontSize * 1.4f, top = room.Y + (room.Height - tall) / 2;
        if (anchor != caret)
            Box(new(room.X + shift + Math.Min(anchor, caret), top, Math.Abs(anchor - caret), tall), Skin.Selection);
        Label(room with { X = room.X + shift }, value, Colour.White);
        if (hint.Length > 0)
            Label(room with { X = room.X + shift + WidthBefore(value) }, hint, Skin.Dim);
        if (Clock.Real % (2 * BLINK) < BLINK)
            Box(new(room.X + shift + caret, top, Skin.Line, tall), Skin.Accent);

        // Blanks count only in front of something.
        float WidthBefore(string text) => text.Length == 0 ? 0 : WidthOf(text + "|") - WidthOf("|");
    }

    /// <summary>The editing itself is that of the game's fields.</summary>
    private sealed partial class GuiField : TextField
    {
        private string? m_name;

        public void Forget() => m_name = null;

        public string Edit(string name, string value, int limit, Func<KeyEvent, string, string?>? command)
        {
            if (m_name != name || Value != value)
            {
                m_name = name;
                Jump(value);
            }
            Limit = limit;
            foreach (var e in KeyEvents)
            {
                if (command?.Invoke(e, Value) is { } changed)
                    Jump(changed);
                else if (e.Key != Key.Escape)
                    Handle(e);
            }
            return Value;
        }

        private void Jump(string value)
        {
            Value = value;
            Caret = value.Length;
        }
    }
}

/// <summary>A long text, line by line, and how far it is scrolled. Tags must end on their line.</summary>
public sealed class GuiLines
{
    private readonly List<string> m_lines = [];
    private readonly List<float> m_tops = [0];
    private float m_width;
    private int m_from = -1, m_to = -1;

    public int Count => m_lines.Count;

    /// <summary>From the top; too large a number is the end.</summary>
    public float Scroll { get; set; }

    public string this[int i] => m_lines[i];

    /// <summary>The chosen lines without their tags.</summary>
    public string Marked => m_from < 0 ? "" : string.Join("\n", m_lines[Math.Min(m_from, m_to)..(Math.Max(m_from, m_to) + 1)].Select(Plain));

    internal float Height => m_tops[^1];

    /// <summary>Of more lines the oldest are forgotten; 0 is no limit.</summary>
    public int Limit { get; init; }

    public void Add(string line)
    {
        m_lines.Add(line);
        // Many at a time, since those that are left have to be measured again.
        if (Limit <= 0 || m_lines.Count < Limit * 5 / 4)
            return;
        m_lines.RemoveRange(0, m_lines.Count - Limit);
        m_tops.RemoveRange(1, m_tops.Count - 1);
        m_from = m_to = -1;
    }

    public void Clear()
    {
        m_lines.Clear();
        m_tops.RemoveRange(1, m_tops.Count - 1);
        m_from = m_to = -1;
    }

    private static string Plain(string line)
    {
        var tags = new RichText(line, Gui.Font!, 1);
        var plain = new System.Text.StringBuilder(line.Length);
        for (int i = 0, tag; i < line.Length; i += Math.Max(1, tag))
        {
            tag = line[i] == '<' ? tags.Read(i) : 0;
            if (tag == 0)
                plain.Append(line[i]);
        }
        return plain.ToString();
    }

    internal float Top(int line) => m_tops[line];

    /// <summary>The line at a height.</summary>
    internal int At(float y)
    {
        int found = m_tops.BinarySearch(y);
        return Math.Clamp(found >= 0 ? found : ~found - 1, 0, Math.Max(0, Count - 1));
    }

    internal bool IsMarked(int line) => m_from >= 0 && line >= Math.Min(m_from, m_to) && line <= Math.Max(m_from, m_to);

    internal void Mark(int line, bool begins)
    {
        if (Count == 0)
            return;
        m_to = line;
        if (begins)
            m_from = line;
    }

    /// <summary>Finds out where the new lines stand; all of them in another width.</summary>
    internal void Measure(float width, float height)
    {
        if (width != m_width)
            m_tops.RemoveRange(1, m_tops.Count - 1);
        m_width = width;
        var style = new TextStyle(Gui.Font!, Gui.Skin.FontSize) { Rich = true, Wrap = true };
        float single = TextLayout.Measure("|", style, default).Y;
        for (int i = m_tops.Count - 1; i < m_lines.Count; i++)
        {
            // A letter is hardly ever wider than high, so most lines need no measuring.
            float rows = m_lines[i].Length * style.FontSize < width ? 1 : MathF.Max(1, MathF.Round(TextLayout.Measure(m_lines[i], style, new(width, 0)).Y / single));
            m_tops.Add(m_tops[^1] + height + (rows - 1) * single);
        }
    }
}
