using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Network;

namespace Game.Tests.Startup;

/// <summary>A remembered guest whom the server doesn't know.</summary>
public sealed class RefusedGuestTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_refused_guest_can_be_replaced_by_a_new_one()
    {
        (PlayerPreferences.UseGuest, PlayerPreferences.GuestLogin, PlayerPreferences.GuestPassword, PlayerPreferences.AutoLogin) = (true, "[GUEST]0123abcd", "lost", true);
        PlayerPreferences.Save();
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonSure");
        m_game.Until(() => UICreator.Instance.GetUI<PopupInfoUI>(UIMenu.PopupInfoUI) == null, "the end of the message");
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
    }

    [Fact]
    public void The_guest_of_one_server_is_not_sent_to_another()
    {
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
        string guest = PlayerPreferences.GuestLogin;
        using var other = new ServerHost(new() { Seed = 2 });
        m_game.Restart(other.Address);
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Assert.False(CredentialProvider.GameCredentialProvider.HasGuestAccount());
        m_game.Restart(m_game.Server.Address);
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
        Assert.Equal(guest, PlayerPreferences.GuestLogin);
    }
}
