namespace Engine;

/// <summary>A group of events with a common volume.</summary>
public sealed class Bus(string path)
{
    public string Path { get; } = path;
    public float Volume { get; set; } = 1;
}

/// <summary>Adds up everything that plays. Also the lock between the main thread and the one that feeds the loudspeakers.</summary>
internal sealed class Mixer
{
    internal const int RATE = 48000;

    /// <summary>All is a little softer than its file, since blows, voices and music come together.</summary>
    internal const float ROOM = 0.7f;

    /// <summary>Loudness is worked out anew after so many frames.</summary>
    private const int BLOCK = 256;

    private readonly List<Voice> m_voices = [];
    private readonly Dictionary<string, Bus> m_buses = [];
    private float m_master = 1;

    internal float MasterVolume { get; set; } = 1;
    internal bool Muted { get; set; }
    internal Vector3 Listener { get; set; }

    internal int Playing
    {
        get
        {
            lock (this)
                return m_voices.Count + Streams.Count;
        }
    }

    /// <summary>What is mixed past the master volume, since its own says it all. Locked like everything here.</summary>
    internal List<SoundStream> Streams { get; } = [];

    internal Bus Bus(string path)
    {
        lock (this)
            return m_buses.TryGetValue(path, out var bus) ? bus : m_buses[path] = new Bus(path);
    }

    internal EventInstance[] PlayingOf(string path)
    {
        lock (this)
            return [.. m_voices.Where(v => v.State == PlaybackState.Playing && v.Definition.Path == path).Select(static v => new EventInstance(v))];
    }

    internal void Join(Voice voice) => m_voices.Add(voice);

    /// <summary>Fills interleaved stereo samples with what is heard next.</summary>
    internal void Render(Span<float> into)
    {
        into.Clear();
        lock (this)
        {
            for (int at = 0; at < into.Length; at += 2 * BLOCK)
                RenderBlock(into.Slice(at, Math.Min(2 * BLOCK, into.Length - at)));
        }
    }

    private void RenderBlock(Span<float> into)
    {
        for (int i = 0; i < m_voices.Count; i++)
        {
            var voice = m_voices[i];
            if (voice.Mix(into, Listener, BusVolume(voice.Definition.Bus)))
                continue;
            m_voices.RemoveAt(i--);
            voice.End();
        }
        float target = Muted ? 0 : MasterVolume, step = (target - m_master) / (into.Length / 2);
        for (int i = 0; i < into.Length; i += 2)
        {
            m_master += step;
            into[i] *= m_master;
            into[i + 1] *= m_master;
        }
        m_master = target;
        foreach (var stream in Streams)
            stream.Mix(into, Muted);
        foreach (ref float sample in into)
            sample = Limit(ROOM * sample);
    }

    private float BusVolume(string path)
    {
        float volume = m_buses.TryGetValue("bus:/" + path, out var bus) ? bus.Volume : 1;
        foreach (var voice in m_voices)
        {
            if (voice.Definition.IsSnapshot && voice.Definition.Bus == path)
                volume *= 1 + (voice.Definition.BusVolume - 1) * voice.Strength;
        }
        return volume;
    }

    /// <summary>Leaves what is quiet as it is and bends loud peaks instead of cutting them.</summary>
    private static float Limit(float sample)
    {
        const float KNEE = 0.8f;
        float size = MathF.Abs(sample);
        return size <= KNEE ? sample : MathF.CopySign(KNEE + (1 - KNEE) * MathF.Tanh((size - KNEE) / (1 - KNEE)), sample);
    }
}
