using System.Text;

namespace Engine.ContentBuilder;

/// <summary>Finds the font files that packages bring: "Inter-Bold" from its NuGet package, others from Debian's.</summary>
internal static class FontFiles
{
    private const string FOLDER = "/usr/share/fonts/truetype";
    private const string INTER = "Inter-";

    /// <summary>Fonts of the system stand in for letters that ours lacks.</summary>
    public static bool IsOptional(string name) => !name.StartsWith(INTER, StringComparison.Ordinal);

    /// <summary>Null when the package isn't there.</summary>
    public static byte[]? Find(string name)
    {
        if (name.StartsWith(INTER, StringComparison.Ordinal))
            return FindInter(name);
        return Directory.Exists(FOLDER) && Directory.EnumerateFiles(FOLDER, name + ".ttf", SearchOption.AllDirectories).FirstOrDefault() is { } file
            ? File.ReadAllBytes(file)
            : null;
    }

    /// <summary>
    /// The package holds its fonts in a resource: the length of an index, its version and count, entries of path, offset and size,
    /// then the files.
    /// </summary>
    private static byte[]? FindInter(string name)
    {
        using var library = new System.Reflection.PortableExecutable.PEReader(File.OpenRead(Path.Combine(AppContext.BaseDirectory, "fonts", "Inter.dll")));
        byte[] resource = ReadResource(library, "!AvaloniaResources");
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
    private static byte[] ReadResource(System.Reflection.PortableExecutable.PEReader library, string name)
    {
        var metadata = System.Reflection.Metadata.PEReaderExtensions.GetMetadataReader(library);
        var resource = metadata.ManifestResources.Select(metadata.GetManifestResource).First(r => metadata.GetString(r.Name) == name);
        var block = library.GetSectionData(library.PEHeaders.CorHeader!.ResourcesDirectory.RelativeVirtualAddress).GetReader((int)resource.Offset, 4);
        int length = block.ReadInt32();
        return [.. library.GetSectionData(library.PEHeaders.CorHeader.ResourcesDirectory.RelativeVirtualAddress).GetContent((int)resource.Offset + 4, length)];
    }
}
