/*
 * Checks how ServerInfo downloads its addresses and its version number, how a list of servers is
 * read, and how version texts are parsed. SessionBench brings up a local server, and Answer sets
 * the status and text it gives for a path. Load runs the download coroutine on m_host and pumps
 * frames until it ends, after which a test reads ResponseCode, Urls and CurrentOnlineVersion.
 */
using Corvane.ZEP.Core;
using Corvane.ZEP.Network;

namespace Game.Tests.Network;

public sealed class ServerInfoTests : IDisposable
{
    private const string URLS = """
        {"velorurl":"http://${dyn.ip}/{platformGroup}","serverProfile":"beta","CurrentVersionUrl":"VERSION",
        "Server":{"Host":"${dyn.ip}","Port":"5"}}
        """;

    private readonly SessionBench m_client = new();
    private readonly Sequencer m_host = new SceneObject("host").Add<Sequencer>();

    public void Dispose() => m_client.Dispose();

    /// <summary>
    /// Made on first use and then kept, because the tests about retrying need the same object, with
    /// what it has already loaded, at each Load.
    /// </summary>
    private ServerInfo Server => field ??= new("mine", m_client.Server.Texts.Address + "/list");

    private void Load(ServerInfo server)
    {
        // The coroutine moves only while frames are pumped, so waiting without Until would never
        // end.
        var loading = m_host.Run(server.AsyncLoadUrls());
        m_client.Until(() => !loading.Running);
    }

    private void Answer(string path, int status, string text) => m_client.Server.Texts.Texts[path] = (status, text);

    [Fact]
    public void A_list_of_servers_is_read_line_by_line()
    {
        LoggedErrors.Expect("no server");
        // The name ends at the first colon and is not trimmed, a # starts no comment, and a line
        // without a colon yields no server. The space before the second address is kept, and its
        // host comes out empty.
        var servers = ServerList.FromProperties("one:http://a.example:80/x?y=1\r\n\nno server\n# two : http://b\n");
        Assert.Equal([("one", "http://a.example:80/x?y=1", "a.example"), ("# two ", " http://b", "")],
            servers.Select(s => (s.Name, s.ServiceAddressProviderUrl, s.ServiceAddressProviderHost)));
    }

    [Fact]
    public void The_addresses_and_the_version_are_downloaded_once()
    {
        Answer("/list", 200, URLS.Replace("VERSION", m_client.Server.Texts.Address + "/version?x"));
        // The list succeeds and the version fails: the code stays 200 and the version null. The
        // second Load then asks only for the version, and the third asks for nothing, which makes
        // three requests in all.
        Answer("/version", 503, "");
        Load(Server);
        Assert.Equal((200, null), (Server.ResponseCode, Server.CurrentOnlineVersion));
        Answer("/version", 200, " 1.2.3\n");
        Load(Server);
        Load(Server);

        Assert.Equal((200, "1.2.3", "mine:127.0.0.1 (beta)"), (Server.ResponseCode, Server.CurrentOnlineVersion, Server.ToString()));
        Assert.Equal(("http://127.0.0.1/standalone", 5), (Server.Urls!.VelorUrl, Server.Urls.Server!.Port));
        // Cuts off the changing value after the last equals sign. The t parameter is joined with ?
        // or, when the address already has a query, with &.
        Assert.Equal(["/list?t", "/version?x&t", "/version?x&t"], m_client.Server.Texts.Asked.Select(a => a[..a.LastIndexOf('=')]));
    }

    [Theory]
    [InlineData(404, "", 404)]
    [InlineData(200, "{", 502)]
    [InlineData(200, "{}", 502)]
    public void A_failure_is_told_and_can_be_tried_again(int status, string text, long code)
    {
        // An HTTP error keeps its own code, while a 200 whose text is broken or lacks the
        // addresses becomes 502.
        LoggedErrors.Expect("error with  mine");
        Answer("/list", status, text);
        Load(Server);
        Assert.Equal((code, null), (Server.ResponseCode, Server.Urls));
        Answer("/list", 200, URLS.Replace("VERSION", ""));
        Load(Server);
        Assert.Equal(200, Server.ResponseCode);
    }

    [Fact]
    public void A_server_that_is_silent_or_away_is_given_up()
    {
        // The answer would take 60 seconds, but the download gives up after 10 with 408. A closed
        // server gives 503 instead.
        m_client.Server.Texts.Delay = TimeSpan.FromSeconds(60);
        double start = Clock.Now;
        Load(Server);
        Assert.Equal(408, Server.ResponseCode);
        Assert.InRange(Clock.Now - start, 10, 10.1);
        m_client.Server.Texts.Close();
        Load(Server);
        Assert.Equal(503, Server.ResponseCode);
    }

    [Fact]
    public void The_local_server_is_found_through_its_address()
    {
        var server = new ServerInfo("local", m_client.Server.Address);
        Load(server);
        var game = server.Urls!.Server!;
        Assert.Equal(("127.0.0.1", m_client.Server.Game.Port, false), (game.Host, game.Port, game.UseSSL));
        Assert.Equal("chat", server.Urls.Chat!.ServiceName);
    }

    [Theory]
    [InlineData("1.5.2.1234beta", 1u, 5u, 2u, 1234u, "beta")]
    [InlineData("2", 2u, null, null, null, null)]
    public void Versions_are_taken_apart(string text, uint major, uint? minor, uint? patch, uint? build, string? qualifier)
    {
        // Parts that the text lacks stay null rather than becoming zero, so "2" has only a major
        // number.
        var version = BuildInfo.ParseVersion(text);
        Assert.Equal((major, minor, patch), (version.Major, version.Minor, version.Patch));
        Assert.Equal((build, qualifier), (version.Build, version.Qualifier));
        Assert.Throws<FormatException>(() => BuildInfo.ParseVersion("new" + text));
    }
}
