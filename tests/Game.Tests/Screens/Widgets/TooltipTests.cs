/*
 * Checks when tooltips open and close: TooltipUI by direct calls and a delay, UITooltip by moving
 * the pointer over its control. Both are built on a WidgetBench canvas, and frames are stepped to
 * let time pass.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class TooltipTests : IDisposable
{
    private readonly WidgetBench m_widgets = new();

    public void Dispose() => m_widgets.Dispose();

    [Fact]
    public void A_tooltip_waits_before_it_opens()
    {
        var tip = m_widgets.Make<TooltipUI>("""<Object is="TooltipUI Animator" size="99 99" active="no" delay="0.5" controller="Rest"> <Text name="text"/> </Object>""",
            ("Rest.xml", """<Controller> <Flag name="IsOpen"/> <State name="Rest"/> </Controller>"""));
        int opened = 0;
        tip.OnOpen += () => opened++;
        tip.Open();
        // Still within the delay of 0.5, so Close must cancel the opening; the 60 frames after it
        // would reveal one that came regardless.
        m_widgets.Bench.Frames(20);
        tip.Close();
        m_widgets.Bench.Frames(60);
        Assert.Equal(0, opened);
        // The delay starts from nothing again: 20 frames are too few, 40 are enough.
        tip.Open();
        m_widgets.Bench.Frames(20);
        Assert.Equal(0, opened);
        m_widgets.Bench.Frames(20);
        Assert.Equal((1, true), (opened, tip.IsOpen));
    }

    [Fact]
    public void A_hovered_control_shows_its_hint_just_above_its_canvas()
    {
        m_widgets.Canvas.Order = 5;
        var tip = m_widgets.Make<UITooltip>("""
            <Image is="UITooltip" size="99 99"> <Canvas name="tooltip" ownSorting="yes"> <Text name="text" value="hint" takesPointer="no"/> </Canvas> </Image>
            """);
        var shown = tip.Transform[0].SceneObject;
        Assert.False(shown.Active);
        m_widgets.Move(0, 0);
        Assert.Equal((true, 6), (shown.Active, shown.Get<Canvas>()!.Order));
        m_widgets.Move(300, 0);
        Assert.False(shown.Active);
        // Without a text there is nothing to show, even under the pointer.
        tip.Text = "";
        m_widgets.Move(0, 0);
        Assert.False(shown.Active);
    }
}
