/*
 * Checks how controls answer a simulated pointer. The constructor sets up a bench of 1000 by 1000
 * pixels, a camera and a canvas whose units are pixels; a test then places components with Box and
 * lets the bench move, press and release. Feeler components write what they receive into one
 * static list, which Take hands over and empties, so an assertion covers just what happened since
 * the last one. That list outlives a test instance, which is why the constructor clears it after
 * the first frame.
 */
using System.Numerics;

namespace Engine.Tests;

/// <summary>Writes down what pointers do to its object.</summary>
public partial class Feeler : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick, IBeginDrag, IDrag, IEndDrag, IDrop
{
    /// <summary>
    /// One list for all Feelers, so that a single text shows the order of events across objects,
    /// such as b:drop before a:end.
    /// </summary>
    public static readonly List<string> Felt = [];

    public static string Take()
    {
        string all = string.Join(" ", Felt);
        Felt.Clear();
        return all;
    }

    public void PointerEnter(PointerEvent e) => Felt.Add($"{Name}:enter");
    public void PointerExit(PointerEvent e) => Felt.Add($"{Name}:exit");
    public void PointerDown(PointerEvent e) => Felt.Add($"{Name}:down");
    public void PointerUp(PointerEvent e) => Felt.Add($"{Name}:up");
    public void PointerClick(PointerEvent e) => Felt.Add($"{Name}:click");
    public void BeginDrag(PointerEvent e) => Felt.Add($"{Name}:begin");
    public void Drag(PointerEvent e) => Felt.Add($"{Name}:drag");
    public void EndDrag(PointerEvent e) => Felt.Add($"{Name}:end");
    public void Drop(PointerEvent e) => Felt.Add($"{Name}:drop");
}

public sealed class ControlTests : IDisposable
{
    private readonly Bench m_bench = new(GraphicsMode.None, 1000, 1000);
    private readonly Canvas m_canvas;

