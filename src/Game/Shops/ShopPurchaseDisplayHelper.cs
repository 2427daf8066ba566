using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Rewarding;
using Corvane.ZEP.Screens;
using static Corvane.ZEP.Games.ShopPublicProtocol.BuyItemResultEvent.Types;

namespace Corvane.ZEP.Shops;

/// <summary>Buys for a screen that has offers, and shows what is inside them. It ends with its owner.</summary>
public sealed class ShopPurchaseDisplayHelper : UICreator.IScreenBlocker
{
    /// <summary>Seconds without a press between two purchases, so that a hasty hand buys once.</summary>
    private const double REST = 0.4;

    private readonly Component m_owner;
    private readonly RewardDisplayHelper m_welcome = new();
    private ShopItemDetailUI? m_shopItemDetailUI;
    private Routine m_loading, m_waiting, m_resting, m_welcoming;
    private double m_lastPress;

    /// <summary>What the server was asked for, and what the player could pay before.</summary>
    private (ShopEntry Entry, int Quantity, long Purse) m_asked;

    public ShopPurchaseDisplayHelper(Component owner)
    {
        m_owner = owner;
        ZepMain.FollowPlayer(owner, ListenTo, player =>
        {
            player.OnBuyItemResult -= OnBuyItemResult;
            player.OnShopItemsUpdate -= CloseEndedOffer;
            player.OnShopPurchasesUpdate -= CloseSoldOffer;
        });
    }

    /// <summary>Whether nothing else may be bought now.</summary>
    public event Action<bool>? OnBlockUI;

    public event Action<bool>? OnPurchaseShopEntryResult;

    /// <summary>Whether the page itself shows how a purchase arrives; all others are welcomed like what is won.</summary>
    public Func<ShopEntry, bool> IsShownByPage { get; set; } = static _ => false;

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
        m_lastPress = Clock.Real;
        BlockUIInteraction(true);
        m_waiting = m_owner.Run(Patience.Wait(GiveUp));
        var player = ZepMain.PlayerProfile!;
        m_asked = (entry, quantity, player.Zubels);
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
        player.OnShopPurchasesUpdate += CloseSoldOffer;
        if (!m_waiting.Running)
            return;
        long paid = m_asked.Purse - player.Zubels, price = m_asked.Entry.Price(m_asked.Quantity);
        if (price > 0 && paid == price)
            Finish(true);
        else if (price > 0 && paid == 0)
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

    /// <summary>Some servers confirm a purchase before they count it.</summary>
    private void CloseSoldOffer()
    {
        if (!m_waiting.Running && m_shopItemDetailUI != null && m_shopItemDetailUI.IsOpen && m_shopItemDetailUI.Content.Entry is { } shown
            && shown.Id == m_asked.Entry?.Id && !ZepMain.PlayerProfile!.IsOffered(shown))
            m_shopItemDetailUI.Close();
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
        m_lastPress = Clock.Real; // who waits for a slow answer may press again right behind it
        OnPurchaseShopEntryResult?.Invoke(success);
        if (success)
            Welcome(m_asked.Entry, m_asked.Quantity);
        m_resting = m_owner.Run(Unblock());
        if (m_shopItemDetailUI == null || !m_shopItemDetailUI.IsOpen)
            return;
        m_shopItemDetailUI.Content.OnPurchaseShopEntryResult(success);
        if (success && !ZepMain.PlayerProfile!.IsOffered(m_asked.Entry))
            m_shopItemDetailUI.Close();
    }

    /// <summary>Tokens are only counted.</summary>
    private void Welcome(ShopEntry entry, int quantity)
    {
        if (IsShownByPage(entry))
            return;
        var gains = new EndOfGameGains();
        gains.AddGodsUnlocked(entry.Gods());
        gains.AddCustomisations(entry.CustomisationsList().Select(static c => c.CustomisationId));
        gains.AddBoosters(entry.BoostersList().SelectMany(b => Enumerable.Repeat(b.BoosterId, b.Quantity * quantity)));
        m_welcoming = m_welcome.Execute(gains);
    }

    /// <summary>Not before the hand has come to rest: it may still be pressing where the button is.</summary>
    private IEnumerator Unblock()
    {
        if (m_welcoming.Running)
            BlockUIInteraction(false); // nobody sees the page, and it needn't brighten up afterwards
        while (m_welcoming.Running || Clock.Real < m_lastPress + REST)
        {
            if (Pointers.Button(0) != ButtonState.Up)
                m_lastPress = Clock.Real;
            yield return null;
        }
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
        UICreator.Instance.BlockScreen(true, this); // a second click would ask for another window
        using var shield = ShortcutManager.Shield(UICreator.CanvasAt(CanvasLevel.Middle), rests: false);
        try
        {
            yield return m_owner.HoldArchive(AssetBundleUtility.CustomisationBundle);
            yield return m_owner.ShowWindow<ShopItemDetailUI>(UIMenu.Shop_ShopItemDetailUI, ui =>
            {
                m_shopItemDetailUI = ui;
                ui.Content.OnBuyRequestShopEntry += BuyShopEntry;
                fill(ui.Content);
            });
        }
        finally
        {
            if (GameSingleton.HasInstance)
                UICreator.Instance.BlockScreen(false, this);
        }
    }
}
