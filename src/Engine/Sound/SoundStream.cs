namespace Engine;

/// <summary>Sound that arrives while it is heard, as that of a film: stereo at the mixer's rate.</summary>
internal sealed class SoundStream
{
    private readonly Mixer m_mixer;
    private readonly float[] m_ring = new float[4 * Mixer.RATE]; // two seconds
    private int m_first, m_count;
    private float m_volume = 1, m_heard = 1;

    internal SoundStream(Mixer mixer)
    {
        m_mixer = mixer;
        lock (mixer)
            mixer.Streams.Add(this);
    }

    internal float Volume
    {
        get => m_volume;
        set
        {
            lock (m_mixer)
                m_volume = value;
        }
    }

    /// <summary>Adds 16-bit samples; what doesn't fit is lost.</summary>
    /// <param name="samples">Left and right in turn.</param>
    /// <param name="early">In how many seconds they are due, which counts when nothing waits before them.</param>
    internal void Put(ReadOnlySpan<short> samples, double early)
    {
        lock (m_mixer)
        {
            if (m_count == 0)
            {
                m_count = Math.Clamp((int)(early * Mixer.RATE), 0, Mixer.RATE) * 2;
                for (int i = 0; i < m_count; i++)
                    m_ring[(m_first + i) % m_ring.Length] = 0;
            }
            foreach (short sample in samples[..Math.Min(samples.Length, m_ring.Length - m_count)])
                m_ring[(m_first + m_count++) % m_ring.Length] = sample / 32768f;
        }
    }

    internal void Clear()
    {
        lock (m_mixer)
            m_count = 0;
    }

    internal void Leave()
    {
        lock (m_mixer)
            m_mixer.Streams.Remove(this);
    }

    /// <summary>Called by the mixer, which holds its lock.</summary>
    internal void Mix(Span<float> into, bool muted)
    {
        float target = muted ? 0 : m_volume, step = (target - m_heard) / into.Length;
        int count = Math.Min(into.Length, m_count);
        for (int i = 0; i < count; i++)
        {
            m_heard += step;
            into[i] += m_ring[m_first] * m_heard;
            m_first = (m_first + 1) % m_ring.Length;
        }
        m_count -= count;
        m_heard = target;
    }
}
