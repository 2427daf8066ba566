/*
 * Checks how a state of the main state machine shows a page and a window, and that both go, with
 * their archives, when they are closed or the state is left. PageState shows the main menu as its
 * page from Enter and an options window on request; NextState only notes that it has been entered.
 * Both write to the static list Said, whose order tells what waited for what. The reference counts
 * of the archives show whether something was left loaded or loaded twice.
 */
using System.Collections;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Options;

namespace Game.Tests.Screens;

/// <summary>A state that shows a page, and a window on request.</summary>
public sealed partial class PageState : MainStateBehaviour
{
    /// <summary>
    /// Shared by both states and kept between tests, so it has to be cleared before each one. An
    /// old "next" would end a wait at once.
    /// </summary>
    internal static List<string> Said = [];

    internal MainMenuUI? Page;
    internal OptionUI? Window;

    public override IEnumerator Enter()
    {
        yield return this.ShowPage<MainMenuUI>(UIMenu.MainMenuUI, page =>
        {
            Page = page;
            // Notes the page's state at the moment the state ends: IDLE shows that the listeners
            // are dropped before the page starts to close.
            this.AtEnd(() => Said.Add($"stop listening while {page.CurrentState}"));
            page.OnCloseComplete += static () => Said.Add("page closed");
        });
    }

    /// <summary>
    /// Starts the loading and returns at once, so Window is still null right after the call.
    /// </summary>
    internal void OpenWindow() => Run(this.ShowWindow<OptionUI>(UIMenu.OptionUI, window => Window = window, CanvasLevel.OwnCanvas));
}

public sealed partial class NextState : MainStateBehaviour
{
    public override IEnumerator Enter()
    {
        PageState.Said.Add("next");
        yield break;
    }
}

public sealed class ShowingTests : IDisposable
{
    private const string PAGE_ARCHIVE = "ui/menus/mainmenuui", WINDOW_ARCHIVE = "ui/menus/optionui";

    private readonly GameBench m_game = new(GraphicsMode.None);
    private readonly PageState m_state;

    public ShowingTests()
    {
        // A guest with a stored login and AutoLogin gets to the main menu without a click.
        var (guest, password) = m_game.Server.Accounts.CreateGuest("en", "Pip");
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin)
            = (true, guest.Login, password, true);
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        PageState.Said.Clear();
        m_state = MainStateMachine.Instance!.Goto<PageState>();
        // Page is set in a callback once the page has been made, so wait for it before using it.
        m_game.Until(() => m_state.Page != null, "the page");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// An archive that isn't loaded counts as 0.
    /// </summary>
    private static int Count(string archive) => AssetBundleManager.GetAssetBundle(archive)?.ReferenceCount ?? 0;

    private OptionUI OpenWindow()
    {
        m_state.OpenWindow();
        return m_game.See<OptionUI>(UIMenu.OptionUI);
    }

    [Fact]
    public void Who_leaves_waits_for_the_page_and_nothing_is_left()
    {
        var window = OpenWindow();
        Assert.Equal((1, 1), (Count(PAGE_ARCHIVE), Count(WINDOW_ARCHIVE)));
        MainStateMachine.Instance!.Goto<NextState>();
        m_game.Until(() => PageState.Said.Contains("next"), "the next state");
        // The next state is entered only after the page has finished closing.
        Assert.Equal(["stop listening while IDLE", "page closed", "next"], PageState.Said);
        m_game.Bench.Frames(2);
        Assert.True(m_state.Page == null && window == null);
        Assert.Equal((0, 0), (Count(PAGE_ARCHIVE), Count(WINDOW_ARCHIVE)));
    }

    [Fact]
    public void Escape_closes_the_window_and_then_opens_the_menu()
    {
        var window = OpenWindow();
        m_game.Bench.Key(Key.Escape);
        m_game.Until(() => window == null, "the window to go");
        // One Escape does one thing: the window goes, while the page stays and the menu is still
        // shut.
        Assert.Equal((true, false), (m_state.Page!.IsOpen, UICreator.Instance.TopUI!.GameMenu.IsOpen));
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((true, true), (m_state.Page.IsOpen, UICreator.Instance.TopUI.GameMenu.IsOpen));
        Assert.Equal(0, Count(WINDOW_ARCHIVE));
    }

    [Fact]
    public void A_key_pressed_while_the_window_loads_opens_nothing_else()
    {
        m_state.OpenWindow();
        // The window isn't there yet, but the key may not fall through to the game menu.
        m_game.Bench.Key(Key.Escape);
        m_game.See<OptionUI>(UIMenu.OptionUI);
        Assert.False(UICreator.Instance.TopUI!.GameMenu.IsOpen);
    }

    [Fact]
    public void Asked_for_twice_there_is_one_window()
    {
        m_state.OpenWindow();
        m_state.OpenWindow();
        m_game.See<OptionUI>(UIMenu.OptionUI);
        // Time enough for a second window to turn up, if there were one.
        m_game.Bench.Frames(60);
        Assert.Single(Scene.All<OptionUI>(inactive: true));
        Assert.Equal(1, Count(WINDOW_ARCHIVE));
    }

    [Fact]
    public void A_window_that_comes_too_late_is_not_opened()
    {
        m_state.OpenWindow();
        // Leaves the state while its window is still loading.
        MainStateMachine.Instance!.Goto<NextState>();
        m_game.Until(() => PageState.Said.Contains("next"), "the next state");
        m_game.Bench.Frames(60);
        // Looks at inactive objects too, so a window that was made but never opened would be
        // found.
        Assert.Empty(Scene.All<OptionUI>(inactive: true));
        Assert.Equal(0, Count(WINDOW_ARCHIVE));
    }

    [Fact]
    public void A_page_outlives_a_hidden_canvas()
    {
        var page = m_state.Page!;
        var canvas = GameSingleton.Instance.CanvasUI!.SceneObject;
        canvas.Active = false;
        m_game.Bench.Frames(10);
        canvas.Active = true;
        m_game.Bench.Frames(60);
        // Hiding the canvas closes the page but doesn't destroy it, and its archive stays in use.
        // Only the real Close below lets the page go.
        Assert.Equal((AnimatedMenu.State.NONE, 1), (page.CurrentState, Count(PAGE_ARCHIVE)));
        page.Open();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        page.Close();
        m_game.Until(() => page == null, "the page to go");
    }
}
