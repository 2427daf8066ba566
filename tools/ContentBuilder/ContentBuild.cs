using System.Diagnostics;
using System.Globalization;
using System.IO.Compression;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text.Json;
using Corvane.Files;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer;

namespace Engine.ContentBuilder;

/// <summary>
/// Builds the content folder into what the program reads. Mistakes are written like a compiler's, and then nothing is changed.
/// Only what changed is built again.
/// </summary>
/// <param name="source">The folder "content".</param>
/// <param name="output">The folder that the program reads; see <see cref="Content.Folder"/>.</param>
/// <param name="log">Gets the mistakes and one line at the end.</param>
public sealed class ContentBuild(string source, string output, TextWriter log)
{
    // The same files serve each system; each asks for a manifest of its own name.
    private static readonly string[] s_platforms = ["Linux", "Windows", "OSX"];

    // So many files are named as the cause of mistakes elsewhere.
    private const int CHANGED = 5;

    /// <summary>More than any build takes.</summary>
    private static readonly TimeSpan s_longest = TimeSpan.FromMinutes(10);

    private readonly string m_work = Path.Combine(output, ".build");

    /// <summary>Called when something has changed, before the work on it begins.</summary>
    public Action? Begins { get; init; }

    /// <summary>The day by which dates in the content are judged.</summary>
    public DateTime Today { get; init; } = DateTime.UtcNow;

    /// <summary>Whether the content is sound and built.</summary>
    public bool Run()
    {
        long start = Stopwatch.GetTimestamp();
        Directory.CreateDirectory(m_work);
        using var turn = AwaitTurn();
        if (FindLoop([.. FoldersFrom(Path.GetFullPath(source))]) is { } loop)
        {
            log.WriteLine(new ContentProblem(Shown(loop), 1, 1, "This link leads back to a folder around it, so the content would never end"));
            log.WriteLine("1 mistake; nothing was built.");
            return false;
        }
        string[] files = [.. Files()];
        string stamp = KeptFiles.Key([.. files, .. Versions()]), stampFile = Path.Combine(m_work, "stamp"), soundFile = Path.Combine(m_work, "sound");
        if (File.Exists(stampFile) && File.ReadAllText(stampFile) == stamp)
        {
            log.WriteLine("The content is up to date.");
            return true;
        }

        // A build that fails or is ended may leave what no stamp stands for.
        File.Delete(stampFile);
        Begins?.Invoke();
        AssetKinds.Register();
        var kept = new KeptFiles(Path.Combine(m_work, "kept"));
        List<ContentProblem> problems = [], doubts = [];
        IReadOnlyCollection<ArchivePlan> archives = [];
        try
        {
            var scanner = new ContentScanner(source, kept, Path.Combine(m_work, "sounds"), Report, log.WriteLine, Today);
            scanner.Scan();
            archives = scanner.Archives;
            File.WriteAllText(Path.Combine(output, "missing-texts.txt"), scanner.MissingTexts);
            Check(archives, kept, problems);
        }
        catch (Exception e)
        {
            problems.AddRange(ProblemsOf(e));
        }
        int written = 0;
        if (problems.Count > 0)
        {
            // Of each picture only the first fault is told: one of a wrong size has the wrong viewBox, too.
            var told = problems.Select(static p => p.File).ToHashSet();
            var pictures = archives.SelectMany(static a => a.Pictures).Where(p => !told.Contains(p.Shown));
            problems.AddRange(new Rasteriser(Path.Combine(m_work, "pictures")).FindBroken(pictures).Distinct());
        }
        else
        {
            try
            {
                written = Write(archives, kept);
            }
            catch (Exception e)
            {
                problems.AddRange(ProblemsOf(e));
            }
        }
        // What is meant so is told until a build has succeeded, and never again.
        string doubtsFile = Path.Combine(m_work, "doubts");
        var known = File.Exists(doubtsFile) ? File.ReadAllLines(doubtsFile).ToHashSet() : [];
        var asked = doubts.Where(d => !known.Contains(KeyOf(d)) && !problems.Exists(p => p.File == d.File && p.Line == d.Line));
        var all = problems.Concat(asked.Select(static d => d with { Message = $"{d.Message} (a doubt: leave it if you mean it so)" }));
        foreach (var problem in all.OrderBy(static p => p.File, StringComparer.Ordinal).ThenBy(static p => p.Line).ThenBy(static p => p.Column))
            log.WriteLine(problem);
        if (problems.Count > 0)
        {
            // Who takes something away may read of nothing but of those who miss it.
            string[] changed = File.Exists(soundFile) ? [.. files.Except(File.ReadAllLines(soundFile)).Concat(File.ReadAllLines(soundFile).Except(files)).Select(static f => f.Split('\t')[0]).Distinct()] : [];
            if (!problems.Exists(p => changed.Contains(p.File)))
            {
                foreach (string file in changed.Take(CHANGED))
                    log.WriteLine($"{file}: changed since the last good build, and maybe the cause");
            }
            log.WriteLine(problems.Count == 1 ? "1 mistake; nothing was built." : $"{problems.Count} mistakes; nothing was built.");
            return false;
        }
        File.WriteAllLines(doubtsFile, doubts.Select(KeyOf));
        File.WriteAllLines(soundFile, files);
        File.WriteAllText(stampFile, stamp);
        string seconds = Stopwatch.GetElapsedTime(start).TotalSeconds.ToString("0.0", CultureInfo.InvariantCulture);
        log.WriteLine(written > 0 ? $"Built {written} of {archives.Count} archives in {seconds} s." : $"Built in {seconds} s: all is up to date, and no archive had to be written.");
        return true;

        void Report(ContentProblem problem)
        {
            lock (problems)
                (problem.IsDoubt ? doubts : problems).Add(problem);
        }

        // Lines move.
        static string KeyOf(ContentProblem doubt) => $"{doubt.File}: {doubt.Message}";
    }

