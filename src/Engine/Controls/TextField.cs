using System.Text;

namespace Engine;

/// <summary>What editing does after a key.</summary>
public enum EditStep
{
    Continue = 0,

    /// <summary>The editing ends.</summary>
    Finish = 1,
}

/// <summary>
/// A text that the player can edit. Selecting it begins; the return key, or turning elsewhere, ends it. Every change passes
/// through <see cref="Replace"/>.
/// </summary>
public partial class TextField : Selectable, IPotentialDrag, IBeginDrag, IDrag, IPointerClick
{
    private const double BLINK = 0.6, DOUBLE_CLICK = 0.35;

    /// <summary>The check of each character may look at the whole text, so of a pasted one no more are looked at.</summary>
    private const int MOST_CHECKED = 2000;

    private string m_value = "", m_before = "";
    private int m_caret, m_anchor, m_limit;
    private double m_moved, m_clicked;
    private char m_firstHalf;
    private bool m_isDim;
    private Colour m_brightColour;
    private TextWindow? m_window;

    [Authored]
    public event Action<string>? Changed;

    /// <summary>Submitted, or left.</summary>
    [Authored]
    public event Action<string>? Ended;

    /// <summary>The text, the place and the added character; answers the character to insert, 0 to refuse.</summary>
    public Func<string, int, char, char>? Check { get; set; }

    [Authored]
    public Text Shown { get; set; }

    /// <summary>Seen while there is no text.</summary>
    [Authored]
    public Graphic? Placeholder { get; set; }

    /// <summary>Takes the placeholder away as soon as the field is selected, not only with the first character.</summary>
    [Authored]
    public bool HidePlaceholderOnSelect { get; set; }

    [Authored]
    public LineType Lines { get; set; }

    [Authored]
    public ContentType Kind { get; set; }

    [Authored]
    public bool ReadOnly { get; set; }

    [Authored]
    public Colour CaretColour { get; set; } = new Colour32(0xF2, 0xB8, 0x4B);

    [Authored]
    public float CaretWidth { get; set; } = 5;

    [Authored]
    public Colour SelectionColour { get; set; } = new Colour32(0x4E, 0x9B, 0xEA, 0xA0);

    /// <summary>The most characters; 0 is no limit.</summary>
    [Authored]
    public int Limit
    {
        get => m_limit;
        set
        {
            m_limit = value;
            if (value > 0 && m_value.Length > value)
                Value = m_value[..value];
        }
    }

    [Authored]
    public string Value
    {
        get => m_value;
        set
        {
            value ??= "";
            value = TextRules.WithoutHalves(m_limit > 0 && value.Length > m_limit ? value[..m_limit] : value);
            if (value == m_value)
                return;
            m_value = value;
            m_caret = TextRules.Whole(value, m_caret);
            m_anchor = TextRules.Whole(value, m_anchor);
            RaiseChanged();
        }
    }

    /// <summary>Where typed text goes, as a place between characters.</summary>
    public int Caret
    {
        get => m_caret;
        set => MoveTo(value, select: false);
    }

    /// <summary>The other end of the selection; the caret's place when nothing is selected.</summary>
    public int Anchor
    {
        get => m_anchor;
        set => m_anchor = TextRules.Whole(m_value, value);
    }

    public bool Editing { get; private set; }

    /// <summary>The last editing was given up, and the text is what it was before.</summary>
    public bool Cancelled { get; private set; }

    /// <summary>A pasted text ends at its first refused character, instead of going on without it.</summary>
    protected virtual bool EndsAtRefused => false;

    private protected override bool ShowsSelectionFirst => true;

    /// <summary>The one that is edited.</summary>
    internal static TextField? Current { get; private set; }

    internal bool ShowsCaret => Editing && (Clock.Real - m_moved) % (2 * BLINK) < BLINK;

    internal bool ShowsPlaceholder => !HidePlaceholderOnSelect || Focus.Selected != SceneObject;

    internal bool Masked => Kind is ContentType.Password or ContentType.Pin;

    /// <summary>Begins editing; nothing happens while the field can't be seen or is off.</summary>
    public void Edit()
    {
        if (Editing || !Working || !IsInteractable)
            return;
        if (Current != null)
            Current.Stop();
        (Current, Editing, Cancelled, m_before) = (this, true, false, m_value);
        m_moved = Clock.Real;
        Focus.Editing = true;
        Window.EditText(true);
    }

    /// <summary>Ends editing.</summary>
    public virtual void Stop()
    {
        if (!Editing)
            return;
        Editing = false;
        m_anchor = m_caret;
        m_firstHalf = '\0';
        if (Current == this)
        {
            Current = null;
            Focus.Editing = false;
            Window.EditText(false);
        }
        Ended?.Invoke(m_value);
    }

