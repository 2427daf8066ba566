/*
 * Lets administrators toggle windows with keys and open two more when m_fingers or m_circles
 * report, with no input read until the player is known to be an administrator. WhenCreated starts
 * switched off and then follows the player, whose changes go through Activate. That method alone
 * writes m_activated, which EachFrame checks before it looks at anything else. Losing the right
 * closes the windows of the shortcuts.
 */
using Corvane.Logging;

namespace Corvane.ZEP.Consoles;

/// <summary>A window for administrators.</summary>
public abstract class SuperUserWindow : Component
{
    public abstract bool Activated { get; set; }
}

/// <summary>Opens the administrators' windows by key, once the server has said that the player is one.</summary>
public sealed partial class SuperUserActivator : Component
{
    [Authored] private List<Shortcut> m_shortcuts = [];

    /// <summary>Of all these windows.</summary>
    [Authored] private Font? m_font;

    private readonly HeldFingers m_fingers = new();
    private readonly DrawnCircles m_circles = new();
    private bool m_activated;

    /// <summary>A key with the modifiers that it needs.</summary>
    public sealed partial class Shortcut
    {
        [Authored] private Key m_key;
        [Authored] private bool m_alt, m_shift, m_ctrl;

        [Authored] public SuperUserWindow? Window { get; private set; }

        /// <summary>Either key of a modifier will do; one that isn't asked for disturbs only when both are held.</summary>
        public bool MatchInput() => Keys.Down(m_key)
            && Matches(m_alt, Key.LeftAlt, Key.RightAlt) && Matches(m_shift, Key.LeftShift, Key.RightShift) && Matches(m_ctrl, Key.LeftControl, Key.RightControl);

        private static bool Matches(bool wanted, Key left, Key right) => Keys.Held(left) == wanted || Keys.Held(right) == wanted;
    }

    public void Activate(bool activate)
    {
        Log.Info($"SuperUserActivator: activate={activate}");
        if (SceneObject.Below<Reporter>(inactive: true).Is(out Reporter? log))
        {
            log.UserData = $"login={PlayerPreferences.LastLogin} server={GameSingleton.CurrentServerInfo} admin={activate}";
            log.CanBeShown = activate;
        }
        // Taken before m_activated is overwritten, since only a change from on to off closes
        // windows. The first Activate(false) from WhenCreated finds m_activated false, so it
        // updates the Reporter and leaves the windows alone.
        bool closes = m_activated && !activate;
        m_activated = activate;
        if (!closes)
            return;
        foreach (var shortcut in m_shortcuts)
        {
            if (shortcut.Window != null)
                shortcut.Window.Activated = false;
        }
    }

    protected override void WhenCreated()
    {
        Gui.Font = m_font;
        Activate(false);
        ZepMain.FollowPlayer(this, player => Activate(player.Admin), _ => Activate(false));
    }

    protected override void EachFrame()
    {
        if (!m_activated)
            return;
        foreach (var shortcut in m_shortcuts)
        {
            // Each match flips the window, so two shortcuts for the same window that match in one
            // frame cancel each other out.
            if (shortcut.Window != null && shortcut.MatchInput())
                shortcut.Window.Activated = !shortcut.Window.Activated;
        }
        if (m_fingers.Follow())
            Open<GameConsoleUI>();
        if (m_circles.Follow())
            Open<Reporter>();
    }

    private void Open<T>() where T : SuperUserWindow
    {
        // Only opens: a repeated gesture leaves an open window as it is, and a window that isn't
        // found is passed over.
        if (SceneObject.Below<T>(inactive: true).Is(out T? window) && !window.Activated)
            window.Activated = true;
    }
}
