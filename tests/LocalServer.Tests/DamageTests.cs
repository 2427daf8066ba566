/*
 * Plays two evenings into real files, damages the database, its journal or its copy, and checks
 * what an AccountStore makes of them when it is opened again. Play writes the number of the
 * evening into each guest's records, so Read can tell from a record whether it is of the second
 * evening, of the first or lost. Opening is also what mends, so Read changes the folder, and a
 * second Read shows whether the mending lasted. Each test works in folders below its own m_folder,
 * and CopyFolder gives a trial a fresh one. Two tests also use the static PatientFile.Holder to
 * refuse access to files, and must set it back to null.
 */
using Corvane.Files;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace LocalServer.Tests;

/// <summary>A disk, a virus scanner or a killed game damages the files of guests who have played on two evenings.</summary>
public sealed class DamageTests : IDisposable
{
    private const int GUESTS = 12, PLACES = 100, ZEROS = 512;
    private const string FILE = "server/accounts.db", JOURNAL = FILE + "-wal", COPY = "copies/accounts.db";

    private readonly string m_folder = Directory.CreateTempSubdirectory("damage-").FullName;

    /// <summary>
    /// Stands in the constructor because xUnit makes a new object for each case, so it comes before
    /// any store is opened.
    /// </summary>
    public DamageTests() => LoggedErrors.Expect("The accounts were damaged or missing");

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Theory]
    [InlineData(FILE, false)]
    [InlineData(COPY, false)]
    [InlineData(FILE, true)]
    [InlineData(JOURNAL, true)]
    [InlineData(COPY, true)]
    public void Whatever_happens_to_one_file_everybody_goes_on(string file, bool isKilled)
    {
        string played = Play(isKilled);
        byte[] whole = File.ReadAllBytes(Path.Combine(played, file));
        // Guards the trial itself: in a smaller file the zeros would cover too much of it to be a
        // local damage.
        Assert.True(whole.Length > 10 * ZEROS);
        // Null stands for a deleted file; the others are the bytes to write in its place.
        var damages = new List<byte[]?> { null, Array.Empty<byte>(), whole[..(whole.Length / 2)] };
        for (int i = 0; i < PLACES; i++)
        {
            // Spreads the places evenly from the first byte to the last possible block: 0 for i =
            // 0, and the length less 512 for i = 99. The long keeps the product from overflowing.
            int place = (int)((long)(whole.Length - ZEROS) * i / (PLACES - 1));
            byte[] zeros = [.. whole], wrong = [.. whole];
            zeros.AsSpan(place, ZEROS).Clear();
            damages.Add(zeros);
            // Most single ones are none to the database.
            wrong[place + i] ^= (byte)(1 << (i % 8));
            if (i % 4 == 0)
                damages.Add(wrong);
        }
        foreach (byte number in new byte[] { 0, 255 })
        {
            byte[] lost = [.. whole];
            // 32 bytes of journal header and five frames of 24 + 4096 bytes come to 20632, where
            // the sixth frame begins with its page number. In the other files these are just four
            // more bytes.
            lost.AsSpan(32 + 5 * (24 + 4096), 4).Fill(number); // in a journal, where a page belongs
            damages.Add(lost);
        }
        Parallel.For(0, damages.Count, i =>
        {
            string folder = CopyFolder(played, $"{i}");
            if (damages[i] is { } damaged)
                File.WriteAllBytes(Path.Combine(folder, file), damaged);
            else
                File.Delete(Path.Combine(folder, file));

            uint[] evenings = Read(folder);
            // A game that ended well has left two files that are equal.
            Assert.All(evenings, e => Assert.InRange(e, isKilled && file != COPY ? 1u : 2u, 2u));
            // What is lost may still be mended by hand. A journal cut off counts as a shorter one, of which all is read.
            if (evenings.Contains(1u) && damages[i] is { Length: > 0 } kept && (file != JOURNAL || kept.Length == whole.Length))
                Assert.Contains(Directory.GetFiles(folder, "*.old*", SearchOption.AllDirectories), f => File.ReadAllBytes(f).SequenceEqual(kept));
            // The second start must find the same, or the first one mended only what it held in
            // memory.
            Assert.Equal(evenings, Read(folder));
        });
    }

    /// <summary>Be it a backup or the folder of somebody who has played as often.</summary>
    [Fact]
    public void A_file_that_comes_back_replaces_nothing_newer()
    {
        string home = Play(isKilled: true), before = CopyFolder(home, "before"), middle, other = Path.Combine(m_folder, "other");
        using (var accounts = Open(home))
        {
            accounts.Save(accounts.Find(1)!, new BalanceEvent { Zubel = 3 });
            accounts.Settle();
            // Copied while the store is open, after Settle, so it holds 3 while the home folder
            // goes on to 4.
            middle = CopyFolder(home, "middle");
            accounts.Save(accounts.Find(1)!, new BalanceEvent { Zubel = 4 });
        }
        // Three evenings, because the home folder has also been played on three times; the count
        // of evenings alone can't tell the two apart.
        for (uint evening = 1; evening <= 3; evening++)
        {
            using var accounts = Open(other);
            accounts.Save(accounts.Find(1) ?? accounts.CreateGuest("en", "Guest1").Account, new BalanceEvent { Zubel = 10 + evening });
        }
        // With each pair goes the balance expected at first: that of the folder brought in, though
        // the copy left at home holds a 4.
        foreach (var (from, zubel) in new[] { (before, 2u), (middle, 3u), (other, 13u) })
        {
            // From is a full path, so Path.Combine drops m_folder and the new folder stands beside
            // it.
            string folder = CopyFolder(home, from + "-back");
            Assert.Empty(Directory.GetFiles(folder, "*.old*", SearchOption.AllDirectories));
            Directory.Delete(Path.Combine(folder, "server"), recursive: true);
            CopyFolder(Path.Combine(from, "server"), Path.Combine(folder, "server"));
            Assert.Equal(zubel, Read(folder)[0]);
            // The newer state was set aside and not lost: put in place of the file by hand, it
            // brings back the 4.
            File.Move(Path.Combine(folder, COPY + ".old1"), Path.Combine(folder, FILE), overwrite: true);
            Assert.Equal(4u, Read(folder)[0]);
        }
    }

    [Fact]
    public void Of_two_files_that_have_lost_their_ends_the_rest_is_read()
    {
        string played = Play(isKilled: false);
        foreach (string file in new[] { FILE, COPY })
        {
            using var stream = new FileStream(Path.Combine(played, file), FileMode.Open);
            stream.SetLength(stream.Length / 2);
        }
        // The first ones lie in the first half.
        Assert.All(Read(played)[..(GUESTS / 2)], static e => Assert.Equal(2u, e));
    }

    [Fact]
    public void A_file_that_nobody_may_write_is_played_on()
    {
        string played = Play(isKilled: false);
        foreach (string file in new[] { FILE, COPY })
            new FileInfo(Path.Combine(played, file)).IsReadOnly = true;
        Assert.All(Read(played), static e => Assert.Equal(2u, e));
    }

    /// <summary>`./dev bits` turns all.</summary>
    [Fact]
    public void A_wrong_bit_costs_a_guest_nothing()
    {
        const int EACH = 31;
        var trial = new BitTrial(Path.Combine(m_folder, "bits"));
        // Union leaves out the bits that are in both, so none is turned twice.
        Parallel.ForEach(trial.Bits.Where(static (_, i) => i % EACH == 0).Union(trial.KindBits), bit => Assert.Null(trial.Turn(bit)));
    }

    /// <summary>As one that looks for viruses; on Windows such a file can't be renamed, replaced or deleted.</summary>
    [Theory]
    [InlineData(FILE)]
    [InlineData(COPY)]
    public void Another_program_may_look_at_each_new_file(string damaged)
    {
        string played = Play(isKilled: true);
        LoseAccounts(Path.Combine(played, damaged));
        int refusals = 0;
        // Refuses each file of this folder until its last write is 400 milliseconds old, so the
        // store gets through only by trying again. The path is checked because the hook is static
        // and other tests may run meanwhile.
        PatientFile.Holder = file =>
        {
            if (!file.StartsWith(played, StringComparison.Ordinal) || !File.Exists(file) || DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > TimeSpan.FromMilliseconds(400))
                return;
            Interlocked.Increment(ref refusals);
            // The code is that of a Windows sharing violation, as a file held open by another
            // program would give.
            throw new IOException("In use.", unchecked((int)0x80070020));
        };
        try
        {
            uint[] evenings = Read(played);
            // All are of the second evening even with the main file damaged: what was lost there
            // are the accounts, which date from the first evening.
            Assert.All(evenings, static e => Assert.Equal(2u, e));
            Assert.Equal(damaged == FILE, File.Exists(Path.Combine(played, FILE + ".old1")));
            Assert.Equal(evenings, Read(played));
        }
        finally
        {
            PatientFile.Holder = null;
        }
        // Without a refusal the test would have passed for nothing.
        Assert.True(refusals > 0);
    }

    /// <summary>Be it refused, or the power gone: each step of the mending leaves all that could be read.</summary>
    [Fact]
    public void A_mending_that_breaks_off_loses_nothing()
    {
        string played = Play(isKilled: true);
        LoseAccounts(Path.Combine(played, FILE));
        string whole = CopyFolder(played, "mended");
        uint[] mended = Read(whole);
        Assert.All(mended, static e => Assert.Equal(2u, e));
        Assert.True(File.Exists(Path.Combine(whole, FILE + ".old1")), "There was nothing to mend.");
        int steps = 0;
        // Lets one more file access through in each round. If opening makes 6, round 6 uses them
        // all up and leaves 0, and only round 7 has one to spare and ends the loop.
        for (bool isDone = false; !isDone; steps++)
        {
            string folder = CopyFolder(played, $"step{steps}");
            int left = steps;
            PatientFile.Holder = file =>
            {
                if (file.StartsWith(folder, StringComparison.Ordinal) && left-- <= 0)
                    throw new IOException("The power is gone.");
            };
            try
            {
                using var accounts = Open(folder);
                // Looks at what is left and not at whether an exception came, since the store may
                // catch the refusal itself and open all the same.
                isDone = left > 0;
            }
            catch (IOException)
            {
                // As it was meant.
            }
            finally
            {
                PatientFile.Holder = null;
            }
            // With the hook gone, a new start must reach the same result as a mending that was
            // never disturbed.
            Assert.Equal(mended, Read(folder));
        }
        Assert.True(steps > 5);
    }

    [Fact]
    public void The_first_evening_may_end_badly()
    {
        string played = Path.Combine(m_folder, "played");
        using var accounts = Open(played);
        Account guest = null!;
        // The guest must be in the copy as soon as this returns: below, the file is overwritten
        // and the journal deleted while the evening is still going on.
        accounts.Together(() => guest = accounts.CreateGuest("en", null).Account);
        string killed = CopyFolder(played, "killed");
        File.WriteAllBytes(Path.Combine(killed, FILE), new byte[5000]);
        File.Delete(Path.Combine(killed, JOURNAL));
        using var mended = Open(killed);
        Assert.Equal(guest, mended.FindGuest(guest.Login));
    }

    [Fact]
    public void A_damaged_copy_is_kept_when_it_is_all_there_is()
    {
        string played = Play(isKilled: false), copy = Path.Combine(played, COPY);
        byte[] damaged = File.ReadAllBytes(copy);
        damaged.AsSpan(damaged.Length / 2, ZEROS).Clear();
        File.WriteAllBytes(copy, damaged);
        File.Delete(Path.Combine(played, FILE));
        // Called for the mending it does; what could be read doesn't matter here.
        Read(played);
        Assert.Equal(damaged, File.ReadAllBytes(copy + ".old1"));
    }

    [Fact]
    public void A_damaged_file_from_another_computer_gets_nothing_of_the_player_here()
    {
        string home = Play(isKilled: false), other = Path.Combine(m_folder, "other");
        using (var accounts = Open(other))
        {
            // Same ids and names as at home, so only the balance tells whose record it is: 7 from
            // the other computer, 2 from here.
            for (int id = 1; id <= GUESTS; id++)
                accounts.Save(accounts.CreateGuest("en", $"Guest{id}").Account, new BalanceEvent { Zubel = 7 });
        }
        byte[] damaged = File.ReadAllBytes(Path.Combine(other, FILE));
        damaged[^1] ^= 1; // in the first record
        File.WriteAllBytes(Path.Combine(home, FILE), damaged);
        byte[] copy = File.ReadAllBytes(Path.Combine(home, COPY));
        // A 2 would mean that a gap was filled from the copy at home. The cards read as 0 in any
        // case, since none were saved over there.
        Assert.All(Read(home), static e => Assert.True(e is 0 or 7));
        Assert.Equal(copy, File.ReadAllBytes(Path.Combine(home, COPY + ".old1")));
    }

    [Theory]
    [InlineData(FILE)]
    [InlineData(COPY)]
    public void A_newer_version_of_the_game_finds_its_folder_as_it_was(string file)
    {
        string played = Play(isKilled: false), path = Path.Combine(played, file);
        byte[] newer = File.ReadAllBytes(path);
        Assert.Equal([1, 254, 1, 254], newer[68..72]);
        // The number stands twice, each time followed by 255 less itself: 1 and 254 become 2 and
        // 253.
        new byte[] { 2, 253, 2, 253 }.CopyTo(newer, 68);
        File.WriteAllBytes(path, newer);
        var before = ReadAll();
        Assert.Throws<InvalidDataException>(() => Open(played));
        Assert.Equal(before, ReadAll());

        Dictionary<string, string> ReadAll()
            => Directory.GetFiles(played, "*", SearchOption.AllDirectories).ToDictionary(static f => f, static f => Convert.ToHexString(File.ReadAllBytes(f)) + File.GetLastWriteTimeUtc(f).Ticks);
    }

    [Fact]
    public void A_folder_without_a_number_gets_one_and_nothing_is_set_aside()
    {
        string played = Play(isKilled: false);
        string[] files = [Path.Combine(played, FILE), Path.Combine(played, COPY)];
        foreach (string file in files)
        {
            byte[] older = File.ReadAllBytes(file);
            older.AsSpan(68, 4).Clear();
            File.WriteAllBytes(file, older);
        }
        Assert.All(Read(played), static e => Assert.Equal(2u, e));
        Assert.All(files, static f => Assert.Equal(1, File.ReadAllBytes(f)[68]));
        // A missing number is no damage, so nothing may be mended or set aside.
        Assert.Empty(Directory.GetFiles(played, "*.old*", SearchOption.AllDirectories));
    }

    [Fact]
    public void A_new_name_and_a_new_account_are_there_on_the_third_evening()
    {
        string folder = Path.Combine(m_folder, "renamed");
        long renamed, upgraded;
        using (var accounts = Open(folder))
            (renamed, upgraded) = (accounts.CreateGuest("en", "Ann").Account.Id, accounts.CreateGuest("en", "Bob").Account.Id);
        using (var accounts = Open(folder))
        {
            accounts.Rename(accounts.Find(renamed)!, "Anna", "fr");
            accounts.Upgrade(accounts.Find(upgraded)!, "bob@example.org", "secret", "Bobby", "es");
        }
        // An evening on which nothing happens, so that the changes have to outlast one more start
        // and end.
        Open(folder).Dispose();
        using var later = Open(folder);
        Assert.Equal(("Anna", "fr"), (later.Find(renamed)!.Nickname, later.Find(renamed)!.Language));
        Assert.Equal((upgraded, "Bobby"), (later.Find("bob@example.org", "secret")!.Id, later.Find(upgraded)!.Nickname));
        Assert.Empty(Directory.GetFiles(folder, "*.old*", SearchOption.AllDirectories));
    }

    private static AccountStore Open(string folder) => new(Path.Combine(folder, FILE), Path.Combine(folder, COPY));

    /// <summary>Their page isn't in the journal of the second evening, which would replace it.</summary>
    private static void LoseAccounts(string file)
    {
        using var stream = new FileStream(file, FileMode.Open);
        stream.Position = 4096;
        stream.Write(new byte[ZEROS]);
    }

    /// <summary>The number of the evening stands in all that anybody has, be it small or large.</summary>
    private string Play(bool isKilled)
    {
        string played = Path.Combine(m_folder, "played"), killed = Path.Combine(m_folder, "killed");
        for (uint evening = 1; evening <= 2; evening++)
        {
            using var accounts = Open(played);
            for (int id = 1; id <= GUESTS; id++)
            {
                var guest = accounts.Find(id) ?? accounts.CreateGuest("en", $"Guest{id}").Account;
                accounts.Save(guest, new BalanceEvent { Zubel = evening });
                accounts.Save(guest, new ListCollectionCardsEvent { NewCards = { Enumerable.Repeat(evening, 700 * id) } });
                if (id == GUESTS / 2)
                    accounts.Settle();
            }
            if (evening == 2 && isKilled)
                CopyFolder(played, killed);
        }
        return isKilled ? killed : played;
    }

    /// <summary>Starts the game, and tells of which evening each record is; 0 for one that is lost.</summary>
    private static uint[] Read(string folder)
    {
        using var accounts = Open(folder);
        return [.. Enumerable.Range(1, GUESTS).SelectMany(id =>
        {
            if (accounts.Find(id) is not { IsGuest: true } guest || guest.Nickname != $"Guest{id}")
                return new uint[] { 0 };
            var cards = accounts.Load<ListCollectionCardsEvent>(guest).NewCards;
            return [accounts.Load<BalanceEvent>(guest).Zubel, cards.Count == 700 * id && cards.Distinct().Count() == 1 ? cards[0] : 0];
        })];
    }

    /// <summary>
    /// Doesn't overwrite, so each name can be used only once in a test. A full path as the name is
    /// taken as it is.
    /// </summary>
    private string CopyFolder(string from, string name)
    {
        string to = Path.Combine(m_folder, name);
        foreach (string file in Directory.GetFiles(from, "*", SearchOption.AllDirectories))
        {
            string copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        return to;
    }
}
