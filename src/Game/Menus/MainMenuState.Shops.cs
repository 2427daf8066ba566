/*
 * Ties the menu's shop, booster, wheel and pack buttons to what they do, and keeps the shop
 * entries current. Clicks either change the state, send a command or open the purchase window.
 * What comes back arrives through the events of the player, which are followed for as long as the
 * menu state lasts.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private void RegisterShopEvents(MainMenuUI ui)
    {
        ui.OnShopClick += () =>
        {
            // Set before Goto, so that it already holds when the shop state begins.
            ShopModel.ShopOpenState = ShopModel.State.Booster;
            Goto<ShopState>();
        };
        ui.OnBoosterSummaryClick += () => Goto<ShopOpenBoosterState>();
        ui.OnEllundicWheelDisplayed += wheel => wheel.OnEllundicWheelRun += () =>
        {
            // Only the command goes out here; the wheel turns when the reward arrives and
            // OnWheelReward calls TurnWheel.
            if (ZepMain.PlayerProfile!.WheelTokens > 0)
                ZepMain.PlayerProfileSynchroFrame?.RunWheelCmd();
            else
                wheel.DisplayNotEnoughToken();
        };

        var purchase = new ShopPurchaseDisplayHelper(this);
        ui.OnPackClick += pack =>
        {
            if (pack.Article != null)
                purchase.DisplayDetailUI(pack.Article, 1);
            else if (pack.Entry != null)
                purchase.DisplayDetailUI(pack.Entry, 1);
        };
        purchase.OnPurchaseShopEntryResult += success =>
        {
            // Refreshed after a failed purchase too; only the tutorial steps below depend on
            // success.
            ui.RefreshshopEntries();
            if (!success)
                return;
            // He has found what his coins are for.
            TutoHelper.UnlockTutoBlock(TutorialBlock.ShopWithZubel);
            TutoTooltipUI.CloseCurrent(TutoTooltipUI.Priority.NORMAL, unloadImmediate: false);
        };
        // The profile can be replaced, so what is attached to one player must be taken off the
        // same one: a handler added here needs its counterpart below.
        ZepMain.FollowPlayer(this, player =>
        {
            player.OnWheelReward += ui.TurnWheel;
            player.OnShopItemsUpdate += LoadVelorShop;
            player.OnShopPurchasesUpdate += ui.RefreshshopEntries;
            LoadVelorShop();
        }, player =>
        {
            player.OnWheelReward -= ui.TurnWheel;
            player.OnShopItemsUpdate -= LoadVelorShop;
            player.OnShopPurchasesUpdate -= ui.RefreshshopEntries;
        });

        void LoadVelorShop() => Run(Load());

        IEnumerator Load()
        {
            // Items may come in while the menu is still opening; the entries are loaded only once
            // it stands.
            while (!ui.HasFinishedOpening)
                yield return null;
            var loader = new VelorShopLoader(ui.RefreshshopEntries, null, forceReload: false);
            // Leaving the menu cancels a load that is still under way.
            this.AtEnd(loader.Cancel);
            loader.Run();
        }
    }
}
