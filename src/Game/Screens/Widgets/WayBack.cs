namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Escape presses the arrow that leads out of a page, whenever a pointer could.</summary>
public sealed partial class WayBack : Component
{
    // For the page itself, which may have a use for Return.
    protected override void WhenEnabled() => ShortcutManager.Register(Shortcut.Cancel, Press, SceneObject.Above<AnimatedMenu>());

    protected override void WhenDisabled() => ShortcutManager.Unregister(Shortcut.Cancel, Press);

    private bool Press(Shortcut shortcut)
    {
        if (!CanvasGroup.Over(SceneObject).Is(out CanvasGroup? group) || group.TotalBlocksPointer)
            Get<Button>()!.Press();
        return true;
    }
}
