using System.Text.Json;

namespace Engine.ContentBuilder;

/// <summary>What a check of sound content has found out: which assets each one names, and what that asks of archives and pictures.</summary>
internal static class Findings
{
    public static byte[] Of(IEnumerable<ArchivePlan> archives)
    {
        var places = archives.SelectMany(a => a.Assets).Select((a, i) => (a, i)).ToDictionary(a => a.a, a => a.i);
        return JsonSerializer.SerializeToUtf8Bytes(archives.Select(a => new Found([.. a.Dependencies], [.. a.Assets.Select(s => s.Uses.Select(u => places[u]).ToArray())],
            [.. a.Pictures.Select((p, i) => (p, i)).Where(p => p.p.IsTexture).Select(p => p.i)])));
    }

    /// <param name="findings">What <see cref="Of"/> gave for archives with the same assets in the same order.</param>
    public static void Apply(byte[] findings, IReadOnlyCollection<ArchivePlan> archives)
    {
        var assets = archives.SelectMany(a => a.Assets).ToList();
        foreach (var (archive, found) in archives.Zip(JsonSerializer.Deserialize<List<Found>>(findings)!))
        {
            archive.Dependencies.AddRange(found.Dependencies);
            for (int i = 0; i < archive.Assets.Count; i++)
                archive.Assets[i].Uses.AddRange(found.Uses[i].Select(u => assets[u]));
            foreach (int picture in found.Textures)
                archive.Pictures[picture].IsTexture = true;
        }
    }

    private sealed record Found(string[] Dependencies, int[][] Uses, int[] Textures);
}
