/*
 * Plans what a content folder is built into: it sorts the files into archives, decides which
 * assets they become, and reports what is missing, misplaced or unread. Scan is the way in. It
 * reads the project's settings, then lets ScanArchives list files and find their assets on a
 * second thread while its own thread reads the texts and checks the cards; lessons, texts and
 * records are added when both are done. The plans sit in m_archives, which has no lock, so nothing
 * but ScanArchives may ask for an archive while it runs. Problems go to the report callback and
 * the scan goes on, but a project file that can't be parsed ends it.
 */
using System.IO.Compression;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using com.corvane.zep.data;
using Corvane.ZEP.Checks;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Screens;

namespace Engine.ContentBuilder;

/// <summary>Goes through the content folder and finds out which archives there are and what each file becomes.</summary>
/// <param name="report">Two threads call it.</param>
internal sealed partial class ContentScanner(string root, KeptFiles kept, string sounds, Action<ContentProblem> report, Action<string> note, DateTime today)
{
    public const string PROJECT = "project.xml";

    private static readonly HashSet<string> s_pictures = [".svg", ".png", ".jpg", ".jpeg", ".webp"];
    /// <summary>A sound written as a recipe.</summary>
    internal const string RECIPE = ".sound";

    /// <summary>
    /// FindAssets makes no asset of these by themselves. They reach the game inside the bank that
    /// names them, and one that no bank names is reported.
    /// </summary>
    private static readonly HashSet<string> s_sounds = [".ogg", ".wav", RECIPE];

    /// <summary>A still picture whose parts move.</summary>
    private const string PUPPET = "Puppet";

    /// <summary>What the name of a puppet's sounds ends with.</summary>
    internal const string SOUNDS = "-sounds";

    /// <summary>Archives that hold the pictures of cards.</summary>
    private const string CARDS = "cards/";

    /// <summary>How pictures are cut.</summary>
    private const string SPRITES = "sprites.xml";

    /// <summary>A folder is dealt out to no more, since there aren't more first characters.</summary>
    private const int MOST_ARCHIVES = 100;

    // The game asks for these by name, and doesn't start without them or lacks a part that nobody would miss before a player does.
    private static readonly string[] s_needed =
    [
        PROJECT, "builtin/Main.xml", "builtin/i18n/SupportedLanguageList.xml", "texts/boot.tsv", "texts/main.tsv", LessonWords.TABLE, "decks/CardPoolConfiguration.json",
        "archives/data/audio/AudioConfiguration.xml",
    ];

    // The beginning of names, and what no offering of ours has.
    private static readonly string[] s_optional = [AssetBundleUtility.LanguageBundlePrefix, AssetBundleUtility.OfferingVideoTextureBundleName];

    // Parts of other screens bear these names.
    private static readonly UIMenu[] s_parts = [UIMenu.QuestManagerUI, UIMenu.Shop_IAPUI, UIMenu.ChallengeUI, UIMenu.QuestSummaryUI];

    /// <summary>
    /// Names such as "cards/7" are flat keys, and no plan holds another. The ordinal order makes
    /// the plans, and the problems found while going through them, come in the same order whatever
    /// the file system or the culture.
    /// </summary>
    private readonly SortedDictionary<string, ArchivePlan> m_archives = new(StringComparer.Ordinal);
    /// <summary>
    /// How many archives a folder is dealt out to, by the name it would have as one archive.
    /// ReadProject fills it before the second thread starts, and afterwards it is only read, so it
    /// needs no lock.
    /// </summary>
    private readonly Dictionary<string, int> m_spread = [];
    private readonly PictureSizes m_sizes = new(report);
    /// <summary>
    /// The function calls the static Shown with root passed to it, since a field's initializer
    /// can't use an instance method.
    /// </summary>
    private readonly PuppetMaker m_puppets = new(Path.Combine(root, "pictures", "rigs"), kept, f => Shown(root, f), report);

    /// <summary>
    /// A live view of the plans, which are complete only when Scan has returned.
    /// </summary>
    public IReadOnlyCollection<ArchivePlan> Archives => m_archives.Values;

    /// <summary>
    /// Call it once for a scanner, and read Archives and MissingTexts afterwards. A second call
    /// would list the same files in the same plans again.
    /// </summary>
    public void Scan()
    {
        // This looks at folders only and needs no settings. ReadProject has to come before the
        // task below, because the dealing out of files and the checks of sizes depend on what it
        // reads.
        CheckFolders();
        ReadProject();
        string words = Path.Combine(root, LessonWords.TABLE);
        var lessons = File.Exists(words) ? new LessonWords(new(words, Shown(words), LessonWords.TABLE), report) : null;
        // The packer gets the method Archive itself, so the records it packs land in the same
        // plans as the files. Without a folder "cards" there is no packer, and AddRecords with its
        // checks for missing files is left out, too.
        var packer = Directory.Exists(Path.Combine(root, "cards")) ? new CardPacker(root, Archive, report, today) : null;
        TextTables texts;
        CardSet? set;
        // The archives' own files take as long as texts and records, and neither needs the other.
        var files = Task.Run(ScanArchives);
        try
        {
            // Texts come before the cards, since the cards are checked against them.
            texts = ReadTexts(lessons);
            set = packer?.Check(texts);
        }
        finally
        {
            // Waits even when the texts or cards have thrown, so that no thread goes on filling
            // the plans after Scan has ended. GetResult throws the task's own exception and not an
            // AggregateException; if both sides fail, that of the task replaces the other.
            files.GetAwaiter().GetResult();
        }
        // From here on one thread is left, and asking for new archives is allowed again.
        lessons?.AddTo(Archive(AssetBundleUtility.TutoDataBundleName));
        AddTexts(texts);
        if (packer != null)
            AddRecords(packer, set, texts);
        // With an archive "a/b" there can be none called "a/b/c". The slash in the comparison
        // keeps "a/bc" out of it. For an outer archive only the first inner one is told, at the
        // first file that either of them has.
        foreach (var one in Archives)
        {
            if (Archives.FirstOrDefault(a => a.Name.StartsWith(one.Name + "/", StringComparison.Ordinal)) is { } inner)
                report(new(one.Files.Concat(inner.Files).FirstOrDefault()?.Shown ?? "content/archives", 1, 1, $"There is an archive {one.Name}, so another can't be called {inner.Name}; name the folder otherwise"));
        }
    }

