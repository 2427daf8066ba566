using System.IO.Compression;
using System.Text.Json;

namespace Engine;

/// <summary>An archive on disk: a zip whose manifest.json lists its assets and the archives that they need. Any thread may read.</summary>
internal sealed class ArchiveFile : IDisposable
{
    internal const string MANIFEST = "manifest.json";

    private readonly ZipArchive m_zip;
    private readonly Lock m_lock = new();

    internal ArchiveFile(string path)
    {
        m_zip = new ZipArchive(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));
        try
        {
            using var manifest = JsonDocument.Parse(Read(MANIFEST));
            var root = manifest.RootElement;
            Dependencies = Texts(root.GetProperty("dependencies"));
            Assets = [.. root.GetProperty("assets").EnumerateArray().Select(a => new AssetEntry(Text(a, "path"), Text(a, "kind"), Text(a, "file"),
                Text(a, "settings"), a.TryGetProperty("uses", out var uses) ? Texts(uses) : []))];
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException)
        {
            m_zip.Dispose();
            throw new InvalidDataException($"Its manifest can't be read: {e.Message}", e);
        }
        catch
        {
            m_zip.Dispose();
            throw;
        }

        static string Text(JsonElement e, string name) => e.TryGetProperty(name, out var value) ? value.GetString() ?? "" : "";

        static string[] Texts(JsonElement e) => [.. e.EnumerateArray().Select(t => t.GetString() ?? "")];
    }

    /// <summary>The archives that this one's assets refer to, in their order of loading.</summary>
    internal string[] Dependencies { get; }
    internal AssetEntry[] Assets { get; }

    internal byte[] Read(string entry)
    {
        lock (m_lock)
        {
            var found = m_zip.GetEntry(entry) ?? throw new InvalidDataException($"It lacks {entry}.");
            byte[] bytes = GC.AllocateUninitializedArray<byte>(checked((int)found.Length));
            using var stream = found.Open();
            stream.ReadExactly(bytes);
            return bytes;
        }
    }

    public void Dispose()
    {
        lock (m_lock)
            m_zip.Dispose();
    }
}
