/*
 * Lets a guest register in two steps. The first answers with the public key, a salt and the latest
 * birthday that needs no parent; the second takes a form whose login and password were put behind
 * that salt and encrypted with that key. Validate stops at the first thing that doesn't fit and
 * answers with its text. An adult's account is upgraded at once, while a minor stays a guest with
 * a pending state.
 */
using System.Globalization;
using System.Net.Mail;
using System.Security.Cryptography;
using System.Text;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Guest.GuestPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.GameServices;
using Google.Protobuf;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>Turns guests into players with an account of their own, under the same number and with all that they have.</summary>
public sealed class GuestService(Realm realm) : IGameService, IDisposable
{
    private const string DATE = "yyyy-MM-dd", LOGIN_EXISTS = "corvane_login_exist", PENDING = "PENDING";

    private readonly RSA m_key = ServerKey.Copy();
    /// <summary>
    /// Drawn once for this service and shared by its clients, so a form made with the salt of an
    /// earlier run is refused. It can be negative, and its minus sign is part of the prefix.
    /// </summary>
    private readonly long m_salt = RandomNumberGenerator.GetInt32(int.MinValue, int.MaxValue);

    private DateOnly Today => DateOnly.FromDateTime(realm.Now);

    /// <summary>Who was born later needs a parent's consent.</summary>
    private DateOnly BirthdayLimit => Today.AddYears(-realm.FullAge);

    public void Register(GameHandlers handlers)
    {
        handlers.On<ValidateGuestInitCmd>((client, _) => client.Send(!client.Account.IsGuest ? new ValidateGuestInitErrorEvent() : new ValidateGuestInitEvent
        {
            Required = true,
            Cert = ByteString.CopyFrom(m_key.ExportSubjectPublicKeyInfo()),
            Salt = m_salt,
            BirthdayLimit = BirthdayLimit.ToString(DATE, CultureInfo.InvariantCulture),
        }));
        handlers.On<ValidateGuestCmd>((client, form) => client.Send(Validate(client, form)));
    }

    public void Dispose() => m_key.Dispose();

    private NicknameResult Validate(Client client, ValidateGuestCmd form)
    {
        string? login = Decrypt(form.Login), password = Decrypt(form.Password);
        if (!client.Account.IsGuest)
            return new() { Key = LOGIN_EXISTS, Text = Replies.LoginTaken(form.Lang) };
        // A login that couldn't be decrypted is null and fails here, too. The encrypted login has
        // to equal the address sent in the open.
        if (string.IsNullOrEmpty(password) || login != form.Email || !IsAddress(login))
            return new() { Text = Replies.EmailUnfit(form.Lang) };
        if (!DateOnly.TryParseExact(form.BirthDate, DATE, CultureInfo.InvariantCulture, DateTimeStyles.None, out var birthday) || birthday > Today || birthday.Year < 1900)
            return new() { Text = Replies.BirthdayUnfit(form.Lang) };
        // Who comes of age today was born exactly on the limit and is no minor; one day later is.
        bool isMinor = birthday > BirthdayLimit;
        if (isMinor && !IsAddress(form.ParentalEmail))
            return new() { Text = Replies.EmailUnfit(form.Lang) };
        if (realm.Store.FindByLogin(login) != null)
            return new() { Key = LOGIN_EXISTS, Text = Replies.LoginTaken(form.Lang) };
        string nickname = form.Nickname.Trim();
        // A guest who keeps his nickname skips the test; null from Refuse means that the new one
        // is fine.
        if (nickname != client.Account.Nickname && Nicknames.Refuse(realm.Store, client.Account, nickname, form.Lang) is { } refusal)
            return refusal;
        // Upgrade answers the account that the client has from now on, so the tag below must be
        // read after it.
        if (isMinor)
            AwaitParent(client.Account);
        else
            client.Account = realm.Store.Upgrade(client.Account, login, password, nickname, form.Lang);
        return new() { Success = true, Nickname = new() { Nickname = nickname, Tag = client.Account.Tag } };
    }

    /// <summary>Until a parent agrees, the guest stays one. Nobody writes letters here, so that may take long.</summary>
    private void AwaitParent(Account account)
    {
        var state = realm.Accounts.Find(account);
        state.ParentalConfirmationStatus = PENDING;
        realm.Accounts.Save(account, state);
    }

    /// <summary>
    /// The parser also takes a display name around an address, as in "Ann &lt;address&gt;". The
    /// comparison lets only the bare address pass.
    /// </summary>
    private static bool IsAddress(string? text) => MailAddress.TryCreate(text, out var address) && address.Address == text;

    private string? Decrypt(ByteString encrypted)
    {
        try
        {
            string text = Encoding.UTF8.GetString(m_key.Decrypt(encrypted.ToByteArray(), RSAEncryptionPadding.Pkcs1));
            string salt = m_salt.ToString(CultureInfo.InvariantCulture);
            // With the salt -57, "-57secret" becomes "secret". Text without the salt gives null,
            // just as text that can't be decrypted does, so callers treat both alike.
            return text.StartsWith(salt, StringComparison.Ordinal) ? text[salt.Length..] : null;
        }
        catch (CryptographicException)
        {
            return null;
        }
    }
}
