using Corvane.ZEP.Collections;
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Shops;

namespace Game.Tests.Network;

/// <summary>
/// A player whose link is slow both ways, and falls silent just when something is at stake. Each page tells the truth about it. Only the clock
/// of the test passes, so it takes no longer than with a good one.
/// </summary>
public sealed class BadLinkTests : IDisposable
{
    // Shorter than it takes to notice a dead link, and longer.
    private const double SHORT = 12, LONG = 25;

    private readonly GameBench m_game = new(GraphicsMode.None, cards: true);

    public BadLinkTests()
    {
        m_game.Server.Misbehaviour.IsSlow = true;
        m_game.SignIn();
    }

    public void Dispose() => m_game.Dispose();

    [Theory]
    [InlineData(SHORT)]
    [InlineData(LONG)]
    public void A_deck_is_saved(double seconds)
    {
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Click(m_game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI).GetDeckButtonTransform());
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "createButton");
        var page = m_game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        m_game.Until(() => page.CardList.CardPerPage > 0, "the cards");
        m_game.Click(page.CardList.CurrentPage[0].CardDummy);
        m_game.Click(page, "saveButton");
        var question = m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        m_game.Until(() => GameBench.Has(question, "buttonSure"), "the question");
        m_game.Click(question, "buttonSure");
        FallSilent(seconds);
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.Single(ZepMain.PlayerProfile!.DeckProvider.GetCustomDecks());
    }

    [Theory]
    [InlineData(SHORT)]
    [InlineData(LONG)]
    public void A_packet_is_bought(double seconds)
    {
        m_game.Click(m_game.See<MainMenuUI>(UIMenu.MainMenuUI), "shopButton");
        m_game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        m_game.Bench.Frames(40);
        var (coins, packets) = (ZepMain.PlayerProfile!.Zubels, ZepMain.PlayerProfile.TotalBoosters);
        m_game.Click(Scene.All<Button>().First(static b => b.Name == "buyButton"));
        FallSilent(seconds);
        m_game.Until(() => ZepMain.PlayerProfile!.TotalBoosters == packets + 1 && ZepMain.PlayerProfile.Zubels < coins, "the packet");
    }

    [Fact]
    public void The_end_of_a_fight_is_told()
    {
        var player = new FightWalk(m_game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        m_game.Bench.Key(Key.Escape);
        m_game.Bench.Frames(30);
        m_game.Click(UICreator.Instance.TopUI!, "giveUpButton");
        m_game.Click(m_game.See<PopupInfoUI>(UIMenu.PopupInfoUI), "buttonYes");
        FallSilent(LONG);
        m_game.See<Corvane.ZEP.Fights.Flow.VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI);
    }

    /// <summary>As soon as what was said has reached the server. Nobody may tell of a failure then or later, but for the link's.</summary>
    private void FallSilent(double seconds)
    {
        m_game.Bench.Frames(15);
        m_game.Server.Misbehaviour.IsSilent = true;
        double end = Clock.Real + seconds;
        m_game.Until(() => Clock.Real > end, "the end of the silence");
        m_game.Server.Misbehaviour.IsSilent = false;
        string isComing = GameSingleton.GetText(i18nBootKey.RETRING_TO_CONNECT);
        m_game.Meanwhile = () => Assert.Equal([], Scene.All<PopupInfoUI>().Where(static p => p.IsOpen).Select(static p => GameBench.Find<Text>(p, "descriptionText").Value)
            .Where(t => !t.StartsWith(isComing, StringComparison.Ordinal)));
        m_game.Meanwhile();
    }
}
