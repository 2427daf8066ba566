using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace Engine.ContentBuilder;

/// <summary>Keeps what takes long to make, under the hash of all that it is made of, so that a small change costs little.</summary>
internal sealed class KeptFiles(string folder)
{
    private readonly ConcurrentDictionary<string, bool> m_used = [];

    /// <summary>Names something by all that it is made of.</summary>
    public static string Key(params IEnumerable<string> of) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', of))))[..32];

    /// <param name="make">Null when it isn't worth keeping, since a mistake was found.</param>
    public byte[]? Get(string key, Func<byte[]?> make) => Find(key, make) is { } path ? File.ReadAllBytes(path) : null;

    /// <summary>Where it lies, for what is large and seldom needed.</summary>
    public string? Find(string key, Func<byte[]?> make)
    {
        string path = Path.Combine(folder, key);
        m_used.TryAdd(key, true);
        if (File.Exists(path))
        {
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow); // for Tidy
            return path;
        }
        if (make() is not { } made)
            return null;
        Directory.CreateDirectory(folder);
        string fresh = $"{path}.{Guid.NewGuid():N}"; // another build may make the same
        File.WriteAllBytes(fresh, made);
        File.Move(fresh, path, overwrite: true);
        return path;
    }

    /// <summary>Removes what no build has asked for since yesterday; the tests' build and the makers' keep different things.</summary>
    public void Tidy()
    {
        foreach (var file in Directory.Exists(folder) ? new DirectoryInfo(folder).EnumerateFiles() : [])
        {
            if (!m_used.ContainsKey(file.Name) && file.LastWriteTimeUtc < DateTime.UtcNow.AddDays(-1))
                file.Delete();
        }
    }
}
