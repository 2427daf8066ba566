namespace Corvane.ZEP.Sounds;

/// <summary>A sound at a moment of an animation.</summary>
public sealed partial class AudioTimelineEvent
{
    /// <summary>From 0, the start of the animation, to 1.</summary>
    [Authored] public float Position { get; private set; }

    /// <summary>As "event:/fight/hit"; nothing is heard without one.</summary>
    [Authored] public string AssetId { get; private set; } = "";

    /// <summary>The sound follows the shared parameters.</summary>
    [Authored] public bool RegisterParameters { get; private set; }

    /// <summary>It is heard at the listener's place.</summary>
    [Authored] public bool RemoveSpatialization { get; private set; }
}

/// <summary>The sounds of something that moves, for each of its animations.</summary>
public sealed partial class AudioTimelineData : DataAsset
{
    // The map, as it is stored: names, how many events each has, and all events one after the other.
    [Authored] private List<string> m_keys = [];
    [Authored] private List<int> m_valueCounts = [];
    [Authored] private List<AudioTimelineEvent> m_values = [];

    private readonly Dictionary<string, AudioTimelineEvent[]> m_events = [];

    /// <summary>In the order of their positions; null for an animation without sounds.</summary>
    public IReadOnlyList<AudioTimelineEvent>? GetEvents(string track) => m_events.GetValueOrDefault(track);

    protected override void AfterLoad()
    {
        m_events.Clear();
        int first = 0;
        foreach (var (key, count) in m_keys.Zip(m_valueCounts))
        {
            m_events[key] = [.. m_values.Skip(first).Take(count).OrderBy(static e => e.Position)];
            first += count;
        }
    }

    protected override void BeforeSave()
    {
        m_keys = [.. m_events.Keys];
        m_valueCounts = [.. m_events.Values.Select(static e => e.Length)];
        m_values = [.. m_events.Values.SelectMany(static e => e)];
    }
}
