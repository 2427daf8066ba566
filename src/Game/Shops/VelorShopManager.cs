using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Client;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.Logging;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Shops;

/// <summary>The articles of the web shop that the game's own shop shows, the way to gift codes, and how long the special offer lasts.</summary>
public sealed class VelorShopManager
{
    public const string SPECIAL_PACK = "com.corvane.tessark.starterpack1";

    /// <summary>Seconds for which a whole list counts as new.</summary>
    private const double FRESH = 600;

    /// <summary>They stand in an address, and web servers refuse a long one.</summary>
    private const int MOST_KEYS = 100;

    private readonly HashSet<string> m_backofficeKeys = [];
    private double m_lastShopArticlesRequest = double.MinValue;
    private DateTime m_endOfOffer;

    /// <summary>Something that was bought or given elsewhere has reached the account.</summary>
    public event Action<long, string>? OnGameActionConsumed;

    /// <summary>The articles to be fetched.</summary>
    public IReadOnlySet<string> BackofficeKeys => m_backofficeKeys;

    /// <summary>Those that are there, by their keys.</summary>
    public Dictionary<string, ShopArticle> BackofficeArticles { get; } = [];

    /// <summary>In seconds; negative when it is over.</summary>
    public double SpecialOfferRemainingTime => (m_endOfOffer - Clock.LocalNow).TotalSeconds;

    public void UpdateBackofficeEntries(IEnumerable<AbstractShopEntry> entries)
    {
        int known = m_backofficeKeys.Count;
        m_backofficeKeys.UnionWith(entries.OfType<BackofficeShopEntry>().Select(e => e.Key).OfType<string>());
        if (m_backofficeKeys.Count > known)
            m_lastShopArticlesRequest = double.MinValue;
    }

    /// <summary>Fetches articles; what is there stays until the answer has come.</summary>
    /// <param name="onSuccess">Also called when nothing had to be fetched.</param>
    /// <param name="onFailure">The shop has what it had before.</param>
    /// <param name="keys">Null for all.</param>
    /// <param name="force">Asks although the list is new.</param>
    public void RequestShopArticles(Action? onSuccess, Action? onFailure, IReadOnlyCollection<string>? keys = null, bool force = false)
    {
        bool isFresh = Clock.Real - m_lastShopArticlesRequest < FRESH;
        // Where nothing is sold for real money there is nobody to ask.
        if (!force && (isFresh || m_backofficeKeys.Count == 0))
        {
            onSuccess?.Invoke();
            return;
        }
        List<string> wanted = [.. keys ?? m_backofficeKeys];
        var single = wanted.Select(k => (Func<Task<List<ShopArticle>?>>)(() => Fetch([k])));
        VelorManager.LaunchRequest(() => VelorManager.FetchEach(() => Fetch(wanted), single), articles =>
        {
            if (keys == null)
                m_lastShopArticlesRequest = Clock.Real;
            foreach (string key in wanted)
                BackofficeArticles.Remove(key);
            foreach (var article in articles.Where(a => a?.key != null))
                BackofficeArticles[article.key!] = article;
            onSuccess?.Invoke();
        }, e =>
        {
            Log.Warning($"Error requesting shop articles: {e.Message}. {e.StackTrace}");
            onFailure?.Invoke();
        }, needsApiKey: true);

        static async Task<List<ShopArticle>?> Fetch(List<string> keys)
        {
            var found = new List<ShopArticle>();
            foreach (string[] some in keys.Chunk(MOST_KEYS))
                found.AddRange((await VelorManager.ShopApi.ArticlesListByKeyAsync([.. some]))?.articles ?? throw new ApiException(500, "The answer has no list."));
            return found;
        }
    }

    /// <param name="onSuccess">The code was taken.</param>
    /// <param name="onFailure">It was refused.</param>
    /// <param name="onStatusError">Nobody knows: there was no usable answer.</param>
    /// <param name="code">As the player typed it.</param>
    public static void RequestConsumeByCode(Action? onSuccess, Action? onFailure, Action? onStatusError, string code)
    {
        string language = GameSingleton.Instance.BootLanguage!.Culture.TwoLetterISOLanguageName;
        VelorManager.LaunchRequest(() => VelorManager.VoppApi.ConsumeByCodeWithHttpInfoAsync(code, language),
            answer => (answer.StatusCode < 300 ? onSuccess : onStatusError)?.Invoke(), // the service may have moved
            e => ((e as ApiException)?.ErrorCode == 404 ? onFailure : onStatusError)?.Invoke(), needsApiKey: true);
    }

    public void OnGameActionConsumedEvent(GameActionConsumedEvent message) => OnGameActionConsumed?.Invoke(message.ExternalId, message.ExternalType);

    public void OnShopSpecialOffer(ShopSpecialOffer message) => m_endOfOffer = Clock.LocalNow.AddMilliseconds(message.RemainingTime);
}

/// <summary>Loads the articles for one screen, and doesn't give up at once.</summary>
public sealed class VelorShopLoader(Action? onLoaded, Action? onError, bool forceReload)
{
    private const int MOST_RETRIES = 3;

    private int m_shopLoadTries;
    private bool m_isCancelled;

    public void Run() => ZepMain.PlayerProfile!.VelorShopManager.RequestShopArticles(() =>
    {
        if (!m_isCancelled)
            onLoaded?.Invoke();
    }, OnShopArticlesError, force: forceReload);

    /// <summary>A late answer does nothing.</summary>
    public void Cancel() => m_isCancelled = true;

    private void OnShopArticlesError()
    {
        if (m_isCancelled)
            return;
        if (m_shopLoadTries++ < MOST_RETRIES)
            Run();
        else
            onError?.Invoke();
    }
}

/// <summary>Hears of what is sold, of what was bought elsewhere, and of special offers.</summary>
public sealed class VelorShopManagerFrame : ZepMessageFrame
{
    public VelorShopManagerFrame(IStrell1LikeConnection connection) : base(connection)
    {
        WhenReceiveEnqueue<ItemListEvent>(TakeItems);
        WhenReceive<GameActionConsumedEvent>(m => Tell(shop => shop.OnGameActionConsumedEvent(m)));
        WhenReceiveEnqueue<ShopSpecialOffer>(TakeOffer);
    }

    /// <summary>They come with the account, which waits for its turn, too.</summary>
    private static IEnumerator TakeItems(ItemListEvent message)
    {
        AccountLoading.Apply(() => ActionsDelaying.WhenDataLoaded.Execute(() => ZepMain.PlayerProfile?.SetShopItemList(message.Items)));
        yield break;
    }

    private static IEnumerator TakeOffer(ShopSpecialOffer message)
    {
        AccountLoading.Apply(() => Tell(shop => shop.OnShopSpecialOffer(message)));
        yield break;
    }

    private static void Tell(Action<VelorShopManager> news) => ActionsDelaying.WhenDataLoaded.Execute(() =>
    {
        if (ZepMain.PlayerProfile is { } player)
            news(player.VelorShopManager);
    });
}
