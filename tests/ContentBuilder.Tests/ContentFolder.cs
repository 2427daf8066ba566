using Engine;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

/// <summary>A small content folder of the test's own, with the frames that its archives are loaded in.</summary>
internal sealed class ContentFolder(GraphicsMode mode = GraphicsMode.None) : IDisposable
{
    private readonly string m_root = Directory.CreateTempSubdirectory("content-").FullName;

    public Bench Bench { get; } = new(mode, 600, 200);

    public string Output => Path.Combine(m_root, "built");

    public string this[string file]
    {
        set
        {
            string path = PathOf(file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, value);
        }
    }

    public string PathOf(string file) => Path.Combine(m_root, "content", file);

    public void Delete(string file) => File.Delete(PathOf(file));

    /// <summary>Puts another text in a file's place; what is returned brings the old file back, with its date.</summary>
    public Action Replace(string file, string text)
    {
        string path = PathOf(file), aside = Path.Combine(m_root, Path.GetRandomFileName());
        File.Move(path, aside);
        this[file] = text;
        return () => File.Move(aside, path, overwrite: true);
    }

    /// <summary>Builds, and gives what the build wrote; sound content is then what the program reads.</summary>
    public string Build()
    {
        Content.Close();
        string log = BuildBeside();
        Content.Folder = Output;
        return log;
    }

    /// <summary>Builds while the program goes on with what it has open.</summary>
    public string BuildBeside()
    {
        var log = new StringWriter();
        bool sound = new ContentBuild(Path.Combine(m_root, "content"), Output, log).Run();
        Assert.Equal(sound, !log.ToString().Contains("nothing was built"));
        return log.ToString().Trim();
    }

    public T Wait<T>(Operation<T> operation)
    {
        Bench.Until(() => operation.Done, 20);
        Assert.Null(operation.Error);
        return operation.Result!;
    }

    public void Dispose()
    {
        Bench.Dispose();
        Directory.Delete(m_root, recursive: true);
    }
}
