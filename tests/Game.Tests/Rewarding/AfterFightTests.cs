/*
 * Plays whole fights against a local server and follows the windows from their end to the next
 * choice or the menu. The relics decide who wins: a side without any loses when its first turn
 * begins, so no real fight has to be played. FightWalk leads through the fight, RewardTests lends
 * the sign-in, the server commands and the pictures, and the tests then watch the reward window
 * frame by frame. What they guard is the number of pages, that no page turns without a press, and
 * that nothing comes up twice.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Rewarding;

namespace Game.Tests.Rewarding;

/// <summary>The way from a won fight back to the menu. With ZEP_PICTURES it leaves pictures in that folder.</summary>
public sealed class AfterFightTests
{
    /// <summary>Frames in which whatever goes by itself has gone.</summary>
    private const int LONG = 600;

    /// <summary>The new season halves the rank, and not the defeat.</summary>
    [Fact]
    public void A_season_that_ends_during_a_fight_is_told_on_the_page_of_the_rank()
    {
        // A new array holds the enumeration's default value five times, which makes the side
        // without relics.
        OvrinType[] none = new OvrinType[5], all = [OvrinType.Ebony, OvrinType.Emerald, OvrinType.Ivory, OvrinType.Ochre, OvrinType.CardinalRed];
        using var game = new GameBench(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true,
            fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), PlayersInOrder = true, Relics = [none, all] });
        RewardTests.SignIn(game);
        // The rank has to be there before the fight, as the season that ends during it works on
        // this rank.
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["player/seasonRank"](client, ["15"]));
        var walk = new FightWalk(game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Hand);
        // Sent while the hand is still being chosen, so the season changes after the fight has
        // begun and before it is lost.
        RewardTests.OnServer(game, (_, client) => game.Server.Game.Handlers.Commands["season/end"](client, []));
        walk.ChooseHand();
        game.Click(game.See<VictoryDefeatUI>(UIMenu.EndOfFight_DefeatUI), "continueButton");
        game.See<RewardUI>(UIMenu.RewardUI);
        // The text appears some time after the page, hence the wait. The frames after it show that
        // it stays until somebody presses.
        game.Until(static () => Scene.All<Text>().Any(static t => t.Value == GameSingleton.GetText("REWARD_RANK_NEW_SEASON")), "the season");
        game.Bench.Frames(LONG);
        RewardTests.Picture("rank-in-new-season");
        // Whoever goes on fighting doesn't have to pass the main menu for his chest.
        walk.GoOn();
        // The chest may be open at this moment or have been dealt with already; either will do.
        game.Until(static () => ZepMain.QuestManagerUI.Running || ZepMain.PlayerProfile!.SeasonsToReward.Count == 0, "the season's chest");
    }

    [Fact]
    public void A_first_victory_is_told_on_few_pages_and_no_page_goes_by_itself()
    {
        // Who has no true relic has lost as soon as the first turn begins.
        OvrinType[] none = new OvrinType[5], all = [OvrinType.Ebony, OvrinType.Emerald, OvrinType.Ivory, OvrinType.Ochre, OvrinType.CardinalRed];
        using var game = new GameBench(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, lesson: TutorialStep.Tuto3CompleteReward,
            fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20), PlayersInOrder = true, Relics = [all, none] });
        game.SignIn();
        var walk = new FightWalk(game);
        walk.LeaveMainMenu();
        walk.Play(Moment.Hand);
        walk.ChooseHand();
        game.Click(game.See<VictoryDefeatUI>(UIMenu.EndOfFight_VictoryUI), "continueButton");

        int pages = 0, page = -1, shown = 0, presses = 0;
        HashSet<RewardUI> windows = [];
        // Runs again and again until the next fight can be chosen, and presses only when one page
        // has stood still for 600 rounds. A page that turned by itself would restart that count
        // and be missing from the number of presses.
        game.Until(() =>
        {
            if (UICreator.Instance.GetUI<RewardUI>(UIMenu.RewardUI) is var rewards && rewards != null)
            {
                // The right side is worked out first, so the page is compared with that of the
                // round before. A new page starts again at 0.
                pages = Math.Max(pages, rewards.PageCount);
                (page, shown) = (rewards.Page, rewards.Page == page ? shown + 1 : 0);
                windows.Add(rewards);
                if (presses > 0)
                    Assert.NotEqual(AnimatedMenu.State.CLOSING, rewards.CurrentState); // the board would shine through
                if (shown == LONG)
                {
                    Assert.DoesNotContain(Scene.All<Text>(), static t => t.Value == "No wins today");
                    RewardTests.Picture($"first-victory-{presses}");
                    presses++;
                    // The same window may show its next content under the same page number, so the
                    // count has to be restarted by hand.
                    shown = 0;
                    game.Click(rewards, "continueButton");
                }
            }
            return FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI);
        }, "the choice of the next fight");
        // One window serves for both contents; a second one would mean that the first had closed
        // in between.
        Assert.Single(windows);
        Assert.Equal((1, 2), (pages, presses)); // the rank; the coins beside the quests
        Assert.Equal(2, ZepMain.PlayerProfile!.PlayerRank!.Level);

        game.Bench.Frames(30);
        game.Click(UICreator.Instance.GetUI<MatchmakingUI>(UIMenu.MatchmakingUI)!, "returnButton");
        int calm = 0, letters = 0;
        QuestUI? letter = null;
        game.Until(() =>
        {
            // A letter counts when it is another object than in the round before, so one that
            // stays open is counted once.
            var now = UICreator.Instance.GetUI<QuestUI>(UIMenu.EndGameQuests);
            if (now != null && now != letter)
                letters++;
            letter = now;
            GameBench.PassNews();
            // One quiet moment proves little, since the next news may be on its way. More than 200
            // in a row are needed, and anything that comes up sets the count back to 0.
            calm = now == null && !ZepMain.QuestManagerUI.Running && FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) ? calm + 1 : 0;
            return calm > 200;
        }, "the menu");
        Assert.InRange(letters, 0, 1);
    }
}
