using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What a run begins with.</summary>
public sealed record LoopOptions
{
    public GraphicsMode Mode { get; init; } = GraphicsMode.Window;
    public string Title { get; init; } = "";
    public int Width { get; init; } = 1366;
    public int Height { get; init; } = 768;

    /// <summary>A file with the window's picture.</summary>
    public string? Icon { get; init; }

    /// <summary>Built-in templates that the player sees first. Their pictures are decoded while the window opens.</summary>
    public IReadOnlyList<string> SeenFirst { get; init; } = [];

    /// <summary>Builds the first scene, once the engine stands.</summary>
    public Action? Begin { get; init; }
}

/// <summary>The run: opens what the engine needs, steps its frames in one fixed order, and closes.</summary>
public static class MainLoop
{
    private static volatile bool s_quit;

    /// <summary>
    /// Runs until <see cref="Quit"/>; everything but logging and posting happens on the calling thread. False when there is nothing to
    /// draw on, which the log and a window of its own tell.
    /// </summary>
    public static bool Run(LoopOptions options)
    {
        Platform.ReturnLargeMemory();
        TextureKind.HoldsHalves = options.Mode == GraphicsMode.Window;
        if (options.SeenFirst.Count > 0)
        {
            Window.Mode = options.Mode;
            AssetKinds.Register();
            Content.ReadAhead(options.SeenFirst);
        }
        if (!Open(options, null))
            return false;
        // Whoever signs out of his computer, or ends the game from its terminal, keeps what he has just chosen.
        using var end = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndProperly);
        using var interruption = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndProperly);
        try
        {
            while (!s_quit)
            {
                Frame();
                Displays.WaitForNextFrame();
            }
        }
        finally
        {
            Close();
        }
        return true;
    }

    /// <summary>Asked when the player closes the window; false lets the run go on.</summary>
    public static Func<bool>? Closing { get; set; }

    /// <summary>Ends the run with the current frame.</summary>
    public static void Quit() => s_quit = true;

    internal static bool Quitting => s_quit;

    private static void EndProperly(PosixSignalContext signal)
    {
        signal.Cancel = !s_quit; // who asks again doesn't want to wait
        Quit();
    }

    internal static void CloseWindow()
    {
        if (Closing?.Invoke() != false)
            Quit();
    }

    /// <summary>With a date, the clock is driven by the seconds given to <see cref="Frame"/>.</summary>
    internal static bool Open(LoopOptions options, DateTime? utc)
    {
        if (Window.Open(options.Mode, options.Title, options.Width, options.Height, options.Icon) is { } reason)
        {
            EngineLog.Error(reason);
            if (options.Mode == GraphicsMode.Window)
                Platform.Alert(options.Title, reason);
            return false;
        }
        if (options.Mode == GraphicsMode.None)
            Gpu.Close();
        else
            Gpu.Open();
        s_quit = false;
        Closing = null;
        Displays.Reset();
        Clock.Reset(utc);
        MainThread.Claim();
        Inputs.Reset();
        Pointers.Reset();
        Focus.Reset();
        TextField.Reset();
        BoxCollider.Reset();
        Gui.Reset();
        Drawing.Reset();
        Drawing.Prepare = MakeReady;
        AssetKinds.Register();
        Scene.Reset();
        Routines.Reset();
        Camera.Reset();
        Canvas.Reset();
        Tween.Reset();
        Animator.Reset();
        VectorClip.Reset();
        Particles.Reset();
        Trail.Reset();
        SoundSystem.Open(audible: options.Mode == GraphicsMode.Window);
        MakeServices();
        options.Begin?.Invoke();
        return true;
    }

    /// <summary>One frame. Each step relies on those before it, and the game relies on the order.</summary>
    internal static void Frame(double? seconds = null)
    {
        var outside = MainThread.Enter();
        try
        {
            Step(seconds);
        }
        finally
        {
            SynchronizationContext.SetSynchronizationContext(outside);
        }
    }

    private static void Step(double? seconds)
    {
        Clock.Advance(seconds);
        if (!Window.Pump())
            CloseWindow();
        Inputs.BeginFrame();
        if (Inputs.FocusChanged)
            Lifecycle.TellFocus(Inputs.Focused);
        Pointers.Step();
        TextField.StepKeys();
        MainThread.RunPosted();
        LoadQueue.Step();
        Lifecycle.Start();
        Lifecycle.EachFrame();
        Routines.Step();
        Tween.Step();
        Lifecycle.Start();
        VectorClip.StepAll();
        Animator.StepAll();
        Movie.StepAll();
        Lifecycle.LateFrame();
        Gui.Begin();
        Lifecycle.DrawGui();
        Gui.End();
        MakeReady();
        Particles.StepAll();
        Trail.StepAll();
        SoundSystem.Step();
        Drawing.Frame();
        Routines.StepAtEnd();
        Lifecycle.EndDoomed();
        Prefs.Step();
        TextureKind.Step();
        Gpu.FreeUnheld();
        Window.Present();
    }

    internal static void Close()
    {
        Lifecycle.Quit();
        Displays.Remember();
        Prefs.Close();
        Movie.CloseAll();
        SoundSystem.Close();
        Content.Close();
        MainThread.Leave();
        Window.Close();
    }

    /// <summary>Nothing is drawn before it has started and has its place and size.</summary>
    private static void MakeReady()
    {
        Lifecycle.Start();
        VectorClip.ShowNew();
        Animator.ShowNew();
        Canvas.Update();
    }

    private static void MakeServices()
    {
        foreach (var record in TypeRecord.Services)
            new SceneObject(record.Name).Add(record);
    }
}
