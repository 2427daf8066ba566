namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Lies over the page while its toggle is on, and folds up on Escape.</summary>
public sealed partial class FoldOut : Component
{
    [Authored] private Toggle m_toggle;

    protected override void WhenEnabled() => ShortcutManager.Register(Shortcut.Cancel, FoldUp);

    protected override void WhenDisabled() => ShortcutManager.Unregister(Shortcut.Cancel, FoldUp);

    private bool FoldUp(Shortcut shortcut)
    {
        m_toggle.IsOn = false;
        return true;
    }
}
