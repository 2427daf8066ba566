using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Collections;

/// <summary>A window over the collection. A button, a click beside it and Escape close it.</summary>
public abstract partial class CollectionPopup : AnimatedMenu
{
    [Authored] private Button m_closeButton;
    [Authored] private RectTransform m_closeBackground;

    /// <summary>As the player does, without doing anything.</summary>
    public virtual void Cancel() => Close();

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_closeButton.Click += Cancel;
        m_closeBackground.SceneObject.GetOrAdd<PointerTrigger>().Add(PointerKind.Click, _ => Cancel());
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ShortcutManager.Register(Shortcut.Cancel, OnShortcut);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        ShortcutManager.Unregister(Shortcut.Cancel, OnShortcut);
    }

    /// <summary>Shows on a bar how much of it is filled; a little of it is seen as soon as there is anything.</summary>
    private protected static void Fill(Image bar, float share)
    {
        var rect = bar.Rectangle;
        float room = ((RectTransform)rect.Parent!).Rect.Width;
        float least = bar.Sprite == null || room <= 0 ? 0 : Math.Min(1, (bar.Sprite.Border.X + bar.Sprite.Border.Z) / room);
        rect.AnchorMax = new Vector2(least + Math.Clamp(share, 0, 1) * (1 - least), rect.AnchorMax.Y);
        bar.SceneObject.Active = share > 0.0001f;
    }

    private bool OnShortcut(Shortcut shortcut)
    {
        if (IsOpen)
            Cancel();
        return true;
    }
}
