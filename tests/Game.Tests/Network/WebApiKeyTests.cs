/*
 * Checks how VelorManager gets, shares, ages and drops the key that web requests carry, and how
 * failures reach the caller. ProfileBench plays the game server: Call launches requests that note
 * their key in m_calls, Give or a ShopApiKeyErrorEvent answers the request for a key, and Pass
 * moves time on. Asked and m_calls then show how often a key was requested and what the calls went
 * out with. Where a local WebApiService plays the site, answers come in real time, so those tests
 * run frames until one is there.
 */
using Com.Corvane.Velor.Client.Corvane.Client;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.WebApi;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;
using Game.Tests.Profiles;

namespace Game.Tests.Network;

/// <summary>Calls to the web API, and the key that the game server gives for them.</summary>
public sealed class WebApiKeyTests : IDisposable
{
    private const string NONE = "no key";

    private readonly ProfileBench m_server = new();
    private readonly List<string> m_calls = [];

    public void Dispose()
    {
        // The chosen server is static and would otherwise stay chosen for the next test.
        GameSingleton.CurrentServerInfo = null;
        m_server.Dispose();
    }

    /// <summary>
    /// Counts from the start of the test, so an expected 2 means one request after the first.
    /// </summary>
    private int Asked => m_server.Sent.Count(s => s.Message is ShopApiKeyCmd && s.Service == ZepServerConnection.PLAYER_SERVICE_ID.Id);

    /// <summary>Makes calls that only note the key which they go out with.</summary>
    private void Call(int count = 1)
    {
        // The key is read inside the request, so m_calls shows the one held when the request runs,
        // not when it was queued.
        for (int i = 0; i < count; i++)
            VelorManager.LaunchRequest(() => Task.FromResult(VelorManager.TryGetApiKey(out string? key) ? key! : NONE), m_calls.Add, null, needsApiKey: true);
    }

    private void Give(string key) => m_server.Receive(new ShopApiKeyEvent { Apikey = key });

    [Fact]
    public void Many_callers_share_a_key_until_it_is_old()
    {
        Call(3);
        Assert.Equal((1, 0), (Asked, m_calls.Count));
        Give("a");
        Assert.Equal(["a", "a", "a"], m_calls);
        // At 295 the key still serves and the fourth call goes out without a wait; 5 more make
        // 300, where the fifth is held and a second request is sent.
        m_server.Pass(295);
        Call();
        Assert.Equal((1, 4), (Asked, m_calls.Count));
        m_server.Pass(5);
        Call();
        Assert.Equal((2, 4), (Asked, m_calls.Count));
        Give("b");
        Assert.Equal("b", m_calls[^1]);
    }

    [Fact]
    public void Without_a_new_key_calls_go_out_with_the_old_one_or_none()
    {
        Call(2);
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal([NONE, NONE], m_calls);
        Call();
        Give("a");
        // At 301 a third request goes out; when that is refused, the held call falls back on "a".
        m_server.Pass(301);
        Call();
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal((3, "a"), (Asked, m_calls[^1]));
    }

    [Theory]
    [InlineData(401, 2)]
    [InlineData(404, 1)]
    public void Only_a_key_that_has_ended_is_replaced_before_its_time(int refusal, int asked)
    {
        Call();
        Give("a");
        VelorManager.LaunchRequest(() => Task.FromException<int>(new ApiException(refusal, "refused")), null, null, needsApiKey: true);
        // After 401 this call waits for a new key, so Asked becomes 2; after 404 it goes out at
        // once with "a" and Asked stays 1.
        Call();
        Assert.Equal(asked, Asked);
        // The refusal may have had another reason.
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal("a", m_calls[^1]);
    }

    [Fact]
    public void The_end_of_a_session_ends_the_wait_and_its_key()
    {
        Call(2);
        m_server.LoseLink();
        m_server.Pass(0);
        Assert.Equal([NONE, NONE], m_calls);
        Call();
        ZepMain.AttachFramesTo(m_server);
        m_server.Pass(0);
        Assert.Equal(3, m_calls.Count);

        Call();
        Give("a");
        // Attaching drops "a" altogether: the refusal below leaves NONE, where a key that was
        // merely old would have been used again.
        ZepMain.AttachFramesTo(m_server); // perhaps another player
        Call();
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal(["a", NONE], m_calls[3..]);
    }

