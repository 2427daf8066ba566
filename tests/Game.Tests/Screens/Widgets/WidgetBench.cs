namespace Game.Tests.Screens.Widgets;

/// <summary>A canvas on which a unit is a pixel, for templates that a test writes down.</summary>
internal sealed class WidgetBench : IDisposable
{
    private readonly TestContent m_content = new();

    public WidgetBench()
    {
        new SceneObject("camera").Add<Camera>().Transform.Position = new(0, 0, -100);
        Canvas = new SceneObject("canvas", rect: true).Add<Canvas>();
        Canvas.Kind = CanvasKind.Screen;
        Canvas.Reference = new(1366, 768);
        Bench.Frames();
    }

    public Bench Bench => m_content.Bench;

    public Canvas Canvas { get; }

    /// <summary>Puts the object of a template on the canvas.</summary>
    public SceneObject Make(string template, params ReadOnlySpan<(string File, string Text)> more)
    {
        m_content["archives/widgets/Sample.xml"] = $"<Template>{template}</Template>";
        foreach (var (file, text) in more)
            m_content[$"archives/widgets/{file}"] = text;
        m_content.Build();
        var archive = m_content.Wait(Archive.Open("widgets"));
        var made = archive.Result!.Load<SceneObject>("Sample")!.Copy(Canvas.Transform);
        Bench.Frames();
        return made;
    }

    public T Make<T>(string template, params ReadOnlySpan<(string File, string Text)> more) where T : Component => Make(template, more).Below<T>(inactive: true)!;

    /// <summary>Clicks a place, seen from the middle of the screen.</summary>
    public void Click(float x, float y)
    {
        Press(x, y);
        Bench.Release();
    }

    public void Press(float x, float y, int button = 0) => Bench.Press(683 + x, 384 + y, button);

    public void Move(float x, float y) => Bench.Move(683 + x, 384 + y);

    public void Dispose() => m_content.Dispose();
}
