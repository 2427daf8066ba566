using Corvane.ZEP.Shops;

namespace Corvane.ZEP.Menus;

public sealed partial class MainMenuState
{
    private void RegisterShopEvents(MainMenuUI ui)
    {
        ui.OnShopClick += ui.TellNotOpenYet;
        ui.OnBoosterSummaryClick += () => Goto<ShopOpenBoosterState>();
    }
}
