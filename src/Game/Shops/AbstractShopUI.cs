/*
 * Runs the pages of the shop: a common base, a page for one category and a page with packets by
 * expansion. On both pages tiles tell m_details what was chosen, and ListenTo leads the requests
 * of m_details to the base, which raises them as events. The result comes back through
 * OnPurchaseShopEntryResult, which sets the quantity to 1 and calls RefreshEntries. That reads the
 * offers from the player's profile, fills the tiles and lets Renew find the chosen offer again by
 * its id or key.
 */
using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>A page of the shop. It asks for purchases and details, and is told when it may be used again.</summary>
public abstract partial class AbstractShopUI : AnimatedMenu
{
    /// <summary>Leads to the packets that the player has.</summary>
    [Authored] private Button m_openBoostersButton;
    [Authored] private Counter m_boosterCounter;

    public event Action? OnOpenBoosters;
    public event Action<ShopEntry, int>? OnBuyShopEntry;
    public event Action<ShopEntry, int>? OnDetailShopEntry;
    public event Action<ShopArticle, int>? OnDetailShopArticle;

    public Button OpenBoostersButton => m_openBoostersButton;

    protected virtual bool SellsBoosters => true;

    /// <summary>
    /// Asks SellsBoosters anew each time. ShopArticleListUI answers by its current category, so a
    /// change of category shows at the next call.
    /// </summary>
    public void UpdateBoosterCount()
    {
        int total = ZepMain.PlayerProfile!.TotalBoosters;
        m_boosterCounter.SetValue(total);
        m_openBoostersButton.SceneObject.Active = total > 0 && SellsBoosters;
    }

    public virtual void RefreshEntries()
    {
    }

    /// <summary>Nothing else can be bought while a purchase goes on.</summary>
    public virtual void BlockUI(bool block)
    {
    }

    public virtual void OnPurchaseShopEntryResult(bool success)
    {
    }

    /// <summary>Whether the player sees here where it goes to when he buys this.</summary>
    public virtual bool ShowsArrival(ShopEntry entry) => false;

    public virtual void OnPlayerZubelsUpdate()
    {
    }

    protected void OnBuyEntry(ShopEntry entry, int quantity)
    {
        // A price equal to the player's Zubels passes: with 500 he can buy for 500, while 501 ends
        // in the log and no event is raised.
        if (entry.Price(quantity) > ZepMain.PlayerProfile!.Zubels)
            EngineLog.Error("[AbstractShopUI] no enought zubel to buy this entry, should not happend");
        else
            OnBuyShopEntry?.Invoke(entry, quantity);
    }

    protected void OnDetailEntry(ShopEntry entry, int quantity) => OnDetailShopEntry?.Invoke(entry, quantity);

    protected void OnDetailArticle(ShopArticle article, int quantity) => OnDetailShopArticle?.Invoke(article, quantity);

    protected override void WhenCreated()
    {
        base.WhenCreated();
        m_openBoostersButton.Click += () => OnOpenBoosters?.Invoke();
    }

    /// <summary>Lets a pane with the chosen offer speak for the page.</summary>
    protected void ListenTo(ShopItemDetails details)
    {
        // Handlers are added and not taken off here, so a second call with the same details would
        // raise each request twice.
        details.OnBuyRequestShopEntry += OnBuyEntry;
        details.OnDetailRequestShopEntry += OnDetailEntry;
        details.OnDetailRequestArticle += OnDetailArticle;
    }

    /// <summary>
    /// Shows what was chosen as it is now. When it has gone nothing is chosen: whoever still presses the button mustn't buy its neighbour.
    /// </summary>
    protected static void Renew(ShopItemDetails details, IReadOnlyList<ShopItem> tiles, ToggleGroup group)
    {
        // Compared by id and key, because a refresh may bring other objects for the same offer. If
        // it is found its quantity is kept, but is at least 1.
        var (entry, article) = (details.Entry?.Id, details.Article?.key);
        // Only active tiles count: BoosterUI hides a tile without clearing it, so a hidden one may
        // still hold an offer that has gone. With nothing chosen before, no tile matches and the
        // details are cleared.
        var tile = tiles.FirstOrDefault(t => t.SceneObject.Active && (entry != null ? t.Entry?.Id == entry : article != null && t.Article?.key == article));
        if (tile == null)
        {
            group.Clear();
            details.Clear();
        }
        else
            Choose(details, tile, Math.Max(1, details.Quantity));
    }

