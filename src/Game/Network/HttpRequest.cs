using System.Text.Json;
using Corvane.Http;

namespace Corvane.ZEP.Network;

/// <summary>One call to a web server, run as a routine by its owner. The subclass says what is asked and reads the answer.</summary>
public abstract class HttpRequest
{
    protected static readonly JsonSerializerOptions JSON_SETTINGS = new() { Converters = { new JsonCurrencyConverter() } };

    /// <summary>There when the call is over; its status is 0 when nobody answered.</summary>
    protected HttpAnswer? HttpResponse { get; private set; }

    public bool HasError => HttpResponse is not { Status: > 0 and < 300 };

    public IEnumerator Execute()
    {
        string url = GetUrl();
        var fields = GetPostFields();
        var headers = new Dictionary<string, string>(GetHeader() ?? []) { ["Accept-Encoding"] = "gzip" };
        EngineLog.Info(Describe(url, fields, headers));
        var sending = Http.Http.Send(new()
        {
            Address = url,
            Agent = "Tessark-client/" + BuildInfo.Version,
            Form = fields?.Select(f => new Pair(f.Key, f.Value)).ToList(),
            Headers = [.. headers.Select(h => new Pair(h.Key, h.Value))],
            Once = fields != null,
        });
        yield return sending;
        HttpResponse = sending.Result;
        if (HttpResponse.Status > 0)
            EngineLog.Info($"[HttpRequest] {HttpResponse.Status}");
        else
            EngineLog.Warning($"[HttpRequest] null response : {HttpResponse.Error}");
        ProcessResult();
        yield return null;
    }

    protected abstract string GetUrl();

    protected abstract Dictionary<string, string>? GetHeader();

    /// <summary>With fields, even none, the call is a POST.</summary>
    protected abstract Dictionary<string, string>? GetPostFields();

    /// <summary>Called once, also when nobody answered.</summary>
    protected abstract void ProcessResult();

    /// <summary>Null when the text is no such thing.</summary>
    protected static T? DeserializeResponse<T>(string text)
    {
        try
        {
            return JsonSerializer.Deserialize<T>(text, JSON_SETTINGS);
        }
        catch (JsonException e)
        {
            EngineLog.Error($"[VelorRequest] DeserializeVelorResponse parsing error: {e.Message}");
            return default;
        }
    }

    /// <summary>For the log: without passwords, the values of headers, and the address's query, which may hold a key.</summary>
    internal static string Describe(string url, Dictionary<string, string>? fields, Dictionary<string, string> headers)
    {
        string post = fields == null ? "" : " post :" + string.Join(", ", fields.Select(f => $"{f.Key}={(IsSecret(f.Key) ? "****" : f.Value)}"));
        return $"[HttpRequest] Execute Request : url={url.Split('?')[0]}{post} header :{string.Join(", ", headers.Keys)}";

        static bool IsSecret(string name) => name.Contains("pass", StringComparison.OrdinalIgnoreCase);
    }
}
