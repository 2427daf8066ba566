using System.Reflection;
using System.Text;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP;

/// <summary>
/// The settings of this machine and of the signed-in account. They are held in memory; <see cref="Save"/> writes them when something
/// changed.
/// </summary>
public static partial class PlayerPreferences
{
    public enum SpectatorMode
    {
        SPECTATOR_ENABLED = 0,
        SPECTATOR_DISABLED = 1,
        SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN = 2,
    }

    // Bits of the account's hints that are still to be shown.
    private const int SHOW_HELP_TOOLTIP = 1, SHOW_EXPAND_SPAWN_AREA = 2;

    private const string GUEST = "[GUEST]", MASK = "***";

    // Kept where all else is forgotten.
    private const string HAS_LEFT_HOME = "HasLeftHome";

    private static readonly List<Stored> s_global = [], s_ofAccount = [];

    private static readonly Stored<bool>
        s_gpgLoginDisable = Flag("GPGLogin"),
        s_isLoadingBundle = Flag("IsLoadingBundle"),
        s_hasFinishedTuto = Flag("HasFinishedTuto"),
        s_knowsHistory = Flag("KnowsHistory"),
        s_knowsWayHome = Flag("KnowsWayHome"),
        s_knowsBlows = Flag("KnowsBlows"),
        s_startInDebugMatch = Flag("StartInDebugMatch"),
        s_muteWhenInactive = Flag("MuteWhenInactive"),
        s_playgroundTooltipsEnabled = Flag("PlaygroundTooltipsEnabled", true),
        s_cardTooltipsEnabled = Flag("CardTooltipsEnabled", true),
        s_displayVideoOnStart = Flag("DisplayVideoOnStart", true),
        s_collectionCardListFullMode = Flag("CollectionCardListMode"),
        s_deckBuildingCardListFullMode = Flag("DeckBuildingCardListMode");

    private static readonly Stored<int>
        s_lastTutoStepOverride = Number("LastTutoStepOverride", 0),
        s_debugMatchGod = Number("DebugMatchGod", (int)God.Grask),
        s_vSyncCount = new(s_global, () => "VsyncCount", () => Displays.VSync, Prefs.Int, Prefs.Set),
        s_spectatorAllowed = Number("SpectatorAllowed", (int)SpectatorMode.SPECTATOR_ENABLED);

    private static readonly Stored<float>
        s_masterVolume = Volume("MasterVolume"),
        s_musicVolume = Volume("MusicVolume"),
        s_soundVolume = Volume("SoundVolume");

    private static readonly Stored<string>
        s_lastServer = Text("LastServer", ""),
        s_knownServers = Text("KnownServers", ""),
        s_lastLangCode = Text("LastLangCode", GetDefaultLangCode());

    private static readonly Stored<bool>
        s_useGuest = new(s_global, () => USE_GUEST + s_serverSuffix, () => true, ReadUseGuest, SetBool),
        s_rememberPassword = new(s_global, () => REMEMBER_PASSWORD + s_serverSuffix, () => false, ReadRememberPassword, SetBool);

    // Who the player is belongs to one server, and no other may hear of it.
    private static readonly Stored<string>
        s_lastLogin = TextOfServer("LastLogin"),
        s_guestLogin = TextOfServer("GuestLogin"),
        s_guestNickname = TextOfServer("GuestNickname"),
        s_upgradeLogin = TextOfServer("UpgradeLogin");

    // A password is only kept beyond the run when the player wants that; a guest has no other way back to the account.
    private static readonly Password
        s_lastPassword = new("LastPassword", () => RememberPassword),
        s_guestPassword = new("GuestPassword", () => true),
        s_upgradePassword = new("UpgradePassword", () => true);

    private static readonly Stored<int> s_tutorialState
        = OfAccount(() => TutorialStateKey, () => SHOW_HELP_TOOLTIP | SHOW_EXPAND_SPAWN_AREA, Prefs.Int, Prefs.Set);

    private static readonly Stored<string> s_lastSeenNewsDate
        = OfAccount(() => LastSeenNewsDateKey, () => DateTime.MinValue.ToString("d", CultureInfo.InvariantCulture), Prefs.Text, Prefs.Set);