    protected static void Choose(ShopItemDetails details, ShopItem tile, int quantity = 1)
    {
        // Selected before the details are filled, so the quantity given here stands even if
        // handlers of the selection fill them with 1.
        tile.Select();
        if (tile.Article != null)
            details.Init(tile.Article, quantity);
        else
            details.Init(tile.Entry, quantity);
    }

    /// <summary>Fills a tile; an article that isn't there leaves it empty.</summary>
    protected static void Fill(ShopItem tile, AbstractShopEntry entry)
    {
        // Tiles show the price of one piece; the number is chosen in the details. Other entries
        // carry just a key, by which the article is looked up in the player's shop manager.
        if (entry is ShopEntry sold)
            tile.Init(sold, 1);
        else
            tile.Init(ZepMain.PlayerProfile!.VelorShopManager.BackofficeArticles.GetValueOrDefault((entry as BackofficeShopEntry)?.Key ?? ""), 1);
    }
}

/// <summary>One category: its offers, six on a page, and the chosen one beside them.</summary>
public sealed partial class ShopArticleListUI : AbstractShopUI
{
    /// <summary>
    /// Used for counting pages only; the tiles themselves come from the scene. With fewer tiles
    /// than this, some offers of a page would have no place.
    /// </summary>
    private const int ARTICLES_PER_PAGE = 6;
    private const float EFFECT_SCALE = 100;

    // One or two offers fill the shelf, too.
    private const int FEW = 2;
    private const float LARGE_TILES = 1.5f;

    /// <summary>
    /// In the order of the grid's children. SetPageIndex takes the first one, so the grid needs at
    /// least one ShopItem.
    /// </summary>
    private readonly List<ShopItem> m_items = [];

    [Authored] private Text m_title;
    [Authored] private Transform m_gridContainer;
    [Authored] private SceneObject m_gridContainerBlocker;
    [Authored] private ToggleGroup m_toggleGroup;
    [Authored] private ShopItemDetails m_details;
    [Authored] private SceneObject m_fxBuyXp;
    [Authored] private Button m_previousPageButton, m_nextPageButton;
    [Authored] private Text m_currentPage;

    private List<AbstractShopEntry> m_entries = [];
    private ShopCategoryId m_currentShopCategory;
    /// <summary>
    /// Counts pages from 0; the player sees it plus 1.
    /// </summary>
    private int m_currentIndex;

    protected override bool SellsBoosters => m_currentShopCategory == ShopUI.PackCategoryId;

    /// <summary>
    /// Rounds up: 6 offers give 11 / 6 = 1 page, 7 give 12 / 6 = 2, and none give 0.
    /// </summary>
    public int NumPages => (m_entries.Count + ARTICLES_PER_PAGE - 1) / ARTICLES_PER_PAGE;

    public bool CanGoToPreviousPage => m_currentIndex > 0;

    public bool CanGoToNextPage => m_currentIndex < NumPages - 1;

    public void Init(ShopCategoryId category)
    {
        m_currentShopCategory = category;
        // Has to come before SetPageIndex, which checks the index against the pages of the new
        // category. SetPageIndex then chooses the first tile, whatever Renew had kept.
        RefreshEntries();
        SetPageIndex(0);
    }

    public override void RefreshEntries()
    {
        m_title.Value = Core.Texts.i18n.DisplayedTitle(m_currentShopCategory);
        m_entries = ZepMain.PlayerProfile!.GetValidShopItemByCategory(m_currentShopCategory);
        if (m_entries.Count == 0)
            EngineLog.Warning("[ShopArticleListUI] no entry");
        // An empty category counts as sold out only if HasAnyOf still says yes for it.
        m_details.IsSoldOut = m_entries.Count == 0 && ZepMain.PlayerProfile.HasAnyOf(m_currentShopCategory);
        // Keeps the page when it still exists: on the second page of 7 offers, the loss of one
        // leaves a single page and the index falls to 0. The inner Max is for an empty list, where
        // the upper bound would be -1 and Clamp would throw.
        m_currentIndex = Math.Clamp(m_currentIndex, 0, Math.Max(0, NumPages - 1));
        UpdateEntries();
        Renew(m_details, m_items, m_toggleGroup);
    }

    public void SetPageIndex(int index)
    {
        // An index out of range changes nothing as long as there are pages. With none the method
        // goes on, so that the tiles are emptied and the details follow the first one.
        if (NumPages > 0 && (index < 0 || index >= NumPages))
            return;
        if (NumPages > 0)
            m_currentIndex = index;
        UpdateEntries();
        SelectItem(m_items[0]);
    }

