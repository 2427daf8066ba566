using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Screens;

/// <summary>Plays one film at a time over the whole screen; the game is hidden meanwhile and comes back at the end.</summary>
public static partial class VideoPlayer
{
    private const string SNAPSHOT = "loadingSnapshot";

    // The shape of the screens, until that of the film is known.
    private const float USUAL_RATIO = 2732f / 1536;

    private static readonly Dictionary<Component, bool> s_hidden = [];

    private static Routine s_current;
    private static Settings s_settings = new();
    private static Movie? s_movie;
    private static MovieImage? s_display;
    private static EventInstance s_quiet;

    /// <summary>How a film is shown.</summary>
    public sealed partial class Settings
    {
        [Authored] public float VideoVolume = 0.6f;

        /// <summary>Seconds from the game to black.</summary>
        [Authored] public float FadeInDuration = 1;

        /// <summary>Seconds from the film to the game.</summary>
        [Authored] public float FadeOutDuration = 0.5f;

        /// <summary>Seconds from black to the film.</summary>
        [Authored] public float FadeToMovieDuration = 0.25f;

        [Authored] public bool CloseOnClick = true;
        [Authored] public Key[] CloseOnKeyPress = [Key.Space, Key.Escape, Key.Return];

        /// <summary>The address is complete, not the name of one of the game's films.</summary>
        [Authored] public bool RawUrl;

        /// <summary>Only <see cref="VideoVolume"/> counts.</summary>
        [Authored] public bool IgnoreAudioPreferences;

        public static Settings Default => new();

        public bool ShouldCloseBecauseOfKeyPress => Array.Exists(CloseOnKeyPress, Keys.Up);

        internal float Volume => IgnoreAudioPreferences ? VideoVolume : PlayerPreferences.MasterVolume * PlayerPreferences.MusicVolume * VideoVolume;

        internal bool ShouldCloseBecauseOfClick => CloseOnClick && Touches.Count > 0 && Touches.At(0).Phase == TouchPhase.Ended;
    }

    /// <summary>From the call that begins a film until the game is back, also when there was nothing to show.</summary>
    public static bool IsRunning => s_current.Running;

    public static void PlayFullScreenMovie(string url) => PlayFullScreenMovie(url, Settings.Default);

    /// <param name="url">The name of a film, as "intro/intro", or an address.</param>
    /// <param name="settings">How it is shown.</param>
    public static void PlayFullScreenMovie(string url, Settings? settings)
    {
        if (string.IsNullOrEmpty(url))
            EngineLog.Error("[VideoPlayer] PlayFullScreenMovie should not be called without a valid url.");
        else if (settings == null)
            EngineLog.Error("[VideoPlayer] PlayFullScreenMovie should not be called without settings.");
        else
            Begin(Play(url, settings));
    }

    public static void CloseFullScreenMovie() => Begin(End());

    private static void Begin(IEnumerator steps)
    {
        if (!GameSingleton.HasInstance)
            return;
        s_current.Stop();
        s_current = GameSingleton.Instance.Run(steps);
    }

    private static IEnumerator Play(string url, Settings settings)
    {
        yield return End(); // of the film before
        s_settings = settings;
        if (!settings.RawUrl)
        {
            string? folder = ZepMain.Configuration.VideoUrl;
            if (string.IsNullOrEmpty(folder))
                yield break; // the game has no films
            url = $"{folder}mobile/{url}.mp4";
        }
        // Whatever fails in between, the game must come back.
        yield return Routine.Safe(Show(url));
        yield return End();
    }

    private static IEnumerator Show(string url)
    {
        s_quiet = ZepMain.AudioManager == null ? default : ZepMain.AudioManager.PlaySnapshot(SNAPSHOT);
        Hide(ShortcutManager.Instance); // from the first moment a key ends the film, and does nothing below it
        CreateDisplay();
        int fade = Tween.Colour(s_display!, new Colour(0, 0, 0, 1), s_settings.FadeInDuration);
        s_movie!.Open(url);
        while (!s_movie.Failed && (!s_movie.Ready || Tween.Running(fade)))
        {
            yield return null;
            if (s_settings.ShouldCloseBecauseOfClick || s_settings.ShouldCloseBecauseOfKeyPress)
                yield break;
        }
        if (s_movie.Failed)
        {
            // Without a query, which may hold a secret.
            EngineLog.Warning($"[VideoPlayer] Could not open video at '{url.Split('?')[0]}': {s_movie.LastError}.");
            yield break;
        }
        HideGame();
        s_movie.Volume = s_settings.Volume;
        s_display!.Get<AspectFitter>()!.Ratio = s_movie.Size.X / s_movie.Size.Y;
        Tween.Colour(s_display, Colour.White, s_settings.FadeToMovieDuration);
        s_movie.Play();
        do
            yield return null;
        while (!s_movie.Finished && !s_settings.ShouldCloseBecauseOfClick && !s_settings.ShouldCloseBecauseOfKeyPress);
        if (s_movie.Failed)
            EngineLog.Error($"[VideoPlayer] Error #{s_movie.LastError}.");
    }

    /// <summary>A canvas above everything, with the film as large as covers it.</summary>
    private static void CreateDisplay()
    {
        var canvas = new SceneObject("VideoPlayerCanvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Overlay;
        canvas.Order = 1;
        s_display = new SceneObject("MediaPlayer", rect: true).Add<MovieImage>();
        s_display.Transform.SetParent(canvas.Transform, keepWorld: false);
        s_display.Colour = new(0, 0, 0, 0);
        s_display.Movie = s_movie = new Movie();
        var fitter = s_display.SceneObject.Add<AspectFitter>();
        fitter.Ratio = USUAL_RATIO;
        fitter.Mode = Aspect.AroundParent;
    }

    /// <summary>Fades from the film to the game; nothing happens when none is up.</summary>
    private static IEnumerator End()
    {
        ShowGame();
        if (s_display != null)
        {
            Tween.CancelAll(s_display.SceneObject);
            int fade = Tween.Fade(s_display, 0, s_settings.FadeOutDuration);
            while (Tween.Running(fade))
                yield return null;
            s_display.Transform.Parent!.SceneObject.Destroy();
        }
        s_movie?.Close();
        AudioManager.StopSnapshot(s_quiet);
        (s_display, s_movie, s_quiet) = (null, null, default);
    }

    private static void HideGame()
    {
        Hide(GameSingleton.Instance.CameraBoard);
        Hide(GameSingleton.Instance.CameraUI);
        foreach (var canvas in Scene.All<Canvas>().ToList())
        {
            if (!ReferenceEquals(canvas, s_display!.Canvas))
                Hide(canvas);
        }
    }

    private static void Hide(Component? what)
    {
        if (what == null)
            return;
        s_hidden[what] = what.Enabled;
        what.Enabled = false;
    }

    /// <summary>What the game has switched on meanwhile stays on.</summary>
    private static void ShowGame()
    {
        foreach (var (what, wasEnabled) in s_hidden)
        {
            if (what != null && !what.Enabled)
                what.Enabled = wasEnabled;
        }
        s_hidden.Clear();
    }
}

/// <summary>Plays a film for as long as it is enabled.</summary>
public sealed partial class VideoPlayerComponent : Component
{
    [Authored] private string m_url = "";
    [Authored] private VideoPlayer.Settings m_settings = new();

    protected override void WhenEnabled() => VideoPlayer.PlayFullScreenMovie(m_url, m_settings);

    protected override void WhenDisabled() => VideoPlayer.CloseFullScreenMovie();
}
