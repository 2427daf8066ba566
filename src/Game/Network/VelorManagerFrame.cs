using System.Globalization;
using Corvane.ZEP.Core;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Startup;

namespace Corvane.ZEP.Network;

/// <summary>Asks the game server for the key to the web API.</summary>
public sealed class VelorManagerFrame : ZepMessageFrame
{
    private const string PAYMENT_MODE = "Z1", CURRENCY = "EUR", NO_KEY = "Unable to retrieve a shop api key.";

    private static readonly Dictionary<string, string> s_countries = new()
    {
        ["ar"] = "SA", ["zh"] = "CN", ["en"] = "US", ["fr"] = "FR", ["de"] = "DE", ["it"] = "IT", ["pt"] = "BR", ["ru"] = "RU", ["es"] = "ES",
    };

    // All who wait get the one answer.
    private TaskCompletionSource<string>? m_answer;

    public VelorManagerFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceiveEnqueue<ShopApiKeyEvent>(e => ActionsDelaying.WhenDataLoaded.Execute(() => Take()?.TrySetResult(e.Apikey)));
        WhenReceiveEnqueue<ShopApiKeyErrorEvent>(_ => ActionsDelaying.WhenDataLoaded.Execute(Fail));
    }

    /// <summary>Fails when the server has none, and when the session ends before it answers.</summary>
    public Task<string> RequestShopApiKey()
    {
        if (m_answer != null)
            return m_answer.Task;
        m_answer = new();
        Write(new ShopApiKeyCmd
        {
            Lang = GameSingleton.Instance.BootLanguage!.Culture.TwoLetterISOLanguageName,
            Country = s_countries.GetValueOrDefault(CultureInfo.InstalledUICulture.TwoLetterISOLanguageName, "US"),
            Currency = CURRENCY,
            PaymentMode = PAYMENT_MODE,
        }, ZepServerConnection.PLAYER_SERVICE_ID);
        return m_answer.Task;
    }

    public override void Dispose()
    {
        base.Dispose();
        Fail();
    }

    private void Fail() => Take()?.TrySetException(new InvalidOperationException(NO_KEY));

    private TaskCompletionSource<string>? Take()
    {
        var answer = m_answer;
        m_answer = null;
        return answer;
    }
}
