/*
 * Keeps one value for each defined parameter and passes its changes on to the sounds that use it.
 * SetupParameters fills two maps from the authored definitions: from the banks' names to links,
 * and from links to states. RegisterEventInstance looks up a sound's own parameter names in the
 * first and adds the sound as a listener to the states it finds. UpdateParameterValue then changes
 * a state, at once or by a tween, and the state's setter tells its listeners.
 */
namespace Corvane.ZEP.Sounds;

/// <summary>What sounds go by beside their own settings.</summary>
public enum AudioParameterLink
{
    Arena = 0,
    deck = 1,
    music_fade = 2,
    music_step = 3,
}

public sealed partial class AudioParameterDefinition
{
    [Authored] public AudioParameterLink Link { get; private set; }

    /// <summary>What the banks call it.</summary>
    [Authored] public string Name { get; private set; } = "";
    [Authored] public float DefaultValue { get; private set; }
}

/// <summary>A value to be set, at once or over some seconds.</summary>
public sealed partial class AudioParameterTarget
{
    [Authored] public AudioParameterLink Link { get; private set; }
    [Authored] public float Value { get; private set; }
    [Authored] public float Duration { get; private set; }
}

/// <summary>A parameter's value, and the sounds that follow it.</summary>
internal sealed class AudioParameterState(float defaultValue)
{
    /// <summary>
    /// The number is the parameter's index within that sound, which can differ from one sound to
    /// the next.
    /// </summary>
    private readonly Dictionary<EventInstance, int> m_listeners = [];
    private float m_value = defaultValue;

    internal int Tween { get; set; }

    internal float Value
    {
        get => m_value;
        set
        {
            if (m_value == value)
                return;
            m_value = value;
            foreach (var (instance, index) in m_listeners)
                instance.Set(index, value);
        }
    }

    internal void AddListener(EventInstance instance, int index)
    {
        m_listeners[instance] = index;
        // The setter reaches sounds only on a change, so a new one must be given the current value
        // here.
        instance.Set(index, m_value);
    }

    internal void RemoveListener(EventInstance instance) => m_listeners.Remove(instance);
}

public sealed partial class AudioManager
{
    [Authored] private List<AudioParameterDefinition> m_parameterDefinitions = [];

    private readonly Dictionary<string, AudioParameterLink> m_parameterNames = [];
    private readonly Dictionary<AudioParameterLink, AudioParameterState> m_parameterStates = [];

    /// <exception cref="KeyNotFoundException">The parameter isn't defined.</exception>
    public float GetParameterValue(AudioParameterLink link) => m_parameterStates[link].Value;

    public void UpdateParameterValue(AudioParameterTarget target) => UpdateParameterValue(target.Link, target.Value, target.Duration);

    /// <summary>
    /// A link without a definition throws, and a duration of 0 or less sets the value at once.
    /// </summary>
    public void UpdateParameterValue(AudioParameterLink link, float value, float duration = 0)
    {
        var state = m_parameterStates[link];
        // An earlier fade still running would go on writing its values over the new one. A fade
        // cut off at 0.4 leaves 0.4 as the start of the next.
        Tween.Cancel(state.Tween);
        if (duration > 0)
            state.Tween = Tween.Value(SceneObject, state.Value, value, duration, v => state.Value = v);
        else
            state.Value = value;
    }

    /// <summary>The sound follows the shared parameters that it knows.</summary>
    /// <param name="instance">The sound.</param>
    /// <param name="useCallback">It is forgotten when it ends; otherwise <see cref="ClearEventInstance"/> must be called.</param>
    public void RegisterEventInstance(EventInstance instance, bool useCallback)
    {
        if (instance.ParameterCount == 0)
            return;
        for (int i = 0; i < instance.ParameterCount; i++)
        {
            if (m_parameterNames.TryGetValue(instance.ParameterName(i), out var link))
                m_parameterStates[link].AddListener(instance, i);
        }
        if (useCallback)
            instance.WhenStopped(() => ClearEventInstance(instance));
    }

    /// <summary>
    /// Asks each state, since it isn't noted which ones a sound follows; where it isn't listed,
    /// nothing happens.
    /// </summary>
    public void ClearEventInstance(EventInstance instance)
    {
        foreach (var state in m_parameterStates.Values)
            state.RemoveListener(instance);
    }

    private void SetupParameters()
    {
        foreach (var definition in m_parameterDefinitions)
        {
            // Add throws on a name or link that is there already, so definitions must be unique in
            // both, and this can't run twice over the same ones.
            m_parameterNames.Add(definition.Name, definition.Link);
            m_parameterStates.Add(definition.Link, new(definition.DefaultValue));
        }
    }
}