    private static readonly Stored<int> s_lastDungeonRoom = OfAccount(() => PlayerPrefixKey + "_LastDungeonRoom", () => 0, Prefs.Int, Prefs.Set);

    private static readonly Stored<int> s_begunLesson = OfAccount(() => PlayerPrefixKey + "_BegunLesson", () => 0, Prefs.Int, Prefs.Set);

    private static readonly Stored<bool> s_hasVoted = OfAccount(() => HasVotedKey, () => false, GetBool, SetBool);

    private static bool s_dirty;

    public static bool IsLoaded { get; private set; }

    /// <summary>Sign in with what is stored, without asking; for this run only.</summary>
    public static bool AutoLogin { get; set; }

    /// <summary>The language of a player who has chosen none.</summary>
    public static string DefaultLangCode => GetDefaultLangCode();

    public static bool GPGLoginDisable { get => s_gpgLoginDisable.Value; set => s_gpgLoginDisable.Value = value; }
    public static bool IsLoadingBundle { get => s_isLoadingBundle.Value; set => s_isLoadingBundle.Value = value; }

    /// <summary>An account on this machine once finished the tutorial.</summary>
    public static bool HasFinishedTuto { get => s_hasFinishedTuto.Value; set => s_hasFinishedTuto.Value = value; }
    public static int LastTutoStepOverride { get => s_lastTutoStepOverride.Value; set => s_lastTutoStepOverride.Value = value; }
    public static bool KnowsHistory { get => s_knowsHistory.Value; set => s_knowsHistory.Value = value; }
    public static bool KnowsWayHome { get => s_knowsWayHome.Value; set => s_knowsWayHome.Value = value; }
    public static bool KnowsBlows { get => s_knowsBlows.Value; set => s_knowsBlows.Value = value; }
    public static bool StartInDebugMatch { get => s_startInDebugMatch.Value; set => s_startInDebugMatch.Value = value; }
    public static God DebugMatchGod { get => (God)s_debugMatchGod.Value; set => s_debugMatchGod.Value = (int)value; }
    public static string LastServer { get => s_lastServer.Value; set => s_lastServer.Value = value; }
    public static string LastLogin { get => s_lastLogin.Value; set => s_lastLogin.Value = value; }
    public static string LastPassword { get => s_lastPassword.Value; set => s_lastPassword.Value = value; }
    public static string GuestLogin { get => s_guestLogin.Value; set => s_guestLogin.Value = value; }

    /// <summary>What the guest is called; empty before there is a name.</summary>
    public static string GuestNickname { get => s_guestNickname.Value; set => s_guestNickname.Value = value; }
    public static string GuestPassword { get => s_guestPassword.Value; set => s_guestPassword.Value = value; }
    public static bool RememberPassword { get => s_rememberPassword.Value; set => s_rememberPassword.Value = value; }
    public static string LastLangCode { get => s_lastLangCode.Value; set => s_lastLangCode.Value = value; }

    /// <summary>Sign in with the guest account rather than with the last one.</summary>
    public static bool UseGuest { get => s_useGuest.Value; set => s_useGuest.Value = value; }
    public static int VSyncCount { get => s_vSyncCount.Value; set => s_vSyncCount.Value = value; }
    public static float MasterVolume { get => s_masterVolume.Value; set => s_masterVolume.Value = value; }
    public static float MusicVolume { get => s_musicVolume.Value; set => s_musicVolume.Value = value; }
    public static float SoundVolume { get => s_soundVolume.Value; set => s_soundVolume.Value = value; }
    public static bool MuteWhenInactive { get => s_muteWhenInactive.Value; set => s_muteWhenInactive.Value = value; }
    public static bool PlaygroundTooltipsEnabled { get => s_playgroundTooltipsEnabled.Value; set => s_playgroundTooltipsEnabled.Value = value; }
    public static bool CardTooltipsEnabled { get => s_cardTooltipsEnabled.Value; set => s_cardTooltipsEnabled.Value = value; }
    public static SpectatorMode SpectatorAllowed { get => (SpectatorMode)s_spectatorAllowed.Value; set => s_spectatorAllowed.Value = (int)value; }
    public static bool DisplayVideoOnStart { get => s_displayVideoOnStart.Value; set => s_displayVideoOnStart.Value = value; }
    public static bool CollectionCardListFullMode { get => s_collectionCardListFullMode.Value; set => s_collectionCardListFullMode.Value = value; }
    public static bool DeckBuildingCardListFullMode { get => s_deckBuildingCardListFullMode.Value; set => s_deckBuildingCardListFullMode.Value = value; }

