using System.Buffers.Binary;
using System.Globalization;
using System.Security.Cryptography;
using Corvane.Files;
using Corvane.Logging;
using Microsoft.Data.Sqlite;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>
/// The file of accounts, and a good copy of it elsewhere. What players own lies nowhere else, and a disk, a virus scanner or a killed game
/// may damage any file or take it away.
/// </summary>
internal static class AccountFile
{
    // In small letters or capitals, of any alphabet.
    public const string SAME_NAME = nameof(SAME_NAME);

    /// <summary>The checksum of its arguments, by which a row is known to be whole: of the database's own checks most wrong bytes are none.</summary>
    public const string SUM_OF = nameof(SUM_OF);

    // SQLite's own numbers.
    private const int ERROR = 1, READ_ONLY = 8, CORRUPT = 11, FULL = 13, CONSTRAINT = 19, MISMATCH = 20, NO_DATABASE = 26;

    // Sizes and places in its files.
    private const int PAGE = 4096, JOURNAL_HEAD = 32, PAGE_HEAD = 24, ORIGIN_AT = 60, FORM_AT = 68;

    // How many columns a row has before its sum.
    private const int ACCOUNT = 7, RECORD = 3;

    /// <summary>Whoever changes what is kept so that the game of today would read it wrongly raises this, and converts in <see cref="MakeTables"/>.</summary>
    private const int FORM = 1;

    private const string JOURNAL = "-wal", NEW = ".new";

    // Another program may have the same file. The database itself then looks often whether it is free; its driver would do it seldom.
    private const string TABLES = """
        PRAGMA busy_timeout = 10000;
        PRAGMA journal_mode = WAL;
        CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY, login TEXT NOT NULL UNIQUE, nickname TEXT, language TEXT NOT NULL,
            guest INTEGER NOT NULL, salt BLOB NOT NULL, hash BLOB NOT NULL);
        CREATE TABLE IF NOT EXISTS records (account INTEGER NOT NULL, kind TEXT NOT NULL, data BLOB NOT NULL,
            PRIMARY KEY (account, kind));
        """;

    // As the database has understood it, and not as it was written: that may change.
    private const string SHAPE = """
        SELECT group_concat(line) FROM (
            SELECT concat_ws(' ', t.name, c.name, c.type, c."notnull", c.dflt_value, c.pk) AS line FROM sqlite_schema t, pragma_table_info(t.name) c WHERE t.type = 'table'
            UNION ALL
            SELECT concat_ws(' ', t.name, i."unique", i.partial, c.name, c.coll, c.key) FROM sqlite_schema t, pragma_index_list(t.name) i, pragma_index_xinfo(i.name) c
                WHERE t.type = 'table'
            ORDER BY line)
        """;

    // Older files have no sums. These are the same for a text and for its bytes, under which the database would never find it.
    private static readonly (string Name, string Summed, string Kinds)[] s_tables =
    [
        ("accounts", "login, nickname, language, guest, salt, hash", "typeof(login), typeof(nickname), typeof(language)"),
        ("records", "account, kind, data", "typeof(kind)"),
    ];

    /// <summary>Sees to it that the file is whole, and copies it. One that is damaged or missing is made anew of all that can still be read.</summary>
    /// <returns>Whether all that is in the copy is now in the file.</returns>
    private static bool Secure(string file, string copy)
    {
        PrivateFiles.Prepare(file);
        if (!HasContent(file) && !HasContent(file + JOURNAL) && !HasContent(copy))
            return false;
        try
        {
            if (TryCopy(file, copy))
                return true;
        }
        catch (Exception e) when (IsRefusal(e) && HasContent(file))
        {
            // As on a full disk. He can play if there is nothing to mend; else he has to be told, since the database might make it worse.
            Log.Warning(nameof(AccountFile), $"The accounts can't be copied: {e.Message}");
            PrivateFiles.TryDelete(copy + NEW);
            if (IsSound(file))
                return false;
            throw;
        }
        Rebuild(file, copy);
        return true;
    }

