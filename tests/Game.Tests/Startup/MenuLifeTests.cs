/*
 * Checks what the main menu does when the link breaks, the player signs out or a window opens over
 * it. The constructor signs a guest in and keeps his menu in m_menu, so tests can tell whether
 * that same menu survived or was closed. The nickname "Mirabel" after a new sign-in shows that the
 * stored guest came back and no new one was made.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Menus;

namespace Game.Tests.Startup;

/// <summary>What may happen to a player in the main menu.</summary>
public sealed class MenuLifeTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);
    private readonly MainMenuUI m_menu;

    public MenuLifeTests()
    {
        m_game.SignIn();
        m_menu = m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_lost_link_comes_back_and_nothing_is_reset()
    {
        var player = ZepMain.PlayerProfile!;
        uint zubels = player.Zubels;
        m_game.LoseLink();
        // The notice has to vanish by itself once the link is back; nobody clicks it.
        m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the notice to go");
        m_game.Bench.Frames(60);
        Assert.True(m_menu.IsOpen);
        Assert.Equal(("Mirabel", zubels, player.AccountId),
            (ZepMain.PlayerProfile!.NickNameWithTag.Nickname, ZepMain.PlayerProfile.Zubels, ZepMain.PlayerProfile.AccountId));
    }

    [Fact]
    public void Who_signs_out_is_asked_again_who_plays()
    {
        OpenMenu("disconnectButton");
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        var choice = m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        // The menu may be destroyed already or only closed, and both count as gone.
        Assert.True(m_menu == null || !m_menu.IsOpen);
        m_game.Click(choice, "createGuestButton");
        Assert.True(m_game.See<MainMenuUI>(UIMenu.MainMenuUI).IsOpen);
        Assert.Equal("Mirabel", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    /// <summary>A double click on "Sign out" hits what lies behind the notice, too.</summary>
    [Fact]
    public void Who_signs_out_and_presses_on_while_the_menu_goes_is_signed_out()
    {
        // Signs out without the question of the menu, so that the next click still meets the old
        // menu.
        PlayerPreferences.AutoLogin = false;
        ZepMain.Connection!.ManualDisconnect();
        m_game.Click(m_menu, "playButton");
        var choice = m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        MainStateMachine.Instance!.Goto<MainMenuState>(); // as the bar does, which stays
        m_game.Bench.Frames(60);
        // Neither the late click nor the bar's change of state may lead into the game without a
        // player.
        Assert.True(MainStateMachine.IsBeforeGame);
        m_game.Click(choice, "createGuestButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void The_options_open_from_the_menu_and_Escape_leads_back()
    {
        OpenMenu("optionButton");
        var options = m_game.See<AnimatedMenu>(UIMenu.OptionUI);
        m_game.Bench.Key(Key.Escape);
        // The variable is not set again. The comparison turns true when the window's object is
        // destroyed.
        m_game.Until(() => options == null, "the options to go");
        Assert.True(m_menu.IsOpen);
    }

    private void OpenMenu(string entry)
    {
        var top = UICreator.Instance.TopUI!;
        m_game.Click(top, "gameMenuButton");
        m_game.Bench.Frames(30);
        m_game.Click(top, entry);
    }
}
