/*
 * Goes through the sign-in page by page, by mouse and keyboard, against the local server of
 * GameBench. Choice, Form, SendName, SeeAccount and SeeAlert wait for a page or result and act on
 * it, so a test reads as the player's way. Restart begins the game anew with the same server and
 * preferences, which shows what was remembered. For failures the tests use the server's
 * Misbehaviour, cut its links or replace its answers, and then check that the player can still get
 * in.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;

namespace Game.Tests.Startup;

/// <summary>From the first screen to a loaded account, as players go.</summary>
public sealed class SigningInTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Looks for the page at each read, so it gives the present one after a restart. Keep the
    /// result in a variable to follow one instance.
    /// </summary>
    private SelectLoginUI Choice => m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);

    private LoginUI Form => m_game.See<LoginUI>(UIMenu.LoginUI);

    /// <summary>
    /// The click gives the field the focus and Ctrl+A selects what it holds, so the typed text
    /// replaces the old instead of joining it.
    /// </summary>
    private void Write(ScreenBase screen, string field, string text)
    {
        m_game.Click(screen, field);
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type(text);
    }

    private NicknameUI SendName(string name)
    {
        var screen = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        Write(screen, "nicknameInput", name);
        m_game.Click(screen, "sendButton");
        return screen;
    }

    private void SeeAccount(string name)
    {
        // The profile arrives some frames after the last click, so its name can't be read at once.
        m_game.Until(() => ZepMain.PlayerProfile != null, "an account");
        Assert.Equal(name, ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    /// <summary>Reads what went wrong and clicks it away.</summary>
    private void SeeAlert(string text, string button = "buttonOk")
    {
        var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Assert.Equal(text, GameBench.Find<Text>(popup, "descriptionText").Value);
        m_game.Click(popup, button);
    }

    [Fact]
    public void A_guest_plays_with_one_click_and_is_known_the_next_time()
    {
        m_game.Click(Choice, "createGuestButton");
        SendName("Mirabel");
        SeeAccount("Mirabel");
        Assert.True(ZepMain.PlayerProfile!.IsGuest);

        m_game.Restart();
        SeeAccount("Mirabel");
        // The page wasn't merely closed: the known guest came in without it.
        Assert.False(UICreator.Instance.HasUI(UIMenu.SelectLoginUI));
    }

    [Fact]
    public void A_name_that_is_taken_is_refused_with_others_that_are_free()
    {
        m_game.Server.Accounts.Create("somebody", "else", nickname: "Mirabel");
        m_game.Click(Choice, "createGuestButton");
        var screen = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        var send = GameBench.Find<Button>(screen, "sendButton");
        // A name has 3 to 26 letters: 2 and 27 leave the button disabled, 3 and 26 enable it.
        foreach (var (name, isLong) in new[] { ("Mi", false), ("Mir", true), (new string('m', 26), true), (new string('m', 27), false) })
        {
            Write(screen, "nicknameInput", name);
            Assert.Equal(isLong, send.IsInteractable);
        }
        // Differs from the taken name only in case and is refused all the same.
        SendName("mirabel");
        m_game.Until(() => screen.Text.Length > 0, "a refusal");
        Assert.Equal("Somebody already answers to this name.\nStill free:", screen.Text);
        SendName("Milo Fox");
        // The text of the first refusal is still there, so waiting for any text would end too
        // soon; only the second speaks of blanks.
        m_game.Until(() => GameBench.Has(screen, "free1") && screen.Text.Contains("blanks", StringComparison.Ordinal), "another refusal");
        Assert.Equal("MiloFox", GameBench.Find<Button>(screen, "free1").SceneObject.Below<Text>()!.Value);
        m_game.Click(screen, "free2");
        m_game.Bench.Frames();
        // The click on a proposal has put it into the field and taken the refusal away.
        Assert.Equal(("MiloFoxFox", false), (screen.Nickname, GameBench.Has(screen, "textContainer")));
        m_game.Click(screen, "sendButton");
        SeeAccount("MiloFoxFox");
    }

    [Fact]
    public void What_was_typed_stays_when_another_server_is_chosen()
    {
        // The second entry leads to the same server under another name, so a change of server can
        // be tried without a second host.
        m_game.OtherServers = [new("Elsewhere", m_game.Server.Address)];
        m_game.Restart();
        m_game.Click(Choice, "regularAccountButton");
        var form = Form;
        // Typed without a click, so the form must give the name field the focus when it opens.
        m_game.Bench.Type("mira");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moth");
        GameBench.Find<DropDown>(form, "serverDropDown").Value = 1;
        m_game.Bench.Frames();
        Assert.Equal(("mira", "moth"), (form.Username, form.Password));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_account_signs_in_by_its_form(bool remember)
    {
        m_game.Server.Accounts.Create("mira@lantern.example", "moth", nickname: "Mirabel");
        m_game.Click(Choice, "regularAccountButton");
        var form = Form;
        m_game.Bench.Type("mira@lantern.example");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moss");
        if (remember)
            m_game.Click(form, "rememberPasswordToggle");
        m_game.Click(form, "connectButton");
        SeeAlert("This name and this password don't belong together.", "buttonSure");

        // The form stays locked while the refusal is handled, and the message has to be gone
        // before the form gets clicks and keys again.
        m_game.Until(() => GameBench.Find<Button>(form, "connectButton").IsInteractable, "the form");
        m_game.Bench.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null);
        Write(form, "passwordInput", "moth");
        m_game.Bench.Key(Key.Return);
        SeeAccount("Mirabel");

        m_game.Restart();
        // With a remembered password the restart leads straight to the account. Without it the
        // form returns with the name filled in and the focus on the password, so typing goes there
        // directly.
        if (!remember)
        {
            Assert.Equal(("mira@lantern.example", "", false), (Form.Username, Form.Password, Form.SavePassword));
            m_game.Bench.Type("moth");
            m_game.Bench.Key(Key.Return);
        }
        SeeAccount("Mirabel");
    }

    [Fact]
    public void The_form_and_the_choice_lead_to_each_other()
    {
        m_game.Click(Choice, "regularAccountButton");
        m_game.Click(Form, "gotoGuestModeButton");
        m_game.Click(Choice, "regularAccountButton");
        Assert.False(GameBench.Has(Form, "introButton")); // no film is known
        // Going back and forth must use the same form again and not pile up copies.
        Assert.Single(Scene.All<LoginUI>());
    }

    [Theory]
    [InlineData(SignInStep.Accepted)]
    [InlineData(SignInStep.VersionsReceived)]
    [InlineData(SignInStep.SchemesOffered)]
    [InlineData(SignInStep.KeySent)]
    [InlineData(SignInStep.CredentialsReceived)]
    [InlineData(SignInStep.SessionCreated)]
    public void A_server_that_vanishes_leaves_a_way_on(SignInStep step)
    {
        m_game.Server.Misbehaviour.HangsUpAt = step;
        m_game.Click(Choice, "createGuestButton");
        // This step comes only after the name was sent. The name is then already kept, so the
        // second try below goes without it, while at the earlier steps it is asked for there.
        if (step == SignInStep.SessionCreated)
            SendName("Mirabel");
        SeeAlert("The server does not answer. Please try again in a little while.");
        m_game.Server.Misbehaviour.HangsUpAt = null;
        Assert.Equal("Play", GameBench.Find<Text>(Choice, "createGuestButtonText").Value);
        m_game.Click(Choice, "createGuestButton");
        if (step != SignInStep.SessionCreated)
            SendName("Mirabel");
        SeeAccount("Mirabel");
    }

    [Fact]
    public void A_link_that_is_lost_while_the_name_is_chosen_leaves_a_way_on()
    {
        m_game.Click(Choice, "createGuestButton");
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
        // Cuts the links while the page for the name is open. The guest has no name yet, so the
        // second try asks for it again.
        m_game.Server.Game.DropAll();
        SeeAlert("The server does not answer. Please try again in a little while.");
        m_game.Click(Choice, "createGuestButton");
        SendName("Mirabel");
        SeeAccount("Mirabel");
    }

    /// <summary>As who gives up a link that is lost in that moment.</summary>
    [Fact]
    public void Whoever_signs_out_when_his_account_has_just_come_is_asked_who_he_is_again()
    {
        m_game.Click(Choice, "createGuestButton");
        SendName("Mirabel");
        SeeAccount("Mirabel");
        m_game.Bench.Frames();
        // Otherwise the game would sign him in again by itself and the choice would not appear.
        PlayerPreferences.AutoLogin = false;
        ZepMain.Connection!.ManualDisconnect();
        m_game.Click(Choice, "createGuestButton");
        m_game.See<Corvane.ZEP.Menus.MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal(Corvane.ZEP.Network.Status.Connected, ZepMain.Connection.Status);
    }

    [Fact]
    public void Without_a_server_the_choice_comes_back()
    {
        // Keeps the true answer, to be put back once the server is to be found again.
        var (status, addresses) = m_game.Server.Texts.Texts["/urls"];
        var choice = Choice;
        m_game.Server.WebApi.Dispose();
        m_game.Click(choice, "createGuestButton");
        SeeNote();
        m_game.Restart();

        // The next run finds no server at all, until there is one again.
        m_game.Server.Texts.Texts["/urls"] = (503, "");
        m_game.Restart();
        m_game.Click(Choice, "regularAccountButton");
        var form = Form;
        m_game.Bench.Type("mira");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moth");
        m_game.Click(form, "connectButton");
        SeeNote();
        m_game.Server.Texts.Texts["/urls"] = (status, addresses);
        // The same form is used again without typing, so it must have kept both texts. No account
        // mira was created before, and the server asks the newcomer for a name.
        m_game.Click(form, "connectButton");
        SendName("Mirabel");
        SeeAccount("Mirabel");

        // Unlike SeeAlert this clicks nothing: the note has to vanish by itself.
        void SeeNote()
        {
            var note = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            Assert.Equal("The server does not answer. Please try again in a little while.", GameBench.Find<Text>(note, "descriptionText").Value);
            m_game.Until(() => note == null, "the end of the note");
        }
    }

    [Fact]
    public void A_server_that_says_nothing_is_given_up()
    {
        m_game.Server.Misbehaviour.Delay = TimeSpan.FromHours(1);
        m_game.Click(Choice, "createGuestButton");
        // The link must stand first, so that what follows comes from the server's silence and not
        // from a failed connection.
        m_game.Until(() => ZepMain.Connection!.Status == Corvane.ZEP.Network.Status.Connected, "a link");
        // 40 frames of one second each: the game has to give up within 40 seconds, long before the
        // hour is over.
        m_game.Bench.Frames(40, seconds: 1);
        SeeAlert("The server does not answer. Please try again in a little while.");
        Assert.NotNull(Choice);
    }
}
