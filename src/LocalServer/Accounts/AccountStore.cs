using System.Globalization;
using System.Security.Cryptography;
using System.Text.Json;
using Corvane.Logging;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Corvane.ZEP.LocalServer.Accounts;

/// <summary>All accounts and what belongs to them, in one file. Callable from any thread.</summary>
public sealed class AccountStore : IDisposable
{
    private const int HASH_SIZE = 32, HASH_ROUNDS = 20_000;

    // Of an account; the oldest are forgotten. A client asks for a new one whenever it signs in.
    private const int MAXIMUM_TOKENS = 100;

    // SQLite's own numbers, the second when only the journal's index finds no room; what the system says on Linux and macOS, and on Windows.
    private const int FULL = 13, INDEX_FULL = 4874, NO_SPACE = 28, DISK_FULL = unchecked((int)0x80070070);

    private const string COLUMNS = "id, login, nickname, language, guest";

    // Older files may have accounts that only differ in small letters and capitals: each is found by its own letters.
    private const string CALLED = $"nickname = $1 COLLATE {AccountFile.SAME_NAME} ORDER BY nickname != $1, id";
    // Whoever is called so comes before who only signs in so: that one may be no more than a guess at the other's password.
    private const string SIGNS_IN_WITH = $"""
        login = $1 COLLATE {AccountFile.SAME_NAME} OR guest = 0 AND nickname = $1 COLLATE {AccountFile.SAME_NAME}
        ORDER BY nickname = $1 COLLATE {AccountFile.SAME_NAME} DESC, login != $1, nickname != $1, id
        """;

    // Has what belongs to the store itself. No account has this number.
    private static readonly Account s_nobody = new(0, "", null, "", "", false);

    private readonly Lock m_lock = new();
    private readonly string? m_file;
    private readonly string m_copy;
    private readonly SqliteConnection m_database;
    private readonly Dictionary<string, long> m_tokens = [];
    private readonly Dictionary<long, Queue<string>> m_tokensByAge = [];

    /// <summary>How many steps lie in each other.</summary>
    private int m_depth;

    /// <summary>What has ended all of them at once.</summary>
    private Exception? m_end;

    /// <summary>Nobody has played here before.</summary>
    private bool m_lacksCopy;

    /// <summary>Without a file the accounts last as long as the store.</summary>
    /// <param name="copy">Where the last good copy of the file lies; beside it if nothing is said.</param>
    public AccountStore(string? file, string? copy = null)
    {
        m_file = file;
        m_copy = copy ?? file + ".copy";
        m_database = AccountFile.Open(file, m_copy);
        Settle();
        m_lacksCopy = file != null && !File.Exists(m_copy);
    }

    /// <summary>A new guest, known by "[GUEST]" in his login, and the password that only his maker gets to see.</summary>
    /// <param name="language">The code of his language, in small letters.</param>
    /// <param name="nickname">Null for any; with an empty one he chooses when he first signs in.</param>
    public (Account Account, string Password) CreateGuest(string language, string? nickname)
    {
        string password = MakeSecret();
        lock (m_lock)
        {
            string number;
            do
                number = MakeSecret()[..8];
            while (nickname == null && IsNicknameTaken(NameOf(number)));
            string? name = nickname == "" ? null : nickname ?? NameOf(number);
            return (Insert($"[GUEST]{number}", password, name, language, isGuest: true), password);
        }
    }

    /// <summary>A new account, which has yet to choose its nickname; null when somebody signs in with this login or is called so.</summary>
    public Account? Create(string login, string password, string language = "en", string? nickname = null)
    {
        lock (m_lock)
            return Select(SIGNS_IN_WITH, login).Count == 0 ? Insert(login, password, nickname, language, isGuest: false) : null;
    }

    public Account? FindByLogin(string login) => Select($"login = $1 COLLATE {AccountFile.SAME_NAME} ORDER BY login != $1, id", login).FirstOrDefault().Account;

    public Account? Find(long id) => Select("id = $1", id).FirstOrDefault().Account;

    public Account? FindByNickname(string nickname) => Select(CALLED, nickname).FirstOrDefault().Account;

    /// <param name="login">Whoever isn't a guest may also give his nickname.</param>
    public Account? Find(string login, string password) => Match(Select(SIGNS_IN_WITH, login), password);

    /// <summary>For clients that only send a password: the newest account that has it.</summary>
    public Account? FindByPassword(string password) => Match(Select("$1 ORDER BY id DESC", true), password);

    public Account Rename(Account account, string nickname, string language)
    {
        Execute($"UPDATE accounts SET nickname = $1, language = $2, sum = {AccountFile.SUM_OF}(login, $1, $2, guest, salt, hash) WHERE id = $3",
            nickname, language, account.Id);
        return Find(account.Id)!;
    }