    /// <summary>The place between characters that is nearest to a point of the screen.</summary>
    public int CharacterAt(Vector2 screen) => m_window == null ? 0
        : Math.Min(m_value.Length, m_window.At(Raycasts.OnPlane((RectTransform)Shown.Transform, new PointerEvent { Position = screen }))); // more is shown while it is composed

    public override void Select(PointerEvent e)
    {
        base.Select(e);
        Edit();
    }

    public override void Deselect(PointerEvent e)
    {
        base.Deselect(e);
        Stop();
    }

    public override void PointerDown(PointerEvent e)
    {
        base.PointerDown(e);
        if (e.Id is not (-1 or >= 0))
            return;
        Edit();
        bool twice = Clock.Real - m_clicked < DOUBLE_CLICK;
        m_clicked = Clock.Real;
        int at = CharacterAt(e.Position);
        MoveTo(at, select: Keys.Held(Key.LeftShift) || Keys.Held(Key.RightShift));
        if (twice && !Masked)
            (m_anchor, m_caret) = (TextRules.PreviousWord(m_value, at), EndOfWord(at));
    }

    public void PointerClick(PointerEvent e) => Edit();

    public void PotentialDrag(PointerEvent e)
    {
    }

    public void BeginDrag(PointerEvent e)
    {
    }

    public void Drag(PointerEvent e)
    {
        if (Editing)
            MoveTo(CharacterAt(e.Position), select: true);
    }

    /// <summary>Hands the frame's keys and characters to the field that is edited.</summary>
    internal static void StepKeys()
    {
        Focus.Writer = Current;
        foreach (var e in Keys.Events)
        {
            if (Current == null || !Current.Working)
                return;
            var field = Current;
            if (field.Handle(e) == EditStep.Finish)
                field.Stop();
        }
    }

    internal static void Reset() => Current = null;

    /// <summary>Does what a key or a character asks for.</summary>
    protected virtual EditStep Handle(KeyEvent e)
    {
        if (e.Key == Key.None)
        {
            TypeCharacter(e.Character);
            return EditStep.Continue;
        }
        bool select = (e.Modifiers & Modifiers.Shift) != 0;
        bool command = (e.Modifiers & (OperatingSystem.IsMacOS() ? Modifiers.Command : Modifiers.Control)) != 0;
        switch (e.Key)
        {
            case Key.Return or Key.KeypadEnter when Lines == LineType.MultiLineNewline:
                Type("\n");
                break;
            case Key.Return or Key.KeypadEnter:
                // Held down it submits one line; the next one is yet to be written.
                return e.Repeats ? EditStep.Continue : EditStep.Finish;
            case Key.Escape:
                Cancelled = true;
                Value = m_before;
                return EditStep.Finish;
            case Key.Backspace when command && m_caret == m_anchor:
                Replace(TextRules.PreviousWord(m_value, m_caret), m_caret, "");
                break;
            case Key.Backspace:
                Backspace();
                break;
            case Key.Delete:
                Erase();
                break;
            case Key.LeftArrow:
                MoveTo(!select && m_caret != m_anchor ? Math.Min(m_caret, m_anchor)
                    : command ? TextRules.PreviousWord(m_value, m_caret) : TextRules.Previous(m_value, m_caret), select);
                break;
            case Key.RightArrow:
                MoveTo(!select && m_caret != m_anchor ? Math.Max(m_caret, m_anchor)
                    : command ? TextRules.NextWord(m_value, m_caret) : TextRules.Next(m_value, m_caret), select);
                break;
            case Key.UpArrow or Key.DownArrow:
                MoveTo(m_window?.Beside(m_caret, e.Key == Key.UpArrow ? -1 : 1) ?? m_caret, select);
                break;
            case Key.Home:
                MoveTo(command ? 0 : m_window?.Edge(m_caret, end: false) ?? 0, select);
                break;
            case Key.End:
                MoveTo(command ? m_value.Length : m_window?.Edge(m_caret, end: true) ?? m_value.Length, select);
                break;
            case Key.A when command:
                (m_anchor, m_caret) = (0, m_value.Length);
                break;
            case Key.C or Key.X when command && m_caret != m_anchor && !Masked:
                Clipboard.Text = Selected;
                if (e.Key == Key.X)
                    EraseSelection();
                break;
            case Key.V when command:
                Type(Clipboard.Text);
                break;
        }
        return EditStep.Continue;
    }

