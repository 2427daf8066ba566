namespace Corvane.ZEP.Sounds;

/// <summary>Something on a template that makes a sound; the template says when.</summary>
public abstract partial class AbstractAudioEvent : Component
{
    /// <summary>The component has started.</summary>
    [Authored] public event Action? OnStart;

    [Callable] public abstract void Play();

    protected override void WhenStarted() => OnStart?.Invoke();
}

/// <summary>Plays a sound where its object is, or at the listener.</summary>
public abstract partial class PlacedAudioEvent : AbstractAudioEvent
{
    [Authored] protected string m_asset = "";
    [Authored] protected bool m_registerParameters;
    [Authored] protected bool m_removeSpatialization;

    protected EventInstance m_instance;

    protected void PlayHere(bool oneShot)
    {
        var played = AudioEvents.Play(m_asset, m_removeSpatialization ? null : Transform, oneShot, m_registerParameters);
        if (!oneShot)
            Keep(played);
    }

    /// <summary>The one kept before can't be reached any more.</summary>
    protected void Keep(EventInstance played)
    {
        AudioEvents.LetGo(m_instance);
        m_instance = played;
    }
}

public partial class AudioEvent : PlacedAudioEvent
{
    [Authored] protected bool m_oneShot = true;

    [Callable] public override void Play() => PlayHere(m_oneShot);

    protected override void WhenDestroyed() => AudioEvents.LetGo(m_instance);
}

/// <summary>Also sets a parameter of the sound, which the template or the caller gives.</summary>
public sealed partial class AudioEventParametered : AudioEvent
{
    [Authored] private string m_parameterName = "";
    [Authored] private float m_parameterValue;
    [Authored] private bool m_useParameteredEvent;

    [Callable]
    public override void Play()
    {
        if (!m_useParameteredEvent)
            PlayWith(m_parameterValue);
    }

    public void Play(float value)
    {
        if (m_useParameteredEvent)
            PlayWith(value);
    }

    /// <summary>For templates, which tell what they call by its name alone.</summary>
    [Callable] public void PlayValue(float value) => Play(value);

    private void PlayWith(float value)
    {
        var played = AudioEvents.Play(m_asset, m_removeSpatialization ? null : Transform, oneShot: false, m_registerParameters);
        int parameter = Enumerable.Range(0, played.ParameterCount).FirstOrDefault(i => played.ParameterName(i) == m_parameterName, -1);
        if (parameter >= 0)
            played.Set(parameter, value);
        else if (played.Valid && m_parameterName.Length > 0)
            EngineLog.Warning($"[AudioEventParametered] Could not set parameter '{m_parameterName}' for asset '{m_asset}': it has none of this name");
        if (m_oneShot)
            played.Release();
        else
            Keep(played);
    }
}

public sealed partial class AudioEventSimple : PlacedAudioEvent
{
    [Callable] public override void Play() => PlayHere(oneShot: false);
}

/// <summary>Plays until it is stopped.</summary>
public sealed partial class AudioEventLoop : PlacedAudioEvent
{
    /// <summary>Stops at once instead of fading out.</summary>
    [Authored] private bool m_stopsAtOnce;

    [Authored] public event Action? OnStop;

    public void Initialize(string asset, bool registerParameters, bool removeSpatialization, bool stopsAtOnce)
        => (m_asset, m_registerParameters, m_removeSpatialization, m_stopsAtOnce) = (asset, registerParameters, removeSpatialization, stopsAtOnce);

    [Callable] public override void Play() => PlayHere(oneShot: false);

    [Callable]
    public void Stop()
    {
        m_instance.Stop(fade: !m_stopsAtOnce);
        m_instance.Release();
        m_instance = default;
    }

    protected override void WhenDestroyed()
    {
        OnStop?.Invoke();
        AudioEvents.LetGo(m_instance);
    }
}

public sealed partial class AudioEventParameter : AbstractAudioEvent
{
    [Authored] private AudioParameterTarget? m_parameterTarget;

    [Callable] public override void Play() => AudioEvents.Update(m_parameterTarget);
}

