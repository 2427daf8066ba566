/*
 * Checks how UICreator opens, stacks, retries and blocks screens, mostly with PopupInfoUI as the
 * example. The tests run frames on a GameBench until a state is reached, then press keys or click
 * and compare what the callbacks wrote down. UICreator, Focus and ShortcutManager are reached
 * through static members, so the game has to exist before they are used and is disposed after each
 * case. Tests that create screens with CreateUIAsync on their own open the archives first.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;

namespace Game.Tests.Screens;

/// <summary>
/// The class is itself an IScreenBlocker so that a test can pass itself as the one who blocks.
/// </summary>
public sealed class UICreatorTests : UICreator.IScreenBlocker, IDisposable
{
    /// <summary>
    /// A value for which no screen can be made: CreateUI returns null for it, and the logged error
    /// contains the number.
    /// </summary>
    private const UIMenu MISSING = (UIMenu)999;

    private readonly GameBench m_game = new();

    public void Dispose() => m_game.Dispose();

    private static PopupInfoUI? Current => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI);

    /// <summary>
    /// Initialize only starts the work; frames have to run until Initialized is true.
    /// </summary>
    private void OpenArchives()
    {
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
    }

    [Fact]
    public void A_question_stays_until_it_is_answered_and_a_note_only_until_the_next()
    {
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        var before = new SceneObject("before");
        Focus.Selected = before;
        string answers = "";
        var question = PopupInfoUI.DisplayWarning("Leave?", "Really?", "", "Yes", "No");
        // The second action for No doesn't replace the first: "no " is still written down although
        // Close was set after it.
        question.SetOnYesAction(() => answers += "yes ").SetOnNoAction(() => answers += "no ").SetOnNoAction(question.Close);
        m_game.Bench.Frames(3); // still opening
        var message = PopupInfoUI.DisplaySuccess("Well done", "You stayed.", "OK");
        message.SetOnOkAction(() => answers += "ok ");
        PopupInfoUI.DisplayInGameError("It is late.", 0);
        var note = PopupInfoUI.DisplayInGameError("It is later.", 0.5f);
        // Four popups were asked for and three remain: the question, the message and the later
        // note. The earlier note gave way to the later one.
        m_game.Until(() => message.CurrentState == AnimatedMenu.State.IDLE && Scene.All<PopupInfoUI>().Count() == 3, "all three");
        m_game.Bench.Frames(40); // until he can have read it
        // The note came last, yet the message counts as the current popup.
        Assert.Equal(message, Current);
        // Return and Escape each give "ok ", which makes the "ok ok " expected below. Neither
        // closes the message, so the test closes it itself.
        m_game.Bench.Key(Key.Return);
        m_game.Bench.Key(Key.Escape);
        message.Close();
        m_game.Until(() => message == null && note == null, "the question alone");
        Assert.Equal(question, Current);
        // With the message gone, keys reach the question again. Return answers this warning with
        // No.
        m_game.Bench.Key(Key.Return);
        m_game.Until(() => question == null, "the answer");
        // The focus is back on the object that was selected before the first popup opened.
        Assert.Equal(("ok ok no ", before), (answers, Focus.Selected));
        // HasUI remains true although no popup is left in the scene, not even an inactive one.
        Assert.True(UICreator.Instance.HasUI(UIMenu.PopupInfoUI));
        Assert.Empty(Scene.All<PopupInfoUI>(inactive: true));
    }

    /// <summary>It may be what the one waits for who has blocked the screen.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_question_can_be_answered_on_a_blocked_screen(bool byKey)
    {
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        UICreator.Instance.BlockScreen(true, new Blocker());
        bool isAnswered = false;
        // The question opens after the screen was blocked, by another owner, and still has to take
        // a key or a click. Return means Yes on this kind of popup, unlike on the warning above.
        var question = PopupInfoUI.DisplayError("", "Once more?", "Yes", "No").SetOnYesAction(() => isAnswered = true);
        m_game.Bench.Frames(60);
        if (byKey)
            m_game.Bench.Key(Key.Return);
        else
            m_game.Click(question, "buttonSure");
        Assert.True(isAnswered);
    }

    [Fact]
    public void A_popup_that_is_destroyed_gives_its_keys_back()
    {
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        int heard = 0;
        // Counts the press and returns true in one expression, as the count is above zero after
        // the first increment.
        ShortcutManager.Register(Shortcut.Cancel, _ => ++heard > 0);
        PopupInfoUI.DisplayAlert("One", "", "OK");
        m_game.Bench.Frames(60);
        // Destroyed directly and not through Close, so the popup has to give up its keys as it
        // goes. Escape then reaches the handler registered before it.
        Current!.SceneObject.Destroy();
        m_game.Bench.Frames(2);
        m_game.Bench.Key(Key.Escape);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void A_popup_of_a_fight_leaves_pointers_and_keys_to_the_player()
    {
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        int heard = 0;
        ShortcutManager.Register(Shortcut.Cancel, _ => ++heard > 0);
        Focus.Selected = new("before");
        var popup = PopupInfoUI.DisplayInGameError("Not enough stars", 0);
        m_game.Until(() => popup.CurrentState == AnimatedMenu.State.IDLE);
        // Clicks pass through this popup, and the Escape below goes to the handler registered
        // earlier.
        Assert.False(popup.Get<CanvasGroup>()!.BlocksPointer);
        m_game.Bench.Key(Key.Escape);
        var field = new SceneObject("field");
        // The player selects something else while the popup is open. Closing it must leave that
        // choice alone and not bring back "before".
        Focus.Selected = field;
        popup.Close();
        m_game.Until(() => popup == null);
        Assert.Equal((1, field), (heard, Focus.Selected));
    }

    [Fact]
    public void A_missing_screen_is_tried_again_as_long_as_the_player_wants_it()
    {
        LoggedErrors.Expect("999");
        OpenArchives();
        bool wentOn = false;
        // Ask runs as a coroutine, and wentOn turns true only when CreateUIAsync has ended. It
        // doesn't end while a question is open.
        GameSingleton.Instance.Run(Ask());
        var first = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // "buttonSure" starts another try, which fails as well and brings a second popup.
        // "buttonLater" gives up, and the waiting coroutine goes on without a screen.
        m_game.Click(first, "buttonSure");
        m_game.Until(() => first == null, "the next try");
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater");
        m_game.Until(() => wentOn);
        Assert.Null(UICreator.Instance.GetUI<AnimatedMenu>(MISSING));
        Assert.Null(UICreator.Instance.CreateUI<AnimatedMenu>(MISSING, duplicated: false, CanvasLevel.Standard));

        System.Collections.IEnumerator Ask()
        {
            yield return UICreator.Instance.CreateUIAsync<AnimatedMenu>(MISSING, CanvasLevel.Standard);
            wentOn = true;
        }
    }

    [Fact]
    public void Who_goes_on_without_a_page_comes_to_the_menu()
    {
        LoggedErrors.Expect("999");
        m_game.SignIn();
        new FightWalk(m_game).LeaveMainMenu();
        var page = MainStateMachine.Instance!.CurrentState!;
        // The page is asked for by the state that follows the main menu. When the player gives up
        // on it, the game returns to the main menu.
        page.Run(page.ShowPage<AnimatedMenu>(MISSING, static _ => { }));
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater");
        m_game.See<AnimatedMenu>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void Two_who_ask_at_once_get_one_screen_and_it_is_there_at_once_the_second_time()
    {
        OpenArchives();
        int done = 0;
        // Both coroutines start before any frame is run here, so the second request comes while
        // the first may still be under way. Both have to finish, and they share one screen.
        GameSingleton.Instance.Run(Ask());
        GameSingleton.Instance.Run(Ask());
        m_game.Until(() => done == 2);
        Assert.Single(Scene.All<PopupInfoUI>(inactive: true));
        // Only the instance goes. What was loaded for it has to remain usable, or the next opening
        // would take longer than the 200 ms allowed.
        Current!.SceneObject.Destroy();
        m_game.Bench.Frames();

        GC.Collect(); // else what other tests left is swept meanwhile
        var effort = new Effort();
        var again = PopupInfoUI.DisplayAlert("Again", "", "OK");
        m_game.Bench.Frames();
        Assert.True(effort.Elapsed.TotalMilliseconds < 200, "opening a known screen");
        Assert.NotNull(again);

        System.Collections.IEnumerator Ask()
        {
            yield return UICreator.Instance.CreateUIAsync<PopupInfoUI>(UIMenu.PopupInfoUI, CanvasLevel.OwnCanvas, unloadBundle: true);
            done++;
        }
    }

    [Fact]
    public void The_screen_is_blocked_until_all_who_wanted_it_give_it_back()
    {
        var blocked = UICreator.Instance;
        int heard = 0;
        ShortcutManager.Register(Shortcut.Submit, _ => ++heard > 0);
        // Blocks are counted even for the same owner: two calls with true need two with false.
        // After the first release one is left, so the blocker's canvas stays and Return isn't
        // heard.
        blocked.BlockScreen(true, this);
        blocked.BlockScreen(true, this);
        blocked.BlockScreen(false, this);
        Assert.Contains(Scene.All<Canvas>(), c => c.Name == "ScreenBlocker");
        m_game.Bench.Key(Key.Return);
        Assert.Equal(0, heard);
        blocked.BlockScreen(false, this);
        Assert.DoesNotContain(Scene.All<Canvas>(), c => c.Name == "ScreenBlocker");
        m_game.Bench.Key(Key.Return);
        Assert.Equal(1, heard);
    }

    /// <summary>
    /// Has no members, as it serves only as an owner other than the test.
    /// </summary>
    private sealed class Blocker : UICreator.IScreenBlocker;
}
