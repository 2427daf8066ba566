/*
 * Opens user folders that were written once and kept in the repository, and checks that today's
 * code still finds the accounts, records and settings in them. s_folders describes each folder by
 * a method that changes the settings and a list of records, and the same description serves to
 * write a folder and to check it. Begin, Turn and Leave move the static UserFolder.Path and the
 * preferences to temporary folders and away again, so the kept ones aren't altered. A second test
 * compares s_folders with the record kinds and settings in the code and names what no folder
 * covers.
 */
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using com.corvane.zep.data;
using Channel;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Quests.QuestsPublicProtocol;
using Corvane.ZEP.Values;
using Google.Protobuf;
using User;
using static Corvane.ZEP.Quests.QuestsPublicProtocol.UpdatePlayerQuestEvent.Types;

namespace Game.Tests.Core;

/// <summary>
/// Players' folders as earlier versions have left them: what somebody has is his in every later one. docs/local-server.md tells what to do
/// when something fails here, and how a further folder is made.
/// </summary>
public sealed class OldFolderTests : IDisposable
{
    private const string FOLDERS = "tests/Game.Tests/Core/OldFolders", ACCOUNTS = "server/accounts.db";
    /// <summary>
    /// These names stand in the folders already written; changing one here would make the checks of
    /// those folders fail.
    /// </summary>
    private const string LOGIN = "lantern@example.org", PASSWORD = "moths-and-moons", NAME = "Lantern", GUEST_NAME = "Mosswick";
    private const string OTHER_SERVER = "http://192.168.7.20:4700/urls";

    private static readonly Guid s_deck = new("5b0c7e3a-91d4-4f26-8a57-2f60c1d9e384"), s_cup = new("0d6f2b91-3c58-4e7a-b1f0-94a7c2e85d36");
    /// <summary>
    /// Records count their days from this one, and the server in SignIn is given a clock that
    /// stands on its evening.
    /// </summary>
    private static readonly DateTime s_monday = new(2027, 1, 4, 0, 0, 0, DateTimeKind.Utc);