/// <summary>Clips call it with the sound that belongs to their moment.</summary>
public sealed partial class AudioEventAnimation : Component
{
    [Authored] private bool m_removeSpatialization;

    [Callable] public void PlayAudio(string asset) => AudioEvents.Play(asset, m_removeSpatialization ? null : Transform, oneShot: true, registers: false);
}

/// <summary>Plays as long as it is enabled.</summary>
public sealed partial class AudioPlayWhileEnable : Component
{
    [Authored] private string m_asset = "";
    [Authored] private bool m_registerParameters;
    [Authored] private bool m_removeSpatialization;
    [Authored] private bool m_stopsAtOnce;

    private EventInstance m_instance;

    protected override void WhenEnabled()
        => m_instance = AudioEvents.Play(m_asset, m_removeSpatialization ? null : Transform, oneShot: false, m_registerParameters);

    protected override void WhenDisabled()
    {
        m_instance.Stop(fade: !m_stopsAtOnce);
        m_instance.Release();
    }
}

public sealed partial class AudioEventParameterWithDuration
{
    [Authored] public float DurationMin { get; private set; }
    [Authored] public float DurationMax { get; private set; }
    [Authored] public AudioParameterTarget? ParameterTarget { get; private set; }
}

/// <summary>Sets one value after another, round and round, each for a while that is left to chance.</summary>
public sealed partial class AudioEventParameterSequence : Component
{
    [Authored] private List<AudioEventParameterWithDuration> m_parameters = [];

    private double m_nextTime;
    private int m_index = -1;

    protected override void WhenCreated() => Next();

    protected override void EachFrame()
    {
        if (Clock.Real > m_nextTime)
            Next();
    }

    private void Next()
    {
        if (m_parameters.Count == 0)
        {
            this.Remove();
            return;
        }
        m_index = (m_index + 1) % m_parameters.Count;
        var step = m_parameters[m_index];
        AudioEvents.Update(step.ParameterTarget);
        m_nextTime = Clock.Real + Chance.Between(step.DurationMin, step.DurationMax);
    }
}

public enum EvolutiveBackgroundLevel
{
    LEVEL_0 = 0,
    LEVEL_1 = 1,
    LEVEL_2 = 2,
    LEVEL_3 = 3,
}

/// <summary>Lets the sounds follow a board's background as it grows.</summary>
public sealed partial class EvolutiveBackgroundAudioEvent : Component
{
    [Authored] private AudioParameterTarget? m_level1;
    [Authored] private AudioParameterTarget? m_level2;
    [Authored] private AudioParameterTarget? m_level3;

    public void SetLevel(EvolutiveBackgroundLevel level) => AudioEvents.Update(level switch
    {
        EvolutiveBackgroundLevel.LEVEL_0 => m_level1,
        EvolutiveBackgroundLevel.LEVEL_1 => m_level2,
        _ => m_level3,
    });

    protected override void WhenCreated() => SetLevel(EvolutiveBackgroundLevel.LEVEL_0);
}

/// <summary>What all these components share: without an audio manager they are silent.</summary>
internal static class AudioEvents
{
    internal static EventInstance Play(string asset, Transform? origin, bool oneShot, bool registers)
    {
        if (ZepMain.AudioManager == null)
            return default;
        var instance = ZepMain.AudioManager.PlayAsset(asset, origin, oneShot);
        if (registers)
            ZepMain.AudioManager.RegisterEventInstance(instance, useCallback: true);
        return instance;
    }

    /// <summary>A sound of the interface.</summary>
    internal static EventInstance PlayUISound(string asset, bool oneShot = true, bool registers = false)
        => ZepMain.AudioManager != null && ZepMain.AudioManager.Booted ? Play(asset, null, oneShot, registers) : default;

    /// <summary>It plays to its end. What has none is stopped, since nobody else could.</summary>
    internal static void LetGo(EventInstance instance)
    {
        if (instance.Loops)
            instance.Stop(fade: true);
        instance.Release();
    }

    internal static void Update(AudioParameterTarget? target)
    {
        if (target != null && ZepMain.AudioManager != null)
            ZepMain.AudioManager.UpdateParameterValue(target);
    }
}
