/*
 * Runs the client's API classes against a WebApiService held in the same process, over real
 * connections. A test steers the service through Misbehave, Delay, News, Articles or Redeem, makes
 * calls through m_settings, then checks the result, the exception or the HttpCall that the
 * intercept hook left in m_sent. The broad tests find the operations by reflection through
 * Operations and fill their arguments from Samples. xUnit builds a new instance per test, so the
 * service, accounts and settings changed by one test don't reach the next.
 */
using System.Reflection;
using Com.Corvane.Velor.Client.Corvane.Api;
using Com.Corvane.Velor.Client.Corvane.Client;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.Http;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.WebApi;

namespace WebApiTests;

public sealed class CallTests : IDisposable
{
    /// <summary>
    /// Shared with the service, so a test can check here what a call really did to the accounts.
    /// </summary>
    private readonly AccountStore m_accounts = new(null);
    private readonly WebApiService m_service;
    private readonly Configuration m_settings;
    /// <summary>
    /// The latest call, stored by the hook before it is sent; null until a call gets that far,
    /// which lets a test prove that nothing went out.
    /// </summary>
    private HttpCall? m_sent;

    public CallTests()
    {
        m_service = new(m_accounts);
        // The password is outside ASCII so that the encoding of the Basic credentials shows in the
        // header.
        m_settings = new() { BasePath = m_service.Address + "json/Corvane/v5", Username = "u", Password = "é" };
        // A token of a real guest account, since the service answers 401 when a call that needs
        // the key comes without one.
        m_settings.AddApiKey("APIKEY", m_accounts.IssueToken(m_accounts.CreateGuest("en", null).Account.Id));
        m_settings.ApiClient.OnInterceptRequest = (_, call) => m_sent = call;
    }

    public void Dispose() => m_service.Dispose();

    /// <summary>
    /// Makes eight calls per operation: four method forms, each with the optional arguments filled
    /// and left out.
    /// </summary>
    [Fact]
    public async Task Every_operation_goes_out_as_the_service_expects()
    {
        int operations = 0;
        foreach (var (api, name) in Operations())
        {
            operations++;
            // GetById, for example, must also exist as GetByIdWithHttpInfo, GetByIdAsync and
            // GetByIdWithHttpInfoAsync; a form that is missing fails the test.
            foreach (string form in new[] { "", "WithHttpInfo", "Async", "WithHttpInfoAsync" })
            {
                foreach (bool full in new[] { true, false })
                    await Call(api, api.GetType().GetMethod(name + form)!, full);
            }
        }
        // Operations passes over a method without its WithHttpInfoAsync form, so the count is held
        // against the schema to notice one that was skipped.
        Assert.Equal(Samples.Schema.Apis.Sum(static a => a.Operations.Count), operations);
    }

    /// <summary>The server may have done its work before it died, and a second call would buy again.</summary>
    [Fact]
    public async Task Every_call_arrives_once_whatever_becomes_of_its_connection()
    {
        // The service may run Misbehave on another thread, hence the interlocked increment of
        // arrived.
        int arrived = 0, called = 0;
        m_service.Misbehave = _ =>
        {
            Interlocked.Increment(ref arrived);
            return WebAnswer.Nothing;
        };
        foreach (var (api, name) in Operations())
        {
            var method = api.GetType().GetMethod(name + "WithHttpInfoAsync")!;
            // Optional parameters get null, which Invoke turns into the default for a value type
            // such as CancellationToken.
            var call = (Task)method.Invoke(api, [.. method.GetParameters().Select(static p => p.HasDefaultValue ? null : Samples.Make(p.ParameterType))])!;
            // Error code 0 means that no HTTP answer came.
            Assert.Equal(0, (await Assert.ThrowsAsync<ApiException>(() => call)).ErrorCode);
            // Both counts must rise in step: after the third operation each is 3, and a repeated
            // request would make arrived 4. The name is in the pair so that a failure tells which
            // operation it was.
            Assert.Equal((name, ++called), (name, arrived));
        }
    }