    private static IEnumerable<ContentProblem> ProblemsOf(Exception what)
    {
        foreach (var e in what is AggregateException all ? [.. all.Flatten().InnerExceptions] : new[] { what })
        {
            // Nobody thought of the others.
            yield return (e as ContentException)?.Problem ?? new("content", 0, 0, $"The build stumbles: {e.Message} ({e.StackTrace?.Split('\n')[0].Trim()})");
        }
    }

    /// <summary>Reads all that is written for the game, or remembers what that found out when nothing of it has changed.</summary>
    private static void Check(IReadOnlyCollection<ArchivePlan> archives, KeptFiles kept, List<ContentProblem> problems)
    {
        bool isChecked = false;
        var texts = ShownKeys.Known(archives);
        string key = KeptFiles.Key([.. Versions(), .. texts.Values.SelectMany(static k => k),
            .. archives.SelectMany(a => a.Assets.Select(s => $"{a.Name} {s.Entry} {s.MarkupHash}"))]);
        byte[]? findings = kept.Get(key, () =>
        {
            isChecked = true;
            bool hasRecords = problems.Count == 0; // otherwise they were left out, and nobody should be told that they are missing
            var checker = new ContentChecker(archives, [.. problems.Select(static p => Path.GetFileNameWithoutExtension(p.File))], problems.Add);
            checker.Check();
            if (hasRecords)
            {
                RecordCheck.Run(archives, checker.Made, problems.Add);
                SoundCheck.Run(archives, checker.Made, checker.Written, problems.Add);
                ShownKeys.Run(checker.Made, texts, problems.Add);
                ClipCheck.Run(checker.Made, problems.Add);
                PlaceCheck.Run([.. checker.Made], problems.Add);
                GodCheck.Run(archives, [.. checker.Made], problems.Add);
                ReachCheck.Run(checker.Made, checker.Written, problems.Add);
            }
            return problems.Count == 0 ? Findings.Of(archives) : null;
        });
        if (!isChecked)
            Findings.Apply(findings!, archives);
    }

