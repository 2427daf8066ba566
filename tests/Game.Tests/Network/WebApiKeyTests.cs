using Corvane.ZEP;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Game.Tests.Profiles;

namespace Game.Tests.Network;

/// <summary>Calls to the web API, and the key that the game server gives for them.</summary>
public sealed class WebApiKeyTests : IDisposable
{
    private const string NONE = "no key";

    private readonly ProfileBench m_server = new();
    private readonly List<string> m_calls = [];

    public void Dispose() => m_server.Dispose();

    private int Asked => m_server.Sent.Count(s => s.Message is ShopApiKeyCmd && s.Service == ZepServerConnection.PLAYER_SERVICE_ID.Id);

    /// <summary>Makes calls that only note the key which they go out with.</summary>
    private void Call(int count = 1)
    {
        for (int i = 0; i < count; i++)
            VelorManager.LaunchRequest(() => Task.FromResult(VelorManager.TryGetApiKey(out string? key) ? key! : NONE), m_calls.Add, null, needsApiKey: true);
    }

    private void Give(string key) => m_server.Receive(new ShopApiKeyEvent { Apikey = key });

    [Fact]
    public void ManyCallersShareAKeyUntilItIsOld()
    {
        Call(3);
        Assert.Equal((1, 0), (Asked, m_calls.Count));
        Give("a");
        Assert.Equal(["a", "a", "a"], m_calls);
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
    public void WithoutANewKeyCallsGoOutWithTheOldOneOrNone()
    {
        Call(2);
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal([NONE, NONE], m_calls);
        Call();
        Give("a");
        m_server.Pass(301);
        Call();
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal((3, "a"), (Asked, m_calls[^1]));
    }

    [Fact]
    public void TheEndOfASessionEndsTheWaitAndItsKey()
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
        ZepMain.AttachFramesTo(m_server); // perhaps another player
        Call();
        m_server.Receive(new ShopApiKeyErrorEvent());
        Assert.Equal(["a", NONE], m_calls[3..]);
    }

    [Fact]
    public void WhatGoesWrongReachesTheCaller()
    {
        VelorManager.LaunchRequest<int>(static () => throw new InvalidOperationException("at once"), null, e => m_calls.Add(e.Message), needsApiKey: false);
        VelorManager.LaunchRequest(static () => Task.FromException<int>(new InvalidOperationException("later")), null, e => m_calls.Add(e.Message), needsApiKey: false);
        VelorCMSManager.RequestItems("en", null, e => m_calls.Add(e.GetType().Name), (CmsNewsTemplate)9, 1, 1);
        Assert.Equal(["at once", "later", nameof(ArgumentOutOfRangeException)], m_calls);
        Assert.Equal(0, Asked);
    }
}
