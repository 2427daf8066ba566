using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Engine;

/// <summary>
/// An open archive. What is taken from it is one object however often it is loaded, also when the archive was closed and opened
/// again while the object lived.
/// </summary>
public sealed class Archive
{
    // Changed on the main thread only; loading looks into it from others.
    private static readonly ConcurrentDictionary<string, Archive> s_open = new(StringComparer.Ordinal);

    /// <summary>What was taken from closed archives, by their names.</summary>
    private static readonly Dictionary<string, AssetEntry[]> s_taken = new(StringComparer.Ordinal);

    private readonly ArchiveFile m_file;
    private readonly AssetIndex<Archive> m_index = new();
    private readonly Dictionary<AssetEntry, MarkupFile> m_templates = new(ReferenceEqualityComparer.Instance);
    private readonly List<AssetEntry> m_making = [];

    private Archive(string name, ArchiveFile file)
    {
        Name = name;
        m_file = file;
        Scope = new(this);
        foreach (var entry in file.Assets)
            m_index.Add(entry, this);
    }

    public string Name { get; }

    /// <summary>The archives that must be open before assets of this one are loaded, in order.</summary>
    public IReadOnlyList<string> Dependencies => m_file.Dependencies;

    internal AssetIndex<Archive> Index => m_index;
    internal IReadOnlyList<AssetEntry> Assets => m_file.Assets;
    internal ArchiveScope Scope { get; }

    /// <summary>Whether it was closed.</summary>
    internal bool Closed { get; private set; }

    internal static IEnumerable<Archive> AllOpen => s_open.Values;

    /// <summary>Opens the archive of a name beside the frames. An archive that is open already is given at once.</summary>
    public static Operation<Archive> Open(string name)
    {
        var operation = new Operation<Archive>();
        if (s_open.TryGetValue(name, out var open))
        {
            operation.End(open);
            return operation;
        }
        string path = Content.PathOf(name);
        LoadQueue.RunBeside(operation, () =>
        {
            Archive? archive = null;
            string? error = null;
            try
            {
                archive = new(name, new ArchiveFile(path));
            }
            catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
            {
                error = $"The archive '{name}' can't be opened: {e.Message}";
            }
            LoadQueue.AddRow(operation, () =>
            {
                if (archive == null)
                    operation.End(error);
                else
                    operation.End(Take(archive));
                return true;
            });
        });
        return operation;
    }

    /// <summary>Opens at once; for what the program can't begin without.</summary>
    internal static Archive OpenNow(string name, string path) => s_open.TryGetValue(name, out var open) ? open : Take(new(name, new ArchiveFile(path)));

    /// <summary>Whether there is a file for the name; it may still be a broken one.</summary>
    public static bool Exists(string name) => File.Exists(Content.PathOf(name));

    internal static Archive? Opened(string name) => s_open.GetValueOrDefault(name);

    /// <summary>The asset of a kind, by its path or the last part of it, at once; null, with a line in the log, when there is none.</summary>
    public T? Load<T>(string asset) where T : EngineObject
    {
        if (!TryFind(typeof(T), asset, out var entry, out string? problem))
        {
            if (LooksFor(typeof(T), asset) is { } looks)
                return looks.Load<T>(asset);
            EngineLog.Error(problem!);
            return null;
        }
        return Load(entry!) as T;
    }

    /// <summary>Loads with all that the asset needs: read and decoded on other threads, finished in small steps between frames.</summary>
    public Operation<T> LoadAsync<T>(string asset) where T : EngineObject
    {
        if (LooksFor(typeof(T), asset) is { } looks)
            return looks.LoadAsync<T>(asset);
        var operation = new Operation<T>();
        if (!TryFind(typeof(T), asset, out var entry, out string? problem))
            operation.End(problem);
        else
            LoadBeside([entry!], operation, () => Load(entry!) as T);
        return operation;
    }

    /// <summary>
    /// What a <see cref="TextAsset"/> would hold, for reading it once without making one; null when there is none. Any thread may call it.
    /// </summary>
    public ReadOnlyMemory<byte>? ReadFile(string asset)
    {
        if (Closed || m_index.Find(typeof(TextAsset), asset) is not [var (entry, _)])
            return null;
        return m_file.Peek(entry);
    }

    /// <summary>Finds the file of a <see cref="TextAsset"/>, to be opened on any thread as long as the archive is open; null when there is none.</summary>
    internal Func<Stream>? Find(string asset) => !Closed && m_index.Find(typeof(TextAsset), asset) is [var (entry, _)] ? () => m_file.Open(entry) : null;

