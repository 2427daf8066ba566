/*
 * Keeps the settings of the web API calls and ties them to the client object they drive. The
 * address and the timeout reach through to the client's RestClient, so changing them also changes
 * a client that exists already; headers, keys and credentials are plain values to be read. The
 * parameterless constructor creates that client as a side effect of setting the timeout, which is
 * why it sets the address first. One static instance, built by the static constructor, serves as
 * the default until it is replaced.
 */
using System.Collections.Concurrent;

namespace Com.Corvane.Velor.Client.Corvane.Client;

/// <summary>What a call reads from its settings.</summary>
public interface IReadableConfiguration
{
    string? AccessToken { get; }
    IDictionary<string, string> ApiKey { get; }
    IDictionary<string, string> ApiKeyPrefix { get; }
    string BasePath { get; }
    string DateTimeFormat { get; }
    IDictionary<string, string> DefaultHeader { get; }
    string TempFolderPath { get; }
    int Timeout { get; }
    string? UserAgent { get; }
    string? Username { get; }
    string? Password { get; }

    string? GetApiKeyWithPrefix(string apiKeyIdentifier);
}

/// <summary>What every endpoint class lets its owner replace.</summary>
public interface IApiAccessor
{
    Configuration Configuration { get; set; }
    ExceptionFactory? ExceptionFactory { get; set; }
}

/// <summary>The settings of the calls; several endpoint objects may share them, and each call reads them anew.</summary>
public class Configuration : IReadableConfiguration
{
    /// <summary>
    /// The +00:00 is literal text, not computed from the value, so the format fits universal times.
    /// </summary>
    public const string ISO8601_DATETIME_FORMAT = "yyyy-MM-dd'T'HH:mm:ss+00:00";

    private static readonly Lock s_globalConfigSync = new();
    private static Configuration s_globalConfiguration;

    /// <summary>
    /// Filled by the first read of ApiClient, which the constructor already causes; null only while
    /// BasePath is set for the first time.
    /// </summary>
    private ApiClient? m_apiClient;

    static Configuration()
    {
        DefaultExceptionFactory = ApiException.Judge;
        s_globalConfiguration = new GlobalConfiguration();
    }

    public Configuration()
    {
        // Must precede Timeout: that setter reads ApiClient, which builds the client from
        // BasePath. At this point there is no client yet, so the address is just stored.
        BasePath = "https://api.corvane.example/json/Corvane/v5";
        Timeout = 100000;
    }

    /// <summary>
    /// Copies the entries into this object's own dictionaries, so later changes to the arguments
    /// have no effect here. The chained constructor has already made a client for the built-in
    /// address; assigning BasePath then redirects that same client.
    /// </summary>
    public Configuration(IDictionary<string, string> defaultHeader, IDictionary<string, string> apiKey,
        IDictionary<string, string> apiKeyPrefix, string basePath) : this()
    {
        if (string.IsNullOrWhiteSpace(basePath))
            throw new ArgumentException("The provided basePath is invalid.", nameof(basePath));
        ArgumentNullException.ThrowIfNull(defaultHeader);
        ArgumentNullException.ThrowIfNull(apiKey);
        ArgumentNullException.ThrowIfNull(apiKeyPrefix);
        BasePath = basePath;
        foreach (var (key, value) in defaultHeader)
            AddDefaultHeader(key, value);
        foreach (var (key, value) in apiKey)
            AddApiKey(key, value);
        foreach (var (key, value) in apiKeyPrefix)
            AddApiKeyPrefix(key, value);
    }

    public static string Version => "1.0.0";
    public static ExceptionFactory DefaultExceptionFactory { get; }

    /// <summary>The settings of endpoint objects that were given none.</summary>
    public static Configuration Default
    {
        get => s_globalConfiguration;
        set
        {
            lock (s_globalConfigSync)
                s_globalConfiguration = value;
        }
    }

    /// <summary>
    /// Created on first use and then kept, so the timeout and address set through this object stay
    /// with one client.
    /// </summary>
    public virtual ApiClient ApiClient => m_apiClient ??= CreateApiClient();

