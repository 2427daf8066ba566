using System.Text.Json;

namespace Engine;

/// <summary>Passwords and keys: in the system's credential store where there is one, else in a file that only the user can read.</summary>
public static class Secrets
{
    private const string FILE = "secrets.json";

    private static ISecretStore? s_store;

    private static ISecretStore Store => s_store ??= (ISecretStore?)Keyring.Open() ?? new SecretFile();

    public static string? Get(string key)
    {
        Check(key);
        return Store.Get(key);
    }

    /// <summary>Null forgets the secret.</summary>
    public static void Set(string key, string? value)
    {
        Check(key);
        Store.Set(key, value);
    }

    /// <summary>Tests keep their secrets out of the user's store.</summary>
    internal static void UseFile() => s_store = new SecretFile();

    private static void Check(string key) => ArgumentException.ThrowIfNullOrEmpty(key);

    private sealed class SecretFile : ISecretStore
    {
        private readonly Dictionary<string, string> m_values
            = UserFolder.Read(FILE, static file => JsonSerializer.Deserialize<Dictionary<string, string>>(file)) ?? [];

        public string? Get(string key) => m_values.GetValueOrDefault(key);

        public void Set(string key, string? value)
        {
            if (m_values.GetValueOrDefault(key) == value)
                return;
            if (value == null)
                m_values.Remove(key);
            else
                m_values[key] = value;
            try
            {
                UserFolder.Replace(FILE, JsonSerializer.SerializeToUtf8Bytes(m_values));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                EngineLog.Error("The secrets can't be saved", e);
            }
        }
    }
}

internal interface ISecretStore
{
    string? Get(string key);
    void Set(string key, string? value);
}
