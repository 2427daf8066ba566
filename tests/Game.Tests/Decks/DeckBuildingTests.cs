using System.Numerics;
using Corvane.ZEP;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;

namespace Game.Tests.Decks;

/// <summary>Decks as a player builds them. With ZEP_PICTURES it leaves a picture of each screen in that folder.</summary>
public sealed class DeckBuildingTests : IDisposable
{
    private static readonly string? s_pictures = Environment.GetEnvironmentVariable("ZEP_PICTURES");

    private readonly GameBench m_game = new(s_pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void ADeckIsBuiltByClicksAndFought()
    {
        var decks = Enter();
        Show("decks");
        m_game.Click(decks, "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0);
        Show("deck-empty");
        int clicks = 0;
        while (page.DeckWindow.Deck.CardGuids.Count < 45 && clicks < 70)
        {
            var slot = page.CardList.CurrentPage.FirstOrDefault(s => s.CardView != null && s.Count > 0
                && DeckValidator.CanAddCard(s.CardView.TradingCard!.Id, page.DeckWindow.Deck) == CardValidity.Valid);
            m_game.Click(slot == null ? GameBench.Find<RectTransform>(page, "arrowRightButton") : slot.CardDummy);
            clicks++;
            m_game.Bench.Frames(slot == null ? 60 : 2);
        }
        Assert.Equal(45, page.DeckWindow.Deck.CardGuids.Count);
        Show("deck-full");
        m_game.Click(page.DeckWindow.ManaCurveButton!);
        m_game.Bench.Frames(30);
        Show("deck-curve");
    }

    [Fact]
    public void CustomisationsAreChosen()
    {
        var decks = Enter();
        m_game.Click(decks, "custoButton");
        var custo = m_game.See<CustoUI>(UIMenu.CustoUI);
        Show("customisation");
        m_game.Click(custo, "dialogToggle");
        m_game.Bench.Frames(40);
        Show("customisation-chat");
    }

    private MatchmakingUI Enter()
    {
        m_game.SignIn();
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        var tabs = m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI);
        m_game.Click(tabs.GetDeckButtonTransform());
        return m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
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
