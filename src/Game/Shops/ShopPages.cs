using com.corvane.zep.data;
using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Shops;

/// <summary>A page of the shop.</summary>
public abstract partial class ShopSubState : SubStateBehaviour<ShopSubState>
{
    /// <summary>Null while it is made, and when it is gone.</summary>
    public AbstractShopUI? Ui { get; private set; }

    /// <summary>Set before the page is entered.</summary>
    public ShopPurchaseDisplayHelper Purchase { get; set; } = null!;

    /// <summary>What all pages have in common: they buy, show details and know what the player can pay.</summary>
    protected void RegisterEvents(AbstractShopUI ui)
    {
        Ui = ui;
        ui.OnBuyShopEntry += Purchase.BuyShopEntry;
        ui.OnDetailShopEntry += Purchase.DisplayDetailUI;
        ui.OnDetailShopArticle += Purchase.DisplayDetailUI;
        ui.OnOpenBoosters += static () => ShopModel.CurrentState = ShopModel.State.OpenBooster;
        ZepMain.FollowPlayer(this, ListenTo, StopListeningTo);
    }

    protected virtual void ListenTo(PlayerProfile player)
    {
        player.OnZubelsUpdate += OnPlayerZubelsUpdate;
        player.OnShopItemsUpdate += RefreshEntries;
        player.OnShopPurchasesUpdate += ShowEntries;
        player.OnBoosterCountUpdate += Ui!.UpdateBoosterCount;
        Ui.UpdateBoosterCount();
    }

    protected virtual void StopListeningTo(PlayerProfile player)
    {
        player.OnZubelsUpdate -= OnPlayerZubelsUpdate;
        player.OnShopItemsUpdate -= RefreshEntries;
        player.OnShopPurchasesUpdate -= ShowEntries;
        player.OnBoosterCountUpdate -= Ui!.UpdateBoosterCount;
    }

    private void OnPlayerZubelsUpdate(uint now, uint before, bool fromReward)
    {
        if (Ui != null)
            Ui.OnPlayerZubelsUpdate();
    }

    /// <summary>Something new is sold, or an offer has ended while the player looks at it.</summary>
    private void RefreshEntries() => ZepMain.PlayerProfile!.VelorShopManager.RequestShopArticles(ShowEntries, ShowEntries);

    private void ShowEntries()
    {
        if (this != null && Ui != null)
            Ui.RefreshEntries();
    }
}

/// <summary>A category of the catalogue. Each tab has a type of its own, so that going from one to another makes a new page.</summary>
public abstract partial class ShopArticlesListState : ShopSubState
{
    public override IEnumerator Enter() => this.ShowPage<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI, ui =>
    {
        ui.Init(ShopModel.CurrentShopCategory);
        RegisterEvents(ui);
    });
}

public sealed partial class ShopArticlesListCustoState : ShopArticlesListState;

public sealed partial class ShopArticlesListPacksState : ShopArticlesListState;

public sealed partial class ShopArticlesListZubelsState : ShopArticlesListState;

/// <summary>The packets that are sold, and the way to the altar.</summary>
public sealed partial class ShopBoosterPurchaseState : ShopSubState
{
    private const float BESIDE_PRICES = 480;

    private BoosterUI m_ui = null!;

    public override IEnumerator Enter()
    {
        yield return this.ShowPage<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI, Fill);
        if (m_ui != null && !ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.ShopCards))
            Run(InitUiFromTutorialStep());
    }

    protected override void ListenTo(PlayerProfile player)
    {
        base.ListenTo(player);
        player.OnBuyItemResult += TutoFirstBooster;
    }

    protected override void StopListeningTo(PlayerProfile player)
    {
        base.StopListeningTo(player);
        player.OnBuyItemResult -= TutoFirstBooster;
    }

    private void Fill(BoosterUI ui)
    {
        m_ui = ui;
        RegisterEvents(ui);
        this.AtEnd(CleanTuto);
    }

    private IEnumerator InitUiFromTutorialStep()
    {
        while (!m_ui.HasFinishedOpening)
            yield return null;
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_SHOP_CARDS), (RectTransform)m_ui.Transform, new Vector2(0.5f), new Vector2(0, -300),
            withBlocker: true, displayParams: new(SortingOrder: 2));
        TutoHelper.UnlockTutoBlock(TutorialBlock.ShopCards);
    }

    private void TutoFirstBooster(BuyItemResultEvent result)
    {
        if (!result.Success || ZepMain.PlayerProfile!.IsTutorialBlockDone(TutorialBlock.FirstBooster))
            return;
        m_ui.OpenBoostersButton.Highlightable(true);
        TutoTooltipUI.Display(nameof(i18nTextKey.TUTO_STATE_OPEN_YOUR_FIRST_BOOSTER), (RectTransform)m_ui.OpenBoostersButton.Transform, new Vector2(0.5f, 1),
            new Vector2(BESIDE_PRICES, 0), displayParams: new(SortingOrder: 3)); // above the characters
    }

    private void CleanTuto()
    {
        if (m_ui != null)
            m_ui.OpenBoostersButton.Highlightable(false);
        TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);
    }
}