    /// <summary>
    /// The set can be null, and the checks for missing files and unvisited places run all the same;
    /// only the packing needs it.
    /// </summary>
    private void AddRecords(CardPacker packer, CardSet? set, TextTables texts)
    {
        FindMissing(set);
        foreach (var problem in PlaceCheck.FindUnvisited(Archives))
            report(problem);
        if (set != null)
            packer.Pack(set, texts);
        // Looks for unread keys after the packing, when the records are in the archives as well.
        // Tables that aren't whole are left out of this check.
        if (texts.IsWhole)
            ShownKeys.FindUnread(texts, Archives);
    }

    /// <summary>
    /// All files are listed before the first call of FindAssets, because a script's sounds are
    /// looked up in the banks of all archives, also of those that come later in the order.
    /// </summary>
    private void ScanArchives()
    {
        // These two are archives as they stand, however they are divided inside. What lies under
        // "archives" is divided by FindArchives instead.
        foreach (string always in (string[])["builtin", "looks"])
        {
            if (Directory.Exists(Path.Combine(root, always)))
                AddFiles(Path.Combine(root, always), always);
        }
        string archives = Path.Combine(root, "archives");
        if (Directory.Exists(archives))
            FindArchives(archives, "");
        // Pictures of these folders lie elsewhere in the content, but their archives are called
        // "cards" and "summons", or "cards/0" and so on when the project spreads them.
        foreach (string dealt in (string[])["cards", "summons"])
        {
            if (Directory.Exists(Path.Combine(root, "pictures", dealt)))
                AddFiles(Path.Combine(root, "pictures", dealt), dealt);
        }
        // Nothing below may create an archive, since adding to the dictionary while it is gone
        // through throws an exception.
        foreach (var archive in m_archives.Values)
            FindAssets(archive);
        // Can be told only now, since a size counts as unused when none of the archives had a
        // picture for it.
        m_sizes.ReportUnused();
        // Compares across the borders of archives, so it needs the files of all of them. Only
        // pictures and recipes are looked at.
        foreach (var problem in TwinCheck.Find(m_archives.Values.SelectMany(static a => a.Files).Where(static f => s_pictures.Contains(f.Extension) || f.Extension == RECIPE)))
            report(problem);
    }

    private void FindMissing(CardSet? set)
    {
        foreach (string file in s_needed.Where(f => !File.Exists(Path.Combine(root, f))))
            report(new($"content/{file}", 1, 1, "The game needs this file"));
        // Counts files of authors and not assets, so an archive that holds nothing but what the
        // builder made is still reported as missing.
        foreach (string archive in NeededArchives(set).Where(n => !Archives.Any(a => a.Name == n && a.Files.Count > 0)))
            report(new($"content/archives/{archive}", 1, 1, "The game opens this folder by its name, and no file lies right in it; has it been renamed, or divided?"));
        // Screens are checked apart from the archives, since a screen that lies in the wrong
        // archive deserves another message than one that doesn't exist.
        FindScreens();
    }

    /// <summary>Those with files of authors that the game opens by their names.</summary>
    private static IEnumerable<string> NeededArchives(CardSet? set)
        => typeof(AssetBundleUtility).GetProperties().Select(static p => p.GetValue(null)).OfType<string>().Except(s_optional).Where(static n => !n.StartsWith("data/", StringComparison.Ordinal))
            .Concat(Enum.GetValues<AoeType>().Select(AssetBundleUtility.GetAoeBundleName))
            .Concat(set?.Records.All().Where(static r => r.Record is DungeonConfigData).Select(r => AssetBundleUtility.GetDungeonBundleName(Path.GetFileNameWithoutExtension(set.SourceOf(r.File))!)) ?? []);

