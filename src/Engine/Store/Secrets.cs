using System.Security.Cryptography;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Passwords and keys: in the system's credential store where there is one, else enciphered in files that only the user can read.
/// </summary>
public static class Secrets
{
    /// <summary>Stands for a secret that was to be forgotten when an older copy of it was out of reach.</summary>
    private const string FORGOTTEN = "";

    private static Func<ISecretStore?> s_open = static () => SystemStore.Open(Platform.Name);
    private static ISecretStore? s_system;

    // The second one is for what the first can't take, because somebody holds it or it belongs to another user.
    private static SecretFile[]? s_files;

    private static SecretFile[] Files
    {
        get
        {
            if (s_files == null)
                Open();
            return s_files!;
        }
    }

    /// <summary>What lies in a file is newer: it was put there when the system's store, or the file before it, did not take it.</summary>
    public static string? Get(string key)
    {
        Check(key);
        string? newest = Files.Select(file => file.Get(key)).LastOrDefault(static value => value != null) ?? s_system?.Get(key);
        return newest == FORGOTTEN ? null : newest;
    }

    /// <summary>Null forgets the secret. False when the change won't outlast this run, so that it must be tried again.</summary>
    public static bool Set(string key, string? value)
    {
        Check(key);
        var files = Files;
        bool isKept = s_system?.Set(key, value) == true;
        // A copy that can't be removed would count as newer. Then the next file must have the secret, too.
        foreach (var file in files)
            isKept = file.Set(key, isKept ? null : value ?? FORGOTTEN);
        return isKept;
    }

    /// <summary>Looks anew: a store that was locked may have been opened, and a file that somebody held let go.</summary>
    public static void Reopen() => s_files = null;

    /// <summary>For tests, which leave the store of whoever runs them alone.</summary>
    public static void UseFile() => Use(null);

    /// <summary>Beside the files, the given store takes what it can, and first what they have kept for it.</summary>
    internal static void Use(ISecretStore? system)
    {
        s_open = () => system;
        Open();
    }

    private static void Open()
    {
        s_system = s_open();
        s_files = [new("secrets"), new("secrets-more")];
        foreach (string key in s_files.SelectMany(static file => file.Keys).Distinct().ToArray())
            Set(key, Get(key));
    }

    private static void Check(string key) => ArgumentException.ThrowIfNullOrEmpty(key);

    private sealed class SecretFile : ISecretStore
    {
        /// <summary>Stands in the file if its texts are enciphered.</summary>
        private const string VERSION = "PasswordVersion", ENCIPHERED = "1";

        private readonly string m_file, m_passPhraseFile;
        private readonly Dictionary<string, string> m_values = [];

        /// <summary>Texts that can't be deciphered now, and perhaps at the next start.</summary>
        private readonly Dictionary<string, string> m_sealed = [];

        /// <summary>One of the two files is there but can't be read. Neither may be replaced by what is known without it.</summary>
        private readonly bool m_isHeld;

        /// <summary>Of this folder alone, so that the one file tells nothing without the other.</summary>
        private string? m_passPhrase;

        private bool m_isSaved = true;

        public SecretFile(string name)
        {
            (m_file, m_passPhraseFile) = (name + ".json", name + ".key");
            m_passPhrase = UserFolder.Read(m_passPhraseFile, static file => JsonSerializer.Deserialize<string>(file));
            var kept = UserFolder.Read(m_file, static file => JsonSerializer.Deserialize<Dictionary<string, string?>>(file));
            m_isHeld = (m_passPhrase == null && UserFolder.Has(m_passPhraseFile)) || (kept == null && UserFolder.Has(m_file));
            if (m_isHeld || kept == null)
                return;
            bool isEnciphered = kept.Remove(VERSION);
            foreach (var (key, text) in kept)
            {
                if (text != null && Decipher(key, text, isEnciphered) is { } value)
                    m_values[key] = value;
            }
            if (!isEnciphered && m_values.Count > 0)
                m_isSaved = Save(); // an older version has left them in clear text
        }

        public IEnumerable<string> Keys => m_values.Keys;

        public string? Get(string key) => m_values.GetValueOrDefault(key);

        public bool Set(string key, string? value)
        {
            if (m_isHeld)
                return false;
            if (m_values.GetValueOrDefault(key) != value || m_sealed.ContainsKey(key))
            {
                m_isSaved = false;
                m_sealed.Remove(key);
                if (value == null)
                    m_values.Remove(key);
                else
                    m_values[key] = value;
            }
            return m_isSaved || (m_isSaved = Save());
        }

        private string? Decipher(string key, string text, bool isEnciphered)
        {
            try
            {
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
            try
            {
                if (m_passPhrase == null)
                {
                    string made = Guid.NewGuid().ToString();
                    UserFolder.Replace(m_passPhraseFile, JsonSerializer.SerializeToUtf8Bytes(made));
                    m_passPhrase = made;
                }
                var kept = m_values.ToDictionary(static v => v.Key, v => StringCipher.Encrypt(v.Value, m_passPhrase));
                foreach (var (key, text) in m_sealed)
                    kept[key] = text;
                kept[VERSION] = ENCIPHERED;
                UserFolder.Replace(m_file, JsonSerializer.SerializeToUtf8Bytes(kept));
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
