using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.Logging;
using Corvane.ZEP.LocalServer.Accounts;
using WebApiGenerator;
using Account = Com.Corvane.Velor.Client.Corvane.Model.Account;
using KeptAccount = Corvane.ZEP.LocalServer.Accounts.Account;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>An answer of the web API. Raw bytes go out in place of everything else; none at all close the connection.</summary>
public sealed record WebAnswer(int Status, string Body = "", params (string Name, string Value)[] Headers)
{
    /// <summary>Closes the connection without a word.</summary>
    public static WebAnswer Nothing { get; } = new(0) { Raw = [] };

    /// <summary>No HTTP at all.</summary>
    public static WebAnswer Rubbish { get; } = new(0) { Raw = [.. "\0rubbish\r\n\r\n"u8] };

    public byte[]? Raw { get; init; }

    /// <summary>Time that passes before it.</summary>
    internal TimeSpan Delay { get; init; }

    internal byte[] ToBytes()
    {
        byte[] body = Encoding.UTF8.GetBytes(Body);
        string head = $"HTTP/1.1 {Status} -\r\nContent-Type: application/json; charset=utf-8\r\nContent-Length: {body.Length}\r\n"
            + string.Concat(Headers.Select(static h => $"{h.Name}: {h.Value}\r\n")) + "\r\n";
        return Raw ?? [.. Encoding.Latin1.GetBytes(head), .. body];
    }
}

/// <summary>
/// The web API on the loopback address. It checks every call against the schemas and answers with default values;
/// guests, tokens, news, shop articles and gift codes are real.
/// </summary>
public sealed class WebApiService : IDisposable
{
    private const string ROOT = "/json/Corvane/v5";

    /// <summary>The status of a refusal that has a text for the player.</summary>
    private const int TOLD = 602;

    // Who tries many passwords needs long; nobody else has to wait.
    private static readonly TimeSpan s_afterWrong = TimeSpan.FromSeconds(1);

    private readonly TimeProvider m_clock;
    private readonly TcpListener m_listener;
    private readonly CancellationTokenSource m_stop = new();
    private readonly CallChecker m_checker = new();
    private readonly AccountStore m_accounts;
    private readonly Dictionary<string, Func<WebCall, WebAnswer>> m_answers;
    private readonly SemaphoreSlim m_turn = new(1);

    /// <summary>Port 0 takes any that is free.</summary>
    public WebApiService(AccountStore accounts, int port = 0, TimeProvider? clock = null)
    {
        m_clock = clock ?? TimeProvider.System;
        m_accounts = accounts;
        m_answers = new()
        {
            ["/Account/CreateGuest"] = CreateGuest,
            ["/Account/CreateToken"] = call => WithAccount(call, account => Token(account)),
            ["/Account/CreateTokenWithPassword"] = call => m_accounts.Find(call["login"], call["password"]) is { } account
                ? Token(account)
                : Refuse(401, "The login or the password is wrong.") with { Delay = s_afterWrong },
            ["/Cms/Items/Get"] = GetNews,
            ["/Shop/ArticlesListByKey"] = call => WithAccount(call, _ => ListArticles(call)),
            ["/Vopp/ConsumeByCode"] = call => WithAccount(call, account => Redeem(account, call["code"])
                ? new(200, new VoppTicket([], []).ToJson())
                : Refuse(404, "This code is unknown or used up.")),
        };
        m_listener = new(IPAddress.Loopback, port);
        m_listener.Start();
        _ = Task.Run(Accept); // its steps belong to no thread of whoever starts it
    }

    /// <summary>The address that clients are told; ends with a slash.</summary>
    public string Address => $"http://{m_listener.LocalEndpoint}/";

    /// <summary>The news of all templates, newest first. Replace the list, don't change it: calls read it from other threads.</summary>
    public IReadOnlyList<CmsArticle> News { get; set; } = [];

    /// <summary>Whole answers to other paths, such as those of pictures; replaced like the news.</summary>
    public IReadOnlyDictionary<string, byte[]> Pages { get; set; } = new Dictionary<string, byte[]>();

    /// <summary>The same for those that change with the date; null for all others.</summary>
    public Func<string, byte[]?> PageOfToday { get; set; } = static _ => null;

    /// <summary>The shop's catalogue; replaced like the news.</summary>
    public IReadOnlyList<ShopArticle> Articles { get; set; } = [];

    /// <summary>Gives an account what a gift code holds; false refuses the code. Called from several threads.</summary>
    public Func<KeptAccount, string, bool> Redeem { get; set; } = static (_, _) => false;

    /// <summary>Asked with the path of each call, such as "/Cms/Items/Get". An answer goes out in place of the right one: faults can be tried.</summary>
    public Func<string, WebAnswer?> Misbehave { get; set; } = static _ => null;

    /// <summary>Time that passes before each answer.</summary>
    public TimeSpan Delay { get; set; }

    public void Dispose()
    {
        m_stop.Cancel();
        m_listener.Dispose();
    }

