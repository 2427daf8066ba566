/*
 * Moves the focus around a ring of controls while the component is enabled; both keys lead to one
 * handler, which leaves out controls that are hidden or can't be used.
 */
namespace Corvane.ZEP.Accounts;

/// <summary>Leads from one control of a form to the next by key.</summary>
public sealed partial class FormNavigation : Component
{
    /// <summary>In the order in which they are reached.</summary>
    [Authored] private List<Selectable> m_controls;

    protected override void WhenEnabled()
    {
        ShortcutManager.Register(Shortcut.NavigationForward, Go);
        ShortcutManager.Register(Shortcut.NavigationBackward, Go);
    }

    protected override void WhenDisabled()
    {
        ShortcutManager.Unregister(Shortcut.NavigationForward, Go);
        ShortcutManager.Unregister(Shortcut.NavigationBackward, Go);
    }

    private bool Go(Shortcut shortcut)
    {
        var usable = m_controls.FindAll(static c => c.SceneObject.ActiveInScene && c.IsInteractable);
        if (usable.Count == 0)
            return true;
        // With the focus elsewhere, at is -1: forward gives 0, backward gives last. Of three
        // controls, forward from 2 wraps to 0.
        int at = usable.FindIndex(static c => Focus.Selected == c.SceneObject), last = usable.Count - 1;
        Focus.Selected = usable[shortcut == Shortcut.NavigationForward
            ? at == last ? 0 : at + 1
            : at <= 0 ? last : at - 1].SceneObject;
        return true;
    }
}
