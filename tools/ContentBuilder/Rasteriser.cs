using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;
using Svg.Skia;

namespace Engine.ContentBuilder;

/// <summary>Turns pictures into pixels and remembers them, so that only changed ones are drawn again.</summary>
internal sealed class Rasteriser(string cacheFolder)
{
    // A first build draws all pictures, which takes its time; whoever changes some wants to hear of them at once.
    private const int MANY = 50;

    // In pixels, a side. Not every graphics card takes larger ones.
    private const int LARGEST = 8192;

    /// <summary>The names of the remembered pictures that this build needed.</summary>
    private readonly HashSet<string> m_used = [];

    public Picture Draw(PicturePlan plan)
    {
        if (!plan.IsSvg)
            return Make(plan);
        string path = Path.Combine(cacheFolder, Use(plan));
        if (File.Exists(path))
            return Load(path);
        var drawn = Make(plan);
        Save(drawn, path);
        return drawn;
    }

    private static Picture Make(PicturePlan plan) => Mishap.Name(plan.Shown, () => plan.IsSvg ? DrawSvg(plan) : Picture.Decode(plan.File, LARGEST, isWhole: true));

    /// <summary>Remembers pictures that this build doesn't draw.</summary>
    public void Keep(IEnumerable<PicturePlan> pictures)
    {
        foreach (var plan in pictures.Where(p => p.IsSvg))
            Use(plan);
    }

    /// <summary>Where something made of pictures is remembered.</summary>
    public string PathOf(string name) => Path.Combine(cacheFolder, name);

    /// <summary>Removes what no picture needed; packed pages go after a day, since archives that are left as they are don't ask for theirs.</summary>
    public void Tidy()
    {
        foreach (var file in new DirectoryInfo(cacheFolder).EnumerateFiles())
        {
            if (!m_used.Contains(file.Name) && (file.Extension.Length == 0 || file.LastWriteTimeUtc < DateTime.UtcNow.AddDays(-1)))
                file.Delete();
        }
    }

    private string Use(PicturePlan plan)
    {
        string key = Convert.ToHexString(SHA256.HashData([.. plan.File, .. Encoding.UTF8.GetBytes(Recipes.Version("Rasteriser.cs")), .. BitConverter.GetBytes(plan.Settings.Scale)]))[..32];
        lock (m_used)
            m_used.Add(key);
        return key;
    }

    /// <summary>What is wrong with pictures that were never drawn, for who is told of other mistakes and doesn't get as far as drawing.</summary>
    public IEnumerable<ContentProblem> FindBroken(IEnumerable<PicturePlan> pictures)
    {
        var fresh = pictures.Where(p => !p.IsSvg || !File.Exists(Path.Combine(cacheFolder, Use(p)))).ToList();
        foreach (var plan in fresh)
        {
            if (PictureFaults.Find(plan) is { } problem)
                yield return problem;
            else if (fresh.Count <= MANY && FindUndrawable(plan) is { } undrawable)
                yield return undrawable;
        }
    }

    private static ContentProblem? FindUndrawable(PicturePlan plan)
    {
        try
        {
            Make(plan);
            return null;
        }
        catch (ContentException e)
        {
            return e.Problem;
        }
    }

    private static Picture DrawSvg(PicturePlan plan)
    {
        if (PictureFaults.Find(plan) is { } problem)
            throw new ContentException(problem);
        using var svg = new SKSvg();
        SKPicture? picture;
        try
        {
            picture = svg.Load(new MemoryStream(plan.File));
        }
        catch (Exception e) when (e is System.Xml.XmlException or FormatException or ArgumentException)
        {
            throw new ContentException(e is System.Xml.XmlException x ? ContentProblem.At(plan.Shown, x) : new(plan.Shown, 1, 1, e.Message));
        }
        if (picture == null || picture.CullRect.IsEmpty)
            throw new ContentException(new(plan.Shown, 1, 1, "The picture is empty or can't be read"));
        float scale = plan.Settings.Scale;
        if (Math.Max(picture.CullRect.Width, picture.CullRect.Height) * scale > LARGEST)
            throw new ContentException(new(plan.Shown, 1, 1, FormattableString.Invariant($"The picture is {picture.CullRect.Width * scale:0} by {picture.CullRect.Height * scale:0} pixels; {LARGEST} is the most")));
        var info = new SKImageInfo((int)MathF.Ceiling(picture.CullRect.Width * scale), (int)MathF.Ceiling(picture.CullRect.Height * scale),
            SKColorType.Rgba8888, SKAlphaType.Premul);
        using var bitmap = new SKBitmap(info);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear(SKColors.Transparent);
            canvas.Scale(scale);
            canvas.Translate(-picture.CullRect.Left, -picture.CullRect.Top);
            canvas.DrawPicture(picture);
        }
        byte[] pixels = bitmap.Bytes;
        // What the build itself has drawn or cut out is looked at elsewhere, and a blank picture is meant to be one.
        if (!plan.IsPart && plan.Shown.EndsWith(".svg", StringComparison.Ordinal) && pixels.AsSpan().IndexOfAnyExcept((byte)0) < 0 && PictureSizes.HasShapes(plan.File))
            throw new ContentException(new(plan.Shown, 1, 1, "Nothing of this picture can be seen: all of it is hidden, or lies outside of its page"));
        return new(info.Width, info.Height, pixels);
    }

    private static Picture Load(string path)
    {
        using var reader = new BinaryReader(new BrotliStream(File.OpenRead(path), CompressionMode.Decompress));
        int width = reader.ReadInt32(), height = reader.ReadInt32();
        byte[] pixels = new byte[width * height * 4];
        reader.BaseStream.ReadExactly(pixels);
        return new(width, height, pixels);
    }

    private static void Save(Picture picture, string path)
    {
        string fresh = $"{path}.{Guid.NewGuid():N}"; // another build may make the same
        using (var writer = new BinaryWriter(new BrotliStream(File.Create(fresh), CompressionLevel.Fastest)))
        {
            writer.Write(picture.Width);
            writer.Write(picture.Height);
            writer.Write(picture.Pixels.Span);
        }
        File.Move(fresh, path, overwrite: true);
    }
}