    /// <summary>Two builds at once would take away what the other one needs. The second then finds most of its work done.</summary>
    private FileStream AwaitTurn()
    {
        try
        {
            return Take();
        }
        catch (IOException e) when (PatientFile.IsHeld(e)) // and not where the folder belongs to somebody else
        {
            log.WriteLine("Another build is at work here; this one begins after it.");
            return PatientFile.Try(Take, s_longest);
        }

        FileStream Take() => new(Path.Combine(m_work, "turn"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
    }

    private static IEnumerable<string> FoldersFrom(string? folder)
    {
        for (; folder != null; folder = Path.GetDirectoryName(folder))
            yield return folder;
    }

    /// <summary>A link to a folder around it; null when there is none.</summary>
    /// <param name="way">The folder that is looked through, and those by which one comes there, where they really lie.</param>
    private static string? FindLoop(string[] way)
    {
        foreach (var below in new DirectoryInfo(way[0]).EnumerateDirectories())
        {
            string real = Path.TrimEndingDirectorySeparator(below.ResolveLinkTarget(returnFinalTarget: true)?.FullName ?? below.FullName);
            if (way.Contains(real))
                return below.FullName;
            if (FindLoop([real, .. way]) is { } loop)
                return loop;
        }
        return null;
    }

    /// <summary>Every file as messages show it, with its size and date.</summary>
    private IEnumerable<string> Files()
        => new DirectoryInfo(source).EnumerateFiles("*", SearchOption.AllDirectories).Select(f => $"{Shown(f.FullName)}\t{f.Length}\t{f.LastWriteTimeUtc.Ticks}").Order(StringComparer.Ordinal);

    private string Shown(string file) => $"content/{Path.GetRelativePath(source, file).Replace('\\', '/')}";

    private static IEnumerable<string> Versions() => Assemblies().Select(static a => $"{a.ManifestModule.ModuleVersionId}");

    /// <summary>All that have checks. The game's classes announce themselves when their assembly is first used.</summary>
    private static IEnumerable<Assembly> Assemblies()
    {
        foreach (var assembly in (Assembly[])[typeof(ContentBuild).Assembly, typeof(Content).Assembly, Assembly.Load("Game"), typeof(CardSetCheck).Assembly, typeof(ServerCheck).Assembly])
        {
            RuntimeHelpers.RunModuleConstructor(assembly.ManifestModule.ModuleHandle);
            yield return assembly;
        }
    }

    private int Write(IReadOnlyCollection<ArchivePlan> archives, KeptFiles kept)
    {
        string keysFile = Path.Combine(m_work, "archives"), pictures = Path.Combine(m_work, "pictures");
        Directory.CreateDirectory(pictures);
        var before = File.Exists(keysFile)
            ? File.ReadAllLines(keysFile).Select(l => l.Split('\t')).Where(l => l.Length == 2).ToDictionary(l => l[0], l => l[1])
            : [];
        var rasteriser = new Rasteriser(pictures);
        var writer = new ArchiveWriter(rasteriser);
        var keys = archives.AsParallel().ToDictionary(static a => a.Name, ArchiveWriter.KeyOf);
        ProgramIcon.Write(source, Path.Combine(output, "icon.png"), kept);
        var changed = archives.Where(a => before.GetValueOrDefault(a.Name) != keys[a.Name] || !File.Exists(PathOf(a.Name))).ToList();
        // Until the end nobody knows which form these have. Their names stay, so that they are removed when their folders go.
        foreach (var archive in changed)
            before[archive.Name] = "";
        WriteKeys(before);
        rasteriser.Keep(archives.Except(changed).SelectMany(static a => a.Pictures));
        // Before the new ones, since a folder may take the place of a file, or a file that of a folder.
        foreach (string gone in before.Keys.Except(keys.Keys))
            Remove(PathOf(gone));
        foreach (var archive in changed)
            writer.Write(archive, PathOf(archive.Name));
        WriteManifests(archives);
        CopyStreaming();
        new NewsWriter(source, output, kept).Write();
        ServerFiles.Copy(source, Path.Combine(output, "server"));
        SchemaWriter.Write(Path.Combine(output, "content.xsd"), archives, kept, Versions());
        rasteriser.Tidy();
        kept.Tidy();
        WriteKeys(keys);
        return changed.Count;

        void WriteKeys(Dictionary<string, string> all)
        {
            File.WriteAllLines(keysFile + ".new", all.Select(static k => $"{k.Key}\t{k.Value}"));
            File.Move(keysFile + ".new", keysFile, overwrite: true);
        }
    }

    /// <summary>Deletes an archive, and the folders that it leaves empty.</summary>
    private static void Remove(string path)
    {
        if (File.Exists(path))
            File.Delete(path);
        for (string folder = Path.GetDirectoryName(path)!; Directory.Exists(folder) && !Directory.EnumerateFileSystemEntries(folder).Any(); folder = Path.GetDirectoryName(folder)!)
            Directory.Delete(folder);
    }

    private string PathOf(string archive) => archive is "looks" or "builtin"
        ? Path.Combine(output, archive)
        : Path.Combine(output, "streaming", "AssetBundles", archive);

    private void WriteManifests(IReadOnlyCollection<ArchivePlan> archives)
    {
        var entry = new AssetEntry(ArchiveManifest.ASSET, "ArchiveManifest", "archives.json", "", []);
        byte[] list = JsonSerializer.SerializeToUtf8Bytes(archives.Where(a => !a.IsAlwaysOpen).ToDictionary(a => a.Name, a => a.Dependencies));
        byte[] manifest = JsonSerializer.SerializeToUtf8Bytes(new
        {
            dependencies = Array.Empty<string>(),
            assets = new[] { new { path = entry.Path, kind = entry.Kind, file = entry.File } },
        });
        foreach (string platform in s_platforms)
        {
            string path = PathOf(platform);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            using (var zip = new ZipArchive(File.Create(path + ".new"), ZipArchiveMode.Create))
            {
                ArchiveWriter.Add(zip, entry.File, list, CompressionLevel.Optimal);
                ArchiveWriter.Add(zip, ArchiveFile.MANIFEST, manifest, CompressionLevel.Optimal);
            }
            File.Move(path + ".new", path, overwrite: true); // a game that runs keeps the old one
        }
    }

    /// <summary>Plain files lie beside the archives.</summary>
    private void CopyStreaming()
    {
        string from = Path.Combine(source, "streaming");
        var to = new OutputFolder(Path.Combine(output, "streaming"));
        foreach (string file in Directory.Exists(from) ? Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories) : [])
            to.Put(Path.GetRelativePath(from, file), File.ReadAllBytes(file));
        to.Tidy(except: "AssetBundles");
    }
}
