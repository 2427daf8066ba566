/*
 * Drives the top bar the way a player does, by clicks and keys, and looks at its menu, amounts,
 * language list and buttons. Tests begin with SeeTopBar, which needs no account, or with SignIn,
 * which goes on to the main menu and a loaded profile. Press and Key run 30 frames afterwards so
 * that animations can end; where a test has to act in the middle of one, it uses the bench
 * directly and runs only a few frames.
 */
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core;
using com.corvane.zep.data;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Startup;

namespace Game.Tests.Menus;

public sealed class TopUITests : IDisposable
{
    private readonly GameBench m_game = new();

    private static TopUI Top => UICreator.Instance.TopUI!;

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Hidden buttons are found too, so a test can check that one is hidden. Single fails if the
    /// name is missing or there twice.
    /// </summary>
    private static Button Find(string name) => Scene.All<Button>(inactive: true).Single(b => b.Name == name);

    private void Press(string name)
    {
        m_game.Click(Find(name));
        m_game.Bench.Frames(30);
    }

    private void Key(Key key)
    {
        m_game.Bench.Key(key);
        m_game.Bench.Frames(30);
    }

    private void SeeTopBar()
    {
        m_game.Until(() => UICreator.Instance.TopUI != null, "the top bar");
        m_game.Bench.Frames(30);
    }

    /// <summary>A guest of before comes back, and finds the main menu.</summary>
    private void SignIn()
    {
        // The account must exist on the server and its login be in the preferences for the
        // automatic sign-in to use it.
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", null);
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        m_game.Until(() => MainStateMachine.Instance != null && MainStateMachine.Instance.CurrentState.Is(out MainMenuState? _), "the main menu");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        (ZepMain.PlayerProfile!.TutoStep, ZepMain.PlayerProfile.BalanceReceived) = (TutorialStep.TutoDone, true);
        // The profile is there only once the main menu is reached, so the tutorial and the amounts
        // are set up after the wait.
        Top.CurrencyCount.Hide = false;
        m_game.Bench.Frames(60);
    }

    [Fact]
    public void The_menu_opens_and_closes_by_mouse_and_keyboard()
    {
        SeeTopBar();
        Press("gameMenuButton");
        Assert.True(Top.GameMenu.IsOpen && Find("quitButton").SceneObject.ActiveInScene);
        // A press elsewhere on the screen closes the menu, just as a key does.
        m_game.Bench.Press(300, 600);
        m_game.Bench.Release();
        m_game.Bench.Frames(30);
        Assert.False(Top.GameMenu.IsOpen || Find("quitButton").SceneObject.ActiveInScene);
        Key(Engine.Key.Escape);
        Assert.True(Top.GameMenu.IsOpen);

        bool takes = true;
        var above = new SceneObject("above", rect: true);
        above.Transform.SetParent(GameSingleton.Instance.CanvasUITop!, keepWorld: false);
        // What the handler returns says whether it keeps the key. While it is true the open menu
        // gets no Escape; once it is false the key goes on to the menu, which closes.
        ShortcutManager.Register(Shortcut.Cancel, _ => takes, above.Transform);
        Key(Engine.Key.Escape);
        Assert.True(Top.GameMenu.IsOpen);
        takes = false;
        Key(Engine.Key.Escape);
        Assert.False(Top.GameMenu.IsOpen);

        // The screen below keeps what it shows.
        bool hasGoneBack = false;
        // The assignment is also the result, so this handler would set the flag and keep the key
        // if it were ever asked. The flag staying false shows that the menu took the key first.
        ShortcutManager.Register(Shortcut.Cancel, _ => hasGoneBack = true);
        Press("gameMenuButton");
        Key(Engine.Key.Escape);
        Assert.False(Top.GameMenu.IsOpen || hasGoneBack);

        // Who presses once too often still means the menu that goes.
        Top.GameMenu.IsOpen = true;
        m_game.Bench.Frames(30);
        // Sent through the bench because Key would wait until the menu has gone. Two frames later
        // it is still closing, and the second Escape must neither open it again nor reach the
        // screen below.
        m_game.Bench.Key(Engine.Key.Escape);
        m_game.Bench.Frames(2);
        Key(Engine.Key.Escape);
        Assert.False(Top.GameMenu.IsOpen || hasGoneBack);

        // Nor does he mean it who presses while the options are on their way.
        Press("gameMenuButton");
        m_game.Click(Find("optionButton"));
        m_game.Bench.Frames(2);
        Key(Engine.Key.Escape);
        Assert.False(Top.GameMenu.IsOpen);
        // Whether the options got as far as opening is left open here; if they did, they are
        // closed so that they don't take the next Escape.
        if (UICreator.Instance.GetUI<AnimatedMenu>(UIMenu.OptionUI).Is(out AnimatedMenu? options))
            options.Close();
        m_game.Bench.Frames(30);

        Top.GameMenu.IsOpen = true;
        // A menu that can't be used can still be closed.
        Top.GameMenuInteractable = false;
        Key(Engine.Key.Escape);
        Assert.False(Top.GameMenu.IsOpen);
    }

