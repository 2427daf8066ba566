/*
 * Takes one pop-up through opening, answering, scrolling and closing, by mouse and by keyboard.
 * The constructor fills it with a yes-or-no question and hooks up the three answers, which only
 * write to m_answers and leave the pop-up open. Each test then opens it itself, some after giving
 * it another text, and waits for its state before going on.
 */
namespace Game.Tests.Screens;

public sealed class PopupInfoUITests : IDisposable
{
    private readonly ScreenBench m_screens = new();
    private readonly PopupInfoUI m_popup;
    private string m_answers = "";

    public PopupInfoUITests()
    {
        m_popup = m_screens.Make<PopupInfoUI>("ui/menus/popupinfoui", "PopupInfoUI_Mobile");
        m_popup.SetInfoYesNo("Leave the draft?", "You have won <b>2</b> fights. If you leave now, you keep your reward but not your cards.", "", "Leave", "Keep playing");
        m_popup.SetOnYesAction(() => m_answers += "yes ").SetOnNoAction(() => m_answers += "no ").SetOnOkAction(() => m_answers += "ok ");
        m_popup.ApplyStyle(m_popup.Resources.StandardErrorStyle);
    }

    public void Dispose() => m_screens.Dispose();

    /// <summary>
    /// Fails unless exactly one button has the name.
    /// </summary>
    private Button Find(string name) => Scene.All<Button>().Single(b => b.Name == name);

    [Fact]
    public void It_opens_is_answered_by_mouse_and_keyboard_and_closes()
    {
        var before = new SceneObject("before");
        // Something must be selected before the opening, so that the end can show that the pop-up
        // gives the focus back.
        Focus.Selected = before;
        m_popup.Open();
        m_screens.Bench.Frames();
        m_screens.Click(Find("buttonYes"));
        Assert.Equal("", m_answers); // while it opens, the mouse goes through
        m_screens.Bench.Until(() => m_popup.HasFinishedOpening);
        // Moves the mouse away and lets the looks settle before the picture is compared.
        m_screens.Bench.Move(0, 0);
        m_screens.Bench.Frames(30);
        ScreenBench.SameAs("popup.png");
        m_screens.Click(Find("buttonNo"));
        m_screens.Bench.Key(Key.Return);
        m_screens.Bench.Key(Key.Escape);
        // One "no" each from the click, Return and Escape.
        Assert.Equal("no no no ", m_answers);
        m_popup.Close();
        m_screens.Bench.Until(() => m_popup.CurrentState == AnimatedMenu.State.NONE);
        // A closed pop-up must be deaf: this key may not add a fourth answer.
        m_screens.Bench.Key(Key.Return);
        Assert.Equal(("no no no ", before, false), (m_answers, Focus.Selected, m_popup.SceneObject.Active));
    }

    [Fact]
    public void A_long_message_is_scrolled_and_its_button_stays_on_the_screen()
    {
        m_popup.SetInfoOk("", string.Join(' ', Enumerable.Repeat("The harbour is closed.", 80)), "", "OK");
        m_popup.Open();
        m_screens.Bench.Until(() => m_popup.HasFinishedOpening);
        m_screens.Bench.Frames(5);
        var text = Scene.All<Text>().Single(t => t.Name == "descriptionText").Transform;
        float before = text.Position.Y;
        // Scrolling goes to what is under the mouse, so it has to be over the message first.
        m_screens.Bench.Move(683, 420);
        m_screens.Bench.Scroll(-5);
        m_screens.Bench.Frames(5);
        Assert.NotEqual(before, text.Position.Y);
        m_screens.Click(Find("buttonOk"));
        // The click proves that the button is still within reach. With an empty title there is no
        // title image either.
        Assert.Equal(("ok ", false), (m_answers, Scene.All<Image>().Any(static i => i.Name == "title")));
    }

    [Fact]
    public void Switched_off_it_reports_a_whole_closing_and_can_open_again()
    {
        string said = "";
        m_popup.OnClose += () => said += "close ";
        m_popup.OnCloseComplete += () => said += "closed ";
        m_popup.SetInfoOk("", null, "Orsolo", "OK");
        m_popup.Open();
        m_screens.Bench.Frames(3);
        m_popup.SceneObject.Active = false;
        // Both events come at once and in order, though the pop-up was switched off in the middle
        // of its opening and no frame has passed since.
        Assert.Equal("close closed ", said);
        m_popup.Open();
        // Asked for while it still opens: the pop-up becomes idle first and then closes by itself.
        m_popup.WaitAndClose(0.5f);
        m_screens.Bench.Until(() => m_popup.CurrentState == AnimatedMenu.State.IDLE);
        m_screens.Bench.Until(() => m_popup.CurrentState == AnimatedMenu.State.NONE);
        Assert.Equal("close closed close closed ", said);
    }
}