    /// <summary>Begins to read and decode what a template needs, so that who loads it soon only has to finish that.</summary>
    internal void ReadAhead(string template)
    {
        if (m_index.Find(typeof(SceneObject), template) is not [var (wanted, _)])
            return;
        var pictures = new List<Lazy<object?>>();
        foreach (var (of, entry) in Needed([wanted]).Where(n => n.Entry.Kind == "Texture"))
        {
            // Who asks for one that nobody has begun decodes it himself instead of waiting.
            var picture = new Lazy<object?>(() => of.TryPrepare(entry));
            if (entry.GiveAhead(picture))
                pictures.Add(picture);
        }
        // One after the other: the server and the sounds need the other threads.
        LoadQueue.RunBeside(() => pictures.ForEach(static p => _ = p.Value));
    }

    /// <summary>All assets of a kind, in order of their paths.</summary>
    public T[] LoadAll<T>() where T : EngineObject => [.. Entries(typeof(T)).Select(e => Load(e)).OfType<T>()];

    public Operation<T[]> LoadAllAsync<T>() where T : EngineObject
    {
        var operation = new Operation<T[]>();
        LoadBeside(Entries(typeof(T)), operation, LoadAll<T>);
        return operation;
    }

    /// <summary>
    /// Opens the file anew after it was built again. Assets that live are made once more and handed over with the old ones, which
    /// stay the ones that everybody knows; templates come last, since they refer to the others. One that has another shape is replaced.
    /// </summary>
    internal void Reread(Action<Asset, Asset> takeOver, Func<SceneObject, SceneObject, bool> updateTemplate)
    {
        string path = Content.PathOf(Name);
        if (!File.Exists(path))
            return;
        var living = m_file.Assets.Select(e => (Entry: e, Asset: e.Living, Print: PrintOf(e))).Where(a => a.Asset is { }).ToList();
        s_open.TryRemove(Name, out _);
        Closed = true;
        m_file.Dispose();
        // What is made anew still finds the old ones of the others.
        s_taken[Name] = [.. living.Select(a => a.Entry)];
        var archive = Take(new(Name, new ArchiveFile(path)));
        foreach (var (before, old, print) in living.OrderBy(a => a.Asset is SceneObject))
        {
            if (archive.m_index.Find(before.Kind, before.Path) is not { } entry)
                continue;
            entry.Made = null;
            bool kept = true;
            if ((old is SceneObject || archive.PrintOf(entry) != print) && archive.Load(entry) is { } fresh)
            {
                if (old is Asset asset)
                    takeOver(asset, (Asset)fresh);
                else
                    kept = updateTemplate((SceneObject)old!, (SceneObject)fresh);
            }
            if (kept)
                (entry.Made, entry.Held) = (before.Made, old);
        }
    }

    /// <summary>Differs when the asset does; templates also change with the looks that they place.</summary>
    private string PrintOf(AssetEntry entry)
        => $"{entry} {(AssetKind.Find(entry.Kind)!.ReadsFile ? Convert.ToHexString(MD5.HashData(m_file.Read(entry))) : "")}";

    /// <summary>Closes the file. What was taken lives on as long as something refers to it, or is destroyed at once.</summary>
    public void Close(bool destroyTaken)
    {
        if (Closed)
            return;
        Closed = true;
        s_open.TryRemove(Name, out _);
        foreach (var entry in m_file.Assets)
        {
            entry.Held = null;
            if (!destroyTaken)
                continue;
            if (entry.Living is Asset asset)
                asset.Free();
            else
                (entry.Living as SceneObject).DestroyNow();
        }
        if (!destroyTaken)
            s_taken[Name] = Array.FindAll(m_file.Assets, e => e.Made != null);
        m_file.Dispose();
    }

    internal static void CloseAll()
    {
        foreach (var archive in s_open.Values.ToList())
            archive.Close(destroyTaken: false);
        s_taken.Clear();
    }

    /// <summary>Lets go of all loaded assets, so that only those in use are left when memory is collected.</summary>
    internal void LetGo()
    {
        foreach (var entry in m_file.Assets)
        {
            entry.Held = null;
            entry.TakeAhead();
        }
    }

    /// <summary>Keeps again what is left.</summary>
    internal void HoldAgain()
    {
        foreach (var entry in m_file.Assets)
            entry.Held = entry.Living;
    }

    /// <param name="entry">One of this archive's.</param>
    /// <param name="prepared">What its kind made of the file on another thread; null when that is still to do.</param>
    internal EngineObject? Load(AssetEntry entry, object? prepared = null)
    {
        if (entry.Living is { } living)
            return living;
        if (Closed)
        {
            EngineLog.Error($"'{entry.Path}' can't be loaded: the archive '{Name}' is closed.");
            return null;
        }
        if (m_making.Contains(entry))
        {
            EngineLog.Error($"'{entry.Path}' of '{Name}' needs itself.");
            return null;
        }
        m_making.Add(entry);
        try
        {
            prepared ??= entry.TakeAhead()?.Value ?? ReadAndPrepare(entry);
            var made = AssetKind.Find(entry.Kind)!.Make(prepared, entry, Scope, static p => EngineLog.Error(p.ToString()));
            entry.Held = made;
            entry.Made = new(made);
            return made;
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            EngineLog.Error($"'{entry.Path}' of the archive '{Name}' can't be loaded", e);
            return null;
        }
        finally
        {
            m_making.Remove(entry);
        }
    }