    [Fact]
    public void Quitting_asks_first_and_quits_when_the_question_has_closed()
    {
        SeeTopBar();
        int quits = 0;
        Top.GameMenu.OnQuit += () => quits++;
        foreach (string answer in new[] { "buttonNo", "buttonYes" })
        {
            // Visitors are there in the first round only, and the question has to mention them in
            // that round and not in the other.
            GameSingleton.CurrentServerInfo!.HasVisitors = () => answer == "buttonNo";
            // Checked in both rounds: in the second it shows that "no" didn't quit.
            Assert.Equal(0, quits);
            Key(Engine.Key.Escape);
            Press("quitButton");
            Assert.False(Top.GameMenu.IsOpen);
            // The popup is null until it has been created, and idle only when it has finished
            // opening.
            m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) is var popup && popup != null && popup.CurrentState == AnimatedMenu.State.IDLE);
            Assert.Equal(answer == "buttonNo", GameBench.Find<Text>(UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!, "subjectText").Value.Contains("visitors", StringComparison.Ordinal));
            m_game.Click(Find(answer));
            // The count is read after the popup has gone, since quitting waits for that.
            m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the question to close");
        }
        Assert.Equal(1, quits);
    }

    /// <summary>
    /// Entries are listed in the order of the array below, and brackets mark one that is visible
    /// but can't be used: "(giveUp)" in the fight of the tutorial, "giveUp" in a normal one.
    /// </summary>
    [Theory]
    [InlineData(GameMenuUI.State.Login, "option quit")]
    [InlineData(GameMenuUI.State.Menu, "validateGuest option disconnect quit")]
    [InlineData(GameMenuUI.State.Fight, "option giveUp disconnect quit")]
    [InlineData(GameMenuUI.State.TutoMenu, "option disconnect quit")]
    [InlineData(GameMenuUI.State.TutoFight, "option (giveUp) disconnect quit")]
    public void The_menu_offers_what_the_state_allows(GameMenuUI.State state, string entries)
    {
        SeeTopBar();
        // The profile is that of a guest, which the entry validateGuest is for.
        ZepMain.PlayerProfile = new(1, 1, new() { Nickname = "Pip", Tag = "0001" }, "GUEST", admin: false, null);
        Top.GameMenu.SetState(state);
        Top.GameMenu.IsOpen = true;
        m_game.Bench.Frames(30);
        var seen = new[] { "validateGuest", "option", "giveUp", "quitSpectator", "disconnect", "quit" }
            .Select(name => (name, Button: Find(name + "Button"))).Where(e => e.Button.SceneObject.ActiveInScene)
            .Select(e => e.Button.IsInteractable ? e.name : $"({e.name})");
        Assert.Equal(entries, string.Join(' ', seen));
    }

    [Fact]
    public void Signing_out_forgets_what_would_sign_in_by_itself()
    {
        SignIn();
        // Without a value here, the empty password at the end would prove nothing.
        PlayerPreferences.LastPassword = "secret";
        Key(Engine.Key.Escape);
        Press("disconnectButton");
        m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI)!.CurrentState == AnimatedMenu.State.IDLE);
        m_game.Click(Find("buttonYes"));
        m_game.Until(() => MainStateMachine.Instance!.CurrentState.Is(out IntroState? _), "the way to the login screens");
        Assert.Equal((false, ""), (PlayerPreferences.AutoLogin, PlayerPreferences.LastPassword));
        // Back at the login, the entry to sign out and the amounts have to go as well.
        m_game.Until(() => !Find("disconnectButton").SceneObject.Active && !Top.CurrencyCount.SceneObject.Active, "the menu of the login");
    }

    [Fact]
    public void On_the_main_menu_it_shows_the_player_and_what_he_owns()
    {
        SignIn();
        var player = ZepMain.PlayerProfile!;
        player.NickNameWithTag.Nickname = "Mirabel";
        player.PlayerRank = new(60, 0, 100, 12, 0, 12);
        player.SetZubels(12000, fromReward: false);
        player.SetWheelTokens(4, fromReward: false);
        m_game.Bench.Frames(30);
        // After 30 frames the number is still on its way to 12 000; it needs the 120 that follow
        // to arrive.
        Assert.NotEqual("12 000", Amount("zubels")); // it rolls
        m_game.Bench.Frames(120);
        Assert.Equal(("12 000", "4", "Rank 12"), (Amount("zubels"), Amount("wheelTokens"), Amount("rank")));

        // Rewards wait for their screens, and each is shown by itself.
        player.SetZubels(12100, fromReward: true);
        player.SetZubels(12450, fromReward: true);
        // Each call shows one waiting reward and tells whether there was one: first 12 100, then
        // 12 450, then false, though the second is still rolling.
        Assert.True(Top.CurrencyCount.ExecuteFirstZubelsUpdate());
        m_game.Bench.Frames(150);
        Assert.Equal("12 100", Amount("zubels"));
        Assert.True(Top.CurrencyCount.ExecuteFirstZubelsUpdate());
        Assert.False(Top.CurrencyCount.ExecuteFirstZubelsUpdate());
        m_game.Bench.Frames(30);
        // Hiding ends the rolling at once. Only 30 frames have passed, yet the full 12 450 is
        // there.
        Top.CurrencyCount.Hide = true;
        Assert.Equal("12 450", Amount("zubels"));
        Top.CurrencyCount.Hide = false;

        // One that no screen asks for isn't kept from him for ever.
        player.SetZubels(12500, fromReward: true);
        // After 60 frames the old amount still stands, so the reward did wait; then it appears
        // without a call to ExecuteFirstZubelsUpdate.
        m_game.Bench.Frames(60);
        Assert.Equal("12 450", Amount("zubels"));
        m_game.Until(static () => Amount("zubels") == "12 500", "the new amount");
        // Sets the amount that the picture below is compared with.
        player.SetZubels(12450, fromReward: false);

        player.SetFragments(3280, fromReward: false);
        Assert.True(player.IsTutorialBlockDone(TutorialBlock.FirstFragments));
        Top.CurrencyCount.DisplayFragments = Top.LadderButtonVisible = Top.OfferingButtonVisible = Top.ChatButtonVisible = true;
        Top.SetOfferingUnseenNb(2);
        Top.SetChatUnreadMessageNb(3);
        Top.SetChatConnectedNb(5);
        m_game.Bench.Frames(150);
        // The lower canvases are switched off so that the picture holds the top bar and its open
        // menu alone.
        GameSingleton.Instance.CanvasUI!.SceneObject.Active = GameSingleton.Instance.CanvasUIMiddle!.SceneObject.Active = false;
        Top.GameMenu.IsOpen = true;
        m_game.Bench.Frames(60);
        ScreenBench.SameAs("top-bar.png");

        // Inactive texts count too, because amounts are also read while they are hidden.
        static string Amount(string name) => Scene.All<Text>(inactive: true).Single(t => t.Name == name).Value;
    }

    [Fact]
    public void The_language_is_chosen_before_the_sign_in()
    {
        SeeTopBar();
        Top.LanguageListVisible = true;
        m_game.Bench.Frames(30);
        var list = Scene.All<DropDown>().Single();
        m_game.Click(list);
        m_game.Bench.Frames(2);
        // The entries are toggles without telling names, so the choice is made by the text they
        // show.
        m_game.Click(Scene.All<Toggle>().Single(t => t.SceneObject.Below<Text>()!.Value == "FRANÇAIS"));
        m_game.Bench.Frames(2);
        Assert.Equal(("FR", "FRANÇAIS", false), (PlayerPreferences.LastLangCode, list.Caption!.Value, list.IsOpen));
        // A change from elsewhere has to reach the caption as well, not only a choice in the list.
        GameSingleton.Instance.ChangeLanguage("ES");
        m_game.Until(() => list.Caption.Value == "ESPAÑOL", "the other texts");
    }

    [Fact]
    public void Of_two_fades_the_last_counts()
    {
        SeeTopBar();
        Top.LadderButtonVisible = true;
        m_game.Bench.Frames(2);
        // The button is still fading in after two frames. When both fades have had their time it
        // must be inactive, so the first may not bring it back.
        Top.LadderButtonVisible = false;
        m_game.Bench.Frames(30);
        Assert.False(Find("ladderButton").SceneObject.Active);
    }
}
