/*
 * Checks that a movie which can't be shown ends as failed, and that a playable one waits for its
 * start, is seen and heard, and ends. The playable film is built byte by byte in Film and shown
 * through a canvas that fills the screen. Middle reads the pixel in the centre, and the mixer is
 * asked for its sound directly. Until runs frames while it waits, since the player keeps its own
 * time.
 */
using System.Diagnostics;
using System.Text;

namespace Engine.Tests;

/// <summary>Runs only where the system's player for films is installed: libvlc5 and vlc-plugin-base.</summary>
public sealed class FilmFactAttribute : FactAttribute
{
    /// <summary>
    /// Skip is set while the attribute is built, so the test is reported as skipped rather than
    /// failed where the player is missing.
    /// </summary>
    public FilmFactAttribute()
    {
        if (!MovieDecoder.IsThere)
            Skip = "libvlc5 or vlc-plugin-base is not installed.";
    }
}

public sealed class MovieTests : IDisposable
{
    private const int WIDTH = 64, HEIGHT = 36, RATE = 25;

    /// <summary>
    /// The screen has the size of the film, so the picture fills it without scaling.
    /// </summary>
    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 64, 36);
    private readonly string m_file = Path.Combine(Path.GetTempPath(), $"film-{Guid.NewGuid():N}.avi");
    private readonly Movie m_movie = new();

    public void Dispose()
    {
        // The movie is closed before its file is deleted, as it may still have it open.
        m_movie.Close();
        m_bench.Dispose();
        File.Delete(m_file);
    }

    [Theory]
    [InlineData("/no/such/film.mp4")]
    [InlineData("film.mp4")]
    [InlineData("screen://")]
    [InlineData("http://127.0.0.1:1/film.mp4")]
    public void What_cant_be_shown_is_finished(string address)
    {
        m_movie.Open(address);
        m_movie.Play();
        // Failure also sets Finished, so whoever waits for the end of a film doesn't wait for
        // ever.
        Until(() => m_movie.Finished);
        Assert.True(m_movie.Failed);
        Assert.NotEqual(0, m_movie.LastError);
        Assert.False(m_movie.Ready);
    }

    [FilmFact]
    public void AFilmWaitsForItsStartThenIsSeenAndHeardToItsEnd()
    {
        File.WriteAllBytes(m_file, Film(seconds: 1));
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        var canvas = new SceneObject("Canvas", rect: true).Add<Canvas>();
        var image = new SceneObject("Film", rect: true).Add<MovieImage>();
        image.Transform.SetParent(canvas.Transform, keepWorld: false);
        (image.Rectangle.AnchorMin, image.Rectangle.AnchorMax, image.Rectangle.SizeDelta) = (new(0), new(1), new(0));
        image.Movie = m_movie;

        m_movie.Open(m_file);
        Assert.Equal((0, 0, 0), Middle());
        Until(() => m_movie.Ready);
        Assert.Equal(new(WIDTH, HEIGHT), m_movie.Size);
        // Real time passes here, about a third of the film. A film that ran without Play would
        // show a picture by now.
        Thread.Sleep(300);
        m_bench.Frames(2);
        Assert.False(m_movie.Finished);
        Assert.Equal((0, 0, 0), Middle());

        m_movie.Play();
        Until(() => Middle() != (0, 0, 0));
        Near((250, 0, 0), Middle());
        var heard = new float[960];
        float loudest = 0;
        // The test draws the sound itself, block by block, and keeps the highest sample until the
        // film ends.
        Until(() =>
        {
            SoundSystem.Mixer.Render(heard);
            loudest = Math.Max(loudest, heard.Max());
            return m_movie.Finished;
        });
        Assert.False(m_movie.Failed);
        // The last picture, which is blue, stays on the screen after the end.
        Near((0, 0, 250), Middle());
        // The wave has half of full loudness, so about 0.5 is left once the mixer's ROOM is
        // divided out.
        Assert.InRange(loudest / Mixer.ROOM, 0.4f, 0.6f);
    }

    /// <summary>Films run by the real clock.</summary>
    private void Until(Func<bool> condition)
    {
        // The condition is checked before the first frame. Each wait has ten seconds of its own,
        // so a player that hangs fails the test instead of blocking it.
        for (var passed = Stopwatch.StartNew(); !condition(); Thread.Sleep(5))
        {
            Assert.True(passed.Elapsed.TotalSeconds < 10, "The film doesn't go on.");
            m_bench.Frames();
        }
    }

    private (int R, int G, int B) Middle()
    {
        m_bench.Frames();
        byte[] pixels = Drawing.ReadScreen();
        // Four bytes a pixel, row by row: (18 * 64 + 32) * 4 = 4736.
        int at = (HEIGHT / 2 * WIDTH + WIDTH / 2) * 4;
        return (pixels[at], pixels[at + 1], pixels[at + 2]);
    }

    private static void Near((int R, int G, int B) wanted, (int R, int G, int B) seen)
        => Assert.True(Math.Abs(wanted.R - seen.R) + Math.Abs(wanted.G - seen.G) + Math.Abs(wanted.B - seen.B) < 30, $"{seen}");

    /// <summary>Plain pictures, the first half red and the second blue, with a square wave of half the loudness.</summary>
    private static byte[] Film(int seconds)
    {
        // Sound samples for each picture: 48000 / 25 = 1920, so picture and sound stay in step.
        const int frames = 48000 / RATE;
        int count = RATE * seconds;
        // Fields of 16 bits are packed in pairs into one int, the first in the low half: 1 plane
        // and 24 bits a pixel. A row has 192 bytes, a multiple of four, so it needs no padding.
        var picture = Chunk("strf", Numbers(40, WIDTH, HEIGHT, 1 | 24 << 16, 0, WIDTH * HEIGHT * 3, 0, 0, 0, 0));
        var sound = Chunk("strf", [.. Numbers(1 | 1 << 16, 48000, 96000, 2 | 16 << 16), 0, 0]);
        byte[] header = Chunk("LIST", [.. "hdrl"u8,
            .. Chunk("avih", Numbers(1_000_000 / RATE, 0, 0, 0, count, 0, 2, 0, WIDTH, HEIGHT, 0, 0, 0, 0)),
            .. Chunk("LIST", [.. "strl"u8, .. Chunk("strh", [.. "vids"u8, .. Numbers(0, 0, 0, 0, 1, RATE, 0, count, 0, -1, 0, 0, WIDTH | HEIGHT << 16)]), .. picture]),
            .. Chunk("LIST", [.. "strl"u8, .. Chunk("strh", [.. "auds"u8, .. Numbers(0, 0, 0, 0, 1, 48000, 0, 48000 * seconds, 0, -1, 2, 0, 0)]), .. sound])]);
        var body = new MemoryStream();
        body.Write("movi"u8);
        for (int i = 0; i < count; i++)
        {
            byte[] colour = i < count / 2 ? [0, 0, 250] : [250, 0, 0]; // blue comes first
            body.Write(Chunk("00db", [.. Enumerable.Repeat(colour, WIDTH * HEIGHT).SelectMany(c => c)]));
            // 60 samples up and 60 down give 400 Hz. 1920 samples hold 16 whole waves, so the
            // blocks join without a jump.
            body.Write(Chunk("01wb", [.. Enumerable.Range(0, frames).SelectMany(n => BitConverter.GetBytes((short)(n / 60 % 2 == 0 ? 16384 : -16384)))]));
        }
        return Chunk("RIFF", [.. "AVI "u8, .. header, .. Chunk("LIST", body.ToArray())]);

        // A chunk carries its length in front, so the inner ones are built first. The data must
        // have an even length, as RIFF aligns chunks to two bytes: a picture has 6912 bytes and
        // its sound 3840.
        static byte[] Chunk(string name, byte[] data) => [.. Encoding.ASCII.GetBytes(name), .. BitConverter.GetBytes(data.Length), .. data];
        static byte[] Numbers(params int[] numbers) => [.. numbers.SelectMany(BitConverter.GetBytes)];
    }
}