    public ControlTests()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        m_canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        m_canvas.Kind = CanvasKind.Screen;
        m_canvas.Reference = new(1000, 1000); // a unit is a pixel
        m_bench.Frames();
        Feeler.Felt.Clear();
    }

    public void Dispose() => m_bench.Dispose();

    /// <summary>A box by its centre, in pixels from the lower left corner of the screen.</summary>
    private T Box<T>(string name, float x, float y, float width, float height, Transform? parent = null) where T : Component, new()
    {
        var o = new SceneObject(name, rect: true);
        var rect = (RectTransform)o.Transform;
        // Without a parent the box goes directly on the canvas. The parent is set before the
        // position, which counts from the screen even for a nested box.
        rect.SetParent(parent == null ? m_canvas.Transform : parent, keepWorld: false);
        rect.SizeDelta = new(width, height);
        // Moves the origin to the middle of the screen and turns pixels into world units, 0.01536
        // for each: x = 100 becomes -400 pixels, which is -6.144.
        rect.Position = new Vector3(x - 500, y - 500, 0) * (2 * 7.68f / 1000);
        o.Add<Image>();
        return o.Add<T>();
    }

    [Fact]
    public void Events_come_in_their_order()
    {
        Box<Feeler>("a", 100, 100, 100, 100);
        Box<Feeler>("b", 300, 100, 100, 100);
        m_bench.Move(100, 100);
        m_bench.Press(100, 100);
        m_bench.Release();
        Assert.Equal("a:enter a:down a:up a:click", Feeler.Take());
        m_bench.Press(100, 100);
        // Three pixels are too few to begin a drag. The jump to 300 does begin one, and by then
        // the pointer has already left a and entered b, so exit and enter come before begin.
        m_bench.Move(103, 100);
        m_bench.Move(300, 100);
        // After a drag the release goes to the object that was pressed, the drop to the one under
        // the pointer, and no click follows.
        m_bench.Release();
        Assert.Equal("a:down a:exit b:enter a:begin a:drag a:up b:drop a:end", Feeler.Take());
        // A finger enters when it touches and exits when it lifts, whereas the mouse stayed inside
        // a after its click.
        m_bench.Touch(0, 100, 100);
        m_bench.Lift(0);
        Assert.Equal("a:enter a:down a:up a:click a:exit", Feeler.Take());
        Assert.False(Pointers.MouseInUse);
    }

    [Fact]
    public void A_lost_focus_in_mid_drag_leaves_nothing_stuck()
    {
        Box<Feeler>("a", 100, 100, 100, 100);
        m_bench.Press(100, 100);
        m_bench.Move(140, 100);
        Feeler.Take();
        // Losing the focus ends press and drag without a click or a drop. The later release must
        // not send a second up, and the move to 120 stays within a, which reaches from 50 to 150.
        m_bench.Focus(false);
        Assert.Equal("a:up a:end", Feeler.Take());
        m_bench.Focus(true);
        m_bench.Move(120, 100);
        m_bench.Release();
        Assert.Equal("", Feeler.Take());
    }

    [Fact]
    public void Closed_groups_are_seen_through_and_the_front_is_hit()
    {
        Box<Feeler>("back", 100, 100, 100, 100);
        // Made later and with the same centre, so it covers the middle of back.
        var front = Box<Feeler>("front", 100, 100, 50, 50);
        m_bench.Press(100, 100);
        m_bench.Release();
        Assert.Equal("front:enter front:down front:up front:click", Feeler.Take());
        var group = front.SceneObject.Add<CanvasGroup>();
        group.BlocksPointer = false;
        // The pointer rests here; frames alone must notice that another object now lies under it.
        m_bench.Frames(2);
        Assert.Equal("front:exit back:enter", Feeler.Take());
        var hits = new List<Hit>();
        group.BlocksPointer = true;
        // Asked without a frame in between, so the group's new setting has to count at once. The
        // list starts with the frontmost object.
        Pointers.HitsAt(new(100, 100), hits);
        Assert.Equal(["front", "back"], hits.Select(h => h.Object.Name));
    }

    [Fact]
    public void The_second_half_of_a_double_click_leaves_what_it_uncovers_alone()
    {
        var (below, above) = (Box<Button>("below", 100, 100, 100, 100), Box<Button>("above", 100, 100, 100, 100));
        int clicks = 0;
        below.Click += () => clicks++;
        above.Click += () =>
        {
            above.SceneObject.Active = false;
            Pointers.SkipEcho();
        };
        // Frames to wait before a press. The first press hits above, which vanishes; the one 5
        // frames later falls on below but is swallowed; the one after 30 more is heard, so the
        // count goes 0, 0, 1.
        foreach (int pause in new[] { 0, 5, 30 })
        {
            m_bench.Frames(pause);
            m_bench.Press(100, 100);
            m_bench.Release();
            Assert.Equal(pause < 30 ? 0 : 1, clicks);
        }
    }

    [Fact]
    public void What_comes_by_itself_under_a_resting_pointer_is_not_pressed_at_once()
    {
        int clicks = 0;
        m_bench.Move(100, 100);
        m_bench.Frames();
        Pointers.SkipEcho(seconds: 1);
        Box<Button>("new", 100, 100, 100, 100).Click += () => clicks++;
        // Where to press, how many frames to wait afterwards, and the clicks counted so far. The
        // button reaches from 50 to 150, so 100 and 130 both lie on it and a miss can't explain
        // the zeros.
        foreach (var (x, pause, heard) in new[] { (130, 10, 0), (100, 20, 0), (100, 20, 0), (130, 0, 1) }) // at first not by one that has moved either
        {
            m_bench.Press(x, 100);
            m_bench.Release();
            Assert.Equal(heard, clicks);
            m_bench.Frames(pause);
        }
    }

    /// <summary>Such as the one that opens a window beside it and closes it again.</summary>
    [Fact]
    public void A_button_that_stays_in_sight_hears_both_halves_of_a_double_click()
    {
        int clicks = 0;
        Box<Button>("switch", 100, 100, 100, 100).Click += () =>
        {
            clicks++;
            Pointers.SkipEcho();
        };
        // No pause between the two, so the second press falls into the time that SkipEcho covers,
        // and it must still count because the button itself was clicked before.
        for (int i = 0; i < 2; i++)
        {
            m_bench.Press(100, 100);
            m_bench.Release();
        }
        Assert.Equal(2, clicks);
    }

    [Fact]
    public void A_button_in_a_list_gives_its_press_to_the_drag()
    {
        var view = Box<ScrollView>("view", 500, 500, 200, 200);
        view.SceneObject.Add<RectMask>();
        // The content is 600 high in a view of 200, with both upper edges at 600, which leaves 400
        // pixels to scroll.
        var content = Box<Feeler>("content", 500, 300, 200, 600, view.Transform);
        // Box needs a component type, but a Feeler left here would take drags itself, between the
        // button and the view.
        content.Remove();
        view.Content = (RectTransform)content.Transform;
        var button = Box<Button>("button", 500, 580, 200, 40, content.Transform);
        int clicks = 0;
        button.Click += () => clicks++;
        m_bench.Frames();
        Assert.Equal(1, view.Vertical);
        m_bench.Press(500, 580);
        Assert.Equal(SelectionState.Pressed, button.State);
        m_bench.Release();
        Assert.Equal(1, clicks);
        m_bench.Press(500, 580);
        m_bench.Move(500, 600);
        // 100 pixels up from the press are a quarter of the 400, so Vertical falls from 1 to about
        // 0.75. The range tolerates what the start of the drag may swallow.
        m_bench.Move(500, 680);
        Assert.NotEqual(SelectionState.Pressed, button.State);
        m_bench.Release();
        Assert.Equal(1, clicks);
        Assert.InRange(view.Vertical, 0.6f, 0.8f);
        // A NaN must not stick, or the 0 after it would not come through.
        view.Vertical = float.NaN;
        view.Vertical = 0;
        Assert.Equal(0, view.Vertical);
        m_bench.Move(500, 500);
        m_bench.Scroll(1);
        // One step of the wheel moves 90 of the 400 pixels, from 0 to 0.225.
        Assert.Equal(90 / 400f, view.Vertical, 3);
    }

    [Fact]
    public void Of_a_group_one_toggle_is_on_and_is_so_before_the_other_says_off()
    {
        var group = m_canvas.SceneObject.Add<ToggleGroup>();
        var a = Box<Toggle>("a", 100, 100, 50, 50);
        var b = Box<Toggle>("b", 200, 100, 50, 50);
        (a.Group, b.Group) = (group, group);
        a.IsOn = true;
        string said = "";
        // Reads b while a reports, which proves that the new toggle is on before the old one says
        // off.
        a.Changed += on => said += $"a{on}(b{b.IsOn}) ";
        b.Changed += on => said += $"b{on} ";
        m_bench.Press(200, 100);
        m_bench.Release();
        Assert.Equal("aFalse(bTrue) bTrue ", said);
        m_bench.Press(200, 100);
        m_bench.Release();
        Assert.True(b.IsOn); // the last one stays
        // Not being interactable keeps b from the pointer, not from the group, which still turns
        // it off in favour of a.
        b.Interactable = false;
        m_bench.Press(100, 100);
        m_bench.Release();
        Assert.Equal(a, group.Current);
        group.Clear();
        Assert.Null(group.Current);
    }

    [Fact]
    public void A_slider_follows_the_pointer_in_its_steps()
    {
        var slider = Box<Slider>("slider", 500, 500, 400, 40);
        (slider.Max, slider.Whole) = (10, true);
        var values = new List<float>();
        slider.Changed += values.Add;
        m_bench.Press(500, 500);
        // The slider reaches from 300 to 700, so 561 is 261/400 of the way, or 6.5 of 10, rounded
        // to 7. That y lies outside it doesn't matter while it is held.
        m_bench.Move(561, 700);
        m_bench.Move(5000, 500);
        m_bench.Release();
        // Neither the value it already has nor a NaN may raise Changed, so the list stays at
        // three.
        slider.Value = 10;
        slider.Value = float.NaN;
        Assert.Equal([5, 7, 10], values);
    }

    [Fact]
    public void A_drop_down_opens_chooses_and_closes_at_a_click_beside()
    {
        var drop = Box<DropDown>("drop", 500, 500, 200, 50);
        var list = Box<Feeler>("list", 500, 400, 200, 100, drop.Transform);
        list.Remove();
        // The template's one entry, repeated for the options when the list opens; the Column
        // arranges the copies.
        Box<Toggle>("entry", 500, 425, 200, 50, list.Transform);
        list.SceneObject.Add<Column>();
        list.SceneObject.Active = false;
        drop.Template = (RectTransform)list.Transform;
        drop.Options = [new() { Text = "one" }, new() { Text = "two" }];
        int chosen = -1;
        drop.Changed += i => chosen = i;
        m_bench.Press(500, 500);
        m_bench.Release();
        Assert.True(drop.IsOpen);
        // An invisible image called Blocker lies over the screen while the list is open and
        // catches the click beside it.
        Assert.Equal(Colour.Clear, Scene.All<Image>().Single(i => i.Name == "Blocker").Colour);
        m_bench.Press(50, 50);
        m_bench.Release();
        Assert.False(drop.IsOpen);
        drop.Open();
        m_bench.Frames(2);
        var second = Scene.All<Toggle>().Last();
        // The Column decides where the second entry lies, so its place is asked for, after two
        // frames for the layout.
        var at = Camera.Main!.WorldToScreen(second.Transform.Position);
        m_bench.Press(at.X, at.Y);
        m_bench.Release();
        Assert.Equal((1, 1, false), (chosen, drop.Value, drop.IsOpen));
        m_bench.Frames();
        Assert.DoesNotContain("Blocker", Bench.Tree());
    }
}
