using System.Runtime.InteropServices;
using LibVLCSharp.Shared;

namespace Engine;

/// <summary>Why a film was not shown, as its number tells.</summary>
internal enum MovieError
{
    None,
    NoPlayer,
    BadAddress,
    Unplayable,
    Silence,
}

/// <summary>
/// The system's player at work on one film. It is slow to start and to stop, so that happens beside the frames; its own threads leave
/// pictures, sound and news here.
/// </summary>
internal sealed class MovieDecoder
{
    // No film is larger; a broken file may say so.
    private const int MOST = 8192;

    private static readonly Lazy<LibVLC> s_player = new(LoadPlayer);

    private readonly Lock m_lock = new();
    private readonly SoundStream m_sound;

    // The player only knows their addresses.
    private readonly Delegate[] m_callbacks;
    private Task m_work = Task.CompletedTask;
    private MediaPlayer? m_media;
    private byte[] m_written = [], m_shown = [];
    private Vector2 m_size;
    private int m_width, m_height;
    private bool m_fresh, m_ended;
    private MovieError m_error;
    private string m_reason = "";
    private long m_news = Environment.TickCount64;

    /// <param name="address">A full path, or an address with its scheme.</param>
    /// <param name="sound">Where the sound goes.</param>
    /// <param name="patience">How many seconds the film may take to tell what it is.</param>
    internal MovieDecoder(string address, SoundStream sound, double patience)
    {
        m_sound = sound;
        MediaPlayer.LibVLCVideoFormatCb format = Format;
        MediaPlayer.LibVLCVideoLockCb begin = Begin;
        MediaPlayer.LibVLCVideoDisplayCb show = Show;
        MediaPlayer.LibVLCAudioPlayCb hear = Hear;
        MediaPlayer.LibVLCAudioFlushCb flush = (_, _) => m_sound.Clear();
        m_callbacks = [format, begin, show, hear, flush];
        Do(() =>
        {
            using var media = new Media(s_player.Value, address, address.Contains("://", StringComparison.Ordinal) ? FromType.FromLocation : FromType.FromPath);
            if (!Examine(media, patience))
            {
                End(MovieError.Unplayable, "it can't be read or has no pictures");
                return;
            }
            media.AddOption(":avcodec-hw=none"); // its pictures would have to come back from the graphics card
            m_media = new MediaPlayer(media);
            m_media.SetVideoFormatCallbacks(format, null);
            m_media.SetVideoCallbacks(begin, null, show);
            m_media.SetAudioFormat("S16N", Mixer.RATE, 2);
            m_media.SetAudioCallbacks(hear, null, null, flush, null);
            m_media.EndReached += (_, _) => End(MovieError.None, "");
            m_media.EncounteredError += (_, _) => End(MovieError.Unplayable, "it can't be decoded");
        });
    }

    /// <summary>Whether the system can play films at all.</summary>
    internal static bool IsThere
    {
        get
        {
            try
            {
                return s_player.Value != null;
            }
            catch (Exception e) when (e is DllNotFoundException or VLCException)
            {
                return false;
            }
        }
    }

    /// <summary>Seconds since anything came from the player.</summary>
    internal double Silence => (Environment.TickCount64 - Volatile.Read(ref m_news)) / 1000.0;

    internal void Play()
    {
        m_news = Environment.TickCount64;
        Do(() =>
        {
            if (m_media?.Play() == false)
                End(MovieError.Unplayable, "the player refuses it");
        });
    }

    /// <summary>The task ends when the player has let go.</summary>
    internal Task Close()
    {
        Do(() =>
        {
            m_media?.Stop();
            m_media?.Dispose();
            m_media = null;
            GC.KeepAlive(m_callbacks);
        });
        return m_work;
    }

    /// <summary>In pixels; zero until it is known.</summary>
    internal Vector2 Size
    {
        get
        {
            lock (m_lock)
                return m_size;
        }
    }

