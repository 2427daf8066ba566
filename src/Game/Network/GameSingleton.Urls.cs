using System.Net.NetworkInformation;
using Corvane.ZEP.Network;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP;

/// <summary>Pages and addresses that a server names.</summary>
public enum TessarkUrls
{
    VelorUrl = 0,
    BundlesUrl = 1,
    CorvaneShopUrl = 2,
    ShopArticleUrl = 3,
    GCSUrl = 4,
    ManageAccountUrl = 5,
    CreateAccountUrl = 6,
    LostPasswordUrl = 7,
    DownloadTessarkUrl = 8,
    ExtraQuestUrl = 9,
    UserActivitiesUrl = 10,
}

public partial class GameSingleton
{
    /// <summary>What the address provider answers to a client that is too old.</summary>
    internal const int OUT_OF_DATE = 404;

    private const int OK = 200;
    private const float POPUP_SECONDS = 60, WAIT_SECONDS = 5;

    private static PopupInfoUI? s_noConnexionPopup, s_serverNotReady;

    /// <summary>The addresses of a server have arrived.</summary>
    public static event Action? OnServerUrlsLoaded;

    /// <summary>The server of this session.</summary>
    public static ServerInfo? CurrentServerInfo
    {
        get;
        set
        {
            field = value;
            if (value != null)
                PlayerPreferences.UseServer(value.Identity, value.Place, value.WasAt);
            if (value?.Home is { } home)
                ComeHome(home);
        }
    }

    /// <summary>Whether there is any network at all.</summary>
    internal static Func<bool> IsNetworkReachable { get; set; } = NetworkInterface.GetIsNetworkAvailable;

    /// <summary>
    /// Downloads a server's addresses, again and again, while the player is told why it takes so long. A version for makers gives up
    /// at once when only the server is missing.
    /// </summary>
    /// <param name="server">Whose addresses they are.</param>
    /// <param name="once">The player has a screen to go back to, on which he may choose another server: a failure is for the caller to tell.</param>
    public static IEnumerator LoadUrls(ServerInfo server, bool once = false)
    {
        while (true)
        {
            yield return Routine.Safe(server.AsyncLoadUrls());
            switch (server.ResponseCode)
            {
                case OUT_OF_DATE:
                    HandleOutOfDateClientError();
                    ForgetPopups(close: false); // the one just opened has replaced them
                    yield break;
                case OK:
                    if (server == CurrentServerInfo)
                        CurrentServerInfo = server; // it has said who it is
                    TriggerServerUrlsLoaded();
                    ForgetPopups(close: true);
                    yield break;
            }
            EngineLog.Warning($"Error {server.ResponseCode} while loading urls from {server}.");
            if (once)
                yield break;
            if (!IsNetworkReachable())
                Tell(ref s_noConnexionPopup, i18nBootKey.NO_CONNECTION_FOUND);
            else if (s_serverNotReady == null && BuildInfo.Profile is not ("beta" or "prod"))
            {
                ForgetPopups(close: true);
                yield break;
            }
            else
                Tell(ref s_serverNotReady, i18nBootKey.SERVER_NOT_READY);
            yield return Waitable.Seconds(WAIT_SECONDS);
        }
    }

    /// <summary>Null without a server, or when it doesn't name the page.</summary>
    public static string? GetUrl(TessarkUrls url, params ReadOnlySpan<object?> args)
    {
        if (CurrentServerInfo?.Urls is not { } urls)
        {
            EngineLog.Error("No server selected; Please set CurrentServerInfo");
            return null;
        }
        return url switch
        {
            TessarkUrls.VelorUrl => urls.VelorUrl,
            TessarkUrls.BundlesUrl => urls.BundlesUrl,
            TessarkUrls.CorvaneShopUrl => Fill(urls.CorvaneShopUrl),
            TessarkUrls.ShopArticleUrl => Fill(urls.ShopArticleUrl, args),
            TessarkUrls.GCSUrl => Fill(urls.GCSUrl),
            TessarkUrls.ManageAccountUrl => Fill(urls.ManageAccountUrl),
            TessarkUrls.CreateAccountUrl => Fill(urls.CreateAccountUrl),
            TessarkUrls.LostPasswordUrl => Fill(urls.LostPasswordUrl),
            TessarkUrls.DownloadTessarkUrl => Fill(urls.DownloadTessarkUrl),
            TessarkUrls.ExtraQuestUrl => Fill(urls.ExtraQuestUrl),
            TessarkUrls.UserActivitiesUrl => urls.UserActivitiesUrl,
            _ => throw new ArgumentOutOfRangeException(nameof(url), url, null),
        };
    }

    public static bool HasPage(TessarkUrls url) => CurrentServerInfo?.Urls != null && GetUrl(url) is { Length: > 0 };

    /// <summary>Shows a page in the browser; false when the server doesn't name it.</summary>
    public static bool OpenUrl(TessarkUrls url, params ReadOnlySpan<object?> args)
        => GetUrl(url, args) is { Length: > 0 } address && OpenPage(address);

    /// <summary>The same for any page. If no browser opens, the player is told where it is.</summary>
    public static bool OpenPage(string address)
    {
        if (Platform.OpenPage(address))
            return true;
        var alert = PopupInfoUI.DisplayAlert("", GetText(i18nBootKey.NO_BROWSER, address), GetText(i18nBootKey.OK));
        alert.SetOnOkAction(alert.Close);
        return false;
    }

    private static string? Fill(string? url, params ReadOnlySpan<object?> args)
        => url == null ? null : string.Format(CultureInfo.InvariantCulture, url, [Instance.BootLanguage!.Code.ToLowerInvariant(), .. args]);

    private static void ComeHome(HomeKey home)
    {
        if (PlayerPreferences.HasLeftHome)
        {
            home.Leave();
            PlayerPreferences.HasLeftHome = false;
        }
        string login = PlayerPreferences.GuestLogin.Length > 0 ? PlayerPreferences.GuestLogin : PlayerPreferences.LastLogin;
        if (home.FindGuest(login) is { } guest)
            PlayerPreferences.MeetGuest(guest.Login, guest.Name);
    }

    private static void TriggerServerUrlsLoaded()
    {
        if (CurrentServerInfo is not { Urls: { } urls } server)
            return;
        EngineLog.Info($"Server:{server.Name} ({server.PublicAddress})\n\tserverUrl:{urls.Server!.Host} ({urls.ServerProfile})\n\tchatUrl:{urls.Chat?.Host}\n\tbundles:{urls.BundlesUrl?.Split('?')[0]}");
        OnServerUrlsLoaded?.Invoke();
    }

    /// <summary>Leaves a pop-up that says so already; it takes the place of the other one.</summary>
    private static void Tell(ref PopupInfoUI? popup, i18nBootKey text)
    {
        if (popup != null)
            return;
        ForgetPopups(close: true);
        popup = PopupInfoUI.DisplayError(GetText(text), POPUP_SECONDS);
    }

    private static void ForgetPopups(bool close)
    {
        foreach (var popup in new[] { s_noConnexionPopup, s_serverNotReady })
        {
            if (close && popup != null)
                popup.Close();
        }
        s_noConnexionPopup = s_serverNotReady = null;
    }
}
