namespace Engine;

/// <summary>One playing of an event. The main thread steers it and the mixer reads it, both under the mixer's lock.</summary>
internal sealed class Voice(EventDefinition definition, Mixer mixer)
{
    private readonly float[] m_parameters = new float[definition.Parameters.Length];
    private readonly Track[] m_tracks = new Track[definition.Layers.Length];
    private Action? m_whenStopped;
    private Vector3? m_place;
    private float m_fade = 1, m_fadeStep;
    private bool m_fresh;

    internal EventDefinition Definition { get; } = definition;
    internal PlaybackState State { get; private set; } = PlaybackState.Stopped;
    internal bool Released { get; private set; }

    /// <summary>How far a snapshot has come into effect.</summary>
    internal float Strength => State == PlaybackState.Stopped ? 0 : m_fade;

    internal void Start()
    {
        lock (mixer)
        {
            for (int i = 0; i < m_tracks.Length; i++)
                m_tracks[i] = new Track { Sound = Pick(Definition.Layers[i].Sounds) };
            bool joins = State == PlaybackState.Stopped;
            State = PlaybackState.Playing;
            (m_fade, m_fadeStep) = Definition.IsSnapshot && Definition.Fade > 0 ? (0, 1 / Definition.Fade) : (1f, 0f);
            m_fresh = true;
            if (joins)
                mixer.Join(this);
        }
        SoundSystem.Tell(Definition.Path);
    }

    internal void Stop(bool fade)
    {
        lock (mixer)
        {
            if (State == PlaybackState.Stopped)
                return;
            State = PlaybackState.Stopping;

            // Even a sudden end takes some milliseconds, or it clicks.
            m_fadeStep = -1 / Math.Max(fade ? Definition.Fade : 0, 0.005f);
        }
    }

    internal void Release() => Released = true;

    internal void Place(Vector3 place)
    {
        lock (mixer)
            m_place = place;
    }

    internal void Set(int parameter, float value)
    {
        lock (mixer)
        {
            if ((uint)parameter < m_parameters.Length)
                m_parameters[parameter] = value;
        }
    }

    internal void WhenStopped(Action action)
    {
        lock (mixer)
            m_whenStopped += action;
    }

    /// <summary>Adds its sound to interleaved stereo samples; false when it has ended.</summary>
    internal bool Mix(Span<float> into, Vector3 listener, float busVolume)
    {
        float seconds = into.Length / 2f / Mixer.RATE;
        float from = m_fade;
        m_fade = Math.Clamp(m_fade + m_fadeStep * seconds, 0, 1);
        var (left, right) = Hear(listener);
        bool playing = Definition.IsSnapshot || Definition.Layers.Length == 0;
        for (int i = 0; i < m_tracks.Length; i++)
        {
            var layer = Definition.Layers[i];
            float volume = layer.Volume.At(m_parameters) * busVolume;
            ref var track = ref m_tracks[i];
            var (l, r) = (volume * left * m_fade, volume * right * m_fade);
            if (m_fresh)
                (track.Left, track.Right) = (volume * left * from, volume * right * from);
            playing |= track.Mix(into, l, r, layer.Pitch.At(m_parameters), Definition.Loops);
        }
        m_fresh = false;
        return playing && !(State == PlaybackState.Stopping && m_fade <= 0);
    }

    /// <summary>Called by the mixer when the voice has left it.</summary>
    internal void End()
    {
        State = PlaybackState.Stopped;
        if (m_whenStopped != null)
            MainThread.Post(m_whenStopped);
    }

    private SoundClip Pick(SoundClip[] sounds) => Definition.Picks switch
    {
        "random" => sounds[Chance.Between(0, sounds.Length)],
        "next" => sounds[Definition.Turn++ % sounds.Length],
        _ => sounds[0],
    };

    /// <summary>How loud it is in each ear.</summary>
    private (float Left, float Right) Hear(Vector3 listener)
    {
        if (Definition.Range is not { } range || m_place is not { } place)
            return (1, 1);
        float distance = Vector3.Distance(place, listener);
        float gain = Math.Clamp((range.Far - distance) / Math.Max(range.Far - range.Near, 0.001f), 0, 1);
        float side = Math.Clamp((place.X - listener.X) / Math.Max(range.Far, 0.001f), -0.7f, 0.7f);
        return (gain * MathF.Min(1, 1 - side), gain * MathF.Min(1, 1 + side));
    }

    /// <summary>A sound with the place where it is being read, the piece around it, and the loudness that it had last.</summary>
    private struct Track
    {
        internal SoundClip Sound;
        internal float Left, Right;
        private double m_at;
        private float[]? m_piece;
        private int m_first, m_count;

        /// <summary>Loudness moves evenly from its last value, so that no change is heard as a click.</summary>
        internal bool Mix(Span<float> into, float left, float right, float pitch, bool loops)
        {
            int count = into.Length / 2;
            double step = Math.Max(pitch, 0.01f) * Sound.Rate / Mixer.RATE;
            float l = Left, r = Right, stepLeft = (left - l) / count, stepRight = (right - r) / count;
            (Left, Right) = (left, right);
            if (l == 0 && r == 0 && left == 0 && right == 0)
                return Skip(count * step, loops);
            for (int i = 0; i < count; i++)
            {
                if (m_at >= Sound.Frames && !Skip(0, loops))
                    return false;
                int first = (int)m_at - m_first;
                if ((uint)first >= (uint)m_count)
                    first = Turn(loops);
                float part = (float)(m_at - (int)m_at);
                float a, b;
                if (Sound.Channels == 1)
                {
                    a = b = m_piece![first] + (m_piece[first + 1] - m_piece[first]) * part;
                }
                else
                {
                    a = m_piece![2 * first] + (m_piece[2 * first + 2] - m_piece[2 * first]) * part;
                    b = m_piece[2 * first + 1] + (m_piece[2 * first + 3] - m_piece[2 * first + 1]) * part;
                }
                into[2 * i] += a * l;
                into[2 * i + 1] += b * r;
                l += stepLeft;
                r += stepRight;
                m_at += step;
            }
            return true;
        }

        /// <summary>Goes on unheard; false at the end of a sound that doesn't loop.</summary>
        private bool Skip(double frames, bool loops)
        {
            m_at += frames;
            if (m_at < Sound.Frames)
                return true;
            if (!loops || Sound.Frames == 0)
                return false;
            m_at %= Sound.Frames;
            return true;
        }

        /// <summary>Unpacks the piece that is to be heard, and tells the place in it.</summary>
        private int Turn(bool loops)
        {
            m_piece ??= new float[(Sound.PieceFrames + 1) * Sound.Channels];
            int piece = (int)m_at / Sound.PieceFrames;
            m_first = piece * Sound.PieceFrames;
            m_count = Sound.Unpack(piece, loops, m_piece);
            return (int)m_at - m_first;
        }
    }
}