    /// <summary>
    /// Keys are the folder names below FOLDERS. The values must match what is in a folder already
    /// written, so something new goes into a further entry. Members are given values that differ
    /// from those of a new record, because a member that is as usual in all the folders is reported
    /// as missing; several entries of one kind may share that work.
    /// </summary>
    private static readonly Dictionary<string, Content> s_folders = new()
    {
        // From before quests knew their day: a message told it.
        ["1"] = new(ChangeSettings,
        [
            Own(new Acquaintances { Last = [12, 40] }),
            Own(new CupLog { Id = s_cup, Week = s_monday, Stage = CupStage.Play, Residents = [3, 14, 15, 9, 26, 5, 35], Left = [14, 9, 5], Decks = [s_deck], Wins = 1, IsOut = true, IsPaid = true }),
            Own(new CupShelf { Cups = [new() { Id = s_deck, Week = s_monday.AddDays(-7), Stage = CupStage.Over, Wins = 2 }] }),
            Own(new DailyWins { Day = s_monday, Count = 3 }),
            Own(new DeckGifts { Given = { [(int)God.Grask] = new() { [3004] = 3 } } }),
            Own(new DraftRun
            {
                HasSeenIntroduction = true, Step = DraftStep.ReadyToFight, Refused = [God.Wardel], God = God.Grask, Offer = [3004, 3010], Deck = [3010, 3004, 3004],
                Fights = [new("Duskwing-bot", "0007", HasWon: true, Seconds: 321, Turns: 9, IsAllIn: true, Change: 40)], Tokens = 140, IsResultSeen = false, IsAllIn = true,
            }),
            Own(new DungeonLog { HasSeenIntroduction = true, Bought = 4, Done = [1, 2, 3], Defeats = { [4] = 2 } }),
            Own(new FirstVersion { Id = 1 }),
            Own(new Keepsakes { CardBacks = [5], ExperienceBonus = 10, PlayedBonus = 2, RelicBonus = 1 }),
            Own(new LadderLog { Season = 2, Wins = 21, Defeats = 8, Rating = 1533.5, AllWins = 60, AllDefeats = 31, AllRating = 1580.25 }),
            Own(new OpenFight { IsRunning = true, IsLost = true }),
            Own(new OpenedGifts { Codes = ["FIRST-NIGHT"] }),
            Own(new PacketLuck { Without = { [2] = 7 }, Opened = 19 }),
            Own(new QuestLog { Counts = { [33] = 4 }, Paid = [91] }),
            Own(new RankedForm { Wins = 1, Defeats = 2 }),
            Own(new SeasonLog
            {
                Current = 2, LastBest = 12, Ended = { [1] = new(Level: 12, Place: 30) }, Ahead = 1,
                Left = new() { [1] = new(new PlayerRankInfo { Level = 11, BestLevel = 12 }.ToByteArray(), IsPaid: true) },
            }),
            Own(new Ties { Friends = [1], Invited = [3], InvitedBy = [4], Status = UserStatus.Busy, IsWelcomed = true }),
            Own(new WheelLog { Runs = 6 }),
            Told(new BalanceEvent { Booster = { new BalanceEvent.Types.Booster { Id = 2, Quantity = 3 } } }),
            Told(new ChannelMessageList { Values = { new ChannelMessage { MessageId = "1", ChannelId = "2", CreatedTimestamp = 3, Content = "Good night!" } } }),
            Told(new CustomisationCollectionEvent { Seen = { 303 }, New = { 130 } }),
            Told(new EvolutiveCardsXpEvent { CardXp = { new EvolutiveCardsXpEvent.Types.EvolutiveCardXp { EvolutiveCardId = 1, Xp = 450 } } }),
            Told(new ListCollectionCardsEvent { CardsWithQty1 = { 3010 }, CardsWithQty3 = { 3004 }, NewCards = { 3010 } }),
            Told(new ListShopPurchasesEvent { Purchases = { new ShopPurchaseInfo { ShopEntryId = 1, Quantity = 2 } } }),
            Told(new OfferingsOwnedEvent { Revealed = { 1 }, Unrevealed = { 2 } }),
            Told(new OfferingsSheetsEvent { RewardedIds = { 1 } }),
            Told(new PlayerAccountLoadedEvent
            {
                SeasonRank = new() { Level = 14, BestLevel = 15 }, TutorialStep = (int)TutorialStep.TutoDone, Zubels = 731, Fragments = 95, WheelTokens = 2, SelectedCardBack = 5, ClientPrefs = new() { LastSelectedDeckId = s_deck.ToUuid() },
                GodDecksUnlocked = { (int)God.Grask, (int)God.Wardel }, Decks = { new DeckInfo { Uuid = s_deck.ToUuid(), GodId = (int)God.Grask, Name = "By lamplight", CardsWithQty3 = { 3004 } } },
            }),
            Told(new PlayerGodStatisticsLoadedEvent { AllGodStats = { new PlayerGodStatistics { God = (int)God.Grask, Victories = 60, GamesCount = 91 } } }),
            Told(new UpdatePlayerQuestEvent { QuestInfos = { new QuestInfo { QuestId = 15, State = QuestState.Done, Value = 5, Seen = true } }, DailyResetAvailable = true }),
            Told(new VersionModificationEvent { LastSeenVersionId = 1, CardsWithQty1 = { 3010 } }),
        ]),
        ["2"] = new(RememberGuest,
        [
            Own(new QuestLog { Begun = { [15] = s_monday.AddDays(-15) }, Day = s_monday }),
            Own(new SeasonLog { Left = new() { [1] = new([], IsPaid: false, IsDoubtful: true) } }),
        ]),
        // The first whose accounts bear the number of their form.
        ["3"] = new(LeaveHome, [Own(new QuestLog { Day = s_monday }), Own(new AccountStore.StoreName { Name = "lighthouse" })]),
        ["4"] = new(RememberGuest, [Own(new QuestLog { Years = { [15] = [new(s_monday.AddDays(-380), Count: 5, IsPaid: true)] }, Day = s_monday })]),
    };

    /// <summary>Of this run alone, or kept by the server.</summary>
    private static readonly string[] s_notOfFolder = [nameof(PlayerPreferences.AutoLogin), nameof(PlayerPreferences.IsGuestRefused), nameof(PlayerPreferences.LowMobile), nameof(PlayerPreferences.LastGameType)];

    private readonly Bench m_bench = new();
    /// <summary>
    /// Taken before a test moves the path. Leave compares with it to tell a temporary folder, which
    /// it deletes, from the usual one, which it must not touch.
    /// </summary>
    private readonly string m_usual = UserFolder.Path;

