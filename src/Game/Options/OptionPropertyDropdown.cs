using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Sounds;

namespace Corvane.ZEP.Options;

/// <summary>A drop-down whose list the player can leave with the Cancel shortcut, and scrolls when it is too long.</summary>
public sealed partial class OptionPropertyDropdown : DropDown
{
    /// <summary>Below the field, so that it goes with the options.</summary>
    protected override SceneObject CreateBlocker(Canvas root)
    {
        var blocker = base.CreateBlocker(root);
        var rect = (RectTransform)blocker.Transform;
        var size = rect.Rect.Size;
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = (new(0.5f), new(0.5f), size); // as large as the screen, whatever is above it
        rect.SetParent(Transform, keepWorld: true);
        // Who clicks beside the list is heard as on the field.
        if (Get<AudioEventUI>() is var sound && sound != null)
            blocker.Get<Button>()!.Click += () => AudioEvents.PlayUISound(sound.Asset);
        return blocker;
    }

    protected override SceneObject CreateList(RectTransform template)
    {
        var list = base.CreateList(template);
        if (list.Below<ScrollView>().Is(out ScrollView? view))
            Fit((RectTransform)list.Transform, view);
        ShortcutManager.Register(Shortcut.Cancel, OnBackShortcutTriggered, list.Transform);
        return list;
    }

    protected override void DestroyList(SceneObject list)
    {
        ShortcutManager.Unregister(Shortcut.Cancel, OnBackShortcutTriggered);
        base.DestroyList(list);
    }

    /// <summary>The template is as high as a list may be. A short one ends with its last entry, a long one begins near the chosen one.</summary>
    private void Fit(RectTransform list, ScrollView view)
    {
        var content = view.Content!;
        float spacing = content.Get<Column>()!.Spacing;
        float row = ((RectTransform)content.SceneObject.Below<Toggle>(inactive: true)!.Transform).Rect.Height + spacing;
        float seen = view.Viewport!.Rect.Height, whole = Options.Count * row - spacing;
        content.SizeDelta = content.SizeDelta with { Y = whole };
        if (whole <= seen)
            list.SizeDelta -= new Vector2(0, seen - whole);
        else
            content.AnchoredPosition = content.AnchoredPosition with { Y = Math.Clamp((Value + 0.5f) * row - seen / 2, 0, whole - seen) };
    }

    private bool OnBackShortcutTriggered(Shortcut shortcut)
    {
        Close();
        return true;
    }
}
