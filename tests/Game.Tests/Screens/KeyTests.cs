/*
 * Checks which callback hears Escape (Cancel) and Return (Submit) when text fields, pop-ups,
 * screens and the game menu compete for them. The tests register callbacks with ShortcutManager,
 * press keys on the bench and compare what was heard. An edited field comes first, then what lies
 * on top; a callback without a screen hears a key when no screen is left to take it. Hear and
 * m_heard stand for whatever lies beneath the form or window under test, so a count that stays at
 * 0 means that the key was kept from it.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Core;
using Corvane.ZEP.Network;

namespace Game.Tests.Screens;

/// <summary>Whom a key is for.</summary>
public sealed partial class KeyTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);
    private int m_heard;

    /// <summary>
    /// Each test starts with the login screen up, since some of them click on it at once.
    /// </summary>
    public KeyTests() => m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Looked up anew at each read, so it follows the pop-up that is shown now.
    /// </summary>
    private static PopupInfoUI? Current => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);

    [Fact]
    public void Whoever_writes_has_the_keys_and_his_form_hears_them_too()
    {
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var form = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        bool isLeft = false;
        // The assignment is also the callback's result, so it returns true.
        ShortcutManager.Register(Shortcut.Cancel, _ => isLeft = true, form);
        foreach (var shortcut in new[] { Shortcut.Cancel, Shortcut.Submit })
            ShortcutManager.Register(shortcut, Hear, UICreator.Instance.TopUI); // above the form

        m_game.Bench.Type("Mi");
        m_game.Bench.Key(Key.Return); // too short: the form lets him go on
        Assert.True(Focus.Editing);
        // The first Escape only ends the editing. Neither the form's own Cancel nor Hear may get
        // it, so both are still untouched below.
        m_game.Bench.Key(Key.Escape);
        Assert.False(Focus.Editing);
        Assert.Equal((0, false), (m_heard, isLeft));
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Key(Key.Return);
        // With the editing over, Escape and Return go to the top screen, one count for each.
        Assert.Equal(2, m_heard);
        Assert.True(form.IsOpen);
    }

    /// <summary>Else a key would be dead for the rest of the run, or the screens below would never hear it again.</summary>
    [Fact]
    public void A_callback_is_taken_once_and_goes_with_its_screen()
    {
        ShortcutManager.Register(Shortcut.Cancel, Hear);
        var screen = new SceneObject("screen").Add<Listener>();
        ShortcutManager.Register(Shortcut.Cancel, screen.Take);
        // Registered twice on purpose: one Unregister below must be enough to silence it.
        ShortcutManager.Register(Shortcut.Cancel, screen.Take);
        m_game.Bench.Key(Key.Escape);
        // The later callback takes the key and the earlier Hear gets nothing.
        Assert.Equal((0, 1), (m_heard, screen.Taken));
        ShortcutManager.Unregister(Shortcut.Cancel, screen.Take);
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((1, 1), (m_heard, screen.Taken));

        // Take is registered without a screen, the next callback with one. Both must fall silent
        // with the listener's object, first when it is inactive and then when it is destroyed, so
        // Hear goes from 1 to 3 and nothing throws.
        ShortcutManager.Register(Shortcut.Cancel, screen.Take);
        ShortcutManager.Register(Shortcut.Cancel, _ => throw new InvalidOperationException("It is gone."), screen);
        screen.SceneObject.Active = false;
        m_game.Bench.Key(Key.Escape);
        screen.SceneObject.Destroy();
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((3, 1), (m_heard, screen.Taken));
    }

    /// <summary>Whichever of them came last.</summary>
    [Fact]
    public void A_key_is_for_what_lies_on_top_and_for_nothing_below()
    {
        string heard = "";
        var game = GameSingleton.Instance;
        // The window is registered first and the menu after it, so the expected order can't come
        // from the order of registration. The window wins by its canvas, the list by lying within
        // the page, and the menu, which has no screen, comes last.
        var window = Add("window", game.CanvasUIMiddle!, Shortcut.Cancel);
        ShortcutManager.Register(Shortcut.Cancel, _ => (heard += "menu ").Length > 0, screen: null);
        var page = Add("page", game.CanvasUI!, Shortcut.Cancel, Shortcut.Submit);
        var list = Add("list", page.Transform, Shortcut.Cancel);

        foreach (var top in new[] { window, list, page })
        {
            m_game.Bench.Key(Key.Escape);
            m_game.Bench.Key(Key.Return); // who has no use for it hides those who have
            top.Destroy();
        }
        m_game.Bench.Key(Key.Escape);
        // Return adds nothing while the window or the list is on top, as they take Cancel alone.
        // The page takes both keys and so is heard twice.
        Assert.Equal("window list page page menu ", heard);

        SceneObject Add(string name, Transform below, params Shortcut[] shortcuts)
        {
            var o = new SceneObject(name, rect: true);
            o.Transform.SetParent(below, keepWorld: false);
            // The text is never empty after the addition, so the callback returns true.
            foreach (var shortcut in shortcuts)
                ShortcutManager.Register(shortcut, _ => (heard += $"{name} ").Length > 0, o.Transform);
            return o;
        }
    }

    /// <summary>Who presses twice answers what he sees, not what comes to light under it.</summary>
    [Theory]
    [InlineData(Key.Return)]
    [InlineData(Key.Escape)]
    public void A_window_has_the_keys_until_it_is_out_of_sight(Key key)
    {
        // Hear waits under the pop-up for both keys and would count any that slips through.
        foreach (var shortcut in new[] { Shortcut.Cancel, Shortcut.Submit })
            ShortcutManager.Register(shortcut, Hear, UICreator.Instance.TopUI);
        int answers = 0;
        var popup = PopupInfoUI.DisplayQuestion("", "Is it late?", "Yes", "No");
        // Yes and No share one answer, so the same counts hold for Return and for Escape.
        popup.SetOnYesAction(Answer).SetOnNoAction(Answer);
        // A pop-up that has just come doesn't take keys yet; without these frames the first press
        // would be lost.
        m_game.Bench.Frames(60);
        m_game.Bench.Key(key);
        Assert.Equal(AnimatedMenu.State.CLOSING, popup.CurrentState);
        // The pop-up is closing but still in sight: it swallows the key, neither answering again
        // nor passing it on.
        m_game.Bench.Key(key);
        Assert.Equal((1, 0), (answers, m_heard));
        // The variable is never set again. It equals null once the pop-up has been destroyed.
        m_game.Until(() => popup == null, "its end");
        m_game.Bench.Key(key);
        Assert.Equal((1, 1), (answers, m_heard));

        void Answer()
        {
            answers++;
            popup.Close();
        }
    }

    [Theory]
    [InlineData("alert", "ok", "ok")]
    [InlineData("question", "yes", "no")]
    [InlineData("warning", "no", "no")]
    [InlineData("invitation", "", "closed")]
    [InlineData("error", "yes", "yes")]
    [InlineData("way out", "", "")]
    public void No_key_signs_out_quits_or_agrees_for_good_and_none_at_once(string kind, string onReturn, string onEscape)
    {
        // Each key gets a pop-up and an answer of its own, so Return can't spoil what Escape is
        // checked for.
        foreach (var (key, expected) in new[] { (Key.Return, onReturn), (Key.Escape, onEscape) })
        {
            string answer = "";
            var popup = kind switch
            {
                "alert" => PopupInfoUI.DisplayAlert("", kind, "OK"),
                "question" => PopupInfoUI.DisplayQuestion("", kind, "Yes", "No"),
                "warning" => PopupInfoUI.DisplayWarning("", kind, "", "Yes", "No"),
                "invitation" => PopupInfoUI.DisplayInvitation(kind, "Join", "Later"),
                "error" => PopupInfoUI.DisplayError("", kind, "Retry", "Quit"),
                _ => PopupInfoUI.DisplayWayOut("", kind, "Sign out"),
            };
            popup.SetOnOkAction(() => answer = "ok").SetOnYesAction(() => answer = "yes").SetOnNoAction(() => answer = "no");
            // Appends where the buttons assign: "closed" alone means that the pop-up went without
            // any button's action, as an invitation does on Escape.
            popup.OnClose += () => answer += "closed";
            m_game.Until(() => popup.CurrentState == AnimatedMenu.State.IDLE, "the pop-up");
            m_game.Bench.Key(key);
            // Idle is not enough: a key pressed at this moment is dropped, and the same key counts
            // 40 frames later. So a press meant for what was there before answers nothing.
            Assert.Equal("", answer);
            m_game.Bench.Frames(40);
            m_game.Bench.Key(key);
            Assert.Equal(expected, answer);
        }
    }

    /// <summary>OK forgets a password that the server has refused.</summary>
    [Fact]
    public void Escape_doesnt_answer_why_the_game_cant_go_on()
    {
        int answers = 0;
        // Both buttons add to one count, so 0 after Escape rules out either of them.
        ClientStage.Current.Alert(AlertKind.End, "", "The password is wrong.", ("OK", () => answers++), ("Quit", () => answers++));
        m_game.Bench.Frames(60);
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((0, true), (answers, Current!.IsOpen));
        m_game.Bench.Key(Key.Return);
        Assert.Equal(1, answers);
    }

    [Fact]
    public void A_popup_leaves_the_line_to_whoever_writes()
    {
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var form = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        m_game.Bench.Type("M");
        string answer = "";
        PopupInfoUI.DisplayAlert("", "Something has happened.", "OK").SetOnOkAction(() => answer = "ok");
        m_game.Bench.Frames(60);
        m_game.Bench.Type("i");
        // The field has the line although the pop-up lies above it. "Mi" is too short a name, so
        // the form keeps him editing and the pop-up stays unanswered.
        m_game.Bench.Key(Key.Return);
        Assert.Equal(("", "Mi", true), (answer, form.Nickname, Focus.Editing));
        // Ends the editing, and only then does Return reach the pop-up's OK.
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Key(Key.Return);
        Assert.Equal("ok", answer);
    }

    [Fact]
    public void The_end_is_told_until_it_is_answered()
    {
        var end = PopupInfoUI.DisplayError("The end", "The server has closed.", "OK", "Quit");
        // From here on later pop-ups must give way to this one, until it is closed.
        end.IsLast = true;
        m_game.Bench.Frames(30);
        bool isClosed = false;
        var other = PopupInfoUI.Tell("Shop", "No answer came.");
        other.OnClose += () => isClosed = true;
        PopupInfoUI.DisplayError("A moment only", 0.1f);
        m_game.Bench.Frames(60);
        // The other pop-up has to report its closing as well as vanish, else whoever waits for its
        // OnClose would wait on.
        Assert.True(isClosed && other == null && end.IsOpen && Current == end);
        end.Close();
        m_game.Until(() => end == null, "the answer");
        // Once the last word is gone, new messages open as before.
        Assert.True(PopupInfoUI.Tell("Shop", "Welcome back.").IsOpen);
    }

    /// <summary>
    /// Counts and returns true in one step.
    /// </summary>
    private bool Hear(Shortcut shortcut) => ++m_heard > 0;

    private sealed partial class Listener : Component
    {
        public int Taken { get; private set; }

        public bool Take(Shortcut shortcut) => ++Taken > 0;
    }
}
