/*
 * Shows a window of at most 1200 characters of a field's text, chosen around the caret. The field
 * calls Show in each LateFrame: it picks the window, hands its letters to the Text, scrolls them
 * until the caret is seen and collects the marks, which InputCaret draws as quads. Places in the
 * whole text and in the window differ by m_from; At, Beside and Edge answer whole-text places,
 * while the private helpers from Local to Box count within the window. Those answers rest on the
 * text of the last Show.
 */
namespace Engine;

/// <summary>
/// The stretch of a field's text that is shown, with caret and selection. Only as much is laid out as can be seen, so that the
/// length of the whole text doesn't matter.
/// </summary>
internal sealed class TextWindow
{
    /// <summary>The most characters that are laid out, and how many of them stand before the caret when it jumps.</summary>
    private const int LENGTH = 1200, BEFORE = 400;

    private readonly TextField m_field;
    private readonly InputCaret m_marks;
    /// <summary>
    /// Where the letters stand unscrolled; scrolling is measured from here.
    /// </summary>
    private readonly Vector2 m_rest;
    private int m_from;
    /// <summary>
    /// The letters as shown, masked and with the composition inserted, so it can be longer than the
    /// field's own stretch.
    /// </summary>
    private string m_value = "";
    private (string Text, int Caret) m_composed = ("", 0);

