using Corvane.ZEP;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;
using Engine;

namespace Game.Tests.Shops;

public sealed class ShopScreenTests : IDisposable
{
    private ShopGame m_game = null!;

    public void Dispose() => m_game.Dispose();

    private static int Zubels => (int)ZepMain.PlayerProfile!.Zubels;

    private static int Packets => ZepMain.PlayerProfile!.TotalBoosters;

    private static List<ShopItem> Tiles => [.. Scene.All<ShopItem>()];

    private static T Named<T>(string name) where T : Component => Scene.All<T>().First(c => c.Name == name);

    private void Enter(int zubels)
    {
        m_game = new(new() { Zubels = zubels - 500 });
        m_game.Game.Until(() => Zubels == zubels, "the coins");
        m_game.Game.Click(Named<Button>("shopButton"));
        m_game.Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(40);
    }

    private void Click(string name)
    {
        m_game.Game.Click(Named<RectTransform>(name));
        m_game.Bench.Frames(40);
    }

    [Fact]
    public void OneAndTenPacketsAreBought()
    {
        Enter(1300);
        m_game.Picture("shop-packets");
        Assert.Equal(5, Tiles.Count);
        Click("buyButton");
        m_game.Game.Until(() => Packets == 1 && Zubels == 1240, "a packet");
        m_game.Game.Click(Tiles[1]);
        m_game.Bench.Frames(30);
        for (int i = 0; i < 9; i++)
            Click("increaseQuantityButton");
        m_game.Picture("shop-ten");
        Click("buyButton");
        m_game.Game.Until(() => Packets == 11 && Zubels == 240, "ten packets");
        m_game.Bench.Frames(20);
        m_game.Picture("shop-bought");
        foreach (var (tab, name) in new[] { ("packsButton", "bundles"), ("customisationsButton", "looks"), ("zubelsButton", "luck") })
        {
            Click(tab);
            m_game.Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
            m_game.Bench.Frames(40);
            m_game.Picture($"shop-{name}");
        }
    }
}
