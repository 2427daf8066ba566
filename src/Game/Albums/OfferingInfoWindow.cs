/*
 * Fills one window with one of three contents: a story, a book or the reward for a completed
 * sheet. Both ways in choose the content through Show, fill it and end in Open, which also
 * registers the Cancel shortcut until the window is disabled. Show hides the close button for a
 * reward, and Cancel and clicks outside the window both depend on that button, so the reward is
 * left through Claim.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Albums;

/// <summary>A story or a book to read, or the reward of a full page, which is left by taking it.</summary>
public sealed partial class OfferingInfoWindow : AnimatedMenu
{
    [Authored] private RectTransform m_window;
    [Authored] private Button m_closeButton;

    [Authored] private SceneObject m_contentStory, m_contentBook, m_contentSheetCompleted;
    [Authored] private Text m_storyNameImage, m_storyNameDesc, m_storyDescription;
    [Authored] private Image m_storyImage;

    [Authored] private Image m_bookImage, m_bookImageMini;
    [Authored] private Text m_bookNameDesc, m_bookDescription;
    [Authored] private Button m_btnShopLink;

    [Authored] private Text m_sheetCompletedReward;
    [Authored] private Image m_sheetCompletedImage;
    [Authored] private RectTransform m_sheetCompletedCardDummy;
    [Authored] private Button m_sheetCompletedGetButton;

    private Action? m_claim;

    /// <summary>
    /// Only stories and books have a case here, the same two kinds for which HasNameOnAssets is
    /// true.
    /// </summary>
    public void Open(OfferingItemUI item)
    {
        var id = item.Offering.Id;
        switch (item.Offering.Type)
        {
            case OfferingType.Story:
                Show(m_contentStory);
                m_storyNameImage.Value = m_storyNameDesc.Value = i18n.DisplayedName(id);
                m_storyDescription.Value = i18n.DisplayedDescription(id);
                // The picture the item holds at this moment; nothing is loaded here.
                m_storyImage.Sprite = item.OfferingImage;
                break;
            case OfferingType.Book:
                Show(m_contentBook);
                m_bookNameDesc.Value = i18n.DisplayedName(id);
                m_bookDescription.Value = i18n.DisplayedDescription(id);
                m_bookImage.Sprite = item.OfferingImage;
                m_btnShopLink.SceneObject.Active = GameSingleton.HasPage(TessarkUrls.CorvaneShopUrl);
                string archive = AssetBundleUtility.OfferingBookTextureBundleName;
                // The small picture may come after this method has returned. Archive name and id
                // are locals, so the callback needs nothing more from the item.
                AssetBundleUtility.LoadBundle(GameSingleton.Instance, archive, () =>
                {
                    // The window may have been destroyed while the archive was read.
                    if (this != null)
                        m_bookImageMini.Sprite = AssetBundleManager.LoadAssetImmediate<Sprite>(archive, $"book_mini_{id}");
                });
                break;
        }
        Open();
    }

    /// <param name="sheet">The full page.</param>
    /// <param name="claim">Asks for its reward, once.</param>
    public void OpenSheetCompleted(OfferingSheetId sheet, Action claim)
    {
        Show(m_contentSheetCompleted);
        m_claim = claim;
        // Claim switched it off when the last reward was taken.
        m_sheetCompletedGetButton.Interactable = true;
        var reward = OfferingRewardInfo.GetRewardInfo(ZepMain.OfferingsManager.GetRewardForSheet(sheet));
        m_sheetCompletedReward.Value = reward.Text;
        // The card of an earlier reward would otherwise still lie here.
        m_sheetCompletedCardDummy.DestroyChildren();
        // Null ids mean a reward shown as a picture. A list means a card, of which only the first
        // is laid out; an empty list is logged and the window opens without either.
        m_sheetCompletedImage.SceneObject.Active = reward.TradingCardIds == null;
        if (reward.TradingCardIds == null)
            reward.LoadSpriteAsync(picture => m_sheetCompletedImage.Sprite = picture);
        else if (reward.TradingCardIds.Count > 0)
            ShowCard(reward.TradingCardIds[0]);
        else
            EngineLog.Error("No card ids");
        Open();
    }

    public override void Open()
    {
        base.Open();
        // Registered here so that both ways of opening get it; WhenDisabled takes it back with the
        // same method.
        ShortcutManager.Register(Shortcut.Cancel, OnCancel);
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_closeButton.Click += Close;
        m_btnShopLink.Click += () => GameSingleton.OpenUrl(TessarkUrls.CorvaneShopUrl);
        m_sheetCompletedGetButton.Click += Claim;
    }

    protected override void WhenDisabled()
    {
        ShortcutManager.Unregister(Shortcut.Cancel, OnCancel);
        base.WhenDisabled();
    }

    protected override void EachFrame()
    {
        // Clicks outside count only once the window has come to rest, not while it opens or
        // closes, and only where the close button is shown.
        if (CurrentState == State.IDLE && m_closeButton.SceneObject.ActiveInScene)
            EventsUtils.ClickAnyWhereExcept(m_window, Close);
    }

    private bool OnCancel(Shortcut shortcut)
    {
        // With a reward on show Cancel does nothing, yet true is returned all the same.
        if (m_closeButton.SceneObject.Active)
            Close();
        return true;
    }

    private void Show(SceneObject content)
    {
        SceneObject.Active = true;
        foreach (var one in new[] { m_contentStory, m_contentBook, m_contentSheetCompleted })
            one.Active = one == content;
        m_closeButton.SceneObject.Active = content != m_contentSheetCompleted;
    }

    private void ShowCard(TradingCardId id)
    {
        var card = GameSingleton.Instance.GetTradingCard(id);
        // An id without a known card leaves the place empty, and the reward can still be claimed.
        if (card != null)
            ZepMain.PrefabFactory!.LayCard(card, m_sheetCompletedCardDummy);
    }

    private void Claim()
    {
        // Switched off before the claim is sent, so a second click while the window closes can't
        // ask for the reward twice.
        m_sheetCompletedGetButton.Interactable = false;
        m_claim?.Invoke();
        Close();
    }
}
