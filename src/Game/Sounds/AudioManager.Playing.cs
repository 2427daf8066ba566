namespace Corvane.ZEP.Sounds;

public sealed partial class AudioManager
{
    private const string SNAPSHOT = "snapshot:/";

    // Steps, blows and coins often come together; added up they would drown all else.
    private const double SAME_MOMENT = 0.05;

    private readonly Dictionary<string, double> m_lastPlayed = [];

    /// <summary>Plays an event by its id or path, at an object's place or at the listener's. Invalid, with a warning, for an unknown one; also invalid
    /// when the same has only just begun, since it is heard once.</summary>
    /// <param name="asset">"event:/ui/click", or the event's id in braces; nothing for an empty text.</param>
    /// <param name="origin">What the sound comes from.</param>
    /// <param name="oneShot">It is given up at once and ends by itself.</param>
    public EventInstance PlayAsset(string asset, Transform? origin, bool oneShot)
    {
        if (asset.Length == 0)
            return default;
        if (Clock.Real - m_lastPlayed.GetValueOrDefault(asset, double.MinValue) < SAME_MOMENT)
            return default;
        var instance = SoundSystem.Create(asset);
        if (!instance.Loops)
            m_lastPlayed[asset] = Clock.Real;
        PlayEvent(instance, origin, oneShot);
        return instance;
    }

    public static void PlayEvent(EventInstance instance, Transform? origin, bool oneShot)
    {
        instance.Place(origin == null ? SoundSystem.Listener : origin.Position);
        instance.Start();
        if (oneShot)
            instance.Release();
    }

    /// <summary>Changes how a part of all sounds is heard until it is stopped.</summary>
    public EventInstance PlaySnapshot(string name)
    {
        if (name.Length == 0)
            return default;
        var instance = SoundSystem.Create(SNAPSHOT + name);
        instance.Start();
        return instance;
    }

    public static void StopSnapshot(EventInstance instance)
    {
        instance.Stop(fade: true);
        instance.Release();
    }

    /// <summary>How many there were.</summary>
    public int StopAllSnapshots(string name)
    {
        var playing = SoundSystem.Playing(SNAPSHOT + name);
        foreach (var instance in playing)
            StopSnapshot(instance);
        return playing.Length;
    }
}
