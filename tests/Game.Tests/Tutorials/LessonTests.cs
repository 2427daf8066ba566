using Corvane.ZEP;
using com.corvane.zep.data;
using Engine;
using Game.Tests.Fights;
using Xunit.Abstractions;

namespace Game.Tests.Tutorials;

/// <summary>A newcomer's first evening, by clicks.</summary>
public sealed class LessonTests(ITestOutputHelper output) : IDisposable
{
    private readonly GameBench m_game = new(FightPointer.Pictures == null ? GraphicsMode.None : GraphicsMode.Offscreen, cards: true,
        fights: new() { ThinkingTime = TimeSpan.FromMilliseconds(20) }, lessons: true);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void TheFirstLessonIsWonByDoingWhatItSays()
    {
        var player = new Pupil(m_game);
        try
        {
            m_game.SignIn();
            player.Look("intro");
            player.Learn(1, () => ZepMain.PlayerProfile?.TutoStep == TutorialStep.Tuto2);
        }
        finally
        {
            output.WriteLine(player.Record);
        }
    }
}