    public OldFolderTests() => new SceneObject("Game").Add<GameSingleton>();

    public void Dispose()
    {
        // Leave has to come first: once the path is the usual one again, it would find nothing to
        // delete and the temporary folder would stay on disk. DeleteAll comes after Turn, so that
        // it works on the usual preferences.
        Leave();
        Turn(m_usual);
        PlayerPreferences.DeleteAll();
        m_bench.Dispose();
    }

    /// <summary>
    /// Gives just the names, and the test looks up the rest. A further entry in s_folders is a
    /// further case without a change here.
    /// </summary>
    public static TheoryData<string> Folders => [.. s_folders.Keys];

    /// <summary>With ZEP_FOLDERS those are written that aren't there yet.</summary>
    [Theory]
    [MemberData(nameof(Folders))]
    public void All_that_is_in_it_is_there(string name)
    {
        string folder = Repository.Path(Path.Combine(FOLDERS, name));
        // Without the variable a missing folder isn't made, and listing its files below throws, so
        // a folder that was forgotten makes the test fail.
        if (!Directory.Exists(folder) && Environment.GetEnvironmentVariable("ZEP_FOLDERS") != null)
            Write(folder, s_folders[name]);
        string copy = Begin(); // what is opened is altered
        foreach (string file in Directory.GetFiles(folder, "*", SearchOption.AllDirectories))
        {
            string to = Path.Combine(copy, Path.GetRelativePath(folder, file));
            Directory.CreateDirectory(Path.GetDirectoryName(to)!);
            File.Copy(file, to);
        }
        // Begin has turned to this folder while it was still empty; the settings must be read
        // again now that the files are there.
        Turn(copy);
        string found = ReadSettings();
        // The guest's login and password were made by the store when the folder was written, so
        // they are taken from its settings and not from constants.
        var (login, password) = (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword);
        // The store is closed before SignIn, which starts a server on the same accounts file.
        using (var store = Open())
        {
            Assert.Equal(GUEST_NAME, store.Find(login, password)?.Nickname);
            // The folder has an earlier guest who was welcomed and a later one who wasn't; the
            // right answer is the one welcomed last.
            Assert.Equal(GUEST_NAME, store.FindGuest("")?.Nickname);
            var account = store.Find(LOGIN, PASSWORD);
            Assert.Equal((NAME, "fr", false), (account?.Nickname, account?.Language, account?.IsGuest));
            foreach (var kept in s_folders[name].Records)
                kept.Check(store, account!);
        }
        // Comes after the records are checked, since a server that signs somebody in may change
        // them.
        SignIn();
        Begin();
        s_folders[name].ChangeSettings(login, password);
        // What is expected is made anew by applying the same changes to an empty folder. Both
        // sides are thus read by today's code, and a setting that the old folder doesn't know has
        // to come out as it does in a new one.
        Assert.Equal(ReadSettings(), found);
    }

    [Fact]
    public void Each_kind_of_record_and_each_setting_is_in_one_of_them()
    {
        var all = s_folders.Values.SelectMany(static f => f.Records).ToList();
        // Reflection finds each class that implements IKept in its assembly, so a new kind of
        // record is asked for here without being listed.
        var kinds = typeof(IKept).Assembly.GetTypes().Where(static t => t.IsClass && t.IsAssignableTo(typeof(IKept)))
            .Select(static t => (string)t.GetProperty(nameof(IKept.Kind))!.GetValue(null)!).ToList();
        var twice = kinds.GroupBy(static k => k).Where(static g => g.Count() > 1).Select(static g => g.Key);
        Assert.True(!twice.Any(), $"Two records are kept as {string.Join(", ", twice)}: they would replace each other.");
        // The accounts' own one isn't seen from here; FindGuest reads it.
        var missing = kinds.Where(static k => k != "AtHome").Concat(KeptMessages.All.Select(static m => m.FullName)).Except(all.Select(static k => k.Kind)).ToList();
        // A member that has its usual value everywhere could be renamed, and nobody would notice.
        missing.AddRange(all.GroupBy(static k => k.Kind).SelectMany(static g => g.Select(static k => k.Usual).Aggregate(static (a, b) => [.. a.Intersect(b)]).Select(m => $"{g.Key}.{m}")));

        Begin();
        // Begins with the settings of an empty folder and keeps, folder by folder, those whose
        // name and value are still the same. One folder in which a setting differs is enough to
        // take it off the list; what remains is in none of them.
        var usual = Settings().ToList();
        foreach (var folder in s_folders.Values)
        {
            Begin();
            folder.ChangeSettings("[GUEST]1", PASSWORD);
            usual = [.. usual.Intersect(Settings())];
        }
        missing.AddRange(usual.Select(static s => s.Key));
        Assert.True(missing.Count == 0, $"No old folder holds {string.Join(", ", missing)}. Add one that does, as docs/local-server.md says.");
    }

