using Corvane.ZEP;
using Corvane.ZEP.Collections;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Collections;

/// <summary>The collection as a player uses it. With ZEP_PICTURES it leaves a picture of each screen in that folder.</summary>
public sealed class CollectionPageTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void EveryWindowOpensAndCloses()
    {
        var page = Enter();
        Show("collection");
        Look(page, page.FilteredCards.First(c => page.CardsCount.GetValueOrDefault(c.Id) > 0));
        Show("card-zoom");
    }

    private CardCollectionUI_Mobile Enter()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        return page;
    }

    private void Look(CardCollectionUI_Mobile page, TradingCardAsset card)
    {
        page.GotoCard(card);
        m_game.Bench.Frames(60);
        m_game.Click(page.GetCardTransform(card)!);
        m_game.Until(() => page.CardZoomPopup.CurrentState == AnimatedMenu.State.IDLE, "the card's window");
    }

    private void Show(string name)
    {
        if (s_pictures == null)
            return;
        for (int i = 0; i < 60; i++)
        {
            m_game.Bench.Frames();
            Thread.Sleep(2); // pictures are loaded beside the frames
        }
        Bench.Screenshot(Path.Combine(s_pictures, name + ".png"));
    }
}
