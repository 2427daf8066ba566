using Com.Corvane.Velor.Client.Corvane.Model;
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>A page of the shop. It asks for purchases and details, and is told when it may be used again.</summary>
public abstract partial class AbstractShopUI : AnimatedMenu
{
    public event Action<ShopEntry, int>? OnBuyShopEntry;
    public event Action<ShopEntry, int>? OnDetailShopEntry;
    public event Action<ShopArticle, int>? OnDetailShopArticle;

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

    public virtual void OnPlayerZubelsUpdate()
    {
    }

    protected void OnBuyEntry(ShopEntry entry, int quantity)
    {
        if (entry.Price(quantity) > ZepMain.PlayerProfile!.Zubels)
            EngineLog.Error("[AbstractShopUI] no enought zubel to buy this entry, should not happend");
        else
            OnBuyShopEntry?.Invoke(entry, quantity);
    }

    protected void OnDetailEntry(ShopEntry entry, int quantity) => OnDetailShopEntry?.Invoke(entry, quantity);

    protected void OnDetailArticle(ShopArticle article, int quantity) => OnDetailShopArticle?.Invoke(article, quantity);

    /// <summary>Lets a pane with the chosen offer speak for the page.</summary>
    protected void ListenTo(ShopItemDetails details)
    {
        details.OnBuyRequestShopEntry += OnBuyEntry;
        details.OnDetailRequestShopEntry += OnDetailEntry;
        details.OnDetailRequestArticle += OnDetailArticle;
    }

    /// <summary>Fills a tile; an article that isn't there leaves it empty.</summary>
    protected static void Fill(ShopItem tile, AbstractShopEntry entry)
    {
        if (entry is ShopEntry sold)
            tile.Init(sold, 1);
        else
            tile.Init(ZepMain.PlayerProfile!.VelorShopManager.BackofficeArticles.GetValueOrDefault((entry as BackofficeShopEntry)?.Key ?? ""), 1);
    }
}

/// <summary>One category: its offers, six on a page, and the chosen one beside them.</summary>
public sealed partial class ShopArticleListUI : AbstractShopUI
{
    private const int ARTICLES_PER_PAGE = 6;
    private const float EFFECT_SCALE = 100;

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
    private int m_currentIndex;

    public int NumPages => (m_entries.Count + ARTICLES_PER_PAGE - 1) / ARTICLES_PER_PAGE;

    public bool CanGoToPreviousPage => m_currentIndex > 0;

    public bool CanGoToNextPage => m_currentIndex < NumPages - 1;

    public void Init(ShopCategoryId category)
    {
        (m_currentIndex, m_currentShopCategory) = (0, category);
        RefreshEntries();
    }

    public override void RefreshEntries()
    {
        m_title.Value = Core.Texts.i18n.DisplayedTitle(m_currentShopCategory);
        m_entries = ZepMain.PlayerProfile!.GetValidShopItemByCategory(m_currentShopCategory);
        if (m_entries.Count == 0)
            EngineLog.Warning("[ShopArticleListUI] no entry");
        SetPageIndex(Math.Clamp(m_currentIndex, 0, Math.Max(0, NumPages - 1)));
    }

    public void SetPageIndex(int index)
    {
        if (NumPages > 0 && (index < 0 || index >= NumPages))
            return;
        if (NumPages > 0)
            m_currentIndex = index;
        UpdateEntries();
    }

    public void Previous() => SetPageIndex(m_currentIndex - 1);

    public void Next() => SetPageIndex(m_currentIndex + 1);

    public void SelectItem(ShopItem tile)
    {
        tile.Select();
        if (tile.Article != null)
            m_details.Init(tile.Article, 1);
        else
            m_details.Init(tile.Entry, 1);
    }

    public override void BlockUI(bool block)
    {
        m_gridContainerBlocker.Active = block;
        m_details.Interactable = !block;
    }

    public override void OnPurchaseShopEntryResult(bool success)
    {
        if (success)
            ShopPurchaseDisplayHelper.Celebrate(m_fxBuyXp, m_details.Transform, Transform, EFFECT_SCALE);
        RefreshEntries();
    }

