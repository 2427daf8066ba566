using com.corvane.zep.data;
using Corvane.ZEP;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens;
using Engine;
using Game.Tests.Fights;
using Xunit.Abstractions;

namespace Game.Tests.Tutorials;

/// <summary>A newcomer's first evening, by clicks.</summary>
public sealed class LessonTests(ITestOutputHelper output)
{
    [Fact]
    public void TheFirstLessonIsAFightThatIsWon() => Learn(TutorialStep.Tuto1, (1, TutorialStep.Tuto2));

    [Fact]
    public void AfterTheFirstLessonComesTheSecond() => Learn(TutorialStep.Tuto2, (2, TutorialStep.Tuto3));

    [Fact]
    public void TheThirdLessonLeadsToTheMenu() => Learn(TutorialStep.Tuto3, (3, TutorialStep.Tuto3Complete), (3, TutorialStep.Tuto3CompleteReward));

    private void Learn(TutorialStep first, params (int Lesson, TutorialStep Until)[] steps)
    {
        using GameBench game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true,
            fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lesson: first);
        var player = new Pupil(game);
        try
        {
            game.SignIn();
            foreach (var (lesson, until) in steps)
                player.Learn(lesson, () => ZepMain.PlayerProfile?.TutoStep == until);
            if (steps[^1].Until == TutorialStep.Tuto3CompleteReward)
                player.Learn(3, () => FightWalk.IsOpen<MainMenuUI>(UIMenu.MainMenuUI));
            player.Look("end");
        }
        finally
        {
            output.WriteLine(player.Record);
        }
    }
}
