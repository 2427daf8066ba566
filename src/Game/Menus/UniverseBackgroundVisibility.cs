/*
 * Ties the shared night background to the opening and closing of one screen. Opening sets its
 * state and effects, and the end of opening may switch off its graphic; closing switches that on
 * again, and its end may disable the whole object. An AnimatedMenu's four events drive these
 * steps, or else the component's own enabling and disabling does.
 */
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Menus;

/// <summary>Says whether the screen that it is on wants the night behind it.</summary>
public sealed partial class UniverseBackgroundVisibility : Component
{
    [Authored] private bool m_showUniverse = true;

    /// <summary>For screens that cover all of it.</summary>
    [Authored] private bool m_disableBackgroundOnOpen;

    [Authored] private bool m_disableUniverseOnClose;
    [Authored] private bool m_displaySpecialFXEvent = true;

    private AnimatedMenu? m_animatedMenu;

    /// <summary>Made by who opens; who closes, perhaps with the whole game, has no use for a new one.</summary>
    private static UniverseBackgroundUI? Universe => UICreator.Instance.GetUI<UniverseBackgroundUI>(UIMenu.UniverseBackgroundUI);

    private bool HasAnimatedMenu => m_animatedMenu != null;

    protected override void WhenCreated()
    {
        m_animatedMenu = Get<AnimatedMenu>();
        if (m_animatedMenu == null)
            return;
        m_animatedMenu.OnOpen += OnAnimatedMenuOpen;
        m_animatedMenu.OnOpenComplete += OnAnimatedMenuOpenComplete;
        m_animatedMenu.OnClose += OnAnimatedMenuClose;
        m_animatedMenu.OnCloseComplete += OnAnimatedMenuCloseComplete;
    }

    protected override void WhenEnabled()
    {
        // With an animated menu its events do the work; running the steps here too would apply
        // them twice.
        if (HasAnimatedMenu)
            return;
        OnAnimatedMenuOpen();
        OnAnimatedMenuOpenComplete();
    }

    protected override void WhenDisabled()
    {
        if (HasAnimatedMenu)
            return;
        OnAnimatedMenuClose();
        OnAnimatedMenuCloseComplete();
    }

    private void OnAnimatedMenuOpen()
    {
        // Unlike the other steps, this one goes through the creating property, so the first screen
        // to open brings the background into being.
        var universe = UICreator.Instance.UniverseBackground;
        if (universe == null)
            return;
        universe.SetState(m_showUniverse);
        universe.DisplaySpecialEventFX = m_displaySpecialFXEvent;
    }

    private void OnAnimatedMenuOpenComplete() => EnableBackground(false);

    /// <summary>
    /// The graphic returns as closing starts, so that it is there while the screen goes away.
    /// </summary>
    private void OnAnimatedMenuClose() => EnableBackground(true);

    private void OnAnimatedMenuCloseComplete()
    {
        var universe = Universe;
        if (m_disableUniverseOnClose && universe != null)
            universe.Disable();
    }

    private void EnableBackground(bool enable)
    {
        var universe = Universe;
        // Screens without this flag leave the graphic as they found it, in both directions.
        if (m_disableBackgroundOnOpen && universe != null)
            universe.SetBackgroundEnable(enable);
    }
}
