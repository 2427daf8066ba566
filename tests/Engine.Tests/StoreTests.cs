/*
 * Checks that preferences, secrets and the window's size outlast restarts, damaged or held files,
 * failed saves and a system store that comes and goes. The stores, the user's folder and the
 * patience with held files are static, so the constructor points them at a new temporary folder,
 * and Dispose restores or clears what a test has changed. Prefs.Reset and Secrets.UseFile play the
 * part of a new start: memory is dropped and the files are read again. Tests thus write, spoil or
 * hold files, start anew and look at what comes back.
 */
using System.Globalization;
using Corvane.Files;
using SDL;

namespace Engine.Tests;

public sealed class StoreTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("store").FullName;
    /// <summary>
    /// Taken before a test can change it, so that Dispose can put it back.
    /// </summary>
    private readonly TimeSpan m_patience = PatientFile.Patience;

    public StoreTests()
    {
        // The folder comes first, since the stores take their files from the folder that is set
        // when they open.
        UserFolder.Path = m_folder;
        Prefs.Reset();
        Secrets.UseFile();
    }

    public void Dispose()
    {
        PatientFile.Patience = m_patience;
        PatientFile.Holder = null;
        Directory.Delete(m_folder, recursive: true);
        Prefs.Reset();
    }

    [Fact]
    public void Preferences_come_back_as_what_they_were()
    {
        var culture = CultureInfo.CurrentCulture;
        // French writes a decimal comma. The values are saved under it and read under the former
        // culture, so the file mustn't depend on either.
        CultureInfo.CurrentCulture = new CultureInfo("fr-FR");
        Prefs.Set("whole", 5);
        Prefs.Set("number", 5f);
        Prefs.Set("small", 1.17549435E-38f);
        Prefs.Set("third", 1 / 3f);
        Prefs.Set("text", "é\n\"");
        Prefs.Set("gone", 1);
        Prefs.Delete("gone");
        Prefs.Save();
        Prefs.Reset();
        CultureInfo.CurrentCulture = culture;
        Assert.Equal((5, 5f, 1.17549435E-38f, 1 / 3f, "é\n\""),
            (Prefs.Int("whole"), Prefs.Float("number"), Prefs.Float("small"), Prefs.Float("third"), Prefs.Text("text")));
        // The kind of a number is kept too: 5f isn't found as an int nor 5 as a float, so the
        // defaults 7 and 8 come back.
        Assert.Equal((7, 8f, "none"), (Prefs.Int("number", 7), Prefs.Float("whole", 8), Prefs.Text("gone", "none")));
        Assert.False(Prefs.Has("gone"));
    }

    [Fact]
    public void Whoever_has_the_folder_has_it_alone()
    {
        UserFolder.Path = Path.Combine(m_folder, "new");
        Directory.CreateDirectory(UserFolder.Path);
        string mark = Path.Combine(UserFolder.Path, "running");
        // With no patience Take gives up at once instead of waiting for the mark to be let go.
        PatientFile.Patience = TimeSpan.Zero;
        using (new FileStream(mark, FileMode.Create, FileAccess.ReadWrite, FileShare.None))
            Assert.False(UserFolder.Take());
        // What another one has left there keeps nobody out.
        Assert.True(File.Exists(mark));
        Assert.True(UserFolder.Take());
        // Take keeps the mark open, so even this process can't open it a second time.
        Assert.ThrowsAny<IOException>(() => new FileStream(mark, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose());
        UserFolder.Path = Path.Combine(m_folder, "second");
        Assert.True(UserFolder.Take());
        UserFolder.Leave(); // else Windows deletes nothing there
    }

    /// <summary>
    /// Spoils one file at a time, first the main one and then its copy. The next start must bring
    /// back both, byte for byte, from the one still whole.
    /// </summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("secrets.json")]
    [InlineData("secrets.key")]
    public void A_file_that_is_damaged_or_missing_comes_back_from_its_copy(string name)
    {
        Prefs.Set("guest", "Mirabel");
        Prefs.Save();
        Secrets.Set("guest", "moth");
        string file = Path.Combine(m_folder, name), copy = Path.Combine(m_folder, "copies", name);
        byte[] whole = File.ReadAllBytes(file);
        // Empty, cut to a third, and of the right length but all zeros.
        byte[][] damages = [[], whole[..(whole.Length / 3)], new byte[whole.Length]];
        foreach (string damaged in new[] { file, copy })
        {
            foreach (byte[] damage in damages)
            {
                File.WriteAllBytes(damaged, damage);
                Read();
            }
            File.Delete(damaged);
            Read();
        }
        // Each damaged state of the main file is set aside under the next number, in the order of
        // the damages.
        Assert.Equal(damages, new[] { "", "2", "3" }.Select(n => File.ReadAllBytes($"{file}.damaged{n}")));

        // What the player has deleted lives on nowhere.
        Secrets.Set("guest", null);
        // Files set aside from secrets.json may still hold the deleted secret, so they must be
        // gone. Those of the other two names stay.
        Assert.Equal(name != "secrets.json", File.Exists(file + ".damaged"));
        // With the main file gone, the start has only the copy to go by. Null shows that the
        // secret has left that one too.
        File.Delete(Path.Combine(m_folder, "secrets.json"));
        Secrets.UseFile();
        Assert.Null(Secrets.Get("guest"));

        // Starts both stores anew and checks values and bytes. As it finds both files whole again,
        // each damage begins from a sound state.
        void Read()
        {
            Prefs.Reset();
            Secrets.UseFile();
            Assert.Equal(("Mirabel", "moth"), (Prefs.Text("guest"), Secrets.Get("guest")));
            Assert.Equal([whole, whole], new[] { file, copy }.Select(File.ReadAllBytes));
        }
    }

    /// <summary>Most leave a file that can be read, and in it another login or a password that opens nothing.</summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("secrets.json")]
    [InlineData("secrets.key")]
    public void A_wrong_bit_never_replaces_the_right_one(string name)
    {
        Prefs.Set("guest", "Mirabel");
        Prefs.Save();
        Secrets.Set("guest", "moth");
        string file = Path.Combine(m_folder, name);
        byte[] whole = File.ReadAllBytes(file);
        // One bit at a time, in every third byte. The read repairs the file, which the last
        // assertion confirms before the next round.
        for (int at = 0; at < whole.Length; at += 3)
        {
            byte[] wrong = [.. whole];
            // Turns a "b" (98) into a "c" (99), for example, which is still good JSON, so parsing
            // alone wouldn't notice it.
            wrong[at] ^= 1;
            File.WriteAllBytes(file, wrong);
            Prefs.Reset();
            Secrets.UseFile();
            Assert.Equal(("Mirabel", "moth"), (Prefs.Text("guest"), Secrets.Get("guest")));
            Assert.Equal(whole, File.ReadAllBytes(file));
        }
    }

    [Fact]
    public void A_file_with_a_wrong_bit_is_better_than_none()
    {
        Prefs.Set("guest", "Mirabel");
        Prefs.Save();
        // Without the copy there is nothing to repair from, so the changed name is taken as it is.
        Directory.Delete(Path.Combine(m_folder, "copies"), recursive: true);
        string file = Path.Combine(m_folder, "preferences.json");
        File.WriteAllText(file, File.ReadAllText(file).Replace("Mirabel", "Mirabem"));
        Prefs.Reset();
        Assert.Equal("Mirabem", Prefs.Text("guest"));
        // Reading has neither set the file aside nor made a copy of it.
        Assert.Equal([file], Directory.GetFiles(m_folder, "preferences*", SearchOption.AllDirectories));
    }

    [Fact]
    public void A_damaged_file_without_a_copy_is_set_aside()
    {
        string path = Path.Combine(m_folder, "preferences.json");
        // Both are JSON that breaks off. Each start sets its file aside under a new number, and
        // the default is returned.
        foreach (string damage in new[] { "{", "[" })
        {
            File.WriteAllText(path, damage);
            Prefs.Reset();
            Assert.Equal("EN", Prefs.Text("language", "EN"));
        }
        Assert.Equal(["{", "["], new[] { "", "2" }.Select(n => File.ReadAllText($"{path}.damaged{n}")));
        Prefs.Set("language", "RU");
        Prefs.Save();
        Prefs.Reset();
        Assert.Equal("RU", Prefs.Text("language"));
    }

    [Fact]
    public void A_failed_save_keeps_the_old_file_and_is_tried_again()
    {
        LoggedErrors.Expect("The preferences can't be saved");
        Prefs.Set("a", 1);
        Prefs.Save();
        string blocked = Path.Combine(m_folder, "preferences.json.new");
        // A save writes to this name first. A folder that bears it makes the writing fail before
        // the old file is touched.
        Directory.CreateDirectory(blocked);
        Prefs.Set("a", 2);
        Prefs.Save();
        Assert.Contains("1", File.ReadAllText(Path.Combine(m_folder, "preferences.json")));
        Directory.Delete(blocked);
        // Nothing has been set since the failure, so this save writes only if the 2 still counts
        // as unsaved.
        Prefs.Save();
        Prefs.Reset();
        Assert.Equal(2, Prefs.Int("a"));
    }

    /// <summary>Each start may find another store.</summary>
    [Fact]
    public void Secrets_are_found_when_the_systems_store_comes_or_fails()
    {
        Secrets.Set("guest", "moth");
        var store = new SystemStandIn();
        // Opening with a store that answers moves the secret out of the file into the store, and
        // not even its name stays behind.
        Secrets.Use(store);
        Assert.Equal("moth", Secrets.Get("guest"));
        Assert.Equal("moth", store.Values["guest"]);
        Assert.DoesNotContain("guest", File.ReadAllText(Path.Combine(m_folder, "secrets.json")));
        store.IsLocked = true;
        // The store refuses, so the file takes the secret, and the new start on the next line
        // finds it there.
        Secrets.Set("guest", "owl");
        Secrets.Use(store);
        Assert.Equal("owl", Secrets.Get("guest"));
        store.IsLocked = false;
        Secrets.Set("guest", "elk");
        Assert.Equal("elk", store.Values["guest"]);
        store.IsLocked = true;
        // The store still has "elk" and the file now has "hare". On reopening, the file's value is
        // the newer one and has to replace the store's.
        Secrets.Set("guest", "hare");
        store.IsLocked = false;
        Secrets.Reopen();
        Assert.Equal(("hare", "hare"), (Secrets.Get("guest"), store.Values["guest"]));
        Assert.DoesNotContain("guest", File.ReadAllText(Path.Combine(m_folder, "secrets.json")));
        Secrets.Use(store);
        Assert.Equal("hare", Secrets.Get("guest"));
    }

    [Fact]
    public void A_store_that_is_slow_or_broken_is_asked_once()
    {
        var store = new SystemStandIn();
        using var answers = new ManualResetEventSlim();
        // Holds each call until the event is set. Set has to follow, or the call left behind would
        // wait on.
        store.Answer = answers.Wait;
        var slow = new SystemStore(store, TimeSpan.Zero);
        Assert.False(slow.Set("guest", "moth"));
        answers.Set();
        // The store could answer by now, but after one timeout this object doesn't ask again.
        Assert.Null(slow.Get("guest"));
        store.Answer = static () => throw new DllNotFoundException();
        var broken = new SystemStore(store, TimeSpan.FromMinutes(1));
        Assert.Null(broken.Get("guest"));
        store.Answer = static () => { };
        // The same after an exception: the object has given up for good, and only a new one, as on
        // the next line, reaches the store.
        Assert.False(broken.Set("guest", "owl"));
        Assert.True(new SystemStore(store, TimeSpan.FromMinutes(1)).Set("guest", "owl"));
    }

    [Fact]
    public void Two_folders_of_a_user_have_secrets_of_their_own()
    {
        var store = new SystemStore(new SystemStandIn(), TimeSpan.FromMinutes(1));
        Secrets.Use(store);
        Secrets.Set("guest", "moth");
        // The same store serves both folders, so a secret has to be filed there under its folder
        // as well as its key.
        UserFolder.Path = Path.Combine(m_folder, "second");
        Secrets.Use(store);
        Assert.Null(Secrets.Get("guest"));
        Secrets.Set("guest", "owl");
        UserFolder.Path = m_folder;
        Secrets.Use(store);
        Assert.Equal("moth", Secrets.Get("guest"));
    }

    /// <summary>The store of this machine's system is really used, where there is one; those of others are missing here.</summary>
    [Theory]
    [InlineData("Windows")]
    [InlineData("OSX")]
    [InlineData("Linux")]
    public void A_system_keeps_secrets_or_leaves_them_to_the_file(string system)
    {
        var store = SystemStore.Open(system);
        // The libraries of other systems are missing on Linux, and Open answers with null instead
        // of throwing. Its own store may be missing as well, so nothing is asserted about that.
        if (OperatingSystem.IsLinux() && system != "Linux")
            Assert.Null(store);
        if (OperatingSystem.IsWindows() && system == "Windows")
            Assert.NotNull(store);
        Secrets.Use(store);
        Secrets.Set("guest", "möth 🦋");
        // Without a store both sides are false. With one, it must itself hold the text, so a
        // silent retreat to the file would show.
        Assert.Equal(store != null, store?.Get("guest") == "möth 🦋");
        Secrets.Use(store);
        Assert.Equal("möth 🦋", Secrets.Get("guest"));
        Secrets.Set("guest", null);
        // Deleting what is no longer there must do no harm.
        Secrets.Set("guest", null);
        Assert.Null(Secrets.Get("guest"));
    }

    /// <summary>
    /// Keeps secrets in memory in place of the system's store. While locked it reads as null and
    /// refuses to write. Answer runs at the start of each call and may block or throw, to play a
    /// slow or broken store.
    /// </summary>
    private sealed class SystemStandIn : ISecretStore
    {
        public Dictionary<string, string?> Values { get; } = [];

        public bool IsLocked { get; set; }

        public Action Answer { get; set; } = static () => { };

        public string? Get(string key)
        {
            Answer();
            return IsLocked ? null : Values.GetValueOrDefault(key);
        }

        public bool Set(string key, string? value)
        {
            Answer();
            if (!IsLocked)
                Values[key] = value;
            return !IsLocked;
        }
    }

    [Fact]
    public void Only_the_user_can_read_secrets()
    {
        Secrets.Set("password", "hush");
        Secrets.UseFile();
        Assert.Equal("hush", Secrets.Get("password"));
        foreach (string file in new[] { "secrets.json", "secrets.key" })
        {
            Assert.DoesNotContain("hush", File.ReadAllText(Path.Combine(m_folder, file)));
            // Reading and writing for the owner, nothing for group and others.
            if (!OperatingSystem.IsWindows())
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(Path.Combine(m_folder, file)));
        }
        Secrets.Set("password", null);
        Assert.Null(Secrets.Get("password"));
    }

    /// <summary>The password of a guest is all that leads to his cards.</summary>
    [Fact]
    public void Secrets_in_clear_text_are_taken_over_and_a_damaged_one_costs_no_other()
    {
        LoggedErrors.Expect("The text has been cut");
        string path = Path.Combine(m_folder, "secrets.json");
        // A file with plain values. The first start must read them and at once write them back
        // unreadable.
        File.WriteAllText(path, """{"password":"hush","guest":"moth"}""");
        Secrets.UseFile();
        Assert.Equal(("hush", "moth"), (Secrets.Get("password"), Secrets.Get("guest")));
        string kept = File.ReadAllText(path);
        Assert.DoesNotContain("moth", kept);
        Secrets.UseFile();
        Assert.Equal("moth", Secrets.Get("guest"));
        // Four more letters spoil the password's value, while the file stays good JSON and the
        // other entry is untouched.
        File.WriteAllText(path, kept.TrimEnd().Replace("\"password\":\"", "\"password\":\"AAAA"));
        Secrets.UseFile();
        Assert.Equal((null, "moth"), (Secrets.Get("password"), Secrets.Get("guest")));
        Secrets.Set("other", "owl");
        // Saving another secret must write the unreadable entry back as it was and not drop it.
        Assert.Contains("\"AAAA", File.ReadAllText(path));
    }

    /// <summary>Neither of them may be replaced meanwhile, which the system would allow.</summary>
    [Theory]
    [InlineData("secrets.json")]
    [InlineData("secrets.key")]
    public void Secrets_out_of_reach_are_told_from_none_and_left_alone(string name)
    {
        LoggedErrors.Expect("can't be read");
        // No files yet: having no secrets counts as read.
        Assert.True(Secrets.TryRead());
        Secrets.Set("guest", "moth");
        using (Hold(name))
        {
            Assert.False(Secrets.TryRead());
            Assert.Null(Secrets.Get("guest"));
            Assert.False(Secrets.Set("other", "owl"));
        }
        // The refused Set was not kept for later: "other" is still missing once the file is free.
        Assert.True(Secrets.TryRead());
        Assert.Equal(("moth", null), (Secrets.Get("guest"), Secrets.Get("other")));
    }

    /// <summary>
    /// Opens an existing file so that nobody else can, until the stream is disposed. It also sets
    /// the patience to zero, so a test that wants waiting must raise it afterwards.
    /// </summary>
    private FileStream Hold(string name)
    {
        PatientFile.Patience = TimeSpan.Zero;
        return new(Path.Combine(m_folder, name), FileMode.Open, FileAccess.ReadWrite, FileShare.None);
    }

    [Fact]
    public void A_secret_that_could_not_be_written_is_written_when_it_is_set_again()
    {
        LoggedErrors.Expect("The secrets can't be saved");
        string blocked = Path.Combine(m_folder, "secrets.json.new");
        Directory.CreateDirectory(blocked);
        Assert.False(Secrets.Set("guest", "moth"));
        Directory.Delete(blocked);
        // The same value again. It must not be skipped as unchanged, because it never reached the
        // file.
        Assert.True(Secrets.Set("guest", "moth"));
        Secrets.UseFile();
        Assert.Equal("moth", Secrets.Get("guest"));
    }

    [Fact]
    public async Task Files_that_somebody_holds_for_a_moment_are_waited_for()
    {
        LoggedErrors.Expect("preferences.json can't be read");
        Prefs.Set("guest", "Mirabel");
        Prefs.Save();
        Secrets.Set("guest", "moth");
        FileStream[] held = [Hold("preferences.json"), Hold("secrets.json")];
        Assert.False(Prefs.TryRead());
        PatientFile.Patience = TimeSpan.FromMinutes(1);
        // Lets go from another thread, as the reads below block this one while they wait.
        var release = Task.Run(async () =>
        {
            await Task.Delay(200);
            Array.ForEach(held, static file => file.Dispose());
        });
        Assert.True(Prefs.TryRead());
        Secrets.UseFile();
        Assert.Equal(("Mirabel", "moth"), (Prefs.Text("guest"), Secrets.Get("guest")));
        // Makes sure that both files are closed before Dispose deletes the folder, and brings up
        // any error of the task.
        await release;
    }

    /// <summary>Windows refuses to rename one meanwhile.</summary>
    [Fact]
    public void Another_program_may_look_at_each_new_file_and_no_frame_waits_for_it()
    {
        int refusals = 0;
        // Refuses a file that was written within the last 400 milliseconds, as if a scanner had it
        // open. The code is that of a Windows sharing violation.
        PatientFile.Holder = file =>
        {
            if (!File.Exists(file) || DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > TimeSpan.FromMilliseconds(400))
                return;
            refusals++;
            throw new IOException("In use.", unchecked((int)0x80070020));
        };
        Prefs.Set("language", "FR");
        // One refusal and Save returns, without waiting. The file is left to Step, which tries
        // again as frames go by.
        Assert.False(Prefs.Save());
        Assert.Equal(1, refusals);
        Assert.True(SpinWait.SpinUntil(() =>
        {
            Prefs.Step();
            return File.Exists(Path.Combine(m_folder, "preferences.json"));
        }, TimeSpan.FromSeconds(10)));
        Prefs.Set("language", "RU");
        Assert.False(Prefs.Save());
        // Close, unlike Save, has to see the file written: the reset after it drops what is in
        // memory.
        Prefs.Close();
        Prefs.Reset();
        Assert.Equal("RU", Prefs.Text("language"));
        // Setting a secret succeeds within the call although each new file is refused at first, so
        // it waits that out.
        Assert.True(Secrets.Set("guest", "moth"));
    }

    [Fact]
    public void Preferences_that_cannot_be_read_are_told_from_none()
    {
        PatientFile.Patience = TimeSpan.Zero;
        Assert.True(Prefs.TryRead());
        string path = Path.Combine(m_folder, "preferences.json");
        // A folder of this name exists but can't be read as a file, which must not pass for having
        // no preferences.
        Directory.CreateDirectory(path);
        LoggedErrors.Expect("preferences.json can't be read");
        Assert.False(Prefs.TryRead());
        Directory.Delete(path);
        File.WriteAllText(path, "{}");
        Assert.True(Prefs.TryRead());
    }

    /// <summary>How large a window is found that SDL shows nowhere. It is left in another size.</summary>
    private static unsafe (int Width, int Height) FindWindow()
    {
        // Has to be set before the window opens, as SDL chooses its driver then.
        SDL3.SDL_SetEnvironmentVariable(SDL3.SDL_GetEnvironment(), "SDL_VIDEO_DRIVER", "offscreen", true);
        Assert.True(MainLoop.Open(new(), null));
        Displays.Restore();
        var found = (Displays.Width, Displays.Height);
        // Close keeps this size in the preferences, and the reset makes the next call read it from
        // the file.
        SDL3.SDL_SetWindowSize(Window.Handle, 1000, 700);
        MainLoop.Close();
        Prefs.Reset();
        new Bench().Dispose(); // else the next test would draw into a window that is gone
        return found;
    }

    [Fact]
    public void The_window_has_the_size_in_which_it_was_left()
    {
        // The order counts: the first call finds the default size and leaves the one that the
        // second must find.
        Assert.NotEqual((1000, 700), FindWindow());
        Assert.Equal((1000, 700), FindWindow());
    }

    /// <summary>Some systems place windows themselves, and say only later on which monitor.</summary>
    [Theory]
    [InlineData(2000, 1400, 2, 1000, 700)]
    [InlineData(2560, 1400, 1, 1024, 768)]
    public void A_window_from_another_monitor_is_neither_shrunk_nor_larger_than_this_one(int oldWidth, int oldHeight, float density, int width, int height)
    {
        // The old size is in pixels: 2000 by 1400 at density 2 make 1000 by 700 here. 2560 by 1400
        // at density 1 are too large and come back as 1024 by 768.
        Prefs.Set("DisplayWidth", oldWidth);
        Prefs.Set("DisplayHeight", oldHeight);
        Prefs.Set("DisplayDensity", density);
        Assert.Equal((width, height), FindWindow());
    }

    [Theory]
    [InlineData(100, 60, 900, 600, 100, 60, 900, 600)]
    [InlineData(900, 300, 900, 600, 379, 175, 900, 600)] // hung off a little
    [InlineData(-2500, -90, 900, 600, 1, 20, 900, 600)] // its monitor is gone
    [InlineData(61, 60, 1920, 1080, 1, 20, 1278, 755)]
    public void All_of_the_window_is_in_sight(int x, int y, int w, int h, int foundX, int foundY, int foundW, int foundH)
    {
        // The free area ends at 1279 and 775. A window at 900, 300 would reach 1800 and 900, so it
        // moves to 1279 - 900 = 379 and 775 - 600 = 175. One too far to the left or top goes to 1,
        // 20, and only one larger than the area is shrunk, to 1278 by 755.
        var found = Displays.Fit(new() { x = x, y = y, w = w, h = h }, free: new() { x = 1, y = 20, w = 1278, h = 755 });
        Assert.Equal((foundX, foundY, foundW, foundH), (found.x, found.y, found.w, found.h));
    }
}
