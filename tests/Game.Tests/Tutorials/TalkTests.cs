/*
 * Lets two gods speak in turn and checks that only the last speaker's bubble is open, first at an
 * easy pace and then faster than bubbles open. Pictures decides whether the game draws offscreen
 * and saves a screenshot, or runs without graphics.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews.TalkingGods;

namespace Game.Tests.Tutorials;

/// <summary>Gods who talk to each other, as before the first lesson.</summary>
public sealed class TalkTests
{
    [Fact]
    public void Only_one_bubble_is_open()
    {
        using GameBench game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true, lesson: TutorialStep.Tuto1);
        game.SignIn();
        game.Until(() => Scene.All<GodDialogs>().Any(), "the gods");
        var gods = Scene.All<GodDialogs>().Single();
        game.Bench.Frames(200);
        // A third sentence of the same god turns the bubble once more.
        foreach (string words in new[] { "One.", "Two.", "Three." })
        {
            gods.LeftGodWithText(words);
            game.Bench.Frames(60);
            Assert.Contains(words, Scene.All<Text>().Select(static t => t.Value));
        }
        gods.RightGodWithText("Four.");
        game.Bench.Frames(100);
        if (FightPointer.Pictures != null)
            Bench.Screenshot(Path.Combine(FightPointer.Pictures, "talk.png"));
        // Sorted, so it doesn't matter whose bubble comes first; there must be exactly two, one
        // fully closed and one fully open.
        var bubbles = Scene.All<SubGodDialog>().Select(static b => b.Get<CanvasGroup>()!.Alpha).Order();
        Assert.Equal([0, 1], bubbles);

        // Faster than the bubbles open.
        gods.LeftGodWithText("Five.");
        game.Bench.Frames(60);
        gods.RightGodWithText("Six.");
        // Three frames, against 60 or 100 elsewhere, so "Seven." cuts into the change that "Six."
        // began.
        game.Bench.Frames(3);
        gods.LeftGodWithText("Seven.");
        AssertIsSeen("Seven.");
        gods.RightGodWithText("Eight.");
        AssertIsSeen("Eight.");

        void AssertIsSeen(string words)
        {
            game.Bench.Frames(100);
            // Single also fails if two texts show the same words. The alpha must be exactly 1, so
            // a bubble still fading in fails.
            Assert.Equal(1, Scene.All<Text>().Single(t => t.Value == words).SceneObject.Above<SubGodDialog>()!.Get<CanvasGroup>()!.Alpha);
        }
    }
}