    public static bool ShowHelpTooltip { get => HasHint(SHOW_HELP_TOOLTIP); set => SetHint(SHOW_HELP_TOOLTIP, value); }
    public static bool TutoShowExpandSpawnArea { get => HasHint(SHOW_EXPAND_SPAWN_AREA); set => SetHint(SHOW_EXPAND_SPAWN_AREA, value); }
    public static string LastSeenNewsDate { get => s_lastSeenNewsDate.Value; set => s_lastSeenNewsDate.Value = value; }

    /// <summary>Where the player last fought in a dungeon; 0 for nowhere.</summary>
    public static int LastDungeonRoom { get => s_lastDungeonRoom.Value; set => s_lastDungeonRoom.Value = value; }

    /// <summary>Where the player was last taught; 0 for nowhere.</summary>
    public static int BegunLesson { get => s_begunLesson.Value; set => s_begunLesson.Value = value; }

    /// <summary>The player has answered whether to rate the game.</summary>
    public static bool HasVoted { get => s_hasVoted.Value; set => s_hasVoted.Value = value; }

    public static bool IsGuest => IsGuestLogin(GuestLogin);

    /// <summary>The server has refused the guest in this run. He may still be known there later.</summary>
    public static bool IsGuestRefused { get; set; }

    /// <summary>The program's own server still has to hear that nobody is at home there any more.</summary>
    public static bool HasLeftHome
    {
        get => GetBool(HAS_LEFT_HOME, false);
        set
        {
            SetBool(HAS_LEFT_HOME, value);
            Prefs.Save();
        }
    }

    /// <summary>The number of the signed-in account among these settings.</summary>
    internal static long? PlayerHash { private get; set; }

    /// <summary>What the keys of the signed-in account begin with.</summary>
    public static string PlayerPrefixKey
        => PlayerHash is { } hash ? hash.ToString(CultureInfo.InvariantCulture) : nameof(PlayerPrefixKey);

    public static string TutorialStateKey => PlayerPrefixKey + "_TutorialState";
    public static string LastSeenNewsDateKey => PlayerPrefixKey + "_LastSeenNewsDate";
    public static string HasVotedKey => PlayerPrefixKey + "_HasVoted";

    public static bool IsGuestLogin(string login) => login.Contains(GUEST, StringComparison.Ordinal);

    /// <summary>What <see cref="HasFinishedTuto"/> says, also before the preferences are loaded.</summary>
    public static bool ReadHasFinishedTuto()
    {
        s_hasFinishedTuto.Load();
        return HasFinishedTuto;
    }

    /// <summary>Reads all that doesn't belong to an account. What was changed and not saved is lost.</summary>
    public static void Load()
    {
        if (IsLoaded)
            Log.Warning("[PlayerPreferences] Tried to load player preferences while preferences were already loaded, all unsaved changes will be lost.");
        AutoLogin = true;
        s_serverSuffix = "";
        foreach (var stored in s_global)
            stored.Load();
        s_dirty = false;
        Displays.VSync = VSyncCount;
        UpdateQualitySettings();
        IsLoaded = true;
        MoveToGuest();
    }

    /// <summary>The guest asks to become this account. Until the server answers, nobody knows which of the two there is.</summary>
    public static void BeginUpgrade(string login, string password)
    {
        (s_upgradeLogin.Value, s_upgradePassword.Value) = (login, password);
        Save();
    }

    /// <summary>The server has answered.</summary>
    public static void EndUpgrade() => BeginUpgrade("", "");

