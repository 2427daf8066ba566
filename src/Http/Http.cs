using System.Collections.Concurrent;
using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Text;

namespace Corvane.Http;

/// <summary>Sends calls. Neither addresses nor headers nor bodies are ever logged.</summary>
public static class Http
{
    private static readonly HttpClient s_direct = Client(), s_following = Client(redirects: true), s_alone = Client(reuse: false);

    // With their addresses.
    private static readonly ConcurrentDictionary<Task, string> s_running = [];

    /// <summary>Whether somebody waits for an answer from an address that begins like this.</summary>
    public static bool IsCalling(string address) => s_running.Any(c => c.Value.StartsWith(address, StringComparison.Ordinal));

    /// <summary>Always answers; only the caller's own cancellation throws.</summary>
    public static Task<HttpAnswer> Send(HttpCall c, CancellationToken stop = default)
    {
        var done = new TaskCompletionSource<HttpAnswer>();
        _ = Follow(Call(c, stop), c, done.SetFromTask);
        return done.Task;
    }

    /// <summary>Starts a call that is watched while it runs.</summary>
    public static HttpDownload Begin(HttpCall c) => new(c);

    /// <summary>A call runs until its end has been told. Nobody waits for this, tests neither.</summary>
    internal static async Task Follow<T>(T call, HttpCall c, Action<T>? tell = null) where T : Task
    {
        s_running[call] = c.Address;
        await call.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        tell?.Invoke(call);
        s_running.TryRemove(call, out _);
    }

    /// <summary>Whether a call went wrong, and not the program. Addresses of other kinds, such as files, are not supported.</summary>
    internal static bool IsFailure(Exception e)
        => e is HttpRequestException or IOException or InvalidDataException or UriFormatException or FormatException or InvalidOperationException or NotSupportedException;

    /// <summary>What is wrong with a certificate stands only in the innermost error. That of others may quote the answer.</summary>
    internal static string Reason(Exception e)
        => (e is HttpRequestException { HttpRequestError: HttpRequestError.SecureConnectionError } ? e.GetBaseException() : e).Message;

    internal static HttpClient ClientFor(HttpCall c) => c.Once ? s_alone : c.Redirects ? s_following : s_direct;

    internal static HttpRequestMessage Request(HttpCall c)
    {
        var request = new HttpRequestMessage(c.Form == null && c.Body == null ? HttpMethod.Get : HttpMethod.Post, c.Address + Query(c));
        if (c.Body != null)
        {
            request.Content = new ByteArrayContent(c.Body);
            request.Content.Headers.TryAddWithoutValidation("Content-Type", c.BodyType);
        }
        else if (c.Form != null)
            request.Content = new StringContent(Encode(c.Form.Where(f => f.Value != null)), new MediaTypeHeaderValue("application/x-www-form-urlencoded"));
        else if (c.Once)
            request.Content = new ByteArrayContent([]); // without a content the platform sends a call again when the server hangs up
        if (!string.IsNullOrEmpty(c.Agent))
            request.Headers.TryAddWithoutValidation("User-Agent", OneLine(c.Agent));
        foreach (var (name, value) in c.Headers ?? [])
            request.Headers.TryAddWithoutValidation(name, OneLine(value));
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

    /// <summary>A line break would begin another header; the client itself lets it pass.</summary>
    private static string? OneLine(string? value)
        => value?.AsSpan().IndexOfAny('\r', '\n', '\0') >= 0 ? throw new FormatException("A header holds a line break.") : value;

    private static string Query(HttpCall c)
    {
        if (c.Query is not { Count: > 0 })
            return "";
        return (c.Address.Contains('?') ? "&" : "?") + Encode(c.Query);
    }

    private static string Encode(IEnumerable<Pair> pairs)
        => string.Join("&", pairs.Select(static p => $"{Uri.EscapeDataString(p.Name)}={Uri.EscapeDataString(p.Value ?? "")}"));

    private static async Task<HttpAnswer> Call(HttpCall c, CancellationToken stop)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        try
        {
            return await Receive(c, limit).ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested)
        {
            return new() { Error = "The server did not answer in time." };
        }
        catch (Exception e) when (IsFailure(e))
        {
            return new() { Error = Reason(e) };
        }
    }

    /// <param name="c">The call.</param>
    /// <param name="stop">Ends the call, also when it stands still for too long.</param>
    /// <param name="tell">Told how many bytes of the body have come.</param>
    internal static async Task<HttpAnswer> Receive(HttpCall c, CancellationTokenSource stop, Action<int>? tell = null)
    {
        GoOn();
        using var request = Request(c);
        using var response = await ClientFor(c).SendAsync(request, HttpCompletionOption.ResponseHeadersRead, stop.Token).ConfigureAwait(false);
        using var from = await response.Content.ReadAsStreamAsync(stop.Token).ConfigureAwait(false);
        var body = new MemoryStream();
        byte[] buffer = new byte[16384];
        for (int read; (read = await from.ReadAsync(buffer, stop.Token).ConfigureAwait(false)) > 0; GoOn())
        {
            if (body.Length + read > c.LongestAnswer)
                throw new InvalidDataException("The answer is too long.");
            body.Write(buffer, 0, read);
            tell?.Invoke(read);
        }
        byte[] bytes = body.ToArray();
        return new() { Status = (long)response.StatusCode, Bytes = bytes, Text = TextOf(response, bytes), Headers = HeadersOf(response) };

        void GoOn()
        {
            if (c.Timeout > TimeSpan.Zero)
                stop.CancelAfter(c.Timeout);
        }
    }

    private static HttpClient Client(bool redirects = false, bool reuse = true) => new(new SocketsHttpHandler
    {
        AllowAutoRedirect = redirects,
        AutomaticDecompression = DecompressionMethods.All,
        PooledConnectionLifetime = TimeSpan.FromMinutes(reuse ? 5 : 0), // so that a server that moves is found again
        UseCookies = false,
        Proxy = new OutwardProxy(),
        ConnectCallback = static (to, stop) => Connect(to.DnsEndPoint.Host, to.DnsEndPoint.Port, stop),
    })
    { Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>IPv4 first: where IPv6 is set up but leads nowhere, its silence would take all the time there is.</summary>
    private static async ValueTask<Stream> Connect(string host, int port, CancellationToken stop)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            var addresses = await Dns.GetHostAddressesAsync(host, stop).ConfigureAwait(false);
            await socket.ConnectAsync([.. addresses.OrderBy(static a => a.AddressFamily)], port, stop).ConfigureAwait(false);
            return new NetworkStream(socket, ownsSocket: true);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
