/*
 * Builds one window the way the game's windows are written and plays it from opening to closing.
 * PopUp is the component under test: its fields are filled from the XML, and its code sets the
 * IsOpen flag that drives the controller in Menu.xml. As states are entered, TellPopUp writes
 * their names into PopUp.State, which the test waits for. The second test leaves a button out and
 * reads the build's complaint.
 */
using Engine;

namespace ContentBuilder.Tests;

public partial class PopUpPictures : DataAsset
{
    [Authored] private Sprite m_warning;

    public Sprite Warning => m_warning;
}

public partial class PopUp : Component
{
    /// <summary>
    /// Fields are filled by name without the "m_": this one gets the text of the object called
    /// titleText, and m_resources gets what the resources attribute names. Renaming a field
    /// therefore means changing the XML too.
    /// </summary>
    [Authored] private Text m_titleText;
    [Authored] private Image? m_picto;
    [Authored] private Button m_buttonYes;
    [Authored] private Button m_buttonNo;
    [Authored] private Image m_blackBackground;
    [Authored] private PopUpPictures m_resources;
    [Authored] private Animator m_animator;

    /// <summary>
    /// Written from two sides: by TellPopUp when the animator enters a state, and by Answer when
    /// Yes is pressed.
    /// </summary>
    public string State { get; set; } = "new";

    /// <summary>
    /// The authored fields are already filled when this runs. Setting IsOpen at the end takes the
    /// controller from Hidden to Opening.
    /// </summary>
    protected internal override void WhenCreated()
    {
        m_buttonNo.Click += () => m_animator.Set("IsOpen", false);
        m_titleText.Value = "Sure?";
        m_picto!.Sprite = m_resources.Warning;
        m_blackBackground.Enabled = true;
        m_animator.Set("IsOpen", true);
    }

    /// <summary>
    /// Called by name from click="@.Answer('yes')" in the template, so a search for callers in C#
    /// finds none.
    /// </summary>
    [Callable] private void Answer(string with) => State = $"{with} by {m_buttonYes.Name}";
}

public partial class TellPopUp : AnimatorBehaviour
{
    [Authored] public string State { get; set; } = "";

    /// <summary>
    /// The animator sits on the same object as the PopUp, which is why Get finds it.
    /// </summary>
    public override void Enter(Animator a, StateInfo s) => a.Get<PopUp>()!.State = State;
}

/// <summary>A window written as all are: own parts, shared looks, a shared controller, clips of its own.</summary>
public sealed class PopUpTests : IDisposable
{
    private readonly ContentFolder m_folder = new();

