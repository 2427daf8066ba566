using System.Reflection;
using Corvane.ZEP.Core.Archives;
using Engine.ContentBuilder;

namespace Game.Tests;

/// <summary>Small content of a test's own, with the frames that it is loaded in.</summary>
internal sealed class TestContent(GraphicsMode mode = GraphicsMode.None) : IDisposable
{
    private readonly string m_root = Directory.CreateTempSubdirectory("game-content-").FullName;
    private readonly string m_usual = Content.Folder;

    public Bench Bench { get; } = new(mode);

    public string this[string file]
    {
        set
        {
            string path = Path.Combine(m_root, "content", file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, value);
        }
    }

    /// <summary>Where the program finds an archive.</summary>
    public string PathOf(string archive) => Path.Combine(m_root, "built", "streaming", "AssetBundles", archive);

    public string Build()
    {
        var log = new StringWriter();
        bool isSound = new ContentBuild(Path.Combine(m_root, "content"), Path.Combine(m_root, "built"), log).Run();
        Assert.True(isSound, log.ToString());
        Content.Folder = Path.Combine(m_root, "built");
        return log.ToString();
    }

    /// <summary>The game with its texts, which is all that small content has for it.</summary>
    public GameSingleton Start()
    {
        var game = new SceneObject("Game").Add<GameSingleton>();
        Wait(AssetBundleManager.Initialize()!);
        game.Run(game.LoadMainLanguage(game.BootLanguage!.Code));
        Bench.Until(() => game.Language != null);
        // Translators wait for all data.
        typeof(GameSingleton).GetField("m_initialized", BindingFlags.NonPublic | BindingFlags.Instance)!.SetValue(game, true);
        return game;
    }

    public T Wait<T>(T operation) where T : Waitable
    {
        Bench.Until(() => !operation.KeepWaiting);
        return operation;
    }

    public void Dispose()
    {
        Bench.Dispose();
        Content.Folder = m_usual;
        Directory.Delete(m_root, recursive: true);
    }
}
