using System.Text.Json;
using System.Text.Json.Serialization;

namespace Corvane.ZEP.Network;

public enum BuildProfile
{
    dev = 0,
    staging = 1,
    beta = 2,
    prod = 3,
}

/// <summary>Where all services of a server are found.</summary>
public sealed class UrlsConf
{
    private const string DYNAMIC_HOST = "${dyn.ip}";

    private static readonly JsonSerializerOptions s_options = new()
    {
        PropertyNameCaseInsensitive = true,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
        Converters = { new JsonStringEnumConverter() },
    };

    public string? VelorUrl { get; set; }
    public string? BundlesUrl { get; set; }
    public string? CorvaneShopUrl { get; set; }
    public string? ShopArticleUrl { get; set; }
    public string? GCSUrl { get; set; }
    public string? ManageAccountUrl { get; set; }
    public string? CreateAccountUrl { get; set; }
    public string? LostPasswordUrl { get; set; }
    public string? DownloadTessarkUrl { get; set; }

    /// <summary>Names the version that the server expects; empty for any.</summary>
    public string? CurrentVersionUrl { get; set; }
    public string? ExtraQuestUrl { get; set; }
    public string? UserActivitiesUrl { get; set; }

    [JsonIgnore]
    public BuildProfile ServerProfile => Enum.TryParse(Profile.ToString(), ignoreCase: true, out BuildProfile profile) ? profile : default;

    /// <summary>A later version may know more of them.</summary>
    [JsonPropertyName("serverProfile")]
    public JsonElement Profile { get; set; }

    /// <summary>Of a server that may be at another port tomorrow; others are known by their address.</summary>
    public string? ServerName { get; set; }
    public ServerData? Server { get; set; }
    public ChatServerData? Chat { get; set; }
    public string? CurrentEvent { get; set; }

    /// <summary>Throws for a text that is no such set, or names no game server.</summary>
    public static UrlsConf Parse(string json)
    {
        var urls = JsonSerializer.Deserialize<UrlsConf>(json, s_options);
        return urls?.Server?.Host == null ? throw new JsonException("The game server is missing.") : urls;
    }

    /// <summary>Fills the blanks: the host that gave out the set, and those of the build.</summary>
    public UrlsConf WithDynHost(string host)
    {
        Server!.Host = Fill(Server.Host);
        if (Chat != null)
            Chat.Host = Fill(Chat.Host);
        VelorUrl = Fill(VelorUrl);
        BundlesUrl = Fill(BundlesUrl);
        CorvaneShopUrl = Fill(CorvaneShopUrl);
        ShopArticleUrl = Fill(ShopArticleUrl);
        GCSUrl = Fill(GCSUrl);
        ManageAccountUrl = Fill(ManageAccountUrl);
        CreateAccountUrl = Fill(CreateAccountUrl);
        LostPasswordUrl = Fill(LostPasswordUrl);
        DownloadTessarkUrl = Fill(DownloadTessarkUrl);
        CurrentVersionUrl = Fill(CurrentVersionUrl);
        ExtraQuestUrl = Fill(ExtraQuestUrl);
        return this;

        string? Fill(string? url) => url == null ? null : BuildInfo.FormatURL(url.Replace(DYNAMIC_HOST, host));
    }

    public class ServerData
    {
        public string? Host { get; set; }
        public int Port { get; set; }
        public bool UseSSL { get; set; }
    }

    public sealed class ChatServerData : ServerData
    {
        /// <summary>The chat's name among the services.</summary>
        public string? ServiceName { get; set; }
        public string? ServiceVersion { get; set; }

        /// <summary>Nicknames are shown and typed with their tags.</summary>
        public bool UseNicknameWithTag { get; set; }
    }
}
