/*
 * Plays the game as a packed build, with the qualifier "prod", against servers that are away, want
 * a newer version or have leftovers in their folder. The constructor sets the qualifier and puts a
 * server that does not answer into the list before the usual one. Most tests then restart and go
 * through the notices found by Question. The qualifier is static, so Dispose has to clear it for
 * the tests that follow.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;

namespace Game.Tests.Startup;

/// <summary>The version of a pack ends with "prod": then the game goes on asking for a server's addresses, where a maker's gives up.</summary>
public sealed class PackedGameTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, known: "Mirabel");

    public PackedGameTests()
    {
        BuildInfo.AppVersionUsed.Qualifier = "prod";
        // Nothing answers at this address. It takes place 0 in the form's list, and the bench's
        // own server place 1.
        m_game.OtherServers = [new("Away", "http://127.0.0.1:1/urls")];
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    public void Dispose()
    {
        BuildInfo.AppVersionUsed.Qualifier = null;
        m_game.Dispose();
    }

    private PopupInfoUI Question => m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);

    [Fact]
    public void A_newcomer_whose_first_server_is_away_plays_on_another_one_from_then_on()
    {
        // Forgets the known guest and his server, so the restart is that of a newcomer who begins
        // with the first server of the list.
        PlayerPreferences.DeleteAll();
        m_game.Restart();
        m_game.Click(Question, "buttonLater");
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The second start must reach the menu without a question, which it can only if the server
        // that worked was remembered.
        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
    }

    [Fact]
    public void Who_chooses_a_server_that_is_away_gets_the_form_back()
    {
        m_game.Server.Accounts.Create("mira", "moth", nickname: "Mira");
        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        PlayerPreferences.AutoLogin = false;
        ZepMain.Connection!.ManualDisconnect();
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "regularAccountButton");
        var form = m_game.See<LoginUI>(UIMenu.LoginUI);
        m_game.Bench.Type("mira");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moth");
        var servers = GameBench.Find<DropDown>(form, "serverDropDown");
        servers.Value = 0;
        m_game.Click(form, "connectButton");
        Assert.Contains("127.0.0.1:1", GameBench.Find<Text>(Question, "subDescriptionText").Value, StringComparison.Ordinal);
        // The note goes without a click, and the form beneath it must be usable again.
        m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the end of the note");
        servers.Value = 1;
        // Login and password are not typed again: the form has to keep them after the failed
        // attempt.
        m_game.Click(form, "connectButton");
        m_game.Until(() => ZepMain.PlayerProfile?.NickNameWithTag.Nickname == "Mira", "the account");
    }

    [Fact]
    public void What_an_older_pack_has_left_in_the_folder_is_no_part_of_the_game()
    {
        string folder = Directory.CreateTempSubdirectory("pack-").FullName;
        foreach (string file in new[] { "server", "events", "news" }.SelectMany(static f => Directory.EnumerateFiles(Path.Combine(Content.Folder, f), "*", SearchOption.AllDirectories)))
        {
            string to = Path.Combine(folder, Path.GetRelativePath(Content.Folder, file));
            Directory.CreateDirectory(Path.GetDirectoryName(to)!);
            File.Copy(file, to);
        }
        // The list is written when the copy is complete and before the leftovers are added, so it
        // names the pack's own files and none of the later ones.
        PackedFiles.WriteList(folder);
        var problems = new List<string>();
        int cards = CardSet.Read(Path.Combine(folder, "server"), problems).Records.Cards.Count;
        // Cuts the ending off: "a/b.rules.json" becomes "a/b", from which both file names of the
        // card are built.
        string card = Directory.EnumerateFiles(Path.Combine(folder, "server", "cards"), "*.rules.json", SearchOption.AllDirectories).First()[..^".rules.json".Length];
        // The leftover is a full card with both its files, so it would be counted if the folder's
        // contents alone decided.
        File.Copy(card + ".json", card + "-once.json");
        File.WriteAllText(card + "-once.rules.json", "[]");
        foreach (string left in new[] { "server/lessons/4.txt", "events/once.xml", "news/once.xml" })
            File.WriteAllText(Path.Combine(folder, left), "once");

        using var server = new ServerHost(new()
        {
            Cards = FightCards.ReadBeside(Path.Combine(folder, "server")), EventsFolder = Path.Combine(folder, "events"), NewsFolder = Path.Combine(folder, "news"),
        });
        // The number of cards is the one read before the leftovers came, and the fourth lesson is
        // not among the three.
        Assert.Equal((cards, 3), (server.Realm.Cards.Records.Cards.Count, server.Realm.Cards.Lessons.Count));
        CardSet.Read(Path.Combine(folder, "server"), problems);
        // The list was filled by both readings, so neither the pack nor its leftovers may be
        // reported as a problem.
        Assert.Empty(problems);

        string own = Content.Folder;
        Directory.CreateDirectory(Path.Combine(folder, "streaming"));
        File.WriteAllText(Path.Combine(folder, "streaming", "servers.conf"), "Away:http://127.0.0.1:1/urls");
        Content.Folder = folder;
        // Read into a variable and checked only after the folder is set back, so a failing check
        // does not leave Content.Folder on the copy. The list of servers was added after WriteList
        // and so does not count as shipped.
        bool isShipped = ServerList.IsShipped;
        Content.Folder = own;
        Assert.False(isShipped);
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>The last server may tell it with its addresses, by a number or by none, or in their place.</summary>
    [Theory]
    [InlineData(true, 200)]
    [InlineData(true, 404)]
    [InlineData(false, 404)]
    public void Where_the_usual_server_wants_another_version_another_server_may_not(bool hasAddresses, int version)
    {
        using var other = new ServerHost();
        m_game.OtherServers = [new("Elsewhere", other.Address)];
        // Keeps the usual reply, so that the first two cases change nothing in it but the address
        // of the version.
        var (status, addresses) = m_game.Server.Texts.Texts["/urls"];
        m_game.Server.Texts.Texts["/version"] = (version, "77.0.1");
        // With addresses, the client is led to "/version", which answers with the number (200) or
        // with a text under 404. Without them, "/urls" itself fails.
        m_game.Server.Texts.Texts["/urls"] = hasAddresses
            ? (status, addresses.Replace("\"CurrentVersionUrl\":\"\"", $"\"CurrentVersionUrl\":\"{m_game.Server.Texts.Address}/version\"")) : (404, "");
        m_game.Restart();
        Assert.Equal("There is a newer version of the game. Please update, then come back.", GameBench.Find<Text>(Question, "descriptionText").Value);
        m_game.Click(Question, "buttonSure");
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The new guest must exist on the other server, not on the one that was refused.
        Assert.NotNull(other.Accounts.FindByNickname("Corvin"));
        Assert.Equal("test", PlayerPreferences.LastServer);
        if (hasAddresses && version == 200)
            return; // whoever chooses it in the form is told after the sign-in

        PlayerPreferences.AutoLogin = false;
        ZepMain.Connection!.ManualDisconnect();
        // Signed out, he meets the notice about the version once more and has to close it before
        // he can choose.
        m_game.Click(Question, "buttonSure");
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "regularAccountButton");
        var form = m_game.See<LoginUI>(UIMenu.LoginUI);
        m_game.Bench.Type("mira");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moth");
        // Place 1 is the usual server, so choosing it by hand must bring the same notice instead
        // of a sign-in.
        GameBench.Find<DropDown>(form, "serverDropDown").Value = 1;
        m_game.Click(form, "connectButton");
        Assert.Contains("newer version", GameBench.Find<Text>(Question, "descriptionText").Value, StringComparison.Ordinal);
    }
}
