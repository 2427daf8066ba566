using System.Collections;
using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.ShopPublicProtocol.BuyItemResultEvent.Types;

namespace Corvane.ZEP.Shops;

/// <summary>Buys for a screen that has offers, and shows what is inside them. It ends with its owner.</summary>
public sealed class ShopPurchaseDisplayHelper
{
    /// <summary>Seconds that the server may take for a purchase.</summary>
    private const float PATIENCE = 10;

    /// <summary>Seconds between two purchases, so that a double click buys once.</summary>
    private const double REST = 0.4;

    private readonly Component m_owner;
    private ShopItemDetailUI? m_shopItemDetailUI;
    private Routine m_loading, m_waiting, m_resting;
    private double m_lastPurchase;

    /// <summary>What the player could pay before the purchase that the server was asked for, and what it costs.</summary>
    private long m_purse, m_price;

    public ShopPurchaseDisplayHelper(Component owner)
    {
        m_owner = owner;
        ZepMain.FollowPlayer(owner, ListenTo, player =>
        {
            player.OnBuyItemResult -= OnBuyItemResult;
            player.OnShopItemsUpdate -= CloseEndedOffer;
        });
    }

    /// <summary>Whether nothing else may be bought now.</summary>
    public event Action<bool>? OnBlockUI;

    public event Action<bool>? OnPurchaseShopEntryResult;

    /// <summary>What costs real money can't be paid from within the game.</summary>
    public static void TellNoPayment() => Tell(i18nTextKey.SHOP_ERROR_TITLE, GameSingleton.GetText("UI_SHOP_NO_PAYMENT"));

    /// <summary>Lets an effect flare up where something was bought.</summary>
    public static void Celebrate(SceneObject effect, Transform at, Transform parent, float scale)
    {
        var made = effect.Copy();
        made.Transform.Position = at.Position;
        made.Transform.Rotation = at.Rotation;
        made.Transform.SetParent(parent, keepWorld: true);
        made.Transform.LocalScale = new(scale);
    }

    public void DisplayDetailUI(ShopArticle article, int quantity) => Display(popup => popup.Init(article, quantity));

    public void DisplayDetailUI(ShopEntry entry, int quantity) => Display(popup => popup.Init(entry, quantity));

    /// <summary>Whatever becomes of it, <see cref="OnPurchaseShopEntryResult"/> tells, and the purse only changes when the server says so.</summary>
    public void BuyShopEntry(ShopEntry entry, int quantity)
    {
        if (m_waiting.Running || m_resting.Running)
            return;
        Log.Info("BuyShopEntryRequest");
        m_lastPurchase = Clock.Real;
        BlockUIInteraction(true);
        m_waiting = m_owner.Run(Belongings.MissAnswer(PATIENCE, GiveUp));
        var player = ZepMain.PlayerProfile!;
        (m_purse, m_price) = (player.Zubels, (long)entry.Price * quantity);
        if (entry.Price <= player.Zubels && ZepMain.PlayerProfileSynchroFrame is { } frame)
            frame.BuyItemCmd(entry.Id, quantity);
        else
            player.OnBuyItemResultEvent(new() { Success = false, Error = BuyError.NotEnoughMoney });
    }

    private static void Tell(i18nTextKey title, string message)
    {
        PopupInfoUI.Tell(GameSingleton.GetText(title), message);
    }

    /// <summary>Who comes back after the link was lost gets no answer to what he asked before, but his purse knows it.</summary>
    private void ListenTo(PlayerProfile player)
    {
        player.OnBuyItemResult += OnBuyItemResult;
        player.OnShopItemsUpdate += CloseEndedOffer;
        if (!m_waiting.Running)
            return;
        long paid = m_purse - player.Zubels;
        if (m_price > 0 && paid == m_price)
            Finish(true);
        else if (m_price > 0 && paid == 0)
        {
            Tell(i18nTextKey.SHOP_ITEM_BUY_ERROR_TITLE, GameSingleton.GetText("COLLECTION_REFUSED"));
            Finish(false);
        }
        else
            GiveUp();
    }

    /// <summary>Nobody goes on looking at what isn't sold any more.</summary>
    private void CloseEndedOffer()
    {
        if (m_shopItemDetailUI == null || !m_shopItemDetailUI.IsOpen || m_shopItemDetailUI.Content.Renew())
            return;
        m_shopItemDetailUI.Close();
        Tell(i18nTextKey.SHOP_ERROR_TITLE, GameSingleton.GetText($"{LanguageConstants.PREFIX_SHOP_BUY_ERROR}{KeyOf(BuyError.UnknownItem)}"));
    }

    private void GiveUp()
    {
        if (!m_waiting.Running)
            return;
        // Perhaps it was bought, perhaps not.
        Tell(i18nTextKey.SHOP_ERROR_TITLE, GameSingleton.GetText("UI_SHOP_UNCERTAIN"));
        Finish(false);
    }

    private void OnBuyItemResult(BuyItemResultEvent result)
    {
        if (!m_waiting.Running)
            return;
        if (!result.Success)
            Tell(i18nTextKey.SHOP_ITEM_BUY_ERROR_TITLE, GameSingleton.GetText($"{LanguageConstants.PREFIX_SHOP_BUY_ERROR}{KeyOf(result.Error)}"));
        Finish(result.Success);
    }

    private static string KeyOf(BuyError error) => error switch
    {
        BuyError.NotEnoughMoney => "NOT_ENOUGH_MONEY",
        BuyError.PurchaseLimitReached => "PURCHASE_LIMIT_REACHED",
        _ => "UNKNOWN_ITEM",
    };

    private void Finish(bool success)
    {
        m_waiting.Stop();
        OnPurchaseShopEntryResult?.Invoke(success);
        m_resting = m_owner.Run(Unblock());
        if (m_shopItemDetailUI != null && m_shopItemDetailUI.IsOpen)
            m_shopItemDetailUI.Content.OnPurchaseShopEntryResult(success);
    }

    private IEnumerator Unblock()
    {
        while (Clock.Real < m_lastPurchase + REST)
            yield return null;
        BlockUIInteraction(false);
    }

    private void BlockUIInteraction(bool block)
    {
        if (m_shopItemDetailUI != null)
            m_shopItemDetailUI.Content.Interactable = !block;
        OnBlockUI?.Invoke(block);
    }

    private void Display(Action<ShopItemDetailPopup> fill)
    {
        // The second half of a double click finds it on its way.
        if (!m_loading.Running)
            m_loading = m_owner.Run(Load(fill));
    }

    private IEnumerator Load(Action<ShopItemDetailPopup> fill)
    {
        yield return m_owner.HoldArchive(AssetBundleUtility.CustomisationBundle);
        yield return m_owner.ShowWindow<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI, ui =>
        {
            m_shopItemDetailUI = ui;
            ui.Content.OnBuyRequestShopEntry += BuyShopEntry;
            fill(ui.Content);
        });
    }
}
