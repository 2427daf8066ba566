using System.Security.Cryptography;
using System.Text;
using Corvane.Strell.Sessions;
using Google.Protobuf;
using PlainCredentials = Corvane.Strell.Auth.Credentials;

namespace Corvane.ZEP.Network;

/// <summary>What proves who the player is.</summary>
public interface ICredentials
{
    /// <summary>Throws for a scheme that these credentials don't know.</summary>
    IMessage CreateMessage(string? scheme, EncryptionDetails details);

    /// <summary>The preferred one first.</summary>
    IReadOnlyList<string> ValidSchemes();
}

/// <summary>The login and password that this machine remembers, read at the moment when they are sent.</summary>
public sealed class UserPasswordCredentials(ISignInSettings settings) : ICredentials
{
    /// <summary>The bare password: only for links that nobody can listen to.</summary>
    public const string SIMPLE = "simple";

    public const string LOGIN_PASSWORD = "corvane-login-password";

    private static readonly IReadOnlyList<string> s_validSchemes = [SIMPLE, LOGIN_PASSWORD];

    public IReadOnlyList<string> ValidSchemes() => s_validSchemes;

    public IMessage CreateMessage(string? scheme, EncryptionDetails details)
    {
        var (login, password) = settings.UseGuest
            ? (settings.GuestLogin, settings.GuestPassword)
            : (settings.LastLogin, settings.LastPassword);
        return scheme switch
        {
            SIMPLE => new PlainCredentials { Password = password },
            LOGIN_PASSWORD => new Credentials
            {
                Login = CredentialsHelper.Encrypt(details.Cert, details.Salt, login),
                Password = CredentialsHelper.Encrypt(details.Cert, details.Salt, password),
                Client = CredentialsHelper.GetClientSpecs(),
                Encrypted = true,
            },
            _ => throw new ArgumentException($"scheme unknown: {scheme}"),
        };
    }
}

public static class CredentialsHelper
{
    private const int PADDING = 11;

    /// <summary>Encrypts a text for the server. Throws when the key is no RSA key.</summary>
    /// <param name="key">A public key in its DER form.</param>
    /// <param name="salt">Its decimal digits go before the text.</param>
    /// <exception cref="ArgumentOutOfRangeException">The key is too short for the text.</exception>
    public static ByteString Encrypt(ByteString key, long salt, string text)
    {
        using var rsa = RSA.Create();
        rsa.ImportSubjectPublicKeyInfo(key.Span, out _);
        byte[] block = Encoding.UTF8.GetBytes(salt.ToString(CultureInfo.InvariantCulture) + text);
        ArgumentOutOfRangeException.ThrowIfGreaterThan(block.Length, rsa.KeySize / 8 - PADDING, nameof(text));
        return ByteString.CopyFrom(rsa.Encrypt(block, RSAEncryptionPadding.Pkcs1));
    }

    public static ClientSpecs GetClientSpecs() => new()
    {
        ClientType = ClientSpecs.Types.ClientType.Standalone,
        Device = ClientSpecs.Types.Device.Pc,
        DeviceId = Platform.DeviceId,
        Os = OperatingSystem.IsWindows() ? ClientSpecs.Types.OS.Windows
            : OperatingSystem.IsMacOS() ? ClientSpecs.Types.OS.Macos
            : ClientSpecs.Types.OS.Linux,
    };
}
