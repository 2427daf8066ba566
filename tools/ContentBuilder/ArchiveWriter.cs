/*
 * Turns an ArchivePlan into a zip whose bytes depend only on its content, and gives a key by which
 * a caller can tell whether it must be written again. Write draws the pages first, then stores the
 * other files and lastly the manifest, which needs the places from DrawPages and the packs that
 * PackFiles sets on the entries. Pages are kept per folder under a key of their own, so a changed
 * picture redraws just its folder. Both keys are built on KeyOf for a picture.
 */
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using SkiaSharp;

namespace Engine.ContentBuilder;

/// <summary>Writes an archive: pictures packed into pages a folder, all else as it is, and the manifest.</summary>
internal sealed class ArchiveWriter(Rasteriser rasteriser)
{
    // In bytes. A pack is read whole when one of its files is needed.
    private const int SMALL = 1 << 13, PACK = 1 << 16;

    /// <summary>Every entry's time, so that equal content gives equal files.</summary>
    public static readonly DateTimeOffset TIME = new(2020, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>Another text whenever the archive would come out differently.</summary>
    public static string KeyOf(ArchivePlan archive)
    {
        // The recipes' version comes first, so a change in it gives another key even when all
        // content is the same.
        var all = new StringBuilder(Recipes.Version("*.cs"));
        all.AppendJoin(' ', archive.Dependencies);
        foreach (var asset in archive.Assets)
        {
            // The name of a kept file stands for its content, so the file needn't be read here.
            // Otherwise made bytes go before the source, as in PackFiles.
            string hash = Path.GetFileName(asset.Kept) ?? (asset.Made != null ? Convert.ToHexString(SHA256.HashData(asset.Made)) : asset.Source!.Hash);
            // Uses are written as seen from this archive: ":Sprite:a/b" for its own, with the
            // archive's name in front for another's. Write replaces entries of packed files, so
            // take the key before it.
            all.Append($"\n{asset.Entry} {hash} {string.Join(' ', asset.Uses.Select(u => u.Id(archive)))}");
        }
        foreach (var picture in archive.Pictures)
            all.Append('\n').Append(KeyOf(picture));
        // The first 32 hex digits are 128 bits of the hash, enough to tell contents apart and
        // short enough for a name.
        return Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(all.ToString())))[..32];
    }

    public void Write(ArchivePlan archive, string path)
    {
        var places = new Dictionary<PicturePlan, Place>();
        var pages = DrawPages(archive, places);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // Written beside the target and moved at the end, so a build that breaks off leaves the
        // old archive whole.
        string fresh = path + ".new";
        using (var zip = new ZipArchive(File.Create(fresh), ZipArchiveMode.Create))
        {
            // Sorted by name with ordinal comparison, so the order doesn't hang on the machine's
            // language. PNG is compressed already, and packing it again would only cost time.
            foreach (var (name, png) in pages.OrderBy(p => p.Name, StringComparer.Ordinal))
                Add(zip, name, png, CompressionLevel.NoCompression);
            // Music is read where it lies.
            PackFiles(archive, (name, bytes) => Add(zip, name, bytes, bytes.AsSpan().StartsWith("PK"u8) ? CompressionLevel.NoCompression : CompressionLevel.Optimal));
            // Must come after PackFiles, which only then has told each entry its pack and place.
            Add(zip, ArchiveFile.MANIFEST, Manifest(archive, places, pages.Select(p => p.Name)), CompressionLevel.Optimal);
        }
        // Only after the block above has closed the zip, since its directory is written at the
        // end.
        File.Move(fresh, path, overwrite: true);
    }

    public static void Add(ZipArchive zip, string name, byte[] bytes, CompressionLevel level)
    {
        var entry = zip.CreateEntry(name, level);
        // Has to be set before the entry is opened; in Create mode ZipArchive refuses it
        // afterwards.
        entry.LastWriteTime = TIME;
        // Closed before the method returns, because a zip that is being created allows only one
        // open entry at a time.
        using var stream = entry.Open();
        stream.Write(bytes);
    }

    /// <summary>Opening an entry costs more than reading a small file, so those are put together, in their order.</summary>
    private static void PackFiles(ArchivePlan archive, Action<string, byte[]> add)
    {
        var pack = new MemoryStream();
        int packs = 0;
        foreach (var asset in archive.Assets.Where(a => a.Picture == null))
        {
            byte[] file = asset.Markup is { } markup ? PackedMarkup.Write(markup.Root) : asset.Kept is { } kept ? File.ReadAllBytes(kept) : asset.Made ?? asset.Source!.Bytes;
            // A file of exactly 8192 bytes still goes into a pack. Larger ones stand alone under
            // their own name and don't end the current pack.
            if (file.Length > SMALL)
            {
                add(asset.Entry.File, file);
                continue;
            }
            // A pack is closed before it would grow beyond 65536 bytes: with 60000 in it, a file
            // of 6000 opens the next one and starts there at 0.
            if (pack.Length + file.Length > PACK)
                AddPack();
            // Start is the length before the file is written, and the name uses the number that
            // AddPack will give, so this must stand before the Write.
            asset.Entry = asset.Entry with { Pack = new($"pack-{packs}", (int)pack.Length, file.Length) };
            pack.Write(file);
        }
        // The last pack is seldom full and has to be closed here; without small files there is
        // none.
        if (pack.Length > 0)
            AddPack();

        void AddPack()
        {
            add($"pack-{packs++}", pack.ToArray());
            // Also moves the position back to 0, so the next file starts a new pack in the same
            // buffer.
            pack.SetLength(0);
        }
    }

    /// <summary>Pictures of one folder are used together, so they share pages.</summary>
    private List<Page> DrawPages(ArchivePlan archive, Dictionary<PicturePlan, Place> places)
    {
        var pages = new List<Page>();
        // Folders are drawn side by side but come back in their order. The loop itself runs on one
        // thread, so places needs no lock.
        foreach (var folder in archive.Pictures.GroupBy(p => p.Folder).AsParallel().AsOrdered().Select(g => (Plans: g.ToList(), Drawn: DrawFolder(g.Key, [.. g]))))
        {
            pages.AddRange(folder.Drawn.Pages);
            for (int i = 0; i < folder.Plans.Count; i++)
                places.Add(folder.Plans[i], folder.Drawn.Places[i]);
        }
        return pages;
    }

    /// <summary>Packs a folder's pictures, or takes the pages of the last build if none of them has changed.</summary>
    private FolderPages DrawFolder(string name, List<PicturePlan> plans)
    {
        string drawing = Recipes.Version("Rasteriser.cs") + Recipes.Version("AtlasPacker.cs") + Recipes.Version("ArchiveWriter.cs");
        // Holds the folder's name too, since the names of the pages contain it.
        string key = Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', plans.Select(KeyOf).Prepend(name).Prepend(drawing)))))[..32];
        string kept = rasteriser.PathOf(key + ".pages");
        if (File.Exists(kept))
        {
            rasteriser.Keep(plans);
            return JsonSerializer.Deserialize<FolderPages>(File.ReadAllBytes(kept))!;
        }
        var drawn = plans.AsParallel().AsOrdered().Select(p => (Plan: p, Picture: rasteriser.Draw(p))).ToList();
        var pages = new List<(string Name, Picture Picture)>();
        // Lies parallel to plans. Lone pictures fill their places in the first loop, packed ones
        // in the last, and together no index is left out.
        var places = new Place[plans.Count];
        var together = new List<int>();
        for (int i = 0; i < drawn.Count; i++)
        {
            var (plan, picture) = drawn[i];
            // A picture too big for a page becomes a texture of its own, just as one that asks for
            // it.
            if (!plan.IsAlone && AtlasPacker.Fits(picture))
            {
                together.Add(i);
                continue;
            }
            pages.Add((plan.Path + ".png", picture));
            places[i] = new(plan.Path + ".png", 0, 0, picture.Width, picture.Height);
        }
        // The packer knows only the positions in its own list; together[i] leads from there back
        // to the plan.
        var (made, at) = AtlasPacker.Pack(together.ConvertAll(i => drawn[i].Picture));
        // Pictures in the root get "page-0.png", those in "icons" get "icons/page-0.png".
        string prefix = name.Length == 0 ? "page" : $"{name}/page";
        for (int i = 0; i < made.Count; i++)
            pages.Add(($"{prefix}-{i}.png", made[i]));
        for (int i = 0; i < at.Length; i++)
        {
            var picture = drawn[together[i]].Picture;
            places[together[i]] = new($"{prefix}-{at[i].Page}.png", at[i].X, at[i].Y, picture.Width, picture.Height, IsPacked: true);
        }
        var result = new FolderPages([.. pages.AsParallel().AsOrdered().Select(p => new Page(p.Name, Encode(p.Picture)))], places);
        File.WriteAllBytes(kept + ".new", JsonSerializer.SerializeToUtf8Bytes(result));
        File.Move(kept + ".new", kept, overwrite: true); // whole or not at all, also when the disk is full
        return result;
    }

    /// <summary>
    /// Goes into the key of the archive and that of the folder. A setting that changes pixels or
    /// manifest has to be named here, or old pages would be taken for the new ones.
    /// </summary>
    private static string KeyOf(PicturePlan picture)
        => $"{picture.Path} {picture.IsAlone} {picture.Settings.Repeats} {picture.Settings.Units} {picture.Settings.Scale} {string.Join(' ', picture.Settings.Border.Concat(picture.Settings.Pivot))} "
            + Convert.ToHexString(SHA256.HashData(picture.File));

    private static unsafe byte[] Encode(Picture picture)
    {
        // The pixmap only points to the pixels, so they must stay pinned until the encoder is
        // done; ToArray then copies the result out. Rows are read without gaps, four bytes a
        // pixel.
        fixed (byte* pixels = picture.Pixels.Span)
        {
            var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
            using var map = new SKPixmap(info, (nint)pixels);
            using var data = map.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, 4)) ?? throw new InvalidOperationException("A page can't be encoded.");
            return data.ToArray();
        }
    }

    private static byte[] Manifest(ArchivePlan archive, Dictionary<PicturePlan, Place> places, IEnumerable<string> pages)
    {
        // The first picture found on a page speaks for the whole page: repeating goes first, then
        // being packed, and a lone picture without either gets an empty text.
        var settings = places.DistinctBy(p => p.Value.Page).ToDictionary(p => p.Value.Page, p => p.Key.Settings.Repeats ? TextureKind.REPEATS : p.Value.IsPacked ? TextureKind.PAGE : "");
        using var stream = new MemoryStream();
        using (var json = new Utf8JsonWriter(stream))
        {
            json.WriteStartObject();
            WriteList("dependencies", archive.Dependencies);
            json.WriteStartArray("assets");
            foreach (string page in pages.Order(StringComparer.Ordinal))
                WriteAsset(new(page[..^".png".Length], "Texture", page, settings[page], []), []);
            foreach (var asset in archive.Assets)
            {
                // An asset with a picture that isn't a sprite gets no entry here, because its page
                // is already listed above as a texture.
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
                if (entry.Pack is { } pack)
                {
                    // Files of a pack follow one another, so that only the first must name it.
                    if (pack.Start == 0)
                        json.WriteString("pack", pack.Name);
                    // Only the length is written: a file starts where the one before it in the
                    // pack ended, so the order of the assets must stay that of PackFiles.
                    json.WriteNumber("length", pack.Length);
                }
                else
                {
                    json.WriteString("file", entry.File);
                }
                if (entry.Settings.Length > 0)
                    json.WriteString("settings", entry.Settings);
                if (uses.Any())
                    WriteList("uses", uses);
                json.WriteEndObject();
            }

            void WriteSprite(AssetEntry entry, PicturePlan picture, Place place)
            {
                float scale = picture.Settings.Scale;
                // The order is fixed: place, size, pivot, units, border. Units and border are
                // multiplied by the scale, so at a scale of 2 a border of 4 becomes 8.
                float[] settings = [place.X, place.Y, place.Width, place.Height, .. picture.Settings.Pivot, picture.Settings.Units * scale,
                    .. picture.Settings.Border.Select(b => b * scale)];
                // The invariant culture keeps the decimal point the same on every machine. The
                // sprite names its page in the form that AssetPlan.Id gives within one archive.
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
        // Read only after the writer is disposed, which flushes the rest of the JSON into the
        // stream.
        return stream.ToArray();
    }

    /// <summary>Where a picture lies on its page; rows count from the top.</summary>
    private sealed record Place(string Page, int X, int Y, int Width, int Height, bool IsPacked = false);

    /// <summary>A texture as it is stored.</summary>
    private sealed record Page(string Name, byte[] Png);

    /// <summary>The pages of a folder, and where each of its pictures lies.</summary>
    private sealed record FolderPages(Page[] Pages, Place[] Places);
}