    [Fact]
    public void A_silent_server_is_not_waited_for_for_ever()
    {
        Call();
        m_server.Pass(19);
        Assert.Empty(m_calls);
        // The limit lies between 19 and 21, and one more frame lets the held call go.
        m_server.Pass(2);
        m_server.Pass(0);
        Assert.Equal([NONE], m_calls);
    }

    /// <summary>Its key is of no use elsewhere, and nobody else's business.</summary>
    [Fact]
    public void Calls_follow_the_chosen_server()
    {
        var heard = new List<string>();
        using var first = new WebApiService(new AccountStore(null));
        using var second = new WebApiService(new AccountStore(null));
        foreach (var (site, address, name) in new[] { (first, first.Address, "first"), (second, second.Address.TrimEnd('/'), "second") })
        {
            site.Misbehave = _ =>
            {
                heard.Add(name);
                return null;
            };
            GameSingleton.CurrentServerInfo = new(name, "http://127.0.0.1/") { Urls = new() { VelorUrl = address } };
            // On the second round this proves that choosing another server has put the key "first"
            // out of reach.
            Assert.False(VelorManager.TryGetApiKey(out _));
            bool done = false;
            VelorCMSManager.RequestItems("en", _ => done = true, _ => done = true, CmsNewsTemplate.NEWS, 1, 1);
            for (int i = 0; i < 5000 && !done; i++)
            {
                m_server.Pass(0);
                Thread.Sleep(1);
            }
            Call();
            Give(name);
        }
        Assert.Equal(["first", "second"], heard);
        Assert.Equal(["first", "second"], m_calls);
    }

    [Fact]
    public void An_answer_without_a_token_is_none()
    {
        using var site = new WebApiService(new AccountStore(null)) { Misbehave = _ => new(200, "{}") };
        GameSingleton.CurrentServerInfo = new("", "http://127.0.0.1/") { Urls = new() { VelorUrl = site.Address } };
        var token = new GameStage().CreateToken(99);
        m_server.Receive(new ShopApiKeyEvent { Apikey = "a" });
        for (int i = 0; i < 5000 && !token.IsCompleted; i++)
        {
            m_server.Pass(0);
            Thread.Sleep(1);
        }
        // The task wraps its error in an AggregateException, hence InnerException; a task that
        // hasn't failed by now has no Exception, and the comparison fails.
        Assert.Equal("Unable to retrieve token.", token.Exception?.InnerException?.Message);
    }

    [Theory]
    [InlineData("{\"reason\":1,\"order_id\":5}", true)]
    [InlineData("{\"status\":422,\"message\":\"no\"}", false)]
    [InlineData("[]", false)]
    public void An_error_is_only_read_as_what_it_is(string body, bool fits)
    {
        var refused = new ApiException(422, "refused", body);
        // Status and shape must both fit: the second body is an object of another kind and the
        // third is no object, while the first is refused below because 500 isn't its status.
        Assert.Equal(fits, refused.ToError<ShopBuyError>(422) != null);
        Assert.Null(refused.ToError<ShopBuyError>(500));
    }

    [Fact]
    public void What_goes_wrong_reaches_the_caller()
    {
        // The first request throws before there is a task and the second returns a failed one;
        // both errors must arrive through the callback before LaunchRequest returns, as no frame
        // runs in between.
        VelorManager.LaunchRequest<int>(static () => throw new InvalidOperationException("at once"), null, e => m_calls.Add(e.Message), needsApiKey: false);
        VelorManager.LaunchRequest(static () => Task.FromException<int>(new InvalidOperationException("later")), null, e => m_calls.Add(e.Message), needsApiKey: false);
        VelorCMSManager.RequestItems("en", null, e => m_calls.Add(e.GetType().Name), (CmsNewsTemplate)9, 1, 1);
        Assert.Equal(["at once", "later", nameof(ArgumentOutOfRangeException)], m_calls);
        Assert.Equal(0, Asked);
    }
}
