/*
 * Plays the options screen as a player would, from the login screen on, and checks what is shown,
 * applied, saved and sent to the server. Open leads to the options, TurnTo to one of their pages,
 * and Choose and Slide change a setting by clicks; Restart starts the game again, to show which
 * choices last. Preferences and Displays are static and outlive a game, so Dispose resets them
 * after every test.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Games.GamesSpectatorPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Options;
using Corvane.ZEP.Startup;
using static Corvane.ZEP.PlayerPreferences;

namespace Game.Tests.Options;

/// <summary>Notes what is written.</summary>
public partial class NotingConnection : ZepServerConnection
{
    public List<string> Written { get; } = [];

    /// <summary>
    /// Notes the message as text and doesn't pass it on, so messages are compared by service,
    /// content and order.
    /// </summary>
    public override void Write(MessageAndServiceId message) => Written.Add($"{message.ServiceId.Id} {message.Message}");
}

public sealed class OptionUITests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    /// <summary>
    /// The login screen must be there first, as Open starts from a button on it.
    /// </summary>
    public OptionUITests() => m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);

    /// <summary>
    /// Looked up anew at each use, so it turns null once the screen is gone and finds the new one
    /// after a restart.
    /// </summary>
    private static OptionUI? Options => UICreator.Instance.GetUI<OptionUI>(UIMenu.OptionUI);

    public void Dispose()
    {
        // The game goes first, so that nothing it may still write while closing is left for the
        // next test.
        m_game.Dispose();
        DeleteAll();
        Displays.Restore();
        Displays.VSync = 1;
    }

    /// <summary>
    /// Fails if no component of this type has the name or if several do, so a wrong one is never
    /// clicked by chance.
    /// </summary>
    private static T Named<T>(string name) where T : Component => Scene.All<T>().Single(c => c.Name == name);

    private static string Shown(string dropdown) => Named<DropDown>(dropdown).Caption!.Value;

    /// <summary>
    /// Reads the file itself, which can differ from the preferences in memory until they are saved.
    /// </summary>
    private static string Saved => File.ReadAllText(Path.Combine(UserFolder.Path, "preferences.json"));

    private void Open()
    {
        m_game.Click(Named<Button>("gameMenuButton"));
        m_game.Bench.Frames(30);
        m_game.Click(Named<Button>("optionButton"));
        m_game.See<OptionUI>(UIMenu.OptionUI);
    }

    /// <summary>
    /// Besides opening the page, this makes sure that the one before it has left the scene after 15
    /// frames.
    /// </summary>
    private void TurnTo<T>() where T : OptionCategory
    {
        m_game.Click(Scene.All<OptionCategoryButton>().Single(b => b.Category.GetType() == typeof(T)));
        m_game.Bench.Frames(15);
        Assert.IsType<T>(Assert.Single(Scene.All<OptionCategory>()));
    }

    /// <summary>
    /// The entry is found by its visible text and so has to be given in the language then shown.
    /// The frames in between let the list appear and close again, and the caption proves that the
    /// choice was taken.
    /// </summary>
    private void Choose(string dropdown, string entry)
    {
        m_game.Click(Named<DropDown>(dropdown));
        m_game.Bench.Frames(2);
        m_game.Click(Scene.All<Toggle>().Single(t => t.SceneObject.Below<Text>()!.Value == entry));
        m_game.Bench.Frames(2);
        Assert.Equal(entry, Shown(dropdown));
    }

    /// <summary>
    /// Takes a share of the bar from its left edge, 0 to 1. With a bar 200 wide that begins at
    /// -100, 0.25 gives -100 + 0.25 * 200 = -50, which is then turned into the screen point to
    /// press.
    /// </summary>
    private void Slide(string slider, float to)
    {
        var bar = (RectTransform)Named<Slider>(slider).Handle!.Parent!;
        var at = GameSingleton.Instance.CameraUI!.WorldToScreen(bar.ToWorld(new(bar.Rect.Min.X + to * bar.Rect.Width, 0, 0)));
        m_game.Bench.Press(at.X, at.Y);
        m_game.Bench.Release();
    }

    /// <summary>
    /// Ends with the options open again on their first page, so a test can read the dropdowns
    /// straight away.
    /// </summary>
    private void Restart()
    {
        m_game.Restart();
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Open();
    }

    [Fact]
    public void A_click_beside_an_open_list_closes_it_and_is_heard()
    {
        Open();
        var list = Named<DropDown>("ratioDropdown");
        m_game.Click(list);
        m_game.Bench.Frames(10);
        Assert.True(list.IsOpen);
        var heard = new List<string>();
        // The event is static. Listening during this one click keeps out the sounds of opening the
        // list and leaves no listener behind.
        SoundSystem.Began += heard.Add;
        m_game.Click(list); // the list's own veil lies above it
        SoundSystem.Began -= heard.Add;
        Assert.False(list.IsOpen);
        Assert.Equal(["event:/ui/click"], heard);
    }

    [Fact]
    public void The_screen_is_shown_as_the_player_wants_it_also_after_a_restart()
    {
        Open();
        var apply = Named<Button>("applyResolutionButton");
        Assert.Equal(("No", "16:9", "1366x768", false), (Shown("fullscreenDropdown"), Shown("ratioDropdown"), Shown("resolutionDropdown"), apply.Interactable));
        Choose("ratioDropdown", "4:3");
        // A new shape picks a size to go with it but changes nothing on the screen: the window is
        // still 1366 wide until the button is clicked.
        Assert.Equal((1366, "1024x768"), (Displays.Width, Shown("resolutionDropdown")));
        m_game.Click(apply);
        m_game.Bench.Frames(2);
        Assert.Equal((1024, 768, false, false), (Displays.Width, Displays.Height, Displays.FullScreen, apply.Interactable));

        // Unlike a size, full screen takes effect without the button, and it starts at the
        // monitor's own 1920x1080.
        Choose("fullscreenDropdown", "Yes");
        Assert.Equal((1920, 1080, true, "16:9"), (Displays.Width, Displays.Height, Displays.FullScreen, Shown("ratioDropdown")));
        Choose("resolutionDropdown", "1280x720");
        m_game.Click(apply);
        m_game.Bench.Frames(2);
        Assert.Equal((1280, true), (Displays.Width, Displays.FullScreen));
        // The button for the default size needs no second click to apply it.
        m_game.Click(Named<Button>("defaultResolutionButton"));
        m_game.Bench.Frames(2);
        Assert.Equal((1920, "1920x1080"), (Displays.Width, Shown("resolutionDropdown")));
        Choose("fullscreenDropdown", "No");
        Assert.Equal((1024, false), (Displays.Width, Displays.FullScreen)); // as the window was before
        Choose("fullscreenDropdown", "Yes");

        Choose("vsyncDropdown", "Up to 30 a second");
        Choose("qualityDropdown", "Light");
        Assert.Equal((2, true), (Displays.VSync, IsQualityLow));
        m_game.Click(Named<Button>("closeButton"));

        // Only the choices made last may come back: full screen at 1920x1080, not the 1280x720 or
        // the window tried before.
        Restart();
        Assert.Equal((1920, 1080, true, 2, true), (Displays.Width, Displays.Height, Displays.FullScreen, Displays.VSync, IsQualityLow));
        Assert.Equal(("Yes", "Up to 30 a second", "Light"), (Shown("fullscreenDropdown"), Shown("vsyncDropdown"), Shown("qualityDropdown")));
    }

    [Fact]
    public void Volumes_and_hints_work_at_once_and_are_saved_at_the_end()
    {
        Open();
        TurnTo<OptionCategoryAudio>();
        bool isHeard = false;
        SoundSystem.Began += Listen;
        // Letting go of the general slider plays a sound, by which the player can judge the new
        // volume.
        Slide("generalSlider", 0.5f);
        SoundSystem.Began -= Listen;
        Assert.True(isHeard); // as loud as all will be
        Slide("musicSlider", 0.25f);
        Slide("soundSlider", 0);
        Choose("muteWhenInactiveDropdown", "Yes");
        Assert.Equal((0.5f, 0.25f, 0f), (SoundSystem.MasterVolume, SoundSystem.Bus("bus:/musics").Volume, SoundSystem.Bus("bus:/sound_design").Volume), new Near());
        // Muting follows the focus of the window, so it has to end when the focus returns.
        m_game.Bench.Focus(false);
        Assert.True(SoundSystem.Muted);
        m_game.Bench.Focus(true);
        TurnTo<OptionCategoryGame>();
        Choose("playgroundTooltipDropdown", "Hide");
        Choose("cardTooltipDropdown", "Hide");
        // The music already plays at about 0.25 here, but the file still holds the old 1. It is
        // written when the screen closes, so the check is repeated once Options is null.
        Assert.Contains("\"MusicVolume\": 1", Saved);
        m_game.Click(Named<Button>("closeButton"));
        m_game.Until(() => Options == null);
        Assert.DoesNotContain("\"MusicVolume\": 1", Saved);

        Restart();
        Assert.False(PlaygroundTooltipsEnabled || CardTooltipsEnabled);
        TurnTo<OptionCategoryAudio>();
        Assert.Equal((0.5f, 0.25f, 0f), (Named<Slider>("generalSlider").Value, Named<Slider>("musicSlider").Value, Named<Slider>("soundSlider").Value), new Near());
        Assert.Equal("Yes", Shown("muteWhenInactiveDropdown"));

        void Listen(string sound) => isHeard |= sound == "event:/ui/toggle";
    }

    [Fact]
    public void Who_signs_in_reads_another_language_at_once_and_Escape_closes_the_list_first()
    {
        Open();
        TurnTo<OptionCategoryMisc>();
        Choose("languageDropdown", "РУССКИЙ");
        // At the login screen the texts change on the spot, so the note about waiting for the next
        // sign-in has no place here.
        Assert.Contains(Scene.All<Text>(), t => t.Value == "Настройки");
        Assert.DoesNotContain(Scene.All<Transform>(), t => t.Name == "languageInfo");
        // There is no film, so it isn't named either.
        Assert.Equal(2, Scene.All<OptionProperty>().Count());

        var list = Named<DropDown>("languageDropdown");
        m_game.Click(list);
        // A point in the corner, outside the list: pressing there closes the list and nothing
        // else.
        m_game.Bench.Press(5, 5);
        m_game.Bench.Release();
        Assert.False(list.IsOpen);
        m_game.Click(list);
        Assert.True(list.IsOpen);
        // The first Escape goes to the open list alone, and only the second reaches the screen
        // behind it.
        m_game.Bench.Key(Key.Escape);
        Assert.Equal((false, true), (list.IsOpen, Options!.IsOpen));
        m_game.Bench.Key(Key.Escape);
        Assert.False(Options.IsOpen);
        Restart();
        // Still Russian, so the language was saved and is in use from the start.
        Assert.Equal("Нет", Shown("fullscreenDropdown"));
    }

    [Fact]
    public void In_the_game_another_language_waits_for_the_next_sign_in()
    {
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
        // Without LoginState the options behave as they do during play. The main language and the
        // screen, which the login would have provided, are therefore loaded by hand below.
        Scene.All<LoginState>().Single().SceneObject.DestroyNow();
        GameSingleton.Instance.Run(GameSingleton.Instance.LoadMainLanguage("EN"));
        m_game.Until(() => GameSingleton.Instance.Language != null);
        GameSingleton.Instance.Run(UICreator.Instance.CreateUIAsync<AnimatedMenu>(UIMenu.OptionUI, CanvasLevel.OwnCanvas, unloadBundle: true));
        m_game.Until(() => Options != null);
        Options!.Open();
        m_game.See<OptionUI>(UIMenu.OptionUI);

        TurnTo<OptionCategoryMisc>();
        Choose("languageDropdown", "FRANÇAIS");
        // The choice is in the file at once, while the note about it still appears in English,
        // since the running game keeps its language.
        Assert.Contains("\"FR\"", Saved);
        Assert.Contains(Scene.All<Text>(), t => t.Value == "The new language speaks up the next time you sign in.");
        Assert.Contains(Scene.All<Text>(), t => t.Value == "Options");
        // Going back to the language in use leaves nothing to wait for, so the note goes away.
        Choose("languageDropdown", "ENGLISH");
        Assert.DoesNotContain(Scene.All<Transform>(), t => t.Name == "languageInfo");
    }

    [Fact]
    public void The_server_learns_who_may_watch()
    {
        var connection = new SceneObject("Connection").Add<NotingConnection>();
        // A value that isn't one of the modes must be shown as "No", so that damaged preferences
        // let nobody watch.
        SpectatorAllowed = (SpectatorMode)7;
        Open();
        TurnTo<OptionCategoryGame>();
        Assert.Equal("No", Shown("spectatorDropdown"));
        // "No" is already shown at the start, so another entry comes first and each choice is a
        // real change.
        foreach (var (entry, mode, reason, showsAll) in new[]
        {
            ("Yes, but not my cards", SpectatorMode.SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN, Reason.WatchModeChanged, false),
            ("No", SpectatorMode.SPECTATOR_DISABLED, Reason.StopWatch, true),
            ("Yes", SpectatorMode.SPECTATOR_ENABLED, Reason.WatchModeChanged, true),
        })
        {
            // With the list emptied, the check below demands exactly two messages in this order:
            // the watchers are sent away first, then the server learns whether cards may be seen.
            connection.Written.Clear();
            Choose("spectatorDropdown", entry);
            Assert.Equal(mode, SpectatorAllowed);
            Assert.Equal([$"zep-games {new KickAllWatcherCmd { Reason = reason }}", $"zep-games {new ShowAllToWatcherCmd { ShowAll = showsAll }}"], connection.Written);
        }
    }

    [Fact]
    public void A_page_that_is_left_before_it_came_is_never_seen()
    {
        Open();
        var tabs = Scene.All<OptionCategoryButton>().ToList();
        m_game.Click(tabs[1]);
        m_game.Click(tabs[2]);
        // The page that Open starts with is the only one in the scene and is partly faded, so the
        // change is still under way and the page of tabs[1] hasn't appeared.
        Assert.InRange(Assert.IsType<OptionCategoryDisplay>(Assert.Single(Scene.All<OptionCategory>())).Alpha, 0.01f, 0.9f);
        m_game.Until(() => tabs[2].Category.Alpha == 1);
        Assert.Equal((0f, 0f), (tabs[0].Category.Alpha, tabs[1].Category.Alpha));
        Assert.Equal([tabs[2]], tabs.Where(t => t.Active));
    }

    [Fact]
    public void A_fresh_start_asks_first()
    {
        // Something has to be saved first, or its absence at the end would prove nothing.
        SpectatorAllowed = SpectatorMode.SPECTATOR_DISABLED;
        Save();
        Open();
        TurnTo<OptionCategoryMisc>();
        Answer("buttonNo");
        Assert.True(Options!.IsOpen && Prefs.Has("SpectatorAllowed"));
        Answer("buttonYes");
        // The preferences may go some frames after the click, so this waits for it.
        m_game.Until(() => !Prefs.Has("SpectatorAllowed"), "the preferences to go");

        void Answer(string button)
        {
            m_game.Click(Named<Button>("cleanCacheButton"));
            var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            m_game.Click(Named<Button>(button));
            // Waits until the popup is destroyed or switched off, so that the next call can't take
            // the old one for its own.
            m_game.Until(() => popup == null || !popup.SceneObject.Active);
        }
    }

    /// <summary>A click hits whole pixels only.</summary>
    private sealed class Near : IEqualityComparer<(float, float, float)>
    {
        public bool Equals((float, float, float) a, (float, float, float) b)
            => Math.Abs(a.Item1 - b.Item1) + Math.Abs(a.Item2 - b.Item2) + Math.Abs(a.Item3 - b.Item3) < 0.02f;

        /// <summary>
        /// Values that count as equal must share a hash code, and with a tolerance only a constant
        /// can promise that.
        /// </summary>
        public int GetHashCode((float, float, float) of) => 0;
    }
}