    /// <summary>
    /// Yields the plain name of each operation with an API object, which the operations of one type
    /// share. GetById qualifies because GetByIdWithHttpInfoAsync exists; GetByIdAsync doesn't, as
    /// nothing is called GetByIdAsyncWithHttpInfoAsync.
    /// </summary>
    private IEnumerable<(object Api, string Name)> Operations()
    {
        foreach (var type in Samples.Apis)
        {
            object api = Activator.CreateInstance(type, m_settings)!;
            foreach (var plain in type.GetMethods().Where(m => type.GetMethod(m.Name + "WithHttpInfoAsync") != null))
                yield return (api, plain.Name);
        }
    }

    /// <summary>
    /// Fails the test on any exception but three expected refusals, each tied to its operation by
    /// the start of the method name so that all four forms match. A synchronous form throws through
    /// Invoke, which wraps the exception, while an awaited task throws its own; the filters
    /// therefore look at InnerException first.
    /// </summary>
    private static async Task Call(object api, MethodInfo method, bool full)
    {
        // With full unset, optional parameters get null. The token is handled first, so it is the
        // default one in both cases.
        object?[] arguments = [.. method.GetParameters().Select(p => p.ParameterType == typeof(CancellationToken) ? default(CancellationToken)
            : full || !p.HasDefaultValue ? Samples.Make(p.ParameterType) : null)];
        try
        {
            // A synchronous form has finished when Invoke returns; the others hand back a task
            // that must be awaited to see their failure.
            if (method.Invoke(api, arguments) is Task task)
                await task;
        }
        catch (Exception e) when ((e.InnerException ?? e) is ApiException { ErrorCode: 404 } && method.Name.StartsWith("ConsumeByCode", StringComparison.Ordinal))
        {
            // A made-up code is refused.
        }
        catch (Exception e) when ((e.InnerException ?? e) is ApiException { ErrorCode: 602 } && method.Name.StartsWith("CreateGuest", StringComparison.Ordinal))
        {
            // So is a made-up name with blanks.
        }
        catch (Exception e) when ((e.InnerException ?? e) is ApiException { ErrorCode: 401 } && method.Name.StartsWith("CreateTokenWithPassword", StringComparison.Ordinal))
        {
            // So is a made-up login.
        }
        catch (Exception e)
        {
            Assert.Fail($"{api.GetType().Name}.{method.Name}: {(e.InnerException ?? e).Message}");
        }
    }

    [Fact]
    public async Task The_games_own_calls_work()
    {
        var accounts = new AccountApi(m_settings);
        // The WithHttpInfo form is needed here because the new password comes in a header and not
        // in the data.
        var guest = await accounts.CreateGuestWithHttpInfoAsync(17, "fr");
        Assert.Contains("[GUEST]", guest.Data!.login);
        Assert.Equal(guest.Data.id, m_accounts.Find(guest.Data.login!, guest.Headers["X-Password"])!.Id);

        var token = await accounts.CreateTokenAsync(99);
        Assert.NotNull(m_accounts.CheckToken(token!._token!));

        // Articles 1, 2, 4 and 5 are NEWS, so the second page of three holds just 5. Paging before
        // filtering would give 4 and 5.
        m_service.News = [.. Enumerable.Range(1, 5).Select(static i => new CmsArticle(type: "", templateKey: i == 3 ? "CHANGELOG" : "NEWS", id: i, name: $"n{i}", lang: "en"))];
        var news = await new CmsItemsApi(m_settings).GetAsync("NEWS", "TESSARK", "en", 2, 3);
        Assert.Equal([5], news!.Select(static n => n.id));

        // The answer keeps the order of the shop and not that of the request: c, a, x gives a,c.
        // The unknown x is left out and not counted.
        m_service.Articles = [.. new[] { "a", "b", "c" }.Select(static k => new ShopArticle(key: k, name: k, references: [], promo: [], media: [], metas: [], pricelist: [],
            flag: new(), marketingDisplay: new(new())))];
        var articles = await new ShopApi(m_settings).ArticlesListByKeyAsync(["c", "a", "x"]);
        Assert.Equal((2, "a,c"), (articles!.total_count, string.Join(",", articles.articles!.Select(static a => a.key))));

        // The delegate's false becomes a 404 for the caller.
        m_service.Redeem = static (_, code) => code == "GIFT";
        Assert.NotNull(await new VoppApi(m_settings).ConsumeByCodeAsync("GIFT", "en"));
        Assert.Equal(404, (await Assert.ThrowsAsync<ApiException>(() => new VoppApi(m_settings).ConsumeByCodeAsync("NO", "en"))).ErrorCode);

        // Comes last because the cleared key is gone for later calls too; accounts reads the same
        // settings.
        m_settings.ApiKey.Clear();
        Assert.Equal(401, (await Assert.ThrowsAsync<ApiException>(() => accounts.CreateTokenAsync(99))).ErrorCode);
    }

