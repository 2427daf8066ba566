/*
 * Covers the "forgot" button of the login form on a home server, where a new password can be set
 * without any proof by mail. The constructor waits until Mirabel, a guest, is signed in, so her
 * account exists before those that a test creates. Tests then change the preferences, restart into
 * the form with OpenForm, fill it with Write and read each message with Answer. At the end the
 * account store shows whether a password was changed and whether an account was added.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer.Accounts;

namespace Game.Tests.Startup;

/// <summary>On one's own machine nobody is shut out of his cards by a password.</summary>
public sealed class ForgottenPasswordTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None, known: "Mirabel", isHome: true);

    public ForgottenPasswordTests() => SeeAccount("Mirabel");

    public void Dispose() => m_game.Dispose();

    private AccountStore Accounts => m_game.Server.Accounts;

    private void SeeAccount(string name)
    {
        m_game.Until(() => ZepMain.PlayerProfile != null, "an account");
        Assert.Equal(name, ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    /// <summary>
    /// Saves the preferences first, because the restart reads them anew. Whoever last played as a
    /// guest meets the choice and has to ask for the form; for others it opens by itself.
    /// </summary>
    private LoginUI OpenForm()
    {
        PlayerPreferences.Save();
        m_game.Restart();
        if (PlayerPreferences.UseGuest)
            m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "regularAccountButton");
        return m_game.See<LoginUI>(UIMenu.LoginUI);
    }

    private void Write(LoginUI form, string field, string text)
    {
        m_game.Until(() => form.CanConnect, "the form");
        m_game.Click(form, field);
        // Selects what the field holds, so that typing replaces it. An empty text types nothing,
        // so the selection has to be deleted by a key instead.
        m_game.Bench.Key(Key.A, Modifiers.Control);
        if (text.Length > 0)
            m_game.Bench.Type(text);
        else
            m_game.Bench.Key(Key.Backspace);
    }

    /// <summary>
    /// Presses a button of the message and returns what it said. The text is read before the click
    /// destroys the popup, and the wait keeps the next call from finding this same popup again.
    /// </summary>
    private string Answer(string button)
    {
        var popup = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        string text = GameBench.Find<Text>(popup, "descriptionText").Value;
        m_game.Click(popup, button);
        m_game.Until(() => popup == null, "the end of what was said");
        return text;
    }

    /// <summary>
    /// The name is what the question should call the player. Without one it falls back to the
    /// login, and the nickname screen has to follow.
    /// </summary>
    [Theory]
    [InlineData("ann@lantern.example", "Ann")]
    [InlineData("mirabel", "Mirabel")] // a guest who is no longer known
    [InlineData("pip", "")] // has yet to choose a name
    public void Whoever_has_guessed_wrong_gives_himself_a_new_one(string login, string name)
    {
        Accounts.Create("ann@lantern.example", "moth", nickname: "Ann");
        Accounts.Create("pip", "moth");
        // Makes the game forget Mirabel, so that her case goes through the password as well,
        // although her account still exists.
        PlayerPreferences.ForgetAll(atHome: true);
        var form = OpenForm();
        Write(form, "nameInput", login);
        Write(form, "passwordInput", "moss");
        m_game.Click(form, "connectButton");
        Assert.Equal("This name and this password don't belong together.", Answer("buttonSure"));

        // The form is fetched again after the message, and the same password that was just refused
        // is now offered as the new one.
        form = m_game.See<LoginUI>(UIMenu.LoginUI);
        Write(form, "passwordInput", "moss");
        m_game.Click(form, "forgetButton");
        Assert.EndsWith($"the new one for {(name.Length > 0 ? name : login)}?", Answer("buttonYes"), StringComparison.Ordinal);
        if (name.Length == 0)
        {
            var screen = m_game.See<NicknameUI>(UIMenu.NicknameUI);
            m_game.Click(screen, "nicknameInput");
            m_game.Bench.Type("Pip");
            m_game.Click(screen, "sendButton");
        }
        SeeAccount(name.Length > 0 ? name : "Pip");
        // This holds for Mirabel too: by setting a password she has stopped being a guest.
        Assert.False(ZepMain.PlayerProfile!.IsGuest);
        // Mirabel, Ann and Pip make three accounts, so a fourth would mean that somebody was added
        // instead of found.
        Assert.Null(Accounts.Find(4)); // nobody new has come
        Assert.Equal(ZepMain.PlayerProfile.AccountId, Accounts.Find(login, "moss")!.Id);
    }

    [Fact]
    public void Nothing_changes_before_it_is_clear_whose_password_it_is()
    {
        Accounts.Create("ann@lantern.example", "moth", nickname: "Ann");
        // With both off, the restart opens the form and signs nobody in.
        PlayerPreferences.AutoLogin = PlayerPreferences.UseGuest = false;
        var form = OpenForm();
        // Each row holds a name, a password, the start of the expected answer and the field that
        // should then have the focus; an empty field name skips that last check.
        foreach (var (name, password, answer, next) in new[]
        {
            ("", "", "Fill in the form", "nameInput"), ("Ann", "", "Fill in the form", "passwordInput"), ("Nobody", "moss", "Nobody here is called Nobody.", ""),
        })
        {
            Write(form, "nameInput", name);
            Write(form, "passwordInput", password);
            m_game.Click(form, "forgetButton");
            Assert.StartsWith(answer, Answer("buttonOk"), StringComparison.Ordinal);
            if (next.Length > 0)
                Assert.Equal(next, Focus.Selected!.Name);
        }
        Write(form, "nameInput", "Ann");
        // The password field still holds "moss" from the last row, so only the "no" that follows
        // keeps Ann's old password valid.
        m_game.Click(form, "forgetButton");
        Answer("buttonNo");
        Assert.NotNull(Accounts.Find("Ann", "moth"));

        // The guest who is still known here needs none.
        Write(form, "nameInput", "mirabel");
        m_game.Click(form, "forgetButton");
        Answer("buttonSure");
        // She is sent to the choice and comes in as before, still a guest. With Ann there are two
        // accounts, and a third must not appear.
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        SeeAccount("Mirabel");
        Assert.True(ZepMain.PlayerProfile!.IsGuest);
        Assert.Null(Accounts.Find(3));
    }

    [Fact]
    public void A_guest_who_is_asked_for_his_name_anew_reads_how_he_gets_it_back()
    {
        PlayerPreferences.ForgetAll(atHome: true);
        m_game.Restart();
        // Her account still has the name, so the forgotten guest is refused it, and the refusal
        // has to point to the button that helps her.
        m_game.SignIn("Mirabel");
        var screen = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        m_game.Until(() => screen.Text.Length > 0, "a refusal");
        Assert.Contains("“Forgot your password?”", screen.Text, StringComparison.Ordinal);
    }
}
