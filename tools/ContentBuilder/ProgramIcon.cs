using System.Xml;
using SkiaSharp;
using Svg.Skia;

namespace Engine.ContentBuilder;

/// <summary>The picture of the program itself, for its window and its file.</summary>
public static class ProgramIcon
{
    private const string FILE = "icon.svg", SHOWN = "content/" + FILE;

    /// <summary>That of the window. It is seldom changed, and to draw anything at all takes its time.</summary>
    internal static void Write(string source, string path, KeptFiles kept)
    {
        const int SIZE = 256;
        string file = Path.Combine(source, FILE);
        if (File.Exists(file))
            File.Copy(kept.Find(KeptFiles.Key(Recipes.Version("ProgramIcon.cs"), File.ReadAllText(file)), () => Draw(source, SIZE))!, path, overwrite: true);
        else
            File.Delete(path);
    }

    /// <summary>Null when the content has none.</summary>
    /// <param name="source">The folder "content".</param>
    /// <param name="size">Of its sides, in pixels.</param>
    public static byte[]? Draw(string source, int size)
    {
        string file = Path.Combine(source, FILE);
        if (!File.Exists(file))
            return null;
        using var svg = new SKSvg();
        var picture = Read(svg, file);
        using var bitmap = new SKBitmap(new SKImageInfo(size, size, SKColorType.Rgba8888, SKAlphaType.Premul));
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear(SKColors.Transparent);
            canvas.Scale(size / picture.CullRect.Width, size / picture.CullRect.Height);
            canvas.DrawPicture(picture);
        }
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    private static SKPicture Read(SKSvg svg, string file)
    {
        const string UNREAD = "The picture is empty or can't be read";
        SKPicture? picture;
        try
        {
            picture = svg.Load(file);
        }
        catch (Exception e) when (e is not OutOfMemoryException) // XML that is no drawing trips the reader in many ways
        {
            throw new ContentException(e is XmlException x ? ContentProblem.At(SHOWN, x) : new(SHOWN, 1, 1, UNREAD));
        }
        return picture is { CullRect.IsEmpty: false } ? picture : throw new ContentException(new(SHOWN, 1, 1, UNREAD));
    }
}
