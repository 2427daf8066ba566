using Corvane.Http;

namespace Com.Corvane.Velor.Client.Corvane.Client;

internal enum Authentication { None, Basic, Key }

/// <summary>A field whose value goes out as JSON, and not at all when there is none.</summary>
internal sealed record JsonField(object? Value);

internal readonly record struct Parameter(string Name, object? Value);

/// <summary>One call before it is built; the parameters stand in the order of the wire.</summary>
internal sealed record Operation(string Name, string Path, bool IsPost, Authentication Authentication, Parameter[] Parameters);

/// <summary>What every operation of every endpoint class does.</summary>
internal static class CallRecipe
{
    private static readonly string[] s_form = ["application/x-www-form-urlencoded"], s_accepted = ["application/json", "application/problem+json"];

    public static ApiResponse<T> Send<T>(IApiAccessor api, Operation operation, JsonReader<T>? read)
    {
        var client = api.Configuration.ApiClient;
        var (query, form, headers, type) = Build(api.Configuration, operation);
        var method = operation.IsPost ? HttpMethod.Post : HttpMethod.Get;
        var answer = client.CallApi(operation.Path, method, query, null, headers, form, NoFiles, NoSegments, type);
        return Finish(api, client, operation.Name, answer, read);
    }

    /// <summary>Never throws at the call: every failure is the task's. Resumes on the caller's thread, as the game expects.</summary>
    public static async Task<ApiResponse<T>> SendAsync<T>(IApiAccessor api, Operation operation, JsonReader<T>? read, CancellationToken stop)
    {
        var client = api.Configuration.ApiClient;
        var (query, form, headers, type) = Build(api.Configuration, operation);
        var method = operation.IsPost ? HttpMethod.Post : HttpMethod.Get;
        var answer = await client.CallApiAsync(operation.Path, method, query, null, headers, form, NoFiles, NoSegments, type, stop);
        return Finish(api, client, operation.Name, answer, read);
    }

    public static ExceptionFactory? Single(ExceptionFactory? factory) => factory is { HasSingleTarget: false }
        ? throw new InvalidOperationException("Multicast delegate for ExceptionFactory is unsupported.")
        : factory;

    private static Dictionary<string, FileParameter> NoFiles => [];
    private static Dictionary<string, string> NoSegments => [];

    private static (List<Pair> Query, Dictionary<string, string?> Form, Dictionary<string, string> Headers, string Type) Build(
        Configuration settings, Operation operation)
    {
        var client = settings.ApiClient;
        var headers = new Dictionary<string, string>(settings.DefaultHeader);
        string type = ApiClient.SelectHeaderContentType(operation.IsPost && operation.Parameters.Length > 0 ? s_form : []);
        if (ApiClient.SelectHeaderAccept(s_accepted) is { } accept)
            headers.Add("Accept", accept); // a default header of this name is refused, not replaced
        var query = new List<Pair>();
        var form = new Dictionary<string, string?>();
        foreach (var (name, value) in operation.Parameters)
        {
            if (operation.IsPost)
                form.Add(name, value is JsonField json ? ApiClient.Serialize(json.Value) : client.ParameterToString(value));
            else
                query.AddRange(client.ParameterToKeyValuePairs("multi", name, value));
        }
        Authenticate(settings, operation.Authentication, headers);
        return (query, form, headers, type);
    }

    private static void Authenticate(Configuration settings, Authentication kind, Dictionary<string, string> headers)
    {
        if (kind == Authentication.Key && settings.GetApiKeyWithPrefix("APIKEY") is { Length: > 0 } key)
            headers["APIKEY"] = key;
        if (kind == Authentication.Basic && !(string.IsNullOrEmpty(settings.Username) && string.IsNullOrEmpty(settings.Password)))
            headers["Authorization"] = "Basic " + ApiClient.Base64Encode($"{settings.Username}:{settings.Password}");
    }

    private static ApiResponse<T> Finish<T>(IApiAccessor api, ApiClient client, string name, HttpAnswer answer, JsonReader<T>? read)
    {
        if (api.ExceptionFactory?.Invoke(name, answer) is { } refusal)
            throw refusal;
        // Where no record is read, a page that only tells where the service has moved would pass for a success.
        if (api.ExceptionFactory != null && read == null && answer.Status is >= 300 and < 400)
            throw new ApiException((int)answer.Status, $"Error calling {name}: {answer.Text}", answer.Text);
        var headers = answer.Headers.Names.ToDictionary(static n => n, n => answer.Headers[n] ?? "", StringComparer.OrdinalIgnoreCase);
        // Operations without a result leave the body unread.
        return new((int)answer.Status, headers, typeof(T) == typeof(object) ? default : client.Deserialize(answer, read));
    }
}
