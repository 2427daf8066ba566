/*
 * Runs the bar of menu buttons, counters and the connection warning. The language list and the
 * optional buttons start hidden, and callers show them through the Visible setters, which fade
 * them in SetLayoutObjectVisible. Ladder and offering clicks are only passed on as events, while
 * the game menu opens from here, by its button or the Cancel shortcut, both through
 * ToggleGameMenu. EachFrame decides anew whether the menu button and the connection picture are
 * seen.
 */
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Bars;

/// <summary>The bar at the top of every menu; it lives for the whole run.</summary>
public sealed partial class TopUI : ScreenBase
{
    private const float FADE_SECONDS = 0.1f;

    [Authored] private Image m_connectionInfo;
    [Authored] private SceneObject m_connectionInfoToolTip;
    [Authored] private Button m_gameMenuButton;
    [Authored] private Button m_chatButton;
    [Authored] private Button m_ladderButton;
    [Authored] private Button m_offeringButton;
    [Authored] private Text m_chatConnectedText;
    [Authored] private Text m_chatNotifMessageUnread;
    [Authored] private Counter m_offeringCounter;
    [Authored] private LanguageList m_languageList;
    [Authored] private GameMenuUI m_gameMenu;
    [Authored] private CurrencyCountUI m_currencyCount;

    // The bar knows no feature: who made it says what its buttons open.
    public event Action? OnLadderClick;
    public event Action? OnOfferingsClick;

    public GameMenuUI GameMenu => m_gameMenu;

    public CurrencyCountUI CurrencyCount => m_currencyCount;

    public Button ChatButton => m_chatButton;

    public bool GameMenuInteractable
    {
        set
        {
            // From here on ToggleGameMenu refuses and EachFrame hides the button, so a menu left
            // open could not be closed by either.
            m_gameMenuButton.Interactable = value;
            if (!value)
                m_gameMenu.ForceClose();
        }
    }

    public bool LanguageListVisible
    {
        set => SetLayoutObjectVisible(m_languageList.SceneObject, value);
    }

    public bool LadderButtonVisible
    {
        set => SetLayoutObjectVisible(m_ladderButton.SceneObject, value);
    }

    public bool ChatButtonVisible
    {
        set => SetLayoutObjectVisible(m_chatButton.SceneObject, value);
    }

    public bool OfferingButtonVisible
    {
        set => SetLayoutObjectVisible(m_offeringButton.SceneObject, value);
    }

    /// <summary>Whether what there is to pay with is seen; nothing happens before there is a bar.</summary>
    public static void ShowCurrencies(bool shown)
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.CurrencyCount.Hide = !shown;
    }

    public void SetChatConnectedNb(int number) => m_chatConnectedText.Value = number == 0 ? "" : number.ToString(CultureInfo.InvariantCulture);

    public void SetChatUnreadMessageNb(int number)
    {
        // The parent is switched, not the text, so that what surrounds the number goes with it
        // when nothing is unread.
        m_chatNotifMessageUnread.Transform.Parent!.SceneObject.Active = number > 0;
        m_chatNotifMessageUnread.Value = number.ToString(CultureInfo.InvariantCulture);
    }

    public void SetOfferingUnseenNb(int number) => m_offeringCounter.SetValue(number);

    public void ToggleGameMenu()
    {
        // Needed for the Cancel shortcut too, which gets here without a click on the button.
        if (m_gameMenuButton.IsInteractable)
            m_gameMenu.SwitchOpen();
    }

    protected override void WhenCreated()
    {
        // Switched off at once, without the fade that the Visible setters use.
        foreach (var hidden in new Component[] { m_languageList, m_ladderButton, m_chatButton, m_offeringButton })
            hidden.SceneObject.Active = false;
        ShortcutManager.Register(Shortcut.Cancel, CallShortCut, screen: null);
        m_connectionInfo.SceneObject.GetOrAdd<Button>().Click += () => m_connectionInfoToolTip.Active = !m_connectionInfoToolTip.Active;
    }

    protected override void WhenStarted()
    {
        m_gameMenuButton.Click += ToggleGameMenu;
        m_ladderButton.Click += () => OnLadderClick?.Invoke();
        m_offeringButton.Click += () => OnOfferingsClick?.Invoke();
    }

    protected override void EachFrame()
    {
        // In a fight the board's own buttons open the menu. Nobody shall press in vain while one loads.
        m_gameMenuButton.SceneObject.Active = !m_gameMenu.IsInFight && m_gameMenuButton.Interactable;
        if (ZepMain.Connection != null)
            m_connectionInfo.SceneObject.Active = ZepMain.Connection.CheckConnectionInstability();
    }

    protected override void WhenDestroyed() => ShortcutManager.Unregister(Shortcut.Cancel, CallShortCut);

    /// <summary>Where nothing is open that Escape closes.</summary>
    private bool CallShortCut(Shortcut shortcut)
    {
        ToggleGameMenu();
        return true;
    }

    private static void SetLayoutObjectVisible(SceneObject o, bool visible)
    {
        // Only hiding what is hidden is skipped. Showing what is active goes on, since it may be
        // halfway through fading out.
        if (o == null || (!visible && !o.Active))
            return;
        var group = o.GetOrAdd<CanvasGroup>();
        // Alpha starts at 0 only for what was inactive; one caught while fading out goes on from
        // the alpha that it has.
        if (visible && !o.Active)
        {
            group.Alpha = 0;
            o.Active = true;
        }
        // An older fade left running would set Active to its own value at its end, and could hide
        // what has just been shown.
        Tween.CancelAll(o);
        // Done comes after the fade, so what is being hidden stays active until it can no longer
        // be seen.
        Tween.Fade(group, visible ? 1 : 0, FADE_SECONDS, new() { Done = () => o.Active = visible });
    }
}
