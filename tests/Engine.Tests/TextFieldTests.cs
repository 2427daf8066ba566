
/*
 * Drives a single text field by simulated keys, mouse, clipboard and input method, and checks its
 * value, caret, selection and what it shows. The constructor builds camera, canvas and field, then
 * clicks into the field, so that a test begins while it is being edited. What the field hands out
 * on ending is gathered in m_ended. Time passes only by the bench's frames, which decides whether
 * two presses are a double click.
 */
namespace Engine.Tests;

public sealed class TextFieldTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None, 1000, 1000);
    private readonly TextField m_field;
    private readonly List<string> m_ended = [];

    public TextFieldTests()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        var canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Screen;
        // As large as the bench's screen, so one unit is one pixel. The field, centred on 500,
        // reaches from 300 to 700 and its text from 310 to 690; the positions clicked below rest
        // on this.
        canvas.Reference = new(1000, 1000);
        // The object stays inactive until the field has its text and font, so that it doesn't
        // start half built.
        var o = new SceneObject("field", rect: true) { Active = false };
        o.Transform.SetParent(canvas.Transform, keepWorld: false);
        ((RectTransform)o.Transform).SizeDelta = new(400, 60);
        o.Add<Image>();
        var text = new SceneObject("text", rect: true);
        text.Transform.SetParent(o.Transform, keepWorld: false);
        ((RectTransform)text.Transform).SizeDelta = new(380, 50);
        m_field = o.Add<TextField>();
        m_field.Shown = text.Add<Text>();
        (m_field.Shown.Font, m_field.Shown.FontSize, m_field.Shown.Align) = (TestFonts.Make(), 30, Align.MiddleLeft);
        m_field.Ended += m_ended.Add;
        o.Active = true;
        m_bench.Frames(2);
        Click(500);
    }

    public void Dispose() => m_bench.Dispose();

    private void Click(float x)
    {
        m_bench.Frames(60); // no double click
        m_bench.Press(x, 500);
        m_bench.Release();
    }

    [Fact]
    public void Keys_move_select_copy_and_undo_the_edit()
    {
        Assert.True(Focus.Editing);
        Assert.Equal(SelectionState.Selected, m_field.State); // though the mouse is over it
        m_bench.Type("one two");
        m_bench.Key(Key.LeftArrow, Modifiers.Control);
        Assert.Equal(4, m_field.Caret);
        m_bench.Key(Key.End, Modifiers.Shift);
        m_bench.Key(Key.X, Modifiers.Control);
        Assert.Equal(("one ", "two"), (m_field.Value, Clipboard.Text));
        m_bench.Key(Key.Home);
        m_bench.Key(Key.V, Modifiers.Control);
        m_bench.Key(Key.Delete);
        // Pasting gave "twoone " with the caret at 3. Delete takes the "o" after it and Backspace
        // the "o" before it, which leaves "twne ".
        m_bench.Key(Key.Backspace);
        Assert.Equal("twne ", m_field.Value);
        m_bench.Key(Key.A, Modifiers.Control);
        m_bench.Type("x");
        m_bench.Key(Key.Return);
        Assert.Equal(("x", false, false), (m_field.Value, m_field.Editing, Focus.Editing));
        Click(500);
        m_bench.Type("y");
        m_bench.Key(Key.Escape);
        Assert.Equal(("x", true), (m_field.Value, m_field.Cancelled));
        // Escape raises Ended too, with the value from before the edit; only Cancelled tells the
        // two apart.
        Assert.Equal(["x", "x"], m_ended);
    }

    /// <summary>On a slow computer lines come within one frame. Who submits one goes on writing the next.</summary>
    [Fact]
    public void Keys_and_letters_count_in_the_order_in_which_they_were_typed()
    {
        // Runs after m_ended.Add, which was subscribed first. Clearing the value and editing again
        // lets the rest of what was typed go into a new line.
        m_field.Ended += _ =>
        {
            m_field.Value = "";
            m_field.Edit();
        };
        // Four backspaces leave the "h" of "hullo", and "ello" makes it "hello". The first line
        // ends at once; what follows it is kept and taken up in later frames, the empty line
        // included.
        m_bench.TypeAtOnce("hullo\b\b\b\bello\nare you there\n\nyes");
        Assert.Equal(["hello"], m_ended);
        m_bench.Frames(5);
        Assert.Equal(["hello", "are you there", ""], m_ended);
        Assert.Equal("yes", m_field.Value);
    }

    [Fact]
    public void The_return_key_held_down_submits_once()
    {
        // The field is being edited again as soon as it ends, so repeats of the held key would
        // submit again if they counted. Only a new press after the release does.
        m_field.Ended += _ => m_field.Edit();
        m_bench.Type("x");
        m_bench.Hold(Key.Return);
        m_bench.Repeat(Key.Return, 3);
        m_bench.Hold(Key.Return, held: false);
        Assert.Equal((true, 1), (m_field.Editing, m_ended.Count));
        m_bench.Key(Key.Return);
        Assert.Equal(2, m_ended.Count);
    }

    [Fact]
    public void The_mouse_places_the_caret_and_selects()
    {
        m_bench.Type("iiiiiiiiii WWWW");
        // Ten units right of the text's left edge, which is past one or two of the narrow letters.
        Click(10 + 500 - 190);
        Assert.InRange(m_field.Caret, 1, 2);
        m_bench.Press(900, 500); // elsewhere: the editing ends
        m_bench.Release();
        Assert.False(m_field.Editing);
        Click(500 - 189);
        // Follows the click at the same place without a pause, so it counts as the second of two
        // and selects the ten letters up to the blank.
        m_bench.Press(500 - 189, 500);
        Assert.Equal((0, 10), (m_field.Anchor, m_field.Caret)); // a word by two clicks
        m_bench.Release();
        // Lets the double click lapse, so that the next press begins a plain drag from the start
        // to the end at 15.
        m_bench.Frames(60);
        m_bench.Press(500 - 189, 500);
        m_bench.Move(690, 500);
        m_bench.Release();
        Assert.Equal((0, 15), (m_field.Anchor, m_field.Caret));
    }

    [Fact]
    public void A_million_characters_pasted_dont_lag()
    {
        // 1,100,000 characters, of which the 100,000 line breaks are dropped. The "!" makes it
        // 1,000,001, and Backspace at the very start takes nothing away.
        Clipboard.Text = string.Concat(Enumerable.Repeat("0123456789\n", 100_000));
        var effort = new Effort();
        m_bench.Key(Key.V, Modifiers.Control);
        m_bench.Type("!");
        m_bench.Key(Key.LeftArrow);
        m_bench.Key(Key.Home);
        m_bench.Key(Key.Backspace);
        Assert.Equal((1_000_001, 0), (m_field.Value.Length, m_field.Caret));
        Assert.True(effort.Elapsed.TotalSeconds < 1);
        // The shown text holds only a part of the value, which keeps the layout small however long
        // the value is.
        Assert.True(m_field.Shown.Value.Length < 2000);
    }

    [Fact]
    public void Halves_of_characters_never_stay()
    {
        // Two halves that don't belong together, parted by the "b": both are dropped from what is
        // pasted.
        Clipboard.Text = "a\uD83Db\uDE00";
        m_bench.Key(Key.V, Modifiers.Control);
        Assert.Equal("ab", m_field.Value);
        m_bench.Type("\U0001F600e\u0301");
        // One key takes the "e" together with its accent, while the face before it, two chars
        // long, stays whole.
        m_bench.Key(Key.Backspace);
        Assert.Equal("ab\U0001F600", m_field.Value);
        m_bench.Key(Key.LeftArrow);
        Assert.Equal(2, m_field.Caret);
        m_bench.Key(Key.Delete);
        Assert.Equal("ab", m_field.Value);
    }

    [Fact]
    public void The_caret_never_divides_a_character()
    {
        m_field.Value = "\U0001F600\U0001F600";
        m_bench.Frames();
        float end = m_field.Shown.Layout.Characters[2].Place.X;
        // Just left of where the second face begins. The caret goes to 2, not to 1, which would be
        // within the first.
        Click(500 + end - 3);
        Assert.Equal(2, m_field.Caret);
        m_field.Caret = 3;
        m_field.Anchor = 1;
        // Both ends stand within a face and count as its end: 1 becomes 2 and 3 becomes 4, so the
        // "a" replaces the second face only.
        m_bench.Type("a");
        Assert.Equal("\U0001F600a", m_field.Value);
        m_field.Caret = 3;
        m_field.Value = "b\U0001F600\U0001F600";
        m_bench.Key(Key.Backspace);
        Assert.Equal("b\U0001F600", m_field.Value);
    }

    /// <summary>
    /// A minus is taken only in front, a comma becomes the decimal point and a second one is
    /// refused, names get capitals and single blanks, and an address has one "@".
    /// </summary>
    [Theory]
    [InlineData(ContentType.IntegerNumber, "-1a2-3.5", "-1235")]
    [InlineData(ContentType.DecimalNumber, "1,5.2", "1.52")]
    [InlineData(ContentType.Alphanumeric, "a b_c!é", "abc")]
    [InlineData(ContentType.Name, "anna  maria-eva 1", "Anna Maria-Eva ")]
    [InlineData(ContentType.EmailAddress, "a b@c@d.e", "ab@cd.e")]
    [InlineData(ContentType.Password, "p w", "p w")]
    public void Each_kind_takes_its_characters_typed_or_pasted(ContentType kind, string typed, string taken)
    {
        m_field.Kind = kind;
        m_bench.Type(typed);
        Assert.Equal(taken, m_field.Value);
        m_field.Value = "";
        m_field.Limit = 3;
        Clipboard.Text = typed;
        m_bench.Key(Key.V, Modifiers.Control);
        Assert.Equal(taken[..3], m_field.Value);
        m_bench.Frames();
        Assert.Equal(kind == ContentType.Password ? "***" : taken[..3], m_field.Shown.Value);
    }

    [Theory]
    [InlineData(ContentType.EmailAddress, "a@b.c", " é", "a@b.c")]
    [InlineData(ContentType.EmailAddress, "a@b.c", "@", "@")]
    [InlineData(ContentType.IntegerNumber, "-12", "x-5", "-5")]
    [InlineData(ContentType.Pin, "123", "\U0001F6004", "4")]
    [InlineData(ContentType.Password, "p w", "\n", "p w")]
    [InlineData(ContentType.Standard, "abc", "d", "d")]
    public void What_is_selected_goes_only_for_what_is_taken(ContentType kind, string selected, string typed, string left)
    {
        (m_field.Kind, m_field.Limit) = (kind, selected.Length);
        Clipboard.Text = typed;
        // The line break is left out of what is typed, where it would be the return key, but not
        // out of what is pasted.
        foreach (Action write in new[] { () => m_bench.Type(typed.Trim('\n')), () => m_bench.Key(Key.V, Modifiers.Control) })
        {
            m_field.Value = selected;
            m_bench.Key(Key.A, Modifiers.Control);
            write();
            Assert.Equal(left, m_field.Value);
        }
    }

    [Fact]
    public void An_input_methods_text_is_shown_and_taken_only_when_finished()
    {
        m_bench.Type("ab");
        m_bench.Key(Key.LeftArrow);
        m_bench.Compose("ㅎㅏ");
        Assert.Equal(("ab", "aㅎㅏb"), (m_field.Value, m_field.Shown.Value));
        m_bench.Compose("");
        m_bench.Type("하");
        Assert.Equal(("a하b", "a하b"), (m_field.Value, m_field.Shown.Value));

        // Two clicks on a word that is longer than what is written so far.
        m_bench.Compose("ㅎㅏㅎㅏ");
        Click(690);
        m_bench.Press(690, 500);
        // Shown are seven characters, of which the value has only three. The selection must stay
        // within the value.
        Assert.Equal((0, 3), (m_field.Anchor, m_field.Caret));
    }
}
