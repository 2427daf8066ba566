using Corvane.ZEP.Screens;

namespace Game.Tests.Startup;

public sealed class FirstRunTests
{
    [Fact]
    public void ANewcomerSeesTheIntro()
    {
        using var game = new GameBench();
        game.See<IntroUI>(UIMenu.IntroUI_Standard);
    }
}
