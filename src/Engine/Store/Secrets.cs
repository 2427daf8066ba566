using System.Security.Cryptography;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Passwords and keys: in the system's credential store where there is one, else enciphered in a file that only the user can read.
/// </summary>
public static class Secrets
{
    private const string FILE = "secrets.json", PASS_PHRASE_FILE = "secrets.key";

    /// <summary>Stands in the file if its texts are enciphered.</summary>
    private const string VERSION = "PasswordVersion", ENCIPHERED = "1";

    private static Func<ISecretStore?> s_open = static () => SystemStore.Open(Platform.Name);
    private static SecretFile? s_file;
    private static ISecretStore? s_system;

    private static SecretFile File
    {
        get
        {
            if (s_file == null)
                Open();
            return s_file!;
        }
    }

    /// <summary>What lies in the file is newer: it was put there when the system's store did not answer.</summary>
    public static string? Get(string key)
    {
        Check(key);
        return File.Get(key) ?? s_system?.Get(key);
    }

    /// <summary>Null forgets the secret.</summary>
    public static void Set(string key, string? value)
    {
        Check(key);
        var file = File;
        // The copy in the file only goes when the system has the secret.
        bool isKept = s_system?.Set(key, value) == true;
        file.Set(key, isKept ? null : value);
    }

    /// <summary>Looks anew: a store that was locked may have been opened, and a file that somebody held let go.</summary>
    public static void Reopen() => s_file = null;

    /// <summary>For tests, which leave the store of whoever runs them alone.</summary>
    public static void UseFile() => Use(null);

    /// <summary>Beside the file, the given store takes what it can, and first what the file has kept for it.</summary>
    internal static void Use(ISecretStore? system)
    {
        s_open = () => system;
        Open();
    }

    private static void Open()
    {
        var system = s_open();
        (s_file, s_system) = (new(), system);
        foreach (var (key, value) in s_file.Values.ToArray())
        {
            if (system?.Set(key, value) == true)
                s_file.Set(key, null);
        }
    }

    private static void Check(string key) => ArgumentException.ThrowIfNullOrEmpty(key);

    private sealed class SecretFile : ISecretStore
    {
        private readonly Dictionary<string, string> m_values = [];

        /// <summary>Texts that can't be deciphered now, and perhaps at the next start.</summary>
        private readonly Dictionary<string, string> m_sealed = [];

        /// <summary>Of this folder alone, so that the one file tells nothing without the other.</summary>
        private string? m_passPhrase = UserFolder.Read(PASS_PHRASE_FILE, static file => JsonSerializer.Deserialize<string>(file));

        private bool m_isRead;

        public SecretFile() => TryRead();

        public IReadOnlyDictionary<string, string> Values => m_values;

        public string? Get(string key) => m_values.GetValueOrDefault(key);

        public bool Set(string key, string? value)
        {
            TryRead();
            if (m_values.GetValueOrDefault(key) == value && !m_sealed.ContainsKey(key))
                return true;
            m_sealed.Remove(key);
            if (value == null)
                m_values.Remove(key);
            else
                m_values[key] = value;
            return Save();
        }

        /// <summary>False while somebody holds the file: what lies in it must not be replaced by what is known without it.</summary>
        private bool TryRead()
        {
            if (m_isRead)
                return true;
            var kept = UserFolder.Read(FILE, static file => JsonSerializer.Deserialize<Dictionary<string, string?>>(file));
            if (kept == null && Path.Exists(Path.Combine(UserFolder.Path, FILE)))
                return false;
            m_isRead = true;
            bool isEnciphered = kept?.Remove(VERSION) == true;
            foreach (var (key, text) in kept ?? [])
            {
                if (text != null && Decipher(key, text, isEnciphered) is { } value)
                    m_values.TryAdd(key, value);
            }
            if (!isEnciphered && m_values.Count > 0)
                Save(); // an older version has left them in clear text
            return true;
        }

        private string? Decipher(string key, string text, bool isEnciphered)
        {
            try
            {
                // A wrong one is now and then taken for right.
                return isEnciphered ? StringCipher.Decrypt(text, m_passPhrase ?? throw new CryptographicException("There is no pass phrase.")) : text;
            }
            catch (Exception e) when (e is FormatException or CryptographicException)
            {
                EngineLog.Error($"The secret {key} can't be read", e);
                m_sealed[key] = text;
                return null;
            }
        }

        private bool Save()
        {
            if (!TryRead())
                return false;
            try
            {
                if (m_passPhrase == null)
                {
                    if (Path.Exists(Path.Combine(UserFolder.Path, PASS_PHRASE_FILE)))
                        return false; // somebody holds it just now, and what it has enciphered is still worth something
                    string made = Guid.NewGuid().ToString();
                    UserFolder.Replace(PASS_PHRASE_FILE, JsonSerializer.SerializeToUtf8Bytes(made));
                    m_passPhrase = made;
                }
                var kept = m_values.ToDictionary(static v => v.Key, v => StringCipher.Encrypt(v.Value, m_passPhrase));
                foreach (var (key, text) in m_sealed)
                    kept[key] = text;
                kept[VERSION] = ENCIPHERED;
                UserFolder.Replace(FILE, JsonSerializer.SerializeToUtf8Bytes(kept));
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