    /// <summary>Each screen is looked for in the archive of its family, or in what is built in, whose duplicates only stand in for others.</summary>
    private void FindScreens()
    {
        // Groups the files by their bare names, so that a screen is found in whatever archive or
        // folder it lies. That is how a misplaced one can be told from a missing one.
        var written = Archives.SelectMany(static a => a.Files.Select(f => (Archive: a.Name, File: f))).Where(static w => !w.File.Folder.EndsWith("/Duplicated", StringComparison.Ordinal))
            .ToLookup(static w => Path.GetFileName(w.File.PathWithoutExtension));
        var lost = new HashSet<string>();
        foreach (var menu in Enum.GetValues<UIMenu>().Except(s_parts))
        {
            string archive = AssetBundleUtility.GetUIMenuPrefabBundleName($"{menu}");
            // Either name is enough: for a menu X, a file X or X_Mobile counts as its template.
            // The plain one comes first and is the one that a report points to.
            var found = written[$"{menu}"].Concat(written[$"{menu}_Mobile"]).ToList();
            if (found.Count == 0)
                report(new($"content/archives/{archive}", 1, 1, $"The screen {menu} has no template; it is called {menu}.xml"));
            // A folder of another name is told once, not for each of its screens.
            else if (!found.Exists(f => f.Archive == archive || f.Archive == "builtin") && lost.Add(found[0].Archive))
                report(new(found[0].File.Shown, 1, 1, $"The game looks for the screen {menu} in content/archives/{archive}"));
        }
    }

    /// <summary>What lies where nobody looks would be missed in the game without a word.</summary>
    private void CheckFolders()
    {
        // Names are compared exactly, and folders that begin with a dot are passed over. Whoever
        // lets the builder read a new folder has to add it here, or it is reported as unread.
        string[] known = ["builtin", "looks", "archives", "pictures", "texts", "streaming", "news", "events", "lessons", .. CardSet.Folders];
        foreach (string folder in Directory.EnumerateDirectories(root).Where(f => Path.GetFileName(f)[0] != '.' && !known.Contains(Path.GetFileName(f))))
            report(new(Shown(folder), 1, 1, MarkupReader.Unknown("Nothing reads this folder", Path.GetFileName(folder), known)));
        // Pairs a folder with the extensions allowed in it, separated by spaces: "events" takes
        // .xml and .json. The folders left out here, such as "pictures" and "streaming", aren't
        // checked for kinds.
        foreach (var (folder, kinds) in CardSet.Folders.Select(f => (f, ".json")).Append(("texts", ".tsv")).Append(("news", ".xml")).Append(("events", ".xml .json")).Append(("lessons", ".txt .tsv")))
        {
            string path = Path.Combine(root, folder);
            // The extension must match to the letter, so a table called main.TSV is reported.
            // Folders that don't exist are passed over.
            foreach (string file in Directory.Exists(path) ? Files(path, SearchOption.AllDirectories).Where(f => !kinds.Split(' ').Contains(Path.GetExtension(f))) : [])
                report(new(Shown(file), 1, 1, $"Nothing reads this file: here are files {kinds.Replace(" ", " and ")}"));
        }
    }

    /// <summary>The keys that languages lack, a line each.</summary>
    public string MissingTexts { get; private set; } = "";

    private TextTables ReadTexts(LessonWords? lessons)
    {
        string folder = Path.Combine(root, "texts");
        string languages = Path.Combine(root, "builtin/i18n/SupportedLanguageList.xml");
        // Stays null when the list of languages is missing or can't be parsed, which is not the
        // same as an empty list: Supported is then null, while FourForms falls back to an empty
        // one.
        var listed = File.Exists(languages) ? Peek(Shown(languages), File.ReadAllBytes(languages))?.Descendants("Item").ToList() : null;
        var tables = new TextTables(report) { Supported = CodesOf(listed), FourForms = CodesOf(listed?.Where(static i => (string?)i.Attribute("formatter") == nameof(Formatter.Russian))) ?? [] };
        // "fr-FR" and three letters before the hyphen pass, while "fr", "fr-fr" and "fr_FR" are
        // reported. The language is used all the same.
        foreach (var culture in listed?.Attributes("culture").Where(static c => !CultureName().IsMatch(c.Value)) ?? [])
            report(ContentProblem.At(culture, $"'{culture.Value}' is no culture; write language and country, as fr-FR"));
        if (!Directory.Exists(folder))
            return tables;
        // Sorted by ordinal order, so that tables are read in the same sequence on any system,
        // whatever order the folder gives.
        foreach (string file in Files(folder, SearchOption.AllDirectories).Where(f => f.EndsWith(".tsv", StringComparison.Ordinal)).Order(StringComparer.Ordinal))
            tables.Read(new(file, Shown(file), Path.GetRelativePath(folder, file).Replace('\\', '/')));
        // Lessons are read into the same tables, after the written ones. Without a folder "texts"
        // the method has returned by now, and they are not read.
        lessons?.Read(tables);
        return tables;

        // Gives null for null, and leaves out items without a code.
        static List<string>? CodesOf(IEnumerable<XElement>? items) => items?.Select(static i => (string?)i.Attribute("code")).OfType<string>().ToList();
    }

    /// <summary>The root of an archive's file; null when it can't be read, which <see cref="FindAssets"/> tells.</summary>
    private static XElement? Peek(string shown, byte[] file)
    {
        try
        {
            return MarkupFile.Parse(shown, file).Root;
        }
        catch (ContentException)
        {
            return null;
        }
    }

