
/*
 * Drives a text field with simulated keys, typing, dragging, clipboard and input-method text, then
 * checks its value, caret, selection and drawn text. xUnit makes a new instance for each test, so
 * the constructor gives each one a fresh bench and field, and Dispose gives the bench up.
 * Callbacks report through Say into m_said, whose order and count show which actions ran. Where a
 * test types without calling Edit first, it relies on the field being in editing from the start.
 */
namespace Game.Tests.Screens;

public sealed class CorvaneInputFieldTests : IDisposable
{
    private readonly TextBench m_texts = new();
    private readonly CorvaneInputFieldExtended m_field;
    private readonly List<string> m_said = [];

    public CorvaneInputFieldTests() => m_field = m_texts.AddField<CorvaneInputFieldExtended>();

    private Bench Bench => m_texts.Bench;

    public void Dispose() => m_texts.Dispose();

    private void Say(string what) => m_said.Add(what);

    /// <summary>
    /// Goes through the clipboard and Ctrl+V rather than setting Value, so that the field's own
    /// limits and checks apply. The text stays on the static clipboard afterwards.
    /// </summary>
    private void Paste(string text)
    {
        Clipboard.Text = text;
        Bench.Key(Key.V, Modifiers.Control);
    }

    [Fact]
    public void Overridden_keys_run_their_actions_instead()
    {
        // The swallowing action records an empty string, so a swallowed key still leaves a trace
        // that can be counted.
        Action next = () => Say("next"), previous = () => Say("previous"), swallow = () => Say("");
        m_field.OverrideAction(next, Key.Tab, false, false, false, '\t');
        m_field.OverrideAction(previous, Key.Tab, false, false, true, '\t');
        m_field.OverrideAction(swallow, Key.Escape, false, false, false);
        // The same action is registered twice on purpose: one press must still record one entry,
        // and one removal must be enough to free the key.
        m_field.OverrideAction(swallow, Key.Escape, false, false, false);
        Bench.Type("a");
        Bench.Key(Key.Tab);
        Bench.Key(Key.Tab, Modifiers.Shift);
        Bench.Key(Key.Escape);
        Assert.Equal(["next", "previous", ""], m_said);
        // The tab character was not typed into the value, and Escape did not end editing, because
        // the overrides took both keys.
        Assert.Equal(("a", true), (m_field.Value, m_field.Editing));

        m_field.RemoveOverridenAction(swallow, Key.Escape, false, false, false);
        Bench.Key(Key.Escape);
        Assert.False(m_field.Editing);
    }

    [Fact]
    public void An_override_goes_with_its_character()
    {
        Action a = () => Say("a"), b = () => Say("b");
        m_field.OverrideAction(a, Key.Period, false, false, false, '.');
        m_field.OverrideAction(b, Key.KeypadPeriod, false, false, false, '.');
        Bench.Type(".x"); // what came in the same frame after it is for the line
        // Both actions are bound to different keys but the same character, so one typed '.' runs
        // both, in the order they were added.
        Assert.Equal(["a", "b"], m_said);
        // Removal goes by action and key; the keypad override keeps its hold on '.', so only "b"
        // is added next.
        m_field.RemoveOverridenAction(a, Key.Period, false, false, false);
        Bench.Type(".");
        Assert.Equal(["a", "b", "b"], m_said);
        m_field.RemoveOverridenAction(b, Key.KeypadPeriod, false, false, false);
        Bench.Type(".");
        // With both overrides gone the '.' is ordinary text again. It follows the "x" typed
        // earlier, and the count stays at 3.
        Assert.Equal(("x.", 3), (m_field.Value, m_said.Count));
        Assert.Null(m_field.GetOverridenAction(".", false, false, false));
    }

    [Fact]
    public void Mouse_keys_and_clipboard_work_in_a_long_text()
    {
        Bench.Type(new string('i', 60) + " END");
        Assert.True(m_field.Shown.Rectangle.AnchoredPosition.X < 0); // it has moved on with the caret
        m_texts.Drag(m_field, 380, -100);
        Bench.Key(Key.C, Modifiers.Control);
        // The drag leaves the caret at the left end of the selection, so the copied text runs from
        // the caret to the end of the value.
        Assert.Equal(m_field.Value[m_field.Caret..], Clipboard.Text);
        // 64 is the whole text: 60 letters, a space and "END".
        Assert.InRange(Clipboard.Text.Length, 20, 64);
        Bench.Key(Key.End);
        // Selects the last word without the space before it, so the cut takes just "END".
        Bench.Key(Key.LeftArrow, Modifiers.Control | Modifiers.Shift);
        Bench.Key(Key.X, Modifiers.Control);
        Bench.Key(Key.Home);
        Bench.Key(Key.V, Modifiers.Control);
        Assert.StartsWith("ENDiii", m_field.Value);
        // The caret stands after the three pasted letters, and the text has scrolled back to its
        // start.
        Assert.Equal((3, 0f), (m_field.Caret, m_field.Shown.Rectangle.AnchoredPosition.X));
    }

    [Fact]
    public void An_input_methods_text_is_taken_when_it_is_finished()
    {
        Bench.Type("ab");
        Bench.Compose("にほ");
        // Text still being composed is drawn at the caret but is not yet part of the value.
        Assert.Equal(("ab", "abにほ"), (m_field.Value, m_field.Shown.Value));
        // An empty composition ends it; the finished characters then arrive like typed ones.
        Bench.Compose("");
        Bench.Type("日本");
        Assert.Equal(("ab日本", "ab日本"), (m_field.Value, m_field.Shown.Value));
    }

