using Corvane.ZEP.Core;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Engine;

namespace Corvane.ZEP.Collections;

/// <summary>The tabs above the player's cards, decks and album, and the way back.</summary>
public sealed partial class CollectionMenuUI : AnimatedMenu
{
    [Authored] private Button m_returnButton;
    [Authored] private SceneObject m_buttons;
    [Authored] private ToggleAnimated m_cardToggle;
    [Authored] private ToggleAnimated m_deckToggle;
    [Authored] private ToggleAnimated m_offeringsToggle;

    public event Action? OnCardMenuSelect;
    public event Action? OnDeckMenuSelect;
    public event Action? OnOfferingMenuSelect;
    public event Action? OnReturn;

    public ToggleAnimated OfferingButton => m_offeringsToggle;

    public RectTransform GetDeckButtonTransform() => (RectTransform)m_deckToggle.Transform;

    public RectTransform GetCardButtonTransform() => (RectTransform)m_cardToggle.Transform;

    /// <summary>0 for cards, 1 for decks, 2 for the album; any other changes nothing.</summary>
    public void SetTabIndex(int index)
    {
        var tab = index switch { 0 => m_cardToggle, 1 => m_deckToggle, 2 => m_offeringsToggle, _ => null };
        if (tab != null)
            tab.IsOn = true;
    }

    public void HideButtons(bool hide) => m_buttons.Active = !hide;

    protected override void WhenStarted()
    {
        m_returnButton.Click += () => OnReturn?.Invoke();
        Listen(m_cardToggle, () => OnCardMenuSelect?.Invoke());
        Listen(m_deckToggle, () => OnDeckMenuSelect?.Invoke());
        Listen(m_offeringsToggle, () => OnOfferingMenuSelect?.Invoke());
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ShortcutManager.Register(Shortcut.Cancel, CallShortCut);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        ShortcutManager.Unregister(Shortcut.Cancel, CallShortCut);
    }

    private static void Listen(ToggleAnimated tab, Action chosen) => tab.OnToggleReallyChanged += on =>
    {
        if (on)
            chosen();
    };

    private bool CallShortCut(Shortcut shortcut)
    {
        OnReturn?.Invoke();
        return true;
    }
}
