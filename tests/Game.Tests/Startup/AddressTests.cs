/*
 * Restarts the game against a local server whose text at "/urls" is the list of addresses, and
 * checks which screen or message the player meets. Most tests spoil that list first, by another
 * status, by other text or through Name, and then call Restart, since the change has to be in
 * place before the next start reads it. Others start from another server or from a listener that
 * never answers. ReadAlert fetches the message that stops an outdated client, and one test calls
 * the parser of the list without any start.
 */
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;
using Corvane.ZEP.Accounts;
using Corvane.ZEP.LocalServer;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;

namespace Game.Tests.Startup;

/// <summary>What the address provider may say at the start.</summary>
public sealed class AddressTests : IDisposable
{
    private const string OLD = "There is a newer version of the game. Please update, then come back.";

    private readonly GameBench m_game = new(GraphicsMode.None);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_client_that_is_too_old_is_told()
    {
        // The list itself is missing here, with no version named anywhere, and a 404 alone has to
        // lead to this message.
        m_game.Server.Texts.Texts["/urls"] = (404, "");
        m_game.Restart();
        Assert.Equal(OLD, ReadAlert());
    }

    [Fact]
    public void A_version_that_was_withdrawn_is_told_so()
    {
        m_game.SignIn(); // the next start does it by itself
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Nothing is put under "/withdrawn" in this test, unlike "/version" in the next one, so
        // the version is asked for where the server has no text for it.
        Name("CurrentVersionUrl", $"{m_game.Server.Texts.Address}/withdrawn");
        m_game.Restart();
        Assert.Equal(OLD, ReadAlert());
        // The message has to outlast the sign-in that would otherwise follow by itself. After 600
        // more frames it still stands, and no profile has arrived.
        m_game.Bench.Frames(600);
        Assert.Equal(OLD, ReadAlert());
        Assert.Null(ZepMain.PlayerProfile);
    }

    [Fact]
    public void Another_version_than_the_servers_is_told_after_the_sign_in()
    {
        LoggedErrors.Expect("Client is out of date");
        Name("CurrentVersionUrl", $"{m_game.Server.Texts.Address}/version");
        // The number only has to differ from the client's own.
        m_game.Server.Texts.Texts["/version"] = (200, "77.0.1\n");
        m_game.Restart();
        // The choice and the name come first as usual. Only sending the name brings the message,
        // and the main menu must not have been made by then.
        m_game.Click(m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI), "createGuestButton");
        var name = m_game.See<NicknameUI>(UIMenu.NicknameUI);
        m_game.Bench.Type("Mirabel");
        m_game.Click(name, "sendButton");
        Assert.Equal(OLD, ReadAlert());
        Assert.Null(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI));
    }

    [Fact]
    public void Rubbish_leaves_the_choice_which_tries_again()
    {
        LoggedErrors.Expect("error with  test");
        var addresses = m_game.Server.Texts.Texts["/urls"];
        // The status is 200, so the request succeeds and only reading the list can fail, as behind
        // a network that answers with its own page.
        m_game.Server.Texts.Texts["/urls"] = (200, "<html>Sign in to this hotel's network</html>");
        m_game.Restart();
        var choice = m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        // The good list is back before the click, so reaching the nickname screen proves that the
        // button asks for the addresses again.
        m_game.Server.Texts.Texts["/urls"] = addresses;
        m_game.Click(choice, "createGuestButton");
        m_game.See<NicknameUI>(UIMenu.NicknameUI);
    }

    /// <summary>A newcomer learns first what the game usually looks like.</summary>
    [Fact]
    public void Who_knows_the_game_is_greeted_as_the_feast_wants()
    {
        using var server = new ServerHost(new() { CurrentEvent = "noel" });
        m_game.Restart(server.Address);
        m_game.See<IntroUI>(UIMenu.IntroUI_Standard);
        // The first start shows the standard intro although the server already names its event.
        // The flag must be saved before the restart, or the next start would not see it.
        PlayerPreferences.HasFinishedTuto = true;
        PlayerPreferences.Save();
        m_game.Restart();
        m_game.See<IntroUI>(UIMenu.IntroUI_Noel);
    }

    /// <summary>Each of these leads to the first choice, and to no message.</summary>
    [Theory]
    [InlineData("CurrentVersionUrl", "http://SILENT/version")]
    [InlineData("VelorUrl", "web.example/")]
    [InlineData("VelorUrl", "a b:c/")]
    public void An_address_that_is_wrong_holds_nobody_up(string member, string address)
    {
        LoggedErrors.Expect("no valid address");
        // Port 0 lets the system pick a free one. The listener never accepts, so a client gets its
        // connection but no answer, and has to give up by itself instead of being refused at once.
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        Name(member, address.Replace("SILENT", $"{silent.LocalEndpoint}"));
        m_game.Restart();
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        Assert.DoesNotContain(Scene.All<PopupInfoUI>(), static p => p.IsOpen);
    }

    [Fact]
    public void Who_waits_for_the_addresses_sees_the_game_and_goes_on_with_that_screen()
    {
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        // This time the list itself is what never arrives, not an address within it.
        m_game.Restart($"http://{silent.LocalEndpoint}/urls");
        m_game.Bench.Frames(2 * 60);
        var intro = UICreator.Instance.GetUI<IntroUI>(UIMenu.IntroUI_Standard);
        Assert.True(intro != null && intro.IsOpen);
        m_game.See<SelectLoginUI>(UIMenu.SelectLoginUI);
        // Inactive screens are counted too, so a second intro that was made and hidden would fail
        // here. The one shown during the wait has to be the one that goes on.
        Assert.Same(intro, Assert.Single(Scene.All<IntroUI>(inactive: true)));
    }

    /// <summary>
    /// Returns the text of the message, after checking that its OK button can be pressed, so that
    /// the player isn't stuck before it.
    /// </summary>
    private string ReadAlert()
    {
        var alert = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        Assert.True(GameBench.Find<Button>(alert, "buttonOk").IsInteractable);
        return GameBench.Find<Text>(alert, "descriptionText").Value;
    }

    /// <summary>
    /// A word that the client doesn't know must become the default value. If the parser threw
    /// instead, newer servers would shut out older clients, and this test would fail.
    /// </summary>
    [Fact]
    public void A_server_may_be_of_a_kind_that_is_not_known_yet()
        => Assert.Equal(default, UrlsConf.Parse("""{ "Server": { "Host": "here" }, "ServerProfile": "canary" }""").ServerProfile);

    /// <summary>
    /// Replaces the address of one member in the served list and keeps the status. The pattern
    /// wants the member as "member":"value" without blanks around the colon; if it isn't there, the
    /// list stays unchanged and nothing is reported. So Name("VelorUrl", "a b:c/") leaves
    /// "VelorUrl":"a b:c/" in the list for the next Restart.
    /// </summary>
    private void Name(string member, string address)
    {
        var (status, addresses) = m_game.Server.Texts.Texts["/urls"];
        m_game.Server.Texts.Texts["/urls"] = (status, Regex.Replace(addresses, $"\"{member}\":\"[^\"]*\"", $"\"{member}\":\"{address}\""));
    }
}
