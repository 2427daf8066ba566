using System.IO.Compression;
using System.Text.Json;

namespace Engine;

/// <summary>An archive on disk: a zip whose manifest.json lists its assets and the archives that they need. Any thread may read.</summary>
internal sealed class ArchiveFile : IDisposable
{
    internal const string MANIFEST = "manifest.json";

    private readonly string m_path;
    private readonly FileStream m_file;
    private readonly ZipArchive m_zip;
    private readonly Lock m_lock = new();

    // Who reads one file of a pack soon reads the next.
    private readonly Dictionary<string, WeakReference<byte[]>> m_packs = [];

    internal ArchiveFile(string path)
    {
        m_path = path;
        m_file = UserFolder.OpenWhenFree(path);
        m_zip = new ZipArchive(m_file);
        try
        {
            (Dependencies, Assets) = ManifestReader.Read(Read(MANIFEST));
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException or OverflowException)
        {
            m_zip.Dispose();
            throw new InvalidDataException($"Its manifest can't be read: {e.Message}", e);
        }
        catch
        {
            m_zip.Dispose();
            throw;
        }
    }

    /// <summary>The archives that this one's assets refer to, in their order of loading.</summary>
    internal string[] Dependencies { get; }
    internal AssetEntry[] Assets { get; }

    /// <summary>An asset's file.</summary>
    internal byte[] Read(AssetEntry asset) => asset.Pack == null ? Read(asset.File) : Peek(asset).ToArray();

    /// <summary>The same without a copy: the whole pack lives as long as the part.</summary>
    internal ReadOnlyMemory<byte> Peek(AssetEntry asset)
    {
        if (asset.Pack is not { } packed)
            return Read(asset.File);
        byte[] pack = ReadPack(packed.Name);
        return packed.Start <= pack.Length && packed.Length <= pack.Length - packed.Start
            ? pack.AsMemory(packed.Start, packed.Length)
            : throw new InvalidDataException($"{packed.Name} lacks {asset.File}.");
    }

    /// <summary>The same for a large one that needn't be in memory as a whole. It can still be read when the archive is closed.</summary>
    internal Stream Open(AssetEntry asset)
    {
        if (asset.Pack == null)
        {
            lock (m_lock)
            {
                if (FilePart.Find(m_zip.GetEntry(asset.File), m_file) is var (start, length))
                    return new FilePart(File.OpenHandle(m_path, share: FileShare.Read | FileShare.Delete), start, length);
            }
        }
        return new MemoryStream(Read(asset));
    }

    private byte[] ReadPack(string name)
    {
        lock (m_lock)
        {
            if (m_packs.TryGetValue(name, out var known) && known.TryGetTarget(out byte[]? pack))
                return pack;
            pack = Read(name);
            m_packs[name] = new(pack);
            return pack;
        }
    }

    internal byte[] Read(string name)
    {
        lock (m_lock)
        {
            var found = m_zip.GetEntry(name) ?? throw new InvalidDataException($"It lacks {name}.");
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
