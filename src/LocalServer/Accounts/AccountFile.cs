using System.Buffers.Binary;
using System.Globalization;
using System.Security.Cryptography;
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
    private const int ERROR = 1, CORRUPT = 11, FULL = 13, CONSTRAINT = 19, MISMATCH = 20, NO_DATABASE = 26;

    // Sizes and places in its files.
    private const int PAGE = 4096, JOURNAL_HEAD = 32, PAGE_HEAD = 24, ORIGIN_AT = 60;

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

    // Older files have no sums.
    private static readonly (string Name, string Summed)[] s_tables = [("accounts", "login, nickname, language, guest, salt, hash"), ("records", "account, kind, data")];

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
            PrivateFiles.Delete(copy + NEW);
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

    /// <summary>Renews the copy, unless the file is damaged: then false.</summary>
    public static bool TryCopy(string file, string copy)
    {
        string trial = copy + NEW;
        PrivateFiles.Prepare(trial);
        bool isWhole = IsWhole(file, trial, mayBeEmpty: !HasContent(copy));
        // A file that didn't begin with this very copy comes from elsewhere, or was away meanwhile. Then there may be more in the copy.
        if (HasContent(file) && HasContent(copy) && MarkOf(copy) is var mark && mark != MarkOf(trial) && mark != OriginOf(trial))
            PrivateFiles.SetAside(copy);
        if (isWhole)
            File.Move(trial, copy, overwrite: true);
        return isWhole;
    }

    /// <summary>Whether all is there and right. It is looked at in another place, since the database alters what it opens.</summary>
    private static bool IsWhole(string file, string trial, bool mayBeEmpty)
    {
        PrivateFiles.Delete(trial);
        bool isWhole = HasContent(file);
        if (isWhole)
            File.Copy(file, trial);
        else
            File.WriteAllBytes(trial, new byte[PAGE]); // beside an empty file the journal would be deleted unread
        byte[] journal = HasContent(file + JOURNAL) ? File.ReadAllBytes(file + JOURNAL) : [];
        if (journal.Length > 0)
            File.WriteAllBytes(trial + JOURNAL, journal);
        int used = 0;
        try
        {
            using var database = Connect(trial);
            using (var command = database.CreateCommand())
            {
                command.CommandText = "PRAGMA wal_checkpoint";
                using var row = command.ExecuteReader();
                used = row.Read() ? Math.Max(0, row.GetInt32(1)) : 0;
            }
            MakeTables(database);
            isWhole &= Ask(database, "PRAGMA integrity_check(1)") is "ok"
                && s_tables.All(t => Ask(database, $"SELECT COUNT(*) FROM {t.Name} WHERE sum != {SUM_OF}({t.Summed})") is 0L)
                && (mayBeEmpty || Ask(database, "SELECT COUNT(*) FROM accounts") is not 0L);
        }
        catch (SqliteException e) when (e.SqliteErrorCode is ERROR or CORRUPT or NO_DATABASE)
        {
            Log.Warning(nameof(AccountFile), $"The accounts are damaged: {e.Message}");
            isWhole = false;
        }
        return !AddRest(trial, journal, used) && isWhole;
    }

    /// <summary>
    /// The database reads its journal up to the first wrong byte, and forgets the rest. That is put into the file all the same, so that each
    /// row of it can be looked at. False when there is none.
    /// </summary>
    /// <param name="used">How many pages of the journal were read.</param>
    private static bool AddRest(string file, byte[] journal, int used)
    {
        var pages = new List<Memory<byte>>();
        for (int at = JOURNAL_HEAD; at + PAGE_HEAD + PAGE <= journal.Length; at += PAGE_HEAD + PAGE)
            pages.Add(journal.AsMemory(at, PAGE_HEAD + PAGE));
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

    /// <summary>Begins with the copy, and takes over what can be read of the file, which is as new or newer.</summary>
    private static void Rebuild(string file, string copy)
    {
        string fresh = file + NEW;
        PrivateFiles.Delete(fresh);
        PrivateFiles.Prepare(fresh);
        using (var database = Connect(fresh))
        {
            MakeTables(database);
            foreach (string source in new[] { copy, copy + NEW }.Where(HasContent))
            {
                foreach (var (table, _) in s_tables)
                    TakeOver(source, database, table);
            }
        }
        string? aside = PrivateFiles.SetAside(file);
        Log.Error(nameof(AccountFile), $"The accounts were damaged or missing. What could be read goes on{(aside == null ? "" : $"; the old file is now {aside}")}.");
        File.Delete(file + JOURNAL); // else it would be added to the new file
        File.Move(fresh, file, overwrite: true);
        PrivateFiles.Delete(copy + NEW);
    }

    private static void TakeOver(string source, SqliteConnection database, string table)
    {
        using var all = database.BeginTransaction();
        foreach (object[] row in ReadRows(source, table).Values)
        {
            bool isAccount = table == "accounts";
            object[] values = row[..(isAccount ? 7 : 3)];
            long sum = SumOf(isAccount ? values[1..] : values);
            using var command = database.CreateCommand();
            // A wrong one is better than none.
            bool isRight = row.Length == values.Length || row[^1] is DBNull || row[^1].Equals(sum);
            command.CommandText = $"INSERT OR {(isRight ? "REPLACE" : "IGNORE")} INTO {table} VALUES ({string.Join(", ", values.Select(static (_, i) => $"${i}"))}, $sum)";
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
        var database = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Mode = mode, Pooling = false }.ConnectionString);
        database.Open();
        database.CreateCollation(SAME_NAME, static (one, other) => string.Compare(PlainName(one), PlainName(other), StringComparison.OrdinalIgnoreCase));
        database.CreateFunction(SUM_OF, static values => SumOf(values!), isDeterministic: true);
        return database;
    }

    private static void MakeTables(SqliteConnection database)
    {
        Ask(database, TABLES);
        foreach (var (table, summed) in s_tables)
        {
            if (Ask(database, $"SELECT COUNT(*) FROM pragma_table_info('{table}') WHERE name = 'sum'") is 0L)
                Ask(database, $"ALTER TABLE {table} ADD COLUMN sum INTEGER");
            Ask(database, $"UPDATE {table} SET sum = {SUM_OF}({summed}) WHERE sum IS NULL");
        }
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
    private static int OriginOf(string file)
    {
        Span<byte> head = stackalloc byte[ORIGIN_AT + 4];
        using var stream = File.OpenRead(file);
        return stream.ReadAtLeast(head, head.Length, throwOnEndOfStream: false) < head.Length ? 0 : BinaryPrimitives.ReadInt32BigEndian(head[ORIGIN_AT..]);
    }

    private static bool HasContent(string file) => new FileInfo(file) is { Exists: true, Length: > 0 };
}