    /// <summary>A folder holds only one of them, and the others could change places.</summary>
    [Fact]
    public void Stages_keep_their_numbers()
        => Assert.Equal([CupStage.None, CupStage.Registration, CupStage.Play, CupStage.Over], Enumerable.Range(0, 4).Select(static n => (CupStage)n));

    /// <summary>A message that many things are told with belongs to nobody.</summary>
    [Fact]
    public void Two_services_can_not_keep_the_same_message()
    {
        using var store = new AccountStore(null);
        var account = store.CreateGuest("en", null).Account;
        // Timestamp is such a general message. Records are found by the name of their type, so two
        // services saving it would overwrite each other; the store must refuse it.
        Assert.Throws<ArgumentException>(() => store.Save(account, new Google.Protobuf.WellKnownTypes.Timestamp()));
    }

    /// <summary>
    /// The server is chosen first, because the guest's login, name and password are kept for the
    /// server in use.
    /// </summary>
    private static void RememberGuest(string login, string password)
    {
        PlayerPreferences.UseServer("own", "own");
        (PlayerPreferences.GuestLogin, PlayerPreferences.GuestNickname, PlayerPreferences.GuestPassword) = (login, GUEST_NAME, password);
        PlayerPreferences.Save();
    }

    private static void LeaveHome(string guest, string password)
    {
        RememberGuest(guest, password);
        PlayerPreferences.HasLeftHome = true;
        // RememberGuest has saved already, but before HasLeftHome was set.
        PlayerPreferences.Save();
    }

    /// <summary>
    /// Gives the settings values unlike their usual ones, on two servers. The switches are set to
    /// true in some groups and to false in others for that reason: one left at its usual value
    /// would be reported by the test that looks for gaps. A new setting belongs into a further
    /// method and folder, as this one must go on matching the folder written with it.
    /// </summary>
    private static void ChangeSettings(string guest, string password)
    {
        RememberGuest(guest, password);
        (PlayerPreferences.LastLogin, PlayerPreferences.LastPassword, PlayerPreferences.RememberPassword, PlayerPreferences.UseGuest) = (LOGIN, PASSWORD, true, false);
        (PlayerPreferences.LastServer, PlayerPreferences.LastLangCode) = ("Moonrise", "BR");
        PlayerPreferences.GPGLoginDisable = PlayerPreferences.IsLoadingBundle = PlayerPreferences.HasFinishedTuto = PlayerPreferences.StartInDebugMatch = true;
        PlayerPreferences.KnowsHistory = PlayerPreferences.KnowsWayHome = PlayerPreferences.KnowsBlows = PlayerPreferences.MuteWhenInactive = true;
        PlayerPreferences.CollectionCardListFullMode = PlayerPreferences.DeckBuildingCardListFullMode = PlayerPreferences.HasVoted = true;
        PlayerPreferences.PlaygroundTooltipsEnabled = PlayerPreferences.CardTooltipsEnabled = PlayerPreferences.DisplayVideoOnStart = false;
        PlayerPreferences.ShowHelpTooltip = PlayerPreferences.TutoShowExpandSpawnArea = false;
        (PlayerPreferences.MasterVolume, PlayerPreferences.MusicVolume, PlayerPreferences.SoundVolume) = (0.75f, 0.5f, 0.25f);
        (PlayerPreferences.VSyncCount, PlayerPreferences.LastTutoStepOverride, PlayerPreferences.LastDungeonRoom, PlayerPreferences.BegunLesson) = (2, 3, 4, 5);
        (PlayerPreferences.DebugMatchGod, PlayerPreferences.SpectatorAllowed) = (God.Wardel, PlayerPreferences.SpectatorMode.SPECTATOR_DISABLED);
        PlayerPreferences.LastSeenNewsDate = "01/04/2027";
        PlayerPreferences.Save();
        PlayerPreferences.UseServer(OTHER_SERVER, OTHER_SERVER);
        (PlayerPreferences.GuestLogin, PlayerPreferences.GuestNickname, PlayerPreferences.GuestPassword) = ("[GUEST]2", "Visitor", "other-moths");
        PlayerPreferences.UseGuest = false; // was once the same on all servers
        // Leaves a guest on the other server in the midst of becoming an account, which
        // ReadSettings completes with TakeUpgrade.
        PlayerPreferences.BeginUpgrade("visitor@example.org", "other-moons");
        // Goes back to the first server, so that whoever reads the settings next finds its guest
        // and not the visitor.
        PlayerPreferences.UseServer("own", "own");
    }