    [Fact]
    public void Deletions_that_the_whole_text_forbids_dont_happen()
    {
        m_field.Value = "Bob: hello";
        m_field.OnValidateText = text => text.StartsWith("Bob: ", StringComparison.Ordinal);
        // "Bob: " has five characters, so the caret stands just behind the required prefix.
        m_field.Caret = 5;
        Bench.Key(Key.Backspace);
        // Removing the space would give "Bob:hello", which is refused. The caret still steps back
        // over it, from 5 to 4.
        Assert.Equal(("Bob: hello", 4), (m_field.Value, m_field.Caret));
        // At 4, Delete aims at the same space; the refusal leaves both text and caret alone.
        Bench.Key(Key.Delete);
        Assert.Equal(("Bob: hello", 4), (m_field.Value, m_field.Caret));
        Bench.Key(Key.A, Modifiers.Control);
        Bench.Type("x");
        Bench.Key(Key.X, Modifiers.Control);
        // Replacing or cutting the whole text would break the prefix, so both are refused and the
        // selection from 0 to 10 survives.
        Assert.Equal(("Bob: hello", 0, 10), (m_field.Value, m_field.Anchor, m_field.Caret));
        // Setting the caret also drops the selection; otherwise Backspace would aim at the whole
        // text and be refused again.
        m_field.Caret = 10;
        Bench.Key(Key.Backspace);
        Assert.Equal(("Bob: hell", 9), (m_field.Value, m_field.Caret));
    }

    [Fact]
    public void A_paste_ends_at_the_first_refused_character()
    {
        m_field.Check = (_, _, c) => char.IsLower(c) ? char.ToUpperInvariant(c) : '\0';
        Paste("ab\ncDe");
        // The line break is dropped before the check sees it, since the check would have refused
        // it and ended the paste at "AB". 'D' is refused, so the 'e' behind it is never reached,
        // though it would pass.
        Assert.Equal("ABC", m_field.Value);
    }

    [Fact]
    public void Changes_are_told_only_when_asked_for()
    {
        m_field.Changed += Say;
        Bench.Type("a");
        m_field.ActiveOnValueChanged = true;
        Bench.Type("b");
        Assert.Equal(["ab"], m_said);
    }

    [Fact]
    public void Return_submits_a_line_unless_it_is_empty_or_given_up()
    {
        int layouts = 0;
        m_field.AddReturnKeyListener(() => layouts++);
        Bench.Key(Key.Return);
        // Return has ended editing even though the empty line was not submitted, so editing must
        // be started again.
        m_field.Edit();
        Bench.Type("hello");
        Bench.Key(Key.Escape);
        m_field.Value = "hello";
        m_field.Edit();
        // Losing the focus ends editing of a single line without submitting it.
        Focus.Selected = null;
        Assert.Equal(0, layouts);
        m_field.Edit();
        Bench.Key(Key.KeypadEnter);
        Assert.Equal((1, 0), (layouts, m_field.Caret));
        m_field.Lines = LineType.MultiLineNewline;
        m_field.Value = "hello\n";
        m_field.Edit();
        m_field.Stop();
        // With several lines allowed, Stop on a text that ends in a line break reaches the
        // listener too.
        Assert.Equal(2, layouts);
    }

    [Fact]
    public void The_placeholder_goes_while_the_field_is_selected()
    {
        Bench.Frames();
        Assert.False(m_field.Placeholder!.SceneObject.Active);
        Focus.Selected = null;
        Bench.Frames();
        Assert.True(m_field.Placeholder.SceneObject.Active);
        m_field.Value = "a";
        Bench.Frames();
        Assert.False(m_field.Placeholder.SceneObject.Active);
    }

    [Fact]
    public void A_characters_corner_is_where_it_is_drawn()
    {
        Bench.Type("iW:");
        var (i, w) = (m_field.GetBottomRightPositionFromCharaterIndex(0), m_field.GetBottomRightPositionFromCharaterIndex(1));
        Assert.True(-190 < i.X && i.X < w.X && w.X < -100 && i.Y == w.Y && i.Y is < -10 and > -30);
        // Index 3 is one past the last character. Like a negative index, it yields the default
        // position instead of throwing.
        Assert.Equal(default, m_field.GetBottomRightPositionFromCharaterIndex(3));
        Assert.Equal(default, m_field.GetBottomRightPositionFromCharaterIndex(-1));
    }

    /// <summary>Pasted text may be anything: a whole book, tags, halves of characters.</summary>
    [Fact]
    public void Whatever_is_pasted_does_no_harm()
    {
        m_field.Limit = 1000;
        var effort = new Effort();
        Paste(new('x', 1_000_000));
        // Zero lifts the limit, yet a huge paste must still be cut somewhere between 1000 and
        // 10,000 characters, and quickly, even with a check on each character.
        m_field.Limit = 0;
        m_field.Value = "";
        m_field.Check = (_, _, c) => c;
        Paste(new('x', 1_000_000));
        Assert.InRange(m_field.Value.Length, 1000, 10_000);
        Assert.True(effort.Elapsed.TotalSeconds < 1);

        m_field.Limit = 30;
        m_field.Value = "";
        Paste("<color=#FF0000><b>red</b>\uD83D!\uDE00");
        Bench.Frames();
        // The two surrogate halves are parted by '!', so neither forms a character and both are
        // dropped. The tags stay as plain text because the line is not rich.
        Assert.Equal("<color=#FF0000><b>red</b>!", m_field.Shown.Value);
        Assert.False(m_field.Shown.Rich);
    }
}