    internal TextWindow(TextField field)
    {
        m_field = field;
        var shown = (RectTransform)field.Shown.Transform;
        m_rest = shown.AnchoredPosition;
        field.Shown.Wrap = field.Lines != LineType.SingleLine;
        field.Shown.Rich = false;

        // Over the letters, in their own space.
        var marks = new SceneObject($"{field.Name} Input Caret", rect: true) { Layer = field.SceneObject.Layer };
        marks.Transform.SetParent(shown, keepWorld: false);
        // Stretched over the letters with the same pivot, so that boxes measured in the layout can
        // be drawn without conversion.
        var rect = (RectTransform)marks.Transform;
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta, rect.Pivot) = (Vector2.Zero, Vector2.One, Vector2.Zero, shown.Pivot);
        m_marks = marks.Add<InputCaret>();
        m_marks.TakesPointer = false;
    }

    private TextLayout Layout => m_field.Shown.Layout;

    /// <summary>Brings everything up to date with the field.</summary>
    internal void Show()
    {
        m_composed = m_field.Editing ? Keys.Composition : ("", 0);
        // Must come before the text is cut, since it sets m_from and brings the caret into the
        // stretch, where the composition is inserted.
        KeepCaretInside();
        string value = m_field.Value;
        int length = Math.Min(LENGTH, value.Length - m_from);
        string text = value.Substring(m_from, length);
        if (m_field.Masked)
            text = new string('*', text.Length);
        int caret = m_field.Caret - m_from;
        if (m_composed.Text.Length > 0)
            text = text.Insert(caret, m_composed.Text);
        if (text != m_value)
            m_field.Shown.Value = m_value = text;
        if (m_field.Placeholder != null)
            m_field.Placeholder.SceneObject.Active = text.Length == 0 && m_field.ShowsPlaceholder;
        ShowMarks(caret + (m_composed.Text.Length > 0 ? m_composed.Caret : 0));
    }

    /// <summary>The place in the whole text nearest to a point in the letters' space.</summary>
    internal int At(Vector2 point)
    {
        if (m_value.Length == 0)
            return m_from;
        var lines = Layout.Lines;
        int line = 0;
        // Y grows upwards, so a point below a line's bottom belongs to a later line. Points above
        // the first or below the last line count as in it.
        while (line + 1 < lines.Length && point.Y < lines[line].Top - lines[line].Height)
            line++;
        return m_from + NearestIn(line, point.X);
    }

    /// <summary>The place above or below another one.</summary>
    internal int Beside(int caret, int step)
    {
        var lines = Layout.Lines;
        int local = Local(caret), line = LineOf(local) + step;
        if (line < 0)
            return m_from;
        // The column is taken from the present place each time and not remembered across shorter
        // lines.
        return line >= lines.Length ? m_from + m_value.Length : m_from + NearestIn(line, Layout.Characters[local].Place.X);
    }

    /// <summary>The beginning or the end of a place's line.</summary>
    internal int Edge(int caret, bool end)
    {
        int line = LineOf(Local(caret));
        // A single line may reach beyond the window, so its ends are those of the whole text.
        if (m_field.Lines == LineType.SingleLine)
            return end ? m_field.Value.Length : 0;
        return m_from + (end ? EndOf(line) : Layout.Lines[line].First);
    }

    private int Local(int caret) => Math.Clamp(caret - m_from, 0, m_value.Length);

    /// <summary>
    /// The last line that begins at or before the place; 0 when there are no lines.
    /// </summary>
    private int LineOf(int local)
    {
        var lines = Layout.Lines;
        int line = 0;
        while (line + 1 < lines.Length && lines[line + 1].First <= local)
            line++;
        return line;
    }

    /// <summary>
    /// If the next line begins at 4, this one ends at 3, because LineOf counts place 4 to the next
    /// line.
    /// </summary>
    private int EndOf(int line) => line + 1 < Layout.Lines.Length ? Layout.Lines[line + 1].First - 1 : m_value.Length;

    private int NearestIn(int line, float x)
    {
        var characters = Layout.Characters;
        int first = Layout.Lines[line].First, last = EndOf(line);
        for (int i = first; i < last; i++)
        {
            // The middle of a letter decides: for one at 10 with a width of 8, 13 answers the
            // place before it and 15 goes on to the next.
            if (x < characters[i].Place.X + characters[i].Width / 2)
                return i;
        }
        return last;
    }

    private void KeepCaretInside()
    {
        int caret = m_field.Caret;
        m_from = Math.Clamp(m_from, 0, m_field.Value.Length);
        // The window stays while the caret is 201 to 999 characters into it, or anywhere below
        // 1000 when it begins the text. Otherwise it starts 400 before the caret: from 0, a caret
        // at 1000 moves it to 600. The margins keep it from moving with each key.
        if (caret >= m_from && caret - m_from < LENGTH - BEFORE / 2 && (m_from == 0 || caret - m_from > BEFORE / 2))
            return;
        m_from = Math.Max(0, caret - BEFORE);
        // Never begins between the halves of a surrogate pair.
        if (m_from > 0 && char.IsLowSurrogate(m_field.Value[m_from]))
            m_from--;
    }

    /// <summary>Places the marks, and moves the letters so that the caret is seen.</summary>
    private void ShowMarks(int caret)
    {
        var shown = (RectTransform)m_field.Shown.Transform;
        var room = shown.Rect;
        m_marks.Clear();
        var place = Box(caret, caret);
        float x = place.X, y = place.Y;
        var offset = shown.AnchoredPosition - m_rest;
        offset.X = Follow(offset.X, x, x + m_field.CaretWidth, room.X, room.X + room.Width, m_field.Editing);
        // No room stays empty behind a line that has become shorter.
        if (offset.X < 0 && Layout.Characters is { Length: > 0 } letters)
            offset.X = Math.Min(0, Math.Max(offset.X, room.X + room.Width - letters[^1].Place.X - m_field.CaretWidth));
        offset.Y = m_field.Lines == LineType.SingleLine ? 0 : Follow(offset.Y, y, y + place.Height, room.Y, room.Y + room.Height, m_field.Editing);
        shown.AnchoredPosition = m_rest + offset;
        if (!m_field.Editing)
            return;
        // Ends of the selection outside the window are clamped to its edges; each line then gets
        // its own box.
        int from = Local(Math.Min(m_field.Caret, m_field.Anchor)), to = Local(Math.Max(m_field.Caret, m_field.Anchor));
        for (int line = LineOf(from); from < to && line <= LineOf(to); line++)
            m_marks.Add(Box(Math.Max(from, Layout.Lines[line].First), Math.Min(to, EndOf(line))), m_field.SelectionColour);
        if (m_composed.Text.Length > 0)
        {
            int start = Local(m_field.Caret);
            var under = Box(start, start + m_composed.Text.Length);
            // A box starts at the bottom of its line, so a small height makes an underline.
            m_marks.Add(under with { Height = 4 }, m_field.CaretColour);
        }
        if (m_field.ShowsCaret && !m_field.ReadOnly)
            m_marks.Add(place with { Width = m_field.CaretWidth }, m_field.CaretColour);
        var corner = m_marks.Rectangle.ToWorld(new(place.X, place.Y, 0));
        if (Canvas.Over(m_field.SceneObject)?.SeenThrough is { } camera)
            corner = camera.WorldToScreen(corner);
        // Tells the window where the text is being composed, in screen coordinates if the canvas
        // is seen through a camera.
        if (m_composed.Text.Length > 0)
            Window.EditText(true, new(corner.X, corner.Y), new(2, place.Height));
    }

    /// <summary>Moves only as far as is needed, and back when there is room again.</summary>
    private static float Follow(float offset, float from, float to, float min, float max, bool editing)
    {
        if (!editing)
            return 0;
        // With room from 0 to 300, a caret at 350 to 355 gives -55; moved to 340 it still fits,
        // and the offset stays. If it can't fit at all, the upper limit wins, being checked last.
        if (from + offset < min)
            offset = min - from;
        if (to + offset > max)
            offset = max - to;
        return offset;
    }

    /// <summary>The rectangle of some characters of one line.</summary>
    private Rect Box(int from, int to)
    {
        var lines = Layout.Lines;
        // Without lines the caret still needs a height: at font size 32 in a room 60 high it is
        // 40, centred, 10 above the bottom.
        if (lines.Length == 0)
        {
            var room = m_marks.Rectangle.Rect;
            float height = Math.Min(room.Height, m_field.Shown.FontSize * 1.25f);
            return new(room.X, room.Y + (room.Height - height) / 2, 0, height);
        }
        var characters = Layout.Characters;
        // Both places must lie in one line, as only the line of the first gives top and height.
        var line = lines[LineOf(from)];
        float x = characters[Math.Min(from, characters.Length - 1)].Place.X;
        float end = to > from ? characters[to - 1].Place.X + characters[to - 1].Width : x;
        return new(x, line.Top - line.Height, end - x, line.Height);
    }
}

/// <summary>The caret and what is selected.</summary>
internal sealed partial class InputCaret : Graphic
{
    /// <summary>
    /// The first list is refilled with each Show; the second holds what the mesh is built from, so
    /// that unchanged marks cause no new mesh.
    /// </summary>
    private readonly List<(Rect Box, Colour Colour)> m_boxes = [], m_built = [];

    internal void Clear() => m_boxes.Clear();

    internal void Add(Rect box, Colour colour) => m_boxes.Add((box, colour));

    protected internal override void LateFrame()
    {
        if (m_built.SequenceEqual(m_boxes))
            return;
        m_built.Clear();
        m_built.AddRange(m_boxes);
        Dirty(Dirt.Vertices);
    }

    protected override void Build(MeshBuilder into)
    {
        foreach (var (box, colour) in m_built)
            into.AddQuad(box.Min, box.Max, Vector2.Zero, Vector2.One, colour);
    }
}
