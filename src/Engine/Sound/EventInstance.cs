namespace Engine;

public enum PlaybackState
{
    Playing,
    Stopping,
    Stopped,
}

/// <summary>A handle on one playing of an event or snapshot; the default is invalid, and every call on it does nothing.</summary>
public readonly record struct EventInstance
{
    private readonly Voice? m_voice;

    internal EventInstance(Voice voice) => m_voice = voice;

    public bool Valid => m_voice is { Released: false } || State != PlaybackState.Stopped;

    public PlaybackState State => m_voice?.State ?? PlaybackState.Stopped;

    /// <summary>Plays until it is stopped.</summary>
    public bool Loops => m_voice?.Definition.Loops == true;

    public int ParameterCount => m_voice?.Definition.Parameters.Length ?? 0;

    public string ParameterName(int i) => m_voice!.Definition.Parameters[i];

    public void Place(Vector3 p) => m_voice?.Place(p);

    public void Start() => m_voice?.Start();

    /// <summary>At once, or fading out as the event says.</summary>
    public void Stop(bool fade) => m_voice?.Stop(fade);

    /// <summary>Gives the instance up; what plays plays to its end.</summary>
    public void Release() => m_voice?.Release();

    public void Set(int i, float v) => m_voice?.Set(i, v);

    /// <summary>Called on the main thread, in a later frame, each time that the sound has ended.</summary>
    public void WhenStopped(Action a) => m_voice?.WhenStopped(a);
}
