/*
 * Checks when the server's neighbours challenge a player and when they leave him alone. The tests
 * don't play their way there: they write game counts, ties and draft steps straight into the
 * server's store, then let time pass and count requests or look for an invitation.
 * Realm.Online.Single() ties this to one signed-in player and throws with none or several.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesCreationPublicProtocol;
using Corvane.ZEP.LocalServer.Chatting;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Game.Tests.Challenges;

public sealed class VisitTests
{
    /// <summary>
    /// Seconds that IsVisited waits before it takes silence for a no. Each expected no costs the
    /// full time.
    /// </summary>
    private const double LONG = 90;

    /// <summary>He may be away from his machine; and who is there and says no has an hour's peace.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_does_not_take_up_a_challenge_is_not_challenged_again_soon(bool declines)
    {
        using var game = new GameBench(GraphicsMode.None, cards: true, neighbours: true);
        game.SignInForFriends();
        game.OnServer(static realm => realm.Store.Save(realm.Online.Single().Account, new PlayerGodStatisticsLoadedEvent { AllGodStats = { new PlayerGodStatistics { God = (int)God.Grask, GamesCount = 3 } } }));
        foreach (string name in new[] { "Lampwick-bot#1002", "Clockwick-bot#1003", "Velvetwick-bot#1004", "Emberwick-bot#1005", "Reedwick-bot#1006", "Mosswick-bot#1007", "Buttonwick-bot#1008", "Candlewick-bot#1009" })
            ZepMain.Chat!.SendInviteTo(name, null);
        game.OnServer(static realm => realm.Store.Keep(realm.Online.Single().Account, realm.Store.Recall<Ties>(realm.Online.Single().Account) with { IsWelcomed = true }));
        int challenges = 0;
        game.Pace = 0.5;
        using var frame = new ZepMessageFrame(ZepMain.Connection!);
        // Counts the requests of all neighbours together, so a second one asking in place of the
        // first fails the test too.
        frame.WhenReceive<FriendlyGameRequestEvent>(challenge =>
        {
            challenges++;
            if (declines)
                ZepMain.Connection!.Write(new FriendlyDeclineRequestCmd { FriendNickname = challenge.FriendNickname }, ZepServerConnection.FRIEND_GAME_SERVICE_ID);
        });
        // 1200 seconds are 20 minutes, well inside the hour of peace; the limit of 25 minutes
        // leaves room for the loop to end by itself.
        double end = Clock.Real + 1200;
        game.Until(() => Clock.Real > end, minutes: 25);
        // One challenge must come, and no second.
        Assert.Equal(1, challenges);
    }

    /// <summary>
    /// Goes through the conditions one at a time: no games yet, then games but the collection open,
    /// then a draft still building its deck. Only the last state brings a visit.
    /// </summary>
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
        Draft(DraftStep.DeckBuilding); // its screens count as the menu
        Assert.False(IsVisited());
        Draft(DraftStep.ReadyToFight);
        Assert.True(IsVisited());

        void Draft(DraftStep step) => game.OnServer(realm => realm.Store.Keep(realm.Online.Single().Account, new DraftRun { Step = step }));

        // Stops at the first invitation, or returns false after 90 seconds. InvitedBy isn't
        // emptied here, so a call after a visit could answer for the earlier one.
        bool IsVisited()
        {
            double end = Clock.Real + LONG;
            bool isInvited = false;
            game.Until(() => Clock.Real > end || (isInvited = game.AskServer(static realm => realm.Store.Recall<Ties>(realm.Online.Single().Account).InvitedBy.Count > 0)), minutes: 3);
            return isInvited;
        }
    }
}