    [Fact]
    public void Fields_go_out_in_the_order_of_the_wire()
    {
        // Leaves out pairs with a null value but keeps empty ones, as in "location_id=".
        static string Text(IEnumerable<Pair>? pairs) => string.Join("&", pairs!.Where(static p => p.Value != null).Select(static p => $"{p.Name}={p.Value}"));
        // Fresh settings carry no credentials, so Accept is the one header left to expect.
        var settings = new Configuration { BasePath = m_settings.BasePath };
        settings.ApiClient.OnInterceptRequest = (_, call) => m_sent = call;
        // Without an ExceptionFactory a refusal isn't thrown, and the test can go on to the form.
        // The six arguments are the required ones; the three optional fields still go out, empty
        // and in their wire places between them.
        new GameApi(settings) { ExceptionFactory = null }.RequestBan(1, 2, 3, 4, 5, 6);
        Assert.Equal("game_id=1&server_id=2&author_account_id=3&author_account_character_id=&target_account_id=4&target_account_character_id=5"
            + "&location_id=&sanction_id=6&request_comment=", Text(m_sent!.Form));
        Assert.Equal("Accept", string.Join(",", m_sent.Headers!.Select(static h => h.Name)));

        var shop = new ShopApi(m_settings);
        // A list repeats its key, an empty list sends nothing, and null sends the key once with an
        // empty value.
        foreach (var (keys, query) in new (List<string>?, string)[] { (["k1", "k2"], "key=k1&key=k2"), ([], ""), (null, "key=") })
        {
            shop.ArticlesListByKey(keys!);
            Assert.Equal(query, Text(m_sent!.Query));
        }
        // In a form a list travels as one JSON array, unlike the repeated keys of a query.
        new ApiApi(m_settings).CreateApiKey("l", "p", longLifeToken: true, meta: ["a", "b"]);
        Assert.StartsWith("login=l&password=p&long_life_token=true&meta=[\"a\",\"b\"]&shop_key=&", Text(m_sent!.Form));
    }

    [Fact]
    public void Credentials_replace_default_headers()
    {
        // Single throws when a header is there twice, so this also proves that the credentials
        // replace the default and don't join it.
        string Header(string name) => m_sent!.Headers!.Single(h => h.Name == name).Value!;
        m_settings.AddDefaultHeader("Authorization", "old");
        m_settings.ApiKeyPrefix["APIKEY"] = "pre";
        m_settings.ApiKey["APIKEY"] = "key";
        new AccountApi(m_settings).IsRestricted(1);
        // This is "u:é" in UTF-8, the bytes 75 3A C3 A9; Latin-1 would give dTrp.
        Assert.Equal("Basic dTrDqQ==", Header("Authorization"));
        // Status sends the API key and no Basic credentials, so the default Authorization stays.
        // The service refuses the made-up key, but m_sent was set before that.
        Assert.Throws<ApiException>(() => new AccountApi(m_settings).Status());
        Assert.Equal(("old", "pre key"), (Header("Authorization"), Header("APIKEY")));
    }

