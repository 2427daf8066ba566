/*
 * Covers how accounts are created, found, renamed and turned from guest into full account, both in
 * AccountStore alone and through a running server. Store tests open AccountStore directly, some of
 * them on a file in the temporary folder. The others use Server, which starts at its first use on
 * that same folder, and talk to it through a TestPeer or plain HTTP. What a server has stored
 * there is found again by the next one, which one test relies on.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.ZepPublicProtocol;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace LocalServer.Tests;

/// <summary>Everybody finds his account again, and keeps it to himself.</summary>
public sealed class AccountTests : IDisposable
{
    private const string PLAYERS = "zep-players";

    private readonly string m_folder = Directory.CreateTempSubdirectory("accounts-").FullName;
    private readonly TestPeer m_client = new();
    private ServerHost? m_server;

    private string File => Path.Combine(m_folder, "accounts.db");

    /// <summary>
    /// Made lazily, so store tests start no server and a test can dispose it and put one with other
    /// settings in its place.
    /// </summary>
    private ServerHost Server => m_server ??= new(new() { DataFolder = m_folder });

    /// <summary>
    /// The client and the server go first, because an open database file can keep the folder from
    /// being deleted.
    /// </summary>
    public void Dispose()
    {
        m_client.Dispose();
        m_server?.Dispose();
        Directory.Delete(m_folder, recursive: true);
    }

    [Theory]
    [InlineData("perrin@example.org", "Perrin@Example.org")]
    [InlineData("Mirabel", "MIRABEL")]
    [InlineData("Борис", "борис")]
    [InlineData("Élodie", "élodie")]
    public void Small_letters_and_capitals_are_the_same_in_a_name(string name, string typed)
    {
        // The names include Cyrillic and accented letters because SQLite's own NOCASE folds only
        // ASCII, so a comparison left to it would pass the first two cases and fail the others.
        using var accounts = new AccountStore(null);
        var mine = accounts.Create(name, "secret", nickname: "Somebody")!;
        Assert.Equal(mine.Id, accounts.Find(typed, "secret")!.Id);
        Assert.Null(accounts.Find(typed, "else"));
        // A login that differs only in case is taken, whatever the password, and Create answers
        // null instead of throwing.
        Assert.Null(accounts.Create(typed, "else"));

        // The second account takes as nickname what the first one logs in with. The search by
        // nickname must give the bearer of the nickname, not the owner of the login.
        var other = accounts.Rename(accounts.Create("other", "secret")!, name, "en");
        Assert.Equal(other.Id, accounts.FindByNickname(typed)!.Id);
        // The second argument is the one who asks: another's nickname is taken, but his own login
        // is free to him.
        Assert.True(accounts.IsNicknameTaken(typed, mine));
        Assert.False(accounts.IsNicknameTaken("other", other));
        Assert.True(accounts.IsNicknameTaken("other", mine)); // else he could take the place of one who is known by his login, such as an administrator
    }

    [Fact]
    public void Accounts_that_only_differ_in_that_go_on_in_an_old_file()
    {
        // Without pooling the file is really closed at the end of this block, before AccountStore
        // opens it.
        using (var database = new SqliteConnection($"Data Source={File};Pooling=False"))
        {
            database.Open();
            using var command = database.CreateCommand();
            // Has to match the derivation that AccountStore uses, and the salt has to equal the
            // x'01' in the rows below, or no password would be accepted.
            byte[] salt = [1], hash = Rfc2898DeriveBytes.Pbkdf2("secret", salt, 20_000, HashAlgorithmName.SHA256, 32);
            command.CommandText = $"""
                CREATE TABLE accounts (id INTEGER PRIMARY KEY, login TEXT NOT NULL UNIQUE, nickname TEXT, language TEXT NOT NULL,
                    guest INTEGER NOT NULL, salt BLOB NOT NULL, hash BLOB NOT NULL);
                INSERT INTO accounts VALUES (1, 'élodie@example.org', 'Élodie', 'fr', 0, x'01', x'{Convert.ToHexString(hash)}');
                INSERT INTO accounts VALUES (2, 'Élodie@example.org', 'élodie', 'fr', 0, x'01', x'{Convert.ToHexString(hash)}');
                """;
            command.ExecuteNonQuery();
        }
        using var accounts = new AccountStore(File);
        Assert.Equal([1, 2, 1], new[] { "élodie@example.org", "Élodie@example.org", "ÉLODIE@example.org" }.Select(l => accounts.Find(l, "secret")!.Id));
        Assert.Equal([1, 2], new[] { "Élodie", "élodie" }.Select(n => accounts.FindByNickname(n)!.Id));
    }

    /// <summary>An older version made an account of each wrong guess.</summary>
    [Fact]
    public void Only_a_guest_who_has_played_at_home_gets_a_password_there_and_nobody_stands_before_him()
    {
        using var accounts = new AccountStore(null);
        var guest = accounts.CreateGuest("en", "Mirabel").Account;
        // The guest can't be found this way until Welcome has been called for him, even though his
        // nickname matches.
        Assert.Null(accounts.FindForgetful("Mirabel"));
        // This login equals the guest's nickname and has the password he is about to choose, so
        // the later Find has two candidates and must prefer the guest.
        accounts.Create("Mirabel", "moth");
        accounts.Welcome(guest);
        Assert.Equal(guest, accounts.FindForgetful("mirabel"));
        Assert.True(accounts.TrySetPassword(guest.Login, "moth"));
        // Compared as a whole: setting the password ends his being a guest and changes nothing
        // else.
        Assert.Equal(guest with { IsGuest = false }, accounts.Find("Mirabel", "moth"));
        Assert.Null(accounts.FindGuest(""));
    }

    [Fact]
    public void Two_programs_write_into_one_file_and_neither_is_refused()
    {
        const int ROUNDS = 150;
        // Each store has its own connection to the same file, as two separate programs would have.
        using var one = new AccountStore(File);
        using var other = new AccountStore(File);
        var account = one.Create("somebody", "secret")!;
        Parallel.ForEach([one, other], accounts =>
        {
            for (int i = 0; i < ROUNDS; i++)
            {
                // Loading and saving have to lie in one Together. Otherwise both stores could read
                // the same balance and one of the two additions would be lost; the 300 at the end
                // only adds up if none is.
                accounts.Together(() =>
                {
                    var balance = accounts.Load<BalanceEvent>(account);
                    balance.Zubel++;
                    accounts.Save(account, balance);
                });
            }
        });
        Assert.Equal(2u * ROUNDS, one.Load<BalanceEvent>(account).Zubel);
    }

    [Fact]
    public async Task Who_makes_a_guest_can_not_take_the_name_of_another_player()
    {
        Server.Accounts.Create("somebody", "secret", nickname: "Émile");
        foreach (var (name, status) in new[] { ("émile", 602), ("a b", 602), ("Emil", 200), ("", 200) })
            Assert.Equal((name, status), (name, (await MakeGuest(name)).Status));
        // The numbers run on without a gap, so the refused names left no account behind. An empty
        // name is kept as null.
        Assert.Equal(["Émile", "Emil", null], new[] { 1, 2, 3 }.Select(i => Server.Accounts.Find(i)!.Nickname));
    }

    /// <summary>Years are counted differently there.</summary>
    [Theory]
    [InlineData("th-TH")]
    [InlineData("fa-IR")]
    public async Task A_birthday_is_read_in_every_country(string country)
    {
        // The default culture belongs to the whole process and is put back even if signing in
        // fails. Server is first touched inside the try, so it starts under the foreign culture.
        // Read by the Thai calendar, the year 1990 would be 1447.
        var before = CultureInfo.DefaultThreadCurrentCulture;
        CultureInfo.DefaultThreadCurrentCulture = new(country);
        try
        {
            await m_client.SignIn(Server);
        }
        finally
        {
            CultureInfo.DefaultThreadCurrentCulture = before;
        }
        var answer = AskForAccount("1990-02-28");
        Assert.True(answer.Success, answer.Text);
    }

    /// <summary>On one's own machine nobody writes to parents. Who waits for them since an older version may ask again.</summary>
    [Fact]
    public async Task Where_no_parent_is_asked_a_child_has_an_account_at_once()
    {
        // Ten years old, written in the invariant culture so that the year is a Gregorian one on
        // any machine.
        string birthday = DateTime.UtcNow.AddYears(-10).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        var (guest, password) = Server.Accounts.CreateGuest("en", "Pip");
        await m_client.SignIn(Server, guest.Login, password);
        Assert.True(AskForAccount(birthday, "ada@lantern.example").Success);
        // The request succeeds, but with the default age limit the account still waits for a
        // parent.
        Assert.Equal("PENDING", m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().ParentalConfirmationStatus);
        Server.Dispose();

        // The same folder brings back the waiting guest, and with a full age of 0 nobody counts as
        // a child. A new peer is needed because the old one was connected to the disposed server.
        m_server = new(new() { DataFolder = m_folder, FullAge = 0 });
        using var later = new TestPeer();
        await later.SignIn(Server, guest.Login, password);
        Assert.Equal("", later.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().ParentalConfirmationStatus);
        Assert.True(AskForAccount(birthday, peer: later).Success);
        Assert.False(Server.Accounts.Find(guest.Id)!.IsGuest);
    }

    /// <summary>
    /// Asks first for the server's public key and salt, then sends login and password encrypted
    /// with them. The order is fixed, since Encrypt reads both from the first answer.
    /// </summary>
    private NicknameResult AskForAccount(string birthday, string? parent = null, TestPeer? peer = null)
    {
        peer ??= m_client;
        peer.Send(new ValidateGuestInitCmd(), PLAYERS);
        var details = peer.Await<ValidateGuestInitEvent>();
        using var key = RSA.Create();
        key.ImportSubjectPublicKeyInfo(details.Cert.Span, out _);
        peer.Send(new ValidateGuestCmd
        {
            Login = Encrypt("mira@lantern.example"), Password = Encrypt("secret"), Email = "mira@lantern.example", Nickname = "Mirabel", BirthDate = birthday,
            ParentalEmail = parent, Lang = "en",
        }, PLAYERS);
        return peer.Await<NicknameResult>();

        // The salt goes in front of the text as decimal digits, formatted invariantly so that the
        // machine's culture can't alter them.
        ByteString Encrypt(string text) => ByteString.CopyFrom(key.Encrypt(Encoding.UTF8.GetBytes(details.Salt.ToString(CultureInfo.InvariantCulture) + text), RSAEncryptionPadding.Pkcs1));
    }

    [Fact]
    public async Task Who_finds_the_disk_full_is_told_so()
    {
        LoggedErrors.Expect("disk is full");
        var (guest, password) = Server.Accounts.CreateGuest("en", "Ann");
        // The guest is made before this, as there might be no room for him afterwards. Signing in
        // still works, and the fatal error comes with the request for his data.
        Server.Accounts.FillUp();
        await m_client.SignIn(Server, guest.Login, password);
        m_client.Send(new GetPlayerInitialDataCmd(), PLAYERS);
        Assert.Equal("SERVER_NO_ROOM", m_client.Await<FatalError>().Id);

        // The last page of the accounts has room for a few.
        var (status, text) = await MakeGuest("");
        // The bound of 100 ends the test with a failed assertion instead of an endless loop if the
        // store never refuses.
        for (int i = 0; status == 200 && i < 100; i++)
            (status, text) = await MakeGuest("");
        Assert.Equal(602, status);
        // MakeGuest asks with lang=fr, so the message has to be in French.
        Assert.Contains("disque", text);
    }

    private async Task<(int Status, string Text)> MakeGuest(string name)
    {
        using var http = new HttpClient();
        http.DefaultRequestHeaders.Accept.Add(new("application/json"));
        var answer = await http.GetAsync($"{Server.WebApi.Address}json/Corvane/v5/Account/CreateGuest?game=17&lang=fr&web_params=&captcha_token=&nickname={Uri.EscapeDataString(name)}");
        return ((int)answer.StatusCode, await answer.Content.ReadAsStringAsync());
    }

    [Fact]
    public async Task An_account_holds_no_more_preferences_than_there_are_places_for()
    {
        await m_client.SignIn(Server);
        for (int god = 1; god <= 10; god++)
        {
            var customs = new ClientPreferences.Types.CustomsByGod { God = god };
            // 3000 entries spread over 20 slot types give each type 150 rivals. The update is
            // accepted as a success, yet only 12 entries for each god are kept.
            customs.Customs.Add(Enumerable.Range(0, 3000).Select(i => new ClientPreferences.Types.Custom { CustomSlotType = i % 20, CustomId = (uint)i }));
            m_client.Send(new UpdateClientPrefsCmd { PrefChanges = new() { CustomsByGod = { customs } } }, PLAYERS);
            Assert.True(m_client.Receive<UpdateClientPrefsEvent>().Success);
        }
        Assert.All(m_client.LoadAccount().OfType<PlayerAccountLoadedEvent>().Single().ClientPrefs.CustomsByGod, static g => Assert.Equal(12, g.Customs.Count));
    }

    [Theory]
    [InlineData("{")]
    [InlineData("7")]
    [InlineData("{\"token\":5}")]
    public async Task The_chat_ends_a_link_that_says_nothing_sensible(string words)
    {
        // Broken JSON, a bare number and a token of the wrong type must each close the connection,
        // not leave it open without an answer.
        await m_client.Connect(Server.Chat.Port);
        m_client.SendBytes(Encoding.UTF8.GetBytes(words));
        Assert.True(m_client.IsHungUp());
    }
}