    /// <summary>The authored text of a template, for placing it in another.</summary>
    internal MarkupFile? FindTemplate(string name)
    {
        if (m_index.Find(typeof(SceneObject), name) is not [var (entry, _)])
            return null;
        // Looks are placed again and again, so their text stays.
        if (!m_templates.TryGetValue(entry, out var file))
            m_templates[entry] = file = MarkupFile.Parse(entry.File, m_file.Read(entry));
        return file;
    }

    private static Archive Take(Archive archive)
    {
        if (s_open.TryGetValue(archive.Name, out var open))
        {
            archive.m_file.Dispose(); // two who asked at the same time share one
            return open;
        }
        if (s_taken.Remove(archive.Name, out var taken))
        {
            foreach (var before in taken)
            {
                if (before.Living != null && archive.m_index.Find(before.Kind, before.Path) is { } entry)
                    entry.Made = before.Made;
            }
        }
        return s_open[archive.Name] = archive;
    }

    private bool TryFind(Type type, string name, out AssetEntry? entry, out string? problem)
    {
        entry = null;
        problem = null;
        var found = m_index.Find(type, name);
        if (found.Count == 1)
            entry = found[0].Entry;
        else if (found.Count == 0)
            problem = $"The archive '{Name}' has no {AssetKind.Called(type)} '{name}'.";
        else
            problem = $"In the archive '{Name}', '{name}' stands for {string.Join(" and ", found.Select(f => f.Entry.Path))}.";
        return entry != null;
    }

    /// <summary>The looks are open anyway, so whatever lies there can be asked for in any archive that has nothing of the name.</summary>
    private Archive? LooksFor(Type type, string asset)
        => m_index.Find(type, asset).Count == 0 && Content.Looks is { } looks && looks != this && looks.m_index.Find(type, asset).Count == 1 ? looks : null;

    private IEnumerable<AssetEntry> Entries(Type type) => m_file.Assets.Where(e => AssetKind.Find(e.Kind)?.Type.IsAssignableTo(type) == true);

    private void LoadBeside<T>(IEnumerable<AssetEntry> wanted, Operation<T> operation, Func<T?> take)
    {
        LoadQueue.RunBeside(operation, () =>
        {
            var needed = Needed(wanted);
            object?[] prepared = new object?[needed.Count];
            LoadQueue.ForEach(needed.Count, i => prepared[i] = needed[i].Of.Prepare(needed[i].Entry));
            int next = 0;
            LoadQueue.AddRow(operation, () =>
            {
                // Who has asked has gone, and the archive with him.
                if (Closed)
                {
                    operation.End($"The archive '{Name}' was closed meanwhile.");
                    return true;
                }
                if (next < needed.Count)
                {
                    var (of, entry) = needed[next];
                    if (entry.Living == null && prepared[next] is { } half && !AssetKind.Find(entry.Kind)!.Advance(half, entry))
                        return false;
                    of.Load(entry, prepared[next]);
                    prepared[next++] = null;
                    operation.Progress = (float)next / needed.Count;
                    return false;
                }
                if (take() is { } result)
                    operation.End(result);
                else
                    operation.End("The asset can't be loaded; the log says why.");
                return true;
            });
        });
    }

    /// <summary>Those that must be made, and before each what it uses. What lives already is looked up again when its turn comes.</summary>
    private List<(Archive Of, AssetEntry Entry)> Needed(IEnumerable<AssetEntry> wanted)
    {
        var needed = new List<(Archive Of, AssetEntry Entry)>();
        var seen = new HashSet<AssetEntry>(ReferenceEqualityComparer.Instance);
        foreach (var entry in wanted)
            Need(this, entry);
        return needed;

        void Need(Archive archive, AssetEntry entry)
        {
            if (!seen.Add(entry) || entry.Living != null)
                return;
            foreach (string id in entry.Uses)
            {
                if (archive.Scope.Used(id) is var (owner, used))
                    Need(owner, used);
            }
            needed.Add((archive, entry));
        }
    }

    private object? Prepare(AssetEntry entry) => entry.TakeAhead()?.Value ?? TryPrepare(entry);

    private object? TryPrepare(AssetEntry entry)
    {
        try
        {
            return ReadAndPrepare(entry);
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            return null; // it is tried again, and told, when the asset is made
        }
    }

    private object ReadAndPrepare(AssetEntry entry)
    {
        var kind = AssetKind.Find(entry.Kind) ?? throw new InvalidDataException($"There is no kind of asset {entry.Kind}.");
        return kind.Prepare(kind.ReadsFile ? m_file.Read(entry) : [], entry);
    }
}