    /// <summary>The guest is gone: if he asked to become an account, he is that one now. False if he didn't.</summary>
    public static bool TakeUpgrade()
    {
        if (s_upgradeLogin.Value.Length == 0)
            return false;
        BecomeAccount(s_upgradeLogin.Value, s_upgradePassword.Value);
        return true;
    }

    /// <summary>The next sign-in uses this account, which the guest has become.</summary>
    public static void BecomeAccount(string login, string password)
    {
        RememberPassword = true;
        (LastLogin, LastPassword) = (login, password);
        ForgetGuest();
        UseGuest = false;
        EndUpgrade();
    }

    /// <summary>The guest's password is at hand. One that couldn't be read at the start is looked for again.</summary>
    public static bool FindGuestPassword()
    {
        if (GuestPassword.Length == 0)
        {
            Secrets.Reopen();
            s_guestPassword.Load();
            s_upgradePassword.Load(); // he may be an account already
        }
        return GuestPassword.Length > 0;
    }

    public static void ForgetGuest()
    {
        GuestLogin = GuestNickname = GuestPassword = "";
        IsGuestRefused = false;
    }

    /// <summary>The server knows who plays here as a guest, whatever is remembered of him.</summary>
    public static void MeetGuest(string login, string nickname)
    {
        if (!IsLoaded || GuestLogin == login)
            return;
        // Where nothing is remembered, somebody else may sit here today: he is asked.
        AutoLogin &= GuestLogin.Length > 0 || !UseGuest;
        (GuestLogin, GuestNickname) = (login, nickname);
        Save();
    }

    /// <summary>Reads what belongs to the signed-in account.</summary>
    public static void LoadPlayerPrefs()
    {
        foreach (var stored in s_ofAccount)
            stored.Load();
    }

    /// <summary>Writes everything, if anything changed. What can't be written, as on a full disk, is tried again with the next call.</summary>
    public static void Save()
    {
        if (!s_dirty)
            return;
        if (!IsLoaded)
            Log.Warning("[PlayerPreferences] Tried to save while preferences were not loaded, data will be overriden.");
        s_dirty = false;
        foreach (var stored in s_global)
            stored.Save();
        // Before an account's own are read there is nothing to write for it.
        foreach (var stored in s_ofAccount.Where(s => s.IsLoaded))
            stored.Save();
        s_dirty |= !Prefs.Save();
    }

    /// <summary>Empties the store, passwords included. What is in memory stays, and is only written after the next change.</summary>
    public static void DeleteAll()
    {
        s_knownServers.Load();
        string[] suffixes = ["", .. ReadKnownServers().Select(static s => s.Suffix)];
        Prefs.DeleteAll();
        Prefs.Save();
        foreach (var password in new[] { s_lastPassword, s_guestPassword, s_upgradePassword })
            password.Forget(suffixes);
        s_dirty = false;
    }

    /// <summary>The same for a player who wants to begin anew, or to give his computer away.</summary>
    /// <param name="atHome">He says so on the program's own server; elsewhere he may only be a guest of today.</param>
    public static void ForgetAll(bool atHome)
    {
        bool hasLeft = HasLeftHome || atHome;
        DeleteAll();
        HasLeftHome = hasLeft;
    }

    /// <summary>Gives up a chosen language that doesn't work; false when there is no other left to try.</summary>
    public static bool NotifyBadLanguageCode()
    {
        if (LastLangCode == DefaultLangCode)
            return false;
        LastLangCode = DefaultLangCode;
        Save();
        return true;
    }

    public static string GetDefaultLangCode() => Platform.Language switch
    {
        "fr" => "FR",
        "ru" => "RU",
        "pt" => "BR",
        "es" => "ES",
        _ => "EN",
    };

    public static bool GetBool(string key, bool otherwise) => Prefs.Int(key, otherwise ? 1 : 0) != 0;

    public static void SetBool(string key, bool value) => Prefs.Set(key, value ? 1 : 0);

