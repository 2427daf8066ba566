using System.Text;

namespace Engine.ContentBuilder;

/// <summary>Finds the font files that the builder comes with: "Inter-Bold" is in a package, those for other scripts lie beside it.</summary>
internal static class FontFiles
{
    private const string INTER = "Inter-";

    // Those of looks/fonts/Main.xml, in their order.
    private static readonly Lazy<Font>[] s_letters = [.. new[] { "Inter-Medium", "DejaVuSans", "DroidSansFallbackFull", "NanumSquareRoundR", "NotoEmoji" }.Select(static n => new Lazy<Font>(() => new(n, Find(n)!)))];

    private static readonly string s_folder = Path.Combine(AppContext.BaseDirectory, "fonts");
    private static readonly Lazy<byte[]> s_inter = new(static () => ReadResource("Inter.dll", "!AvaloniaResources"));

    /// <summary>Whether the fonts of texts have a sign.</summary>
    public static bool Knows(Rune sign) => Array.Exists(s_letters, f => f.Value.Has(sign.Value));

    /// <summary>Null when there is none of this name.</summary>
    public static byte[]? Find(string name)
    {
        if (name.StartsWith(INTER, StringComparison.Ordinal))
            return FindInter(name);
        string file = Path.Combine(s_folder, name + ".ttf");
        return File.Exists(file) ? File.ReadAllBytes(file) : null;
    }

    /// <summary>
    /// The package holds its fonts in a resource: the length of an index, its version and count, entries of path, offset and size,
    /// then the files.
    /// </summary>
    private static byte[]? FindInter(string name)
    {
        byte[] resource = s_inter.Value;
        using var reader = new BinaryReader(new MemoryStream(resource), Encoding.UTF8);
        int start = 4 + reader.ReadInt32();
        reader.ReadInt32();
        for (int count = reader.ReadInt32(); count > 0; count--)
        {
            string path = reader.ReadString();
            int offset = reader.ReadInt32(), size = reader.ReadInt32();
            if (Path.GetFileNameWithoutExtension(path) == name)
                return resource[(start + offset)..(start + offset + size)];
        }
        return null;
    }

    // The library itself needs a framework that we don't have, so it is read, not loaded.
    private static byte[] ReadResource(string file, string name)
    {
        using var library = new System.Reflection.PortableExecutable.PEReader(File.OpenRead(Path.Combine(s_folder, file)));
        var metadata = System.Reflection.Metadata.PEReaderExtensions.GetMetadataReader(library);
        var resource = metadata.ManifestResources.Select(metadata.GetManifestResource).First(r => metadata.GetString(r.Name) == name);
        var block = library.GetSectionData(library.PEHeaders.CorHeader!.ResourcesDirectory.RelativeVirtualAddress).GetReader((int)resource.Offset, 4);
        int length = block.ReadInt32();
        return [.. library.GetSectionData(library.PEHeaders.CorHeader.ResourcesDirectory.RelativeVirtualAddress).GetContent((int)resource.Offset + 4, length)];
    }
}
