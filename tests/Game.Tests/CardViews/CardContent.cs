/*
 * Builds a small content folder in a temporary directory and lets the game read from it. A test
 * first adds its records and files, then calls Build, which makes the archives, points
 * Content.Folder at them and opens those that are named. Dispose puts the former folder back.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Engine.ContentBuilder;

namespace Game.Tests.CardViews;

/// <summary>A content folder of the test's own: records with their assets, built as the game's content is.</summary>
internal sealed class CardContent : IDisposable
{
    private readonly string m_root = Directory.CreateTempSubdirectory("cards-").FullName;
    /// <summary>
    /// Kept before Build changes the folder, which is shared by everything that reads content.
    /// </summary>
    private readonly string m_before = Content.Folder;

    public CardContent()
    {
        Bench = new(GraphicsMode.None, 600, 200);
        new SceneObject("Game").Add<GameSingleton>();
    }

    public Bench Bench { get; }

    /// <summary>Writes a record and, in an archive, the asset that belongs to it.</summary>
    public void Add(string file, object record, string archive, string asset)
    {
        Write($"archives/data/bin/Assets/Data/bindata/{file}.json", RecordJson.Write(record));
        Write($"archives/{archive}/Assets/{file}.xml", asset);
    }

    public void Write(string file, string text)
    {
        string path = Path.Combine(m_root, "content", file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    public void Build(params string[] open)
    {
        var log = new StringWriter();
        // The build's log becomes the message when it fails.
        Assert.True(new ContentBuild(Path.Combine(m_root, "content"), Path.Combine(m_root, "built"), log).Run(), log.ToString());
        // The folder must be set before the archives' list is loaded, or the list would come from
        // the former one.
        Content.Folder = Path.Combine(m_root, "built");
        var list = AssetBundleManager.Initialize()!;
        Bench.Until(() => list.IsDone);
        foreach (string archive in open)
        {
            var operation = AssetBundleManager.LoadAssetBundle(archive, true)!;
            Bench.Until(() => operation.IsDone);
            Assert.Null(operation.Error);
        }
    }

    public void Dispose()
    {
        // The bench ends first, while the files it may be using still exist.
        Bench.Dispose();
        Content.Folder = m_before;
        Directory.Delete(m_root, recursive: true);
    }
}