    /// <summary>Puts a text in the place of another; false when it is refused. One override sees the whole text of every change.</summary>
    protected virtual bool Replace(int from, int to, string by)
    {
        if (ReadOnly || (from == to && by.Length == 0))
            return false;
        m_value = string.Concat(m_value.AsSpan(0, from), by, m_value.AsSpan(to));
        m_caret = m_anchor = from + by.Length;
        m_moved = Clock.Real;
        RaiseChanged();
        return true;
    }

    /// <summary>Types a text over the selection, without the characters that are refused, as one change. The selection stays when all are.</summary>
    protected virtual void Type(string s)
    {
        if (ReadOnly)
            return;
        string typed = Filter(TextRules.WithoutHalves(s));
        if (typed.Length > 0 && EraseSelection())
            Replace(m_caret, m_caret, typed);
    }

    protected void Backspace()
    {
        if (m_caret != m_anchor)
            EraseSelection();
        else
            Replace(TextRules.Previous(m_value, m_caret), m_caret, "");
    }

    /// <summary>Removes the selection, or the character after the caret.</summary>
    protected void Erase()
    {
        if (m_caret != m_anchor)
        {
            EraseSelection();
            return;
        }
        int at = m_caret;
        Replace(at, TextRules.Next(m_value, at), "");
    }

    protected virtual void RaiseChanged()
    {
        if (Created)
            Changed?.Invoke(m_value);
    }

    /// <summary>A field that is off has dim letters, too.</summary>
    protected override void Show(SelectionState state, bool instant)
    {
        base.Show(state, instant);
        bool isDim = state == SelectionState.Disabled;
        if (isDim == m_isDim)
            return;
        m_isDim = isDim;
        if (isDim)
            m_brightColour = Shown.Colour;
        Shown.Colour = isDim ? m_brightColour * OffColour : m_brightColour;
    }

    protected internal override void WhenCreated()
    {
        base.WhenCreated();
        m_window = new TextWindow(this);
    }

    protected internal override void WhenDisabled()
    {
        base.WhenDisabled();
        Stop();
    }

    protected internal override void LateFrame() => m_window?.Show();

    private string Selected => m_value[Math.Min(m_caret, m_anchor)..Math.Max(m_caret, m_anchor)];

    private bool EraseSelection() => m_caret == m_anchor || Replace(Math.Min(m_caret, m_anchor), Math.Max(m_caret, m_anchor), "");

    /// <summary>Characters beyond the first plane come in two halves, which belong together.</summary>
    private void TypeCharacter(char c)
    {
        if (char.IsHighSurrogate(c))
            m_firstHalf = c;
        else if (char.IsLowSurrogate(c) && m_firstHalf != '\0')
            Type($"{m_firstHalf}{c}");
        else if (c >= ' ' && c != 127)
            Type(c.ToString());
        if (!char.IsHighSurrogate(c))
            m_firstHalf = '\0';
    }

    private bool CanHold(char c) => c >= ' ' || c == '\t' || (c == '\n' && Lines != LineType.SingleLine);

    /// <summary>The character to insert; 0 refuses.</summary>
    private char Judge(string text, int at, char c) => Check != null ? Check(text, at, c) : TextRules.Take(Kind, text, at, c);

    private string Filter(string s)
    {
        int from = Math.Min(m_caret, m_anchor), at = from;
        string text = m_value.Remove(from, Selected.Length);
        int room = m_limit > 0 ? m_limit - text.Length : int.MaxValue;
        if (Check == null && Kind is ContentType.Standard or ContentType.Autocorrected or ContentType.Password or ContentType.Custom)
            return Clean(s, room);
        foreach (char c in s.AsSpan(0, Math.Min(s.Length, MOST_CHECKED)))
        {
            if (at - from >= room)
                break;
            if (!CanHold(c))
                continue;
            char taken = Judge(text, at, c);
            if (taken != '\0')
                text = text.Insert(at++, taken.ToString());
            else if (EndsAtRefused)
                break;
        }
        return TextRules.WithoutHalves(text[from..at]);
    }

    private string Clean(string s, int room)
    {
        var clean = new StringBuilder(s.Length);
        foreach (char c in s)
        {
            if (clean.Length < room && CanHold(c))
                clean.Append(c);
        }
        if (clean.Length > 0 && char.IsHighSurrogate(clean[^1]))
            clean.Length--;
        return clean.ToString();
    }

    private int EndOfWord(int at)
    {
        while (at < m_value.Length && TextRules.IsOfWord(m_value[at]))
            at++;
        return at;
    }

    private void MoveTo(int at, bool select)
    {
        m_caret = TextRules.Whole(m_value, at);
        if (!select)
            m_anchor = m_caret;
        m_moved = Clock.Real;
    }
}
