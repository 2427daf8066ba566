/*
 * Runs Http.Send and Http.Begin against a loopback server that replays scripted bytes, so that
 * slow, cut or malformed answers can be produced at will. A test starts a FixedServer, calls its
 * Address, then checks the answer or reads Asked for the raw request. Failures are expected as an
 * answer with status 0 and an Error text, while cancellation by the caller throws.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Corvane.Http;

namespace HttpTests;

/// <summary>Answers each connection with fixed bytes, and keeps what it was asked.</summary>
internal sealed class FixedServer : IDisposable
{
    /// <summary>
    /// Port 0 lets the system pick a free one, so several servers can run side by side. The number
    /// is known only after Start, which the constructor calls before anyone can read Address.
    /// </summary>
    private readonly TcpListener m_listener = new(IPAddress.Loopback, 0);

    /// <param name="answer">All that it says.</param>
    /// <param name="delay">Milliseconds before that.</param>
    /// <param name="pauses">The same before each of the last bytes, of which there are as many.</param>
    public FixedServer(string answer, int delay = 0, params int[] pauses)
    {
        m_listener.Start();
        // Not awaited, because the loop has no end of its own: it stops when Dispose makes the
        // pending accept throw.
        _ = Serve(answer, delay, pauses);
    }

    public string Address => $"http://{m_listener.LocalEndpoint}/path";
    public string Asked { get; private set; } = "";

    public void Dispose() => m_listener.Dispose();

    private async Task Serve(string answer, int delay, int[] pauses)
    {
        while (true)
        {
            using var client = await m_listener.AcceptTcpClientAsync();
            var stream = client.GetStream();
            byte[] buffer = new byte[65536];
            // Cleared for each connection, so a test that makes two calls sees only the last
            // request.
            Asked = "";
            // The first read waits for data. The short delay before DataAvailable is looked at
            // gives a body sent apart from its headers time to arrive; without it Asked could end
            // at the headers.
            do
            {
                Asked += Encoding.UTF8.GetString(buffer, 0, await stream.ReadAsync(buffer));
                await Task.Delay(20);
            }
            while (stream.DataAvailable);
            await Task.Delay(delay);
            byte[] bytes = Encoding.Latin1.GetBytes(answer);
            // All but the last bytes go out at once, then one byte after each pause. With "snail"
            // and five pauses the headers leave immediately and the letters follow singly.
            await stream.WriteAsync(bytes.AsMemory(0, bytes.Length - pauses.Length));
            foreach (var (i, pause) in pauses.Index())
            {
                await Task.Delay(pause);
                await stream.WriteAsync(bytes.AsMemory(bytes.Length - pauses.Length + i, 1));
            }
        }
    }
}

public class SendingTests
{
    private const string OK = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\nx-password: a\r\nX-Password: b\r\n\r\nhi";

    /// <summary>A proxy elsewhere would ask itself for what this machine serves.</summary>
    [Fact]
    public async Task Only_calls_that_leave_the_machine_take_the_systems_proxy()
    {
        using FixedServer proxy = new("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nproxy"), own = new(OK);
        // The default proxy belongs to the whole process, so it is put back in the finally block
        // even when an assertion fails.
        var before = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy(proxy.Address);
        try
        {
            Assert.Equal("hi", (await Http.Send(new() { Address = own.Address })).Text);
            // Names under .invalid never resolve, so this answer can only have come through the
            // proxy.
            Assert.Equal("proxy", (await Http.Send(new() { Address = "http://elsewhere.invalid/page" })).Text);
        }
        finally
        {
            HttpClient.DefaultProxy = before;
        }
        Assert.StartsWith("GET http://elsewhere.invalid/page ", proxy.Asked);
    }

    [Fact]
    public async Task Query_and_form_go_out_in_order()
    {
        using var server = new FixedServer(OK);
        var answer = await Http.Send(new()
        {
            Address = server.Address,
            Agent = "test/1",
            Query = [new("b", "ü &"), new("a", null)],
            Form = [new("z", "1+1"), new("gone", null), new("empty", "")],
            Headers = [new("APIKEY", "k")],
        });
        // Headers are found whatever their case, and the two that differ only in case are joined
        // as "a,b".
        Assert.Equal((200, "hi", "a,b"), (answer.Status, answer.Text, answer.Headers["X-PASSWORD"]));
        // A null value in the query stays as "a=", while in the form below a null drops the field
        // and only an empty string keeps it.
        Assert.StartsWith("POST /path?b=%C3%BC%20%26&a= HTTP/1.1\r\n", server.Asked);
        Assert.Contains("User-Agent: test/1\r\n", server.Asked);
        Assert.Contains("APIKEY: k\r\n", server.Asked);
        Assert.EndsWith("\r\n\r\nz=1%2B1&empty=", server.Asked);
    }

    [Fact]
    public async Task A_body_takes_the_place_of_the_form()
    {
        using var server = new FixedServer(OK);
        await Http.Send(new() { Address = server.Address, Form = [new("a", "1")], Body = "{}"u8.ToArray(), BodyType = "application/json" });
        Assert.StartsWith("POST ", server.Asked);
        Assert.Contains("Content-Type: application/json\r\n", server.Asked);
        Assert.EndsWith("\r\n\r\n{}", server.Asked);
    }

    [Fact]
    public async Task A_header_cant_smuggle_in_another()
    {
        using var server = new FixedServer(OK);
        var answer = await Http.Send(new() { Address = server.Address, Headers = [new("APIKEY", "a\r\nX-Other: b")] });
        // Asked is still empty, which shows that the call was refused before anything was sent.
        Assert.Equal((0, "A header holds a line break.", ""), (answer.Status, answer.Error, server.Asked));
    }

    [Theory]
    [InlineData("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n", 404, false)]
    [InlineData("HTTP/1.1 302 Found\r\nLocation: http://127.0.0.1:1/\r\nContent-Length: 0\r\n\r\n", 302, false)]
    [InlineData("rubbish", 0, true)]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\ncut", 0, true)]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: 5\r\n\r\nplain", 0, true)]
    public async Task Every_end_is_an_answer(string answered, long status, bool fails)
    {
        // An error status or a redirect is a proper answer, and the redirect is not followed: port
        // 1 would have given status 0. Text that is not HTTP, 3 bytes of a promised 100, and a
        // body that is not gzip are failures.
        using var server = new FixedServer(answered);
        var answer = await Http.Send(new() { Address = server.Address });
        Assert.Equal((status, fails), (answer.Status, answer.Error != null));
        using var download = Http.Begin(new() { Address = server.Address });
        // Running has to complete normally even for a failed download, otherwise this await would
        // throw before the status is compared.
        await download.Running;
        Assert.Equal((status, fails), (download.Status, download.Error != null));
    }

    [Fact]
    public async Task What_is_wrong_with_encryption_is_told()
    {
        // The TLS handshake is answered with plain text, and the error has to name that cause
        // rather than a general failure.
        using var server = new FixedServer("no TLS at all");
        var answer = await Http.Send(new() { Address = server.Address.Replace("http:", "https:") });
        Assert.Contains("frame", answer.Error);
    }

    [Theory]
    [InlineData(2, 200)]
    [InlineData(1, 0)]
    public async Task Nothing_longer_than_asked_for_is_taken(int longest, long status)
    {
        // The body "hi" has 2 bytes, so a limit of 2 lets it pass and a limit of 1 turns the whole
        // answer into status 0.
        using var server = new FixedServer(OK);
        var call = new HttpCall { Address = server.Address, LongestAnswer = longest };
        Assert.Equal(status, (await Http.Send(call)).Status);
        using var download = Http.Begin(call);
        await download.Running;
        Assert.Equal(status, download.Status);
    }

    [Fact]
    public async Task An_answer_that_moves_may_take_longer_than_the_limit()
    {
        // Five pauses of 300 ms make 1.5 s, more than the limit of 1.2 s, but no single gap comes
        // near it. The limit therefore applies to silence and not to the whole transfer.
        using var server = new FixedServer("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nsnail", 0, 300, 300, 300, 300, 300);
        Assert.Equal("snail", (await Http.Send(new() { Address = server.Address, Timeout = TimeSpan.FromSeconds(1.2) })).Text);
    }

    [Fact]
    public async Task Silence_ends_in_time_and_only_the_callers_cancellation_throws()
    {
        using var server = new FixedServer(OK, delay: 5000);
        var answer = await Http.Send(new() { Address = server.Address, Timeout = TimeSpan.FromMilliseconds(100) });
        Assert.Equal((0, "The server did not answer in time."), (answer.Status, answer.Error));
        Assert.Equal(0, (await Http.Send(new() { Address = "no address" })).Status);
        // Fires after 100 ms, long before the server speaks at 5 s and before any timeout of the
        // call is reported as an answer.
        using var stop = new CancellationTokenSource(100);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => Http.Send(new() { Address = server.Address }, stop.Token));
    }
}
