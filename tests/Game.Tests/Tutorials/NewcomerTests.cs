/*
 * Starts a player just past the third lesson and follows him through the reward page, the main
 * menu and a fight of his own. GameBench runs the game frame by frame, Pupil clicks away whatever
 * asks for a click, and FightWalk plays the fight. Sign-in must come first, since the pages and
 * the profile are read after it.
 */
using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Services;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Rewarding;

namespace Game.Tests.Tutorials;

/// <summary>What comes after the lessons: gifts, the menu with its hints, and a first fight of one's own.</summary>
public sealed class NewcomerTests : IDisposable
{
    /// <summary>
    /// xUnit builds the class anew for each test, so no progress carries over from one to the
    /// other.
    /// </summary>
    private readonly GameBench m_game = FightPointer.Open(new() { RelicLife = 1, ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: TutorialStep.Tuto3Complete);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void The_last_lesson_gives_nothing_that_its_page_does_not_show()
    {
        var player = new Pupil(m_game);
        m_game.SignIn();
        var page = m_game.See<RewardUI>(UIMenu.RewardUI);
        m_game.Bench.Frames(100);
        player.Look("last-gifts");
        // Order sorts the shown texts as strings, so the expected ones must stand in that order
        // too, whatever their place on the page.
        Assert.Equal([$"{TutorialService.LAST_TOKENS} wheel token", $"{TutorialService.LAST_ZUBELS} coins", "2\u00A0× Paper Packet"],
            Scene.All<Text>().Where(static t => t.Name == "text" && t.SceneObject.ActiveInScene && t.Transform.Parent!.Name == "body").Select(static t => t.Value).Order());
        // Read while the page is still open: leaving it must not pay the coins again.
        uint coins = ZepMain.PlayerProfile!.Zubels;
        m_game.Click(page, "continueButton");
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        Assert.Equal(coins, ZepMain.PlayerProfile.Zubels);
    }

    [Fact]
    public void The_first_own_fight_ends_the_tutorial()
    {
        var player = new Pupil(m_game);
        var walk = new FightWalk(m_game);
        m_game.SignIn();
        // Without a fight Learn only clicks, here through the reward page too; after more than 600
        // idle looks it throws.
        player.Learn(3, static () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(100);
        player.Look("menu");
        Assert.Equal(TutorialStep.Tuto3CompleteReward, ZepMain.PlayerProfile!.TutoStep);
        walk.LeaveMainMenu();
        m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        m_game.Bench.Frames(100);
        player.Look("choice");
        // Done as soon as the choice is shown, before the fight; TrainingFightDone is checked only
        // after it.
        Assert.True(ZepMain.PlayerProfile.IsTutorialBlockDone(TutorialBlock.TrainingFight));
        walk.Play(Moment.Turn);
        walk.PlayOut();
        walk.GoOn(player.Look);
        m_game.Until(static () => ZepMain.PlayerProfile.TutoStep == TutorialStep.TutoDone, "the end of the tutorial");
        m_game.Bench.Frames(100);
        player.Look("after");
        Assert.True(ZepMain.PlayerProfile.IsTutorialBlockDone(TutorialBlock.Mulligan));
        Assert.True(ZepMain.PlayerProfile.IsTutorialBlockDone(TutorialBlock.TrainingFightDone));
        m_game.Click(m_game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "returnButton");
        m_game.See<MainMenuUI>(UIMenu.MainMenuUI);
        m_game.Bench.Frames(100);
        player.Look("home");
    }
}