    public PopUpTests()
    {
        m_folder["looks/panel.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><circle r="30" cx="32" cy="32"/></svg>""";
        m_folder["looks/warning.svg"] = """<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><circle r="10" cx="32" cy="32"/></svg>""";
        m_folder["looks/Main.xml"] = """<Font file="Inter-Medium"/>""";
        m_folder["looks/looks.xml"] = """<Styles> <Style name="title" on="Text" font="Main" fontSize="64" colour="#FFD76A" Outline.colour="#000000A0"/> </Styles>""";
        // CanvasGroup and Animator come from here, so a window built on OwnScreen has both without
        // naming them.
        m_folder["looks/OwnScreen.xml"] = """<Template> <Canvas is="CanvasGroup Animator" controller="Menu"/> </Template>""";
        m_folder["looks/Panel.xml"] = """<Template> <Image sprite="panel" kind="Sliced" is="Column"/> </Template>""";
        m_folder["looks/GoldButton.xml"] = """<Template> <Image is="Button" sprite="panel" size="420 120"> <Text style="title" anchor="fill" value="{text=}"/> </Image> </Template>""";
        // The controller is shared and knows clips by name; the window brings its own Open and
        // Close. Hidden holds the first moment of Open at speed 0, so the window is invisible
        // until the flag is set. Clearing the flag leads to Closing, even halfway through Opening.
        m_folder["looks/Menu.xml"] = """
            <Controller>
              <Flag name="IsOpen"/>
              <State name="Hidden" clip="Open" speed="0"> <Go to="Opening" if="IsOpen"/> </State>
              <State name="Opening" clip="Open"> <Go to="Open" after="1"/> <Go to="Closing" if="!IsOpen"/> </State>
              <State name="Open"> <TellPopUp state="open"/> <Go to="Closing" if="!IsOpen"/> </State>
              <State name="Closing" clip="Close"> <Go to="Closed" after="1"/> </State>
              <State name="Closed"> <TellPopUp state="closed"/> </State>
            </Controller>
            """;
        m_folder["archives/ui/menus/popup/Pictures.xml"] = """<PopUpPictures warning="warning"/>""";
        // Keys are time:value. A track without "on" moves the window's own object, so alpha goes
        // from 0 to 1 in 0.15 seconds while the background grows until 0.25.
        m_folder["archives/ui/menus/popup/PopUp_Mobile.xml"] = """
            <Template>
              <OwnScreen is="PopUp" resources="Pictures">
                <Image name="blackBackground" colour="#000000A0" anchor="fill"/>
                <Panel name="background" size="1200 0" Fitter.height="Preferred">
                  <Text name="titleText" style="title"/>
                  <Image name="picto"/>
                  <Row name="buttonDummy" spacing="40">
                    <GoldButton name="buttonYes" text="Yes" click="@.Answer('yes')"/> <GoldButton name="buttonNo"/>
                  </Row>
                </Panel>
              </OwnScreen>
              <Clip name="Open" seconds="0.25">
                <Track field="CanvasGroup.alpha" keys="0:0 0.15:1"/>
                <Track on="background" field="Transform.localScale" keys="0:0.8 0.25:1" ease="OutBack"/>
              </Clip>
              <Clip name="Close" seconds="0.15"> <Track field="CanvasGroup.alpha" keys="0:1 0.15:0"/> </Clip>
            </Template>
            """;
    }

    public void Dispose() => m_folder.Dispose();

    [Fact]
    public void A_window_opens_is_answered_and_closes()
    {
        Assert.StartsWith("Built", m_folder.Build());
        var archive = m_folder.Wait(Archive.Open("ui/menus/popup"));
        var template = m_folder.Wait(archive.LoadAsync<SceneObject>("PopUp_Mobile.prefab"));
        var popUp = template.Copy().Get<PopUp>()!;
        var group = popUp.Get<CanvasGroup>()!;
        m_folder.Bench.Frames();
        // The fade has barely begun, which shows that the window does not flash up at full
        // strength first.
        Assert.InRange(group.Alpha, 0, 0.2f);
        m_folder.Bench.Until(() => popUp.State == "open");
        // The state "open" is entered once the clip has run out at 0.25 seconds, well after alpha
        // reached 1.
        Assert.Equal(1, group.Alpha);
        var buttons = new List<Button>();
        popUp.SceneObject.AllBelow(buttons);
        // Buttons come in the order of the template: Yes, then No.
        Assert.Equal("Yes", buttons[0].SceneObject.Below<Text>()!.Value);
        buttons[0].Press();
        Assert.Equal("yes by buttonYes", popUp.State);
        // No clears IsOpen through its Click handler, and "closed" is told after the Close clip
        // has run to its end.
        buttons[1].Press();
        m_folder.Bench.Until(() => popUp.State == "closed");
        Assert.Equal(0, group.Alpha);
    }

    [Fact]
    public void What_a_window_lacks_is_told_where_it_is_placed()
    {
        m_folder["archives/ui/menus/popup/PopUp_Mobile.xml"] = """
            <Template>
              <OwnScreen is="PopUp" resources="Pictures">
                <Text name="titleText" style="title"/> <Image name="blackBackground"/> <GoldButton name="buttonYes"/>
              </OwnScreen>
            </Template>
            """;
        Assert.StartsWith("content/archives/ui/menus/popup/PopUp_Mobile.xml(2,4): PopUp needs buttonNo (Button)", m_folder.Build());
    }
}
