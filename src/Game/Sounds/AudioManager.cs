/*
 * Boots the sound system, loads banks by category and drives the timeline controllers once a
 * frame. WhenCreated sets up the parameters, takes over the stored volumes and runs Boot, which
 * loads the built-in master bank. Initialize waits for that, reads the configuration into m_banks
 * and loads the Master category; only then does Initialized become true, which controllers check
 * before they register. Bank loading runs as a routine on this component, while the caller gets an
 * operation to wait on.
 */
using Corvane.ZEP.Core.Archives;

namespace Corvane.ZEP.Sounds;

/// <summary>All that is heard: which banks are loaded, how loud everything is, what plays, and the music of each state.</summary>
public sealed partial class AudioManager : Component
{
    // Its sounds are there from the first frame on.
    private const string MASTER_BANK = "Audio/Master.bytes", FIRST_MUSIC = "Audio/Lanterns.bytes";
    private const string CONFIGURATION = "AudioConfiguration", MUSICS = "bus:/musics", SOUND_DESIGN = "bus:/sound_design";

    private readonly Dictionary<AudioConfiguration.Category, BankState[]> m_banks = [];
    private readonly List<AudioTimelineController> m_audioTimelineControllers = [];
    private InitializationState m_initialization;
    /// <summary>
    /// True from WhenCreated until Boot ends. Together with Booted it tells Initialize whether to
    /// wait, go on or give up.
    /// </summary>
    private bool m_booting;

    private enum InitializationState
    {
        Waiting = 0,
        InitDone = 1,
        InitError = 2,
    }

    /// <summary>The sounds of the interface can be heard.</summary>
    public bool Booted { get; private set; }

    /// <summary>Banks can be loaded.</summary>
    public bool Initialized => m_initialization == InitializationState.InitDone;

    public float MasterVolume
    {
        get => SoundSystem.MasterVolume;
        set => SoundSystem.MasterVolume = value;
    }

    public float MusicVolume
    {
        get => SoundSystem.Bus(MUSICS).Volume;
        set => SoundSystem.Bus(MUSICS).Volume = value;
    }

    public float SoundVolume
    {
        get => SoundSystem.Bus(SOUND_DESIGN).Volume;
        set => SoundSystem.Bus(SOUND_DESIGN).Volume = value;
    }

    public bool MuteWhenInactive { get; set; }

    public bool Muted
    {
        get => SoundSystem.Muted;
        set => SoundSystem.Muted = value;
    }

    /// <summary>Finds out which banks there are, and loads those that every sound needs.</summary>
    /// <param name="languageCode">Of banks that exist once a language, only this one's are used.</param>
    public IEnumerator Initialize(string languageCode)
    {
        while (!Booted)
        {
            // Boot has ended without success, or was never started, so waiting would not end. In
            // the first case Boot has already set InitError.
            if (!m_booting)
                yield break;
            yield return null;
        }
        var archive = AssetBundleManager.LoadAssetBundle(AssetBundleUtility.AudioConfiguration);
        yield return archive;
        // A null archive counts as free of errors here, so the asset is still asked for. After an
        // error, loading stays null and the missing configuration leads to InitError below.
        var loading = archive?.Error == null ? AssetBundleManager.LoadAsset<AudioConfiguration>(AssetBundleUtility.AudioConfiguration, CONFIGURATION) : null;
        yield return loading;
        var configuration = loading?.GetAsset<AudioConfiguration>();
        if (configuration == null)
        {
            m_initialization = InitializationState.InitError;
            EngineLog.Error("[AudioManager] Failed to load the configuration.");
            yield break;
        }
        // On a second run, a category without a bank for the new language would otherwise keep its
        // old ones.
        m_banks.Clear();
        foreach (var banks in configuration.Banks.Where(b => b.IsFor(languageCode)).GroupBy(b => b.Category))
            m_banks[banks.Key] = [.. banks.Select(b => new BankState(b.Name, b.BundleName))];
        // Initialized comes after this, so it means that loading the master banks has ended, not
        // that each of them succeeded.
        yield return LoadBanks(AudioConfiguration.Category.Master);
        m_initialization = InitializationState.InitDone;
        EngineLog.Info("[AudioManager] Ready.");
    }

