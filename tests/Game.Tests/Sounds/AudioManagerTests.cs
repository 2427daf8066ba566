/*
 * Takes the audio manager of a game without graphics through states, banks, focus and snapshots.
 * The constructor waits only until the manager has booted; LoadBanks brings it on to Initialized,
 * which some tests put off on purpose. Enter announces a state and returns the current music, and
 * comparing the returned instances tells music that plays on from music that was started anew.
 */
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Sounds;

namespace Game.Tests.Sounds;

public sealed class AudioManagerTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);
    /// <summary>
    /// Field initialisers run in the order they are written, so this must stay below m_game, whose
    /// creation sets up the manager.
    /// </summary>
    private readonly AudioManager m_audio = ZepMain.AudioManager!;

    public AudioManagerTests() => m_game.Until(() => m_audio.Booted, "the master bank");

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Each_state_has_its_music_and_the_same_one_plays_on()
    {
        LoadBanks();
        var menu = Enter("MainMenuState");
        // The change takes half a second. Entering states meanwhile must neither restart the music
        // nor disturb the parameter, which has to stand at 1 after the frames below.
        m_audio.UpdateParameterValue(AudioParameterLink.music_fade, 1, duration: 0.5f);
        Assert.Equal(menu, Enter("MainMenuState"));
        // A state nobody knows leaves the current music alone.
        Assert.Equal(menu, Enter("NoSuchState"));
        m_game.Bench.Frames(60);
        Assert.Equal(1, m_audio.GetParameterValue(AudioParameterLink.music_fade));
        Enter("PreparePlaygroundFightState");
        // The old instance is kept in menu, so its end can be watched while CurrentMusic already
        // refers to its successor.
        m_game.Until(() => menu.State == PlaybackState.Stopped, "the old music to fade");
        Assert.Equal(PlaybackState.Playing, m_audio.CurrentMusic.State);
    }

    [Fact]
    public void The_first_screens_dont_wait_for_the_banks()
    {
        // LoadBanks is left out here: the music has to start while Initialized is still false, and
        // the same instance must then survive the login, the loading of the banks and the main
        // menu.
        m_audio.Run(m_audio.NotifyStateEnter("IntroState"));
        m_game.Until(() => m_audio.CurrentMusic.State == PlaybackState.Playing, "the music");
        Assert.False(m_audio.Initialized);
        var intro = m_audio.CurrentMusic;
        Assert.Equal(intro, Enter("LoginState"));
        LoadBanks();
        Assert.Equal(intro, Enter("MainMenuState"));
    }

    [Fact]
    public void What_cant_be_loaded_is_told_and_nothing_hangs()
    {
        LoggedErrors.Expect("'None'");
        Assert.True(m_audio.LoadBanks(AudioConfiguration.Category.Fight).IsDone); // nothing is known yet
        LoadBanks();
        // A bank that doesn't exist gives a request already at full progress, so whoever waits for
        // it goes on; the error expected above is the only trace.
        Assert.Equal(1, m_audio.LoadBank(AudioConfiguration.Category.Fight, "None").Progress);
        // The category is loaded already and is now asked for twice more, as a whole and by bank.
        // Both requests must finish, and a single UnloadBanks is then enough to make its event
        // invalid.
        var twice = (m_audio.LoadBanks(AudioConfiguration.Category.Fight), m_audio.LoadBank(AudioConfiguration.Category.Fight, "Fight"));
        m_game.Until(() => twice.Item1.IsDone && twice.Item2.IsDone);
        Assert.Equal((1, 1), (twice.Item1.Progress, twice.Item2.Progress));
        m_audio.UnloadBanks(AudioConfiguration.Category.Fight);
        Assert.False(m_audio.PlayAsset("event:/fight/hit", null, oneShot: true).Valid);
        Assert.False(m_audio.PlayAsset("", null, oneShot: true).Valid);
    }

    /// <summary>Seven minutes of it, which stay in their file.</summary>
    [Fact]
    public void The_places_music_takes_little_memory()
    {
        LoadBanks();
        // Measured after LoadBanks, so that only the "Embers" bank adds to the difference. The
        // forced collections keep garbage out of both readings.
        long before = GC.GetTotalMemory(forceFullCollection: true);
        var loading = m_audio.LoadBank(AudioConfiguration.Category.Environment, "Embers");
        m_game.Until(() => loading.IsDone, "the bank");
        // What other tests have left may go meanwhile.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 2_000_000);
    }

    [Fact]
    public void It_is_quiet_while_nobody_looks_and_during_films()
    {
        m_game.Bench.Focus(false);
        m_game.Bench.Frames();
        Assert.False(m_audio.Muted);
        // Losing focus mutes only with this set, as the check before it shows. Focus is given back
        // and taken again so that the loss happens under the new setting, with a frame after each
        // change for the manager to notice.
        m_audio.MuteWhenInactive = true;
        m_game.Bench.Focus(true);
        m_game.Bench.Frames();
        m_game.Bench.Focus(false);
        m_game.Bench.Frames();
        Assert.True(m_audio.Muted);
        m_game.Bench.Focus(true);
        m_game.Bench.Frames();
        Assert.False(m_audio.Muted);

        Assert.True(m_audio.PlaySnapshot("loadingSnapshot").Valid);
        // StopAllSnapshots returns how many it stopped: the one just played, then none.
        Assert.Equal((1, 0), (m_audio.StopAllSnapshots("loadingSnapshot"), m_audio.StopAllSnapshots("loadingSnapshot")));
    }

    /// <summary>
    /// Brings the manager from booted to Initialized, with the archives ready first because the
    /// banks are loaded after them.
    /// </summary>
    private void LoadBanks()
    {
        AssetBundleManager.Initialize();
        m_game.Until(() => AssetBundleManager.Initialized);
        var loading = m_audio.Run(Load());
        m_game.Until(() => !loading.Running, "the banks");
        Assert.True(m_audio.Initialized);

        System.Collections.IEnumerator Load()
        {
            // Initialize has to finish first: before it, LoadBanks returns a finished request and
            // loads nothing.
            yield return m_audio.Initialize("EN");
            yield return m_audio.LoadBanks(AudioConfiguration.Category.Menu);
            yield return m_audio.LoadBanks(AudioConfiguration.Category.Fight);
            yield return m_audio.LoadBank(AudioConfiguration.Category.Environment, "Meadow");
        }
    }

    /// <summary>
    /// Two frames let the announced state take effect. The result is whatever plays then, which may
    /// be the same instance as before.
    /// </summary>
    private EventInstance Enter(string state)
    {
        m_audio.Run(m_audio.NotifyStateEnter(state));
        m_game.Bench.Frames(2);
        return m_audio.CurrentMusic;
    }
}
