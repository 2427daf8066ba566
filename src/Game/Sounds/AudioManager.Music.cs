namespace Corvane.ZEP.Sounds;

/// <summary>What is heard in a state of the game.</summary>
public sealed partial class Music
{
    [Authored] public string StateBehaviourName { get; private set; } = "";

    /// <summary>The name of a <see cref="MusicDefinition"/>; empty when the music goes on as it is.</summary>
    [Authored] public string Name { get; private set; } = "";
    [Authored] public List<AudioParameterTarget> ParamaterTargets { get; private set; } = [];
}

public sealed partial class MusicDefinition
{
    [Authored] public string Name { get; private set; } = "";

    /// <summary>A parameter chooses among the musics.</summary>
    [Authored] public bool Dynamic { get; private set; }
    [Authored] public AudioParameterLink Parameter { get; private set; }
    [Authored] public List<float> Values { get; private set; } = [];
    [Authored] public List<string> Musics { get; private set; } = [];
    [Authored] public List<string> Ambiences { get; private set; } = [];

    internal (string Music, string Ambience) GetAssets(AudioManager manager)
    {
        int index = Dynamic ? Values.IndexOf(manager.GetParameterValue(Parameter)) : 0;
        return (At(Musics), At(Ambiences));

        string At(List<string> assets) => index >= 0 && index < assets.Count ? assets[index] : "";
    }
}

public sealed partial class AudioManager
{
    [Authored] private List<Music> m_musics = [];
    [Authored] private List<MusicDefinition> m_musicDefinitions = [];

    private (string Asset, EventInstance Instance) m_music = ("", default), m_ambience = ("", default);

    internal EventInstance CurrentMusic => m_music.Instance;

    /// <summary>A state machine has entered a state of this name. States without music of their own leave everything as it is.</summary>
    public IEnumerator NotifyStateEnter(string stateName)
    {
        var music = m_initialization == InitializationState.InitError ? null : m_musics.Find(m => m.StateBehaviourName == stateName);
        if (music == null)
            yield break;
        var definition = m_musicDefinitions.Find(d => d.Name == music.Name);
        while (m_initialization == InitializationState.Waiting && !IsThere(definition))
            yield return Waitable.EndOfFrame;
        if (definition != null)
        {
            var (track, ambience) = definition.GetAssets(this);
            Switch(ref m_music, track);
            Switch(ref m_ambience, ambience);
        }
        foreach (var target in music.ParamaterTargets)
            UpdateParameterValue(target);
    }

    /// <summary>The music of the first screens doesn't wait for the archives.</summary>
    private bool IsThere(MusicDefinition? definition)
    {
        var (music, ambience) = definition?.GetAssets(this) ?? ("", "");
        return (music.Length == 0 || SoundSystem.Knows(music)) && (ambience.Length == 0 || SoundSystem.Knows(ambience));
    }

    /// <summary>The same music plays on; another one fades out first.</summary>
    private void Switch(ref (string Asset, EventInstance Instance) current, string asset)
    {
        if (current.Asset == asset)
            return;
        ClearEventInstance(current.Instance);
        current.Instance.Stop(fade: true);
        current.Instance.Release();
        current = (asset, asset.Length == 0 ? default : SoundSystem.Create(asset));
        RegisterEventInstance(current.Instance, useCallback: false);
        PlayEvent(current.Instance, null, oneShot: false);
    }
}
