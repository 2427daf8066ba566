namespace Engine;

/// <summary>
/// A film from a file or a web address. Without the system's player for films, and after any error, it is finished, with one line in
/// the log.
/// </summary>
public sealed class Movie
{
    /// <summary>A film from which nothing comes for so many seconds has failed.</summary>
    private const double PATIENCE = 15;

    private static readonly List<Movie> s_open = [];

    private MovieDecoder? m_decoder;
    private SoundStream? m_sound;
    private Texture? m_picture;
    private MovieError m_error;
    private float m_volume = 1;
    private bool m_playing;

    /// <summary>It can be played, and its size is known.</summary>
    public bool Ready => Size != Vector2.Zero;

    /// <summary>It came to its end, or there is nothing to show.</summary>
    public bool Finished { get; private set; }

    public bool Failed => m_error != MovieError.None;

    /// <summary>0 when nothing went wrong.</summary>
    public int LastError => (int)m_error;

    /// <summary>In pixels.</summary>
    public Vector2 Size { get; private set; }

    /// <summary>Its own; the master volume doesn't count for films.</summary>
    public float Volume
    {
        get => m_volume;
        set
        {
            m_volume = value;
            if (m_sound != null)
                m_sound.Volume = value;
        }
    }

    /// <summary>The picture that is to be seen now.</summary>
    internal Texture? Picture => m_picture;

    /// <summary>Begins to load a film. Takes a full path or an address of the web or of a file.</summary>
    public void Open(string address)
    {
        Close();
        (Size, Finished, m_playing, m_error) = (Vector2.Zero, false, false, MovieError.None);
        if (!IsAddress(address))
        {
            Fail(MovieError.BadAddress, "neither a full path nor an address of the web");
            return;
        }
        m_sound = new SoundStream(SoundSystem.Mixer) { Volume = m_volume };
        m_decoder = new MovieDecoder(address, m_sound, PATIENCE);
        s_open.Add(this);
    }

    public void Play()
    {
        if (m_decoder == null || m_playing)
            return;
        m_playing = true;
        m_decoder.Play();
    }

    public void Close() => Leave();

    /// <summary>Waits for the player, which doesn't bear that the program ends under it.</summary>
    internal static void CloseAll()
    {
        while (s_open.Count > 0)
            s_open[^1].Leave().Wait(TimeSpan.FromSeconds(2));
    }

    /// <summary>The frame's step: new pictures go to the graphics card, and ends are noticed.</summary>
    internal static void StepAll()
    {
        foreach (var movie in s_open)
            movie.Step();
    }

    private Task Leave()
    {
        s_open.Remove(this);
        var closing = m_decoder?.Close() ?? Task.CompletedTask;
        m_sound?.Leave();
        m_picture.Free();
        (m_decoder, m_sound, m_picture) = (null, null, null);
        return closing;
    }

    private static bool IsAddress(string address)
        => Path.IsPathFullyQualified(address) || Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https" or "file";

    private void Step()
    {
        m_decoder!.Take(ref m_picture);
        Size = m_decoder.Size;
        if (Finished)
            return;
        if (m_decoder.IsOver(out var error, out string reason))
        {
            Finished = true;
            if (error != MovieError.None)
                Fail(error, reason);
        }
        else if ((m_playing || !Ready) && m_decoder.Silence > PATIENCE)
        {
            Fail(MovieError.Silence, "nothing comes any more");
        }
    }

    private void Fail(MovieError error, string reason)
    {
        Finished = true;
        m_error = error;
        EngineLog.Warning($"A film can't be shown: {reason}.");
    }
}

/// <summary>Shows a film in its rectangle, tinted by its colour; black until there is a picture.</summary>
public sealed partial class MovieImage : Graphic
{
    private Texture? m_shown;

    public Movie? Movie { get; set; }

    protected internal override Texture DrawnTexture => m_shown == null ? base.DrawnTexture : m_shown;

    protected internal override void LateFrame()
    {
        if (ReferenceEquals(m_shown, Movie?.Picture))
            return;
        m_shown = Movie?.Picture;
        Dirty(Dirt.Material | Dirt.Vertices);
    }

    protected override void Build(MeshBuilder into)
    {
        if (m_shown == null)
            into.AddQuad(Rectangle.Rect.Min, Rectangle.Rect.Max, Vector2.Zero, Vector2.One, new Colour(0, 0, 0, Colour.A));
        else
            base.Build(into);
    }
}