    /// <summary>
    /// Describes a record of the server's own and notes which members are as in a new T. QuestLog
    /// shows how these lists are used: folder 1 sets Counts and Paid, folder 2 Begun and Day,
    /// folder 4 Years and Day, so none of the five is usual in all the folders and none is
    /// reported.
    /// </summary>
    private static Kept Own<T>(T value) where T : class, IKept, new()
    {
        var usual = Members(new T());
        // Both sides are compared as JSON, so lists and dictionaries count by their content. A
        // member that the old record lacks gets its value from a new T, on both sides alike.
        return new(T.Kind, [.. Members(value).Where(m => JsonNode.DeepEquals(m.Value, usual[m.Key])).Select(static m => m.Key)],
            (store, account) => store.Keep(account, value), (store, account) => Assert.Equal(JsonSerializer.Serialize(value), JsonSerializer.Serialize(store.Recall<T>(account))));

        static JsonObject Members(T of) => JsonSerializer.SerializeToNode(of)!.AsObject();
    }

    /// <summary>
    /// Describes a protobuf message that is kept as it was told. The list of usual members is
    /// empty, so the search for gaps asks only that the message occurs in some folder. Messages
    /// compare by content through their generated Equals.
    /// </summary>
    private static Kept Told<T>(T value) where T : class, IMessage<T>, new()
        => new(value.Descriptor.FullName, [], (store, account) => store.Save(account, value), (store, account) => Assert.Equal(value, store.Find<T>(account)));

    /// <summary>
    /// Uses the same places as the server in SignIn, so both open one and the same accounts file.
    /// </summary>
    private static AccountStore Open() => new(Path.Combine(UserFolder.Path, ACCOUNTS), Path.Combine(UserFolder.Path, "copies", "accounts.db"));

    /// <summary>A new folder for the settings and all else.</summary>
    private string Begin()
    {
        // Deletes the temporary folder before, if there is one, so a test has no more than one at
        // a time.
        Leave();
        string folder = Directory.CreateTempSubdirectory("old-folder-").FullName;
        Turn(folder);
        return folder;
    }

    private void Leave()
    {
        Displays.VSync = 1; // a folder that doesn't say it leaves it as it is, and a test before this one may have ended while a game began
        // The path still names the deleted folder afterwards, so a call of Turn has to follow, as
        // it does in Begin and Dispose.
        if (UserFolder.Path != m_usual)
            Directory.Delete(UserFolder.Path, recursive: true);
    }

    private static void Turn(string folder)
    {
        // The path is set first because the calls below read from the folder it names. Preferences
        // and secrets are opened before Load takes the settings from them.
        UserFolder.Path = folder;
        Prefs.TryRead();
        Secrets.UseFile();
        PlayerPreferences.PlayerHash = 2;
        PlayerPreferences.Load();
        PlayerPreferences.LoadPlayerPrefs();
    }

    /// <summary>
    /// Takes the public static properties that have a public setter, less those in s_notOfFolder. A
    /// new setting is therefore compared, and asked for in a folder, without further work.
    /// </summary>
    private static Dictionary<string, object?> Settings()
        => typeof(PlayerPreferences).GetProperties(BindingFlags.Public | BindingFlags.Static).Where(static p => p.GetSetMethod() != null && !s_notOfFolder.Contains(p.Name))
            .ToDictionary(static p => p.Name, static p => p.GetValue(null));

