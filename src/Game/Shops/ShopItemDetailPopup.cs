/*
 * Shows the contents of one offer in pages, with lines of text, a buy button and a countdown. Both
 * Init methods gather the offer's things into m_content and end in ShowContent, which works out
 * the pages and draws the first. A new quantity updates lines and counters without rebuilding the
 * page. ShopItemDetailUI is the window around the popup, and ShopTimer draws the time that
 * SetTimer works out.
 */
using com.corvane.zep.data;
using Com.Corvane.Velor.Client.Corvane.Model;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Shops;

/// <summary>All that is inside an offer: a picture of each thing, four on a page, and a line for each kind.</summary>
public sealed partial class ShopItemDetailPopup : AbstractShopItem
{
    private const int ITEM_PER_PAGE = 4;

    // Of the effect, in units of the interface.
    private const float EFFECT_SCALE = 100;

    /// <summary>
    /// Refilled by each Init. Lines, page count and tiles are all drawn from it, so it must be
    /// complete before ShowContent.
    /// </summary>
    private readonly ArticleContent m_content = new();
    /// <summary>
    /// Lines are kept and reused, and the list only grows; see UpdateLines.
    /// </summary>
    private readonly List<ShopItemContentItem> m_contentItems = [];
    /// <summary>
    /// Just the tiles of the page in view; SetDetailPage destroys them and makes new ones.
    /// </summary>
    private readonly List<ShopItemDetailItem> m_detailItems = [];

    [Authored] private Button? m_button;
    [Authored] private SceneObject? m_fxZubels;
    [Authored] private ShopTimer m_shopTimer;
    [Authored] private Transform m_contentItemParent, m_detailItemParent;
    [Authored] private Button m_leftArrow, m_rightArrow;
    [Authored] private SceneObject m_contentItemTemplate, m_boosterTemplate, m_zubelTemplate, m_tokenTemplate, m_cardTemplate, m_godItemTemplate, m_custoTemplate;

    /// <summary>
    /// The owner's say on whether buying is allowed. It is stored because the button's state is
    /// worked out anew whenever the offer, quantity or balance changes.
    /// </summary>
    private bool m_interactable = true;
    /// <summary>
    /// Pages count from 1; m_maxPage is 0 for an offer without contents.
    /// </summary>
    private int m_page = 1, m_maxPage;

    public event Action<ShopEntry, int>? OnBuyRequestShopEntry;

    public Button? BuyButton => m_button;

    public bool Interactable
    {
        set
        {
            m_interactable = value;
            UpdateBuyButtonState();
        }
    }

    public override void Clear()
    {
        base.Clear();
        m_shopTimer.SceneObject.Active = false;
        UpdateBuyButtonState();
    }

    public override void Init(ShopEntry? entry, int quantity)
    {
        base.Init(entry, quantity);
        m_content.Clear();
        foreach (var item in entry?.Items ?? [])
            Add(item);
        // Shop entries have no end time here, so a countdown left by an earlier article must be
        // hidden.
        m_shopTimer.SceneObject.Active = false;
        ShowContent();
    }

    public override void Init(ShopArticle? article, int quantity)
    {
        base.Init(article, quantity);
        m_content.Clear();
        foreach (var action in article?.GameActions() ?? [])
            Add(action);
        SetTimer(article);
        ShowContent();
    }

    /// <summary>Shows what the offer costs now; false once it has left the shop.</summary>
    public bool Renew()
    {
        var sold = ZepMain.PlayerProfile!.ShopItems.Values.SelectMany(e => e)
            .FirstOrDefault(e => Entry != null ? e.Id == Entry.Id : e is BackofficeShopEntry article && article.Key == Article?.key);
        // Entry is not null here: without one, only a BackofficeShopEntry can have matched above.
        // Init is run just for a changed price, since it also goes back to the first page; the
        // chosen quantity is kept.
        if (sold is ShopEntry entry && entry.Price != Entry!.Price)
            Init(entry, Quantity);
        return sold != null;
    }

    public override void SetQuantity(int quantity)
    {
        // The base class goes first, as the lines and the button below read Quantity.
        base.SetQuantity(quantity);
        UpdateLines();
        foreach (var item in m_detailItems)
            item.SetQuantity(quantity);
        UpdateBuyButtonState();
    }

    public void UpdateBuyButtonState() => ShopItemDetails.UpdateBuyButton(m_button, Entry, Article, Quantity, m_interactable);

    public void OnPlayerZubelsUpdate() => UpdateBuyButtonState();

