using System.Text.Json;

namespace Engine;

/// <summary>Passwords and keys: in the system's credential store where there is one, else in a file that only the user can read.</summary>
public static class Secrets
{
    private const string FILE = "secrets.json";

    private static ISecretStore? s_file, s_keyring;

    private static ISecretStore File
    {
        get
        {
            if (s_file == null)
                (s_file, s_keyring) = (new SecretFile(), Keyring.Open());
            return s_file;
        }
    }

    /// <summary>What lies in the file is newer: it was put there when there was no keyring, or none that answered.</summary>
    public static string? Get(string key)
    {
        Check(key);
        return File.Get(key) ?? s_keyring?.Get(key);
    }

    /// <summary>Null forgets the secret.</summary>
    public static void Set(string key, string? value)
    {
        Check(key);
        var file = File;
        // The copy in the file only goes when the keyring has the secret.
        bool isKept = s_keyring?.Set(key, value) == true;
        file.Set(key, isKept ? null : value);
    }

    /// <summary>Tests keep their secrets out of the user's store, and may bring a keyring.</summary>
    internal static void UseFile(ISecretStore? keyring = null) => (s_file, s_keyring) = (new SecretFile(), keyring);

    private static void Check(string key) => ArgumentException.ThrowIfNullOrEmpty(key);

    private sealed class SecretFile : ISecretStore
    {
        private readonly Dictionary<string, string> m_values
            = UserFolder.Read(FILE, static file => JsonSerializer.Deserialize<Dictionary<string, string>>(file)) ?? [];

        public string? Get(string key) => m_values.GetValueOrDefault(key);

        public bool Set(string key, string? value)
        {
            if (m_values.GetValueOrDefault(key) == value)
                return true;
            if (value == null)
                m_values.Remove(key);
            else
                m_values[key] = value;
            try
            {
                UserFolder.Replace(FILE, JsonSerializer.SerializeToUtf8Bytes(m_values));
                return true;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                EngineLog.Error("The secrets can't be saved", e);
                return false;
            }
        }
    }
}

internal interface ISecretStore
{
    string? Get(string key);

    /// <summary>False when the secret was not kept.</summary>
    bool Set(string key, string? value);
}
