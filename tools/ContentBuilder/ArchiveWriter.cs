using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using SkiaSharp;

namespace Engine.ContentBuilder;

/// <summary>Writes an archive: pictures packed into pages a folder, all else as it is, and the manifest.</summary>
internal sealed class ArchiveWriter(Rasteriser rasteriser)
{
    /// <summary>Every entry's time, so that equal content gives equal files.</summary>
    public static readonly DateTimeOffset TIME = new(2020, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>Another text whenever the archive would come out differently.</summary>
    public static string KeyOf(ArchivePlan archive)
    {
        var all = new StringBuilder(typeof(ArchiveWriter).Module.ModuleVersionId.ToString());
        all.AppendJoin(' ', archive.Dependencies);
        foreach (var asset in archive.Assets)
            all.Append($"\n{asset.Entry} {asset.Source?.Hash} {string.Join(' ', asset.Uses.Select(u => u.Id(archive)))}");
        foreach (var picture in archive.Pictures)
        {
            all.Append($"\n{picture.Path} {picture.IsAlone} {picture.Settings.Units} {picture.Settings.Scale} ")
                .AppendJoin(' ', picture.Settings.Border.Concat(picture.Settings.Pivot)).Append(Convert.ToHexString(SHA256.HashData(picture.File)));
        }
        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(all.ToString())))[..32];
    }

    public void Write(ArchivePlan archive, string path)
    {
        var places = new Dictionary<PicturePlan, Place>();
        var pages = DrawPages(archive, places);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        string fresh = path + ".new";
        using (var zip = new ZipArchive(File.Create(fresh), ZipArchiveMode.Create))
        {
            foreach (var (name, png) in pages.OrderBy(p => p.Name, StringComparer.Ordinal))
                Add(zip, name, png, CompressionLevel.NoCompression);
            foreach (var asset in archive.Assets.Where(a => a.Picture == null))
                Add(zip, asset.Entry.File, asset.Made ?? asset.Source!.Bytes, CompressionLevel.Optimal);
            Add(zip, ArchiveFile.MANIFEST, Manifest(archive, places, pages.Select(p => p.Name)), CompressionLevel.Optimal);
        }
        File.Move(fresh, path, overwrite: true);
    }

    public static void Add(ZipArchive zip, string name, byte[] bytes, CompressionLevel level)
    {
        var entry = zip.CreateEntry(name, level);
        entry.LastWriteTime = TIME;
        using var stream = entry.Open();
        stream.Write(bytes);
    }

    private List<(string Name, byte[] Png)> DrawPages(ArchivePlan archive, Dictionary<PicturePlan, Place> places)
    {
        var drawn = archive.Pictures.AsParallel().AsOrdered().Select(p => (Plan: p, Picture: rasteriser.Draw(p))).ToList();
        var pages = new List<(string Name, Picture Picture)>();
        foreach (var (plan, picture) in drawn.Where(d => IsAlone(d.Plan, d.Picture)))
        {
            pages.Add((plan.Path + ".png", picture));
            places.Add(plan, new(plan.Path + ".png", 0, 0, picture.Width, picture.Height));
        }

        // Pictures of one folder are used together.
        foreach (var folder in drawn.Where(d => !IsAlone(d.Plan, d.Picture)).GroupBy(d => d.Plan.Folder))
        {
            var members = folder.ToList();
            var (made, at) = AtlasPacker.Pack(members.ConvertAll(m => m.Picture));
            string name = folder.Key.Length == 0 ? "page" : $"{folder.Key}/page";
            for (int i = 0; i < made.Count; i++)
                pages.Add(($"{name}-{i}.png", made[i]));
            for (int i = 0; i < at.Length; i++)
                places.Add(members[i].Plan, new($"{name}-{at[i].Page}.png", at[i].X, at[i].Y, members[i].Picture.Width, members[i].Picture.Height));
        }
        return [.. pages.AsParallel().AsOrdered().Select(p => (p.Name, Encode(p.Picture)))];

        static bool IsAlone(PicturePlan plan, Picture picture) => plan.IsAlone || !AtlasPacker.Fits(picture);
    }

    private static unsafe byte[] Encode(Picture picture)
    {
        fixed (byte* pixels = picture.Pixels)
        {
            var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
            using var map = new SKPixmap(info, (nint)pixels);
            using var data = map.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, 4)) ?? throw new InvalidOperationException("A page can't be encoded.");
            return data.ToArray();
        }
    }

    private static byte[] Manifest(ArchivePlan archive, Dictionary<PicturePlan, Place> places, IEnumerable<string> pages)
    {
        using var stream = new MemoryStream();
        using (var json = new Utf8JsonWriter(stream, new() { Indented = true }))
        {
            json.WriteStartObject();
            WriteList("dependencies", archive.Dependencies);
            json.WriteStartArray("assets");
            foreach (string page in pages.Order(StringComparer.Ordinal))
                WriteAsset(new(page[..^".png".Length], "Texture", page, "", []), []);
            foreach (var asset in archive.Assets)
            {
                if (asset.Picture == null)
                    WriteAsset(asset.Entry, asset.Uses.Select(u => u.Id(archive)));
                else if (asset.Entry.Kind == "Sprite")
                    WriteSprite(asset.Entry, asset.Picture, places[asset.Picture]);
            }
            json.WriteEndArray();
            json.WriteEndObject();

            void WriteAsset(AssetEntry entry, IEnumerable<string> uses)
            {
                json.WriteStartObject();
                json.WriteString("path", entry.Path);
                json.WriteString("kind", entry.Kind);
                json.WriteString("file", entry.File);
                if (entry.Settings.Length > 0)
                    json.WriteString("settings", entry.Settings);
                WriteList("uses", uses);
                json.WriteEndObject();
            }

            void WriteSprite(AssetEntry entry, PicturePlan picture, Place place)
            {
                float scale = picture.Settings.Scale;
                float[] settings = [place.X, place.Y, place.Width, place.Height, .. picture.Settings.Pivot, picture.Settings.Units * scale,
                    .. picture.Settings.Border.Select(b => b * scale)];
                WriteAsset(entry with { File = place.Page, Settings = string.Join(' ', settings.Select(s => s.ToString(System.Globalization.CultureInfo.InvariantCulture))) },
                    [$":Texture:{place.Page[..^".png".Length]}"]);
            }

            void WriteList(string name, IEnumerable<string> items)
            {
                json.WriteStartArray(name);
                foreach (string item in items)
                    json.WriteStringValue(item);
                json.WriteEndArray();
            }
        }
        return stream.ToArray();
    }

    /// <summary>Where a picture lies on its page; rows count from the top.</summary>
    private sealed record Place(string Page, int X, int Y, int Width, int Height);
}
