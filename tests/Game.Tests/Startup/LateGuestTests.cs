/*
 * Lets a server answer a request for a guest only after the client has stopped waiting, and checks
 * who the player is then. AskInVain spends 35 seconds on such a request, and the delays in the
 * tests are chosen to end just after that. SeePlayer checks nickname and kind of account, often
 * once more after a restart, because a late guest could also overwrite what is stored.
 */
using Corvane.Http;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Startup;

/// <summary>A server makes a guest when the player has given it up already.</summary>
public sealed class LateGuestTests : IDisposable
{
    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    private SelectLoginUI Choice => m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);

    /// <summary>After half a minute he is told, and may choose again.</summary>
    private void AskInVain()
    {
        m_game.Click(Choice, "createGuestButton");
        // 350 frames of 0.1 seconds are 35 seconds.
        m_game.Bench.Frames(350, seconds: 0.1);
    }

    private void SeePlayer(bool isGuest = true)
    {
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.Equal(("Mirabel", isGuest), (ZepMain.PlayerProfile!.NickNameWithTag.Nickname, ZepMain.PlayerProfile.IsGuest));
    }

    [Fact]
    public void Whoever_asks_twice_keeps_the_guest_with_whom_he_plays()
    {
        // One second more than AskInVain waits, so the first guest comes when the player is
        // already asking for the second.
        m_game.Server.WebApi.Delay = TimeSpan.FromSeconds(36);
        AskInVain();
        m_game.SignIn();
        SeePlayer();
        // 40 seconds are more than the delay of 36, so the answer to the second request arrives
        // during play.
        m_game.Bench.Frames(40, seconds: 1);
        m_game.Until(() => !Http.IsCalling(m_game.Server.WebApi.Address), "the second guest");
        m_game.Restart();
        SeePlayer();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_guest_of_one_server_takes_nobodys_place_on_another(bool hasPlayed)
    {
        if (hasPlayed)
        {
            m_game.SignIn();
            SeePlayer();
        }
        // The other server has a clock of its own, so its minute does not pass with the frames but
        // only when the test advances it. That puts the late guest after the change of server.
        var clock = new FrameClock();
        using var other = new ServerHost(new() { Seed = 2, Clock = clock });
        other.WebApi.Delay = TimeSpan.FromMinutes(1);
        m_game.OtherServers = [new("Elsewhere", other.Address)];
        m_game.Restart();
        if (hasPlayed)
        {
            SeePlayer();
            PlayerPreferences.AutoLogin = false;
            ZepMain.Connection!.ManualDisconnect();
        }
        GoTo(0);
        AskInVain();
        GoTo(1);
        clock.Advance(60);
        m_game.Until(() => !Http.IsCalling(other.WebApi.Address), "the late guest");
        // Whoever has played has a guest stored for this server, and the button brings him back.
        // Otherwise one has to be made and named.
        if (hasPlayed)
            m_game.Click(Choice, "createGuestButton");
        else
            m_game.SignIn();
        SeePlayer();
        m_game.Restart();
        SeePlayer();

        // The server can be chosen only in the form for regular accounts, so the way leads through
        // it and back to the guest's choice. In the list 0 is the other server and 1 the usual
        // one.
        void GoTo(int server)
        {
            m_game.Click(Choice, "regularAccountButton");
            var form = m_game.See<LoginUI>(UIMenu.LoginUI);
            GameBench.Find<DropDown>(form, "serverDropDown").Value = server;
            m_game.Bench.Frames();
            m_game.Click(form, "gotoGuestModeButton");
        }
    }

    [Fact]
    public void Whoever_signs_in_with_an_account_meanwhile_is_left_alone()
    {
        m_game.Server.Accounts.Create("mira@lantern.example", "moth", nickname: "Mirabel");
        m_game.Server.WebApi.Delay = TimeSpan.FromSeconds(40);
        AskInVain();
        m_game.Click(Choice, "regularAccountButton");
        m_game.See<LoginUI>(UIMenu.LoginUI);
        m_game.Bench.Type("mira@lantern.example");
        m_game.Bench.Key(Key.Tab);
        m_game.Bench.Type("moth");
        // The guest is due 5 seconds after AskInVain (40 - 35). Holding the account back by 8
        // makes him arrive in the middle of the sign-in.
        m_game.Server.Misbehaviour.Stranger = static message => [new(message, message is PlayerAccountLoadedEvent ? 8 : null)];
        int links = 0;
        ZepMain.Connection!.OnConnectionOpened += () => links++;
        m_game.Bench.Key(Key.Return);
        m_game.Until(static () => PlayerPreferences.IsGuest, "the late guest");
        // The guest has been stored but the account is not loaded yet, so the late answer really
        // fell in between.
        Assert.Null(ZepMain.PlayerProfile);
        SeePlayer(isGuest: false);
        // A second link would mean that the late guest had started a sign-in of his own.
        Assert.Equal(1, links);
    }
}
