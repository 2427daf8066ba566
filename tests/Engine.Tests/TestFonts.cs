using System.Reflection;
using System.Text;

namespace Engine.Tests;

/// <summary>The game's letters, out of the package that brings them.</summary>
internal static class TestFonts
{
    private static readonly Dictionary<string, byte[]> s_files = Read();

    public static byte[] File(string weight) => s_files[$"Inter-{weight}.ttf"];

    public static Font Make(string weight = "Medium") => new($"Inter {weight}", File(weight));

    /// <summary>A font that has no characters at all, so that its fallbacks must serve.</summary>
    public static Font Empty()
    {
        byte[] file = [.. File("Regular")];
        file.AsSpan(0, 400).Slice(file.AsSpan(0, 400).IndexOf("cmap"u8), 4)[3] = (byte)'q';
        return new("Empty", file);
    }

    // An index (length, version, count, then path, offset and size of each file), then the files.
    private static Dictionary<string, byte[]> Read()
    {
        var assembly = Assembly.LoadFrom(Path.Combine(AppContext.BaseDirectory, "Inter.dll"));
        using var stream = assembly.GetManifestResourceStream("!AvaloniaResources")!;
        byte[] all = new byte[stream.Length];
        stream.ReadExactly(all);
        using var reader = new BinaryReader(new MemoryStream(all), Encoding.UTF8);
        int start = 4 + reader.ReadInt32();
        reader.ReadInt32();
        var files = new Dictionary<string, byte[]>();
        for (int left = reader.ReadInt32(); left > 0; left--)
        {
            string path = reader.ReadString();
            int offset = reader.ReadInt32(), size = reader.ReadInt32();
            files[Path.GetFileName(path)] = all.AsSpan(start + offset, size).ToArray();
        }
        return files;
    }
}
