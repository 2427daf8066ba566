using System.Xml.Linq;

namespace Engine;

/// <summary>The built content of the program: what is always there, what is read as plain files, and where the archives lie.</summary>
public static class Content
{
    private const string ARCHIVES = "AssetBundles";

    private static readonly string[] s_always = ["looks", "builtin"];
    private static string? s_folder;
    private static List<Archive>? s_open;

    /// <summary>The folder that the content build wrote. Unless it is set, it lies beside the program, in a Mac's folder for it, or above it below "artifacts".</summary>
    public static string Folder
    {
        get => s_folder ??= Find();
        set
        {
            Close();
            s_folder = value;
        }
    }

    /// <summary>The plain files that ship with the program, the archives among them.</summary>
    public static string StreamingFolder => Path.Combine(Folder, "streaming");

    /// <summary>Whether the program came with what it can't begin without.</summary>
    public static bool IsThere => Directory.Exists(StreamingFolder) && Array.TrueForAll(s_always, static name => File.Exists(PathOf(name)));

    /// <summary>The archives that are never closed: the shared looks and what is needed before any other archive.</summary>
    internal static IReadOnlyList<Archive> Always => s_open ??= OpenAlways();

    /// <summary>What ships with the program itself.</summary>
    internal static Archive? Own => Always.FirstOrDefault(a => a.Name == "builtin");

    internal static Archive? Looks => Always.FirstOrDefault(a => a.Name == "looks");

    /// <summary>An asset that ships with the program itself; null when there is none.</summary>
    public static T? Builtin<T>(string path) where T : EngineObject
        => Own?.Load<T>(path);

    /// <summary>Begins to read and decode what built-in templates need, while the program still has other things to do.</summary>
    internal static void ReadAhead(IEnumerable<string> templates)
    {
        if (Own is not { } builtin)
            return;
        foreach (string template in templates)
            builtin.ReadAhead(template);
    }

    /// <summary>An asset of the shared looks; null when there is none.</summary>
    public static T? Shared<T>(string path) where T : EngineObject
        => Looks?.Load<T>(path);

    /// <summary>A plain text file, at once; null when there is none.</summary>
    public static string? StreamingText(string file)
    {
        string path = Path.GetFullPath(Path.Combine(StreamingFolder, file));
        return path.StartsWith(Path.GetFullPath(StreamingFolder) + Path.DirectorySeparatorChar, StringComparison.Ordinal) && File.Exists(path)
            ? File.ReadAllText(path)
            : null;
    }

    /// <summary>Forgets loaded assets that nothing refers to any more. The frames go on meanwhile.</summary>
    public static Operation ReleaseUnused()
    {
        var operation = new Operation();
        var archives = Archive.AllOpen.ToList();
        foreach (var archive in archives)
            archive.LetGo();
        LoadQueue.RunBeside(() =>
        {
            CollectBeside();
            LoadQueue.Add(() =>
            {
                foreach (var archive in archives)
                {
                    if (!archive.Closed)
                        archive.HoldAgain();
                }
                operation.End();
            });
        });
        return operation;
    }

    /// <summary>Collects while the program runs on; the call returns when it is over.</summary>
    private static void CollectBeside()
    {
        long last = Newest();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        for (int tries = 0; Newest() == last && tries < 1000; tries++)
            Thread.Sleep(5);
        GC.WaitForPendingFinalizers();

        // The number of the last full collection that has ended; where the runtime can't collect beside, it blocks.
        static long Newest() => Math.Max(GC.GetGCMemoryInfo(GCKind.Background).Index, GC.GetGCMemoryInfo(GCKind.FullBlocking).Index);
    }

    internal static string PathOf(string archive)
        => s_always.Contains(archive) ? Path.Combine(Folder, archive) : Path.Combine(StreamingFolder, ARCHIVES, archive);

    internal static void Close()
    {
        s_open = null;
        Archive.CloseAll();
        LoadQueue.Clear();
    }

    private static List<Archive> OpenAlways()
    {
        var open = new List<Archive>();
        s_open = open; // styles are looked up while they are loaded
        foreach (string name in s_always)
        {
            string path = PathOf(name);
            if (File.Exists(path))
                open.Add(Archive.OpenNow(name, path));
        }
        if (open.Count == 0)
            EngineLog.Warning($"There is no built content in {Folder}; ./dev content builds it.");
        if (open.Find(a => a.Name == "builtin")?.ReadFile("project.xml") is { } project)
            ReadProject(XElement.Load(new MemoryStream(project.ToArray())));
        return open;
    }

    /// <summary>Takes over what the project's file says of layers.</summary>
    internal static void ReadProject(XElement project)
    {
        Layers.Set(Names("Drawing"), Names("Sorting"));

        IEnumerable<string> Names(string kind) => project.Element(kind)?.Elements("Layer").Select(l => l.Attribute("name")!.Value) ?? [];
    }

    private static string Find()
    {
        string beside = Path.Combine(AppContext.BaseDirectory, "content");
        // A program for a Mac has its own folder for what isn't code.
        string inside = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "..", "Resources", "content"));
        if (Directory.Exists(inside))
            return inside;
        for (var at = new DirectoryInfo(AppContext.BaseDirectory); at != null; at = at.Parent)
        {
            string built = Path.Combine(at.FullName, "artifacts", "content");
            if (!Directory.Exists(beside) && Directory.Exists(built))
                return built;
        }
        return beside;
    }
}
