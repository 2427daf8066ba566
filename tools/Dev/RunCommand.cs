/*
 * Shows one template in a window and builds the content again whenever its files change. Run
 * builds once and hands control to the main loop, which begins with Begin: this sets up a camera,
 * a text for problems and a component that calls Watch in each frame. Watch builds after a change
 * and, when HotReload.Apply returns true, has Show load the template anew. A failed build puts its
 * log into the text and leaves the window open.
 */
using System.Runtime.CompilerServices;
using Corvane.ZEP.Screens;
using Engine;
using Engine.ContentBuilder;

namespace Corvane.ZEP.Dev;

/// <summary>Shows a template in a window and keeps it in step with the files of content/ while they are edited.</summary>
internal sealed class RunCommand : ICommand
{
    private readonly StringWriter m_log = new();
    private ContentChanges? m_changes;
    private string m_template = "LooksPage", m_archive = "looks";
    private EachFrameCall? m_host;
    private SceneObject? m_shown;
    private Text? m_problem;

    public string Name => "run";
    public string Summary => "shows a template in a window while its files are edited: run [TEMPLATE] [ARCHIVE]";

    public int Run(string[] arguments)
    {
        if (arguments.Length > 0)
            m_template = arguments[0];
        if (arguments.Length > 1)
            m_archive = arguments[1];
        if (new ContentCommand().Run([]) != 0)
            return 1;
        // Templates name the game's components, which have to be known before the first one is
        // loaded.
        RuntimeHelpers.RunModuleConstructor(typeof(AnimatedMenu).Module.ModuleHandle);
        HotReload.Enabled = true;
        // Also kept in the field, because Watch asks it from within the loop; it is disposed when
        // the window has closed.
        using var changes = m_changes = new();
        return MainLoop.Run(new LoopOptions { Title = m_template, Begin = Begin }) ? 0 : 1;
    }

    private void Begin()
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        camera.ClearColour = new Colour32(0x1B, 0x1A, 0x33);
        // Show runs its loading on this component and writes to m_problem, so both must exist
        // before it is called below.
        m_host = new SceneObject("Watch").Add<EachFrameCall>();
        m_host.What = Watch;
        var note = new SceneObject("Problem", rect: true);
        note.Add<Canvas>().Kind = CanvasKind.Overlay;
        var text = new SceneObject("Text", rect: true);
        text.Transform.SetParent(note.Transform, keepWorld: false);
        // The cast holds because the object was made with rect: true.
        var rect = (RectTransform)text.Transform;
        (rect.AnchorMin, rect.AnchorMax, rect.OffsetMin, rect.OffsetMax) = (new(0, 0), new(1, 1), new(20, 20), new(-20, -20));
        m_problem = text.Add<Text>();
        (m_problem.Font, m_problem.FontSize, m_problem.Align, m_problem.Colour) = (Content.Shared<Font>("Main"), 20, Align.UpperLeft, new Colour32(0xFF, 0x9C, 0x8E));
        // The text covers nearly the whole window and would otherwise catch the pointer before the
        // template.
        m_problem.TakesPointer = false;
        Show();
    }

    private void Watch()
    {
        if (!m_changes!.Take())
            return;
        // One writer serves all builds, so without this the old messages would be shown again.
        m_log.GetStringBuilder().Clear();
        if (!new ContentBuild("content", Path.Combine("artifacts", "content"), m_log).Run())
        {
            // The template stays as it was last shown, beneath the message.
            m_problem!.Value = m_log.ToString();
            return;
        }
        m_problem!.Value = "";
        if (HotReload.Apply())
            Show();
    }

    private void Show()
    {
        // The old one goes before the loading starts, and the new one appears when the callback
        // comes.
        m_shown.Destroy();
        m_host!.Run(Templates.Load(m_archive, m_template, template =>
        {
            if (template == null)
                m_problem!.Value = $"There is no template {m_template} in {m_archive}.";
            else
                m_shown = Templates.Show(template);
        }));
    }
}

/// <summary>Calls something in each frame.</summary>
internal sealed partial class EachFrameCall : Component
{
    public Action? What { get; set; }

    /// <summary>
    /// What may stay null: then the component only carries what is given to its Run, as in
    /// ShotCommand's loading.
    /// </summary>
    protected override void EachFrame() => What?.Invoke();
}
