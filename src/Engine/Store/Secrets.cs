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
    private static ISecretStore? s_system;
    private static SecretFile? s_file;
    private static bool s_isOpen;

    private static SecretFile File
    {
        get
        {
            if (!s_isOpen)
                Open();
            return s_file!;
        }
    }

    /// <summary>False when there is a file that can't be read. Nothing is written to it then, so a new guest's password would be lost.</summary>
    public static bool TryRead()
    {
        s_file = new();
        return !s_file.IsHeld;
    }

    /// <summary>What lies in the file is newer: it was put there when the system's store did not answer.</summary>
    public static string? Get(string key)
    {
        Check(key);
        return File.Get(key) ?? s_system?.Get(key);
    }

    /// <summary>Null forgets the secret. False when it could not be written, so that it must be tried again.</summary>
    public static bool Set(string key, string? value)
    {
        Check(key);
        var file = File;
        // The copy in the file only goes when the system has the secret.
        bool isKept = s_system?.Set(key, value) == true;
        return file.Set(key, isKept ? null : value);
    }

    /// <summary>Looks anew: a store that was locked may have been opened, and the file may be back.</summary>
    public static void Reopen() => (s_file, s_isOpen) = (null, false);

    /// <summary>For tests, which leave the store of whoever runs them alone.</summary>
    public static void UseFile() => Use(null);

    /// <summary>Beside the file, the given store takes what it can, and first what the file has kept for it.</summary>
    internal static void Use(ISecretStore? system)
    {
        s_open = () => system;
        s_file = null;
        Open();
    }

    private static void Open()
    {
        s_system = s_open();
        s_file ??= new();
        s_isOpen = true;
        foreach (var (key, value) in s_file.Values.ToArray())
        {
            if (s_system?.Set(key, value) == true)
                s_file.Set(key, null);
        }
    }

    private static void Check(string key) => ArgumentException.ThrowIfNullOrEmpty(key);

    private sealed class SecretFile
    {
        private readonly Dictionary<string, string> m_values = [];

        /// <summary>Texts that can't be deciphered now, and perhaps at the next start.</summary>
        private readonly Dictionary<string, string> m_sealed = [];

        /// <summary>Of this folder alone, so that the one file tells nothing without the other.</summary>
        private string? m_passPhrase = UserFolder.Read(PASS_PHRASE_FILE, static file => JsonSerializer.Deserialize<string>(file));

        private bool m_isSaved = true, m_hasForgotten;

        public SecretFile()
        {
            var kept = UserFolder.Read(FILE, static file => JsonSerializer.Deserialize<Dictionary<string, string?>>(file));
            IsHeld = (m_passPhrase == null && UserFolder.Has(PASS_PHRASE_FILE)) || (kept == null && UserFolder.Has(FILE));
            if (IsHeld || kept == null)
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

        /// <summary>One of the two files is there but can't be read. Neither may be replaced by what is known without it.</summary>
        public bool IsHeld { get; }

        public IReadOnlyDictionary<string, string> Values => m_values;

        public string? Get(string key) => m_values.GetValueOrDefault(key);

        public bool Set(string key, string? value)
        {
            if (IsHeld)
                return false;
            if (m_values.GetValueOrDefault(key) != value || m_sealed.ContainsKey(key))
            {
                m_isSaved = false;
                m_sealed.Remove(key);
                if (value == null)
                    m_hasForgotten |= m_values.Remove(key);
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
                    UserFolder.Replace(PASS_PHRASE_FILE, JsonSerializer.SerializeToUtf8Bytes(made));
                    m_passPhrase = made;
                }
                var kept = m_values.ToDictionary(static v => v.Key, v => StringCipher.Encrypt(v.Value, m_passPhrase));
                foreach (var (key, text) in m_sealed)
                    kept[key] = text;
                kept[VERSION] = ENCIPHERED;
                UserFolder.Replace(FILE, JsonSerializer.SerializeToUtf8Bytes(kept));
                if (m_hasForgotten)
                    UserFolder.ForgetDamaged(FILE);
                m_hasForgotten = false;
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