    /// <summary>The tables of texts become a list in each language's archive, and one in what is built in.</summary>
    private void AddTexts(TextTables tables)
    {
        // A language has up to two lists, one for booting and one for the rest. The first goes
        // into "builtin" at a path of its own for the language; the other is called Data.txt in
        // any language, since the archive's name tells them apart.
        foreach (var ((language, isBoot), texts) in tables.Texts)
        {
            var archive = Archive(isBoot ? "builtin" : $"localized/language.{language.ToLowerInvariant()}");
            string path = isBoot ? $"i18n/{language}/Boot.txt" : "Data.txt";
            // The source is null, since no single file stands behind a list. FindAssets takes it
            // for granted that assets have a source when it tells of names used twice, so texts
            // may only be added after it is through.
            archive.Add(new(archive, new(path, "Raw", path, "", []), null) { Made = Encoding.UTF8.GetBytes(texts.ToString()) });
        }
        AddWords(tables);
        MissingTexts = tables.MissingKeys;
        if (tables.Note is { } line)
            note(line);
    }

    /// <summary>Each language has its own pictures of some words, and the few that are needed early are built in.</summary>
    private void AddWords(TextTables tables)
    {
        string path = Path.Combine(root, WordPicture.FRAME);
        if (!File.Exists(path))
            return;
        var frame = new SourceFile(path, Shown(path), Path.GetFileName(path));
        // One drawer serves all words and languages, and is disposed when the last one is drawn.
        using var words = new WordPicture();
        foreach (string key in Enum.GetNames<i18nImageKey>())
        {
            if (!tables.Has(key))
                report(new(frame.Shown, 1, 1, $"The text {key} is missing, which is shown as a picture"));
            // Distinct is needed because a language with both a boot list and a main list appears
            // twice among the keys.
            foreach (string language in tables.Texts.Keys.Select(t => t.Language).Distinct())
            {
                // A word that a language lacks is drawn from the base language. When that lacks
                // it, too, no picture is made; the report above has told it if no table has the
                // key.
                if ((tables.Find(key, language) ?? tables.Find(key, TextTables.BASE)) is not { } word)
                    continue;
                // A backslash and an underscore in a text stand for a space at which the line may
                // not break.
                byte[] svg = words.Draw(frame.Bytes, word.Replace("\\_", "\u00A0"));
                AddPicture(Archive($"localized/language.{language.ToLowerInvariant()}"), key, frame, svg, isSvg: true, []);
                if (Enum.TryParse<i18nBootImageKey>(key, out _))
                    AddPicture(Archive("builtin"), $"i18n/{language}/Assets/{key}", frame, svg, isSvg: true, []);
            }
        }
    }

    private void ReadProject()
    {
        // Without the file there are no spreads and no sizes, and the scan goes on; FindMissing
        // names the missing file later. A file that is there but broken throws out of Scan, as
        // nothing here catches it.
        string path = Path.Combine(root, PROJECT);
        if (!File.Exists(path))
            return;
        var source = new SourceFile(path, Shown(path), PROJECT);
        var file = MarkupFile.Parse(source.Shown, source.Bytes);
        Content.ReadProject(file.Root);
        foreach (var spread in file.Root.Elements("Spread"))
        {
            // A folder "cards" with into="10" gives the archives cards/0 to cards/9. Zero is
            // refused, as AddFiles divides by this number. When a folder is named twice, the later
            // line counts.
            if (spread.Attribute("folder") is { Value.Length: > 0 } folder && int.TryParse(spread.Attribute("into")?.Value, out int into) && into is > 0 and <= MOST_ARCHIVES)
                m_spread[folder.Value] = into;
            else
                report(ContentProblem.At(spread, $"Spread needs a folder, and in 'into' the number of its archives, 1 to {MOST_ARCHIVES}"));
        }
        foreach (var size in file.Root.Elements("Size"))
            m_sizes.Read(size);
        var builtin = Archive("builtin");
        // The project file lies beside the folders that are scanned, so it has to be put into
        // "builtin" by hand.
        builtin.Add(new(builtin, new(PROJECT, "Raw", PROJECT, "", []), source));
    }

    /// <summary>
    /// Finds an archive or creates it, so asking for a name is enough to make an empty one appear
    /// in Archives. Ask only when there is something to put in.
    /// </summary>
    private ArchivePlan Archive(string name)
    {
        if (!m_archives.TryGetValue(name, out var archive))
            m_archives.Add(name, archive = new(name));
        return archive;
    }

    /// <summary>A folder with files is an archive, and so is one with a folder "Assets", whose path belongs to the names.</summary>
    private void FindArchives(string folder, string name)
    {
        // Three folders with files beside one file: 3 > 1, so the file is a stray and the folders
        // are looked at in turn. Three beside four files: 3 > 4 is false, so all of it is one
        // archive. Empty folders don't count. A folder "Assets" makes an archive only while at
        // most one folder with files lies there, unless there are more files than that.
        var files = Files(folder, SearchOption.TopDirectoryOnly).ToList();
        // Among many archives a single file would make one of all of them.
        if (name.Length == 0 || Directory.EnumerateDirectories(folder).Count(f => Files(f, SearchOption.AllDirectories).Any()) > Math.Max(files.Count, 1))
        {
            // A stray is only reported and gets into no archive, while the search goes on below.
            foreach (string stray in files)
                report(new(Shown(stray), 1, 1, $"This file lies between archives; put it into one of the folders beside it, or into a new one"));
        }
        else if (files.Count > 0 || Directory.Exists(Path.Combine(folder, "Assets")))
        {
            AddFiles(folder, name);
            return;
        }
        // Also reached without strays, when a folder holds no files and no "Assets": it only lends
        // the first part of the name, as "data" in "data/audio".
        foreach (string below in Directory.EnumerateDirectories(folder).Order(StringComparer.Ordinal))
            FindArchives(below, name.Length == 0 ? Path.GetFileName(below) : $"{name}/{Path.GetFileName(below)}");
    }

