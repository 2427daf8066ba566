/*
 * Checks how the client proves who it is: which login and password it sends, how they are
 * encrypted, when it may sign in unasked, and how the chat gets its token. The providers are
 * static and read the player's settings from ClientStage.Current, so the constructor puts m_stage
 * there and the tests change its properties between calls. An RSA key made here plays the
 * server's: its public half goes into the details, its private half decrypts the result.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.Connection;
using Corvane.Strell.Sessions;
using Corvane.ZEP.Network;
using Google.Protobuf;
using PlainCredentials = Corvane.Strell.Auth.Credentials;

namespace Game.Tests.Network;

public sealed class CredentialTests : IDisposable
{
    private readonly Bench m_bench = new();
    private readonly RSA m_key = RSA.Create(2048);
    /// <summary>
    /// The guest's values differ from the player's, so a result shows which pair was taken.
    /// </summary>
    private readonly TestStage m_stage = new()
    {
        GuestLogin = "[GUEST]1", GuestPassword = "guest's", LastLogin = "me", LastPassword = "mine",
    };

    public CredentialTests() => ClientStage.Current = m_stage;

    public void Dispose()
    {
        m_key.Dispose();
        m_bench.Dispose();
    }

    /// <summary>
    /// The salt is written as decimal text before both values: -5 and "mine" give "-5mine". A salt
    /// of 0 is written as well.
    /// </summary>
    [Theory]
    [InlineData(true, 1234, "1234[GUEST]1", "1234guest's")]
    [InlineData(false, -5, "-5me", "-5mine")]
    [InlineData(false, 0, "0me", "0mine")]
    public void Login_and_password_are_encrypted_with_the_servers_key_and_salt(bool useGuest, long salt, string login, string password)
    {
        m_stage.UseGuest = useGuest;
        var details = new EncryptionDetails { Cert = ByteString.CopyFrom(m_key.ExportSubjectPublicKeyInfo()), Salt = salt };
        var credentials = Get();
        var message = Assert.IsType<Credentials>(credentials.CreateMessage("corvane-login-password", details));

        Assert.Equal((login, password), (Decrypt(message.Login), Decrypt(message.Password)));
        Assert.True(message.Encrypted);
        Assert.Equal((ClientSpecs.Types.Device.Pc, Platform.DeviceId), (message.Client.Device, message.Client.DeviceId));
        // This padding contains random bytes, so the same input encrypts differently the second
        // time.
        Assert.NotEqual(message, credentials.CreateMessage("corvane-login-password", details));
        // The simple scheme carries the bare password. The expected one is cut from the salted
        // text: "1234guest's" loses the four characters of 1234.
        Assert.Equal(new PlainCredentials { Password = password[salt.ToString(CultureInfo.InvariantCulture).Length..] }, credentials.CreateMessage("simple", details));

        string Decrypt(ByteString bytes) => Encoding.UTF8.GetString(m_key.Decrypt(bytes.ToByteArray(), RSAEncryptionPadding.Pkcs1));
    }

    [Fact]
    public void Unknown_schemes_and_other_keys_are_refused()
    {
        Assert.Equal("scheme unknown: smoke", Assert.Throws<ArgumentException>(() => Get().CreateMessage("smoke", new())).Message);
        // A well-formed public key, but not for RSA, so the failure comes from the kind of key.
        using var other = ECDsa.Create();
        var details = new EncryptionDetails { Cert = ByteString.CopyFrom(other.ExportSubjectPublicKeyInfo()) };
        Assert.ThrowsAny<CryptographicException>(() => Get().CreateMessage("corvane-login-password", details));
    }

    [Fact]
    public void Signs_in_by_itself_only_with_what_was_remembered()
    {
        var provider = CredentialProvider.GameCredentialProvider;
        Assert.Equal(AutoConnectLevel.NO_AUTO_CONNECT, provider.AutoConnectLevel());
        m_stage.RememberPassword = true;
        Assert.Equal(AutoConnectLevel.IF_AVAILABLE, provider.AutoConnectLevel());
        provider.CleanCredentials();
        // After the cleaning AutoLogin alone is not enough for the player's own account, while for
        // the guest it is.
        m_stage.AutoLogin = true;
        Assert.Equal(AutoConnectLevel.NO_AUTO_CONNECT, provider.AutoConnectLevel());
        m_stage.UseGuest = true;
        Assert.Equal((AutoConnectLevel.IF_AVAILABLE, LoginUIState.GUEST), (provider.AutoConnectLevel(), provider.LoginUIState()));
        m_stage.GuestLogin = "";
        Assert.Equal(AutoConnectLevel.NO_AUTO_CONNECT, provider.AutoConnectLevel());
    }

    [Fact]
    public async Task The_chat_signs_in_with_a_token_of_the_web_api()
    {
        var failure = await Assert.ThrowsAsync<InvalidOperationException>(() => CredentialProvider.ChatCredentialProvider.GetCredentials());
        Assert.Equal("Unable to retrieve token.", failure.Message);
        m_stage.FindToken = () => Task.FromResult("abc");
        var credentials = await CredentialProvider.ChatCredentialProvider.GetCredentials();
        Assert.Equal(new CorvaneTokenCredentials("abc", Platform.DeviceId, "").CreateMessage(), credentials.CreateMessage());
    }

    /// <summary>
    /// The callback must run before RequestCredentials returns, because the variable is read right
    /// after it.
    /// </summary>
    private static ICredentials Get()
    {
        ICredentials? credentials = null;
        CredentialProvider.GameCredentialProvider.RequestCredentials(c => credentials = c);
        return credentials!;
    }
}
