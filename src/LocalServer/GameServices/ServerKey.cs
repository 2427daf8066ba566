using System.Security.Cryptography;

namespace Corvane.ZEP.LocalServer.GameServices;

/// <summary>What clients encrypt their secrets with: another one for each run of the program, since making it takes as long as all else at the start.</summary>
internal static class ServerKey
{
    private static readonly Lazy<RSAParameters> s_key = new(static () =>
    {
        using var rsa = RSA.Create(2048);
        return rsa.ExportParameters(includePrivateParameters: true);
    });

    /// <summary>Each service has a copy, for its own thread.</summary>
    internal static RSA Copy() => RSA.Create(s_key.Value);
}