    public void OnPurchaseShopEntryResult(bool success)
    {
        if (success && m_fxZubels != null && m_button != null)
            ShopPurchaseDisplayHelper.Celebrate(m_fxZubels, m_button.Transform, Transform, EFFECT_SCALE);
    }

    /// <summary>
    /// Pages hold four: with 9 things, page 3 skips 8 and shows the last one. The arrows are hidden
    /// at either end, which keeps their clicks within 1 and m_maxPage.
    /// </summary>
    public void SetDetailPage(int page)
    {
        m_page = page;
        m_leftArrow.SceneObject.Active = page > 1;
        m_rightArrow.SceneObject.Active = page < m_maxPage;
        foreach (var item in m_detailItems)
            item.SceneObject.Destroy();
        m_detailItems.Clear();
        foreach (var (template, fill) in Things().Skip((page - 1) * ITEM_PER_PAGE).Take(ITEM_PER_PAGE))
        {
            var item = template.Copy(m_detailItemParent).Get<ShopItemDetailItem>()!;
            item.SceneObject.Active = true;
            // Filled before SetQuantity, which multiplies by the count that the fill stores.
            fill(item);
            item.SetQuantity(Quantity);
            m_detailItems.Add(item);
        }
    }

    protected override void OnAwake()
    {
        base.OnAwake();
        if (m_button != null)
            m_button.Click += Buy;
        m_leftArrow.Click += () => SetDetailPage(m_page - 1);
        m_rightArrow.Click += () => SetDetailPage(m_page + 1);
    }

    protected override void EachFrame()
    {
        // Counts down by working the time out again each frame. A hidden timer is not woken here;
        // that takes another Init with an article.
        if (m_shopTimer.SceneObject.Active)
            SetTimer(Article);
    }

    /// <summary>Each thing in its place, whatever page is seen.</summary>
    private IEnumerable<(SceneObject Template, Action<ShopItemDetailItem> Fill)> Things()
    {
        // The order here is the order on the pages. ItemCount gives the number of pages, so a kind
        // added here must be counted there too, or its last things could not be reached. Each fill
        // casts to its own class, so the template must carry that component.
        foreach (var (id, count) in m_content.Boosters)
            yield return (m_boosterTemplate, i => ((ShopItemDetailBooster)i).SetInfo(id, count));
        foreach (var (id, count) in m_content.Cards)
            yield return (m_cardTemplate, i => ((ShopItemDetailCard)i).SetInfo(id, count));
        foreach (var id in m_content.Custos)
            yield return (m_custoTemplate, i => ((ShopItemDetailCusto)i).SetInfo(id));
        foreach (var god in m_content.Gods)
            yield return (m_godItemTemplate, i => ((ShopItemDetailGod)i).SetInfo(god));
        if (m_content.Zubels > 0)
            yield return (m_zubelTemplate, i => ((ShopItemDetailZubel)i).SetInfo(m_content.Zubels));
        if (m_content.WheelTokens > 0)
            yield return (m_tokenTemplate, i => ((ShopItemDetailWheelToken)i).SetInfo(m_content.WheelTokens));
    }

    /// <summary>
    /// Raises the request for shop entries alone; for an article the player is told that there is
    /// no payment.
    /// </summary>
    private void Buy()
    {
        if (Entry != null)
            OnBuyRequestShopEntry?.Invoke(Entry, Quantity);
        else if (Article != null)
            ShopPurchaseDisplayHelper.TellNoPayment();
    }

    /// <summary>
    /// A kind without a case adds nothing, and so gets neither tile nor line.
    /// </summary>
    private void Add(com.corvane.zep.data.ShopItem item)
    {
        switch (item)
        {
            case ShopBooster booster:
                m_content.AddBooster(booster.BoosterId, booster.Quantity);
                break;
            case ShopCustomisation customisation:
                m_content.AddCusto(customisation.CustomisationId);
                break;
            case ShopWheelToken tokens:
                m_content.AddWheelTokens(tokens.Quantity);
                break;
            case ShopGod god:
                m_content.AddGod(god.God);
                break;
        }
    }

