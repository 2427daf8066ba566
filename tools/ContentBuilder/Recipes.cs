using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;

namespace Engine.ContentBuilder;

/// <summary>Tells whether something would be made differently than before. What was made by the same code needn't be made again.</summary>
internal static class Recipes
{
    private static readonly Dictionary<string, string> s_versions = [];

    /// <summary>Another text whenever a source file in question has changed; without sources, with every build of the program.</summary>
    /// <param name="pattern">The files beside the caller's.</param>
    /// <param name="caller">Filled by the compiler.</param>
    public static string Version(string pattern, [CallerFilePath] string caller = "")
    {
        lock (s_versions)
        {
            if (!s_versions.TryGetValue(pattern, out string? version))
                s_versions.Add(pattern, version = Read(Path.GetDirectoryName(caller)!, pattern));
            return version;
        }
    }

    private static string Read(string folder, string pattern)
    {
        if (!Directory.Exists(folder))
            return typeof(Recipes).Module.ModuleVersionId.ToString("N");
        var all = new StringBuilder();
        foreach (string file in Directory.GetFiles(folder, pattern).Order(StringComparer.Ordinal))
            all.Append(Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(file))));
        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(all.ToString())))[..32];
    }
}
