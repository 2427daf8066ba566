/*
 * Presents one shop offer, either a ShopEntry paid with Zubels or a ShopArticle, and passes on the
 * wish to buy it. Both Init methods and Clear let the base class store the offer first and then
 * call Finish, which derives the button, counter, picture size and hints from Entry, Article and
 * Quantity. The counter reports back through OnQuantityChanged into SetQuantity, so the price
 * check follows the chosen number. Purchases are not made here: Buy raises an event for an entry
 * and shows a message for an article.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;

namespace Corvane.ZEP.Shops;

/// <summary>The chosen offer, large, with what it takes to buy it.</summary>
public sealed partial class ShopItemDetails : AbstractShopItem
{
    // Of the picture, with and without a promotion beside it.
    private const float SMALL = 350, LARGE = 420;

    // Of the goods in it: one alone, a family, and several that share the room. A promotion covers a corner.
    private const float ONE = 1.95f, FAMILY = 1.6f, SEVERAL = 1.35f, WITH_PROMOTION = 0.8f;

    [Authored] private Button? m_button;
    [Authored] private ShopQuantityCounter? m_quantityCounter;
    [Authored] private LayoutSize? m_articleIconLayoutElement;
    [Authored] private Button? m_detailButton;

    /// <summary>Seen while nothing is chosen.</summary>
    [Authored] private SceneObject? m_nothingChosen;
    [Authored] private TextTranslator m_nothingChosenText;

    /// <summary>How a god can be had without coins.</summary>
    [Authored] private SceneObject? m_freeWay;
    [Authored] private Text m_freeWayText;

    /// <summary>
    /// Kept apart from the button's own state, because that also depends on the price and is worked
    /// out anew on every update.
    /// </summary>
    private bool m_interactable = true;

    public event Action<ShopEntry, int>? OnBuyRequestShopEntry;
    public event Action<ShopEntry, int>? OnDetailRequestShopEntry;
    public event Action<ShopArticle, int>? OnDetailRequestArticle;

    public Button? BuyButton => m_button;

    /// <summary>False while a purchase goes on.</summary>
    public bool Interactable
    {
        set
        {
            // Goes through the full check instead of switching the button directly, so the end of
            // a purchase doesn't enable an offer that the player can't pay.
            m_interactable = value;
            UpdateBuyButtonState();
        }
    }

    /// <summary>Nothing can be chosen any more, since the player has it all.</summary>
    public bool IsSoldOut
    {
        set
        {
            // Only chooses the words. Whether they are seen is decided in Finish, by Entry and
            // Article both being null.
            m_nothingChosenText.Key = value ? "UI_SHOP_ALL_YOURS" : "UI_SHOP_CHOOSE";
            m_nothingChosenText.Refresh();
        }
    }

    /// <summary>Whether the offer can be paid, and the button be pressed. Who has too little reads how much he lacks.</summary>
    internal static void UpdateBuyButton(Button? button, ShopEntry? entry, ShopArticle? article, int quantity, bool interactable)
    {
        if (button == null)
            return;
        button.SceneObject.Active = entry != null || article != null;
        // Counted in long, so that a full purse gives a negative number: price 300 with 500 Zubels
        // gives -200, which is payable. Price 500 with 320 gives 180, which disables the button
        // and appears in its label. An article has no price in Zubels and counts as 0.
        long missing = entry == null ? 0 : entry.Price(quantity) - (long)ZepMain.PlayerProfile!.Zubels;
        button.Interactable = interactable && (article != null || (entry != null && ZepMain.PlayerProfile!.IsOffered(entry) && missing <= 0));
        if (button.SceneObject.Below<Text>().Is(out Text? label))
            label.Value = missing > 0 ? GameSingleton.GetText(i18nTextKey.SHOP_MISSING_ZUBELS, missing) : GameSingleton.GetText(i18nTextKey.BUY);
    }

    public override void Init(ShopEntry? entry, int quantity)
    {
        base.Init(entry, quantity);
        Finish(false);
    }

    public override void Init(ShopArticle? article, int quantity)
    {
        base.Init(article, quantity);
        // One game action needs no details; from two on the detail button appears. A null article
        // hides it.
        Finish(article != null && article.GameActionCount() > 1);
    }

    public override void Clear()
    {
        base.Clear();
        Finish(false);
    }

    public override void SetQuantity(int quantity)
    {
        base.SetQuantity(quantity);
        UpdateBuyButtonState();
    }

    public void UpdateBuyButtonState() => UpdateBuyButton(m_button, Entry, Article, Quantity, m_interactable);

    public void OnPlayerZubelsUpdate() => UpdateBuyButtonState();

    protected override void OnAwake()
    {
        base.OnAwake();
        if (m_button != null)
            m_button.Click += Buy;
        if (m_detailButton != null)
            m_detailButton.Click += ShowDetails;
        if (m_quantityCounter != null)
            m_quantityCounter.OnQuantityChanged += SetQuantity;
    }

    private void Buy()
    {
        if (Entry != null)
            OnBuyRequestShopEntry?.Invoke(Entry, Quantity);
        else if (Article != null)
            ShopPurchaseDisplayHelper.TellNoPayment();
    }

    private void ShowDetails()
    {
        if (Entry != null)
            OnDetailRequestShopEntry?.Invoke(Entry, Quantity);
        else if (Article != null)
            OnDetailRequestArticle?.Invoke(Article, Quantity);
    }

    /// <summary>
    /// Needs the base class to have stored the offer already. The free-way part stands last because
    /// it returns early when m_freeWay isn't set; steps added below it would be skipped then.
    /// </summary>
    private void Finish(bool hasDetails)
    {
        if (m_detailButton != null)
            m_detailButton.SceneObject.Active = hasDetails;
        UpdateBuyButtonState();
        UpdateCounter();
        UpdateSize();
        if (m_nothingChosen != null)
            m_nothingChosen.Active = Entry == null && Article == null;
        if (m_freeWay == null)
            return;
        // No entry gives an empty list and hides the hint. Of several gods the first alone is
        // named.
        var gods = Entry?.Gods() ?? [];
        m_freeWay.Active = gods.Count > 0;
        if (gods.Count > 0)
            m_freeWayText.Value = GameSingleton.GetText("UI_SHOP_GOD_FREE", i18n.DisplayedText(gods[0]));
    }

    private void UpdateCounter()
    {
        if (m_quantityCounter == null)
            return;
        // A limit of 0 means no limit, so the counter shows for 0 and from 2 upwards, but not for
        // 1 or without an entry. Init runs even when it is hidden, and may call SetQuantity
        // through the event.
        m_quantityCounter.SceneObject.Active = Entry is { PurchaseLimit: 0 or > 1 };
        if (Entry != null)
            m_quantityCounter.Init(Entry, Quantity);
    }

    private void UpdateSize()
    {
        if (m_articleIconLayoutElement != null)
            m_articleIconLayoutElement.MinWidth = m_articleIconLayoutElement.MinHeight = HasPromotion ? SMALL : LARGE;
        // A family packet beside a promotion gets 1.6 × 0.8 = 1.28, times ShareOfSize.
        if (BoosterAnimContainer != null)
            BoosterAnimContainer.LocalScale = new(ScaleOfGoods * ShareOfSize * (HasPromotion ? WITH_PROMOTION : 1));
    }

    /// <summary>
    /// More than one item wins over the rest, whatever the items are. A single ShopBooster with a
    /// quantity above 1 is a family; all else, an article or nothing included, counts as one.
    /// </summary>
    private float ScaleOfGoods => Entry?.Items switch
    {
        { Count: > 1 } => SEVERAL,
        [ShopBooster { Quantity: > 1 }] => FAMILY,
        _ => ONE,
    };
}