    private void AddFiles(string folder, string name)
    {
        // Paths within an archive begin below the folder and use forward slashes on any system.
        // With a spread into 10, "ash.png" goes by its 'a', which is 97, to archive 7, and
        // "Ash.png" by 'A', 65, to archive 5. Only the file's own name counts, not the folders
        // above it.
        foreach (string file in Files(folder, SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            // What is dealt out is found by the first character of its name. How pictures are cut counts for all of them.
            string[] archives = !m_spread.TryGetValue(name, out int into) ? [name]
                : Path.GetFileName(file) == SPRITES ? [.. Enumerable.Range(0, into).Select(i => $"{name}/{i}")] : [$"{name}/{Path.GetFileName(file)[0] % into}"];
            foreach (string archive in archives)
                Archive(archive).Files.Add(new(file, Shown(file), Path.GetRelativePath(folder, file).Replace('\\', '/')));
        }
    }

    /// <summary>
    /// The filter looks at the names of files, not of folders, so what lies in a folder with a
    /// leading dot still comes through.
    /// </summary>
    private static IEnumerable<string> Files(string folder, SearchOption option)
        => Directory.EnumerateFiles(folder, "*", option).Where(f => !OfEditor().IsMatch(Path.GetFileName(f)));

    /// <summary>What editors, spreadsheets and systems leave beside an author's files, and what he writes for his colleagues.</summary>
    [GeneratedRegex(@"^(\.|~\$|#|Thumbs\.db$|desktop\.ini$)|(~|\.md|\.bak|\.orig|\.swp|\.tmp)$", RegexOptions.IgnoreCase)]
    private static partial Regex OfEditor();

    [GeneratedRegex("^[a-z]{2,3}-[A-Z]{2}$")]
    private static partial Regex CultureName();

    private string Shown(string path) => Shown(root, path);

    /// <summary>
    /// The path begins with the name of the content folder itself: for a root /work/content it
    /// gives "content/texts/main.tsv". The root therefore needs a folder above it.
    /// </summary>
    private static string Shown(string root, string path) => Path.GetRelativePath(Path.GetDirectoryName(Path.GetFullPath(root))!, path).Replace('\\', '/');

    /// <summary>
    /// The order matters: markup is parsed first, since it tells which files are rules, puppets or
    /// banks, and the rules must be known before a picture is added. Mishap.Report goes around the
    /// work on single files, so that one bad file doesn't keep the others from being looked at.
    /// </summary>
    private void FindAssets(ArchivePlan archive)
    {
        var markup = new List<(SourceFile Source, MarkupFile File)>();
        var unread = new List<SourceFile>();
        foreach (var source in archive.Files.Where(f => f.Extension == ".xml"))
        {
            Mishap.Report(source, report, () => markup.Add((source, MarkupFile.Parse(source.Shown, source.Bytes))));
            // The last entry belongs to this file only if parsing worked, as the lambda adds it at
            // its end. Unread files are remembered because later checks can't trust what seems to
            // be missing beside them.
            if (markup.Count == 0 || markup[^1].Source != source)
                unread.Add(source);
        }
        var misfits = new HashSet<string>();
        foreach (var picture in archive.Files.Where(static f => f.Extension == ".svg"))
        {
            Mishap.Report(picture, report, () =>
            {
                if (!m_sizes.Check(picture))
                    misfits.Add(picture.PathWithoutExtension);
            });
        }
        // Rules of outer folders come first, so that those of deeper ones are applied after them
        // and win. Files at the same depth keep the order of their paths.
        var rules = markup.Where(m => m.File.Root.Name == "Sprites").OrderBy(m => m.Source.Folder.Length)
            .SelectMany(m => SpriteSettings.Read(m.File, report).Select(r => (m.Source.Folder, Rule: r))).ToList();
        foreach (var (source, file) in markup.Where(m => m.File.Root.Name != "Sprites" && m.File.Root.Name != PUPPET))
            Mishap.Report(source, report, () => AddMarkup(archive, source, file));
        // Taken out before the other files are handled, because AddFile asks it whether a picture
        // belongs to a puppet. A puppet passed over below for its wrong size still claims its
        // picture, so that isn't added whole either.
        var puppets = markup.Where(m => m.File.Root.Name == PUPPET).ToDictionary(m => m.Source.PathWithoutExtension);
        // A picture of a wrong size would seem to have a wrong viewBox and wrong joints, too.
        foreach (var (source, file) in puppets.Values.Where(p => !misfits.Contains(p.Source.PathWithoutExtension)))
            Mishap.Report(source, report, () => AddPuppet(archive, source, file));
        foreach (var source in archive.Files.Where(f => f.Extension != ".xml" && !s_sounds.Contains(f.Extension)))
            Mishap.Report(source, report, () => AddFile(source));
        // Full paths within the archive, since a bank names its sounds from its own folder:
        // "hit.ogg" in a bank in "fx" is "fx/hit.ogg" here. For an unread file in the archive's
        // top folder the beginning compared below is empty, so no sound at all is reported then.
        var named = markup.Where(m => m.File.Root.Name == "Bank").SelectMany(m => SoundsOf(m.File).Select(s => Join(m.Source.Folder, s.Name))).ToHashSet();
        // A file that can't be read may be the bank that names them.
        foreach (var sound in archive.Files.Where(f => s_sounds.Contains(f.Extension) && !named.Contains(f.Path) && !unread.Exists(u => f.Path.StartsWith(Join(u.Folder, ""), StringComparison.Ordinal))))
            report(new(sound.Shown, 1, 1, "No event of a bank beside it names this sound, so nobody hears it"));
        // What is dealt out shares one file of settings, so that some archives have nothing of a name.
        foreach (var (_, rule) in m_spread.ContainsKey(archive.Name.Split('/')[0]) ? [] : rules.Where(r => !r.Rule.IsUsed))
            report(ContentProblem.At(rule.At, $"No picture here is called {rule.Name}"));
        // Each picture is there as a sprite and as a texture.
        foreach (var same in archive.Assets.Where(static a => a.Entry.Kind != "Texture").GroupBy(a => (a.Entry.Kind, a.Entry.Path.ToUpperInvariant())).Where(g => g.Count() > 1))
            report(new(same.Last().Source!.Shown, 1, 1, $"{same.First().Source!.Shown} has the same name"));

        void AddFile(SourceFile source)
        {
            string name = Path.GetFileName(source.Path);
            // The table draws icons only with the frame in the same folder. Without one it falls
            // through and is treated by its extension, like any other file.
            if (name == IconFrame.TABLE && archive.Files.Find(f => f.Folder == source.Folder && Path.GetFileName(f.Path) == IconFrame.FRAME) is { } frame)
            {
                foreach (var (icon, svg) in IconFrame.Draw(source, frame, report))
                    AddPicture(archive, Join(source.Folder, icon), source, svg, isSvg: true, rules);
            }
            else if (name == BlurredPictures.TABLE)
            {
                foreach (var (blurred, svg) in BlurredPictures.Draw(source, Path.Combine(root, "looks"), report))
                    AddPicture(archive, Join(source.Folder, blurred), source, svg, isSvg: true, rules);
            }
            else if (s_pictures.Contains(source.Extension))
            {
                // The frame is used up by its icons, and a puppet's picture is cut into parts by
                // AddPuppet, so neither becomes a picture of its own. In the archives of cards
                // only the cut-out part goes into the plan.
                if (name != IconFrame.FRAME && !puppets.ContainsKey(source.PathWithoutExtension))
                    AddPicture(archive, source.PathWithoutExtension, source, archive.Name.StartsWith(CARDS, StringComparison.Ordinal) ? CardWindow.Cut(source.Bytes) : source.Bytes, source.Extension == ".svg", rules);
            }
            else if (source.Extension == ScriptFile.EXTENSION)
                AddScripts(archive, source, markup, unread);
            else if (source.Extension == ".glsl")
            {
                string code = Encoding.UTF8.GetString(source.Bytes);
                foreach (var (open, close) in (ReadOnlySpan<(char, char)>)[('{', '}'), ('(', ')')])
                {
                    // Both patterns always match and only give the counts a name; the comparison
                    // decides. It counts characters and no more, so brackets in comments count,
                    // too, and ")(" passes. The shader is added either way.
                    if (code.Count(c => c == open) is var opened && code.Count(c => c == close) is var closed && opened != closed)
                        report(new(source.Shown, 1, 1, $"There are {opened} '{open}' and {closed} '{close}'"));
                }
                archive.Add(new(archive, new(source.PathWithoutExtension, "Shader", source.Path, "", []), source));
            }
            else
                archive.Add(new(archive, new(source.Path, "Raw", source.Path, "", []), source));
        }
    }

    /// <summary>
    /// The name of the root decides what a file becomes. Sprites and Puppet never get here, as
    /// FindAssets takes them out before.
    /// </summary>
    private void AddMarkup(ArchivePlan archive, SourceFile source, MarkupFile file)
    {
        string kind = file.Root.Name.LocalName, path = source.PathWithoutExtension;
        if (kind == "Bank")
            archive.Add(new(archive, new(path + ".bytes", "Raw", path + ".bytes", "", []), source) { Kept = PackBank(archive, source, file) });
        else if (kind == "Font")
            AddFont(archive, source, file);
        else if (AssetKind.Find(kind) != null)
            archive.Add(new(archive, new(path, kind, source.Path, "", []), source) { Markup = file });
        else
            report(ContentProblem.At(file.Root, $"There is no kind of asset and no class of data assets {kind}"));
    }

    private void AddScripts(ArchivePlan archive, SourceFile source, List<(SourceFile Source, MarkupFile File)> markup, List<SourceFile> unread)
    {
        // Searching the bytes spares parsing most other markup. The closing tag is looked for as
        // well, so that a bank with a damaged opening tag is still found; Peek then gives null for
        // it.
        var banks = m_archives.Values.SelectMany(a => a.Files).Where(f => f.Extension == ".xml" && (f.Bytes.AsSpan().IndexOf("<Bank"u8) >= 0 || f.Bytes.AsSpan().IndexOf("</Bank>"u8) >= 0))
            .Select(f => Peek(f.Shown, f.Bytes)).ToList();
        // Null means that the sounds aren't known, since one of the banks can't be read; an empty
        // set means that there are none. A script can't be blamed for a name that may stand in the
        // broken bank. The waves below work alike, but look only at this archive.
        var sounds = banks.Contains(null) ? null : banks.Elements("Event").Select(e => e.Attribute("path")?.Value).OfType<string>();
        var waves = unread.Count > 0 ? null : markup.Where(m => m.File.Root.Name == nameof(BoardCellEffectDictionary)).SelectMany(m => m.File.Root.Descendants("Item"))
            .Select(i => i.Attribute("key")?.Value).OfType<string>();
        foreach (var (name, file) in new ScriptFile(source, sounds?.ToHashSet(), waves?.ToHashSet(), report).Read())
        {
            string path = Join(source.Folder, name);
            // One script can give several assets. They are named after what is in it, beside the
            // script's own folder, and carry both the bytes and the parsed markup, as if an author
            // had written such an .xml file.
            archive.Add(new(archive, new(path, file.Root.Name.LocalName, path + ".xml", "", []), source) { Made = Encoding.UTF8.GetBytes(file.Root.ToString()), Markup = file });
        }
    }

    /// <summary>The picture beside a puppet's file is cut up for it.</summary>
    private void AddPuppet(ArchivePlan archive, SourceFile source, MarkupFile file)
    {
        // From hero.xml and hero.svg come the parts as "hero/arm" and so on, the clip as "hero",
        // and, if the puppet has any, its sounds as "hero-sounds".
        string path = source.PathWithoutExtension;
        if (archive.Files.Find(f => f.Path == path + ".svg") is not { } picture)
        {
            report(ContentProblem.At(file.Root, $"A puppet needs its picture beside it: {Path.GetFileName(path)}.svg"));
            return;
        }
        var puppet = m_puppets.Make(source, file, picture);
        // A part gets its pivot from the puppet's maker and otherwise the default settings; the
        // rules of sprites.xml don't reach it.
        foreach (var part in puppet.Parts)
            Add(archive, picture, new($"{path}/{part.Name}", picture.Shown, part.Svg, true, SpriteSettings.Default with { Pivot = part.Pivot }) { IsPart = true });
        // Both bytes and markup are those of the clip that was made, not of the author's file. The
        // author's path is kept for messages.
        archive.Add(new(archive, new(path, "VectorClip", source.Path, "", []), source) { Made = puppet.Clip, Markup = MarkupFile.Parse(source.Shown, puppet.Clip) });
        if (puppet.Sounds == null)
            return;
        var sounds = MarkupFile.Parse(source.Shown, puppet.Sounds);
        archive.Add(new(archive, new(path + SOUNDS, sounds.Root.Name.LocalName, path + SOUNDS + ".xml", "", []), source) { Made = puppet.Sounds, Markup = sounds });
    }

    private static void AddPicture(ArchivePlan archive, string path, SourceFile source, byte[] file, bool isSvg,
        List<(string Folder, SpriteRule Rule)> rules)
    {
        string name = path[(path.LastIndexOf('/') + 1)..];
        var settings = SpriteSettings.Default;
        foreach (var (folder, rule) in rules)
        {
            // A rule reaches its own folder and those below: "a" covers "a" and "a/b" but not
            // "ab", and an empty folder covers all. It is the source's folder that counts, while
            // the name is the last part of the picture's path, which for a drawn icon differs from
            // the file's.
            if ((folder.Length > 0 && source.Folder != folder && !source.Folder.StartsWith(folder + "/", StringComparison.Ordinal)) || !rule.Names.IsMatch(name))
                continue;
            settings = rule.Change(settings);
            // FindAssets reports the rules where this was never set, so it must see them after all
            // pictures are added.
            rule.IsUsed = true;
        }
        // Keeps the author's whole drawing beside the bytes to build from, which can be cut or
        // framed. It is null for sources that are no .svg.
        Add(archive, source, new(path, source.Shown, file, isSvg, settings) { Drawn = source.Extension == ".svg" ? source.Bytes : null });
    }

    private static void Add(ArchivePlan archive, SourceFile source, PicturePlan picture)
    {
        archive.Pictures.Add(picture);
        // Both assets share one plan and one path and differ only in their kind. That is why the
        // search for equal names leaves textures out.
        archive.Add(new(archive, new(picture.Path, "Sprite", "", "", []), source) { Picture = picture });
        archive.Add(new(archive, new(picture.Path, "Texture", "", "", []), source) { Picture = picture });
    }

    /// <summary>A font's file comes with the builder: Font (file, bold, fallbacks).</summary>
    private void AddFont(ArchivePlan archive, SourceFile source, MarkupFile file)
    {
        string name = file.Root.Attribute("file")?.Value ?? "";
        string path = source.PathWithoutExtension;
        if (FontFiles.Find(name) is not { } bytes)
        {
            report(ContentProblem.At(file.Root, $"There is no font '{name}'"));
            return;
        }
        // The two values are joined by a semicolon, which stays when one is missing: bold="true"
        // alone gives "true;", and neither gives ";".
        string settings = $"{file.Root.Attribute("bold")?.Value};{file.Root.Attribute("fallbacks")?.Value}";
        archive.Add(new(archive, new(path, "Font", path + ".ttf", settings, []), source) { Made = bytes });
    }

    /// <summary>
    /// An attribute may hold several names: "a.ogg b.ogg" gives two entries with the same
    /// attribute, so that a report can point to it. The root's own attributes aren't looked at.
    /// </summary>
    private static IEnumerable<(string Name, XAttribute At)> SoundsOf(MarkupFile bank)
        => bank.Root.Descendants().SelectMany(e => new[] { e.Attribute("files"), e.Attribute("file") }).OfType<XAttribute>()
            .SelectMany(a => a.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(n => (n, a)));

    /// <summary>A bank travels as one file: its text and the sounds that it names. Gives where that is kept.</summary>
    private string? PackBank(ArchivePlan archive, SourceFile source, MarkupFile file)
    {
        var names = SoundsOf(file).DistinctBy(n => n.Name).ToList();
        // Keeps an empty place for a sound that isn't there, so that both lists have the same
        // index in the loop below. A missing sound is reported, and the bank is packed without it.
        var sounds = names.ConvertAll(n => archive.Files.Find(f => f.Path == Join(source.Folder, n.Name)));
        for (int i = 0; i < names.Count; i++)
        {
            if (sounds[i] == null)
                report(ContentProblem.At(names[i].At, $"There is no sound {names[i].Name} beside the bank"));
        }
        // Recipes are left out, since their file holds no sound yet; Cook checks them when they
        // are made.
        var broken = sounds.OfType<SourceFile>().Where(static s => s.Extension != RECIPE).Select(BankCheck.FindBroken).OfType<ContentProblem>();
        foreach (var problem in BankCheck.Run(file).Concat(broken))
            report(problem);
        // Some sounds are meant to be like this.
        foreach (var odd in BankCheck.FindExtreme(file, Find).Concat(BankCheck.FindBroken(file, Find)).Concat(BankCheck.FindDrifting(file, Find)).Concat(BankCheck.FindLong(file, Find)))
            report(odd with { IsDoubt = true });
        // These versions go into the key beside the hashes of bank and sounds, so that a change to
        // how sounds are cooked or packed makes a new key. This class is among them because it
        // writes the archive below.
        string[] recipes = [Recipes.Version("SoundRecipe.cs"), Recipes.Version("Instruments.cs"), Recipes.Version("SoundPacker.cs"), Recipes.Version("ContentScanner.cs")];
        return kept.Find(KeptFiles.Key([source.Hash, .. recipes, .. sounds.OfType<SourceFile>().Select(s => $"{s.Path} {s.Hash}")]), Pack);

        SourceFile? Find(string name) => sounds.Find(s => s?.Path == Join(source.Folder, name));

        byte[]? Pack() => PackBank(source, [.. sounds.OfType<SourceFile>()]);
    }

    /// <summary>Null when a sound can't be cooked.</summary>
    private byte[]? PackBank(SourceFile source, List<SourceFile> files)
    {
        using var packed = new MemoryStream();
        // The block must end before ToArray, since a ZipArchive writes its directory only when it
        // is disposed.
        using (var zip = new ZipArchive(packed, ZipArchiveMode.Create, leaveOpen: true))
        {
            Write("bank.xml", source.Bytes);
            foreach (var sound in files)
            {
                if ((sound.Extension == RECIPE ? Cook(sound) : sound.Bytes) is not { } bytes)
                    return null;
                // The name within the pack is the one the bank uses: for a folder "audio/music" of
                // 11 characters the first 12 are cut, and "audio/music/calm.ogg" becomes
                // "calm.ogg". A cooked recipe keeps its name in .sound, though its bytes are those
                // of a wave.
                Write(sound.Path[(source.Folder.Length == 0 ? 0 : source.Folder.Length + 1)..], bytes);
            }

            void Write(string name, byte[] bytes)
            {
                // Long ones have no air in them, and stay in their file while they play.
                ArchiveWriter.Add(zip, name, bytes, bytes.Length > Bank.LONG ? CompressionLevel.NoCompression : CompressionLevel.Fastest);
            }
        }
        return packed.ToArray();
    }

    /// <summary>Cooked sounds are kept, since music takes its time.</summary>
    private byte[]? Cook(SourceFile recipe)
    {
        // Made of the recipe's hash and the versions of the code that cooks, without the bank, so
        // that a change to another sound of the bank doesn't cook this one again.
        string key = $"{recipe.Hash}-{Recipes.Version("SoundRecipe.cs")}{Recipes.Version("Instruments.cs")}{Recipes.Version("SoundPacker.cs")}.wav";
        return new KeptFiles(sounds).Get(key, () =>
        {
            try
            {
                byte[] sound = SoundRecipe.Cook(MarkupFile.Parse(recipe.Shown, recipe.Bytes));
                // Silence is thrown as an exception to take the same way as a broken recipe: it is
                // reported once, and null keeps the bank from being packed.
                if (BankCheck.IsSilent(SoundClip.Read(sound)))
                    throw new ContentException(new(recipe.Shown, 1, 1, BankCheck.SILENT));
                return sound;
            }
            catch (ContentException e)
            {
                report(e.Problem);
                return null;
            }
        });
    }

    /// <summary>
    /// Without a folder the name stays as it is, as paths in an archive never begin with a slash.
    /// An empty name gives the folder with its slash, which FindAssets uses as the beginning of
    /// paths.
    /// </summary>
    private static string Join(string folder, string name) => folder.Length == 0 ? name : $"{folder}/{name}";
}
