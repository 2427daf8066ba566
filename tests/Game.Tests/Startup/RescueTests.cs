/*
 * Puts one obstacle in the player's way and checks that the game clears it by itself, then checks
 * that it does not do so too early. Nobody_is_held starts the game, plants the obstacle that Hold
 * names, and keeps pressing the play button until the matchmaking page opens. Meanwhile it gathers
 * the lines of LogOutput, one of which must name the culprit. Nobody_is_hurried is the
 * counterpart, with a question that is rightly open. Wait and Nobody serve as the obstacles.
 */
using System.Collections;
using Corvane.Logging;
using Corvane.ZEP.Core;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;

namespace Game.Tests.Startup;

/// <summary>Whatever holds a player up ends within a minute, and the log tells what it was.</summary>
public sealed class RescueTests
{
    /// <summary>
    /// What stands in the way: a state whose end never finishes, a message that never finishes, a
    /// blocked screen whose blocker never lets go, or no open page at all.
    /// </summary>
    public enum Hold
    {
        Leaving,
        Message,
        Blocker,
        NoPage,
    }

    [Theory]
    [InlineData(Hold.Leaving, "The end of MainMenuState holds others up")]
    [InlineData(Hold.Message, "<Wait>")]
    [InlineData(Hold.Blocker, "MainMenuState, which was blocked by Nobody")]
    [InlineData(Hold.NoPage, "Nothing could be pressed")]
    public void Nobody_is_held(Hold hold, string line)
    {
        LoggedErrors.Expect(line);
        string log = "";
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        var menu = game.See<MainMenuUI>(UIMenu.MainMenuUI);
        // Listens only from here on, so the line can't come from the start or the sign-in.
        LogOutput.OnLine += Listen;
        switch (hold)
        {
            case Hold.Leaving:
                // This takes effect only when the state is left, that is after the play button was
                // pressed.
                MainStateMachine.Instance!.CurrentState!.AtEnd(Wait);
                break;
            case Hold.Message:
                // The log is expected to name the waiting method, so renaming Wait breaks this
                // row, as renaming Nobody breaks the next.
                GameSingleton.Instance.Sequencer.Enqueue(Wait());
                break;
            case Hold.Blocker:
                UICreator.Instance.BlockScreen(true, new Nobody());
                break;
            case Hold.NoPage:
                menu.Close();
                break;
        }
        int frame = 0;
        game.Until(() =>
        {
            // Presses once in 60 frames, and only while the main menu is open and its state is
            // current. The press is repeated because one made during the hold may do nothing.
            if (++frame % 60 == 0 && !GameBench.PassNews() && FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI) && MainStateMachine.Instance!.CurrentState.Is(out MainMenuState? _))
                game.Click(UICreator.Instance.GetUI<MainMenuUI>(UIMenu.MainMenuUI)!, "playButton");
            return FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI);
        }, "another page", minutes: 1);
        // OnLine is static and would go on calling Listen in later tests.
        LogOutput.OnLine -= Listen;
        Assert.Contains(line, log);

        void Listen(LogLevel level, string text) => log += text;
    }

    /// <summary>A page may wait for an answer, and a slow computer for its disk.</summary>
    [Fact]
    public void Nobody_is_hurried()
    {
        using var game = new GameBench(GraphicsMode.None, cards: true);
        game.SignIn();
        game.See<MainMenuUI>(UIMenu.MainMenuUI);
        bool isTriedAgain = false;
        GameSingleton.Instance.Sequencer.Enqueue(PopupInfoUI.AskForRetry(0, () => isTriedAgain = true, static () => { }));
        MainStateMachine.Instance!.Goto<MatchMakingState>();
        var question = game.See<PopupInfoUI>(UIMenu.PopupInfoUI);
        // 100 frames of 0.25 seconds are 25 seconds, in which the open question must keep the next
        // page waiting.
        game.Bench.Frames(100, 0.25);
        Assert.False(FightWalk.IsOpen<MatchmakingUI>(UIMenu.MatchmakingUI));
        game.Click(question, "buttonSure");
        game.Until(() => question == null, "the answer");
        game.Bench.Frames(5);
        // One single frame of 21 seconds, as when the disk stalls. The game must still arrive at
        // the page as usual.
        game.Bench.Frames(1, 21);
        game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        Assert.True(isTriedAgain);
    }

    /// <summary>
    /// Never ends, but yields in each frame, so the game itself runs on.
    /// </summary>
    private static IEnumerator Wait()
    {
        while (true)
            yield return null;
    }

    private sealed class Nobody : UICreator.IScreenBlocker;
}
