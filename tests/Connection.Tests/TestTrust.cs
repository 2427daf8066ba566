/*
 * Makes a certificate authority in memory and, on Linux, points the variables by which OpenSSL
 * finds its trusted roots to it, so that this process accepts what it has signed. Install is a
 * module initializer and so runs before any test can start a handshake. Certificate then makes
 * server certificates, signed by the authority or by themselves.
 */
using System.Net;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Connection.Tests;

/// <summary>Lets this process, and nothing else, trust an authority that it made itself, in place of the system's.</summary>
internal static partial class TestTrust
{
    private static readonly X509Certificate2 s_authority = MakeAuthority();

    /// <summary>A server's certificate for a name, from the trusted authority or from nobody.</summary>
    public static X509Certificate2 Certificate(string name, bool trusted)
    {
        using var key = RSA.Create(2048);
        var request = new CertificateRequest($"CN={name}", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        var names = new SubjectAlternativeNameBuilder();
        names.AddDnsName(name);
        names.AddIpAddress(IPAddress.Parse("127.0.0.2"));
        request.CertificateExtensions.Add(names.Build());
        // One day either way lies within the authority's two; Create throws if a certificate is
        // valid longer than its issuer.
        var (from, until) = (DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(1));
        if (!trusted)
            return request.CreateSelfSigned(from, until);
        using var signed = request.Create(s_authority, from, until, [1, 2, 3, 4]);
        // Create gives a certificate without a private key, which a server needs for its
        // handshake; CreateSelfSigned includes it.
        return signed.CopyWithPrivateKey(key);
    }

    [ModuleInitializer]
    internal static void Install()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var folder = Directory.CreateTempSubdirectory("trust-");
        string file = Path.Combine(folder.FullName, "authority.pem");
        File.WriteAllText(file, s_authority.ExportCertificatePem());
        // The runtime asks the system's own environment, which it only copies at its start.
        SetVariable("SSL_CERT_FILE", file, 1);
        // Without this the system's own folder of roots could still be read beside the file.
        SetVariable("SSL_CERT_DIR", folder.FullName, 1);
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Delete(recursive: true);
    }

    private static X509Certificate2 MakeAuthority()
    {
        var request = new CertificateRequest("CN=Test authority", RSA.Create(2048), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        request.CertificateExtensions.Add(new X509BasicConstraintsExtension(true, false, 0, true));
        return request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-2), DateTimeOffset.UtcNow.AddDays(2));
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}
