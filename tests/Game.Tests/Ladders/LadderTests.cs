/*
 * Opens the ladder from the top bar and checks what it lists, what it says while the server is
 * silent, and that an answer for a closed ladder does no harm. Each test signs in on its own
 * GameBench, waits for the main menu and goes on by clicks and frames. ReadNames collects the
 * listed names from the scene, and Picture saves a screenshot when a folder is given for it.
 */
using Corvane.ZEP.Core.Texts;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.Menus;
using Game.Tests.Challenges;

namespace Game.Tests.Ladders;

public sealed class LadderTests
{
    /// <summary>
    /// Runs once for a player at rank 1, who needs no command, and once for one whom the console
    /// lifts to rank 12.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(12)]
    public void The_player_finds_himself_among_the_others(int rank)
    {
        using var game = new GameBench(cards: true, administrator: "Mirabel", clock: new NeighbourTests.StoppedClock());
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        if (rank > 1)
            GameBench.Command($"player/seasonRank {rank}");
        // The ladder is opened only when the client knows the new rank, since the command's result
        // has to travel from the server first.
        game.Until(() => ZepMain.PlayerProfile!.PlayerRank!.Level == rank, "the rank");
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "ladderButton"));
        var ladder = game.See<LadderUI>(UIMenu.LadderUI);
        Picture(game, $"ladder-{rank}");
        var names = ReadNames(ladder);
        Assert.Contains("Mirabel", names);
        // At least four bots must stand beside the player; on failure the message shows the names
        // that were found.
        Assert.True(names.Count(static n => n.EndsWith("-bot", StringComparison.Ordinal)) > 3, string.Join(' ', names));
        game.Click(ladder, "tabRight");
        game.Bench.Frames(60);
        Picture(game, "ladder-all");
        game.Click(ladder, "closeButton");
        // The variable is never set anew, so this turns true only because a closed screen compares
        // equal to null.
        game.Until(() => ladder == null, "the end");
    }

    /// <summary>A server that doesn't answer keeps nobody, and nobody is told that the ladder is empty.</summary>
    [Fact]
    public void Without_an_answer_the_ladder_says_so_until_it_comes()
    {
        using var game = new GameBench(cards: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        LadderUI ladder;
        // The server is held only within this block. Its end lets the answer through, and the same
        // open ladder has to fill itself without another click.
        using (game.HoldServer())
        {
            game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "ladderButton"));
            ladder = game.See<LadderUI>(UIMenu.LadderUI);
            Picture(game, "ladder-silent");
            Assert.Equal(GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT), GameBench.Find<Text>(ladder, "noPlayerText").Value);
            Assert.False(GameBench.Has(ladder, "notEnoughtLevelText"));
        }
        game.Until(() => ReadNames(ladder).Contains("Mirabel"), "the answer");
        // The text under the same name has changed back from the failed connection to the usual
        // words for an empty ladder.
        Assert.Equal(GameSingleton.GetText(i18nTextKey.LADDER_NO_PLAYER), GameBench.Find<Text>(ladder, "noPlayerText").Value);
        game.Click(ladder, "closeButton");
        game.Until(() => ladder == null, "the end");
    }

    [Fact]
    public void An_answer_for_a_ladder_that_was_just_left_is_nobodys()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Held to the end of the test, so that the only answers are the two handed over below.
        using var held = game.HoldServer();
        game.Click(GameBench.Find<Button>(UICreator.Instance.TopUI!, "ladderButton"));
        game.Until(static () => UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI) != null, "the ladder");
        game.Bench.Frames(10);
        UICreator.Instance.GetUI<LadderUI>(UIMenu.LadderUI)!.Close();
        var ladders = ZepMain.PlayerProfile!.LeaderboardsManager;
        // Both kinds of answer reach the manager after its screen was closed. There is nothing to
        // assert: the test fails if one of them throws.
        ladders.OnLeaderboardEntries(new() { Entries = { new LeaderboardEntryData { Rank = 1 } } });
        ladders.OnLeaderboardPersonalEntry(new() { Entry = new() { Rank = 1 } });
    }

    /// <summary>
    /// Does nothing unless ZEP_PICTURES names a folder. The 30 frames therefore pass only when
    /// pictures are taken, and no test may count on them.
    /// </summary>
    private static void Picture(GameBench game, string name)
    {
        if (Environment.GetEnvironmentVariable("ZEP_PICTURES") is not { } folder)
            return;
        game.Bench.Frames(30);
        Bench.Screenshot(Path.Combine(folder, name + ".png"));
    }

    /// <summary>
    /// Names stand in texts called "pseudo"; the list comes back empty while the ladder has no
    /// rows.
    /// </summary>
    private static List<string> ReadNames(LadderUI ladder)
    {
        var texts = new List<Text>();
        ladder.SceneObject.AllBelow(texts);
        return [.. texts.Where(t => t.Name == "pseudo").Select(t => t.Value)];
    }
}