    /// <summary>
    /// The columns are a label, the service's answer, the expected error code, the error content
    /// and the start of the message. Code 200 stands for a call that doesn't throw, whatever the
    /// HTTP status, and "*" for content equal to the rest of the message. The redirect isn't
    /// followed: its own body {} is read as the record.
    /// </summary>
    public static TheoryData<string, WebAnswer, int, string?, string> Faults => new()
    {
        { "refused", new(404, "{}"), 404, "{}", "Error calling GetById: {}" },
        { "own status", new(602, """{"key":"k","text":"t"}"""), 602, """{"key":"k","text":"t"}""", """Error calling GetById: {"key":"k","text":"t"}""" },
        { "refused without a body", new(500), 500, "", "Error calling GetById: " },
        { "broken", new(200, "{\"id\":"), 500, null, "" },
        { "null for a number", new(200, "{\"id\":null,\"highlighted\":null}"), 200, null, "" },
        { "redirect", new(302, "{}", ("Location", "http://127.0.0.1:1/")), 200, null, "" },
        { "empty", new(204), 200, null, "" },
        { "silent", WebAnswer.Nothing, 0, "*", "Error calling GetById: " },
        { "rubbish", WebAnswer.Rubbish, 0, "*", "Error calling GetById: " },
    };

    [Theory]
    [MemberData(nameof(Faults))]
    public async Task Every_fault_ends_as_stated(string name, WebAnswer answer, int code, string? content, string message)
    {
        Assert.NotEmpty(name);
        m_service.Misbehave = _ => answer;
        var api = new CmsItemsApi(m_settings);
        if (code == 200)
        {
            // An empty body gives null; any other body in these rows gives a record, even one
            // whose number is null.
            Assert.Equal(answer.Body == "", await api.GetByIdAsync("s", "en", 1) == null);
            return;
        }
        // Task.Run turns the throw of the blocking form into a failed task, so one assertion
        // serves both forms.
        foreach (var call in new Func<Task>[] { () => api.GetByIdAsync("s", "en", 1), () => Task.Run(() => api.GetById("s", "en", 1)) })
        {
            var failure = await Assert.ThrowsAsync<ApiException>(call);
            Assert.Equal(code, failure.ErrorCode);
            Assert.StartsWith(message, failure.Message);
            Assert.Equal(content == "*" ? failure.Message[message.Length..] : content, failure.ErrorContent);
        }
    }

    [Fact]
    public async Task Plain_results_must_be_there_and_texts_come_as_they_are()
    {
        var api = new AccountApi(m_settings);
        // A bool has no way to say "nothing", so an empty body and null are errors, just like a
        // value of the wrong type.
        foreach (string body in new[] { "", "null", "\"yes\"" })
        {
            m_service.Misbehave = _ => new(200, body);
            Assert.Equal(500, (await Assert.ThrowsAsync<ApiException>(() => api.IsRestrictedAsync(1))).ErrorCode);
        }
        // The last body of the loop is still being served. A text result keeps its quotes because
        // it isn't read as JSON.
        Assert.Equal("\"yes\"", api.CheckPasswordStrength("x"));
        // An operation without a result ignores its body, and headers that differ in case alone
        // are joined in order of arrival.
        m_service.Misbehave = _ => new(200, "no JSON", ("X-A", "1"), ("X-a", "2"));
        var nothing = await api.DeleteGuestWithHttpInfoAsync(1);
        Assert.Equal((200, "1,2", null), (nothing.StatusCode, nothing.Headers["X-A"], nothing.Data));
        m_service.Misbehave = _ => new(301, "moved", ("Location", "http://127.0.0.1:1/"));
        Assert.Equal(301, (await Assert.ThrowsAsync<ApiException>(() => api.DeleteGuestAsync(1))).ErrorCode);
        Assert.Equal(301, Assert.Throws<ApiException>(() => api.CheckPasswordStrength("x")).ErrorCode);
    }

