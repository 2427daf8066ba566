/*
 * Starts the game as a known guest whose stored password has become unreadable, and checks that he
 * is asked before anything is given up. The constructor lets him sign in once, takes the secrets
 * away and restarts, so each test begins at the question. Its buttons then lead to another try, a
 * delay or a new guest.
 */
using Corvane.ZEP.Menus;

namespace Game.Tests.Startup;

/// <summary>A guest has no way back to his cards but a password that he has never seen.</summary>
public sealed class LockedStoreTests : IDisposable
{
    private static readonly string s_secrets = Path.Combine(UserFolder.Path, "secrets.json");

    private readonly GameBench m_game = new(known: "Mirabel");

    public LockedStoreTests()
    {
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        File.Move(s_secrets, s_secrets + ".away", overwrite: true);
        // The copy must go as well, or the password could still be found there.
        File.Delete(Path.Combine(UserFolder.Path, "copies", "secrets.json"));
        Secrets.UseFile();
        m_game.Restart();
    }

    private PopupInfoUI Question => m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);

    [Fact]
    public void A_guest_whose_password_cannot_be_read_is_asked_for_it_again()
    {
        m_game.Click(Question, "buttonSure");
        m_game.Bench.Frames(30);
        Assert.True(PlayerPreferences.IsGuest);
        // Put back while the game runs: the same button that failed before now finds the password,
        // without a restart.
        File.Move(s_secrets + ".away", s_secrets, overwrite: true);
        m_game.Click(Question, "buttonSure");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal("Mirabel", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    [Fact]
    public void Only_he_himself_gives_a_guest_up()
    {
        m_game.Bench.Frames(60);
        string guest = PlayerPreferences.GuestLogin;
        // Putting the question off keeps the guest's login. Only the "buttonYes" after it clears
        // the way for a new guest.
        m_game.Click(Question, "buttonLater");
        m_game.Bench.Frames(60);
        Assert.Equal(guest, PlayerPreferences.GuestLogin);
        m_game.Click(Question, "buttonYes");
        m_game.SignIn("Corvin");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal("Corvin", ZepMain.PlayerProfile!.NickNameWithTag.Nickname);
    }

    public void Dispose() => m_game.Dispose();
}
