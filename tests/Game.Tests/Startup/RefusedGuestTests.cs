/*
 * Plays through the sign-in of a guest whose login is already stored, with GameBench clicking the
 * pages as a player would. The tests cover a server that refuses the guest, one that comes back at
 * another address, and a second server that must not learn of him. PlayerPreferences carries the
 * guest over each Restart, while the accounts live in the server, so either side can be changed
 * without the other.
 */
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;

namespace Game.Tests.Startup;

/// <summary>A remembered guest whom the server doesn't know.</summary>
public sealed class RefusedGuestTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Only_he_himself_replaces_a_refused_guest_by_a_new_one()
    {
        const string GUEST = "[GUEST]0123abcd";
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin) = (true, GUEST, "lost", true);
        // AutoLogin is on, so the guest is sent without a click and the first thing to appear is
        // the refusal.
        PlayerPreferences.Save();
        Answer("buttonSure"); // the refusal
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        Answer("buttonSure"); // once more
        Answer("buttonSure"); // refused again
        // Two refusals and two tries have not touched the stored guest; a server may be wrong for
        // a while, and the login can't be made up again.
        Assert.Equal((GUEST, "lost"), (PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword));

        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        Answer("buttonLater");
        // Only after this second question is answered with yes does the button lead to the page
        // for a new name.
        Answer("buttonYes");
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        m_game.See<NicknameUI>(UIMenu.NicknameUI);

        // Waits for the message, clicks the button and waits until the message closes, so that the
        // next call can't take the old one for its own.
        void Answer(string button)
        {
            var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
            m_game.Bench.Frames(40); // or it would count as a double click on the message before
            m_game.Click(question, button);
            m_game.Until(() => question == null || question.CurrentState != AnimatedMenu.State.IDLE, "the end of the message");
        }
    }

    /// <summary>The friend who opens his game for others takes another port today.</summary>
    [Fact]
    public void A_guest_is_known_at_another_port_and_comes_in_when_he_wants()
    {
        // Both hosts use this folder, so the second knows the accounts of the first though its
        // address differs.
        string folder = Path.Combine(UserFolder.Path, "friend");
        using (var friend = new ServerHost(new() { DataFolder = folder }))
        {
            m_game.Restart(friend.Address);
            m_game.SignIn();
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        }
        using (var friend = new ServerHost(new() { DataFolder = folder }))
        {
            m_game.Restart(friend.Address);
            // The choice appears instead of the main menu because the new address isn't trusted
            // yet. His click settles that, and the Restart after it needs none.
            var choice = m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
            Assert.Equal("Welcome back, Mirabel", GameBench.Find<Text>(choice, "titleText").Value);
            m_game.Click(choice, "createGuestButton");
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
            m_game.Restart();
            m_game.See<MainMenuUI>(UIMenu.MainMenuUI); // by himself
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void The_guest_of_one_server_is_not_sent_to_another()
    {
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        // The guest's login exists as soon as this page is open, before he has a name.
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
        string guest = PlayerPreferences.GuestLogin;
        using var other = new ServerHost(new() { Seed = 2 });
        m_game.Restart(other.Address);
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Assert.False(CredentialProvider.GameCredentialProvider.HasGuestAccount());
        m_game.Restart(m_game.Server.Address);
        // No click is needed here: the guest is signed in again and, still nameless, comes back to
        // the page where he left.
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
        Assert.Equal(guest, PlayerPreferences.GuestLogin);
    }
}
