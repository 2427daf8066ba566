using System.Collections;
using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using Corvane.Http;

namespace Com.Corvane.Velor.Client.Corvane.Client;

public delegate void OnInterceptRequestDelegate(string apiIdentifier, HttpCall request);

public delegate void OnInterceptResponseDelegate(string apiIdentifier, HttpCall request, HttpAnswer response);

/// <summary>A file to send.</summary>
public sealed record FileParameter(string Name, byte[] Content, string FileName, string? ContentType = null);

/// <summary>Where calls go and how long they may take (milliseconds).</summary>
public sealed class RestClient(Uri baseUrl)
{
    public Uri BaseUrl { get; set; } = baseUrl;
    public int Timeout { get; set; } = 100000;
}

/// <summary>Sends calls, and turns values into texts of the wire and back. It judges no status and retries nothing.</summary>
public partial class ApiClient
{
    // A few kilobytes may unpack to what fills the memory.
    private const int LONGEST_ANSWER = 32 << 20;

    public ApiClient() : this(Client.Configuration.Default) { }

    public ApiClient(IReadableConfiguration? config) : this((config ?? Client.Configuration.Default).BasePath)
        => Configuration = config ?? Client.Configuration.Default;

    public ApiClient(string basePath)
    {
        if (string.IsNullOrEmpty(basePath))
            throw new ArgumentException("basePath cannot be empty");
        RestClient = new(new(basePath, UriKind.Absolute));
        Configuration = Client.Configuration.Default;
    }

    public static string ApiIdentifier => "Corvane";

    public IReadableConfiguration Configuration { get; set; }
    public RestClient RestClient { get; set; }
    public OnInterceptRequestDelegate? OnInterceptRequest { get; set; }
    public OnInterceptResponseDelegate? OnInterceptResponse { get; set; }

    /// <summary>Form fields without a value are left out; files or a body take the place of a plain form.</summary>
    public HttpCall PrepareRequest(string path, HttpMethod method, List<Pair> queryParams, object? postBody, IDictionary<string, string> headerParams,
        IDictionary<string, string?> formParams, IDictionary<string, FileParameter> fileParams, IDictionary<string, string> pathParams, string contentType)
    {
        foreach (var (name, value) in pathParams)
            path = path.Replace($"{{{name}}}", UrlEncode(value));
        var (body, type) = fileParams.Count > 0 ? Multipart(formParams, fileParams) : (BodyOf(postBody), contentType);
        return new()
        {
            Address = RestClient.BaseUrl.AbsoluteUri.TrimEnd('/') + path,
            Agent = Configuration.UserAgent,
            Timeout = TimeSpan.FromMilliseconds(Configuration.Timeout),
            LongestAnswer = LONGEST_ANSWER,
            Query = queryParams,
            Headers = [.. headerParams.Select(static h => new Pair(h.Key, h.Value))],
            Form = method == HttpMethod.Post ? [.. formParams.Select(static f => new Pair(f.Key, f.Value))] : null,
            Body = body,
            BodyType = type,
            Once = true, // many operations that only seem to read buy or use up something
        };
    }

    /// <summary>Blocks until the answer is there.</summary>
    public HttpAnswer CallApi(string path, HttpMethod method, List<Pair> queryParams, object? postBody, IDictionary<string, string> headerParams,
        IDictionary<string, string?> formParams, IDictionary<string, FileParameter> fileParams, IDictionary<string, string> pathParams, string contentType)
    {
        var request = PrepareRequest(path, method, queryParams, postBody, headerParams, formParams, fileParams, pathParams, contentType);
        InterceptRequest(request);
        // Sending never comes back to the caller's thread, so that waiting here can't lock it up.
        var response = Http.Send(request).GetAwaiter().GetResult();
        InterceptResponse(request, response);
        return response;
    }

    /// <summary>Sends before it returns; the rest runs where the caller's thread goes on.</summary>
    public async Task<HttpAnswer> CallApiAsync(string path, HttpMethod method, List<Pair> queryParams, object? postBody, IDictionary<string, string> headerParams,
        IDictionary<string, string?> formParams, IDictionary<string, FileParameter> fileParams, IDictionary<string, string> pathParams, string contentType,
        CancellationToken cancellationToken = default)
    {
        var request = PrepareRequest(path, method, queryParams, postBody, headerParams, formParams, fileParams, pathParams, contentType);
        InterceptRequest(request);
        var response = await Http.Send(request, cancellationToken);
        InterceptResponse(request, response);
        return response;
    }

    public void InterceptRequest(HttpCall request) => OnInterceptRequest?.Invoke(ApiIdentifier, request);

    public void InterceptResponse(HttpCall request, HttpAnswer response) => OnInterceptResponse?.Invoke(ApiIdentifier, request, response);

    /// <summary>The text of a value on the wire, the same in every culture. Dates are not converted: pass universal time.</summary>
    public string ParameterToString(object? obj) => obj switch
    {
        DateTime date => date.ToString(Configuration.DateTimeFormat, CultureInfo.InvariantCulture),
        DateTimeOffset date => date.ToString(Configuration.DateTimeFormat, CultureInfo.InvariantCulture),
        bool flag => flag ? "true" : "false",
        _ when IsCollection(obj) => string.Join(",", ((IEnumerable)obj!).Cast<object?>().Select(PlainText)),
        _ => PlainText(obj),
    };

