/*
 * Turns two main menu events into state changes, and sets the shop's section before going there.
 */
using Corvane.ZEP.Shops;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private void RegisterShopEvents(MainMenuUI ui)
    {
        ui.OnShopClick += () =>
        {
            ShopModel.ShopOpenState = ShopModel.State.Booster;
            Goto<ShopState>();
        };
        ui.OnBoosterSummaryClick += () => Goto<ShopOpenBoosterState>();
    }
}
