using System.Security.Cryptography;

namespace Engine.ContentBuilder;

/// <summary>A file of the content folder.</summary>
/// <param name="FullPath">Where it lies.</param>
/// <param name="Shown">The path that messages show.</param>
/// <param name="Path">Its path in its archive, with the extension.</param>
internal sealed record SourceFile(string FullPath, string Shown, string Path)
{
    private byte[]? m_bytes;
    private string? m_hash;

    /// <summary>Of the path in the archive.</summary>
    public string Folder => System.IO.Path.GetDirectoryName(Path)!.Replace('\\', '/');

    public string Extension => System.IO.Path.GetExtension(Path).ToLowerInvariant();

    public string PathWithoutExtension => Path[..^System.IO.Path.GetExtension(Path).Length];

    public byte[] Bytes => m_bytes ??= File.ReadAllBytes(FullPath);

    public string Hash => m_hash ??= Convert.ToHexString(SHA256.HashData(Bytes));
}
