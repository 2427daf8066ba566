/*
 * Checks that a player on his own machine gets back to his account after settings, passwords,
 * servers or answers were lost, and that nobody else is taken for him. Every test begins with the
 * guest Mirabel signed in at home, changes PlayerPreferences or the servers in the bench,
 * restarts, and looks at the screen that comes. SeeMirabel is the usual proof of success. Others
 * check what the login form and the upgrade form say about whose cards these are and where they
 * lie.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Menus;

namespace Game.Tests.Startup;

/// <summary>Whoever plays on his own machine comes home as long as his cards are there, whatever else is lost.</summary>
public sealed class HomeTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, known: "Mirabel", isHome: true);

    public HomeTests() => SeeMirabel();

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Looks the screen up at each use, because a restart makes a new one.
    /// </summary>
    private SelectLoginUI Choice => m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);

    private void SeeMirabel()
    {
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal("Mirabel", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    [Theory]
    [InlineData("", false)] // the password: a new keyring, another computer
    [InlineData("[GUEST]0123abcd", false)] // the cards of another folder
    [InlineData("", true)] // all settings, as by who has them forgotten on another server
    public void A_guest_is_known_without_what_is_remembered(string login, bool isAllLost)
    {
        PlayerPreferences.GuestPassword = "";
        // An empty login in the test data means that the remembered one stays and only the
        // password is lost.
        if (login.Length > 0)
            PlayerPreferences.GuestLogin = login;
        PlayerPreferences.Save();
        if (isAllLost)
            PlayerPreferences.ForgetAll(atHome: false);
        m_game.Restart();
        // With everything lost she isn't signed in by herself. The choice greets her by name, and
        // one click leads to the same account without a new one.
        if (isAllLost)
        {
            // Nobody knows whether it is he.
            Assert.Equal("Welcome back, Mirabel", GameBench.Find<Text>(Choice, "titleText").Value);
            m_game.Click(Choice, "createGuestButton");
        }
        SeeMirabel();
    }

    [Fact]
    public void Who_has_all_forgotten_begins_anew()
    {
        PlayerPreferences.ForgetAll(atHome: true);
        PlayerPreferences.ForgetAll(atHome: false); // on another server, before he has been at home again
        // Starts twice, since the first start must not bring back the memory of Mirabel for the
        // second.
        for (int start = 0; start < 2; start++)
        {
            m_game.Restart();
            Assert.Equal("Who is playing tonight?", GameBench.Find<Text>(Choice, "titleText").Value);
        }
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Corvin is now the one who is remembered and comes in without a click. Mirabel's account
        // is still in the store: only the client has forgotten her.
        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal("Corvin", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
        Assert.NotNull(m_game.Server.Accounts.FindByNickname("Mirabel"));
    }

    /// <summary>The list may name others first.</summary>
    [Fact]
    public void The_server_that_was_played_on_is_the_one_to_go_on_with()
    {
        // Nothing is expected to answer at this address, so the test passes only if the game goes
        // to the server it last played on.
        m_game.OtherServers = [new("Elsewhere", "http://127.0.0.1:1/urls")];
        m_game.Restart();
        SeeMirabel();
    }

    [Fact]
    public void Only_the_player_himself_leaves_a_server_that_is_away()
    {
        using var other = new ServerHost();
        m_game.OtherServers = [new("Elsewhere", other.Address)];
        // The game is no longer at home, and its server answers 503, while the other one works.
        // Even so the game must ask before it leaves.
        m_game.Home = null;
        var addresses = m_game.Server.Texts.Texts["/urls"];
        m_game.Server.Texts.Texts["/urls"] = (503, "");
        m_game.Restart();
        // Two messages follow each other. The second names the server that is away, and only its
        // "later" lets the player go on elsewhere.
        Answer("buttonSure");
        var question = Answer("buttonLater");
        Assert.Contains("test doesn't answer", question, StringComparison.Ordinal);
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // The new guest was made on the other server, so the switch really took place.
        Assert.NotNull(other.Accounts.FindByNickname("Corvin"));

        m_game.Server.Texts.Texts["/urls"] = addresses;
        m_game.Home = m_game.Server;
        // Having played elsewhere as Corvin must not cost Mirabel her place once her own server is
        // back.
        m_game.Restart();
        SeeMirabel();

        // Reads the text before the click, as the popup is destroyed by it, and waits for its end,
        // so that the second call can't take the first popup for the next one.
        string Answer(string button)
        {
            var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            string text = GameBench.Find<Text>(popup, "descriptionText").Value;
            m_game.Click(popup, button);
            m_game.Until(() => popup == null, "the question's end");
            return text;
        }
    }

    [Fact]
    public void The_list_of_servers_lies_within_its_frame()
    {
        // Without any settings nobody is signed in, and the choice comes up.
        PlayerPreferences.DeleteAll();
        m_game.OtherServers = [new("Elsewhere", m_game.Server.Address)];
        m_game.Restart();
        m_game.Click(Choice, "regularAccountButton");
        m_game.Bench.Frames(60);
        var form = m_game.See<LoginUI>(UIMenu.LoginUI);
        m_game.Click(form, "serverDropDown");
        m_game.Bench.Frames(10);
        // The entries are recognised by their labels, the names of the two servers; other toggles
        // on the screen are left out.
        var entries = Scene.All<Toggle>().Where(static t => t.SceneObject.Below<Text>()!.Value is "Elsewhere" or "test").ToList();
        Assert.Equal(2, entries.Count);
        foreach (var entry in entries)
        {
            var (row, frame) = ((RectTransform)entry.Transform, (RectTransform)entry.Transform.Parent!);
            // The row must be narrower than its parent, not just as wide.
            Assert.True(row.Rect.Width < frame.Rect.Width, $"{row.Rect.Width} in {frame.Rect.Width}");
        }
    }

    [Fact]
    public void The_form_has_the_pages_of_the_server_that_is_chosen_in_it()
    {
        PlayerPreferences.DeleteAll();
        using var other = new ServerHost();
        var (status, addresses) = other.Texts.Texts["/urls"];
        // The new member goes right behind the first brace, and its comma joins it to the members
        // that follow, so the list stays valid JSON.
        other.Texts.Texts["/urls"] = (status, addresses.Insert(addresses.IndexOf('{', StringComparison.Ordinal) + 1, "\"CreateAccountUrl\":\"https://elsewhere.example/new\","));
        m_game.OtherServers = [new("Elsewhere", other.Address)];
        m_game.Restart();
        m_game.Click(Choice, "regularAccountButton");
        var form = m_game.See<LoginUI>(UIMenu.LoginUI);
        // Each row holds the entry to choose, the part that must appear and the part that must go.
        // The order 1, 0, 1 makes the form change in both directions, so that nothing left over
        // from the entry before can pass.
        foreach (var (server, page, gone) in new[] { (1, "newNameHint", "createButton"), (0, "createButton", "newNameHint"), (1, "newNameHint", "createButton") })
        {
            GameBench.Find<DropDown>(form, "serverDropDown").Value = server;
            // The page may take a while to follow the choice, but no longer than 0.2 minutes,
            // which is 12 seconds.
            m_game.Until(() => GameBench.Has(form, page) && !GameBench.Has(form, gone), $"the {page} of {server}", minutes: 0.2);
        }
    }

    /// <summary>Else somebody new would be led to his cards.</summary>
    [Fact]
    public void The_form_names_the_guest_who_has_played_here()
    {
        // Makes the restart open the login form instead of signing the guest in.
        PlayerPreferences.UseGuest = false;
        PlayerPreferences.Save();
        m_game.Restart();
        var form = m_game.See<LoginUI>(UIMenu.LoginUI);
        Assert.Equal(("Mirabel", "Play", false), Card());
        // The button is translated while the name stays, so the card has to be filled again when
        // the language changes, without losing the guest.
        GameSingleton.Instance.ChangeLanguage("FR");
        Assert.Equal(("Mirabel", "Jouer", false), Card());
        GameSingleton.Instance.ChangeLanguage("EN");
        m_game.Click(form, "gotoGuestModeButton");
        m_game.Click(Choice, "createGuestButton");
        SeeMirabel();

        (string Name, string Button, bool IsForNewcomers) Card()
            => (GameBench.Find<Text>(form, "guestName").Value, GameBench.Find<Text>(form, "guestModeText").Value, GameBench.Has(form, "newcomerTexts"));
    }

    /// <summary>An e-mail address and a password look as if the cards lay elsewhere, and two people may share one computer.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_makes_an_account_reads_whose_cards_it_keeps_and_where_they_lie(bool isHome)
    {
        // Playing on somebody else's server: the game has no home, and a new guest signs in there.
        if (!isHome)
        {
            m_game.Home = null;
            m_game.Restart();
            m_game.SignIn("Corvin");
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        }
        m_game.Click(UICreator.Instance.TopUI!, "gameMenuButton");
        m_game.Bench.Frames(30);
        m_game.Click(UICreator.Instance.TopUI!, "validateGuestButton");
        m_game.Bench.Frames(60);
        var form = m_game.See<ValidateGuestUI>(UIMenu.ValidateGuestUI);
        Assert.EndsWith($"Not {(isHome ? "Mirabel" : "Corvin")}? Sign out first.", GameBench.Find<Text>(form, "guidelines").Value, StringComparison.Ordinal);
        // The nickname is left alone, as the form already holds the guest's own. The date is a
        // real one, since 2000 was a leap year, and old enough to need no parent.
        foreach (var (field, text) in new[] { ("emailInput", "mira@lantern.example"), ("passwordInput", "moth"), ("passwordConfirmInput", "moth"), ("dayInput", "29"), ("monthInput", "2"), ("yearInput", "2000") })
        {
            m_game.Click(form, field);
            m_game.Bench.Type(text);
        }
        m_game.Click(form, "sendButton");
        m_game.Until(() => !GameBench.Has(form, "formContainer"), "an answer");
        // At home the last line is the folder in which the cards lie. Elsewhere the text must say
        // that they are on the host's computer.
        Assert.EndsWith(isHome ? "\n" + UserFolder.Path : "on your host's computer, and waits for you only there.", GameBench.Find<Text>(form, "homeText").Value, StringComparison.Ordinal);
        m_game.Click(form, "homeButton");
        m_game.Until(() => form == null || !form.IsOpen, "the end");
    }

    [Fact]
    public void Whoever_plays_with_an_account_is_not_taken_for_the_guest()
    {
        m_game.Server.Accounts.Create("ann@lantern.example", "moth", nickname: "Ann");
        // Mirabel's account is still on this server, but the settings now point to Ann alone, so
        // the way back to a known guest must not be taken.
        PlayerPreferences.ForgetGuest();
        (PlayerPreferences.UseGuest, PlayerPreferences.RememberPassword, PlayerPreferences.LastLogin, PlayerPreferences.LastPassword)
            = (false, true, "ann@lantern.example", "moth");
        PlayerPreferences.Save();
        m_game.Restart();
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal("Ann", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    /// <summary>The answer was lost.</summary>
    [Fact]
    public void A_guest_who_has_become_an_account_is_that_one()
    {
        var guest = m_game.Server.Accounts.FindGuest("")!;
        PlayerPreferences.BeginUpgrade("mira@lantern.example", "moth");
        // Upgrades the account on the server directly, so the client has noted the form but never
        // hears that it succeeded. At the restart the guest no longer exists as such, and the
        // noted e-mail and password have to open the account.
        m_game.Server.Accounts.Upgrade(guest, "mira@lantern.example", "moth", "Mirabel", "en");
        m_game.Restart();
        SeeMirabel();
        // The settings end up as they would after an answer that arrived.
        Assert.Equal(("mira@lantern.example", "", false), (PlayerPreferences.LastLogin, PlayerPreferences.GuestLogin, PlayerPreferences.UseGuest));
    }

    /// <summary>It never arrived. Weeks later the server may not know the guest for a moment, and then he mustn't be taken for that account.</summary>
    [Fact]
    public void A_lost_form_is_forgotten_when_the_guest_is_back()
    {
        PlayerPreferences.BeginUpgrade("mira@lantern.example", "moth");
        m_game.Restart();
        SeeMirabel();
        // Nothing is left to take: signing in as the guest has proved that the form never arrived,
        // and has dropped it.
        Assert.False(PlayerPreferences.TakeUpgrade());
    }

    [Fact]
    public void A_guest_without_cards_chooses_and_finds_them_when_they_are_back()
    {
        string guest = PlayerPreferences.GuestLogin;
        using var empty = new ServerHost();
        // Home is now a server without any accounts, so the remembered guest can't be found there.
        m_game.Home = empty;
        m_game.Restart();
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonLater");
        // "Later" clears the login of the guest who wasn't found, which leaves room for Corvin on
        // the empty server.
        Assert.Equal("", PlayerPreferences.GuestLogin);
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Home = m_game.Server;
        m_game.Restart();
        SeeMirabel();
        // The login was cleared above, so the old one can only have come back through the server
        // that still has her account, and it must be the very same.
        Assert.Equal(guest, PlayerPreferences.GuestLogin);
    }
}
