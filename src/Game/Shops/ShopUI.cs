/*
 * Turns clicks on the shop's frame into changes of ShopModel or into events. A tab that is
 * switched on writes its category and state to the static ShopModel through Go, while the return
 * and gift code buttons only raise events for whoever holds this menu. WhenStarted connects the
 * buttons, and Open and Close add and remove the Cancel shortcut, which raises the same event as
 * the return buttons.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>The shop around its pages: a tab for each, the way back, and the one to gift codes.</summary>
public sealed partial class ShopUI : AnimatedMenu
{
    public static readonly ShopCategoryId PackCategoryId = 122, CustomisationCategoryId = 695, ZubelsCategoryId = 817;

    [Authored] private Button? m_returnButton;
    [Authored] private Button m_returnButtonMobile;
    [Authored] private ToggleAnimated m_zubelAndBoostersButton, m_zubelsButton, m_customisationsButton, m_packsButton;
    [Authored] private Text m_zubelsButtonText, m_customisationsButtonText, m_packsButtonText;
    [Authored] private Button m_giftCodeButton;

    public event Action? OnReturn;
    public event Action? OnGiftCode;

    public override void Open()
    {
        base.Open();
        ShortcutManager.Register(Shortcut.Cancel, Return);
    }

    public override void Close()
    {
        // Only an open menu has registered the shortcut, so this is asked before the base class
        // closes it.
        if (IsOpen)
            ShortcutManager.Unregister(Shortcut.Cancel, Return);
        base.Close();
    }

    public RectTransform GetBackButtonTransform() => (RectTransform)(m_returnButton == null ? m_returnButtonMobile : m_returnButton).Transform;

    public void SetButtonsInteractable(bool interactable) => m_giftCodeButton.Interactable = interactable;

    public void SetBackButtonInteractable(bool interactable)
    {
        if (m_returnButton != null)
            m_returnButton.Interactable = interactable;
        m_returnButtonMobile.Interactable = interactable;
    }

    /// <summary>Again in each language.</summary>
    public void NameTabs()
    {
        foreach (var (text, category) in new[] { (m_packsButtonText, PackCategoryId), (m_customisationsButtonText, CustomisationCategoryId), (m_zubelsButtonText, ZubelsCategoryId) })
            text.Value = i18n.DisplayedTitle(category);
    }

    protected override void WhenStarted()
    {
        // With both buttons present the preference shows exactly one; without the other button
        // this one shows whatever the preference.
        m_returnButtonMobile.SceneObject.Active = PlayerPreferences.UseMobileUI || m_returnButton == null;
        m_returnButtonMobile.Click += () => OnReturn?.Invoke();
        if (m_returnButton != null)
        {
            m_returnButton.SceneObject.Active = !PlayerPreferences.UseMobileUI;
            m_returnButton.Click += () => OnReturn?.Invoke();
        }
        // Comes before the handlers are attached, so this first choice does not itself reach Go.
        m_zubelAndBoostersButton.IsOn = true;
        m_zubelAndBoostersButton.OnToggleReallyChanged += on => Go(on, null, ShopModel.State.Booster);
        m_packsButton.OnToggleReallyChanged += on => Go(on, PackCategoryId, ShopModel.State.ArticlesListPacks);
        m_customisationsButton.OnToggleReallyChanged += on => Go(on, CustomisationCategoryId, ShopModel.State.ArticlesListCustos);
        m_zubelsButton.OnToggleReallyChanged += on => Go(on, ZubelsCategoryId, ShopModel.State.ArticlesListZubels);
        NameTabs();
        m_giftCodeButton.Click += () => OnGiftCode?.Invoke();
    }

    private static void Go(bool on, ShopCategoryId? category, ShopModel.State state)
    {
        // The toggle that goes off reports too, and must not overwrite what the newly chosen tab
        // sets.
        if (!on)
            return;
        // Boosters pass null and keep the last category: after the packs tab it stays 122 while
        // the state becomes Booster.
        ShopModel.CurrentShopCategory = category ?? ShopModel.CurrentShopCategory;
        ShopModel.CurrentState = state;
    }

    /// <summary>
    /// Answers true even when nobody listens to OnReturn.
    /// </summary>
    private bool Return(Shortcut shortcut)
    {
        OnReturn?.Invoke();
        return true;
    }
}
