using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Challenges;

public sealed class VisitTests
{
    private const double LONG = 90;

    [Fact]
    public void A_neighbour_calls_on_who_has_settled_and_stands_in_the_menu()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, neighbours: true);
        game.SignInForFriends();
        Assert.False(IsVisited());

        game.OnServer(static realm => realm.Store.Save(realm.Online.Single().Account, new PlayerGodStatisticsLoadedEvent { AllGodStats = { new PlayerGodStatistics { God = (int)God.Grask, GamesCount = 3 } } }));
        game.Click(game.See<MainMenuUI>(UIMenu.MainMenuUI), "collectionButton");
        game.See<AnimatedMenu>(UIMenu.CardCollectionUI);
        Assert.False(IsVisited());

        game.Bench.Key(Key.Escape);
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Assert.True(IsVisited());

        bool IsVisited()
        {
            double end = Clock.Real + LONG;
            bool isInvited = false;
            game.Until(() => Clock.Real > end || (isInvited = game.AskServer(static realm => realm.Store.Recall<Ties>(realm.Online.Single().Account).InvitedBy.Count > 0)), minutes: 3);
            return isInvited;
        }
    }
}
