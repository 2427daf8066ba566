namespace Engine;

/// <summary>What a run begins with.</summary>
public sealed record LoopOptions
{
    public GraphicsMode Mode { get; init; } = GraphicsMode.Window;
    public string Title { get; init; } = "";
    public int Width { get; init; } = 1366;
    public int Height { get; init; } = 768;

    /// <summary>Builds the first scene, once the engine stands.</summary>
    public Action? Begin { get; init; }
}

/// <summary>The run: opens what the engine needs, steps its frames in one fixed order, and closes.</summary>
public static class MainLoop
{
    private static bool s_quit;

    /// <summary>Runs until <see cref="Quit"/>; everything but logging and posting happens on the calling thread.</summary>
    public static void Run(LoopOptions options)
    {
        Open(options, null);
        try
        {
            while (!s_quit)
                Frame();
        }
        finally
        {
            Close();
        }
    }

    /// <summary>Ends the run with the current frame.</summary>
    public static void Quit() => s_quit = true;

    internal static bool Quitting => s_quit;

    /// <summary>With a date, the clock is driven by the seconds given to <see cref="Frame"/>.</summary>
    internal static void Open(LoopOptions options, DateTime? utc)
    {
        s_quit = false;
        Clock.Reset(utc);
        MainThread.Claim();
        AssetKinds.Register();
        Scene.Reset();
        Routines.Reset();
        Tween.Reset();
        Animator.Reset();
        SoundSystem.Open(audible: options.Mode == GraphicsMode.Window);
        MakeServices();
        options.Begin?.Invoke();
    }

    /// <summary>One frame. Each step relies on those before it, and the game relies on the order.</summary>
    internal static void Frame(double? seconds = null)
    {
        Clock.Advance(seconds);
        MainThread.RunPosted();
        LoadQueue.Step();
        Lifecycle.Start();
        Lifecycle.EachFrame();
        Routines.Step();
        Tween.Step();
        Lifecycle.Start();
        Animator.StepAll();
        Lifecycle.LateFrame();
        Lifecycle.DrawGui();
        Lifecycle.Start();
        Animator.ShowNew();
        RectTransform.TellResized();
        SoundSystem.Step();
        Routines.StepAtEnd();
        Lifecycle.EndDoomed();
    }

    internal static void Close()
    {
        Lifecycle.Quit();
        SoundSystem.Close();
        Content.Close();
        MainThread.Leave();
    }

    private static void MakeServices()
    {
        foreach (var record in TypeRecord.Services)
            new SceneObject(record.Name).Add(record);
    }
}
