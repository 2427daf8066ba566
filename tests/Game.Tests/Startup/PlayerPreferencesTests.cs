/*
 * Checks what PlayerPreferences keeps over Save and Load, and which server or account each value
 * belongs to. PlayerPreferences, Prefs, Secrets, ZepMain.PlayerProfile and
 * GameSingleton.CurrentServerInfo are static, so the constructor and Dispose both wipe preferences
 * and profile to keep tests apart. Most tests set properties, call Save, call Load to replace what
 * is in memory, and then compare. Tests about several servers switch with UseServer, or with
 * Visit, which goes through CurrentServerInfo as the game does. Some write Prefs directly to
 * imitate what an older version has stored.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;

namespace Game.Tests.Startup;

public sealed class PlayerPreferencesTests : IDisposable
{
    private readonly Bench m_bench = new();

    /// <summary>
    /// xUnit makes a new instance for each test, so this runs before every one. The stored values
    /// are deleted before Load, which therefore begins with defaults.
    /// </summary>
    public PlayerPreferencesTests()
    {
        PlayerPreferences.DeleteAll();
        ZepMain.PlayerProfile = null;
        new SceneObject("Game").Add<GameSingleton>();
        PlayerPreferences.Load();
    }

    /// <summary>
    /// The bench goes last, so the stored values are deleted while it still exists.
    /// </summary>
    public void Dispose()
    {
        PlayerPreferences.DeleteAll();
        ZepMain.PlayerProfile = null;
        m_bench.Dispose();
    }

    [Fact]
    public void Settings_come_back_after_a_save_and_only_then()
    {
        PlayerPreferences.MusicVolume = 0.25f;
        PlayerPreferences.UseGuest = false;
        PlayerPreferences.LastServer = "Moonrise";
        PlayerPreferences.SpectatorAllowed = PlayerPreferences.SpectatorMode.SPECTATOR_ENABLED_BUT_HIDE_CARD_AND_OVRIN;
        // Setting a property changes memory only; nothing reaches the store before Save.
        Assert.False(Prefs.Has("MusicVolume"));
        PlayerPreferences.Save();
        // A different value in memory, so that the 0.25 below can come only from the store.
        PlayerPreferences.MusicVolume = 1;
        PlayerPreferences.Load();
        Assert.Equal(0.25f, PlayerPreferences.MusicVolume);
        Assert.False(PlayerPreferences.UseGuest);
        Assert.Equal("Moonrise", PlayerPreferences.LastServer);
        // The enum is stored as its number, so reordering its members would change the meaning of
        // saved preferences.
        Assert.Equal(2, Prefs.Int("SpectatorAllowed"));
        // The test never sets this one: Save writes defaults too, and a switch that is on is
        // stored as 1.
        Assert.Equal(1, Prefs.Int("PlaygroundTooltipsEnabled"));
    }

    [Fact]
    public void Passwords_are_kept_as_secrets_and_only_if_the_player_wants_that()
    {
        PlayerPreferences.LastPassword = "lantern";
        PlayerPreferences.GuestPassword = "moth";
        PlayerPreferences.Save();
        // Save leaves the password in memory, so the running session can still use it. Only the
        // Load below drops it, because RememberPassword is off by default.
        Assert.Equal("lantern", PlayerPreferences.LastPassword);
        PlayerPreferences.Load();
        Assert.Equal("", PlayerPreferences.LastPassword);
        // The guest's password doesn't depend on RememberPassword; the player never typed it and
        // could not enter it again.
        Assert.Equal("moth", PlayerPreferences.GuestPassword);

        PlayerPreferences.LastPassword = "lantern";
        PlayerPreferences.RememberPassword = true;
        PlayerPreferences.Save();
        PlayerPreferences.Load();
        Assert.Equal("lantern", PlayerPreferences.LastPassword);
        // Neither the preferences file nor the text meant for the log may show the password in
        // plain letters.
        Assert.DoesNotContain("lantern", File.ReadAllText(Path.Combine(UserFolder.Path, "preferences.json")));
        Assert.DoesNotContain("lantern", PlayerPreferences.LogProperties());

        PlayerPreferences.DeleteAll();
        PlayerPreferences.Load();
        // The joined text is empty only if both passwords are.
        Assert.Equal("", PlayerPreferences.LastPassword + PlayerPreferences.GuestPassword);
    }

    /// <summary>The password of a new guest is told once.</summary>
    [Fact]
    public void What_a_full_disk_did_not_take_is_written_with_the_next_save()
    {
        LoggedErrors.Expect("can't be saved");
        // A directory that bears the name of the file to be written, such as preferences.json.new,
        // makes the writing fail as a full disk would.
        string[] blocked = [.. new[] { "preferences.json", "secrets.json" }.Select(static name => Path.Combine(UserFolder.Path, name + ".new"))];
        Array.ForEach(blocked, static path => Directory.CreateDirectory(path));
        (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword) = ("[GUEST]7", "moth");
        PlayerPreferences.Save();
        Array.ForEach(blocked, Directory.Delete);
        // Nothing has changed since the failed Save, so this one writes only if the failure left
        // the values marked as unsaved.
        PlayerPreferences.Save();
        Secrets.UseFile();
        PlayerPreferences.Load();
        Assert.Equal(("[GUEST]7", "moth"), (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword));
        // Looks into the file itself, so the login must have reached the disk and not just the
        // store in memory.
        Assert.Contains("[GUEST]7", File.ReadAllText(Path.Combine(UserFolder.Path, "preferences.json")));
    }

    [Fact]
    public void A_guest_that_signed_in_with_the_form_becomes_the_guest_account()
    {
        // The prefix marks a guest even in the field for ordinary accounts. After Save and Load,
        // login and password have moved to the guest's fields, the account's are empty and
        // UseGuest has turned from false to true.
        PlayerPreferences.LastLogin = "[GUEST]7";
        PlayerPreferences.LastPassword = "moth";
        PlayerPreferences.RememberPassword = true;
        PlayerPreferences.UseGuest = false;
        PlayerPreferences.Save();
        PlayerPreferences.Load();
        Assert.Equal(("[GUEST]7", "moth", "", "", true), (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword,
            PlayerPreferences.LastLogin, PlayerPreferences.LastPassword, PlayerPreferences.UseGuest));
        // The prefix is compared with its case, so a player may be called [guest]7 without being
        // taken for a guest.
        Assert.False(PlayerPreferences.IsGuestLogin("[guest]7"));
    }

    [Fact]
    public void A_guest_never_takes_the_place_of_another()
    {
        (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.LastLogin) = ("[GUEST]mine", "moth", "[GUEST]other");
        // The guest's fields are already filled, so the other guest in LastLogin must not be moved
        // over them; the password that belongs to the first would be lost.
        PlayerPreferences.Save();
        PlayerPreferences.Load();
        Assert.Equal(("[GUEST]mine", "moth"), (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword));
    }

    [Fact]
    public void Each_server_knows_the_player_by_its_own_name()
    {
        (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword) = ("mira", "moth"); // from before there were several
        PlayerPreferences.Save();
        // The first server that is used inherits what was saved without a server; the second
        // begins empty.
        PlayerPreferences.UseServer("first", "first");
        Assert.Equal(("mira", "moth"), (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword));
        PlayerPreferences.UseServer("second", "second");
        Assert.Equal(("", ""), (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword));
        (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword) = ("ada", "owl");
        // There was no Save since ada and owl were set, so UseServer itself has to put away the
        // values of the server it leaves.
        PlayerPreferences.UseServer("first", "first");
        Assert.Equal(("mira", "moth"), (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword));
        PlayerPreferences.Load();
        PlayerPreferences.UseServer("second", "second");
        Assert.Equal(("ada", "owl"), (PlayerPreferences.LastLogin, PlayerPreferences.GuestPassword));
        PlayerPreferences.DeleteAll();
        // Values of a server are stored under their name, an @ and the server's key. DeleteAll has
        // to remove these as well as the plain ones.
        Assert.Null(Secrets.Get("GuestPassword@second"));
    }

    [Fact]
    public void Who_is_not_remembered_on_one_server_still_is_on_another()
    {
        PlayerPreferences.UseServer("own", "own");
        (PlayerPreferences.LastPassword, PlayerPreferences.RememberPassword) = ("moth", true);
        PlayerPreferences.UseServer("friend", "friend");
        Assert.True(PlayerPreferences.RememberPassword); // as before there were several
        (PlayerPreferences.LastPassword, PlayerPreferences.RememberPassword) = ("owl", false);
        PlayerPreferences.Save();
        foreach (var (server, password) in new[] { ("own", "moth"), ("friend", "") })
        {
            // Loads anew in each round, so that both servers are read from the store and not from
            // what the round before left in memory.
            PlayerPreferences.Load();
            PlayerPreferences.UseServer(server, server);
            // The expected flag follows from the password: "moth" goes with true, the empty one
            // with false.
            Assert.Equal((password, password.Length > 0), (PlayerPreferences.LastPassword, PlayerPreferences.RememberPassword));
        }
    }

    [Fact]
    public void A_server_that_says_who_it_is_is_known_wherever_it_is()
    {
        Prefs.Set("KnownServers", "own\nhttp://host:1/urls\nhttp://host:2/urls"); // as an older version left them
        Prefs.Set("GuestLogin@http://host:1/urls", "[GUEST]ada");
        Prefs.Set("LastLogin@http://host:2/urls", "mira");
        Prefs.Set("UseGuest", 0);
        PlayerPreferences.Load();
        // The stored UseGuest of 0 counts only where an account is known: host 2 has mira and
        // expects false, while host 1 has just a guest and expects true.
        Assert.Equal(("[GUEST]ada", "", true), Use("", 1)); // it hasn't answered yet
        // The same address now gives a name, and the entry found by address passes to that name.
        // This is what lets port 3 find it further down.
        Assert.Equal(("[GUEST]ada", "", true), Use("host A", 1));
        Assert.Equal(("", "mira", false), Use("http://host:2/urls", 2)); // has no name

        Assert.Equal(("", "", true), Use("", 3));
        Assert.True(PlayerPreferences.AutoLogin);
        // Found by name at an unknown address, so the guest is offered but not signed in by
        // himself.
        Assert.Equal(("[GUEST]ada", "", true), Use("host A", 3));
        Assert.False(PlayerPreferences.AutoLogin); // anybody may call himself so
        // Having been there once is not enough: the new address stays untrusted after a Load until
        // TrustServer is called and saved.
        PlayerPreferences.Load();
        Use("host A", 3);
        Assert.False(PlayerPreferences.AutoLogin);
        PlayerPreferences.TrustServer();
        PlayerPreferences.Save();
        PlayerPreferences.Load();
        Use("host A", 3);
        Assert.True(PlayerPreferences.AutoLogin);

        // Adds another nameless entry in the old form, a bare address, with a guest and his
        // password.
        Prefs.Set("KnownServers", Prefs.Text("KnownServers") + "\nhttp://host:7/urls");
        Prefs.Set("GuestLogin@http://host:7/urls", "[GUEST]pip");
        Secrets.Set("GuestPassword@http://host:7/urls", "moth");
        PlayerPreferences.Load();
        Use("", 8);
        Assert.Equal(("[GUEST]pip", "", true), Use("host C", 8)); // perhaps the old one, which had no name yet
        Assert.Equal((false, "moth"), (PlayerPreferences.AutoLogin, PlayerPreferences.GuestPassword));
        PlayerPreferences.ForgetGuest(); // it was another one
        // After ForgetGuest the guess is not repeated for the next unknown name, yet the entry
        // itself survives: port 7, its own address, still gets pip.
        Assert.Equal(("", "", true), Use("host D", 9));
        Assert.Equal(("[GUEST]pip", "", true), Use("host E", 7));

        // Port 1 once belonged to host A, but a name that differs outweighs a known address. Both
        // names then keep their own guests, whatever port they use.
        Assert.Equal(("", "", true), Use("host B", 1)); // another one has taken the port
        PlayerPreferences.GuestLogin = "[GUEST]eve";
        Assert.Equal(("[GUEST]ada", "", true), Use("host A", 3));
        Assert.Equal(("[GUEST]eve", "", true), Use("host B", 1));

        // Switches to the server and returns what it knows of the player. Where identity is empty,
        // only the address can identify it.
        static (string Guest, string Account, bool UseGuest) Use(string identity, int port)
        {
            PlayerPreferences.UseServer(identity, $"http://host:{port}/urls");
            return (PlayerPreferences.GuestLogin, PlayerPreferences.LastLogin, PlayerPreferences.UseGuest);
        }
    }

    /// <summary>As an older version has left what it knew, and as this one does.</summary>
    [Theory]
    [InlineData("http://host/{version}/urls", "", "http://host/0.9.1/urls", "[GUEST]ada", true)]
    [InlineData("http://host/{version}/urls", "A", "host A", "[GUEST]ada", true)]
    [InlineData("http://host/{version}/urls?key=1", "", "http://host/0.9.1/urls", "[GUEST]ada", false)] // perhaps another key's
    [InlineData("http://host/{version}/urls?key=1", "A", "host A", "[GUEST]ada", false)]
    [InlineData("http://host/{version}/urls", "", "http://host/beta/urls", "", true)]
    [InlineData("http://host/urls?key=1", "", "http://host/urls?", "", true)] // this version's, of the server without a key
    public void An_update_leaves_each_server_its_guest(string listed, string name, string identity, string guest, bool signsIn)
    {
        // An entry has three fields parted by tabs: identity, the suffix of its keys, and address.
        // GuestLogin@1 thus belongs to the second line. The identity is the address or, with a
        // name, host and name, as in "host A". The 0.9.2 line knows no guest, and the first four
        // rows still expect ada.
        Prefs.Set("KnownServers", $"own\t\town\n{identity}\t@1\t{(identity == "host A" ? "http://host/0.9.1/urls" : identity)}\nhttp://host/0.9.2/urls\t@2\thttp://host/0.9.2/urls");
        Prefs.Set("GuestLogin@1", "[GUEST]ada");
        PlayerPreferences.Load();
        Visit(listed, name);
        Assert.Equal((guest, signsIn), (PlayerPreferences.GuestLogin, PlayerPreferences.AutoLogin));
        // TrustServer settles the doubtful rows too: with ?key=1 the first visit expects AutoLogin
        // false, and after Save and Load it is true.
        PlayerPreferences.TrustServer();
        PlayerPreferences.Save();
        PlayerPreferences.Load();
        Visit(listed, name);
        Assert.Equal((guest, true), (PlayerPreferences.GuestLogin, PlayerPreferences.AutoLogin));
        // A query may hold a key, so it must not stand readable in the list of servers.
        Assert.DoesNotContain("key=1", Prefs.Text("KnownServers"), StringComparison.Ordinal);
    }

    [Fact]
    public void A_server_gets_no_login_of_another_by_its_name_or_its_query()
    {
        const string USUAL = "http://usual/urls", STRANGE = "http://strange/urls";
        // The login is stored for this address with its query; every visit in the loop below
        // differs in host or query and must find nothing.
        Visit(USUAL + "?id=1", "");
        (PlayerPreferences.LastLogin, PlayerPreferences.LastPassword) = ("mira", "moth");
        PlayerPreferences.TrustServer();
        PlayerPreferences.Save();
        // The third field is the place under which the first entry is kept.
        string place = Prefs.Text("KnownServers").Split('\t')[2];
        // Written down as it is, this name would break up into a line of its own, which claims the
        // usual server's place for x. Tabs and line breaks in a name must not reach the list.
        Visit(STRANGE, $"x\t\t{place}\ny");
        foreach (var (address, name) in new[] { (STRANGE, "x"), (STRANGE, ""), (USUAL + "?id=2", ""), (USUAL, "") })
        {
            Visit(address, name);
            Assert.Equal(("", ""), (PlayerPreferences.LastLogin, PlayerPreferences.LastPassword));
        }
        Visit(USUAL + "?id=1", "");
        Assert.Equal("mira", PlayerPreferences.LastLogin);

        // Where a version that believed such a name has written it down.
        Prefs.Set("KnownServers", $"{Prefs.Text("KnownServers")}\nstrange z\t\t{STRANGE}");
        PlayerPreferences.Load();
        // The identity "strange z" now matches a stored line whose suffix is empty, and still mira
        // must not be handed out.
        Visit(STRANGE, "z");
        Assert.Equal("", PlayerPreferences.LastLogin);
    }

    /// <summary>
    /// Makes the game meet a server by setting CurrentServerInfo. Setting it to null afterwards
    /// must leave the preferences on that server, since the callers read them only then.
    /// </summary>
    private static void Visit(string address, string name)
    {
        GameSingleton.CurrentServerInfo = new("", address) { Urls = new() { ServerName = name } };
        GameSingleton.CurrentServerInfo = null;
    }

    [Fact]
    public void Each_account_has_its_own_hints()
    {
        SignIn(-123);
        PlayerPreferences.ShowHelpTooltip = false;
        SignIn(5, save: false);
        // The profile is already that of account 5, but the values in memory are still those of
        // -123. Save has to write them under the account they were read for, as the next two lines
        // check.
        PlayerPreferences.Save(); // before the second account's settings are read
        Assert.Equal(2, Prefs.Int("-123_TutorialState"));
        Assert.False(Prefs.Has("5_TutorialState"));
        PlayerPreferences.LoadPlayerPrefs();
        Assert.True(PlayerPreferences.ShowHelpTooltip);

        // Each server counts its accounts from the start.
        PlayerPreferences.ShowHelpTooltip = false;
        PlayerPreferences.UseServer("first", "first");
        PlayerPreferences.UseServer("second", "second");
        // The profile is still account 5, so only the change of server can bring the hint back.
        PlayerPreferences.LoadPlayerPrefs();
        Assert.True(PlayerPreferences.ShowHelpTooltip);

        // Despite its name, save decides whether the new account's settings are read; false leaves
        // the former account's in memory.
        void SignIn(long hash, bool save = true)
        {
            ZepMain.PlayerProfile = NewPlayer(hash);
            if (save)
                PlayerPreferences.LoadPlayerPrefs();
        }
    }

    [Fact]
    public void Each_player_finds_the_kind_of_fight_that_he_chose_himself()
    {
        // The server proposes VersusIa on each sign-in. It counts only for a player who hasn't
        // chosen on this computer, as player 2 at first.
        Assert.Equal(GameType.RandomRanked, SignIn(1, chosen: GameType.RandomRanked));
        Assert.Equal(GameType.RandomRanked, SignIn(1));
        Assert.Equal(GameType.VersusIa, SignIn(2));
        Assert.Equal(GameType.RandomRanked, SignIn(2, chosen: GameType.RandomRanked));
        GameSingleton.CurrentServerInfo = new("elsewhere", "http://elsewhere");
        Assert.Equal(GameType.VersusIa, SignIn(2)); // somebody else, whom another server gave the same number
        GameSingleton.CurrentServerInfo = null;

        // The profile is set first, so that the choice is kept for this player, and FromServer
        // comes last, so that it could overwrite the choice if it ignored it.
        static GameType SignIn(long player, GameType? chosen = null)
        {
            ZepMain.PlayerProfile = NewPlayer(player);
            if (chosen is { } type)
                PlayerPreferences.LastGameType = type;
            PlayerPreferences.FromServer(new() { LastGameType = GameType.VersusIa }, player);
            return PlayerPreferences.LastGameType;
        }
    }

    [Fact]
    public void The_end_of_the_tutorial_is_remembered()
    {
        var profile = NewPlayer();
        profile.TutoStep = TutorialStep.Tuto3;
        ZepMain.PlayerProfile = profile;
        Assert.False(PlayerPreferences.HasFinishedTuto);
        // The profile is changed after it was handed over, so HasFinishedTuto must read the step
        // at each call.
        profile.TutoStep = TutorialStep.TutoDone;
        Assert.True(PlayerPreferences.HasFinishedTuto);
    }

    /// <summary>
    /// 1024 / 768 is 1.33, which is 4:3, while 1920 / 1080 is 1.78.
    /// </summary>
    [Theory]
    [InlineData(1024, 768, true)]
    [InlineData(1920, 1080, false)]
    public void The_screens_shape_is_known(int width, int height, bool is4By3)
    {
        Displays.Set(width, height, full: false);
        Assert.Equal(is4By3, PlayerPreferences.Is4_3);
    }

    /// <summary>
    /// The tests tell accounts apart by hash alone; the other arguments are the same for all.
    /// </summary>
    private static PlayerProfile NewPlayer(long hash = 1) => new(1, hash, new(), "", false, null);
}