    /// <summary>Asks the database, which alters nothing meanwhile.</summary>
    private static bool IsSound(string file)
    {
        try
        {
            using var database = Connect(file, SqliteOpenMode.ReadOnly);
            return Ask(database, "PRAGMA integrity_check(1)") is "ok";
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    /// <summary>A disk that is full or a folder that takes nothing.</summary>
    public static bool IsRefusal(Exception e) => e is IOException or UnauthorizedAccessException or SqliteException;

    /// <summary>Opens a file for this run, or makes a new one; without one all is lost at the end.</summary>
    public static SqliteConnection Open(string? file, string copy)
    {
        if (file != null && IsNewer(file, copy))
            throw new InvalidDataException("The accounts belong to a newer version of the game.");
        bool isSecured = file != null && Secure(file, copy);
        var database = Connect(file);
        try
        {
            MakeTables(database);
            try
            {
                if (isSecured && HasContent(copy))
                    Ask(database, $"PRAGMA user_version = {MarkOf(copy)}");
            }
            catch (SqliteException e) when (e.SqliteErrorCode == FULL)
            {
                // He is told so as soon as there is something to keep.
            }
            return database;
        }
        catch
        {
            database.Dispose();
            throw;
        }
    }

    /// <summary>Whether a later version of the game, with other ways to keep things, has written here. Nothing is altered.</summary>
    public static bool IsNewer(string file, string copy)
    {
        try
        {
            return FormOf(file) > FORM || FormOf(copy) > FORM;
        }
        catch (Exception e) when (IsRefusal(e))
        {
            return false; // whoever opens it will say more
        }
    }

    /// <summary>Renews the copy, unless the file is damaged: then false.</summary>
    public static bool TryCopy(string file, string copy)
    {
        string trial = copy + NEW;
        PrivateFiles.Prepare(trial);
        byte[] journal = Gather(file, trial, out int used);
        // A file that didn't begin with this very copy comes from elsewhere, or was away meanwhile. Then there may be more in the copy.
        bool isStrange = HasContent(copy) && MarkOf(copy) is var mark && mark != MarkOf(trial) && mark != OriginOf(trial);
        bool isWhole = HasContent(file) && IsWhole(trial, mayBeEmpty: !HasContent(copy));
        if (AddRest(trial, journal, used) || !isWhole)
            return false;
        if (!HasContent(copy) && IsEmpty(trial))
        {
            // A copy of nothing would make the next start miss what it once had.
            PatientFile.Delete(trial);
            return true;
        }
        if (isStrange)
            PrivateFiles.SetAside(copy);
        PatientFile.Move(trial, copy);
        return true;
    }

    /// <summary>Copies a file that is in use, which can't be done as it lies there.</summary>
    public static void CopyOpen(SqliteConnection database, string copy)
    {
        string trial = copy + NEW;
        PrivateFiles.Delete(trial);
        PrivateFiles.Prepare(trial);
        using (var target = Connect(trial))
            database.BackupDatabase(target);
        PatientFile.Move(trial, copy);
        Ask(database, $"PRAGMA user_version = {MarkOf(copy)}");
    }

    /// <summary>Puts the file and its journal together in another place, since the database alters what it opens.</summary>
    /// <param name="used">How many pages of the journal were read.</param>
    /// <returns>The journal.</returns>
    private static byte[] Gather(string file, string trial, out int used)
    {
        PrivateFiles.Delete(trial);
        if (HasContent(file))
            PatientFile.Copy(file, trial);
        else
            File.WriteAllBytes(trial, new byte[PAGE]); // beside an empty file the journal would be deleted unread
        byte[] journal = HasContent(file + JOURNAL) ? File.ReadAllBytes(file + JOURNAL) : [];
        if (journal.Length > 0)
            File.WriteAllBytes(trial + JOURNAL, journal);
        used = 0;
        try
        {
            using var database = Connect(trial);
            using var command = database.CreateCommand();
            command.CommandText = "PRAGMA wal_checkpoint";
            using var row = command.ExecuteReader();
            used = row.Read() ? Math.Max(0, row.GetInt32(1)) : 0;
        }
        catch (SqliteException e) when (IsDamage(e))
        {
            // Whoever looks at it next will say so.
        }
        return journal;
    }

    private static bool IsEmpty(string trial)
    {
        using var database = Connect(trial);
        return IsEmpty(database);
    }

    private static bool IsEmpty(SqliteConnection database) => Ask(database, "SELECT COUNT(*) FROM accounts") is 0L;

    /// <summary>Whether all is there and right. Older tables are brought up to date.</summary>
    private static bool IsWhole(string trial, bool mayBeEmpty)
    {
        try
        {
            using SqliteConnection database = Connect(trial), fresh = Connect(null);
            MakeTables(database);
            MakeTables(fresh);
            Ask(database, "UPDATE accounts SET id = id WHERE 0"); // of a file that it can only read the database says nothing before
            return Ask(database, "PRAGMA integrity_check(1)") is "ok"
                && Equals(Ask(database, SHAPE), Ask(fresh, SHAPE))
                && s_tables.All(t => Ask(database, $"SELECT COUNT(*) FROM {t.Name} WHERE sum IS NOT {SUM_OF}({t.Summed}) OR 'blob' IN ({t.Kinds})") is 0L)
                && (mayBeEmpty || !IsEmpty(database));
        }
        catch (SqliteException e) when (IsDamage(e))
        {
            Log.Warning(nameof(AccountFile), $"The accounts are damaged: {e.Message}");
            return false;
        }
    }

    /// <summary>A file that has a wrong number where its head says who may write is read-only to the database.</summary>
    private static bool IsDamage(SqliteException e) => e.SqliteErrorCode is ERROR or READ_ONLY or CORRUPT or NO_DATABASE;

    /// <summary>
    /// The database reads its journal up to the first wrong byte, and forgets the rest. That is put into the file all the same, so that each
    /// row of it can be looked at. False when there is none.
    /// </summary>
    /// <param name="used">How many pages of the journal were read.</param>
    private static bool AddRest(string file, byte[] journal, int used)
    {
        var pages = PagesOf(journal);
        if (used >= pages.Count)
            return false;
        // Behind the pages of this journal may lie those of an older one, with another mark, and at its end some that were never kept.
        byte[] mark = used > 0 ? journal[16..24] : pages[Math.Min(1, pages.Count - 1)][8..16].ToArray();
        int last = pages.FindLastIndex(p => p.Span[8..16].SequenceEqual(mark) && BinaryPrimitives.ReadInt32BigEndian(p.Span[4..]) > 0);
        if (last < used)
            return false;
        using var stream = new FileStream(file, FileMode.Open, FileAccess.Write);
        long most = stream.Length / PAGE + pages.Count;
        foreach (var page in pages[used..(last + 1)].Where(p => p.Span[8..16].SequenceEqual(mark)))
        {
            long number = BinaryPrimitives.ReadUInt32BigEndian(page.Span);
            if (number == 0 || number > most)
                continue;
            stream.Position = (number - 1) * PAGE;
            stream.Write(page.Span[PAGE_HEAD..]);
        }
        return true;
    }

    private static List<Memory<byte>> PagesOf(byte[] journal)
    {
        var pages = new List<Memory<byte>>();
        for (int at = JOURNAL_HEAD; at + PAGE_HEAD + PAGE <= journal.Length; at += PAGE_HEAD + PAGE)
            pages.Add(journal.AsMemory(at, PAGE_HEAD + PAGE));
        return pages;
    }

    /// <summary>Begins with the copy, and takes over what can be read of the file, which is as new or newer.</summary>
    private static void Rebuild(string file, string copy)
    {
        string fresh = file + NEW, trial = copy + NEW;
        PrivateFiles.Delete(fresh);
        PrivateFiles.Prepare(fresh);
        using (var database = Connect(fresh))
        {
            MakeTables(database);
            foreach (string source in new[] { copy, trial }.Where(s => HasContent(s) && (s == trial || !AreStrangers(copy, trial))))
            {
                foreach (var (table, _, _) in s_tables)
                    TakeOver(source, database, table);
            }
            string? aside = PrivateFiles.SetAside(file);
            PrivateFiles.SetAside(copy);
            Log.Error(nameof(AccountFile), $"The accounts were damaged or missing. What could be read goes on{(aside == null ? "" : $"; the old file is now {aside}")}.");
            // From here on the next start has all, whatever is refused or breaks off.
            CopyOpen(database, copy);
        }
        PrivateFiles.Delete(file); // with its journal, which else would be added to the new one
        PatientFile.Move(fresh, file);
    }

    /// <summary>Whether the copy is that of other players, as beside a file from another computer.</summary>
    private static bool AreStrangers(string copy, string trial)
    {
        if (MarkOf(copy) == OriginOf(trial))
            return false;
        var (known, found) = (Logins(copy), Logins(trial));
        return known.Count > 0 && found.Count > 0 && !known.Overlaps(found);

        // A wrong one would be a stranger's.
        static HashSet<string> Logins(string source)
            => [.. ReadRows(source, "accounts").Values.Where(static r => r.Length >= ACCOUNT && IsRight(r, ACCOUNT, SumOf(r[1..ACCOUNT]))).Select(static r => r[1]).OfType<string>()];
    }

    private static bool IsRight(object[] row, int count, long sum) => row.Length == count || row[^1].Equals(sum);

    private static void TakeOver(string source, SqliteConnection database, string table)
    {
        using var all = database.BeginTransaction();
        bool isAccount = table == "accounts";
        int count = isAccount ? ACCOUNT : RECORD;
        foreach (object[] row in ReadRows(source, table).Values.Where(r => r.Length >= count))
        {
            object[] values = row[..count];
            long sum = SumOf(isAccount ? values[1..] : values);
            using var command = database.CreateCommand();
            // A wrong one is better than none.
            bool isRight = IsRight(row, count, sum);
            // What somebody owns lies under his number, which no sum guards.
            string first = isAccount ? "IFNULL((SELECT id FROM accounts WHERE login = $1), $0)" : "$0";
            command.CommandText = $"INSERT OR {(isRight ? "REPLACE" : "IGNORE")} INTO {table} VALUES ({first}, {string.Join(", ", values.Skip(1).Select(static (_, i) => $"${i + 1}"))}, $sum)";
            for (int i = 0; i < values.Length; i++)
                command.Parameters.AddWithValue($"${i}", values[i]);
            command.Parameters.AddWithValue("$sum", sum);
            try
            {
                command.ExecuteNonQuery();
            }
            catch (SqliteException e) when (e.SqliteErrorCode is CONSTRAINT or MISMATCH)
            {
                Log.Warning(nameof(AccountFile), $"A row of {table} is lost: {e.Message}");
            }
        }
        all.Commit();
    }

    /// <summary>In the order in which they were written, from both ends up to what can't be read.</summary>
    private static SortedDictionary<long, object[]> ReadRows(string source, string table)
    {
        var rows = new SortedDictionary<long, object[]>();
        foreach (string order in new[] { "", " DESC" })
        {
            try
            {
                using var database = Connect(source);
                Ask(database, "PRAGMA writable_schema = ON"); // reads also a file that has lost its end
                using var command = database.CreateCommand();
                command.CommandText = $"SELECT rowid, * FROM {table} NOT INDEXED ORDER BY rowid{order}";
                using var row = command.ExecuteReader();
                while (row.Read())
                {
                    object[] values = new object[row.FieldCount];
                    row.GetValues(values);
                    for (int i = 1; i < values.Length; i++)
                    {
                        if (values[i] is byte[] && row.GetDataTypeName(i) == "TEXT")
                            values[i] = row.GetString(i);
                    }
                    rows[(long)values[0]] = values[1..];
                }
                break;
            }
            catch (SqliteException e)
            {
                Log.Warning(nameof(AccountFile), $"Some {table} can't be read: {e.Message}");
            }
        }
        return rows;
    }

    /// <summary>Whoever pastes his address brings blanks along, and a letter may be written as one sign or as two.</summary>
    public static string PlainName(string name) => name.Trim().Normalize();

    private static SqliteConnection Connect(string? file, SqliteOpenMode mode = SqliteOpenMode.ReadWriteCreate)
    {
        if (file != null && mode != SqliteOpenMode.ReadOnly)
            PatientFile.AwaitWriting(file);
        var database = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Mode = mode, Pooling = false }.ConnectionString);
        database.Open();
        database.CreateCollation(SAME_NAME, static (one, other) => string.Compare(PlainName(one), PlainName(other), StringComparison.OrdinalIgnoreCase));
        database.CreateFunction(SUM_OF, static values => SumOf(values!), isDeterministic: true);
        return database;
    }