    /// <summary>What can't be loaded is told to the log; the operation ends in any case.</summary>
    public AsyncBankLoadOperation LoadBanks(AudioConfiguration.Category category) => Load(m_banks.GetValueOrDefault(category) ?? []);

    public AsyncBankLoadOperation LoadBank(AudioConfiguration.Category category, string name)
    {
        if (Find(category, name) is { } bank)
            return Load([bank]);
        EngineLog.Error($"[Audiomanager] Could not find bank named '{name}' in category '{category}'.");
        // An operation over no banks, so the caller can wait on the result without a null check.
        return Load([]);
    }

    public void UnloadBanks(AudioConfiguration.Category category)
    {
        foreach (var bank in m_banks.GetValueOrDefault(category) ?? [])
            bank.Unload();
    }

    public void UnloadBank(AudioConfiguration.Category category, string name) => Find(category, name)?.Unload();

    public void RegisterAudioTimelineController(AudioTimelineController controller) => m_audioTimelineControllers.Add(controller);

    public void UnregisterAudioTimelineController(AudioTimelineController controller) => m_audioTimelineControllers.Remove(controller);

    /// <summary>Behind the animations, so that a sound comes with its frame.</summary>
    protected override void LateFrame()
    {
        // Going down, a controller that unregisters itself moves only entries already visited.
        // With three, if the one at 1 leaves, the one from 2 moves to 1 and the loop goes on with
        // 0.
        for (int i = m_audioTimelineControllers.Count - 1; i >= 0; i--) // any of them may leave
        {
            var controller = m_audioTimelineControllers[i];
            // Controllers register before they have found what they follow, so some in the list
            // can't run yet.
            if (controller.Initialized)
                Errors.Catch(nameof(AudioTimelineController), controller.Run);
        }
    }

    protected override void WhenCreated()
    {
        ZepMain.AudioManager = this;
        SetupParameters();
        MasterVolume = PlayerPreferences.MasterVolume;
        MusicVolume = PlayerPreferences.MusicVolume;
        SoundVolume = PlayerPreferences.SoundVolume;
        MuteWhenInactive = PlayerPreferences.MuteWhenInactive;
        // Set before the routine starts, because Boot clears it at its end and Initialize would
        // take false for a failed boot.
        m_booting = true;
        Run(Boot());
    }

    protected override void WhenFocusChanged(bool focused)
    {
        if (MuteWhenInactive)
            Muted = !focused;
    }

    protected override void WhenDestroyed()
    {
        // Another manager may have taken the place already, and the end of this one must not clear
        // it.
        if (ReferenceEquals(ZepMain.AudioManager, this))
            ZepMain.AudioManager = null;
        AudioEvents.LetGo(m_music.Instance);
        AudioEvents.LetGo(m_ambience.Instance);
    }

    private IEnumerator Boot()
    {
        if (SoundSystem.LoadBuiltin(MASTER_BANK) is { } bank)
        {
            while (bank.State == Engine.BankState.Loading)
                yield return null;
            Booted = bank.State == Engine.BankState.Loaded;
        }
        m_booting = false;
        if (Booted)
        {
            EngineLog.Info("[AudioManager] Boot successful.");
        }
        else
        {
            m_initialization = InitializationState.InitError;
            EngineLog.Error("[AudioManager] Unable to load Master Bank.");
        }
        // Nothing here waits for this bank, and it is asked for even after a failed boot, so
        // Booted says nothing about it.
        SoundSystem.LoadBuiltin(FIRST_MUSIC);
    }

    private BankState? Find(AudioConfiguration.Category category, string name)
        => Array.Find(m_banks.GetValueOrDefault(category) ?? [], b => b.Name == name);

    private AsyncBankLoadOperation Load(BankState[] banks)
    {
        var operation = new AsyncBankLoadOperation(banks);
        if (!operation.IsDone)
            Run(operation.Load());
        return operation;
    }
}
