using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Corvane.ZEP.LocalServer.WebApi;

/// <summary>What the web API tells of an account.</summary>
public sealed record WebAccount(long Id, string Login, string? Nickname, string Language, bool IsGuest);

/// <summary>The accounts that the web API shares with the game and chat servers. Called from several threads.</summary>
public interface IWebAccounts
{
    /// <summary>A new guest and the password that only its maker gets to see. The client knows guests by "[GUEST]" in their login.</summary>
    (WebAccount Account, string Password) CreateGuest(string language, string? nickname);

    /// <summary>The account of a login and its password, or none.</summary>
    WebAccount? Find(string login, string password);

    /// <summary>A new secret that stands for the account: the key of web-API calls, or the token of a chat login.</summary>
    string IssueToken(long accountId);

    /// <summary>The account of a token that was issued, or none.</summary>
    WebAccount? CheckToken(string token);
}

/// <summary>Accounts that last as long as the process.</summary>
public sealed class MemoryWebAccounts : IWebAccounts
{
    private readonly ConcurrentDictionary<string, (WebAccount Account, string Password)> m_accounts = new();
    private readonly ConcurrentDictionary<string, WebAccount> m_tokens = new();
    private long m_last;

    public (WebAccount Account, string Password) CreateGuest(string language, string? nickname)
    {
        long id = Interlocked.Increment(ref m_last);
        var guest = (new WebAccount(id, $"[GUEST]{id}", nickname, language, true), Secret());
        m_accounts[guest.Item1.Login] = guest;
        return guest;
    }

    public WebAccount? Find(string login, string password)
        => m_accounts.TryGetValue(login, out var found) && found.Password == password ? found.Account : null;

    public string IssueToken(long accountId)
    {
        string token = Secret();
        m_tokens[token] = m_accounts.Values.First(a => a.Account.Id == accountId).Account;
        return token;
    }

    public WebAccount? CheckToken(string token) => m_tokens.GetValueOrDefault(token);

    private static string Secret() => RandomNumberGenerator.GetHexString(32, lowercase: true);
}