    /// <summary>A line for each setting, without passwords.</summary>
    public static string LogProperties()
    {
        var lines = new StringBuilder();
        foreach (var property in typeof(PlayerPreferences).GetProperties(BindingFlags.Public | BindingFlags.Static))
        {
            object? value = property.Name is nameof(LastPassword) or nameof(GuestPassword) ? MASK : property.GetValue(null);
            if (value is DeckIdentifier deck)
                value = deck.DeckId;
            lines.Append(CultureInfo.InvariantCulture, $"{property.Name} : {value ?? "null"}\n");
        }
        return lines.ToString();
    }

    private static Stored<bool> Flag(string key, bool otherwise = false) => new(s_global, () => key, () => otherwise, GetBool, SetBool);

    private static Stored<int> Number(string key, int otherwise) => new(s_global, () => key, () => otherwise, Prefs.Int, Prefs.Set);

    private static Stored<float> Volume(string key) => new(s_global, () => key, () => 1, Prefs.Float, Prefs.Set);

    private static Stored<string> Text(string key, string otherwise) => new(s_global, () => key, () => otherwise, Prefs.Text, Prefs.Set);

    private static Stored<string> TextOfServer(string key) => new(s_global, () => key + s_serverSuffix, () => "", Prefs.Text, Prefs.Set);

    // Each server numbers its accounts from the start.
    private static Stored<T> OfAccount<T>(Func<string> key, Func<T> otherwise, Func<string, T, T> read, Action<string, T> write)
        => new(s_ofAccount, () => key() + s_serverSuffix, otherwise, read, write);

    private static bool HasHint(int bit) => s_tutorialState.IsLoaded && (s_tutorialState.Value & bit) != 0;

    private static void SetHint(int bit, bool shown) => s_tutorialState.Value = shown ? s_tutorialState.Value | bit : s_tutorialState.Value & ~bit;

    /// <summary>A guest's login has a place of its own, so that signing in with an account doesn't lose it. It never takes another guest's.</summary>
    private static void MoveToGuest()
    {
        if (!IsGuestLogin(LastLogin) || LastPassword.Length == 0 || GuestLogin.Length > 0)
            return;
        (GuestLogin, GuestPassword) = (LastLogin, LastPassword);
        LastLogin = LastPassword = "";
        UseGuest = true;
        Save();
    }

    private abstract class Stored
    {
        protected Stored(List<Stored> among) => among.Add(this);

        public bool IsLoaded { get; protected set; }

        public abstract void Load();
        public abstract void Save();
    }

    /// <summary>A setting under a key, which for an account's settings changes with the account.</summary>
    private sealed class Stored<T>(List<Stored> among, Func<string> key, Func<T> otherwise, Func<string, T, T> read, Action<string, T> write) : Stored(among)
    {
        private T m_value = otherwise();

        // Changes of one account must not land in the next one's settings.
        private string m_key = "";

        public T Value
        {
            get => m_value;
            set
            {
                if (EqualityComparer<T>.Default.Equals(m_value, value))
                    return;
                m_value = value;
                s_dirty = true;
            }
        }

        public override void Load()
        {
            m_key = key();
            m_value = read(m_key, otherwise());
            IsLoaded = true;
        }

        public override void Save() => write(IsLoaded ? m_key : key(), m_value);
    }

    /// <summary>Lies in the system's secret store, and only there.</summary>
    private sealed class Password(string key, Func<bool> isRemembered) : Stored(s_global)
    {
        private string m_value = "", m_kept = "";

        // Of the server that it was read for.
        private string m_key = "";

        public string Value
        {
            get => m_value;
            set
            {
                if (m_value == value)
                    return;
                m_value = value;
                s_dirty = true;
            }
        }

        public override void Load()
        {
            m_key = key + s_serverSuffix;
            m_value = m_kept = Secrets.Get(m_key) ?? "";
            IsLoaded = true;
        }

        public override void Save()
        {
            string kept = isRemembered() ? m_value : "";
            if (kept == m_kept)
                return;
            if (Secrets.Set(IsLoaded ? m_key : key + s_serverSuffix, kept.Length == 0 ? null : kept))
                m_kept = kept;
            else
                s_dirty = true;
        }

        public void Forget(IEnumerable<string> suffixes)
        {
            foreach (string suffix in suffixes)
                Secrets.Set(key + suffix, null);
            m_kept = "";
        }
    }
}