    private void Add(GameActionsActionsTypeMeta action)
    {
        // A missing or negative quantity becomes 0 and a huge one int.MaxValue, so the cast cannot
        // wrap round.
        int quantity = (int)Math.Clamp(action.quantity ?? 0, 0, int.MaxValue);
        switch (action.type)
        {
            case "TessarkZubels":
                m_content.AddZubels(quantity);
                break;
            // Digits only, with no sign or blanks: "42" is added, while "-42" or "4 2" fails the
            // guard and falls to the next case, which logs it. This case must therefore stay
            // first.
            case "TessarkBooster" when uint.TryParse(action.booster_guid, NumberStyles.None, CultureInfo.InvariantCulture, out uint booster):
                m_content.AddBooster(booster, quantity);
                break;
            case "TessarkBooster":
                EngineLog.Warning($"[ShopItemDetailPopup] An article holds a booster without a number: '{action.booster_guid}'.");
                break;
            case "TessarkCustomisation":
                m_content.AddCusto((uint)(action.customisation_id ?? 0));
                break;
            case "TessarkGod":
                m_content.AddGod((God)(action.god_id ?? 0));
                break;
            case "TessarkCard":
                uint.TryParse(action.tradingcard_id, NumberStyles.None, CultureInfo.InvariantCulture, out uint card);
                m_content.AddCard(card, quantity);
                break;
        }
    }

    /// <summary>
    /// Works out the seconds left, or null for no limit, which hides the timer. The special pack
    /// takes its time from VelorShopManager; other articles use their end date, turned to local
    /// time to match the clock. A date in the past gives a negative number, which ShopTimer treats
    /// as 0.
    /// </summary>
    private void SetTimer(ShopArticle? article)
    {
        double? left = article?.key == VelorShopManager.SPECIAL_PACK ? ZepMain.PlayerProfile!.VelorShopManager.SpecialOfferRemainingTime
            : article?.enddate is { } end ? (end.ToLocalTime() - Clock.LocalNow).TotalSeconds : null;
        m_shopTimer.SceneObject.Active = left != null;
        if (left == null)
            return;
        ShowTimer(false);
        m_shopTimer.SetInfo(left.Value);
    }

    private void ShowContent()
    {
        UpdateBuyButtonState();
        // Rounds up: 4 things give (4 + 3) / 4 = 1 page, 5 give 2 and none give 0. It must be set
        // before SetDetailPage, which reads it for the right arrow.
        m_maxPage = (m_content.ItemCount + ITEM_PER_PAGE - 1) / ITEM_PER_PAGE;
        UpdateLines();
        SetDetailPage(1);
    }

    private void UpdateLines()
    {
        // Hides every line first, so that those left from a longer offer do not stay in view.
        foreach (var line in m_contentItems)
            line.SceneObject.Active = false;
        var texts = m_content.GetContentDisplayList(Quantity);
        for (int i = 0; i < texts.Count; i++)
        {
            // The list grows by one at a time, so i is never beyond its end: with 2 lines and 3
            // texts, a third is made when i is 2.
            if (i == m_contentItems.Count)
                m_contentItems.Add(m_contentItemTemplate.Copy(m_contentItemParent).Get<ShopItemContentItem>()!);
            m_contentItems[i].SetInfo(texts[i]);
            m_contentItems[i].SceneObject.Active = true;
        }
    }
}

/// <summary>The window with all that is inside an offer.</summary>
public sealed partial class ShopItemDetailUI : AnimatedMenu
{
    [Authored] private ShopItemDetailPopup m_detail;
    [Authored] private Button m_background;
    [Authored] private Button? m_closeButton;

    public ShopItemDetailPopup Content => m_detail;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_background.Click += Close;
        if (m_closeButton != null)
            m_closeButton.Click += Close;
    }
}

/// <summary>How long an offer lasts; in its last hours it says so louder.</summary>
public sealed partial class ShopTimer : Component
{
    /// <summary>
    /// Three hours, in seconds.
    /// </summary>
    private const int URGENT_TIME_NI_SECS = 10800;

    [Authored] private SceneObject m_timerBaseBG, m_timerUrgentBG;
    [Authored] private Text m_remainingTime;
    [Authored] private bool m_shortText;
    [Authored] private Colour m_urgentColour = new Colour32(0xEE, 0x5D, 0x50);

    /// <summary>
    /// Exactly 10800 seconds is still calm, 10799 is urgent.
    /// </summary>
    public void SetInfo(double seconds)
    {
        // Drops the fraction, so less than a whole second counts as 0 and shows the limited offer
        // text in place of a time.
        long left = (long)Math.Max(0, seconds);
        bool isUrgent = left < URGENT_TIME_NI_SECS;
        m_timerBaseBG.Active = !isUrgent;
        m_timerUrgentBG.Active = isUrgent;
        m_remainingTime.Colour = isUrgent ? m_urgentColour : Colour.White;
        m_remainingTime.Value = left >= 1 ? Core.Texts.i18n.RemainingTime(left, m_shortText) : GameSingleton.GetText(Core.Texts.i18nTextKey.LIMITED_OFFER);
    }
}
