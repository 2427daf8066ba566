/*
 * Fills the output folders news and events with the records and articles of the content, and draws
 * a WebP picture for each article out of SVG art from looks. Describe turns an article's parts and
 * their art into a key, by which KeptFiles is asked for the picture, with Draw as the way to make
 * it. An OutputFolder notes what is put there, so Tidy has to come last: it deletes whatever
 * wasn't put before.
 */
using System.Globalization;
using System.Security.Cryptography;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;

namespace Engine.ContentBuilder;

/// <summary>Lays out what the local server publishes, news and quests of events: each as it was written, beside its picture.</summary>
internal sealed class NewsWriter(string source, string output, KeptFiles kept)
{
    // Looks as drawn, and has a quarter of the bytes of a PNG.
    private const int QUALITY = 85;

    public void Write()
    {
        Write("news", 1160, 500);
        Write("events", 400, 400);
    }

    private void Write(string folder, int width, int height)
    {
        string from = Path.Combine(source, folder);
        var to = new OutputFolder(Path.Combine(output, folder));
        if (!Directory.Exists(from))
        {
            // Nothing has been put, so this empties the output of a folder that the content
            // doesn't have.
            to.Tidy();
            return;
        }
        // The server looks for the articles, so what belongs to one is there before it.
        foreach (string record in Directory.EnumerateFiles(from, "*.json"))
            to.Put(Path.GetFileName(record), File.ReadAllBytes(record));
        // Articles are done in parallel. If one throws, Tidy isn't reached and the old files stay.
        Directory.EnumerateFiles(from, "*.xml").AsParallel().ForAll(file =>
        {
            string name = Path.GetFileName(file);
            var article = MarkupFile.Parse($"content/{folder}/{name}", File.ReadAllBytes(file));
            byte[] picture = kept.Get(KeptFiles.Key([$"{width}", Recipes.Version("NewsWriter.cs"), .. Describe(article.Root)]), () => Draw(article.Root, width, height))!;
            to.Put(Path.ChangeExtension(name, ".webp"), picture);
            to.Put(name, File.ReadAllBytes(file));
        });
        to.Tidy();
    }

    /// <summary>All that a picture is made of.</summary>
    private IEnumerable<string> Describe(XElement article)
    {
        foreach (var part in article.Elements("Picture").Elements("Part"))
        {
            string file = FileOf(part);
            // The part's XML and the hash of its art, so a change to either gives another key.
            // Missing art doesn't fail here; Draw does that and names the part.
            yield return $"{part} {(File.Exists(file) ? Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(file))) : "")}";
        }
    }

    private IEnumerable<string> Art()
    {
        string looks = Path.Combine(source, "looks");
        return Directory.EnumerateFiles(looks, "*.svg", SearchOption.AllDirectories).Select(f => Path.ChangeExtension(Path.GetRelativePath(looks, f), null).Replace('\\', '/'));
    }

    private string FileOf(XElement part) => Path.Combine(source, "looks", part.Attribute("art")?.Value + ".svg");

    /// <summary>Puts pictures of the looks together, the first one at the back.</summary>
    private byte[] Draw(XElement article, int width, int height)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        var parts = article.Element("Picture")?.Elements("Part") ?? throw Wrong(article, "An article needs a Picture with its Parts");
        foreach (var part in parts)
        {
            string file = FileOf(part);
            using var svg = new SKSvg();
            if (!File.Exists(file) || svg.Load(file) is not { } drawing)
                throw Wrong(part, MarkupReader.Unknown($"The looks have no art '{part.Attribute("art")?.Value}'", part.Attribute("art")?.Value ?? "", Art()));
            // Both attributes are joined, then split: at="580 250" and height="300" give 580, 250
            // and 300. A missing attribute leaves an empty piece, which is no number and is
            // refused.
            float[] place = [.. $"{part.Attribute("at")?.Value} {part.Attribute("height")?.Value}".Split(' ').Select(t
                => float.TryParse(t, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : throw Wrong(part, "A part needs its centre in 'at' and its 'height'"))];
            if (place.Length != 3)
                throw Wrong(part, "A part needs its centre in 'at' and its 'height'");
            // Art of 200 by 100 at height 300 gives half = 150 and side = 300; about x = 580 it
            // spans 280 to 880. A part may stick out of the picture, but not lie wholly outside.
            float half = place[2] / 2, side = half * drawing.CullRect.Width / drawing.CullRect.Height;
            if (place[0] + side <= 0 || place[0] - side >= width || place[1] + half <= 0 || place[1] - half >= height)
                throw Wrong(part, $"All of this part lies outside of the picture, which is {width} by {height}");
            canvas.Save();
            // The last call acts on the drawing first: its middle goes to the origin, then it is
            // scaled to its height, then moved to its place.
            canvas.Translate(place[0], place[1]);
            canvas.Scale(place[2] / drawing.CullRect.Height);
            canvas.Translate(-drawing.CullRect.MidX, -drawing.CullRect.MidY);
            canvas.DrawPicture(drawing);
            canvas.Restore();
        }
        canvas.Flush();
        using var picture = bitmap.Encode(SKEncodedImageFormat.Webp, QUALITY);
        return picture.ToArray();
    }

    private static ContentException Wrong(XElement at, string message) => new(ContentProblem.At(at, message));
}
