/*
 * Turns the tab toggles, the return button and the Cancel shortcut into events, so that whoever
 * subscribes decides what is opened or closed. Clicks are wired once at the start, while the
 * listeners on the offerings manager and the shortcut last only as long as the menu is enabled.
 * The counter of new offerings is read afresh from that manager at each signal, and no count is
 * kept here. Tab widths and positions follow from the width of the window and are worked out at
 * the start and after each resize.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Albums;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Collections;

/// <summary>The tabs above the player's cards, decks and album, and the way back.</summary>
public sealed partial class CollectionMenuUI : AnimatedMenu
{
    // On the right stand the purse and the buttons of all menus.
    private const float TOP_BAR = 1402;

    /// <summary>
    /// WORD_WIDTH is the least room per tab at which the words are shown; between it and TAB_WIDTH
    /// the tabs shrink but keep their words.
    /// </summary>
    private const float TAB_WIDTH = 316, TAB_SPACING = 16, WORD_WIDTH = 240;

    [Authored] private Button m_returnButton;
    [Authored] private SceneObject m_buttons;
    [Authored] private ToggleAnimated m_cardToggle;
    [Authored] private ToggleAnimated m_deckToggle;
    [Authored] private ToggleAnimated m_offeringsToggle;

    /// <summary>The words on the tabs.</summary>
    [Authored] private List<LayoutSize> m_labels;

    /// <summary>How many things of the album the player hasn't looked at yet.</summary>
    [Authored] private Counter m_newOfferings;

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
        DivideRoom();
        m_returnButton.Click += () => OnReturn?.Invoke();
        Listen(m_cardToggle, () => OnCardMenuSelect?.Invoke());
        Listen(m_deckToggle, () => OnDeckMenuSelect?.Invoke());
        Listen(m_offeringsToggle, () => OnOfferingMenuSelect?.Invoke());
    }

    protected override void WhenResized() => DivideRoom();

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ZepMain.OfferingsManager.OnOfferingStateChanged += RefreshNewOfferingCounter;
        ZepMain.OfferingsManager.OnOfferingsLoaded += RefreshNewOfferingCounter;
        // Changes made while the menu was disabled raised no refresh here, so the count is read
        // once on enabling.
        RefreshNewOfferingCounter();
        ShortcutManager.Register(Shortcut.Cancel, CallShortCut);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        // Each subscription of WhenEnabled is taken back here; a missing one would add a further
        // handler with every reopening and keep this menu referenced by the manager.
        ZepMain.OfferingsManager.OnOfferingStateChanged -= RefreshNewOfferingCounter;
        ZepMain.OfferingsManager.OnOfferingsLoaded -= RefreshNewOfferingCounter;
        ShortcutManager.Unregister(Shortcut.Cancel, CallShortCut);
    }

    /// <summary>
    /// The toggle reports both directions, and a tab that goes off must not open its own view, so
    /// only the change to on is passed along.
    /// </summary>
    private static void Listen(ToggleAnimated tab, Action chosen) => tab.OnToggleReallyChanged += on =>
    {
        if (on)
            chosen();
    };

    /// <summary>In narrow windows the tabs have only their signs.</summary>
    private void DivideRoom()
    {
        RectTransform[] tabs = [(RectTransform)m_cardToggle.Transform, (RectTransform)m_deckToggle.Transform, (RectTransform)m_offeringsToggle.Transform];
        // The room for one tab, without its gap. With a width of 1920 and m_buttons at X 0 it is
        // (1920 - 1402) / 3 - 16, about 157, so the words are hidden; with 2560 it is 370, so they
        // are shown and the tabs stop at 316.
        float room = (((RectTransform)Transform).Rect.Width - ((RectTransform)m_buttons.Transform).AnchoredPosition.X - TOP_BAR) / tabs.Length - TAB_SPACING;
        foreach (var label in m_labels)
            label.SceneObject.Active = room >= WORD_WIDTH;
        for (int i = 0; i < tabs.Length; i++)
        {
            // Room can be negative in a very narrow window; the clamp keeps the width from going
            // below 0.
            float width = Math.Clamp(room, 0, TAB_WIDTH);
            tabs[i].SizeDelta = tabs[i].SizeDelta with { X = width };
            tabs[i].AnchoredPosition = tabs[i].AnchoredPosition with { X = i * (width + TAB_SPACING) };
        }
    }

    /// <summary>
    /// Matches the signature of OnOfferingStateChanged; which offering changed doesn't matter, as
    /// the whole count is read again.
    /// </summary>
    private void RefreshNewOfferingCounter(OfferingId id, OfferingStatus status) => RefreshNewOfferingCounter();

    private void RefreshNewOfferingCounter() => m_newOfferings.SetValue(ZepMain.OfferingsManager.NewlyOwnedCount);

    /// <summary>
    /// Returns true even if nobody listens to OnReturn.
    /// </summary>
    private bool CallShortCut(Shortcut shortcut)
    {
        OnReturn?.Invoke();
        return true;
    }
}
