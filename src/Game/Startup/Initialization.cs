/*
 * Brings in the game data in two overlapping routines. LoadAhead starts LoadData in the background
 * and has to be called before Load, which waits for that routine, adds what is left and calls
 * finished. Both depend on m_isAwaited: until Load sets it, a failure is only kept in m_failure;
 * afterwards it is shown at once. Within LoadData, Hold, Use and Expect note archives in m_handled
 * and move the progress on, so that LoadRest can take whatever no earlier step named. After a
 * failure, HasFailed makes the later steps return without opening more.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Startup;

/// <summary>
/// Loads the game data, archive by archive: most of it while the player is asked who plays, the rest while the intro shows how far it is.
/// The first thing that can't be had ends it: the player is told once he waits, and can only quit.
/// </summary>
internal sealed class Initialization(GameSingleton game)
{
    private const string GOD = "ui/gods/";

    // The form that asks comes first, and moves in.
    private const double SECONDS_BEFORE_AHEAD = 0.7;

    // These stay open for the whole run; of all others only the data is kept.
    private static readonly string[] s_heldFamilies = ["cards", "gods"];

    private readonly FirstSteps m_steps = new();
    /// <summary>
    /// Archives already opened or checked, by name; LoadRest skips them.
    /// </summary>
    private readonly HashSet<string> m_handled = [];
    private int m_bundleCount = 1, m_loadedBundleCount;
    private Action<float, string>? m_onProgress;
    private Routine m_loading;
    /// <summary>
    /// The first failure from before anyone waited; LoadAll tells it.
    /// </summary>
    private (i18nBootKey Key, int Code)? m_failure;
    private bool m_isAwaited, m_isTold, m_isDone;

    /// <summary>Only what needs the signed-in player is missing.</summary>
    public bool IsDataThere { get; private set; }

    private bool HasFailed => m_isTold || m_failure != null;

    public Routine LoadAhead() => m_loading = game.Run(LoadData());

    /// <summary>
    /// Calls finished only after success; otherwise it ends once the player has been told.
    /// onProgress may be null, and then no progress is reported.
    /// </summary>
    public IEnumerator Load(Action<float, string>? onProgress, Action finished)
    {
        PlayerPreferences.OverrideVSync(0);
        PlayerPreferences.IsLoadingBundle = true;
        PlayerPreferences.Save();
        (m_onProgress, m_isAwaited) = (onProgress, true);
        try
        {
            yield return Routine.Safe(LoadAll());
        }
        finally
        {
            PlayerPreferences.RestoreVSync();
        }
        if (!m_isDone)
        {
            // This catches an end nobody has explained yet, such as LoadData broken off by an
            // exception: it no longer runs, IsDataThere is false and no failure was noted.
            if (!m_isTold)
                Fail(i18nBootKey.MSG_DATA_ERROR, "[Initialization] The game data can't be loaded.");
            yield break;
        }
        m_onProgress = null; // it would keep the intro and its pictures in memory
        PlayerPreferences.IsLoadingBundle = false;
        PlayerPreferences.Save();
        finished();
        // The options that are open meanwhile keep theirs.
        foreach (var label in Scene.All<VersionLabel>().Where(static l => l.SceneObject.Above<ScreenBase>() == null))
            label.SceneObject.Destroy();
        ActionsDelaying.WhenDataLoaded.StopDelaying();
    }

    private IEnumerator LoadAll()
    {
        // Only now it is certain on which server.
        if (!IsVersionCurrent())
            yield break;
        // Archives handled ahead had no listener, so their progress is repeated now. With three of
        // them this reports 0, 1 and 2, and LoadData goes on with 3.
        for (int i = 0; i < m_loadedBundleCount; i++)
            Report(i);
        while (m_loading.Running)
            yield return null;
        // Matches only if a failure was kept from before the wait; later ones have been told by
        // Fail.
        if (m_failure is var (key, code))
            Tell(key, code);
        if (!IsDataThere)
            yield break;
        yield return game.FollowBootLanguage();
        yield return Finish();
        m_isDone = true;
    }

    private IEnumerator LoadData()
    {
        // Ends early when Load is called: if that happens after 0.2 seconds, loading begins then
        // and not at 0.7.
        for (double begun = Clock.Now; !m_isAwaited && Clock.Now < begun + SECONDS_BEFORE_AHEAD;)
            yield return null;
        // The order matters: OpenArchives makes the list of archives and the main language
        // available, and LoadRest must be last since it takes what the others have left.
        foreach (var step in new Func<IEnumerator>[] { OpenArchives, LoadDictionaries, LoadGodScreens, LoadRest })
        {
            yield return step();
            if (HasFailed)
                yield break;
        }
        // Needs the language that OpenArchives loaded. Audio that can't be initialized is no
        // failure here: IsDataThere is set all the same.
        if (ZepMain.AudioManager != null)
            yield return Routine.Safe(LoadBanks(ZepMain.AudioManager));
        IsDataThere = true;
    }

    private bool IsVersionCurrent()
    {
        if (GameSingleton.CurrentServerInfo is not { } server)
        {
            Fail(i18nBootKey.SERVER_NOT_READY, "[Initialization] No server selected. Please set CurrentServerInfo.");
            return false;
        }
        if (string.IsNullOrEmpty(server.CurrentOnlineVersion))
            EngineLog.Warning("[Initialization] No CurrentOnlineVersion");
        if (!server.WantsOtherVersion)
            return true;
        EngineLog.Error($"[Initialization] Client is out of date and needs to be updated to '{server.CurrentOnlineVersion}'");
        // Set by hand, since this message doesn't go through Tell; otherwise Load would add a
        // second one.
        m_isTold = true;
        GameSingleton.HandleOutOfDateClientError();
        return false;
    }

    private IEnumerator OpenArchives()
    {
        var opening = AssetBundleManager.Initialize();
        yield return opening;
        if (!AssetBundleManager.Initialized)
        {
            Fail(i18nBootKey.MSG_BNDLMNGR_INIT_ERROR, "[Initialization] Failed to initialize AssetBundleManager.", opening?.ErrorCode ?? 0);
            yield break;
        }
        m_bundleCount = AssetBundleManager.GetBundleNames()!.Count;
        yield return Hold(AssetBundleUtility.BinBundleName, loadDependencies: true);
        string own = AssetBundleUtility.GetLanguageBundleName(game.BootLanguage!.Code);
        // Languages that aren't in use are only checked for existence. The one in use is left out,
        // as LoadMainLanguage loads it below, which is also why it has to be noted and counted by
        // hand.
        foreach (string language in AssetBundleManager.GetBundleNames()!.Where(n => n != own && n.StartsWith(AssetBundleUtility.LanguageBundlePrefix, StringComparison.Ordinal)))
            Expect(language);
        if (HasFailed)
            yield break;
        m_handled.Add(own);
        Notify();
        yield return game.LoadMainLanguage(game.BootLanguage!.Code);
        if (game.Language == null)
            Fail(i18nBootKey.MSG_LANG_ERROR, "[Initialization] Could not find LanguageData.");
    }

    private IEnumerator LoadDictionaries()
    {
        // LoadQuests fills these three and LoadDeckConfiguration reads them, so the quest archive
        // has to come before the one with the factories; so do the cards, which go into the
        // catalogue. No check is needed between the calls: after a failure Use returns at once.
        OfferingAsset[]? offerings = null;
        OfferingsSheetAsset[]? sheets = null;
        var quests = new QuestDictionnary();
        yield return Use(AssetBundleUtility.CardDataBundle, LoadCards);
        yield return Use(AssetBundleUtility.CustomisationDataBundle, archive => ReadOne<CustomisationDictionary>(archive, "CustomisationDictionary", d => d.LoadData(), d => ZepMain.CustomisationDictionary = d));
        yield return Use(AssetBundleUtility.GodsDataBundle, Check(game.GodDataDictionary.Initialize, "god"));
        yield return Use(AssetBundleUtility.ShopCategoryDataBundle, Check(game.ShopCategoriesDictionary.Initialize, "shop categories"));
        yield return Use(AssetBundleUtility.DungeonDataBundle, Check(game.DungeonDataDictionary.Initialize, "dungeon"));
        yield return Use(AssetBundleUtility.QuestBundleName, LoadQuests);
        yield return Use(AssetBundleUtility.PrefabFactories, LoadDeckConfiguration, isHeld: true);
        yield return Use(AssetBundleUtility.OfferingsUiBundleName, archive => ReadOne<OfferingsFactory>(archive, nameof(OfferingsFactory), null, f => ZepMain.OfferingsFactory = f), isHeld: true);

        IEnumerator LoadQuests(string archive)
        {
            if (!quests.Initialize(archive))
                Fail(i18nBootKey.MSG_DATA_ERROR, $"[Initialization] Failed to initialize quests from bundle named '{archive}'.");
            offerings = AssetBundleManager.LoadAllAssetsImmediate<OfferingAsset>(archive);
            sheets = AssetBundleManager.LoadAllAssetsImmediate<OfferingsSheetAsset>(archive);
            if (offerings is not { Length: > 0 } || sheets is not { Length: > 0 })
                Fail(i18nBootKey.MSG_FILE_ERROR, $"Failed to initialize offerings from bundle named '{archive}'.");
            ZepMain.QuestManager.Initialize(quests);
            yield break;
        }

        IEnumerator LoadDeckConfiguration(string archive)
        {
            yield return ReadOne<DeckConfiguration>(archive, "Deck Config", c =>
            {
                c.LoadData();
                return c.Data != null;
            }, c => ZepMain.DeckConfiguration = c);
            yield return ReadOne<PrefabFactory>(archive, "PrefabFactory", null, f => ZepMain.PrefabFactory = f);
            yield return ReadOne<TooltipFactory>(archive, "TooltipFactory", null, f => ZepMain.TooltipFactory = f);
            // One check covers the three reads; below it DeckConfiguration is known to be set.
            if (HasFailed)
                yield break;
            game.VersionDictionary.Init(ZepMain.DeckConfiguration!.MakeCatalogue(game.TradingCardDictionary, game.EvolutiveCardDictionary, offerings!, sheets!));
            if (!ZepMain.OfferingsManager.Initialize(offerings!, sheets!, game.EvolutiveCardDictionary, quests))
                Fail(i18nBootKey.MSG_DATA_ERROR, "[Initialization] Failed to initialize offerings manager.");
        }
    }

    private IEnumerator LoadCards(string archive)
    {
        yield return game.TradingCardDictionary.InitializeCardAsync(archive);
        if (game.TradingCardDictionary.InitializationFailed)
        {
            Fail(i18nBootKey.MSG_DATA_ERROR, $"[Initialization] Failed to initialize trading cards from bundle named '{archive}'.");
            yield break;
        }
        yield return game.EvolutiveCardDictionary.InitializeAsync(archive);
        // The chain stops at the first dictionary that fails, so one cause gives one message.
        if (!game.EvolutiveCardDictionary.Initialized)
            Fail(i18nBootKey.MSG_DATA_ERROR, $"Failed to initialize evolutive card data from bundle named '{archive}'.");
        else if (!game.BoostersDictionary.Initialize(archive))
            Fail(i18nBootKey.MSG_DATA_ERROR, $"Failed to initialize boosters from bundle named '{archive}'.");
        else if (!game.ExtensionsDictionary.Initialize(archive))
            Fail(i18nBootKey.MSG_DATA_ERROR, $"Failed to initialize extensions from bundle named '{archive}'.");
        ZepMain.FindTradingCard = game.GetCardOfFight;
    }

    private IEnumerator LoadGodScreens() => Use(AssetBundleUtility.GodsUiBundleName, archive =>
    {
        return ReadOne<GodUICommonAssets>(archive, "CommonGodAssets", null, common =>
        {
            game.GodUIAssetDictionnary.SetCommonAssets(common);
            // Finding no gods here isn't a failure; only the common assets are required.
            foreach (var god in AssetBundleManager.LoadAllAssetsImmediate<GodDataUI>(archive) ?? [])
                game.GodUIAssetDictionnary.AddGodAssets(god);
        });
    }, isHeld: true);

    /// <summary>What the first screens need stays open; all else only has to be there.</summary>
    private IEnumerator LoadRest()
    {
        foreach (string name in AssetBundleManager.GetBundleNames()!)
        {
            if (HasFailed)
                yield break;
            if (m_handled.Contains(name))
                continue;
            // For a name made of ui/gods/ and a God, the asset is godData_ with the same ending,
            // in the archive's spelling. An ending that is no God falls through to Expect, since
            // the held families are compared with the start of the whole name.
            if (name.StartsWith(GOD, StringComparison.Ordinal) && Enum.TryParse(name[GOD.Length..], ignoreCase: true, out God god))
                yield return Use(name, archive => ReadOne<GodDataUI>(archive, "godData_" + name[GOD.Length..], null, data => game.GodUIAssetDictionnary.Add(god, data)));
            else if (Array.Exists(s_heldFamilies, family => name.StartsWith(family, StringComparison.Ordinal)))
                yield return Hold(name, loadDependencies: true);
            else
                Expect(name);
        }
    }

    private IEnumerator Finish()
    {
        m_onProgress?.Invoke(1, GameSingleton.GetText(i18nBootKey.LOADING_END));
        if (m_onProgress != null)
            m_steps.Report(1, null);
        yield return UICreator.Instance.Initialize();
    }

    private IEnumerator LoadBanks(AudioManager audio)
    {
        yield return audio.Initialize(game.Language!.Code);
        if (!audio.Initialized)
            yield break;
        yield return audio.LoadBanks(AudioConfiguration.Category.All);
        yield return audio.LoadBanks(AudioConfiguration.Category.Menu);
    }

    /// <summary>
    /// Makes a plain action fit where Use expects a routine. The action runs when the routine is
    /// advanced, not when it is created.
    /// </summary>
    private static Func<string, IEnumerator> Then(Action<string> action)
    {
        return Once;

        IEnumerator Once(string archive)
        {
            action(archive);
            yield break;
        }
    }

    private Func<string, IEnumerator> Check(Func<string, bool> initialize, string what) => Then(archive =>
    {
        if (!initialize(archive))
            Fail(i18nBootKey.MSG_DATA_ERROR, $"[Initialization] Failed to initialize {what} from bundle named '{archive}'.");
    });

    private IEnumerator ReadOne<T>(string archive, string asset, Func<T, bool>? read, Action<T> found) where T : DataAsset
    {
        var loading = AssetBundleManager.LoadAsset<T>(archive, asset);
        yield return loading;
        var data = loading.GetAsset<T>();
        // Three things are asked in turn: the asset exists, read doesn't return false, and only
        // then does found get it. A null read counts as passed, because null == false is false.
        if (data == null)
            Fail(i18nBootKey.MSG_FILE_ERROR, $"[Initialization] Could not find {asset}. {loading.Error}");
        else if (read?.Invoke(data) == false)
            Fail(i18nBootKey.MSG_DATA_ERROR, $"[Initialization] Error while loading {asset}.");
        else
            found(data);
    }

    /// <summary>An archive that is opened later has to be there.</summary>
    private void Expect(string archive)
    {
        if (HasFailed)
            return;
        m_handled.Add(archive);
        Notify();
        // By its exact name, since the archives of other languages are meant, too.
        if (!Archive.Exists(archive))
            Fail(i18nBootKey.MSG_BNDL_ERROR, $"[Initialization] Error while loading asset bundle named '{archive}': file is missing.", AssetBundleLoadErrorCode.ERR_LOAD);
    }

    /// <summary>Opens an archive for as long as something is taken from it, or for good.</summary>
    private IEnumerator Use(string archive, Func<string, IEnumerator> take, bool isHeld = false)
    {
        // Lets a row of Use calls run on after a failure without opening anything more.
        if (HasFailed)
            yield break;
        // Hold ends in the same way on success and failure, so its outcome is read from HasFailed.
        // Only held archives bring their dependencies; in line with that, the unloading below
        // leaves dependencies alone.
        yield return Hold(archive, loadDependencies: isHeld);
        if (HasFailed)
            yield break;
        yield return take(archive);
        // Also done after take has failed. The objects already taken stay, since the dictionaries
        // go on using them; only the archive is closed.
        if (!isHeld)
            AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: false, unloadDependencies: false);
    }

    /// <summary>Opens an archive; where trying again may help, the player can ask for that.</summary>
    private IEnumerator Hold(string archive, bool loadDependencies)
    {
        // Outside the loop, so that retries don't count the archive twice.
        m_handled.Add(archive);
        Notify();
        while (true)
        {
            var opening = AssetBundleManager.LoadAssetBundle(archive, loadDependencies)!;
            yield return opening;
            if (opening.Error == null)
                yield break;
            EngineLog.Error($"[Initialization] Error {opening.ErrorCode.Code} while loading bundle {archive}: {opening.Error}");
            if (!AssetBundleLoadErrorCode.IsRecoverable(opening.ErrorCode))
            {
                Fail(i18nBootKey.MSG_BNDL_ERROR, $"[Initialization] '{archive}' is needed.", opening.ErrorCode);
                yield break;
            }
            yield return AskForRetry(opening.ErrorCode);
        }
    }

    private IEnumerator AskForRetry(AssetBundleLoadErrorCode code)
    {
        if (!m_isAwaited)
        {
            // He is still writing; when he has signed in, it is tried again before he is asked.
            while (!m_isAwaited)
                yield return null;
            yield break;
        }
        // The retry action can be empty: returning from here is what makes Hold try again.
        yield return PopupInfoUI.AskForRetry(code, static () => { }, GameSingleton.QuitApplication, i18nBootKey.GAME_QUIT);
    }

    private void Notify()
    {
        // Whoever waits for this is no idle player.
        if (ZepMain.Connection != null)
            ZepMain.Connection.KeepAlive = true;
        // Counts also while nobody listens, so LoadAll knows how many to repeat. The old value is
        // reported: the first archive gives 0.
        Report(m_loadedBundleCount++);
    }

    private void Report(int loaded)
    {
        if (m_onProgress == null)
            return;
        float progress = Share(loaded);
        // The second value is the share before this one, null for the first. With nine archives
        // and loaded at 3, the two are 0.3 and 0.2.
        m_steps.Report(progress, loaded == 0 ? null : Share(loaded - 1));
        m_onProgress(progress, GameSingleton.GetText(i18nBootKey.LOADING_FILE));
    }

    /// <summary>
    /// The extra 1 keeps the bar from filling early: with nine archives the last reports 8 of 10,
    /// so 0.8, and only Finish reports 1.
    /// </summary>
    private float Share(int count) => (float)count / (m_bundleCount + 1);

    private void Fail(i18nBootKey key, string problem, int code = 0)
    {
        // Doesn't stop the caller, which has to return by itself. Before Load waits, only the
        // first failure is kept for the player; the log gets each one.
        EngineLog.Error(problem);
        if (m_isAwaited)
            Tell(key, code);
        else
            m_failure ??= (key, code);
    }

    private void Tell(i18nBootKey key, int code)
    {
        // One message per run, whatever fails later, also when the outdated version has been told
        // instead.
        if (m_isTold)
            return;
        m_isTold = true;
        GameSingleton.HandleInitializationError(key, code);
    }
}
