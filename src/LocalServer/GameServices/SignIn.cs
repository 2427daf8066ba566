/*
 * Leads one client from its first message to a session, or to a refusal. Receive takes the
 * messages in turn: the versions come first, then the request for the key, then the credentials,
 * and a nickname if the account has none. Check and Name both end in Finish, which enters the
 * account at the server. The salt, the account and the two flags live as long as the object, so
 * each link needs its own. Between the steps, server.Faults can make the dialogue break off or
 * refuse on purpose.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.Strell;
using Corvane.Strell.Auth;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.LocalServer.Accounts;
using Google.Protobuf;
using EncryptedCredentials = Corvane.Strell.Sessions.Credentials;
using PlainCredentials = Corvane.Strell.Auth.Credentials;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>The dialogue between the opening of a link and its session.</summary>
internal sealed class SignIn(GameServer server, GameLink link)
{
    public const string SIMPLE = "simple", LOGIN_PASSWORD = "corvane-login-password";

    /// <summary>
    /// Differs for each link, and may be negative. The client gets it with the key and has to put
    /// it before each secret, so what was encrypted for one link doesn't fit another.
    /// </summary>
    private readonly long m_salt = RandomNumberGenerator.GetInt32(int.MinValue, int.MaxValue);
    /// <summary>
    /// Set by the first VersionsUsed; until then any other message ends the link.
    /// </summary>
    private bool m_announced;

    /// <summary>He plays on the machine and in the program of this server.</summary>
    private bool m_isAtHome;
    /// <summary>
    /// Set by Check, and still there while the client chooses a nickname. A NicknameResponse that
    /// comes while it is null is ignored.
    /// </summary>
    private Account? m_account;

    public void Receive(IMessage message)
    {
        if (!m_announced && message is not VersionsUsed)
        {
            link.Disconnect(DisconnectionReason.NoVersion);
            return;
        }
        switch (message)
        {
            case VersionsUsed:
                Begin();
                break;
            case EncryptionDetailsRequest:
                var key = ByteString.CopyFrom(server.Key.ExportSubjectPublicKeyInfo());
                link.Send(new EncryptionDetails { Required = true, Cert = key, Salt = m_salt });
                Reach(SignInStep.KeySent);
                break;
            // Has to stand above the case without a condition, which refuses a password sent
            // alone.
            case PlainCredentials plain when server.Faults.TakesPasswordAlone:
                Check(() => server.Accounts.FindByPassword(plain.Password));
                break;
            case PlainCredentials:
                Refuse(AuthenticationError.CredentialsMismatch);
                break;
            case EncryptedCredentials encrypted:
                Check(() => Find(encrypted));
                break;
            case NicknameResponse chosen when m_account != null:
                Name(chosen);
                break;
        }
    }

    /// <summary>Hangs up here if that was asked for.</summary>
    public bool Reach(SignInStep step)
    {
        // A caller with work left after the step must stop when this returns true, as the link is
        // gone. Those for whom the step is the last thing they do ignore the result.
        if (server.Faults.HangsUpAt != step)
            return false;
        link.Drop();
        return true;
    }

    private void Begin()
    {
        m_announced = true;
        if (Reach(SignInStep.VersionsReceived))
            return;
        if (server.Faults.SendsAway is { } reason)
        {
            link.Disconnect(reason);
            return;
        }
        // The scheme with a password alone is offered only if Receive would take it, by the same
        // setting.
        link.Send(new Start { Schemes = { server.Faults.TakesPasswordAlone ? [SIMPLE, LOGIN_PASSWORD] : [LOGIN_PASSWORD] } });
        Reach(SignInStep.SchemesOffered);
    }

    /// <summary>
    /// The search comes as a delegate because it may create an account: it must not run when the
    /// link is to hang up or the refusal is already settled.
    /// </summary>
    private void Check(Func<Account?> find)
    {
        if (Reach(SignInStep.CredentialsReceived))
            return;
        if (server.Faults.Refuses is { } error)
            Refuse(error);
        else if ((m_account = find()) == null)
            Refuse(AuthenticationError.CredentialsMismatch);
        else if (m_account.Nickname == null)
            link.Send(new NicknameRequest());
        else
            Finish(m_account);
    }

    /// <summary>A name that nobody has yet becomes a new account: there is no other place to make one on this machine.</summary>
    private Account? Find(EncryptedCredentials credentials)
    {
        try
        {
            string login = Decrypt(credentials.Login), password = Decrypt(credentials.Password);
            // The home key in place of a password opens guest accounts only; with any other login
            // the answer is null. The flag is kept for Finish, which may run only after the
            // nickname was chosen.
            m_isAtHome = CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(password), Encoding.UTF8.GetBytes(server.HomeKey));
            if (m_isAtHome)
                return server.Accounts.FindByLogin(login) is { IsGuest: true } guest ? guest : null;
            // An account is made only if both texts hold something and no account goes by that
            // name. A known name with a wrong password therefore gives null and a refusal, not a
            // second account.
            return server.Accounts.Find(login, password) ?? (login.Length > 0 && password.Length > 0 && !login.Contains("[GUEST]") && server.Accounts.FindByNickname(login) == null
                ? server.Accounts.Create(AccountFile.PlainName(login), password)
                : null);
        }
        catch (CryptographicException)
        {
            // What can't be decrypted, or lacks the salt, is refused in the same way as a wrong
            // password.
            return null;
        }
    }

    private string Decrypt(ByteString encrypted)
    {
        string text = Encoding.UTF8.GetString(server.Key.Decrypt(encrypted.ToByteArray(), RSAEncryptionPadding.Pkcs1));
        // With the salt -42, "-42anna" gives "anna". The invariant culture keeps the minus sign
        // the same whatever the machine's language is.
        string salt = m_salt.ToString(CultureInfo.InvariantCulture);
        return text.StartsWith(salt, StringComparison.Ordinal)
            ? text[salt.Length..]
            : throw new CryptographicException("The salt is missing.");
    }

    private void Name(NicknameResponse chosen)
    {
        // Trimmed before the check, so that the name checked is the one saved. After a refusal the
        // account stays set, and the client can send another name.
        string name = chosen.Nickname.Trim();
        if (Nicknames.Refuse(server.Accounts, m_account!, name, chosen.Lang) is { } refusal)
        {
            link.Send(refusal);
            return;
        }
        m_account = server.Accounts.Rename(m_account!, name, chosen.Lang);
        link.Send(new NicknameResult { Success = true, Nickname = NameOf(m_account) });
        Finish(m_account);
    }

    private void Finish(Account account)
    {
        if (m_isAtHome)
            server.Accounts.Welcome(account);
        // Settle is posted to the server's loop, not called here. The success is sent before
        // Enter, so it goes out ahead of anything that entering sends.
        server.Loop.Post(server.Accounts.Settle);
        link.Send(new AuthSuccess { NickName = NameOf(account), Lang = account.Language });
        server.Enter(link, account);
        Reach(SignInStep.SessionCreated);
    }

    private void Refuse(AuthenticationError error)
    {
        link.Send(new SessionCreationResult { Error = error });
        link.Disconnect(DisconnectionReason.AuthenticationError);
        if (server.Faults.HangsUpOnRefusal)
            link.Drop();
    }

    private static NicknameWithTag NameOf(Account account) => new() { Nickname = account.Nickname, Tag = account.Tag };
}