    private async Task Accept()
    {
        bool isTold = false;
        while (!m_stop.IsCancellationRequested)
        {
            try
            {
                _ = Serve(await m_listener.AcceptTcpClientAsync(m_stop.Token));
                isTold = false;
            }
            catch (Exception e) when (e is OperationCanceledException or ObjectDisposedException or SocketException)
            {
                if (!m_stop.IsCancellationRequested && !isTold)
                    Log.Error("WebApiService", $"No calls are taken for now: {e.Message}");
                isTold = true;
                await Task.Delay(100); // ended, or more calls are open than the system allows
            }
        }
    }

    private async Task Serve(TcpClient client)
    {
        using var _ = client;
        try
        {
            var stream = client.GetStream();
            var reader = new WebCallReader(stream);
            while (await reader.Read(m_stop.Token) is { } call)
            {
                // Else who calls often would take all threads from the others.
                await m_turn.WaitAsync(m_stop.Token);
                WebAnswer answer;
                try
                {
                    answer = Answer(call);
                }
                finally
                {
                    m_turn.Release();
                }
                await Task.Delay(Delay + answer.Delay, m_clock, m_stop.Token);
                await stream.WriteAsync(answer.ToBytes(), m_stop.Token);
                if (answer.Raw != null || call.Closes)
                    return;
            }
        }
        catch (Exception e) when (e is IOException or SocketException or OperationCanceledException or ObjectDisposedException)
        {
            // The client went away, or the service ends.
        }
        catch (Exception e) when (e is InvalidDataException or FormatException)
        {
            Log.Warning("WebApiService", $"A call could not be read: {e.Message}");
        }
    }

    private WebAnswer Answer(WebCall call)
    {
        string path = call.Path.StartsWith(ROOT, StringComparison.Ordinal) ? call.Path[ROOT.Length..] : call.Path;
        if (Misbehave(path) is { } wrong)
            return wrong;
        if ((Pages.GetValueOrDefault(path) ?? PageOfToday(path)) is { } page)
            return new(200) { Raw = page };
        if (m_checker.Find(path) is not { } operation)
            return Refuse(404, "There is no such operation.");
        if (CallChecker.Check(operation, call) is var (status, message))
            return Refuse(status, message);
        try
        {
            return m_answers.TryGetValue(path, out var answer) ? answer(call) : new(200, Default(operation.Result));
        }
        catch (Exception e)
        {
            Log.Error("WebApiService", $"{operation.Name} failed: {e}");
            return Refuse(500, "The service failed.");
        }
    }

    private static string Default(Field? result) => result switch
    {
        null or { Type: "string", IsList: false } => "",
        { IsList: true } => "[]",
        { Type: "long" } => "0",
        { Type: "bool" } => "false",
        _ => "{}",
    };

    private static WebAnswer Refuse(int status, string message) => new(status, new VelorException(status, message).ToJson());

    private WebAnswer WithAccount(WebCall call, Func<KeptAccount, WebAnswer> answer)
        => m_accounts.CheckToken(call.Headers["APIKEY"]) is { } account ? answer(account) : Refuse(401, "The key is unknown.");

    private WebAnswer Token(KeptAccount account) => new(200, new Token(m_accounts.IssueToken(account.Id)).ToJson());

    private WebAnswer CreateGuest(WebCall call)
    {
        var (guest, password) = (default(KeptAccount), "");
        string language = call["lang"], name = call["nickname"];
        string? refusal = null;
        try
        {
            m_accounts.Together(() =>
            {
                // Other rights than those of a name may hang on it.
                if (name.Length == 0 || (refusal = Nicknames.Refuse(m_accounts, null, name, language)?.Text) == null)
                    (guest, password) = m_accounts.CreateGuest(language, name);
            });
        }
        catch (Exception e) when (AccountStore.IsFull(e))
        {
            Log.Error("WebApiService", $"No new guest: {e.Message}");
            refusal = Replies.NoRoom(language);
        }
        if (guest == null || refusal != null)
            return new(TOLD, new ErrorTranslated("no_guest", refusal).ToJson());
        var account = new Account(guest.Id, guest.Id.ToString(CultureInfo.InvariantCulture), Account.TypeEnum.GUEST, guest.Login, guest.Nickname ?? "",
            security: [], lang: guest.Language, community: Account.CommunityEnum._0, addedIp: "127.0.0.1", avatarUrl: "");
        return new(200, account.ToJson(), ("X-Password", password));
    }

    private WebAnswer GetNews(WebCall call)
    {
        int page = Number(call["page"], 1), count = Number(call["count"], 10);
        var found = News.Where(n => n.template_key == call["template_key"] && string.Equals(n.lang, call["lang"], StringComparison.OrdinalIgnoreCase));
        return new(200, List(found.Skip((page - 1) * count).Take(count).Select(static n => n.ToJson())));
    }

    private WebAnswer ListArticles(WebCall call)
    {
        var keys = call.Fields.Select(static f => f.Value).ToHashSet();
        var found = Articles.Where(a => a.key != null && keys.Contains(a.key)).ToList();
        return new(200, new ShopArticlesList(found.Count, found).ToJson());
    }

    private static string List(IEnumerable<string> records) => $"[{string.Join(",", records)}]";

    private static int Number(string text, int missing)
        => int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out int number) ? Math.Clamp(number, 1, 1000) : missing;
}
