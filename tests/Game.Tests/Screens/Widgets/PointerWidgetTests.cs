/*
 * Checks the helpers that tell clicks, long presses, drags and repeated clicks apart. Each test
 * builds its widgets on a WidgetBench, plays pointer input and compares what the callbacks wrote
 * into m_said, where the order counts too. Time passes only through the frames a test runs, so the
 * number of frames decides how long a press lasts.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class PointerWidgetTests : IDisposable
{
    private readonly WidgetBench m_widgets = new();
    private string m_said = "";

    private Bench Bench => m_widgets.Bench;

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void A_click_beside_something_is_found_with_one_look_a_frame()
    {
        var box = m_widgets.Make("""<Image size="200 200"> <Image size="50 50" at="120 0"/> </Image>""").Transform;
        // The child reaches from 95 to 145 and the parent ends at 100, so only the child is hit.
        // It still counts as part of the box.
        m_widgets.Press(140, 0); // on the child, outside of the parent
        Assert.False(EventsUtils.ClickAnyWhereExcept(box, onRelease: false));
        box[0].SceneObject.Active = false;
        // The child is inactive by now but still found, because the result is kept for the rest of
        // the frame.
        Assert.Single(RaycasterManager.Instance.RaycastAll()); // as it was when this frame first asked
        EventsUtils.ClickAnyWhere(() => m_said += "down ");
        // The button is still down in this frame, so a callback that waits for the release isn't
        // called.
        EventsUtils.ClickAnyWhere(() => m_said += "up too early ", onRelease: true);
        Bench.Release();
        EventsUtils.ClickAnyWhere(() => m_said += "up ", onRelease: true);
        // Another button counts as a click too, and 300 is beside the box.
        m_widgets.Press(300, 0, button: 1);
        EventsUtils.ClickAnyWhereExcept(box, () => m_said += "beside");
        Assert.Equal("down up beside", m_said);
    }

    [Fact]
    public void Long_presses_and_right_clicks_are_told_apart()
    {
        var clickable = m_widgets.Make<Clickable>("""<Image is="Clickable" size="200 200"/>""");
        clickable.OnLongPress += () => m_said += "long ";
        clickable.OnRightClick += () => m_said += "right ";
        m_widgets.Press(0, 0, button: 1);
        Bench.Frames(90);
        Bench.Release(1);
        // The long press has used up the click: letting go of the right button afterwards doesn't
        // add "right ".
        Assert.Equal("long ", m_said);
        m_widgets.Press(0, 0, button: 1);
        Bench.Release(1);
        // A left click gives neither event, and a left press that leaves the widget never becomes
        // a long one. So only the short right click is added.
        m_widgets.Click(0, 0);
        m_widgets.Press(0, 0);
        m_widgets.Move(300, 0);
        Bench.Frames(90);
        Assert.Equal("long right ", m_said);
    }

    [Fact]
    public void What_is_dragged_is_not_held()
    {
        var held = m_widgets.Make<HoldDownPointerHandler>("""<Image is="ScrollView HoldDownPointerHandler" size="200 200"/>""");
        held.OnPointerHoldDown += () => m_said += "held ";
        m_widgets.Press(0, 0);
        // Not yet long enough to count as held. The move of 40 then makes it a drag, and no
        // further waiting turns that into a hold.
        Bench.Frames(60);
        m_widgets.Move(40, 0);
        Bench.Frames(120);
        Assert.Equal("", m_said);
        Bench.Release();
        m_widgets.Press(0, 0);
        // An undisturbed press is reported once, however long it goes on.
        Bench.Frames(300);
        Assert.Equal("held ", m_said);
    }

    [Fact]
    public void Only_quick_clicks_count_together()
    {
        var clicks = new ButtonMultiClickHelper(3, 1);
        double start = Clock.Real;
        // 0, 0.3 and 0.6 make the first three. 0.9 doesn't begin another, or 1.4 would complete
        // it; the next three are 1.2, 1.4 and 1.6.
        foreach (double at in new[] { 0, 0.3, 0.6, 0.9, 1.2, 1.4, 1.6 })
        {
            // The length of the frame is worked out from the start, so errors don't add up. The
            // tiny extra keeps the first one, at 0, above zero.
            Bench.Frames(1, start + at - Clock.Real + 1e-6);
            clicks.Click(() => m_said += FormattableString.Invariant($"{at} "));
        }
        Assert.Equal("0.6 1.6 ", m_said);
    }

    [Fact]
    public void A_list_is_dragged_by_the_controls_in_it()
    {
        // The slider covers the whole content and would keep the drag for itself.
        // DispatchEventsToParentScrollRect has to pass it on to the view.
        var view = m_widgets.Make<ScrollView>("""
            <Object is="ScrollView" size="200 200" content="@content">
              <Object name="content" anchor="0 1 1 1" pivot="0.5 1" size="0 1000">
                <Image is="Slider DispatchEventsToParentScrollRect" anchor="fill"/>
              </Object>
            </Object>
            """);
        m_widgets.Press(0, 0);
        m_widgets.Move(0, 50);
        m_widgets.Move(0, 90);
        Bench.Release();
        Assert.True(view.Content!.AnchoredPosition.Y > 30, $"{view.Content.AnchoredPosition}");
    }

    [Fact]
    public void Pointers_go_through_what_ignores_them()
    {
        var below = m_widgets.Make("""<Image is="EventListener" size="200 200"/>""").Get<EventListener>()!;
        // Made later and of the same size, so it lies over the listener and would catch the
        // pointer if it didn't ignore it.
        m_widgets.Make("""<Image is="IgnoreRaycast" size="200 200"/>""");
        below.OnPointerEnter += _ => m_said += "enter ";
        below.OnPointerClick += _ => m_said += "click ";
        m_widgets.Click(0, 0);
        // Calls the click directly without moving the pointer, so there is a second "click " but
        // no second "enter ".
        EventsUtils.SimulatePointerClickOn(below);
        Assert.Equal("enter click click ", m_said);
    }
}
