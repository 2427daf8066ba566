using System.Buffers.Binary;
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

/// <summary>Writes the game's picture in several sizes as systems want it for a program's file.</summary>
internal static class IconFiles
{
    /// <summary>For Windows: a list of the sizes, places and lengths, then the pictures.</summary>
    public static void WriteIco(string content, string file)
    {
        const int HEAD = 6, ENTRY = 16;
        var pictures = Draw(content, 16, 24, 32, 48, 64, 256);
        using var writer = new BinaryWriter(File.Create(file));
        writer.Write((ushort)0);
        writer.Write((ushort)1);
        writer.Write((ushort)pictures.Count);
        int at = HEAD + ENTRY * pictures.Count;
        foreach (var (size, png) in pictures)
        {
            writer.Write((byte)size); // 256 is written as 0
            writer.Write((byte)size);
            writer.Write((ushort)0);
            writer.Write((ushort)1);
            writer.Write((ushort)32);
            writer.Write(png.Length);
            writer.Write(at);
            at += png.Length;
        }
        foreach (var (_, png) in pictures)
            writer.Write(png);
    }

    /// <summary>For a Mac: pictures behind the names of their sizes.</summary>
    public static void WriteIcns(string content, string file)
    {
        using var writer = new BinaryWriter(File.Create(file));
        var parts = Draw(content, 128, 256, 512, 1024).Zip(["ic07", "ic08", "ic09", "ic10"]).ToList();
        Write("icns", parts.Sum(static p => 8 + p.First.Png.Length));
        foreach (var ((_, png), name) in parts)
        {
            Write(name, png.Length);
            writer.Write(png);
        }

        void Write(string name, int length)
        {
            writer.Write(name.ToCharArray());
            writer.Write(BinaryPrimitives.ReverseEndianness(8 + length));
        }
    }

    private static List<(int Size, byte[] Png)> Draw(string content, params int[] sizes)
        => [.. sizes.Select(size => (size, ProgramIcon.Draw(content, size) ?? throw new FileNotFoundException("The content has no icon.")))];
}
