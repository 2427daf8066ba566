/*
 * Checks a list box that keeps row objects only for what is seen and fills them anew while it
 * scrolls. The constructor builds it from markup and writes each reported value into m_said. Tests
 * set the options, open the list by a click or by OpenListBox, and read the seen texts through
 * Rows and the closed face through Face. Row objects exist only while the list is open. Positions
 * count from the middle of the screen, upwards being positive.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class ListBoxTests : IDisposable
{
    private const int MANY = 10_000;

    private readonly WidgetBench m_widgets = new();
    private readonly ListBox m_list;
    private readonly Transform m_area;
    private string m_said = "";

    public ListBoxTests()
    {
        // Rows of 40 in a window of 240, from 100 above the middle to 140 below it.
        m_list = m_widgets.Make<ListBox>("""
            <Object is="ListBox" size="200 200" scrollWheelSpeed="400">
              <Image name="closedListBox" anchor="fill"> <Text name="Text" value="Choose"/> </Image>
              <Object name="openedListBox" anchor="fill">
                <Image name="scrollableArea" anchor="0 1 1 1" pivot="0.5 1" size="0 240">
                  <Image name="optionTemplate" anchor="0 1 1 1" pivot="0.5 1" size="0 36"> <Text name="Text"/> </Image>
                  <Image name="highlightedOption" anchor="0 1 1 1" pivot="0.5 1" at="0 -40" size="0 36"> <Text name="Text"/> </Image>
                  <Image name="hoverOption" anchor="0 1 1 1" pivot="0.5 1" at="0 -80" size="0 36"> <Text name="Text"/> </Image>
                </Image>
                <Image name="scrollbar" is="Scrollbar" anchor="1 0 1 1" size="20 0" handle="@thumb"> <Image name="thumb"/> </Image>
              </Object>
            </Object>
            """);
        // The scrollable area, found by its place in the markup: second child of the list, then
        // first child of that.
        m_area = m_list.Transform[1][0];
        // A space follows each value, so a report without a selected option leaves a lone space.
        m_list.OnValueChanged += l => m_said += $"{l.ValueString} ";
    }

    private Bench Bench => m_widgets.Bench;

    private string Face => m_list.Transform[0].SceneObject.Below<Text>(inactive: true)!.Value;

    /// <summary>The texts of the rows that are seen, from the top.</summary>
    private string[] Rows => [.. m_area.AsEnumerable().Where(r => r.SceneObject.Active).OrderByDescending(r => r.Position.Y).Select(r => r[0].Get<Text>()!.Value)];

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void Ten_thousand_options_cost_what_is_seen()
    {
        m_list.SetOptions([.. Enumerable.Range(0, MANY).Select(i => $"row {i}")]);
        m_list.OpenListBox();
        m_widgets.Move(0, 0);
        var alive = m_area.AsEnumerable().ToHashSet();
        Assert.Equal(10, alive.Count); // six that fit, one that is cut, the template and its two stand-ins
        for (int i = 0; i < 100; i++)
        {
            // i / 99 goes from 0 to exactly 1, from the top to the very end. The objects must be
            // the same ones at each step, so rows are refilled and not made anew.
            m_list.OnScrollbarChanged(i / 99f);
            Bench.Frames();
            Assert.True(alive.SetEquals(m_area.AsEnumerable()));
        }
        // At the end the window of 240 holds six rows of 40, from 9994 to 9999.
        Assert.Equal("row 9994", Rows[0]);

        // A steady frame looks at no more than the rows, so it is as quick as with ten options and allocates nothing for them.
        long before = GC.GetAllocatedBytesForCurrentThread();
        Bench.Frames(100);
        // The limit is 40,000 bytes for 100 frames, about 400 a frame. Copying a single int for
        // each option in just one of them would already break it.
        Assert.True(GC.GetAllocatedBytesForCurrentThread() - before < MANY * sizeof(int));
    }

    [Fact]
    public void It_opens_is_chosen_from_and_closes()
    {
        m_list.SetOptions(["ant", "bee", "cat"]);
        m_widgets.Click(0, 0);
        // Seven rows are active even with three options; those without an option have an empty
        // text.
        Assert.Equal(["ant", "bee", "cat", "", "", "", ""], Rows);
        // The rows begin at 100, so the second one reaches from 60 down to 20 and 45 is on "bee".
        m_widgets.Press(0, 45);
        Bench.Frames(40);
        Bench.Release(); // held too long
        Assert.Equal("", m_said);
        m_widgets.Click(0, 45);
        Assert.True(m_list.IsOpen); // the choice is seen for a moment
        Bench.Frames(30);
        Assert.Equal((false, "bee ", "bee", 1), (m_list.IsOpen, m_said, Face, m_list.GetSelectedIndex()));
        m_widgets.Click(0, 0);
        m_widgets.Click(400, 0);
        Bench.Frames();
        Assert.False(m_list.IsOpen);
        Assert.Equal(3, m_area.Count);
    }

    [Fact]
    public void Values_find_their_options()
    {
        // Expected from the options refused below, where three values come with one text.
        LoggedErrors.Expect("not equal to nr of options");
        m_list.SetOptions([0, 5, 7]);
        m_list.SetValue(5);
        // A value that is found is selected without a report.
        Assert.Equal(("", 1, "5"), (m_said, m_list.GetSelectedIndex(), Face));
        m_list.SetValue(6);
        // 6 isn't among the options, so the first one is selected instead, and this time it is
        // reported.
        Assert.Equal(("0 ", 0), (m_said, m_list.GetSelectedIndex()));
        m_list.SetOptions([1, 2, 3], ["one"]); // refused
        m_list.SetSelectedIndex(2);
        m_list.SetSelectedIndex(-1);
        // The refused call left the old options, so index 2 is still 7. Index -1 selects nothing:
        // it reports an empty text, hence the second space, and the face shows "Choose" again.
        Assert.Equal(("0 7  ", "Choose"), (m_said, Face));
    }

    [Fact]
    public void It_scrolls_by_wheel_and_drag_and_springs_back()
    {
        // 50 rows of 40 are 2000 high in a window of 240, which leaves plenty of room to scroll.
        m_list.SetOptions([.. Enumerable.Range(0, 50).Select(i => $"row {i}")]);
        m_widgets.Click(0, 0);
        Bench.Scroll(-1);
        // The wheel's movement is spread over frames, so it gets time to come to rest before it is
        // measured.
        Bench.Frames(300);
        float byWheel = m_list.YScroll;
        Assert.InRange(byWheel, 150, 250);
        m_widgets.Press(0, 0);
        // Moves in small steps, as a hand would. Of the 50 dragged only 20 have to arrive.
        for (int y = 5; y <= 50; y += 5)
            m_widgets.Move(0, y);
        Bench.Release();
        Assert.True(m_list.YScroll > byWheel + 20);
        Bench.Frames(60);
        Assert.True(m_list.IsOpen); // a drag chooses nothing
        m_list.OnScrollbarChanged(0); // ends the throw
        Bench.Scroll(1);
        // Scrolling up at the start pulls the list past its edge for a while. It then has to come
        // back to exactly 0, not just near it.
        Assert.True(m_list.YScroll < 0);
        Bench.Frames(60);
        Assert.Equal(0, m_list.YScroll);
    }
}

internal static class TransformItems
{
    /// <summary>
    /// The children are read lazily by index, so a caller who needs them to stay the same, such as
    /// the set of rows above, has to copy them.
    /// </summary>
    internal static IEnumerable<Transform> AsEnumerable(this Transform t) => Enumerable.Range(0, t.Count).Select(i => t[i]);
}
