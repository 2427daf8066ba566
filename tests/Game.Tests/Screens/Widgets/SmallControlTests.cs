/*
 * Builds small widgets from inline XML templates on a WidgetBench canvas and checks what a player
 * would see or hear of them. A test makes its widget, sets properties or moves the pointer, steps
 * frames so that animators and layout catch up, and then reads the scene. Event handlers append
 * words to m_said, so one string comparison checks the number and the order of events. xUnit
 * creates a new instance for each test case, so the bench and m_said start fresh.
 */
using Corvane.ZEP.Screens.Widgets;

namespace Game.Tests.Screens.Widgets;

public sealed class SmallControlTests : IDisposable
{
    /// <summary>
    /// The triggers alone move it between Rest and Glow. IsOn drives no transition; it is declared
    /// so that the toggle test can read it back.
    /// </summary>
    private const string CONTROLLER = """
        <Controller>
          <Trigger name="Highlight"/> <Trigger name="Unhighlight"/> <Flag name="IsOn"/>
          <State name="Rest"> <Go to="Glow" if="Highlight"/> </State>
          <State name="Glow"> <Go to="Rest" if="Unhighlight"/> </State>
        </Controller>
        """;

    private readonly WidgetBench m_widgets = new();
    private string m_said = "";

    public void Dispose() => m_widgets.Dispose();

    [Theory]
    [InlineData(null, 0, "0")]
    [InlineData(null, 99, "99")]
    [InlineData(null, 150, "99+")]
    [InlineData(0, 7, "7")]
    [InlineData(0, 0, null)]
    public void A_counter_shows_so_much_and_no_more(int? hidden, int value, string? shown)
    {
        var counter = m_widgets.Make<Counter>("""<Object is="Counter" size="9 9"> <Object name="container"> <Text name="text"/> </Object> </Object>""");
        // The limit itself is still written out: 99 gives "99", 150 gives "99+". With hidden null
        // a zero is shown, with hidden 0 it isn't.
        counter.Initialize(99, hidden);
        counter.SetValue(value);
        // The search must include inactive objects, because the row that expects null leaves the
        // text switched off.
        var text = counter.SceneObject.Below<Text>(inactive: true)!;
        Assert.Equal(shown, text.SceneObject.ActiveInScene ? text.Value : null);
    }

    [Fact]
    public void An_alert_is_heard_once_and_glows_while_the_button_works()
    {
        var alert = m_widgets.Make<AlertButton>("""
            <Object size="99 99" is="AlertButton" blueNormal="blue" blueHighlight="blue" bluePressed="blue" orangeNormal="orange" orangeHighlight="orange" orangePressed="orange"
                    alertSound="@sound.Press">
              <Image name="button" is="Button Highlightable Animator" controller="Glow">
                <Image name="normalImage"/> <Image name="highlightImage"/> <Image name="pressedImage"/> <Image name="glowPulseImage"/> <Text name="text"/>
              </Image>
              <Object name="sound" is="Button"/>
            </Object>
            """, ("Glow.xml", CONTROLLER), ("blue.svg", Square("00F")), ("orange.svg", Square("F80")));
        // Child 1 is "sound", whose Press the template wires up as alertSound, so each alert adds
        // one "ding " here.
        alert.SceneObject.Transform[1].Get<Button>()!.Click += () => m_said += "ding ";
        var animator = alert.Button.Get<Animator>()!;
        bool Glows()
        {
            // A trigger takes effect when the animator next runs, so the state is read a few
            // frames later.
            m_widgets.Bench.Frames(3);
            return animator.State.Name == Animator.Hash("Glow");
        }

        Assert.False(Glows());
        alert.IsAlert = true;
        Assert.True(Glows());
        Assert.Equal("orange", alert.Button.Transform[0].Get<Image>()!.Sprite!.Name);
        // IsAlert stays true through this; the glow alone depends on Interactable, and it returns
        // below without a new alert.
        alert.Interactable = false;
        Assert.False(Glows());
        alert.Interactable = true;
        Assert.True(Glows());
        // On an inactive object the alert goes off and on again, which must not ring a second
        // time.
        alert.SceneObject.Active = false;
        alert.IsAlert = false;
        alert.IsAlert = true;
        Assert.Equal("ding ", m_said);
    }

    [Fact]
    public void Of_two_wishes_before_the_animator_is_ready_the_last_counts()
    {
        // The object starts inactive, so both wishes arrive before its animator runs and have to
        // be kept until then.
        var o = m_widgets.Make("""<Object active="no" is="Highlightable Animator" controller="Glow"/>""", ("Glow.xml", CONTROLLER));
        o.Highlightable(false);
        o.Highlightable(true);
        o.Active = true;
        m_widgets.Bench.Frames(3);
        Assert.Equal(Animator.Hash("Glow"), o.Get<Animator>()!.State.Name);
        // The wish was spent the first time: switched off and on, the animator starts over in
        // Rest.
        o.Active = false;
        o.Active = true;
        m_widgets.Bench.Frames(3);
        Assert.Equal(Animator.Hash("Rest"), o.Get<Animator>()!.State.Name);
    }

