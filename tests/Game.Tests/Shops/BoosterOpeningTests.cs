using Corvane.ZEP;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Shops;
using Engine;
using static Corvane.ZEP.Shops.OpenBoosterAnimationController;

namespace Game.Tests.Shops;

public sealed class BoosterOpeningTests : IDisposable
{
    private ShopGame m_game = null!;
    private OpenBoosterUI m_ui = null!;

    public void Dispose() => m_game.Dispose();

    private static OpenBoosterAnimationController Altar => Scene.All<OpenBoosterAnimationController>().Single();

    private static List<BoosterCard> Cards => [.. Scene.All<BoosterCard>()];

    private static List<BoosterPile> Piles => [.. Scene.All<BoosterPile>().OrderBy(p => p.Transform.Index)];

    private void Enter(params uint[] boosters)
    {
        m_game = new(new() { BoosterUUID = { boosters } });
        m_game.Game.Click(Scene.All<Button>().First(b => b.Name == "boosterButton"));
        m_ui = m_game.Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        m_game.Bench.Frames(30);
    }

    [Fact]
    public void APacketIsDraggedTickledAndItsCardsAreSwept()
    {
        Enter(1, 2, 2, 3, 4, 5);
        m_game.Picture("opening-idle");
        Assert.Equal("5 4 3 2 1", string.Join(" ", Piles.Select(p => p.BoosterId.Value)));
        var pile = Piles[3];
        var (from, to) = (ShopGame.At(pile), ShopGame.At(Scene.All<RectTransform>().First(t => t.Name == "altarTransform")));
        m_game.Bench.Press(from.X, from.Y);
        for (int i = 1; i <= 10; i++)
        {
            m_game.Bench.Move(from.X + (to.X - from.X) * i / 10, from.Y + (to.Y - from.Y) * i / 10);
            m_game.Bench.Frames(3);
        }
        Assert.Equal(OpenBoosterState.DRAG, Altar.State);
        m_game.Picture("opening-drag");
        m_game.Bench.Release();
        m_game.Bench.Frames(40);
        Assert.Equal(OpenBoosterState.DROP, Altar.State);
        m_game.Picture("opening-drop");
        foreach (var state in new[] { OpenBoosterState.CLICK_1, OpenBoosterState.CLICK_2, OpenBoosterState.CLICK_3 })
        {
            m_game.Bench.Press(to.X, to.Y);
            m_game.Bench.Release();
            Assert.Equal(state, Altar.State);
            m_game.Bench.Frames(20);
            m_game.Picture($"opening-{state}");
        }
        m_game.Game.Until(() => Cards.Count == 5, "the cards");
        m_game.Bench.Frames(90);
        m_game.Picture("cards-dealt");
    }
}