    public virtual string BasePath
    {
        get;
        set
        {
            field = value;
            // Keeps an existing client in step with the setting. The address must be absolute; a
            // relative one makes the Uri constructor throw.
            if (m_apiClient != null)
                m_apiClient.RestClient.BaseUrl = new(value, UriKind.Absolute);
        }
    }

    /// <summary>Milliseconds.</summary>
    public virtual int Timeout { get => ApiClient.RestClient.Timeout; set => ApiClient.RestClient.Timeout = value; }

    /// <summary>
    /// A concurrent dictionary, because objects that share these settings may read and change them
    /// at the same time. A dictionary assigned later replaces it and brings its own rules.
    /// </summary>
    public virtual IDictionary<string, string> DefaultHeader { get; set; } = new ConcurrentDictionary<string, string>();
    public virtual string? UserAgent { get; set; } = $"web-api-client/{Version}";
    public virtual string? Username { get; set; }
    public virtual string? Password { get; set; }
    public virtual string? AccessToken { get; set; }

    /// <summary>Where received files go; ends with a separator.</summary>
    public virtual string TempFolderPath
    {
        get;
        set
        {
            if (string.IsNullOrEmpty(value))
            {
                // Null or empty means the system's temporary folder, which exists already and so
                // is not created.
                field = Path.GetTempPath();
                return;
            }
            // Creates missing parent folders too and does nothing when the folder exists; a path
            // that can't be created fails here, before the setting changes.
            Directory.CreateDirectory(value);
            // Callers can append a file name directly: "/tmp/in" is kept as "/tmp/in/", and
            // "/tmp/in/" stays as it is.
            field = value[^1] == Path.DirectorySeparatorChar ? value : value + Path.DirectorySeparatorChar;
        }
    } = Path.GetTempPath();

    public virtual string DateTimeFormat
    {
        get;
        // Null or empty restores the default format, so a reader never gets an empty one.
        set => field = string.IsNullOrEmpty(value) ? ISO8601_DATETIME_FORMAT : value;
    } = ISO8601_DATETIME_FORMAT;

    public virtual IDictionary<string, string> ApiKeyPrefix
    {
        get;
        set => field = value ?? throw new InvalidOperationException("ApiKeyPrefix collection may not be null.");
    } = new ConcurrentDictionary<string, string>();

    public virtual IDictionary<string, string> ApiKey
    {
        get;
        set => field = value ?? throw new InvalidOperationException("ApiKey collection may not be null.");
    } = new ConcurrentDictionary<string, string>();

    /// <summary>About the library and the platform; holds no setting, so no secret.</summary>
    public static string ToDebugReport() => $"""
        C# SDK (Com.Corvane.Velor.Client.Corvane) Debug Report:
            OS: {Environment.OSVersion}
            .NET Framework Version: {Environment.Version}
            Version of the API: 5
            SDK Package Version: {Version}

        """.ReplaceLineEndings("\n");

    /// <summary>
    /// Makes a new client with each call and does not store it; the ApiClient property is what
    /// keeps one.
    /// </summary>
    public ApiClient CreateApiClient() => new(BasePath) { Configuration = this };

    /// <summary>
    /// The indexer replaces the value of a known key instead of throwing, here and in the two
    /// methods below.
    /// </summary>
    public void AddDefaultHeader(string key, string value) => DefaultHeader[key] = value;

    public void AddApiKey(string key, string value) => ApiKey[key] = value;

    public void AddApiKeyPrefix(string key, string value) => ApiKeyPrefix[key] = value;

    /// <summary>
    /// A prefix is put before the key with a space: prefix "Token" and key "k1" give "Token k1".
    /// Without a prefix the key comes back alone, and null when neither is known.
    /// </summary>
    public virtual string? GetApiKeyWithPrefix(string apiKeyIdentifier)
    {
        ApiKey.TryGetValue(apiKeyIdentifier, out string? key);
        return ApiKeyPrefix.TryGetValue(apiKeyIdentifier, out string? prefix) ? $"{prefix} {key}" : key;
    }
}

/// <summary>The settings that the whole process shares at first.</summary>
public class GlobalConfiguration : Configuration;
