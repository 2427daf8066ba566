/*
 * Plays the sign-in from end to end against a local server: success, refusal, lost links, failed
 * accounts and waiting for an earlier session. A test prepares the remembered login on the stage
 * and a fault in Server.Misbehaviour, opens the login screens and pumps frames until something is
 * heard or an alert opens. It then compares Heard, Alerts and Done, which record events, pop-ups
 * and client actions in order. Many tests go on for some hundred frames afterwards, to show that
 * nothing is told twice.
 */
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

public sealed class SignInTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so each case has its own server,
    /// stage and connection.
    /// </summary>
    private readonly SessionBench m_client = new();

    [Fact]
    public void A_guest_signs_in_and_gets_his_account()
    {
        m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("account"));

        Assert.Equal(["session", "account"], m_client.Heard);
        Assert.True(m_client.Stage.AutoLogin);
        Assert.StartsWith("Guest", m_client.Stage.Account!.NickName.Nickname);
        Assert.Equal(Status.Connected, m_client.Connection.Status);
        // About 3.3 seconds of game time at 60 frames a second. The link has to stay up without an
        // alert, and then a ping has to be measured.
        m_client.Frames(200);
        m_client.Until(() => m_client.Connection.GetLastPingDuration() != null, "a ping");
        Assert.Empty(m_client.Stage.Alerts);
    }

    [Fact]
    public void A_new_player_chooses_a_nickname()
    {
        (m_client.Stage.LastLogin, m_client.Stage.LastPassword) = ("somebody", "secret");
        // No account named "somebody" exists, yet the server lets the login in; the missing
        // nickname is what stops the player here.
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("nickname?"));
        // This name is not accepted, and the answer carries suggestions. The login stays open, so
        // a second name can be sent over the same session.
        m_client.Login!.SetNickname("x", "en");
        m_client.Until(() => m_client.Heard.Contains("rather xFox"));
        m_client.Login.SetNickname("Xavier", "en");
        m_client.Until(() => m_client.Heard.Contains("account"));
        Assert.Equal("Xavier", m_client.Stage.Account!.NickName.Nickname);
    }

    [Theory]
    [InlineData(AuthenticationError.CredentialsMismatch, "CREDENTIALS_MISMATCH", "OK GAME_QUIT")]
    [InlineData(AuthenticationError.AccountBanned, "ACCOUNT_BANNED", "OK GAME_QUIT")]
    [InlineData(AuthenticationError.IpAddrRefused, "ACCOUNT_BLACKLISTED", "GAME_QUIT")]
    [InlineData(AuthenticationError.Timeout, "SERVER_DISCONNECT", "OK GAME_QUIT")]
    public void Who_is_refused_learns_why_and_is_not_tried_again(AuthenticationError error, string text, string buttons)
    {
        // Also when the server does not wait for the client to read it.
        foreach (bool hangsUp in new[] { false, true })
        {
            // Both rounds use the same bench, so the end of the loop disposes the login frame and
            // empties Heard and Alerts. Otherwise the second round would find the first one's
            // entries.
            m_client.Server.Misbehaviour.Refuses = error;
            m_client.Server.Misbehaviour.HangsUpOnRefusal = hangsUp;
            m_client.UseGuest();
            m_client.OpenLogin();
            m_client.Until(() => m_client.Stage.Alert != null);
            // Five seconds of game time, enough for an unwanted second attempt to show itself as
            // another alert.
            m_client.Frames(300);

            // The refusal comes first and the disconnection second, also when the server hangs up
            // at once. Only these two entries are compared.
            Assert.Equal([$"refused {error}", "sent away AuthenticationError"], m_client.Heard.Take(2));
            var alert = Assert.Single(m_client.Stage.Alerts);
            Assert.Equal((text, buttons), (alert.Description, alert.Buttons));
            Assert.False(m_client.Stage.AutoLogin);
            Assert.Equal(Status.Disconnected, m_client.Connection.Status);
            m_client.Login!.Dispose();
            m_client.Heard.Clear();
            m_client.Stage.Alerts.Clear();
        }
    }

    [Fact]
    public void Who_changes_the_account_after_a_refusal_gets_in()
    {
        // The account exists with another password, so the refusal comes from the server's own
        // check and not from Misbehaviour.
        m_client.Server.Accounts.Create("somebody", "secret", nickname: "Somebody");
        (m_client.Stage.LastLogin, m_client.Stage.LastPassword) = ("somebody", "wrong");
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        // OK forgets the wrong password and saves that before it returns to the login. The
        // "frames" entry in Done stems from the connection attempt itself.
        m_client.Stage.Alert!.Press("OK");
        Assert.Equal("", m_client.Stage.LastPassword);
        Assert.Equal(["frames", "save", "login"], m_client.Stage.Done);

        m_client.Stage.LastPassword = "secret";
        // The same login frame is used again, so a refusal must leave it able to connect.
        m_client.Login!.ConnectWithCredentials(m_client.Stage.GameServer!);
        m_client.Until(() => m_client.Heard.Contains("account"));
    }

    /// <summary>
    /// A mismatch means that the password is wrong, so it is forgotten even when the player quits.
    /// A duplicate user says nothing against the password, which therefore stays.
    /// </summary>
    [Theory]
    [InlineData(AuthenticationError.CredentialsMismatch, "")]
    [InlineData(AuthenticationError.DuplicateUser, "secret")]
    public void Who_quits_after_a_refusal_is_not_refused_again_for_a_wrong_password(AuthenticationError error, string remembered)
    {
        m_client.Server.Misbehaviour.Refuses = error;
        (m_client.Stage.LastLogin, m_client.Stage.LastPassword) = ("somebody", "secret");
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        m_client.Stage.Alert!.Press("GAME_QUIT");
        Assert.Equal((remembered, "quit"), (m_client.Stage.LastPassword, m_client.Stage.Done[^1]));
    }

    [Fact]
    public void Without_a_server_the_login_can_be_used_again()
    {
        // Closed before the login opens, so the connection fails before anything is exchanged.
        // That is why Done holds "login" alone, without "frames" or "save", and why the alert
        // offers only OK.
        m_client.Server.Game.Close();
        m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        Assert.Equal(("CONNECTION_ERROR", "FAILED_TO_CONNECT", "OK"),
            (m_client.Stage.Alert!.Title, m_client.Stage.Alert.Description, m_client.Stage.Alert.Buttons));
        Assert.Equal(["no connection"], m_client.Heard);
        m_client.Stage.Alert.Press("OK");
        Assert.Equal(["login"], m_client.Stage.Done);
        Assert.False(m_client.Stage.AutoLogin);

        // The stage still holds the port noted when the bench was built, so the reopened server
        // has to be reachable there.
        m_client.Server.Game.Reopen();
        m_client.Login!.ConnectWithCredentials(m_client.Stage.GameServer!);
        m_client.Until(() => m_client.Heard.Contains("account"));
    }

    [Fact]
    public void A_password_that_no_server_takes_is_told_as_such()
    {
        LoggedErrors.Expect("The credentials can't be sent");
        (m_client.Stage.LastLogin, m_client.Stage.LastPassword) = ("somebody", new('ы', 125));
        // The letter takes two bytes in UTF-8, so this password has 250 bytes and the later one
        // 220. The first is stopped by the client with its own message; the second gets through,
        // and the unknown player is asked for a nickname.
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        Assert.Equal("CREDENTIALS_TOO_LONG", Assert.Single(m_client.Stage.Alerts).Description);
        m_client.Stage.LastPassword = new('ы', 110);
        m_client.Login!.ConnectWithCredentials(m_client.Stage.GameServer!);
        m_client.Until(() => m_client.Heard.Contains("nickname?"));
    }

    /// <summary>
    /// Whatever step the server hangs up at, the player sees the same: one alert and one "no
    /// connection".
    /// </summary>
    [Theory]
    [InlineData(SignInStep.Accepted)]
    [InlineData(SignInStep.VersionsReceived)]
    [InlineData(SignInStep.SchemesOffered)]
    [InlineData(SignInStep.KeySent)]
    [InlineData(SignInStep.CredentialsReceived)]
    [InlineData(SignInStep.SessionCreated)]
    public void A_link_that_is_lost_on_the_way_is_told_once(SignInStep step)
    {
        m_client.Server.Misbehaviour.HangsUpAt = step;
        m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("no connection"));
        // Over six seconds of game time, in which a second report of the same loss would appear.
        m_client.Frames(400);
        Assert.Equal("FAILED_TO_CONNECT", Assert.Single(m_client.Stage.Alerts).Description);
        Assert.Equal(1, m_client.Heard.Count(h => h == "no connection"));
        Assert.Equal(Status.Disconnected, m_client.Connection.Status);
    }

    [Fact]
    public void An_account_that_does_not_load_leaves_a_way_on()
    {
        LoggedErrors.Expect("error 7");
        // The stage writes an error as "error" and its HighBits, which gives the "error 7"
        // expected in the log.
        m_client.Server.Misbehaviour.AccountError = new() { HighBits = 7 };
        m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Heard.Contains("no account"));
        Assert.Equal("FAILED_TO_CONNECT", m_client.Stage.Alert!.Description);

        m_client.Server.Misbehaviour.AccountError = null;
        // Connects again on the same login frame, which must have recovered from the failed load.
        m_client.Login!.ConnectWithCredentials(m_client.Stage.GameServer!);
        m_client.Until(() => m_client.Heard.Contains("account"));
    }

    [Theory]
    [InlineData(DisconnectionReason.UnsupportedAppVersion, "UNSUPPORTED_APP_VERSION_DISCONNECTION", "GAME_QUIT")]
    [InlineData(DisconnectionReason.ClosedByServer, "SERVER_DISCONNECT", "OK GAME_QUIT")]
    [InlineData(DisconnectionReason.AuthenticationError, "SERVER_DISCONNECT", "OK GAME_QUIT")]
    [InlineData((DisconnectionReason)77, "SERVER_DISCONNECT", "GAME_QUIT")]
    public void Who_is_sent_away_learns_why(DisconnectionReason reason, string text, string buttons)
    {
        // The reason decides the buttons: an unsupported version and a number without a text of
        // its own leave only GAME_QUIT, the others also offer OK.
        m_client.Server.Misbehaviour.SendsAway = reason;
        m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        m_client.Frames(300);
        var alert = Assert.Single(m_client.Stage.Alerts);
        Assert.Equal((text, buttons), (alert.Description, alert.Buttons));
    }

    /// <summary>Each sign-in has something to write down.</summary>
    [Fact]
    public void Who_signs_in_on_a_full_disk_learns_why_he_can_not_play()
    {
        LoggedErrors.Expect("disk is full", "SERVER_NO_ROOM");
        m_client.UseGuest();
        // Comes after UseGuest, because the guest's account has to be created while there is still
        // room.
        m_client.Server.Accounts.FillUp();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        m_client.Frames(300);
        var alert = Assert.Single(m_client.Stage.Alerts);
        Assert.Equal(("SERVER_NO_ROOM", "OK GAME_QUIT"), (alert.Description, alert.Buttons));
        Assert.Contains("sent away SERVER_NO_ROOM", m_client.Heard);
    }

    [Fact]
    public void A_player_whose_last_session_still_stands_waits_for_it()
    {
        m_client.Server.Misbehaviour.SendsAway = DisconnectionReason.ConnectionWithThisUserAlreadyExists;
        m_client.UseGuest();
        m_client.OpenLogin();
        // Waits until the countdown shows 3, so the player has certainly been turned away before
        // the server begins to let him in.
        m_client.Until(() => m_client.Stage.Alert?.Description == "RETRING_TO_CONNECT (3)");
        m_client.Server.Misbehaviour.SendsAway = null;
        m_client.Until(() => m_client.Heard.Contains("account"));
        // The attempts that were turned away must not count as sessions, and the waiting alert
        // must close by itself once the player is in.
        Assert.Equal(1, m_client.Heard.Count(h => h == "session"));
        Assert.Null(m_client.Stage.Alert);
    }

    /// <summary>What comes after that wait finds the player before the login screens, not behind the pop-up.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_has_waited_for_his_last_session_is_asked_and_told_like_others(bool hasName)
    {
        LoggedErrors.Expect("error 7");
        m_client.Server.Misbehaviour.SendsAway = DisconnectionReason.ConnectionWithThisUserAlreadyExists;
        (m_client.Stage.LastLogin, m_client.Stage.LastPassword) = ("somebody", "secret");
        // A guest already has a nickname and gets as far as loading the account, which fails.
        // "somebody" is unknown to the server and is asked for a nickname first.
        if (hasName)
            m_client.UseGuest();
        m_client.OpenLogin();
        m_client.Until(() => m_client.Stage.Alert != null);
        // Set before the server stops sending him away, so that the first sign-in to succeed
        // already meets the error.
        m_client.Server.Misbehaviour.AccountError = new() { HighBits = 7 };
        m_client.Server.Misbehaviour.SendsAway = null;
        m_client.Until(() => m_client.Heard.Contains(hasName ? "no account" : "nickname?"));
        // One more frame lets the waiting alert go. After that only the failure may be open, or
        // nothing at all when a nickname is asked for.
        m_client.Frames();
        Assert.Equal(hasName ? "FAILED_TO_CONNECT" : null, m_client.Stage.Alert?.Description);
    }

    public void Dispose() => m_client.Dispose();
}
