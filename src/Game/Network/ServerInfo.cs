using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.ZEP.Checks;

namespace Corvane.ZEP.Network;

/// <summary>A server that the player can choose, and the addresses that its provider names.</summary>
public sealed partial class ServerInfo(string name, string serviceAddressProviderUrl)
{
    private const string OWN = "own";
    private const int TIME_OUT = 10, LONGEST_NAME = 64;

    private const long OK = 200;

    // What came can't be read: the caller tries again, as for any other failure of the server.
    private const long UNREADABLE = 502;

    public string Name { get; } = name;

    public string ServiceAddressProviderUrl { get; } = BuildInfo.FormatURL(serviceAddressProviderUrl);

    /// <summary>What logins are remembered by. Empty until the server has said who it is: a friend's game may be at another port today.</summary>
    public string Identity => Home != null ? OWN : Urls == null ? ""
        : Urls.ServerName is { Length: > 0 and <= LONGEST_NAME } name && name.All(char.IsAsciiLetterOrDigit) ? $"{ServiceAddressProviderHost} {name}" : Place;

    /// <summary>
    /// Its address as the list has it, so that it is the same in the next version. The query tells servers apart, but may be a secret; what
    /// older versions wrote has no question mark.
    /// </summary>
    public string Place => Home != null ? OWN : $"{Listed[0]}?{(Listed is [_, var query] ? Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(query)))[..16] : "")}";

    /// <summary>For the program's own server: how its guests come home without their passwords.</summary>
    public HomeKey? Home { get; init; }

    /// <summary>For the program's own server, which ends with the program: whether others play on it, too.</summary>
    public Func<bool>? HasVisitors { get; set; }

    /// <summary>The player is only here because his own server is away, or for this start. The next one looks for that one again.</summary>
    public bool IsStandIn { get; set; }

    /// <summary>None until a download has succeeded.</summary>
    public UrlsConf? Urls { get; set; }

    /// <summary>The same without its query, which may hold a secret: for logs and messages.</summary>
    public string PublicAddress => ServiceAddressProviderUrl.Split('?')[0];

    /// <summary>
    /// 200 when the addresses are there; otherwise what went wrong with them last. A missing version is no reason to wait, but 404 means that
    /// this one was withdrawn.
    /// </summary>
    public long ResponseCode { get; private set; }

    /// <summary>The version that the server expects; none when it does not say.</summary>
    public string? CurrentOnlineVersion { get; private set; }

    /// <summary>The player needs a newer version of the game here.</summary>
    public bool WantsOtherVersion
        => ResponseCode == GameSingleton.OUT_OF_DATE || (!string.IsNullOrEmpty(CurrentOnlineVersion) && !BuildInfo.IsSameVersion(CurrentOnlineVersion));

    public string ServiceAddressProviderHost => Host().Match(ServiceAddressProviderUrl).Groups[1].Value;

    private string[] Listed { get; } = serviceAddressProviderUrl.Split('?', 2);

    /// <summary>Whether an older version may have known it by this address, in which it had filled the blanks and left out the query.</summary>
    public bool WasAt(string address)
        => Regex.IsMatch(address, $"^{Regex.Escape(BuildInfo.FormatURL(Listed[0].Replace("{version}", "\0").Replace("{build}", "\0"))).Replace("\0", "[0-9.]*")}$");

    /// <summary>Downloads what is still missing.</summary>
    public IEnumerator AsyncLoadUrls()
    {
        if (Urls == null)
        {
            yield return TextWebRequest.ReadFile(ServiceAddressProviderUrl, status => ResponseCode = status, AsyncLoadUrlsCallBack,
                timeOutSecond: TIME_OUT);
        }
        if (Urls is { CurrentVersionUrl: { Length: > 0 } address } && CurrentOnlineVersion == null)
            yield return TextWebRequest.ReadFile(address, status => ResponseCode = status == GameSingleton.OUT_OF_DATE ? status : OK, GetCurrentOnlineVersionCallBack, timeOutSecond: TIME_OUT);
    }

    public override string ToString() => Urls == null ? Name : $"{Name}:{Urls.Server!.Host} ({Urls.ServerProfile})";

    private IEnumerator AsyncLoadUrlsCallBack(string text)
    {
        try
        {
            Urls = UrlsConf.Parse(text).WithDynHost(ServiceAddressProviderHost);
        }
        catch (Exception e)
        {
            EngineLog.Error($"error with  {Name}:{e.Message}");
            ResponseCode = UNREADABLE;
        }
        yield break;
    }

    private IEnumerator GetCurrentOnlineVersionCallBack(string text)
    {
        CurrentOnlineVersion = text.Trim();
        yield break;
    }

    [GeneratedRegex("^https?://([^:/]+)")]
    private static partial Regex Host();
}

/// <summary>
/// Opens the program's own server to its guests. Whoever reads their cards owns them anyway, so nothing else has to be remembered. No
/// record, since it must not stand in a log.
/// </summary>
/// <param name="value">Takes the place of any guest's password in this run.</param>
/// <param name="findGuest">The login and the name of the guest with this login, or else of the one who played here last; null for nobody.</param>
/// <param name="findForgetful">The same of whoever may get a new password under this name, be it an account or a guest who is no longer known.</param>
/// <param name="trySetPassword">Gives it to the one with this login; false when it can't be kept.</param>
/// <param name="leave">From then on nobody has played here last.</param>
public sealed class HomeKey(string value, Func<string, (string Login, string Name)?> findGuest, Func<string, (string Login, string Name)?> findForgetful,
    Func<string, string, bool> trySetPassword, Action leave)
{
    public string Value => value;

    public (string Login, string Name)? FindGuest(string login) => findGuest(login);

    public (string Login, string Name)? FindForgetful(string name) => findForgetful(name);

    public bool TrySetPassword(string login, string password) => trySetPassword(login, password);

    public void Leave() => leave();
}

/// <summary>The servers that ship with the program, in "servers.conf".</summary>
public static class ServerList
{
    private const string FILE = "servers.conf";

    /// <summary>Servers named when the program was started; they stand in for the file's.</summary>
    public static IReadOnlyList<ServerInfo> Given { get; set; } = [];

    /// <summary>Whether the program came with a list.</summary>
    public static bool IsShipped => Text != null;

    // An older pack, over which this one was unpacked, may have left its own.
    private static string? Text => new PackedFiles(Content.Folder).Has(Path.Combine(Content.StreamingFolder, FILE)) ? Content.StreamingText(FILE) : null;

    /// <summary>Calls back with the servers; not at all when the file is missing.</summary>
    public static IEnumerator ReadFromConfigFile(Action<IReadOnlyList<ServerInfo>> callback)
    {
        if (Given.Count > 0)
            callback(Given);
        else if (Text is { } text)
            callback(FromProperties(text));
        else
            EngineLog.Error("The list of servers is missing.");
        yield break;
    }

    /// <summary>One server a line.</summary>
    public static IReadOnlyList<ServerInfo> FromProperties(string text)
        => [.. text.Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries).Select(Parse).OfType<ServerInfo>()];

    /// <summary>The name ends at the first colon; nothing is trimmed.</summary>
    public static ServerInfo? Parse(string line)
    {
        int colon = line.IndexOf(':');
        if (colon >= 0)
            return new(line[..colon], line[(colon + 1)..]);
        EngineLog.Error($"This is no server: {line}");
        return null;
    }
}