    public override void OnPlayerZubelsUpdate() => m_details.OnPlayerZubelsUpdate();

    protected override void WhenCreated()
    {
        base.WhenCreated();
        foreach (var child in m_gridContainer)
        {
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
        var chosen = m_details.Entry?.Id;
        var shown = m_entries.Skip(m_currentIndex * ARTICLES_PER_PAGE).Take(ARTICLES_PER_PAGE).ToList();
        for (int i = 0; i < m_items.Count; i++)
        {
            // A place without an offer is left free, the first one says that there is none.
            m_items[i].SceneObject.Active = i < shown.Count;
            if (i < shown.Count)
                Fill(m_items[i], shown[i]);
            else
                m_items[i].Clear();
        }
        // Who has just bought something may want another one.
        SelectItem(m_items[Math.Max(0, m_items.FindIndex(i => chosen != null && i.Entry?.Id == chosen))]);
    }
}

/// <summary>The packets of all expansions that are sold, and the way to those that the player has.</summary>
public sealed partial class BoosterUI : AbstractShopUI
{
    private const float EFFECT_SCALE = 100;

    // How many tiles each expansion has.
    private static readonly int[] s_tiles = [3, 1, 1];

    [Authored] private ShopItem m_shopItem1, m_shopItem2, m_shopItem3, m_shopItem4, m_shopItem5, m_shopItem6;
    [Authored] private ToggleGroup m_toggleGroup;
    [Authored] private ShopItemDetails m_details;
    [Authored] private SceneObject m_gridContainerBlocker;
    [Authored] private Button m_openBoostersButton;
    [Authored] private Counter m_boosterCounter;
    [Authored] private SceneObject m_fxBuyXp;

    private ShopItem[] m_items = [];

    public event Action? OnOpenBoosters;

    public Button OpenBoostersButton => m_openBoostersButton;

    public void UpdateBoosterCount()
    {
        int total = ZepMain.PlayerProfile!.TotalBoosters;
        m_boosterCounter.SetValue(total);
        m_openBoostersButton.SceneObject.Active = total > 0;
    }

    public override void RefreshEntries()
    {
        var extensions = GameSingleton.Instance.ExtensionsDictionary.GetSortedVisibleExtensionsInShop().ToList();
        int tile = 0;
        for (int i = 0; i < s_tiles.Length; i++)
        {
            var entries = i < extensions.Count ? ZepMain.PlayerProfile!.GetValidShopItemByCategory(extensions[i].Data!.ShopCategory) : [];
            for (int place = 0; place < s_tiles[i]; place++, tile++)
            {
                m_items[tile].SceneObject.Active = place < entries.Count;
                if (place < entries.Count)
                    Fill(m_items[tile], entries[place]);
            }
        }
        m_shopItem6.SceneObject.Active = false;
        // The chosen one may have another price now, or be gone.
        if (m_details.Entry is not { } chosen)
            return;
        var shown = m_items[Math.Max(0, Array.FindIndex(m_items, i => i.SceneObject.Active && i.Entry?.Id == chosen.Id))];
        shown.Select();
        m_details.Init(shown.Entry, 1);
    }

    public override void BlockUI(bool block)
    {
        m_gridContainerBlocker.Active = block;
        m_details.Interactable = !block;
    }

    public override void OnPurchaseShopEntryResult(bool success)
    {
        if (success)
            ShopPurchaseDisplayHelper.Celebrate(m_fxBuyXp, m_details.BuyButton!.Transform, Transform, EFFECT_SCALE);
        if (m_details.Entry != null)
            m_details.Init(m_details.Entry, 1);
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
        m_openBoostersButton.Click += () => OnOpenBoosters?.Invoke();
        ListenTo(m_details);
        m_gridContainerBlocker.Active = false;
        RefreshEntries();
        m_shopItem1.Select();
        m_details.Init(m_shopItem1.Entry, 1);
    }
}
