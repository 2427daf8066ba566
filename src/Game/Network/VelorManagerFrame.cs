/*
 * Fetches the web API key over the game connection and hands it out as a task. RequestShopApiKey
 * sends the command and keeps the pending source in m_answer, so callers who come while it is open
 * share it. The key event completes it; an error event, a closed connection or Dispose fails it.
 * All these ends go through Take, which empties the field, so the first one counts and the next
 * request starts afresh.
 */
using Corvane.Connection;
using Corvane.ZEP.Games.ShopPublicProtocol;

namespace Corvane.ZEP.Network;

/// <summary>Asks the game server for the key to the web API.</summary>
public sealed class VelorManagerFrame : ZepMessageFrame
{
    private const string PAYMENT_MODE = "Z1", CURRENCY = "EUR";

    private static readonly Dictionary<string, string> s_countries = new()
    {
        ["ar"] = "SA", ["zh"] = "CN", ["en"] = "US", ["fr"] = "FR", ["de"] = "DE", ["it"] = "IT", ["pt"] = "BR", ["ru"] = "RU", ["es"] = "ES",
    };

    // All who wait get the one answer.
    private TaskCompletionSource<string>? m_answer;

    public VelorManagerFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceive<ShopApiKeyEvent>(e => ActionsDelaying.WhenDataLoaded.Execute(() => Take()?.TrySetResult(e.Apikey)));
        WhenReceive<ShopApiKeyErrorEvent>(_ => ActionsDelaying.WhenDataLoaded.Execute(Fail));
        connection.OnConnectionClosed += OnConnectionClosed;
    }

    /// <summary>Fails when the server has none, and when the session ends before it answers.</summary>
    public Task<string> RequestShopApiKey()
    {
        if (m_answer != null)
            return m_answer.Task;
        // What is written without a link is lost.
        if (Strell1LikeConnection.Status != Status.Connected)
            return Task.FromException<string>(NoKey());
        // The field is set before the write, so an answer always finds it. Continuations run
        // asynchronously, so waiting code never runs inside the event handler or Dispose that ends
        // the wait.
        var answer = m_answer = new(TaskCreationOptions.RunContinuationsAsynchronously);
        Write(new ShopApiKeyCmd
        {
            Lang = GameSingleton.Instance.BootLanguage!.Culture.TwoLetterISOLanguageName,
            Country = s_countries.GetValueOrDefault(Platform.Language, "US"),
            Currency = CURRENCY,
            PaymentMode = PAYMENT_MODE,
        }, ZepServerConnection.PLAYER_SERVICE_ID);
        // Compares with this request's own source rather than with null: a wait left over from an
        // answered request must not touch a later one.
        GameSingleton.Instance.Run(Patience.Wait(Fail, () => m_answer != answer));
        return answer.Task;
    }

    public override void Dispose()
    {
        base.Dispose();
        Strell1LikeConnection.OnConnectionClosed -= OnConnectionClosed;
        Fail();
    }

    private static InvalidOperationException NoKey() => new("Unable to retrieve a shop api key.");

    private void OnConnectionClosed(IDisconnectionInfo info) => Fail();

    private void Fail() => Take()?.TrySetException(NoKey());

    private TaskCompletionSource<string>? Take()
    {
        var answer = m_answer;
        m_answer = null;
        return answer;
    }
}