    /// <summary>As they are on both servers. A guest who may have become an account there is asked about it last.</summary>
    private static string ReadSettings()
    {
        // Joining the dictionary gives one line for each setting, with its name and value, so a
        // failed comparison shows which one differs.
        PlayerPreferences.UseServer("own", "own");
        string own = string.Join('\n', Settings());
        PlayerPreferences.UseServer(OTHER_SERVER, OTHER_SERVER);
        string other = string.Join('\n', Settings());
        // Comes after both lists, because it can change the last login and password, which the
        // lists contain. Load then reads the settings anew.
        PlayerPreferences.TakeUpgrade();
        string upgraded = $"{PlayerPreferences.LastLogin} {PlayerPreferences.LastPassword}";
        PlayerPreferences.Load();
        PlayerPreferences.UseServer("own", "own");
        return $"{own}\n\n{other}\n\n{upgraded}";
    }

    /// <summary>
    /// Makes the folder in a temporary one first and copies over only the files that are to be
    /// kept. It's called when the target doesn't exist, and File.Copy would throw if a file were
    /// already there.
    /// </summary>
    private void Write(string folder, Content content)
    {
        string made = Begin();
        // Closing the store before the files are copied makes sure that the accounts file is
        // complete and free.
        using (var store = Open())
        {
            // The order gives the check something to get wrong: one guest is welcomed before the
            // right one, and another is created later without a welcome.
            store.Welcome(store.CreateGuest("en", "Earlybird").Account);
            var (guest, password) = store.CreateGuest("en", GUEST_NAME);
            store.Welcome(guest);
            var account = store.Create(LOGIN, PASSWORD, "fr", NAME)!;
            store.CreateGuest("en", "Latecomer");
            foreach (var kept in content.Records)
                kept.Write(store, account);
            // Passes on the login and password that the store has made, so that the settings lead
            // to the guest in the accounts file.
            content.ChangeSettings(guest.Login, password);
        }
        foreach (string file in new[] { ACCOUNTS, "preferences.json", "secrets.json", "secrets.key" })
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(folder, file))!);
            File.Copy(Path.Combine(made, file), Path.Combine(folder, file));
        }
    }

    /// <summary>The services take it as it is, too. It was left on that day, whose quests he has had.</summary>
    private static void SignIn()
    {
        // Runs on the folder in use with a fixed seed and clock, so the outcome doesn't depend on
        // chance or on the day of the run.
        using var server = new ServerHost(new()
        {
            DataFolder = Path.Combine(UserFolder.Path, "server"), CopyFolder = Path.Combine(UserFolder.Path, "copies"), Seed = 1,
            Cards = FightCards.ReadBeside(Repository.Path("content")), Clock = new Evening(),
        });
        using var client = new TestPeer();
        // Signing in runs on the thread pool, so that blocking here can't hold up a continuation
        // that wants to return to this thread.
        Task.Run(() => client.SignIn(server, LOGIN, PASSWORD)).GetAwaiter().GetResult();
        client.Await<Corvane.Strell.SessionCreationResult>();
        var told = client.LoadAccount();
        Assert.Equal(NAME, told.OfType<PlayerAccountLoadedEvent>().Single().NickName.Nickname);
        // The clock stands on the day for which the quests were already dealt, so the last update
        // must hold no daily quest. Quests that the server's records don't know are passed over.
        Assert.DoesNotContain(told.OfType<UpdatePlayerQuestEvent>().Last().QuestInfos, q => server.Realm.Records.Quests.TryGetValue(q.QuestId, out var quest) && quest.Type == QuestType.Daily);
    }

    private sealed class Evening : TimeProvider
    {
        /// <summary>
        /// The sum keeps its UTC kind, so the conversion to DateTimeOffset gives an offset of zero.
        /// With a local kind the hour, and perhaps the day, would depend on the machine.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => s_monday.AddHours(20);
    }

    /// <summary>
    /// ChangeSettings is given the guest's login and password, which are known only once a store
    /// has made them.
    /// </summary>
    private sealed record Content(Action<string, string> ChangeSettings, Kept[] Records);

    /// <param name="Usual">Members that are as in a new record.</param>
    private sealed record Kept(string Kind, string[] Usual, Action<AccountStore, Account> Write, Action<AccountStore, Account> Check);
}
