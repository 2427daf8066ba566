using System.Net;
using System.Net.Http.Headers;
using System.Text;

namespace Corvane.Http;

/// <summary>Sends calls. Neither addresses nor headers nor bodies are ever logged.</summary>
public static class Http
{
    private static readonly HttpClient s_direct = Client(redirects: false), s_following = Client(redirects: true);

    /// <summary>Always answers; only the caller's own cancellation throws.</summary>
    public static async Task<HttpAnswer> Send(HttpCall c, CancellationToken stop = default)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        if (c.Timeout > TimeSpan.Zero)
            limit.CancelAfter(c.Timeout);
        try
        {
            using var request = Request(c);
            using var response = await ClientFor(c).SendAsync(request, limit.Token).ConfigureAwait(false);
            byte[] body = await response.Content.ReadAsByteArrayAsync(limit.Token).ConfigureAwait(false);
            return new() { Status = (long)response.StatusCode, Bytes = body, Text = TextOf(response, body), Headers = HeadersOf(response) };
        }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested)
        {
            return new() { Error = "The server did not answer in time." };
        }
        catch (Exception e) when (e is HttpRequestException or IOException or UriFormatException or FormatException or InvalidOperationException)
        {
            return new() { Error = e.Message };
        }
    }

    /// <summary>Starts a call that is watched while it runs.</summary>
    public static HttpDownload Begin(HttpCall c) => new(c);

    internal static HttpClient ClientFor(HttpCall c) => c.Redirects ? s_following : s_direct;

    internal static HttpRequestMessage Request(HttpCall c)
    {
        var request = new HttpRequestMessage(c.Form == null ? HttpMethod.Get : HttpMethod.Post, c.Address + Query(c));
        if (c.Form != null)
            request.Content = new StringContent(Encode(c.Form.Where(f => f.Value != null)), new MediaTypeHeaderValue("application/x-www-form-urlencoded"));
        if (!string.IsNullOrEmpty(c.Agent))
            request.Headers.TryAddWithoutValidation("User-Agent", c.Agent);
        foreach (var (name, value) in c.Headers ?? [])
            request.Headers.TryAddWithoutValidation(name, value);
        return request;
    }

    internal static Headers HeadersOf(HttpResponseMessage response)
    {
        var headers = new Headers();
        foreach (var (name, values) in response.Headers.NonValidated.Concat(response.Content.Headers.NonValidated))
        {
            foreach (string value in values)
                headers.Add(name, value);
        }
        return headers;
    }

    internal static string TextOf(HttpResponseMessage response, byte[] body)
    {
        var encoding = Encoding.UTF8;
        try
        {
            if (response.Content.Headers.ContentType?.CharSet is { Length: > 0 } name)
                encoding = Encoding.GetEncoding(name.Trim('"'));
        }
        catch (ArgumentException)
        {
            // An unknown name: UTF-8 is the best guess.
        }
        return new StreamReader(new MemoryStream(body), encoding).ReadToEnd(); // skips a byte-order mark
    }

    private static string Query(HttpCall c)
    {
        if (c.Query is not { Count: > 0 })
            return "";
        return (c.Address.Contains('?') ? "&" : "?") + Encode(c.Query);
    }

    private static string Encode(IEnumerable<Pair> pairs)
        => string.Join("&", pairs.Select(static p => $"{Uri.EscapeDataString(p.Name)}={Uri.EscapeDataString(p.Value ?? "")}"));

    private static HttpClient Client(bool redirects) => new(new SocketsHttpHandler
    {
        AllowAutoRedirect = redirects,
        AutomaticDecompression = DecompressionMethods.All,
        PooledConnectionLifetime = TimeSpan.FromMinutes(5), // so that a server that moves is found again
        UseCookies = false,
    })
    { Timeout = Timeout.InfiniteTimeSpan };
}
