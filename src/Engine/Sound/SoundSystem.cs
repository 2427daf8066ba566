using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Banks, events and buses. Without a loudspeaker all works, silent and in real time.</summary>
public static class SoundSystem
{
    private static readonly Dictionary<string, EventDefinition> s_events = [];
    private static readonly List<Bank> s_banks = [];
    private static Mixer s_mixer = new();
    private static Speaker? s_speaker;
    private static bool s_audible;
    private static float[] s_unheard = [];

    public static float MasterVolume
    {
        get => s_mixer.MasterVolume;
        set => s_mixer.MasterVolume = value;
    }

    public static bool Muted
    {
        get => s_mixer.Muted;
        set => s_mixer.Muted = value;
    }

    /// <summary>Tells the path of each event and snapshot that begins, on the main thread.</summary>
    public static event Action<string>? Began;

    /// <summary>Where sounds with a place are heard from.</summary>
    public static Vector3 Listener
    {
        get => s_mixer.Listener;
        set => s_mixer.Listener = value;
    }

    internal static Mixer Mixer => s_mixer;

    /// <summary>
    /// Loads a bank from an archive, which must stay open meanwhile; null when it has none of the name. It never blocks: the events can be created
    /// once the bank is loaded.
    /// </summary>
    public static Bank? Load(Archive archive, string asset) => archive.Find(asset) is { } open ? Load(open) : null;

    /// <summary>The same for one that ships with the program itself.</summary>
    public static Bank? LoadBuiltin(string asset) => Content.Own is { } archive ? Load(archive, asset) : null;

    internal static Bank Load(Func<Stream> open)
    {
        var bank = new Bank(open);
        s_banks.Add(bank);
        return bank;
    }

    /// <summary>Forgets a bank's events; what plays plays on.</summary>
    public static void Unload(Bank bank)
    {
        s_banks.Remove(bank);
        foreach (var definition in bank.Events)
        {
            if (s_events.GetValueOrDefault(definition.Path) == definition)
            {
                s_events.Remove(definition.Path);
                s_events.Remove(Bank.IdOf(definition.Path));
            }
        }
    }

    /// <summary>By path ("event:/ui/click", "snapshot:/quiet") or id in braces; an unknown one gives an invalid instance and a warning.</summary>
    public static EventInstance Create(string idOrPath)
    {
        Learn();
        if (s_events.TryGetValue(idOrPath, out var definition))
            return new(new Voice(definition, s_mixer));
        EngineLog.Warning($"No loaded bank knows the sound {idOrPath}.");
        return default;
    }

    /// <summary>Whether a loaded bank has the event or snapshot.</summary>
    public static bool Knows(string idOrPath)
    {
        Learn();
        return s_events.ContainsKey(idOrPath);
    }

    /// <summary>All that is playing of an event or snapshot, by its path.</summary>
    public static EventInstance[] Playing(string path) => s_mixer.PlayingOf(path);

    /// <summary>A group by its path, "bus:/musics".</summary>
    public static Bus Bus(string path) => s_mixer.Bus(path);

    internal static void Tell(string path) => Began?.Invoke(path);

    /// <summary>Opens the loudspeakers if the program is to be heard.</summary>
    internal static void Open(bool audible)
    {
        s_mixer = new Mixer();
        s_banks.Clear();
        s_events.Clear();
        s_audible = audible;
        Find(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK);
    }

    /// <summary>A device was plugged in. While there is no other one it is taken itself, since it isn't the system's usual one yet.</summary>
    internal static void Find(SDL_AudioDeviceID device) => s_speaker ??= s_audible ? Speaker.Open(s_mixer, device) : null;

    /// <summary>A device was pulled out. Only who plays on the system's usual one is moved to another by itself.</summary>
    internal static void Lose(SDL_AudioDeviceID device)
    {
        if (s_speaker?.Device != device)
            return;
        s_speaker.Dispose();
        s_speaker = null;
        Find(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK);
        // The system may not have chosen another usual one yet.
        using var others = SDL_GetAudioPlaybackDevices();
        for (int i = 0; i < (others?.Count ?? 0); i++)
            Find(others![i]);
    }

    /// <summary>The frame's step: without loudspeakers, time passes for the sounds all the same.</summary>
    internal static void Step()
    {
        if (s_speaker != null)
            return;
        int length = 2 * (int)(Math.Min(Clock.DeltaUnscaled, 1) * Mixer.RATE);
        if (s_mixer.Playing == 0 || length == 0)
            return;
        if (s_unheard.Length < length)
            s_unheard = new float[length];
        s_mixer.Render(s_unheard.AsSpan(0, length));
    }

    internal static void Close()
    {
        s_speaker?.Dispose();
        s_speaker = null;
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    /// <summary>Takes over the events of banks that have finished loading.</summary>
    private static void Learn()
    {
        foreach (var bank in s_banks)
        {
            if (bank.State != BankState.Loaded || bank.Known)
                continue;
            bank.Known = true;
            foreach (var definition in bank.Events)
            {
                s_events[definition.Path] = definition;
                s_events[Bank.IdOf(definition.Path)] = definition;
            }
        }
    }
}
