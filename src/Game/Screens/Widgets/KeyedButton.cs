namespace Corvane.ZEP.Screens.Widgets;

/// <summary>Escape and Return press a button that is the only way on, whenever a pointer could.</summary>
public sealed partial class KeyedButton : Component
{
    protected override void WhenEnabled() => ShortcutManager.ListenForAnswer(Press, listens: true);

    protected override void WhenDisabled() => ShortcutManager.ListenForAnswer(Press, listens: false);

    private bool Press(Shortcut shortcut)
    {
        if (!CanvasGroup.Over(SceneObject).Is(out CanvasGroup? group) || group.TotalBlocksPointer)
            Get<Button>()!.Press();
        return true;
    }
}