    /// <summary>A list in the format "multi" gives a pair for each element, anything else one pair.</summary>
    public List<Pair> ParameterToKeyValuePairs(string collectionFormat, string name, object? value)
        => IsCollection(value) && collectionFormat == "multi"
            ? [.. ((IEnumerable)value!).Cast<object?>().Select(v => new Pair(name, ParameterToString(v)))]
            : [new(name, ParameterToString(value))];

    public static bool IsCollection(object? value) => value is ICollection;

    /// <summary>Compact JSON; nothing for nothing.</summary>
    public static string? Serialize(object? obj)
    {
        try
        {
            return obj == null ? null : RecordJson.WriteAny(obj);
        }
        catch (Exception e) when (e is JsonException or NotSupportedException or InvalidOperationException)
        {
            throw new ApiException(500, e.Message);
        }
    }

    /// <summary>Bytes, streams and texts as they came, everything else from JSON.</summary>
    public T? Deserialize<T>(HttpAnswer response, JsonReader<T>? read = null)
    {
        if (typeof(T) == typeof(byte[]))
            return (T)(object)response.Bytes;
        if (typeof(T) == typeof(Stream))
            return (T)(object)Receive(response);
        if (typeof(T) == typeof(string))
            return (T)(object)response.Text;
        return RecordJson.Parse(response.Text, read ?? throw new ArgumentNullException(nameof(read)));
    }

    public static bool IsJsonMime(string? mime) => mime != null && (JsonMime().IsMatch(mime) || mime == "application/json-patch+json");

    public static string SelectHeaderContentType(IReadOnlyList<string> contentTypes)
        => contentTypes.Count == 0 ? "application/json" : contentTypes.FirstOrDefault(IsJsonMime) ?? contentTypes[0];

    public static string? SelectHeaderAccept(IReadOnlyList<string> accepts)
    {
        if (accepts.Count == 0)
            return null;
        return accepts.Contains("application/json", StringComparer.OrdinalIgnoreCase) ? "application/json" : string.Join(",", accepts);
    }

    public static string Base64Encode(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));

    public static string EscapeString(string str) => UrlEncode(str);

    public static string UrlEncode(string input)
    {
        ArgumentNullException.ThrowIfNull(input);
        return Uri.EscapeDataString(input);
    }

    public static FileParameter ParameterToFile(string name, Stream stream)
        => new(name, ReadAsBytes(stream), stream is FileStream file ? Path.GetFileName(file.Name) : "no_file_name_provided");

    public static byte[] ReadAsBytes(Stream inputStream)
    {
        using var bytes = new MemoryStream();
        inputStream.CopyTo(bytes);
        return bytes.ToArray();
    }

    public static string SanitizeFilename(string filename) => filename[(filename.LastIndexOfAny(['/', '\\']) + 1)..];

    private static string PlainText(object? value) => value switch
    {
        null => "",
        float number => number.ToString("G7", CultureInfo.InvariantCulture),
        IFormattable formattable => formattable.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString() ?? "",
    };

    private static byte[]? BodyOf(object? postBody) => postBody switch
    {
        null => null,
        byte[] bytes => bytes,
        string text => Encoding.UTF8.GetBytes(text),
        _ => Encoding.UTF8.GetBytes(Serialize(postBody)!),
    };

    private static (byte[] Body, string Type) Multipart(IDictionary<string, string?> fields, IDictionary<string, FileParameter> files)
    {
        using var parts = new MultipartFormDataContent();
        foreach (var (name, value) in fields.Where(static f => f.Value != null))
            parts.Add(new StringContent(value!), name);
        foreach (var file in files.Values)
        {
            var content = new ByteArrayContent(file.Content);
            if (file.ContentType != null)
                content.Headers.ContentType = new(file.ContentType);
            parts.Add(content, file.Name, file.FileName);
        }
        return (ReadAsBytes(parts.ReadAsStream()), parts.Headers.ContentType!.ToString());
    }

    /// <summary>A named file goes into a new folder of its own, so that no answer can replace a file that is there.</summary>
    private Stream Receive(HttpAnswer response)
    {
        var named = FileName().Match(response.Headers["Content-Disposition"] ?? "");
        string name = named.Success ? SanitizeFilename(named.Groups[1].Value) : "";
        if (name is "" or "." or "..")
            return new MemoryStream(response.Bytes);
        string folder = string.IsNullOrEmpty(Configuration.TempFolderPath) ? Path.GetTempPath() : Configuration.TempFolderPath;
        var own = Directory.CreateDirectory(Path.Combine(folder, Path.GetRandomFileName()));
        var file = new FileStream(Path.Combine(own.FullName, name), FileMode.CreateNew, FileAccess.ReadWrite);
        file.Write(response.Bytes);
        file.Position = 0;
        return file;
    }

    [GeneratedRegex(@"^(application/json|[^;/ \t]+/[^;/ \t]+[+]json)[ \t]*(;.*)?$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex JsonMime();

    [GeneratedRegex("""filename=['"]?([^'"\s]+)['"]?$""")]
    private static partial Regex FileName();
}