    public void Previous() => SetPageIndex(m_currentIndex - 1);

    public void Next() => SetPageIndex(m_currentIndex + 1);

    public void SelectItem(ShopItem tile) => Choose(m_details, tile);

    public override void BlockUI(bool block)
    {
        m_gridContainerBlocker.Active = block;
        m_details.Interactable = !block;
    }

    public override void OnPurchaseShopEntryResult(bool success)
    {
        if (success)
            ShopPurchaseDisplayHelper.Celebrate(m_fxBuyXp, m_details.Transform, Transform, EFFECT_SCALE);
        // Set before the refresh, as Renew carries the current quantity over. A purchase that
        // failed goes through both steps as well.
        m_details.SetQuantity(1);
        RefreshEntries();
    }

    public override void OnPlayerZubelsUpdate() => m_details.OnPlayerZubelsUpdate();

    protected override void WhenCreated()
    {
        base.WhenCreated();
        foreach (var child in m_gridContainer)
        {
            // Other children of the grid, such as decoration, are passed over and get no number.
            if (!child.Get<ShopItem>().Is(out ShopItem? tile))
                continue;
            tile.SceneObject.Name = $"Item{m_items.Count}";
            m_items.Add(tile);
            tile.OnSelectedArticle += article => m_details.Init(article, 1);
            tile.OnSelectedShopEntry += entry => m_details.Init(entry, 1);
            tile.ToggleGroup = m_toggleGroup;
        }
        m_previousPageButton.Click += Previous;
        m_nextPageButton.Click += Next;
        ListenTo(m_details);
        m_gridContainerBlocker.Active = false;
    }

    private void UpdateEntries()
    {
        m_previousPageButton.Interactable = CanGoToPreviousPage;
        m_nextPageButton.Interactable = CanGoToNextPage;
        m_currentPage.Value = NumPages == 0 ? "- / -" : $"{m_currentIndex + 1} / {NumPages}";
        // Page index 1 of 8 offers skips 6 and shows 2. That isn't more than FEW, so the grid is
        // drawn at 1.5.
        var shown = m_entries.Skip(m_currentIndex * ARTICLES_PER_PAGE).Take(ARTICLES_PER_PAGE).ToList();
        m_gridContainer.LocalScale = new(shown.Count <= FEW ? LARGE_TILES : 1);
        for (int i = 0; i < m_items.Count; i++)
        {
            // A place without an offer is left free, the first one says that there is none.
            m_items[i].SceneObject.Active = i < shown.Count;
            if (i < shown.Count)
                Fill(m_items[i], shown[i]);
            else
                m_items[i].Clear();
        }
    }
}

/// <summary>The packets of all expansions that are sold, and the way to those that the player has.</summary>
public sealed partial class BoosterUI : AbstractShopUI
{
    private const float EFFECT_SCALE = 100;

    // How many tiles each expansion has.
    private static readonly int[] s_tiles = [3, 1, 1];

    // Of packets on their way to those that the player has.
    private const float FLIGHT = 0.6f, NEXT_PACKET = 0.08f, RISE = 260, PULSE = 1.04f, PULSE_SECONDS = 0.1f;
    private const int MOST_FLYING = 6;

    [Authored] private ShopItem m_shopItem1, m_shopItem2, m_shopItem3, m_shopItem4, m_shopItem5, m_shopItem6;
    [Authored] private ToggleGroup m_toggleGroup;
    [Authored] private ShopItemDetails m_details;
    [Authored] private SceneObject m_gridContainerBlocker;
    [Authored] private SceneObject m_fxBuyXp;
    [Authored] private Image m_flyingPacket;

    /// <summary>On the button: those that wait to be opened.</summary>
    [Authored] private RectTransform m_ownPackets;

    /// <summary>
    /// Empty until WhenStarted; RefreshEntries indexes into it and must not run earlier.
    /// </summary>
    private ShopItem[] m_items = [];

    public override void RefreshEntries()
    {
        var extensions = GameSingleton.Instance.ExtensionsDictionary.GetSortedVisibleExtensionsInShop().ToList();
        // Runs on over all expansions: tiles 0 to 2 belong to the first, 3 to the second and 4 to
        // the third. Offers beyond an expansion's tiles aren't shown, so of 5 in the first only 3
        // appear.
        int tile = 0;
        for (int i = 0; i < s_tiles.Length; i++)
        {
            // When there are fewer expansions than places, the empty list hides the tiles of the
            // missing ones.
            var entries = i < extensions.Count ? ZepMain.PlayerProfile!.GetValidShopItemByCategory(extensions[i].Data!.ShopCategory) : [];
            for (int place = 0; place < s_tiles[i]; place++, tile++)
            {
                m_items[tile].SceneObject.Active = place < entries.Count;
                if (place < entries.Count)
                    Fill(m_items[tile], entries[place]);
            }
        }
        // The tiles of s_tiles add up to 5, so the loop doesn't reach the sixth.
        m_shopItem6.SceneObject.Active = false;
        Renew(m_details, m_items, m_toggleGroup);
    }

