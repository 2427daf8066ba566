/*
 * Follows a guest through ValidateGuest, which turns his account into one with an e-mail address
 * and a password. The constructor signs him in, remembers his account number, hands m_closed.Add
 * over as the callback and opens the window. Fill then completes the form by keyboard, Write
 * corrects single fields, and CanSend tells whether the form accepts what is there. One test goes
 * through refusals to success, the other stops at a parent's consent, and both restart to see what
 * has lasted.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.Bars;

namespace Game.Tests.Startup;

/// <summary>A guest keeps what he has won by an account of his own.</summary>
public sealed class GuestUpgradeTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);
    /// <summary>
    /// Gets one entry each time the window is closed: true after an upgrade, false after "later".
    /// </summary>
    private readonly List<bool> m_closed = [];
    private readonly ValidateGuest m_upgrade = new();
    private readonly ValidateGuestUI m_screen;
    private readonly long m_account;

    public GuestUpgradeTests()
    {
        // Owns the address that the first attempt is refused for.
        m_game.Server.Accounts.Create("taken@lantern.example", "else", nickname: "Taken");
        m_game.SignIn();
        m_game.Until(() => ZepMain.PlayerProfile != null, "an account");
        // What follows the sign-in would only lie over the form.
        MainStateMachine.Instance!.SceneObject.Destroy();
        m_account = ZepMain.PlayerProfile!.AccountId;
        m_upgrade.Execute(steam: false, withButton: false, withLaterButton: true, parentalValidationPending: false, m_closed.Add);
        m_screen = m_game.See<ValidateGuestUI>(UIMenu.ValidateGuestUI);
        OpenWindow();
    }

    public void Dispose() => m_game.Dispose();

    private bool CanSend => GameBench.Find<Button>(m_screen, "sendButton").IsInteractable;

    private void OpenWindow()
    {
        m_upgrade.OpenWindow();
        m_game.Bench.Frames(60);
    }

    private void Write(string field, string text)
    {
        m_game.Click(m_screen, field);
        m_game.Bench.Key(Key.A, Modifiers.Control);
        m_game.Bench.Type(text);
    }

    /// <summary>
    /// Starts in the nickname and moves on by Tab, so the texts must stand in the order of the
    /// fields: nickname, e-mail, password, its repetition, day, month, year. The button must stay
    /// off until the last is typed. The final Tab leaves the focus behind the year, which the test
    /// with a parent relies on. The day is 29 February, so the year has to be a leap year.
    /// </summary>
    private void Fill(string email, int year)
    {
        m_game.Click(m_screen, "nicknameInput");
        foreach (string text in new[] { "Mira", email, "moth", "moth", "29", "2", $"{year}" })
        {
            Assert.False(CanSend);
            m_game.Bench.Key(Key.A, Modifiers.Control);
            m_game.Bench.Type(text);
            m_game.Bench.Key(Key.Tab);
        }
    }

    [Fact]
    public void The_account_stays_and_signs_in_by_its_new_name()
    {
        Fill("taken@lantern.example", 2000);
        m_game.Until(() => CanSend, "a complete form");
        // Each wrong value alone has to switch the button off: a name of two letters, a repetition
        // that differs in its capital, and 29 February in 2001, which doesn't exist.
        foreach (var (field, wrong, right) in new[] { ("nicknameInput", "Mi", "Mira"), ("passwordConfirmInput", "Moth", "moth"), ("yearInput", "2001", "2000") })
        {
            Write(field, wrong);
            Assert.False(CanSend);
            Write(field, right);
            Assert.True(CanSend);
        }
        m_game.Click(m_screen, "sendButton");
        m_game.Until(() => m_screen.Text == "This e-mail has an account already.", "a refusal");

        // 125 Cyrillic letters take 250 bytes in UTF-8. The refusal is expected right after the
        // click, without waiting for a server. The second round only puts the good password back.
        foreach (string password in new[] { new('ы', 125), "moth" })
        {
            Write("passwordInput", password);
            Write("passwordConfirmInput", password);
            if (password == "moth")
                continue;
            m_game.Click(m_screen, "sendButton");
            Assert.Equal("This name or this password is too long.", m_screen.Text);
        }

        // Opens the menu while he is still a guest, so that the offer can be seen to go once he
        // isn't.
        UICreator.Instance.TopUI!.GameMenu.SetState(GameMenuUI.State.Menu);
        var offer = Scene.All<Button>(inactive: true).Single(b => b.Name == "validateGuestButton");
        Assert.True(offer.SceneObject.Active);
        Write("emailInput", "mira@lantern.example");
        m_game.Click(m_screen, "sendButton");
        // The success page counts as shown when the first button found below the screen is its
        // homeButton.
        m_game.Until(() => m_screen.SceneObject.Below<Button>() is var b && b != null && b.Name == "homeButton", "success");
        Assert.False(ZepMain.PlayerProfile!.IsGuest);
        Assert.False(offer.SceneObject.Active);
        m_game.Click(m_screen, "homeButton");
        m_game.Until(() => m_closed.Count > 0, "the end");
        Assert.Equal([true], m_closed);

        m_game.Restart();
        m_game.Until(() => ZepMain.PlayerProfile != null, "the account");
        // The number is that of the guest from the constructor: the account was changed, not
        // replaced, and the new login alone brings it back.
        Assert.Equal((m_account, "Mira", false), (ZepMain.PlayerProfile!.AccountId, ZepMain.PlayerProfile.NickNameWithTag.Nickname, ZepMain.PlayerProfile.IsGuest));
        Assert.Equal(("mira@lantern.example", "", false), (PlayerPreferences.LastLogin, PlayerPreferences.GuestLogin, PlayerPreferences.UseGuest));
    }

    [Fact]
    public void A_minor_needs_a_parent_and_stays_a_guest_until_then()
    {
        Fill("mira@lantern.example", 2024);
        Assert.False(CanSend);
        // The year is a minor's, so the form now wants a parent's address. The focus is already in
        // that field after the last Tab in Fill.
        m_game.Bench.Type("ada@lantern.example");
        m_game.Bench.Frames();
        m_game.Click(m_screen, "laterButton");
        m_game.Bench.Frames(60);
        Assert.Equal([false], m_closed);

        OpenWindow();
        // After "later" the date and the parent's address are kept, while the e-mail is empty and
        // the nickname is the guest's again. So only the nickname, the e-mail and both passwords
        // have to be written anew.
        Assert.Equal(("", "2024", "ada@lantern.example"), (m_screen.Email, m_screen.Year, m_screen.ParentalEmail));
        Assert.Equal("Mirabel", m_screen.Nickname); // the guest's own
        Write("nicknameInput", "Mira");
        Write("emailInput", "mira@lantern.example");
        Write("passwordInput", "moth");
        Write("passwordConfirmInput", "moth");
        m_game.Until(() => CanSend, "a complete form");
        m_game.Click(m_screen, "sendButton");
        m_game.Until(() => ZepMain.PlayerProfile!.ParentalConfirmationStatusIsPending, "an answer");
        m_game.Click(m_screen, "parentalValidationButton");
        m_game.Until(() => m_closed.Count > 1, "the end");
        // Sending the form isn't enough for a minor: he remains a guest, here and after the
        // restart, with the consent still pending.
        Assert.True(PlayerPreferences.IsGuest);

        m_game.Restart();
        m_game.Until(() => ZepMain.PlayerProfile != null, "the account");
        Assert.True(ZepMain.PlayerProfile is { IsGuest: true, ParentalConfirmationStatusIsPending: true });
    }
}
