/*
 * Runs the shop as a frame around one page at a time. Tabs and pages set ShopModel.CurrentState,
 * whose event leads to OnStateChanged, which swaps the page or leaves for the opening of packets.
 * One ShopPurchaseDisplayHelper is made in Fill and handed to every page, so a purchase outlives a
 * change of page; its results come back through ForPage to whichever page is open then.
 */
using Corvane.ZEP.Bars;
using com.corvane.zep.data;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Shops;

/// <summary>The shop: one page at a time, as <see cref="ShopModel"/> has it.</summary>
public sealed partial class ShopState : MainStateBehaviour
{
    /// <summary>Coins with which a newcomer can do something here.</summary>
    private const uint ENOUGH = 200;

    /// <summary>
    /// Null until Fill has run, which CurrentPage allows for and GotoSubstate does not.
    /// </summary>
    private Pages? m_pages;
    private ShopPurchaseDisplayHelper m_shopPurchase = null!;

    public override ChatOccupation ChatOccupation => ChatOccupation.InShop;

    public override IEnumerator Enter()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.CurrencyCount.Hide = false;
            topUI.GameMenu.SetState(GameMenuUI.State.Menu);
        }
        yield return this.HoldArchive(AssetBundleUtility.BoostersBundleName);
        yield return this.ShowPage<ShopUI>(UIMenu.Shop_ShopUI, Fill);
    }

    private void Fill(ShopUI ui)
    {
        // Made before the first page, because GotoSubstate passes it on.
        m_shopPurchase = new(this);
        AbstractShopUI? seller = null; // on a slow link the player may have gone on to another page, which celebrates nothing
        m_shopPurchase.OnBlockUI += block =>
        {
            // Remembered when the purchase starts and kept when the block is lifted, so the result
            // can still be matched to its page.
            seller = block ? CurrentPage : seller;
            ForPage(page => page.BlockUI(block));
        };
        // Who buys on the packet page and moves to another tab before the answer has that tab
        // receive false, even if the purchase succeeded. IsShownByPage is false then too, so the
        // helper welcomes the goods itself.
        m_shopPurchase.OnPurchaseShopEntryResult += success => ForPage(page => page.OnPurchaseShopEntryResult(success && page == seller));
        m_shopPurchase.IsShownByPage = entry => CurrentPage != null && CurrentPage == seller && CurrentPage.ShowsArrival(entry);
        ui.OnReturn += Leave;
        ui.OnGiftCode += () => Run(this.ShowWindow<ShopGiftCodeUI>(UIMenu.Shop_ShopGiftCodeUI, static _ => { }));

        m_pages = States.Create<Pages>(this);
        this.AtEnd(m_pages.Terminate);
        // Set before subscribing, so that it doesn't open a page by itself. The direct call below
        // does that, and is needed because the setter stays silent when the value is unchanged.
        ShopModel.CurrentState = ShopModel.ShopOpenState;
        ShopModel.OnStateChanged += OnStateChanged;
        // ShopModel is static and outlives this state; a handler left behind would keep reacting
        // after the shop is closed.
        this.AtEnd(() => ShopModel.OnStateChanged -= OnStateChanged);
        ShopModel.OnCloseRequest += Leave;
        this.AtEnd(() => ShopModel.OnCloseRequest -= Leave);
        OnStateChanged(ShopModel.ShopOpenState);

        GameSingleton.FollowLanguage(this, Translate);
        Run(UnlockTutorial(ui));
        // Looks up the page when the articles arrive, not now, since the player may have changed
        // tabs meanwhile.
        var loader = new VelorShopLoader(() => ForPage(page => page.RefreshEntries()), null, forceReload: false);
        this.AtEnd(loader.Cancel);
        loader.Run();

        void Translate()
        {
            ui.NameTabs();
            ForPage(static page => page.RefreshEntries());
        }
    }

    private void Leave() => Goto<MainMenuState>();

    private void OnStateChanged(ShopModel.State state)
    {
        switch (state)
        {
            case ShopModel.State.Booster:
                GotoSubstate<ShopBoosterPurchaseState>();
                break;
            case ShopModel.State.OpenBooster:
                // Leaves the whole shop, unlike the other cases, which only replace the page
                // inside it.
                Goto<ShopOpenBoosterState>();
                break;
            case ShopModel.State.ArticlesListCustos:
                GotoSubstate<ShopArticlesListCustoState>();
                break;
            case ShopModel.State.ArticlesListPacks:
                GotoSubstate<ShopArticlesListPacksState>();
                break;
            case ShopModel.State.ArticlesListZubels:
                GotoSubstate<ShopArticlesListZubelsState>();
                break;
        }
    }

    /// <summary>
    /// Purchase has to be there before the page is filled, as RegisterEvents attaches its methods
    /// to the page's events.
    /// </summary>
    private void GotoSubstate<T>() where T : ShopSubState, new() => m_pages!.Goto<T>().Purchase = m_shopPurchase;

    /// <summary>
    /// Null also between pages and while a page is still being made, so callers have to check or go
    /// through ForPage.
    /// </summary>
    private AbstractShopUI? CurrentPage => m_pages == null || m_pages.CurrentState == null ? null : m_pages.CurrentState.Ui;

    private void ForPage(Action<AbstractShopUI> action)
    {
        var page = CurrentPage;
        if (page != null)
            action(page);
    }

    private static IEnumerator UnlockTutorial(ShopUI ui)
    {
        while (!ui.HasFinishedOpening)
            yield return null;
        // Read only after the page has opened: 200 Zubels unlock the tutorial, 199 don't.
        if (ZepMain.PlayerProfile!.Zubels >= ENOUGH)
            TutoHelper.UnlockTutoBlock(TutorialBlock.ShopWithZubel);
    }

    private sealed partial class Pages : SubStateMachine<ShopSubState>;
}