    public override void BlockUI(bool block)
    {
        m_gridContainerBlocker.Active = block;
        m_details.Interactable = !block;
    }

    /// <summary>
    /// One item of another kind is enough for false, since only packets fly to the button.
    /// </summary>
    public override bool ShowsArrival(ShopEntry entry) => entry.Items.TrueForAll(static i => i is ShopBooster);

    public override void OnPurchaseShopEntryResult(bool success)
    {
        if (success)
        {
            ShopPurchaseDisplayHelper.Celebrate(m_fxBuyXp, m_details.BuyButton!.Transform, Transform, EFFECT_SCALE);
            // Has to read the details before they are reset below. An entry with 2 packets bought
            // 3 times gives 2 * 3 = 6.
            foreach (var booster in m_details.Entry?.BoostersList() ?? [])
                Fly(booster.BoosterId, booster.Quantity * m_details.Quantity);
        }
        m_details.SetQuantity(1);
        RefreshEntries();
    }

    public override void OnPlayerZubelsUpdate() => m_details.OnPlayerZubelsUpdate();

    protected override void WhenStarted()
    {
        base.WhenStarted();
        m_items = [m_shopItem1, m_shopItem2, m_shopItem3, m_shopItem4, m_shopItem5, m_shopItem6];
        foreach (var tile in m_items)
        {
            tile.ToggleGroup = m_toggleGroup;
            tile.OnSelectedShopEntry += entry => m_details.Init(entry, 1);
            tile.OnSelectedArticle += article => m_details.Init(article, 1);
        }
        ListenTo(m_details);
        m_gridContainerBlocker.Active = false;
        RefreshEntries();
        // Only after the refresh does the first tile hold an offer that can be chosen.
        Choose(m_details, m_shopItem1);
    }

    /// <summary>From the large picture to the button that opens them.</summary>
    private void Fly(BoosterId id, int count)
    {
        // A booster that is unknown or has no picture just doesn't fly.
        var picture = GameSingleton.Instance.GetBooster(id) is var booster && booster != null ? booster.GetQuestRewardSprite() : null;
        if (picture == null)
            return;
        var from = m_flyingPacket.Transform.LocalPosition;
        // One copy for each packet but six at most: 20 packets bought still show 6.
        for (int i = 0; i < Math.Min(count, MOST_FLYING); i++)
        {
            var packet = m_flyingPacket.Copy(m_flyingPacket.Transform.Parent);
            packet.Sprite = picture;
            packet.SceneObject.Active = true;
            Tween.Value(packet.SceneObject, 0, 1, FLIGHT, t =>
            {
                // Worked out anew at each step, so the flight follows the button if it moves. The
                // target lies under another parent, hence the way through world space.
                var to = packet.Transform.Parent!.ToLocal(m_ownPackets.ToWorld(new(m_ownPackets.Rect.Centre, 0)));
                // The sine lifts the straight path into an arc: 0 at both ends and 260 in the
                // middle, at t = 0.5.
                packet.Transform.LocalPosition = System.Numerics.Vector3.Lerp(from, to, t) + new System.Numerics.Vector3(0, RISE * MathF.Sin(t * MathF.PI), 0);
                // Shrinks to half the size on the way. The sixth packet starts at 5 * 0.08 = 0.4
                // and lands at 0.4 + 0.6 = 1.
                packet.Transform.LocalScale = new(1 - t / 2);
            }, new() { Delay = i * NEXT_PACKET, Ease = Ease.InOutQuad, Done = () => Arrive(packet) });
        }
    }

    private void Arrive(Image packet)
    {
        packet.SceneObject.Destroy();
        // Set to a fixed size and not multiplied, because packets land 0.08 apart while a pulse
        // takes 0.1; otherwise the button would grow with each of them.
        OpenBoostersButton.Transform.LocalScale = new(PULSE);
        Tween.Scale(OpenBoostersButton.Transform, System.Numerics.Vector3.One, PULSE_SECONDS);
    }
}
