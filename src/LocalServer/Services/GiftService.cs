using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Corvane.ZEP.LocalServer.WebApi;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>The gift codes that an account has opened.</summary>
public sealed record OpenedGifts : IKept
{
    public static string Kind => "OpenedGifts";

    public HashSet<string> Codes { get; init; } = [];
}

/// <summary>Gives what gift codes hold. They come through the web API; docs/local-server.md names them.</summary>
public sealed class GiftService : IGameService
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(10);

    private static readonly Dictionary<string, Reward> s_gifts = new(StringComparer.OrdinalIgnoreCase)
    {
        ["MOTH-7K2P-LAMP"] = new() { BoosterUUID = { 4 }, Zubels = 50 },
        ["FIRST-NIGHT"] = new() { BoosterUUID = { PAPER, PAPER } },
        ["ONE-MORE-TURN"] = new() { WheelTokens = 1 },
    };

    private readonly Realm m_realm;

    public GiftService(Realm realm, WebApiService web)
    {
        m_realm = realm;
        web.Redeem = Redeem;
    }

    public void Register(GameHandlers handlers)
    {
    }

    /// <summary>False for a code that is unknown or was used. Called from the web server's threads.</summary>
    private bool Redeem(Account account, string code)
    {
        var done = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_realm.Loop.Post(() =>
        {
            try
            {
                bool given = false;
                m_realm.Store.Together(() => given = Give(account, code.Trim()));
                done.SetResult(given);
            }
            catch (Exception e)
            {
                done.SetException(e);
            }
        });
        return done.Task.WaitAsync(s_patience).GetAwaiter().GetResult();
    }

    private bool Give(Account account, string code)
    {
        // A gift for one who isn't there would reach his purse unseen; he can open it later.
        var client = m_realm.FindClient(account) ?? throw new InvalidOperationException("This player isn't signed in.");
        var opened = m_realm.Store.Recall<OpenedGifts>(account);
        if (!s_gifts.TryGetValue(code, out var gift) || !opened.Codes.Add(code.ToUpperInvariant()))
            return false;
        m_realm.Store.Keep(account, opened);
        m_realm.Purse.Give(client, gift);
        client.Send(new GameActionConsumedEvent { ExternalType = "GIFT_CODE" });
        return true;
    }
}