    [Fact]
    public void A_toggle_tells_real_changes_only()
    {
        var toggle = m_widgets.Make<ToggleAnimated>("""<Image size="99 99" is="ToggleAnimated Animator" controller="Glow"/>""", ("Glow.xml", CONTROLLER));
        toggle.OnClick += () => m_said += "click ";
        toggle.OnToggleReallyChanged += on => m_said += $"{on} ";
        m_widgets.Click(0, 0);
        Assert.True(toggle.Get<Animator>()!.GetBool("IsOn"));
        // This change is told as "False ". The one made while disabled isn't, and setting true
        // again afterwards changes nothing.
        toggle.IsOn = false;
        toggle.Enabled = false;
        toggle.IsOn = true;
        toggle.Enabled = true;
        toggle.IsOn = true;
        toggle.Interactable = false;
        m_widgets.Click(0, 0);
        Assert.Equal("True click False ", m_said);
    }

    [Fact]
    public void A_button_tints_all_that_lies_on_it()
    {
        var button = m_widgets.Make<MultiGraphicsButton>("""<Image size="99 99" is="MultiGraphicsButton" offColour="#FF0000"> <Object> <Image/> </Object> </Image>""");
        button.Interactable = false;
        // Leaves the tint time to arrive. The second graphic sits two levels down, so the search
        // for graphics must go deeper than direct children.
        m_widgets.Bench.Frames(20);
        Assert.Equal([new Colour(1, 0, 0), new Colour(1, 0, 0)], button.Graphics.Select(g => g.Colour));
    }

    [Fact]
    public void A_list_at_its_end_stays_there_as_it_grows()
    {
        var view = m_widgets.Make<ScrollView>("""
            <Image is="ScrollView ScrollRectAutoDown" size="200 200" content="@content"> <Object name="content" anchor="0 1 1 1" pivot="0.5 1" size="0 100"/> </Image>
            """);
        // The content grows from 100, which fits the view of 200, to 500. Vertical 0 is the end,
        // and the view must still be there.
        view.Content!.SizeDelta = new(0, 500);
        m_widgets.Bench.Frames(2);
        Assert.Equal(0, view.Vertical, 3);
        // Away from the end it must not follow. Of 300 hidden units 150 lie above; at 900 tall 700
        // are hidden, so with the top held Vertical becomes 1 - 150 / 700, about 0.79.
        view.Vertical = 0.5f;
        view.Content.SizeDelta = new(0, 900);
        m_widgets.Bench.Frames(2);
        Assert.True(view.Vertical > 0.5f);
    }

    [Fact]
    public void A_line_runs_only_while_it_is_too_long()
    {
        var line = m_widgets.Make("""
            <Object size="200 50" is="ScrollingContent" viewportRectTransform="@" contentRectTransform="@line" changingRectTransorm="@line">
              <Object name="line" is="RectTransformChangeEvent" anchor="0 0.5 0 0.5" size="300 50"/>
            </Object>
            """).Transform[0] as RectTransform;
        float before = line!.AnchoredPosition.X;
        m_widgets.Bench.Frames(60);
        Assert.Equal(before - 100, line.AnchoredPosition.X, 0.1f);
        m_widgets.Bench.Frames(60 * 3);
        Assert.InRange(line.AnchoredPosition.X, 200, 350); // it comes in again from the right
        // 150 fits into 200, so the running stops and the line rests at 100, the middle of the
        // view.
        line.SizeDelta = new(150, 50);
        m_widgets.Bench.Frames(9);
        Assert.Equal(100, line.AnchoredPosition.X);
    }

    [Fact]
    public void A_material_learns_its_place_from_the_colour()
    {
        var image = m_widgets.Make<Image>("""<Image is="UIScreenCoordinateToImageColor" size="9 9" colour="#FFFFFF80"/>""");
        // The middle of the screen gives one half for red and green; alpha is left to the
        // template.
        Assert.Equal((0.5f, 0.5f, 0.5f), (image.Colour.R, image.Colour.G, image.Colour.B));
        ((RectTransform)image.Transform).AnchoredPosition = new(683, -384);
        // 683 and -384 are half of 1366 by 768, so the image is now at the lower right corner: red
        // 1, green 0. Alpha 80 hex is 128 / 255, which rounds to 0.5.
        m_widgets.Bench.Frames();
        Assert.Equal((1, 0, 0.5f), (MathF.Round(image.Colour.R, 3), MathF.Round(image.Colour.G, 3), MathF.Round(image.Colour.A, 1)));
    }

    private static string Square(string colour) => $"""<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"><rect width="8" height="8" fill="#{colour}"/></svg>""";
}
