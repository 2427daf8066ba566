/*
 * Checks that a full-screen film hides the game while it runs and gives back canvas and keys when
 * it ends, fails or is skipped. The failing cases need no film library, while those that really
 * play a film use FilmTheory and a small film that WriteFilm puts in the temp folder. VideoPlayer
 * is static, so a test waits for IsRunning to turn false before it looks at what is left. Until
 * drives the frames for this.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using Corvane.ZEP.Core;

namespace Game.Tests.Screens;

/// <summary>Runs only where films can be played: with libvlc5 and vlc-plugin-base.</summary>
public sealed class FilmTheoryAttribute : TheoryAttribute
{
    public FilmTheoryAttribute()
    {
        // xUnit skips the cases of a theory whose Skip is set, so without the library they are
        // reported as skipped and not as failed.
        if (!NativeLibrary.TryLoad("libvlc.so.5", out _))
            Skip = "libvlc5 is not installed.";
    }
}

public sealed class VideoPlayerTests : IDisposable
{
    private readonly ScreenBench m_screens = new();
    private readonly Canvas m_canvas = new SceneObject("Menu", rect: true).Add<Canvas>();

    public void Dispose()
    {
        // The configuration is static and was changed by a test; the next one has to start with
        // the defaults.
        ZepMain.Configuration = new();
        m_screens.Dispose();
    }

    [Theory]
    [InlineData("")]
    [InlineData("videoURL=http://127.0.0.1:1/films/")]
    [InlineData("videoURL=nowhere/")]
    public void A_film_that_cant_be_shown_ends_and_leaves_the_game_as_it_was(string settings)
    {
        ZepMain.Configuration = ApplicationConf.FromProperties(settings);
        VideoPlayer.PlayFullScreenMovie("intro/intro");
        // Without a videoURL the film never starts. With one it counts as running at first, even
        // if nothing can be found there.
        Assert.Equal(settings != "", VideoPlayer.IsRunning);
        // From the first moment on, keys do nothing below a film; only an address can take a while to fail.
        Assert.Equal(!settings.Contains("http"), ShortcutManager.Instance!.Enabled);
        WaitForTheEnd();
        Assert.True(ShortcutManager.Instance.Enabled);
        Assert.True(m_canvas.Enabled);
        // Only the menu's canvas is left, so the film has taken its own away.
        Assert.Single(Scene.All<Canvas>());
    }

    [Fact]
    public void Without_an_address_nothing_begins()
    {
        LoggedErrors.Expect("without a valid url");
        VideoPlayer.PlayFullScreenMovie("");
        Assert.False(VideoPlayer.IsRunning);
    }

    [Theory]
    [InlineData(false, 0.15f)]
    [InlineData(true, 0.6f)]
    public void The_players_volumes_count_unless_they_are_ignored(bool ignored, float volume)
    {
        // The preferences are static, so they are kept here and put back after the check.
        var (master, music) = (PlayerPreferences.MasterVolume, PlayerPreferences.MusicVolume);
        (PlayerPreferences.MasterVolume, PlayerPreferences.MusicVolume) = (0.5f, 0.5f);
        // The film's own volume is 0.6. With both preferences at 0.5 it becomes 0.6 × 0.5 × 0.5 =
        // 0.15, and if they are ignored it stays 0.6.
        Assert.Equal(volume, new VideoPlayer.Settings { IgnoreAudioPreferences = ignored }.Volume, 0.001f);
        (PlayerPreferences.MasterVolume, PlayerPreferences.MusicVolume) = (master, music);
    }

    [FilmTheory]
    [InlineData("end")]
    [InlineData("click")]
    [InlineData("Escape")]
    [InlineData("close")]
    public void AFilmHidesTheGameUntilItEndsOrIsSkipped(string how)
    {
        string file = Path.Combine(Path.GetTempPath(), $"film-{Guid.NewGuid():N}.y4m");
        // Only the "end" case may run out by itself. The others get 20 seconds, longer than the 10
        // that Until waits, so they pass only if the skip works.
        WriteFilm(file, seconds: how == "end" ? 1 : 20);
        VideoPlayer.PlayFullScreenMovie(file, new() { RawUrl = true, FadeInDuration = 0.1f });
        // The menu's canvas is switched off once the film covers it, which takes some frames
        // because of opening and fading in.
        Until(() => !m_canvas.Enabled);
        m_screens.Bench.Frames(30);
        Assert.True(VideoPlayer.IsRunning);
        var image = Scene.All<MovieImage>().Single();
        Assert.Equal(1366, image.Rectangle.Rect.Height, 0.1f); // a square film covers the wide screen
        switch (how)
        {
            case "click":
                m_screens.Bench.Press(600, 300);
                m_screens.Bench.Release();
                break;
            case "Escape":
                m_screens.Bench.Key(Key.Escape);
                break;
            case "close":
                VideoPlayer.CloseFullScreenMovie();
                break;
        }
        WaitForTheEnd();
        Assert.True(m_canvas.Enabled);
        Assert.Single(Scene.All<Canvas>());
        File.Delete(file);
    }

    private void WaitForTheEnd() => Until(() => !VideoPlayer.IsRunning);

    /// <summary>Films run by the real clock.</summary>
    private void Until(Func<bool> condition)
    {
        // Simulated frames alone would rush ahead of the film, so each round sleeps 5 ms. After
        // ten real seconds the test fails instead of hanging.
        for (var passed = Stopwatch.StartNew(); !condition(); Thread.Sleep(5))
        {
            Assert.True(passed.Elapsed.TotalSeconds < 10, "The film doesn't go on.");
            m_screens.Bench.Frames();
        }
    }

    /// <summary>Grey squares, uncompressed.</summary>
    private static void WriteFilm(string path, int seconds)
    {
        using var file = File.Create(path);
        // The header of a Y4M file: 64 by 64 pixels, 10 frames a second, colour at half size in
        // both directions.
        file.Write("YUV4MPEG2 W64 H64 F10:1 Ip A1:1 C420jpeg\n"u8);
        // One picture is 64 × 64 = 4096 bytes of brightness and twice 32 × 32 = 1024 of colour,
        // 6144 in all. The value 128 is middle grey in the first part and no colour in the others.
        byte[] picture = [.. Enumerable.Repeat((byte)128, 64 * 64 * 3 / 2)];
        // Ten pictures make a second, as the header says, so 20 seconds are 200 pictures.
        for (int i = 0; i < seconds * 10; i++)
        {
            file.Write("FRAME\n"u8);
            file.Write(picture);
        }
    }
}