    private static void MakeTables(SqliteConnection database)
    {
        // One by one: behind the first that answers, the others would fail unheard, as on a full disk.
        foreach (string step in TABLES.Split(';', StringSplitOptions.RemoveEmptyEntries))
            Ask(database, step);
        foreach (var (table, summed, _) in s_tables)
        {
            if (Ask(database, $"SELECT COUNT(*) FROM pragma_table_info('{table}') WHERE name = 'sum'") is 0L)
                Ask(database, $"BEGIN; ALTER TABLE {table} ADD COLUMN sum INTEGER; UPDATE {table} SET sum = {SUM_OF}({summed}); COMMIT");
        }
        if (!Equals(Ask(database, "PRAGMA application_id"), (long)SignOf(FORM)))
            Ask(database, $"PRAGMA application_id = {SignOf(FORM)}");
    }

    private static object? Ask(SqliteConnection database, string sql)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }

    private static long SumOf(object[] values)
    {
        using var all = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (object value in values)
        {
            all.AppendData(value as byte[] ?? System.Text.Encoding.UTF8.GetBytes(Convert.ToString(value, CultureInfo.InvariantCulture)!));
            all.AppendData([0]);
        }
        return BinaryPrimitives.ReadInt64BigEndian(all.GetHashAndReset());
    }

    /// <summary>Tells a copy from all others.</summary>
    private static int MarkOf(string copy)
    {
        using var stream = File.OpenRead(copy);
        return BinaryPrimitives.ReadInt32BigEndian(SHA256.HashData(stream));
    }

    /// <summary>The mark of the copy that was made when the file, which must not be open, was last opened for a run.</summary>
    private static int OriginOf(string file) => BinaryPrimitives.ReadInt32BigEndian(HeadOf(file).AsSpan(ORIGIN_AT));

    /// <summary>0 for a file without a number, as older ones are. The newest head may still lie in the journal.</summary>
    private static int FormOf(string file)
    {
        var journal = HasContent(file + JOURNAL) ? PagesOf(File.ReadAllBytes(file + JOURNAL)) : [];
        var heads = journal.Where(static p => BinaryPrimitives.ReadUInt32BigEndian(p.Span) == 1).Select(static p => p[PAGE_HEAD..]);
        return heads.Append(HeadOf(file)).Max(static head =>
        {
            int sign = BinaryPrimitives.ReadInt32BigEndian(head.Span[FORM_AT..]), form = sign >> 8 & 255;
            return sign == SignOf(form) ? form : 0;
        });
    }

    /// <summary>The number and its opposite, twice: no wrong bit makes another number of it, nor do zeros.</summary>
    private static int SignOf(int form) => (form << 8 | ~form & 255) * 0x10001;

    private static byte[] HeadOf(string file)
    {
        byte[] head = new byte[FORM_AT + 4];
        if (HasContent(file))
        {
            using var stream = File.OpenRead(file);
            stream.ReadAtLeast(head, head.Length, throwOnEndOfStream: false);
        }
        return head;
    }

    private static bool HasContent(string file) => new FileInfo(file) is { Exists: true, Length: > 0 };
}