    /// <summary>Whether anybody else is called so, or signs in so: commands and forms take either for him.</summary>
    public bool IsNicknameTaken(string nickname, Account? forWhom = null)
        => Select($"login = $1 COLLATE {AccountFile.SAME_NAME} OR {CALLED}", nickname).Exists(f => f.Account.Id != forWhom?.Id);

    /// <summary>Gives a guest a login and a password of his own; the login must be free.</summary>
    public Account Upgrade(Account guest, string login, string password, string? nickname, string language)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(16);
        Execute($"""
            UPDATE accounts SET login = $1, nickname = $2, language = $3, guest = 0, salt = $4, hash = $5, sum = {AccountFile.SUM_OF}($1, $2, $3, 0, $4, $5)
            WHERE id = $6
            """, login, nickname, language, salt, Hash(password, salt), guest.Id);
        return Find(guest.Id)!;
    }

    /// <summary>Who may get a new password on this machine itself: whoever signs in with this name, or a guest who has played here. Null for nobody.</summary>
    public Account? FindForgetful(string name) => FindByNickname(name) is { IsGuest: true } guest && FindAtHome().Contains(guest)
        ? guest
        : Select(SIGNS_IN_WITH, name).Select(static f => f.Account).FirstOrDefault(static a => !a.IsGuest);

    /// <summary>Gives one to whoever has this login, which makes an account of a guest. False when it can't be kept, as on a full disk.</summary>
    public bool TrySetPassword(string login, string password)
    {
        try
        {
            var account = FindByLogin(login)!;
            Upgrade(account, account.Login, password, account.Nickname, account.Language);
            return true;
        }
        catch (SqliteException e)
        {
            Log.Warning(nameof(AccountStore), $"A new password is lost: {e.Message}");
            return false;
        }
    }

    /// <summary>Tells this store from all others, wherever it is found. Empty as long as that can't be kept.</summary>
    public string FindName()
    {
        lock (m_lock)
        {
            if (Recall<StoreName>(s_nobody).Name.Length == 0)
                Note(() => Keep(s_nobody, new StoreName { Name = MakeSecret() }));
            return Recall<StoreName>(s_nobody).Name;
        }
    }

    /// <summary>The guest of this login, or else the one who was last at home here; null for nobody.</summary>
    /// <param name="login">Whoever is remembered of those who have played on this machine, guest or not; empty for nobody.</param>
    public Account? FindGuest(string login)
    {
        lock (m_lock)
        {
            if (FindByLogin(login) is { IsGuest: true } guest)
                return guest;
            var last = FindLastAtHome();
            // An older file doesn't say who it was. It is only guessed once: later on, guests from elsewhere may be newer.
            if (Recall<AtHome>(last).Turn == 0)
            {
                if (login.Length == 0)
                    last = Select("guest = $1 AND nickname IS NOT NULL ORDER BY id DESC", true).FirstOrDefault().Account ?? last;
                Note(() => Welcome(last));
            }
            return last.IsGuest ? last : null;
        }
    }

    /// <summary>Remembers who plays on this machine itself.</summary>
    public void Welcome(Account guest) => Together(() =>
    {
        var last = FindLastAtHome();
        int turn = Recall<AtHome>(last).Turn;
        if (last.Id != guest.Id || turn == 0)
            Keep(guest, new AtHome { Turn = turn + 1 });
    });

    /// <summary>All who have played on this machine itself, and not from elsewhere.</summary>
    public IReadOnlyList<Account> FindAtHome() => Owners<AtHome>();

    /// <summary>From now on nobody is at home here. The cards stay, for whoever has a password.</summary>
    public void LeaveHome() => Note(() => Welcome(s_nobody));

    /// <summary>A new secret that stands for the account: the key of web-API calls, or the token of a chat login.</summary>
    public string IssueToken(long accountId)
    {
        string token = MakeSecret();
        lock (m_lock)
        {
            m_tokens.Add(token, accountId);
            if (!m_tokensByAge.TryGetValue(accountId, out var own))
                m_tokensByAge.Add(accountId, own = []);
            own.Enqueue(token);
            if (own.Count > MAXIMUM_TOKENS)
                m_tokens.Remove(own.Dequeue());
        }
        return token;
    }

    public Account? CheckToken(string token)
    {
        lock (m_lock)
            return m_tokens.TryGetValue(token, out long id) ? Find(id) : null;
    }

    /// <summary>What was kept of this kind for the account, or a new one.</summary>
    public T Load<T>(Account account) where T : class, IMessage<T>, new() => Find<T>(account) ?? new();

    /// <summary>What was kept of this kind for the account; null for nothing.</summary>
    public T? Find<T>(Account account) where T : class, IMessage<T>, new()
    {
        var record = new T();
        string kind = record.Descriptor.FullName;
        return Read(account, kind, data =>
        {
            record.MergeFrom(data);
            return record;
        });
    }

    /// <summary>Keeps a message as the account's one record of its kind.</summary>
    public void Save(Account account, IMessage record)
    {
        if (!KeptMessages.All.Contains(record.Descriptor))
            throw new ArgumentException($"{record.Descriptor.FullName} may mean something else to another service. Keep a record of your own, with the message in it.");
        WriteRecord(account, record.Descriptor.FullName, record.ToByteArray());
    }

    /// <summary>Like <see cref="Load"/>, for what no message tells.</summary>
    public T Recall<T>(Account account) where T : class, IKept, new()
        => Read(account, T.Kind, static data => JsonSerializer.Deserialize<T>(data)) ?? new();

    public void Keep<T>(Account account, T record) where T : class, IKept => WriteRecord(account, T.Kind, JsonSerializer.SerializeToUtf8Bytes(record));

    /// <summary>All for whom such a record was kept.</summary>
    public IReadOnlyList<Account> Owners<T>() where T : class, IKept
        => Select("id IN (SELECT account FROM records WHERE kind = $1)", T.Kind).ConvertAll(static f => f.Account);

    /// <summary>All that is kept meanwhile is kept together; nothing is when it throws.</summary>
    public void Together(Action changes)
    {
        lock (m_lock)
        {
            // Whoever begins by reading can't wait when another program writes in between: the database then refuses for good.
            var (begin, end, back) = m_depth == 0 ? ("BEGIN IMMEDIATE", "COMMIT", "ROLLBACK") : ("SAVEPOINT step", "RELEASE step", "ROLLBACK TO step; RELEASE step");
            Execute(begin);
            m_end = null;
            m_depth++;
            try
            {
                changes();
                Execute(end);
            }
            catch (Exception e)
            {
                // After a grave error, such as a full disk, the database has already taken everything back by itself.
                if (IsOpen)
                    Execute(back);
                else
                    m_end ??= e;
                throw;
            }
            finally
            {
                m_depth--;
            }
            if (m_lacksCopy && m_depth == 0 && Select("$1 AND nickname IS NOT NULL LIMIT 1", true).Count > 0)
                CopyFirst();
        }
    }

    /// <summary>The first evening may end badly, too, and who has a name wants to find it again.</summary>
    private void CopyFirst()
    {
        m_lacksCopy = false;
        try
        {
            AccountFile.CopyOpen(m_database, m_copy);
        }
        catch (Exception e) when (AccountFile.IsRefusal(e))
        {
            Log.Warning(nameof(AccountStore), $"The accounts can't be copied yet: {e.Message}");
        }
    }

    /// <summary>From now on nothing more can be kept, as on a full disk.</summary>
    internal void FillUp()
    {
        lock (m_lock)
        {
            using (var count = Command("PRAGMA page_count"))
                Execute($"PRAGMA max_page_count = {count.ExecuteScalar()}");
            for (int size = 1 << 16; size > 0; size /= 2)
            {
                try
                {
                    while (true)
                        Execute("INSERT INTO records (account, kind, data) VALUES (0, $1, zeroblob($2))", MakeSecret(), size);
                }
                catch (SqliteException e) when (IsFull(e))
                {
                    // Something smaller may still have room.
                }
            }
        }
    }

    /// <summary>Whether it failed because the disk has no room left.</summary>
    public static bool IsFull(Exception? e) => e is SqliteException { SqliteErrorCode: FULL } or SqliteException { SqliteExtendedErrorCode: INDEX_FULL }
        or IOException { HResult: NO_SPACE or DISK_FULL } || (e?.InnerException is { } inner && IsFull(inner));

    /// <summary>Writes the journal into the file, which then needs no other to be whole.</summary>
    public void Settle()
    {
        try
        {
            Execute("PRAGMA wal_checkpoint(TRUNCATE)");
        }
        catch (SqliteException e)
        {
            Log.Warning(nameof(AccountStore), $"The journal stays: {e.Message}");
        }
    }

    public void Dispose()
    {
        m_database.Dispose();
        try
        {
            if (m_file != null)
                AccountFile.TryCopy(m_file, m_copy);
        }
        catch (Exception e) when (AccountFile.IsRefusal(e))
        {
            Log.Warning(nameof(AccountStore), $"The accounts can't be copied: {e.Message}");
        }
    }

    private Account FindLastAtHome() => Owners<AtHome>().Append(s_nobody).MaxBy(a => Recall<AtHome>(a).Turn)!;

    /// <summary>Keeps what the game can go on without, as on a full disk.</summary>
    private static void Note(Action keep)
    {
        try
        {
            keep();
        }
        catch (SqliteException e)
        {
            Log.Warning(nameof(AccountStore), $"A note of the server is lost: {e.Message}");
        }
    }

    private static string NameOf(string guest) => $"Guest{guest[..4]}";

    private static string MakeSecret() => RandomNumberGenerator.GetHexString(32, lowercase: true);

    private static byte[] Hash(string password, byte[] salt)
        => Rfc2898DeriveBytes.Pbkdf2(password, salt, HASH_ROUNDS, HashAlgorithmName.SHA256, HASH_SIZE);

    private static Account? Match(List<(Account Account, byte[] Salt, byte[] Hash)> found, string password)
        => found.Find(f => CryptographicOperations.FixedTimeEquals(Hash(password, f.Salt), f.Hash)).Account;

    private Account Insert(string login, string password, string? nickname, string language, bool isGuest)
    {
        byte[] salt = RandomNumberGenerator.GetBytes(16);
        Execute($"INSERT INTO accounts (login, nickname, language, guest, salt, hash, sum) VALUES ($1, $2, $3, $4, $5, $6, {AccountFile.SUM_OF}($1, $2, $3, $4, $5, $6))",
            login, nickname, language, isGuest, salt, Hash(password, salt));
        return FindByLogin(login)!;
    }

    /// <summary>Whether the outermost step still goes on.</summary>
    private bool IsOpen => SQLitePCL.raw.sqlite3_get_autocommit(m_database.Handle) == 0;

    /// <summary>What can't be read is kept under another name, and counts as missing: the player would never get in again.</summary>
    private T? Read<T>(Account account, string kind, Func<byte[], T?> read) where T : class
    {
        byte[]? data;
        lock (m_lock)
        {
            using var command = Command("SELECT data FROM records WHERE account = $1 AND kind = $2", account.Id, kind);
            data = command.ExecuteScalar() as byte[];
        }
        try
        {
            return data == null ? null : read(data);
        }
        catch (Exception e) when (e is InvalidProtocolBufferException or JsonException)
        {
            Log.Error(nameof(AccountStore), $"The {kind} of account {account.Id} can't be read: {e.Message}");
            WriteRecord(account, kind + ".broken", data!);
            Execute("DELETE FROM records WHERE account = $1 AND kind = $2", account.Id, kind);
            return null;
        }
    }

    private void WriteRecord(Account account, string kind, byte[] data)
        => Execute($"INSERT OR REPLACE INTO records VALUES ($1, $2, $3, {AccountFile.SUM_OF}($1, $2, $3))", account.Id, kind, data);

    private List<(Account Account, byte[] Salt, byte[] Hash)> Select(string condition, object value)
    {
        var found = new List<(Account, byte[], byte[])>();
        lock (m_lock)
        {
            using var command = Command($"SELECT {COLUMNS}, salt, hash FROM accounts WHERE {condition}", value);
            using var row = command.ExecuteReader();
            while (row.Read())
                found.Add((Read(row), row.GetFieldValue<byte[]>(5), row.GetFieldValue<byte[]>(6)));
        }
        return found;
    }

    private static Account Read(SqliteDataReader row)
    {
        long id = row.GetInt64(0);
        return new(id, row.GetString(1), row.IsDBNull(2) ? null : row.GetString(2), id.ToString("D4", CultureInfo.InvariantCulture),
            row.GetString(3), row.GetBoolean(4));
    }

    private void Execute(string sql, params object?[] values)
    {
        lock (m_lock)
        {
            // What is kept after a grave error would be kept alone.
            if (m_depth > 0 && !IsOpen)
                throw new InvalidOperationException("What belongs to this has been taken back already.", m_end);
            using var command = Command(sql, values);
            command.ExecuteNonQuery();
        }
    }

    private SqliteCommand Command(string sql, params object?[] values)
    {
        var command = m_database.CreateCommand();
        command.CommandText = sql;
        for (int i = 0; i < values.Length; i++)
            command.Parameters.AddWithValue($"${i + 1}", values[i] ?? DBNull.Value);
        return command;
    }

    private sealed class AtHome : IKept
    {
        public static string Kind => "AtHome";

        public int Turn { get; set; }
    }

    internal sealed class StoreName : IKept
    {
        public static string Kind => "StoreName";

        public string Name { get; set; } = "";
    }
}