    /// <summary>Whether it is over, and why.</summary>
    internal bool IsOver(out MovieError error, out string reason)
    {
        lock (m_lock)
        {
            (error, reason) = (m_error, m_reason);
            return m_ended;
        }
    }

    /// <summary>Puts a new picture into the texture, or into a new one of the right size.</summary>
    internal void Take(ref Texture? into)
    {
        lock (m_lock)
        {
            if (!m_fresh)
                return;
            m_fresh = false;
            if (into == null || into.Width != m_width || into.Height != m_height)
            {
                into.Free();
                into = new Texture(m_width, m_height) { Name = "Film" };
            }
            into.Write(0, 0, m_width, m_height, m_shown);
        }
    }

    /// <summary>Finds out the size; false when it is no film.</summary>
    private bool Examine(Media media, double patience)
    {
        var parsing = media.Parse(MediaParseOptions.ParseNetwork, (int)(patience * 1000));
        if (parsing.GetAwaiter().GetResult() != MediaParsedStatus.Done)
            return false;
        foreach (var track in media.Tracks)
        {
            if (track.TrackType != TrackType.Video || track.Data.Video is not { Width: > 0 and <= MOST, Height: > 0 and <= MOST } video)
                continue;
            lock (m_lock)
                m_size = new(video.Width, video.Height);
            return true;
        }
        return false;
    }

    private static LibVLC LoadPlayer()
    {
        // The library's name without its version belongs to its development package, which players don't have.
        NativeLibrary.SetDllImportResolver(typeof(LibVLC).Assembly, static (name, assembly, path) =>
            name == "libvlc" && NativeLibrary.TryLoad("libvlc.so.5", out nint library) ? library : 0);
        Core.Initialize();
        return new LibVLC("--quiet", "--no-video-title-show", "--no-xlib");
    }

    /// <summary>One after the other and beside the frames; a failure ends the film.</summary>
    private void Do(Action step) => m_work = m_work.ContinueWith(_ =>
    {
        try
        {
            step();
        }
        catch (Exception e) when (e is DllNotFoundException or VLCException)
        {
            End(MovieError.NoPlayer, "libvlc or its plug-ins are not installed");
        }
        catch (Exception e)
        {
            End(MovieError.Unplayable, e.Message);
        }
    }, TaskScheduler.Default);

    private void End(MovieError error, string reason)
    {
        lock (m_lock)
        {
            if (m_ended)
                return;
            (m_ended, m_error, m_reason) = (true, error, reason);
        }
    }

    private uint Format(ref nint self, nint chroma, ref uint width, ref uint height, ref uint pitch, ref uint lines)
    {
        // What is offered counts rows and columns that only fill up the last blocks.
        (width, height) = ((uint)m_size.X, (uint)m_size.Y);
        Marshal.Copy("RGBA"u8.ToArray(), 0, chroma, 4);
        pitch = width * 4;
        lines = height;
        lock (m_lock)
        {
            (m_width, m_height) = ((int)width, (int)height);
            m_written = GC.AllocateArray<byte>(checked(m_width * m_height * 4), pinned: true);
            m_shown = GC.AllocateArray<byte>(m_written.Length, pinned: true);
            m_fresh = false;
        }
        return 1;
    }

    private nint Begin(nint self, nint planes)
    {
        Marshal.WriteIntPtr(planes, Marshal.UnsafeAddrOfPinnedArrayElement(m_written, 0));
        return 0;
    }

    private void Show(nint self, nint picture)
    {
        lock (m_lock)
        {
            (m_written, m_shown) = (m_shown, m_written);
            m_fresh = true;
        }
        m_news = Environment.TickCount64;
    }

    private unsafe void Hear(nint self, nint samples, uint count, long due)
    {
        m_sound.Put(new ReadOnlySpan<short>((void*)samples, (int)count * 2), (due - s_player.Value.Clock) / 1e6);
        m_news = Environment.TickCount64;
    }
}
