using Com.Corvane.Velor.Client.Corvane.Api;
using Com.Corvane.Velor.Client.Corvane.Client;
using Corvane.Logging;

namespace Corvane.ZEP.Network;

/// <summary>The game's way to the web API: one set of settings, and calls that report to callbacks.</summary>
public static class VelorManager
{
    private const string PATH = "json/Corvane/v5", API_KEY = "APIKEY";

    private static readonly TimeSpan s_apiKeyRefreshRate = TimeSpan.FromMinutes(5);

    private static Configuration s_configuration = new();
    private static DateTime s_lastShopApiKeyReceived;
    private static bool s_initialized;
    private static string? s_address;
    private static Task? s_refresh;
    private static VelorManagerFrame? s_keyGiver;

    public static ShopApi ShopApi { get; private set; } = new(s_configuration);
    public static VoppApi VoppApi { get; private set; } = new(s_configuration);
    public static CmsItemsApi CmsApi { get; private set; } = new(s_configuration);
    public static AccountApi AccountApi { get; private set; } = new(s_configuration);

    /// <summary>Follows the chosen server. Without a usable address of its own, calls fail as without a network.</summary>
    public static void CheckInit()
    {
        string? address = GameSingleton.CurrentServerInfo?.Urls?.VelorUrl;
        if (address != s_address)
        {
            s_address = address;
            s_configuration.BasePath = FindPath(address) ?? new Configuration().BasePath;
            // A key belongs to its server.
            s_configuration.ApiKey.Remove(API_KEY);
        }
        if (s_initialized)
            return;
        s_configuration.UserAgent = "tessark/" + BuildInfo.Version;
        s_initialized = true;
        Log.Info("VelorManager initialized.");
        s_configuration.ApiKey.Remove(API_KEY);
    }

    public static bool TryGetApiKey(out string? apiKey)
    {
        CheckInit();
        return s_configuration.ApiKey.TryGetValue(API_KEY, out apiKey);
    }

    /// <summary>Makes a call and returns at once; one of the callbacks hears how it ended.</summary>
    /// <param name="needsApiKey">Waits for a fresh key. Without one the call goes out all the same, and the server says what it thinks of that.</param>
    public static void LaunchRequest<T>(Func<Task<T>> request, Action<T>? onResult, Action<Exception>? onException, bool needsApiKey)
        => _ = ExecuteRequest(request, onResult, onException, needsApiKey);

    /// <summary>What can't be read costs only itself: when that is all that is wrong with an answer, each of its things is asked for alone.</summary>
    public static async Task<List<T>> FetchEach<T>(Func<Task<List<T>?>> all, IEnumerable<Func<Task<List<T>?>>> single)
    {
        try
        {
            return await all() ?? [];
        }
        catch (ApiException e) when (IsUnreadable(e) && single.Skip(1).Any())
        {
            var found = new List<T>();
            bool isAnyRead = false;
            foreach (var one in single)
            {
                try
                {
                    found.AddRange(await one() ?? []);
                    isAnyRead = true;
                }
                catch (ApiException again) when (IsUnreadable(again))
                {
                    Log.Warning($"One of several can't be read: {again.Message}");
                }
            }
            if (!isAnyRead)
                throw; // who answers isn't the service
            return found;
        }

        // A refusal has a content.
        static bool IsUnreadable(ApiException e) => e is { ErrorCode: 500, ErrorContent: null };
    }

    /// <summary>The next run may have another server.</summary>
    internal static void Reset()
    {
        s_configuration = new();
        (ShopApi, VoppApi, CmsApi, AccountApi) = (new(s_configuration), new(s_configuration), new(s_configuration), new(s_configuration));
        s_initialized = false;
        s_address = null;
        s_refresh = null;
        s_keyGiver = null;
    }

    /// <summary>Servers may name their host alone, as they do for their other services.</summary>
    private static string? FindPath(string? address)
    {
        if (string.IsNullOrWhiteSpace(address))
            return null;
        bool isPlain = GameSingleton.CurrentServerInfo!.ServiceAddressProviderUrl.StartsWith("http:", StringComparison.OrdinalIgnoreCase);
        string whole = address.Contains("://") ? address : (isPlain ? "http://" : "https://") + address;
        whole = $"{whole.TrimEnd('/')}/{PATH}";
        if (Uri.TryCreate(whole, UriKind.Absolute, out var uri) && (uri.Scheme == Uri.UriSchemeHttp || uri.Scheme == Uri.UriSchemeHttps))
            return whole;
        Log.Error($"The server's web API has no valid address: {address.Split('?')[0]}");
        return null;
    }

    private static async Task ExecuteRequest<T>(Func<Task<T>> request, Action<T>? onResult, Action<Exception>? onException, bool needsApiKey)
    {
        CheckInit();
        if (needsApiKey)
            await RefreshApiKey();
        T result;
        try
        {
            result = await request();
        }
        catch (Exception e)
        {
            if (needsApiKey && e is ApiException { ErrorCode: 401 })
                s_lastShopApiKeyReceived = default; // it may have ended: the next call asks for another one
            Errors.Catch("The callback of a web call that failed", () => onException?.Invoke(e));
            return;
        }
        Errors.Catch("The callback of a web call", () => onResult?.Invoke(result));
    }

    /// <summary>Never fails; all who need a key at the same time wait for one answer.</summary>
    private static async Task RefreshApiKey()
    {
        var frame = ZepMain.VelorManagerFrame;
        // A key speaks for its account, and another session may be another player's.
        if (!ReferenceEquals(s_keyGiver, frame))
            s_configuration.ApiKey.Remove(API_KEY);
        if (s_configuration.ApiKey.ContainsKey(API_KEY) && Clock.UtcNow - s_lastShopApiKeyReceived < s_apiKeyRefreshRate)
            return;
        if (s_refresh is not { IsCompleted: false })
            s_refresh = AskForKey(frame);
        await s_refresh;
    }

    private static async Task AskForKey(VelorManagerFrame? frame)
    {
        try
        {
            if (frame == null)
                throw new InvalidOperationException("There is no session.");
            string? address = s_address;
            string key = await frame.RequestShopApiKey();
            if (address != s_address)
                throw new InvalidOperationException("The server has changed meanwhile.");
            s_configuration.ApiKey[API_KEY] = key;
            s_lastShopApiKeyReceived = Clock.UtcNow;
            s_keyGiver = frame;
        }
        catch (Exception e)
        {
            Log.Warning($"Can't refresh ApiKey : {e.Message} {e.StackTrace}");
        }
    }
}