    [Fact]
    public async Task Calls_end_in_time_or_when_cancelled()
    {
        m_service.Delay = TimeSpan.FromSeconds(30);
        // Far below the service's delay, so the time limit ends both calls with code 0.
        m_settings.Timeout = 200;
        var api = new CmsItemsApi(m_settings);
        Assert.Equal(0, (await Assert.ThrowsAsync<ApiException>(() => api.GetAsync("", "", ""))).ErrorCode);
        Assert.Equal(0, Assert.Throws<ApiException>(() => api.Get("", "", "")).ErrorCode);
        // Raised so that the token, and not the time limit, ends the next call. The factory would
        // throw another exception type if the cancelled call were judged.
        m_settings.Timeout = 100000;
        api.ExceptionFactory = static (_, _) => throw new InvalidOperationException("A cancelled call is not judged.");
        using var stop = new CancellationTokenSource(100);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => api.GetAsync("", "", "", cancellationToken: stop.Token));
    }

    [Fact]
    public async Task What_is_set_wrong_fails_the_task_and_not_the_call()
    {
        var api = new CmsItemsApi(m_settings);
        // The property already holds a default factory, so += makes a delegate of two. That is
        // noticed when the answer is judged, after the request went out.
        api.ExceptionFactory += static (_, _) => null;
        // Called outside the assertion on purpose: an exception thrown here, and not through the
        // task, would fail the test.
        var combined = api.GetAsync("", "", "");
        Assert.Equal("Multicast delegate for ExceptionFactory is unsupported.", (await Assert.ThrowsAsync<InvalidOperationException>(() => combined)).Message);
        Assert.NotNull(m_sent);
        // Reset so that the null check at the end proves that the second call stopped before it
        // was sent.
        m_sent = null;
        // Clashes with the Accept header that the call sets itself.
        m_settings.AddDefaultHeader("Accept", "text/html");
        var refused = api.GetWithHttpInfoAsync("", "", "");
        await Assert.ThrowsAsync<ArgumentException>(() => refused);
        Assert.Null(m_sent);
    }

    [Fact]
    public void One_thread_can_block_and_wait()
    {
        var before = SynchronizationContext.Current;
        var main = new QueueContext();
        try
        {
            SynchronizationContext.SetSynchronizationContext(main);
            var api = new CmsItemsApi(m_settings);
            // Nobody empties the queue while Get blocks, so a continuation posted to this context
            // would hang the thread for good.
            Assert.Empty(api.Get("", "", "")!);
            int judged = 0;
            api.ExceptionFactory = (_, _) =>
            {
                judged = Environment.CurrentManagedThreadId;
                return null;
            };
            var later = api.GetAsync("", "", "");
            // Here the continuations do come back to the queue, and the factory must therefore run
            // on this thread.
            main.RunUntil(later);
            Assert.Equal(Environment.CurrentManagedThreadId, judged);
        }
        finally
        {
            SynchronizationContext.SetSynchronizationContext(before);
        }
    }

    private sealed class QueueContext : SynchronizationContext
    {
        /// <summary>
        /// Filled from whichever thread finishes the work and emptied by the one in RunUntil.
        /// </summary>
        private readonly System.Collections.Concurrent.BlockingCollection<Action> m_queue = [];

        public override void Post(SendOrPostCallback d, object? state) => m_queue.Add(() => d(state));

        /// <summary>
        /// Runs posted actions on the calling thread until the task is complete. The last step of
        /// the task must come through the queue, or the loop waits for an action that never
        /// arrives.
        /// </summary>
        public void RunUntil(Task task)
        {
            while (!task.IsCompleted)
            {
                // Ten seconds without an action fail the test instead of hanging it.
                Assert.True(m_queue.TryTake(out var action, 10000));
                action();
            }
        }
    }
}
