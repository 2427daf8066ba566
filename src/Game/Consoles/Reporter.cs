/*
 * Collects log lines and shows them in a window. Take queues them on whichever thread logs, and
 * DrawGui moves them into m_lines, so the list is filled only while drawing. Both stores have MOST
 * as their limit. The window appears only if Activated is set while CanBeShown is true.
 */
using System.Collections.Concurrent;
using Corvane.Logging;

namespace Corvane.ZEP.Consoles;

/// <summary>Shows the lines of the log. They are kept from the start, but only an administrator gets to see them.</summary>
public sealed partial class Reporter : SuperUserWindow
{
    private const string LINES = "reporter";
    private const int MOST = 2000;

    // In canvas units.
    private const float EDGE = 24, HEAD = 76, GAP = 20;

    // Lines come from any thread.
    private readonly ConcurrentQueue<(LogLevel Level, string Line)> m_waiting = [];
    private readonly GuiLines m_lines = new() { Limit = MOST, Scroll = float.MaxValue };
    private bool m_canBeShown;

    /// <summary>Who looks, and at which server's game.</summary>
    public string UserData { get; set; } = "";

    public bool CanBeShown
    {
        get => m_canBeShown;
        set
        {
            // Losing the permission hides an open window; gaining it opens nothing.
            bool closes = m_canBeShown && !value;
            m_canBeShown = value;
            if (closes)
                Activated = false;
        }
    }

    public override bool Activated
    {
        get => SceneObject.Active;
        set => SceneObject.Active = value && CanBeShown;
    }

    protected override void WhenCreated()
    {
        // Subscribed even while hidden, so that earlier lines are there at the first look.
        LogOutput.OnLine += Take;
        Activated = false;
    }

    protected override void WhenDestroyed() => LogOutput.OnLine -= Take;

    protected override void DrawGui()
    {
        if (Gui.KeyEvents.Any(static e => e.Key == Key.Escape))
        {
            Activated = false;
            return;
        }
        while (m_waiting.TryDequeue(out var entry))
        {
            // Lower levels are the graver ones: Error and all below it are red.
            string colour = entry.Level <= LogLevel.Error ? "#E53333" : entry.Level == LogLevel.Warning ? "#F2B84B" : "#E0D9F7";
            foreach (string line in entry.Line.Split('\n'))
                m_lines.Add($"<color={colour}>{line}</color>");
        }
        var box = new Rect(EDGE, EDGE, Gui.Size.X - 2 * EDGE, Gui.Size.Y - 2 * EDGE);
        Gui.Panel(box);
        Gui.Label(new(box.X + GAP, box.Y + GAP, box.Width, HEAD), UserData, Gui.Skin.Accent);
        if (Gui.Button(new(box.Max.X - GAP - HEAD, box.Y + GAP, HEAD, HEAD), "x"))
            Activated = false;
        // Starts 76 + 40 = 116 below the box's top and is 136 shorter than the box, which leaves
        // GAP at the bottom.
        Gui.Lines(new(box.X + GAP, box.Y + HEAD + 2 * GAP, box.Width - 2 * GAP, box.Height - HEAD - 3 * GAP), LINES, m_lines);
        if (Gui.Focused == null)
            Gui.Focus(LINES);
    }

    private void Take(LogLevel level, string line)
    {
        m_waiting.Enqueue((level, line));
        // While nothing is drawn the queue would grow without end; the 2001st waiting line pushes
        // out the oldest.
        if (m_waiting.Count > MOST)
            m_waiting.TryDequeue(out _);
    }
}
