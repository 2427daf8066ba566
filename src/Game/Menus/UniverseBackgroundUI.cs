/*
 * Shows or hides the night through two opposite animator triggers, and picks at most one of four
 * seasonal effects by the name of the server's current event. The effects are chosen on creation,
 * whenever the display flag changes, and on a direct call.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

/// <summary>The night behind the menus, dressed up for the events of the year.</summary>
public sealed partial class UniverseBackgroundUI : ScreenBase
{
    private const string MAIN = "Main", NONE = "None";

    [Authored] private Graphic m_background;
    [Authored] private SceneObject m_noelFxObject;
    [Authored] private SceneObject m_saintQuorrelFxObject;
    [Authored] private SceneObject m_finDrowselFxObject;
    [Authored] private SceneObject m_plimmFxObject;

    private bool m_displaySpecialEventFX = true;

    public bool DisplaySpecialEventFX
    {
        get => m_displaySpecialEventFX;
        set
        {
            if (m_displaySpecialEventFX == value)
                return;
            m_displaySpecialEventFX = value;
            DisplaySpecialEventFxs();
        }
    }

    public void SetState(bool visible)
    {
        // Disable may have switched the object off, so it is woken even to be hidden; without an
        // animator nothing more happens.
        SceneObject.Active = true;
        if (!Get<Animator>().Is(out Animator? animator))
            return;
        animator.ResetTrigger(visible ? NONE : MAIN); // the last word counts, also within a frame
        animator.Trigger(visible ? MAIN : NONE);
    }

    public void Disable() => SceneObject.Active = false;

    public void SetBackgroundEnable(bool enable) => m_background.Enabled = enable;

    public void DisplaySpecialEventFxs()
    {
        // With the flag off, the tutorial unfinished or no server info this is null, which matches
        // no name and turns all four off; "noel" lights only the first.
        string? current = m_displaySpecialEventFX && PlayerPreferences.HasFinishedTuto ? GameSingleton.CurrentServerInfo?.Urls?.CurrentEvent : null;
        m_noelFxObject.Active = current == "noel";
        m_saintQuorrelFxObject.Active = current == "saint_quorrel";
        m_finDrowselFxObject.Active = current == "fin_drowsel";
        m_plimmFxObject.Active = current == "plimm";
    }

    protected override void WhenCreated() => DisplaySpecialEventFxs();
}
